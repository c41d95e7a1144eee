// Item slots.
#include "bindings/binding.h"
#include "bindings/item_filter.h"
#include "bindings/ui/ui.h"
#include "item/item_type_data.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "widgets/qx_layer.h"

namespace {

// A type of item, given as its number or as its key. An unknown key is 0.
struct ItemType {
    // 0 also means that there is nothing to show; showType leaves the slot alone on it.
    int id = 0;
};

}  // namespace

// The specialization stands outside the unnamed namespace, since it belongs to lua, and before the
// functions that take an ItemType, since it must be declared before its first use.
template <>
class lua::Reader<ItemType> {
public:
    Reader(lua_State* state, int index) {
        // A number is taken as it is, without asking PackageManager whether such a type exists.
        // Other values are looked up by their text, and if nothing is found the id stays 0.
        if (isNumber(state, index)) {
            m_type.id = read<int>(state, index);
        } else if (const auto* type = PackageManager::getInstance().getPackateForKey(textOf(state, index))) {
            m_type.id = static_cast<int>(type->TypeId);
        }
    }
    // An unknown key still counts as an argument that was given, so the function is called with id
    // 0 and decides for itself what to do.
    static constexpr bool isThere() { return true; }
    ItemType get() const { return m_type; }

private:
    ItemType m_type;
};

namespace {

// Look.

void setEquipmentBack(QXItemNode& slot, const std::string& picture) {
    // Scripts write "0" for no picture; it must not reach the slot as a picture's name.
    slot.SetEquipBack(picture == "0" ? "" : picture);
}

// The touch area and the back are set before the slot is added to its parent. The width and height
// concern touches and are passed on as given, without the minimum that setTouchSize applies.
template <Origin origin>
int createSlot(engine::Node& parent, const std::string& name, const std::string& equipmentBack, int x, int y,
               lua::Length width, lua::Length height) {
    QXItemNode* slot = QXItemNode::create();
    slot->SetTouchRect(width, height);
    // Going through setEquipmentBack gives "0" the same meaning at creation as in
    // ItemCtrlSetEquipPic.
    setEquipmentBack(*slot, equipmentBack);
    return bindings::add(*slot, parent, name, origin, x, y);
}

void setPictures(QXItemNode& slot, lua::PictureKey first) {
    // The structure is filled to its end: the key's own id goes into place 0, and offset i into
    // each place i up to count - 1. It ends with this function, so the slot must take what it
    // needs during the call and not keep the pointer.
    QXItemPicData pictures;
    pictures.ids[0] = first.id;
    for (int i = 1; i < QXItemPicData::count; ++i) pictures.ids[i] = first.plus(i);
    slot.InitQXItemPicData(&pictures);
}

void showBack(QXItemNode& slot, lua::PictureKey picture) {
    slot.SetBlockPicData(picture.id);
}

void showBound(QXItemNode& slot, int bound) {
    // 1 or more is bound; 0 and negative numbers are not.
    slot.setBind(bound > 0);
}

void setFloating(QXItemNode& slot, bool floats) {
    slot.SetQXItemNodeSuspension(floats);
}

void allowEffects(QXItemNode& slot, bool allowed) {
    slot.SetAllowEffect(allowed);
}

// Content.

template <EItemConType type>
void makeSlotOf(QXItemNode& slot) {
    // The type is a template argument, so each of the three table entries that use this is a
    // function of its own and scripts pass nothing but the slot.
    slot.setConType(type);
}

// The enum is returned as an int, so that scripts get a plain number.
int getContainerType(QXItemNode& slot) {
    return slot.getConType();
}

void showType(QXItemNode& slot, ItemType type, int count) {
    // With an unknown key the slot keeps what it was showing; it is not emptied.
    if (type.id == 0) return;
    // This can run the script's function for a change of item, which is why the slot is asked
    // again below before its number is set.
    slot.initNoDataItem(type.id, count);
    if (slot.HadItem()) slot.setNum(count);  // unless the script has emptied it on hearing of the item
}

// The order matters: the slot becomes a buff slot and drops its former content first, and is then
// filled. Blanking it last would remove the new buff.
void showBuff(QXItemNode& slot, int buffId, int timeLeft, int end) {
    slot.setConType(EICT_BuffSlot);
    slot.setBlank(true);
    slot.initWithBuffItem(buffId, timeLeft, end);
}

void empty(QXItemNode& slot) {
    slot.setBlank(true);
}

// The window is looked up at the moment of the call, and the slot is listed under that window.
void follow(QXItemNode& slot) {
    CppLua& lua = CppLua::getInstance();
    lua.AddListenItemNode(lua.getWindow(&slot), &slot);
}

// The player's id is read once, now. The remote player's data must have arrived before the call,
// and a slot isn't updated from here when another player is looked at later.
void showOtherPlayer(QXItemNode& slot) {
    slot.setOtherRoleID(RemoteRoleStateMgr::getInstance().GetRemoteRoleData().roleId);
}

// Touches.

void setTouchSize(QXItemNode& slot, lua::Length width, lua::Length height) {
    // The touch area is at least 2 by 2: 0 by 30 becomes 2 by 30.
    slot.setTouchSize(std::max<int>(width, 2), std::max<int>(height, 2));
}

// This is more than a question: the slot is selected if the touch point is in its icon and
// deselected if not. A script that calls it for every slot of a row thereby also clears the slots
// that were missed.
bool selectIfTouched(QXItemNode& slot) {
    const bool touched = slot.IsMouseInIcon2(CppLua::getInstance().GetTouchPoint());
    slot.setSelected(touched);
    return touched;
}

// iAllBag and iForbiddenConsign count only in a search of the bag, so they are switched off for a slot.
void askForItem(QXItemNode& slot, const std::string& putFunction, NeedItemData filter) {
    // The filter is this function's own copy, so the changes don't reach beyond it. It ends with
    // the function, and SetNeedItemData must therefore use it during the call.
    filter.iAllBag = false;
    filter.iForbiddenConsign = -1;
    slot.SetPutLua(putFunction);
    slot.SetNeedItemData(&filter);
}

// A slot without buttons gives an empty list, never a missing value, so scripts can loop over the
// result without a check. The buttons keep the slot's order, and the three field names are what
// scripts read.
std::optional<lua::List> getTipButtons(QXItemNode& slot) {
    lua::List buttons;
    for (const sQxTipBtnData& button : slot.GetTipBtnData()) {
        buttons.push_back(lua::Record{
            {"BtnPic", button.picture}, {"BtnName", button.caption}, {"BtnEvent", button.function}});
    }
    return buttons;
}

// ItemCtrlSetTouchRect leads to setTouchSize with its minimum, not to the SetTouchRect that
// createSlot calls. Some names begin with P_ in the first field and have no second form, so that
// prefix can't be taken as a sign of an alias.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_ItemCtrlCreate", lua::native<createSlot<Origin::engine>>},
    {"ItemCtrlCreate", lua::native<createSlot<Origin::window>>},

