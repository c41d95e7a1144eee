/*
 * Splits the line once and then hands out its fields through one position, which each read moves
 * on, so the order of the calls decides what each of them gets.
 */
#include "base/fields.h"

#include <cstdlib>

#include "base/pictures.h"
#include "base/text.h"

namespace base {

Fields::Fields(const std::string& line, const std::string& separator) : m_fields(split(line, separator)) {}

std::string Fields::text() {
    return atEnd() ? "" : m_fields[m_next++];
}

int64_t Fields::longNumber() {
    // Reading stops at the first character that isn't a digit: "18px" gives 18.
    return std::strtoll(text().c_str(), nullptr, 10);
}

float Fields::fraction() {
    return std::strtof(text().c_str(), nullptr);
}

engine::Color3 Fields::color() {
    return ChangeDwordToColor(ChangeColorFormat(text()));
}

engine::Vec2 Fields::point() {
    // Read in a statement of its own, so that x surely takes the earlier field.
    const auto x = static_cast<float>(number());
    return {x, static_cast<float>(number())};
}

}  // namespace base
