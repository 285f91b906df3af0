/*
 * Turns a faction pack into packets, text, saves and property streams, and back. Packets and saves
 * hold bare values in a fixed order, so a writer and its reader must change together; saves and
 * property streams also take a version that selects an older layout. Incoming standings and boosts
 * go through the game's limits before they are stored. Once the faction or a standing has been
 * replaced, the bearer is retagged, since searches for foes rely on its tags.
 */
#include <charconv>
#include <cmath>
#include <limits>
#include <string_view>

#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/network/NetPacketBuffers.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"

// Serialization of a faction pack: in packets, in saves and as text.

namespace GAME {
namespace {

// Older saves and property streams have only the first 16 factions.
constexpr unsigned kNumOldFactions = 16;

// A boost out of range is dropped to 0, which means none, rather than clamped. NaN fails the first
// comparison and so becomes 0 too.
float CheckBoost(float multiplier) {
    return multiplier >= 0 && multiplier <= gGameEngine->GetMaxBoosterValue() ? multiplier : 0;
}

// A game without faction levels has no range to clamp to; there the standings of records still tell friend from foe.
float CheckPeerStanding(float value) {
    constexpr float kMost = std::numeric_limits<float>::max();
    // Clamping the two extremes shows whether there is a range: without one, both come out equal.
    // Infinities and NaN go through the clamp in either case.
    const bool hasLevels = gGameEngine->FactionClamp(-kMost) < gGameEngine->FactionClamp(kMost);
    return hasLevels || !std::isfinite(value) ? gGameEngine->FactionClamp(value) : value;
}

float ClampToWhole(float value) { return static_cast<float>(ToInt(gGameEngine->FactionClamp(value))); }

// The next number of a text, up to its colon; text that isn't a number counts as 0.
int TakeNumber(std::string_view& text) {
    // "3:250:4:" gives 3 and leaves "250:4:". Without a colon the whole text is the field and
    // nothing is left.
    const size_t colon = text.find(':');
    const std::string_view field = text.substr(0, colon);
    text = colon == std::string_view::npos ? std::string_view() : text.substr(colon + 1);
    int number = 0;
    // On failure from_chars leaves the number at 0, also when the digits overflow an int.
    std::from_chars(field.data(), field.data() + field.size(), number);
    return number;
}

}  // namespace

// --- Packets --------------------------------------------------------------------------------------------------------

void FactionPack::AddToPacket(NetPacketOutBuffer& buffer) const {
    buffer.AddBytes4(&m_faction);
    for (const float& value : m_values) buffer.AddBytes4(&value);
}

void FactionPack::RemoveFromPacket(NetPacketInBuffer& buffer) {
    m_faction = buffer.Take<FactionType>();
    for (float& value : m_values) value = CheckPeerStanding(buffer.Take<float>());
    // Retagging waits until the faction and all standings are in, as the tags are derived from the
    // complete state.
    RetagBearer();
}

void FactionPack::WriteReplicationData(NetPacketOutBuffer& buffer) const {
    buffer.AddBytes4(&m_faction);
    // The fields are interleaved by faction, not sent array by array; ReadReplicationData takes
    // them in this same order.
    for (int i = 0; i < kNumFactions; ++i) {
        buffer.AddBytes4(&m_values[i]);
        buffer.Add(&m_modified[i]);
        buffer.Add(&m_unlocked[i]);
        buffer.AddBytes4(&m_positiveBoosts[i]);
        buffer.AddBytes4(&m_negativeBoosts[i]);
    }
}

void FactionPack::ReadReplicationData(NetPacketInBuffer& buffer) {
    m_faction = buffer.Take<FactionType>();
    for (int i = 0; i < kNumFactions; ++i) {
        m_values[i] = CheckPeerStanding(buffer.Take<float>());
        buffer.Remove(&m_modified[i]);
        buffer.Remove(&m_unlocked[i]);
        m_positiveBoosts[i] = CheckBoost(buffer.Take<float>());
        m_negativeBoosts[i] = CheckBoost(buffer.Take<float>());
    }
    RetagBearer();
}

std::string FactionPack::SerializeToString() const {
    std::string text;
    for (int i = 0; i < kNumFactions; ++i) {
        // Fractions are lost here, so a pack restored from text has whole standings.
        text += std::to_string(i) + ':' + std::to_string(ToInt(m_values[i])) + ':';
    }
    return text;
}

void FactionPack::DeserializeFromString(const std::string& text) {
    std::string_view rest = text;
    while (rest.find(':') != std::string_view::npos) {
        const int index = TakeNumber(rest);
        // In "30:1:500:" the 30 is passed over alone, then faction 1 gets 500.
        if (index >= kNumFactions) continue;  // not an index: the next field may be one
        // A value needs its closing colon: "1:500" changes nothing.
        if (rest.find(':') == std::string_view::npos) break;
        const int value = TakeNumber(rest);
        // A negative index still uses up its value, which keeps the following pairs aligned.
        // Factions that the text doesn't mention keep their standings.
        if (index >= 0) m_values[index] = CheckPeerStanding(static_cast<float>(value));
    }
    RetagBearer();
}

// --- Saves ----------------------------------------------------------------------------------------------------------

void FactionPack::WriteProperties(CheckedWriter& writer) const {
    // Negative factions wrap around as unsigned numbers, and the cast in ReadProperties turns them
    // back.
    writer.WriteUInt32(static_cast<uint32_t>(m_faction));
    // The count lets a reader step over entries for factions that it doesn't have.
    writer.WriteUInt32(kNumFactions);
    for (int i = 0; i < kNumFactions; ++i) {
        writer.WriteBool(m_modified[i]);
        writer.WriteBool(m_unlocked[i]);
        writer.WriteFloat(m_values[i]);
        writer.WriteFloat(m_positiveBoosts[i]);
        writer.WriteFloat(m_negativeBoosts[i]);
    }
}

// The index must be below kNumFactions, which the callers ensure. A modified standing also counts
// as unlocked, whatever the save says.
void FactionPack::TakeSavedEntry(unsigned index, bool modified, bool unlocked, float value) {
    m_modified[index] = modified;
    m_unlocked[index] = modified || unlocked;
    // An unmodified standing keeps the value that the pack already has, so the saved one is
    // ignored.
    if (modified) m_values[index] = value;
    RetagBearer();
}

namespace {

struct SavedStanding {
    bool modified, unlocked;
    float value;
};

// The inner cast restores the sign: 4294967046 becomes -250.
float ReadWhole(CheckedReader& reader) { return static_cast<float>(static_cast<int>(reader.ReadUInt32())); }

SavedStanding ReadStanding(CheckedReader& reader, unsigned version) {
    // Declarators are evaluated from left to right, so the modified flag is read first, as it was
    // written.
    const bool modified = reader.ReadBool(), unlocked = reader.ReadBool();
    return {modified, unlocked, version < 4 ? ReadWhole(reader) : reader.ReadFloat()};
}

}  // namespace

// Below version 2 there are 16 entries without a count or unlocked flags. Version 2 adds both, 3
// the gain boosts, 4 fractional standings, and 5 the loss boosts while dropping the repeated
// standings.
void FactionPack::ReadProperties(CheckedReader& reader, unsigned version) {
    SetFaction(static_cast<FactionType>(reader.ReadUInt32()));
    if (version < 2) {
        for (unsigned i = 0; i < kNumOldFactions; ++i) {
            const bool modified = reader.ReadBool();
            TakeSavedEntry(i, modified, false, ClampToWhole(ReadWhole(reader)));
        }
        return;
    }
    const unsigned count = reader.ReadUInt32();
    // The count comes from the save, so a failed read must end the loop too.
    for (unsigned i = 0; i < count && !reader.HasFailed(); ++i) {
        const SavedStanding saved = ReadStanding(reader, version);
        const float positiveBoost = version >= 3 ? CheckBoost(reader.ReadFloat()) : 0;
        const float negativeBoost = version >= 5 ? CheckBoost(reader.ReadFloat()) : 0;
        // This check follows all reads of the entry: surplus entries must be consumed to reach
        // what comes after them, and an entry cut short must not be stored.
        if (i >= kNumFactions || reader.HasFailed()) continue;
        TakeSavedEntry(i, saved.modified, saved.unlocked, gGameEngine->FactionClamp(saved.value));
        if (version >= 3) m_positiveBoosts[i] = positiveBoost;
        if (version >= 5) m_negativeBoosts[i] = negativeBoost;
    }
    // Versions 2 to 4 repeat the standings twice.
    const uint64_t numRepeated = version < 5 ? 2 * uint64_t{count} : 0;
    // The repeats are read and discarded just to move the reader past them. The 64-bit total keeps
    // the doubled count from overflowing.
    for (uint64_t i = 0; i < numRepeated && !reader.HasFailed(); ++i) ReadStanding(reader, version);
}

// One function serves both directions, as the stream either fills or outputs the variables it is
// given. Factions from 16 up aren't streamed and keep their standings.
void FactionPack::StreamProperties(IOStream* stream, unsigned version) {
    int faction = static_cast<int>(m_faction);
    if (version < 10) {
        stream->Stream("value", faction);
        m_faction = static_cast<FactionType>(faction);
        for (unsigned i = 0; i < kNumOldFactions; ++i) {
            // A local copy is streamed because the flag that decides whether the value counts
            // comes after it.
            float value = m_values[i];
            stream->Stream("values[i]", value);
            stream->Stream("modified[i]", m_modified[i]);
            if (m_modified[i]) m_values[i] = ClampToWhole(value);
        }
        return RetagBearer();
    }

    int blockVersion = 1;
    stream->Begin();
    stream->Stream("version", blockVersion);
    stream->Stream("self", faction);
    if (stream->IsReading()) m_faction = static_cast<FactionType>(faction);
    for (unsigned i = 0; i < kNumOldFactions; ++i) {
        // The clamped copy is what gets written; the pack's own standing changes only on reading.
        float value = gGameEngine->FactionClamp(m_values[i]);
        stream->Stream("changed", m_modified[i]);
        stream->Stream("value", value);
        if (stream->IsReading() && m_modified[i]) m_values[i] = gGameEngine->FactionClamp(value);
    }
    stream->End();
    RetagBearer();
}

}  // namespace GAME
