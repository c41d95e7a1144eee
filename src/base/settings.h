// The player's settings, one file each in the writable directory. A file is read when its object is first
// used; a setting changes memory only, until flush() has it written. Several clients may share the files.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/cfg_reader.h"

namespace base {

// What the settings files have in common.
class SettingsFile {
public:
    // A missing setting reads as the fallback. Numbers read like atoi: what isn't one gives 0.
    virtual std::string getString(const std::string& section, const std::string& key,
                                  const std::string& fallback) const;
    int getInt(const std::string& section, const std::string& key, int fallback) const;
    int64_t getInt64(const std::string& section, const std::string& key, int64_t fallback) const;
    std::vector<std::string> getKeys(const std::string& section) const;

    virtual void setString(const std::string& section, const std::string& key, const std::string& value);
    void setInt(const std::string& section, const std::string& key, int value);
    void setInt64(const std::string& section, const std::string& key, int64_t value);

    // Has the file written a second later on another thread, with all that is set by then.
    void flush();
    // Writes all files now, and waits for the disk. Called before the background and when the process ends.
    static void flushChanged();

protected:
    explicit SettingsFile(const std::string& fileName);
    ~SettingsFile() = default;

    // The one object of a kind. It is never destroyed.
    template <class Settings>
    static Settings& only();

private:
    void write();

    std::string m_fileName;
    // The thread that writes uses both.
    CFGReader2 m_reader;
    std::set<std::pair<std::string, std::string>> m_changed;  // sections and keys, since the last write
};

}  // namespace base

// Account, server, agreements, sound, joystick, skills and hot keys.
class ClientCfg : public base::SettingsFile {
public:
    static ClientCfg& getInstance();

    // The remembered password, "pwd" of "general", is held and stored enciphered; callers see it in the
    // clear.
    std::string getString(const std::string& section, const std::string& key,
                          const std::string& fallback) const override;
    void setString(const std::string& section, const std::string& key, const std::string& value) override;

    // The role whose look and map are kept.
    void SetRoleidx(int index) { m_roleIndex = index; }
    void SaveRole(const std::string& body, const std::string& weapon, const std::string& wing);  // flushes
    void ReadRole(int index, std::string& body, std::string& weapon, std::string& wing) const;
    void setMap(const std::string& name);
    std::vector<std::string> getMapName() const;  // of the roles 0 to 2, those that have one

    int getMapEdit() const { return m_mapEdit; }

private:
    friend SettingsFile;
    ClientCfg() : SettingsFile("ClientConfig.cfg") {}

    int m_roleIndex = 0;
    int m_mapEdit = 0;
};

// The automatic-play settings of each role.
class AutoGameCfg : public base::SettingsFile {
public:
    static AutoGameCfg& getInstance();

private:
    friend SettingsFile;
    AutoGameCfg() : SettingsFile("AutoGame.cfg") {}
};

class SecretTalkCfg : public base::SettingsFile {
public:
    static SecretTalkCfg& getInstance();

private:
    friend SettingsFile;
    SecretTalkCfg() : SettingsFile("SecretTalkInfo.cfg") {}
};
