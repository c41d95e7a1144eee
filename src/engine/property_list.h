// A property list: texts, numbers and switches in nested lists and dictionaries, as atlases and maps are
// described. A plain value, read and written on any thread. Reading what is missing or of another kind gives
// an empty text, 0, or an empty list, so a path into it needs no tests on the way:
//     PropertyList::load(file)["metadata"]["format"].getInt()
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/geometry.h"

namespace engine {

class PropertyList {
public:
    enum class Kind { none, text, integer, real, boolean, list, dictionary };
    using List = std::vector<PropertyList>;
    using Dictionary = std::map<std::string, PropertyList, std::less<>>;

    PropertyList() = default;
    PropertyList(std::string text) : m_kind(Kind::text), m_value(std::move(text)) {}
    PropertyList(const char* text) : PropertyList(std::string(text)) {}
    PropertyList(int64_t number) : m_kind(Kind::integer), m_value(std::to_string(number)) {}
    PropertyList(int number) : PropertyList(int64_t(number)) {}
    PropertyList(double number);
    PropertyList(bool yes) : m_kind(Kind::boolean), m_value(yes ? "true" : "false") {}
    PropertyList(List list) : m_kind(Kind::list), m_value(std::move(list)) {}
    PropertyList(Dictionary entries) : m_kind(Kind::dictionary), m_value(std::move(entries)) {}

    // Broken text and missing files give an empty list and a line in the log.
    static PropertyList load(const std::string& file);
    static PropertyList parse(std::string_view text, const std::string& nameForLog = "A property list");
    std::string toXml() const;
    bool save(const std::string& path) const;

    Kind getKind() const { return m_kind; }
    bool isEmpty() const { return m_kind == Kind::none; }

    // Typed reads. Every single value has a text; numbers are read from texts too.
    const std::string& getText() const;
    int64_t getInteger() const;
    int getInt() const { return static_cast<int>(getInteger()); }
    float getFloat() const;
    bool getBool() const { return getFloat() != 0; }
    // Texts such as "{3,4}" and "{{1,2},{3,4}}", and any other row of numbers.
    Vec2 getPoint() const;
    Size getSize() const { return {getPoint().x, getPoint().y}; }
    Rect getRect() const;
    std::vector<float> getNumbers() const;

    // Entries. A written one is made where it is missing.
    const List& getList() const;
    const Dictionary& getDictionary() const;
    bool has(std::string_view key) const { return getDictionary().contains(key); }
    const PropertyList& operator[](std::string_view key) const;
    const PropertyList& at(size_t index) const;
    PropertyList& entry(const std::string& key);
    void append(PropertyList value);

private:
    Kind m_kind = Kind::none;
    std::variant<std::string, List, Dictionary> m_value;
};

}  // namespace engine
