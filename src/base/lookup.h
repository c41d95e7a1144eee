// Looking a key up in a map that may not have it.
#pragma once

namespace base {

// The value under the key, or null. It is constant when the map is.
template <class Map>
auto* findIn(Map& map, const typename Map::key_type& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace base
