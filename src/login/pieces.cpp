/*
 * Makes the pieces of the login screens: the functions create an engine object, set it up and
 * attach it through add, usually returning it so that the caller can change it further. Those that
 * take a picture file may return null, and the code here that builds on them checks for that. Tip
 * keeps a ribbon and its label, and the boxes at the end choose their parent when they are shown.
 */
#include "login/pieces.h"

#include <algorithm>

#include "config/animations.h"
#include "engine/actions.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/pictures/qx_anim_node.h"

namespace login {

using engine::Node;
using engine::Size;
using engine::Vec2;

// Returns the piece in its own type, so the functions below can attach and return in one step.
template <class Piece>
static Piece* add(Node* parent, Piece* piece, const Vec2& position, int order) {
    piece->setPosition(position);
    parent->addChild(piece, order);
    return piece;
}

Size windowSize() {
    return engine::View::getInstance().getWindowSize();
}

Vec2 middleOf(const Node* node) {
    return Vec2(node->getContentSize()) / 2;
}

// Pictures.

QXUISprite* addPicture(Node* parent, const Placed& look, int order) {
    return add(parent, QXUISprite::create(look.picture), look.position, order);
}

QXUISprite* addHolder(Node* parent, const Placed& look, int order) {
    QXUISprite* holder = addPicture(parent, look, order);
    // Transparent, not invisible: an invisible node would take its children with it.
    holder->setOpacity(0);
    return holder;
}

engine::Sprite* addFile(Node* parent, const std::string& file, const Vec2& position, int order) {
    auto* picture = engine::Sprite::create(file);
    return picture ? add(parent, picture, position, order) : nullptr;
}

void addShade(Node* parent, uint8_t opacity, int order) {
    QXUISprite* shade = addPicture(parent, {shadePicture, Vec2(windowSize()) / 2}, order);
    shade->setSize(windowSize());
    shade->setOpacity(opacity);
}

void addHealthAdvice(Node* scene, int order) {
    engine::Sprite* holder = addFile(scene, "logoText.png", {windowSize().width / 2, 50}, order);
    // The holder only gives the lines a place, but without it they are all left out. A line whose
    // own file is missing leaves the others standing.
    if (!holder) return;
    holder->setOpacity(0);
    const float middle = middleOf(holder).x;
    addFile(holder, "LOText_1.png", {middle - 220, 40});
    addFile(holder, "LOText_2.png", {middle + 220, 40});
    addFile(holder, "LOText_3.png", {middle, 10});
}

bool playAnimation(QXAnimNode* node, int64_t id) {
    const AniTimeData* row = config::findAnimation(id);
    if (row) node->loadPIRAnim(row->name, row->Count, row->time, -1, true, true);
    return row != nullptr;
}

void addAnimation(Node* parent, const Animation& animation) {
    // Id 0 means that there's no animation, and no node is made. An id that the table lacks leaves
    // an empty node in the parent.
    if (animation.id == 0) return;
    playAnimation(add(parent, QXAnimNode::create(), animation.position, 0), animation.id);
}

engine::VideoPlayer* addFilm(Node* scene, const std::string& file, bool loops) {
    const engine::View& view = engine::View::getInstance();
    auto* film = engine::VideoPlayer::create();
    film->setAnchorPoint({0.5f, 0.5f});
    film->setContentSize(view.getVisibleSize());
    film->setFile(file);
    film->setLooping(loops);
    film->play();
    // The visible part needn't begin at the window's corner: from origin (0, 60) with a size of
    // 1280 by 600, the middle is (640, 360).
    return add(scene, film, view.getVisibleOrigin() + Vec2(view.getVisibleSize()) / 2, 0);
}

// Texts.

engine::Label* addText(Node* parent, const std::string& text, int size, const engine::Color3& color,
                       const Vec2& position, float anchor, int order) {
    auto* label = engine::Label::create(text, size);
    label->setColor(color);
    label->setAnchorPoint({anchor, 0.5f});
    return add(parent, label, position, order);
}

QXLabel* addGameText(Node* parent, int size, const engine::Color3& color, const Vec2& position,
                     float anchor) {
    QXLabel* label = QXLabel::create(false);
    label->setFontSize(size);
    label->setColor(color);
    label->setAnchorPoint({anchor, 0.5f});
    return add(parent, label, position, 10);
}

// Controls.

QXNormalButton* addButton(Node* parent, const std::string& name, const Placed& look, const Pressed& pressed,
                          int order) {
    QXNormalButton* button = QXNormalButton::CreateByPIR(look.picture);
    button->setName(name);
    onPress(button, pressed);
    return add(parent, button, look.position, order);
}

void onPress(engine::Control* control, const Pressed& pressed) {
    // The callback is copied into the handler because the reference may be gone by the time of the
    // touch. Other touch events do nothing.
    control->setTouchCallback([pressed](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) pressed();
    });
}

