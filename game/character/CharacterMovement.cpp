// Where a character goes, how fast, and where it looks.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/world/FixedActor.h"
#include "game/world/scenery/Decoration.h"

namespace GAME {

// --- Walking ---------------------------------------------------------------------------------------------------------

// The speed is kept as a share of the run speed, because slows can begin and end on the way. A speed of 0, ordered at a
// standstill, and one above the present run speed mean a run at full speed.
void Character::MoveTo(const WorldVec3& destination, float, AnimationSet_Type animation, float speed) {
    const float share = speed > 0 && m_speeds.run > 0 ? std::min(speed / m_speeds.run, 1.0f) : 1;
    StartMoving(destination, animation, share, ActionState::Move);
}

void Character::WalkTo(const WorldVec3& destination, float) {
    StartMoving(destination, GetWalkAnimationType(), GetWalkSpeed(), ActionState::Walk);
}

// A failed move is reported by the movement manager's next update.
void Character::StartMoving(const WorldVec3& destination, AnimationSet_Type animation, float shareOfRunSpeed,
                            ActionState state) {
    if (!GetMovementManager().MoveTo(destination, shareOfRunSpeed * m_speeds.run * m_profile->movementSpeed)) return;
    m_actionState = state;
    // Who only changes his direction keeps his stride: a held button or stick begins a new move in each frame.
    const bool keepsStride = std::exchange(m_parts->moveShare, shareOfRunSpeed) == shareOfRunSpeed && m_animationSet &&
                             m_animationSet->IsRepeating(*this, animation);
    if (!keepsStride) {
        m_parts->moveClipSpeed = m_speeds.run > 0 ? m_speeds.run : 1;
        PlayClip(animation, shareOfRunSpeed * m_parts->moveClipSpeed, true);
    }
    ApplyMoveSpeed();
}

void Character::StopMoving(bool, bool) {
    GetMovementManager().Stop();
    if (IsMoving()) m_actionState = ActionState::Unknown;
}

void Character::CharacterStop() {
    StopMoving();
    m_actionHandler.Stop();
    m_actionState = ActionState::ForcedStop;
}

bool Character::CanMoveTo(const WorldVec3& place, float tolerance, float* distance) const {
    constexpr float kAnyRatio = 0, kAnyEnd = -1;
    return place.GetRegion() && GetMovementManager().FindPath(place, tolerance, 0, kAnyRatio, kAnyEnd, nullptr,
                                                              distance) == PathResult::Found;
}

bool Character::AlreadyThere(const WorldVec3& place, float tolerance) const {
    return World::GetDistance(GetPathPosition(), place) <= tolerance;
}

bool Character::DisallowsMovement() const { return GetMovementManager().IsDisabled(); }
WorldVec3 Character::GetPathPosition() const { return GetCoords(); }
WorldVec3 Character::GetPathTarget() const { return GetMovementManager().GetMovementTarget(); }

// After a teleport, the position that a player last reported to the server is no longer valid.
static void NoteJump(const Character& character) {
    if (gEngine->IsNetworkServer()) gGameEngine->GetSession()->GetPositions().NoteJump(character.GetObjectId());
}

void Character::SetPathPosition(const WorldVec3& place) {
    StopMoving();
    WorldCoords coords = GetCoords();
    coords.Translation(place);
    SetCoords(coords);
    NoteJump(*this);
}

void Character::TeleportToLocation(const WorldCoords& coords) {
    // Refuse invalid coordinates: the character would be lost, and saved that way.
    if (!coords.GetRegion() || !coords.GetRegionCoords().IsFinite()) return;
    StopMoving();
    if (gEngine->IsNetworkEnabled())
        gGameEngine->GetSession()->GetPositions().NoteTeleport(GetObjectId(), GetCoords(), coords);
    SetCoords(coords);
    NoteJump(*this);
    GetSkillManager().Moved();
}

// --- The crowd -------------------------------------------------------------------------------------------------------

namespace {

constexpr uint32_t kPushesThrough = 0x20;

}  // namespace

void Character::CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams& params) {
    Actor::CrowdAgentCreated(position, velocity, params);
    params.avoidGroup = 4;
    params.avoidMask = 6;
    params.weight = 1;
    params.flags = 1153;
    if (!m_profile->CanWalk()) params.flags |= CROWD::kRooted;
    CrowdAgentUpdate(params);
}

void Character::CrowdAgentUpdate(CROWD::CrowdAgentParams& params) {
    params.flags = m_pathingPushThru ? params.flags | kPushesThrough : params.flags & ~kPushesThrough;
}

bool Character::CrowdAgentDepenetrate(CROWD::CrowdAgentState, int, CROWD::CrowdAgentState, int) { return true; }
void Character::CrowdAgentMoved(const Vec3&, const Vec3&) { m_skillManager.Moved(); }
void Character::CrowdAgentPathEnded(bool reached) { GetMovementManager().PathEnded(reached); }
void Character::PrefetchForMove() const { m_skillManager.PrefetchMoved(); }

// --- Speed -----------------------------------------------------------------------------------------------------------

