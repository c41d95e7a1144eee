// A picture and those of its other states, which a control shows only when all of them are there. The first
// one's atlas is fetched, and its listed size is the control's from the start.
#pragma once

#include <string>
#include <vector>

#include "engine/node.h"
#include "widgets/pictures/atlas_picture.h"

class StatePictures {
public:
    using Frames = std::vector<engine::Frame*>;  // in the order of the ids

    // The owner has this as a member. Its size is published as the owner's user data.
    StatePictures(engine::Node& owner, const engine::Callback<void(const Frames&)>& show,
                  const engine::Size& size = {})
        : m_owner(owner), m_show(show), m_size(size) {}

    // With a first id of fewer than 6 characters: false, and nothing changes.
    bool load(const std::vector<std::string>& ids);
    void use(const std::vector<std::string>& ids);  // takes the size, without fetching or showing them
    const engine::Size& getSize() const { return m_size; }

private:
    void downloadFinished();

    engine::Node& m_owner;
    engine::Callback<void(const Frames&)> m_show;
    engine::Size m_size;
    std::vector<std::string> m_ids;
    AtlasPicture m_first;
};
