/*
 * Models damage over time with two timelines, each a list of contributions per tenth of a second:
 * a working one that an attack builds and an active one that deals. The first addition of an
 * attack copies the active timeline and later ones change that copy, so nothing added shows in
 * Advance or the getters until EndAttack. Advance takes due tenths off the front, which makes
 * index 0 the next tenth to deal. GetReplica packs the active timeline into runs of equal tenths,
 * and AddReplica lays such runs out again.
 */
#pragma once

#include <algorithm>
#include <iterator>
#include <vector>

#include "game/combat/duration/DurationDamageReplication.h"

namespace GAME {

// Damage over time as its rules tell it, tenth by tenth: every tenth of a second has a list of all that contributes to
// it. Slow, and therefore only a measure for the timelines of the game.
class PlainDurationDamage {
public:
    struct Entry {
        float base, effective, modifier;
        unsigned sourceId, skillId;
        unsigned GetIdentity() const { return sourceId ? sourceId : skillId; }
    };
    using Bucket = std::vector<Entry>;
    using Timeline = std::vector<Bucket>;

    // Percentages by place, strongest base first. Places past the end use the last one, so the
    // list needs at least one value.
    explicit PlainDurationDamage(std::vector<float> magnitudes) : m_magnitudes(std::move(magnitudes)) {}

    void Add(float damagePerSecond, float seconds, unsigned sourceId, unsigned skillId, float modifier) {
        const float damage = damagePerSecond * 0.1f;
        const Entry added{damage, damage, modifier, sourceId, skillId};
        const size_t count = Open(seconds);
        for (size_t i = 0; i < count; ++i) {
            Bucket& bucket = m_working[i];
            const auto same = std::ranges::find(bucket, added.GetIdentity(), &Entry::GetIdentity);
            if (same != bucket.end()) {
                // One identity counts once in a tenth: a repeated hit can raise the base, but the
                // modifier and skill of the first stay.
                same->base = std::max(same->base, damage);
            } else {
                bucket.push_back(added);
            }
            // Equal bases keep their order of arrival, so the earlier one gets the better place.
            std::ranges::stable_sort(bucket, std::greater(), &Entry::base);
            for (size_t place = 0; place < bucket.size(); ++place) {
                // With magnitudes 100 and 50, bases of 10, 6 and 4 become 10, 3 and 2; the third
                // place reuses the last percentage.
                bucket[place].effective =
                    m_magnitudes[std::min(place, m_magnitudes.size() - 1)] * 0.01f * bucket[place].base;
            }
        }
    }

    // Sets a floor for each contribution instead of adding one; only an empty tenth gets an entry
    // of its own. Add computes effective values anew from the bases, so a later Add loses the
    // floor in the tenths it covers.
    void AddFixed(float value, float seconds) {
        const size_t count = Open(seconds);
        for (size_t i = 0; i < count; ++i) {
            if (m_working[i].empty()) m_working[i].push_back({value, value, 0, 0, 0});
            for (Entry& entry : m_working[i]) entry.effective = std::max(entry.effective, value);
        }
    }

    void EndAttack() {
        if (m_active.size() < m_working.size()) m_active.resize(m_working.size());
        // Active tenths beyond the end of the working timeline stay as they are. Clearing the
        // working one makes the next attack start from a fresh copy.
        std::ranges::copy(m_working, m_active.begin());
        m_working.clear();
    }

    // What the elapsed time deals.
    float Advance(int elapsedMs) {
        m_elapsedMs += elapsedMs;
        // Exactly 100 ms are not due yet, whereas 250 ms deal two tenths and leave 50 for the next
        // call.
        const int numDue = m_elapsedMs > 100 ? m_elapsedMs / 100 : 0;
        m_elapsedMs -= numDue * 100;
        const auto end = m_active.begin() + std::min<ptrdiff_t>(numDue, std::ssize(m_active));
        float damage = 0;
        for (auto bucket = m_active.begin(); bucket != end; ++bucket) {
            for (const Entry& entry : *bucket) damage += entry.effective;
        }
        m_active.erase(m_active.begin(), end);
        return damage;
    }

    int GetDurationMs() const { return static_cast<int>(m_active.size()) * 100; }
    // The first entry has the largest base. It exists in every active tenth, because additions
    // fill the timeline from its start without gaps.
    float GetCurrentValue() const { return m_active.empty() ? 0 : m_active[0][0].effective; }

    DurationDamageGroups GetReplica() const {
        struct Run {
            DurationDamageInfo info;
            bool isSeen;
        };
        DurationDamageGroups groups;
        std::vector<Run> runs;
        const auto emitUnseen = [&] {
            for (const Run& run : runs) {
                if (run.isSeen) continue;
                const auto group = std::ranges::find_if(groups, [&](const auto& group) {
                    return group[0].sourceId == run.info.sourceId && group[0].skillId == run.info.skillId;
                });
                (group != groups.end() ? *group : groups.emplace_back()).push_back(run.info);
            }
            std::erase_if(runs, [](const Run& run) { return !run.isSeen; });
        };
        for (const Bucket& bucket : m_active) {
            for (Run& run : runs) run.isSeen = false;
            for (const Entry& entry : bucket) {
                const auto run = std::ranges::find_if(runs, [&](const Run& run) {
                    return run.info.sourceId == entry.sourceId && run.info.skillId == entry.skillId &&
                           run.info.effective == entry.effective && run.info.base == entry.base;
                });
                if (run != runs.end()) {
                    run->isSeen = true;
                } else {
                    runs.push_back({{entry.base, entry.effective, 0, 0, entry.sourceId, entry.skillId}, true});
                }
            }
            // Runs that this tenth lacks are closed before the others grow, so a duration counts
            // just the tenths in which its run was present.
            emitUnseen();
            for (Run& run : runs) run.info.duration += 1;
        }
        // No tenth follows to end the runs still open, so all are marked unseen and closed here.
        for (Run& run : runs) run.isSeen = false;
        emitUnseen();
        return groups;
    }

    // Fills as many tenths as the info lasts, passing over those where its identity already
    // stands. Runs of one source given in order therefore join end to end: lasting 3 and then 2,
    // they take tenths 0 to 2 and 3 to 4. The effective value is kept as given, not computed from
    // the place.
    void AddReplica(const DurationDamageInfo& info) {
        const Entry added{info.base, info.effective, 0, info.sourceId, info.skillId};
        int count = static_cast<int>(info.duration);
        for (size_t i = 0; count > 0; ++i) {
            if (i == m_active.size()) m_active.emplace_back();
            Bucket& bucket = m_active[i];
            if (std::ranges::find(bucket, added.GetIdentity(), &Entry::GetIdentity) != bucket.end()) continue;
            bucket.push_back(added);
            std::ranges::stable_sort(bucket, std::greater(), &Entry::base);
            --count;
        }
    }

private:
    // The timeline that is built during an attack, long enough; the number of tenths to fill.
    size_t Open(float seconds) {
        if (m_working.empty()) m_working = m_active;
        // Parts of a tenth are cut off: 0.25 seconds fill 2 tenths.
        const auto count = static_cast<size_t>(seconds * 10);
        if (m_working.size() < count) m_working.resize(count);
        return count;
    }

    std::vector<float> m_magnitudes;  // percent
    Timeline m_working, m_active;
    int m_elapsedMs = 0;
};

}  // namespace GAME
