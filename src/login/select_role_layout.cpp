/*
 * Lays the values of a layout record over defaults set by the constructor and the header's
 * initialisers. Reading starts with the keys shared by the figures of choice and creation, goes
 * through the parts by way of a key table, and ends with the frames, labels and buttons. The
 * constructor has to be done before a record is read, since reading writes straight into the same
 * members.
 */
#include "login/select_role_layout.h"

namespace login {

namespace {

// The row number is the part number that also indexes places and newEquipment, so the rows must
// keep the order of the Worn constants. The keys can't be derived from one another: Shell stands
// beside Shield, Cape beside Cloak.
constexpr struct {
    const char *place, *newPlace, *newEquipment;
} keysOfParts[Worn::count] = {
    {"EquipHatPos", "CreateHatPos", "CreateHatID"},
    {"EquipWeaponPos", "CreateWeaponPos", "CreateWeaponID"},
    {"EquipShellPos", "CreateShieldPos", "CreateShieldID"},
    {"EquipBodyPos", "CreateBodyPos", "CreateBodyID"},
    {"EquipWingPos", "CreateWingPos", "CreateWingID"},
    {"EquipBeiShiPos", "CreateBeiShiPos", "CreateBeiShiID"},
    {"EquipCapePos", "CreateCloakPos", "CreateCloakID"},
    {"EquipFaBaoPos", "CreateFaBaoPos", "CreateFaBaoID"},
};

// Weapon and shield entries hold a position and a scale for the man, then the same for the woman.
// The other parts hand over the whole position array and leave their scale as it was.
void readPlace(const LayoutRecord& record, const char* key, FigureLayout& figure, int part) {
    auto& [position, scale] = figure.places[part];
    if (part == Worn::weapon || part == Worn::shield) {
        record.readExactly(key, position[man], scale[man], position[woman], scale[woman]);
    } else {
        record.readExactly(key, position);
    }
}

void readLabel(const LayoutRecord& record, const char* key, SelectRoleLayout::SlotLabel& label) {
    record.readExactly(key, label.fontSize, label.selected, label.normal, label.position);
}

}  // namespace

SelectRoleLayout::SelectRoleLayout() {
    // The common place goes in first and the next two lines replace it for weapon and shield; in
    // the other order they would lose their own.
    for (FigureLayout::Place& place : figure.places) place.position.fill({82, 181});
    figure.places[Worn::weapon].position.fill({92, 201});
    figure.places[Worn::shield].position.fill({112, 201});
    for (FigureLayout::Place& place : newFigure.places) place.position.fill({-300, 350});
    // Only the body starts with equipment, for all six role types; the header's empty braces leave
    // the other parts at 0.
    newEquipment[Worn::body].fill(100100211);
}

void SelectRoleLayout::read(const LayoutRecord& record) {
    // Both figures read the same three keys, so they share bare pictures and position and differ
    // only in the places of their parts.
    for (FigureLayout* each : {&figure, &newFigure}) {
        record.readExactly("strManBodyPic", each->bare[man].body, each->bare[man].hair);
        record.readExactly("strWomanBodyPic", each->bare[woman].body, each->bare[woman].hair);
        record.readExactly("strRolePos", each->position);
    }
    for (int part = 0; part < Worn::count; ++part) {
        readPlace(record, keysOfParts[part].place, figure, part);
        readPlace(record, keysOfParts[part].newPlace, newFigure, part);
        record.readExactly(keysOfParts[part].newEquipment, newEquipment[part]);
    }

    record.readExactly("strRoleFramePic", listFrame);
    readLabel(record, "strRoleFrameName", name);
    readLabel(record, "strRoleFrameLevel", level);
    readLabel(record, "strRoleFrameJob", job);
    record.readExactly("strRoleFrameSelect", highlight);
    record.readExactly("BtnCreateRole", createButtons.picture, createButtons.positions);
    record.readExactly("BtnSelectRole", selectButtons.picture, selectButtons.positions);
    // The position belongs to both sets of portraits. The selected ones copied the defaults at
    // construction, so pictures read here don't carry over to them.
    record.readExactly("BtnJobPic", portraits, portraitPosition);
    record.readExactly("BtnSelectJobPic", selectedPortraits);
    record.readExactly("BtnEnterGame", enterButton);
    record.readExactly("BtnDeleteRole", deleteButton);
    record.readExactly("BtnRegainRole", regainButton);
    record.readExactly("BtnQuitGame", quitButton);

    record.readExactly("CreateUIFrame", panel);
    record.readExactly("CreateJobData", jobButtons);
    record.readExactly("CreateSexData", sexButtons);
    // Only the third value is used. The Unused arguments keep the count and order of the entry,
    // without which the position would be taken from the wrong field.
    record.readExactly("strEditNameSizeData", Unused(), Unused(), nameBox.position, Unused());
    record.readExactly("strEditNameColour", nameBox.textColor, nameBox.placeholderColor);
    record.readExactly("strRandomNamePicData", randomButton);
    record.readExactly("strCreateOKPicData", okButton);
    record.readExactly("strCreateCancelPicData", cancelButton);
}

}  // namespace login
