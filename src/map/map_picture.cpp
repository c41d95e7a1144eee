#include "map/map_picture.h"

#include <chrono>

#include "base/file_tools.h"
#include "base/safe_containers.h"
#include "engine/files.h"
#include "engine/image_file.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "map/map_file.h"
#include "resource/file_requests.h"
#include "resource/zq_animation_cache.h"

using namespace std::chrono_literals;
using resource::FileRequests;

namespace {

constexpr int mostReplacements = 3;
// Rows uploaded in one step, which cannot be cut short: room for twice as many takes nearly 2 ms to make.
constexpr int stripHeight = 64;
// The time in each frame for uploading pictures: more for those missing in the window than for those ahead.
constexpr auto uploadTimeInWindow = 3ms;
constexpr auto uploadTimeAhead = 400us;

// The pictures on their way, held here because the worker pool holds none of its jobs.
std::vector<engine::Ref<MapPicture>>& underWay() {
    static auto* pictures = new std::vector<engine::Ref<MapPicture>>;
    return *pictures;
}
bool uploadIsPosted = false;

std::vector<engine::Ref<engine::Image>> cutIntoStrips(const engine::Ref<engine::Image>& image) {
    const int height = image->getHeight();
    if (height <= stripHeight || image->getFormat() != engine::PixelFormat::rgba8888) return {image};
    std::vector<engine::Ref<engine::Image>> strips;
    for (int top = 0; top < height; top += stripHeight)
        strips.push_back(image->cutRows(top, std::min(stripHeight, height - top)));
    return strips;
}

bool liesInWindow(const engine::Node& node) {
    const engine::Rect window({}, engine::View::getInstance().getWindowSize());
    return window.intersects(node.getWorldTransform().apply(engine::Rect({}, node.getContentSize())));
}

// Each strip is a draw call, and most lie outside the window.
class Strip : public engine::Sprite {
public:
    void draw(engine::Renderer& renderer) override {
        if (liesInWindow(*this)) Sprite::draw(renderer);
    }
};

// Frees pixels on the worker thread: giving megabytes back to the system takes milliseconds.
class Disposal final : public CThreadInstance {
public:
    using Images = std::vector<engine::Ref<engine::Image>>;

    static void take(Images images) {
        static auto* instance = new Disposal;
        instance->m_images.push_back(std::move(images));
        ZQAnimationCache::getInstance().addThreadInstance("", instance);
    }
    bool doThreadWork(const std::string&) override {
        m_images.clear();
        return true;
    }

private:
    c_safe_list<Images> m_images;
};

}  // namespace

MapPicture::~MapPicture() {
    engine::MainLoop::getInstance().getTimers().stopAll(this);
}

void MapPicture::setGray(bool gray) {
    m_gray = gray;
    for (const auto& strip : getChildren()) static_cast<engine::Sprite&>(*strip).setGray(gray);
}

void MapPicture::loadTexture() {
    m_wanted = true;
    if (m_state != State::idle) return;
    m_state = State::working;
    m_url = FileRequests::getCorrectUrl(m_file);
    m_hopeless = false;
    underWay().emplace_back(this);
    ZQAnimationCache::getInstance().addThreadInstance(m_file, this);
}

void MapPicture::freeTexture() {
    m_wanted = false;
    removeAllChildren();
    if (m_state == State::uploading || m_state == State::shown) finish(State::idle);
}

void MapPicture::ResetState() {
    if (m_state == State::gaveUp) m_state = State::idle;
}

// Unless something else has brought it back by then.
void MapPicture::tryLater() {
    engine::MainLoop::getInstance().getTimers().start(
        this, "later",
        [this](float) {
            ResetState();
            if (m_wanted) loadTexture();
        },
        FileRequests::secondsUntilAskedAgain, 1);
}

// On the worker threads. Every way ends in doThreadPaint.

