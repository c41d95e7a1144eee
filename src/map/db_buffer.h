// A buff as its table describes it. MapManager::getBufferForDB finds them.
#pragma once

#include "config/tables.h"

struct stuDBBuffer : ConfigTable::Buffer {
    stuDBBuffer() : ConfigTable::Buffer() {}
    explicit stuDBBuffer(const ConfigTable::Buffer& row) : ConfigTable::Buffer(row), id(row.BufferId) {}

    int32_t id = 0;
};
