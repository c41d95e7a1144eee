/*
 * Runs requests and downloads against a server inside the test, which answers as it is told: late,
 * cut off, busy or with the wrong text. The transfers work on other threads, but their callbacks
 * come on the main thread while framesUntil() runs frames. So a test starts its transfers, runs
 * frames until the callbacks have counted enough, and then looks at the codes, the folder and the
 * server's list of requests. Many limits are in seconds of the main loop's time.
 */
#include <atomic>
#include <set>

#include "engine/downloader.h"
#include "engine/files.h"
#include "engine/http_client.h"
#include "engine/transfers.h"
#include "support/frames.h"
#include "support/http_server.h"
#include "support/temporary_folder.h"

using engine::Downloader;
using engine::Files;
using engine::HttpClient;
using engine::HttpResponse;
using namespace std::chrono_literals;

class Web : public testing::Test {
protected:
    // This body runs before the members are destroyed, so the main loop is closed while the server
    // and the folder still exist.
    ~Web() override { engine::MainLoop::getInstance().close(); }

    // Nothing listens there.
    static std::string closedUrl() { return HttpServer().url("/x"); }

    HttpServer server;
    TemporaryFolder folder;
};

TEST_F(Web, RequestsAreAnsweredOnceWithStatusBodyAndTag) {
    server.answerBy("/good", [](HttpServer::Request request) {
        return HttpServer::Answer{200, "a page for " + request.query["name"]};
    });
    server.answer("/bad", {500, "the reason"});
    // Breaks the line after 4 of 10 bytes. The status 200 has come by then, so the request fails
    // with that status and the body "0123".
    server.answer("/short", {.body = "0123456789", .breakAfter = 4});
    struct {
        std::string url;
        bool success;
        int status;
        std::string body;
    } cases[] = {
        {server.url("/good?name=%E5%90%8D"), true, 200, "a page for 名"},
        {server.url("/bad"), false, 500, "the reason"},
        {server.url("/missing"), false, 404, "Nothing answers here"},
        {server.url("/short"), false, 200, "0123"},
        {closedUrl(), false, 0, ""},
        {"file:///etc/hostname", false, 0, ""},
        {"", false, 0, ""},
    };
    // The answers are kept by their URL, so no two cases may share one.
    std::map<std::string, HttpResponse> answers;
    size_t count = 0;
    std::thread([&] {  // any thread may ask
        for (const auto& each : cases) {
            HttpClient::getInstance().get(each.url, "tag of " + each.url, [&](const HttpResponse& response) {
                EXPECT_TRUE(engine::MainLoop::getInstance().isMainThread());
                answers[response.url] = response;
                ++count;
            });
        }
    })
        .join();
    ASSERT_TRUE(framesUntil([&] { return count == std::size(cases); }));
    for (const auto& each : cases) {
        const HttpResponse& answer = answers[each.url];
        SCOPED_TRACE(each.url);
        EXPECT_EQ(answer.success, each.success);
        EXPECT_EQ(answer.status, each.status);
        EXPECT_EQ(answer.body, each.body);
        EXPECT_EQ(answer.tag, "tag of " + each.url);
        // An error text comes with each failure and never with a success.
        EXPECT_EQ(answer.error.empty(), each.success);
    }
}

TEST_F(Web, AnEngineObjectLivesUntilItsAnswerAndDroppedRequestsAreSilent) {
    // Adds 1 for an answer and 100 for its end, so one number tells both: 101 is answered and then
    // destroyed, 100 destroyed without an answer.
    struct Frame : engine::Object {
        explicit Frame(int& answers) : answers(answers) {}
        ~Frame() override { answers += 100; }
        void answered(const HttpResponse&) { ++answers; }
        int& answers;
    };
    // The delay keeps the answer back until dropAll() has been called.
    server.answer("/", {.body = "late", .delay = 100ms});
    int kept = 0, dropped = 0;
    for (int* answers : {&dropped, &kept}) {
        Frame* frame = new Frame(*answers);
        HttpClient::getInstance().get(server.url(), "", {frame, &Frame::answered});
        // Gives up the test's own reference. From here on only the callback keeps the object
        // alive.
        frame->release();
        // The dropped request comes first in the loop, so the second isn't made yet and is not
        // dropped with it.
        if (answers == &dropped) HttpClient::getInstance().dropAll();
    }
    ASSERT_TRUE(framesUntil([&] { return kept > 1; }));
    EXPECT_EQ(kept, 101);
    EXPECT_EQ(dropped, 100);
}

