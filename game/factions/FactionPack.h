#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Entity;
class Footprint;
class IOStream;
class LoadTable;
class NetPacketInBuffer;
class NetPacketOutBuffer;
enum class MonsterClassification : int;

// Records, saves and packets identify a faction by this number. Standings exist only toward factions 0 to 21.
enum class FactionType : int {
    Unknown = -1000,
    Alone = -3,           // everybody's foe
    Invisible = -2,       // nobody's foe
    GenericMonster = -1,  // a foe of players and survivors
    Player = 0,
    Survivors = 1,
    Aetherials = 2,
    Cthonians = 3,
    Outlaws = 4,
    Beasts = 5,
    User0 = 6,  // to User15 = 21
};
constexpr int kNumFactions = 22;

constexpr bool HasStanding(FactionType type) {
    return static_cast<unsigned>(type) < static_cast<unsigned>(kNumFactions);
}

// How killing a creature changes the standings of its killer, for each classification that it may have.
struct FactionKillAdjustment {
    static constexpr int kNumBonuses = 3;
    struct Rule {
        float killPenalty = 0;
        float killBonus[kNumBonuses] = {};
        std::string gainReductionStart;  // the faction level above which bonuses shrink
        float gainReduction = 0;
        std::string penaltyReductionStart;  // the faction level below which penalties shrink
        float penaltyReduction = 0;
    };

    void Load(const LoadTable&);
    const Rule& GetRule(MonsterClassification) const;

    std::array<Rule, 5> rules;  // by MonsterClassification
    FactionType bonusFactions[kNumBonuses] = {FactionType::Unknown, FactionType::Unknown, FactionType::Unknown};
};

// The faction data of a record, shared by all objects created from it.
struct FactionRecord {
    FactionRecord() = default;
    explicit FactionRecord(const LoadTable&);

    FactionType faction = FactionType::Unknown;
    std::array<float, kNumFactions> values{};  // the initial standings
    FactionKillAdjustment killAdjustment;
    bool display = false, bountyEnabled = false, questEnabled = false;
    std::vector<std::string> tierRewards;
    std::string icon, largeIcon;
};

// The faction of a character or a fixed item, and its standing towards every other. The main player's pack is the one
// that earns reputation: it is saved and shown. The game engine keeps one more for each faction, for what the faction's
// own record says.
class FactionPack {
public:
    using KillAdjustment = FactionKillAdjustment;

    static const FactionPack alone;  // everybody's foe

    FactionPack() = default;
    explicit FactionPack(FactionType faction) : m_faction(faction), m_display(true) {}
    // A copy takes over the faction, standings and kill adjustment, but no boosts, no parent and nothing that is only
    // displayed. Its bearer is that of the original until it gets its own.
    FactionPack(const FactionPack& other) { *this = other; }
    FactionPack& operator=(const FactionPack&);
    virtual ~FactionPack() = default;

    void Load(const LoadTable&);

    FactionType GetFaction() const { return m_faction; }
    void SetFaction(FactionType);
    unsigned GetParent() const { return m_parent; }  // the main player's id on that player's pack, else 0
    void SetParent(unsigned playerId) { m_parent = playerId; }

    float GetValue(FactionType type) const {
        return HasStanding(type) ? m_values[static_cast<int>(type)] : GetSpecialValue(type);
    }
    void SetValue(FactionType, float value);  // clamped to the faction levels; a new level is announced to the player
    void AdjustValue(FactionType, float amount, bool showMessage);
    void Adjust(FactionType victimFaction, const KillAdjustment& victimRules, MonsterClassification);

    // `fallback` is used while this pack's standing toward the faction is 0.
    bool IsFriend(FactionType type, float fallback) const {
        if (type == m_faction || !HasStanding(type)) return true;
        const float value = m_values[static_cast<int>(type)];
        return (value != 0 ? value : fallback) >= 0;
    }
    bool IsFoe(FactionType type, float fallback) const {
        if (!HasStanding(type)) return false;
        const float value = m_values[static_cast<int>(type)];
        return (value != 0 ? value : fallback) < 0;
    }
    bool IsGood(FactionType type) const { return type == FactionType::Player || type == FactionType::Survivors; }

