// Loads the atlases of effects and of roles' looks, and keeps them loaded for the life of the process: those
// that a list names before the player enters the world, others when they are wanted, fetched first when they
// are missing.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/texture.h"
#include "resource/file_requests.h"

// A row of "preloadlist.xml": an atlas, or a family of them for the look of roles.
struct loadItem {
    enum Picture { roleFamily, compressed };  // any other number: an atlas with a ".png"

    std::string id;
    int picType = 0;
    int isMale = 0;
    int rolePart = 0;
    int roleType = 0;
    int isSingle = 0;
};

class ResoursLoadMgr final : public resource::FileRequests {
public:
    static ResoursLoadMgr& getInstance();

    // Every frame. Once a second one picture is loaded, and downloads start unless the map is loading.
    void update(float seconds);

    // Loading, by the name of the picture file. The frames of the list beside it come with it.
    void addTask(const std::string& name);
    void LoadFile(const std::string& name);
    void setCanLoad(bool can) { m_canLoad = can; }
    // Holds a texture that somebody else has loaded. The first one of a name stays.
    void saveTextureCache(const std::string& name, engine::Texture* texture);
    bool keepsTexture(const std::string& name) const { return m_textures.contains(name); }

    // The pictures that somebody has asked for and that aren't loaded yet. Callers look a picture up here
    // before addTask, and then add it.
    void addFileItem(const std::string& name) { m_wanted.push_back(name); }
    bool checkFileHasLoading(const std::string& name) const;
    void removeFileItem(const std::string& name);

    // Downloads. Those of higher priority go first; a picture is loaded when its list is there too. A key is
    // the five characters that name a resource.
    void addDownLoadTask(const std::string& name, int priority);
    void checkDownRes() { startWaiting(); }
    bool isExistRequest(const std::string& name) const {
        return !getRequestObject(getCorrectUrl(name)).empty();
    }
    bool getDownLoadStatus(const std::string& key) const;  // whether a file of it is on its way
    bool isInFailList(const std::string& key) const { return m_failed.contains(key); }
    bool checkFileHasDownload(const std::string& name) const { return m_downloaded.contains(name); }

    // The list of what is loaded first. Pointers to its rows are valid until readpreLoadInfo reads it anew.
    void readpreLoadInfo();
    const std::vector<loadItem>& getPreloadList() const { return m_preloadList; }
    bool isInPreLoad(const std::string& id) const;
    // The looks that stand in for a part of a role until its own is there; null when there is none.
    const loadItem* GetDefaultConfig(int rolePart, int roleType) const;
    const loadItem* GetSingleConfig(int rolePart, int roleType) const;

private:
    ResoursLoadMgr();
    void onPictureRead(engine::Texture* texture);  // null when it failed
    void onSuccess(const std::string& url, const std::string& path, const std::string& name) override;
    void onError(const std::string& url, int code, const std::string& name, const std::string& text) override;

    float m_elapsed = 0;
    bool m_canLoad = true;
    std::deque<std::string> m_queue;
    std::string m_loading;  // the latest
    std::vector<std::string> m_wanted;
    std::map<std::string, engine::Ref<engine::Texture>> m_textures;
    std::set<std::string> m_downloaded;
    std::set<std::string> m_failed;  // keys
    std::vector<loadItem> m_preloadList;
};
