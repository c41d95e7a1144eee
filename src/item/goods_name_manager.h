// The texts with which lists of goods show and sort a type of item, read from the tables when first needed.
#pragma once

#include <cstdint>
#include <map>
#include <string>

struct GoodsNameInfo {
    static constexpr int sortsLast = 10000;

    std::string m_strName = "-----";
    int m_nClass = 0;  // of the profession that wears it, from 0; or sortsLast
    std::string m_strKind = "-----";
    int m_nPosIndex = 0;  // where it is worn, or sortsLast
    std::string m_strPos = "-----";
};

class GoodsNameManager {
public:
    static GoodsNameManager& getInstance();

    const GoodsNameInfo& GetGoodsNameInfo(uint32_t typeId);
    void AddGoodsNameInfo(uint32_t typeId);

    // Without effect.
    // The texts that were read stay for the life of the process.
    void Init() {}
    void Reset() {}
    void Destroy() {}

private:
    std::map<uint32_t, GoodsNameInfo> m_names;  // by type
};
