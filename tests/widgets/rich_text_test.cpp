// Rich texts: how mark-up and link codes are read, where lines and elements lie, and what taps on links do.
#include "widgets/texts/qx_rich_text.h"

#include "engine/log.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "map/map_relation.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_Team.pb.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"
#include "support/scripts.h"

using engine::Vec2;
using widgets::RichPicture;
using widgets::RichTag;

TEST(RichMarkup, IsCutIntoTextsAndTags) {
    using Pieces = std::vector<widgets::RichPiece>;
    // A plain tag leaves only what follows its equals sign, uncut, while a link keeps its whole
    // code with the brackets, which LinkCode reads later. Names must match to the letter, so
    // <size=3> is text. A bracket runs to the first closing one, which makes <b<Size=3> a single
    // text. What is lost at an unclosed end is a whole letter, not a byte: <(中文 keeps (中.
    const struct {
        const char* markup;
        Pieces pieces;
    } cases[] = {
        {"", {}},
        {"a > b", {{RichTag::text, "a > b"}}},
        {"红<WordColour=#FF0000>字</n></n>",
         {{RichTag::text, "红"},
          {RichTag::textColor, "#FF0000"},
          {RichTag::text, "字"},
          {RichTag::lineBreak, ""},
          {RichTag::lineBreak, ""}}},
        {"<TouchText;Name=a;><2TouchText;Name=b;><*TouchText;Name=c;>",
         {{RichTag::link, "<TouchText;Name=a;>"},
          {RichTag::bracketLink, "<2TouchText;Name=b;>"},
          {RichTag::text, "<*TouchText;Name=c;>"}}},
        {"<(3/5)><HP><MP><EXP>",
         {{RichTag::word, "(3/5)"},
          {RichTag::hitPoints, ""},
          {RichTag::magicPoints, ""},
          {RichTag::experience, ""}}},
        {"<Item=1001|5><Equip=3001|6><BackColor=0><Size=><ImageAch=0,1><Image=90,20,30>",
         {{RichTag::item, "1001|5"},
          {RichTag::equip, "3001|6"},
          {RichTag::backColor, "0"},
          {RichTag::fontSize, ""},
          {RichTag::pictureAnchor, "0,1"},
          {RichTag::picture, "90,20,30"}}},
        // What is no tag is shown, and one that nobody closed loses its last character.
        {"<size=3>< Size=3><TouchText>",
         {{RichTag::text, "<size=3>"}, {RichTag::text, "< Size=3>"}, {RichTag::text, "<TouchText>"}}},
        {"a<b<Size=3>", {{RichTag::text, "a"}, {RichTag::text, "<b<Size=3>"}}},
        {"1<2", {{RichTag::text, "1"}, {RichTag::text, "<2"}}},
        {"<Size=20", {{RichTag::fontSize, "2"}}},
        {"<(中文", {{RichTag::word, "(中"}}},
        {"<Size=", {{RichTag::fontSize, ""}}},
    };
    for (const auto& [markup, pieces] : cases) EXPECT_EQ(widgets::readMarkup(markup), pieces) << markup;
}

// Writes a list of pictures as one line that can be compared: name, size and place, parted by
// bars, and for captions also font size and colour. The format %g leaves out needless decimals, so
// 30 stays 30 and 30.5 keeps its half.
static std::string describe(const std::vector<RichPicture>& pictures) {
    std::string text;
    for (const RichPicture& p : pictures) {
        text += engine::format("%s%s %gx%g at %g,%g", text.empty() ? "" : " | ", p.text.c_str(), p.size.width,
                               p.size.height, p.position.x, p.position.y);
        if (p.kind == RichPicture::caption)
            text += engine::format(" size %d #%02X%02X%02X", p.fontSize, p.color.r, p.color.g, p.color.b);
    }
    return text;
}

