// The default reactions of monsters to enemies, friends, commands and projectiles, which states may override.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/Chance.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/ControllerMonsterState.h"
#include "game/monsters/Monster.h"
#include "game/monsters/MonsterControllers.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// --- Enemies ---------------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::DefaultEnemyFoundResponse(unsigned enemyId) {
    // Below this difference in anger the enemy still counts as new, so the alert animation may
    // play; at 15 or more just the sound is left.
    constexpr float kFamiliar = 15;  // anger
    Monster* monster = GetMonster();
    if (!monster || enemyId == GetCurrentEnemy()) return;
    ControllerMonster& controller = GetMonsterController();
    // The pursuit is begun before the buffs, so the test below sees the state that all three calls
    // have left behind.
    Pursue(enemyId);
    BuffSelf();
    BuffAlly();

    if (controller.IsInState("Pursue")) {
        const auto* enemy = ObjectManager::GetObject<Entity>(enemyId);
        // Every condition must hold for the animation. If one fails, even just the roll, the
        // branch below makes its own roll for the sound alone, so an enemy nearer than the alert
        // distance can still be greeted with a shout.
        if (RollPercent(monster->GetAlertAnimChance()) && monster->CanPlayAnimation(AnimationSet_Type::Alert) &&
            enemy && World::GetDistance(monster->GetCoords(), enemy->GetCoords()) > gGameEngine->GetAlertDistance() &&
            controller.GetAngerManager().GetAngerDiff(enemyId) < kFamiliar) {
            // The alert is added as a temporary state on top of the pursuit that has just begun;
            // SetState would replace that pursuit.
            AddTemporaryState("AlertBeforePursue", ControllerAIStateData::ForEnemy(enemyId));
            monster->PlayNetSound(monster->GetAlertSound());
        } else if (RollPercent(monster->GetAlertSoundChance()) && controller.ShouldPlayRallyOrAlert()) {
            monster->PlayNetSound(monster->GetAlertSound());
        }
    }
    // This doesn't depend on the state test above. The early return for the current enemy keeps
    // repeated sightings of it from calling again.
    if (controller.GetLeaderBehavior() == LeaderBehavior::WhenEnemyIsSeen) CallForFollowers();
}

// Being called is what counts as close here; the distance isn't compared with anything.
void ControllerMonsterStateBase::DefaultClosestEnemyFoundResponse(unsigned enemyId, float) {
    ControllerMonster& controller = GetMonsterController();
    if (controller.GetFleeBehavior() == FleeBehavior::WhenEnemyIsClose && controller.CanFlee()) {
        Fight("Flee", enemyId, 0);
    }
}

void ControllerMonsterStateBase::DefaultAttackedResponse(unsigned attackerId) {
    ControllerMonster& controller = GetMonsterController();
    // With enemy 7, a hit by 7 ends here, while a hit by 9 goes on to the reactions below. None of
    // them turns the monster on the new attacker: it can call followers, buff itself or flee.
    if (attackerId == GetCurrentEnemy()) return;
    if (controller.GetLeaderBehavior() == LeaderBehavior::OnDamage) CallForFollowers();
    if (controller.GetBuffSelfBehavior() == SkillUseBehavior::WhenEnemyIsSeen) BuffSelf();
    if (controller.GetFleeBehavior() == FleeBehavior::OnDamage && controller.CanFlee()) Fight("Flee", attackerId, 0);
}

void ControllerMonsterStateBase::DefaultLowHealthResponse() {
    ControllerMonster& controller = GetMonsterController();
    const unsigned enemyId = GetCurrentEnemy();
    // Fleeing comes before going berserk and needs no enemy. A monster that should flee but can't
    // at the moment falls through to its berserk skill, which does need one to pursue.
    if (controller.GetFleeBehavior() == FleeBehavior::OnLowHealth && controller.CanFlee()) {
        Fight("Flee", enemyId, 0);
    } else if (controller.GetBerserkSkillId() != 0 && enemyId != 0) {
        // The skill is made due first, so that it is already set when the pursuit begins.
        controller.SetDueSkill(controller.GetBerserkSkillId());
        Pursue(enemyId);
    }
}

