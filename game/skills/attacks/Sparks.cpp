/*
 * These helpers serve skills whose sparks travel between entities as lightning bolts, and write
 * the texts about them. A caller picks a target, finds the point to strike, makes a bolt to it,
 * asks whether it has arrived and finally releases it. Bolts are looked up by id at each step, so
 * one that has vanished in the meantime is handled.
 */
#include "game/skills/attacks/Sparks.h"

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/effects/Lightning.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/SkillTextWriter.h"

namespace GAME {

// Returns null if no target is found. The caller should pass the same list of reached ids for the
// whole chain, as each target found is added to it.
const Entity* PickSparkTarget(const std::vector<unsigned>& candidates, std::vector<unsigned>& reached) {
    const auto* target = ObjectManager::GetObject<Entity>(gGameEngine->PickObject(candidates, reached));
    if (target) reached.push_back(target->GetObjectId());
    return target;
}

WorldVec3 GetSparkPoint(const Entity& target) {
    static const Name kAttachPoint = Name::Create("Target");
    const auto* actor = DynamicCast<Actor>(&target);
    return actor ? actor->GetAttachedCoordsInRegion(kAttachPoint) : target.GetCoords();
}

// A target that has left through a portal yields a default WorldVec3, which callers must tell from
// a real point.
WorldVec3 GetSparkPoint(const Entity& target, const WorldVec3& from) {
    return HasLeftThroughPortal(target, from) ? WorldVec3() : GetSparkPoint(target);
}

Lightning* MakeBolt(const SkillProfile& profile, const WorldVec3& from, const WorldVec3& to, const WorldVec3& place) {
    auto* bolt = ObjectManager::CreateObjectFromFile<Lightning>(profile.GetLightningName());
    if (!bolt) return nullptr;
    bolt->SetTarget(from, to);
    // A bolt that can't be added to the world is destroyed here, so the caller gets either a bolt
    // in the world or null.
    if (gEngine->GetWorld()->AddEntity(bolt, place, true)) return bolt;
    ObjectManager::DestroyObject(bolt);
    return nullptr;
}

bool HasBoltArrived(unsigned boltId) {
    const auto* bolt = ObjectManager::GetObject<Lightning>(boltId);
    // A bolt that no longer exists counts as arrived, or its caller would wait forever.
    return !bolt || bolt->HasReachedTarget();
}

void ReleaseBolt(unsigned boltId) {
    auto* bolt = ObjectManager::GetObject<Lightning>(boltId);
    if (!bolt) return;
    // A paused bolt must run again to come to its end. An endless one never would, so it is
    // destroyed.
    bolt->SetPause(false);
    if (bolt->IsEndless()) ObjectManager::DestroyObject(bolt);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

static void WriteSparks(SkillTextWriter writer, int number, float chance) {
    // A chance of 100 or more is not mentioned. One spark at 50 percent takes the first tag, with
    // 50 and 1 as its values.
    if (chance < 100)
        writer.Add(number < 2 ? "tagSparkMaxNumberChanceSingle" : "tagSparkMaxNumberChance", chance, number);
    else
        writer.Add(number < 2 ? "tagSparkMaxNumberSingle" : "tagSparkMaxNumber", number);
}

void WriteSparkText(const Skill& skill, GameTextClass style, std::vector<GameTextLine>& lines) {
    const unsigned level = skill.GetCurrentLevel();
    if (level == 0) return;
    const SkillProfile& profile = skill.GetSkillProfile();
    WriteSparks({SkillTextWriter::Text::Present, style, lines}, profile.GetSparkMaxNumber(level),
                profile.GetSparkChance(level));
}

void WriteNextSparkText(const Skill& skill, int level, GameTextClass style, std::vector<GameTextLine>& lines) {
    // A negative level means the skill's current one.
    const unsigned present = level < 0 ? skill.GetCurrentLevel() : static_cast<unsigned>(level);
    const SkillProfile& profile = skill.GetSkillProfile();
    const int number = profile.GetSparkMaxNumber(present + 1);
    const float chance = profile.GetSparkChance(present + 1);
    // Nothing is written if the next level changes neither value, for example 3 sparks at 50
    // percent on both levels.
    const bool isNew = number != profile.GetSparkMaxNumber(present) || chance != profile.GetSparkChance(present);
    if (present < skill.GetMaxLevel() && isNew)
        WriteSparks({SkillTextWriter::Text::Next, style, lines}, number, chance);
}

}  // namespace GAME