TEST(RichMarkup, PicturesAreDescribedWithWhatLiesOnThem) {
    // The part before the first bar is the picture below, the others lie on it. Short numbers are
    // filled up to ten digits, and of 16000100064 the leading 1 is dropped. That form needs width
    // and height, or nothing at all is shown. Parts with an unknown name or a missing coordinate
    // are left out, and nan or inf count as 0.
    const std::pair<const char*, const char*> cases[] = {
        {"6000100104", "6000100104 0x0 at 0,0"},
        {"104,5,6", "0000000104 0x0 at 0,0"},
        {"90,200,60", "6000100143 200x60 at 0,0"},
        {"16000100064,200", ""},
        {"16000100064,200,60|Text=你好,18,FF0080,10,30|Image=6000100104,150,30.5|Image=90,20,30,1,2",
         "6000100064 200x60 at 0,0 | 你好 0x0 at 10,30 size 18 #FF0080 | 6000100104 0x0 at 150,30.5 | "
         "6000100143 20x30 at 1,2"},
        {"0|Text=a,18,FFFFFF,1|Image=6000100104,1|Other=1,2,3||Image=6000100104,nan,inf",
         "6000100143 0x0 at 0,0 | 6000100104 0x0 at 0,0"},
    };
    for (const auto& [description, expected] : cases) {
        EXPECT_EQ(describe(widgets::readPictures(description)), expected) << description;
    }
}

TEST(LinkCodes, SayWhatALinkShowsAndDoes) {
    GameData data;
    auto read = [](LinkCode& link, const std::string& code) -> std::string {
        if (!link.read(code, 0)) return "no code";
        // Puts the whole state of a link into one line, so that a case also proves that the fields
        // it doesn't mention keep their defaults. The three colour bytes are joined into one
        // number and printed as six hexadecimal digits.
        return engine::format(
            "%s %d:%d #%06X %d %d map %d%s %g,%g target %lld %s(%s) %s/%s/%s", link.word.c_str(), link.look,
            link.fontSize, link.color.r << 16 | link.color.g << 8 | link.color.b, link.type, link.soundId,
            link.mapId, link.mapName.c_str(), link.cell.x, link.cell.y, static_cast<long long>(link.targetId),
            link.luaEvent.c_str(), link.luaValue.c_str(), link.npcFile.c_str(), link.npcFunction.c_str(),
            link.npcParameter.c_str());
    };
    // Without entries a link is called NULL, white and 14 high, with sound 152. Colour parts are
    // cut to a byte: 300 becomes 44, which is 2C, and a missing part is 0. Colour=65280 is 00FF00.
    // A size of 0 or one that overflows falls back to 14, and Pos counts only with three numbers.
    // Entries act in their order: Equip sets the type to 4, but a Type=1 after it wins. Names such
    // as 青石镇 and 王掌柜 aren't in the codes; they are looked up by number.
    const std::pair<const char*, const char*> cases[] = {
        {"<TouchText;Name=a;>", "a 0:14 #FFFFFF 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Name=a", "no code"},
        {"TouchText;Name=a;>", "no code"},
        {"<*2TouchText; Name=a;name=b;Name=c", "NULL 0:14 #FFFFFF 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Color=300,20;Size=20;ShowType=2;SoundID=7;>",
         "NULL 2:20 #2C1400 0 7 map 0 0,0 target 0 () //"},
        {"<TouchText;Colour=65280;Size=0;>", "NULL 0:14 #00FF00 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Colour2=#aB00cD;Size=99999999999;>", "NULL 0:14 #AB00CD 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Colour2=AB00CD;>", "NULL 0:14 #000000 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Type=1;Pos=1001,12,40;>", "NULL 0:14 #FFFFFF 1 152 map 1001青石镇 12,40 target 0 () //"},
        {"<TouchText;Pos=1001,12;LuaEvent=f;>", "NULL 0:14 #FFFFFF 0 152 map 0 0,0 target 0 () //"},
        {"<TouchText;Type=2;TargetID=2001;>",
         "王掌柜 0:14 #FFFFFF 2 152 map 0青石镇 18,14 target 2001 () //"},
        {"<TouchText;Name=掌柜;TargetID=2001;>",
         "掌柜 0:14 #FFFFFF 0 152 map 0青石镇 18,14 target 2001 () //"},
        {"<TouchText;LuaEvent=W.f;LuaValue=a=b;LeaderID=9000000001;>",
         "NULL 0:14 #FFFFFF 0 152 map 0 0,0 target 9000000001 W.f(a=b) //"},
        {"<TouchText;NpcTouchLua=file||parameter;NpcTouchLua=a|b|;>",
         "NULL 0:14 #FFFFFF 0 152 map 0 0,0 target 0 () file//parameter"},
        {"<TouchText;Type=1;<Equip=1001|77>;>", "小瓶红药水 0:14 #FFFFFF 4 152 map 0 0,0 target 1001 () //"},
        {"<TouchText;<Equip=1001|77>;Type=1;Name=药;>", "药 0:14 #FFFFFF 1 152 map 0 0,0 target 1001 () //"},
    };
    for (const auto& [code, expected] : cases) {
        // Each case needs a fresh link, since reading a second code into one keeps what the first
        // one set.
        LinkCode link;
        EXPECT_EQ(read(link, code), expected) << code;
    }

    // A second code keeps what it doesn't mention, except for the item.
    LinkCode link;
    read(link, "<TouchText;<Equip=1001|77>;Size=30;>");
    // The package manager knows the item only while the link holds it. The next code names no
    // item, so 77 is forgotten, while name, size, type and target stay.
    EXPECT_EQ(PackageManager::getInstance().getGoodsInfoTemp(77), link.item.data.get());
    EXPECT_EQ(read(link, "<TouchText;LuaValue=v;>"),
              "小瓶红药水 0:30 #FFFFFF 4 152 map 0 0,0 target 1001 (v) //");
    EXPECT_EQ(PackageManager::getInstance().getGoodsInfoTemp(77), nullptr);
}

