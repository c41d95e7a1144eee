#include "login/find_back_role_frame_ui.h"

#include <algorithm>

#include "login/load_game_to_lua.h"
#include "net/messages.h"
#include "proto/login_message_defind.pb.h"

bool FindBackRoleFrameUI::init() {
    if (!Popup::init()) return false;
    InitLuaSet();
    login::addShade(this, 125, 1);
    m_frame = login::addPicture(this, m_layout.frame.inWindow(), 20);
    login::addButton(m_frame, "close", m_layout.closeButton, {this, &FindBackRoleFrameUI::OnCloseCallBack});
    login::addPicture(m_frame, m_layout.title, 1);
    m_list = login::addList(m_frame, m_layout.listSize, m_layout.listPosition);
    net::send(ID_COMMAND_C2S_Deleted_Ask);
    return true;
}

void FindBackRoleFrameUI::InitLuaSet() {
    const login::LayoutRecord& record = *LoadGameToLua::getInstance().GetSelectRolePlayerUIPicData();
    Layout& look = m_layout;
    record.readAtLeast("strSaveBackFrameInfo", look.frame);
    record.readAtLeast("strSaveBackCloseBtnInfo", look.closeButton);
    record.readAtLeast("strSaveBackTitleInfo", look.title);
    record.readAtLeast("strSaveBackListInfo", look.listSize, look.listPosition, look.itemSize);
    record.readAtLeast("strSaveBackItemPicInfo", look.itemGround);
    record.readAtLeast("strSaveBackItemNameInfo", look.name.fontSize, look.name.position, look.name.color);
    record.readAtLeast("strSaveBackItemLevelInfo", look.level.fontSize, look.level.position,
                       look.level.color);
    record.readAtLeast("strSaveBackItemBtnInfo", look.itemButton);
}

void FindBackRoleFrameUI::UpdateRoleList() {
    m_list->removeAllItems();
    for (const RegainRoleData& role : m_roles) {
        auto* item = Node::create();
        item->setContentSize(m_layout.itemSize);
        auto addLabel = [item](const Label& look, const std::string& text) {
            login::addGameText(item, look.fontSize, look.color, look.position)->setString(text);
        };
        login::addPicture(item, m_layout.itemGround);
        addLabel(m_layout.name, role.strName);
        addLabel(m_layout.level, std::to_string(role.nLevel));
        login::addButton(item, "regain" + std::to_string(m_list->getItemCount()), m_layout.itemButton,
                         [this, id = role.roleId] { OnSaveRoleCallBack(id); });
        m_list->addItem(item);
    }
}

void FindBackRoleFrameUI::DeleteRoleList(int64_t roleId) {
    const auto found = std::ranges::find(m_roles, roleId, &RegainRoleData::roleId);
    if (found == m_roles.end()) return;
    m_roles.erase(found);
    UpdateRoleList();
}

void FindBackRoleFrameUI::OnSaveRoleCallBack(int64_t roleId) {
    m_pending.push_back(roleId);
    login::C2S_SaveThisRoleMsg request;
    request.set_u_role_id(roleId);
    net::send(ID_COMMAND_C2S_SaveThisRole, request);
}

int64_t FindBackRoleFrameUI::takePending() {
    if (m_pending.empty()) return 0;
    const int64_t roleId = m_pending.front();
    m_pending.pop_front();
    return roleId;
}
