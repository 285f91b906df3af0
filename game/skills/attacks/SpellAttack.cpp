/*
 * Shared tools for spells without a projectile: two build coordinate frames, one to face a point
 * and one to advance over uneven ground, and the third puts the record's aura on the characters
 * that were hit.
 */
#include "game/skills/attacks/SpellAttack.h"

#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/world/World.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"

namespace GAME {

SpellAttack::SpellAttack(const char* label) {
    m_classLabel = label;
    m_isPrimary = m_isSecondary = true;
}

WorldCoords SpellAttack::LookTowards(const Character& caster, const WorldVec3& from, const WorldVec3& to) {
    constexpr float kNoDirection = 0.0001f;
    Vec3 direction = World::GetDirection(from, to);
    // The dot product is the squared length, so points less than 0.01 apart count as coinciding.
    if (direction.Dot(direction) < kNoDirection) direction = caster.GetCoords().GetForward();
    WorldCoords frame;
    frame.LookIn(from, direction, {0, 1, 0});
    return frame;
}

WorldCoords SpellAttack::MoveOverGround(const WorldCoords& frame, float metres) {
    const World& world = *gEngine->GetWorld();
    WorldCoords moved = frame;
    moved.Translate(frame.GetForward() * metres);
    const float height = frame.GetRegionPosition().y - world.GetFloorHeight(frame);
    const float present = moved.GetRegionPosition().y - world.GetFloorHeight(moved);
    // A frame 3 above its floor that lands 1 above the new floor is raised by 2. Without a finite
    // floor height at both points, the moved height stays as it is.
    if (std::isfinite(height) && std::isfinite(present)) moved.TranslateInRegion({0, height - present, 0});
    return moved;
}

void SpellAttack::AddSpellAura(const std::vector<unsigned>& targets) const {
    const std::string& aura = GetSkillProfile().GetSpellAuraName();
    if (aura.empty()) return;
    const int seconds = ToInt(GetSkillProfile().GetSpellAuraDuration(GetCurrentLevel()));
    ForEachCharacter(targets, [&](Character& target) { target.AddAura(aura, false, seconds); });
}

}  // namespace GAME
