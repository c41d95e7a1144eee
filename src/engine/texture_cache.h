// The textures that are shared, by the full path of their file or by another key. Holds one reference to
// each.
#pragma once

#include <list>
#include <map>
#include <string>
#include <vector>

#include "engine/callback.h"
#include "engine/image_file.h"
#include "engine/texture.h"

namespace engine {

class TextureCache {
public:
    static TextureCache& getInstance();

    // The texture of a picture file, read when it isn't here yet. Null, with a line in the log, when it can't
    // be.
    Texture* load(const std::string& file);
    // Reads the file on another thread. The answer comes exactly once, on a later frame: the texture or null.
    // An engine object whose member function gets it is held until then, or until it cancels.
    using Loaded = Callback<void(Texture*)>;
    void loadInBackground(const std::string& file, const Loaded& loaded);
    void cancel(const Loaded& loaded);

    // Under a key of one's own, replacing what was there.
    Texture* add(const std::string& key, const Image& image);
    void add(const std::string& key, Texture* texture);
    // Null when there is none. Files are found however their path is spelled.
    Texture* find(const std::string& key) const;

    void remove(const std::string& key);
    void remove(const Texture* texture);
    void removeUnused();    // those that nobody else holds
    void removeReplaced();  // those whose files have been replaced since

private:
    struct Request {
        Loaded loaded;
        Ref<Object> held;
    };
    using Requests = std::list<Request>;

    TextureCache() = default;
    void start(const std::string& path, Requests::iterator request);
    void answer(Requests::iterator request, Texture* texture);
    void upload(const std::string& path, const Ref<Image>& image, const Ref<Texture>& texture, int firstRow);
    void finish(const std::string& path, Texture* texture);

    struct Entry {
        Ref<Texture> texture;
        std::string version;  // of its file
    };
    std::map<std::string, Entry> m_textures;
    Requests m_requests;
    std::map<std::string, std::vector<Requests::iterator>> m_waiting;  // for files that are being read
};

}  // namespace engine
