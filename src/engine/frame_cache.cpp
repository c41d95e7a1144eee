#include "engine/frame_cache.h"

#include "engine/files.h"
#include "engine/log.h"
#include "engine/property_list.h"
#include "engine/texture_cache.h"

namespace engine {

namespace {

// The picture of an atlas lies beside its list: under the name that the list gives, or under its own. An
// update may have brought only one of the two, so both are looked for in all search paths.
std::string pictureOf(const std::string& list, const PropertyList& properties) {
    Files& files = Files::getInstance();
    std::string folder = list.substr(0, list.rfind('/') + 1);
    const std::string& named = properties["metadata"]["textureFileName"].getText();
    if (named.find('/') != std::string::npos || named.find('\\') != std::string::npos) {
        log("%s names a picture outside its folder: %s", list.c_str(), named.c_str());
    } else if (!named.empty() && files.exists(folder + named)) {
        return folder + named;
    }
    std::string stem = list.substr(0, list.rfind('.'));
    return stem + (files.exists(stem + ".pvr.ccz") ? ".pvr.ccz" : ".png");
}

}  // namespace

FrameCache& FrameCache::getInstance() {
    static FrameCache* instance = new FrameCache;
    return *instance;
}

bool FrameCache::load(const std::string& list) {
    return load(list, nullptr);
}

bool FrameCache::load(const std::string& list, Texture* texture) {
    std::string path = Files::getInstance().fullPath(list);
    if (m_lists.contains(path)) return true;
    PropertyList properties = PropertyList::load(path.empty() ? list : path);
    if (properties.isEmpty()) return false;
    if (!texture) texture = TextureCache::getInstance().load(pictureOf(list, properties));
    if (!texture) return false;

    const std::string* from = &*m_lists.insert(path).first;
    int format = properties["metadata"]["format"].getInt();
    size_t broken = 0;
    for (const auto& [name, entry] : properties["frames"].getDictionary()) {
        Frame* frame = Frame::create(texture, entry, format);
        if (frame) {
            m_frames[name] = {frame, from};
        } else {
            ++broken;
        }
    }
    if (broken > 0) log("%s has %zu frames that can't be read", path.c_str(), broken);
    return true;
}

bool FrameCache::isLoaded(const std::string& list) const {
    return m_lists.contains(Files::getInstance().fullPath(list));
}

void FrameCache::unload(const std::string& list) {
    auto found = m_lists.find(Files::getInstance().fullPath(list));
    if (found == m_lists.end()) return;
    std::erase_if(m_frames, [&found](const auto& entry) { return entry.second.list == &*found; });
    m_lists.erase(found);
}

Frame* FrameCache::find(const std::string& name) const {
    auto found = m_frames.find(name);
    return found == m_frames.end() ? nullptr : found->second.frame;
}

void FrameCache::add(const std::string& name, Frame* frame) {
    if (frame) m_frames[name] = {frame, nullptr};
}

void FrameCache::remove(const std::string& name) {
    m_frames.erase(name);
}

}  // namespace engine