float Character::GetSpeed() const { return GetMotion().Length(); }
float Character::GetExtents() const { return GetRadius(); }
float Character::GetWalkDistance() const { return m_profile->walkDistance; }
float Character::GetWalkSpeed() const { return m_profile->walkSpeed; }
bool Character::AlwaysWarps() const { return m_profile->alwaysWarps; }
AnimationSet_Type Character::GetWalkAnimationType() const {
    return m_profile->walkUsesRun ? AnimationSet_Type::Run : AnimationSet_Type::Walk;
}
bool Character::CheckLOS(const Ray&, float) const { return true; }

float Character::CapRunSpeed(float speed) const { return speed; }
float Character::CapSpellCastSpeed(float speed) const { return speed; }
float Character::CapAttackSpeed(float speed) const { return speed; }
void Character::SetSpeedDirty() { GetCombatManager().GetDurationDamageMgr().SetSpeedDirty(); }

void Character::SetSkillWarmUp(bool warmUp) {
    if (std::exchange(m_skillWarmUp, warmUp) != warmUp) SetSpeedDirty();
}

// The caps are applied last, so that they also limit slows.
CharacterSpeeds Character::CalculateSpeeds() const {
    float acceleration = 0;  // percent
    if (m_skillWarmUp) {
        const auto* skill = ObjectManager::GetObject<SkillActivated>(m_parts->attackTarget.skillId);
        if (skill) acceleration = skill->GetRunSpeedAcceleration();
    }
    const float run = GetTotalCharAttribute(CharAttributeType::RunSpeed) * (1 + acceleration / 100);
    const float attack = GetTotalCharAttribute(CharAttributeType::AttackSpeed);
    const float cast = GetTotalCharAttribute(CharAttributeType::SpellCastSpeed);
    return {.run = CapRunSpeed(GetCombatManager().GetRunSpeed(run)),
            .attack = CapAttackSpeed(GetCombatManager().GetAttackSpeed(attack)),
            .spellCast = CapSpellCastSpeed(GetCombatManager().ContributeSpellCastSpeed(cast))};
}

// An attack or a spell that began while the character was slowed almost to a standstill would go on for minutes after
// the slow.
static void SpeedUpStalledAttack(Character& character, float speed) {
    constexpr float kNearlyStill = 0.1f;
    AnimChannel* clip = character.GetMeshInstance()->GetAnimChannel(0);
    if (clip && clip->GetStartSpeed() < kNearlyStill)
        clip->SetSpeedMultiplier(std::max(speed / clip->GetStartSpeed(), 1.0f));
}

void Character::ForceSpeedUpdate() {
    m_speeds = CalculateSpeeds();
    if (IsMoving())
        ApplyMoveSpeed();
    else if (m_actionState == ActionState::Attack)
        SpeedUpStalledAttack(*this, std::min(m_speeds.attack, m_speeds.spellCast));
}

void Character::ApplyMoveSpeed() {
    GetMovementManager().SetSpeed(m_parts->moveShare * m_speeds.run * m_profile->movementSpeed);
    SetAnimationSpeedMultiplier(0, m_speeds.run / m_parts->moveClipSpeed);
}

// --- Turning ---------------------------------------------------------------------------------------------------------

bool Character::GetNoRotation() const { return m_profile->noRotation; }
bool Character::ShouldRotateWhenChatting() const { return !m_profile->noRotationWhenChatting; }
float Character::GetMinRotationSpeed() const { return m_profile->minRotationSpeed * m_rotationSpeedMultiplier; }
float Character::GetMaxRotationSpeed() const { return m_profile->maxRotationSpeed * m_rotationSpeedMultiplier; }

// The larger the remaining angle, the faster a character turns. Speeds are in radians a second.
static float GetTurn(const Vec3& facing, const Vec3& direction, int ms, float minSpeed, float maxSpeed) {
    constexpr float kHalfTurn = std::numbers::pi_v<float>;
    const float difference = std::atan2(direction.x, direction.z) - std::atan2(facing.x, facing.z);
    const float angle = std::remainder(difference, 2 * kHalfTurn);
    const float speed = std::lerp(minSpeed, maxSpeed, std::abs(angle) / kHalfTurn);
    const float most = std::max(0.0f, speed) * static_cast<float>(ms) * 0.001f;
    return std::clamp(angle, -most, most);
}

void Character::RotateTowards(int ms, const Vec3& direction, const WorldVec3&) {
    if (!direction.IsFinite() || (direction.x == 0 && direction.z == 0)) return;
    const float turn = GetTurn(GetCoords().GetForward(), direction, ms, GetMinRotationSpeed(), GetMaxRotationSpeed());
    if (turn == 0) return;
    WorldCoords coords = GetCoords();
    coords.Rotate({0, 1, 0}, turn);
    SetCoords(coords);
}

// The speeds of records are for turns on the spot. Here whoever turns slowly would walk sideways for seconds.
Vec3 Character::CrowdAgentTurn(const Vec3& direction, int elapsedMs) const {
    constexpr float kNearlyThere = 0.999f;  // cosine
    constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;
    const Vec3& facing = GetCoords().GetForward();
    if (facing.Dot(direction) > kNearlyThere) return direction;
    const float heading =
        std::atan2(facing.x, facing.z) + GetTurn(facing, direction, elapsedMs, kFullTurn, 2 * kFullTurn);
    return {std::sin(heading), 0, std::cos(heading)};
}