class RichTexts : public Scripts {
protected:
    RichTexts() { openWorld(); }

    // The scene owns the text, and the pointer is good until a test removes it. Its corner at (10,
    // 120) is what the taps and pointer places further down are measured from.
    QxRichText* create(int maxWidth, int fontSize = 20) {
        auto* text = QxRichText::create({}, fontSize, maxWidth);
        text->setPosition(10, 120);
        stage.scene->addChild(text);
        return text;
    }
    // Each line with its place, and where on it the elements begin.
    static std::string linesOf(const QxRichText& text) {
        std::string all;
        for (const auto& line : text.getChildren()) {
            all += engine::format("%s%g,%g:", all.empty() ? "" : " / ", line->getPositionX(),
                                  line->getPositionY());
            for (const auto& element : line->getChildren()) {
                if (element->getOrder() == 0) continue;  // the frame behind the line
                auto* label = dynamic_cast<QXLabel*>(element.get());
                // Empty labels would show up as bare numbers; without them an empty line is just
                // its place.
                if (label && label->getString().empty()) continue;
                all += engine::format(" %g", element->getPositionX()) + (label ? label->getString() : "*");
            }
        }
        return all;
    }
    static std::vector<engine::Color3> colorsOf(const QxRichText& text) {
        std::vector<engine::Color3> colors;
        for (const auto& line : text.getChildren()) {
            for (const auto& element : line->getChildren()) colors.push_back(element->getColor());
        }
        return colors;
    }
};

