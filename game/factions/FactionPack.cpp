/*
 * Holds a pack's standings towards the factions and carries out changes to them. Load copies the
 * values from a record that packs share. Kills enter through Adjust, which reads the victim's
 * rules, scales the penalty and bonuses and passes them to AdjustValue, which checks and boosts
 * them, and on to SetValue, which clamps, stores and announces. The faction and the standings are
 * also condensed into the bearer's query tags, so code that changes either must call RetagBearer
 * afterwards. The tables kFactions and kKillKeys are indexed by enum value, which fixes the order
 * of their rows.
 */
#include "game/factions/FactionPack.h"

#include <algorithm>
#include <bit>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Mistakes.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordShare.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

struct Faction {
    std::string_view name;
    const char* tag;
    const char* infoTag;
    RecordKey key;  // of the standing towards it
};

// USER_FACTION(3, ...) yields the name user3 and the tags tagFactionUser3 and tagFactionUser3Info.
// The key is passed separately because it can't be derived for all numbers: 0 and 1 have keys of
// their own.
#define USER_FACTION(number, key) \
    { "user" #number, "tagFactionUser" #number, "tagFactionUser" #number "Info", key }
// A row's position is the value of its FactionType, and names are in lower case because the lookup
// lowers only the text that it is given.
constexpr Faction kFactions[kNumFactions] = {
    {"player", "tagFactionPlayer", "", "factionPlayer"},
    {"survivors", "tagFactionSurvivors", "tagFactionSurvivorsInfo", "factionSurvivors"},
    {"aetherials", "tagFactionAetherials", "tagFactionAetherialsInfo", "factionAetherials"},
    {"cthonians", "tagFactionCthonians", "tagFactionCthoniansInfo", "factionCthonians"},
    {"outlaws", "tagFactionOutlaws", "tagFactionOutlawsInfo", "factionOutlaws"},
    {"beasts", "tagFactionBeasts", "tagFactionBeastsInfo", "factionBeasts"},
    USER_FACTION(0, "factionDrifters"),
    USER_FACTION(1, "factionNeutralNPC"),
    USER_FACTION(2, "factionUser2"),
    USER_FACTION(3, "factionUser3"),
    USER_FACTION(4, "factionUser4"),
    USER_FACTION(5, "factionUser5"),
    USER_FACTION(6, "factionUser6"),
    USER_FACTION(7, "factionUser7"),
    USER_FACTION(8, "factionUser8"),
    USER_FACTION(9, "factionUser9"),
    USER_FACTION(10, "factionUser10"),
    USER_FACTION(11, "factionUser11"),
    USER_FACTION(12, "factionUser12"),
    USER_FACTION(13, "factionUser13"),
    USER_FACTION(14, "factionUser14"),
    USER_FACTION(15, "factionUser15"),
};
#undef USER_FACTION

struct SpecialFaction {
    FactionType type;
    std::string_view name;
    const char* tag;
};
// These have no place in the table of standings, so they are found by searching and not by index.
constexpr SpecialFaction kSpecialFactions[] = {
    {FactionType::Alone, "alone", "tagFactionAlone"},
    {FactionType::Invisible, "invisible", "tagFactionInvisible"},
    {FactionType::GenericMonster, "genericmonster", "tagFactionGenericMonster"},
};

struct KillKeys {
    RecordKey penalty;
    RecordKey bonuses[FactionKillAdjustment::kNumBonuses];
    RecordKey gainReductionStart, gainReduction, penaltyReductionStart, penaltyReduction;
};
// Both spellings are needed: the word ends some keys, as in killPenaltyHero, and begins others, as
// in heroMonsterGainReduction.
#define KILL_KEYS(Word, word)                                                                                \
    {                                                                                                        \
        "killPenalty" Word, {"killBonus1" Word, "killBonus2" Word, "killBonus3" Word},                       \
            word "MonsterGainReductionStart", word "MonsterGainReduction", word "KillPenaltyReductionStart", \
            word "KillPenaltyReduction"                                                                      \
    }
// Row i fills rule i, and GetRule picks the rule by classification, so the rows follow the order
// of MonsterClassification.
constexpr KillKeys kKillKeys[] = {
    KILL_KEYS("Common", "common"), KILL_KEYS("Champion", "champion"), KILL_KEYS("Hero", "hero"),
    KILL_KEYS("Boss", "boss"),     KILL_KEYS("Boss", "boss"),  // quest monsters count as bosses
};
#undef KILL_KEYS

constexpr RecordKey kBonusFactionKeys[] = {"killBonus1Faction", "killBonus2Faction", "killBonus3Faction"};

constexpr unsigned kReputationTutorialPage = 53;

int IndexOf(FactionType type) { return static_cast<int>(type); }

float LimitBoost(float multiplier) {
    const float most = gGameEngine->GetMaxBoosterValue();
    // A limit that is not positive switches boosts off. 0 stands for no boost, as AdjustValue
    // multiplies only by values above 0.
    return most > 0 ? std::clamp(multiplier, 0.0f, most) : 0;
}

bool IsOfMainPlayer(const FactionPack& pack) {
    // Without the first test, a pack with no parent would match whenever the player id is 0 too.
    return pack.GetParent() != 0 && pack.GetParent() == gGameEngine->GetPlayerId();
}

void ShowFactionText(const char* titleTag, const std::wstring& text) {
    gEngine->ShowCinematicText(LocalizationManager::Instance().Localize(titleTag), text, CinematicTextType::Faction,
                               {1, 1, 1, 1});
}

}  // namespace

