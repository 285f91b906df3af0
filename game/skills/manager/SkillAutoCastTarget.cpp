/*
 * Picks whom an auto-cast skill is aimed at and queues its activation. The controller stores the
 * enemy or ally of an event, asks CanExecute, then calls Execute, which lets the subclass's Cast
 * settle the target and pass it to ActivateAt. The stored ids outlive a cast, so a target found by
 * searching is used again next time. Execute also blocks further casts until the controller calls
 * AllowNext at its next update.
 */
#include "game/skills/manager/SkillAutoCastTarget.h"

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {
namespace {

// Targets the enemy of the last event. If that is dead, the enemy nearest to it; if there was none, the nearest to the
// caster.
class SkillAutoCastTarget_Enemy final : public SkillAutoCastTarget {
public:
    using SkillAutoCastTarget::SkillAutoCastTarget;

private:
    void Cast() override {
        const auto* enemy = ObjectManager::GetObject<Character>(m_enemyId);
        const bool isDead = enemy && enemy->GetCurrentLife() <= 0;
        if (isDead) m_enemyId = 0;
        // Searches only if the record gives a radius. Otherwise the id stays 0 and ActivateAt has
        // nobody to aim at.
        if (m_enemyId == 0 && Searches()) {
            // A body that has left the world can't serve as the centre, so the search then starts
            // from the caster.
            m_enemyId = FindNearest(isDead && enemy->IsInWorld() ? enemy->GetCoords() : m_character.GetCoords());
        }
        ActivateAt(m_enemyId, GetAttackPoint());
    }

    unsigned FindNearest(const WorldVec3& centre) const {
        std::vector<unsigned> ids;
        gGameEngine->GetTargetsInRadius(m_character.GetFactionPack(), centre, m_radius, ids, 0, /*friends=*/false,
                                        /*includeHiding=*/false);
        unsigned nearestId = 0;
        float leastDistance = std::numeric_limits<float>::infinity();
        for (const unsigned id : ids) {
            const auto* enemy = ObjectManager::GetObject<Character>(id);
            if (!enemy || enemy->GetCurrentLife() <= 0) continue;
            const float distance = World::GetDistance(enemy->GetCoords(), centre);
            // At equal distances the enemy found first is kept. The result is 0 if no living enemy
            // is in reach.
            if (distance >= leastDistance) continue;
            leastDistance = distance;
            nearestId = id;
        }
        return nearestId;
    }
};

class SkillAutoCastTarget_EnemyLocation final : public SkillAutoCastTarget {
public:
    using SkillAutoCastTarget::SkillAutoCastTarget;

private:
    // Neither checks the enemy's life nor searches for another, so the skill can also land where a
    // dead enemy lies, as long as it is still in the world.
    void Cast() override { ActivateAt(m_enemyId, GetAttackPoint()); }
};

class SkillAutoCastTarget_Self final : public SkillAutoCastTarget {
public:
    using SkillAutoCastTarget::SkillAutoCastTarget;

private:
    void Cast() override { ActivateAt(m_character.GetObjectId(), "End"); }
};

class SkillAutoCastTarget_Ally final : public SkillAutoCastTarget {
public:
    using SkillAutoCastTarget::SkillAutoCastTarget;

private:
    void Cast() override {
        if (m_allyId == 0 && Searches()) {
            const std::vector<unsigned> allies =
                KeepCharacters(FindAround(m_character, m_radius, /*friends=*/true, m_character.GetObjectId()));
            // Takes the first ally in the list, without comparing distances. An ally named by an
            // event, or kept from an earlier cast, comes before any search.
            if (!allies.empty()) m_allyId = allies.front();
        }
        ActivateAt(m_allyId, "End");
    }
};

}  // namespace

std::unique_ptr<SkillAutoCastTarget> SkillAutoCastTarget::Create(const std::string& type, Character& character,
                                                                 unsigned skillId, float radius) {
    if (type == "Enemy") return std::make_unique<SkillAutoCastTarget_Enemy>(character, skillId, radius);
    if (type == "EnemyLocation") return std::make_unique<SkillAutoCastTarget_EnemyLocation>(character, skillId, radius);
    if (type == "Self") return std::make_unique<SkillAutoCastTarget_Self>(character, skillId, radius);
    if (type == "Ally") return std::make_unique<SkillAutoCastTarget_Ally>(character, skillId, radius);
    return nullptr;
}

bool SkillAutoCastTarget::CanExecute() const {
    const auto* skill = m_isExecuting ? nullptr : ObjectManager::GetObject<Skill>(m_skillId);
    const auto* activated = DynamicCast<SkillActivated>(skill);
    // Activating a skill that is already on could switch it off, so an auto-cast leaves it alone.
    return skill && skill->GetReason() == Skill_UseQuery::Available && !(activated && activated->WouldBeSwitchedOff());
}

void SkillAutoCastTarget::Execute() {
    // Set before Cast and kept even if Cast finds no target, so a second event in the same update
    // can't cast again.
    m_isExecuting = true;
    Cast();
}

void SkillAutoCastTarget::ActivateAt(unsigned targetId, const std::string& callbackPoint) {
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    auto* skill = ObjectManager::GetObject<Skill>(m_skillId);
    // The skill or the target may have gone since its id was stored; the cast is then dropped
    // without starting a cooldown.
    if (!skill || !target || !target->IsInWorld()) return;
    m_character.Enqueue(new OfSkill<ActivateSkillConfigCmd>(m_character.GetObjectId(), *skill, targetId,
                                                            target->GetCoords(), callbackPoint));
    // The server hears that its guest's skill cools down only after a round trip, and orders no second cast until then.
    constexpr float kRoundTrip = 500;  // ms
    // A `cooldownTime` of 0.6 gives 300 ms, while 2 would give 1000 and is cut to 500. A short
    // cooldown thus isn't stretched to the full round trip.
    if (!skill->IsControllingSkill())
        skill->ReplaceCooldownTime(std::min(skill->GetModifierSum().cooldownTime * 500, kRoundTrip), 0);
}

std::string SkillAutoCastTarget::GetAttackPoint() const {
    const auto* item = ObjectManager::GetObject<ItemEquipment>(m_attachItemId);
    const std::string point = item ? item->GetAttachPoint() : "";
    // An empty point name is replaced, so ActivateAt gets a usable one even when no item is
    // attached.
    return point.empty() ? "FXCentered" : point;
}

}  // namespace GAME
