/*
 * Turns property list XML into nested values and back. parse checks the document and gives its
 * root to read, which calls itself for what arrays and dictionaries contain; write walks the same
 * tree for toXml. Single values are kept as text, numbers and booleans too, and the getters
 * convert them when asked. A getter that finds no fitting value refers to a shared empty one,
 * while entry and append change the value's kind to suit.
 */
#include "engine/property_list.h"

#include <tinyxml2.h>

#include <cstdlib>

#include "engine/files.h"
#include "engine/log.h"

namespace engine {

namespace {

PropertyList read(const tinyxml2::XMLElement& element) {
    std::string kind = element.Name();
    // GetText answers null for an element without text, which must not reach the string.
    const char* content = element.GetText();
    std::string text = content ? content : "";
    if (kind == "dict") {
        PropertyList::Dictionary entries;
        std::string key;
        // Keys and values are siblings, so the key read last names the value that follows. If a
        // key occurs twice, the later value replaces the earlier.
        for (auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement()) {
            if (std::string_view(child->Name()) == "key") {
                key = child->GetText() ? child->GetText() : "";
            } else {
                entries[key] = read(*child);
            }
        }
        return entries;
    }
    if (kind == "array") {
        PropertyList::List list;
        for (auto* child = element.FirstChildElement(); child; child = child->NextSiblingElement())
            list.push_back(read(*child));
        return list;
    }
    if (kind == "true" || kind == "false") return kind == "true";
    // long long and int64_t can be different types; the cast makes the integer constructor the
    // exact match. Text without leading digits gives 0.
    if (kind == "integer") return int64_t(std::strtoll(text.c_str(), nullptr, 10));
    if (kind == "real") return std::strtod(text.c_str(), nullptr);
    // An element of any other name is kept as its plain text.
    return text;
}

void write(const PropertyList& value, tinyxml2::XMLPrinter& out) {
    auto simple = [&](const char* name) {
        out.OpenElement(name);
        out.PushText(value.getText().c_str());
        out.CloseElement(true);
    };
    switch (value.getKind()) {
        // A value of no kind is written as an empty string. Read back it is a text, so isEmpty no
        // longer holds for it.
        case PropertyList::Kind::none:
        case PropertyList::Kind::text:
            return simple("string");
        case PropertyList::Kind::integer:
            return simple("integer");
        case PropertyList::Kind::real:
            return simple("real");
        case PropertyList::Kind::boolean:
            // The text of a boolean is "true" or "false", which is also the name of its element.
            out.OpenElement(value.getText().c_str());
            out.CloseElement();
            return;
        case PropertyList::Kind::list:
            out.OpenElement("array");
            for (const PropertyList& item : value.getList()) write(item, out);
            out.CloseElement();
            return;
        case PropertyList::Kind::dictionary:
            out.OpenElement("dict");
            for (const auto& [key, item] : value.getDictionary()) {
                out.OpenElement("key");
                out.PushText(key.c_str());
                out.CloseElement(true);
                write(item, out);
            }
            out.CloseElement();
            return;
    }
}

// What a read gives where there is nothing. Never destroyed: objects that live until the process ends may
// ask.
template <class Value>
const Value& nothing() {
    static const Value* value = new Value;
    return *value;
}

}  // namespace

PropertyList::PropertyList(double number) : m_kind(Kind::real), m_value(format("%.9g", number)) {}

PropertyList PropertyList::load(const std::string& file) {
    return parse(Files::getInstance().readText(file), file);
}

PropertyList PropertyList::parse(std::string_view text, const std::string& nameForLog) {
    tinyxml2::XMLDocument document;
    document.Parse(text.data(), text.size());
    const tinyxml2::XMLElement* root = document.RootElement();
    // The outer plist element is optional; a document may start with its dictionary or array. A
    // plist with nothing inside leaves the root null and counts as broken.
    if (!document.Error() && root && std::string_view(root->Name()) == "plist")
        root = root->FirstChildElement();
    if (document.Error() || !root) {
        log("%s is missing or broken", nameForLog.c_str());
        return {};
    }
    return read(*root);
}

std::string PropertyList::toXml() const {
    tinyxml2::XMLPrinter out;
    out.PushHeader(false, true);
    out.OpenElement("plist");
    out.PushAttribute("version", "1.0");
    write(*this, out);
    out.CloseElement();
    return out.CStr();
}

bool PropertyList::save(const std::string& path) const {
    return Files::getInstance().write(path, toXml());
}

const std::string& PropertyList::getText() const {
    const std::string* text = std::get_if<std::string>(&m_value);
    return text ? *text : nothing<std::string>();
}

int64_t PropertyList::getInteger() const {
    // Reading stops at the first character that isn't part of a whole number, so "3.7" gives 3.
    return getText() == "true" ? 1 : std::strtoll(getText().c_str(), nullptr, 10);
}

float PropertyList::getFloat() const {
    if (getText() == "true") return 1;
    float number = std::strtof(getText().c_str(), nullptr);
    // Texts such as "nan" or "1e99" would otherwise give something that isn't finite and spoil
    // later arithmetic.
    return std::isfinite(number) ? number : 0;
}

std::vector<float> PropertyList::getNumbers() const {
    std::vector<float> numbers;
    const char* at = getText().c_str();
    // Tries to read a number at each place and moves on by one character where none begins, so
    // brackets and commas are skipped: "{{1,2},{3,4}}" gives 1, 2, 3, 4. Each round advances, so
    // the loop ends at the closing null.
    while (*at) {
        char* end = nullptr;
        float number = std::strtof(at, &end);
        if (end != at && std::isfinite(number)) numbers.push_back(number);
        at = end != at ? end : at + 1;
    }
    return numbers;
}

Vec2 PropertyList::getPoint() const {
    std::vector<float> numbers = getNumbers();
    // Exactly two numbers make a point; one or three give the zero point.
    return numbers.size() == 2 ? Vec2(numbers[0], numbers[1]) : Vec2();
}

Rect PropertyList::getRect() const {
    std::vector<float> numbers = getNumbers();
    return numbers.size() == 4 ? Rect(numbers[0], numbers[1], numbers[2], numbers[3]) : Rect();
}

const PropertyList::List& PropertyList::getList() const {
    const List* list = std::get_if<List>(&m_value);
    return list ? *list : nothing<List>();
}

const PropertyList::Dictionary& PropertyList::getDictionary() const {
    const Dictionary* entries = std::get_if<Dictionary>(&m_value);
    return entries ? *entries : nothing<Dictionary>();
}

const PropertyList& PropertyList::operator[](std::string_view key) const {
    const Dictionary& entries = getDictionary();
    // Looks the key up without adding it. The dictionary's std::less<> compares a string_view
    // directly, so no string is made.
    auto found = entries.find(key);
    return found == entries.end() ? nothing<PropertyList>() : found->second;
}

const PropertyList& PropertyList::at(size_t index) const {
    const List& list = getList();
    return index < list.size() ? list[index] : nothing<PropertyList>();
}

PropertyList& PropertyList::entry(const std::string& key) {
    // A value of another kind is replaced by an empty dictionary, and what it held is lost. The
    // reference returned stays valid while further keys are added, as a map doesn't move its
    // entries.
    if (m_kind != Kind::dictionary) *this = Dictionary();
    return std::get<Dictionary>(m_value)[key];
}

void PropertyList::append(PropertyList value) {
    // Here too another kind is given up for an empty list. Adding may move the items, so
    // references obtained from at() before don't outlast it.
    if (m_kind != Kind::list) *this = List();
    std::get<List>(m_value).push_back(std::move(value));
}

}  // namespace engine