// --- Kill adjustments -----------------------------------------------------------------------------------------------

void FactionKillAdjustment::Load(const LoadTable& record) {
    for (size_t i = 0; i < rules.size(); ++i) {
        const KillKeys& keys = kKillKeys[i];
        Rule& rule = rules[i];
        rule.killPenalty = record.GetFloat(keys.penalty);
        for (int bonus = 0; bonus < kNumBonuses; ++bonus) rule.killBonus[bonus] = record.GetFloat(keys.bonuses[bonus]);
        rule.gainReductionStart = record.GetString(keys.gainReductionStart);
        rule.gainReduction = record.GetFloat(keys.gainReduction);
        rule.penaltyReductionStart = record.GetString(keys.penaltyReductionStart);
        rule.penaltyReduction = record.GetFloat(keys.penaltyReduction);
    }
    // An empty name gives a type without standing, and Adjust stops at the first such slot, so the
    // slots must be filled from the front.
    for (int i = 0; i < kNumBonuses; ++i) {
        bonusFactions[i] = FactionPack::GetFactionFromString(record.GetString(kBonusFactionKeys[i]), record.GetName());
    }
}

const FactionKillAdjustment::Rule& FactionKillAdjustment::GetRule(MonsterClassification classification) const {
    const size_t index = static_cast<size_t>(classification);
    return rules[index < rules.size() ? index : 0];
}

// --- Records --------------------------------------------------------------------------------------------------------

const FactionRecord FactionPack::s_noRecord;
const FactionPack FactionPack::alone(FactionType::Alone);

FactionRecord::FactionRecord(const LoadTable& record)
    : faction(FactionPack::GetFactionFromString(record.GetString("myFaction"), record.GetName())),
      display(record.GetBool("factionDisplay")),
      bountyEnabled(record.GetBool("bountyEnabled")),
      questEnabled(record.GetBool("questEnabled")),
      icon(record.GetString("factionIcon")),
      largeIcon(record.GetString("factionLargeIcon")) {
    for (int i = 0; i < kNumFactions; ++i) values[i] = record.GetFloat(kFactions[i].key);
    killAdjustment.Load(record);
    record.GetStringArray("factionRewards", tierRewards);
}

// --- Standings ------------------------------------------------------------------------------------------------------

FactionPack& FactionPack::operator=(const FactionPack& other) {
    // Faction, standings, flags and kill rules are taken over; bearer, parent, boosts and record
    // stay as they are.
    m_faction = other.m_faction;
    m_values = other.m_values;
    m_modified = other.m_modified;
    m_unlocked = other.m_unlocked;
    m_killAdjustment = other.m_killAdjustment;
    // The id passes on through copies of copies, since GetBearerId falls back on this field where
    // there is no bearer.
    m_bearerOfOriginal = other.GetBearerId();
    RetagBearer();
    return *this;
}

