/*
 * Tries the background work of the resource code with real threads and a local HTTP host. The pool
 * tests queue jobs that may be downloaded, are decoded on another thread and painted on the main
 * one, so they poll with framesUntil() instead of blocking. The downloader tests fetch files
 * whole, again or from the middle, from a host that breaks off, is busy or changes its file. The
 * pool is a singleton that gets bare pointers to jobs, so a test that calls init() ends the
 * threads before it returns.
 */
#include <atomic>
#include <set>

#include "engine/files.h"
#include "resource/c_downloader.h"
#include "resource/curl_down.h"
#include "resource/mini_map_asyn.h"
#include "resource/zq_animation_cache.h"
#include "support/atlases.h"
#include "support/full_device.h"
#include "support/game_data.h"

using testing::ElementsAre;

namespace {

// Works through all its steps: a download, the decoding, the main thread. On a busy machine threads begin
// late, so jobs stay for what is expected to happen beside them.
class Job final : public CThreadInstance {
public:
    explicit Job(std::vector<std::string>& done) : m_done(done) {}
    static constexpr int downloads = 4;
    static std::atomic<int> decoding, mostDecoding, downloading, mostDownloading;

private:
    // Counts the threads that are inside a step as long as it lives, and keeps the highest count
    // seen. The short sleep makes the steps overlap if the pool lets them.
    struct Busy {
        Busy(std::atomic<int>& now, std::atomic<int>& most) : now(now) {
            int count = ++now;
            // Raises the maximum without a lock. With count 3 and known 2 the exchange stores 3.
            // If another thread has stored 4 meanwhile, it fails, puts 4 into known, and the loop
            // ends.
            for (int known = most; count > known && !most.compare_exchange_weak(known, count);) {
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        ~Busy() { --now; }
        std::atomic<int>& now;
    };
    static void sleepUntil(const std::function<bool()>& condition) {
        while (!condition()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    bool doThreadDownLoad() override {
        Busy busy(downloading, mostDownloading);
        // No download leaves before four have been inside at once, which shows that the pool
        // really runs so many side by side. The maximum never falls, so later jobs pass without
        // waiting.
        sleepUntil([] { return mostDownloading >= downloads; });
        ZQAnimationCache::getInstance().addThreadInstance("from the web", this);
        return true;
    }
    bool doThreadWork(const std::string& key) override {
        Busy busy(decoding, mostDecoding);
        // Keeps the decoding thread busy until the pool is told to end, so that SetThreadEnd()
        // surely meets a job under way.
        if (key == "late") sleepUntil([] { return ZQAnimationCache::getInstance().EndThread(); });
        // Has to be set before the handover: from then on the main thread may call
        // doThreadPaint(), which reads it.
        m_key = key;
        ZQAnimationCache::getInstance().addThreadPaintInstance(this);
        return true;
    }
    bool doThreadPaint() override {
        EXPECT_TRUE(engine::MainLoop::getInstance().isMainThread());
        m_done.push_back(m_key);
        return true;
    }

    // Belongs to the test and needs no lock, because it is changed in doThreadPaint() alone, on
    // the main thread.
    std::vector<std::string>& m_done;
    std::string m_key;
};
std::atomic<int> Job::decoding, Job::mostDecoding, Job::downloading, Job::mostDownloading;

}  // namespace

TEST(WorkerPool, DoesJobsInTheirOrderAndEndsWhileWorkIsUnderWay) {
    Stage stage;
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    std::vector<std::string> done;
    // The pool keeps the addresses of the jobs, and a deque doesn't move its elements when it
    // grows.
    std::deque<Job> jobs;
    for (int i = 0; i < 12; ++i) jobs.emplace_back(done);
    // Queued before there are any threads, so these jobs have to wait in the pool and still come
    // out in this order. The null job after them must do no harm.
    for (int i = 0; i < 4; ++i) pool.addThreadInstance(std::to_string(i), &jobs[i]);
    pool.addThreadInstance("nothing", nullptr);
    pool.init();
    // A second call must not bring a second decoding thread, which the maximum of 1 below would
    // reveal.
    pool.init();
    ASSERT_TRUE(framesUntil([&done] { return done.size() == 4; }));
    EXPECT_THAT(done, ElementsAre("0", "1", "2", "3"));
    for (int i = 4; i < 12; ++i) pool.addThreadDownLoadZPK("", &jobs[i]);
    ASSERT_TRUE(framesUntil([&done] { return done.size() == 12; }));
    EXPECT_EQ(Job::mostDecoding, 1);
    EXPECT_EQ(Job::mostDownloading, Job::downloads);

    // The twelve jobs go in once more. The first one waits inside doThreadWork(), and the others
    // queue up behind it.
    for (Job& job : jobs) pool.addThreadInstance("late", &job);
    ASSERT_TRUE(framesUntil([] { return Job::decoding > 0; }));
    pool.SetThreadEnd();
    // Nobody is decoding any more, so SetThreadEnd() has waited for the running job and didn't
    // just leave it behind.
    EXPECT_EQ(Job::decoding, 0);
    EXPECT_FALSE(pool.getDecodeThread());
    stage.frame();
    // 12 jobs were done before and 12 were added. Fewer than 24 means that the pool dropped some
    // of the waiting ones instead of working through the whole queue.
    EXPECT_LT(done.size(), 24u);
}

TEST(WorkerPool, BringsTheOverviewPicturesOfMaps) {
    AtlasHost host;
    Stage stage;
    const engine::Files& files = engine::Files::getInstance();
    files.makeDirectories(host.host.path() + "map/1001/");
    files.write(host.host.path() + "map/1001/mini.jpg", png({"rr", "rr"}));
    files.makeDirectories(host.device.path() + "upd/map/1001/");
    // The device already has a file of that name, but it holds a web page. The map must come from
    // the host in spite of it.
    files.write(host.device.path() + "upd/map/1001/mini.jpg", "<html>Please log in</html>");
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    pool.init();
    CMiniMapAsyn* map = pool.getMiniMap("1001", 1);
    EXPECT_EQ(pool.getMiniMap("1001", 0), map);
    CMiniMapAsyn* large = pool.getMiniMap("1001", 2);
    EXPECT_NE(large, map);
    EXPECT_FALSE(pool.getMiniMap("", 1));
    EXPECT_TRUE(framesUntil([map] { return map->loadMap(); }));
    // The host has no minix2.jpg yet, so the large map fails. loadMap() is asked in every frame,
    // as it also drives the loading.
    EXPECT_TRUE(framesUntil([large] { return !large->loadMap() && large->isErrorStatus(); }));
    files.write(host.host.path() + "map/1001/minix2.jpg", png({"rr", "rr"}));
    // The file is there now, but this call can't have it yet. The same object recovers from its
    // error, and the pointer stays valid.
    EXPECT_FALSE(large->loadMap());
    EXPECT_EQ(pool.getMiniMap("1001", 2), large);
    EXPECT_TRUE(framesUntil([large] { return large->loadMap(); }));
    pool.freeMinimap("1001");
    // Freeing takes the picture and not the object: map may still be used, and asking it loads the
    // picture again.
    EXPECT_FALSE(map->loadMap());
    EXPECT_TRUE(framesUntil([map] { return map->loadMap(); }));
    pool.SetThreadEnd();
}

TEST(WorkerPool, KeepsServerAndFrameTimes) {
    GameData data;
    engine::Files::getInstance().makeDirectories(engine::Files::getInstance().getWritablePath() + "xml/");
    // 700 and 0700 are the same number, so the later entry replaces the first and the time is 90,
    // not 80. A name that is no number ends up under 0.
    data.write(
        "xml/Animation.xml",
        "<root><content name='700' time='80'/><content name='x'/><content name='0700' time='90' kindadd='1'/>"
        "</root>");
    ZQAnimationCache& pool = ZQAnimationCache::getInstance();
    EXPECT_FALSE(pool.GetAnimationTime(700));
    TextLoader::ReloadAllTable();
    ASSERT_TRUE(pool.GetAnimationTime(700));
    EXPECT_EQ(pool.GetAnimationTime(700)->time, 90);
    EXPECT_EQ(pool.GetAnimationTime("700"), pool.GetAnimationTime(700));
    EXPECT_TRUE(pool.GetAnimationTime(0));

    for (const char* id : {"", "0", "-5", "../1", "12"}) pool.setServerID(id);
    EXPECT_EQ(pool.getServerID(), "12");
}

// As a job does, while the frames go on.
static bool download(const std::string& url, const std::string& path) {
    std::atomic<bool> isOver = false, arrived = false;
    // The thread uses the locals of this function by reference, so it must be joined before the
    // return. It sets the result before isOver, which the frames wait for.
    std::thread job([&] {
        arrived = CDownloader().DownFile(url, path);
        isOver = true;
    });
    // Expected and not asserted: leaving here would destroy a thread that is still joinable, and
    // that ends the whole program.
    EXPECT_TRUE(framesUntil([&] { return isOver.load(); }, 60, 0.1f));
    job.join();
    return arrived;
}

TEST(Downloader, LeavesTheOldFileUntilTheNewOneIsWhole) {
    AtlasHost host;
    const engine::Files& files = engine::Files::getInstance();
    const std::string path = host.device.path() + "some/folder/file";
    host.server.answer("/good", {.body = "new"});
    host.server.answer("/bad", {.status = 404, .body = "nothing"});
    // Three of ten bytes arrive. As with the other failures, neither they nor a temporary file may
    // be left beside the old content.
    host.server.answer("/cut", {.body = "broken off", .breakAfter = 3});
    EXPECT_TRUE(download(host.server.url("/good"), path));
    EXPECT_EQ(DownloaderMsg::getInstance().getCurProgress(), std::pair(3, 3));
    DownloaderMsg::getInstance().doFinish();
    EXPECT_EQ(DownloaderMsg::getInstance().getCurProgress(), std::pair(0, 0));
    for (const std::string& url : {host.server.url("/bad"), host.server.url("/cut"), std::string()}) {
        EXPECT_FALSE(download(url, path)) << url;
        EXPECT_EQ(files.readText(path), "new");
    }
    // A single call of DownFile() asks four times before it gives up.
    EXPECT_EQ(host.requestsFor("/bad"), 4u);
    EXPECT_THAT(files.list(host.device.path() + "some/folder/"), ElementsAre("file"));
}

// The first answer takes long, and breaks off.
TEST(Downloader, WaitsForABusyHost) {
    AtlasHost host;
    int asked = 0;
    // Request 1 is held for 40 by the main loop's clock and sends one byte, requests 2 to 4 get a
    // 503, and the fifth brings the map. That is one request more than a 404 is given above.
    host.server.answerBy("/", [&asked](const HttpServer::Request&) {
        if (++asked > 1) return HttpServer::Answer{asked < 5 ? 503 : 200, "map"};
        const auto& loop = engine::MainLoop::getInstance();
        for (const double end = loop.getTime() + 40; loop.getTime() < end;) std::this_thread::yield();
        return HttpServer::Answer{.body = "map", .breakAfter = 1};
    });
    EXPECT_TRUE(download(host.server.url("/7.map"), host.device.path() + "7.map"));
}

TEST(Downloader, FetchesAFileForTwoJobsAtATime) {
    AtlasHost host;
    const std::string path = host.device.path() + "mask.png", body(20000, 'm');
    // 20000 bytes at 40000 a second take half a second. The second job begins at 15000, so about
    // an eighth of a second is left in which both write to the same path.
    host.server.answer("/mask", {.body = body, .bytesPerSecond = 40000});
    auto fetch = [&] {
        EXPECT_TRUE(CDownloader().DownFile(host.server.url("/mask"), path));
        EXPECT_EQ(engine::Files::getInstance().readText(path), body);
    };
    std::thread first(fetch);
    while (DownloaderMsg::getInstance().getCurProgress().first < 15000) std::this_thread::yield();
    fetch();
    first.join();
    EXPECT_EQ(host.requestsFor("/mask"), 2u);
}

// Notes what CurlDown reports, so that a test can wait for it between frames.
struct Upgrade : CurlDown {
    void onProgress(double percent, std::string, std::string, std::string) override { progress = percent; }
    void onSuccess(bool, std::string) override { arrived = true; }
    void onStorageFull() override { isRefused = true; }
    double progress = 0;
    bool arrived = false, isRefused = false;
};

// The package breaks off, the client ends, and meanwhile the host may get another package.
TEST(CurlDown, GoesOnOnlyWithTheSameFile) {
    AtlasHost host;
    const std::string old = "PK" + std::string(20000, 'o');
    // What the host has once 15000 of the 20002 bytes are on the device. Length and tag each
    // change alone in some case, so both must be compared. The shorter file ends before the point
    // where the download would go on, and appending to a full answer would give 35002 bytes.
    const struct {
        const char* name;
        HttpServer::Answer later;
    } cases[] = {
        {"the same", {.body = old, .tag = "1"}},
        {"another of its length", {.body = "PK" + std::string(20000, 'n'), .tag = "2"}},
        {"a longer one", {.body = "PK" + std::string(30000, 'n'), .tag = "1"}},
        {"a shorter one", {.body = "PK" + std::string(3000, 'n'), .tag = "1"}},
        {"a host that sends all of it again", {.body = old, .tag = "1", .continues = false}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        const std::string url = host.server.url("/app.apk");
        host.server.answer("/app.apk", {.body = old, .tag = "1", .breakAfter = 15000});
        {
            Upgrade first;
            first.downStart(url, "app.apk");
            // The part has to be on the disk before the first object goes, as the next one knows
            // nothing else about it.
            ASSERT_TRUE(
                framesUntil([] { return engine::Files::getInstance().size("app.apk.tmp") == 15000; }));
        }
        // First there is the page of somebody else's network.
        std::atomic<int> asked = 0;
        // The page answers two requests and must be neither appended to the part nor taken for the
        // package. From the third request on the host is itself again.
        host.server.answerBy("/app.apk", [&](const HttpServer::Request&) {
            return ++asked < 3 ? HttpServer::Answer{.body = "<html>Log in</html>", .continues = false}
                               : each.later;
        });
        Upgrade next;
        next.downStart(url, "app.apk");
        ASSERT_TRUE(framesUntil([&] { return next.arrived; }, 20, 0.1f));
        EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), each.later.body);
        EXPECT_THAT(engine::Files::getInstance().list(host.device.path()),
                    ElementsAre("app.apk", "app.apk.version"));
        if (each.later.body == old && each.later.continues) {
            EXPECT_EQ(host.server.requests().back().headers["range"], "bytes=15000-");
        }
        // It isn't installed yet, and the client starts again.
        if (each.later.continues) {
            Upgrade again;
            again.downStart(url, "app.apk");
            ASSERT_TRUE(framesUntil([&] { return again.arrived; }, 20, 0.1f));
            EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), each.later.body);
            // A complete file is checked by asking for its last byte, for 20002 bytes with
            // "bytes=20001-", so it isn't fetched a second time.
            EXPECT_EQ(host.server.requests().back().headers["range"],
                      "bytes=" + std::to_string(each.later.body.size() - 1) + "-");

            const std::string newest = "PK" + std::string(20000, 'z');
            // As long as the old package, so in the first two cases the length can't tell that the
            // stored file is outdated.
            host.server.answer("/app.apk", {.body = newest, .tag = "3"});
            Upgrade another;
            another.downStart(url, "app.apk");
            ASSERT_TRUE(framesUntil([&] { return another.arrived; }, 20, 0.1f));
            EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), newest);
        }
        // The next case has to begin with an empty device, or its first download would find a
        // finished package.
        for (const char* name : {"app.apk", "app.apk.version"})
            engine::Files::getInstance().remove(host.device.path() + name);
    }
}

