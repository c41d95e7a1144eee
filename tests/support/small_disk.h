// A folder on a small disk of its own, seen by this process alone. Where the system allows no such thing,
// `isMounted` is false. To be made before any thread, as the first of a test.
#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <fstream>
#include <string>

class SmallDisk {
public:
    SmallDisk() {
        const std::string user = std::to_string(getuid()), group = std::to_string(getgid());
        if (unshare(CLONE_NEWNS) == 0) {
            m_isOwn = true;
        } else if (unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0) {
            std::ofstream("/proc/self/setgroups") << "deny";
            std::ofstream("/proc/self/uid_map") << "0 " + user + " 1";
            std::ofstream("/proc/self/gid_map") << "0 " + group + " 1";
            m_isOwn = true;
        }
    }

    bool mountAt(const std::string& folder, int64_t bytes) {
        m_folder = folder;
        return m_isOwn && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
               mount("disk", folder.c_str(), "tmpfs", 0, ("size=" + std::to_string(bytes)).c_str()) == 0;
    }
    // Leaves so many bytes free.
    void fill(int64_t left) const {
        struct statvfs disk {};
        statvfs(m_folder.c_str(), &disk);
        const int file = open((m_folder + "filling").c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
        posix_fallocate(file, 0, static_cast<int64_t>(disk.f_bavail * disk.f_frsize) - left);
        close(file);
    }

private:
    bool m_isOwn = false;
    std::string m_folder;
};
