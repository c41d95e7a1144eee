// Reading JSON that comes from outside, on top of RapidJSON: what is missing, or of another kind than asked
// for, reads as the fallback. Texts are written with RapidJSON's own writers.
#pragma once

#include <rapidjson/document.h>

#include <cstdint>
#include <string>

namespace engine::json {

using Document = rapidjson::Document;
using Value = rapidjson::Value;

// A null value when the text isn't JSON. Any depth of nesting is safe.
Document parse(const std::string& text);

// A member of an object; a null value when there is none.
const Value& member(const Value& object, const char* name);
std::string text(const Value& object, const char* name, const std::string& fallback = "");
int64_t integer(const Value& object, const char* name, int64_t fallback = 0);
double number(const Value& object, const char* name, double fallback = 0);

}  // namespace engine::json
