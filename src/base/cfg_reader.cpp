/*
 * Reads and writes settings files and answers from a built-in table of resource folders.
 * CFGReader2 takes a file apart by its delimiters, holds the texts unescaped in nested maps and
 * escapes them again in write(). CFGReader shares only the manner of asking: it has no state and
 * compares section and key with its table. Both give the caller's fallback for what they don't
 * know.
 */
#include "base/cfg_reader.h"

#include "base/day_time.h"
#include "engine/files.h"

namespace {

// Characters that would break the format travel as an escape and their place in this list. Texts without
// them, which is nearly all, stand in the file as they are.
const char escape = '\x1b';
// The place in this list is what stands in the files, so reordering it would change the meaning of
// those already written. The escape character must be in it too, or a text that contains one could
// be read back as something else.
const std::string escaped = "\x1b[]=\n";

// "x=1" becomes x, the escape, 3, 1, since "=" has place 3. Exactly one character follows an
// escape, so the 1 after it remains text.
std::string toFile(const std::string& text) {
    std::string result;
    for (char c : text) {
        size_t place = escaped.find(c);
        if (place == std::string::npos) {
            result += c;
        } else {
            result += {escape, static_cast<char>('0' + place)};
        }
    }
    return result;
}

std::string fromFile(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // A character below "0" gives a negative difference, which turns into a huge size_t and so
        // fails the test below. An escape at the very end, or before a character that is no place
        // in the list, is kept as it stands.
        size_t place = text[i] == escape && i + 1 < text.size() ? text[i + 1] - '0' : escaped.size();
        if (place < escaped.size()) {
            result += escaped[place];
            ++i;
        } else {
            result += text[i];
        }
    }
    return result;
}

std::vector<std::string> pieces(const std::string& text, const std::string& delimiters) {
    std::vector<std::string> result;
    split(text, delimiters, result);
    return result;
}

}  // namespace

// Cutting at bare delimiters works because toFile() leaves none inside a name, key or value. The
// order matters: names and texts are unescaped only after the last cut, or a restored "=" would
// split a value.
CFGReader2::CFGReader2(const std::string& path) {
    for (const std::string& part : pieces(engine::Files::getInstance().readText(path), "[")) {
        auto nameAndBody = pieces(part, "]");
        // Skips text before the first section, which has no "]". Empty pieces are dropped, so a
        // section with an empty name also comes out as one piece and is passed over.
        if (nameAndBody.size() < 2) continue;
        auto& section = m_sections[fromFile(nameAndBody[0])];
        section.clear();  // a section that stands twice counts as it stands last
        for (const std::string& line : pieces(nameAndBody[1], "\n")) {
            auto keyAndValue = pieces(line, "=");
            // The shortest line that counts is like "k=v". "k=" yields a single piece and is
            // dropped, so an empty value that was written is answered with the fallback after the
            // file is read again.
            if (line.size() < 3 || keyAndValue.size() < 2) continue;
            // When a key stands twice in a section, the later line wins.
            section[fromFile(keyAndValue[0])] = fromFile(keyAndValue[1]);
        }
    }
}

// The fallback is for a missing section or key. An empty value set in memory is found and returned
// as empty.
std::string CFGReader2::get_profile_string(const std::string& section, const std::string& key,
                                           const std::string& fallback) const {
    auto keys = m_sections.find(section);
    if (keys == m_sections.end()) return fallback;
    auto value = keys->second.find(key);
    return value == keys->second.end() ? fallback : value->second;
}

std::vector<std::string> CFGReader2::getKeys(const std::string& section) const {
    std::vector<std::string> keys;
    if (auto found = m_sections.find(section); found != m_sections.end()) {
        for (const auto& [key, value] : found->second) keys.push_back(key);
    }
    return keys;
}

// Changes memory alone, creating the section if need be; the file stays as it was until write().
void CFGReader2::set_profile_string(const std::string& section, const std::string& key,
                                    const std::string& value) {
    m_sections[section][key] = value;
}

int CFGReader2::write(const std::string& path) const {
    std::string text;
    for (const auto& [name, keys] : m_sections) {
        text += '[' + toFile(name) + "]\n";
        for (const auto& [key, value] : keys) text += toFile(key) + '=' + toFile(value) + '\n';
    }
    return engine::Files::getInstance().write(path, text) ? 0 : -1;
}

// Never deleted, so it can still be used while other static objects are being destroyed at exit.
CFGReader& CFGReader::instance() {
    static CFGReader* reader = new CFGReader;
    return *reader;
}

// Section and key must match exactly, including case: "Art" and "UI" give "Art/UI/", while "art"
// gives the fallback. The folder can't be put together from the two names, as "Scheme" and
// "Script" give just "Script/".
std::string CFGReader::get_profile_string(const std::string& section, const std::string& key,
                                          const std::string& fallback) const {
    static constexpr struct {
        const char* section;
        const char* key;
        const char* folder;
    } folders[] = {
        {"Art", "Effect", "Art/Effect/"},
        {"Art", "Monster", "Art/Monster/"},
        {"Art", "Gather", "Art/Gather/"},
        {"Art", "Role", "Art/Role/"},
        {"Art", "Scene", "Art/Scene/"},
        {"Art", "UI", "Art/UI/"},
        {"Art", "NPC", "Art/NPC/"},
        {"Art", "ICON", "Art/ICON/"},
        {"Art", "Weapon", "Art/Weapon/"},
        {"Art", "Show", "Art/Show/"},
        {"Art", "Rider", "Art/Rider/"},
        {"Audio", "Background", "Audio/Background/"},
        {"Audio", "SoundEft", "Audio/SoundEft/"},
        {"Scheme", "Script", "Script/"},
    };
    for (const auto& entry : folders) {
        if (section == entry.section && key == entry.key) return entry.folder;
    }
    return fallback;
}

// "Art" and "UI" give "custom/Art/UI/". An unknown key with an empty fallback gives "custom/", so
// the result is never empty.
std::string CFGReader::get_profile_custom_string(const std::string& section, const std::string& key,
                                                 const std::string& fallback) const {
    return "custom/" + get_profile_string(section, key, fallback);
}

// As empty pieces are left out, a piece's index doesn't tell its column: "a,,b" cut at "," gives a
// and b.
void split(const std::string& text, const std::string& delimiters, std::vector<std::string>& pieces) {
    DayTime::stringSplit(text, delimiters, pieces);
}

void tokenize(const std::string& text, const std::string& delimiters, std::vector<std::string>& pieces) {
    DayTime::stringSplit(text, delimiters, pieces);
}
