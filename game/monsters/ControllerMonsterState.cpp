/*
 * Runs the steps and events that monster states share: calls from the controller arrive here, are
 * checked, and go on to hooks and default reactions that a state can override. The monster is
 * looked up anew for each step, which is dropped when there is none, and most events pass only if
 * the state's `GetNotices` lists them. Two flags link the steps: one, set when a state ends,
 * decides whether its next begin is a resumption; the other holds back the end of a clip while a
 * skill runs on. The remaining methods switch states, judge distances, pick places to go and carry
 * out quest commands.
 */
#include "game/monsters/ControllerMonsterState.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/Chance.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillTargets.h"

namespace GAME {

ControllerMonsterStateBase::ControllerMonsterStateBase(ControllerMonster& controller)
    : ControllerAIStateBase(controller) {}

// The constructor accepts nothing but a ControllerMonster, so the unchecked cast holds.
ControllerMonster& ControllerMonsterStateBase::GetMonsterController() const {
    return static_cast<ControllerMonster&>(m_controller);
}
Monster* ControllerMonsterStateBase::GetMonster() const { return GetMonsterController().GetMonster(); }

// Temporary states are dropped before the switch, so that the monster doesn't come back to one
// that the crowd control has cut short.
void ControllerMonsterStateBase::Suffer(const char* state) {
    ClearTemporaryStates();
    SetState(state);
}

// --- Its steps -------------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::OnBegin() {
    // The flag is read and cleared in one go, even if the monster is gone, so that a later
    // ordinary start isn't taken for a resumption.
    const bool resumes = std::exchange(m_wasPutAside, false);
    // A channel noted in an earlier run of this state must not end a clip in this one.
    m_isChannelling = false;
    if (Monster* monster = GetMonster()) resumes ? Resume(*monster) : Begin(*monster);
}
void ControllerMonsterStateBase::OnUpdate(int elapsedMs) {
    Monster* monster = GetMonster();
    if (!monster) return;
    // True in the first update after a channelled skill has stopped. `HandleEvent` held the end of
    // the clip back until then, and it now takes the place of this update.
    const bool hasChannelled = m_isChannelling && !monster->GetSkillManager().IsRunningSkill();
    if (!hasChannelled) return Update(*monster, elapsedMs);
    // Cleared before the call, so that the end is reported once and not again in the next update.
    m_isChannelling = false;
    ClipEnded(*monster);
}
void ControllerMonsterStateBase::OnEnd() {
    // Noted before the monster is looked up, because the next `OnBegin` needs the answer in any
    // case.
    m_wasPutAside = m_controller.IsPuttingStateAside();
    Monster* monster = GetMonster();
    if (!monster) return;
    // Home moves before `End` runs, so that the state's own clean-up already sees the new spawn
    // point.
    if (UsePathPositionAsHome()) monster->SetSpawnPoint(monster->GetCoords());
    End(*monster);
}
// A channelled skill goes on after its first clip, and the monster with it.
void ControllerMonsterStateBase::HandleEvent(const Name& event) {
    Monster* monster = event == kAnimationEnd ? GetMonster() : nullptr;
    if (!monster) return;
    // If the skill still runs when the clip ends, the flag is set and `ClipEnded` waits for
    // `OnUpdate`. Otherwise it is called right here.
    m_isChannelling = monster->GetSkillManager().IsRunningSkill();
    if (!m_isChannelling) ClipEnded(*monster);
}

// While its skills are switched off, a monster has none to use.
bool ControllerMonsterStateBase::CloseEnoughToUseSkill(unsigned targetId, unsigned skillId) {
    // Only the zero id is refused here. A skill named by its id is still judged by the base class,
    // even while skills are switched off.
    if (skillId == 0 && !GetMonsterController().AreSkillsEnabled()) return false;
    return ControllerAIStateBase::CloseEnoughToUseSkill(targetId, skillId);
}

// --- Events ----------------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::EnemyFound(unsigned enemyId) {
    if (Notices(kEnemyFound)) DefaultEnemyFoundResponse(enemyId);
}
void ControllerMonsterStateBase::ClosestEnemyFound(unsigned enemyId, float distance) {
    if (Notices(kClosestEnemyFound)) DefaultClosestEnemyFoundResponse(enemyId, distance);
}
void ControllerMonsterStateBase::Attacked(unsigned attackerId) {
    if (Notices(kAttacked)) DefaultAttackedResponse(attackerId);
}
void ControllerMonsterStateBase::AllyAttacked(unsigned allyId, unsigned attackerId) {
    if (Notices(kAllyAttacked)) DefaultAllyAttackedResponse(allyId, attackerId);
}

