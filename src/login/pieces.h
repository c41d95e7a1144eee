// The pieces of which the screens of the way in are made. Each is added to its parent, which owns it.
#pragma once

#include <string>

#include "engine/edit_box.h"
#include "engine/scroll_view.h"
#include "engine/video_player.h"
#include "login/layout.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_label.h"

class MessageBoxUi;

namespace login {

using Pressed = engine::Callback<void()>;  // when the finger is lifted on a button

constexpr const char* fontFile = "fonts/SourceHanSansCN-Normal.ttf";
constexpr const char* shadePicture = "6000100131";
constexpr int popupOrder = 500;  // of the frames that open over a screen
constexpr engine::Color3 black{0, 0, 0};

engine::Size windowSize();
engine::Vec2 middleOf(const engine::Node* node);  // in the node

// Pictures, by their ids or from files. A missing file gives null; the screen does without it.
QXUISprite* addPicture(engine::Node* parent, const Placed& look, int order = 0);
QXUISprite* addHolder(engine::Node* parent, const Placed& look, int order = 0);  // only its children show
engine::Sprite* addFile(engine::Node* parent, const std::string& file, const engine::Vec2& position,
                        int order = 0);
void addShade(engine::Node* parent, uint8_t opacity, int order);  // over the whole window
void addHealthAdvice(engine::Node* scene, int order);             // three lines at the foot of the screen

// Animations repeat. False, and nothing changes, for an id that the table doesn't have.
bool playAnimation(QXAnimNode* node, int64_t id);
void addAnimation(engine::Node* parent, const Animation& animation);
engine::VideoPlayer* addFilm(engine::Node* scene, const std::string& file, bool loops);  // playing

// Texts, in the system's font or in the game's. The position is that of the left edge (0) or the middle
// (0.5).
engine::Label* addText(engine::Node* parent, const std::string& text, int size, const engine::Color3& color,
                       const engine::Vec2& position, float anchor = 0.5f, int order = 1);
QXLabel* addGameText(engine::Node* parent, int size, const engine::Color3& color,
                     const engine::Vec2& position, float anchor = 0.5f);

// Controls. The pressed and the disabled picture of a button follow its own.
QXNormalButton* addButton(engine::Node* parent, const std::string& name, const Placed& look,
                          const Pressed& pressed, int order = 1);
void onPress(engine::Control* control, const Pressed& pressed);

struct BoxLook {
    engine::Size size;
    engine::Vec2 position;
    engine::Color3 textColor = black, placeholderColor{99, 99, 99};
};
engine::EditBox* addEditBox(engine::Node* parent, const std::string& name, const BoxLook& look,
                            const std::string& placeholder, int maxLength);

// A list that scrolls up and down, and a picture file as an item of it.
engine::ListView* addList(engine::Node* parent, const engine::Size& size, const engine::Vec2& position);
engine::Sprite* addPage(engine::ListView* list, const std::string& file);

// A line of text on a ribbon, which tells the player what he waits for. Hidden at first.
class Tip {
public:
    void create(engine::Node* parent, const engine::Vec2& position);
    void show(const std::string& text);
    void showFor(float seconds, const std::string& text);
    void hide();

private:
    QXUISprite* m_ribbon = nullptr;
    QXLabel* m_label = nullptr;
};

// Boxes, over the running scene unless they are given another parent. A question has "确定" and "取消".
void showError(const std::string& text, engine::Node* parent = nullptr);
void showNotice(const std::string& text, engine::Node* parent = nullptr, const Pressed& confirmed = {});
MessageBoxUi* ask(const std::string& text, engine::Node* parent, const Pressed& confirmed,
                  const Pressed& cancelled);

}  // namespace login