TEST_F(RichTexts, LinesBreakWhereTheyAreFull) {
    // Places are measured from the bottom line, and 19 + 3 = 22 is the step between lines of text.
    // At 60 wide three letters fit, so seven of them lie at 44, 22 and 0. A word in brackets moves
    // to the next line as a whole. A picture of 24 is placed by its centre, 20 + 12 = 32, and the
    // text goes on at 44. One with its own width of 30 begins at 20, and the text follows at 50.
    const struct {
        const char* markup;
        int maxWidth;
        const char* lines;
    } cases[] = {
        // Chinese letters are 20 wide and 24 high, of which a line takes 19; lines are 3 apart.
        {"一二三四五", 100, "0,0: 0一二三四五"},
        {"一二三四五六七", 60, "0,44: 0一二三 / 0,22: 0四五六 / 0,0: 0七"},
        {"一二三，四。", 60, "0,22: 0一二三 / 0,0: 0，四。"},
        {"一</n></n>二", 60, "0,47: 0一 / 0,22: / 0,0: 0二"},
        {"一一<(二三四)>五", 100, "0,22: 0一一 / 0,0: 0(二三四)五"},
        {"一<Image=6000100064>二", 200, "0,0: 0一 32* 44二"},
        {"一二<Image=6000100064>三", 50, "0,27: 0一二 / 0,0: 12* 24三"},
        {"<Image=6000100064>", 10, "0,0: 12*"},  // too wide for any line
        {"一<Image=16000100064,30,10|Text=a,18,FFFFFF,1,2>二", 200, "0,0: 0一 20* 50二"},
        {"一<Image=16000100064,30>二", 200, "0,0: 0一 20二"},
    };
    for (const auto& [markup, maxWidth, lines] : cases) {
        QxRichText* text = create(maxWidth);
        text->setString(markup);
        EXPECT_EQ(linesOf(*text), lines) << markup;
    }

    QxRichText* text = create(60);
    // Without the limit the maximum of 60 no longer breaks the line: five letters give 5 * 20 =
    // 100, and the height is 22.
    text->SetLimitLenth(false);
    text->setString("一二三四五");
    EXPECT_EQ(linesOf(*text), "0,0: 0一二三四五");
    EXPECT_EQ(text->getContentSize(), engine::Size(100, 22));
    // Added text goes on in the last line, but getString still returns only what setString was
    // given.
    text->AddString("六");
    EXPECT_EQ(linesOf(*text), "0,0: 0一二三四五六");
    EXPECT_EQ(text->getString(), "一二三四五");
    text->setString("<TouchText;Name=a;>");
    EXPECT_EQ(text->getChildren()[0]->getChildren()[0]->getPosition(), Vec2(0, 3));
}

TEST_F(RichTexts, LinesLieAroundThePosition) {
    QxRichText* text = create(60);
    text->setString("一二三四五");
    const struct {
        int horizontal, vertical;
        const char* lines;
    } cases[] = {{0, 0, "0,-22: 0一二三 / 0,-44: 0四五"},
                 {1, 1, "-30,0: 0一二三 / -20,-22: 0四五"},
                 {2, 2, "-60,22: 0一二三 / -40,0: 0四五"}};
    for (const auto& [horizontal, vertical, lines] : cases) {
        text->SetDir(horizontal, vertical);
        EXPECT_EQ(linesOf(*text), lines);
    }
    // A frame behind the line isn't one of its elements.
    text->SetBackFrame(true);
    text->setString("一二三四五");
    text->AddString("<BackColor=#FF0000>");
    EXPECT_EQ(linesOf(*text), "-60,22: 0一二三 / -40,0: 0四五");
    // The second child is the frame behind the line, which linesOf leaves out.
    EXPECT_EQ(text->getChildren()[0]->getChildrenCount(), 2u);
    // The height of a line is now 20 instead of 19, which with the gap of 3 puts the first line at
    // 23.
    text->SetLimitHeight(20);
    text->setString("<BackColor=0>一</n>二");
    EXPECT_EQ(linesOf(*text), "0,23: 0一 / 0,0: 0二");
}