// Called once, when the life gets low. If the monster is stunned or has no enemy, it responds later.
void ControllerMonsterStateBase::LowHealth() {
    const bool canRespond = Notices(kLowHealth) && GetCurrentEnemy() != 0;
    // Written in both cases: a response given now also cancels one that was still due.
    GetMonsterController().SetLowHealthDue(!canRespond);
    if (canRespond) DefaultLowHealthResponse();
}

void ControllerMonsterStateBase::AllyDied(unsigned allyId) {
    if (Notices(kAllyDied)) DefaultAllyDiedResponse(allyId);
}
void ControllerMonsterStateBase::AllyNeedsHelp(unsigned enemyId, unsigned otherId) {
    if (Notices(kAllyNeedsHelp)) DefaultAllyNeedsHelpResponse(enemyId, otherId);
}
void ControllerMonsterStateBase::RequestAttack(unsigned requesterId, unsigned targetId) {
    // An order that the state doesn't take is kept by the controller. An attack is stored with its
    // target and an empty place, a move with target 0 and its place.
    if (!Notices(kRequestAttack)) return GetMonsterController().PutOffOrder({requesterId, targetId, {}});
    DefaultRequestAttackResponse(requesterId, targetId);
}
void ControllerMonsterStateBase::RequestMove(unsigned requesterId, const WorldVec3& place) {
    if (!Notices(kRequestMove)) return GetMonsterController().PutOffOrder({requesterId, 0, place});
    DefaultRequestMoveResponse(requesterId, place);
}
void ControllerMonsterStateBase::Confused(int ms) {
    if (Notices(kConfused)) DefaultConfusedResponse(ms);
}
void ControllerMonsterStateBase::ProjectileNotification(unsigned projectileId) {
    if (Notices(kProjectile)) DefaultProjectileNotificationResponse(projectileId);
}

// --- Shortcuts -------------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::Run(const Monster& monster, const WorldVec3& place) {
    MoveTo(place, 0, 0, AnimationSet_Type::Run, monster.GetRunSpeed());
}
void ControllerMonsterStateBase::Play(AnimationSet_Type type, bool loop) {
    PlayAnimation(type, Name::noName, 1, loop, 0);
}
void ControllerMonsterStateBase::Fight(const char* state, unsigned enemyId, unsigned skillId) {
    SetState(state, ControllerAIStateData::ForEnemy(enemyId, skillId));
}
// The skill is chosen for this enemy before the switch and travels to the new state in its data.
void ControllerMonsterStateBase::Pursue(unsigned enemyId) {
    Fight("Pursue", enemyId, GetMonsterController().ChooseBestSkill(enemyId, false));
}

// A follower returns to its leader, but first finishes the enemy that it was told to attack.
void ControllerMonsterStateBase::GoOn() {
    const Monster* monster = GetMonster();
    const unsigned chosenId = GetMonsterController().GetAngerManager().GetMostHatedEnemyId();
    // The most hated enemy stands for the order. Without a leader, or once that enemy is no longer
    // valid, the monster returns.
    const bool hasOrder = monster && monster->GetLeader() != 0 && GetMonsterController().IsEnemyValid(chosenId);
    if (hasOrder) return Pursue(chosenId);
    SetState("Return");
}

void ControllerMonsterStateBase::UseSkillOnAlly(unsigned allyId, unsigned skillId) {
    AddTemporaryState("UseSkillOnAlly", ControllerAIStateData::ForAlly(allyId, skillId));
}

// A skill id of 0 covers both cases, that no buff is wanted and that none is available. To buff
// itself, the monster is passed as its own ally.
bool ControllerMonsterStateBase::BuffSelf() {
    const unsigned skillId = ShouldBuffSelf() ? GetMonsterController().ChooseBestBuffSelfSkill() : 0;
    if (skillId != 0) UseSkillOnAlly(m_controller.GetParentId(), skillId);
    return skillId != 0;
}

// On false the state is unchanged, so the caller must choose what to do next.
bool ControllerMonsterStateBase::GoToLeader(const Monster& monster) {
    const unsigned leaderId = monster.GetLeader();
    if (!IsAlive(leaderId)) return false;
    SetState("DefendLeader", ControllerAIStateData::ForAlly(leaderId));
    return true;
}

