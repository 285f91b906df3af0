/*
 * Gives the states of an AI controller their common tools: issuing actions, changing state, using
 * skills and looking at the surroundings. Actions and state changes go to the controller, which
 * also holds the current enemy, skill and point of interest read back here. A skill use passes a
 * sight test first; if that fails, the character looks for another place or changes state instead
 * of attacking. Searches start from the character and yield an empty list, null or -1 if it can't
 * be found.
 */
#include "game/character/controller/ControllerAIStateBase.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerAI.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/DynamicBarrier.h"

namespace GAME {

Character* ControllerAIStateBase::FindCharacter() const {
    // Looked up by id at each call instead of being kept as a pointer, so the result may be null
    // and callers must test it.
    return ObjectManager::GetObject<Character>(m_controller.GetParentId());
}

// --- Forwarded to the controller -------------------------------------------------------------------------------------

void ControllerAIStateBase::Idle() { m_controller.Idle(); }
void ControllerAIStateBase::LongIdle() { m_controller.LongIdle(); }
void ControllerAIStateBase::MoveTo(const WorldVec3& place, unsigned targetId, unsigned skillId,
                                   AnimationSet_Type animation, float speed) {
    m_controller.MoveTo(place, targetId, skillId, animation, speed);
}
void ControllerAIStateBase::WalkTo(const WorldVec3& place, unsigned targetId) { m_controller.WalkTo(place, targetId); }
void ControllerAIStateBase::PickUp(unsigned itemId) { m_controller.PickUp(itemId); }
void ControllerAIStateBase::Use(unsigned objectId) { m_controller.Use(objectId); }
void ControllerAIStateBase::TakeStun() { m_controller.TakeStun(); }
void ControllerAIStateBase::TakeKnockdown() { m_controller.TakeKnockdown(); }
void ControllerAIStateBase::TakeHit() { m_controller.TakeHit(); }
void ControllerAIStateBase::TakeSleep() { m_controller.TakeSleep(); }
void ControllerAIStateBase::Chat(unsigned partnerId) { m_controller.Chat(partnerId); }
void ControllerAIStateBase::LookAt(unsigned targetId) { m_controller.LookAt(targetId); }
void ControllerAIStateBase::PlayAnimation(AnimationSet_Type type, const Name& name, float speed, bool loop,
                                          unsigned iteration) {
    m_controller.PlayAnimation(type, name, speed, loop, iteration);
}
void ControllerAIStateBase::Die(bool overkilled) { m_controller.Die(overkilled); }
void ControllerAIStateBase::KillMe(bool overkilled) { m_controller.KillMe(overkilled); }

void ControllerAIStateBase::SetState(std::string_view name, const ControllerAIStateData& data) {
    m_controller.SetState(name, data);
}
void ControllerAIStateBase::AddTemporaryState(std::string_view name, const ControllerAIStateData& data) {
    m_controller.AddTemporaryState(name, data);
}
void ControllerAIStateBase::ClearTemporaryStates() { m_controller.ClearTemporaryStates(); }
unsigned ControllerAIStateBase::GetCurrentEnemy() const { return m_controller.GetCurrentEnemy(); }
unsigned ControllerAIStateBase::GetCurrentAlly() const { return m_controller.GetCurrentAlly(); }
unsigned ControllerAIStateBase::GetCurrentSkillID() const { return m_controller.GetCurrentSkillID(); }
const WorldVec3& ControllerAIStateBase::GetPointOfInterest() const { return m_controller.GetCurrentPointOfInterest(); }
float ControllerAIStateBase::GetViewDistance() const { return m_controller.GetViewDistance(); }

// --- Events ----------------------------------------------------------------------------------------------------------

void ControllerAIStateBase::StunMe(int ms) {
    // Cleared first, because a state set while temporary states run is swapped in without OnEnd
    // and OnBegin. KnockMeDown and CharacterIsDead keep the same order.
    ClearTemporaryStates();
    SetState("Stunned", ControllerAIStateData::ForStun(ms));
}

void ControllerAIStateBase::KnockMeDown() {
    ClearTemporaryStates();
    SetState("KnockedDown");
}

void ControllerAIStateBase::CharacterIsDead() {
    ClearTemporaryStates();
    SetState("Dead");
}

// --- Using a skill ---------------------------------------------------------------------------------------------------

bool ControllerAIStateBase::CloseEnoughToUseSkill(unsigned targetId, unsigned skillId) {
    const Character* character = FindCharacter();
    if (!character) return false;
    const char* name = character->GetObjectName().c_str();
    // A missing skill or target is logged and counts as not close enough.
    if (!ObjectManager::GetObject<Skill>(skillId)) {
        gEngine->Log(kLogInvalid,
                     "ControllerAIState::CloseEnoughToUseSkill() - invalid skill used by %s.  This is most likely a "
                     "database record issue.",
                     name);
        return false;
    }
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (!target) {
        gEngine->Log(kLogInvalid,
                     "ControllerAIState::CloseEnoughToUseSkill() - invalid enemy being attacked by %s, target id %u",
                     name, targetId);
        return false;
    }
    const float reach = Character::GetTargetDistance(character->GetObjectId(), targetId, skillId);
    const float distance = World::GetDistance(target->GetCoords(), character->GetCoords());
    // The tolerance is virtual, so a state can adjust it per target. With the default of 0.5 and a
    // reach of 3, a target at 3.5 still counts and one at 3.6 doesn't.
    return distance <= GetSkillUseTolerance(targetId) + reach;
}

void ControllerAIStateBase::UseSkill(unsigned targetId, const WorldVec3& target, unsigned skillId, unsigned seed,
                                     const TargetLeadingData& leading) {
    const Character* character = FindCharacter();
    if (!character) return;
    // A blocked character leaves here, so SkillUsed is called only when the attack has been passed
    // on.
    if (IsSightBlocked(*character, targetId, target)) return Reposition(*character, target);
    m_controller.UseSkill(targetId, target, character->GetSkillManager().GetSkillReferenceNumber(skillId), seed,
                          leading);
    SkillUsed(skillId);
}

bool ControllerAIStateBase::IsSightBlocked(const Character& user, unsigned targetId, const WorldVec3& target) const {
    const auto* skill = ObjectManager::GetObject<Skill>(GetCurrentSkillID());
    // Seeing either the target object or the aimed point is enough. A skill that needs no line of
    // sight, or a current skill id that finds no skill, never blocks.
    return skill && skill->GetRequiresLOS() && !skill->IsTargetInLOS(user, targetId) &&
           !skill->IsTargetInLOS(user, target);
}

// Tries places on the half circle around the target that lies on the character's side. A held character doesn't change
// its state, which must hear when the hold ends.
void ControllerAIStateBase::Reposition(const Character& character, const WorldVec3& target) {
    // A step is 36 degrees, so the half circle has six places from 0 to 180 degrees, of which at
    // most five are tried.
    constexpr float kHalfTurn = std::numbers::pi_v<float>, kStep = kHalfTurn / 5;
    constexpr int kMaxTries = 5;
    // Dereferenced without a test, because UseSkill comes here only after IsSightBlocked has found
    // this same skill.
    const auto& skill = *ObjectManager::GetObject<Skill>(GetCurrentSkillID());
    if (character.IsImmobilized()) return;
    if (!m_controller.CanMove()) return SetState("Return");

    Vec3 towards = character.GetCoords() - target;
    towards.y = 0;
    // Must be taken before Normalize makes the length 1. The new place is no farther out than the
    // character already stands: with a range of 10, a level distance of 14 gives 10, and one of 6
    // stays 6.
    const float radius = std::min(skill.GetRange(), towards.Length());
    towards.Normalize();
    // A quarter turn from towards in the level plane. The angles 0 and 180 lie to the target's
    // sides, and those between lean towards the character.
    const Vec3 sideways{-towards.z, 0, towards.x};
    float angle = static_cast<float>(RandomInRange(0, 5)) * kStep;
    for (int i = 0; i < kMaxTries; ++i) {
        WorldVec3 place = target;
        if (place.TranslateToFloor((towards * std::sin(angle) + sideways * std::cos(angle)) * radius)) {
            // Sight is tested from the height of the centre of mass, but CanMoveTo and MoveTo need
            // the place on the floor, so a copy is raised.
            WorldVec3 eye = place;
            eye.TranslateInRegion({0, character.GetCenterOfMass().y, 0});
            if (skill.IsTargetInLOS(eye, target) && character.CanMoveTo(place))
                return MoveTo(place, 0, 0, AnimationSet_Type::Run, 1);
        }
        angle += kStep;
        // Wraps to the other end of the half circle: a start at 108 degrees tries 108, 144, 180, 0
        // and 36.
        if (angle > kHalfTurn) angle = 0;
    }
    // No place was suitable. A character with a leader gives up the attack position, while others
    // take the current enemy and skill along into the next state.
    if (character.GetLeader() != 0) return SetState("Return");
    SetState("RepositionForAttack", ControllerAIStateData::ForEnemy(GetCurrentEnemy(), GetCurrentSkillID()));
}

// --- Looking around --------------------------------------------------------------------------------------------------

Entity* ControllerAIStateBase::ValidateObjectId(unsigned id, const std::string& context) {
    auto* entity = ObjectManager::GetObject<Entity>(id);
    // Logging doesn't replace the caller's own check, as null is still returned.
    if (!entity) gEngine->Log(kLogInvalid, "%s Error - invalid Object ID.", context.c_str());
    return entity;
}

bool ControllerAIStateBase::IsAlive(unsigned characterId) {
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    return character && character->IsAlive();
}

// The search buffer is static, so that looking around allocates nothing.
template <class Test>
void ControllerAIStateBase::FindCharactersInSight(std::vector<Character*>& out, Test test) const {
    static std::vector<Entity*> s_lastNearby;
    out.clear();
    const Character* self = FindCharacter();
    if (!self || !self->GetRegion()) return;
    // Moved out during the search, so that a nested search from within the test couldn't clear the
    // vector being walked. The move at the end hands its capacity back for the next call.
    std::vector<Entity*> nearby = std::move(s_lastNearby);
    nearby.clear();
    GetEntitiesInSphere(nearby, self->GetRegion(), {self->GetCoords().GetRegionPosition(), GetViewDistance()});
    for (Entity* entity : nearby) {
        auto* other = entity == self ? nullptr : DynamicCast<Character>(entity);
        if (other && test(*self, *other)) out.push_back(other);
    }
    s_lastNearby = std::move(nearby);
}

void ControllerAIStateBase::FindAlliesInSight(std::vector<Character*>& out) const {
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    FindCharactersInSight(
        out, [&](const Character& self, const Character& other) { return factions.IsFriend(&self, &other); });
}

void ControllerAIStateBase::FindEnemiesInSight(std::vector<Character*>& out) const {
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    FindCharactersInSight(
        out, [&](const Character& self, const Character& other) { return factions.IsFoe(&self, &other, false); });
}

void ControllerAIStateBase::FindAlliesOfType(std::vector<Character*>& out, const std::string& recordName) const {
    // Slash and backslash count as the same letter, but case still matters. The record name alone
    // decides here; no faction is asked.
    constexpr auto isSameLetter = [](char a, char b) { return (a == '/' ? '\\' : a) == (b == '/' ? '\\' : b); };
    FindCharactersInSight(out, [&](const Character&, const Character& other) {
        return std::ranges::equal(other.GetObjectName(), recordName, isSameLetter);
    });
}

bool ControllerAIStateBase::BlocksPath(const Entity* entity) {
    // Both conditions are needed: an entity that occludes pathing but isn't static doesn't count.
    return entity && entity->OccludesPathing() && entity->IsStatic();
}

DynamicBarrier* ControllerAIStateBase::IsBarrierBlocking(unsigned targetId) const {
    constexpr float kHeight = 1, kClose = 0.0001f;
    if (!DynamicBarrier::IsThereAny()) return nullptr;
    const Character* self = FindCharacter();
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (!self || !target || DynamicCast<DynamicBarrier>(target)) return nullptr;
    const Vec3 way = target->GetCoords() - self->GetCoords();
    const float distance = way.Length();
    // Guards the division below against a length near zero, and the ray against coordinates that
    // aren't finite.
    if (!way.IsFinite() || distance < kClose) return nullptr;

    WorldRay ray{self->GetCoords(), way / distance};
    // Only the origin is raised, so the ray runs parallel to the line between the two, 1 above it.
    ray.origin.TranslateInRegion({0, kHeight, 0});
    std::vector<WorldIntersection> hits;
    gEngine->GetWorld()->GetAllIntersections(hits, ray, distance, true);
    DynamicBarrier* nearest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (const WorldIntersection& hit : hits) {
        auto* barrier = DynamicCast<DynamicBarrier>(hit.entity);
        if (!barrier || !barrier->IsAlive() || !gGameEngine->GetFactionManager()->IsFoe(barrier, self, false)) continue;
        // Living barriers hostile to the character are ranked by their own coordinates, not by
        // where the ray hit them.
        const float squared = World::GetDistanceSquared(self->GetCoords(), barrier->GetCoords());
        if (squared < least) nearest = barrier, least = squared;
    }
    return nearest;
}

int ControllerAIStateBase::GetClosest(const std::vector<UniqueId>& ids) const {
    const Character* self = FindCharacter();
    // The result is an index into ids. It stays -1 if the character is missing, the list is empty
    // or no id finds an entity.
    int closest = -1;
    float least = std::numeric_limits<float>::infinity();
    for (size_t i = 0; self && i < ids.size(); ++i) {
        const Entity* entity = UniqueIdMap::Get()->GetEntity(ids[i]);
        // A missing entity takes the value of least and so fails the strict comparison: squared
        // distances of 25, missing and 9 give index 2.
        const float squared = entity ? World::GetDistanceSquared(self->GetCoords(), entity->GetCoords()) : least;
        if (squared < least) closest = static_cast<int>(i), least = squared;
    }
    return closest;
}

}  // namespace GAME