void FactionPack::Load(const LoadTable& record) {
    m_record = &GetSharedFromRecord<FactionRecord>(record);
    m_killAdjustment = &m_record->killAdjustment;
    m_faction = m_record->faction;
    m_values = m_record->values;
    m_display = m_record->display;
    RetagBearer();
}

void FactionPack::SetFaction(FactionType faction) {
    m_faction = faction;
    RetagBearer();
}

float FactionPack::GetSpecialValue(FactionType type) const {
    constexpr float kBottom = -2147483648.0f, kTop = 2147483648.0f;
    switch (type) {
        case FactionType::Alone:
            return gGameEngine->FactionClamp(kBottom);
        case FactionType::Invisible:
            return gGameEngine->FactionClamp(0);
        case FactionType::GenericMonster:
            // A generic monster thus gets the low extreme from a pack of a good faction and the
            // high one from all others.
            return gGameEngine->FactionClamp(IsGood(m_faction) ? kBottom : kTop);
        default:
            return 0;
    }
}

void FactionPack::SetValue(FactionType type, float value) {
    if (!HasStanding(type)) return;
    float& standing = m_values[IndexOf(type)];
    std::string oldLevelTag;
    // The old level must be read first: `standing` is a reference into the table and is
    // overwritten below.
    gGameEngine->GetFactionLevelTag(standing, oldLevelTag);
    standing = gGameEngine->FactionClamp(value);
    RetagBearer();
    m_modified[IndexOf(type)] = true;
    // The value is passed on unclamped. A pack without a parent has nobody to announce to and
    // skips the work.
    if (m_parent != 0) AnnounceLevel(type, value, oldLevelTag);
}

// Announces only to the local player.
void FactionPack::AnnounceLevel(FactionType type, float requestedValue, const std::string& oldLevelTag) const {
    Player* owner = ObjectManager::GetObject<Player>(m_parent);
    if (!owner || !owner->IsControllingCharacter() || gGameEngine->IsHiddenFaction(type)) return;
    const float standing = GetValue(type);
    std::string levelTag;
    gGameEngine->GetFactionLevelTag(standing, levelTag);
    if (levelTag == oldLevelTag) return;

    gGameEngine->UnlockTutorialPage(kReputationTutorialPage, true);
    int lower, upper;
    gGameEngine->GetFactionLevelBounds(requestedValue, lower, upper);
    // With `lower` at 0, it is the level that begins at 0 that gets the second colour; higher ones
    // get the third.
    const wchar_t* color = requestedValue < 0 ? L"^r" : lower == 0 ? L"^y" : L"^g";
    const LocalizationManager& texts = LocalizationManager::Instance();
    const char* textTag = standing >= 0 ? "tagFactionStatusChange" : "tagFactionNegativeStatusChange";
    std::wstring text = texts.Localize(textTag, levelTag, GetFactionTag(type));
    // The colour code goes directly before the translated level name; a text without that name
    // stays as it is.
    const size_t levelName = text.find(texts.Localize(levelTag));
    if (levelName != std::wstring::npos) text.insert(levelName, color);
    ShowFactionText("tagFactionUpdated", text);

    if (requestedValue < 0) {
        owner->FactionLevelDown();
    } else {
        owner->FactionLevelUp();
    }
}

void FactionPack::AdjustValue(FactionType type, float amount, bool showMessage) {
    const float standing = GetValue(type);
    // Only gains can be refused, and a standing below 0 needs a second permission; losses pass.
    if (amount > 0) {
        if (!gGameEngine->IsReputationGainPossible(type)) return;
        if (standing < 0 && !gGameEngine->IsReputationGainPossibleIfNegative(type)) return;
    }
    if (HasStanding(type)) {
        const float boost = (amount > 0 ? m_positiveBoosts : m_negativeBoosts)[IndexOf(type)];
        // A gain of 10 with a boost of 1.5 becomes 15, which is also the number in the message.
        if (boost > 0) amount *= boost;
    }
    if (amount >= 1 && showMessage && standing < gGameEngine->GetMaxReputationValue()) {
        ShowFactionText("tagReputationBonus",
                        LocalizationManager::Instance().Localize("tagRepAwarded", ToInt(amount), GetFactionTag(type)));
    }
    SetValue(type, standing + amount);
}

