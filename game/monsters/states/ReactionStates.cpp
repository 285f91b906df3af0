/*
 * Handles what is forced on a monster: dodging, fear, confusion, being held, sleep, knockdown and
 * death. Fear has two forms: Paralyze leads to Panic, a single run from the enemy, while Scared
 * alternates between running and hiding until the controller says that it is over. Being scared or
 * confused ends through GoOn rather than by naming a next state. How long the fright or confusion
 * lasts is kept by the controller; the states' own timers only pace what the monster does
 * meanwhile.
 */
#include "game/monsters/states/ReactionStates.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/combat/CombatAttribute.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

void ControllerMonsterStateDodgeAttack::Begin(Monster& monster) {
    const WorldVec3 place = GetPointOfInterest();
    // A dodge to an unreachable place is dropped.
    if (!monster.CanMoveTo(place)) return GoOn();
    Run(monster, place);
}

// --- Fear ------------------------------------------------------------------------------------------------------------

// The paralysis lasts 4 seconds at distance 0 and shortens with distance; the pattern repeats every 25 metres.
void ControllerMonsterStateParalyze::Begin(Monster& monster) {
    constexpr int kStep = 25;
    // Looped, because the paralysis may outlast the clip.
    Play(AnimationSet_Type::Stun, true);
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (!enemy) return SetState("Idle");
    const int distance = ToInt(World::GetDistance(monster.GetCoords(), enemy->GetCoords()));
    // Distance 10 gives 15 * 4000 / 25 = 2400 ms, and 30 gives 20 * 4000 / 25 = 3200 ms. The
    // shortest is 160 ms, at 24.
    m_paralysisMs = (kStep - distance % kStep) * 4000 / kStep;
}

void ControllerMonsterStateParalyze::Update(Monster& monster, int elapsedMs) {
    // Read before Fight changes the state, so the turn below still refers to the same enemy.
    const unsigned enemyId = GetCurrentEnemy();
    m_paralysisMs -= elapsedMs;
    if (m_paralysisMs < 1) Fight("Panic", enemyId, 0);
    const auto* enemy = ObjectManager::GetObject<Character>(enemyId);
    // The direction leads from the enemy to the monster, so the monster turns its back.
    if (enemy) monster.RotateTowards(elapsedMs, monster.GetCoords() - enemy->GetCoords(), monster.GetCoords());
}

void ControllerMonsterStatePanic::Begin(Monster& monster) {
    if (!RunAway(monster)) SetState("Idle");
}

// Runs only from a living enemy whose factions still make the monster a foe. It tries a single
// point, 24 away on the line from the enemy through the monster; if there is no floor or no path,
// it returns false and Begin goes to Idle.
bool ControllerMonsterStatePanic::RunAway(const Monster& monster) {
    constexpr float kDistance = 24;
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    if (!enemy || !enemy->IsAlive()) return false;
    const float ownStanding = monster.GetFactionPack().GetValue(enemy->GetFaction());
    if (!enemy->GetFactionPack().IsFoe(monster.GetFaction(), ownStanding)) return false;
    WorldVec3 place = monster.GetCoords();
    const Vec3 away = World::GetDirection(enemy->GetCoords(), monster.GetCoords());
    if (!place.TranslateToFloor(away * kDistance) || !monster.CanMoveTo(place)) return false;
    Run(monster, place);
    return true;
}

namespace {

// 1000 to just under or at 2000 ms, for hiding as well as for the time between two routes.
int DrawHidingMs() { return ToInt((RandomFraction() + 1) * 1000); }

}  // namespace

void ControllerMonsterStateScared::Begin(Monster& monster) {
    m_rerouteMs = m_hideMs = 0;
    WorldVec3 place;
    if (!PickRunToPoint(monster, place)) return Hide();
    monster.PlayNetSound(monster.GetFleeSound());
    Run(monster, place);
}

void ControllerMonsterStateScared::Hide() {
    Idle();
    // With no reroute time left, the update in which the hiding ends also looks for a new route.
    // Hiding for 1000 ms with updates of 300 goes 700, 400, 100, -200, and then the reroute timer
    // falls to -300 and RunOrHide is called.
    m_rerouteMs = 0;
    m_hideMs = DrawHidingMs();
}

