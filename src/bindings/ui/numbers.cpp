// Numbers written with pictures, and slot machines.
#include "base/pictures.h"
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/pictures/qx_slot_machine.h"

namespace {

// Picture numbers.

// The pictures of the digits and the signs, which follow each other by their ids.
std::vector<std::string> charactersOf(const std::string& key, bool digitsOnly) {
    constexpr int digits = 10, characters = 19;
    if (key.empty() || key == "0") return std::vector<std::string>(characters, "6000100133");
    const std::string first = lua::PictureKey(key).id;
    std::vector<std::string> pictures(characters, first);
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
    number->setNumber("");
    return handle;
}

void setText(QXPicNumber& number, const std::string& text) {
    number.setNumber(text);
}

void setAlignment(QXPicNumber& number, int alignment) {
    number.SetStyle(alignment);
}

void countDown(QXPicNumber& number, int seconds, int format, const std::string& endFunction) {
    number.SetTime(seconds, format, endFunction);
}

void setSeconds(QXPicNumber& number, int seconds) {
    number.setRunTime(seconds);
}

void setTimeFormat(QXPicNumber& number, int format) {
    number.ShowType(format);
}

void setEndFunction(QXPicNumber& number, const std::string& function) {
    number.SetEvent(function);
}

// Slot machines.

int createMachine(engine::Node& parent, const std::string& name, const lua::PictureKey& picture, int count,
                  int x, int y, int direction) {
    constexpr int mostValues = 1000;
    auto* machine = count <= mostValues ? QXSlotMachine::create(picture.id, count, direction) : nullptr;
    return machine ? bindings::add(*machine, parent, name, Origin::window, x, y) : 0;
}

void setRounds(QXSlotMachine& machine, int rounds) {
    machine.SetRound(rounds);
}

void setSpeed(QXSlotMachine& machine, int speed) {
    if (speed > 0) machine.SetSpeed(speed);
}

void setRunType(QXSlotMachine& machine, int type) {
    machine.SetRunType(type);
}

void setValues(QXSlotMachine& machine, int start, int end) {
    machine.SetStartValue(start);
    machine.SetEndValue(end);
}

void setSounds(QXSlotMachine& machine, int rolling, int stop) {
    machine.SetSoundID(rolling, stop);
}

void setStopFunction(QXSlotMachine& machine, const std::string& function) {
    machine.SetStopEvent(function);
}

void roll(QXSlotMachine& machine) {
    machine.DoRun();
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_PicNumberCreate", lua::native<createNumber<Origin::engine>>, "Nivra_P_PicNumberCreate"},
    {"PicNumberCreate", lua::native<createNumber<Origin::window>>, "P_PicNumberCreate"},
    {"PicNumberSetNumber", lua::native<setText>, "P_PicNumberSetNumber"},
    {"PicNumberSetStyle", lua::native<setAlignment>, "P_PicNumberSetStyle"},
    {"PicNumberSetTime", lua::native<countDown>, "P_PicNumberSetTime"},
    {"PicNumberResetTime", lua::native<setSeconds>, "P_PicNumberResetTime"},
    {"PicNumberSetShowType", lua::native<setTimeFormat>, "P_PicNumberSetShowType"},
    {"PicNumberSetTimeEvent", lua::native<setEndFunction>, "P_PicNumberSetTimeEvent"},
    {"SlotMachinerCreate", lua::native<createMachine>},
    {"SlotMachinerSetRound", lua::native<setRounds>},
    {"SlotMachinerSetSpeed", lua::native<setSpeed>},
    {"SlotMachinerSetRunType", lua::native<setRunType>},
    {"SlotMachinerSetStartAndEnd", lua::native<setValues>},
    {"SlotMachinerSetSoundID", lua::native<setSounds>},
    {"SlotMachinerSetCallBack", lua::native<setStopFunction>},
    {"SlotMachinerPlay", lua::native<roll>},
};

}  // namespace

void registerNumberFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
