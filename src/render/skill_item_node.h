// Plays one effect of a skill, a bullet or a buff: frames of one atlas by direction, once, several times or
// without end. Who owns it is told when it is over.
#pragma once

#include <map>
#include <string>

#include "engine/sprite.h"

class SkillItemNode : public engine::Sprite {
public:
    static SkillItemNode* create() { return engine::make<SkillItemNode>(); }
    ~SkillItemNode() override;

    // Settings, made before the load or while it plays.
    void setFrameDir(int direction) { m_direction = direction; }
    void setFrameFps(float secondsPerFrame);  // 0.01 and less: 0.1
    float GetFramseTimes() const { return m_frameTime; }
    void setBlendFun(int mode) { m_blendMode = mode; }  // 1 adds light, 2 and 3 shine through, others cover
    void setRepeat(bool on) { m_repeat = on ? -1 : 1; }
    void setRemain(bool on) { m_remains = on; }  // the last frame stays, and nobody is told
    void SetPlayColor(const engine::Color3& color);
    void SetChildScale(float scale) { setScale(scale, scale); }
    void addEventPlayOver(const engine::Callback<void(SkillItemNode*)>& callback) { m_over = callback; }
    float startDelay = 0;  // seconds before the first frame

    // The frames of a picture id, or the one picture of a name.
    void loadPIRAnim(const std::string& pictureId, int direction, int frameCount);
    void loadPIR(const std::string& name);
    const std::string& getZPKName() const { return m_currentName; }

    // So many times, -1 for ever; stopping is silent.
    void playRepeat(int passes);
    void stop();
    // Follows the body of a creature: over when that is gone, dead, hidden, or begins its movement anew.
    void playWithBody(int64_t roleId);

    void setRootLayerName(const std::string& name) { m_rootLayerName = name; }
    const std::string& getRootLayerName() const { return m_rootLayerName; }

    // In the picture's own space.
    bool isTouchTest(const engine::Vec2& point) const;
    engine::Color4 getPixelColor(const engine::Vec2& point);

    void update(float seconds) override;
    void onExit() override;

private:
    std::string frameName(int frame) const;
    engine::Frame* GetPIRPic(const std::string& name);
    void request(const std::string& pictureId);
    void downloadFinished(const std::string&, const std::string& file, bool present);
    void updateBody(float seconds);
    void end();
    void applyLook();

    std::string m_baseName, m_currentName, m_rootLayerName;
    std::map<std::string, engine::Ref<engine::Frame>> m_frames;  // null: it isn't in the atlas
    bool m_isLoaded = false;
    int m_direction = 0;
    int m_frameCount = 0;
    float m_frameTime = 1;
    int m_blendMode = 0;
    int m_repeat = 1;
    bool m_remains = false;
    engine::Color3 m_playColor = engine::white;
    engine::Callback<void(SkillItemNode*)> m_over;

    float m_elapsed = 0;
    int m_counter = 0, m_passes = 0, m_shown = 0;
    int64_t m_bodyOf = 0;  // the creature that is followed
    int m_lastBodyFrame = 0;
};