TEST_F(Web, ManyFilesComeOverFewConnections) {
    // 300 files over at most 4 connections means that connections are used again and not opened
    // for each file.
    constexpr size_t count = 300, most = 4;
    server.answerBy("/", [](const HttpServer::Request& request) {
        return HttpServer::Answer{200, "content of " + request.path};
    });
    Downloader downloader(most, 5);
    std::map<std::string, double> progress;
    std::set<std::string> succeeded;
    downloader.onError = [](const std::string& url, int, const std::string&, const std::string& text) {
        ADD_FAILURE() << url << ": " << text;
    };
    downloader.onProgress = [&](double expected, double received, const std::string&,
                                const std::string& name) { progress[name] = received / expected; };
    downloader.onSuccess = [&](const std::string& url, const std::string& path, const std::string& name) {
        EXPECT_EQ(url, server.url("/" + name));
        EXPECT_EQ(Files::getInstance().readText(path), "content of /" + name);
        // The last progress before the success must have been the whole file.
        EXPECT_EQ(progress[name], 1);
        EXPECT_TRUE(succeeded.insert(name).second);
    };
    for (size_t i = 0; i < count; ++i) {
        // The names have folders that don't exist yet, a space and a letter outside ASCII, which
        // must survive both the URL and the file system.
        std::string name = "map/" + std::to_string(i % 7) + "/" + std::to_string(i) + " 名.jpg";
        downloader.start(server.url("/" + name), folder.path() + "upd/" + name, name);
    }
    ASSERT_TRUE(framesUntil([&] { return succeeded.size() == count; }));
    EXPECT_LE(server.connectionCount(), most);
    size_t files = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path())) {
        // Adds 1 for a file and 0 for a folder. A temporary file left behind would make the sum
        // larger than 300.
        files += entry.is_regular_file();
    }
    EXPECT_EQ(files, count);
}

// It answers the others, as many web servers do, that it has no time.
TEST_F(Web, AHostIsAskedAsItAllows) {
    constexpr int count = 200;
    const auto now = [] { return engine::MainLoop::getInstance().getTime(); };
    std::atomic<int> running = 0;
    std::mutex mutex;
    double nextFree = 0;
    const struct {
        const char* name;
        std::function<bool()> allows;
        double seconds;
    } hosts[] = {
        {"four at a time",
         [&] {
             // Requests that are turned away count too while they are here. The pause makes the
             // allowed ones overlap, without which the limit would hardly be met.
             const bool isAllowed = ++running <= 4;
             if (isAllowed) std::this_thread::sleep_for(5ms);
             --running;
             return isAllowed;
         },
         5},
        {"twenty in a second, five of them at once",
         [&] {
             // Requests may come on several threads of the server, and nextFree is read and
             // changed in one go.
             std::lock_guard lock(mutex);
             if (nextFree > now() + 5 / 20.) return false;
             // Each answer books 1/20 second, starting now at the earliest, and a request is
             // refused when more than 5/20 second is booked ahead. So 200 files need nearly 10
             // seconds, of the 30 that are allowed.
             nextFree = std::max(nextFree, now()) + 1 / 20.;
             return true;
         },
         30},
    };
    for (const auto& host : hosts) {
        SCOPED_TRACE(host.name);
        server.answerBy("/", [&](const HttpServer::Request&) {
            return HttpServer::Answer{host.allows() ? 200 : 503, "text"};
        });
        // The server's list keeps growing over both rounds, so only the requests from here on
        // count.
        const size_t before = server.requests().size();
        // Would load 32 at once, far more than either host allows, so it has to find the pace by
        // itself.
        Downloader downloader(32);
        int arrived = 0;
        downloader.onSuccess = [&](const auto&...) { ++arrived; };
        for (int i = 0; i < count; ++i) {
            const std::string name = std::to_string(i);
            downloader.start(server.url("/" + name), folder.path() + name, name);
        }
        const double begin = now();
        EXPECT_TRUE(framesUntil([&] { return arrived == count; }, 60, 0.005f));
        EXPECT_LT(now() - begin, host.seconds);
        // Fewer than 600 requests for 200 files: asking again and again until it works would not
        // pass.
        EXPECT_LT(server.requests().size() - before, 3 * count);
    }
}

