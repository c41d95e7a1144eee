#include "proto/commands.h"

#include "proto/db_message_defind.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "proto/public_message_defind.pb.h"
#include "proto/world_message_defind.pb.h"

// The list of commands repeats the ids of the message files, to spare its readers their headers. Both agree.
namespace generated {
using namespace game;
using namespace login;
using namespace pub;
using namespace world;
}  // namespace generated
#define SENT(ID, NAME, ...) static_assert(ID == generated::NAME);
#define RECEIVED SENT
#define BOTH SENT
#include "proto/commands.def"

const char* proto::commandName(int id) {
    for (const auto* ids : {game::Word_cmd_descriptor(), login::cmd_descriptor(), world::cmd_descriptor(),
                            db::cmd_descriptor(), pub::cmd_descriptor()}) {
        if (const auto* value = ids->FindValueByNumber(id)) return value->name().c_str();
    }
    return "unknown command";
}
