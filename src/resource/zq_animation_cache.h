// The worker pool: one thread that decodes, four that download, four more for the files of maps, and the way
// back to the main thread. Keeps the small things that go with it: the overview pictures of the maps, the
// frame times of animations, and the server whose private files are used.
#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "resource/workers.h"

class CMiniMapAsyn;
class CZPKDataElement;
class QXSpriteFrame;
class QXTexture2D;

struct stuCustomAnimation {
    std::string name;
    int time = 0;  // milliseconds for each frame
    int kindadd = 0;
};

class ZQAnimationCache {
public:
    static ZQAnimationCache& getInstance();

    // Starting and stopping, by the application. Stopping waits for the jobs under way.
    bool init();
    void SetThreadEnd();
    bool EndThread() const { return m_ended; }

    // Jobs, from any thread. The pool doesn't own them.
    void addThreadInstance(const std::string& key, CThreadInstance* job);
    void addThreadDownLoadZPK(const std::string& key, CThreadInstance* job);
    void addMapDownload(const std::string& key, CThreadInstance* job);  // waits for no picture
    void addThreadPaintInstance(CThreadInstance* job);
    bool isDecoding() const { return !m_decoding.isIdle(); }
    // The next one that waits, taken out of the queue.
    std::optional<stThreadWork> getDecodeThread() { return m_decoding.take(); }
    CThreadInstance* getDownLoadThread() { return m_downloads.take().value_or(stThreadWork()).instance; }

    // The overview picture of a map, the same object for the life of the process; null without a name.
    CMiniMapAsyn* getMiniMap(const std::string& mapName, int scale);
    void freeMinimap(const std::string& key);  // the name, or "map/NAMExSCALE" for the larger ones
    void freeUnusedMinimaps();                 // those that no window shows

    // A text that isn't a positive number changes nothing. Empty until set.
    void setServerID(const std::string& id);
    const std::string& getServerID() const { return m_serverId; }

    // Frame times by the number of an animation; null for an unknown one.
    void InitAnimation();
    const stuCustomAnimation* GetAnimationTime(int64_t id) const;
    const stuCustomAnimation* GetAnimationTime(const std::string& id) const;

    // The frame of a package by its name; null for an unknown one.
    CZPKDataElement* searchZPKDataElement(const std::string& name) const;
    QXSpriteFrame* createSpriteFrameZPK(const std::string& name) const;
    // Gives back the graphics memory of a texture that is ready.
    void removeImageMemory(QXTexture2D* texture);

private:
    ZQAnimationCache();
    ~ZQAnimationCache() = delete;

    resource::Workers m_decoding, m_downloads, m_mapDownloads;
    std::atomic<bool> m_ended = false;
    std::map<std::string, std::unique_ptr<CMiniMapAsyn>> m_miniMaps;
    std::map<int64_t, stuCustomAnimation> m_animations;
    std::string m_serverId;
};
