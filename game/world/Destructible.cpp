/*
 * Registers three kinds of level objects and picks the animation for breaking a destructible: Kick
 * if the record says exactly "Kick", Attack for any other text.
 */
#include "game/world/Destructible.h"

#include "engine/data/LoadTable.h"
#include "game/character/AnimationSet.h"

namespace GAME {

REGISTER_CLASS(Decoration, Actor)
REGISTER_CLASS(Destructible, Decoration)
REGISTER_CLASS(PhysicsDecoration, Actor)

void Destructible::Load(const LoadTable& record) {
    Decoration::Load(record);
    m_attackAnimation =
        record.GetString("attackAnimation") == "Kick" ? AnimationSet_Type::Kick : AnimationSet_Type::Attack;
}

}  // namespace GAME
