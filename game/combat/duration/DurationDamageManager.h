#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "game/combat/CombatTypes.h"
#include "game/combat/duration/DurationDamageReplication.h"

namespace GAME {

class Character;
class CombatManager;
class DurationDamageRecord;
class Footprint;
class FixedDurationDamageRecord;

// The lasting effects of attacks on a character: damage over time, and fixed values such as slows, stuns and
// reductions. Owned by the character's combat manager, which updates it once a frame. Time passes in tenths of a
// second.
class DurationDamageManager {
public:
    // A summary of one damage over time, for display.
    struct DamageData {
        unsigned type = 0;
        float total = 0;   // still to come
        int duration = 0;  // ms
    };

    DurationDamageManager();
    ~DurationDamageManager();
    DurationDamageManager(const DurationDamageManager&) = delete;
    DurationDamageManager& operator=(const DurationDamageManager&) = delete;

    void AssignParents(Character*, CombatManager*);
    void SetAttacker(unsigned id) { m_attackerId = id; }  // the source of damage added from now on
    unsigned GetAttacker() const { return m_attackerId; }
    void Update(int elapsedMs) {
        if (!m_isQuiet) return UpdateDamages(elapsedMs);
        m_textMs += elapsedMs;
        if (m_textMs >= kTextPauseMs) m_textMs = 0;
    }

    // Each attack or debuff calls BeginNewAttack, then the Add functions, then EndAttack, from which its additions take
    // effect. Any attack but retaliation, reflection or a debuff wakes a sleeping character.
    void BeginNewAttack(ParametersCombatStyle);
    void AddDamage(CombatAttributeType, float damagePerSecond, float seconds, unsigned sourceId, unsigned skillId,
                   float modifier);
    void AddFixedDamage(CombatAttributeType, float value, float seconds, unsigned sourceId, unsigned skillId);
    void Hold(CombatAttributeType, float seconds);  // at once and for exactly that time, whoever attacked last
    void AddDamageEffect(CombatAttributeType);      // starts the type's visual effect, unless it is running
    void EndAttack();
    void RemoveDamages(CombatAttributeType);  // removes the fixed values of that type
    void RemoveAllDamages();
    void ImDead();

    float GetFixedDamage(CombatAttributeType type) const { return m_fixedValues[static_cast<unsigned>(type)]; }
    int GetFixedDamageDuration(CombatAttributeType) const;  // ms
    bool IsPoisoned() const;
    void SetSpeedDirty() { m_isSpeedDirty = true, m_isQuiet = false; }  // the next update recomputes the speeds
    bool IsQuiet() const;                                               // no effect is active or waiting to be ended
    bool IsSpeedUpdateDue() const { return m_isSpeedDirty; }
    bool GetSpeedUpdate() const { return m_hasSpeedUpdate; }  // the last update has recomputed the speeds
    void ProcessDamage(int elapsedMs);                        // only decides whether this update recomputes the speeds
    void GetDamageData(std::vector<DamageData>& out) const;
    void AddToFootprint(Footprint&) const;
    unsigned CalculateAllocatedMemory() const;

    // Replication to other machines. Setting a replica adds to the effects that are already active.
    void GetDamageReplica(std::vector<DurationDamageReplication>& out) const;
    void GetFixedDamageReplica(std::vector<FixedDurationDamageReplication>& out) const;
    void SetDamageReplica(const std::vector<DurationDamageReplication>&);
    void SetFixedDamageReplica(const std::vector<FixedDurationDamageReplication>&);
    void AddDamageReplication(CombatAttributeType, unsigned attackerId, const DurationDamageGroups&);
    void AddFixedDamageReplication(CombatAttributeType, const DurationDamageGroups&);

private:
    static constexpr int kTextPauseMs = 1000;

    // Whether an addition is accepted: value and time must be positive, and the character alive and not invincible.
    bool Takes(float value, float seconds) const;
    float ModifyDuration(CombatAttributeType, float seconds) const;
    DurationDamageRecord& GetRecord(CombatAttributeType, unsigned attackerId);
    FixedDurationDamageRecord& GetFixedRecord(CombatAttributeType);
    void RenewFixedValues();

    void UpdateDamages(int elapsedMs);
    float ExecuteDamage(float& maxModifier);
    bool DealDamage(CombatAttributeType, unsigned attackerId, float damage, const std::vector<unsigned>& skillIds);
    void Consume();
    void ShowText(int elapsedMs, float damage, float modifier);
    void UpdateFxAndInfluence();
    void UpdateInvoluntaryEffect();
    void UpdateInfluence();
    void UpdateDamageEffects();
    void Drop();

    int m_textMs = 0;             // since the last damage text
    bool m_isQuiet = true;        // no effect is active or waiting to be ended
    bool m_isSpeedDirty = false;  // since the last update a slow has changed, or somebody has said so
    bool m_hasSpeedUpdate = false;
    unsigned m_attackerId = 0;
    Character* m_character = nullptr;
    CombatManager* m_combatManager = nullptr;

    float m_textDamage = 0;  // summed since the last damage text
    float m_textModifier = 0;

    CombatAttributeType m_involuntaryEffect{};  // the running effect; 0 for none, here and in the next
    CombatAttributeType m_influence{};
    uint64_t m_damageEffects = 0;  // running visual effects, one bit per type

    std::vector<DurationDamageRecord> m_damages;                  // one for each type and attacker
    std::vector<FixedDurationDamageRecord> m_fixed;               // one for each type
    unsigned m_numDrops = 0;                                      // how often all records have been dropped
    std::array<float, kNumCombatAttributeTypes> m_fixedValues{};  // current values, by type
};

}  // namespace GAME
