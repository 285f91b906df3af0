// How a character dies, what happens to its corpse, and how it respawns.
#include <utility>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/graphics/SkeletalPose.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/World.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/character/controller/ControllerAI.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

// Calls `call` for the living friends within distressCallRange, leaving out this character. The
// list is complete before the first call, so whatever a call does can't disturb the search.
void Character::ForEachFriendNearby(auto call) const {
    if (!IsInWorld() || !gGameEngine) return;
    std::vector<Character*> nearby;
    GetEntitiesInSphere(nearby, GetRegion(), {GetCoords().GetRegionPosition(), m_profile->distressCallRange});
    for (Character* other : nearby) {
        // Tested right before the visit rather than while gathering, because an earlier call may
        // have killed or destroyed this one.
        if (other == this || other->IsDestroyed() || !other->IsAlive()) continue;
        if (gGameEngine->GetFactionManager()->IsFriend(this, other)) call(*other);
    }
}

// --- Distress --------------------------------------------------------------------------------------------------------

bool Character::ShouldUseDistressCall() const {
    // A maximum of 0 means no limit. With a maximum of 2, calls are allowed at counts 0 and 1, and
    // refused from 2 on.
    const bool hasCallsLeft = m_profile->maxDistressCalls == 0 || m_numDistressCalls < m_profile->maxDistressCalls;
    return m_profile->distressCall && hasCallsLeft && m_distressCallPauseMs == 0;
}

// Counts the call and starts the pause even if no friend is near. ShouldUseDistressCall isn't
// asked here, so the call of a dying character goes out even when its calls are used up or paused.
void Character::DoDistressCall(unsigned attackerId) {
    if (!IsInWorld()) return;
    ++m_numDistressCalls;
    m_distressCallPauseMs = m_profile->distressCallPauseMs;
    ForEachFriendNearby([=, this](Character& other) { other.AllyAttacked(GetObjectId(), attackerId); });
}

void Character::AllyAttacked(unsigned allyId, unsigned attackerId) {
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->AllyAttacked(allyId, attackerId);
}

// --- Dying -----------------------------------------------------------------------------------------------------------

void Character::CharacterIsDying() {
    // Makes the announcement happen once per life. StartRespawn clears the flag, so that the next
    // death is announced too.
    if (std::exchange(m_isDyingAnnounced, true)) return;
    // Read before the steps below, so that the distress call, the hooks and the announcement name
    // the same killer even if one of those steps changes m_lastAttackerId.
    const unsigned killerId = m_lastAttackerId;
    StopMoving();
    LeaveNavigation();
    ImDying();
    m_plagueImmunityMs = 0;
    SetUnderAttack(0);

    if (m_profile->distressCallWhenDying) DoDistressCall(killerId);
    ForEachFriendNearby([this](const Character& other) {
        const auto* controller = other.GetControllerAs<ControllerAI>();
        // Friends without an AI controller, or whose controller is executing no state, hear
        // nothing of the death.
        ControllerAIState* state = controller ? controller->GetExecutingState() : nullptr;
        if (state) state->AllyDied(GetObjectId());
    });

    m_hooks.ExecuteTwoObjectHook(CharacterHookPack::kOnDie, GetObjectId(), killerId);
    // The killer may be gone or may not be a character. Its hook is then skipped, though onDie has
    // still received the id.
    if (Character* killer = ObjectManager::GetObject<Character>(killerId)) {
        killer->m_hooks.ExecuteTwoObjectHook(CharacterHookPack::kOnKillFoe, killerId, GetObjectId());
    }
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->CharacterIsDying();

    GameEngine::AnnounceDeath({.objectName = GetObjectName(), .deadId = GetObjectId(), .killerId = killerId});
}

void Character::ImDying() {
    GetSkillManager().ImDead();
    GetCombatManager().ImDying();
}

