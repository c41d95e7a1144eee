// Watches every touch without keeping it from others: tells the scripts where it is, and shows a short effect
// or the picture of a dragged skill there.
#pragma once

#include <string>

#include "engine/scene.h"

class QXAnimNode;
class QXUISprite;

class CTouchFinger : public engine::Layer {
public:
    static CTouchFinger* create() { return engine::make<CTouchFinger>(); }
    bool init() override;
    void onExit() override;

    // It watches from Active to Inactive.
    void Active() { setTouchEnabled(true); }
    void Inactive();
    const engine::Vec2& getLastTouchPoint() const { return m_lastTouch; }  // where the last touch began

    void ShowTouchEffect(bool show);
    void SetTouchNodePic(const std::string& picture, float scaleX, float scaleY);  // an empty one hides it
    void MoveTouchNode(const engine::Vec2& position);
    void HideTouchNode();

    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override { onTouchMoved(touch); }

private:
    static inline const engine::Vec2 nowhere{-1000, -1000};

    QXAnimNode* m_effect = nullptr;
    QXUISprite* m_picture = nullptr;
    engine::Vec2 m_lastTouch = nowhere;
};
