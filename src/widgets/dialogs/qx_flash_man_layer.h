// The spotlight of the tutorial: the screen darkens but for a hole, which shrinks onto a target. It swallows
// every touch except one on the target once the hole has arrived, and goes after that one.
#pragma once

#include "engine/scene.h"
#include "widgets/widget.h"

class QXFlashManLayer : public Widget<engine::Layer, ENT_FLASH_MAN_LAYER> {
public:
    // The target is a widget, or a rectangle whose upper left corner counts from the screen's, y downwards.
    // The script's function is called on arrival, with the handle and GeFlashManPoint.
    static QXFlashManLayer* create(engine::Node* target, int opacity, float seconds,
                                   const std::string& endFunction) {
        return engine::make<QXFlashManLayer>(target, opacity, seconds, endFunction);
    }
    static QXFlashManLayer* create(const engine::Vec2& corner, const engine::Size& size, int opacity,
                                   float seconds, const std::string& endFunction) {
        return engine::make<QXFlashManLayer>(corner, size, opacity, seconds, endFunction);
    }
    ~QXFlashManLayer() override;
    bool init(engine::Node* target, int opacity, float seconds, const std::string& endFunction);
    bool init(const engine::Vec2& corner, const engine::Size& size, int opacity, float seconds,
              const std::string& endFunction);

    void SetPlayEndLua(const std::string& function) { m_endLua = function; }
    // The middle of the widget or the corner of the rectangle, y downwards.
    engine::Vec2 GeFlashManPoint() const;

    bool onTouchBegan(const engine::Touch& touch) override;

private:
    enum class Phase { travelling, arrived, closing };

    bool start(int opacity, float seconds, const std::string& endFunction);
    void ScalePlayOver();

    engine::Vec2 m_targetPoint;
    engine::Vec2 m_pointInTarget{0.5f, 0.5f};  // as parts of its size
    engine::Size m_targetSize;
    Phase m_phase = Phase::travelling;
    std::string m_endLua;
};
