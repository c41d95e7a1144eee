// The frames of the loaded atlases by name. Frames in use survive their removal from here.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "engine/callback.h"
#include "engine/frame.h"

namespace engine {

class FrameCache {
public:
    static FrameCache& getInstance();

    // Loads the frames of a property list, once. Without a texture the atlas's picture is the one that the
    // list names or the file beside it that ends in ".pvr.ccz" or ".png". False, with a line in the log, when
    // something is missing.
    bool load(const std::string& list);
    bool load(const std::string& list, Texture* texture);
    // The same with the reading done on another thread. The answer comes exactly once, on a later frame.
    void loadInBackground(const std::string& list, Texture* texture, const Callback<void(bool)>& loaded);
    // However the path is spelled.
    bool isLoaded(const std::string& list) const;
    // Forgets the list and its frames.
    void unload(const std::string& list);
    // After files have changed, or search paths: reads the lists anew that are others now, or have other
    // pictures.
    void refresh();

    // A property list of format 3 may hold equal pictures once: enters them under their other names too.
    static void enterAliases(PropertyList& atlas);

    // Null for an unknown name.
    Frame* find(const std::string& name) const;
    void add(const std::string& name, Frame* frame);
    void remove(const std::string& name);

private:
    struct List;

    FrameCache() = default;
    void enter(const List& list, Texture* texture);

    struct Entry {
        Ref<Frame> frame;
        const std::string* list = nullptr;  // that brought it; null for one that was added by itself
    };
    std::unordered_map<std::string, Entry> m_frames;
    struct Loaded {
        std::string name, picture;  // as they are looked for
        std::string version = versionNow();

        std::string versionNow() const;
    };
    using Lists = std::map<std::string, Loaded>;  // by full path
    void unload(Lists::iterator list);
    Lists m_lists;
};

}  // namespace engine