    // Its place in a container.
    {"ItemCtrlSetBoxID", lua::method<&QXItemNode::setBoxID>, "P_ItemCtrlSetBoxID"},
    {"ItemCtrlGetBoxID", lua::method<&QXItemNode::getBoxID>, "P_ItemCtrlGetBoxID"},
    {"P_ItemCtrlSetConType", lua::method<&QXItemNode::setConType>},
    {"P_ItemCtrlGetConType", lua::native<getContainerType, -1>},
    {"P_ItemCtrlSetNormalItem", lua::native<makeSlotOf<EICT_PlainSlot>>},
    {"P_ItemCtrlSetSkillItem", lua::native<makeSlotOf<EICT_SkillSlot>>},
    {"P_ItemCtrlSetBuffItem", lua::native<makeSlotOf<EICT_BuffSlot>>},
    {"P_ItemCtrlAddListen", lua::native<follow>},

    // Content.
    {"ItemCtrlInitWithServerID", lua::method<&QXItemNode::InitItemWithID>, "P_ItemCtrlInitWithServerID"},
    {"ItemCtrlSetItemWithID", lua::native<showType>, "P_ItemCtrlSetItemWithID"},
    {"ItemCtrlSetItemWithCode", lua::method<&QXItemNode::InitItemWithCode>},
    {"P_ItemCtrlSetSkillData", lua::method<&QXItemNode::initWithSkillItem>},
    {"P_ItemCtrlInitBuff", lua::native<showBuff>},
    {"P_ItemCtrlGetBuffTime", lua::method<&QXItemNode::GetBuffLeftTime>},
    {"ItemCtrlSetBlank", lua::native<empty>, "P_ItemCtrlSetBlank"},
    {"ItemCtrlSetBlock", lua::method<&QXItemNode::setBlock>, "P_ItemCtrlSetBlock"},
    {"ItemCtrlSetItemChangeLua", lua::method<&QXItemNode::SetItemChangeLua>, "P_ItemCtrlSetItemChangeLua"},

