// The link by which an item travels in a chat line: "<Equip=" and its fields between "|", then ">". Other
// players' clients write and read it too, so the order and form of the fields are fixed.
#include "base/fields.h"
#include "base/player_text.h"
#include "item/package_manager.h"

namespace {

// Every field ends with "|", and finish turns the last one into ">". The numbers 5 and 7 give
// "<Equip=5|7>".
class LinkWriter {
public:
    void number(int64_t value) { text(std::to_string(value)); }
    void text(const std::string& value) { m_link += value + '|'; }

    // An empty name is its length alone.
    void name(const std::string& value) {
        // The length is in bytes: "Bob" gives "3|Bob|", an empty name "0|". LinkReader::name uses
        // it only to tell whether a text follows.
        number(std::ssize(value));
        if (!value.empty()) text(value);
    }

    // How many there are, then for each its place, its number and its value.
    template <size_t size>
    void attributes(const std::array<tagItemAttri, size>& entries) {
        auto isUsed = [](const tagItemAttri& entry) { return entry.m_nType != tagItemAttri::none; };
        number(std::count_if(entries.begin(), entries.end(), isUsed));
        // Unused places are left out, so each entry carries its index. With only places 0 and 3 in
        // use, the fields are 2, then 0 with its type and value, then 3 with its own.
        for (size_t place = 0; place < size; ++place) {
            if (!isUsed(entries[place])) continue;
            number(place);
            number(entries[place].m_nType);
            number(entries[place].m_n64Value);
        }
    }

    // Four fields for each variable. The key of the map isn't written; the reader files each
    // variable under its sz_key instead.
    void variables(const CustomVars& all) {
        number(std::ssize(all));
        for (const auto& [key, variable] : all) {
            text(variable.sz_key);
            number(variable.dw_value);
            text(variable.sz_value);
            number(variable.clear_type);
        }
    }

    // At least one field must have been written, or the "=" of the opening would be overwritten.
    std::string finish() {
        m_link.back() = '>';
        return m_link;
    }

private:
    std::string m_link = "<Equip=";
};

// A link may end anywhere: what it doesn't reach stays as it is, and the answer is false.
class LinkReader {
public:
    explicit LinkReader(const std::string& code) : m_fields(code, "|") {}

    bool atEnd() const { return m_fields.atEnd(); }

    template <class Number>
    bool number(Number& value) {
        if (atEnd()) return false;
        // The cast brings the number to the type of its target, which also undoes the signed form
        // in which EquipToString writes some unsigned values.
        value = static_cast<Number>(m_fields.longNumber());
        return true;
    }
    bool text(std::string& value) {
        if (atEnd()) return false;
        value = m_fields.text();
        return true;
    }
    void flag(bool& value) {
        // Only 1 counts as true.
        if (!atEnd()) value = m_fields.number() == 1;
    }
    void roleId(int64_t& value) {
        if (!atEnd()) value = m_fields.number();  // only 32 bits travel
    }
    void name(std::string& value) {
        // After a length of 0 no text field is consumed, since the writer left it out, and the old
        // name stays.
        if (m_fields.number() >= 1 && text(value)) value = base::plainName(value);
    }

    template <size_t size>
    void attributes(std::array<tagItemAttri, size>& entries) {
        // The count comes from the link, so the end of the fields stops the loop as well, however
        // large the count is.
        for (int count = m_fields.number(); count > 0 && !atEnd(); --count) {
            const auto place = static_cast<size_t>(m_fields.longNumber());
            tagItemAttri ignored;
            // A place outside the array, say 12 of 10 or -1, which becomes a huge size_t, still
            // has its two fields read, into a throwaway entry. Otherwise the following entries
            // would be read out of step.
            tagItemAttri& entry = place < size ? entries[place] : ignored;
            number(entry.m_nType);
            number(entry.m_n64Value);
        }
    }

    CustomVars variables() {
        CustomVars all;
        int count = m_fields.number();
        for (stCustomVar next; count > 0; --count) {
            // A variable cut off in the middle is dropped, while the complete ones before it are
            // kept. Of two with the same key the later one wins.
            if (!text(next.sz_key) || !number(next.dw_value) || !text(next.sz_value) ||
                !number(next.clear_type)) {
                break;
            }
            all[next.sz_key] = next;
        }
        return all;
    }

private:
    base::Fields m_fields;
};

}  // namespace