void ControllerMonsterStateScared::Update(Monster&, int elapsedMs) {
    // Asked first, so that the fright can end during a run as well as while hiding.
    if (!GetController()->StillScared()) return GoOn();
    if (m_hideMs > 0) m_hideMs -= elapsedMs;
    // While the monster runs, the hiding time is already 0 or less and only the reroute timer
    // counts.
    if (m_hideMs >= 1) return;
    m_rerouteMs -= elapsedMs;
    if (m_rerouteMs < 0) RunOrHide();
}

void ControllerMonsterStateScared::RunOrHide() {
    const Monster* monster = GetMonster();
    WorldVec3 place;
    if (monster && PickRunToPoint(*monster, place)) return Run(*monster, place);
    Hide();
}

bool ControllerMonsterStateScared::PickRunToPoint(const Monster& monster, WorldVec3& out) {
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    const WorldVec3 away = enemy ? PickPointAwayFrom(monster, *enemy) : WorldVec3();
    // Drawn on failure too, but the callers then hide, which sets it back to 0.
    m_rerouteMs = DrawHidingMs();
    if (!enemy) {
        gEngine->Log(kLogInvalid, "%s is scared of an invalid enemy.", monster.GetObjectName().c_str());
        return false;
    }
    const float distance = GetController()->GetFleeDistance();
    NavManager::Get()->FindClosestPointOnPathMesh(away, out, distance);
    // The closest point on the mesh may lie far short of the wanted one, for instance at a wall.
    // With a flee distance of 20, a point less than 10 away is refused and the monster hides
    // instead.
    return out.GetRegion() && World::GetDistance(monster.GetCoords(), out) >= distance * 0.5f && monster.CanMoveTo(out);
}

// --- Confusion -------------------------------------------------------------------------------------------------------

void ControllerMonsterStateConfused::Begin(Monster& monster) {
    // End sends the same command with false, so the effect is switched off however the state is
    // left.
    SendCommand<StartStopDamageEffectConfigCmd>(monster.GetObjectId(), true, CombatAttributeType::Confusion);
    WalkRandomly(monster);
    CalculateTimeUntilRandomAttack();
}

void ControllerMonsterStateConfused::End(Monster& monster) {
    SendCommand<StartStopDamageEffectConfigCmd>(monster.GetObjectId(), false, CombatAttributeType::Confusion);
}

void ControllerMonsterStateConfused::Update(Monster& monster, int elapsedMs) {
    // The remaining time is in the controller, so it isn't lost when this state is interrupted by
    // the attack it adds.
    const int confusedMs = GetController()->GetConfusedTime() - elapsedMs;
    GetController()->SetConfusedTime(confusedMs);
    if (confusedMs < 0) return GoOn();
    m_randomAttackMs -= elapsedMs;
    if (m_randomAttackMs < 0) AttackSomewhere(monster);
}

// 1000 to 2999 ms.
void ControllerMonsterStateConfused::CalculateTimeUntilRandomAttack() { m_randomAttackMs = GameRand() % 2000 + 1000; }

void ControllerMonsterStateConfused::AttackSomewhere(const Monster& monster) {
    WorldVec3 place;
    // If no point is found, the timer stays below 0 and the next update tries again.
    if (!PickMovePoint(place, monster, 2 * monster.GetRadius(), GetController()->GetHomePosition(), 5, 1)) return;
    AddTemporaryState("UseSkillOnPoint",
                      ControllerAIStateData::ForPoint(place, GetController()->ChooseBestSkill(0, false)));
}

void ControllerMonsterStateConfused::EndOfPathReached() {
    // Each arrival starts another walk, so the monster strays about until the confusion ends.
    if (const Monster* monster = GetMonster()) WalkRandomly(*monster);
}

void ControllerMonsterStateConfused::WalkRandomly(const Monster& monster) {
    WorldVec3 place;
    // A monster that can't move stays where it is, but its confusion time and random attacks go
    // on.
    if (!GetController()->CanMove()) return;
    // Centred on home, so the walks don't add up to a long way from it.
    if (!PickMovePoint(place, monster, 2 * monster.GetRadius(), GetController()->GetHomePosition(), 7, 1)) return;
    if (monster.CanWalk()) {
        WalkTo(place, 0);
    } else {
        Run(monster, place);
    }
}

