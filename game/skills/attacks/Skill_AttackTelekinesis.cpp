/*
 * Lets a caster seize a loose object, carry it to the hand and launch it as a projectile. The
 * swipe event claims the object, Update then walks the states from Reaching to Holding, at most
 * one state per call, and the hit event throws. Object, puppet and beam are kept as ids and looked
 * up again at each use, so one that has vanished is noticed instead of leaving a dangling pointer.
 * Both ways out, ThrowObject and ReleaseObject, end in LetGo, which clears those ids.
 */
#include "game/skills/attacks/Skill_AttackTelekinesis.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Puppet.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackTelekinesis, SkillActivatedSpell)

static WorldCoords GetSeizingHand(const Character& caster) {
    static const Name kHand = "SpecialHit01";
    return caster.GetAttachedCoordsInRegion(kHand);
}

Skill_AttackTelekinesis::Skill_AttackTelekinesis() {
    m_classLabel = "^bTelekinesis Projectile Attack";
    m_isSecondary = true;
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    // Offset 0 stays zero, so the first axis follows the phase itself. The random offsets of the
    // other two, in degrees, keep the three axes from swinging in step.
    for (float* offset : {&m_wobbleOffsets[1], &m_wobbleOffsets[2]})
        *offset = static_cast<float>(random.IGenerate(0, 36));
}

// --- Resources -------------------------------------------------------------------------------------------------------

void Skill_AttackTelekinesis::Load(const LoadTable& record) {
    SkillActivatedSpell::Load(record);
    m_liftSpeed = record.GetFloat("liftSpeed", 2);
    m_headVelocity = record.GetFloat("headVelocity");
    m_moveVelocity = record.GetFloat("moveOverHeadVelocity", 3);
    m_loopingAnimation = Name::Create(record.GetString("specialLoopingAnimationName"));
    m_endingAnimation = Name::Create(record.GetString("specialEndingAnimationName"));
    m_chaosBeamName = record.GetString("chaosBeamName");
    m_puppetName = record.GetString("puppetName");
    m_beamOriginFx.LoadFromDatabase(record.GetString("beamOriginCharFxPak"));
    m_beamSound.SetRecord(record.GetString("chaosBeamSound"));
}

void Skill_AttackTelekinesis::PreLoad(bool wait) {
    SkillActivatedSpell::PreLoad(wait);
    m_beamOriginFx.PreLoad();
    m_beamSound.PreLoad();
}

void Skill_AttackTelekinesis::Install(Character* character) {
    SkillActivatedSpell::Install(character);
    // A null character leaves the effect without a parent, as id 0.
    m_beamOriginFx.SetParent(character ? character->GetObjectId() : 0);
    m_beamOriginFx.InitializeFxPak();
}

void Skill_AttackTelekinesis::UnInstall(Character* character) {
    SkillActivatedSpell::UnInstall(character);
    m_beamOriginFx.UnLoad();
    m_beamOriginFx.SetParent(0);
}

// --- Seizing ---------------------------------------------------------------------------------------------------------

ProjectileTelekinesis* Skill_AttackTelekinesis::GetHeld() const {
    return ObjectManager::GetObject<ProjectileTelekinesis>(m_heldId);
}
Puppet* Skill_AttackTelekinesis::GetPuppet() const { return ObjectManager::GetObject<Puppet>(m_puppetId); }
ChaosBeam* Skill_AttackTelekinesis::GetBeam() const { return ObjectManager::GetObject<ChaosBeam>(m_beamId); }

static std::vector<unsigned> FindLooseObjects(const WorldCoords& place) {
    constexpr float kReach = 12;  // metres
    std::vector<ProjectileTelekinesis*> things;
    GetEntitiesInSphere(things, place.GetRegion(), {place.GetRegionPosition(), kReach});
    std::vector<unsigned> loose;
    for (const ProjectileTelekinesis* thing : things) {
        if (!thing->IsInUse()) loose.push_back(thing->GetObjectId());
    }
    return loose;
}

// Serves only the availability check, where it matters whether there is anything to throw.
// SwipeAction searches again and overwrites the candidate.
void Skill_AttackTelekinesis::FindObjectToThrow(const WorldCoords& place) {
    m_candidateId = gGameEngine->PickObject(FindLooseObjects(place), {});
}

