#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "game/combat/CombatTypes.h"

namespace GAME {

class Character;
class CombatManager;
class DurationDamageRecord;
class FixedDurationDamageRecord;
struct DurationDamageReplication;
struct FixedDurationDamageReplication;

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
    void Update(int elapsedMs);

    // Each attack or debuff begins, adds and ends; what it has added acts from its end on. An attack that isn't an
    // answer to another one wakes the character.
    void BeginNewAttack(ParametersCombatStyle);
    void AddDamage(CombatAttributeType, float damagePerSecond, float seconds, unsigned sourceId, unsigned skillId,
                   float modifier);
    void AddFixedDamage(CombatAttributeType, float value, float seconds, unsigned sourceId, unsigned skillId);
    void EndAttack();
    void RemoveAllDamages();
    void ImDead();

    float GetFixedDamage(CombatAttributeType type) const { return m_fixedValues[static_cast<unsigned>(type)]; }
    int GetFixedDamageDuration(CombatAttributeType) const;  // ms
    bool IsPoisoned() const;
    bool GetSpeedUpdate() const { return m_attackSpeedChanged || m_runSpeedChanged; }
    void ProcessDamage(int elapsedMs);  // looks only whether slows have changed
    void GetDamageData(std::vector<DamageData>& out) const;
    unsigned CalculateAllocatedMemory() const;

    // For other machines. What is set comes on top of what acts already.
    void GetDamageReplica(std::vector<DurationDamageReplication>& out) const;
    void GetFixedDamageReplica(std::vector<FixedDurationDamageReplication>& out) const;
    void SetDamageReplica(const std::vector<DurationDamageReplication>&);
    void SetFixedDamageReplica(const std::vector<FixedDurationDamageReplication>&);

private:
    Character* m_character = nullptr;
    CombatManager* m_combatManager = nullptr;
    unsigned m_attackerId = 0;

    bool m_attackSpeedChanged = false, m_runSpeedChanged = false;
    std::vector<DurationDamageRecord> m_damages;                  // one for each type and attacker
    std::vector<FixedDurationDamageRecord> m_fixed;               // one for each type
    std::array<float, kNumCombatAttributeTypes> m_fixedValues{};  // that act now, by type
};

}  // namespace GAME
