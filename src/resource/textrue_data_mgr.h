// All atlases of roles and effects, by name. Loads their pictures one at a time, and gives back the graphics
// memory of those that nobody has used for a minute.
#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/callback.h"
#include "resource/texture_data.h"

class CTextrueDataMgr {
public:
    using Loaded = engine::Callback<void(engine::Texture*)>;  // null: it couldn't be

    static CTextrueDataMgr& getInstance();

    // The atlas of a picture file such as "2040201.png", the same one ever after. Kind and size count when it
    // is first asked for.
    CTextureData* GetTextureData(const std::string& name, int kind, bool big = false);
    CTextureData* GetTextureDataByKey(const std::string& name) const;  // null: nobody asked for it yet

    // Every frame.
    void update(float seconds);

    // After a lost connection: what was on its way is asked for again.
    void ResetAllTextureSendRequest();

    // Pictures are loaded in the order of their names. The receiver of a picture calls setCanLoad(true),
    // which lets the next one load.
    void addTask(const std::string& file, const Loaded& loaded);
    void LoadFile(const std::string& file, const Loaded& loaded);  // at once
    void setCanLoad(bool can) { m_canLoad = can; }

    // Atlases whose number of users rises from 0 or falls to it.
    void addTextureData(CTextureData* atlas);
    void freeTextureData(CTextureData* atlas, bool atOnce);

    // Resources of several atlases: those in use, and those given up at once whose textures may remain. Each
    // change of them sets the roles' memory grade.
    void insertBigFile(const std::string& name);
    void removeBigFileByName(const std::string& name, bool atOnce);
    void checkHasInRemain(const std::string& keyName);
    void refreshGrade();

    bool isLoading() const { return !m_canLoad || !m_queue.empty(); }

private:
    CTextrueDataMgr() = default;
    void releaseUnused(float seconds);
    void loadNext();

    std::map<std::string, engine::Ref<CTextureData>> _mapAllTextureData;
    std::map<std::string, float> m_unused;  // seconds until their memory goes
    std::map<std::string, Loaded> m_queue;
    bool m_canLoad = true;
    int m_released = 0;                                       // since the last pause
    std::map<std::string, std::set<std::string>> m_bigFiles;  // by the name of their resource
    std::set<std::string> m_remain;
};