void ControllerMonsterStateBase::DefaultProjectileNotificationResponse(unsigned projectileId) {
    constexpr float kTolerance = 0.1f;
    const ControllerMonster& controller = GetMonsterController();
    // The roll comes first: if it fails, the projectile isn't even looked up and the null test
    // below ends the reaction.
    const bool dodges = RollPercent(controller.GetChances().dodge);
    const Monster* monster = GetMonster();
    const auto* projectile = dodges ? ObjectManager::GetObject<ProjectileBase>(projectileId) : nullptr;
    if (!monster || !projectile) return;
    // The distance is measured to where the shot was launched, not to where the projectile is now.
    // With extents of 1 and a minimum of 5, a shot from 5.5 away isn't dodged, but one from 6 may
    // be.
    const float distance = World::GetDistance(monster->GetCoords(), projectile->GetInfo().launchCoords);
    if (distance < monster->GetExtents() + controller.GetMinDodgeDistance()) return;
    const float side = controller.GetDodgeDistance();
    WorldVec3 place;
    // With a dodge distance of 3 the last two arguments are 3 and 2.9, which leaves the search a
    // little play. If it finds no place, the monster stays in its present state.
    if (!PickMovePoint(place, *monster, side, monster->GetCoords(), side, side - kTolerance)) return;
    // The current enemy and ally go along in the state data, so the dodge doesn't lose them.
    SetState("DodgeAttack", {GetCurrentEnemy(), GetCurrentAlly(), /*skillId=*/0, place});
}

void ControllerMonsterStateBase::DefaultConfusedResponse(int ms) {
    // A confusion that isn't longer than the stored time changes nothing: with 3000 stored, 2000
    // is ignored, while 5000 is stored and enters the state anew. The time is set before SetState
    // so that the state finds it when it begins.
    if (GetMonsterController().GetConfusedTime() >= ms) return;
    GetMonsterController().SetConfusedTime(ms);
    SetState("Confused");
}

// --- Friends ---------------------------------------------------------------------------------------------------------

// An enemy that was chosen for the monster comes before those who attack its friends.
void ControllerMonsterStateBase::DefaultAllyAttackedResponse(unsigned allyId, unsigned attackerId) {
    constexpr float kAnger = 100;
    ControllerMonster& controller = GetMonsterController();
    const unsigned enemyId = GetCurrentEnemy();  // 0 during a heal
    // The enemy and this flag are read before the heal is tried, so the tests below judge the
    // enemy that the monster had when its friend was hit, whatever the heal does to its state.
    const bool isChosen = controller.IsChosenEnemy(enemyId);
    const bool heals = HealAllyWhenAttacked(allyId);
    // The heal above doesn't depend on this roll: a monster that ignores the distress call may
    // still have healed its friend.
    if (!RollPercent(controller.GetChanceToRespondToDistressCall()) || attackerId == enemyId || isChosen ||
        !controller.IsEnemyValid(attackerId) || !controller.ShouldCareAboutDistressCall(allyId)) {
        return;
    }
    // The anger is added before the skill is chosen and the pursuit begins, so both already find
    // the attacker hated.
    controller.GetAngerManager().AddAnger(attackerId, kAnger, true);
    SetState("Pursue", {attackerId, allyId, controller.ChooseBestSkill(attackerId, false), /*pointOfInterest=*/{}});
    // BuffSelf stands first so that it is tried even after a heal. The sound is played only if
    // neither happened.
    if (!BuffSelf() && !heals) PlayRampageSound();
}

