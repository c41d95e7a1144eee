// Draws one part of one creature (a body, a weapon, a mount, a whole monster) as a frame animation in eight
// directions. The creature owns its actors, tells them what to play and updates them every frame.
//
// A look is the five characters that name one appearance of one part. Its frames are named look, action (two
// digits), direction and frame (two digits), and lie in one sheet, "rawImg/LOOK.png", or in one for each
// action. The kinds of actors stand in "render/actor_kinds.h".
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "render/role_act.h"
#include "widgets/pictures/qx_base_sprite.h"

class CTextureData;

class CActorRole : public QXBaseSprite {
public:
    enum RoleType { noType = 0, playerType = 1, monsterType = 2, npcType = 3 };
    enum class Move {
        stand,
        walk,
        run,
        attacked,
        attack,
        magic,
        meditation,
        collect,
        attackEnd,
        death,
        collide,
        repel,
        rest,
        rest2,
        taoistMagic,
        jumpAttack,
        rideStand,
        rideWalk,
        rideRun,
        rideAttacked,
        rideDeath,
        rideAttack,
        rideMagic,
    };

    ~CActorRole() override;
    bool init() override { return Sprite::init(); }

    // What the creature says once, in this order, before it asks for a look.
    void setPerAction(bool perAction) { m_perAction = perAction; }  // a sheet for each action ("split")
    void setRestOnly(bool restOnly) { m_restOnly = restOnly; }      // offline robots: only standing is loaded
    virtual void setBodyPart(const std::string& look, int part);
    void setFollowAnimate(const std::string& modelKey) { m_modelKey = modelKey; }  // whose action rows count
    bool isPerAction() const { return m_perAction; }
    int getBodyPart() const { return m_part; }
    int getRoleType() const { return m_roleType; }

    // The look. It shows when its sheets are there; until then the one before it, or the default one of the
    // part. own: the local player's, loaded first. single: the simple look stands in for it. An empty look
    // stops the actor.
    void loadActor(const std::string& look, bool own, bool ride, bool, bool, bool single);
    void stop(bool = false);  // hides it and gives its sheets back
    const std::string& GetLookKey() const { return m_look; }
    const std::string& getPendingLook() const { return m_pendingLook; }
    bool isStatusOK() const;                         // something can be drawn
    bool isLoadFisnish() const;                      // every sheet is there
    bool hasSheetOnItsWay() const;                   // one that is missing may still come
    bool isMemoryGrade() const { return m_graded; }  // the default look stands in, to save memory
    bool isBigResourse() const;
    bool isSinglePart() const;

    // Playing: a direction, and the seconds of one pass. A kind that lacks a move ignores it.
    void playStand(int dir, float time) { play(Move::stand, dir, time); }
    void playWalk(int dir, float time) { play(Move::walk, dir, time); }
    void playRun(int dir, float time) { play(Move::run, dir, time); }
    void playAttack(int dir, float time) { play(Move::attack, dir, time); }
    void playAttacked(int dir, float time) { play(Move::attacked, dir, time); }
    void playMagic(int dir, float time) { play(Move::magic, dir, time); }
    void playMeditation(int dir, float time) { play(Move::meditation, dir, time); }
    void playCollect(int dir, float time) { play(Move::collect, dir, time); }
    void playAttackEnd(int dir, float time) { play(Move::attackEnd, dir, time); }
    void playDeath(int dir, float time) { play(Move::death, dir, time); }
    void playCollide(int dir, float time) { play(Move::collide, dir, time); }
    void playRepel(int dir, float time) { play(Move::repel, dir, time); }
    void playRestHangUp(int dir, float time) { play(Move::rest, dir, time); }
    void playRestHangUp2(int dir, float time) { play(Move::rest2, dir, time); }
    void playToistMagic(int dir, float time) { play(Move::taoistMagic, dir, time); }
    void playJumpAttack(int dir, float time) { play(Move::jumpAttack, dir, time); }
    void playRideStand(int dir, float time) { play(Move::rideStand, dir, time); }
    void playRideWalk(int dir, float time) { play(Move::rideWalk, dir, time); }
    void playRideRun(int dir, float time) { play(Move::rideRun, dir, time); }
    void playRideAttack(int dir, float time) { play(Move::rideAttack, dir, time); }
    void playRideAttacked(int dir, float time) { play(Move::rideAttacked, dir, time); }
    void playRideDeath(int dir, float time) { play(Move::rideDeath, dir, time); }
    void playRideMagic(int dir, float time) { play(Move::rideMagic, dir, time); }
    // Loops below 1: for ever. A row of ModelAction, where one counts, replaces frames and time.
    void playActor(int action, int dir, int frames, float time, int loops, bool reverse = false);
    void playActorDefault(int action, int dir, int frames, float time, int loops, bool reverse = false);
    void setCurDir(int dir, int action);  // without starting anew
    void SetNextFrameSpeedUp(float factor);
    void stayDeadBody(int action, int frames, int dir);  // shows the last frame of the action
    void setMode(int mode) { m_mode = mode; }
    void setFrameCutter(int cutter) { m_frameCutter = cutter; }
    int getFrameCutter() const { return m_frameCutter; }

