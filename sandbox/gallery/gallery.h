// Every widget in each of its states, with buttons that open the dialogs. The line below says what was
// touched.
#pragma once

#include "engine/scene.h"

class QXLabel;

class Gallery : public engine::Scene {
public:
    static Gallery* create() { return engine::make<Gallery>(); }
    bool init() override;

    static void tell(const std::string& text);

private:
    void heading(const std::string& text, float x, float y);
    void show(engine::Node* widget, const std::string& caption, float x, float y);
    void addPictures();
    void addBars();
    void addTexts();
    void addFrames();
    void addControls();
    void addSlots();
    void addDialogs();
    void addMoving();

    QXLabel* m_told = nullptr;
};