TEST_F(Web, AFailedDownloadLeavesTheOldFileAndASlowOneArrives) {
    server.answer("/refused", {403, "an error page"});
    server.answer("/broken", {500, "an error page"});
    server.answer("/busy", {429, "later"});
    // It can't be continued, so each try starts from nothing and breaks at 50000 again.
    server.answer("/cut", {.body = std::string(100000, 'x'), .continues = false, .breakAfter = 50000});
    server.answer("/silent", {.body = "", .delay = 10s});
    // The 2000 bytes take 4 seconds, longer than the 3 that the downloader is given. It must still
    // arrive, as bytes keep coming, while the silent one must fail.
    server.answer("/slow", {.body = std::string(2000, 'x'), .bytesPerSecond = 500});
    server.answer("/quick", {200, "text"});
    // A folder stands where the file should go, so the download comes but can't be put in its
    // place.
    Files::getInstance().makeDirectories(folder.path() + "a folder");
    server.answer("/login", {200, "<html>Please log in</html>"});
    // Lets a success stand in the same map as the error codes.
    constexpr int succeeds = 1;
    struct {
        std::string url, name;
        int code;
        int asked = 0;  // 0: as often as time allows
    } cases[] = {
        {server.url("/refused"), "refused", 403, 4},
        {server.url("/missing"), "missing", 404, 4},
        {server.url("/broken"), "broken", 500, 4},
        {server.url("/busy"), "busy", Downloader::lineLost},
        {server.url("/login"), "login", Downloader::notExpected, 1},
        {server.url("/cut"), "cut", 200},
        {server.url("/silent"), "silent", 0},
        {closedUrl(), "closed", 0},
        {server.url("/quick"), "a folder", Downloader::notKept},
        {server.url("/slow"), "slow", succeeds},
    };
    Downloader downloader(32, 3);
    std::map<std::string, int> codes;
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string& name) {
        codes[name] = succeeds;
    };
    downloader.onError = [&](const std::string&, int code, const std::string& name, const std::string& text) {
        // emplace() refuses a name that is there already, so a second report for one file fails
        // the test.
        EXPECT_TRUE(codes.emplace(name, code).second);
        EXPECT_NE(text, "");
    };
    for (const auto& each : cases) {
        if (each.name != "a folder") Files::getInstance().write(folder.path() + each.name, "old");
        // A page that comes with status 200 in place of the file is recognised by its first
        // character. It is asked for only once, as the answer itself was complete.
        const auto isNoPage = [](const std::string& file) {
            return Files::getInstance().readText(file)[0] != '<';
        };
        downloader.start(each.url, folder.path() + each.name, each.name, {.check = isNoPage});
    }
    ASSERT_TRUE(framesUntil([&] { return codes.size() == std::size(cases); }, 60, 0.1f));
    std::map<std::string, int> asked;
    for (const auto& request : server.requests()) ++asked[request.path.substr(1)];
    for (const auto& each : cases) {
        EXPECT_EQ(codes[each.name], each.code) << each.name;
        // The server counts by path and the cases by name. Where these differ, as for "a folder",
        // asked is 0 and nothing is compared.
        EXPECT_TRUE(each.asked == 0 || asked[each.name] == each.asked) << each.name << asked[each.name];
    }
    EXPECT_EQ(Files::getInstance().readText(folder.path() + "cut"), "old");
    // Nine old or new files and the folder make ten, as many as the cases, so no temporary file is
    // left.
    EXPECT_EQ(Files::getInstance().list(folder.path()).size(), std::size(cases));
}

// A line that breaks every moment, while the host may get another file.
TEST_F(Web, ALargeFileComesInPieces) {
    // The body is a row of rising numbers, so a piece that is missing, doubled or in the wrong
    // place changes the text. The old one has the same length, so that the size can't give the
    // change away.
    std::string old, body;
    while (body.size() < 100000) body += std::to_string(body.size()) + ' ';
    old.assign(body.size(), 'o');
    int asked = 0;
    server.answerBy("/", [&](const HttpServer::Request&) {
        // Three answers bring up to 45000 bytes of the old file. Then the tag changes, and what
        // came so far must be thrown away. The new file takes at least seven answers of 15000
        // bytes.
        const bool isNew = ++asked > 3;
        return HttpServer::Answer{.body = isNew ? body : old, .tag = isNew ? "2" : "1", .breakAfter = 15000};
    });
    Downloader downloader(1, 5);
    bool arrived = false;
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string&) {
        arrived = true;
    };
    downloader.start(server.url("/large"), folder.path() + "large", "");
    const double begin = engine::MainLoop::getInstance().getTime();
    ASSERT_TRUE(framesUntil([&] { return arrived; }, 60, 0.01f));
    EXPECT_LT(engine::MainLoop::getInstance().getTime() - begin, 20) << "each pause is the shortest";
    EXPECT_EQ(Files::getInstance().readText(folder.path() + "large"), body);
    EXPECT_THAT(Files::getInstance().list(folder.path()), testing::ElementsAre("large"));
}

