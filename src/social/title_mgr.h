// The titles and horses that there are, and which titles the player owns, wears and shows.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "net/messages.h"

// One line of what a title gives: a single attribute, or the lower and upper value of a pair.
struct AttriShowData {
    int attriType = 0;  // of a pair, the lower one
    int showType = 0;   // 1: a whole number; otherwise hundredths of a percent
    int valueMin = 0, valueMax = 0;
    std::string name;
    std::string text;  // the value as it is shown
};

// A pair of attributes while its halves are read.
struct UDAttriNameInfoData {
    int lowerId = 0;
    int lowerValue = 0, lowerShowType = 1;
    int upperValue = 0, upperShowType = 1;
};

// A title or a horse: its row of the table, and what the player has of it.
struct tagTitleProto {
    uint32_t id = 0;
    std::string TitleName, KeyName;
    std::string TitleType = "0";
    std::string ListEnable, ListUnable;  // the pictures of the list, for owned and not
    std::string InAnimation;             // played above the head
    std::string OutAnimation, OutAnimationHead, OutAnimationFemale, OutAnimationHeadFemale;
    std::string TitleInfo;
    std::string Attr;
    std::map<int, AttriShowData> attributes;
    int64_t endTime = 0;  // seconds since 1970; 0: never
    bool Had = false;
    bool Show = true;
    bool EquipUp = false;
    int OffSetX = 0, OffSetY = 0;
    int ListShowType = 0;  // 1: listed even when it isn't owned
};

class TitleMgr {
public:
    using Titles = std::map<uint32_t, tagTitleProto>;
    static TitleMgr& getInstance();

    // Starting and stopping, by the world; the tables are read once.
    void InitTitleData();
    void Init();
    void Destroy();

    const tagTitleProto* getTitleProto(uint32_t id) const;  // or null
    const Titles& getAllTitle() const { return m_titles; }
    const Titles& getAllHorse() const { return m_horses; }

    // Requests. Nothing is asked for that is so already.
    void UseThisTitle(uint32_t id);
    void RemoveThisTitle(uint32_t id);
    void SetThisTitleVisible(uint32_t id, bool show);
    void BuyTitle(uint32_t id);

    // Reads "attribute:show type:value|...". MakeDoubleAttri answers whether the attribute is of the pair.
    static void TranslateAttri(const std::string& text, std::map<int, AttriShowData>& attributes);
    static bool MakeDoubleAttri(int id, int lowerId, int upperId, int showType, int value,
                                const std::string& name, std::map<std::string, UDAttriNameInfoData>& pairs);

    static void DoError(uint32_t code);

private:
    void onRoleTitleList(const SIS_Title_RoleTitleList& message);
    void onUseTitle(const SIS_Title_UseTitle& message);
    void onStopUseTitle(const SIS_Title_StopUseTitle& message);
    void onGetNewTitles(const SIS_Title_GetNewTitles& message);
    void onTitleDelete(const SIS_Title_delete& message);
    void onChangeTitleBroad(const SIS_Title_ChangeTitleBroad& message);
    void onBuyTitleResult(const SIS_Title_BuyTitleResult& message);
    void onShowActiveTitle() {}  // without effect

    tagTitleProto* find(uint32_t id);
    void changeOwnTitle(uint32_t id, int state);
    void disownAll();
    void tellChanges(const Titles& before) const;

    net::Handlers m_handlers;
    Titles m_titles, m_horses;
    bool m_isListed = false;  // the role's titles have come since the world opened
};