bool MapPicture::doThreadWork(const std::string&) {
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    if (m_wanted) {
        const std::string path = engine::Files::getInstance().fullPath(m_file);
        if (path.empty()) return doThreadDownLoad();
        const engine::Ref<engine::Image> image = engine::loadImage(path);
        if (!image) {
            logDamage(path);
            replaceDamaged();
            return false;
        }
        m_strips = cutIntoStrips(image);
    }
    pool.addThreadPaintInstance(this);
    return true;
}

// No download thread is occupied. From here, a start during the close of the application would revive the
// thread of the transfers.
bool MapPicture::doThreadDownLoad() {
    engine::MainLoop::getInstance().post([this] { download(); });
    return true;
}

// Each has a downloader of its own, so that new ground never waits for the ground that was left.
void MapPicture::download() {
    if (!m_wanted) {
        doThreadPaint();
        return;
    }
    m_downloader = std::make_unique<engine::Downloader>(1);
    m_downloader->onSuccess = [this](const auto&...) {
        base::noteFetched(m_file);
        downloadEnded();
    };
    m_downloader->onError = [this](const std::string& url, int code, const auto&...) {
        engine::log("download error[%s][%s]", url.c_str(), m_file.c_str());
        if (FileRequests::mayComeLater(code)) tryLater();
        downloadEnded();
    };
    watch(*m_downloader);
    m_downloader->start(m_url, FileRequests::getSavePath(m_file), m_file, FileRequests::termsOf(m_file));
}

// Without an answer from the host there may still be another copy than the damaged one.
void MapPicture::downloadEnded() {
    if (!engine::Files::getInstance().exists(m_file)) return giveUp();
    ZQAnimationCache::getInstance().addThreadInstance(m_file, this);
}

// The host's picture may be damaged too.
void MapPicture::replaceDamaged() {
    base::removeDamagedFile(m_file);
    if (++m_failures > mostReplacements) return giveUp();
    doThreadDownLoad();
}

void MapPicture::giveUp() {
    m_hopeless = true;
    ZQAnimationCache::getInstance().addThreadPaintInstance(this);
}

// On the main thread again.

bool MapPicture::doThreadPaint() {
    const engine::Ref<MapPicture> alive = this;
    if (m_strips.empty() || !m_wanted) {
        finish(m_hopeless ? State::gaveUp : State::idle);
        if (m_wanted) loadTexture();  // it left the view and came back while it waited
        return false;
    }
    m_state = State::uploading;
    if (!std::exchange(uploadIsPosted, true)) engine::MainLoop::getInstance().post(uploadForFrame);
    return true;
}

bool MapPicture::isInWindow() const {
    return liesInWindow(*this);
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
        next->uploadStrip();
    }
}

void MapPicture::uploadStrip() {
    // The texture is filled in two steps: filled at once, it would be reduced to the coarse pixel format of
    // the creatures' sheets.
    const engine::Image& image = *m_strips[m_strips.size() - 1 - getChildrenCount()];
    engine::Texture* texture = engine::Texture::create();
    for (int row = 0; row < image.getHeight();) {
        row = texture->fillRows(image, row, image.getPixels().size() - 1);
        if (row < 0) {
            removeAllChildren();
            return finish(State::gaveUp);
        }
    }
    engine::Sprite* strip = engine::make<Strip>(texture);
    strip->setAnchorPoint({0, 0});
    if (getChildrenCount() > 0) strip->setPositionY(getChildren().back()->getBoundingBox().maxY());
    strip->setOpacity(getOpacity());
    strip->setGray(m_gray);
    addChild(strip);
    if (std::cmp_equal(getChildrenCount(), m_strips.size())) finish(State::shown);
}

// May drop the last reference.
void MapPicture::finish(State state) {
    m_state = state;
    m_hasGivenUp = state != State::shown && (m_hasGivenUp || state == State::gaveUp);
    if (!m_strips.empty()) Disposal::take(std::exchange(m_strips, {}));
    std::erase(underWay(), engine::Ref<MapPicture>(this));
}
