#include "game/skills/bosses/BossBeams.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/world/World.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/bosses/Ormenos.h"
#include "game/monsters/bosses/TyphonChained.h"
#include "game/skills/manager/SkillManagerBase.h"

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
    gEngine->GetWorld()->RemoveEntity(beam);
    gEngine->GetWorld()->AddEntity(beam, place, true);
    m_progress = 0;
    m_isOver = false;
}

void SkillBeam::Advance(float share, const WorldVec3& from, const WorldVec3& to) {
    ChaosBeam* beam = Get();
    m_progress += share;
    if (m_progress > 2 || !beam) return End();
    beam->SetEndPoints(from, to);
    if (m_progress > 1)
        beam->SetTopBottomPercent(1, m_progress - 1);
    else
        beam->SetTopBottomPercent(m_progress, 0);
}

void SkillBeam::End() {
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

// --- Chain laser -----------------------------------------------------------------------------------------------------

Skill_OrmenosChainLaser::Skill_OrmenosChainLaser() {
    m_classLabel = "^bOrmenos Chain Laser";
    m_isPrimary = m_isSecondary = true;
}

void Skill_OrmenosChainLaser::Load(const LoadTable& record) {
    SkillActivatedSpell::Load(record);
    for (SkillBeam& beam : m_beams) beam.Make<ChainLaserBeam>(record.GetString("chainLaserBeam"));
    m_beamVelocity = record.GetFloat("beamVelocity", 1);
}

void Skill_OrmenosChainLaser::PreLoad(bool wait) {
    SkillActivatedSpell::PreLoad(wait);
    for (const SkillBeam& beam : m_beams) beam.PreLoad(wait);
}

void Skill_OrmenosChainLaser::OnDestroy() {
    SkillActivatedSpell::OnDestroy();
    for (SkillBeam& beam : m_beams) beam.Destroy();
}

void Skill_OrmenosChainLaser::EndRunningEffects() {
    for (SkillBeam& beam : m_beams) beam.End();
    m_willDetonate = false;
}

void Skill_OrmenosChainLaser::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    constexpr float kReach = 20;  // metres
    const WorldCoords centre = caster.GetCoords();
    std::vector<TyphonChained*> chained;
    GetEntitiesInSphere(chained, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    if (chained.empty() || !chained.front()->GetChains()) return;
    Announce({chained.front()->GetObjectId()}, {.origin = centre});
}

static const Name& GetChainEnd(int beam) {
    static const Name kEnds[] = {"Beam1", "Beam2", "Beam3"};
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
        for (int i = 0; i < kNumBeams; ++i) {
            m_beams[i].Start(GetBeamEnd(caster, GetBeamName()), GetBeamEnd(*target, GetChainEnd(i)),
                             caster.GetCoords());
        }
        m_currentTarget = target->GetObjectId();
        m_willDetonate = true;
    }
}

void Skill_OrmenosChainLaser::Update(Character& caster, int elapsedMs) {
    SkillActivatedSpell::Update(caster, elapsedMs);
    if (m_currentTarget == 0) return;
    const auto* target = ObjectManager::GetObject<Actor>(m_currentTarget);
    const float share = static_cast<float>(elapsedMs) * 0.001f * m_beamVelocity;
    for (int i = 0; i < kNumBeams; ++i) {
        if (m_beams[i].IsOver()) continue;
        if (target)
            m_beams[i].Advance(share, GetBeamEnd(caster, GetBeamName()), GetBeamEnd(*target, GetChainEnd(i)));
        else
            m_beams[i].End();
    }
    if (!m_willDetonate || !std::ranges::all_of(m_beams, &SkillBeam::IsOver)) return;
    m_willDetonate = false;
    if (auto* ormenos = DynamicCast<Ormenos>(&caster)) ormenos->UnequipAndExplodeSickle(true);
}

// --- Skill transfer --------------------------------------------------------------------------------------------------

Skill_TyphonSkillTransfer::Skill_TyphonSkillTransfer() {
    m_classLabel = "^bTyphon Skill Transfer";
    m_isPrimary = m_isSecondary = true;
}

void Skill_TyphonSkillTransfer::Load(const LoadTable& record) {
    SkillActivatedSpell::Load(record);
    m_beam.Make<SkillGodBeam>(record.GetString("skillGodBeam"));
    m_beamVelocity = record.GetFloat("beamVelocity", 1);
    m_sourceEnd.record = record.GetString("sourceEnd");
    m_targetEnd.record = record.GetString("targetEnd");
}

void Skill_TyphonSkillTransfer::PreLoad(bool wait) {
    SkillActivatedSpell::PreLoad(wait);
    m_beam.PreLoad(wait);
}

void Skill_TyphonSkillTransfer::OnDestroy() {
    SkillActivatedSpell::OnDestroy();
    m_beam.Destroy();
}

void Skill_TyphonSkillTransfer::EndRunningEffects() {
    m_beam.End();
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
    id = 0;
}

void Skill_TyphonSkillTransfer::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    if (ObjectManager::GetObject<Character>(targetId)) Announce({targetId}, {.origin = caster.GetCoords()});
}

// The hit itself only angers the target; the harm comes from the skills that the boss gains.
void Skill_TyphonSkillTransfer::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                             const AttackInfo& info) {
    RandomUniform random = MakeGenerator(info.seed);
    for (const unsigned id : targets) {
        auto* target = ObjectManager::GetObject<Character>(id);
        if (!target) continue;
        ParametersCombat attack(random);
        attack.attackerId = caster.GetObjectId();
        CreateTargetFx(target->GetCoords(), false);
        caster.AttackTarget(GetObjectId(), *target, attack, true, 0, 0);
        PlayHitSound(target->GetCoords());
        m_sourceEnd.Stop();
        m_targetEnd.Stop();
        m_beam.Start(GetPlaceOfMass(*target), GetPlaceOfMass(caster), caster.GetCoords());
        m_currentTarget = id;
    }
}

void Skill_TyphonSkillTransfer::Update(Character& caster, int elapsedMs) {
    SkillActivatedSpell::Update(caster, elapsedMs);
    if (m_beam.IsOver()) return;
    const float before = m_beam.GetProgress();
    const auto* target = ObjectManager::GetObject<Character>(m_currentTarget);
    if (target) {
        const WorldCoords source = target->GetAttachedCoordsInRegion(GetBeamName());
        const WorldCoords end = caster.GetAttachedCoordsInRegion(GetBeamName());
        m_beam.Advance(static_cast<float>(elapsedMs) * 0.001f * m_beamVelocity, source, end);
        if (before == 0) m_sourceEnd.Start(source);
        if (before <= 1 && m_beam.GetProgress() > 1) {
            m_sourceEnd.Stop();
            m_targetEnd.Start(end);
        }
    }
    if (!target || m_beam.IsOver()) EndRunningEffects();
}

}  // namespace GAME
