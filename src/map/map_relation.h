// Which maps lead to which, and the transfers and NPCs on them.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/property_list.h"
#include "map/map_point.h"

struct stuMapRelationItem;

// A transfer or an NPC on one map.
struct stuMapRelationObject {
    enum Kind { transfer, npc };

    Kind kind = transfer;
    int id = 0;        // of an NPC
    std::string name;  // of a transfer
    ZVMapPoint point, secondPoint;
    stuMapRelationItem* owner = nullptr;
};

// One map. What it has already is not added again.
struct stuMapRelationItem {
    explicit stuMapRelationItem(const std::string& name) : name(name) {}
    stuMapRelationItem(const stuMapRelationItem&) = delete;

    stuMapRelationObject* addNPCNode(int id, ZVMapPoint cell);
    stuMapRelationObject* searchNpcForID(int id);
    void addTransNode(const std::string& name, ZVMapPoint point, ZVMapPoint secondPoint);
    stuMapRelationObject* searchTransForName(const std::string& name);
    void addParentNode(stuMapRelationItem* neighbour);

    // Depth first, by the order of names. From the answer, searchParent leads back to this map.
    stuMapRelationItem* searchParentForName(const std::string& target, bool deep, bool reset);
    static void setLockMap(const std::string& name) { gMapRelationLock.insert(name); }
    static bool isLockMap(const std::string& name) { return gMapRelationLock.contains(name); }

    const std::string name;
    std::map<std::string, stuMapRelationItem*> neighbours;
    std::map<std::string, stuMapRelationObject> transfers;
    std::map<int, stuMapRelationObject> npcs;
    stuMapRelationItem* searchParent = nullptr;

private:
    static inline std::set<std::string> gMapRelationLock;  // the maps that the search has visited
};

class CMapRelation {
public:
    static CMapRelation& getHinstance();

    // The relation starts without maps.
    stuMapRelationItem& addMap(const std::string& name);
    static engine::PropertyList readMapInfo(const std::string& name);  // empty when there is none

    // Null when there is none.
    stuMapRelationItem* searchMapForName(const std::string& name);
    stuMapRelationItem* goinMapName(const std::string& name) { return searchMapForName(name); }
    stuMapRelationObject* searchNPCForMapAndID(const std::string& mapName, int id);
    stuMapRelationObject* seatchNPCForID(int id);

    // Appends a chain of maps, not always the shortest, from the target back to the start.
    bool searchMapPath(std::vector<stuMapRelationItem*>& path, const std::string& target,
                       const std::string& start);

    // Without effect.
    bool initMap() { return true; }
    bool newMap(stuMapRelationItem*, const std::string&) { return true; }

private:
    std::map<std::string, stuMapRelationItem> m_maps;
};
