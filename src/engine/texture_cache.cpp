/*
 * Gives out shared textures by key and reads the pictures that aren't there yet. load does it all
 * before it returns; loadInBackground sends a request through start, a picture task, upload,
 * finish and answer, with one reading for the requests that wait for the same path. Requests sit
 * in a list because posted functions and m_waiting keep iterators to them. Nothing is locked, so
 * all but the reading itself belongs on the main thread.
 */
#include "engine/texture_cache.h"

#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"

namespace engine {

namespace {

constexpr size_t mostBytesInAFrame = 512 << 10;

// Files are kept by full path, other keys as they are.
std::string pathOf(const std::string& key) {
    std::string path = Files::getInstance().fullPath(key);
    return path.empty() ? key : path;
}

// A texture stays empty after a lost drawing context when its file has changed. The file is then read anew.
Texture* ifFilled(Texture* texture) {
    return texture && texture->hasPixels() ? texture : nullptr;
}

}  // namespace

TextureCache& TextureCache::getInstance() {
    static TextureCache* instance = new TextureCache;
    return *instance;
}

Texture* TextureCache::load(const std::string& file) {
    if (Texture* texture = ifFilled(find(file))) return texture;
    Ref<Image> image = loadImage(file);
    return image ? add(file, *image) : nullptr;
}

void TextureCache::loadInBackground(const std::string& file, const Loaded& loaded) {
    const auto request = m_requests.insert(m_requests.end(), {loaded, loaded.getObject()});
    // Started by a posted function, so that the answer never comes in the frame that asks.
    MainLoop::getInstance().post([this, file, request] { start(pathOf(file), request); });
}

// The reading goes on, for others may wait for the same file.
void TextureCache::cancel(const Loaded& loaded) {
    for (Request& request : m_requests) {
        // Emptied but left in the list, as a posted function or m_waiting still has its iterator;
        // answer erases it.
        if (request.loaded == loaded) request = {};
    }
}

void TextureCache::answer(Requests::iterator request, Texture* texture) {
    // Taken out before the call, so that the callback may ask or cancel again; the local request
    // holds the object until it returns.
    const Request answered = std::move(*request);
    m_requests.erase(request);
    answered.loaded(texture);
}

void TextureCache::start(const std::string& path, Requests::iterator request) {
    if (Ref<Texture> known = ifFilled(find(path))) {
        MainLoop::getInstance().post([this, request, known] { answer(request, known); });
        return;
    }
    auto& waiting = m_waiting[path];
    waiting.push_back(request);
    if (waiting.size() > 1) return;
    auto image = std::make_shared<Ref<Image>>();
    TaskPool::getInstance().run(
        TaskPool::Kind::pictures,
        [path, image] {
            *image = loadImage(path);
            // Needed before upload, as fillRows sends large pictures unpacked.
            if (*image) (*image)->convertToDefault();
        },
        [this, path, image] {
            // The file may have been loaded or added meanwhile; that texture is then the answer,
            // and the picture just read is dropped.
            Texture* known = ifFilled(find(path));
            if (known || !*image) {
                finish(path, known);
            } else {
                upload(path, *image, Texture::create(), 0);
            }
        });
}

// Large pictures take several frames.
void TextureCache::upload(const std::string& path, const Ref<Image>& image, const Ref<Texture>& texture,
                          int firstRow) {
    const int next = texture->fillRows(*image, firstRow, mostBytesInAFrame);
    if (next < 0) return finish(path, nullptr);
    if (next < image->getHeight()) {
        MainLoop::getInstance().post([=, this] { upload(path, image, texture, next); });
        return;
    }
    // Not before the last row, so that find doesn't give out a half-filled texture.
    add(path, texture);
    finish(path, texture);
}

void TextureCache::finish(const std::string& path, Texture* texture) {
    // A callback may remove the texture from the cache while other requests still wait for it.
    const Ref<Texture> held(texture);
    // Left in place, the entry would make a later request wait for a reading that has ended. The
    // path must be there, as start has put it.
    auto waiting = m_waiting.extract(path);
    for (const auto& request : waiting.mapped()) answer(request, texture);
}

Texture* TextureCache::add(const std::string& key, const Image& image) {
    Texture* texture = Texture::create(image);
    if (texture) add(key, texture);
    return texture;
}

void TextureCache::add(const std::string& key, Texture* texture) {
    if (!texture) return;
    const std::string path = pathOf(key);
    m_textures[path] = {texture, Files::getInstance().versionOf(path)};
}

Texture* TextureCache::find(const std::string& key) const {
    auto found = m_textures.find(pathOf(key));
    return found == m_textures.end() ? nullptr : found->second.texture;
}

void TextureCache::remove(const std::string& key) {
    m_textures.erase(pathOf(key));
}

void TextureCache::remove(const Texture* texture) {
    std::erase_if(m_textures, [texture](const auto& entry) { return entry.second.texture == texture; });
}

// A count of 1 is the cache's own reference. A texture under two keys counts at least 2 and stays.
void TextureCache::removeUnused() {
    std::erase_if(m_textures,
                  [](const auto& entry) { return entry.second.texture->getReferenceCount() == 1; });
}

void TextureCache::removeReplaced() {
    std::erase_if(m_textures, [](const auto& entry) {
        return entry.second.version != Files::getInstance().versionOf(entry.first);
    });
}

}  // namespace engine