// Called on the killer's pack.
void FactionPack::Adjust(FactionType victimFaction, const KillAdjustment& victimRules,
                         MonsterClassification classification) {
    const KillAdjustment::Rule& rule = victimRules.GetRule(classification);
    // Each change reads the standing afresh, so a bonus for the victim's own faction starts from
    // the standing after the penalty.
    ApplyKillPenalty(victimFaction, rule);

    const bool isOfMainPlayer = IsOfMainPlayer(*this);
    // The comparison relies on the order of the classifications, in which heroes are followed by
    // the bosses.
    const bool showMessage = isOfMainPlayer && classification >= MonsterClassification::Hero;
    for (int i = 0; i < KillAdjustment::kNumBonuses; ++i) {
        const FactionType faction = victimRules.bonusFactions[i];
        if (!HasStanding(faction)) break;
        // The main player gains nothing with a faction that is still locked, unless it is one of
        // the starting factions; the later slots are still tried.
        if (isOfMainPlayer && !IsUnlocked(faction) && !gGameEngine->IsStartingFaction(faction)) continue;
        ApplyKillBonus(faction, rule.killBonus[i], rule, showMessage);
    }
}

// Only the part of a change that lies beyond the reduction's faction level is reduced.
void FactionPack::ApplyKillPenalty(FactionType victimFaction, const KillAdjustment::Rule& rule) {
    const float penalty = rule.killPenalty;
    if (penalty == 0) return;
    const float start = gGameEngine->GetFactionLevelValue(rule.penaltyReductionStart);
    const float standing = GetValue(victimFaction);
    float change = penalty;
    if (start != -1) {
        if (start >= standing) {
            // At or below the start the whole penalty shrinks: -80 becomes -40 with a reduction of
            // 0.5.
            change = penalty - rule.penaltyReduction * penalty;
        } else if (start > standing + penalty) {
            // With a standing of 100, a start of 50, a penalty of -80 and a reduction of 0.5, the
            // 50 points down to the start count in full and the other 30 by half: -65.
            change = penalty - (penalty - (start - standing)) * rule.penaltyReduction;
        }
    }
    // A locked faction whose standing could not rise again from below 0 is spared the penalty.
    if (gGameEngine->IsReputationGainPossibleIfNegative(victimFaction) || IsUnlocked(victimFaction)) {
        AdjustValue(victimFaction, change, false);
    }
}

void FactionPack::ApplyKillBonus(FactionType faction, float bonus, const KillAdjustment::Rule& rule, bool showMessage) {
    const float start = gGameEngine->GetFactionLevelValue(rule.gainReductionStart);
    const float standing = GetValue(faction);
    float gain = bonus;
    if (start != -1) {
        if (standing >= start) {
            gain = bonus - rule.gainReduction * bonus;
        } else if (standing + bonus > start) {
            // From 900 with a start of 1000, a bonus of 300 and a reduction of 0.5, 100 points
            // count in full and 200 by half, a gain of 200. AdjustValue applies the boost after
            // this.
            gain = bonus - (bonus - (start - standing)) * rule.gainReduction;
        }
    }
    AdjustValue(faction, gain, showMessage);
}

bool FactionPack::IsModified(FactionType type) const { return HasStanding(type) && m_modified[IndexOf(type)]; }

bool FactionPack::IsUnlocked(FactionType type) const { return HasStanding(type) && m_unlocked[IndexOf(type)]; }

void FactionPack::UnlockFaction(FactionType type) {
    if (!HasStanding(type)) return;
    m_unlocked[IndexOf(type)] = true;
    m_modified[IndexOf(type)] = true;
}

float FactionPack::GetPositiveBoosted(FactionType type) const {
    return HasStanding(type) ? m_positiveBoosts[IndexOf(type)] : 0;
}

float FactionPack::GetNegativeBoosted(FactionType type) const {
    return HasStanding(type) ? m_negativeBoosts[IndexOf(type)] : 0;
}

void FactionPack::SetPositiveBoosted(FactionType type, float multiplier) {
    // Setting 0 or less takes the boost away instead of cancelling the gains.
    if (HasStanding(type)) m_positiveBoosts[IndexOf(type)] = LimitBoost(multiplier);
}

