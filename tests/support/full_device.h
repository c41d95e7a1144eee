// As on a device that is nearly full: small files can be written, larger ones can't.
#pragma once

#include <signal.h>
#include <sys/resource.h>

class FullDevice {
public:
    explicit FullDevice(rlim_t mostBytes) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit full{mostBytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDevice() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before{};
};
