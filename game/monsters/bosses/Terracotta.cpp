/*
 * Moves a statue-like soldier from standing to marching to ordinary behaviour, by how far its most
 * hated enemy is ahead of it. The startup state tests that distance on each update and either
 * wakes the soldier or drops its stance. The march goes in short legs and tests only the attack
 * range. A call to wake that comes before the states exist is remembered and repeated once they
 * are initialized.
 */
#include "game/monsters/bosses/Terracotta.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/monsters/Monster.h"

namespace GAME {

REGISTER_CLASS(ControllerTerracotta, ControllerMonster)

void ControllerTerracotta::Load(const LoadTable& record) {
    ControllerMonster::Load(record);
    m_attackRange = record.GetFloat("AttackRange", 2);
    m_marchRange = record.GetFloat("MarchRange");
}

void ControllerTerracotta::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("Startup", new ControllerTerracottaStateStartup(this));
    AddState("AttackMarch", new ControllerTerracottaStateAttackMarch(this));
}

void ControllerTerracotta::InitializeStates() {
    ControllerMonster::InitializeStates();
    if (m_wasWokenEarly) Wake();
}

void ControllerTerracotta::Wake() {
    // When InitializeStates repeats the call, the states exist, so the flag clears itself.
    m_wasWokenEarly = !HasStates();
    if (MayChangeState()) SetState("AttackMarch");
}

float ControllerTerracotta::GetDistanceAhead(unsigned enemyId) const {
    const Monster* monster = GetMonster();
    const auto* enemy = ObjectManager::GetObject<Character>(enemyId);
    if (!monster || !enemy) return 0;
    // An enemy 3 m ahead and 4 m to the side gives 3, not 5; one 3 m behind gives -3, raised to 0.
    return std::max((enemy->GetCoords() - monster->GetCoords()).Dot(monster->GetCoords().GetForward()), 0.0f);
}

// --- States ----------------------------------------------------------------------------------------------------------

void ControllerTerracottaStateStartup::Update(Monster&, int) {
    ControllerTerracotta& controller = *GetController();
    const unsigned enemyId = controller.GetMostHatedEnemy();
    if (enemyId == 0) return;
    const float ahead = controller.GetDistanceAhead(enemyId);
    // The march range wins where both match. With 10 to march and 2 to attack, an enemy 1.5 m
    // ahead starts the march, whose update then gives up the stance. With a march range of 0 only
    // the second test can pass.
    if (ahead < controller.GetMarchRange()) {
        controller.Wake();
    } else if (ahead < controller.GetAttackRange()) {
        controller.GiveUpStance();
    }
}

void ControllerTerracottaStateAttackMarch::Begin(Monster& monster) {
    constexpr float kStep = 5;  // metres
    WorldVec3 place = monster.GetCoords();
    // The end of this leg begins the state again, so the march continues in steps along the
    // current forward axis.
    place.Translate(monster.GetCoords().GetForward() * kStep);
    WalkTo(place, 0);
}

void ControllerTerracottaStateAttackMarch::Update(Monster&, int) {
    ControllerTerracotta& controller = *GetController();
    const unsigned enemyId = controller.GetMostHatedEnemy();
    if (enemyId != 0 && controller.GetDistanceAhead(enemyId) < controller.GetAttackRange()) controller.GiveUpStance();
}

}  // namespace GAME