void FactionPack::SetNegativeBoosted(FactionType type, float multiplier) {
    if (HasStanding(type)) m_negativeBoosts[IndexOf(type)] = LimitBoost(multiplier);
}

std::string FactionPack::GetTierReward(int tier) const {
    const std::vector<std::string>& rewards = m_record->tierRewards;
    // This must come first, since size() - 1 would wrap around for an empty list.
    if (rewards.empty()) return {};
    // Tiers outside the list get the nearest reward: of three, tier -1 gives the first and tier 7
    // the last.
    return rewards[std::min<size_t>(std::max(tier, 0), rewards.size() - 1)];
}

// --- Tags -----------------------------------------------------------------------------------------------------------

// The lower half of the tags holds the pack's own faction, the upper half the factions that it is hostile to. Factions
// 16 apart share a bit, which only makes a search check a few more entities.
constexpr int kNumFactionTags = 16;

void FactionPack::SetBearer(Entity& bearer) {
    m_bearer = &bearer;
    // The bearer gets its tags at once; from now on a change of faction or standing renews them.
    RetagBearer();
}

unsigned FactionPack::GetBearerId() const { return m_bearer ? m_bearer->GetObjectId() : m_bearerOfOriginal; }

void FactionPack::RetagBearer() const {
    // A pack without a bearer works its tags out on demand in GetFoeTags.
    if (m_bearer) m_bearer->SetQueryTags(CalculateTags());
}

void FactionPack::AddToFootprint(Footprint& footprint) const {
    footprint.AddMembers(m_faction, m_values[IndexOf(FactionType::Beasts)]);
}

void FactionPack::PrefetchStandings() const { PrefetchMembers(m_faction, m_values[IndexOf(FactionType::Beasts)]); }

// A faction towards which there is no standing is nobody's foe.
uint32_t FactionPack::CalculateTags() const {
    if (!HasStanding(m_faction)) return 0;
    // Index 2 sets bit 2, and so does index 18, as the remainder is taken before the shift.
    uint32_t tags = 1u << IndexOf(m_faction) % kNumFactionTags;
    for (int i = 0; i < kNumFactions; ++i) {
        if (m_values[i] < 0) tags |= 1u << (kNumFactionTags + i % kNumFactionTags);
    }
    return tags;
}

// The factions that this pack is hostile to, and those hostile to it: its own tags with the halves swapped.
uint32_t FactionPack::GetFoeTags() const {
    // Without standings to go by, all bits are set so that no possible foe's bit is missing.
    if (!HasStanding(m_faction)) return ~0u;
    // A pack of faction 0 that is hostile to 3 has bits 0 and 19. Rotated by 16 they become 16 and
    // 3, which match those hostile to 0 and those of faction 3.
    return std::rotl(m_bearer ? m_bearer->GetQueryTags() : CalculateTags(), kNumFactionTags);
}

// --- Names ----------------------------------------------------------------------------------------------------------

std::string FactionPack::GetFactionTag(FactionType type) {
    if (HasStanding(type)) return kFactions[IndexOf(type)].tag;
    const auto* special = std::ranges::find(kSpecialFactions, type, &SpecialFaction::type);
    return special != std::end(kSpecialFactions) ? special->tag : "tagFactionUnknown";
}

std::string FactionPack::GetFactionInfoTag(FactionType type) {
    return HasStanding(type) ? kFactions[IndexOf(type)].infoTag : "";
}

FactionType FactionPack::GetFactionFromString(const std::string& name, std::string_view source) {
    const auto isSame = [&name](std::string_view other) {
        // The comparison covers the whole length, so user1 does not match user10.
        return std::ranges::equal(name, other, [](char a, char b) { return ToLowerAscii(a) == b; });
    };
    const auto* faction = std::ranges::find_if(kFactions, isSame, &Faction::name);
    if (faction != std::end(kFactions)) return static_cast<FactionType>(faction - kFactions);
    const auto* special = std::ranges::find_if(kSpecialFactions, isSame, &SpecialFaction::name);
    if (special != std::end(kSpecialFactions)) return special->type;
    // An empty name counts as an entry left out and not as a mistake, so it gives Unknown
    // silently.
    if (!name.empty()) ReportMistake(source, "there is no faction \"" + name + "\"");
    return FactionType::Unknown;
}

}  // namespace GAME
