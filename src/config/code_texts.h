// The numbered texts that tell the player what a server's result codes mean.
#pragma once

#include <span>

// A run of codes whose texts follow each other.
struct CodeTexts {
    int firstCode, lastCode;
    int firstTextId;
};

// 0 for a code that has no text.
inline int findTextId(std::span<const CodeTexts> runs, int code) {
    for (const CodeTexts& run : runs) {
        if (code >= run.firstCode && code <= run.lastCode) return run.firstTextId + code - run.firstCode;
    }
    return 0;
}
