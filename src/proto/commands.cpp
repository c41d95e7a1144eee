#include "proto/commands.h"

#include "proto/Game_Email.pb.h"
#include "proto/Game_Friend.pb.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Reward.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_Title.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_guild.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/db_message_defind.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "proto/public_message_defind.pb.h"
#include "proto/world_message_defind.pb.h"

// The list of commands spares its readers the headers above, so it repeats their ids and only names their
// messages. Here both must agree.
namespace generated {
using namespace game;
using namespace login;
using namespace pub;
using namespace world;
}  // namespace generated
#define SENT(ID, NAME, MESSAGE) static_assert(ID == generated::NAME && sizeof(MESSAGE) > 0);
#define RECEIVED SENT
#define BOTH(ID, NAME, TO, FROM) SENT(ID, NAME, TO) SENT(ID, NAME, FROM)
#include "proto/commands.def"

const char* proto::commandName(int id) {
    for (const auto* ids : {game::Word_cmd_descriptor(), login::cmd_descriptor(), world::cmd_descriptor(),
                            db::cmd_descriptor(), pub::cmd_descriptor()}) {
        if (const auto* value = ids->FindValueByNumber(id)) return value->name().c_str();
    }
    return "unknown command";
}
