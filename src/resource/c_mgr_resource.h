// The check values of packages, by their names, for any thread.
#pragma once

#include <map>
#include <mutex>
#include <string>

class CMgrResource {
public:
    bool saveZPK(const std::string& name, const std::string& value);
    bool chekZPK(const std::string& name, const std::string& value);  // an unknown name has an empty one

    // Where packages are kept: nowhere in particular, or in the writable folder.
    void setCustom(const std::string&);
    std::string getCustomPath(const std::string& name = "") const { return m_customPath + name; }

private:
    std::mutex m_mutex;
    std::map<std::string, std::string> m_values;
    std::string m_customPath;
};
