/*
 * Taps and drags check boxes, radio buttons and a slider, switches a menu item in code, and
 * compares rows of pixels with the expected colours. Pictures have a colour for each state, so a
 * row shows the state that is drawn. Logs filled by the callbacks show which changes are told: a
 * check box set in code stays silent, while radio groups and sliders report changes made in code
 * too.
 */
#include "engine/check_box.h"
#include "engine/menu_item.h"
#include "engine/slider.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Log = std::vector<std::string>;

Ref<Frame> frameOf(const Letters& rows) {
    Texture* texture = textureOf(rows);
    return Frame::create(texture, Rect({}, texture->getSize()));
}

// Boxes of 4 x 4 with a mark of 2 x 2, in a colour for each state.
void dress(MarkControl& control) {
    auto box = [](char letter) { return frameOf(Letters(4, std::string(4, letter))); };
    // In this order: box, pressed box, mark, disabled box and disabled mark.
    control.setPictures(box('r'), box('g'), frameOf({"ww", "ww"}), box('b'), frameOf({"cc", "cc"}));
    control.setPressZoom(0);
}

}  // namespace

TEST(CheckBox, SwitchesAndShowsIt) {
    Stage stage(8, 8);
    Ref<CheckBox> box = CheckBox::create();
    dress(*box);
    box->setPosition(4, 4);
    stage.scene->addChild(box);
    Log log;
    box->setSelectCallback([&](CheckBox* sender, CheckBox::Event event) {
        // The box has already switched when it tells of it.
        EXPECT_EQ(sender->isSelected(), event == CheckBox::Event::selected);
        log.push_back(event == CheckBox::Event::selected ? "on" : "off");
    });
    auto look = [&] {
        stage.frame();
        return shown(stage, 1, 4, 6, 1).front();  // a row through the mark
    };
    EXPECT_EQ(look(), ".rrrr.");
    stage.tap(4, 4);
    EXPECT_EQ(look(), ".rwwr.");
    stage.tap(4, 4);
    stage.tap(7.5f, 7.5f);
    EXPECT_THAT(log, ElementsAre("on", "off"));

    box->setSelected(true);  // in code: silent
    Input::getInstance().touchBegan(1, {4, 4});
    EXPECT_EQ(look(), ".gwwg.");
    // A cancelled touch doesn't switch the box: the mark is still there below, and the log hasn't
    // grown.
    Input::getInstance().touchCancelled(1);
    box->setEnabled(false);
    stage.tap(4, 4);
    EXPECT_EQ(look(), ".bccb.");
    EXPECT_THAT(log, ElementsAre("on", "off"));
    box->setEnabled(true);
    box->setOpacity(0);  // reaches its pictures
    EXPECT_EQ(look(), "......");
}

TEST(RadioGroup, KeepsOneSelected) {
    Stage stage(32, 8);
    Ref<RadioGroup> group = RadioGroup::create();
    std::vector<int> told;
    group->setSelectCallback([&](RadioButton* button, int index, RadioGroup::Event) {
        EXPECT_TRUE(button->isSelected());
        told.push_back(index);
    });
    Ref<RadioButton> buttons[3];
    for (int i = 0; i < 3; ++i) {
        buttons[i] = RadioButton::create();
        dress(*buttons[i]);
        buttons[i]->setPosition(4.f + 8 * i, 4);
        stage.scene->addChild(buttons[i]);
        group->addButton(buttons[i]);
    }
    EXPECT_THAT(told, ElementsAre(0));  // the first, as it came
    stage.tap(12, 4);
    stage.tap(12, 4);
    group->select(2);
    group->select(2);
    group->select(7);
    // The 0 came with the first button and the 1 with the first tap; the second tap changed
    // nothing. Both calls of select(2) are told, and 7 is no button, so it is passed over.
    EXPECT_THAT(told, ElementsAre(0, 1, 2, 2)) << "only code selects twice";
    EXPECT_FALSE(buttons[0]->isSelected() || buttons[1]->isSelected());

    // A destroyed button leaves by itself. Who takes its place was not told, and is by a tap.
    buttons[2]->removeFromParent();
    // Gives up the last reference here. The group doesn't keep its buttons alive.
    buttons[2] = nullptr;
    stage.frame();
    EXPECT_EQ(group->getSelectedIndex(), 0);
    EXPECT_TRUE(buttons[0]->isSelected());
    told.clear();
    stage.tap(4, 4);
    stage.tap(4, 4);
    // The first tap is told although the button is selected already, and the second isn't.
    EXPECT_THAT(told, ElementsAre(0));
    group = nullptr;
    stage.frame();
    // Buttons may outlive their group, so a tap has to work without one.
    stage.tap(12, 4);
}