void ControllerMonsterStateBase::DefaultAllyNeedsHelpResponse(unsigned enemyId, unsigned) {
    ControllerMonster& controller = GetMonsterController();
    if (!RollPercent(controller.GetChanceToRespondToDistressCall())) return;
    // The two buffs are tried in separate statements because a single || would skip the second
    // once the first succeeds. They come before the enemy is checked, so they are used even if it
    // turns out to be invalid.
    const bool buffsAlly = BuffAlly();
    const bool buffsSelf = controller.GetBuffSelfBehavior() == SkillUseBehavior::WhenEnemyIsSeen && BuffSelf();
    if (!controller.IsEnemyValid(enemyId)) return;
    if (!buffsAlly && !buffsSelf) PlayRampageSound();
    Pursue(enemyId);
}

void ControllerMonsterStateBase::DefaultAllyDiedResponse(unsigned allyId) {
    const Monster* monster = GetMonster();
    if (monster && allyId != 0 && monster->GetLeader() == allyId) JoinLeader(0);
}

// True means that the heal has been ordered, not that it has already worked. The caller then
// leaves out the rampage sound.
bool ControllerMonsterStateBase::HealAllyWhenAttacked(unsigned allyId) {
    const ControllerMonster& controller = GetMonsterController();
    const auto* ally = ObjectManager::GetObject<Character>(allyId);
    const Monster* monster = GetMonster();
    if (!ally || !monster || controller.GetHealSkillId() == 0 || !controller.ShouldHealAlly(allyId)) return false;
    const unsigned percentage = allyId == monster->GetLeader() ? controller.GetHealLeaderHealthPercentage()
                                                               : controller.GetHealAllyHealthPercentage();
    // With a life limit of 200 and 50 percent this is 100: a friend with 99 is healed, one with
    // exactly 100 isn't.
    const float least = ally->GetLifeLimit() * static_cast<float>(percentage) * 0.01f;
    // Negative life counts as 0. Otherwise a percentage of 0, which means no healing, would still
    // let through a friend whose life is below zero.
    if (std::max(ally->GetCurrentLife(), 0.0f) >= least) return false;
    if (ControllerMonster::IsUnavailable(controller.GetHealSkillId())) return false;
    UseSkillOnAlly(allyId, controller.GetHealSkillId());
    return true;
}

// Everything but Never passes here. Callers that want a buff only for WhenEnemyIsSeen test for
// that themselves before they call BuffSelf.
bool ControllerMonsterStateBase::ShouldBuffSelf() const {
    return GetMonsterController().GetBuffSelfBehavior() != SkillUseBehavior::Never;
}

bool ControllerMonsterStateBase::BuffAlly() {
    const ControllerMonster& controller = GetMonsterController();
    if (controller.GetBuffAllyBehavior() != SkillUseBehavior::WhenEnemyIsSeen) return false;
    const auto* skill = ObjectManager::GetObject<Skill>(controller.GetBuffOtherSkillId());
    if (!skill || !skill->IsSkillEnabled()) return false;
    // One friend is chosen, and the skill has the last word on it. If the skill refuses that
    // friend, no other is tried.
    const unsigned allyId = controller.ChooseBestAllyToBuff(skill->GetBuffSkillName());
    if (allyId == 0 || !skill->IsValidTarget(allyId)) return false;
    UseSkillOnAlly(allyId, skill->GetObjectId());
    return true;
}

void ControllerMonsterStateBase::PlayRampageSound() {
    Monster* monster = GetMonster();
    if (monster && RollPercent(monster->GetRampageSoundChance())) monster->PlayNetSound(monster->GetRampageSound());
}

// --- Leaders and followers -------------------------------------------------------------------------------------------

namespace {

bool LiesInAmbush(const Character& character) {
    // The cast gives null for monsters with another kind of controller, so a normal monster that
    // is in its own Startup state isn't taken for one in ambush.
    const auto* controller = character.GetControllerAs<ControllerMonsterHidden>();
    return controller && controller->IsInState("Startup");
}

}  // namespace