// Every machine chooses the same object, because the draw depends only on the seed of the action and on ids that are
// the same everywhere.
void Skill_AttackTelekinesis::ChooseObjectToThrow(const WorldCoords& place) {
    const std::vector<unsigned> loose = FindLooseObjects(place);
    // Gives each object a number drawn from the action's seed mixed with its own key, and the
    // smallest number wins. The order in which the search lists the objects therefore matters only
    // between equal draws.
    const auto draw = [this](unsigned id) {
        const auto* thing = ObjectManager::GetObject<Entity>(id);
        const unsigned key = thing->HasUniqueID() ? UniqueIdSumLess::Sum(thing->GetUniqueID()) : id;
        return MakeGenerator(m_seed ^ key).Next();
    };
    const auto chosen = std::ranges::min_element(loose, {}, draw);
    // 0 means that nothing was found, the same mark that SetAvailability tests for.
    m_candidateId = chosen == loose.end() ? 0 : *chosen;
}

bool Skill_AttackTelekinesis::StartAction(Character& caster, unsigned targetId, const WorldVec3& target, unsigned seed,
                                          const TargetLeadingData& leading) {
    // Stored before the base class starts the action, so that the seed is in place when a swipe
    // event draws the object.
    m_seed = seed;
    return SkillActivatedSpell::StartAction(caster, targetId, target, seed, leading);
}