TEST(Slider, FollowsTheFinger) {
    Stage stage(32, 8);
    Ref<Slider> slider = Slider::create();
    Letters bar(2, std::string(20, 'b')), fill(2, std::string(20, 'y'));
    slider->setPictures(frameOf(bar), frameOf(fill), frameOf({"rr", "rr"}), frameOf({"gg", "gg"}), nullptr);
    slider->setPosition(16, 4);
    stage.scene->addChild(slider);
    Log log;
    slider->setSliderCallback([&](Slider* sender, Slider::Event event) {
        const char* names[] = {"percent", "down", "up", "cancelled"};
        // The event's number picks the name, so the names have to stand in the order of the enum.
        log.push_back(names[static_cast<int>(event)] + (" " + std::to_string(sender->getPercent())));
    });
    auto take = [&] { return std::exchange(log, {}); };
    auto look = [&] {
        stage.frame();
        return shown(stage, 5, 4, 22, 1).front();
    };
    slider->setPercent(50);
    slider->setPercent(50);
    slider->setPercent(1000);
    slider->setPercent(50);
    // The second 50 changes nothing and isn't told, and 1000 is cut down to 100.
    EXPECT_THAT(take(), ElementsAre("percent 50", "percent 100", "percent 50"));
    // The bar reaches from x = 6 to 26. At 50 percent the ball of two pixels has its middle at 16,
    // with nine pixels of the bar left on either side.
    EXPECT_EQ(look(), ".yyyyyyyyyrrbbbbbbbbb.");

    Input& input = Input::getInstance();
    input.touchBegan(1, {21, 4});
    // (21 - 6) / 20 is 75 percent. The new value is told before the press itself.
    EXPECT_THAT(take(), ElementsAre("percent 75", "down 75"));
    EXPECT_EQ(look(), ".yyyyyyyyyyyyyyggbbbb.");
    input.touchMoved(1, {11, 30});  // beside it, but the finger has the ball
    input.touchMoved(1, {0, 4});
    input.touchEnded(1, {0, 4});
    // (11 - 6) / 20 is 25 percent, and x = 0 lies left of the bar, which counts as 0. Letting go
    // there changes nothing more.
    EXPECT_THAT(take(), ElementsAre("percent 25", "percent 0", "up 0"));
    slider->setPercent(80);
    slider->setMaxPercent(40);
    // Lowering the maximum pulls the value down with it, and that is told like any other change.
    EXPECT_THAT(take(), ElementsAre("percent 80", "percent 40"));
}

TEST(MenuItem, HasThreeLooks) {
    // As the game's items do: while selected, the picture under its highlight.
    struct Item : MenuItem {
        void selected() override {
            MenuItem::selected();
            // Comes after the base class, so that it has the last word on whether the normal
            // picture shows.
            getNormalImage()->setVisible(true);
        }
    };
    Stage stage(8, 8);
    Ref<Item> item = make<Item>();
    item->setImages(Sprite::create(textureOf(Letters(4, "rrrr"))),
                    Sprite::create(textureOf(Letters(4, "gg.."))),
                    Sprite::create(textureOf(Letters(4, "bbbb"))));
    item->setPosition(4, 4);
    stage.scene->addChild(item);
    auto look = [&] {
        stage.frame();
        return shown(stage, 2, 4, 4, 1).front();
    };
    EXPECT_EQ(look(), "rrrr");
    item->selected();
    // The selected picture lies over the normal one, whose red shows where the upper one is empty.
    EXPECT_EQ(look(), "ggrr");
    item->unselected();
    EXPECT_EQ(look(), "rrrr");
    item->setEnabled(false);
    EXPECT_EQ(look(), "bbbb");
}
