// The device with an empty writable folder, and a web host from which the client fetches what is missing
// there.
#pragma once

#include "config/game_config.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "support/frames.h"
#include "support/http_server.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

// Lets a test compare what lies on the device with what the client fetches from a local web
// server. The constructor points the engine's files at the device folder, lets the server answer
// from the host folder and gives its address to the configuration. Both publish and install go
// through write, so atlases on either side are built alike and differ only in folder, name, colour
// and frames. Afterwards a test looks at the server's requests and at the files under upd/.
class AtlasHost {
public:
    AtlasHost() {
        engine::Files& files = engine::Files::getInstance();
        files.setWritablePath(device.path());
        files.setPackagedPath(device.path());
        files.addSearchPath(device.path() + "upd/", true);
        server.answerWithFiles("/", host.path());
        gameConfig::getInstance()->logger.officialurl = {server.url()};
    }

    // An atlas of 2x2 pixels in one colour, with one frame for each name.
    void publish(const std::string& name, char color, const std::vector<std::string>& frames) {
        write(host.path(), name, color, frames);
    }
    void install(const std::string& name, char color, const std::vector<std::string>& frames) {
        write(device.path(), name, color, frames);
    }

    // Whole paths are compared, so an atlas's picture and its list are counted apart.
    size_t requestsFor(const std::string& path) const {
        size_t count = 0;
        for (const auto& request : server.requests()) count += request.path == path;
        return count;
    }
    // Looks below upd/, while install writes to rawImg/ beside it, so installed atlases don't
    // appear here.
    std::vector<std::string> filesOnDevice() const {
        return engine::Files::getInstance().list(device.path() + "upd/rawImg/");
    }

    // Members are destroyed in reverse order, so the server goes before the folder it answers
    // from.
    TemporaryFolder device, host;
    HttpServer server;

private:
    static void write(const std::string& folder, const std::string& name, char color,
                      const std::vector<std::string>& frames) {
        const engine::Files& files = engine::Files::getInstance();
        engine::PropertyList list;
        list.entry("metadata").entry("format") = 2;
        // Each frame covers the whole picture, so a pixel's colour tells the atlas it came from
        // but not the frame.
        for (const std::string& frame : frames) {
            engine::PropertyList& entry = list.entry("frames").entry(frame);
            entry.entry("frame") = "{{0,0},{2,2}}";
            entry.entry("sourceSize") = "{2,2}";
        }
        files.makeDirectories(folder + "rawImg/");
        files.write(folder + "rawImg/" + name + ".png", png({{color, color}, {color, color}}));
        files.write(folder + "rawImg/" + name + ".plist", list.toXml());
    }
};
