// A frame of a package, which is complete only once the package has been read. Sprites ask for it and wait.
#pragma once

#include "engine/frame.h"
#include "resource/qx_texture_2d.h"

class CZPKDataElement;

class QXSpriteFrame final : public engine::Frame {
public:
    static QXSpriteFrame* createWithTexture(QXTexture2D* texture, const engine::Rect& rect) {
        return engine::make<QXSpriteFrame>(texture, rect);
    }

    // Fills the frame as far as its package has come, and has the package loaded.
    void load();
    void setLoadOK(bool ok) { m_isLoaded = ok; }
    bool isLoadOK() const;

    // Drawn as a plain rectangle from now on.
    void clearPolygon();
    bool isClearPolygon() const { return m_isPolygonCleared; }

    void setZPKDataElement(CZPKDataElement* element) { m_element = element; }
    CZPKDataElement* getZPKDataElement() const { return m_element; }

    engine::Frame* clone() const override;

private:
    bool m_isLoaded = false;
    bool m_isPolygonCleared = false;
    CZPKDataElement* m_element = nullptr;
};
