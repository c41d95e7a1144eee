// What the dialogs over everything else are made of: a frame in the middle of the screen, with texts and
// buttons on it. They take every touch, so that nothing below is pressed. Whoever makes one adds it to a
// scene.
#pragma once

#include "engine/scene.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/dialogs/dialog_layouts.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/scene_order.h"

class Popup : public engine::Layer {
public:
    bool init() override;

    // Onto the running scene, above all else; false when one of that name is there already.
    bool show(const std::string& name, int order = SceneOrder::dialog);

    bool onTouchBegan(const engine::Touch&) override { return true; }

protected:
    // The layout that the scripts gave this kind of dialog, or its own.
    static sMsgBoxPicData layoutOf(int type, const sMsgBoxPicData& usual);

    // The pieces. Places on the frame count from its lower left corner.
    QXUISprite* addFrame(const std::string& picture);
    engine::Label* addText(const sMsgBoxPicData::Title& title);
    // The function is called when the finger is lifted on the button.
    QXNormalButton* addButton(const sMsgBoxPicData::Button& button, const engine::Callback<void()>& pressed);
    static engine::Vec2 anchorOf(int mode);  // 0 left, 1 centre, otherwise right

    // Calls it a moment after the dialog has come onto the screen.
    void buildLater(const engine::Callback<void()>& build);

    QXUISprite* m_frame = nullptr;
};
