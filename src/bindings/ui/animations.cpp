// Frame animations, and previews of the looks of the player and of creatures.
#include "config/animations.h"

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "widgets/pictures/qx_anim_node.h"

namespace {

constexpr int forever = -1;
// Limits the frame count that a script passes to createTimed(); counts from the table of
// animations aren't limited.
constexpr int mostFrames = 1000;

// Both the empty text and "0" are ways for scripts to say that there is no picture.
bool isPicture(const std::string& id) {
    return !id.empty() && id != "0";
}

// Zero and negative counts mean without end, while 3 stays 3.
int loopsOf(int repeats) {
    return repeats < 1 ? forever : repeats;
}

// Plays what the table of animations says of the id; false when it has no such row.
bool playListed(QXAnimNode& node, const std::string& id, int repeats, bool returnsToStart) {
    // The id is read as a decimal number up to the first character that is no digit, so "120abc"
    // looks up 120 and text without leading digits looks up 0.
    const AniTimeData* row =
        isPicture(id) ? config::findAnimation(std::strtoll(id.c_str(), nullptr, 10)) : nullptr;
    // Without a row the node keeps what it had; the result lets callers choose another way to
    // load.
    if (row) node.loadPIRAnim(row->name, row->Count, row->time, loopsOf(repeats), returnsToStart);
    return row != nullptr;
}

// Animations never get the window tag: they are resized about their anchor.
int add(QXAnimNode& node, const engine::Size& size, engine::Node& parent, const std::string& name,
        Origin origin, int x, int y) {
    // The size matters for the window origin alone, where it leads from the upper left corner to
    // the anchor. With an empty size the anchor itself lands on x and y.
    node.setPosition(origin == Origin::window ? bindings::toEngine(node, size, parent, x, y)
                                              : engine::Vec2(x, y));
    return node.joinWindow(parent, name);
}

// The node is made and joined to its parent even if nothing can be played, so the script gets a
// widget on which it can call play() later.
template <Origin origin>
int create(engine::Node& parent, const std::string& name, const std::string& id, int repeats, int x, int y,
           const std::string& endFunction, int staysAtEnd) {
    auto* node = QXAnimNode::create();
    node->SetEndLua(endFunction);
    const bool plays = playListed(*node, id, repeats, staysAtEnd == 0);
    // The size is read after loading, since it comes from the animation. When nothing was loaded,
    // an empty size is used and x and y place the anchor.
    return add(*node, plays ? bindings::sizeOf(*node) : engine::Size(), parent, name, origin, x, y);
}

// With a timing of its own for pictures that the table doesn't list. Both forms place its anchor.
template <Origin origin>
int createTimed(engine::Node& parent, const std::string& name, const std::string& id, int repeats, int x,
                int y, const std::string& endFunction, int frames, float milliseconds, lua::Length width,
                lua::Length height) {
    auto* node = QXAnimNode::create();
    node->SetEndLua(endFunction);
    if (isPicture(id)) {
        // Only the window form uses the width and height; the other one takes them and ignores
        // them.
        if (origin == Origin::window) node->setFrameData(width, height);
        // A row in the table wins over the script's own timing. Otherwise 1500 frames are cut to
        // 1000, and 80 milliseconds become 0.08 seconds.
        if (!playListed(*node, id, repeats, true))
            node->loadPIRAnim(id, std::min(frames, mostFrames), milliseconds / 1000, loopsOf(repeats));
    }
    return add(*node, {}, parent, name, origin, x, y);
}

// Playing.

int isListed(lua::Whole id) {
    return config::findAnimation(id) != nullptr;
}

void play(QXAnimNode& node, const std::string& id, int repeats, const std::string& endFunction,
          int staysAtEnd) {
    // With no picture the call changes nothing: the running animation and its end function both
    // stay.
    if (!isPicture(id)) return;
    // The end function is set before the lookup, so an id that isn't listed still replaces it
    // while the old animation stays.
    node.SetEndLua(endFunction);
    playListed(node, id, repeats, staysAtEnd == 0);
}

void playAgain(QXAnimNode& node) {
    // While the pictures are still being fetched the call is dropped, not kept for later.
    if (node.IsDownLoadFinish()) node.PlayAgain();
}

void playAtPace(QXAnimNode& node, int milliseconds) {
    // The pace is set before the restart, so that it holds from the first frame on.
    node.SetPlayTime(milliseconds);
    node.PlayAgain();
}

// Previews.

void preview(QXAnimNode& node, const std::string& look, int action, int direction, int frames,
             const engine::Size& size) {
    constexpr float frameSeconds = 0.2f;
    if (look.empty()) return;
    // The action always fills at least two digits: look "1001" with action 3 and direction 5 gives
    // "100103500", and action 12 gives "100112500".
    const std::string id =
        look + (action <= 9 ? "0" : "") + std::to_string(action) + std::to_string(direction) + "00";
    // An empty look has returned before this, so it leaves an earlier preview running.
    node.Stop();
    node.SetPlayerView(size);
    node.loadPIRAnim(id, frames, frameSeconds, forever);
}

void previewPlayer(QXAnimNode& node, int part, int action, int direction) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    // The look and the frame count must be asked for the same part, as together they describe one
    // set of pictures.
    preview(node, player->GetActRoleLookKey(part), action, direction, player->GetActRoleLookFrameCount(part),
            player->GetBodySize());
}

