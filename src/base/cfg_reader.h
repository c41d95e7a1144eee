// Texts filed under a section and a key: the format of the settings files, and the game's resource folders.
#pragma once

#include <map>
#include <string>
#include <vector>

// A settings file in memory:
//   [section]
//   key=value
// Nothing is trimmed, and there are no comments. Sections and keys are written in the order of their bytes.
class CFGReader2 {
public:
    // Reads the file; a missing one, or no path, gives no sections.
    explicit CFGReader2(const std::string& path = "");

    std::string get_profile_string(const std::string& section, const std::string& key,
                                   const std::string& fallback) const;
    void set_profile_string(const std::string& section, const std::string& key, const std::string& value);
    std::vector<std::string> getKeys(const std::string& section) const;
    bool isEmpty() const { return m_sections.empty(); }

    // Replaces the file in one step. 0 when it is done.
    int write(const std::string& path) const;

private:
    std::map<std::string, std::map<std::string, std::string>> m_sections;
};

// Where the game's pictures, sounds and scripts lie. Built in; there is no file behind it.
class CFGReader {
public:
    static CFGReader& instance();

    std::string get_profile_string(const std::string& section, const std::string& key,
                                   const std::string& fallback) const;
    // The same below "custom/", also for the fallback.
    std::string get_profile_custom_string(const std::string& section, const std::string& key,
                                          const std::string& fallback) const;

private:
    CFGReader() = default;
};

// Appends the pieces between any of the delimiter characters; never an empty one. The two are the same.
void split(const std::string& text, const std::string& delimiters, std::vector<std::string>& pieces);
void tokenize(const std::string& text, const std::string& delimiters, std::vector<std::string>& pieces);
