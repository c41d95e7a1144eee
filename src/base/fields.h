// The fields of one line of text, such as "6000100001,18,#FFFFFF,40,30", read from the first to the last:
//
//     base::Fields fields(line, ",");
//     button.picture = fields.text();
//     button.fontSize = fields.number();
//
// A field that is missing reads as an empty text, 0 or black.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace base {

class Fields {
public:
    Fields(const std::string& line, const std::string& separator);

    size_t count() const { return m_fields.size(); }
    bool atEnd() const { return m_next >= m_fields.size(); }
    void skip(size_t count = 1) { m_next += count; }

    std::string text();
    int number() { return static_cast<int>(longNumber()); }
    int64_t longNumber();
    float fraction();
    engine::Color3 color();  // "#RRGGBB"
    engine::Vec2 point();    // two whole numbers

private:
    std::vector<std::string> m_fields;
    size_t m_next = 0;
};

}  // namespace base
