// A frame animation of windows and maps: pictures that follow each other by their ids. The table AniTime
// gives the number of frames, their time, size and blending; for an id that it doesn't list, the arguments of
// loadPIRAnim count.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "resource/texture_data.h"
#include "widgets/pictures/atlas_picture.h"
#include "widgets/pictures/zv_sprite_with_hue.h"
#include "widgets/widget.h"

class QXAnimNode : public Widget<ZVSpriteWithHue, ENT_ANIM_NODE> {
public:
    using NodeCallback = engine::Callback<void(engine::Node*)>;

    static QXAnimNode* create() { return engine::make<QXAnimNode>(); }
    ~QXAnimNode() override;

    // Plays as soon as the pictures are there. Ids of fewer than 6 characters change nothing.
    void loadPIRAnim(const std::string& pictureId, int frameCount = 1, float frameTime = 0.1f, int loops = -1,
                     bool restoreStartingFrame = true, bool sendAtOnce = false);
    const std::string& strGetImageName() const { return m_id; }
    bool IsDownLoadFinish() const { return m_arrived; }

    void PlayAgain();
    void Stop() { stopAllActions(); }
    void SetWaitPlay(float seconds) { m_wait = seconds; }              // before the first frame
    void SetPlayTime(int milliseconds) { m_playTime = milliseconds; }  // for each frame; until the next load
    void DoSetHafLua(bool on) { m_tellsHalf = on; }

    // Callbacks for the middle of the animation (after DoSetHafLua) and for its end. The end is told only
    // when the pictures have arrived; the script's function gets the handle.
    void addEventPlayHalf(const NodeCallback& callback) { m_half = callback; }
    void addEventPlayOver(const NodeCallback& callback) { m_over = callback; }
    void SetEndLua(const std::string& function) { m_endLua = function; }

    // A preview of equipment whose pictures arrive late doesn't start alone: all previews start again
    // together.
    void SetUpdateTogether(bool on) { m_together = on; }
    void setUpdateLuaTogether(bool on) { m_togetherInScripts = on; }
    void addUpdateEquipEvent(const engine::Callback<void()>& callback) { m_equipmentArrived = callback; }

    // For creatures and maps. After either call, loadPIRAnim takes all frames from one atlas of
    // CTextrueDataMgr, and the animation repeats without end and calls no callback.
    void setFrameData(float width, float height);
    void SetPlayerView(const engine::Size& size);

    // The game's blend numbers; two zeros change nothing.
    void setBlend(int source, int destination);
    void turnLight();
    void setGray(bool gray);
    bool getGray() const { return IsGrayMode(); }

    engine::Frame* GetPIRPic(const std::string& name) const;
    void setFrame(engine::Frame* frame) override;
    engine::Size getContentSize() const override { return m_frameSize; }
    void onExit() override;
    void update(float seconds) override;

private:
    void downloadFinished(bool late);
    void DoOtherPlay();
    void addAnimation(std::vector<engine::Action*>& steps, int from, int to);
    void doPlayHalfEvent();
    void doPlayOverEvent();

    std::string m_id;
    int64_t m_firstId = 0;
    int m_frameCount = 1;
    float m_frameTime = 0.1f;
    int m_loops = -1;
    bool m_restores = true;
    engine::Ref<engine::Frame> m_frame;        // on the screen
    engine::Ref<engine::Frame> m_frameBefore;  // shown before it began to play; may be null
    int m_playTime = 0;
    float m_wait = 0;
    engine::Size m_frameSize{1, 1};  // published as the node's user data
    int m_blendSource = 0, m_blendDestination = 0;

    std::optional<AtlasPicture> m_picture;
    bool m_arrived = false;
    bool m_tellsHalf = false;
    NodeCallback m_half, m_over;
    std::string m_endLua;
    bool m_together = false, m_togetherInScripts = false;
    engine::Callback<void()> m_equipmentArrived;

    bool m_hasOneAtlas = false;
    engine::Ref<CTextureData> m_atlas;
    float m_elapsed = 0;
    int m_counter = 0;
    int m_shown = -1;
    bool m_sizeUnknown = false;  // until its first frame is shown
};