TEST_F(RichTexts, ALookHoldsUntilTheNext) {
    const engine::Color3 white, red{255, 0, 0}, green{0, 255, 0};
    QxRichText* text = create(300);
    // An empty colour changes nothing, and blue is replaced before any letter follows, so it
    // leaves no element. Small hexadecimal digits are read like capitals.
    text->setString("a<WordColour=#FF0000>b<WordColour=><WordColour=#0000FF><WordColour=#00ff00>c");
    EXPECT_EQ(colorsOf(*text), (std::vector{white, red, green}));
    // The green of the last text goes on into this one. None of the four odd sizes is taken, so a
    // and b stay together in one element, and only 40 begins a second.
    text->setString("a<Size=><Size=0><Size=100000><Size=x>b<Size=40>钱");
    EXPECT_EQ(colorsOf(*text), (std::vector{green, green}));
    EXPECT_NEAR(text->getTextDimensionWith("钱").width, 40, 1);
}

TEST_F(RichTexts, ShowThePlayersState) {
    QxRichText* text = create(300);
    text->setString("<HP>");
    // Before there is a player both numbers are 0. The first 0 after the colon is the element's
    // place, here and below.
    EXPECT_EQ(linesOf(*text), "0,0: 00/0");
    RoleManager::getInstance().init(7);
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    player->setAttribute(9, 40);
    // More than 32 bits can hold, so life has to be kept and written in 64.
    player->setAttribute(8, 5000000000);
    player->setAttribute(11, 3);
    player->setAttribute(10, 6);
    text->setString("<HP><MP>");
    EXPECT_EQ(linesOf(*text), "0,0: 040/50000000003/6");
}

TEST_F(RichTexts, ItemsAreKnownAsLongAsTheyAreShown) {
    PackageManager& items = PackageManager::getInstance();
    QxRichText* text = create(150);
    text->setString("<Item=1001|77><Equip=3001|78><Item=1001|77>");
    // Two slots take 128 of the 150, and the third goes to a second line. Slots are placed by a
    // point 36 from their left edge, so the second one is at 64 + 36 = 100.
    ASSERT_EQ(text->getChildrenCount(), 2u);  // a slot is 64 wide
    EXPECT_EQ(text->getChildren()[0]->getChildren()[1]->getPosition(), Vec2(100, 37));
    EXPECT_EQ(text->getChildren()[1]->getChildren()[0]->getPosition(), Vec2(36, 37));
    ASSERT_TRUE(items.getGoodsInfoTemp(77) && items.getGoodsInfoTemp(78));
    EXPECT_EQ(items.getGoodsInfoTemp(78)->m_dwTypeId, 3001u);
    // An item can be looked up by its number only while a text shows it. Replacing the text ends
    // that, and so does removing the widget, which is checked after a frame.
    text->setString("");
    EXPECT_FALSE(items.getGoodsInfoTemp(77) || items.getGoodsInfoTemp(78));
    text->setString("<Item=1001|77>");
    text->removeFromParent();
    stage.frame();
    EXPECT_FALSE(items.getGoodsInfoTemp(77));
}

// What other players write may look like mark-up, and be long.
TEST_F(RichTexts, NothingThatIsWrittenDoesHarm) {
    std::string longText;
    while (longText.size() < 30000) longText += "长长的话";
    std::string manyTags;
    while (manyTags.size() < 10000) manyTags += "<Size=7>a<Image=90,9,9></n><TouchText;Name=b;><Item=><";
    // Long text, endless words and brackets, many small tags, a negative and an overflowing
    // picture size, letters cut in the middle of their bytes, and characters that a font may not
    // have.
    for (const std::string& markup :
         {longText, std::string(10000, 'w'), std::string(10000, '<'), manyTags,
          std::string("<Image=16000100064,-5,99999999999>"), std::string("\xFF\xE4\xB8<(\xE4"),
          std::string("\U0001F9FF\u0378\uE000")}) {
        // In widths of 1, 0 and -5 no letter fits, yet breaking the lines has to come to an end
        // and leave a text with some height.
        for (int width : {300, 1, 0, -5}) {
            QxRichText* text = create(width);
            text->setString(markup);
            stage.frame();
            EXPECT_GT(text->getContentSize().height, 0);
            text->removeFromParent();
        }
    }
    QxRichText* text = create(300);
    text->setString(longText);
    std::string shown;
    for (const auto& line : text->getChildren()) {
        shown += static_cast<QXLabel*>(line->getChildren()[0].get())->getString();
    }
    // Joined line by line, the labels give back the long text, so breaking it neither loses nor
    // doubles a letter.
    EXPECT_EQ(shown, longText);
}

