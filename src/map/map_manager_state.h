#pragma once
#include "map/map_manager.h"
struct MapManager::State {};
