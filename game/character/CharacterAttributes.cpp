// Life, mana, statistics, levels, and what equipment adds to them.
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/EquipManager.h"
#include "game/items/Bonus.h"
#include "game/items/equipment/ItemSet.h"
#include "game/items/equipment/Weapon.h"

namespace GAME {

namespace {

// Adds a signed amount, clamped to the range of unsigned.
unsigned AddPoints(unsigned points, int amount) {
    // The sum is formed in 64 bits, so it can pass either end before it is clamped. 3 points and
    // an amount of -5 give -2 and then 0, where unsigned arithmetic would wrap to more than four
    // thousand million.
    constexpr int64_t kMost = std::numeric_limits<unsigned>::max();
    return static_cast<unsigned>(std::clamp<int64_t>(int64_t{points} + amount, 0, kMost));
}

// Takes the amount in whatever number type the caller has, since the increments come both as int
// and from the getters of m_experience.
void RaiseBase(CharacterBio& bio, CharAttributeType type, auto amount) {
    bio.IncrementBaseAttribute(type, static_cast<float>(amount));
}
// The conversion to float must come before the minus sign. An unsigned amount negated first would
// wrap to a huge positive number and raise the attribute.
void LowerBase(CharacterBio& bio, CharAttributeType type, auto amount) {
    bio.IncrementBaseAttribute(type, -static_cast<float>(amount));
}

}  // namespace

// --- Life and mana ---------------------------------------------------------------------------------------------------

float Character::GetCurrentLife() const { return GetBio().GetCurrentLife(); }
float Character::GetCurrentMana() const { return GetBio().GetCurrentMana(); }
float Character::GetLifeLimit() const { return GetBio().GetLifeLimit(); }
float Character::GetManaLimit() const { return GetBio().GetManaLimit(); }
float Character::GetReserveMana() const { return GetBio().GetManaReserve(); }
// The potential values are the plain attribute totals. The mana reserve isn't taken off here.
float Character::GetPotentialLife() const { return GetTotalCharAttribute(CharAttributeType::Life); }
float Character::GetPotentialMana() const { return GetTotalCharAttribute(CharAttributeType::Mana); }
float Character::GetPotentialConstitution() const { return GetTotalCharAttribute(CharAttributeType::Constitution); }

void Character::SubtractLife(float amount, const PlayStatsDamageType& type, bool force, bool mayGib) {
    // NaN would get past the comparisons below and spoil the damage statistics for good, so such a
    // blow is dropped whole.
    if (std::isnan(amount)) return;
    // A forced loss of life goes through invincibility.
    if (!force && IsInvincible()) return;
    // A negative amount takes no life, so damage can't heal. The character still counts as
    // engaged, and the amount is still tallied.
    if (amount >= 0) GetBio().SubtractLife(amount);
    GetBio().SetChanged(true);
    m_hasBeenEngaged = true;
    m_playStats.TallyDamageReceived(amount, type);

    const bool isBlow = type.kind == PlayStatsDamageType::kCombatAttribute;
    const float threshold = GetGibThreshold();
    // Only a combat blow that leaves the character at 0 life can overkill. GetCurrentLife never
    // goes below 0, so this test can't tell how far the blow went; the next line asks for that. A
    // threshold of 0 or less turns overkill off.
    if (!mayGib || !isBlow || threshold <= 0 || GetBio().GetCurrentLife() > 0) return;
    // The threshold is a share of the life limit. With 0.5 and a limit of 200, the blow must leave
    // the life at least 100 below zero.
    if (GetBio().GetLifeBelowZero() >= threshold * GetLifeLimit()) m_overKilled = true;
}

void Character::SubtractMana(float amount) {
    // An omnipotent character pays nothing, and the use isn't entered in the statistics or taken
    // as a sign of engagement either.
    if (m_omnipotent || std::isnan(amount)) return;
    // The bio books this as pending and deducts it in its next Update, but GetCurrentMana counts
    // it at once.
    GetBio().SubtractMana(amount);
    GetBio().SetChanged(true);
    m_hasBeenEngaged = true;  // otherwise copies and saves assume full life and mana
    m_playStats.UseMana(amount);
}

void GiveExperienceAndDevotion(const Bonus& bonus, Character& character) {
    if (bonus.bonusDevotionPoints > 0 && gGameEngine) {
        const unsigned total = character.GetTotalDevotionPoints(), cap = gGameEngine->GetDevotionCap();
        // The inner minimum keeps the unsigned subtraction from wrapping when the total is already
        // past the cap. With a cap of 50, a total of 48 and a bonus of 5, 2 points are given; with
        // a total of 55, none.
        const unsigned points = std::min(static_cast<unsigned>(bonus.bonusDevotionPoints), cap - std::min(total, cap));
        // The points to spend and the total rise by the same capped number. The cap is measured
        // against the total, so spending points makes no room for more.
        character.SetDevotionPoints(character.GetDevotionPoints() + points);
        character.AddTotalDevotionPoints(points);
    }
    if (bonus.bonusExperiencePoints > 0) {
        const auto experience = static_cast<unsigned>(bonus.bonusExperiencePoints);
        character.ReceiveExperience(experience, bonus.experienceSource, false);
    }
}

void Character::TakeBonus(const Bonus& bonus, bool, PlayStatsLifeType lifeType) {
    // The dead get nothing from a bonus, not even experience or gold.
    if (!IsAlive()) return;
    // The percentages below are shares of the limits, so a pending change of equipment or skills
    // has to be worked in first.
    GetBio().RenewLimits();
    const auto share = [](float percent, float limit) { return percent * limit / 100; };
    // Points and percentage are added together: 20 points and 10 percent at a limit of 500 heal
    // 70. The slow share on the next line is paid out over time by the bio's updates instead.
    GetBio().AddLife(bonus.bonusLifePoints + share(bonus.bonusLifePercent, GetLifeLimit()), lifeType);
    GetBio().AddLifeSlow(share(bonus.bonusLifePercentSlow, GetLifeLimit()), lifeType);
    GetBio().AddMana(bonus.bonusManaPoints + share(bonus.bonusManaPercent, GetManaLimit()));
    GetBio().AddConstitution(bonus.bonusConstitutionPoints +
                             share(bonus.bonusConstitutionPercent, GetPotentialConstitution()));
    GiveExperienceAndDevotion(bonus, *this);
    // The test comes before the cast, because a negative amount would turn into a fortune as
    // unsigned.
    if (bonus.bonusGoldPoints > 0) {
        AddMoney(static_cast<unsigned>(bonus.bonusGoldPoints));
        if (IsMainPlayer()) ShowMoneyNotice(bonus.bonusGoldPoints);
    }
    // These bonuses may be negative. AddPoints then takes points away but stops at 0.
    SetSkillPoints(AddPoints(GetSkillPoints(), bonus.bonusSkillPoints));
    SetModifierPoints(AddPoints(GetModifierPoints(), bonus.bonusAttributePoints));
    OneShotParticleEffect(bonus.bonusEffectName, "");
}

void Character::ShowMoneyNotice(int amount) const {
    GameEvent_FloatingText event;
    event.objectId = GetObjectId();
    event.position = GetCoords();
    event.text = LocalizationManager::Instance().Localize("tagMoneyAwarded", amount);
    event.kind = GameEvent_FloatingText::kPickUp;
    EventManager::Send(event);
}

// --- Statistics ------------------------------------------------------------------------------------------------------

float Character::GetTotalCharAttribute(CharAttributeType type) const { return GetBio().GetAttributes().GetValue(type); }
// Base values leave out equipment, item sets and skills, which GetTotalCharAttribute includes once
// the bio has summed them up.
float Character::GetBaseCharAttribute(CharAttributeType type) const {
    return GetBio().GetBaseAttributes().GetValue(type);
}
void Character::GetBaseCharAttributes(CharAttributeAccumulator& out) const { GetBio().GetBaseCharAttributes(out); }

// The versions without an amount take their step from m_experience, and each decrement uses the
// same step as its increment, so that one undoes the other.
void Character::IncrementBaseLife() { IncrementBaseLife(m_experience.GetLifeIncrement()); }
// The bio is marked as changed before the value moves. A character at a full 300 life therefore
// stays at 300 while its limit rises, and has to heal the rest.
void Character::IncrementBaseLife(int amount) { RaiseBase(GetBio(), CharAttributeType::Life, amount); }
void Character::DecrementBaseLife() { LowerBase(GetBio(), CharAttributeType::Life, m_experience.GetLifeIncrement()); }
void Character::IncrementBaseMana() { IncrementBaseMana(m_experience.GetManaIncrement()); }
void Character::IncrementBaseMana(int amount) { RaiseBase(GetBio(), CharAttributeType::Mana, amount); }
void Character::DecrementBaseMana() { LowerBase(GetBio(), CharAttributeType::Mana, m_experience.GetManaIncrement()); }

void Character::IncrementBaseStrength() {
    RaiseBase(GetBio(), CharAttributeType::Strength, m_experience.GetStrengthIncrement());
}
void Character::DecrementBaseStrength() {
    LowerBase(GetBio(), CharAttributeType::Strength, m_experience.GetStrengthIncrement());
}
void Character::IncrementBaseDexterity() {
    RaiseBase(GetBio(), CharAttributeType::Dexterity, m_experience.GetDexterityIncrement());
}
void Character::DecrementBaseDexterity() {
    LowerBase(GetBio(), CharAttributeType::Dexterity, m_experience.GetDexterityIncrement());
}
void Character::IncrementBaseIntelligence() {
    RaiseBase(GetBio(), CharAttributeType::Intelligence, m_experience.GetIntelligenceIncrement());
}
void Character::DecrementBaseIntelligence() {
    LowerBase(GetBio(), CharAttributeType::Intelligence, m_experience.GetIntelligenceIncrement());
}

// --- Equipment -------------------------------------------------------------------------------------------------------

void Character::ForEachWornItem(auto add) const {
    // The items are known by id and looked up on each call, so no pointer to an item is kept
    // between calls.
    for (const EquipManagerContainer& worn : GetCombatManager().GetEquipManager().GetAttachedItems()) {
        // An id that no longer leads to an item is skipped, so `add` can rely on a real object.
        if (const Item* item = ObjectManager::GetObject<Item>(worn.itemId)) add(*item);
    }
}

void Character::GetEquipCharAttributes(CharAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetCharAttributes(out); });
}
void Character::GetEquipSkillAttributes(SkillAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetSkillAttributes(out); });
}
void Character::GetEquipDefenseAttributes(CombatAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetDefenseAttributes(out); });
}
void Character::GetEquipArmorDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    ForEachWornItem([&](const Item& item) {
        // Weapons are left out, so their damage has to be collected elsewhere. All other worn
        // items count.
        if (!DynamicCast<Weapon>(&item)) item.GetOffensiveDamageAttributes(out, scale);
    });
}
void Character::GetEquipOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetOffensiveModifierAttributes(out); });
}
void Character::GetEquipRetaliationAttributes(CombatAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetRetaliationAttributes(out); });
}
void Character::GetEquipConversionAttributes(ConversionAttributeAccumulator& out) const {
    ForEachWornItem([&](const Item& item) { item.GetConversionAttributes(out); });
    // Conversion is the one kind where the bonuses of item sets are added together with the
    // equipment. The other kinds have a separate ContributeMisc method for them, so a caller
    // mustn't look for one here.
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetConversionAttributes(out, pieces); });
}

