/*
 * Rolls a piece of equipment from its records and seed, and gives the result to whoever wears it.
 * Load reads what the item's own record fixes, along with the formulas for price and requirements.
 * InitializeItem then rolls stats, bonuses and sockets, and may run again on the same item, after
 * dropping the previous roll. The getters add the rolled stats and those of socketed items to the
 * wearer's sums. What is installed on a wearer has to come off before the objects behind it are
 * replaced, so a new roll removes skills and pet bonuses first and installs the new ones
 * afterwards.
 */
#include "game/items/equipment/ItemEquipment.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/RecordRows.h"
#include "game/character/Character.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordNumbers.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/ItemSet.h"
#include "game/player/PetBonus.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ItemEquipment, Item)

constinit const EquipmentKind ItemEquipment::kPlain{.marketType = Market_TypeEnum::Misc};

// The kind is kept by reference, so it must outlive the item. The stats exist from here on, and
// ForgetRoll replaces them at once, so the other methods use them without a test for null.
ItemEquipment::ItemEquipment(const EquipmentKind& kind) : m_kind(kind), m_stats(std::make_unique<EquipmentStats>()) {}
// Defined here because the header only declares EquipmentStats, RacialBonus and PetBonus, and a
// unique_ptr needs the complete type to delete its object.
ItemEquipment::~ItemEquipment() = default;

void ItemEquipment::Load(const LoadTable& record) {
    Item::Load(record);
    m_nameTag = record.GetString("itemNameTag");
    m_styleTag = record.GetString("itemStyleTag");
    m_qualityTag = record.GetString("itemQualityTag");
    m_bitmap = record.GetString("bitmap");
    m_bitmapFemale = record.GetString("bitmapFemale");
    m_attributeScalePercent = record.GetFloat("attributeScalePercent");
    m_itemSetName = record.GetString("itemSetName");
    // Whether a name is hidden is decided by the item's own record, not by the affix's, so
    // LoadAffix has to preserve these two flags.
    m_prefix.isNameHidden = record.GetBool("hidePrefixName");
    m_suffix.isNameHidden = record.GetBool("hideSuffixName");
    // The affixes later load into this same object, so a repeated roll has to clear it and start
    // again with this call.
    m_skillAugment.Load(record, this);

    const std::string ownFormulas = record.GetString("itemCostName");
    // A formula record named by the item wins over the one in the game's constants. Without a game
    // engine there are no constants to ask, and the item's own name is used even if it is empty.
    const LoadTable* formulas = ObjectManager::LoadTableFile(
        !ownFormulas.empty() || !gGameEngine ? ownFormulas : gGameEngine->GetConstants().itemCostName);
    if (!formulas) return;
    const auto read = [formulas](const std::string& key) { return formulas->GetString(std::string_view(key)); };
    const std::string costFormula = read(m_kind.costFormula);
    // An item with a base cost of 50 and no formula passes without a report; only the lack of both
    // is reported. Loading goes on in either case, and an empty text just clears the formula.
    if (costFormula.empty() && GetBaseItemCost() == 0)
        ReportMistake(formulas->GetName(),
                      "without \"" + std::string(m_kind.costFormula) + "\" such items cost nothing");
    SetItemCostEquation(costFormula.c_str());
    // The kind gives the first part of four keys: "abc" would lead to "abcStrengthEquation",
    // "abcLevelEquation" and so on. If it is empty, no requirement formula is set.
    const std::string requirement = m_kind.requirementFormulas;
    if (requirement.empty()) return;
    SetStrengthEquation(read(requirement + "StrengthEquation").c_str());
    SetDexterityEquation(read(requirement + "DexterityEquation").c_str());
    SetIntelligenceEquation(read(requirement + "IntelligenceEquation").c_str());
    SetLevelRequirementEquation(read(requirement + "LevelEquation").c_str());
}

bool ItemEquipment::PreLoad(bool wait) {
    if (!Item::PreLoad(wait)) return false;
    // A call that doesn't wait leaves the bitmaps alone; GetBitmap requests the texture when it is
    // needed.
    if (wait) {
        gEngine->GetGraphicsEngine()->LoadTexture(m_bitmap);
        gEngine->GetGraphicsEngine()->LoadTexture(m_bitmapFemale);
    }
    return true;
}

