// Every widget in each of its states, on pages. Below them are their tabs, and a line that says what was
// touched.
#pragma once

#include "engine/label.h"
#include "engine/scene.h"
#include "sandbox/gallery/page.h"

class Gallery : public engine::Scene {
public:
    static Gallery* create() { return engine::make<Gallery>(); }
    bool init() override;

    const Page& open(const Page::Entry& entry);
    void tell(const std::string& text) { m_told->setString(text); }

private:
    engine::Ref<Page> m_page;
    engine::Ref<engine::Label> m_told;
};