bool Skill_AttackTelekinesis::SetAvailability(Character& character, bool ignoreMana, bool ignoreCooldown) {
    // While an object is held, neither mana nor cooldown is asked about: the cost falls due at the
    // throw, not at the seizing.
    if (GetHeld()) return true;
    const Character* parent = GetManager().GetParent();
    FindObjectToThrow(parent ? parent->GetCoords() : character.GetCoords());
    if (m_candidateId != 0) return SkillActivatedSpell::SetAvailability(character, ignoreMana, ignoreCooldown);
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

void Skill_AttackTelekinesis::SwipeAction(Character& caster, const Name&, unsigned, const WorldVec3&) {
    PlaySwipeSound(caster.GetCoords());
    // Chosen anew, because the candidate of the availability check was picked without the action's
    // seed.
    ChooseObjectToThrow(caster.GetCoords());
    if (ClaimObject(caster) && !m_loopingAnimation.IsEmpty())
        StartNormalAnimation(caster, AnimationSet_Type::Special, m_loopingAnimation, 1, true, 0);
}

bool Skill_AttackTelekinesis::ClaimObject(Character& caster) {
    auto* thing = ObjectManager::GetObject<ProjectileTelekinesis>(m_candidateId);
    if (!thing || thing->IsInUse()) return false;
    // Must precede the assignments below, since it drops anything held before and resets the ids
    // and the state.
    ReleaseObject();
    thing->ProjectileCome(caster.GetObjectId());
    // Has to be set before CreateBeam, because PointBeam does nothing while no object is held.
    m_heldId = m_candidateId;
    m_state = State::Reaching;
    // Taken once, so the object heads for where the hand was at the seizing, even if the caster
    // moves. The beam, in contrast, follows the hand at each update.
    m_handCoords = GetSeizingHand(caster);
    m_liftCoords = thing->GetCoords();
    // Measured before the lift and not renewed after it, so it fixes how long MoveEntity takes: 6
    // m at 3 m/s last 2 s, whatever height was gained.
    m_moveDistance = World::GetDistance(m_handCoords, m_liftCoords);
    m_moved = m_beamProgress = 0;
    // Made before the beam, which can then end at the puppet's wrist from the start.
    CreatePuppet(caster, m_liftCoords);
    CreateBeam(caster);
    m_beamOriginFx.Enable(true);
    return true;
}

void Skill_AttackTelekinesis::CreatePuppet(const Character& caster, const WorldCoords& place) {
    auto* puppet = ObjectManager::CreateObjectFromFile<Puppet>(m_puppetName);
    if (!puppet) return;
    m_puppetId = puppet->GetObjectId();
    // Turns the object upright and facing away from the caster. Without a puppet it keeps the
    // orientation it was found in.
    m_liftCoords.LookIn(place, World::GetDirection(caster.GetCoords(), place), {0, 1, 0});
    // Stays hidden until the beam has arrived; Update then shows and animates it.
    puppet->SetVisibility(false);
    gEngine->GetWorld()->AddEntity(puppet, m_liftCoords, true);
}

void Skill_AttackTelekinesis::CreateBeam(const Character& caster) {
    auto* beam = ObjectManager::CreateObjectFromFile<ChaosBeam>(m_chaosBeamName);
    if (!beam) return;
    m_beamId = beam->GetObjectId();
    beam->SetTopBottomPercent(0, 0);
    // The end points are set before the beam enters the world, so it doesn't appear there without
    // a place.
    PointBeam(caster);
    gEngine->GetWorld()->AddEntity(beam, caster.GetCoords(), true);
    m_beamSound.Play(caster.GetCoords());
}

void Skill_AttackTelekinesis::PointBeam(const Character& caster) {
    static const Name kWrist = "Wrist";
    ChaosBeam* beam = GetBeam();
    const ProjectileTelekinesis* held = GetHeld();
    if (!beam || !held) return;
    const Puppet* puppet = GetPuppet();
    beam->SetEndPoints(GetSeizingHand(caster), puppet ? puppet->GetAttachedCoords(kWrist) : held->GetCoords());
}

// Goes straight to the lift from whatever state the skill is in, skipping the beam's approach and
// the wait for the puppet.
bool Skill_AttackTelekinesis::RetrieveObject(Character&, const WorldVec3&) {
    if (!GetHeld()) return false;
    m_state = State::Lifting;
    return true;
}

// --- Moving to the hand ----------------------------------------------------------------------------------------------

void Skill_AttackTelekinesis::Update(Character& caster, int elapsedMs) {
    SkillActivatedSpell::Update(caster, elapsedMs);
    if (m_state == State::Idle) return;
    // Covers an object that has vanished and one that was thrown, whose id LetGo has cleared.
    // Thrown therefore lasts until the next update, which makes it Idle.
    if (!GetHeld()) return ReleaseObject();
    constexpr float kDegreesPerMs = 0.18f;
    // At 0.18 degrees per millisecond a full swing takes 2 s. The remainder keeps the phase below
    // 360, so a long hold doesn't cost the float its precision.
    m_wobblePhase = std::fmod(m_wobblePhase + static_cast<float>(elapsedMs) * kDegreesPerMs, 360.0f);
    PointBeam(caster);

    Puppet* puppet = GetPuppet();
    switch (m_state) {
        case State::Reaching:
            if (!MoveBeam(elapsedMs)) break;
            m_state = State::Waiting;
            if (!puppet) break;
            puppet->SetVisibility(true);
            puppet->StartAnimating();
            break;
        case State::Waiting:
            // Without a puppet there is nothing to wait for, and the lift begins at the next
            // update.
            if (!puppet || puppet->IsReady()) m_state = State::Lifting;
            break;
        case State::Lifting:
            if (LiftEntity(elapsedMs)) m_state = State::Moving;
            break;
        case State::Moving:
            if (!MoveEntity(elapsedMs)) break;
            m_state = State::Holding;
            if (!m_endingAnimation.IsEmpty())
                StartNormalAnimation(caster, AnimationSet_Type::Special, m_endingAnimation, 1, false, 0);
            break;
        case State::Holding:
            WobbleEntity(elapsedMs);
            break;
        default:
            break;
    }
}

static float GetPathOf(int elapsedMs, float speed) { return static_cast<float>(elapsedMs) * 0.001f * speed; }

bool Skill_AttackTelekinesis::MoveBeam(int elapsedMs) {
    // The clamp makes the exact comparison below reliable. At a velocity of 4 and 100 ms per
    // update, progress runs 0.4, 0.8, then 1.2 cut to 1.
    m_beamProgress = std::clamp(m_beamProgress + GetPathOf(elapsedMs, m_headVelocity), 0.0f, 1.0f);
    if (ChaosBeam* beam = GetBeam()) beam->SetTopBottomPercent(m_beamProgress, 0);
    return m_beamProgress == 1;
}

bool Skill_AttackTelekinesis::LiftEntity(int elapsedMs) {
    // Done as soon as the object is level with the hand or above it, so one that starts higher
    // isn't lifted at all. From 1 m below, at 2 m/s and 200 ms per update, three steps of 0.4 m
    // end 0.2 m above the hand, and the fourth call reports the end.
    if (!((m_handCoords - m_liftCoords).y > 0)) return true;
    m_liftCoords.TranslateInRegion({0, GetPathOf(elapsedMs, m_liftSpeed), 0});
    PlaceEntity(m_liftCoords);
    return false;
}

bool Skill_AttackTelekinesis::MoveEntity(int elapsedMs) {
    m_moved += GetPathOf(elapsedMs, m_moveVelocity);
    // A distance of zero goes to the second branch, so nothing is divided by it. With 3 m of 6
    // moved, the share is 0.5; the end is exactly 1, which the return value tests.
    const float share = m_moved < m_moveDistance ? std::max(m_moved / m_moveDistance, 0.0f) : 1;
    PlaceEntity(WorldCoords::Lerp(m_liftCoords, m_handCoords, share));
    return share == 1;
}

void Skill_AttackTelekinesis::PlaceEntity(const WorldCoords& place) {
    // The wobble goes into a copy. Put into the stored lift or hand position, it would add up from
    // update to update.
    const WorldCoords coords = WobbleCoords(place);
    if (Puppet* puppet = GetPuppet()) puppet->SetCoords(coords);
    if (ProjectileTelekinesis* held = GetHeld()) held->SetCoords(coords);
}

WorldCoords Skill_AttackTelekinesis::WobbleCoords(WorldCoords coords) const {
    constexpr Vec3 kAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    constexpr float kRadians = std::numbers::pi_v<float> / 180;
    constexpr float kAmplitude = 10 * kRadians;
    // Each axis swings up to 10 degrees either way: a phase of 90 with offset 0 gives the full 10,
    // a phase of 180 gives none.
    for (int i = 0; i < 3; ++i)
        coords.Rotate(kAxes[i], std::sin((m_wobblePhase + m_wobbleOffsets[i]) * kRadians) * kAmplitude);
    // Removes the rounding errors of the three rotations, so that the axes stay perpendicular and
    // of unit length.
    coords.Orthonormalize();
    return coords;
}

// --- Throwing and cancelling -----------------------------------------------------------------------------------------

bool Skill_AttackTelekinesis::EndAction(Character&) { return m_state == State::Idle || m_state == State::Thrown; }

void Skill_AttackTelekinesis::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    // Throws from any state in which an object is held, even if it hasn't reached the hand yet.
    // With nothing held, only the sound is played.
    if (GetHeld()) ThrowObject(caster, target, targetId);
    PlayHitSound(caster.GetCoords());
}

