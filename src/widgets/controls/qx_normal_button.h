// The push button of windows: three pictures, named by their ids, and a title. It can carry a mark, flash, be
// dragged, and use or drop an item by itself.
#pragma once

#include "engine/button.h"
#include "widgets/pictures/state_pictures.h"
#include "widgets/texts/qx_label.h"
#include "widgets/widget_touches.h"

class QXAnimNode;
class QXUISprite;

class QXNormalButton : public Widget<engine::Button, ENT_NORMAL_BUTTON> {
public:
    static QXNormalButton* create() { return engine::make<QXNormalButton>(); }
    static QXNormalButton* CreateByPIR(const std::string& normal, const std::string& pressed,
                                       const std::string& disabled);
    // The three states of a button follow each other by their ids.
    static QXNormalButton* CreateByPIR(const std::string& normal);
    QXNormalButton();
    ~QXNormalButton() override;
    bool init() override;

    // Pictures by their ids: a stand-in shows until all three are there. Or as frames, names of frames or
    // files; what is null or missing changes nothing.
    void loadTextureWithPic(const std::string& normal, const std::string& pressed,
                            const std::string& disabled);
    void loadTexture(const engine::Picture& normal, const engine::Picture& pressed,
                     const engine::Picture& disabled);
    void loadTextureNormal(const engine::Picture& picture);
    void loadTexturePressed(const engine::Picture& picture);
    void loadTextureDisabled(const engine::Picture& picture);  // shown grey
    const engine::Size& szGetBtnSize() const { return m_pictures.getSize(); }
    void setBtnContentSize(const engine::Size& size);  // also for pictures that are still to come
    void setOpacity(uint8_t opacity) override;

    // The title, in the middle. It has a colour for the usual state and one for the pressed.
    void SetBtnText(const std::string& text);
    const std::string& GetBtnText() const { return m_title->getString(); }
    void SetQxBtnFontSize(int size);
    int GetQxBtnFontSize() const { return m_title->getFontSize(); }
    void setTitleColorN(const engine::Color3& color);
    void setTitleColorP(const engine::Color3& color) { m_pressedColor = color; }
    void UpdateBtnTextPos();

    // A mark on the button, such as "new": a picture, hidden until it is shown, or an animation.
    void SetTipInfo(const std::string& picture, int x, int y, bool animated);
    void ShowTip(bool show);

    // The pressed picture comes and goes over the usual one.
    void PlayFlashBtn(bool on);
    bool IsPlayingFlash() const { return m_flashes; }
    void ChangeFlash();

    // The scripts' functions for a click and for a finger's coming down, called with the handle. A button
    // without a handle has no clicks.
    void SetLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLuaClickEvent() const { return m_clickLua; }
    void SetTouchBeginLua(const std::string& function) { m_touchBeginLua = function; }
    void setSoundKey(int sound) { m_sound = sound; }

    // What a click does before the script hears of it. The function's name says whether the item is used or
    // dropped.
    void SetBindUseItem(int64_t serial, const std::string& function);
    void SetUseItemType(int typeId, uint32_t otherTypeId) {
        m_useType = typeId, m_useOtherType = otherTypeId;
    }
    void TakeItemBtnTip(bool picksUp) { m_picksUp = picksUp; }

    // Touches. A button that can be carried follows a finger that has rested on it.
    void SetCanCarry(bool can) { m_canCarry = can; }
    void setAlphaTest(bool on) { m_alphaTest = on; }  // only kept
    bool IsAlphaTest() const { return m_alphaTest; }
    bool isHit(const engine::Vec2& world) const override;
    bool keepsTouch() const override { return m_carried; }
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override;

    // Without effect.
    void setTitleColorL(const engine::Color3&) {}
    void setTitleColorBack(const engine::Color3&) {}

protected:
    void initRenderer() override;
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void arrange() override;

private:
    void showPictures(const StatePictures::Frames& frames);
    void AddTouchTempPic();
    void startCarrying(float) { m_carried = true; }
    bool stopCarrying();  // whether it was carried
    void click();

    StatePictures m_pictures;
    bool m_awaitsSize = false;  // of pictures that aren't listed
    engine::Ref<QXLabel> m_title;
    engine::Color3 m_normalColor{255, 255, 255}, m_pressedColor{255, 255, 255};
    engine::Ref<QXUISprite> m_tipPicture;
    engine::Ref<QXAnimNode> m_tipAnimation;
    bool m_flashes = false;

    std::string m_clickLua, m_touchBeginLua;
    int m_sound = clickSound;
    TapPace m_pace;
    int64_t m_boundItem = 0;
    std::string m_boundFunction;
    int m_useType = 0;
    uint32_t m_useOtherType = 0;
    bool m_picksUp = false;

    bool m_alphaTest = false;
    bool m_canCarry = false, m_carried = false;
    engine::Vec2 m_lastTouch;
};
