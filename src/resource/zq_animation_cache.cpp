#include "resource/zq_animation_cache.h"

ZQAnimationCache& ZQAnimationCache::getInstance() {
    static auto* instance = new ZQAnimationCache;
    return *instance;
}

void ZQAnimationCache::setServerID(const std::string& id) {
    // It becomes part of a file's name.
    bool isNumber = id.find_first_not_of("0123456789") == std::string::npos;
    if (isNumber && id.find_first_not_of('0') != std::string::npos) m_serverId = id;
}
