#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/world/World.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/effects/RadiusMagic.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillServicesBase.h"
#include "game/skills/buffs/SkillTargets.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_AttackRadius, SkillSecondary)

int SkillSecondary_AttackRadius::GetExpansionTime() const {
    return ToInt(GetSkillProfile().GetRadiusTime(GetCurrentLevel()));
}

// --- The start -------------------------------------------------------------------------------------------------------

// Those whom an earlier front hasn't reached yet are hit by the new one.
void SkillSecondary_AttackRadius::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                              const std::vector<unsigned>& targets, const WorldVec3& point) {
    SkillServicesBase* services = GetServicesToAct();
    if (!services || !point.GetRegion()) return;
    if (targetId == 0 && !targets.empty()) targetId = targets.front();
    const Entity* target = ResolveValidateTarget(targetId);
    m_centre = target ? target->GetCoords() : caster.GetCoords();
    m_elapsed = 0;
    m_msPerMetre = GetExpansionTime();
    m_radius = GetModifierSum().targetRadius;
    const std::vector<unsigned> enemies = FindAround(caster, m_centre, m_radius, false);
    m_pendingTargets.insert(m_pendingTargets.end(), enemies.begin(), enemies.end());

    ClearHitIteration();
    GetWeaponIdsForCallback(event, m_weapon1, m_weapon2);
    SendResult(*services, {});
}

void SkillSecondary_AttackRadius::SendResult(SkillServicesBase& services, const std::vector<unsigned>& targets) const {
    services.SendTargetResult(this, targets,
                              {.origin = m_centre,
                               .weapon1 = m_weapon1,
                               .weapon2 = m_weapon2,
                               .seed = gGameEngine->GetRandomGen().GenerateSeed(),
                               .melee = true});
}

// It takes no new start before the front has passed.
bool SkillSecondary_AttackRadius::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    return SkillSecondary::SetAvailability(caster, ignoreMana, ignoreCooldown) && m_pendingTargets.empty();
}

void SkillSecondary_AttackRadius::CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre) {
    const SkillProfile& profile = GetSkillProfile();
    if (auto* ring = ObjectManager::CreateObjectFromFile<RadiusMagic>(profile.GetRadiusMagicName())) {
        ring->SetEffect(radius, static_cast<float>(msPerMetre));
        WorldVec3 place = centre;
        place.TranslateInRegion({0, 1, 0});
        gEngine->GetWorld()->AddEntity(ring, place, true);
    }
    const std::string& effect = profile.GetRadiusEffectName(GetCurrentLevel());
    if (!effect.empty()) GetManager().CreateFxPak(effect, centre, false);
}

// --- The front -------------------------------------------------------------------------------------------------------

void SkillSecondary_AttackRadius::Update(Character& caster, int elapsedMs) {
    SkillSecondary::Update(caster, elapsedMs);
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (m_pendingTargets.empty() || !services) return;

    m_elapsed += elapsedMs;
    const float front = m_msPerMetre > 0 ? static_cast<float>(m_elapsed) / static_cast<float>(m_msPerMetre) : m_radius;
    const std::vector<unsigned> struck = TakeTargetsWithin(front);
    if (!struck.empty()) SendResult(*services, struck);
    if (front >= m_radius) m_pendingTargets.clear();
}

// Whoever is gone is forgotten.
std::vector<unsigned> SkillSecondary_AttackRadius::TakeTargetsWithin(float distance) {
    std::vector<unsigned> reached;
    std::erase_if(m_pendingTargets, [&](unsigned id) {
        const Entity* target = ResolveValidateTarget(id);
        if (!target) return true;
        if ((target->GetCoords() - m_centre).Length() > distance) return false;
        reached.push_back(id);
        return true;
    });
    return reached;
}

// Without targets it is the start, which pays.
void SkillSecondary_AttackRadius::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                               const AttackInfo& info) {
    if (targets.empty()) {
        Charge();
        PlayHitSound(info.origin);
        return CreateVisualEffect(info.origin, GetModifierSum().targetRadius, GetExpansionTime());
    }
    StrikeTargets(caster, targets,
                  {.style = ParametersCombatStyle::Direct,
                   .origin = info.origin,
                   .weapon1 = info.weapon1,
                   .weapon2 = info.weapon2,
                   .seed = info.seed});
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

}  // namespace GAME
