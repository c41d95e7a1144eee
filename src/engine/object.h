// The common base of everything that is shared by counting references, and the pointer that holds it.
#pragma once

#include <atomic>
#include <cstddef>
#include <utility>

namespace engine {

class Object {
public:
    Object() { s_liveCount.fetch_add(1, std::memory_order_relaxed); }
    virtual ~Object() { s_liveCount.fetch_sub(1, std::memory_order_relaxed); }
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Every holder goes through these. The last release destroys the object.
    virtual void retain();
    virtual void release();
    int getReferenceCount() const { return m_references.load(std::memory_order_relaxed); }
    static size_t getLiveCount() { return s_liveCount.load(std::memory_order_relaxed); }  // to find leaks

protected:
    // Called once nobody holds the object any more, while it is still whole. Who takes a new reference keeps
    // it.
    virtual void onLastRelease() {}

private:
    static inline std::atomic<size_t> s_liveCount{0};
    std::atomic<int> m_references{1};
};

// Gives the first reference of a new object to the frame, which drops it when it ends, never earlier.
// On any other thread than the main one the reference stays with the caller (see Ref::adopt).
void keepForFrame(Object* object);

// The body of every static create(): constructs a T, calls init and answers null when that fails.
template <class T, class... Arguments>
T* make(Arguments&&... arguments) {
    T* object = new T;
    if (object->init(std::forward<Arguments>(arguments)...)) {
        keepForFrame(object);
        return object;
    }
    object->release();
    return nullptr;
}

// Holds one reference. Converts to and from a plain pointer, which holds none.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_object(object) {
        if (m_object) m_object->retain();
    }
    Ref(const Ref& other) : Ref(other.m_object) {}
    template <class Other>
    Ref(const Ref<Other>& other) : Ref(other.get()) {}
    Ref(Ref&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~Ref() {
        if (m_object) m_object->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    // Takes over a reference that the caller already owns.
    static Ref adopt(T* object) {
        Ref ref;
        ref.m_object = object;
        return ref;
    }

    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    operator T*() const { return m_object; }

private:
    T* m_object = nullptr;
};

}  // namespace engine