    // Every frame, by the creature.
    void update(float seconds) override;
    bool isRunning() const { return m_running; }
    int getAction() const { return m_action; }
    int getDirection() const { return m_direction; }
    int getFrameIndex() const { return m_frameIndex; }
    int GetFrameMaxCount() const { return m_frameCount; }
    // The index of the frame; -1 while an endless action shows its last one.
    int getLastFrame() const { return m_lastFrame; }
    std::string getZOrderKey() const;
    int getCurrentZorder(int slot) const;  // of a part, for the frame that shows

    // Disguises. The part that takes the disguise's look is told with changeToAvatarMode, the others with
    // avatarProEx; each keeps its own look for afterwards. Before either, setPerAction says how the sheets of
    // the look that follows are cut.
    void changeToAvatarMode(bool enter, const std::string& avatarLook, bool monsterForm, bool show);
    void avatarProEx(bool enter, bool monsterForm, bool show);
    bool isAvatar() const { return m_avatar; }
    bool isChangeToAvtart() const { return m_avatar; }
    void changeToSingleMode(bool on, bool = false);

    // The sheets for riding, loaded ahead of mounting.
    void loadRideTextureData();
    void releasRideTextureData();
    bool isLoadRideFinish() const;
    bool isRideStatusOk() const;

    // Showing. A part of a creature far away stays hidden.
    void setVisible(bool visible) override;
    void SetFartherVisible(bool visible, bool avatarAware);  // avatarAware: a disguised part ignores it
    bool isFartherVisible() const { return m_fartherVisible; }
    bool isCanShow() const;

    // Size and colour. The default look that saves memory takes no hue.
    using QXBaseSprite::setScale;
    void setScale(float scale) override { setRoleScale(scale); }
    void setRoleScale(float scale) { Sprite::setScale(scale, scale); }
    void setBlendFun(int mode);  // 1 adds light, 2 and 3 shine through, others cover
    void setHue(int hundredths);
    void InitHue();
    void InitNormal();
    void setLight(bool light) { m_light = light; }
    bool isLight() const { return m_light; }
    virtual void addGrayShader(bool) {}

    // The clock of standing, in seconds of a day.
    static void onRoleStandUpdata(float seconds);
    static float _sRoleStandTime;

    // Whether a point lies on what is seen of a picture: in one of its triangles.
    static bool pointInPolygon(const engine::Polygon& polygon, const engine::Vec2& point);
    // The same for a closed outline; its edges count as inside.
    static bool pointInPolygon(const std::vector<engine::Vec2>& outline, const engine::Vec2& point);
    // ... and for a line of vertices that isn't closed.
    static bool pointInPolygon(const std::vector<engine::Vertex>& line, const engine::Vec2& point);
    static bool onLine(const engine::Vec2& start, const engine::Vec2& point, const engine::Vec2& end);