void Character::RotateTowardsTarget(int ms) {
    if (!m_rotateTowardsTarget) return;
    const AimedAttack& attack = m_parts->attackTarget;
    const Entity* target = ObjectManager::GetObject<Entity>(attack.targetId);
    const WorldVec3 place = target ? WorldVec3(target->GetCoords()) : attack.position;
    RotateTowards(ms, World::GetDirection(GetCoords(), place), GetCoords());
}

// --- Targets ---------------------------------------------------------------------------------------------------------

void Character::GetCurrentAttackTarget(unsigned& targetId, WorldVec3& position, unsigned& skillId) const {
    const AimedAttack& attack = m_parts->attackTarget;
    const Entity* target = ObjectManager::GetObject<Entity>(attack.targetId);
    targetId = target && target->IsInWorld() ? attack.targetId : 0;
    position = attack.position;
    skillId = attack.skillId;
}

void Character::SetCurrentAttackTarget(unsigned targetId, const WorldVec3& position, unsigned skillReference) {
    const bool hasSkill = skillReference != kNoSkillReference;
    m_parts->attackTarget = {targetId, position,
                             hasSkill ? GetSkillManager().GetSkillIdFromReference(skillReference) : 0};
    if (m_skillWarmUp) SetSpeedDirty();  // the warm-up speed depends on the attack's skill
}

void Character::ClearCurrentAttackTarget() { SetCurrentAttackTarget(0, {}, kNoSkillReference); }

float Character::GetTargetDistance(unsigned attackerId, unsigned targetId, unsigned skillId) {
    const auto* attacker = ObjectManager::GetObject<Character>(attackerId);
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!attacker || !skill) return 0;
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    return skill->GetRange() + attacker->GetRadius() + (target ? target->GetRadius() : 0);
}

bool Character::NearTarget(unsigned targetId, float extra) const {
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    return target && World::GetDistance(GetCoords(), target->GetCoords()) <= GetRadius() + target->GetRadius() + extra;
}

WorldVec3 Character::GetMoveToPoint(unsigned targetId, unsigned skillId, const WorldVec3& targetPosition) {
    if (targetId == GetObjectId()) return GetCoords();
    Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (const auto* fixed = DynamicCast<FixedActor>(target)) return fixed->GetMoveToPoint(GetObjectId());
    if (const auto* decoration = DynamicCast<Decoration>(target)) return decoration->GetMoveToPoint(GetObjectId());
    if (auto* character = DynamicCast<Character>(target)) return GetMoveToPoint(*character, skillId);
    if (const auto* item = DynamicCast<Item>(target)) return GetMoveToPoint(*item);
    return targetPosition;
}

// A character stops a little inside its reach. At the very edge, the target's next step would lead out of it.
constexpr float kShareOfReach = 0.95f;

// On a hill the floor at that distance can be out of reach, so the point moves towards the target until it isn't.
static WorldVec3 FindPointBeside(const Character& target, const WorldVec3& from, float reach) {
    constexpr float kStep = 0.5f;
    const Vec3 direction = World::GetDirection(target.GetCoords(), from);
    float distance = reach * kShareOfReach;
    WorldVec3 point;
    do {
        point = target.GetCoords();
        point.Translate(direction * distance);
        point.PutOnFloor();
        distance -= kStep;
    } while (distance > 0 && World::GetDistance(point, target.GetCoords()) > reach);
    return point;
}

WorldVec3 Character::GetMoveToPoint(Character& target, unsigned skillId) {
    const float reach = GetMovementManager().GetReach(&target, skillId);
    WorldVec3 point;
    if (DynamicCast<Player>(this)) {
        // Players don't compete for attack slots; otherwise four monsters could keep them away from an enemy.
        point = FindPointBeside(target, GetCoords(), reach);
        return CanMoveTo(point) ? point : WorldVec3(target.GetCoords());
    }
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    const bool needsSlot = skill && skill->NeedsAttackSlot();
    if (needsSlot) {
        target.RequestAttackSlot(point, GetObjectId(), skillId);
    } else if (!skill) {
        target.RequestDefenseSlot(point, GetObjectId(), false);
    }
    // Only attackers wait for a free slot, and only while another attacker holds one: the slots may all lie in walls.
    const bool mustWait = needsSlot && target.m_attackSlots.IsAnyHeld();
    if (point.GetRegion() || mustWait) return point;
    return GetMovementManager().GetPointAwayFromGoal(target.GetCoords(), reach * kShareOfReach);
}

WorldVec3 Character::GetMoveToPoint(const Item& item) const {
    constexpr float kReach = 3;
    if (CanMoveTo(item.GetCoords())) return item.GetCoords();
    WorldVec3 point;
    NavManager::Get()->FindClosestPointOnPathMesh(item.GetCoords(), point, kReach);
    return CanMoveTo(point) ? point : WorldVec3();
}

}  // namespace GAME
