// A button of one picture, lit while it is pressed and grey while it is disabled. It can cool down under a
// sweeping mask and be dragged. Its picture has to be on the device.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "engine/menu_item.h"
#include "widgets/pictures/qx_clipping_node.h"

class QXNormalProgressTimer;

// The picture in its three looks. Without the grey mode all three are alike.
class QXMenuItem : public engine::MenuItem {
public:
    static QXMenuItem* create(const std::string& picture, bool grayMode) {
        return engine::make<QXMenuItem>(picture, grayMode);
    }
    bool init(const std::string& picture, bool grayMode);
    bool initWithImage(const std::string& picture, bool grayMode);

    void selected() override;
    bool isTouchTest(const engine::Vec2& point) const;  // whether it lies within the picture's outline

private:
    bool m_grayMode = false;
};

class QXButtonEx : public QXClippingNode {
public:
    static constexpr ENodeType nodeType = ENT_BUTTON_EX;

    static QXButtonEx* create(const std::string& picture);
    QXButtonEx();
    ~QXButtonEx() override;
    bool init() override;

    // The first picture gives the button its size; later ones are scaled to it.
    bool initWithImage(const std::string& picture, bool grayMode);
    void setImage(const std::string& picture, bool grayMode);
    void setSize(const engine::Size& size);
    void setOpacity(uint8_t opacity) override;
    void setEnabled(bool enabled) override;
    void visit(engine::Renderer& renderer) override;

    // The cool-down, in seconds. It needs a mask. runCDTime(0) runs the whole length.
    void setCDTimeMask(const std::string& picture);
    void setCDTime(float length, float remaining);
    void runCDTime(float remaining);

    // The script's function, called with the button's key and 0 for a press, 2 for a release.
    void setLuaClickEvent(const std::string& function);
    const std::string& getLuaClickEvent() const { return m_clickLua; }
    // A function for a finger that leaves the button and is lifted on this picture.
    void AddNodeEvent(QXUISprite* picture, const std::string& function);

    // Whether a press has to be within the picture's outline, and whether the button follows the finger.
    void setAlphaTest(bool on) { m_alphaTest = on; }
    bool getAlphaTest() const { return m_alphaTest; }
    void setTouchMove(bool on) { m_touchMove = on; }
    bool getTouchMove() const { return m_touchMove; }
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

protected:
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void arrange() override;

private:
    void CoolDownCallBack();
    void onTouchEvent(engine::Control*, engine::TouchEvent event);
    std::string findNodeEvent(const engine::Vec2& world) const;

    engine::Ref<QXMenuItem> m_picture;
    engine::Ref<QXNormalProgressTimer> m_mask;
    float m_coolDown = -1;
    bool m_cools = false;
    bool m_alphaTest = false, m_touchMove = false;
    std::optional<engine::Vec2> m_dragOrigin;  // the position at the press, while it follows a finger
    std::string m_clickLua;
    std::vector<std::pair<WidgetPointer, std::string>> m_nodeEvents;
};