class Links : public RichTexts {
protected:
    // Sets up what links act on: a map, a local player, two script functions and the event that
    // W.other listens to. The functions repeat their arguments, which lets a test see exactly what
    // a link passed on.
    Links() {
        MapManager::getInstance().changeMap(1001);
        RoleManager::getInstance().init(7);
        player = RoleManager::getInstance().getLocalPlayer();
        run("W = {} function W.tap(handle, value) say('tap ' .. handle .. ' ' .. value) end "
            "function W.other(what, id, frame) say(what .. ' ' .. id .. ' ' .. tostring(frame)) end");
        LuaEventManage::getInstance().Register("W", LuaEvent::CHATFRAME_OTHERINFO, "W.other");
        text = create(300);
    }
    // A tap on the text's first letter.
    void tap(const std::string& markup) {
        text->setString(markup);
        // The text begins at (10, 120), so this is 8 pixels right of and above its corner.
        stage.tap(18, 128);
        stage.frame();
    }

    LocalPlayer* player;
    QxRichText* text;
};

TEST_F(Links, DoWhatTheirCodesSay) {
    tap("<TouchText;Name=link;Size=20;LuaEvent=W.tap;LuaValue=a b;>");
    EXPECT_EQ(heard(), "tap 0 a b");
    // Here the link names an event and not a function, and its value is split at the underscore
    // into 12 and 34. A value without one, as in the next tap, calls nothing.
    tap("<TouchText;Name=link;Size=20;LuaEvent=CHATFRAME_OTHERINFO;LuaValue=12_34;>");
    EXPECT_EQ(heard(), "TouchChat 12 34");
    tap("<TouchText;Name=link;Size=20;LuaEvent=CHATFRAME_OTHERINFO;LuaValue=12;>");
    EXPECT_EQ(heard(), "");

    ASSERT_FALSE(player->isAutoRun());
    // The player is on 1001, so a place on 1002 doesn't make him run.
    tap("<TouchText;Name=link;Size=20;Type=1;Pos=1002,5,6;>");  // another map
    EXPECT_FALSE(player->isAutoRun());
    tap("<TouchText;Name=link;Size=20;Type=1;Pos=1001,5,6;>");
    ASSERT_TRUE(player->isAutoRun());
    const auto* map = MapManager::getInstance().GetMapBoxSize(MapManager::getInstance().getMapCopyName(1001));
    ASSERT_TRUE(map);
    // Links count rows from the other end of the map than the player does, so row 6 becomes
    // SceneHeight - 1 - 6.
    EXPECT_EQ(player->getAutoRunPoint(),
              MapManager::getInstance().getMapForTitle({5, map->SceneHeight - 1 - 6}));
    CMapRelation::getHinstance().addMap("town").addNPCNode(2001, {3, 4});
    tap("<TouchText;Type=2;Size=20;TargetID=2001;>");
    EXPECT_EQ(player->getWantedNpc(), 2001);

    ASSERT_TRUE(connect(server));
    // These two numbers go along with the next message as its remark, 5#6. The link's own value
    // npc|talk|1 gives file, function and parameter, with .lua added to the file.
    text->SetNPCTypdeIDAndID(5, 6);
    tap("<TouchText;Name=link;Size=20;NpcTouchLua=npc|talk|1;>");
    const auto message = server.receive(ID_COMMAND_Other_C_LuaMessage);
    EXPECT_EQ(message.str_filename() + " " + message.str_funname() + " " + message.str_parameter() + " " +
                  message.str_remark(),
              "npc.lua talk 1 5#6");

    TeamMgr& team = TeamMgr::getInstance();
    team.Init_Signal();
    SIS_Team_SetInfo info;
    info.set_dw_teamid(3);
    server.send(ID_COMMAND_Team_SetInfo, info);
    // The team's number comes over the connection, so frames have to pass before the link can find
    // the player in a team.
    ASSERT_TRUE(until([&] { return team.getTeamId() != 0; }));
    tap("<TouchText;Name=link;Size=20;Type=7;LeaderID=9;>");
    // Inside a team a link of type 7 only reports that; the empty second argument leaves two
    // blanks. Once the team is cleared the same link says nothing.
    EXPECT_EQ(heard(), "YouHadTeam  0");
    team.initialTeamInfo();
    tap("<TouchText;Name=link;Size=20;Type=7;LeaderID=9;>");
    EXPECT_EQ(heard(), "");
}

