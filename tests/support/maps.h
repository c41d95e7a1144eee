// Maps for tests: small ones written on the spot, and the opening of any. Both need a GameData, the opening
// also a Stage.
#pragma once

#include <string>
#include <vector>

#include "engine/property_list.h"

class GameData;

// The file of a map with cells of 60 x 40. Each text is a row, the top one first: '#' is a wall, 'a' makes
// creatures translucent, 'f' stops what flies.
engine::PropertyList mapFile(const std::vector<std::string>& rows);
engine::PropertyList emptyMapFile(int columns = 40, int rows = 30);

// Adds an object to a list of the file, such as "sme_tag_area".
void addMapObject(engine::PropertyList& file, const std::string& list,
                  engine::PropertyList::Dictionary object);

// Takes the place of the sandbox's map of that key, such as "1001".
void writeMap(GameData& data, const std::string& key, const engine::PropertyList& file);

// Shows the world's scene, changes to the map and runs frames until its files and objects are read.
void openMap(unsigned int id = 1001);
