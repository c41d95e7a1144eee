/*
 * Owns names of OpenGL objects, which may be given up on any thread though they can be deleted
 * only where the context is current. The destructor puts a name in a locked list, and
 * deleteDiscarded empties that list. A context number kept with each name tells those of a lost
 * context apart.
 */
#include "engine/gpu_name.h"

#include <GLES3/gl3.h>

#include <mutex>
#include <vector>

namespace engine {

namespace {

// What was given up on any thread and waits for the main one.
struct Discarded {
    std::mutex mutex;
    std::vector<std::pair<GpuName::Kind, unsigned>> names;
};

Discarded& discarded() {
    // Never destroyed, so names given up while the program ends still find it.
    static Discarded* instance = new Discarded;
    return *instance;
}

}  // namespace

GpuName::GpuName(Kind kind) : m_kind(kind), m_context(getContext()) {
    switch (kind) {
        case Kind::texture:
            glGenTextures(1, &m_name);
            break;
        case Kind::program:
            m_name = glCreateProgram();
            break;
        case Kind::framebuffer:
            glGenFramebuffers(1, &m_name);
            break;
        case Kind::renderbuffer:
            glGenRenderbuffers(1, &m_name);
            break;
    }
}

GpuName& GpuName::operator=(GpuName other) noexcept {
    // The old name moves into the parameter, whose destructor discards it on return.
    std::swap(m_kind, other.m_kind);
    std::swap(m_name, other.m_name);
    std::swap(m_context, other.m_context);
    return *this;
}

// A name of a lost context isn't deleted: in the new one it may be that of another object.
GpuName::~GpuName() {
    if (m_name == 0) return;
    std::lock_guard lock(discarded().mutex);
    // Compared under the lock, so that beginContext can't change the number between the check and
    // the entry.
    if (m_context == getContext()) discarded().names.emplace_back(m_kind, m_name);
}

void GpuName::beginContext() {
    std::lock_guard lock(discarded().mutex);
    // These names belong to the context that is gone, and deleting them now could hit new objects.
    discarded().names.clear();
    ++s_context;
}

void GpuName::deleteDiscarded() {
    std::lock_guard lock(discarded().mutex);
    for (const auto& [kind, name] : discarded().names) {
        switch (kind) {
            case Kind::texture:
                glDeleteTextures(1, &name);
                break;
            case Kind::program:
                glDeleteProgram(name);
                break;
            case Kind::framebuffer:
                glDeleteFramebuffers(1, &name);
                break;
            case Kind::renderbuffer:
                glDeleteRenderbuffers(1, &name);
                break;
        }
    }
    // A name left here would be deleted again next time, when OpenGL may have given it to another
    // object.
    discarded().names.clear();
}

}  // namespace engine
