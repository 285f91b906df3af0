/*
 * Works out, frame by frame, which targets the growing front of a radius attack has reached. Start
 * collects the candidates once, and Advance removes them from that list as they are struck or
 * vanish, so nobody who walks in later is hit. ShowRadiusAttack only draws the attack and shares
 * no state with the front.
 */
#include "game/skills/attacks/RadiusAttack.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/graphics/DebugRenderManager.h"
#include "game/core/GameEngine.h"
#include "game/effects/RadiusMagic.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

void RadiusAttackState::Start(const Skill& skill, const Character& caster, const WorldCoords& from) {
    msPerMetre = BoundMs(skill.GetSkillProfile().GetRadiusTime(skill.GetCurrentLevel()));
    radius = skill.GetModifierSum().targetRadius;
    centre = from;
    pendingTargets = FindAround(caster, centre, radius, false);
}

// The front strikes a target when it reaches the target's middle. At the end of its way, touching the target is enough.
std::vector<unsigned> RadiusAttackState::Advance(int elapsedMs) {
    elapsed += elapsedMs;
    // At 100 ms per metre, 250 ms put the front at 2.5 m, and it stops at the radius. The test for
    // 0 also keeps the division valid.
    const float front =
        msPerMetre > 0 ? std::min(static_cast<float>(elapsed) / static_cast<float>(msPerMetre), radius) : radius;
    if (gGameEngine->GetConstants().debugSpheres)
        gEngine->GetDebugRenderManager()->RenderSphere(centre, front, {0, 0, 1, 1});
    std::vector<unsigned> reached;
    // Returning true takes the id off the list. A vanished target goes unreported, and a reached
    // one is reported first, so it can't be struck again by a later frame.
    std::erase_if(pendingTargets, [&](unsigned id) {
        const Entity* target = Skill::ResolveValidateTarget(id);
        if (!target) return true;
        const auto* actor = DynamicCast<Actor>(target);
        // The exact comparison of floats works because std::min returns the radius itself once the
        // front has got that far.
        const float reach = actor && front == radius ? radius + actor->GetRadius() : front;
        if ((target->GetCoords() - centre).Length() > reach) return false;
        reached.push_back(id);
        return true;
    });
    // Whoever is still pending has moved out of reach since the start, and the front won't grow
    // any further.
    if (front == radius) pendingTargets.clear();
    return reached;
}

void ShowRadiusAttack(const Skill& skill, const WorldCoords& centre, float radius, int msPerMetre,
                      const std::string& effect, bool fast) {
    const std::string& record = skill.GetSkillProfile().GetRadiusMagicName();
    if (auto* ring = ObjectManager::CreateObjectFromFile<RadiusMagic>(record)) {
        ring->SetEffect(radius, static_cast<float>(msPerMetre));
        WorldVec3 place = centre;
        place.TranslateInRegion({0, 1, 0});
        PlaceOrDestroy(ring, place);
    }
    if (!effect.empty()) skill.GetManager().CreateFxPak(effect, centre, fast);
}

}  // namespace GAME