    // The pack keeps its bearer's query tags up to date, so that a search for foes can skip most entities unread: every
    // entity for which `IsFoe` can be true has one of the `GetFoeTags`.
    void SetBearer(Entity&);
    unsigned GetBearerId() const;  // 0: none
    uint32_t CalculateTags() const;
    uint32_t GetFoeTags() const;

    // Both cover the faction and the standings toward the built-in factions.
    void AddToFootprint(Footprint&) const;
    void PrefetchStandings() const;

    // For factions without a standing these give false and 0, and change nothing.
    bool IsModified(FactionType) const;
    bool IsUnlocked(FactionType) const;
    void UnlockFaction(FactionType);
    bool IsPositiveBoosted(FactionType type) const { return GetPositiveBoosted(type) != 0; }
    bool IsNegativeBoosted(FactionType type) const { return GetNegativeBoosted(type) != 0; }
    float GetPositiveBoosted(FactionType) const;
    float GetNegativeBoosted(FactionType) const;
    void SetPositiveBoosted(FactionType, float multiplier);
    void SetNegativeBoosted(FactionType, float multiplier);

    const KillAdjustment& GetKillAdjustment() const { return *m_killAdjustment; }
    bool GetDisplay(FactionType = {}) const { return m_display; }
    bool GetBountyEnabled() const { return m_record->bountyEnabled; }
    bool GetQuestEnabled() const { return m_record->questEnabled; }
    std::string GetTierReward(int tier) const;
    const std::string& GetFactionIcon() const { return m_record->icon; }
    const std::string& GetFactionLargeIcon() const { return m_record->largeIcon; }

    static std::string GetFactionTag(FactionType);
    static std::string GetFactionInfoTag(FactionType);
    // For a name that no faction has, a mistake in `source`, a record or file, is reported.
    static FactionType GetFactionFromString(const std::string& name, std::string_view source = {});

    void AddToPacket(NetPacketOutBuffer&) const;
    void RemoveFromPacket(NetPacketInBuffer&);
    void WriteReplicationData(NetPacketOutBuffer&) const;
    void ReadReplicationData(NetPacketInBuffer&);
    std::string SerializeToString() const;  // "0:standing:1:standing:...", in whole numbers
    void DeserializeFromString(const std::string&);
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*, unsigned version);

private:
    static const FactionRecord s_noRecord;

    void RetagBearer() const;  // call after each change of the faction or a standing
    float GetSpecialValue(FactionType) const;
    void AnnounceLevel(FactionType, float requestedValue, const std::string& oldLevelTag) const;
    void ApplyKillPenalty(FactionType victimFaction, const KillAdjustment::Rule&);
    void ApplyKillBonus(FactionType, float bonus, const KillAdjustment::Rule&, bool showMessage);
    void TakeSavedEntry(unsigned index, bool modified, bool unlocked, float value);

    Entity* m_bearer = nullptr;       // null: not a character's pack
    unsigned m_bearerOfOriginal = 0;  // only for a copy
    FactionType m_faction = FactionType::Unknown;
    std::array<float, kNumFactions> m_values{};
    std::array<bool, kNumFactions> m_modified{};
    std::array<bool, kNumFactions> m_unlocked{};
    std::array<float, kNumFactions> m_positiveBoosts{};  // multipliers of gains; 0: none
    std::array<float, kNumFactions> m_negativeBoosts{};  // multipliers of losses; 0: none
    const FactionRecord* m_record = &s_noRecord;
    const KillAdjustment* m_killAdjustment = &s_noRecord.killAdjustment;
    unsigned m_parent = 0;
    bool m_display = false;
};

}  // namespace GAME
