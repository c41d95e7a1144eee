// A picture in a script's window: an animation of a resource package, which plays by itself or follows the
// body of a creature, or a picture of an atlas. A tap calls a function of the scripts.
// The game never makes one.
#pragma once

#include <string>
#include <vector>

#include "engine/canvas.h"
#include "widgets/pictures/atlas_picture.h"
#include "widgets/pictures/qx_sprite.h"

class CZPKDataElement;

class CLuaNode : public QXSprite {
public:
    static CLuaNode* create() { return engine::make<CLuaNode>(); }
    bool init() override;

    // An animation by the name of its first frame; an unknown one hides the node. loadZPK plays it at once,
    // and with 0 loops as the table of animations says. Loops below 0 never end.
    void loadZPK(const std::string& name, int loops, float frameMilliseconds);
    void LoadAnimationZPK(const std::string& name, int loops, float frameMilliseconds);
    const std::string& getZPKName() const { return m_name; }
    float GetFramseTimes() const { return m_frameTime; }  // seconds

    // Playing, from the start.
    void play();
    void play(float frameMilliseconds, int loops);
    void playRepeat(int loops);
    void playWithBody(int64_t roleId);  // the frame of its attack, until that ends
    void stop();

    // Told when an animation ends by itself.
    using PlayOver = engine::Callback<void(engine::Node*)>;
    void addEventPlayOver(const PlayOver& callback) { m_playOver = callback; }
    void doPlayOverEvent() { m_playOver(this); }

    // A picture of an atlas, fetched when it is missing; or a part of it, in pixels of the atlas.
    void loadPIR(const std::string& picture);
    void setClipRect(const engine::Rect& rect);

    // Looks. The picture is scaled to a size that was set.
    void setSizeEx(const engine::Size& size);
    void setSize(const engine::Size& size) { setSizeEx(size); }
    const engine::Size& getCustomSize() const { return m_customSize; }
    void updateSize();
    void SetChildScale(float scale) { setScale(scale, scale); }
    void setBlendFun(int mode) { m_addsLight = mode == 1; }  // from the next frame on
    void SetPlayColor(const engine::Color3& color);

    // The pixel at a place in the node.
    engine::Color4 getPixelColor(const engine::Vec2& point);
    bool isTouchTest(const engine::Vec2& point) const;

    // Taps. Without a function the node lets them through.
    void setTouchLua(const std::string& function) { m_touchLua = function; }
    void QXSetSwallowTouches(bool swallows) { m_listener->swallows = swallows; }

    void onExit() override;
    void update(float seconds) override;

private:
    bool load(const std::string& name, int loops, float frameMilliseconds, bool followsTable);
    void start();
    void updateBody(float);
    void end();
    void showFrame(size_t index);
    void showPicture(bool late);
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);

    std::string m_name;
    std::vector<CZPKDataElement*> m_frames;
    AtlasPicture m_picture;

    float m_frameTime = 1;
    int m_loops = 0;
    float m_elapsed = 0;  // since the frame that is shown
    size_t m_shown = 0;
    int m_passes = 0;
    int64_t m_roleId = 0;
    int m_bodyFrame = 0;
    PlayOver m_playOver;

    bool m_addsLight = false;
    engine::Color3 m_playColor{255, 255, 255};
    engine::Size m_frameSize, m_customSize;
    bool m_hasCustomSize = false;
    engine::Ref<engine::Canvas> m_pixel;

    std::string m_touchLua;
    engine::Ref<engine::TouchListener> m_listener;
};