    // It has nothing to load, and shows nothing or only stands.
    bool isIdle() const {
        return (!m_fartherVisible || m_look.empty() || m_action == ACT_STAND) &&
               (m_loadFinished || wantedLook().empty());
    }

    // Without effect.
    void initGreyShader() {}
    bool isTouchTest(const engine::Vec2&) const { return false; }  // creatures are hit by their rectangles

protected:
    explicit CActorRole(RoleType roleType) : m_roleType(roleType) {}
    virtual void play(Move move, int dir, float time) = 0;
    static const std::vector<int>& commonMonsterActions();  // of a model without rows

    int m_mode = 1;
    int m_part = 0;
    bool m_perAction = false;
    std::vector<int> m_actions;  // of a monster: those that it has sheets for

private:
    // One use of a sheet.
    struct Sheet {
        static constexpr int allActions = -1;

        std::string look;
        int action;
        CTextureData* data;  // kept by CTextrueDataMgr for the life of the process
    };

    // Playing (actor_role.cpp).
    bool playRow(const std::string& model, int action, int dir, int loops, bool reverse);
    void UpdateActorFrame();
    int frameAt(double seconds) const;
    engine::Frame* findFrame(int action, int dir, int frame) const;
    void showFrame();
    void clearPicture();

    // Looks and their sheets (actor_role_sheets.cpp).
    const std::string& wantedLook() const { return m_pendingLook.empty() ? m_look : m_pendingLook; }
    std::string defaultLook() const;
    std::string singleLook() const;
    std::vector<int> actionsToLoad() const;
    void requestLook(const std::string& look);
    void setLook(const std::string& look);
    void showStandIn(const std::string& look, bool releaseAtOnce);
    void awaitLook(const std::string& look, const std::vector<int>& actions);
    void restoreOwnLook();
    void checkLoadFinish();
    void checkNeedGrade();
    void load(const std::string& look, bool force);
    void useSheet(const std::string& look, int action, bool loadNow);
    CTextureData* findSheet(const std::string& look, int action) const;
    bool canPaint(const std::string& look) const;
    void releaseSheets(const std::function<bool(const Sheet&)>& which, bool atOnce = false);
    void releaseOtherSheets();

    // Disguises (actor_role_parts.cpp).
    void enterAvatar(bool monsterForm, bool show);
    void leaveAvatar(bool show);

    const RoleType m_roleType;
    int m_gradeMask = 0;  // the memory grades at which this part gives way
    std::string m_modelKey;
    bool m_own = false, m_ride = false, m_restOnly = false;

    // The look that the creature asked for waits while a disguise, a memory grade or single mode, in this
    // order, puts another in its place.
    std::string m_ownLook;
    std::string m_avatarLook;
    bool m_avatar = false, m_monsterForm = false;
    bool m_graded = false, m_single = false;

    std::string m_look;         // drawn now
    bool m_preloaded = false;   // ... out of the engine's frame cache, without sheets
    std::string m_pendingLook;  // drawn as soon as its sheets are there
    std::vector<Sheet> m_sheets;
    bool m_loadFinished = false;

    bool m_running = false;
    int m_action = ACT_STAND, m_direction = 0;
    int m_frameCount = 0, m_loops = 0;
    bool m_reverse = false;
    float m_duration = 0;  // seconds of one pass
    double m_elapsed = 0;
    float m_speedUp = 1;
    int m_frameIndex = 0, m_lastFrame = -1;
    std::optional<std::array<int, 3>> m_shown;  // action, direction and frame of the picture

    bool m_fartherVisible = true;
    bool m_light = false;
    int m_frameCutter = 1;
};