void ItemEquipment::OnDestroy() {
    // The item owns what its sockets hold but knows it only by id, so no member's destructor would
    // clean these objects up.
    for (const unsigned id : {m_transmuteId, m_relicId, m_enchantmentId}) ObjectManager::DestroyObject(id);
    DestroyFX();
    m_skillAugment.Clear();
    Item::OnDestroy();
}

void ItemEquipment::UpdateSelf(int elapsedMs) {
    Item::UpdateSelf(elapsedMs);
    UpdateFX();
}

// Both kinds of update refresh the effect, so it keeps up whichever of them the item receives.
void ItemEquipment::FastUpdate(int elapsedMs) {
    Item::FastUpdate(elapsedMs);
    UpdateFX();
}

const std::string& ItemEquipment::GetOwnBitmap() const {
    // A female wearer gets the common bitmap if the record names no separate one.
    return GetGender() == Character_Gender::Female && !m_bitmapFemale.empty() ? m_bitmapFemale : m_bitmap;
}

GraphicsTexture* ItemEquipment::GetBitmap() const { return gEngine->GetGraphicsEngine()->LoadTexture(GetOwnBitmap()); }

GraphicsTexture* ItemEquipment::GetUIBitmapOverlay() const {
    ItemRelic* relic = GetRelic();
    return relic ? relic->GetRelicOverlayBitmap(false) : nullptr;
}

ItemSet* ItemEquipment::GetItemSet() const {
    return gGameEngine && !m_itemSetName.empty() ? gGameEngine->GetItemSet(m_itemSetName) : nullptr;
}

// --- The roll --------------------------------------------------------------------------------------------------------

void ItemEquipment::InitializeItem() {
    // Taken before the base class runs, so it tells whether the item was rolled before this call.
    const bool isRolledAgain = IsInitialized();
    Item::InitializeItem();
    const LoadTable* own = ObjectManager::LoadTableFile(GetObjectName());
    // Returning before anything is removed leaves the old roll and the wearer's bonuses as they
    // were.
    if (!own) return;
    Character* wearer = GetCharacter();
    // Removal works from the current skills and pet bonuses, which ForgetRoll is about to clear.
    // In the other order the wearer would keep bonuses that nothing could take off.
    if (wearer) {
        RemoveSkills(*wearer);
        RemovePetBonuses(*wearer);
    }
    // The first roll skips this, since Load has just filled in the values that it would restore.
    if (isRolledAgain) ForgetRoll(*own);
    Roll(*own);
    if (wearer) {
        InstallSkills(*wearer);
        InstallPetBonuses(*wearer);
    }
    NotifyWearer();
}

