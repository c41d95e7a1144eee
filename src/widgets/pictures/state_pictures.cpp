/*
 * Hands the owner the frames of all states together. load takes the ids through use and starts
 * m_first; when that reports back, downloadFinished looks up every id and calls m_show only if
 * none is missing.
 */
#include "widgets/pictures/state_pictures.h"

#include <algorithm>

void StatePictures::use(const std::vector<std::string>& ids) {
    m_ids = ids;
    m_first.use(ids[0]);
    if (const engine::Size listed = AtlasPicture::sizeOf(ids[0]); listed.width > 0) {
        m_size = listed;
        m_owner.setUserData(&m_size);
        m_owner.setContentSize(listed);
    }
}

bool StatePictures::load(const std::vector<std::string>& ids) {
    // The list must hold at least one id, as the first is read unchecked.
    if (!AtlasPicture::isId(ids[0])) return false;
    use(ids);
    return m_first.load(ids[0], [this](bool) { downloadFinished(); });
}

void StatePictures::downloadFinished() {
    Frames frames(m_ids.size());
    std::transform(m_ids.begin(), m_ids.end(), frames.begin(), AtlasPicture::find);
    if (std::count(frames.begin(), frames.end(), nullptr) > 0) return;
    m_size = frames[0]->getOriginalSize();
    m_show(frames);
}