// Writes the fields in the order in which StringToEquip reads them, so the two must change
// together. Without an item both the link and the name are empty.
std::string PackageManager::EquipToString(const ItemDataInfo* item, std::string& bracketedName) const {
    bracketedName.clear();
    if (!item) return "";
    bracketedName = "[" + getItemTypeData(item->m_dwTypeId).Name + "]";

    LinkWriter link;
    // Travels as a signed number: 4294967295 is written as -1.
    link.number(static_cast<int32_t>(item->m_dwTypeId));
    link.number(item->m_n64Serial);
    link.number(item->m_nEquip);
    link.number(item->m_n16Index);
    link.number(item->m_nNum);
    link.number(item->m_bBind);
    link.number(item->m_bLock);
    link.number(item->m_nUseTimes);
    link.number(item->m_nConsolidateLevel);
    link.number(item->m_nQuality);
    link.number(item->m_nRating);
    link.number(item->m_nLuck);
    link.number(static_cast<int32_t>(uint32_t{item->m_gainTime}));
    link.number(item->m_n64LeftTime);
    // Only the lower half of the id is written: 4294967301 becomes 5.
    link.number(static_cast<uint32_t>(item->m_n64OwnerId));
    link.number(item->m_nCostType);
    link.number(item->m_eConType);
    link.number(item->m_nMonsterId);
    link.number(item->m_nDropTime);
    link.number(item->m_nMapId);
    link.number(static_cast<uint32_t>(item->m_n64RoleId));
    link.number(item->m_eCreateMode);
    // All places are written without a count, the empty ones too, so the size of this array is
    // part of the format.
    for (int gem : item->m_arrHoleGemId) link.number(gem);
    link.attributes(item->m_arrEquipAtt);
    link.attributes(item->m_arrSpecialAtt);
    link.name(item->m_strOwnerName);
    link.name(item->m_strRoleName);
    // An item that came from a link carries its variables itself; for others they are looked up by
    // serial. If there are none, a count of 0 is written.
    const CustomVars* variables =
        item->m_isFromLink ? &item->m_linkVariables : findServersVariables(item->m_n64Serial);
    link.variables(variables ? *variables : CustomVars{});
    return link.finish();
}

void PackageManager::StringToEquip(const std::string& code, ItemDataInfo* item) {
    if (!item) return;
    // Makes EquipToString take the variables from the item, should it be linked again.
    item->m_isFromLink = true;
    LinkReader link(code);
    link.number(item->m_dwTypeId);
    link.number(item->m_n64Serial);
    link.number(item->m_nEquip);
    link.number(item->m_n16Index);
    link.number(item->m_nNum);
    link.flag(item->m_bBind);
    link.flag(item->m_bLock);
    link.number(item->m_nUseTimes);
    link.number(item->m_nConsolidateLevel);
    link.number(item->m_nQuality);
    link.number(item->m_nRating);
    link.number(item->m_nLuck);
    // Read through a local variable, so that the item's time changes only if the field is there.
    if (uint32_t gainTime = 0; link.number(gainTime)) item->m_gainTime = gainTime;
    link.number(item->m_n64LeftTime);
    link.roleId(item->m_n64OwnerId);
    link.number(item->m_nCostType);
    link.number(item->m_eConType);
    link.number(item->m_nMonsterId);
    link.number(item->m_nDropTime);
    link.number(item->m_nMapId);
    link.roleId(item->m_n64RoleId);
    link.number(item->m_eCreateMode);
    // A link that ends here leaves the gems and their count alone. Beyond this point the count is
    // rebuilt from the gems: the ids 31, 0 and 45 give 2.
    if (link.atEnd()) return;
    item->m_nHoleNum = 0;
    for (int& gem : item->m_arrHoleGemId) {
        if (link.number(gem) && gem >= 1) ++item->m_nHoleNum;
    }
    link.attributes(item->m_arrEquipAtt);
    link.attributes(item->m_arrSpecialAtt);
    link.name(item->m_strOwnerName);
    link.name(item->m_strRoleName);
    // Replaced as a whole: if the link has no variables left, the earlier ones are gone too.
    item->m_linkVariables = link.variables();
}