// The same records and seed must give the same item in every save and on every machine, so no draw may be added,
// removed or reordered.
void ItemEquipment::Roll(const LoadTable& own) {
    const ItemReplicaInfo& info = GetRecord();
    // An affix that the item doesn't have has an empty name and becomes null, which
    // CreateItemRacialBonus and LoadAffix accept as nothing to add.
    const auto load = [](const std::string& name) {
        return name.empty() ? nullptr : ObjectManager::LoadTableFile(name);
    };
    const LoadTable* prefix = load(info.prefixName);
    const LoadTable* suffix = load(info.suffixName);
    const LoadTable* modifier = load(info.modifierName);

    // The first bonus of its kind is the one that later ones merge into, so the affixes come
    // before the item's own record.
    for (const LoadTable* record : {prefix, suffix, modifier, &own}) CreateItemRacialBonus(record);
    // A pet bonus gets the seed itself and not the generator, so it takes no draws from the
    // sequence below.
    CreateItemPetBonus(own.GetString("petBonusName"), kItemJitter);

    RandomUniform generator(info.seed);
    // The stats keep a pointer to a local variable. It has to be set before Load draws from it and
    // reset to null before this method returns.
    m_stats->SetRandomGen(&generator);
    m_stats->damage.SetParent(GetObjectId());
    m_stats->retaliation.SetParent(GetObjectId());
    m_stats->Load(own, prefix, suffix, modifier, m_kind);

    LoadAffix(m_prefix, prefix);
    LoadAffix(m_suffix, suffix);
    // The percentages are added, not multiplied: 10 from the item, 15 from the prefix and -5 from
    // the suffix scale the damage by 20. Both affixes must be loaded by now, because LoadAffix
    // fills in their parts.
    const float damageScale = m_attributeScalePercent + m_prefix.damageScale + m_suffix.damageScale;
    if (damageScale != 0) m_stats->damage.ScaleAttributes(damageScale);
    m_stats->skills.AddJitter(kItemJitter);
    m_stats->SetRandomGen(nullptr);

    // Comes after the scaling and the affixes, so that the sums cover the final damage and the
    // affixes' skill augments. The formulas depend on these sums and therefore follow.
    m_stats->UpdateCosts(m_skillAugment.GetAugmentTotals());
    ApplyFormulas();
    // Affixes can only raise the level: 20 so far with affixes of 15 and 28 gives 28. A negative
    // level counts as 0, because the cast would turn -1 into a huge number.
    for (const Affix* affix : {&m_prefix, &m_suffix})
        m_levelRequirement = std::max(m_levelRequirement, static_cast<unsigned>(std::max(0, affix->levelRequirement)));

    if (gGameEngine && !m_itemSetName.empty()) gGameEngine->LoadItemSet(m_itemSetName, this);
    // Waits until the item's record and both affixes have added to the augment.
    m_skillAugment.CreateItemSkills();
    AddTransmute(info.transmuteName);
    AddRelic(info.relicName, info.relicBonus, info.var1, info.relicSeed);
    AddEnchantment(info.enchantmentName, info.enchantmentLevel, info.enchantmentSeed);
    // Runs when the sockets have been dealt with, so a subclass can build on the finished roll.
    // Any of the three records may be null.
    InitializeEquipmentSpecial(prefix, suffix, modifier);
}

// A reloaded attribute store would keep the chances of its groups, so the item gets new stores.
void ItemEquipment::ForgetRoll(const LoadTable& record) {
    // These costs come from the record and the roll doesn't produce them, so they are carried over
    // to the new stats.
    const CostInfo_ShieldAttributes shield = m_stats->costs.shield;
    m_stats = std::make_unique<EquipmentStats>();
    m_stats->costs.shield = shield;
    // LoadAffix may have set the classification from an affix that the item no longer has.
    ResetItemClassification(record);
    // If the replica info still names a transmute, the current one stays and AddTransmute settles
    // the matter during the roll.
    if (HasTransmute() && GetRecord().transmuteName.empty()) RemoveTransmute();
    // Roll only ever raises the level requirement by its affixes, so the record's own values have
    // to be back in place first.
    LoadRequirements(record);
    m_skillAugment.Clear();
    m_skillAugment.Load(record, this);
    m_racialBonuses.clear();
    m_petBonuses.clear();
    m_shownPetBonuses.clear();
    // The roll adds to these two with +=. Without the reset, an adjustment of 12 percent would
    // become 24 on the second roll.
    m_petBonusCost = 0;
    m_marketAdjustmentPercent = 0;
}

void ItemEquipment::LoadAffix(Affix& affix, const LoadTable* record) {
    // Resets the affix even when there is no record, so nothing of an earlier one remains. Only
    // the flag from the item's own record survives.
    affix = {.isNameHidden = affix.isNameHidden};
    if (!record) return;
    // A hidden name stays empty, but the affix's cost, scale and bonuses still apply.
    if (!affix.isNameHidden) affix.nameTag = record->GetString("lootRandomizerName");
    affix.cost = ReadUnsigned(*record, "lootRandomizerCost");
    affix.damageScale = record->GetFloat("lootRandomizerScale");
    affix.levelRequirement = record->GetInt("levelRequirement");
    m_marketAdjustmentPercent += record->GetFloat("marketAdjustmentPercent");
    m_skillAugment.Load(*record, this);
    SetItemClassification(*record);
    // The jitter is the affix's own, whereas the item's own pet bonus uses kItemJitter.
    CreateItemPetBonus(record->GetString("petBonusName"), record->GetFloat("lootRandomizerJitter"));
}

