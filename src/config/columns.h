// The columns of a configuration table: the fields of its record, each filled by the attribute of its name.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry.h"

namespace tinyxml2 {
class XMLElement;
}

namespace config {

class Columns {
public:
    enum class Kind { Int, Long, Text, Color };
    struct Column {
        std::string name;
        Kind kind;
        size_t offset;         // of the field in its record
        bool present = false;  // in a row since the last report
    };

    // Fields of `row`, with their names as a declaration lists them: "id, name".
    template <class... Fields>
    void add(const void* row, std::string_view names, const Fields&... fields) {
        (addField(row, cutName(names), fields), ...);
    }
    // Arrays whose elements are columns of their own, numbered from `first`: a1, b1, a2, b2...
    template <class... Arrays>
    void addSeries(const void* row, int first, std::string_view names, const Arrays&... arrays) {
        for (size_t i = 0; i < std::min({arrays.size()...}); ++i) {
            std::string_view rest = names;
            (addField(row, cutName(rest) + std::to_string(first + i), arrays[i]), ...);
        }
    }

    // Numbers that no attribute gives become 0, texts and colours stay as they are.
    void fill(void* row, const tinyxml2::XMLElement& element);

    // Logs what looked wrong since the last report: values that are no numbers, columns that no row had.
    void report(const std::string& file);

    auto begin() const { return m_columns.begin(); }
    auto end() const { return m_columns.end(); }

private:
    static Kind kindOf(const int32_t&) { return Kind::Int; }
    static Kind kindOf(const int64_t&) { return Kind::Long; }
    static Kind kindOf(const std::string&) { return Kind::Text; }
    static Kind kindOf(const engine::Color3&) { return Kind::Color; }

    template <class Field>
    void addField(const void* row, std::string name, const Field& field) {
        size_t offset = reinterpret_cast<const char*>(&field) - static_cast<const char*>(row);
        m_columns.push_back({std::move(name), kindOf(field), offset});
    }
    static std::string cutName(std::string_view& names);
    Column* find(const char* name);

    std::vector<Column> m_columns;
    size_t m_next = 0;  // the column expected next
    size_t m_oddValues = 0;
    std::string m_firstOddValue;
};

}  // namespace config
