// What the mini map and the world map have in common: the scale of their pictures, and what they draw on
// them.
#pragma once

#include <string>

#include "engine/geometry.h"

class CMiniMapAsyn;
class Role;
namespace engine {
class Node;
class Texture;
}  // namespace engine

namespace MapMarks {

constexpr engine::Size cellSize{60, 40};  // in map pixels
constexpr int divisor = 10;               // map pixels for one pixel of a map's picture

constexpr char own[] = "6000100047";  // an arrow to the right
constexpr char monster[] = "6000100048";
constexpr char npc[] = "6000100049";
constexpr char guildMate[] = "6000100050";
constexpr char player[] = "6000100051";
constexpr char teammate[] = "6000100053";
constexpr char gather[] = "6000100054";
constexpr char area[] = "6000100059";
constexpr char trigger[] = "6000100062";
constexpr const char* pathDot = teammate;

// The loader's picture, once both it and the current map are there; else null. The loader is dropped when it
// has delivered or failed.
engine::Texture* takePicture(CMiniMapAsyn*& loader);
bool isCurrentMapLoaded();

// Turns an arrow the way the role faces.
void turnArrow(engine::Node& arrow, const Role& role);

void addLabel(engine::Node& layer, const std::string& text, const engine::Color3& color, int fontSize,
              const engine::Vec2& position);
// Replaces a layer's children with the names of a map's jump points. The map has so many rows; its cells are
// shown in this size, from this corner on.
void showJumps(engine::Node& layer, int mapId, int rows, const engine::Size& shownCell,
               const engine::Vec2& corner);

}  // namespace MapMarks
