// The picture of an id, as a widget shows it. As long as this lives the picture's atlas counts as used; one
// that isn't on the device is fetched, and the widget hears of its arrival.
#pragma once

#include <string>

#include "engine/callback.h"
#include "engine/frame.h"

class AtlasPicture {
public:
    // `late` is true when the picture arrives after the call that asked for it has returned.
    using Arrived = engine::Callback<void(bool late)>;

    AtlasPicture();
    ~AtlasPicture();
    AtlasPicture(AtlasPicture&&) = default;

    static bool isId(const std::string& id) { return id.size() >= 6; }

    // Answers false, and changes nothing, when `id` is no picture id. What can't be fetched never arrives.
    // Downloads wait for the map unless they are wanted at once.
    bool load(const std::string& id, const Arrived& arrived, bool atOnce = false);
    void use(const std::string& id);  // without fetching it
    const std::string& getId() const { return m_id; }

    // Known before the picture is there; without size when it isn't listed.
    engine::Size getSize() const { return sizeOf(m_id); }
    static engine::Size sizeOf(const std::string& id);
    // Null until the picture is there. Other states of a button, or pieces of a frame, follow by their
    // number.
    engine::Frame* getFrame(int next = 0) const;

    // The frame of any id on the device, whose atlas is loaded for it; else null.
    static engine::Frame* find(const std::string& id);

private:
    class Request;

    std::string m_id;
    engine::Ref<Request> m_request;
};
