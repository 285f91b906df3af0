/*
 * Beams between a boss and its target, and the two skills that use them. `Load` makes the beam
 * objects once, `TargetResult` starts them for each hit, and `Update` moves their ends along with
 * the characters until they are over. The base class ends and destroys them together. What follows
 * differs: the chain laser sets off an explosion when its beams have finished, while the skill
 * transfer shows an effect first at the target's end and then at the boss's.
 */
#include "game/skills/bosses/BossBeams.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/world/World.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/bosses/Ormenos.h"
#include "game/monsters/bosses/TyphonChained.h"

namespace GAME {

REGISTER_CLASS(ChainLaserBeam, ChaosBeam)
REGISTER_CLASS(SkillGodBeam, ChaosBeam)
REGISTER_CLASS(Skill_OrmenosChainLaser, SkillActivatedSpell)
REGISTER_CLASS(Skill_TyphonSkillTransfer, SkillActivatedSpell)

// --- A beam ----------------------------------------------------------------------------------------------------------

void SkillBeam::PreLoad(bool wait) const {
    if (ChaosBeam* beam = Get()) beam->PreLoad(wait);
}

void SkillBeam::Destroy() { ObjectManager::DestroyObject(m_id); }

void SkillBeam::Start(const WorldVec3& from, const WorldVec3& to, const WorldCoords& place) {
    ChaosBeam* beam = Get();
    if (!beam) return;
    beam->SetEndPoints(from, to);
    beam->SetTopBottomPercent(0, 0);
    // The same beam object serves every cast and may still be in the world from the last one, so
    // it is taken out before it is added at the new place.
    gEngine->GetWorld()->RemoveEntity(beam);
    gEngine->GetWorld()->AddEntity(beam, place, true);
    m_progress = 0;
    m_isOver = false;
}

void SkillBeam::Advance(int elapsedMs, const WorldVec3& from, const WorldVec3& to) {
    ChaosBeam* beam = Get();
    // At velocity 2, a step of 250 ms adds 0.5. Progress 0.5 shows the first half of the beam, and
    // progress 1.4 shows it from 0.4 to its far end. The whole run to 2 takes one second at that
    // velocity.
    m_progress += static_cast<float>(elapsedMs) * 0.001f * m_velocity;
    // A beam object that is gone also ends the run, so a skill that waits for `IsOver` doesn't
    // wait forever.
    if (m_progress > 2 || !beam) return End();
    beam->SetEndPoints(from, to);
    if (m_progress > 1)
        beam->SetTopBottomPercent(1, m_progress - 1);
    else
        beam->SetTopBottomPercent(m_progress, 0);
}

void SkillBeam::End() {
    // With both ends at 0 nothing of the beam is left to see, but the object is kept for the next
    // cast.
    if (ChaosBeam* beam = Get()) beam->SetTopBottomPercent(0, 0);
    m_isOver = true;
}

static WorldVec3 GetBeamEnd(const Actor& actor, const Name& attachPoint) {
    return actor.GetAttachedCoordsInRegion(attachPoint);
}

static const Name& GetBeamName() {
    static const Name kBeam = "Beam";
    return kBeam;
}

BossBeamSkill::BossBeamSkill(const char* classLabel, size_t numBeams) : m_beams(numBeams) {
    m_classLabel = classLabel;
    m_isPrimary = m_isSecondary = true;
}

void BossBeamSkill::PreLoad(bool wait) {
    SkillActivatedSpell::PreLoad(wait);
    for (const SkillBeam& beam : m_beams) beam.PreLoad(wait);
}

void BossBeamSkill::OnDestroy() {
    SkillActivatedSpell::OnDestroy();
    // A `SkillBeam` holds only an id, so its object would outlive the skill if it weren't
    // destroyed here.
    for (SkillBeam& beam : m_beams) beam.Destroy();
}

void BossBeamSkill::EndRunningEffects() {
    for (SkillBeam& beam : m_beams) beam.End();
}

// --- Chain laser -----------------------------------------------------------------------------------------------------

void Skill_OrmenosChainLaser::Load(const LoadTable& record) {
    BossBeamSkill::Load(record);
    for (SkillBeam& beam : m_beams) beam.Make<ChainLaserBeam>(record, "chainLaserBeam");
}

void Skill_OrmenosChainLaser::EndRunningEffects() {
    BossBeamSkill::EndRunningEffects();
    // Ending the beams makes them all count as over, which is just what `Update` waits for.
    // Without this reset, an interrupted cast would still set off the explosion.
    m_willDetonate = false;
}

void Skill_OrmenosChainLaser::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    constexpr float kReach = 20;  // metres
    const WorldCoords centre = caster.GetCoords();
    std::vector<TyphonChained*> chained;
    GetEntitiesInSphere(chained, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    // Only the first boss found is considered, even if another one in reach has chains.
    if (chained.empty() || !chained.front()->GetChains()) return;
    Announce({chained.front()->GetObjectId()}, {.origin = centre});
}

static const Name& GetChainEnd(size_t beam) {
    static const Name kEnds[] = {"Beam1", "Beam2", "Beam3"};
    // There are three names, so `beam` must stay below 3, the number of beams this skill is built
    // with.
    return kEnds[beam];
}

// The result names the boss: his chains have another id on each machine.
void Skill_OrmenosChainLaser::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo&) {
    for (const unsigned id : targets) {
        const auto* chained = ObjectManager::GetObject<TyphonChained>(id);
        const TyphonChains* target = chained ? chained->GetChains() : nullptr;
        if (!target) continue;
        CreateTargetFx(target->GetCoords(), false);
        PlayHitSound(target->GetCoords());
        for (size_t i = 0; i < m_beams.size(); ++i) {
            // All the beams leave from the same point on the caster, and each goes to its own
            // point on the chains.
            m_beams[i].Start(GetBeamEnd(caster, GetBeamName()), GetBeamEnd(*target, GetChainEnd(i)),
                             caster.GetCoords());
        }
        // This is the local id of the chains, not the id of the boss from the result, because
        // `Update` follows the chains.
        m_currentTarget = target->GetObjectId();
        m_willDetonate = true;
    }
}

