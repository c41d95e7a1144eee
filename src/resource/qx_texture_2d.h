// A texture that others load bit by bit: it knows how far it is, and tells the package that it comes from
// when it gains and loses users.
#pragma once

#include <string>

#include "engine/texture.h"

class CZPKData;

class QXTexture2D final : public engine::Texture {
public:
    enum Status { ready, freed, released, waiting, loading, failed };

    static QXTexture2D* create() { return engine::make<QXTexture2D>(); }

    Status getTextureStatus() const { return m_status; }
    bool isStatusOK() const { return m_status == ready && hasPixels(); }
    bool isFreeStatus() const { return !isStatusOK(); }

    void doFreeStatus() { m_status = freed; }  // nothing loaded yet
    void doWaitLoadStatus();
    void doLoadingStatus() { m_status = loading; }
    void doLoadErrorStatus() { m_status = failed; }
    void doSuccesStatus();  // once it has pixels
    void clearMemory();     // gives back its graphics memory

    // Where the pixels come from.
    void setTexturePath(const std::string& path) { m_path = path; }
    const std::string& getTexturePath() const { return m_path; }
    void setZPKInstance(CZPKData* package) { m_package = package; }

    void retain() override;
    void release() override;

private:
    Status m_status = ready;
    std::string m_path;
    CZPKData* m_package = nullptr;
};