// "RoamDistance" is measured without the height. It may be longer than the leash.
bool ControllerMonsterStateBase::IsWhereItStrolls(const Monster& monster) const {
    const ControllerMonster& controller = GetMonsterController();
    // A monster that doesn't roam has range 0 and must stand within `kArrived` of its spawn point.
    // With a roam distance of 10, a monster 6 away in x and 8 in z is exactly 10 away and still
    // counts as being there.
    const float range = controller.GetRoamBehavior() == RoamBehavior::Roam ? controller.GetRoamDistance() : 0;
    const Vec3 way = monster.GetCoords() - monster.GetSpawnPoint();
    return std::hypot(way.x, way.z) <= range + kArrived;
}

// A monster that wasn't restored doesn't count as strayed, however far from home it is.
bool ControllerMonsterStateBase::HasStrayed(const Monster& monster) const {
    return monster.WasRestored() && !IsWhereItStrolls(monster);
}

Entity* ControllerMonsterStateBase::FindLeader(unsigned id, const char* state) {
    // Id 0 is the ordinary case of having no leader. It is answered before the lookup, which would
    // log it.
    return id == 0 ? nullptr : ValidateObjectId(id, state);
}

bool ControllerMonsterStateBase::TeleportToFarLeader(Monster& monster) {
    ControllerMonster& controller = GetMonsterController();
    const float limit = controller.GetTeleportToLeaderDistance();
    auto* leader = ObjectManager::GetObject<Character>(monster.GetLeader());
    // A limit of 0 switches teleporting off.
    if (limit == 0 || !leader || !controller.CanMove()) return false;
    if (World::GetDistance(leader->GetCoords(), monster.GetCoords()) <= limit) return false;
    // A charmed monster isn't taken through a portal: when the charm ends, it would be an enemy there, far from home.
    if (monster.IsCharmed() && HasLeftThroughPortal(*leader, monster.GetCoords())) return false;
    controller.TeleportToLeader(leader);
    // Measured again, because the first teleport may have left the monster out of reach. The
    // second one aims at the leader's own position.
    const bool isLeftBehind = World::GetDistance(leader->GetCoords(), monster.GetCoords()) > limit;
    if (isLeftBehind && leader->IsInWorld()) controller.TeleportAndRest(leader->GetCoords());  // no room beside him
    // True says that the monster was too far away and was teleported, so the caller should not go
    // on with its old plan.
    return true;
}

bool ControllerMonsterStateBase::PickMovePoint(WorldVec3& out, const Monster& monster, float minRadius,
                                               const WorldVec3& centre, float maxRadius, float minDistance) const {
    return PickRandomMovePoint(out, monster, minRadius, centre, maxRadius, minDistance,
                               GetMonsterController().GetMaxYViewDistance());
}

// The direction is slightly randomized, so that a crowd scatters.
WorldVec3 ControllerMonsterStateBase::PickPointAwayFrom(const Monster& monster, const Entity& enemy) const {
    // Gives a number from -1 to 1.
    const auto draw = [] { return 2 * RandomFraction() - 1; };
    // The way leads from the enemy through the monster. With a flee distance of 10 straight along
    // x, the draws turn (10, 0, 0) into an x between 9 and 11 and a z between -1 and 1. The height
    // is left to the floor.
    Vec3 way = World::GetDirection(enemy.GetCoords(), monster.GetCoords()) * GetMonsterController().GetFleeDistance();
    way.z += draw();
    way.x += draw();
    WorldVec3 place = monster.GetCoords();
    place.TranslateToFloor(way);
    return place;
}

