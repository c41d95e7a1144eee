/*
 * Turns property lists into frames that can be found by name and dropped again list by list. A
 * List reads a property list into frames that have no texture yet, then the picture is loaded, and
 * enter joins the two in the maps. The blocking and the background way share both steps. Each
 * frame entry points at the key of the list that brought it, or at nothing when it was added by
 * itself, so a list's frames have to go before its key does.
 */
#include "engine/frame_cache.h"

#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/property_list.h"
#include "engine/task_pool.h"
#include "engine/texture_cache.h"

namespace engine {

namespace {

// The picture of an atlas lies beside its list: under the name that the list gives, or under its own. An
// update may have brought only one of the two, so both are looked for in all search paths.
std::string pictureOf(const std::string& list, const PropertyList& properties) {
    Files& files = Files::getInstance();
    // Without a slash rfind gives npos, which wraps to 0 when 1 is added, so the folder is empty;
    // "ui/menu.plist" gives "ui/".
    std::string folder = list.substr(0, list.rfind('/') + 1);
    const std::string& named = properties["metadata"]["textureFileName"].getText();
    // A name with a folder in it is only logged, and the search goes on with the list's own name.
    if (named.find('/') != std::string::npos || named.find('\\') != std::string::npos) {
        log("%s names a picture outside its folder: %s", list.c_str(), named.c_str());
    } else if (!named.empty() && files.exists(folder + named)) {
        return folder + named;
    }
    std::string stem = list.substr(0, list.rfind('.'));
    // ".png" is the answer even when no such file exists, so a missing picture shows only when the
    // texture is loaded.
    return stem + (files.exists(stem + ".pvr.ccz") ? ".pvr.ccz" : ".png");
}

}  // namespace

FrameCache& FrameCache::getInstance() {
    static FrameCache* instance = new FrameCache;
    return *instance;
}

void FrameCache::enterAliases(PropertyList& atlas) {
    if (atlas["metadata"]["format"].getInt() != 3) return;
    // Collected first, since entering names at once would change the dictionary that the loop
    // walks through.
    PropertyList::Dictionary aliases;
    for (const auto& [name, entry] : atlas["frames"].getDictionary()) {
        for (const PropertyList& alias : entry["aliases"].getList()) aliases.emplace(alias.getText(), entry);
    }
    for (const auto& [name, entry] : aliases) {
        // A frame that already has the name wins over an alias.
        if (!atlas["frames"].has(name)) atlas.entry("frames").entry(name) = entry;
    }
}

bool FrameCache::load(const std::string& list) {
    return load(list, nullptr);
}

// What a property list says; read on any thread.
struct FrameCache::List {
    explicit List(const std::string& name) : name(name), path(Files::getInstance().fullPath(name)) {
        PropertyList properties = PropertyList::load(path.empty() ? name : path);
        // The picture stays empty, which both ways of loading take as failure.
        if (properties.getKind() != PropertyList::Kind::dictionary) return;
        // Must come before the loop below, so that aliases get frames of their own.
        enterAliases(properties);
        picture = pictureOf(name, properties);
        int format = properties["metadata"]["format"].getInt();
        size_t broken = 0;
        for (const auto& [name, entry] : properties["frames"].getDictionary()) {
            auto frame = Ref<Frame>::adopt(new Frame);
            if (frame->init(nullptr, entry, format)) {
                frames.emplace_back(name, std::move(frame));
            } else {
                // An entry that can't be read costs only itself; the others are still entered.
                ++broken;
            }
        }
        if (broken > 0) log("%s has %zu frames that can't be read", path.c_str(), broken);
    }

