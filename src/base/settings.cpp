#include "base/settings.h"

#include <cstdlib>
#include <mutex>
#include <utility>

#include "base/device_secret.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"

namespace base {

static std::string writable(const std::string& fileName) {
    return engine::Files::getInstance().getWritablePath() + fileName;
}

static std::mutex memoryMutex;  // guards what is held of all files
static std::mutex diskMutex;    // held while writing, so that no write overtakes another

static std::vector<SettingsFile*>& filesInUse() {
    static auto* files = new std::vector<SettingsFile*>;
    return *files;
}

SettingsFile::SettingsFile(const std::string& fileName) : m_fileName(fileName), m_reader(writable(fileName)) {
    filesInUse().push_back(this);
}

std::string SettingsFile::getString(const std::string& section, const std::string& key,
                                    const std::string& fallback) const {
    std::lock_guard lock(memoryMutex);
    return m_reader.get_profile_string(section, key, fallback);
}

std::vector<std::string> SettingsFile::getKeys(const std::string& section) const {
    std::lock_guard lock(memoryMutex);
    return m_reader.getKeys(section);
}

int SettingsFile::getInt(const std::string& section, const std::string& key, int fallback) const {
    return static_cast<int>(getInt64(section, key, fallback));
}

int64_t SettingsFile::getInt64(const std::string& section, const std::string& key, int64_t fallback) const {
    return std::strtoll(getString(section, key, std::to_string(fallback)).c_str(), nullptr, 10);
}

void SettingsFile::setString(const std::string& section, const std::string& key, const std::string& value) {
    std::lock_guard lock(memoryMutex);
    m_reader.set_profile_string(section, key, value);
    m_changed.emplace(section, key);
}

void SettingsFile::setInt(const std::string& section, const std::string& key, int value) {
    setInt64(section, key, value);
}

void SettingsFile::setInt64(const std::string& section, const std::string& key, int64_t value) {
    setString(section, key, std::to_string(value));
}

// The rest of the file stays as another client may have written it. The old file or the new one stands at any
// moment. After a failure the next write tries again.
void SettingsFile::write() {
    std::lock_guard disk(diskMutex);
    std::unique_lock lock(memoryMutex);
    if (m_changed.empty()) return;
    const CFGReader2 settings = m_reader;
    auto changed = std::exchange(m_changed, {});
    lock.unlock();

    const std::string path = writable(m_fileName);
    CFGReader2 file(path);
    bool differs = file.isEmpty();
    if (differs) file = settings;  // it is new, or was lost meanwhile
    for (const auto& [section, key] : changed) {
        const std::string value = settings.get_profile_string(section, key, "");
        if (file.get_profile_string(section, key, "") == value) continue;
        file.set_profile_string(section, key, value);
        differs = true;
    }
    if (!differs || file.write(path) == 0) return;
    lock.lock();
    m_changed.merge(changed);
}

void SettingsFile::flushChanged() {
    for (SettingsFile* file : filesInUse()) file->write();
}

// A timer that runs already goes on: whoever keeps setting puts nothing off.
void SettingsFile::flush() {
    const auto startWriting = [this](float) {
        engine::TaskPool::getInstance().run(engine::TaskPool::Kind::other, [this] { write(); });
    };
    engine::MainLoop::getInstance().getTimers().start(this, "write", startWriting, 1, 1);
}

template <class Settings>
Settings& SettingsFile::only() {
    static Settings* instance = [] {
        std::atexit(&SettingsFile::flushChanged);
        std::at_quick_exit(&SettingsFile::flushChanged);  // how the process ends on a phone
        return new Settings;
    }();
    return *instance;
}

}  // namespace base

ClientCfg& ClientCfg::getInstance() {
    return only<ClientCfg>();
}
AutoGameCfg& AutoGameCfg::getInstance() {
    return only<AutoGameCfg>();
}
SecretTalkCfg& SecretTalkCfg::getInstance() {
    return only<SecretTalkCfg>();
}

static bool isPassword(const std::string& section, const std::string& key) {
    return section == "general" && key == "pwd";
}

std::string ClientCfg::getString(const std::string& section, const std::string& key,
                                 const std::string& fallback) const {
    std::string value = SettingsFile::getString(section, key, fallback);
    return isPassword(section, key) ? base::revealSecret(value).value_or(fallback) : value;
}

void ClientCfg::setString(const std::string& section, const std::string& key, const std::string& value) {
    SettingsFile::setString(section, key, isPassword(section, key) ? base::hideSecret(value) : value);
}

static std::string roleSection(int index) {
    return "Role" + std::to_string(index);
}

void ClientCfg::SaveRole(const std::string& body, const std::string& weapon, const std::string& wing) {
    std::string section = roleSection(m_roleIndex);
    setString(section, "body", body);
    setString(section, "weapon", weapon);
    setString(section, "wing", wing);
    flush();
}

void ClientCfg::ReadRole(int index, std::string& body, std::string& weapon, std::string& wing) const {
    std::string section = roleSection(index);
    body = getString(section, "body", "");
    weapon = getString(section, "weapon", "");
    wing = getString(section, "wing", "");
}

void ClientCfg::setMap(const std::string& name) {
    setString("GameInfoSave", "map" + std::to_string(m_roleIndex), name);
}

std::vector<std::string> ClientCfg::getMapName() const {
    std::vector<std::string> names;
    for (int index = 0; index < 3; ++index) {
        std::string name = getString("GameInfoSave", "map" + std::to_string(index), "");
        if (!name.empty()) names.push_back(name);
    }
    return names;
}