void Character::GetAllDefenseAttributes(CombatAttributeAccumulator& out) const {
    GetBio().GetDefenseAttributes(out);
    GetEquipDefenseAttributes(out);
    // This brings in the item sets, which GetEquipDefenseAttributes leaves out. The bio calls this
    // method for its totals and weakens debuffs by the result.
    ContributeMiscDefenseAttributes(out);
    ContributeGameBalanceDefenseAttributes(out);
    GetSkillManager().GetDefenseAttributes(out);
}

void Character::ContributeRacialBonusDamage(const std::vector<std::string>& races, unsigned weapon1, unsigned weapon2,
                                            RacialBonus_Damage& out) const {
    ForEachWornItem([&](const Item& item) {
        // Of the worn weapons, only those that strike the blow count, while armour always does.
        // With two swords worn and only the first one's id given, the second adds nothing.
        const bool strikes = item.GetObjectId() == weapon1 || item.GetObjectId() == weapon2;
        if (strikes || !DynamicCast<Weapon>(&item)) item.ContributeRacialBonusDamage(races, out, 1);
    });
    GetSkillManager().ContributeRacialBonusDamage(races, out);
}

void Character::ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& out) const {
    // No weapon is singled out here: defence comes from all that is worn, whichever hand strikes.
    ForEachWornItem([&](const Item& item) { item.ContributeRacialBonusDefense(races, out); });
    GetSkillManager().ContributeRacialBonusDefense(races, out);
}

