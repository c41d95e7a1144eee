#include "map/map_picture.h"

#include <chrono>

#include "engine/files.h"
#include "engine/image_file.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "map/map_file.h"
#include "resource/file_requests.h"
#include "resource/zq_animation_cache.h"

using namespace std::chrono_literals;
using resource::FileRequests;

namespace {

constexpr int mostRetries = 3;
constexpr size_t bytesPerStep = 128 * 1024;
// Of a frame. What is missing in the window gets more than what the player may soon walk to.
constexpr auto uploadTimeInWindow = 3ms;
constexpr auto uploadTimeAhead = 400us;

// The pictures on their way, held here because the worker pool holds none of its jobs.
std::vector<engine::Ref<MapPicture>>& underWay() {
    static auto* pictures = new std::vector<engine::Ref<MapPicture>>;
    return *pictures;
}
bool uploadIsPosted = false;

}  // namespace

void MapPicture::initPicture(const std::string& file) {
    m_file = file;
    m_sprite = engine::Sprite::create();
    m_sprite->setAnchorPoint({0, 0});
    addChild(m_sprite);
}

void MapPicture::loadTexture() {
    m_wanted = true;
    if (m_state != State::idle || isLoadSuccess()) return;
    m_state = State::working;
    m_url = FileRequests::getCorrectUrl(m_file);
    m_hopeless = false;
    underWay().emplace_back(this);
    ZQAnimationCache::getInstance().addThreadInstance(m_file, this);
}

void MapPicture::freeTexture() {
    m_wanted = false;
    m_sprite->setTexture(nullptr);
    if (m_state == State::uploading) finish(State::idle);
}

void MapPicture::ResetState() {
    if (m_state == State::gaveUp) m_state = State::idle;
}

// On the worker threads. Every way ends in doThreadPaint.

bool MapPicture::doThreadWork(const std::string&) {
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    if (m_wanted) {
        const std::string path = findMapFile(m_file);
        if (path.empty()) {
            pool.addThreadDownLoadZPK(m_file, this);
            return true;
        }
        m_image = engine::loadImage(path);
        if (!m_image) {
            logDamage(path);
            doDownLoadError();
            return false;
        }
    }
    pool.addThreadPaintInstance(this);
    return true;
}

bool MapPicture::doThreadDownLoad() {
    if (!download(m_url, FileRequests::getSavePath(m_file)) || findMapFile(m_file).empty()) {
        doDownLoadError();
        return false;
    }
    ZQAnimationCache::getInstance().addThreadInstance(m_file, this);
    return true;
}

void MapPicture::doDownLoadError() {
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    engine::Files::getInstance().remove(FileRequests::getSavePath(m_file));
    m_hopeless = ++m_failures > mostRetries;
    m_hopeless ? pool.addThreadPaintInstance(this) : pool.addThreadDownLoadZPK(m_file, this);
}

// On the main thread again.

bool MapPicture::doThreadPaint() {
    const engine::Ref<MapPicture> alive = this;
    if (!m_image || !m_wanted) {
        finish(m_hopeless ? State::gaveUp : State::idle);
        if (m_wanted) loadTexture();  // it left the view and came back while it waited
        return false;
    }
    m_state = State::uploading;
    m_texture = engine::Texture::create();
    m_nextRow = 0;
    if (!std::exchange(uploadIsPosted, true)) engine::MainLoop::getInstance().post(uploadForFrame);
    return true;
}

bool MapPicture::isInWindow() const {
    const engine::Rect window({}, engine::View::getInstance().getWindowSize());
    return window.intersects(getWorldTransform().apply(engine::Rect({}, getContentSize())));
}

void MapPicture::uploadForFrame() {
    const auto start = std::chrono::steady_clock::now();
    for (;;) {
        engine::Ref<MapPicture> next;
        for (const auto& picture : underWay()) {
            if (picture->m_state != State::uploading) continue;
            if (!next || (picture->isInWindow() && !next->isInWindow())) next = picture;
        }
        uploadIsPosted = next != nullptr;
        if (!next) return;
        const auto spent = std::chrono::steady_clock::now() - start;
        if (spent > (next->isInWindow() ? uploadTimeInWindow : uploadTimeAhead))
            return engine::MainLoop::getInstance().post(uploadForFrame);
        next->uploadSomeRows();
    }
}

void MapPicture::uploadSomeRows() {
    // A picture that fits one step would be reduced to the coarse colours of the creatures' sheets.
    const size_t bytes = std::min(bytesPerStep, m_image->getPixels().size() - 1);
    m_nextRow = m_texture->fillRows(*m_image, m_nextRow, bytes);
    if (m_nextRow < 0) return finish(State::gaveUp);
    if (m_nextRow < m_image->getHeight()) return;
    m_sprite->setTexture(m_texture);
    finish(State::idle);
}

// May drop the last reference.
void MapPicture::finish(State state) {
    m_state = state;
    m_image = nullptr;
    m_texture = nullptr;
    std::erase(underWay(), engine::Ref<MapPicture>(this));
}