engine::EditBox* addEditBox(Node* parent, const std::string& name, const BoxLook& look,
                            const std::string& placeholder, int maxLength) {
    auto* box = engine::EditBox::create(look.size);
    box->setName(name);
    box->setFontSize(20);
    box->setTextColor(look.textColor);
    box->setPlaceholder(placeholder);
    box->setPlaceholderColor(look.placeholderColor);
    box->setMaxLength(maxLength);
    box->setInputMode(engine::EditBox::InputMode::singleLine);
    return add(parent, box, look.position, 10);
}

engine::ListView* addList(Node* parent, const Size& size, const Vec2& position) {
    auto* list = engine::ListView::create();
    list->setContentSize(size);
    list->setAnchorPoint({0.5f, 0.5f});
    list->setBounces(true);
    list->setScrollBarEnabled(false);
    return add(parent, list, position, 0);
}

engine::Sprite* addPage(engine::ListView* list, const std::string& file) {
    auto* picture = engine::Sprite::create(file);
    if (!picture) return nullptr;
    // The bare node is what the list arranges; the picture sits at its middle, wherever the list
    // puts the item. The caller gets the picture, not the item.
    auto* item = Node::create();
    item->setContentSize(picture->getContentSize());
    add(item, picture, middleOf(item), 0);
    list->addItem(item);
    return picture;
}

// The tip.

void Tip::create(Node* parent, const Vec2& position) {
    m_ribbon = addPicture(parent, {"6000100125", position}, 20);
    // The label hangs on the ribbon, so hiding and showing the ribbon covers both. The other
    // methods use these pointers unchecked: create comes first.
    m_label = addGameText(m_ribbon, 24, {255, 255, 255}, {450, 20});
    hide();
}

void Tip::show(const std::string& text) {
    // Ends a countdown left by showFor. Without this, a text shown one second after a showFor of
    // three seconds would vanish two seconds later.
    m_ribbon->stopAllActions();
    m_label->setString(text);
    m_ribbon->setVisible(true);
}

void Tip::showFor(float seconds, const std::string& text) {
    show(text);
    // Has to follow show, which would stop the countdown otherwise.
    m_ribbon->runAction(engine::Sequence::create({engine::Delay::create(seconds), engine::Hide::create()}));
}

void Tip::hide() {
    m_ribbon->stopAllActions();
    m_ribbon->setVisible(false);
}

// Boxes.

static void showBox(MessageBoxUi* box, Node* parent) {
    if (!parent) parent = engine::MainLoop::getInstance().getRunningScene();
    // With no parent given and no scene running, the box is added nowhere.
    if (parent) parent->addChild(box, SceneOrder::dialog);
}

void showError(const std::string& text, Node* parent) {
    showBox(MessageBoxUi::createWithOneBtn("错误", text.c_str(), "确定"), parent);
}

void showNotice(const std::string& text, Node* parent, const Pressed& confirmed) {
    MessageBoxUi* box = MessageBoxUi::createWithOneBtn("提示", text.c_str(), "确定");
    box->okPressed().connect(confirmed);
    showBox(box, parent);
}

MessageBoxUi* ask(const std::string& text, Node* parent, const Pressed& confirmed, const Pressed& cancelled) {
    MessageBoxUi* box = MessageBoxUi::createWithTwoBtn("提示", text.c_str(), "确定", "取消");
    box->okPressed().connect(confirmed);
    box->cancelPressed().connect(cancelled);
    showBox(box, parent);
    // The caller can name the box and take it away later, as RegisterUi does with its retry
    // question.
    return box;
}

}  // namespace login