// The download breaks off, the client ends, and the next start finds what has become of the file.
TEST_F(Web, TheNextStartGoesOnWithWhatCame) {
    const std::string body = std::string(20000, 'b'), former = std::string(20000, 'f');
    constexpr int succeeds = 1;
    // The first downloader always leaves 15000 of 20000 bytes; each case tells what the host has
    // for the second. When the continued file fails its check, it is asked for once more as a
    // whole, which is the empty range. After a 404 the part stays for another start.
    const struct {
        const char* name;
        HttpServer::Answer later;
        int code;
        std::vector<std::string> ranges;  // that are asked for
        bool stays = false, hadAll = false;
    } cases[] = {
        {"the same", {.body = body}, succeeds, {"bytes=15000-"}},
        {"the same, of which all had come", {.body = body}, succeeds, {"bytes=20000-"}, false, true},
        {"a host that sends all of it again", {.body = body, .continues = false}, succeeds, {"bytes=15000-"}},
        {"a shorter one", {.body = body.substr(0, 9000)}, Downloader::notExpected, {"bytes=15000-", ""}},
        {"a wrong one", {.body = former}, Downloader::notExpected, {"bytes=15000-", ""}},
        {"none", {.status = 404}, 404, std::vector<std::string>(4, "bytes=15000-"), true},
    };
    const Files& files = Files::getInstance();
    const std::string path = folder.path() + "upd/file", part = folder.path() + "parts/of the file";
    // The part has a fixed place outside the target's folder, so that a later downloader can find
    // it.
    const Downloader::Terms terms{
        .check = [&](const std::string& file) { return files.readText(file) == body; }, .part = part};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        files.remove(path);
        server.answer("/", {.body = body, .breakAfter = 15000});
        {
            // Ends with this block as soon as the 15000 bytes are on disk, as if the program had
            // been closed in the middle.
            Downloader first(1, 5);
            first.start(server.url(), path, "", terms);
            ASSERT_TRUE(framesUntil([&] { return files.size(part) == 15000; }));
        }
        // Makes the part complete, so the next start asks for bytes from 20000 on, where nothing
        // is left.
        if (each.hadAll) files.write(part, body);
        const size_t before = server.requests().size();
        server.answer("/", each.later);
        Downloader next(1, 5);
        int code = 0;
        next.onSuccess = [&](const auto&...) { code = succeeds; };
        next.onError = [&](const std::string&, int why, const auto&...) { code = why; };
        next.start(server.url(), path, "", terms);
        ASSERT_TRUE(framesUntil([&] { return code != 0; }, 20, 0.1f));
        EXPECT_EQ(code, each.code);
        // Text that can't be read is empty, so this also says that no file was put there after a
        // failure. In the same way a size of -1 means that the part is gone.
        EXPECT_EQ(files.readText(path), code == succeeds ? body : "");
        EXPECT_EQ(files.size(part), each.stays ? 15000 : -1);
        std::vector<std::string> ranges;
        // A request without the header adds an empty string, which stands for a request of the
        // whole file.
        for (auto& request : server.requests()) ranges.push_back(request.headers["range"]);
        EXPECT_EQ(std::vector(ranges.begin() + before, ranges.end()), each.ranges);
        files.remove(part);
    }
}

