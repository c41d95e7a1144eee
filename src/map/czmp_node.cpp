/*
 * Prepares the two kinds of map picture: each init works out the file's path below "map/" and the
 * node's size, and the overrides supply what differs when a file is downloaded or turns out
 * damaged.
 */
#include "map/czmp_node.h"

#include "engine/log.h"
#include "engine/main_loop.h"
#include "resource/c_downloader.h"

bool CZMPNode::init(const std::string& name) {
    m_name = name;
    setContentSize({side, side});
    setFile("map/" + name);
    return true;
}

void CZMPNode::logDamage(const std::string&) const {
    engine::log("map file is exist but %s  is bad!", m_name.c_str());
}

// The mask's corner is both its place and its file name: at 640,320 of map "a" it is
// "map/a/data/640_320.png".
bool CNodeMapMask::init(const std::string& baseName, const stuMaskRect& rect) {
    setPosition(rect.x, rect.y);
    setContentSize({static_cast<float>(rect.width), static_cast<float>(rect.height)});
    setFile(engine::format("map/%s/data/%d_%d.png", baseName.c_str(), rect.x, rect.y));
    setOpacity(opacity);
    return true;
}

// The ground shows no progress.
void CNodeMapMask::watch(engine::Downloader& download) {
    download.onProgress = [](double total, double received, const std::string&, const std::string& name) {
        DownloaderMsg::getInstance().setProgress(name, static_cast<int>(received), static_cast<int>(total));
    };
}

void CNodeMapMask::logDamage(const std::string& path) const {
    engine::log("map node file is exist but %s  is bad!", path.c_str());
}
