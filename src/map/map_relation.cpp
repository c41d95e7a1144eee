/*
 * Keeps a graph of maps that lead to one another and finds chains through it. CMapRelation holds
 * the maps by name, and each map holds its NPCs, its transfers and plain pointers to its
 * neighbours. Those pointers last because a std::map never moves its elements. searchMapPath lets
 * searchParentForName walk the graph, then reads the chain from the searchParent links it left.
 * The links and the set of visited maps are shared by all searches, so only one may run at a time.
 */
#include "map/map_relation.h"

#include "base/lookup.h"
#include "engine/files.h"

// One map.

stuMapRelationObject* stuMapRelationItem::addNPCNode(int id, ZVMapPoint cell) {
    if (id < 1) return nullptr;
    const stuMapRelationObject npc{stuMapRelationObject::npc, id, "", cell, cell, this};
    // An id that is already there keeps its first entry: try_emplace changes nothing, and the
    // caller gets the old one.
    return &npcs.try_emplace(id, npc).first->second;
}

stuMapRelationObject* stuMapRelationItem::searchNpcForID(int id) {
    return base::findIn(npcs, id);
}

void stuMapRelationItem::addTransNode(const std::string& name, ZVMapPoint point, ZVMapPoint secondPoint) {
    if (name.empty()) return;
    const stuMapRelationObject transfer{stuMapRelationObject::transfer, 0, name, point, secondPoint, this};
    transfers.try_emplace(name, transfer);
}

stuMapRelationObject* stuMapRelationItem::searchTransForName(const std::string& name) {
    return base::findIn(transfers, name);
}

void stuMapRelationItem::addParentNode(stuMapRelationItem* neighbour) {
    if (neighbour) neighbours[neighbour->name] = neighbour;
}

stuMapRelationItem* stuMapRelationItem::searchParentForName(const std::string& target, bool deep,
                                                            bool reset) {
    if (reset) {
        gMapRelationLock.clear();
        searchParent = nullptr;
    }
    setLockMap(name);
    if (stuMapRelationItem** found = base::findIn(neighbours, target)) {
        (*found)->searchParent = this;
        return *found;
    }
    if (!deep) return nullptr;
    // Visited maps are skipped, which ends the walk where maps lead back to each other and keeps
    // their links from being overwritten.
    for (const auto& [neighbourName, neighbour] : neighbours) {
        if (isLockMap(neighbourName)) continue;
        neighbour->searchParent = this;
        if (stuMapRelationItem* found = neighbour->searchParentForName(target, true, false)) return found;
    }
    return nullptr;
}

// All maps.

CMapRelation& CMapRelation::getHinstance() {
    static auto* instance = new CMapRelation;
    return *instance;
}

stuMapRelationItem& CMapRelation::addMap(const std::string& name) {
    return m_maps.try_emplace(name, name).first->second;
}

// A full scene file is large; its copy without the layers is kept for the next time.
engine::PropertyList CMapRelation::readMapInfo(const std::string& name) {
    const engine::Files& files = engine::Files::getInstance();
    const std::string folder = "Art/Scene/", shortFile = folder + name + ".map",
                      scene = folder + name + ".zmp";
    // The short file under its plain name wins over the copy written by an earlier call; the full
    // scene is read only when both are lacking.
    for (const std::string& file : {shortFile, files.getWritablePath() + shortFile}) {
        if (files.exists(file)) return engine::PropertyList::load(file);
    }
    if (!files.exists(scene)) return {};
    const engine::PropertyList whole = engine::PropertyList::load(scene);
    if (whole.getKind() != engine::PropertyList::Kind::dictionary) return {};
    engine::PropertyList::Dictionary entries = whole.getDictionary();
    entries.erase("Layers");
    const engine::PropertyList info(std::move(entries));
    files.makeDirectories(files.getWritablePath() + folder);
    info.save(files.getWritablePath() + shortFile);
    return info;
}

stuMapRelationItem* CMapRelation::searchMapForName(const std::string& name) {
    return base::findIn(m_maps, name);
}

stuMapRelationObject* CMapRelation::searchNPCForMapAndID(const std::string& mapName, int id) {
    stuMapRelationItem* map = searchMapForName(mapName);
    return map ? map->searchNpcForID(id) : nullptr;
}

stuMapRelationObject* CMapRelation::seatchNPCForID(int id) {
    for (auto& [name, map] : m_maps) {
        // The map first by name wins when several have the id.
        if (stuMapRelationObject* npc = map.searchNpcForID(id)) return npc;
    }
    return nullptr;
}

bool CMapRelation::searchMapPath(std::vector<stuMapRelationItem*>& path, const std::string& target,
                                 const std::string& start) {
    stuMapRelationItem* first = searchMapForName(start);
    if (!first) return false;
    // A search for the start itself would come back to it in a circle.
    stuMapRelationItem* map = target == start ? first : first->searchParentForName(target, true, true);
    // Stops at the start, whose link may stem from an earlier search when target and start are the
    // same. For a way A, B, C the path gets C, B, A.
    for (; map; map = map == first ? nullptr : map->searchParent) path.push_back(map);
    return !path.empty();
}