TEST_F(Links, AreOfferedATapOneAfterTheOther) {
    text->setString("<TouchText;Name=aaaa;Size=20;><TouchText;Name=b;Size=20;LuaEvent=W.tap;LuaValue=b;>");
    // The second link begins at gap. The point 4 pixels before it is near both links, and since
    // the first has nothing to do, the tap is offered to the second, which takes it. Near the
    // first link alone, or 60 above the text, nobody takes it.
    const float gap = text->getChildren()[0]->getChildren()[1]->getPositionX();
    EXPECT_TRUE(text->onClicked2({10 + gap - 4, 130}));  // close enough to both; the first one does nothing
    EXPECT_EQ(heard(), "tap 0 b");
    EXPECT_FALSE(text->onClicked2({14, 130}));
    EXPECT_FALSE(text->onClicked2({14, 180}));

    CMapRelation::getHinstance().addMap("town").addNPCNode(2001, {3, 4});
    // With a task number set the tap still counts as taken, but the player isn't sent to the NPC.
    text->setTaskID(5);
    text->setString("<TouchText;Name=aaaa;Size=20;Type=2;TargetID=2001;>");
    EXPECT_TRUE(text->onClicked2({14, 130}));
    EXPECT_EQ(player->getWantedNpc(), 0);
}

TEST_F(Links, FlashAndTakeTheColourOfThePointer) {
    text->setString("<TouchText;Name=link;Size=20;Color=255,0,0;FCR=0,0,255;>");
    // A link is a node of its own on the line, and its label lies one level deeper.
    engine::Node* label = text->getChildren()[0]->getChildren()[0]->getChildren()[0];
    text->onMouseFloat({14, 130});
    EXPECT_EQ(label->getColor(), engine::Color3(0, 0, 255));
    // Far below the text the pointer has left the link, and its own red returns.
    text->onMouseFloat({14, 10});
    EXPECT_EQ(label->getColor(), engine::Color3(255, 0, 0));
    stage.tap(18, 128);
    stage.frame(0.1f);
    // For a moment after the tap the label shows the opposite of its red, each channel taken from
    // 255, and a tenth of a second later it is red again.
    EXPECT_EQ(label->getColor(), engine::Color3(0, 255, 255));
    stage.frame(0.1f);
    EXPECT_EQ(label->getColor(), engine::Color3(255, 0, 0));
}

// A player could write a link that ends the game of whoever taps it.
TEST_F(Links, CallNothingButScriptsOwnFunctions) {
    // A function of Lua's library, one of the QX_UI table, the test's own say, a name without a
    // value and a table. Had say been called it would have been heard, and os.exit would have
    // ended the whole run. Compare W.tap above, which is written in a script and is called.
    for (const char* function : {"os.exit", "QX_UI.WndClose", "say", "nothing", "W", ""}) {
        tap(std::string("<TouchText;Name=link;Size=20;LuaEvent=") + function + ";LuaValue=1;>");
        EXPECT_EQ(heard(), "") << function;
    }
}
