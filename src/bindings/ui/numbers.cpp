// Numbers written with pictures, and slot machines.
#include "base/pictures.h"
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/pictures/qx_slot_machine.h"

namespace {

// The pictures of the digits and the signs, which follow each other by their ids.
std::vector<std::string> charactersOf(const std::string& key, bool digitsOnly) {
    // The list has 19 entries, with the ten digits at 0 to 9 and the signs at 10 to 18. It keeps
    // that length for digitsOnly too: the sign entries then simply hold the first digit's picture,
    // so an index up to 18 stays within the list.
    constexpr int digits = 10, characters = 19;
    // An empty key or "0" skips the counting of ids altogether: all 19 entries get this one id,
    // whatever digitsOnly says.
    if (key.empty() || key == "0") return std::vector<std::string>(characters, "6000100133");
    const std::string first = lua::PictureKey(key).id;
    std::vector<std::string> pictures(characters, first);
    // Each id is counted from the first one and not from its neighbour, so entry 3 is
    // getNextImageName(first, 3). The loop starts at 1 because entry 0 already holds the first
    // picture.
    for (int i = 1; i < (digitsOnly ? digits : characters); ++i) pictures[i] = getNextImageName(first, i);
    return pictures;
}

template <Origin origin>
int createNumber(engine::Node& parent, const std::string& name, const std::string& key, int alignment, int x,
                 int y, int digitsOnly) {
    auto* number = QXPicNumber::create(charactersOf(key, digitsOnly != 0));
    number->SetStyle(alignment);
    if (origin == Origin::window) number->setNumber("8");  // placed by the size of one character
    const int handle = bindings::add(*number, parent, name, origin, x, y);
    // The number starts out blank. This has to come after add, or the "8" would be gone before the
    // number is placed by its size.
    number->setNumber("");
    return handle;
}

// Slot machines.

int createMachine(engine::Node& parent, const std::string& name, const lua::PictureKey& picture, int count,
                  int x, int y, int direction) {
    constexpr int mostValues = 1000;
    // A count above 1000 is refused before anything is made, and the script gets the handle 0, as
    // it does when create returns null.
    auto* machine = count <= mostValues ? QXSlotMachine::create(picture.id, count, direction) : nullptr;
    return machine ? bindings::add(*machine, parent, name, Origin::window, x, y) : 0;
}

void setSpeed(QXSlotMachine& machine, int speed) {
    // A speed of zero or less is ignored, so the machine keeps the speed it had.
    if (speed > 0) machine.SetSpeed(speed);
}

// Scripts hand over both ends in one call; the start is set before the end.
void setValues(QXSlotMachine& machine, int start, int end) {
    machine.SetStartValue(start);
    machine.SetEndValue(end);
}

// Entries with lua::method bind a widget's member directly, while those with lua::native go
// through a function above that adds a check, a default or a placement.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_PicNumberCreate", lua::native<createNumber<Origin::engine>>, "Nivra_P_PicNumberCreate"},
    {"PicNumberCreate", lua::native<createNumber<Origin::window>>, "P_PicNumberCreate"},
    {"PicNumberSetNumber", lua::method<&QXPicNumber::setNumber>, "P_PicNumberSetNumber"},
    {"PicNumberSetStyle", lua::method<&QXPicNumber::SetStyle>, "P_PicNumberSetStyle"},
    {"PicNumberSetTime", lua::method<&QXPicNumber::SetTime>, "P_PicNumberSetTime"},
    {"PicNumberResetTime", lua::method<&QXPicNumber::setRunTime>, "P_PicNumberResetTime"},
    {"PicNumberSetShowType", lua::method<&QXPicNumber::ShowType>, "P_PicNumberSetShowType"},
    {"PicNumberSetTimeEvent", lua::method<&QXPicNumber::SetEvent>, "P_PicNumberSetTimeEvent"},
    {"SlotMachinerCreate", lua::native<createMachine>},
    {"SlotMachinerSetRound", lua::method<&QXSlotMachine::SetRound>},
    {"SlotMachinerSetSpeed", lua::native<setSpeed>},
    {"SlotMachinerSetRunType", lua::method<&QXSlotMachine::SetRunType>},
    {"SlotMachinerSetStartAndEnd", lua::native<setValues>},
    {"SlotMachinerSetSoundID", lua::method<&QXSlotMachine::SetSoundID>},
    {"SlotMachinerSetCallBack", lua::method<&QXSlotMachine::SetStopEvent>},
    {"SlotMachinerPlay", lua::method<&QXSlotMachine::DoRun>},
};

}  // namespace

// The same "QX_UI" is passed by the other register functions for widgets, so a new entry needs a
// name that none of their tables uses.
void registerNumberFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
