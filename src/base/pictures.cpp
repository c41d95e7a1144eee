#include "base/pictures.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstdlib>

#include "engine/files.h"
#include "engine/log.h"

static const char defaultPicture[] = "6000100143";

void GetPicID(const std::string& key, std::string& id, bool& ninePart) {
    ninePart = key == "90" || key.size() == 11;
    if (key.empty() || key == "0" || key == "90") {
        id = defaultPicture;
    } else if (key.size() == 11) {
        id = key.substr(1);
    } else {
        id = std::string(10 - std::min<size_t>(key.size(), 10), '0') + key;
    }
}

int64_t pictureNumber(const std::string& id) {
    constexpr int64_t most = 1'000'000'000'000'000'000;
    return std::clamp<int64_t>(std::strtoll(id.c_str(), nullptr, 10), -most, most);
}

std::string getZPKImageName(const std::string& id, int n) {
    return n == 0 ? id : std::to_string(pictureNumber(id) + n);
}

std::string getNextImageName(const std::string& id, int n) {
    return getZPKImageName(id, n);
}

bool IsPicListExist(const std::string& id) {
    return id.size() == 10 && engine::Files::getInstance().exists("rawImg/" + id.substr(0, 5) + ".plist");
}

std::string GetHeadFilePath(int) {
    return "6000700026";
}

engine::Color3 ChangeDwordToColor(int value) {
    return {static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
}

int ChangeColorToDWORD(const engine::Color3& color) {
    return color.r << 16 | color.g << 8 | color.b;
}

int ChangeColorFormat(const std::string& text) {
    if (text.size() != 7) return 0;
    unsigned value = 0;
    for (char c : text.substr(1)) {
        int digit = c >= 'A' && c <= 'F' ? c - 'A' + 10 : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c - '0';
        value = value * 16 + digit;
    }
    return static_cast<int>(value);
}

std::string Change10To16(int64_t value) {
    return value > 0 ? engine::format("%llX", static_cast<long long>(value)) : "";
}

bool SameHueValue(float a, float b) {
    return static_cast<int>(a * 100) == static_cast<int>(b * 100);
}

unsigned int getGLDefine(int number) {
    if (number == 2) return GL_ONE;
    return number >= 3 && number <= 11 ? GL_SRC_COLOR + (number - 3) : GL_ZERO;  // they follow each other
}
