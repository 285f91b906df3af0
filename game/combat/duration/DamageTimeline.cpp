/*
 * Keeps damage over time and fixed values as timelines: runs of tenths of a second in which a
 * contribution stays the same. Additions wait in a record until `EndAttack` merges them. Each
 * update then goes through `Advance`, which works out how many tenths are due, `Collect`, which
 * sums their damage, and `Consume`, which removes them. Contributions run side by side, and
 * `ForEachStretch` walks them together and ranks them for stacking. Replicas carry values that are
 * already stacked, marked as settled so that they aren't reduced twice.
 */
#include "game/combat/duration/DamageTimeline.h"

#include <limits>

#include "engine/core/Numbers.h"
#include "game/core/GameEngine.h"

namespace GAME {

namespace {

// That is 21474836 tenths, or 2147483600 ms.
constexpr int kMaxLength = std::numeric_limits<int>::max() / 100;  // keeps the length in ms within an int

// Applies the stacking rule: the weaker a contribution ranks within its tenth of a second, the less of it counts.
void Stack(std::vector<DurationDamageEntry>& strongestFirst, const std::vector<float>& magnitudes) {
    size_t place = 0;
    for (DurationDamageEntry& entry : strongestFirst) {
        // A settled entry keeps its value and takes no place in the ranking.
        if (entry.isSettled) continue;
        // Ranks past the end of the list use its last percentage, so the list must not be empty.
        // Magnitudes 100 and 50 turn bases 40, 30 and 20 into 40, 15 and 10.
        entry.effective = magnitudes[std::min(place++, magnitudes.size() - 1)] * 0.01f * entry.base;
    }
}

bool HasSameValues(const DurationDamageInfo& info, const DurationDamageEntry& entry) {
    return info.sourceId == entry.sourceId && info.skillId == entry.skillId && info.effective == entry.effective &&
           info.base == entry.base;
}

void AppendToItsGroup(DurationDamageGroups& groups, const DurationDamageInfo& info) {
    for (std::vector<DurationDamageInfo>& group : groups) {
        if (group[0].sourceId == info.sourceId && group[0].skillId == info.skillId) return group.push_back(info);
    }
    groups.push_back({info});
}

DurationDamageRun MakeSettledRun(const DurationDamageInfo& info) {
    // The duration is already in tenths here, as `GetReplica` writes it, so it isn't multiplied by
    // 10.
    return {ToInt(info.duration), {info.base, info.effective, 0, info.sourceId, info.skillId, true}};
}

}  // namespace

// --- One contribution ------------------------------------------------------------------------------------------------

void DamageTimeline::Append(int count, const DurationDamageEntry& entry) {
    // May turn out zero or negative, also because `AddNow` passes a negative count when the
    // timeline is already long enough.
    count = std::min(count, kMaxLength - m_length);
    if (count <= 0) return;
    m_length += count;
    if (!m_runs.empty() && m_runs.back().entry == entry) {
        m_runs.back().length += count;
    } else {
        m_runs.push_back({count, entry});
    }
}

void DamageTimeline::Consume(int count) {
    m_length = std::max(m_length - count, 0);
    auto run = m_runs.begin();
    // Runs of 3 and 5 with a count of 4: the first goes, 1 is left over, and the second shrinks to
    // 4.
    for (; run != m_runs.end() && run->length <= count; ++run) count -= run->length;
    if (run != m_runs.end()) run->length -= count;
    m_runs.erase(m_runs.begin(), run);
}

void DamageTimeline::SplitRun(size_t index, int length) {
    // A copy, because the insertion below may move the runs. Splitting 10 at 4 leaves 4 here and 6
    // behind it.
    DurationDamageRun rest = m_runs[index];
    if (rest.length <= length) return;
    rest.length -= length;
    m_runs[index].length = length;
    m_runs.insert(m_runs.begin() + index + 1, rest);
}

void DamageTimeline::JoinEqualRuns() {
    if (m_runs.empty()) return;
    // `last` is the last run kept; the others are compacted behind it in place, and the total
    // length stays the same.
    auto last = m_runs.begin();
    for (auto run = last + 1; run != m_runs.end(); ++run) {
        if (run->entry == last->entry) {
            last->length += run->length;
        } else {
            *++last = *run;
        }
    }
    m_runs.erase(last + 1, m_runs.end());
}

// --- All contributions of a record -----------------------------------------------------------------------------------

// Calls visit(length, entries) for each stretch of the next `count` tenths in which no contribution changes. The
// entries are sorted strongest first; equal ones keep their order of arrival.
void DurationDamageRecord::ForEachStretch(int count, auto visit) const {
    struct Place {
        const DurationDamageRun* run;
        const DurationDamageRun* end;
        int left;  // tenths left in the run
    };
    std::vector<Place> places;
    places.reserve(m_timelines.size());
    for (const DamageTimeline& timeline : m_timelines) {
        const std::vector<DurationDamageRun>& runs = timeline.GetRuns();
        // Relies on every timeline having at least one run, which is why `Consume` drops empty
        // ones.
        places.push_back({runs.data(), runs.data() + runs.size(), runs[0].length});
    }
    const std::vector<float>& magnitudes = gGameEngine->GetDamageMagnitude();
    std::vector<DurationDamageEntry> entries;
    entries.reserve(places.size());

    for (count = std::min(count, GetLength()); count > 0;) {
        int length = count;
        entries.clear();
        for (const Place& place : places) {
            // The stretch ends where the first run ends. Runs of 3 and 4 beside a single run of 5
            // give stretches of 3, 2 and 2.
            length = std::min(length, place.left);
            // The entries are copied into the list, so stacking never alters the timelines.
            const DurationDamageEntry& entry = place.run->entry;
            entries.insert(std::ranges::upper_bound(entries, entry.base, std::greater(), &DurationDamageEntry::base),
                           entry);
        }
        Stack(entries, magnitudes);
        visit(length, entries);
        count -= length;

        for (Place& place : places) {
            place.left -= length;
            if (place.left == 0 && ++place.run != place.end) place.left = place.run->length;
        }
        std::erase_if(places, [](const Place& place) { return place.run == place.end; });
    }
}

int DurationDamageRecord::GetLength() const {
    int length = 0;
    // The longest, not the sum, since contributions act at the same time.
    for (const DamageTimeline& timeline : m_timelines) length = std::max(length, timeline.GetLength());
    return length;
}

float DurationDamageRecord::GetTotal() const {
    float total = 0;
    ForEachStretch(GetLength(), [&](int length, const std::vector<DurationDamageEntry>& entries) {
        for (const DurationDamageEntry& entry : entries) total += static_cast<float>(length) * entry.effective;
    });
    return total;
}

void DurationDamageRecord::Add(float seconds, const DurationDamageEntry& entry) {
    // Nothing acts yet: 2.5 seconds wait as 25 tenths until `EndAttack`.
    m_added.push_back({ToInt(seconds * 10), entry});
}

bool DurationDamageRecord::EndAttack() {
    if (m_added.empty()) return false;
    for (const DurationDamageRun& run : m_added) AddNow(run);
    m_added.clear();
    return true;
}

// An existing contribution from the same source keeps the higher value in each tenth, and may be extended.
void DurationDamageRecord::AddNow(const DurationDamageRun& added) {
    if (added.length <= 0) return;
    // A newcomer changes the ranks, so settled values in the tenths it covers must be stacked
    // afresh from their bases. Later tenths keep what the replica brought.
    if (m_hasSettled) {
        for (DamageTimeline& timeline : m_timelines) {
            timeline.ChangeNext(added.length, [](DurationDamageEntry& entry) { entry.isSettled = false; });
        }
    }
    DamageTimeline& timeline = GetTimeline(added.entry.GetIdentity());
    timeline.ChangeNext(added.length,
                        [&](DurationDamageEntry& entry) { entry.base = std::max(entry.base, added.entry.base); });
    // Only the part beyond the existing timeline is new. With 30 tenths at base 5, adding 50 at
    // base 8 raises those 30 to 8 and appends 20.
    timeline.Append(added.length - timeline.GetLength(), added.entry);
}

DamageTimeline& DurationDamageRecord::GetTimeline(unsigned identity) {
    const auto found = std::ranges::find_if(m_timelines, [identity](const DamageTimeline& timeline) {
        return timeline.GetRuns()[0].entry.GetIdentity() == identity;
    });
    // A new timeline has no runs, so the caller has to append to it before anything reads its
    // first run.
    return found != m_timelines.end() ? *found : m_timelines.emplace_back();
}

void DurationDamageRecord::Advance(int elapsedMs) {
    m_elapsedMs += elapsedMs;
    // Exactly 100 ms still waits for the next call. 250 ms make 2 tenths due and keep 50 ms. The
    // count is set anew each time, so `Consume` belongs before the next `Advance`.
    m_due = m_elapsedMs > 100 ? m_elapsedMs / 100 : 0;
    m_elapsedMs -= 100 * m_due;
}

float DurationDamageRecord::Collect(std::vector<unsigned>& skillIds, float& maxModifier) const {
    float damage = 0;
    ForEachStretch(m_due, [&](int length, const std::vector<DurationDamageEntry>& entries) {
        for (; length > 0; --length) {
            for (const DurationDamageEntry& entry : entries) damage += entry.effective;
        }
        for (const DurationDamageEntry& entry : entries) {
            // Damage without a skill is listed under its source.
            skillIds.push_back(entry.skillId ? entry.skillId : entry.sourceId);
            maxModifier = std::max(maxModifier, entry.modifier);
        }
    });
    // `std::unique` removes only neighbours, hence the sort. Ids that the caller had in the list
    // before are sorted and thinned out too.
    std::ranges::sort(skillIds);
    skillIds.erase(std::unique(skillIds.begin(), skillIds.end()), skillIds.end());
    return damage;
}

void DurationDamageRecord::Consume() {
    if (m_due == 0) return;
    for (DamageTimeline& timeline : m_timelines) timeline.Consume(m_due);
    std::erase_if(m_timelines, [](const DamageTimeline& timeline) { return timeline.GetLength() == 0; });
    // A second call before the next `Advance` then removes nothing.
    m_due = 0;
}

DurationDamageGroups DurationDamageRecord::GetReplica() const {
    struct OpenRun {
        DurationDamageInfo info;
        int length;
        bool goesOn;
    };
    DurationDamageGroups groups;
    std::vector<OpenRun> open;
    const auto close = [&](OpenRun& run) {
        run.info.duration = static_cast<float>(run.length);
        AppendToItsGroup(groups, run.info);
    };

    ForEachStretch(GetLength(), [&](int length, const std::vector<DurationDamageEntry>& entries) {
        for (OpenRun& run : open) run.goesOn = false;
        for (const DurationDamageEntry& entry : entries) {
            // A run goes on only while its base and effective value both hold. A contribution that
            // ranks second for 20 tenths and first for 10 usually yields two infos in one group.
            const auto same =
                std::ranges::find_if(open, [&](const OpenRun& run) { return HasSameValues(run.info, entry); });
            if (same != open.end()) {
                same->goesOn = true;
            } else {
                // Starts at length 0 because the loop below adds this stretch to every open run,
                // new ones included.
                open.push_back({{entry.base, entry.effective, 0, 0, entry.sourceId, entry.skillId}, 0, true});
            }
        }
        for (OpenRun& run : open) {
            if (!run.goesOn) close(run);
        }
        std::erase_if(open, [](const OpenRun& run) { return !run.goesOn; });
        for (OpenRun& run : open) run.length += length;
    });
    for (OpenRun& run : open) close(run);
    return groups;
}

void DurationDamageRecord::AddReplica(const DurationDamageInfo& info) {
    const DurationDamageRun run = MakeSettledRun(info);
    GetTimeline(run.entry.GetIdentity()).Append(run.length, run.entry);
    // Tells `AddNow` that there are settled values to release.
    m_hasSettled = true;
}

unsigned DurationDamageRecord::CalculateAllocatedMemory() const {
    // Counts reserved capacity, not just what is in use, and leaves out the record object itself.
    size_t size = m_timelines.capacity() * sizeof(DamageTimeline) + m_added.capacity() * sizeof(DurationDamageRun);
    for (const DamageTimeline& timeline : m_timelines) {
        size += timeline.GetRuns().capacity() * sizeof(DurationDamageRun);
    }
    return static_cast<unsigned>(size);
}

// --- Fixed values: one timeline for all sources ----------------------------------------------------------------------

float FixedDurationDamageRecord::GetCurrentValue() const {
    return m_timelines.empty() ? 0 : m_timelines[0].GetRuns()[0].entry.effective;
}

void FixedDurationDamageRecord::AddNow(const DurationDamageRun& added) {
    if (added.length <= 0) return;
    if (m_timelines.empty()) m_timelines.emplace_back();
    const float value = added.entry.effective;
    // Sources don't add up; the higher value wins in each tenth. A slow of 50 for 10 tenths over
    // one of 30 for 20 acts as 50, then as 30 for the other 10.
    m_timelines[0].ChangeNext(added.length,
                              [=](DurationDamageEntry& entry) { entry.effective = std::max(entry.effective, value); });
    DurationDamageEntry entry = added.entry;
    // Keeps `Stack` from scaling a fixed value when the shared walk visits it.
    entry.isSettled = true;
    m_timelines[0].Append(added.length - m_timelines[0].GetLength(), entry);
}

void FixedDurationDamageRecord::AddReplica(const DurationDamageInfo& info) {
    const DurationDamageRun run = MakeSettledRun(info);
    if (m_timelines.empty()) m_timelines.emplace_back();
    // Goes behind what is already there, whatever its source, since all sources share this
    // timeline.
    m_timelines[0].Append(run.length, run.entry);
}

}  // namespace GAME
