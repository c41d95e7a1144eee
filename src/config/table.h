// What the configuration tables share: rows read from an XML file, which stay where they are for the life of
// the process, and a way to find them by key. The tables themselves stand in "config/tables.h".
#pragma once

#include <deque>
#include <string>
#include <type_traits>
#include <unordered_map>

#include "config/columns.h"

// Gives a table the text of its file and hears why a load failed.
class IXmlLoader {
public:
    virtual bool Load(const char* name, bool fromUpdate) = 0;
    virtual const char* GetXmlBuffer() = 0;
    virtual void OnError(const char* text) = 0;
};

namespace config {

// A table as far as the type of its rows doesn't matter.
class AnyTable {
public:
    // Adds the rows of the table's file. False when the file is missing, broken or holds no table.
    bool Load(IXmlLoader& loader, bool fromUpdate);

    // Reads the file again: rows of known keys change in place, others are added.
    bool ReLoad(IXmlLoader& loader, bool releaseFirst);

    virtual void Release() = 0;

    const std::string& file() const { return m_file; }
    const Columns& columns() const { return m_columns; }

protected:
    // The elements of a file are named "root" and "content"; with free names, Load takes any.
    AnyTable(const char* name, bool freeNames) : m_file(std::string(name) + ".xml"), m_freeNames(freeNames) {}

    virtual void readRow(const tinyxml2::XMLElement& element, bool again) = 0;

    Columns m_columns;

private:
    bool read(IXmlLoader& loader, bool fromUpdate, bool again);

    std::string m_file;
    bool m_freeNames;
};

template <class Row>
class Table : public AnyTable {
public:
    // All rows in the order of the file, also those whose key a later one has taken over.
    const std::deque<Row>& rows() const { return m_rows; }

    void Release() override { m_rows.clear(); }

    void FillData(Row& row, const tinyxml2::XMLElement& element) { m_columns.fill(&row, element); }
    void FillMapping(const Row& row) { rowOfSameKey(row) = &row; }

protected:
    Table(const char* name, bool freeNames) : AnyTable(name, freeNames) { Row{}.describe(m_columns); }

    // The place in the key map; null when the key is new.
    virtual const Row*& rowOfSameKey(const Row& row) = 0;

private:
    void readRow(const tinyxml2::XMLElement& element, bool again) override {
        Row& row = m_rows.emplace_back();
        FillData(row, element);
        const Row* known = again ? rowOfSameKey(row) : nullptr;
        if (known) {
            FillData(const_cast<Row&>(*known), element);  // the row is one of m_rows, so not constant
            m_rows.pop_back();
        } else {
            FillMapping(row);
        }
    }

    std::deque<Row> m_rows;
};

// The type of the field that a pointer like &Shop::shopid stands for.
template <class Row, auto field>
using FieldType = std::remove_cvref_t<decltype(std::declval<Row>().*field)>;

template <class Row, auto key>
class KeyTable : public Table<Row> {
public:
    using Key = FieldType<Row, key>;

    // The last row read with this key, or null.
    const Row* Get(const Key& wanted) const {
        auto found = m_byKey.find(wanted);
        return found == m_byKey.end() ? nullptr : found->second;
    }

    void Release() override {
        m_byKey.clear();
        Table<Row>::Release();
    }

protected:
    explicit KeyTable(const char* name) : Table<Row>(name, false) {}

private:
    const Row*& rowOfSameKey(const Row& row) override { return m_byKey[row.*key]; }

    std::unordered_map<Key, const Row*> m_byKey;
};

template <class Row, auto outer, auto inner>
class TwoKeyTable : public Table<Row> {
public:
    using Outer = FieldType<Row, outer>;
    using Inner = FieldType<Row, inner>;

    // The rows of an outer key by their inner one, or null.
    const std::unordered_map<Inner, const Row*>* Get(const Outer& wanted) const {
        auto found = m_byKeys.find(wanted);
        return found == m_byKeys.end() ? nullptr : &found->second;
    }

    // The last row read with these keys, or null.
    const Row* Get(const Outer& wantedOuter, const Inner& wantedInner) const {
        auto* rows = Get(wantedOuter);
        if (!rows) return nullptr;
        auto found = rows->find(wantedInner);
        return found == rows->end() ? nullptr : found->second;
    }

    void Release() override {
        m_byKeys.clear();
        Table<Row>::Release();
    }

protected:
    explicit TwoKeyTable(const char* name) : Table<Row>(name, true) {}

private:
    const Row*& rowOfSameKey(const Row& row) override { return m_byKeys[row.*outer][row.*inner]; }

    std::unordered_map<Outer, std::unordered_map<Inner, const Row*>> m_byKeys;
};

}  // namespace config
