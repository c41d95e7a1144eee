// What the tables say about maps and buffs.
#include "base/cfg_reader.h"
#include "base/lookup.h"
#include "base/name_hash.h"
#include "base/utf16.h"
#include "config/tables.h"
#include "map/map_manager_state.h"

void MapManager::InitMapInfo() {
    m_state->rowsByKey.clear();
    // The map holds copies, so pointers from searchMapInfoForMapID last only until the next
    // InitMapInfo. Of two rows with one mapid the later stays.
    for (const stuMapInfoDB& row : ConfigTable::MapInfoConfig::s_kInstance.rows())
        m_state->rowsByKey[row.mapid] = row;

    m_state->icons.clear();
    for (const auto& row : ConfigTable::mapiconConfig::s_kInstance.rows()) {
        // Rows with the same MapId share one record: a row with a JumpName and MonsterId 0, then
        // one without a name and with MonsterId 12, give it one jump and one monster.
        MapIconData& icons = m_state->icons[row.MapId];
        if (!row.JumpName.empty())
            icons.jumps.push_back({row.JumpName, Vec2(row.MapX, row.MapY), row.NameColor});
        if (row.MonsterId > 0) icons.monsters[row.MonsterId] = {row.NotKilledImage, row.KilledImage};
    }
}

void MapManager::InitBaseMapXML() {
    // Nothing is cleared first: boxes from an earlier call stay unless a row has their mapid.
    for (const MapBoxInfo& row : ConfigTable::MapBaseXMLConfig::s_kInstance.rows())
        m_state->boxes[row.mapid] = row;
}

const stuMapInfoDB* MapManager::searchMapInfoForID(unsigned int id) const {
    return ConfigTable::MapInfoConfig::s_kInstance.Get(static_cast<int32_t>(id));
}

const stuMapInfoDB* MapManager::searchInstanceMapInfoForID(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row && row->SceneType != 0 ? row : nullptr;
}

const stuMapInfoDB* MapManager::searchMapInfoForMapID(const std::string& key) const {
    return base::findIn(m_state->rowsByKey, key);
}

const MapIconData* MapManager::GetMapIconData(int id) const {
    return base::findIn(m_state->icons, id);
}

const MapBoxInfo* MapManager::GetMapBoxSize(const std::string& copyName) const {
    return base::findIn(m_state->boxes, copyName);
}

std::string MapManager::GetMapTmxName(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    // Nothing is put between the setting and the key, so the setting must bring its own slash:
    // "maps/" and "m01" give "maps/m01.zmp".
    return row ? CFGReader::instance().get_profile_string("Art", "Scene", "") + row->mapid + ".zmp" : "";
}

std::string MapManager::GetMapInfoID(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row ? row->mapid : "0";
}

unsigned int MapManager::GetMapID(const std::string& key) const {
    const stuMapInfoDB* row = searchMapInfoForMapID(key);
    return row ? row->id : 0;
}

std::string MapManager::getMapName(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row ? row->mapname : "";
}

std::string MapManager::getMapName(const std::string& text) const {
    // The hash of the text's UTF-16 form serves as the row's id. It is given no length, so the
    // zeroed rest of the array marks the end of a shorter text.
    std::array<unsigned short, 300> units{};
    Utf8ToUtf16(text.c_str(), units.data(), units.size());
    return getMapName(message_id_crc_32(units.data()));
}

std::string MapManager::getMapCopyName(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row ? row->mapcopy : "";
}

int MapManager::getMapType(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row ? row->NormalSceneType : 0;
}

bool MapManager::forceShowOther(unsigned int id) const {
    const stuMapInfoDB* row = searchMapInfoForID(id);
    return row && row->showother != 0;
}

bool MapManager::canCurMapRide() const {
    const stuMapInfoDB* row = searchMapInfoForID(m_mapId);
    return row && row->raid != 0;
}

std::string MapManager::getCurBgm() const {
    const stuMapInfoDB* row = searchMapInfoForID(m_mapId);
    return row && !row->BGM.empty() ? row->BGM : "0";
}

std::string MapManager::getRealMapName(const std::string& path) {
    // "maps/m01.zmp" gives "m01". Without a slash, rfind returns npos and adding 1 makes it 0, so
    // the whole text counts as the file name.
    const std::string file = path.substr(path.rfind('/') + 1);
    return file.substr(0, file.rfind('.'));
}

// Records are renewed in place, as creatures and windows keep pointers to them.
void MapManager::InitBuffer() {
    // Erasing would leave those pointers dangling, so a record whose row is gone stays, empty but
    // for its id.
    for (auto& [id, buff] : m_state->buffs) {
        buff = {};
        buff.id = id;
    }
    for (const auto& row : ConfigTable::BufferConfig::s_kInstance.rows())
        m_state->buffs[row.BufferId] = stuDBBuffer(row);
}

stuDBBuffer* MapManager::getBufferForDB(int id) {
    // An unknown id gets a new record, so the result is never null. A std::map doesn't move its
    // elements when others are added, and the next InitBuffer fills the record if a row has that
    // id.
    stuDBBuffer& buff = m_state->buffs[id];
    buff.id = id;
    return &buff;
}
