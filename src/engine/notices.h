// Notices by name, to whoever observes them: a sender and its receivers needn't know each other. Main thread
// only.
#pragma once

#include <string>
#include <vector>

#include "engine/callback.h"

namespace engine {

class Notices {
public:
    // The callback receives the sender, which may be null.
    using Callback = engine::Callback<void(Object*)>;

    static Notices& getInstance();

    // An observer is any object, named by its address. It may observe several notices, each once.
    void observe(const void* observer, const std::string& name, const Callback& callback);
    void stopObserving(const void* observer, const std::string& name);
    void stopObserving(const void* observer);

    // Calls the observers in the order in which they came. Those who leave meanwhile aren't called any more.
    void send(const std::string& name, Object* sender = nullptr);

private:
    struct Observer {
        const void* observer;
        std::string name;
        Callback callback;
    };

    bool isObserving(const void* observer, const std::string& name) const;

    std::vector<Observer> m_observers;
};

}  // namespace engine
