// The panel on which a new role gets its class, its sex and its name.
#include <span>

#include "base/pictures.h"
#include "config/filter_mgr.h"
#include "login/select_role.h"
#include "login/select_role_layer_ui.h"
#include "widgets/controls/qx_radio_button.h"

using namespace login;

namespace {

constexpr int longestName = 7;
// Seconds for which the OK button stays locked if no answer comes.
constexpr float answerTime = 5;

bool hasAllRoles() {
    return SelectRole::getInstance().GetAllRoleInfo().size() >= mostRoles;
}

// The buttons are named after the group, with their numbers.
QXRadioButtonGroup* addRadios(engine::Node* panel, const std::string& name, std::span<const Placed> looks,
                              const engine::Callback<void(int)>& changed) {
    // The count is read before the button is added, so the numbers start at 0, as in job0. The
    // panel must already have a parent, because the group itself is added there.
    QXRadioButtonGroup* group = QXRadioButtonGroup::create();
    group->SetLayerNode(panel);
    for (const auto& [picture, position] : looks) {
        const std::string disabled = getZPKImageName(picture, 2), chosen = getZPKImageName(picture, 3);
        const std::string number = std::to_string(group->getButtonCount());
        group->AddOneRadio(picture, chosen, chosen, disabled, chosen, position.x, position.y, true)
            ->setName(name + number);
    }
    // The callback is captured by value, since the listener outlives this call and a reference
    // would dangle.
    group->setChangeListener([changed](QXRadioButton*, int index) { changed(index); });
    panel->getParent()->addChild(group);
    return group;
}

}  // namespace

void SelectRoleLayerUI::buildCreation() {
    constexpr int creationOrder = 100;  // above the choice of a role
    addChild(m_creation = engine::Layer::create(), creationOrder);
    m_creation->addChild(m_newFigure = RolePreview::create(RolePreview::ofCreation, m_layout.newFigure));
    Node* holder = addHolder(m_creation, {"6000100001", {}}, 1);
    Node* panel = addPicture(holder, m_layout.panel.inWindow());
    m_jobs = addRadios(panel, "job", m_layout.jobButtons, {this, &SelectRoleLayerUI::onChangedJob});
    m_sexes = addRadios(panel, "sex", m_layout.sexButtons, {this, &SelectRoleLayerUI::onChangedSex});

    m_nameBox = addEditBox(panel, "roleName", m_layout.nameBox, "请输入名字", longestName);
    m_nameBox->setFontName(fontFile);
    m_okButton = addButton(panel, "createOk", m_layout.okButton, {this, &SelectRoleLayerUI::OnCreateClickOK});
    addButton(panel, "random", m_layout.randomButton, {this, &SelectRoleLayerUI::OnRandomName});
    addButton(holder, "createCancel", m_layout.cancelButton.inWindow(),
              {this, &SelectRoleLayerUI::OnCreateClickCancel});
}

// Opening and closing.

void SelectRoleLayerUI::OnClickCreateRole() {
    // A click does nothing when the slots are full or the list has not come yet. InitAllCtrl opens
    // the panel without these checks.
    if (!hasAllRoles() && SelectRole::getInstance().CanCreateAllow()) openCreation();
}

void SelectRoleLayerUI::openCreation() {
    m_bCreateMode = true;
    // No type is -1, so the next ToLoadCreate dresses the figure even if the type is the same as
    // at the last opening. It has to be set before the buttons are selected.
    m_nCreateType = -1;
    m_jobs->select(0);
    m_sexes->select(0);
    m_nameBox->setText("");
    SetRandName();
    ResetAllFramePos();
}

void SelectRoleLayerUI::BackSelectRoleFrame() {
    m_bCreateMode = false;
    m_nameBox->endTyping();
    ResetAllFramePos();
}

// Class and sex.

void SelectRoleLayerUI::onChangedJob(int index) {
    m_nJobIndex = index;
    ToLoadCreate();
}

void SelectRoleLayerUI::onChangedSex(int index) {
    m_nSexIndex = index;
    ToLoadCreate();
}

void SelectRoleLayerUI::ToLoadCreate() {
    // The same numbering as RoleInfo::job, and the value later sent to createRole: class 1 with
    // sex 1 gives 2 * 1 + 1 = 3, which fillSlot splits again into 3 / 2 = 1 and 3 % 2 = 1. An
    // unchanged type returns early and leaves the figure as it is.
    const int type = 2 * m_nJobIndex + m_nSexIndex;
    if (std::exchange(m_nCreateType, type) == type) return;
    Outfit outfit{.sex = static_cast<Sex>(m_nSexIndex)};
    for (int part = 0; part < Worn::count; ++part) outfit.equipment[part] = m_layout.newEquipment[part][type];
    m_newFigure->dress(outfit);
}

// The name.

void SelectRoleLayerUI::SetRandName() {
    // When no name can be drawn, the box keeps its text.
    if (const std::optional<std::string> name = m_names.draw()) m_nameBox->setText(*name);
}

// Returns the first fault found, so the order decides which message the player sees. The check of
// the characters borrows the label of slot 0, so the slots must have been built. The name is a
// copy, and the caller's text stays as typed.
const char* SelectRoleLayerUI::findFault(std::string name) const {
    if (name.empty()) return "名字不能为空";
    if (name.find('_') != std::string::npos) return "禁止使用字符‘_’作为名字";
    if (name.find(' ') != std::string::npos) return "名字有非法字符";
    if (!m_slots[0].name->CheckString(name)) return "系统不支持该名字";
    if (FilterMgr::getInstance().FilterText(name)) return "包含非法字符";
    return nullptr;
}

// The request may be refused at once, which gives the button back.
void SelectRoleLayerUI::OnCreateClickOK() {
    if (hasAllRoles()) return BackSelectRoleFrame();
    m_strNewRoleName = m_nameBox->getText();
    if (const char* fault = findFault(m_strNewRoleName)) return showNotice(fault);
    // Lock and timer come before the request: were they set after it, an immediate refusal would
    // unlock the button and this line would lock it again.
    m_okButton->setEnabled(false);
    startTimer({this, &SelectRoleLayerUI::enableOkBtnEX}, answerTime, 1);
    SelectRole::getInstance().createRole(m_strNewRoleName, m_nCreateType, 0);
}

void SelectRoleLayerUI::enableOkBtn() {
    // Without this an old timer could cut the next wait short: answered after 1 second and pressed
    // again after 3, the button would come back at 5, only 2 seconds into the new request.
    stopTimer({this, &SelectRoleLayerUI::enableOkBtnEX});
    m_okButton->setEnabled(true);
}
