/*
 * Lets a boss interrupt its attack at random to use two roar skills in a row. The attack state
 * rolls the dice in each update and switches to the roar state, which starts one skill at once and
 * the other when the first clip ends, then returns to the fight. The controller's roaring flag
 * links the two states.
 */
#include "game/monsters/bosses/Cerberus.h"

#include <utility>

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Cerberus, Monster)
REGISTER_CLASS(ControllerCerberus, ControllerMonster)

void Cerberus::Load(const LoadTable& record) {
    Monster::Load(record);
    m_roarChance = record.GetInt("roarChance");
    m_firstRoarSkill = FindSkill(record, "roarSkill1");
    m_secondRoarSkill = FindSkill(record, "roarSkill2");
}

void ControllerCerberus::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("Attack", new ControllerCerberusStateAttack(this));
    AddState("Roar", new ControllerCerberusStateRoar(this));
}

void ControllerCerberusStateAttack::Update(Monster& monster, int elapsedMs) {
    ControllerMonsterStateAttack::Update(monster, elapsedMs);
    const auto* cerberus = DynamicCast<Cerberus>(&monster);
    const auto& controller = *static_cast<ControllerCerberus*>(GetController());
    // The base update may already have left the attack state, and the roar must not override that
    // change.
    if (!cerberus || !controller.IsInState("Attack") || controller.IsRoaring()) return;
    // A chance of 5 succeeds for the remainders 0 to 4, which is 5 in 1000 updates.
    if (GameRand() % 1000 < cerberus->GetRoarChance()) Fight("Roar", GetCurrentEnemy(), GetCurrentSkillID());
}

void ControllerCerberusStateRoar::Begin(Monster&) {
    GetController()->StartRoar();
    Roar(&Cerberus::GetFirstRoarSkill);
    m_isSecondSkillPending = true;
}

void ControllerCerberusStateRoar::ClipEnded(Monster&) {
    // The exchange clears the flag as it reads it, so the first clip's end starts the second skill
    // and the next one finishes the roar.
    if (std::exchange(m_isSecondSkillPending, false)) return Roar(&Cerberus::GetSecondRoarSkill);
    GetController()->RoarDone();
    Fight("RepositionForAttack", GetCurrentEnemy(), GetCurrentSkillID());
}

void ControllerCerberusStateRoar::Roar(unsigned (Cerberus::*getSkill)() const) {
    const Cerberus* cerberus = GetCharacter();
    if (cerberus) UseSkill(cerberus->GetObjectId(), cerberus->GetCoords(), (cerberus->*getSkill)(), 0, {});
}

}  // namespace GAME
