// What hangs over a creature's head: name, guild and call name, the bar of life with its number, the talk
// bubble, and a person's name plate. Texts and number lie in the map's name layer, above all bars.
#pragma once

#include <array>
#include <string>

#include "engine/node.h"

class NPC;
class QXBMLabel;
class QXLabel;
class QXNormalButton;
class QxRichText;
class QXSprite;
class QXStretchScale9Sprite;
class QXUISprite;
namespace engine {
class Control;
enum class TouchEvent;
}  // namespace engine
namespace ConfigTable {
struct Avatar;
}

class RoleHeadBloodUi : public engine::Node {
public:
    using Color3 = engine::Color3;
    enum Kind : int { otherKind = 0, ownKind = 1, playerKind = 2, npcKind = 3 };

    static RoleHeadBloodUi* create(int kind) { return engine::make<RoleHeadBloodUi>(kind); }
    RoleHeadBloodUi();
    ~RoleHeadBloodUi() override;
    bool init(int kind);
    void SetLocalRole(int kind) { m_kind = kind; }
    void setOwner(NPC* owner) { m_owner = owner; }  // who hears of taps on the plate, until set to null
    void reset();                                   // for the next creature

    // Place.
    void addToWorld();
    void removeFromWorld();
    void updatePosition(float x, float y);
    void UpdateAllPos();
    void offetBlood(int nameOffset, int barOffset);
    void SetNPCNameOffset(int x, int y);
    void updateBloodPos(bool raised);
    void ResetTextPos(int row);  // reads one of RoleManager's heights again; UpdateAllPos shows it
    void ResetNameSizeAndStroke();

    // Visibility.
    void showUI(bool show);
    void OutsidePro(bool visible);
    void showName(bool show);
    void showGuildName(bool show);
    void SetCurAvatarID(int id, bool refresh);  // an avatar may hide rows, or have a name of its own
    int GetCurAvatarID() const { return m_avatarId; }
    void UpdateCallName();

    // Texts. These names are the creature's, not the node's.
    void setName(const std::string& name);
    void setName(const unsigned short* name);
    const std::string& getName() const;
    void setGuildName(const std::string& name);
    void setCityName(const std::string& name);
    void setCallName(const std::string& name);
    std::string strMakeCallName(const std::string& text, int widthLimit) const;
    void setVip(int level);
    void SetTalkString(const std::string& text);
    void CloseTalk();
    void showPaoPao(bool show, const std::string& text);  // a person's plate
    void clear() { showPaoPao(false, ""); }

    // Colours. Death comes before siege, guild war, the grey of a killer and the name's own.
    void setNameColor(const Color3& color);
    void setNameColor(int red, int green, int blue);
    Color3 getNameColor() const { return m_colors.name; }
    void setSBKNameColor(const Color3& color);
    void BackSBKNameColor();
    void setGuildWarColour(const Color3& color);
    void BackGuildWarColor();
    void SetPKView(bool on);
    void showNameLight(bool on);
    void SetDeathView(bool dead);
    void setNameOpacity(int opacity);
    void ResetAllColour();

    // The creature's life: bar and number, and when they show.
    void setBlood(int64_t current, int64_t maximum);
    void ResetHPPointShow();
    static std::string strMakePointShow(int64_t value);  // 12345 is "1.2万"
    void UPdateHPShow();
    void SetShowHideValue(bool numberWhenFull, bool numberWhenHurt, bool barWhenFull, bool barWhenHurt);
    void ResetHPShow();  // as the scripts set it for this kind
    void HideHP() { m_hpShows = {}; }
    void SetOutLineRobotTip(bool robot) { m_offlineRobot = robot; }
    void showHPProgress(bool show);
    void setHpVisiable(bool, bool show);
    void outViewHide();

    // The pieces, to be looked at.
    enum Row { nameRow, guildRow, cityRow, callNameRow, rowCount };
    const QXLabel* getRow(Row row) const { return m_rows[row]; }
    const QXUISprite* getBar() const { return m_fill; }
    const QXBMLabel* getNumber() const { return m_number; }
    const QXNormalButton* getPlate() const { return m_plate; }

    // Without effect.
    void setHpVisiable(bool) {}
    void setBloodNum(bool) {}
    void setRedLip(bool) {}
    void setGuildNameColor(const Color3&) {}
    void UpdateSpouse() {}
    void UpdateMA() {}
    void initContainer() {}

private:
    struct Colors {
        Color3 name = engine::white, siege{0, 0, 0}, guildWar{0, 0, 0};
        bool inSiege = false, inGuildWar = false, isKiller = false, isLit = false;
    };
    struct HpShows {
        bool numberWhenFull = false, numberWhenHurt = false, barWhenFull = false, barWhenHurt = false;
    };
    struct Heights {
        float name = 0, bar = 0, number = 0, bubble = 0;
    };

    void createRows();
    void createBar();
    void createPlate();
    void createBubble();
    QXLabel* createRow(Row row, const engine::Vec2& anchor);
    void onClickNpc(engine::Control*, engine::TouchEvent event);
    void scrollPlateText();
    const ConfigTable::Avatar* getAvatar() const;
    bool avatarShows(int32_t ConfigTable::Avatar::*column) const;
    void UpdateName();
    void UpdateGuildName();
    void UpdateVIP();
    void UpdateAllColour();
    template <class Value>
    void recolor(Value& setting, const Value& value);  // when that changes it
    void arrange();
    void arrangeRows(float lift);
    void showHp(bool number, bool bar);
    int getLineStep() const { return static_cast<int>(m_fontSize * 1.2); }
    engine::Size getTextDimensionWith(const std::string& text) const;
    std::string shorten(const std::string& line, int widthLimit) const;

    int m_kind = otherKind;
    NPC* m_owner = nullptr;  // holds this display

    engine::Ref<engine::Node> m_names;  // the rows, the VIP mark and the number
    std::array<QXLabel*, rowCount> m_rows{};
    QXUISprite *m_vipMark = nullptr, *m_fill = nullptr, *m_frame = nullptr;
    QXBMLabel* m_number = nullptr;
    QXStretchScale9Sprite* m_bubble = nullptr;  // made for the first talk
    QxRichText* m_bubbleText = nullptr;
    QXNormalButton* m_plate = nullptr;
    QxRichText* m_plateText = nullptr;

    std::string m_roleName;
    bool m_showsName = true, m_showsGuild = true;
    int m_avatarId = 0, m_vipLevel = 0;
    Colors m_colors;
    bool m_dead = false;

    int64_t m_hp = 1, m_maxHp = 1;
    int m_hpUpdates = 0;
    HpShows m_hpShows;
    bool m_offlineRobot = false;

    int m_fontSize = 0;
    Heights m_heights;
    engine::Vec2 m_vipOffset, m_npcNameOffset;
    int m_nameOffset = 0, m_barOffset = 0;
    bool m_raised = false;
};

QXSprite* createSpriteVUZ(const std::string& name);  // an empty one, whatever the name
