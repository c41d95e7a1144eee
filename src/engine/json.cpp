/*
 * Reads JSON so that bad input ends in the caller's fallback: parse turns broken text into a null
 * value, and the typed readers look names up through member, which answers null for whatever is no
 * object.
 */
#include "engine/json.h"

namespace engine::json {

Document parse(const std::string& text) {
    Document document;
    document.Parse<rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag>(text.data(),
                                                                                           text.size());
    if (document.HasParseError()) document.SetNull();
    return document;
}

const Value& member(const Value& object, const char* name) {
    // Static, because callers get a reference that must outlive the call.
    static const Value missing;
    if (!object.IsObject()) return missing;
    auto found = object.FindMember(name);
    return found == object.MemberEnd() ? missing : found->value;
}

std::string text(const Value& object, const char* name, const std::string& fallback) {
    const Value& value = member(object, name);
    // With the length, a text that has a zero character inside stays whole.
    return value.IsString() ? std::string(value.GetString(), value.GetStringLength()) : fallback;
}

int64_t integer(const Value& object, const char* name, int64_t fallback) {
    const Value& value = member(object, name);
    // 3.0 is held as a double, so it gives the fallback.
    return value.IsInt64() ? value.GetInt64() : fallback;
}

double number(const Value& object, const char* name, double fallback) {
    const Value& value = member(object, name);
    return value.IsNumber() ? value.GetDouble() : fallback;
}

}  // namespace engine::json
