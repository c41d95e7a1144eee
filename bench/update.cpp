// The hot update of 2,000 small files, beside what curl needs for the same files over as many connections,
// and the check of files that are up to date.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <fstream>
#include <thread>

#include "app/update_manager.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "sandbox/web.h"
#include "tests/support/temporary_folder.h"

namespace {

constexpr int fileCount = 2000;

// The server's side: 2,000 files of 500 to 2,499 bytes, 2,999,000 in all, in folders of a hundred.
// File 1999 lies in update/19.
struct Host {
    Host() {
        const engine::Files& files = engine::Files::getInstance();
        for (int i = 0; i < fileCount; ++i) {
            std::string path = folder.path() + "update/" + std::to_string(i / 100) + "/";
            files.makeDirectories(path);
            std::ofstream(path + std::to_string(i) + ".txt") << std::string(500 + i, 'a' + i % 26);
            // One pair of lines for each file, in the form of a curl configuration: where to fetch
            // it and where to put it.
            transfers += "url = \"" + web.url("/update/") + std::to_string(i / 100) + "/" +
                         std::to_string(i) + ".txt\"\noutput = \"" + folder.path() + "curl/" +
                         std::to_string(i) + ".txt\"\n";
        }
        // curl does not create the folder of an output by itself unless told to.
        files.makeDirectories(folder.path() + "curl");
        files.write(folder.path() + "transfers", transfers);
        gameConfig::getInstance()->logger.officialurl = {web.url("/update/")};
    }

    // Declared before `web`, whose initializer already needs the path.
    TemporaryFolder folder;
    sandbox::Web web{folder.path(), "/update/\n folder update\n/update/flist.txt\n list update"};
    std::string transfers;
};

Host& host() {
    static Host host;
    return host;
}

// Runs one whole update.
void update() {
    engine::Ref<UpdateManager> manager = UpdateManager::createWithUrl("", true);
    manager->update();
    // The update advances only while frames run, so this loop stands in for the game's. A failure
    // ends the process, as the time of a broken update would mean nothing.
    while (manager->getState() != US_SUCCEED) {
        if (manager->getState() == US_FAILED) std::abort();
        engine::MainLoop::getInstance().frame(0.001f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void useDevice(const TemporaryFolder& device) {
    engine::Files& files = engine::Files::getInstance();
    files.setWritablePath(device.path());
    files.setSearchPaths({device.path() + "upd/"});
}

// Makes the host serve its list from a file; otherwise it would compute the list anew for each request.
void freezeList() {
    // Must come first: the constructor of `Host` also sets the address that the update uses.
    host();
    TemporaryFolder device;
    useDevice(device);
    // One real update against the computed list leaves a copy of it on the device. That copy is
    // stored at the host before the new rule refers to it.
    update();
    std::string list = engine::Files::getInstance().readText("flist.txt");
    engine::Files::getInstance().write(host().folder.path() + "flist.txt", list);
    host().web.answer("/update/flist.txt\n file flist.txt");
}

void updateOfNewFiles(benchmark::State& state) {
    freezeList();
    for (auto _ : state) {
        state.PauseTiming();
        TemporaryFolder device;
        useDevice(device);
        state.ResumeTiming();
        update();
        state.PauseTiming();
        // The number of the last file, 1999, divided by 100 gives its folder, 19.
        if (!engine::Files::getInstance().exists("19/1999.txt")) state.SkipWithError("a file is missing");
        state.ResumeTiming();
    }
}

void sameFilesByCurl(benchmark::State& state) {
    std::string command =
        "curl --silent --parallel --parallel-max 32 --config '" + host().folder.path() + "transfers'";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("curl failed");
    }
}

void startWithNothingNew(benchmark::State& state) {
    TemporaryFolder device;
    useDevice(device);
    // Fills the device outside the timing; each timed update then finds its files in place.
    update();
    for (auto _ : state) update();
}

// They run in this order: the first builds the host and freezes the list that the third meets.
// Real time is used because the work of curl happens in another process, which processor time here
// would miss.
BENCHMARK(updateOfNewFiles)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(sameFilesByCurl)->Iterations(5)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(startWithNothingNew)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
