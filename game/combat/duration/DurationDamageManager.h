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

// What goes on acting on a character after an attack: damage over time, and fixed values such as slows, stuns and
// reductions. Owned by the character's combat manager, which lets it act once a frame. Time passes in tenths of a
// second.
class DurationDamageManager {
public:
    // For whoever shows what acts on a character.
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
    void SetAttacker(unsigned id) { m_attackerId = id; }  // whose the damage is that is added from now on
    unsigned GetAttacker() const { return m_attackerId; }
    void Update(int elapsedMs) {
        if (!m_isQuiet) return UpdateDamages(elapsedMs);
        m_textMs += elapsedMs;
        if (m_textMs >= kTextPauseMs) m_textMs = 0;
    }

    // Each attack or debuff begins, adds and ends; what it has added acts from its end on. An attack that isn't an
    // answer to another one wakes the character.
    void BeginNewAttack(ParametersCombatStyle);
    void AddDamage(CombatAttributeType, float damagePerSecond, float seconds, unsigned sourceId, unsigned skillId,
                   float modifier);
    void AddFixedDamage(CombatAttributeType, float value, float seconds, unsigned sourceId, unsigned skillId);
    void AddDamageEffect(CombatAttributeType);  // starts it on the character, unless it is started
    void EndAttack();
    void RemoveDamages(CombatAttributeType);  // fixed values of that type
    void RemoveAllDamages();
    void ImDead();

    float GetFixedDamage(CombatAttributeType type) const { return m_fixedValues[static_cast<unsigned>(type)]; }
    int GetFixedDamageDuration(CombatAttributeType) const;  // ms
    bool IsPoisoned() const;
    void SetSpeedDirty() { m_isSpeedDirty = true, m_isQuiet = false; }  // the next update works out the speeds anew
    bool IsQuiet() const;                                               // nothing acts, and nothing is left to be ended
    bool GetSpeedUpdate() const { return m_attackSpeedChanged || m_runSpeedChanged; }
    bool IsSpeedUpdateDue() const;      // the speeds are marked, or a slow has changed since the last update
    void ProcessDamage(int elapsedMs);  // looks only whether slows have changed
    void GetDamageData(std::vector<DamageData>& out) const;
    void AddToFootprint(Footprint&) const;
    unsigned CalculateAllocatedMemory() const;

    // For other machines. What is set comes on top of what acts already.
    void GetDamageReplica(std::vector<DurationDamageReplication>& out) const;
    void GetFixedDamageReplica(std::vector<FixedDurationDamageReplication>& out) const;
    void SetDamageReplica(const std::vector<DurationDamageReplication>&);
    void SetFixedDamageReplica(const std::vector<FixedDurationDamageReplication>&);
    void AddDamageReplication(CombatAttributeType, unsigned attackerId, const DurationDamageGroups&);
    void AddFixedDamageReplication(CombatAttributeType, const DurationDamageGroups&);

private:
    static constexpr int kTextPauseMs = 1000;

    // Adds are ignored for whoever is dead or can't be hurt.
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

    int m_textMs = 0;       // since the last text
    bool m_isQuiet = true;  // nothing acts, and nothing is left to be ended
    bool m_isSpeedDirty = false;
    unsigned m_attackerId = 0;
    Character* m_character = nullptr;
    CombatManager* m_combatManager = nullptr;

    bool m_attackSpeedChanged = false, m_runSpeedChanged = false;
    float m_attackSlow = 0, m_runSlow = 0;  // as of the last update
    float m_textDamage = 0;                 // since the last text, and the highest modifier in it
    float m_textModifier = 0;

    CombatAttributeType m_involuntaryEffect{};  // that is started; this and the next: 0 for none
    CombatAttributeType m_influence{};
    uint64_t m_damageEffects = 0;  // those that are started: a bit for each type

    std::vector<DurationDamageRecord> m_damages;                  // one for each type and attacker
    std::vector<FixedDurationDamageRecord> m_fixed;               // one for each type
    unsigned m_numDrops = 0;                                      // so often all of them were dropped
    std::array<float, kNumCombatAttributeTypes> m_fixedValues{};  // that hold now, by type
};

}  // namespace GAME