// Runs two waits. Dying lasts until the handlers are done and DeathCanFinish agrees, and ends in
// ImDead. Dissolving, which ImDead may begin in this same call, lasts until the mesh reports that
// it has dissolved, and ends with the character's removal.
void Character::UpdateDeath(int elapsedMs) {
    m_deathHandlers.Update(elapsedMs);
    if (m_lifeState == LifeState::Dying && m_deathHandlers.IsDone() && DeathCanFinish()) ImDead();
    if (!m_isDissolving || !GetMeshInstance()->GetIsDissolved()) return;
    m_isDissolving = false;
    gEngine->GetWorld()->RemoveEntity(this);
    // Has to stay the last step, since the object can't be relied on afterwards. It leaves the
    // world first, while it is still whole.
    ObjectManager::DestroyObject(this);
}

void Character::ImDead() {
    if (m_lifeState == LifeState::Dead) return;
    m_lifeState = LifeState::Dead;
    GetSkillManager().EndRunningEffects();
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->CharacterIsDead();
    // With the simulation off, PhysicsUpdate no longer calls UpdateRagdoll, so the bodies stop
    // posing the corpse.
    if (GetPhysicsSimulation() == kRagdollSimulation) SetPhysicsSimulation(0);
    if (m_destroysCorpse) Dissolve();
}

void Character::Dissolve() {
    const DissolveSettings& dissolve = m_profile->dissolve;
    OneShotParticleEffect(dissolve.effect, "");
    GetMeshInstance()->BeginDissolve(dissolve.red, dissolve.green, dissolve.blue, dissolve.time, dissolve.texture,
                                     true);
    // The dissolve is only begun here. This flag makes UpdateDeath wait for its end and then
    // destroy the character.
    m_isDissolving = true;
}

bool Character::GetDismissBehavior() const { return m_profile->dismissBehavior; }
float Character::GetGibThreshold() const { return m_profile->gibThreshold; }

// --- Respawning ------------------------------------------------------------------------------------------------------

void Character::StartRespawn(const WorldCoords& coords) {
    // A respawn has two halves. This one restores the body and leaves the character in Respawning;
    // StopRespawn then makes it Alive and returns it to navigation.
    if (IsAlive()) return;
    m_lifeState = LifeState::Respawning;
    m_actionState = ActionState::Unknown;
    if (GetPhysicsSimulation() == kRagdollSimulation) SetPhysicsSimulation(0);
    // A corpse that was already dissolving gets its mesh back. Clearing the flag keeps UpdateDeath
    // from destroying the revived character.
    if (std::exchange(m_isDissolving, false)) GetMeshInstance()->BeginUnDissolve(0, 0, 0, 0, "", false);
    SetPose({});
    SetVisibility(true);
    TeleportToLocation(coords);
    GetSkillManager().RemoveSkillBuffs();  // otherwise a disease would kill the character again and again
    GetBio().SetChanged(false);
    m_overKilled = false;
    // Goes back to the profile's value, in case it was changed for the last death.
    m_destroysCorpse = m_profile->destroyCorpse;
    m_isDyingAnnounced = false;
    // Otherwise the handlers could still count as done, and the next death would finish at once.
    m_deathHandlers.Reset();
}

void Character::StopRespawn() {
    if (m_lifeState != LifeState::Respawning) return;
    m_lifeState = LifeState::Alive;
    JoinNavigation();
}

// --- The body --------------------------------------------------------------------------------------------------------

void Character::SetRagdollData(const PhysicsMotion& motion, bool force) {
    // Unless forced, new data can't replace the stored push once the character is dead or knocked
    // down. A push meant for a knockdown therefore has to be set before ExecuteKnockdown, or be
    // forced.
    if (!force && (m_lifeState == LifeState::Dead || m_actionState == ActionState::Knockdown)) return;
    constexpr int kRagdollMs = 5000;
    m_parts->ragdoll = motion;
    if (m_profile->overridesRagdollBehavior) m_parts->ragdoll.type = m_profile->ragdollBehavior;
    // A speed of 0 in the profile means no override, so the strength that came with the push
    // stays.
    if (m_profile->ragdollSpeed != 0) m_parts->ragdoll.strength = m_profile->ragdollSpeed;
    // Each push that is accepted starts the five seconds anew; UpdateRagdoll ends the simulation
    // once they have run out.
    m_ragdollMs = kRagdollMs;
}

