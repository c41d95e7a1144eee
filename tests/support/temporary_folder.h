// A folder for one test, gone with it.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp writes the final letters over the six X, so the name has to be a string of its
        // own.
        std::string name = (std::filesystem::temp_directory_path() / "client-test-XXXXXX").string();
        m_path = std::string(mkdtemp(name.data())) + "/";
    }
    ~TemporaryFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    // A copy would remove the folder while the other object still uses it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    // Ends in a separator.
    const std::string& path() const { return m_path; }

private:
    std::string m_path;
};
