/*
 * Holds the conditions that set off an auto-cast, one class for each kind, and a table that maps
 * the record's type names to them. The controller forwards events to a trigger, which raises
 * `m_isTriggered` when its condition is met; the controller then reads the flag and resets it.
 * Most kinds react to a single event, while the equip and the low life or mana triggers work in
 * Update. Variants that differ only in a test share a template that takes the test as its
 * argument.
 */
#include "game/skills/manager/SkillAutoCastTrigger.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CombatTypes.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/Skill.h"

namespace GAME {
namespace {

using Style = ParametersCombatStyle;

// Applied by GetConditionTag, not by the triggers themselves.
constexpr float kLowPercent = 25;  // default threshold of life or mana

// Fires once when it is equipped, and once after each death.
class SkillAutoCastTrigger_OnEquip final : public SkillAutoCastTrigger {
public:
    using SkillAutoCastTrigger::SkillAutoCastTrigger;
    // The controller also calls this at every update in which an item's buff must wait, so the
    // trigger stays armed and fires once the wait is over.
    void HasDied() override {
        Reset();
        m_isArmed = true;
    }
    void Update() override {
        if (m_isArmed) m_isTriggered = true;
        m_isArmed = false;
    }

private:
    bool m_isArmed = true;
};

class SkillAutoCastTrigger_OnKill final : public SkillAutoCastTrigger {
public:
    using SkillAutoCastTrigger::SkillAutoCastTrigger;
    void EnemyDeath(unsigned enemyId) override {
        const auto* enemy = ObjectManager::GetObject<Character>(enemyId);
        // The event alone isn't enough: the enemy must still be found and have no life left.
        if (enemy && enemy->GetCurrentLife() <= 0) m_isTriggered = true;
    }
};

// For an item, fires as long as the value is below the threshold. For a skill, fires only while the skill is active,
// and only if the value has reached the threshold since the skill was activated.
template <float (Character::*GetCurrent)() const, float (Character::*GetLimit)() const>
class LowTrigger final : public SkillAutoCastTrigger {
public:
    explicit LowTrigger(const Settings& settings) : SkillAutoCastTrigger(settings), m_threshold(settings.parameter) {}
    void HasDied() override {
        Reset();
        // Matters only if a skill owns the trigger. The value must then climb back to the
        // threshold before the trigger can fire again.
        m_isSuppressed = true;
    }
    void Update() override {
        // The flag is worked out afresh at each update, so a low value that has recovered leaves
        // nothing pending.
        Reset();
        const float limit = (m_character.*GetLimit)();
        // Keeps the division below from dividing by zero; written this way, the test also turns
        // away a NaN.
        if (!(limit > 0)) return;
        // With a threshold of 25 and a limit of 200, a value of 50 is 25 percent and doesn't count
        // as low, while 30 is 15 percent and does. Negative values count as 0, so a threshold of 0
        // would never fire.
        if (std::max((m_character.*GetCurrent)(), 0.0f) / limit * 100 >= m_threshold) {
            m_isSuppressed = false;
        } else if (const auto* owner = ObjectManager::GetObject<Skill>(m_relatedId)) {
            // Once set, this stays set until the value reaches the threshold. Switching the skill
            // on while life is already low therefore doesn't fire it.
            m_isSuppressed |= !owner->GetActiveState().active;
            m_isTriggered = !m_isSuppressed;
        } else {
            m_isTriggered = true;
        }
    }

private:
    float m_threshold;  // percent
    bool m_isSuppressed = true;
};
using SkillAutoCastTrigger_LowHealth = LowTrigger<&Character::GetCurrentLife, &Character::GetLifeLimit>;
using SkillAutoCastTrigger_LowMana = LowTrigger<&Character::GetCurrentMana, &Character::GetManaLimit>;

// A trigger that belongs to a weapon counts only that weapon's hits; any other counts the hits of every weapon.
template <bool (*Counts)(float factor)>
class AttackTrigger final : public SkillAutoCastTrigger {
public:
    explicit AttackTrigger(const Settings& settings) : SkillAutoCastTrigger(settings) {
        // From here on 0 means that any weapon counts. GetRelatedId no longer gives the original
        // owner after this, which the controller sees when it sets the attach item.
        if (!ObjectManager::GetObject<Weapon>(m_relatedId)) m_relatedId = 0;
    }
    void AttackingEnemy(unsigned, unsigned weapon1, unsigned weapon2, float factor) override {
        // Either of the two weapons may match, so a hit made with both counts for a trigger on one
        // of them.
        const bool isOfWeapon = m_relatedId == 0 || m_relatedId == weapon1 || m_relatedId == weapon2;
        if (isOfWeapon && Counts(factor)) m_isTriggered = true;
    }
};
bool Always(float) { return true; }
// The factor must be above 1: 1.5 is critical, exactly 1 is not.
bool IsCritical(float factor) { return factor > 1; }
using SkillAutoCastTrigger_AttackEnemy = AttackTrigger<Always>;
using SkillAutoCastTrigger_AttackEnemyCrit = AttackTrigger<IsCritical>;

class SkillAutoCastTrigger_CastBuff final : public SkillAutoCastTrigger {
public:
    using SkillAutoCastTrigger::SkillAutoCastTrigger;
    void CastingBuff(unsigned) override { m_isTriggered = true; }
};

class SkillAutoCastTrigger_CastDebuf final : public SkillAutoCastTrigger {
public:
    using SkillAutoCastTrigger::SkillAutoCastTrigger;
    void CastingDebuf(unsigned) override { m_isTriggered = true; }
};

// The test is a template argument, so each kind of hit becomes a type of its own that Make can
// build.
template <bool (*Counts)(Style, float factor, bool blocked)>
class HitTrigger final : public SkillAutoCastTrigger {
public:
    using SkillAutoCastTrigger::SkillAutoCastTrigger;
    void HitByEnemy(unsigned, Style style, float factor, bool blocked) override {
        if (Counts(style, factor, blocked)) m_isTriggered = true;
    }
};
// Retaliation and reflection don't count as hits.
bool IsBlow(Style style, float, bool) { return style != Style::Retaliation && style != Style::Reflection; }
// Needs no IsBlow, because a single style is asked for and that already leaves out retaliation and
// reflection.
bool IsMelee(Style style, float, bool) { return style == Style::Melee; }
bool IsProjectile(Style style, float, bool) { return style == Style::Ranged; }
bool IsCriticalBlow(Style style, float factor, bool blocked) {
    return IsBlow(style, factor, blocked) && IsCritical(factor);
}
bool IsBlockedBlow(Style style, float factor, bool blocked) { return IsBlow(style, factor, blocked) && blocked; }

using SkillAutoCastTrigger_HitByEnemy = HitTrigger<IsBlow>;
using SkillAutoCastTrigger_HitByMelee = HitTrigger<IsMelee>;
using SkillAutoCastTrigger_HitByProjectile = HitTrigger<IsProjectile>;
using SkillAutoCastTrigger_HitByCrit = HitTrigger<IsCriticalBlow>;
using SkillAutoCastTrigger_Block = HitTrigger<IsBlockedBlow>;

// Gives all trigger classes the same function signature, so that the table can hold a pointer to
// it; a constructor's address can't be taken.
template <class Trigger>
std::unique_ptr<SkillAutoCastTrigger> Make(const SkillAutoCastTrigger::Settings& settings) {
    return std::make_unique<Trigger>(settings);
}

struct TriggerRow {
    const char* type;
    const char* conditionTag;
    std::unique_ptr<SkillAutoCastTrigger> (*make)(const SkillAutoCastTrigger::Settings&);
    bool hasThreshold = false;
};
// A new trigger needs a row here, or Create returns null and the controller reports its type as
// unknown. Rows without the last value have no threshold, so their parameter is left as it is.
constexpr TriggerRow kTriggers[] = {
    {"LowHealth", "tagAutoSkillCondition01", Make<SkillAutoCastTrigger_LowHealth>, true},
    {"LowMana", "tagAutoSkillCondition02", Make<SkillAutoCastTrigger_LowMana>, true},
    {"HitByEnemy", "tagAutoSkillCondition03", Make<SkillAutoCastTrigger_HitByEnemy>},
    {"HitByMelee", "tagAutoSkillCondition04", Make<SkillAutoCastTrigger_HitByMelee>},
    {"HitByProjectile", "tagAutoSkillCondition05", Make<SkillAutoCastTrigger_HitByProjectile>},
    {"CastBuff", "tagAutoSkillCondition06", Make<SkillAutoCastTrigger_CastBuff>},
    {"AttackEnemy", "tagAutoSkillCondition07", Make<SkillAutoCastTrigger_AttackEnemy>},
    {"OnEquip", "tagAutoSkillCondition08", Make<SkillAutoCastTrigger_OnEquip>},
    {"HitByCrit", "tagAutoSkillCondition09", Make<SkillAutoCastTrigger_HitByCrit>},
    {"AttackEnemyCrit", "tagAutoSkillCondition10", Make<SkillAutoCastTrigger_AttackEnemyCrit>},
    {"Block", "tagAutoSkillCondition11", Make<SkillAutoCastTrigger_Block>},
    {"OnKill", "tagAutoSkillCondition12", Make<SkillAutoCastTrigger_OnKill>},
    {"CastDebuf", "", Make<SkillAutoCastTrigger_CastDebuf>},
};

const TriggerRow* FindRow(const std::string& type) {
    // Compares the text, not the pointers, because `type` is a std::string. Case matters, so
    // "lowhealth" finds no row.
    const auto row = std::ranges::find(kTriggers, type, &TriggerRow::type);
    return row == std::end(kTriggers) ? nullptr : row;
}

}  // namespace

std::unique_ptr<SkillAutoCastTrigger> SkillAutoCastTrigger::Create(const std::string& type, const Settings& settings) {
    const TriggerRow* row = FindRow(type);
    return row ? row->make(settings) : nullptr;
}

std::string SkillAutoCastTrigger::GetConditionTag(const std::string& type, float& parameter) {
    const TriggerRow* row = FindRow(type);
    if (!row) return {};
    // Changes the caller's value, so the tooltip and the trigger work with the same threshold:
    // LowMana with 0 becomes 25, with 40 it stays 40. An unknown type returns earlier and leaves
    // the parameter alone.
    if (row->hasThreshold && parameter <= 0) parameter = kLowPercent;
    return row->conditionTag;
}

}  // namespace GAME