// A lost line, then a busy host, then one that is gone for good.
TEST_F(Web, AGapCostsNoFile) {
    constexpr int count = 12;
    auto host = std::make_unique<HttpServer>();
    // The second server must listen at the same port, since the downloads keep the URL they were
    // started with.
    const int port = host->port();
    const std::string url = host->url("/");
    std::set<std::string> missing;
    std::atomic<int> asked = 0;
    int failures = 0;
    Downloader downloader(4, 5);
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string& name) {
        missing.erase(name);
    };
    downloader.onError = [&](const std::string&, int code, const std::string&, const std::string&) {
        EXPECT_EQ(code, Downloader::lineLost);
        ++failures;
    };
    auto start = [&] {
        for (int i = 0; i < count; ++i) {
            const std::string name = std::to_string(i);
            // Adds the names again for the second round, in which none of them arrives.
            missing.insert(name);
            downloader.start(url + name, folder.path() + name, name);
        }
    };
    const auto now = [] { return engine::MainLoop::getInstance().getTime(); };
    auto passes = [&](double seconds) {
        // The end is fixed when the call begins; frames then run until the main loop's time has
        // passed it.
        return framesUntil([&, end = now() + seconds] { return now() > end; }, 60, 0.02f);
    };

    host = nullptr;
    start();
    // For 12 seconds nobody listens, and no download may give up in that time.
    ASSERT_TRUE(passes(12));
    host = std::make_unique<HttpServer>(port);
    host->answerBy("/", [&](const HttpServer::Request&) {
        // The first 11 answers are 503, and from the 12th on the text comes. Being busy after the
        // gap must not count as a failure either.
        return HttpServer::Answer{++asked < count ? 503 : 200, "text"};
    });
    ASSERT_TRUE(framesUntil([&] { return missing.empty(); }, 60, 0.01f));
    EXPECT_EQ(failures, 0);

    host = nullptr;
    start();
    const double begin = now();
    ASSERT_TRUE(framesUntil([&] { return failures == count; }, 60, 0.02f));
    // A download holds out for more than 20 seconds before it fails. The 12 share that time: if
    // each waited for the one before, they would need more than 240.
    EXPECT_GT(now() - begin, 20);
    EXPECT_LT(now() - begin, 60) << "together, not one after the other";
}

// One place for all, and a host that is busy for everybody, then broken for many files and silent for one.
TEST_F(Web, WhatDoesNotComeLeavesItsPlace) {
    constexpr int many = 1000, broken = 100;
    server.answer("/", {503, "later"});
    // This answer is for the longer path; names without one of their own get the 503.
    server.answer("/broken/", {500, "an error page"});
    server.answer("/silent", {.body = "", .delay = 1h});
    Downloader downloader(1, 1);
    int failures = 0;
    bool arrived = false;
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string&) {
        arrived = true;
    };
    downloader.onError = [&](const std::string&, int, const std::string&, const std::string&) { ++failures; };
    auto start = [&](const std::string& name) {
        downloader.start(server.url("/" + name), folder.path() + name, name);
    };
    for (int i = 0; i < many; ++i) start(std::to_string(i));
    ASSERT_TRUE(framesUntil([&] { return failures == many; }, 60, 0.05f));
    // Most of the files fail without a request of their own, since the host's refusal holds for
    // the others too.
    EXPECT_LT(server.requests().size(), many) << "a busy host is spared";

    server.answer("/good", {200, "text"});
    const double begin = engine::MainLoop::getInstance().getTime();
    // Goes first and takes the only place, with an answer that would come in an hour. The good one
    // stands last, behind a hundred broken ones, so each of them has to give up the place between
    // its tries.
    start("silent");
    for (int i = 0; i < broken; ++i) start("broken/" + std::to_string(i));
    start("good");
    ASSERT_TRUE(framesUntil([&] { return arrived; }));
    EXPECT_LT(engine::MainLoop::getInstance().getTime() - begin, 10);
    // The count hasn't changed: the silent and the broken ones wait for another try and have not
    // failed yet.
    EXPECT_EQ(failures, many);
}

// It was cut off, and others take its place for longer than a file may be in trouble.
TEST_F(Web, WaitingForAPlaceIsNoTrouble) {
    int asked = 0;
    server.answerBy("/cut", [&](const HttpServer::Request&) {
        // The first two answers break before any byte, and the third is whole. So the file needs
        // two more tries after the other one has had the place.
        return HttpServer::Answer{.body = "text", .breakAfter = ++asked > 2 ? std::string::npos : 0};
    });
    server.answer("/other", {.body = "text", .delay = 200ms});
    Downloader downloader(1);
    std::set<std::string> arrived;
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string& name) {
        arrived.insert(name);
    };
    downloader.onError = [](const std::string& url, int code, const std::string&, const std::string&) {
        ADD_FAILURE() << url << ' ' << code;
    };
    for (const char* name : {"cut", "other"})
        downloader.start(server.url("/") + name, folder.path() + name, name);
    // The second request means that the first try was cut off and the place has been taken again.
    ASSERT_TRUE(framesUntil([&] { return server.requests().size() == 2; }));
    // Moves the time on by 40 seconds in one step. Were the wait counted as trouble, the file
    // would be given up here and onError would fail the test.
    engine::MainLoop::getInstance().frame(40);
    EXPECT_TRUE(framesUntil([&] { return arrived.size() == 2; }, 20, 0.01f));
}

