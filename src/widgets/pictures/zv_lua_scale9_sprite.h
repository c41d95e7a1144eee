// A frame of any size made of nine pictures that follow each other in a resource package. It appears once the
// package has been loaded. The game never makes one.
#pragma once

#include <string>

#include "widgets/pictures/nine_pieces.h"

class CZPKDataElement;

class ZVLuaScale9Sprite : public engine::Node {
public:
    static ZVLuaScale9Sprite* create() { return engine::make<ZVLuaScale9Sprite>(); }
    ZVLuaScale9Sprite() : m_pieces(*this) { setLookReachesProtected(true); }

    // By the name of the first; an unknown one leaves the frame as it is.
    void loadZPK(const std::string& name);
    const std::string& getZPKName() const { return m_name; }

    void setSizeEx(const engine::Size& size);
    void setSize(const engine::Size& size) { setSizeEx(size); }
    void updateSize();

    void SetGray(bool gray) { m_pieces.setGray(gray); }
    bool IsGray() const { return m_pieces.isGray(); }

private:
    void updateLoad(float);

    std::string m_name;
    CZPKDataElement* m_first = nullptr;
    NinePieces m_pieces;
};