// --- Held ------------------------------------------------------------------------------------------------------------

void ControllerMonsterStateImmobile::Begin(Monster&) { m_controller.Immobilize(); }
void ControllerMonsterStateTrapped::Begin(Monster&) { m_controller.TakeTrap(); }
void ControllerMonsterStateTrapped::EnemyFound(unsigned enemyId) {
    const unsigned skillId = GetController()->ChooseBestSkill(enemyId, true);
    // A skill of 0 means that none suits, and the monster stays trapped without attacking.
    if (skillId != 0) Fight("TrappedAttack", enemyId, skillId);
}

void ControllerMonsterStateTrappedAttack::Begin(Monster&) {
    const unsigned enemyId = GetCurrentEnemy();
    const auto* enemy = ObjectManager::GetObject<Entity>(enemyId);
    // No skill would be used, so the monster goes back to waiting in the trap.
    if (!enemy) return SetState("Trapped");
    UseSkill(enemyId, enemy->GetCoords(), GetCurrentSkillID(), static_cast<unsigned>(GameRand()), {});
}

// --- Struck ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStateSleep::Update(Monster& monster, int elapsedMs) {
    // The share of anger lost in this update. A rate of 0.1 and 500 ms give 0.05, which lowers an
    // anger of 200 to 190. A share of 1 or more removes the player altogether.
    const float share = monster.GetSleepAggressionFalloffRate() * static_cast<float>(elapsedMs) * 0.001f;
    AngerManager& anger = GetController()->GetAngerManager();
    for (const unsigned playerId : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
        if (anger.ShouldRemoveEnemy(playerId, false)) continue;
        const float left = anger.GetAnger(playerId) * (1 - share);
        if (left > 0) {
            anger.SetAnger(playerId, left);
            continue;
        }
        // The target is cleared before its entry is removed, so that it doesn't point to an enemy
        // no longer listed.
        if (anger.GetCurrentTargetNotMostHated() == playerId) anger.ClearCurrentTarget();
        anger.RemoveEnemy(playerId);
    }
}

void ControllerMonsterStateKnockedDown::End(Monster&) { m_controller.RemoveKnockdown(); }

// The monster gets up from the pose in which its ragdoll has come to rest.
void ControllerMonsterStateGettingUp::Update(Monster& monster, int) {
    // Waits until the ragdoll is at rest, and the flag keeps later updates from starting the clip
    // again.
    if (m_hasStarted || monster.PhysicsIsSimulated()) return;
    m_hasStarted = true;
    SkeletalPose pose;
    monster.GetPose(pose);
    if (AnimChannel* channel = monster.GetMeshInstance()->GetAnimChannel(0)) channel->StorePose(pose);
    Play(monster.GetFellFaceDown() ? AnimationSet_Type::GetUpFaceDown : AnimationSet_Type::GetUpFaceUp);
}

// --- Killed ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStateDying::Begin(Monster& monster) {
    // The state can be entered by a monster that is already dead, which mustn't die twice.
    if (monster.IsAlive()) Die(monster.GetOverKilled());
    // Comes before the skill checks, because a monster without a usable dying skill returns there
    // and drops loot as well.
    GetController()->DropLoot();
    const unsigned skillId = GetController()->GetDyingSkillId(), id = monster.GetObjectId();
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!skill || skill->GetReason() != Skill_UseQuery::Available) return;
    const unsigned reference = monster.GetSkillManager().GetSkillReferenceNumber(skillId);
    // The monster is both user and target, at its own position.
    monster.Enqueue(new ActivateSkillConfigCmd(id, reference, id, monster.GetCoords(), "End"));
    GetController()->BeginDyingSkill();
}

// A monster that was loaded dead has already placed its treasure.
void ControllerMonsterStateDead::Begin(Monster&) {
    if (GetController()->WasUpdated()) GetController()->PlaceTreasureProxy();
}

}  // namespace GAME
