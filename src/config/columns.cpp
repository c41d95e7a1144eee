/*
 * Fills records from XML attributes: a column holds the byte offset of its field, and fill writes
 * the converted value there. The row must be of the record type whose fields were added, since
 * nothing checks the offsets. On the way fill notes which columns occurred and which values didn't
 * fit, and report logs these notes and starts them afresh.
 */
#include "config/columns.h"

#include <tinyxml2.h>

#include <cstdlib>

#include "engine/log.h"

namespace config {

namespace {

// Field must be the type that kindOf matched to the column's kind, because the cast checks
// nothing.
template <class Field>
Field& fieldAt(void* row, size_t offset) {
    return *reinterpret_cast<Field*>(static_cast<char*>(row) + offset);
}

// The number that a text begins with, or 0; `rest` is what follows it.
int64_t readNumber(const char* text, const char*& rest) {
    char* end;
    int64_t number = std::strtoll(text, &end, 10);
    rest = end;
    return number;
}

// "{255,128,0}"; false when the text has another form. Each part keeps its low 8 bits.
bool readColor(const char* text, engine::Color3& color) {
    uint8_t parts[3];
    for (int i = 0; i < 3; ++i) {
        if (*text != (i == 0 ? '{' : ',')) return false;
        const char* rest;
        parts[i] = static_cast<uint8_t>(readNumber(text + 1, rest));
        // No number follows the separator, as strtoll then hands back its starting point.
        if (rest == text + 1) return false;
        text = rest;
    }
    // Set only after all three parts were read, so a text that fails leaves the colour as it was.
    color = {parts[0], parts[1], parts[2]};
    return true;
}

}  // namespace

void Columns::fill(void* row, const tinyxml2::XMLElement& element) {
    // Comes before the attributes are read, so that a missing one can't leave a number from an
    // earlier use of the row.
    for (const Column& column : m_columns) {
        if (column.kind == Kind::Int) fieldAt<int32_t>(row, column.offset) = 0;
        if (column.kind == Kind::Long) fieldAt<int64_t>(row, column.offset) = 0;
    }
    for (auto* attribute = element.FirstAttribute(); attribute; attribute = attribute->Next()) {
        Column* column = find(attribute->Name());
        if (!column) continue;
        column->present = true;
        const char* value = attribute->Value();
        const char* rest = "";
        switch (column->kind) {
            case Kind::Int:  // of a number without sign, the 32 bits are kept
                // For example, 4294967295 is read whole into 64 bits and then becomes -1.
                fieldAt<int32_t>(row, column->offset) = static_cast<int32_t>(readNumber(value, rest));
                break;
            case Kind::Long:
                fieldAt<int64_t>(row, column->offset) = readNumber(value, rest);
                break;
            case Kind::Text:
                fieldAt<std::string>(row, column->offset) = value;
                break;
            case Kind::Color:
                // An empty text keeps the colour and isn't counted as odd. A malformed one sets
                // `rest` to the whole value, which makes the test below count it.
                if (*value && !readColor(value, fieldAt<engine::Color3>(row, column->offset))) rest = value;
                break;
        }
        // All odd values are counted but only the first is described. "12px" stores 12 and is odd
        // because of the "px" that is left.
        if (*rest && m_oddValues++ == 0) {
            m_firstOddValue =
                engine::format("%s=\"%s\" in line %d", attribute->Name(), value, element.GetLineNum());
        }
    }
}

void Columns::report(const std::string& file) {
    if (m_oddValues) {
        engine::log("%s: %zu values don't fit their columns, the first is %s", file.c_str(), m_oddValues,
                    m_firstOddValue.c_str());
    }
    std::string missing;
    for (const Column& column : m_columns) {
        if (!column.present) missing += " " + column.name;
    }
    if (!missing.empty()) engine::log("%s: no row has the columns%s", file.c_str(), missing.c_str());
    for (Column& column : m_columns) column.present = false;
    // m_firstOddValue can keep its old text, as the next odd value finds the count at 0 and
    // overwrites it.
    m_oddValues = 0;
}

std::string Columns::cutName(std::string_view& names) {
    size_t end = std::min(names.find(','), names.size());
    std::string name(names.substr(0, end));
    // Skips the comma and the blank after it: "id, name" is cut at 2 and leaves "name". The
    // minimum covers the last name, which nothing follows.
    names.remove_prefix(std::min(end + 2, names.size()));
    return name;
}

Columns::Column* Columns::find(const char* name) {
    for (size_t tried = 0; tried < m_columns.size(); ++tried) {
        // The search goes on behind the last hit, so attributes in the order of the columns are
        // found at the first try. After a miss m_next has gone full circle and is back where it
        // was.
        Column& column = m_columns[m_next];
        m_next = (m_next + 1) % m_columns.size();
        if (column.name == name) return &column;
    }
    return nullptr;
}

}  // namespace config