// --- Item sets: the more of its pieces are worn, the more a set gives ------------------------------------------------

void Character::ForEachItemSet(auto add) const {
    // The definitions of the sets belong to the game engine, so without it no set gives anything.
    if (!gGameEngine) return;
    for (const auto& [name, items] : m_itemSets) {
        const ItemSet* set = gGameEngine->GetItemSet(name);
        // Different pieces are counted, not worn ones: two copies of the same ring are one piece.
        // A name without a definition is passed over.
        if (set) add(*set, static_cast<unsigned>(GetNumberOfItemsInSet(name)));
    }
}

// This and the methods below hand each set the number of its pieces, and the set itself decides
// what that number earns.
void Character::ContributeMiscCharAttributes(CharAttributeAccumulator& out) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetCharAttributes(out, pieces); });
}
void Character::ContributeMiscSkillAttributes(SkillAttributeAccumulator& out) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetSkillAttributes(out, pieces); });
}
void Character::ContributeMiscDefenseAttributes(CombatAttributeAccumulator& out) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetDefenseAttributes(out, pieces); });
}
void Character::ContributeMiscOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetOffensiveDamageAttributes(out, pieces, scale); });
}
void Character::ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetOffensiveModifierAttributes(out, pieces); });
}
void Character::ContributeMiscRetaliationAttributes(CombatAttributeAccumulator& out) const {
    ForEachItemSet([&](const ItemSet& set, unsigned pieces) { set.GetRetaliationAttributes(out, pieces); });
}

