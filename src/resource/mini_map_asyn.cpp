/*
 * Brings a map picture into a texture in steps that the pool runs. The work step reads the file,
 * or has it downloaded and then runs again; the paint step fills the texture. loadMap starts this
 * chain, and m_state stays loading until the paint step ends or a step fails, so that a second
 * chain doesn't start beside it.
 */
#include "resource/mini_map_asyn.h"

#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/log.h"
#include "resource/c_downloader.h"
#include "resource/file_requests.h"
#include "resource/zq_animation_cache.h"

using resource::FileRequests;

CMiniMapAsyn::CMiniMapAsyn(const std::string& mapName, int scale)
    : m_mapName(mapName),
      m_file("map/" + mapName + (scale > 1 ? "/minix2.jpg" : "/mini.jpg")),
      m_url(FileRequests::getCorrectUrl(m_file)),
      m_texture(engine::Texture::create()) {
    m_texture->setSmooth(false);
}

engine::Texture* CMiniMapAsyn::loadMap() {
    if (m_texture->hasPixels()) return m_texture;
    if (m_state == idle) {
        // Set before the work is queued, since a quick failure on the thread could otherwise be
        // overwritten.
        m_state = loading;
        ZQAnimationCache::getInstance().addThreadInstance("_CMiniMapAsyn_work_" + m_mapName, this);
    }
    return nullptr;
}

void CMiniMapAsyn::tryAgain() {
    State expected = failed;
    // Changes nothing unless the state is failed, so a running chain is left alone.
    m_state.compare_exchange_strong(expected, idle);
}

void CMiniMapAsyn::free() {
    m_texture->empty();
}

bool CMiniMapAsyn::doThreadWork(const std::string&) {
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    if (!engine::Files::getInstance().exists(m_file)) {
        pool.addThreadDownLoadZPK("_CMiniMapAsyn_down_" + m_mapName, this);
        return true;
    }
    m_image = engine::loadImage(m_file);
    if (!m_image) {
        engine::log("The picture %s is damaged", m_file.c_str());
        // Once only: the host's may be damaged too.
        if (std::exchange(m_isReplaced, true)) {
            m_state = failed;
        } else {
            base::removeDamagedFile(m_file);
            pool.addThreadDownLoadZPK("_CMiniMapAsyn_down_" + m_mapName, this);
        }
        return false;
    }
    m_image->convertToDefault();
    pool.addThreadPaintInstance(this);
    return true;
}

bool CMiniMapAsyn::doThreadDownLoad() {
    base::noteFetched(m_file);
    if (!CDownloader().DownFile(m_url, FileRequests::getSavePath(m_file))) {
        m_state = failed;
        return false;
    }
    base::noteFetched(m_file);
    ZQAnimationCache::getInstance().addThreadInstance("_CMiniMapAsyn_work_" + m_mapName, this);
    return true;
}

bool CMiniMapAsyn::doThreadPaint() {
    const bool filled = m_texture->fill(*m_image);
    m_image = nullptr;
    m_state = filled ? idle : failed;
    return filled;
}
