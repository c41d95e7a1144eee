// A resource package: frames of pictures and animations with their textures, in one file. The file is fetched
// when it is missing or another one than its record says, read on the decode thread, and its graphics memory
// is given back when nobody has used a texture for ten seconds. The game never makes one:
// its pictures come in atlases.
#pragma once

#include <memory>
#include <set>

#include "resource/qx_sprite_frame.h"
#include "resource/thread_instance.h"
#include "resource/zpk_file.h"

class CZPKData;

// What a frame is known by before its package has been read.
struct stuZPKFramesData {
    int64_t key = 0;
    int64_t folder = 0;
    int originalWidth = 0, originalHeight = 0;
};

// One frame of a package.
class CZPKDataElement {
public:
    CZPKDataElement(const stuZPKFramesData& description, CZPKData& package);
    ~CZPKDataElement();

    // The names of the frame and of its folder are numbers.
    int64_t getNameINT64() const { return m_key; }
    std::string getName() const { return std::to_string(m_key); }
    int64_t getFolderINT64() const { return m_folder; }
    std::string getFolder() const { return std::to_string(m_folder); }

    // The frame of an animation that follows: its name ends in the next number of three digits. Empty or null
    // when there is none.
    std::string nextName() const;
    CZPKDataElement* nextElement() const;

    // The same object every time, empty at first; each call completes it as far as the package has come.
    QXSpriteFrame* getSpriteFrame();
    QXTexture2D* getTexutre2D() const;  // has it loaded; null when the package has none for the frame
    bool isStatusOK() const;
    int getID() const { return m_texture; }
    CZPKData& getZPKData() const { return m_package; }
    bool holdsTexture() const { return m_frame->getTexture(); }

private:
    void initInfo();

    const int64_t m_key, m_folder;
    CZPKData& m_package;
    int m_texture = 0;  // its index
    bool m_isComplete = false;
    engine::Ref<QXSpriteFrame> m_frame;
};

// Hears what became of a package.
class CZPKLoadFoldersInstance {
public:
    virtual void onFoldersPaintEnd(CZPKData* package) = 0;
    virtual void onFoldersError(CZPKData* package) = 0;

protected:
    ~CZPKLoadFoldersInstance() = default;
};

class CZPKData final : public CThreadInstance {
public:
    // The record outlives the package; the package outlives the jobs of the worker pool.
    explicit CZPKData(const stuZPKDBSaveResMD5& record);
    ~CZPKData();

    // Loads what isn't loaded, unless that is under way or has failed for good.
    void doWork();
    bool isStatusOK() const;  // all textures are there
    bool isInitFrameRead() const { return m_areFramesRead; }

    // Frames. Known ones by their name; an unknown one is null.
    CZPKDataElement* newZPKDataElement(const stuZPKFramesData& description);
    CZPKDataElement* searchElementForName(int64_t key) const;
    const stuFramesRead* getFrameInfo(int64_t key) const;

    // Null when the record has no such texture.
    QXTexture2D* getPublicTexture2D(int index, bool startLoad);
    int getPublicTextCount() const { return static_cast<int>(m_textures.size()); }

    // The waiter is told once, at the end of the next load. The name only tells the waiters apart.
    void loadFolders(const std::string& name, CZPKLoadFoldersInstance* waiter) { m_waiters[name] = waiter; }

    // Use of the textures, by anyone but the package and its frames.
    bool isTexture2DUsed() const;
    void releaseTextrue2D();
    void addQXTexture2D();     // from every new user
    void removeQXTexture2D();  // from every one that leaves

    std::string getFullPath() const;  // of the file that is there, or will be
    bool isZPKExist() const;
    const stuZPKDBSaveResMD5& getRecord() const { return m_record; }

private:
    enum class Work { none, underWay, failed };
    struct Content;

    bool doThreadWork(const std::string& key) override;
    bool doThreadDownLoad() override;
    bool doThreadPaint() override;
    std::unique_ptr<Content> read() const;
    void queueRead();
    void queueDownload();
    void paint(const Content& content);

    const stuZPKDBSaveResMD5& m_record;
    const std::string m_name;
    Work m_work = Work::none;
    std::map<int, engine::Ref<QXTexture2D>> m_textures;
    std::map<int64_t, std::unique_ptr<CZPKDataElement>> m_elements;
    bool m_areFramesRead = false;
    resource::PackageFrames m_frames;
    std::map<std::string, CZPKLoadFoldersInstance*> m_waiters;

    // No lock guards these: only one job of the package runs at a time.
    bool m_isFresh = false;  // the file has been fetched during this load
    std::unique_ptr<Content> m_content;
};

// Knows all packages, and gives back the graphics memory of those that nobody uses.
class CZPKDataMgr {
public:
    static CZPKDataMgr& hInstance();

    // A package enters when it is made and leaves when it is destroyed.
    void enter(CZPKData* package) { m_all.insert(package); }
    void leave(CZPKData* package);
    CZPKDataElement* searchElementForName(int64_t key) const;  // in any of them

    // Somebody took a texture of the package, or let go of one, which may leave the package unused.
    void addZPKData(CZPKData* package) { m_unused.erase(package); }
    void freeZPKData(CZPKData* package);
    // Every frame.
    void update(float seconds);

private:
    CZPKDataMgr() = default;

    std::set<CZPKData*> m_all;
    std::map<CZPKData*, float> m_unused;  // seconds until their memory goes, unless they are used by then
};