    std::string name, path;
    std::string picture;                                     // empty when the list can't be read
    std::vector<std::pair<std::string, Ref<Frame>>> frames;  // without their texture yet
};

bool FrameCache::load(const std::string& name, Texture* texture) {
    // A texture that is passed for a loaded list is ignored.
    if (isLoaded(name)) return true;
    List list(name);
    if (list.picture.empty()) return false;
    if (!texture) texture = TextureCache::getInstance().load(list.picture);
    // Nothing is entered without a texture, so a later call tries again.
    if (texture) enter(list, texture);
    return texture;
}

void FrameCache::loadInBackground(const std::string& name, Texture* texture,
                                  const Callback<void(bool)>& loaded) {
    // An empty slot that the functions below share: the task puts the list in, and finish reads it
    // afterwards.
    auto list = std::make_shared<std::unique_ptr<List>>();
    // `held` keeps the callback's object alive until the answer has been given.
    auto finish = [this, list, loaded, held = Ref<Object>(loaded.getObject())](Texture* texture) {
        if (texture) enter(**list, texture);
        loaded(texture);
    };
    // Started by a posted function, so that the answer never comes in the frame that asks.
    MainLoop::getInstance().post([name, list, finish, texture = Ref<Texture>(texture)] {
        TaskPool::getInstance().run(
            TaskPool::Kind::pictures, [name, list] { *list = std::make_unique<List>(name); },
            [list, finish, texture] {
                const std::string& picture = (*list)->picture;
                // An unreadable list answers false even when the caller brought a texture.
                if (texture || picture.empty()) return finish(picture.empty() ? nullptr : texture.get());
                TextureCache::getInstance().loadInBackground(picture, finish);
            });
    });
}

void FrameCache::enter(const List& list, Texture* texture) {
    auto [from, isNew] = m_lists.try_emplace(list.path, Loaded{list.name, list.picture});
    // Loading in the background doesn't ask whether the list is there, so it may arrive twice; the
    // frames that came first stay.
    if (!isNew) return;
    for (const auto& [name, frame] : list.frames) {
        frame->setTexture(texture);
        // The last list to bring a name owns it: if two lists hold "coin", unloading the first
        // leaves the second's frame. The pointer stays valid because a map doesn't move its keys.
        m_frames[name] = {frame, &from->first};
    }
}

bool FrameCache::isLoaded(const std::string& list) const {
    return m_lists.contains(Files::getInstance().fullPath(list));
}

void FrameCache::unload(const std::string& list) {
    auto found = m_lists.find(Files::getInstance().fullPath(list));
    if (found != m_lists.end()) unload(found);
}

void FrameCache::unload(Lists::iterator list) {
    // Compares addresses, not text, so it must run while the key still exists. Frames that were
    // added by themselves have a null list and stay.
    std::erase_if(m_frames, [list](const auto& entry) { return entry.second.list == &list->first; });
    m_lists.erase(list);
}

std::string FrameCache::Loaded::versionNow() const {
    const Files& files = Files::getInstance();
    return files.versionOf(name) + files.versionOf(picture);
}

void FrameCache::refresh() {
    // Comes before the lists are loaded again, since load asks the same texture cache for their
    // pictures.
    TextureCache::getInstance().removeReplaced();
    std::vector<std::string> replaced;
    for (auto list = m_lists.begin(); list != m_lists.end();) {
        // Taken before unload erases the current element; the other iterators of a map stay valid.
        const auto next = std::next(list);
        if (list->second.version != list->second.versionNow()) {
            replaced.push_back(list->second.name);
            unload(list);
        }
        list = next;
    }
    // Loaded only after the walk, because load adds to m_lists. The names are used instead of the
    // full paths, so that changed search paths count.
    for (const std::string& name : replaced) load(name);
}

Frame* FrameCache::find(const std::string& name) const {
    auto found = m_frames.find(name);
    return found == m_frames.end() ? nullptr : found->second.frame;
}

void FrameCache::add(const std::string& name, Frame* frame) {
    // The null list marks a frame that no unload removes; a frame already under the name is
    // replaced.
    if (frame) m_frames[name] = {frame, nullptr};
}

void FrameCache::remove(const std::string& name) {
    m_frames.erase(name);
}

}  // namespace engine