// Only the server's monsters call for followers, so the clients are told of the follower's new faction. Monsters in
// ambush aren't called: when one pops out later, it would leave its enemy for a leader who is long gone.
void ControllerMonsterStateBase::CallForFollowers() {
    ControllerMonster& controller = GetMonsterController();
    const Monster* monster = GetMonster();
    if (!monster || controller.GetFollowersJoined() >= controller.GetMaxFollowers()) return;
    const Sphere reach{monster->GetCoords().GetRegionPosition(), controller.GetLeaderDistance()};
    std::vector<Character*> friends;
    controller.GetCharactersInSphere(friends, monster->GetRegion(), reach, /*foes=*/false, /*includePets=*/true);
    // Left out are characters that aren't monsters, those led by a player, those that lead this
    // monster, since the two would then lead each other, and those in ambush.
    std::erase_if(friends, [monster](const Character* other) {
        return !DynamicCast<Monster>(other) || ObjectManager::GetObject<Player>(other->GetLeader()) ||
               monster->IsLedBy(other->GetObjectId()) || LiesInAmbush(*other);
    });
    for (Character* follower : friends) {
        // The limit is tested again for each friend because the count grows in the loop: with a
        // maximum of 3 and 1 already joined, two of five friends join.
        if (controller.GetFollowersJoined() >= controller.GetMaxFollowers()) return;
        follower->JoinMe(monster->GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        // This must follow JoinMe, or the clients would be sent the old faction.
        if (gEngine->IsNetworkServer()) GetConnections().GetReplicator().SendAgain(follower->GetObjectId());
        controller.SetFollowersJoined(controller.GetFollowersJoined() + 1);
    }
}

// Leader 0 is ignored: a monster notices by itself that its leader is gone, and a player's pet is removed with its
// master.
void ControllerMonsterStateBase::JoinLeader(unsigned leaderId) {
    Monster* monster = GetMonster();
    if (monster && leaderId != 0 && monster->GetLeader() != leaderId)
        monster->JoinMe(leaderId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
}

void ControllerMonsterStateBase::DefaultRequestAttackResponse(unsigned requesterId, unsigned targetId) {
    const Monster* monster = GetMonster();
    // Requester 0 is refused before the comparison below, where it would match a monster whose
    // leader is 0.
    if (!monster || requesterId == 0) return;
    if (requesterId != monster->GetObjectId() && requesterId != monster->GetLeader()) return;
    if (!GetMonsterController().IsEnemyValid(targetId)) return;
    // These three run even if the monster goes on with its present attack, so the target is also
    // its most hated enemy afterwards.
    GetMonsterController().ForgetOrder();
    GetMonsterController().SetMostHatedEnemy(targetId);
    GetMonsterController().GetAngerManager().ClearCurrentTarget();
    // An order to attack the enemy that it already strikes would only interrupt its attack.
    if (targetId != GetCurrentEnemy() || !GetMonsterController().IsInState("Attack")) Pursue(targetId);
}

void ControllerMonsterStateBase::DefaultRequestMoveResponse(unsigned requesterId, const WorldVec3& place) {
    const Monster* monster = GetMonster();
    // Unlike an attack, a move can be ordered by the leader alone, not by the monster itself.
    if (!monster || requesterId == 0 || requesterId != monster->GetLeader()) return;
    GetMonsterController().ForgetOrder();
    // The anger is dropped so that old enemies don't draw the monster away from the move.
    GetMonsterController().ClearAnger();
    // The state data names only the requester, so the place goes through the controller and must
    // be set before the state begins.
    m_controller.SetMoveTerrainPoint(place);
    SetState("Move", ControllerAIStateData::ForAlly(requesterId));
}

bool ControllerMonsterStateBase::DefaultRequestConversationResponse(unsigned askerId) {
    const Object* asker = ObjectManager::GetObject(askerId);
    if (!asker) return false;
    const Monster* monster = GetMonster();
    const auto* character = DynamicCast<Character>(asker);
    // Askers that aren't characters, and the monster itself, skip the test for foes.
    if (monster && character && character != monster &&
        gGameEngine->GetFactionManager()->IsFoe(monster, character, false)) {
        return false;
    }
    SetState("Roam", ControllerAIStateData::ForAlly(askerId));
    return true;
}

}  // namespace GAME
