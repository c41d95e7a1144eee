/*
 * Turns lists of files into maps and back, and answers what an update asks about a name or a file.
 * Reading brings names and digests into one form, because later lookups and isIntact compare them
 * letter for letter. It doesn't judge the names: staysInside does, and has to be asked before a
 * listed name is used as a path.
 */
#include "app/update_list.h"

#include <rapidjson/prettywriter.h>
#include <tinyxml2.h>

#include <algorithm>
#include <cctype>

#include "base/day_time.h"
#include "base/md5.h"
#include "engine/files.h"
#include "engine/json.h"
#include "engine/log.h"
#include "resource/zq_animation_cache.h"

namespace json = engine::json;

using update::listName;

bool readJson(UpdateList& list, const std::string& path) {
    list.clear();
    json::Document document = json::parse(engine::Files::getInstance().readText(path));
    if (!document.IsObject()) {
        engine::log("json 解析失败");
        return false;
    }
    const json::Value& files = json::member(document, "files");
    // An empty array fails like a missing one. A caller that ignores the result goes on with a
    // list of no files.
    if (!files.IsArray() || files.Empty()) {
        engine::log("更新文件列表为空");
        return false;
    }
    // Common tools write "./xml/a.xml" or "xml\a.xml", and digests in capitals.
    for (const json::Value& file : files.GetArray()) {
        std::string name = json::text(file, "file"), digest = json::text(file, "md5");
        // Has to come before the prefix is cut: ".\xml\a.xml" becomes "./xml/a.xml" and only then
        // "xml/a.xml".
        std::ranges::replace(name, '\\', '/');
        if (name.starts_with("./")) name.erase(0, 2);
        // The parameter is unsigned because tolower is undefined for negative values, which a
        // plain char may have.
        std::ranges::transform(digest, digest.begin(), [](unsigned char c) { return std::tolower(c); });
        // Of two entries whose names are equal by now, the later one wins.
        list[name] = {name, digest, static_cast<int32_t>(json::integer(file, "size"))};
    }
    return true;
}

bool writeJson(const UpdateList& list, const std::string& path) {
    rapidjson::StringBuffer text;
    rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(text);
    writer.StartObject();
    writer.Key("version");
    writer.String("1.0.0");
    writer.Key("files");
    writer.StartArray();
    for (const auto& [name, file] : list) {
        // A list can't hold its own digest, as writing that down would change the file.
        if (name == listName) continue;
        writer.StartObject();
        writer.Key("file");
        writer.String(name.c_str(), name.size());
        writer.Key("md5");
        writer.String(file.md5.c_str(), file.md5.size());
        writer.Key("size");
        writer.Int(file.size);
        writer.EndObject();
    }
    writer.EndArray();
    writer.EndObject();
    return engine::Files::getInstance().write(path, text.GetString(), text.GetSize());
}

// Unlike readJson this adds to what the list holds, and text that can't be parsed leaves it as it
// was.
bool readUpdate(std::map<std::string, std::string>& list, const std::string& path) {
    std::string text = engine::Files::getInstance().readText(path);
    tinyxml2::XMLDocument document;
    if (document.Parse(text.c_str(), text.size()) != tinyxml2::XML_SUCCESS || !document.RootElement()) {
        return false;
    }
    for (auto* file = document.RootElement()->FirstChildElement(); file; file = file->NextSiblingElement()) {
        const char *key = file->Attribute("key"), *digest = file->Attribute("md5");
        // A missing attribute becomes an empty string, since a std::string can't be made from a
        // null pointer.
        list[key ? key : ""] = digest ? digest : "";
    }
    return true;
}

bool update::staysInside(const std::string& path) {
    if (path.empty() || path.front() == '/' || path.back() == '/') return false;
    // Bytes above 0x7f pass, so names in UTF-8 are accepted.
    bool strange = std::any_of(path.begin(), path.end(),
                               [](unsigned char c) { return c < ' ' || c == '\\' || c == 0x7f; });
    std::vector<std::string> steps;
    DayTime::stringSplit(path, "/", steps);
    // Only whole steps count: "a/../b" is refused, while "a..b/c" is accepted.
    return !strange && std::none_of(steps.begin(), steps.end(),
                                    [](const std::string& step) { return step == "." || step == ".."; });
}

bool update::isArchive(const std::string& path) {
    return path.ends_with(".zip");
}

bool update::isIntact(const std::string& path, const downLoadItemInfo& file) {
    constexpr const char* digestOfNothing = "d41d8cd98f00b204e9800998ecf8427e";
    // Without a digest there is nothing to compare, so even a missing file passes. Whoever needs
    // it to exist has to check that separately.
    if (!file.hasDigest()) return true;
    const bool isEmpty = engine::Files::getInstance().size(path) == 0;  // fileDigest has no answer for those
    return (isEmpty ? digestOfNothing : base::fileDigest(path)) == file.md5;
}

std::string update::installedListPath() {
    return engine::Files::getInstance().getPackagedPath() + listName;
}

std::string getMD5FilePath(const std::string& folder) {
    return folder + ZQAnimationCache::getInstance().getServerID() + ".md5";
}
