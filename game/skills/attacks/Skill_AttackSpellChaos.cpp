/*
 * Casts a spell whose line effect reaches out to a single foe and strikes when its head arrives.
 * ActivateNow checks the target, announces the cast and queues a beam; Update then launches it,
 * moves its head to the target and finally lets the tail follow until the beam is dropped. The
 * cast is announced with an empty list of targets and the hit with the foe in it, which is how
 * TargetResult tells them apart.
 */
#include "game/skills/attacks/Skill_AttackSpellChaos.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/attacks/Sparks.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackSpellChaos, SkillActivatedSpell)

void Skill_AttackSpellChaos::Load(const LoadTable& record) {
    SpellAttack::Load(record);
    // Both velocities count in shares of the beam's length a second: with 2, the head arrives
    // after half a second, however far the target is.
    m_headVelocity = record.GetFloat("headVelocity");
    m_tailVelocity = record.GetFloat("tailVelocity");
    m_chaosBeamName = record.GetString("chaosBeamName");
}

// Beams that are still on their way vanish without striking.
void Skill_AttackSpellChaos::ReleaseBeams() {
    for (const Beam& beam : m_beams) ObjectManager::DestroyObject(beam.beamId);
    m_beams.clear();
}

// --- The cast --------------------------------------------------------------------------------------------------------

bool Skill_AttackSpellChaos::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool,
                                            float) const {
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    return target && target != &user && gGameEngine->GetFactionManager()->IsFoe(&user, target, false);
}

// The cost is paid when the cast is announced, not when the hit is.
void Skill_AttackSpellChaos::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    constexpr float kTolerance = 2;  // metres beyond the range, the most from which controllers use a skill
    // If one of these checks fails, nothing is announced and no beam starts.
    if (!ResolveValidateTarget(targetId) || !IsTargetInRange(caster, targetId, GetRange() + kTolerance) ||
        !IsTargetInLOS(caster, targetId))
        return;
    // The target's id travels in weapon1, because the list of targets must stay empty for an
    // announcement that isn't a hit.
    Announce({}, {.origin = caster.GetCoords(), .weapon1 = targetId});
    m_beams.push_back({.targetId = targetId});
}

void Skill_AttackSpellChaos::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                          const AttackInfo& info) {
    if (targets.empty()) return;
    const std::vector<unsigned> characters = KeepCharacters(targets);
    ForEachCharacter(characters,
                     [this](const Character& target) { CreateTargetFx(WorldCoords(GetSparkPoint(target)), false); });
    StrikeAudibly(caster, characters, info, Strike::Effect::None);
    AddSpellAura(characters);
}

// --- Beams -----------------------------------------------------------------------------------------------------------

static WorldVec3 GetBeamHand(const Character& caster) {
    static const Name kHand = Name::Create("R Hand");
    return caster.GetAttachedCoordsInRegion(kHand);
}

void Skill_AttackSpellChaos::Update(Character& caster, int elapsedMs) {
    SpellAttack::Update(caster, elapsedMs);
    const float seconds = static_cast<float>(elapsedMs) * 0.001f;
    // Advance does a beam's whole work for the frame within the predicate, which runs once for
    // each beam. Strike can be called from there too, so whatever it sets off must leave m_beams
    // alone.
    std::erase_if(m_beams, [&](Beam& beam) { return !Advance(caster, beam, seconds); });
}

bool Skill_AttackSpellChaos::Advance(Character& caster, Beam& beam, float seconds) {
    if (beam.phase == Phase::New) return Launch(caster, beam);
    auto* line = ObjectManager::GetObject<ChaosBeam>(beam.beamId);
    if (beam.phase == Phase::Reaching) {
        Reach(caster, beam, line, seconds);
        return true;
    }
    beam.tail += seconds * m_tailVelocity;
    // The head stays where Reach left it. If the target vanished at 0.4, a tail velocity of 2 ends
    // the beam after 0.2 seconds.
    if (beam.tail >= beam.head || !line) {
        if (line) line->Liberate();
        return false;
    }
    line->SetEndPoints(GetBeamHand(caster), beam.end);
    line->SetTopBottomPercent(beam.head, beam.tail);
    return true;
}

bool Skill_AttackSpellChaos::Launch(const Character& caster, Beam& beam) const {
    const auto* target = DynamicCast<Character>(ResolveValidateTarget(beam.targetId));
    if (!target) return false;
    beam.phase = Phase::Reaching;
    beam.end = GetSparkPoint(*target);
    auto* line = ObjectManager::CreateObjectFromFile<ChaosBeam>(m_chaosBeamName);
    // The beam stays in the list even without a line; the next Reach finds none and withdraws it
    // without a strike.
    if (!line) return true;
    line->SetEndPoints(caster.GetCoords(), beam.end);
    line->SetTopBottomPercent(0, 0);
    beam.beamId = line->GetObjectId();
    PlaceOrDestroy(line, caster.GetCoords());
    return true;
}

// A target that disappears before the beam arrives isn't struck.
void Skill_AttackSpellChaos::Reach(Character& caster, Beam& beam, ChaosBeam* line, float seconds) {
    // A velocity of 4 adds 0.2 in a frame of 50 ms. The clamp makes the last step end at exactly
    // 1, the value at which the beam strikes.
    beam.head = std::clamp(beam.head + seconds * m_headVelocity, 0.0f, 1.0f);
    const Entity* target = ResolveValidateTarget(beam.targetId);
    // A default position has no region, so the test below covers a missing target as well.
    const WorldVec3 end = target ? GetSparkPoint(*target, caster.GetCoords()) : WorldVec3();
    if (!line || !end.GetRegion()) {
        beam.phase = Phase::Withdrawing;
        return;
    }
    beam.end = end;
    line->SetEndPoints(GetBeamHand(caster), beam.end);
    line->SetTopBottomPercent(beam.head, 0);
    if (beam.head < 1) return;
    // Set before the strike, so that each beam strikes at most once.
    beam.phase = Phase::Withdrawing;
    Strike(caster, beam);
}

void Skill_AttackSpellChaos::Strike(Character& caster, const Beam& beam) {
    // Without the skill services the beam is only shown, and the hit isn't decided here.
    if (!GetManager().GetSkillServices()) return;
    Announce({beam.targetId}, {.origin = caster.GetCoords()});
    ActivateSecondarySkills(caster, Name::noName, beam.targetId, {beam.targetId}, beam.end);
}

}  // namespace GAME