TEST(CurlDown, WaitsForRoom) {
    Upgrade upgrade;
    AtlasHost host;
    const std::string package = "PK" + std::string(200000, 'p');
    host.server.answer("/app.apk", {.body = package, .tag = "1"});
    {
        // Room for 100000 of the 200002 bytes, until the end of this block. After that the
        // download must go on by itself: nobody calls downStart() again.
        const FullDevice full(100000);
        upgrade.downStart(host.server.url("/app.apk"), "app.apk");
        ASSERT_TRUE(framesUntil([&] { return upgrade.isRefused; }));
        // The condition is never met, so this just lets time pass. A client that keeps asking
        // while the device is full would raise the count of requests.
        framesUntil([] { return false; }, 0.5, 0.1f);
        EXPECT_EQ(host.requestsFor("/app.apk"), 1u);
    }
    ASSERT_TRUE(framesUntil([&] { return upgrade.arrived; }, 20, 0.1f));
    EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), package);
    EXPECT_EQ(host.server.requests().back().headers["range"], "bytes=100000-");
}

TEST(CurlDown, EndsTheDownloadBeforeItStartsTheSameFileAgain) {
    Upgrade upgrade;
    AtlasHost host;
    // Each number tells its own position: "PK2 4 6 8 10 13 " and so on. A piece that is written
    // twice or in the wrong place shows, which it wouldn't in a row of equal letters.
    std::string package = "PK";
    while (package.size() < 20000) package += std::to_string(package.size()) + ' ';
    host.server.answer("/app.apk", {.body = package, .bytesPerSecond = 20000});
    upgrade.downStart(host.server.url("/app.apk"), "app.apk");
    ASSERT_TRUE(framesUntil([&] { return upgrade.progress > 0; }));
    // The first download is still under way, at 20000 bytes a second. If it went on writing, its
    // pieces would mix with those of the second.
    upgrade.downStart(host.server.url("/app.apk"), "app.apk");
    ASSERT_TRUE(framesUntil([&] { return upgrade.arrived; }));
    EXPECT_EQ(engine::Files::getInstance().readText("app.apk"), package);
}