Character::ItemSetList::iterator Character::FindItemSet(const std::string& set) {
    // Set names are compared as paths without regard to case, so two spellings of one record share
    // an entry. The result is the end iterator if there is none.
    return std::ranges::find_if(m_itemSets,
                                [&](const auto& entry) { return PathStringEqualsNoCase(entry.first, set); });
}

void Character::AddItemToSet(const std::string& set, const std::string& item) {
    auto entry = FindItemSet(set);
    // The iterator has to be taken from insert, since the old one may no longer be valid once the
    // list has grown.
    if (entry == m_itemSets.end()) entry = m_itemSets.insert(entry, {set, {}});
    // A second copy of an item is recorded again, although it doesn't raise the number of pieces.
    // When one copy is taken off, the other still keeps the piece counted.
    entry->second.push_back(item);
    GetBio().AttributesHaveChanged();
}

void Character::RemoveItemFromSet(const std::string& set, const std::string& item) {
    const auto entry = FindItemSet(set);
    if (entry == m_itemSets.end()) return;
    // Unlike set names, items are compared exactly, so an item must be removed under the same
    // string with which it was added. An unknown one changes nothing and causes no new summing up.
    const auto worn = std::ranges::find(entry->second, item);
    if (worn == entry->second.end()) return;
    // Erases one copy only, to match the single push_back in AddItemToSet.
    entry->second.erase(worn);
    // An entry without items would still be visited by ForEachItemSet, with 0 pieces.
    if (entry->second.empty()) m_itemSets.erase(entry);
    GetBio().AttributesHaveChanged();
}

void Character::SetItemSetList(const ItemSetList& sets) {
    // Replaces the whole list, so pieces recorded before are forgotten unless they are in the new
    // one too.
    m_itemSets = sets;
    GetBio().AttributesHaveChanged();
}

int Character::GetNumberOfItemsInSet(const std::string& set) const {
    return static_cast<int>(GetItemsInSet(set).size());
}

std::vector<std::string> Character::GetItemsInSet(const std::string& set) const {
    std::vector<std::string> items;
    for (const auto& [name, worn] : m_itemSets) {
        if (!PathStringEqualsNoCase(name, set)) continue;
        for (const std::string& item : worn) {
            // Keeps the first of equal items. Worn rings A, A and B give A and B, so the set
            // counts 2 pieces.
            if (!PathInList(item, items)) items.push_back(item);
        }
    }
    return items;
}

// --- Level and experience --------------------------------------------------------------------------------------------

unsigned Character::GetCharLevel() const { return m_experience.GetLevel(); }
void Character::SetCharLevel(unsigned level) {
    // m_experience comes first because PublishLevel reads the level back from it. The bio then
    // evaluates its formulas for the new level.
    m_experience.SetLevel(level);
    GetBio().LevelHasChanged(level);
    PublishLevel();
}
void Character::PublishLevel() const {
    // The game info holds one player level, which other characters would overwrite.
    if (IsMainPlayer()) gEngine->GetGameInfo()->SetPlayerLevel(GetCharLevel());
}
void Character::ReceiveExperience(unsigned amount, ExperienceSource source, bool exact) {
    m_experience.ReceiveExperience(*this, amount, source, exact);
}

// All of these points are kept in m_experience. The setters apply no range of their own, which is
// why TakeBonus clamps with AddPoints first.
unsigned Character::GetExperiencePoints() const { return m_experience.GetExperiencePoints(); }
void Character::SetExperiencePoints(unsigned points) { m_experience.SetExperiencePoints(points); }
unsigned Character::GetModifierPoints() const { return m_experience.GetModifierPoints(); }
void Character::SetModifierPoints(unsigned points) { m_experience.SetModifierPoints(points); }
unsigned Character::GetSkillPoints() const { return m_experience.GetSkillPoints(); }
void Character::SetSkillPoints(unsigned points) { m_experience.SetSkillPoints(points); }
unsigned Character::GetDevotionPoints() const { return m_experience.GetDevotionPoints(); }
void Character::SetDevotionPoints(unsigned points) { m_experience.SetDevotionPoints(points); }
unsigned Character::GetTotalDevotionPoints() const { return m_experience.GetTotalDevotionPoints(); }
void Character::SetTotalDevotionPoints(unsigned points) { m_experience.SetTotalDevotionPoints(points); }
// Nothing is capped here; GiveExperienceAndDevotion has already cut the points to what the cap
// allows.
void Character::AddTotalDevotionPoints(unsigned points) { SetTotalDevotionPoints(GetTotalDevotionPoints() + points); }

void Character::DumpPlayStats() const { m_playStats.Dump(); }

}  // namespace GAME
