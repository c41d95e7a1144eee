/*
 * Ties a widget to the picture of one id, and reports when its frame can be had. load registers
 * the id with the sprite cache through use, then either answers from the frame cache at once or
 * starts a Request. The Request is an object of its own that the download manager calls back, and
 * it is made once and used again for later ids.
 */
#include "widgets/pictures/atlas_picture.h"

#include <cstdlib>

#include "base/pictures.h"
#include "config/animations.h"
#include "engine/frame_cache.h"
#include "resource/down_load_manager.h"
#include "resource/ui_sprite_cache_manager.h"
#include "widgets/pictures/picture_sizes.h"

using engine::FrameCache;

// What the download reports to.
class AtlasPicture::Request : public engine::Object {
public:
    ~Request() override { stop(); }

    void start(const std::string& id, const Arrived& arrived, bool atOnce) {
        m_arrived = arrived;
        const auto* animation = config::findAnimation(std::atoll(id.c_str()));
        m_compressed = !animation || animation->imgformat != 0;
        DownLoadManager::sharedInstance().initWithUrl(id, {this, &Request::downloadFinished}, m_compressed,
                                                      atOnce);
    }
    void stop() {
        // The callback goes as well as the download, so the widget isn't held on to by a request
        // that has stopped.
        m_arrived = nullptr;
        DownLoadManager::sharedInstance().clearAllRequestsForTarget(this);
    }

private:
    void downloadFinished(const std::string&, const std::string& file, bool present) {
        // A file that was already present isn't late. When its frames can't be added, the widget
        // hears nothing.
        if (DownLoadManager::sharedInstance().addSpriteFramesWithFile(file, present, m_compressed))
            m_arrived(!present);
    }

    Arrived m_arrived;
    bool m_compressed = true;
};

AtlasPicture::AtlasPicture() = default;

AtlasPicture::~AtlasPicture() {
    if (m_request) m_request->stop();
    if (!m_id.empty()) UISpriteCacheManager::getInstance().AddUseCacheWithFileName(m_id, "");
}

void AtlasPicture::use(const std::string& id) {
    // Stopped first, or the picture of the old id could be reported as that of the new one.
    if (m_request) m_request->stop();
    UISpriteCacheManager::getInstance().AddUseCacheWithFileName(m_id, id);
    m_id = id;
}

bool AtlasPicture::load(const std::string& id, const Arrived& arrived, bool atOnce) {
    if (!isId(id)) return false;
    use(id);
    if (getFrame()) {
        // The callback runs before load returns, so the caller must be ready for it.
        arrived(false);
        return true;
    }
    if (!m_request) m_request = engine::Ref<Request>::adopt(new Request);
    m_request->start(id, arrived, atOnce);
    return true;
}

engine::Size AtlasPicture::sizeOf(const std::string& id) {
    return widgets::getPictureSize(id + ".png");
}

engine::Frame* AtlasPicture::getFrame(int next) const {
    return FrameCache::getInstance().find(getZPKImageName(m_id, next) + ".png");
}

engine::Frame* AtlasPicture::find(const std::string& id) {
    FrameCache& cache = FrameCache::getInstance();
    if (engine::Frame* frame = cache.find(id + ".png")) return frame;
    const std::string atlas = "rawImg/" + id.substr(0, 5) + ".plist";
    // "1234567" is looked for in "rawImg/12345.plist". An atlas that is loaded already isn't read
    // again, so a name missing from it gives null.
    return !cache.isLoaded(atlas) && cache.load(atlas) ? cache.find(id + ".png") : nullptr;
}
