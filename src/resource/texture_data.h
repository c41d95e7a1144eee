// An atlas of roles or effects: loaded when it is first wanted, fetched when it is missing or damaged, and
// its memory given back a minute after its last user has left.
//
//     CTextureData* atlas = CTextrueDataMgr::getInstance().GetTextureData("2040201.png",
//     CTextureData::player); atlas->addRef(true); if (atlas->isCanPaint())
//     sprite->setFrame(atlas->getFrameByName("2040201001.png")); atlas->subRef(false);
#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/frame.h"
#include "engine/object.h"
#include "engine/property_list.h"
#include "engine/texture.h"

class CTextureData final : public engine::Object {
public:
    // Players and monsters get all their frames made ahead, a direction at a time.
    enum Kind { actor = 0, player = 1, monster = 2, other = 3 };

    // By CTextrueDataMgr alone. A big one is one of several atlases of its resource.
    static CTextureData* create(const std::string& name, int kind, bool big) {
        return engine::make<CTextureData>(name, kind, big);
    }
    bool init(const std::string& name, int kind, bool big);

    // Users.
    void addRef(bool load);
    void subRef(bool atOnce);  // the last one frees the memory, at once or after a minute
    unsigned getCurRef() const { return m_users; }

    // Loading. Asking again costs nothing.
    void LoadTextrue();
    bool isStatusOK() const;  // frames can be had
    bool isCanPaint() const;  // ... and those made ahead are there
    bool isOnItsWay() const;  // being fetched or read; false once that is given up

    // Null for a name that the atlas lacks, and as long as it isn't loaded.
    engine::Frame* getFrameByName(const std::string& name);

    // A user is about to leave, or stays after all.
    void toRelease();
    void cancleToRelease() { m_releasePending = false; }
    bool isReleasePending() const { return m_releasePending; }

    const std::string& getName() const { return m_name; }
    const std::string& getKeyName() const { return m_keyName; }  // of the resource: the first five characters
    int getPublicTextCount() const { return m_texture ? 1 : 0; }

    // For CTextrueDataMgr.
    void SetSendRequestState(bool sent) { m_requested = sent; }
    bool isTexture2DUsed() const;  // by others than this atlas and its frames
    void releaseTextrue2D();       // unless it is used

private:
    void stopDownloadTask();
    void downloadFinished(const std::string& path, const std::string& name, bool present);
    void replaceDamagedFiles();
    void onPictureRead(engine::Texture* texture, engine::PropertyList& list);  // null when it failed
    void updateFrame(float seconds);
    void clearSpriteFrame();

    std::string m_name, m_keyName;
    int m_kind = actor;
    bool m_big = false;

    unsigned m_users = 0;
    bool m_releasePending = false;
    bool m_requested = false;         // from the downloads
    bool m_isLoading = false;         // from the device
    std::set<std::string> m_arrived;  // files, since the request
    bool m_replaced = false;          // damaged files were fetched anew

    engine::Ref<engine::Texture> m_texture;
    engine::PropertyList m_list;  // of its frames; comes and goes with it
    std::map<std::string, engine::Ref<engine::Frame>, std::less<>> m_frames;
    int m_frameStep = 0;  // directions whose frames are made
};
