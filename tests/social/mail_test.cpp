// Mail, the server's broadcasts, rankings and titles, as the scripts meet them.
#include <gmock/gmock.h>

#include "base/clock.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Email.pb.h"
#include "social/chat_mgr.h"
#include "social/email_mgr.h"
#include "social/notice.h"
#include "support/exchanges.h"
#include "widgets/boards.h"
#include "widgets/notices/qx_hori_flash_msg_board_ui.h"
#include "widgets/notices/qx_horizontal_msg_board_ui.h"
#include "world/world.h"

namespace {

// Drives the program's mail, broadcasts, rankings and titles through the door the scripts use and
// checks what comes back. Steps are pairs handed to expect(): an action, which may be a script
// expression, one or more server messages in text form or a callable that changes the world, then
// the returned values, events, tips and requests it must cause. An empty second half means that
// nothing visible may happen. Steps of one list share state, so a later step relies on the earlier
// ones and cannot be moved freely. This fixture adds builders for mail messages; the other suites
// use Exchanges as it is.
class Mail : public Exchanges {
protected:
    // Hides the inherited start() and subscribes to two script events, which then appear in the
    // expected texts under the short names "mail" and "dot". An event left out here would not have
    // a name to be expected by.
    void start() {
        Exchanges::start(
            {{LuaEvent::UPDATE_EmailUI_updateUI, "mail"}, {LuaEvent::UPDATE_RED_POINT_TIP, "dot"}});
    }
    // Details land inside s_mailinfo and fields beside it, so a value put in the wrong argument
    // ends up at the wrong level of the message. The leading space lets results be joined with +
    // and appended straight to a command name.
    static std::string mail(int id, const std::string& details = "", const std::string& fields = "") {
        return " s_mail {s_mailinfo {dw_id: " + std::to_string(id) + " " + details + "} " + fields + "}";
    }
    // Adds no separator of its own and relies on the space with which mail() begins.
    static std::string list(const std::string& mails) { return "ID_COMMAND_Email_GetMailList" + mails; }
    const std::string listed = "mail(NewEmailList,0,0)";
};

// Gives one mail a distinct value in nearly every field, so that two swapped fields cannot cancel
// out. HadTip shows the sum: 10+20+30+40+50+60 plus dw_type 1 makes 211, and accepting the mail
// brings it to 0 along with the amounts and items. A refused acceptance leaves item 31 in place.
TEST_F(Mail, ScriptsReadEveryField) {
    start();
    // The list message carries only the sender's id 77, so the name the scripts read has to come
    // from the chat's table. Renaming the role later changes the name on the mail already
    // received.
    ChatMgr::getInstance().AddPlayerNameAndID(77, "白露");
    tagDWORDTime sent;
    // Single digits for the hour, minute and second show the padding: the script reads '24-3-5  9:
    // 7: 2', with blanks and not zeros.
    sent.year = 24, sent.month = 3, sent.day = 5, sent.hour = 9, sent.minute = 7, sent.second = 2;
    // Mail 0 is dropped from the list, and goods for the unlisted mail 99 are not kept, so item 33
    // counts 0. Mail 8 holds 2^53 + 2^32 money, whose low 32 bits are all zero: narrowing it would
    // make HadTip 0 and the mail look empty. Ids come back as 9, 8, 7, whereas
    // DT_GetEmailInfo()[3] is mail 9.
    expect({
        {"DT_GetEmailInfo()", ""},
        {"Email_GetAllID(), Email_GetNumber()", "{} 0"},
        {list(mail(7,
                   "dw_sendroleid: 77 b_read: true by_type: 2 dw_givemoney: 10 by_yuanbaotype: 3 "
                   "dw_giveyuanbao: 20 "
                   "n_newversion: 4 dw_givebindmoney: 30 dw_givebindyuanbao: 40 dw_givediamond: 50 "
                   "dw_givelongjiebi: 60",
                   "w_name: 'for you' dw_type: 1 dw_freetime: 600 send_time: " +
                       std::to_string(uint32_t(sent))) +
              mail(0) + mail(8, "dw_givemoney: 9007203549708288") + mail(9)),
         listed},
        {"ID_COMMAND_Email_GetMailContent dw_mailid: 7 w_content: 'hello'\n"
         "ID_COMMAND_Email_GetMailItem dw_mailid: 7 s_itemdata {n64_serial: 31 dw_data_id: 1001 dw_num: 5} "
         "s_equipdata {item_info {n64_serial: 30 dw_data_id: 3001}}\n"
         "ID_COMMAND_Email_GetMailItem dw_mailid: 9 s_itemdata {n64_serial: 32 dw_data_id: 1002}\n"
         "ID_COMMAND_Email_GetMailItem dw_mailid: 99 s_itemdata {n64_serial: 33 dw_data_id: 1002}",
         ""},
        {"Email_GetOneInfo(7)",
         "{HadGetInfo=2 HadTip=211 ItemCount=2 ItemID={'30' '31'} SendTime='24-3-5  9: 7: 2' YuanBao='20' "
         "dwBindMoney='30' dwBindYuanBao='40' dwChengYuCoin='60' dwDiamonds='50' iNewVersion=4 id=7 "
         "info='hello' "
         "leftTime=600 money='10' name='白露' read=1 sendId='77' title='for you' type=1 typeMoney=2 "
         "typeYuanBao=3}"},
        {"Email_GetOneInfo(8).money, Email_GetOneInfo(8).HadTip > 0", "'9007203549708288' true"},
        {"Email_GetOneInfo(99)", ""},
        {"Email_GetAllID(), Email_GetHadReadNumber()", "{{EmailID=9} {EmailID=8} {EmailID=7}} 1"},
        {"DT_GetEmailInfo()[3].ItemID", "{'32'}"},
        {"Item_GetNum('31'), Item_GetNum('33')", "5 0"},
        {"ID_COMMAND_MODIFY_ROLE_NAME role_id: 77 new_name: '<霜降>'", ""},
        {"Email_GetOneInfo(7).name", "'‹霜降›'"},
        {"Email_ReceiveItem(99)", ""},
        {"Email_ReceiveItem(7)", "2908(dw_mailid: 7 dw_safe: 0)"},
        {"ID_COMMAND_Email_Accept dw_mailid: 7 dw_error: 14", "tip(#13138)"},
        {"Item_GetNum('31')", "5"},
        {"ID_COMMAND_Email_Accept dw_mailid: 7", "mail(UpdateOneEmail,7,0)"},
        {"Email_GetOneInfo(7)",
         "{HadGetInfo=2 HadTip=0 ItemCount=0 ItemID={} SendTime='24-3-5  9: 7: 2' YuanBao='0' "
         "dwBindMoney='0' dwBindYuanBao='0' dwChengYuCoin='0' dwDiamonds='0' iNewVersion=4 id=7 info='hello' "
         "leftTime=600 money='0' name='‹霜降›' read=1 sendId='77' title='for you' type=0 typeMoney=2 "
         "typeYuanBao=3}"},
        {[] { World::getInstance().InitData(); }, ""},
        {"Email_GetNumber()", "0"},
    });
}

// Numbers in angle brackets turn into item names whoever the sender is, but other markup survives
// only for senders -1 and 0. For player 77 the brackets become full-width characters that no
// longer form a tag.
TEST_F(Mail, TokensBecomeItemNamesAndOnlyTheGameMayUseMarkUp) {
    start();
    // The number 4294968297 is 2^32 + 1001, so reading it into 32 bits would wrongly name item
    // 1001; it must give empty brackets, as must a number too long for 64 bits. Tokens that are
    // empty, not purely digits or left unclosed stay as they were sent.
    const struct {
        int64_t sender;
        // The title defaults to the shown body, so only the last case spells it out. There the
        // title also widens the semicolon and shows a replacement character for each of the two
        // bad bytes, while the body shows neither byte.
        std::string sent, shown, title = shown;
    } cases[] = {
        {-1, "<1001> and <2003>, <1001>", "[小瓶红药水] and [红宝石], [小瓶红药水]"},
        {0, "<> <10x1> <WordColour=#FF0000>red <1001", "<> <10x1> <WordColour=#FF0000>red <1001"},
        {-1, "<4294968297><99999999999999999999999>", "[][]"},
        {77, "<1001><Link=Bad;x>\\001\\346", "[小瓶红药水]＜Link=Bad;x＞",
         "[小瓶红药水]＜Link=Bad；x＞\uFFFD\uFFFD"},
    };
    for (const auto& [sender, sent, shown, title] : cases) {
        // The list goes first because content for an unknown mail is ignored. Every round sends
        // mail 1 again, which replaces the one before. The doubled backslashes in the table reach
        // the message text as octal escapes and become raw bytes when it is parsed.
        hear(list(mail(1, "dw_sendroleid: " + std::to_string(sender), "w_name: '" + sent + "'")) +
             "\nID_COMMAND_Email_GetMailContent dw_mailid: 1 w_content: '" + sent + "'");
        EXPECT_EQ(EmailMgr::getInstance().getOneEmailData(1)->title, title);
        EXPECT_EQ(EmailMgr::getInstance().getOneEmailData(1)->content, shown);
    }
    // Mail 2 is only announced here, so its details have not arrived. Such a mail reports sender
    // -1, the same id whose markup is kept above, so the id alone must not decide how the body is
    // treated.
    hear(
        "ID_COMMAND_Email_InformNewMail dw_mailid: 2\nID_COMMAND_Email_GetMailContent dw_mailid: 2 "
        "w_content: '<b>'");
    EXPECT_EQ(EmailMgr::getInstance().getOneEmailData(2)->content, "＜b＞")
        << "nobody knows yet who wrote it";
}

// The dot goes on with an announcement and off when the last unread mail is read. Reading mail 2
// leaves mail 1 unread, so the dot stays; reading mail 1 sends dot(9,0), and reading it again does
// not repeat that. A failed read counts for nothing.
TEST_F(Mail, NewMailShowsARedDotUntilAllIsRead) {
    start();
    // Expected after both announcements of mail 2: the second asks again for details and content
    // but adds no second mail, and the first flag, 3, remains as HadTip.
    const std::string asked = "dot(9,1) 2903(dw_mailid: 2) 2905(dw_mailid: 2)";
    expect({
        {list(mail(1)), listed},
        {"ID_COMMAND_Email_InformNewMail dw_mailid: 2 dw_flag: 3", asked},
        {"ID_COMMAND_Email_InformNewMail dw_mailid: 2 dw_flag: 4", asked},
        {"Email_GetNumber(), Email_GetOneInfo(2).sendId", "2 '-1'"},
        {"ID_COMMAND_Email_GetOneMailSimpleInfo stMailInfo {s_mailinfo {dw_id: 3}}", ""},
        {"ID_COMMAND_Email_GetOneMailSimpleInfo stMailInfo {s_mailinfo {dw_id: 2 dw_givemoney: 50}}",
         "mail(AddNewEmail,2,0)"},
        {"Email_GetOneInfo(2).HadTip, Email_GetOneInfo(2).money", "3 '50'"},
        {"Email_Open(-1)", ""},
        {"Email_Open(2)", "2905(dw_mailid: 2) 2907(dw_mailid: 2)"},
        {"ID_COMMAND_Email_ReadMail dw_mailid: 2", "mail(UpdateOneEmail,2,0)"},
        {"ID_COMMAND_Email_ReadMail dw_mailid: 1 dw_error: 15", "tip(UnkownError_Email_ID:15)"},
        {"ID_COMMAND_Email_ReadMail dw_mailid: 1", "mail(UpdateOneEmail,1,0) dot(9,0)"},
        {"ID_COMMAND_Email_ReadMail dw_mailid: 1", "mail(UpdateOneEmail,1,0)"},
        {"ID_COMMAND_Email_InformDeleteMail dw_mailid: 1", "mail(DeleteEmail,1,0)"},
        {"ID_COMMAND_Email_InformDeleteMail dw_mailid: 1\nID_COMMAND_Email_ReadMail dw_mailid: 1\n"
         "ID_COMMAND_Email_GetMailContent dw_mailid: 1 w_content: 'late'",
         ""},
    });
}

// The server's answer to a deletion carries an error code but no mail id, so answers are matched
// to requests in the order sent. With 1, 2 and 5 asked for, the answers 0, 1, 0 delete 1, keep 2
// and delete 5; a fourth answer finds nothing waiting. Mails 2, 3 and 4 remain. Refused deletions
// send no request and must not take a place in that order.
TEST_F(Mail, EachAnswerToADeletionBelongsToItsMail) {
    start();
    expect({
        {list(mail(1) + mail(2) + mail(3, "dw_giveyuanbao: 1") + mail(4) + mail(5)), listed},
        {"ID_COMMAND_Email_GetMailItem dw_mailid: 4 s_itemdata {n64_serial: 31 dw_data_id: 1001}", ""},
        {"Email_Delete(3)", "mail(HadMoney,0,0)"},
        {"Email_Delete(4)", "mail(HadItem,0,0)"},
        {"Email_Delete(-1)", ""},
        {"Email_Delete(1)", "2902(dw_mailid: 1)"},
    });
    constexpr int64_t longestSilence = 15'000;  // of a line on which the answers still come
    // Makes the request for mail 1 exactly this old before the next two are sent. If it were
    // forgotten by now, the first answer would be credited to mail 2.
    base::setGameTime(base::gameTime() + longestSilence);
    expect({
        {"Email_Delete(2)", "2902(dw_mailid: 2)"},
        {"Email_Delete(5)", "2902(dw_mailid: 5)"},
        {"ID_COMMAND_Email_DeleteMail dw_error: 0", "mail(DeleteEmail,1,0)"},
        {"ID_COMMAND_Email_DeleteMail dw_error: 1", "tip(#13125)"},
        {"ID_COMMAND_Email_DeleteMail dw_error: 0", "mail(DeleteEmail,5,0)"},
        {"ID_COMMAND_Email_DeleteMail dw_error: 0", ""},
        {"Email_GetNumber(), Item_GetTypeID('31')", "3 1001"},
    });
}

// One kind of goods at a time is enough to block deletion, and accepting the mail lifts the block.
TEST_F(Mail, IsDeletedOnlyWhenItsGoodsAreTaken) {
    start();
    // A non-zero dw_type alone counts as holding items, even on a read mail for which no item data
    // has come.
    std::vector<std::pair<std::string, std::string>> cases = {
        {mail(1, "b_read: true", "dw_type: 1"), "HadItem"}};
    // The names complete the message's field names, as "dw_give" + "money". An amount of 1 is the
    // smallest that must still block.
    for (const std::string amount : {"money", "yuanbao", "bindmoney", "bindyuanbao", "diamond", "longjiebi"})
        cases.emplace_back(mail(1, "dw_give" + amount + ": 1"), "HadMoney");
    // The fresh list replaces the emptied mail of the round before, so the cases do not affect one
    // another.
    for (const auto& [full, refusal] : cases) {
        SCOPED_TRACE(full);
        expect({
            {list(full), listed},
            {"Email_Delete(1)", "mail(" + refusal + ",0,0)"},
            {"ID_COMMAND_Email_Accept dw_mailid: 1", "mail(UpdateOneEmail,1,0)"},
            {"Email_Delete(1)", "2902(dw_mailid: 1)"},
        });
    }
}

// The list that follows a request to take everything tells how it went, by comparing the mails
// holding goods before and after: 1 if there are as many as before, 2 if fewer but some remain, 0
// if none do. It is reported once, so the next plain list carries no result, and it is reported
// even if no result message came first.
TEST_F(Mail, AllAreEmptiedAndDeletedAtOnce) {
    start();
    // The first mail holds goods by its type alone, the second by 2^32 bound money, which would be
    // zero if cut to 32 bits. Both must block deleting all (1002) and allow taking all.
    const std::string two = list(mail(1, "", "dw_type: 2") + mail(2, "dw_givebindmoney: 4294967296"));
    expect({
        {"Email_GetAll()", "mail(GetAllEmailItemError,1001,0)"},
        {"Email_DelAll()", "mail(DelAllEmailItemError,1001,0)"},
        {two, listed},
        {"Email_DelAll()", "mail(DelAllEmailItemError,1002,0)"},
        {"Email_GetAll()", "2911()"},
        {"ID_COMMAND_Email_GetAllResult dw_error: 9", "mail(GetAllEmailItemError,9,0) 2904()"},
        {two, "mail(GetAllEmailResult,1,0) " + listed},
        {two, listed},
        {"Email_GetAll()", "2911()"},
        {"ID_COMMAND_Email_GetAllResult dw_error: 0", "2904()"},
        {list(mail(1) + mail(2, "dw_givebindmoney: 4294967296")), "mail(GetAllEmailResult,2,0) " + listed},
        {"Email_GetAll()", "2911()"},
        {list(mail(1, "b_read: true", "dw_type: 2")), "mail(GetAllEmailResult,1,0) " + listed},
        {"Email_GetAll()", "2911()"},
        {list(mail(1, "b_read: true") + mail(2, "b_read: true")), "mail(GetAllEmailResult,0,0) " + listed},
        {"Email_GetAll()", "mail(GetAllEmailItemError,1002,0)"},
        {"Email_DelAll()", "2913()"},
        {"ID_COMMAND_Email_DelAllResult dw_error: 0", "mail(DelAllEmailItemError,0,0) 2904()"},
    });
}

TEST_F(Mail, IsWritten) {
    start();
    // A name of blanks is refused with a tip, id -1 without one, and neither sends a request.
    expect({{"Email_Send('5', '', '  ', 'text', 0, 0, '0')", "false tip(名字不能为空)"},
            {"Email_Send('-1', '', 'name', 'text', 0, 0, '0')", "false"},
            {"ID_COMMAND_Email_SendMail dw_error: 2", "tip(#13126)"}});
    // The amount exceeds 32 bits and the item serial is the largest unsigned 64-bit value, passed
    // as text because a script number held as a double could not keep it exactly. The name loses
    // its outer blanks but keeps the inner one.
    EXPECT_EQ(
        evaluate("Email_Send('77', 'unused', ' Bai Lu ', 'text', 2, 5000000000, '18446744073709551615')"),
        "true");
    SIC_Email_C_SendMail request = server.receive(ID_COMMAND_Email_C_SendMail);
    // The clock may move on between sending and checking, so the time is only compared within a
    // margin.
    EXPECT_LE(CalcTimeDiff(GetCurrentDWORDTime(), std::stoul(request.s_mail().dw_sendtime())), 30u);
    EXPECT_EQ(request.s_mail().dw_recvtime(), request.s_mail().dw_sendtime());
    // The two times differ on every run and are removed so that the rest can be compared as one
    // exact text.
    request.mutable_s_mail()->clear_dw_sendtime();
    request.mutable_s_mail()->clear_dw_recvtime();
    // The printed form contains only fields that are set, so the zeros and false values here also
    // check that those fields are filled in explicitly.
    EXPECT_EQ(request.ShortDebugString(),
              R"(dw_npcid: 0 w_Name: "Bai Lu" w_content: "text" dw_recvcrcid: 0 s_mail { dw_id: 0 )"
              "dw_sendroleid: 500001 dw_recvroleid: 77 b_atonce: true b_send: true b_read: false "
              "b_withdrawal: false "
              "dw_solve: 0 by_type: 2 dw_givemoney: 5000000000 n_yuanbaotype: 0 "
              "n64_itemserial { value: 18446744073709551615 } } dw_safe: 0");
    // A negative amount must go out as 0; converted directly to unsigned it would become an
    // enormous sum.
    evaluate("Email_Send('77', '', 'name', '', 0, -5, '0')");
    EXPECT_EQ(server.receive(ID_COMMAND_Email_C_SendMail).s_mail().dw_givemoney(), 0u);

    // A name with a control character is displayed with a replacement character in its place. The
    // script can only hand back the displayed form, while the request has to carry the real name.
    ChatMgr::getInstance().AddPlayerNameAndID(8, "name\x01");
    // The first pair is a name with nothing to translate, which must pass unchanged.
    for (const auto& [shown, name] : {std::pair("name", "name"), {"name\uFFFD", "name\x01"}}) {
        evaluate("Email_Send('0', '', '" + std::string(shown) + "', '', 0, 0, '0')");
        EXPECT_EQ(server.receive(ID_COMMAND_Email_C_SendMail).w_name(), name);
    }
}

using Broadcasts = Exchanges;

// Each kind of deed picks a template by its own rule. Kind 4 adds 3022 to its parameter, so 3
// gives 3025 and 12 gives 3034, while 2 and 13 are outside the range and stay silent. Kind 16
// names the template itself, and says nothing if there is none. Several kinds also stay silent for
// role 0.
TEST_F(Broadcasts, DeedsBecomeLinesOfTheChat) {
    std::string templates = "<root>";
    // Every template starts with its own id, so a tip reveals which one was chosen. The stars are
    // the places to be filled in; kind 16 shows them untouched.
    for (int id = 2000; id < 3050; ++id)
        templates += engine::format(R"(<content ID="%d" Msg="%d**:***"/>)", id, id);
    program.write("upd/xml/Msg.xml", templates + "</root>");
    program.write("upd/xml/PackageData.xml", R"(<root><content TypeId="1300024" Name="rose"/></root>)");
    start({});
    // The string is the same for all deeds, so it appears only for a kind that uses it, with its
    // brackets replaced. The role is 64 bits wide here because one case passes 4294967295.
    auto deed = [](int kind, int64_t first, int second = 0, int64_t role = 7) {
        return "ID_COMMAND_WORD_HearSayChannel str_buffer: '<guild>' s_data {dw_roleid: " +
               std::to_string(role) + " e_type: " + std::to_string(kind) +
               " dw_param0: " + std::to_string(first) + " dw_param1: " + std::to_string(second) + "}";
    };
    expect({
        {deed(4, 3), "tip(3025:)"},
        {deed(4, 12), "tip(3034:)"},
        {deed(4, 2) + "\n" + deed(4, 13) + "\n" + deed(4, 3, 0, 0), ""},
        {deed(17, 1001, 1), "tip(2103:青石镇)"},
        {deed(10, 1001, 0) + "\n" + deed(10, 4242, 1) + "\n" + deed(10, 1001, 1, 0), ""},
        {deed(25, 1300024), "tip(3035:rose)"},
        {deed(25, 1500142), "tip(3024:)"},
        {deed(25, 1300022) + "\n" + deed(25, 1500143) + "\n" + deed(25, 1500142, 0, 0), ""},
        {deed(0, 1300024, 1), "tip(3004:rose)"},
        {deed(23, 3001, 15), "tip(3007:青铜剑)"},
        {deed(11, 1), "tip(2003:‹guild›)"},
        {deed(16, 2500), "tip(2500**:***)"},
        {deed(21, 5), "tip(3013:)"},
        {deed(19, 1300024), "tip(3001:rose)"},
        {deed(20, 2), "tip(2100:)"},
        {deed(5, 3001, 6, 4294967295) + "\n" + deed(16, 1) + "\n" + deed(24, 3) + "\n" + deed(26, 3), ""},
        {"ID_COMMAND_WORD_ShutDownTime n_time: 0", ""},
        {"ID_COMMAND_WORD_ShutDownTime n_time: 60", "tip(#2030)"},
    });
}

// Only what follows the last "||" is a tail: it is cut from the text and its tags set the place,
// speed and queue. Without that separator, tags are plain text.
TEST_F(Broadcasts, ANoticesTailChoosesItsBoard) {
    // An empty or unclosed tag leaves the default, so "<PS=><PT=2><PL=0" keeps speed 1 and queue
    // 2. In "<PS=4<PL=1>" the number ends at the next bracket, giving speed 4 and queue 1.
    const struct {
        std::string sent, text;
        int queue;
        float speed;
        bool flashes;
    } cases[] = {
        {"plain<PT=1>", "plain<PT=1>", 2, 1, false},
        {"a||<PT=1><PS=5.5><PL=0>", "a", 0, 5.5, true},
        {"a||<PT=1>b||<PS=3>", "a||<PT=1>b", 2, 3, false},
        {"a||<PS=><PT=2><PL=0", "a", 2, 1, false},
        {"a||<PS=4<PL=1>", "a", 1, 4, false},
    };
    for (const auto& [sent, text, queue, speed, flashes] : cases) {
        // Queue 2 and speed 1 are the defaults that the tail may override.
        Notice notice{sent, 2, 1};
        // readTail() rewrites the notice as well as naming its place, so it has to run before the
        // fields are compared.
        EXPECT_EQ(notice.readTail() == NoticePlace::flashingBoard, flashes) << sent;
        // The speeds used are exact in binary, so comparing floats for equality holds here.
        EXPECT_EQ(std::tie(notice.text, notice.queue, notice.speed), std::tie(text, queue, speed));
    }

    start({});
    auto* flashing = QXHoriFlashMsgBoardUI::create("");
    World::getInstance().getScene()->addChild(flashing);
    // The board has to be bound before the messages arrive, since they reach it through Boards.
    widgets::Boards::getInstance().BindHoriFlashZoetrope(flashing);
    // A notice without a tail belongs to the other board and must not wake this one.
    hear("ID_COMMAND_WORD_PaomadengString w_msg: 'scrolls'");
    EXPECT_FALSE(flashing->isVisible());
    hear("ID_COMMAND_WORD_PaomadengString w_msg: 'flashes||<PT=1>'");
    EXPECT_TRUE(program.isShown("flashes"));
}

using Standing = Exchanges;

// A reply replaces the whole ranking of its type and leaves other types alone: once the shorter
// list arrives, the player moves from place 2 to 1 and the former leader can no longer be looked
// up. Places count from 1, and 0 means not ranked. Role id 9007199254740993 is 2^53 + 1, the first
// integer a double cannot hold, which is why ids travel as strings.
TEST_F(Standing, RankingsAreKeptByType) {
    start({{LuaEvent::UPDATE_RANK_EVENT, "rank"}});
    expect({
        {[] { player().setLevel(1); }, ""},
        {"Rank_GetMinLevel(), Rank_AskRankData(1)", "2 tip(等级不足2级)"},
        {[] { player().setLevel(2); }, ""},
        {"Rank_AskRankData(1)", "5211(type_: 1)"},
        {"Rank_GetMyPos(1), Rank_GetRankIDWithType(1)", "0"},
        {"ID_COMMAND_ROLE_LEVEL_RANK type_: 1 list_ {role_id: 9007199254740993 role_name: '<a>' role_level: "
         "50 "
         "role_class: 2 role_sex: 1 guild_name: 'g'} list_ {role_id: 500001}",
         "rank(MsgOver,1,0)"},
        {"ID_COMMAND_ROLE_LEVEL_RANK type_: 2", "rank(MsgOver,2,0)"},
        {"Rank_GetRankIDWithType(1), Rank_GetRankIDWithType(2), Rank_GetMyPos(1), Rank_GetMyPos(2)",
         "{{RoleID='9007199254740993'} {RoleID='500001'}} {} 2 0"},
        {"Rank_GetRankRoleData(1, '9007199254740993')",
         "{GuildName='g' RoleClass=2 RoleID='9007199254740993' RoleLevel=50 RoleName='‹a›' RoleSex=1}"},
        {"ID_COMMAND_ROLE_LEVEL_RANK type_: 1 list_ {role_id: 500001}", "rank(MsgOver,1,0)"},
        {"Rank_GetMyPos(1), Rank_GetRankRoleData(1, '9007199254740993')", "1"},
    });
}

TEST_F(Standing, ScriptsWorkTitlesHorsesAndFashion) {
    // The buffer id that, once on the player, makes switching fashion fail.
    constexpr int disguise = 3;
    // Title 1 is listed only once it is owned, title 2 already before because of ListShowType.
    // Type 1 marks a horse, which the title call does not return, and the horse call returns no
    // titles. Attributes 33 and 34 are the two ends of one range and merge into a single '1 - 2'.
    program.write("upd/xml/TitleData.xml", R"(<root>
        <content id="1" Type="0" KeyName="k" TitleName="n" TitleType="t" ListEnable="on" ListUnable="off"
                 InAnimation="in" OutAnimation="a" OutAnimationHead="b" OutAnimationFemale="c"
                 OutAnimationHeadFemale="d" TitleInfo="i" Attr="33:1:1|34:1:2"/>
        <content id="2" Type="0" ListShowType="1"/>
        <content id="3" Type="1" KeyName="k" TitleName="horse" TitleInfo="i" Attr="8:1:20"/></root>)");
    start({});
    // Riding needs a horse in the right container: serial 41 is listed, while 42, of the same type
    // but elsewhere, is not. The same call then sends 1048 to mount or 1049 to dismount, depending
    // on the riding attribute. A fashion request carries both settings, even when only one was
    // changed.
    expect({
        {"Title_GetAllTitleID()", "{{TitleID=2}}"},
        {"Title_GetTitleInfoWithID(1)",
         "{ActionPic='in' AttriCount=1 AttriData={{AttriName='物攻' AttriType=33 AttriValue='1 - 2' "
         "iShowType=1 "
         "iValueMax=2 iValueMin=1}} EquipUp=0 Had=0 ID=1 KeyName='k' LeftItme=0 ListEnablePic='on' "
         "ListUnablePic='off' Name='n' OutAnimationFemale='c' OutAnimationHead='b' "
         "OutAnimationHeadFemale='d' "
         "OutAnimationPic='a' Show=1 TitleType='t' stDesc='i'}"},
        {"Title_GetHorseInfoWithID(3)",
         "{ActionPic='' AttriCount=1 AttriData={{AttriName='最大生命' AttriValue='20'}} EquipUp=1 Had=1 ID=3 "
         "KeyName='k' ListEnablePic='' ListUnablePic='' Name='horse' stDesc='i'}"},
        {"Title_GetTitleInfoWithID(3)", ""},
        {"Title_GetHorseInfoWithID(1)", ""},
        {"ID_COMMAND_Title_GetNewTitles dw_roleid: 500001 dw_titleid: 1", ""},
        {"Title_GetAllTitleID(), Title_SendSetTitle(1)",
         "{{TitleID=1} {TitleID=2}} 2011(dw_roleid: 500001 dw_titleid: 1 n_index: 0)"},
        {"Title_SendBuyTitle(2)", "2014(dw_titleid: 2)"},

        {"Title_OnRideHorce()", ""},
        {"Title_GetAllHorseID()", ""},
        {"ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 5 "
         "s_equipdata {item_info {econtype: 14 n16index: 1 n64_serial: 41 dw_data_id: 3009}} "
         "s_equipdata {item_info {econtype: 5 n16index: 13 n64_serial: 42 dw_data_id: 3009}}",
         ""},
        {"Title_GetAllHorseID(), Title_OnRideHorce()", "{{HorseID='41' TypeID=3009}} 1048()"},
        {"Title_SendEquipHorce('41', 1)", "2643(n64_itemid: 41)"},
        {"Title_SendEquipHorce('42', 2)", "2644(n64_itemid: 42)"},
        {[] { player().setAttribute(Attribute::riding, 1); }, ""},
        {"Title_OnRideHorce()", "1049()"},

        {"Equip_SetShowFashionClothes(2)", ""},
        {"Equip_SetShowFashionWeapon(1)", "2416(n_fashion: 0 n_weapon: 1)"},
        {"Equip_SetShowFashionWeaponAndClothes(0, 2)", "2416(n_fashion: 2 n_weapon: 0)"},
        {[] { player().setFashionWeapon(1); }, ""},
        {"Equip_IsShowFashionWeapon(), Equip_IsShowFashionClothes()", "1 0"},
        {[] { player().addBufferId(disguise); }, ""},
        {"Equip_SetShowFashionWeaponAndClothes(0, 1)", ""},
    });
    // The refusal appears in a message box, which expect() does not report, so the empty last step
    // alone could not tell it from a call that did nothing.
    EXPECT_TRUE(program.isShown("XJ_MESSAGEBOX") && program.isShown("变身中不能进行切换"));
}

}  // namespace