const PhysicsMotion& Character::GetRagdollData() const { return m_parts->ragdoll; }

bool Character::PhysicsSetup(PhysicsSystem2* system) {
    Actor::PhysicsSetup(system);
    // The base class goes first, so that its setup is done when body 0 is looked up. Outside the
    // ragdoll simulation no push is given.
    PhysicsBody* body = GetPhysicsSimulation() == kRagdollSimulation ? system->GetBody(0) : nullptr;
    const PhysicsMotion& push = m_parts->ragdoll;
    // With a strength of 10 and an amplification of 1.5, a direction of length 1 gives a speed of
    // 15. A result that isn't finite is dropped below, before it can reach the simulation.
    const Vec3 velocity = push.direction * (push.strength * push.amplification);
    if (body && velocity.IsFinite()) body->SetLinearVelocity(velocity);
    return true;
}

void Character::PhysicsUpdate(PhysicsSystem2* system) {
    Actor::PhysicsUpdate(system);
    if (GetPhysicsSimulation() == kRagdollSimulation) UpdateRagdoll(*system);
}

namespace {

// Poses the mesh from the ragdoll: each bone that the mesh assigns to a rigid body is placed at that body.
void TransferRagdollPose(Character& character, const PhysicsSystem2& system) {
    GraphicsMeshInstance& instance = *character.GetMeshInstance();
    if (!instance.GetMesh()) return;
    const WorldCoords& place = character.GetCoords();
    const Coords toObjectSpace = place.GetRegionCoords().Inverse();
    SkeletalPose pose;
    for (unsigned i = 0; i < system.GetNumBodies(); ++i) {
        const WorldCoords& bodyPlace = system.GetBody(i)->GetCoords();
        Coords body = bodyPlace.GetRegionCoords();
        // Bones of a body whose coordinates are no longer finite get no entry in the pose.
        if (!body.IsFinite()) continue;
        body.origin = place.GetRegionPosition() + (bodyPlace - place);  // the body may lie in another region
        body = toObjectSpace * body;
        // The pose is in the mesh's unscaled units. At a scale of 2, a body 3 units from the
        // character's origin places its bone at 1.5.
        body.origin = body.origin / character.GetCurrentScale();

        const auto& bones = instance.GetMesh()->GetRigidBodyDescription(static_cast<int>(i));
        const auto setBone = [&](const auto& part) { pose.SetBoneCoords(part.bone, body * part.offset); };
        setBone(bones.first);
        setBone(bones.second);
        for (const auto& part : bones.further) setBone(part);
    }
    instance.SetPoseFromObjectSpace(pose);
}

}  // namespace

void Character::UpdateRagdoll(PhysicsSystem2& system) {
    // The handlers come before the transfer, so that what they do to the bodies shows in this
    // update's pose.
    for (const auto& handler : m_parts->specialHandlers) handler->PhysicsStep(*this, system);
    TransferRagdollPose(*this, system);
    constexpr int kMaxSteps = 1000;
    // Any one of these conditions is enough. The limits on steps and time also end a ragdoll whose
    // bodies never come to rest.
    if (!IsVisible() || !system.IsActive() || system.GetNumSteps() > kMaxSteps || m_ragdollMs <= 0) {
        SetPhysicsSimulation(0);
    }
}

void Character::PhysicsPost(PhysicsSystem2* system) {
    Actor::PhysicsPost(system);
    // A knockdown uses the ragdoll too, so the handlers are told of the end of the physics only
    // while the character is dying.
    if (m_lifeState == LifeState::Dying) m_deathHandlers.ExternalEvent("PhysicsComplete");
}

}  // namespace GAME