// Another process may use the same folder.
TEST_F(Web, AFileIsWrittenUnderTheNameOfItsProcess) {
    // One second for the whole file leaves time to look into the folder while it is being written.
    server.answer("/", {.body = std::string(3000, 'x'), .bytesPerSecond = 3000});
    Downloader downloader(2, 5);
    std::vector<std::string> beside;
    int succeeded = 0;
    downloader.onSuccess = [&](const std::string&, const std::string&, const std::string&) { ++succeeded; };
    // Two downloads for the same target at once: each needs a temporary file of its own, or they
    // would write into each other's.
    for (int i = 0; i < 2; ++i) downloader.start(server.url(), folder.path() + "file", "");
    ASSERT_TRUE(framesUntil([&] {
        beside = Files::getInstance().list(folder.path());
        return beside.size() == 2;
    }));
    // The process number keeps programs apart, and what follows the dash keeps the downloads of
    // one program apart.
    for (const std::string& name : beside)
        EXPECT_TRUE(name.starts_with("file." + std::to_string(getpid()) + "-")) << name;
    ASSERT_TRUE(framesUntil([&] { return succeeded == 2; }));
    EXPECT_THAT(Files::getInstance().list(folder.path()), testing::ElementsAre("file"));
}

TEST_F(Web, CallbacksStartDownloadsAndEndTheDownloader) {
    server.answer("/", {200, "text"});
    auto downloader = std::make_unique<Downloader>(1, 5);
    int succeeded = 0;
    downloader->onSuccess = [&](const std::string& url, const std::string& path, const std::string& name) {
        // The first two successes start the next download from inside the callback, while the only
        // place was just in use.
        if (++succeeded < 3) return downloader->start(url, path, name);
        downloader->start(url, path, name);
        // Destroys the downloader inside its own callback with a fourth download just started. It
        // has to be the last step here, as nothing of the downloader may be used after it.
        downloader = nullptr;
    };
    downloader->start(server.url(), folder.path() + "file", "file");
    ASSERT_TRUE(framesUntil([&] { return !downloader; }));
    // Gives the fourth download time to arrive and a frame to report in. The count must stay at 3.
    std::this_thread::sleep_for(50ms);
    engine::MainLoop::getInstance().frame(0.1f);
    EXPECT_EQ(succeeded, 3);
}

TEST_F(Web, ATransferIsDestroyedOnTheMainThread) {
    struct Probe : engine::Transfer {
        using Transfer::Transfer;
        ~Probe() override { EXPECT_TRUE(engine::MainLoop::getInstance().isMainThread()); }
        bool begin() override {
            // Holds the queue's thread until the test sets the flag. If it is set already, wait()
            // returns at once.
            mayBegin.wait(false);
            return true;
        }
        bool receive(const char*, size_t, int64_t) override { return true; }
        void report(const engine::TransferResult&) override { ++*reports; }
        std::atomic<bool> mayBegin = false;
        int* reports = nullptr;
    };
    server.answer("/", {200, "text"});
    engine::TransferQueue queue(1);
    int reports = 0;
    std::vector<Probe*> probes;
    for (int i = 0; i < 2; ++i) {
        auto probe = std::make_shared<Probe>(server.url(), 5);
        probe->reports = &reports;
        // Only a plain pointer is kept and the shared one is moved into the queue. A reference
        // held by the test would decide itself when and where the probe ends.
        probes.push_back(probe.get());
        queue.add(std::move(probe));
    }
    // The thread stands at the beginning of the second while the first is reported.
    for (int i = 0; i < 2; ++i) {
        // Set before the notify, since a woken thread looks at the value again and would go on
        // waiting if it were still false.
        probes[i]->mayBegin = true;
        probes[i]->mayBegin.notify_one();
        EXPECT_TRUE(framesUntil([&] { return reports > i; }));
    }
}
