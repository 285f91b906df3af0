#pragma once

#include <algorithm>
#include <vector>

#include "game/combat/CombatTypes.h"
#include "game/combat/duration/DurationDamageReplication.h"

namespace GAME {

// What one contribution does in a tenth of a second.
struct DurationDamageEntry {
    float base = 0;       // damage, or a fixed value
    float effective = 0;  // what is left of it beside stronger ones
    float modifier = 0;   // of the hit that brought it
    unsigned sourceId = 0;
    unsigned skillId = 0;
    bool isSettled = false;  // false: the effective value is worked out when the time comes

    unsigned GetIdentity() const { return sourceId ? sourceId : skillId; }
    bool operator==(const DurationDamageEntry&) const = default;
};

// The same entry for some tenths of a second.
struct DurationDamageRun {
    int length = 0;
    DurationDamageEntry entry;
};

// What one contribution does from now on, without a gap.
class DamageTimeline {
public:
    int GetLength() const { return m_length; }  // tenths of a second
    const std::vector<DurationDamageRun>& GetRuns() const { return m_runs; }

    // Lets a function change the entry of each of the next tenths.
    template <class Change>
    void ChangeNext(int count, Change change) {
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

    void Append(int count, const DurationDamageEntry&);  // nothing below 1
    void Consume(int count);

private:
    void SplitRun(size_t index, int length);  // nothing when it isn't longer
    void JoinEqualRuns();

    std::vector<DurationDamageRun> m_runs;
    int m_length = 0;
};

// Damage over time of one type from one attacker. Its contributions stack: the strongest one of a tenth counts most.
// What an attack adds waits until that attack has ended.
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
    float GetTotal() const;  // that is still to come

    void Add(float seconds, const DurationDamageEntry&);
    bool EndAttack();  // true: something was added

    void Advance(int elapsedMs);  // works out what falls due; exactly 100 ms aren't a tenth yet
    bool IsDue() const { return m_due > 0; }
    // The damage that is due. The ids of its skills come sorted and each once; the modifier only rises.
    float Collect(std::vector<unsigned>& skillIds, float& maxModifier) const;
    void Consume();  // what was due

    DurationDamageGroups GetReplica() const;
    virtual void AddReplica(const DurationDamageInfo&);
    unsigned CalculateAllocatedMemory() const;

protected:
    virtual void AddNow(const DurationDamageRun&);
    DamageTimeline& GetTimeline(unsigned identity);

    std::vector<DamageTimeline> m_timelines;  // one for each contribution, in the order in which they came; none empty

private:
    template <class Visit>
    void ForEachStretch(int count, Visit visit) const;

    CombatAttributeType m_type;
    unsigned m_attackerId;
    int m_elapsedMs = 0;  // that aren't a tenth yet
    int m_due = 0;        // tenths of a second
    bool m_hasSettled = false;
    std::vector<DurationDamageRun> m_added;
};

// A slow, a stun or a reduction. At any time one value holds, the highest.
class FixedDurationDamageRecord final : public DurationDamageRecord {
public:
    explicit FixedDurationDamageRecord(CombatAttributeType type) : DurationDamageRecord(type, 0) {}

    float GetCurrentValue() const;  // 0 before the attack that brings it has ended
    void AddReplica(const DurationDamageInfo&) override;

private:
    void AddNow(const DurationDamageRun&) override;
};

}  // namespace GAME
