// Picture ids and colours as the game's data and scripts write them.
//
// A picture is named by 10 digits. The first 5 name its atlas, "rawImg/60001.plist"; with ".png" behind them
// the 10 name the frame inside.
#pragma once

#include <cstdint>
#include <string>

#include "engine/geometry.h"

// The id for a key of a script or table: shorter keys are filled with zeros in front, an empty one and "0"
// give the default picture. The flag is set when the picture is to be stretched by its nine parts: for keys
// with one more character in front, and for "90", the default picture.
void GetPicID(const std::string& key, std::string& id, bool& ninePart);

// An id as a number. One of far too many digits is cut, so that it can be counted on from.
int64_t pictureNumber(const std::string& id);

// The id so many pictures further on: 1 is the pressed, 2 the disabled state of a button. The two are the
// same.
std::string getZPKImageName(const std::string& id, int n);
std::string getNextImageName(const std::string& id, int n);

bool IsPicListExist(const std::string& id);  // whether the atlas is there
std::string GetHeadFilePath(int roleType);   // one head for all

// Colours as 0xRRGGBB, and as "#RRGGBB". A text of another length is black.
engine::Color3 ChangeDwordToColor(int value);
int ChangeColorToDWORD(const engine::Color3& color);
int ChangeColorFormat(const std::string& text);
std::string Change10To16(int64_t value);  // upper-case digits, none for 0 and below
bool SameHueValue(float a, float b);      // to the hundredth

// The drawing library's constant for the game's blend numbers 2 to 11; others are GL_ZERO.
unsigned int getGLDefine(int number);