void previewCreature(QXAnimNode& node, unsigned typeId, int part, int action, int direction) {
    enum Part { weapon = 1, wing, head };  // all others: the body
    // Indexed by the action, so the order must be kept: action 2 has 8 frames. An action outside
    // the list gets a single frame.
    constexpr int framesOfAction[] = {4, 6, 8, 3, 4, 1, 6, 6, 6, 4};
    const CreatureInfo& creature = RoleManager::getInstance().getCreatureInfo(typeId);
    // Any other part number falls through to the body. If the creature has no look for the part,
    // the name is empty and preview() does nothing.
    const std::string& look = part == weapon ? creature.WeaponAniName
                              : part == wing ? creature.WingAniName
                              : part == head ? creature.HeadAniName
                                             : creature.AnimaterFileName;
    const int frames = action >= 0 && action < std::ssize(framesOfAction) ? framesOfAction[action] : 1;
    preview(node, look, action, direction, frames, {1024, 1024});
}

// Colours.

void setHueMode(QXAnimNode& node, bool on) {
    if (on) {
        node.InitHue();
    } else {
        node.InitNormal();
    }
}

void setBlend(QXAnimNode& node, int destination, int source) {
    // Scripts pass the destination first, the node wants the source first, so the two are swapped
    // here.
    node.setBlend(source, destination);
}

// Where a row has two names, both belong to the same function, and scripts may call either. The
// creating functions come in pairs that differ only in how x and y are read.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_AnimNodeCreate", lua::native<create<Origin::engine>>, "Nivra_P_QXAnimNodeCreate"},
    {"AnimNodeCreate", lua::native<create<Origin::window>>, "P_QXAnimNodeCreate"},
    {"Nivra_MapAnimNodeCreate", lua::native<createTimed<Origin::engine>>, "Nivra_QXMapAnimNodeCreate"},
    {"MapAnimNodeCreate", lua::native<createTimed<Origin::window>>, "P_QXMapAnimNodeCreate"},
    {"AnimIsAnimPic", lua::native<isListed>},
    {"AnimNodePlayAnim", lua::native<play>, "P_QXAnimNodePlayAnim"},
    {"AnimNodePlayAgain", lua::native<playAgain>, "P_QXAnimNodePlayAgain"},
    {"AnimSetPlayPerUnit", lua::native<playAtPace>},
    {"AnimNodeStop", lua::method<&QXAnimNode::Stop>, "P_QXAnimNodeStop"},
    {"AnimNodeSetWait", lua::method<&QXAnimNode::SetWaitPlay>},
    {"AnimNodePlayTogether", lua::method<&QXAnimNode::setUpdateLuaTogether>, "P_QXAnimNodePlayTogether"},
    {"AnimNodePlayMapAnim", lua::native<previewPlayer>, "P_QXAnimNodePlayMapAnim"},
    {"AnimNodePlayMonsterAnim", lua::native<previewCreature>},
    {"AnimNodeSetCanHUE", lua::native<setHueMode>},
    {"AnimNodeSetColor", lua::method<&QXAnimNode::setHue, QXAnimNode>},
    {"AnimNodeGetColor", lua::method<&QXAnimNode::GetHueEx, QXAnimNode>},
    {"AnimSetBlend", lua::native<setBlend>},
    {"AnimMagicSetGray", lua::method<&QXAnimNode::setGray>},
    {"AnimMagicGetGray", lua::method<&QXAnimNode::getGray>},
};

}  // namespace

void registerAnimationFunctions() {
    // These join the actions, boards and buttons under QX_UI, so a name must be unique across all
    // of their lists.
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
