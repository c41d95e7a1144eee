// How the screen of the choice and the creation of roles looks: its own values, and over them those of the
// layout script.
#pragma once

#include "login/pieces.h"
#include "login/role_preview.h"

namespace login {

constexpr int mostRoles = 3;
constexpr int roleTypes = 6;  // warrior, mage and taoist, each as a man and as a woman

struct SelectRoleLayout {
    SelectRoleLayout();
    void read(const LayoutRecord& record);

    struct SlotLabel {
        int fontSize = 18;
        engine::Color3 selected = engine::white, normal = engine::white;
        engine::Vec2 position{60, 30};
    };
    struct SlotButtons {
        std::string picture = "6000400002";
        std::array<engine::Vec2, mostRoles> positions{{{125, 200}, {125, 120}, {125, 40}}};
    };
    using Portraits = std::array<std::string, roleTypes>;

    // The choice.
    FigureLayout figure;
    Anchored listFrame{"6001600124", 2, {-120, -150}};
    SlotButtons createButtons, selectButtons;
    SlotLabel name{.position = {60, 55}}, level, job;
    Placed highlight{"6000400010", {180, 40}};
    Portraits portraits{"6000700080", "6000700080", "6000700082", "6000700082", "6000700081", "6000700081"};
    Portraits selectedPortraits = portraits;
    engine::Vec2 portraitPosition{30, 40};
    Anchored enterButton{"6000400002", 7, {0, 45}}, deleteButton{"6000400002", 7, {-250, 45}};
    Anchored regainButton{"6000400002", 7, {250, 45}}, quitButton{"6000400002", 7, {500, 45}};

    // The creation.
    FigureLayout newFigure;
    std::array<std::array<int, roleTypes>, Worn::count> newEquipment{};
    Anchored panel{"6000900037", 5, {-200, 0}};
    std::array<Placed, 3> jobButtons{
        {{"6000900018", {50, 400}}, {"6000900022", {200, 400}}, {"6000900026", {350, 400}}}};
    std::array<Placed, 2> sexButtons{{{"6000100091", {100, 300}}, {"6000100095", {300, 300}}}};
    BoxLook nameBox{{300, 40}, {170, 200}, {87, 85, 85}, black};
    Placed randomButton{"6000500017", {330, 200}}, okButton{"6000500002", {100, 100}};
    Anchored cancelButton{"6000500005", 6, {300, 100}};
};

}  // namespace login