void ItemEquipment::CreateItemRacialBonus(const LoadTable* record) {
    std::unique_ptr<RacialBonus> bonus = record ? RacialBonus::CreateFromRecord(*record) : nullptr;
    if (!bonus) return;
    // The first held bonus that accepts the new one absorbs it, and the new object is then freed
    // on return. If none accepts it, it gets an entry of its own.
    for (const std::unique_ptr<RacialBonus>& held : m_racialBonuses) {
        if (held->Merge(*bonus)) return;
    }
    m_racialBonuses.push_back(std::move(bonus));
}

// Creates the bonus twice: one to install on the wearer, and one for the tooltip, merged with others for the same pets.
// Both count in the price.
void ItemEquipment::CreateItemPetBonus(const std::string& recordName, float jitterPercent) {
    if (recordName.empty()) return;
    // Both calls use the same seed and jitter. Two objects are needed because merging changes the
    // one for the tooltip, while the installed ones must stay one per record.
    const auto create = [&] {
        auto bonus = std::make_unique<PetBonus>();
        bonus->Load(recordName, GetRecord().seed, jitterPercent);
        // As this runs twice, a bonus that costs 30 adds 60, and an adjustment of 5 percent adds
        // 10. A negative cost counts as 0.
        m_petBonusCost += static_cast<unsigned>(std::max(0, bonus->GetCost()));
        m_marketAdjustmentPercent += bonus->GetMarketAdjustmentPercent();
        return bonus;
    };
    m_petBonuses.push_back(create());
    std::unique_ptr<PetBonus> shown = create();
    for (const std::unique_ptr<PetBonus>& held : m_shownPetBonuses) {
        if (held->Merge(*shown)) return;
    }
    m_shownPetBonuses.push_back(std::move(shown));
}

// --- Attributes given to the wearer ----------------------------------------------------------------------------------

void ItemEquipment::ForEachSocketed(auto call) const {
    // Empty sockets are skipped, so callers needn't test for them. The `auto` parameter makes this
    // a template whose body is here, so other source files can't call it.
    if (const ItemRelic* relic = GetRelic()) call(static_cast<const Item&>(*relic));
    if (const ItemEnchantment* enchantment = GetEnchantment()) call(static_cast<const Item&>(*enchantment));
}

void ItemEquipment::GetCharAttributes(CharAttributeAccumulator& sum) const {
    // Adds to the sum without resetting it, so one accumulator can collect from several items. The
    // other getters below do the same.
    m_stats->character.AddToAccumulator(sum, kItemLevel);
    m_stats->penaltyReduction.AddToAccumulator(sum, kItemLevel);
    ForEachSocketed([&](const Item& item) { item.GetCharAttributes(sum); });
}

void ItemEquipment::GetSkillAttributes(SkillAttributeAccumulator& sum) const {
    m_stats->skills.AddToAccumulator(sum, kItemLevel, 1);
    ForEachSocketed([&](const Item& item) { item.GetSkillAttributes(sum); });
}

void ItemEquipment::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    // The scale also reaches socketed items. It applies to damage only; the modifiers in the next
    // method use a fixed 1.
    m_stats->damage.AddDamageToAccumulator(sum, kItemLevel, scale);
    ForEachSocketed([&](const Item& item) { item.GetOffensiveDamageAttributes(sum, scale); });
}

void ItemEquipment::GetOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    m_stats->damage.AddModifierToAccumulator(sum, kItemLevel, 1);
    ForEachSocketed([&](const Item& item) { item.GetOffensiveModifierAttributes(sum); });
}

void ItemEquipment::GetRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    // Damage and modifiers go into the sum together here, while offensive ones have a method each.
    m_stats->retaliation.AddDamageToAccumulator(sum, kItemLevel, 1);
    m_stats->retaliation.AddModifierToAccumulator(sum, kItemLevel, 1);
    ForEachSocketed([&](const Item& item) { item.GetRetaliationAttributes(sum); });
}

void ItemEquipment::GetDefenseAttributes(CombatAttributeAccumulator& sum) const {
    m_stats->defense.AddToAccumulator(sum, kItemLevel);
    ForEachSocketed([&](const Item& item) { item.GetDefenseAttributes(sum); });
}

void ItemEquipment::GetConversionAttributes(ConversionAttributeAccumulator& sum) const {
    m_stats->conversion.AddToAccumulator(sum, kItemLevel, 1);
    ForEachSocketed([&](const Item& item) { item.GetConversionAttributes(sum); });
}

