#include "map/czmp_node.h"

#include "engine/log.h"
#include "engine/main_loop.h"
#include "resource/c_downloader.h"

bool CZMPNode::init(const std::string& name) {
    m_name = name;
    setContentSize({side, side});
    setFile("map/" + name);
    m_downloader.onSuccess = [this](const auto&...) { downloadEnded(); };
    m_downloader.onError = [this](const auto&...) { downloadEnded(); };
    return true;
}

// A piece occupies no download thread and shows no progress. It has a downloader of its own, so that new
// ground never waits for the ground that was left.
void CZMPNode::download(const std::string& url, const std::string& path) {
    // From a download thread, a start during the close of the application would revive the transfer thread.
    engine::MainLoop::getInstance().post([this, url, path] { m_downloader.start(url, path, m_name); });
}

void CZMPNode::logDamage(const std::string&) const {
    engine::log("map file is exist but %s  is bad!", m_name.c_str());
}

bool CNodeMapMask::init(const std::string& baseName, const stuMaskRect& rect) {
    setPosition(rect.x, rect.y);
    setContentSize({static_cast<float>(rect.width), static_cast<float>(rect.height)});
    setFile(engine::format("map/%s/data/%d_%d.png", baseName.c_str(), rect.x, rect.y));
    setOpacity(opacity);
    return true;
}

void CNodeMapMask::download(const std::string& url, const std::string& path) {
    if (!CDownloader().DownFile(url, path)) engine::log("download error[%s][%s]", url.c_str(), path.c_str());
    downloadEnded();
}

void CNodeMapMask::logDamage(const std::string& path) const {
    engine::log("map node file is exist but %s  is bad!", path.c_str());
}
