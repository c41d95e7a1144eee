// A list and a map that several threads share, each with its lock. The single steps lock by themselves; for
// several steps at once take the `mutex` and work on the container.
#pragma once

#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

#include "base/thread.h"

template <class T>
class c_safe_list {
public:
    void push_back(T item) {
        std::lock_guard lock(mutex);
        list.push_back(std::move(item));
    }
    // Moves the whole batch to the end and leaves it empty.
    void append(std::list<T>& batch) {
        std::lock_guard lock(mutex);
        list.splice(list.end(), batch);
    }
    std::optional<T> pop_front() {
        std::lock_guard lock(mutex);
        if (list.empty()) return std::nullopt;
        std::optional<T> item(std::move(list.front()));
        list.pop_front();
        return item;
    }
    std::list<T> take_all() {
        std::lock_guard lock(mutex);
        return std::exchange(list, {});
    }
    void clear() { take_all(); }  // the items are destroyed outside the lock

    std::list<T> list;
    c_mutex mutex;
};

template <class Key, class Value>
class c_safe_map {
public:
    void set(const Key& key, Value value) {
        std::lock_guard lock(mutex);
        map.insert_or_assign(key, std::move(value));
    }
    std::optional<Value> find(const Key& key) {
        std::lock_guard lock(mutex);
        auto found = map.find(key);
        return found == map.end() ? std::nullopt : std::optional<Value>(found->second);
    }
    void erase(const Key& key) {
        std::lock_guard lock(mutex);
        map.erase(key);
    }
    void clear() {
        std::map<Key, Value> old;
        std::lock_guard lock(mutex);
        old.swap(map);
    }

    std::map<Key, Value> map;
    c_mutex mutex;
};