void ItemEquipment::ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum,
                                                float scale) const {
    for (const auto& bonus : m_racialBonuses) bonus->ContributeDamage(races, sum, kItemLevel, scale);
    ForEachSocketed([&](const Item& item) { item.ContributeRacialBonusDamage(races, sum, scale); });
}

void ItemEquipment::ContributeRacialBonusDefense(const std::vector<std::string>& races,
                                                 RacialBonus_Defense& sum) const {
    for (const auto& bonus : m_racialBonuses) bonus->ContributeDefense(races, sum, kItemLevel);
    ForEachSocketed([&](const Item& item) { item.ContributeRacialBonusDefense(races, sum); });
}

// --- Equipping and unequipping ---------------------------------------------------------------------------------------

void ItemEquipment::AttachItem(Character* character, const std::string& attachPoint) {
    // The character is dereferenced below, so it must not be null.
    Item::AttachItem(character, attachPoint);
    m_attachPoint = attachPoint;
    InstallSkills(*character);
    // The two member pointers must match: AddItemToSet goes with SkillAugmentInstall here, as
    // RemoveItemFromSet goes with SkillAugmentRemove in DetachItem.
    UpdateSet(*character, &Character::AddItemToSet, &ItemSet::SkillAugmentInstall);
    if (ItemRelic* relic = GetRelic()) relic->InstallOnCharacter(*character);
    if (ItemEnchantment* enchantment = GetEnchantment()) enchantment->InstallOnCharacter(*character);
    InstallPetBonuses(*character);
    m_comparedItems.clear();
}

// Has to undo each installation made by AttachItem; an addition there needs its counterpart here,
// or the wearer keeps it after taking the item off.
void ItemEquipment::DetachItem(Character* character) {
    Item::DetachItem(character);
    m_attachPoint.clear();
    RemoveSkills(*character);
    UpdateSet(*character, &Character::RemoveItemFromSet, &ItemSet::SkillAugmentRemove);
    if (ItemRelic* relic = GetRelic()) relic->RemoveFromCharacter(*character);
    if (ItemEnchantment* enchantment = GetEnchantment()) enchantment->RemoveFromCharacter(*character);
    RemovePetBonuses(*character);
}

void ItemEquipment::InstallSkills(Character& wearer) const {
    m_skillAugment.Install(wearer, kItemLevel);
    // The skills are registered under this item's object id, by which RemoveSkills finds them
    // again.
    m_skillAugment.AddItemSkills(wearer, GetObjectId(), kItemLevel, /*isItem=*/true);
}

void ItemEquipment::RemoveSkills(Character& wearer) const {
    m_skillAugment.Remove(wearer, kItemLevel);
    wearer.GetSkillManager().RemoveItemSkills(GetObjectId());
}

void ItemEquipment::InstallPetBonuses(Character& wearer) const {
    // Uses the bonuses held one per record, not the merged ones for the tooltip, so installing and
    // uninstalling go through the same objects.
    for (const auto& bonus : m_petBonuses) bonus->Install(wearer, kItemLevel);
}

void ItemEquipment::RemovePetBonuses(Character& wearer) const {
    for (const auto& bonus : m_petBonuses) bonus->Uninstall(wearer, kItemLevel);
}

// The same item worn twice counts once, so the number of pieces may not change.
void ItemEquipment::UpdateSet(Character& character, void (Character::*change)(const std::string&, const std::string&),
                              void (ItemSet::*changeSkills)(Character&, int) const) const {
    const ItemSet* set = GetItemSet();
    if (!set) return;
    // Has to be read before the change, since comparing the two counts is how the method learns
    // whether a piece was really gained or lost.
    const int before = character.GetNumberOfItemsInSet(m_itemSetName);
    (character.*change)(m_itemSetName, GetObjectName());
    const int pieces = character.GetNumberOfItemsInSet(m_itemSetName);
    if (pieces == before) return;
    (set->*changeSkills)(character, pieces);
    // Serves both directions, as it gets both counts: putting on a third piece passes 3 and 2,
    // taking it off passes 2 and 3.
    set->PetBonusInstall(character, pieces, before);
}

}  // namespace GAME