void Skill_OrmenosChainLaser::Update(Character& caster, int elapsedMs) {
    BossBeamSkill::Update(caster, elapsedMs);
    if (m_currentTarget == 0) return;
    const auto* target = ObjectManager::GetObject<Actor>(m_currentTarget);
    for (size_t i = 0; i < m_beams.size(); ++i) {
        if (m_beams[i].IsOver()) continue;
        // If the chains disappear, the beams end early, and the explosion below still follows.
        if (target)
            m_beams[i].Advance(elapsedMs, GetBeamEnd(caster, GetBeamName()), GetBeamEnd(*target, GetChainEnd(i)));
        else
            m_beams[i].End();
    }
    // Beams without a record count as over, so if none could be made, the explosion comes with the
    // first update after the hit.
    if (!m_willDetonate || !std::ranges::all_of(m_beams, &SkillBeam::IsOver)) return;
    // Cleared first, so that one hit sets off one explosion although `Update` keeps running.
    m_willDetonate = false;
    if (auto* ormenos = DynamicCast<Ormenos>(&caster)) ormenos->UnequipAndExplodeSickle(true);
}

// --- Skill transfer --------------------------------------------------------------------------------------------------

void Skill_TyphonSkillTransfer::Load(const LoadTable& record) {
    BossBeamSkill::Load(record);
    m_beams[0].Make<SkillGodBeam>(record, "skillGodBeam");
    m_sourceEnd.record = record.GetString("sourceEnd");
    m_targetEnd.record = record.GetString("targetEnd");
}

void Skill_TyphonSkillTransfer::EndRunningEffects() {
    BossBeamSkill::EndRunningEffects();
    m_sourceEnd.Stop();
    m_targetEnd.Stop();
}

void Skill_TyphonSkillTransfer::EndEffect::Start(const WorldCoords& place) {
    EffectEntity* effect = id == 0 ? CreateEffectEntityFromFile(record) : nullptr;
    if (!effect) return;
    id = effect->GetObjectId();
    effect->StartEmitting();
    effect->AddToWorld(place);
}

void Skill_TyphonSkillTransfer::EndEffect::Stop() {
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(id)) effect->StopEmitting(true);
    // `Start` acts only while the id is 0, so the effect couldn't be shown again without this.
    id = 0;
}

void Skill_TyphonSkillTransfer::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    if (ObjectManager::GetObject<Character>(targetId)) Announce({targetId}, {.origin = caster.GetCoords()});
}

// The hit itself only angers the target; the harm comes from the skills that the boss gains.
void Skill_TyphonSkillTransfer::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                             const AttackInfo& info) {
    // All targets draw from one generator, so the rolls depend on the seed and on the order of the
    // targets.
    RandomUniform random = MakeGenerator(info.seed);
    for (const unsigned id : targets) {
        auto* target = ObjectManager::GetObject<Character>(id);
        if (!target) continue;
        ParametersCombat attack(random);
        attack.attackerId = caster.GetObjectId();
        CreateTargetFx(target->GetCoords(), false);
        caster.AttackTarget(GetObjectId(), *target, attack, true, 0, 0);
        PlayHitSound(target->GetCoords());
        // An end effect left from an earlier cast would block its next `Start`, so both are
        // stopped before the beam begins again.
        m_sourceEnd.Stop();
        m_targetEnd.Stop();
        // The beam runs from the target to the caster. There is just one, so with several targets
        // the last one that exists gets it.
        m_beams[0].Start(GetPlaceOfMass(*target), GetPlaceOfMass(caster), caster.GetCoords());
        m_currentTarget = id;
    }
}

void Skill_TyphonSkillTransfer::Update(Character& caster, int elapsedMs) {
    BossBeamSkill::Update(caster, elapsedMs);
    SkillBeam& beam = m_beams[0];
    if (beam.IsOver()) return;
    // `Advance` changes the progress, so the old value is kept to notice when the beam passes a
    // stage.
    const float before = beam.GetProgress();
    const auto* target = ObjectManager::GetObject<Character>(m_currentTarget);
    if (target) {
        const WorldCoords source = target->GetAttachedCoordsInRegion(GetBeamName());
        const WorldCoords end = caster.GetAttachedCoordsInRegion(GetBeamName());
        beam.Advance(elapsedMs, source, end);
        // Progress is 0 only after `Start`. If a step of 0 ms leaves it there, the effect is
        // already running and the second call does nothing.
        if (before == 0) m_sourceEnd.Start(source);
        // A step from 0.9 to 1.1 means that the beam has reached the boss: the effect at the
        // source stops and the one at the boss starts.
        if (before <= 1 && beam.GetProgress() > 1) {
            m_sourceEnd.Stop();
            m_targetEnd.Start(end);
        }
    }
    // If one long step passes both 1 and 2, the effect started just above is stopped again here.
    if (!target || beam.IsOver()) EndRunningEffects();
}

}  // namespace GAME
