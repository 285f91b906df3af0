#pragma once

#include <algorithm>
#include <vector>

#include "game/combat/CombatTypes.h"
#include "game/combat/duration/DurationDamageReplication.h"

namespace GAME {

// What one contribution does in a tenth of a second.
struct DurationDamageEntry {
    float base = 0;       // damage, or a fixed value
    float effective = 0;  // the part of `base` that counts after stacking
    float modifier = 0;   // the damage modifier of the hit that caused it
    unsigned sourceId = 0;
    unsigned skillId = 0;
    bool isSettled = false;  // false: `effective` is computed when the entry falls due

    unsigned GetIdentity() const { return sourceId ? sourceId : skillId; }
    bool operator==(const DurationDamageEntry&) const = default;
};

// One entry repeated for `length` tenths of a second.
struct DurationDamageRun {
    int length = 0;
    DurationDamageEntry entry;
};

// The future entries of one contribution, one per tenth of a second and without gaps, stored as runs.
class DamageTimeline {
public:
    int GetLength() const { return m_length; }  // tenths of a second
    const std::vector<DurationDamageRun>& GetRuns() const { return m_runs; }

    // Calls `change` on the entries of the next `count` tenths of a second.
    void ChangeNext(int count, auto change) {
        for (size_t i = 0; count > 0 && i < m_runs.size(); ++i) {
            DurationDamageEntry changed = m_runs[i].entry;
            change(changed);
            if (changed != m_runs[i].entry) {
                SplitRun(i, count);
                m_runs[i].entry = changed;
            }
            count -= m_runs[i].length;
        }
        JoinEqualRuns();
    }

    void Append(int count, const DurationDamageEntry&);  // does nothing if `count` is below 1
    void Consume(int count);

private:
    void SplitRun(size_t index, int length);  // does nothing unless the run is longer than `length`
    void JoinEqualRuns();

    std::vector<DurationDamageRun> m_runs;
    int m_length = 0;
};

// Damage over time of one type from one attacker. Its contributions stack: in each tenth of a second, the strongest
// counts most. An attack's contributions take effect when the attack ends.
class DurationDamageRecord {
public:
    DurationDamageRecord(CombatAttributeType type, unsigned attackerId) : m_type(type), m_attackerId(attackerId) {}
    DurationDamageRecord(DurationDamageRecord&&) = default;
    DurationDamageRecord& operator=(DurationDamageRecord&&) = default;
    virtual ~DurationDamageRecord() = default;

    CombatAttributeType GetType() const { return m_type; }
    unsigned GetAttackerId() const { return m_attackerId; }
    int GetLength() const;  // tenths of a second
    bool IsOver() const { return m_timelines.empty(); }
    int GetDurationMs() const { return 100 * GetLength(); }
    float GetTotal() const;  // damage still to be dealt

    void Add(float seconds, const DurationDamageEntry&);
    bool EndAttack();  // true: something was added

    void Advance(int elapsedMs);  // computes the tenths that are due; none until more than 100 ms have passed
    bool IsDue() const { return m_due > 0; }
    // The damage that is due. `skillIds` ends up sorted and without duplicates; `maxModifier` is only ever raised.
    float Collect(std::vector<unsigned>& skillIds, float& maxModifier) const;
    void Consume();  // removes the tenths that were due

    DurationDamageGroups GetReplica() const;
    virtual void AddReplica(const DurationDamageInfo&);
    unsigned CalculateAllocatedMemory() const;

protected:
    virtual void AddNow(const DurationDamageRun&);
    DamageTimeline& GetTimeline(unsigned identity);

    std::vector<DamageTimeline> m_timelines;  // one per contribution, in order of arrival; none is empty

private:
    void ForEachStretch(int count, auto visit) const;

    CombatAttributeType m_type;
    unsigned m_attackerId;
    int m_elapsedMs = 0;  // remainder below a tenth of a second
    int m_due = 0;        // tenths of a second
    bool m_hasSettled = false;
    std::vector<DurationDamageRun> m_added;
};

// A slow, a stun or a reduction. At any time one value holds, the highest.
class FixedDurationDamageRecord final : public DurationDamageRecord {
public:
    explicit FixedDurationDamageRecord(CombatAttributeType type) : DurationDamageRecord(type, 0) {}

    float GetCurrentValue() const;  // 0 until the attack that adds it has ended
    void AddReplica(const DurationDamageInfo&) override;

private:
    void AddNow(const DurationDamageRun&) override;
};

}  // namespace GAME
