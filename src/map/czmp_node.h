// The pictures of a map: the squares that its ground is cut into, and the masks, which repeat a tree or a
// roof translucently over the creatures behind it.
#pragma once

#include "map/map_file.h"
#include "map/map_picture.h"

class CZMPNode final : public MapPicture {
public:
    static constexpr int side = 1023;  // pixels

    // The name is that of its picture below "map/".
    static CZMPNode* create(const std::string& name) { return engine::make<CZMPNode>(name); }
    bool init(const std::string& name);

    int getID() const { return m_id; }
    void setID(int id) { m_id = id; }

    void setVisiable(bool visible) { setVisible(visible); }
    void detalTexture() {
        if (isVisible()) {
            loadTexture();
        } else {
            freeTexture();
        }
    }

private:
    void logDamage(const std::string& path) const override;

    std::string m_name;
    int m_id = 0;
};

class CNodeMapMask final : public MapPicture {
public:
    static constexpr uint8_t opacity = 180;

    static CNodeMapMask* create(const std::string& baseName, const stuMaskRect& rect) {
        return engine::make<CNodeMapMask>(baseName, rect);
    }
    bool init(const std::string& baseName, const stuMaskRect& rect);

    using MapPicture::update;
    void update(const engine::Rect& view) {
        if (view.intersects(getBoundingBox())) {
            load();
        } else {
            unload();
        }
    }
    void load() { loadTexture(); }
    void unload() { freeTexture(); }
    void exit() { unload(); }

private:
    void watch(engine::Downloader& download) override;
    void logDamage(const std::string& path) const override;
};
