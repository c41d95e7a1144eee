// What servers see and send: the bytes of the messages that the game can't start without, and payloads that
// are incomplete, damaged or written by someone else.
#include <google/protobuf/descriptor.h>

#include <set>

#include "proto/Game_Person.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/commands.h"
#include "proto/db_message_defind.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "proto/public_message_defind.pb.h"
#include "proto/world_message_defind.pb.h"

using testing::ElementsAre;

namespace {

// Takes ints so that bytes above 0x7F can be written without casts; each one is narrowed to char
// as the string is built.
std::string bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

// The parser's verdict is dropped. After a failure the message still holds the fields read before
// it, which UseWhatArrived relies on.
template <class Message>
Message read(const std::string& payload) {
    Message message;
    message.ParsePartialFromString(payload);
    return message;
}

TEST(Messages, EveryEnvelopeHasTheSameBytes) {
    // Field 1 is the id as a varint, 0xAB 0x08 = 43 + 8 * 128 = 1067. Field 2 is the length, and
    // field 3 the text behind its own length of 2.
    const std::string heartbeat = bytes({0x08, 0xAB, 0x08, 0x10, 2, 0x1A, 2, 'h', 'i'});
    const auto written = [](auto envelope) {
        envelope.set_id(ID_COMMAND_WORD_CS_heartbeat);
        envelope.set_len(2);
        envelope.set_info("hi");
        return envelope.SerializePartialAsString();
    };
    EXPECT_EQ(written(Person::BaseMsg()), heartbeat);
    EXPECT_EQ(written(game::BaseMsg()), heartbeat);
    EXPECT_EQ(written(login::BaseMsg()), heartbeat);
}

TEST(Messages, LogInWithTheBytesThatServersExpect) {
    login::C2L_BeginLogin login;
    login.set_str_username("u");
    login.set_dw_checktype(1);
    login.set_dw_versionid(2);
    // All 32 bits set take five bytes, FF FF FF FF 0F. A signed 32-bit field would widen the value
    // and take ten.
    login.set_dw_worldnamecrc(0xFFFFFFFF);
    login.set_str_psword("p");
    login.set_str_guid("g");
    login.set_str_uuid("i");
    EXPECT_EQ(login.SerializePartialAsString(),
              bytes({0x0A, 1,   'u',  0x10, 1,   0x18, 2, 0x20, 0xFF, 0xFF, 0xFF,
                     0xFF, 0xF, 0x2A, 1,    'p', 0x32, 1, 'g',  0x3A, 1,    'i'}));

    login::SIC_SelectRole role;
    // Needs more than 32 bits. Its groups of seven bits, lowest first, are 0, 100, 23, 80 and 18.
    role.set_dw_selectroleid(5'000'000'000);
    role.set_dw_map_id(300);
    EXPECT_EQ(role.SerializePartialAsString(), bytes({0x08, 0x80, 0xE4, 0x97, 0xD0, 0x12, 0x10, 0xAC, 2}));

    game::C2M_login_mapserver map;  // what isn't filled stays out
    map.set_account_id(7);
    // As a plain varint -1 takes ten bytes: nine times FF, then 1.
    map.set_role_id(-1);
    // The nested message is field 4 (0x22) and two bytes long; 0x68 is the tag of its field 13.
    map.mutable_game_log()->set_agentid(5);
    EXPECT_EQ(map.SerializePartialAsString(), bytes({0x08, 7, 0x10, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF,
                                                     0xFF, 0xFF, 1, 0x22, 2, 0x68, 5}));
}

TEST(Messages, PointsAreWrittenOneByOneAndReadInBothForms) {
    SIC_WORD_Stand stand;
    // Each element has its own tag, 0x0D for field 1, and four little-endian bytes. The zero is
    // written too, as leaving it out would shift the elements after it.
    stand.add_f_spos(1);
    stand.add_f_spos(0);
    stand.add_f_dpos(2);
    EXPECT_EQ(stand.SerializePartialAsString(),
              bytes({0x0D, 0, 0, 0x80, 0x3F, 0x0D, 0, 0, 0, 0, 0x15, 0, 0, 0, 0x40}));

    // The packed form has a single tag, 0x0A, and a length of 8 that covers both floats.
    const std::string packed = bytes({0x0A, 8, 0, 0, 0x80, 0x3F, 0, 0, 0, 0x40});
    EXPECT_THAT(read<SIC_WORD_Stand>(packed).f_spos(), ElementsAre(1, 2));
}

TEST(Messages, UseWhatArrived) {
    // A role's id and the change of its life, then a text that claims more than there is.
    const auto hit = read<SIS_WORD_RoleHpChange>(bytes({0x08, 9, 0x30, 3, 0x62, 0x7F, 'x'}));
    // The text is field 12 and claims 127 bytes where one is left, so parsing fails there. The
    // fields before it are kept, and those that never came read as 0 or false.
    EXPECT_EQ(hit.dw_roleid(), 9);
    EXPECT_EQ(hit.n_hpchange(), 3);
    EXPECT_EQ(hit.dw_srcroleid(), 0);
    EXPECT_FALSE(hit.b_crit());
}

TEST(Messages, TextsPassUnchangedAndUnremarked) {
    const std::string text = bytes({0xC4, 0xE3, 0xBA, 0xC3});  // not UTF-8
    // A complaint about the encoding, in writing or in reading, would end up in this capture.
    testing::internal::CaptureStderr();
    SIS_WORD_GlobalData data;
    data.set_str_info(text);
    EXPECT_EQ(read<SIS_WORD_GlobalData>(data.SerializePartialAsString()).str_info(), text);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(Commands, ShareOneSpaceOfIds) {
    // One set for all five enums, so an id shared by two areas is noticed as well as one used
    // twice in the same area.
    std::set<int> ids;
    for (const auto* area : {login::cmd_descriptor(), game::Word_cmd_descriptor(), world::cmd_descriptor(),
                             db::cmd_descriptor(), pub::cmd_descriptor()}) {
        for (int i = 0; i < area->value_count(); i++) {
            const auto* value = area->value(i);
            EXPECT_TRUE(ids.insert(value->number()).second) << value->name() << " takes another one's id";
            EXPECT_EQ(proto::commandName(value->number()), value->name());
        }
    }
    for (int unused : {0, 25, 1077, 1443, 2006, 5203, 5239, 10019, 20044, 30077}) {
        EXPECT_STREQ(proto::commandName(unused), "unknown command") << unused;
    }
}

}  // namespace
