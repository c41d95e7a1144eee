// A frame of any size made of nine pictures: the corners stand, the edges and the middle are repeated in
// their own size, and the last one is cut to fit.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "widgets/pictures/atlas_picture.h"
#include "widgets/pictures/nine_pieces.h"
#include "widgets/widget.h"
#include "widgets/widget_touches.h"

class QXLuaScale9Sprite : public Widget<engine::Node, ENT_LUA_SCALE9_SPRITE>, public WidgetTouches {
public:
    static QXLuaScale9Sprite* create() { return engine::make<QXLuaScale9Sprite>(); }
    // With its pictures, as large as three times three of the first.
    static QXLuaScale9Sprite* create(const std::string& id);
    QXLuaScale9Sprite();
    bool init() override;

    // Pictures, in reading order: nine that follow each other from an id; or each from the frame of another
    // id, where an empty one or "0" stands for the usual frame.
    void loadPIR(const std::string& id);
    void loadPIR2(std::array<std::string, 9> ids);
    const std::string& getZPKName() const { return m_name; }

    void setSizeEx(const engine::Size& size);
    void setSize(const engine::Size& size) { setSizeEx(size); }
    void PriSetSize(const engine::Size& size);  // only publishes the size; the pieces stay
    void updateSize();

    void SetGray(bool gray);
    bool IsGray() const;

private:
    std::string m_name;
    std::array<std::string, 9> m_pictures;  // ids
    std::vector<std::unique_ptr<AtlasPicture>> m_atlases;
    NinePieces m_pieces;
    engine::Size m_preferredSize;  // published as the node's user data
};
