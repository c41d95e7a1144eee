// The bars of windows: a share of a whole as a picture that fills.
#pragma once

#include "engine/clipping.h"
#include "widgets/controls/qx_normal_progress_timer.h"
#include "widgets/pictures/qx_ui_sprite.h"

// What scripts do with any of them.
class QXBaseLuaProgress : public Widget<engine::Node, ENT_LUA_PROGRESS> {
public:
    virtual void SetProgressPercent(int64_t current, int64_t maximum) = 0;
    virtual int GetProgressPercent() const = 0;
    virtual engine::Node* GetProgrameBack() const = 0;
    // Another picture for the bar; an empty id or "0" changes nothing. The fill styles are those of
    // QXNormalProgressTimer.
    virtual void ResetProgressPic(const std::string& id, const engine::Size& size, int style) = 0;

    // The pieces lie around the node's place.
    engine::Size getContentSize() const override { return m_size; }

protected:
    void publishSize();  // as content size and user data; the anchor then moves the pieces
    void makeBar(const std::string& id, int style);

    engine::Size m_size;
    engine::Ref<QXUISprite> m_back;
    engine::Ref<QXNormalProgressTimer> m_bar;
};

// A bar over a picture.
class QXNormalLuaProgress : public QXBaseLuaProgress {
public:
    // A back of "0": none. Without a width or a height the bar is as large as its picture.
    static QXNormalLuaProgress* create(const std::string& barId, const std::string& backId, int width,
                                       int height, int style) {
        return engine::make<QXNormalLuaProgress>(barId, backId, width, height, style);
    }
    bool init(const std::string& barId, const std::string& backId, int width, int height, int style);

    void SetProgressPercent(int64_t current, int64_t maximum) override;
    int GetProgressPercent() const override { return static_cast<int>(m_bar->getPercentage()); }
    engine::Node* GetProgrameBack() const override { return m_back; }
    void ResetProgressPic(const std::string& id, const engine::Size& size, int style) override;

    // A movement of the bar, such as the sweep of a cool-down, in place of the one that runs.
    engine::Action* RunProgress(engine::Action* action);
    void StopProgress() { m_bar->stopAllActions(); }
    void setReverseDirection(bool reverse) { m_bar->setReverseDirection(reverse); }
};

// A bar with a glint that runs over its filled part.
class QXAdvLuaProgress : public QXBaseLuaProgress {
public:
    static QXAdvLuaProgress* create(const std::string& barId, const std::string& glintId, int width,
                                    int height, int style) {
        return engine::make<QXAdvLuaProgress>(barId, glintId, width, height, style);
    }
    bool init(const std::string& barId, const std::string& glintId, int width, int height, int style);

    void SetProgressPercent(int64_t current, int64_t maximum) override;
    int GetProgressPercent() const override { return static_cast<int>(m_percentage); }
    engine::Node* GetProgrameBack() const override { return m_back; }
    void ResetProgressPic(const std::string& id, const engine::Size& size, int style) override;

    // Where the glint stands when the bar is full; from the next share on.
    void SetAdjustPos(const engine::Vec2& position) { m_adjustPosition = position; }

private:
    engine::Ref<engine::Node> m_glint;
    engine::Vec2 m_adjustPosition;
    int m_style = 0;
    float m_percentage = 0;
};