    // Look.
    {"ItemCtrlInitPic", lua::native<setPictures>, "P_ItemCtrlInitPic"},
    {"ItemCtrlSetBackPic", lua::native<showBack>},
    {"ItemCtrlSetBackShow", lua::method<&QXItemNode::SetBackVisible>, "P_ItemCtrlSetBackShow"},
    {"ItemCtrlSetEquipPic", lua::native<setEquipmentBack>, "P_ItemCtrlSetEquipPic"},
    {"ItemCtrlSetItemNum", lua::method<&QXItemNode::setNum>, "P_ItemCtrlSetItemNum"},
    {"ItemCtrlSetItemBind", lua::native<showBound>},
    {"ItemCtrlSetItemGray", lua::method<&QXItemNode::SetItemGray>},
    {"ItemCtrlSetSelect", lua::method<&QXItemNode::setSelected>, "P_ItemCtrlSetSelect"},
    {"ItemCtrlSetIconShow", lua::method<&QXItemNode::SetIconShow>, "P_ItemCtrlSetIconShow"},
    {"ItemCtrlSetIconScale", lua::method<&QXItemNode::SetIconScale>, "P_ItemCtrlSetIconScale"},
    {"ItemCtrlSetSuspension", lua::native<setFloating>, "P_ItemCtrlSetSuspension"},
    {"ItemCtrlAllowEffect", lua::native<allowEffects>},

    // The preview of equipment.
    {"ItemCtrlSetViewType", lua::method<&QXItemNode::SetEquipView>, "P_ItemCtrlSetViewType"},
    {"ItemCtrlSetViewScale", lua::method<&QXItemNode::SetEquipViewScale>, "P_ItemCtrlSetViewScale"},
    {"ItemCtrlSetViewPos", lua::method<&QXItemNode::SetEquipViewPos>, "P_ItemCtrlSetViewPos"},
    {"ItemCtrlSetEquipViewColor", lua::method<&QXItemNode::SetEquipViewColor>},
    {"ItemCtrlGetEquipViewColor", lua::method<&QXItemNode::GetEquipViewColor>},
    {"ItemCtrlSetBoyGirlPic", lua::method<&QXItemNode::SetBody>, "P_ItemCtrlSetBoyGirlPic"},
    {"ItemCtrlLookOtherPlayer", lua::native<showOtherPlayer>, "P_ItemCtrlLookOtherPlayer"},
    {"ItemCtrlGetOtherPlayerID", lua::method<&QXItemNode::getOtherRoleID>},

    // Touches.
    {"ItemCtrlSetCanTouch", lua::method<&QXItemNode::SetCanTouch>, "P_ItemCtrlSetCanTouch"},
    {"ItemCtrlSetTouchRect", lua::native<setTouchSize>, "P_ItemCtrlSetTouchRect"},
    {"ItemCtrlIsTouchInIcon", lua::native<selectIfTouched>, "P_ItemCtrlIsTouchInIcon"},
    {"ItemCtrlSetSingleClick", lua::method<&QXItemNode::SetSingleClickLua>, "P_ItemCtrlSetSingleClick"},
    {"ItemCtrlTouchShowTip", lua::method<&QXItemNode::SetTouchShowTip>},
    {"ItemCtrlNeedItem", lua::native<askForItem>, "P_ItemCtrlNeedItem"},
    {"ItemCtrlCloseNeedItem", lua::method<&QXItemNode::CloseNeedItem>, "P_ItemCtrlCloseNeedItem"},
    {"ItemCtrlDoPutLua", lua::method<&QXItemNode::DoPutLua>, "P_ItemCtrlDoPutLua"},
    {"ItemCtrlAddTipBtnData", lua::method<&QXItemNode::AddTipBtnData>, "P_ItemCtrlAddTipBtnData"},
    {"ItemCtrlClearTipBtnData", lua::method<&QXItemNode::ClearAllTipBtnData>, "P_ItemCtrlClearTipBtnData"},
    {"ItemCtrlGetAllTipBtnData", lua::native<getTipButtons>, "P_ItemCtrlGetAllTipBtnData"},
};

}  // namespace

void registerItemSlotFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
