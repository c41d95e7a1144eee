// The large figure of a role on the screen of their choice: a bare body, and an animation for each thing it
// wears.
#pragma once

#include <array>
#include <string>

#include "engine/node.h"

class QXAnimNode;

namespace login {

// What can be worn. Tables of all of them are in this order.
namespace Worn {
enum Part { hat, weapon, shield, body, wing, back, cloak, treasure, count };
}

enum Sex { man, woman };  // the order of the layouts; the servers count the other way

struct Outfit {
    Sex sex = man;
    std::array<int, Worn::count> equipment{};  // type ids; 0 is nothing
    std::array<int, Worn::count> colors{};     // 0: the equipment's own
};

// Where the parts of a figure stand, for a man and for a woman. Only weapon and shield are scaled.
struct FigureLayout {
    struct Place {
        std::array<engine::Vec2, 2> position;
        std::array<float, 2> scale{1, 1};
    };
    struct Bare {
        std::string body, hair;
    };
    engine::Vec2 position{-300, 350};
    std::array<Bare, 2> bare;
    std::array<Place, Worn::count> places;
};

}  // namespace login

class RolePreview : public engine::Node {
public:
    enum Kind { ofChoice, ofCreation };

    static RolePreview* create(Kind kind, const login::FigureLayout& layout) {
        return engine::make<RolePreview>(kind, layout);
    }
    bool init(Kind kind, const login::FigureLayout& layout);

    void dress(const login::Outfit& outfit);
    void undress();  // body and hair stay

    // Pictures that came late start out of step; now and then all parts start again together.
    void catchUp();

private:
    void AddReplayTimes() { ++m_nReplayTimes; }
    void UpdateAllAnim();
    void UpdateEmptyBodyAnimNode();
    void UpdateOneHairAnimNode();
    void UpdateOneAnimNode(QXAnimNode* node, int equipment, login::Worn::Part place, int color);
    void UpdateOneScaleAnimNode(login::Worn::Part part, int equipment);
    bool wear(QXAnimNode* node, int equipment, int color) const;

    Kind m_kind = ofChoice;
    login::FigureLayout m_layout;
    login::Outfit m_outfit;
    QXAnimNode* m_bareBody = nullptr;
    std::array<QXAnimNode*, login::Worn::count> m_parts{};
    QXAnimNode *m_armourBack = nullptr, *m_armourCloak = nullptr;  // which belong to the body's equipment
    int m_nReplayTimes = 0;
};