bool PickRandomMovePoint(WorldVec3& out, const Character& character, float minRadius, const WorldVec3& centre,
                         float maxRadius, float minDistance, float maxHeight) {
    constexpr int kMaxTries = 5;
    const auto isLoaded = [](const Region* region) { return region && region->IsLevelLoaded(); };
    const WorldVec3& start = character.GetCoords();
    // Without a loaded level under the character no try can succeed, so none is made and `out`
    // stays untouched.
    if (!isLoaded(start.GetRegion())) return false;
    for (int i = 0; i < kMaxTries; ++i) {
        // With radii 2 and 6, a draw of 0.25 gives 0.25 * 4 + 2 = 3. The radius is drawn evenly,
        // not the area, so points lie denser towards the inner radius.
        const float radius = RandomFraction() * (maxRadius - minRadius) + minRadius;
        const float angle = RandomFraction() * 2 * std::numbers::pi_v<float>;
        // Each try starts from the centre again, as the previous one has moved `out`. After a
        // failure `out` may hold a rejected point and must not be used.
        out = centre;
        if (!out.TranslateToFloor({radius * std::sin(angle), radius, radius * std::cos(angle)})) continue;
        if (!isLoaded(out.GetRegion())) continue;
        // Height and distance are measured from the character, whereas the radii are measured from
        // the centre.
        const Vec3 way = out - start;
        const bool isLevel = maxHeight == 0 || std::abs(way.y) < maxHeight;
        // The question whether the character can get there comes last, so it is asked only for
        // points that pass the simple comparisons.
        if (isLevel && way.Length() > minDistance && character.CanMoveTo(out)) return true;
    }
    return false;
}

// --- Effects on the monster ------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::SkillUsed(unsigned skillId) { GetMonsterController().SkillUsed(skillId); }

// Panic isn't filtered by `GetNotices`. A state that should take it differently has to override
// this method, and can still call the default.
void ControllerMonsterStateBase::Panic(unsigned attackerId) { DefaultPanicResponse(attackerId); }
void ControllerMonsterStateBase::DefaultPanicResponse(unsigned attackerId) {
    SetState("Panic", ControllerAIStateData::ForEnemy(attackerId));
}

// --- Quest commands --------------------------------------------------------------------------------------------------

void ControllerMonsterStateBase::QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place) {
    // Quest commands skip `GetNotices` as well: each goes straight to its default unless the state
    // overrides it.
    DefaultQuestCommandMoveResponse(idTag, targetId, place);
}
void ControllerMonsterStateBase::QuestCommandWalk(unsigned targetId, const WorldVec3& place) {
    DefaultQuestCommandWalkResponse(targetId, place);
}
void ControllerMonsterStateBase::QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type,
                                                           bool looping) {
    DefaultQuestCommandPlayAnimationResponse(idTag, type, looping);
}
void ControllerMonsterStateBase::QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned placeId) {
    DefaultQuestCommandUseSkillResponse(skillId, targetId, placeId);
}

void ControllerMonsterStateBase::DefaultQuestCommandMoveResponse(const std::string& idTag, unsigned,
                                                                 const WorldVec3& place) {
    const Monster* monster = GetMonster();
    if (!monster) return;
    // Tested before anything is stored, so a refused command leaves the current state, the move
    // point and the tag as they were.
    if (!monster->CanMoveTo(place)) {
        gEngine->Log(kLogFailure, "Quest cannot move %s to point", monster->GetObjectName().c_str());
        return;
    }
    // The point and the tag are handed to the controller before the switch, so that the new state
    // finds them when it begins.
    m_controller.SetMoveTerrainPoint(place);
    m_controller.SetQuestMoveIdTagNext(idTag);
    SetState("QuestMove");
}

void ControllerMonsterStateBase::DefaultQuestCommandWalkResponse(unsigned, const WorldVec3& place) {
    const Monster* monster = GetMonster();
    // Unlike a move, a walk has no tag to pass on, and its refusal isn't logged.
    if (!monster || !monster->CanMoveTo(place)) return;
    m_controller.SetMoveTerrainPoint(place);
    SetState("QuestWalk");
}

void ControllerMonsterStateBase::DefaultQuestCommandPlayAnimationResponse(const std::string& idTag,
                                                                          AnimationSet_Type type, bool looping) {
    // As with a move, the controller gets the tag and the clip first and the state changes last.
    m_controller.SetQuestAnimationIdTag(idTag);
    m_controller.SetQuestAnimation(type, looping);
    SetState("QuestPlayAnimation");
}

void ControllerMonsterStateBase::DefaultQuestCommandUseSkillResponse(unsigned skillId, unsigned targetId,
                                                                     unsigned placeId) {
    // The place is given as the id of an entity, of which only the coordinates are used. If it no
    // longer exists, the state receives default coordinates.
    const auto* place = ObjectManager::GetObject<Entity>(placeId);
    SetState("QuestUseSkill", {targetId, targetId, skillId, place ? place->GetCoords() : WorldCoords()});
}

}  // namespace GAME
