// A page of the gallery. Each has a source of its own, which enters it with the functions that fill it:
//
//     const Page::Entry entry(30, "列表", {addLists, addTree});
//
// Its widgets may call the scripts' functions "Gallery.tapped" (handle) and "Gallery.changed" (handle,
// value).
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/node.h"

// From the top of the screen down to y 90.
class Page : public engine::Node {
public:
    struct Entry {
        Entry(int order, const std::string& title, const std::vector<void (*)(Page&)>& parts);
        static std::vector<const Entry*>& all();  // in their order

        int order;
        std::string title;
        std::vector<void (*)(Page&)> parts;
    };
    using Opener = std::pair<std::string, std::function<void()>>;

    void heading(const std::string& text, float x, float y);
    void caption(const std::string& text, float x, float y);
    // The widget at a position, and a line below it.
    void show(engine::Node* widget, const std::string& caption, float x, float y);
    // A button for a dialog, which lies in the scene under the name "box".
    engine::Node* addOpener(const std::string& name, float x, float y, const std::function<void()>& open);
    const std::vector<Opener>& getOpeners() const { return m_openers; }

    // Runs a script of the folder "scripts". It finds its window in `AttachPartent`, and the helpers of
    // "page.lua".
    void runScript(const std::string& name);

    // In the line below the page.
    static void tell(const std::string& text);

private:
    std::vector<Opener> m_openers;
};