// The thrown object isn't created by a projectile command, which would pay the cost, so the cost is paid here.
void Skill_AttackTelekinesis::ThrowObject(Character& caster, const WorldVec3& target, unsigned targetId) {
    m_state = State::Thrown;
    ProjectileInfo info{.launchCoords = caster.GetCoords(), .targetId = targetId, .targetPoint = target};
    // Relies on the caller having checked that an object is held.
    Launch(*GetHeld(), info, caster, gGameEngine->GetRandomGen().GenerateSeed());
    Charge();
    // Comes after the launch, which still needs the held id. Clearing it also means that a later
    // ReleaseObject can't call Release on the object in flight.
    LetGo();
}

// Can be called in any state, also with nothing held; it then just clears the visual effects and
// returns to Idle.
void Skill_AttackTelekinesis::ReleaseObject() {
    ProjectileTelekinesis* held = GetHeld();
    if (held && held->IsInUse()) held->Release();
    LetGo();
    m_state = State::Idle;
}

// Leaves m_state alone, because its callers need different ones: Thrown after a throw, Idle after
// a release.
void Skill_AttackTelekinesis::LetGo() {
    constexpr int kFadeMs = 250;
    m_heldId = 0;
    if (Puppet* puppet = GetPuppet()) puppet->ReleaseToWorld();
    if (ChaosBeam* beam = GetBeam()) beam->Liberate();
    // The sound was started only if a beam was created, so the beam's id, not yet cleared here,
    // tells whether there is one to fade.
    if (m_beamId != 0) m_beamSound.Fade(kFadeMs);
    m_puppetId = m_beamId = 0;
    m_beamOriginFx.Enable(false);
}

void Skill_AttackTelekinesis::Cancel(Character& caster) {
    ReleaseObject();
    SkillActivatedSpell::Cancel(caster);
}

void Skill_AttackTelekinesis::StopSkill(Character&) { ReleaseObject(); }

void Skill_AttackTelekinesis::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                           const AttackInfo& info) {
    std::vector<unsigned> others = targets;
    // The caster may be among those reached by the impact, but isn't struck by the skill.
    std::erase(others, caster.GetObjectId());
    StrikeTargets(caster, others, Strike::From(info, ParametersCombatStyle::Ranged));
}

}  // namespace GAME
