// Small constructions and tests over nodes that windows share. What gets null answers null or false.
#pragma once

#include <functional>
#include <string>

#include "engine/edit_box.h"
#include "engine/frame.h"
#include "engine/progress_timer.h"

// One of nine points of the window: 0 to 2 along the top, from the left, 3 to 5 in the middle, 6 to 8 below.
void GetWinDirPos(int& x, int& y, int point);

// The frame of a picture id from an atlas that isn't loaded yet, which loads it; else null.
engine::Frame* GetPIRPicA(const std::string& id);

// An empty input field in the place of a node and as large; long texts wrap when the node's size is used.
engine::EditBox* createInputWithContent(const engine::Node* node, float fontSize, bool useNodeSize);

// A bar half full, in the place of a picture that isn't in the scene: it grows to the right, or upwards.
engine::ProgressTimer* initHProgressBarWithSprite(engine::Sprite* picture, bool forward);
engine::ProgressTimer* initVProgressBarWithSprite(engine::Sprite* picture, bool forward);

// Without effect: they answer the picture as it is. Grey is a shader of the pictures themselves.
engine::Sprite* addGray(engine::Sprite* picture);
engine::Sprite* removeGray(engine::Sprite* picture);

// At 1000 units a second; with mode 1 or 2 the node fades out on its way.
engine::Action* createMoveTo(const engine::Vec2& from, const engine::Vec2& to, int mode);

// Whether a touch is on a node: its place, counted from the node's anchor or from its corner, lies between
// (0, 0) and the size. IsInFrame also answers the place, from the anchor.
bool isTouchOnNodeContent(const engine::Node* node, const engine::Touch* touch, bool fromAnchor);
bool isTouchOnNodeCustom(const engine::Control* control, const engine::Touch* touch, bool fromAnchor);
bool IsInFrame(const engine::Touch& touch, const engine::Node* sprite, engine::Vec2& point);
bool PointInThisPolygon(const engine::Polygon& polygon, const engine::Vec2& point);

// The window with a tag in the scene of windows. There is no such scene until the game hands in a way to find
// it.
engine::Node* getUiNode(int tag);
bool isUiOpen(int tag);

namespace base {
void setWindowScene(std::function<engine::Node*()> find);
}  // namespace base
