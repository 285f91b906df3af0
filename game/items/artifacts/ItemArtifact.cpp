/*
 * An artifact keeps two sets of powers: m_own from its own record and m_bonus from the record that
 * relicBonus names. Load reads the parts of m_own that need no seed; InitializeItem then rolls the
 * attributes from the seed and builds m_bonus anew. Attaching installs augments, pet bonuses and
 * granted skills on the wearer, and detaching removes them by walking the same two sets.
 * Attributes and racial bonuses are not installed: the query methods add them to the caller's sums
 * on request. Price and tooltip texts read the same two sets.
 */
#include "game/items/artifacts/ItemArtifact.h"

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/AttributePak.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/RecordRows.h"
#include "game/character/Character.h"
#include "game/core/GameTypes.h"
#include "game/foundation/GameText.h"
#include "game/foundation/RecordWords.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/items/equipment/AttributeRequirements.h"
#include "game/items/equipment/EquipmentStats.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/items/loot/LootRandomizerTable.h"
#include "game/player/PetBonus.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ItemArtifact, Item)

struct ItemArtifact::Powers {
    // Everything but the attributes, which the artifact rolls.
    void Load(const LoadTable& record, const Item& artifact, float petJitter) {
        skills.Load(record, &artifact);
        racialBonus = RacialBonus::CreateFromRecord(record);
        // A record without this field leaves petBonus null, which users of the set test for,
        // except GetItemCost, which passes the pointer on.
        if (const std::string petRecord = record.GetString("petBonusName"); !petRecord.empty()) {
            petBonus = std::make_unique<PetBonus>();
            // The seed is read at this moment, so the bonus set, loaded from Roll, gets a pet
            // bonus that depends on the artifact's seed.
            petBonus->Load(petRecord, artifact.GetRecord().seed, petJitter);
        }
    }

    void AppendAttributes(std::vector<GameTextLine>& lines) const {
        attributes->GetUIDisplayText(kItemLevel, kStyle, lines, /*strip=*/false, /*changesOnly=*/false);
    }
    void AppendAugments(std::vector<GameTextLine>& lines) const {
        skills.GetAugmentText(kStyle, lines, kItemLevel, /*strip=*/false, /*changesOnly=*/false);
    }
    void AppendRacialAndPetBonus(std::vector<GameTextLine>& lines) const {
        if (racialBonus) racialBonus->CreateText(kItemLevel, kStyle, lines);
        if (petBonus) petBonus->GetUIDisplayText(kStyle, lines, kItemLevel, /*strip=*/false, /*append=*/false);
    }
    void AppendGrantedSkills(std::vector<GameTextLine>& lines) const {
        skills.GetItemSkillText(kStyle, lines, kItemLevel, /*withoutHeading=*/false);
    }

    static constexpr GameTextClass kStyle = GameTextClass::ItemBonuses;

    // Starts as an empty pak, so that texts and sums can be asked for before the roll or without a
    // completion bonus.
    std::unique_ptr<AttributePak> attributes = std::make_unique<AttributePak>();
    ItemSkillAugment skills;
    std::unique_ptr<RacialBonus> racialBonus;  // this and the next: null for none
    std::unique_ptr<PetBonus> petBonus;
};

// Both sets exist from the start and are replaced but never reset, so the other methods
// dereference them without a test.
ItemArtifact::ItemArtifact() : m_own(std::make_unique<Powers>()), m_bonus(std::make_unique<Powers>()) {
    SetItemClassification(ItemClassification::Artifact);
}

ItemArtifact::~ItemArtifact() = default;

// The artifact has no seed yet, so its own pet bonus is the same in all artifacts of a record.
void ItemArtifact::Load(const LoadTable& record) {
    PicturedItem::Load(record);
    SetItemClassification(ItemClassification::Artifact);
    SetBitmapName(record.GetString("artifactBitmap"));
    m_class = ReadWord<ItemArtifactClass>(record.GetString("artifactClassification"), {"Lesser", "Greater", "Divine"});
    // Leaves m_own->attributes empty: they wait for Roll, which has the seed.
    m_own->Load(record, *this, kItemJitter);
}

void ItemArtifact::OnDestroy() {
    m_own->skills.Clear();
    m_bonus->skills.Clear();
    PicturedItem::OnDestroy();
}

Market_TypeEnum ItemArtifact::GetItemMarketType() const { return Market_TypeEnum::Artifact; }

// --- The roll --------------------------------------------------------------------------------------------------------

void ItemArtifact::InitializeItem() {
    PicturedItem::InitializeItem();
    // Load does not keep its table, so the record is looked up again. If that fails, the powers
    // stay as they were and a wearer keeps what is installed.
    const LoadTable* record = ObjectManager::LoadTableFile(GetObjectName());
    if (!record) return;
    Character* wearer = GetCharacter();
    // The item may already be worn when it is initialized. The old powers must come off before
    // Roll, because RemoveFrom walks the current sets: after Roll it would remove the new bonus
    // and leave the old one on the wearer.
    if (wearer) RemoveFrom(*wearer);
    Roll(*record);
    if (wearer) InstallOn(*wearer);
    NotifyWearer();
}

// The attributes, the name of the bonus and the bonus's attributes each start a generator of their own from the seed:
// an artifact that comes with its bonus named rolls the same numbers as when it was made.
void ItemArtifact::Roll(const LoadTable& record) {
    const ItemReplicaInfo& info = GetRecord();
    RandomUniform generator(info.seed);
    // A fresh pak keeps nothing of an earlier roll. The rest of m_own comes from Load and is not
    // replaced here, while m_bonus below is replaced whole.
    m_own->attributes = std::make_unique<AttributePak>();
    m_own->attributes->SetRandomGen(&generator);
    m_own->attributes->LoadFromTable(record, kItemJitter, GetObjectId());
    // The generator is local to this method and the pak outlives it, so the pointer has to be
    // taken back before returning.
    m_own->attributes->SetRandomGen(nullptr);
    m_own->skills.CreateItemSkills();

    // A bonus that is already named is kept. On the first roll relicBonus is empty and gets a name
    // from the table; a second InitializeItem finds that name and leaves the table alone.
    if (info.relicBonus.empty()) RollBonusName(record.GetString("bonusTableName"));
    // Replaced even when no bonus follows, or the powers of an earlier bonus would stay in effect.
    m_bonus = std::make_unique<Powers>();
    // RollBonusName writes to the item's record, so the name must be read after that call. Both an
    // empty name and a record that cannot be loaded end in null, and the artifact then has just
    // its own powers.
    const LoadTable* bonus = info.relicBonus.empty() ? nullptr : ObjectManager::LoadTableFile(info.relicBonus);
    if (!bonus) return;
    m_bonus->attributes->LoadFromDatabase(info.relicBonus, info.seed, /*randomize=*/true, GetObjectId());
    // Loads what the line above does not: skills, racial bonus and pet bonus. The jitter comes
    // from the bonus record, where m_own uses kItemJitter.
    m_bonus->Load(*bonus, *this, bonus->GetFloat("lootRandomizerJitter"));
    m_bonus->skills.CreateItemSkills();
}

void ItemArtifact::RollBonusName(const std::string& tableName) {
    LootRandomizerTable table;
    RandomUniform generator(GetRecord().seed);
    // The same seed and table give the same name. If the table does not load, relicBonus stays
    // empty and the artifact has no completion bonus.
    if (table.ManualLoad(tableName)) table.GetRandomizerName(ChangeRecord().relicBonus, generator);
}

// --- Requirements and price ------------------------------------------------------------------------------------------

bool ItemArtifact::AreRequirementsMet(const Character* character) const {
    // The same two groups of requirements are listed, in this order, by GetUIRequirementText; a
    // change to one method needs the matching change in the other.
    return Item::AreRequirementsMet(character) && MeetsAttributeRequirements(*this, character);
}

void ItemArtifact::GetUIRequirementText(const Character* character, std::vector<GameTextLine>& lines) const {
    Item::GetUIRequirementText(character, lines);
    AppendAttributeRequirementText(*this, character, lines);
}

// The stack argument is ignored because an artifact never stacks. Either pet bonus pointer may be
// null.
unsigned ItemArtifact::GetItemCost(bool) const {
    return GetCostWithPetBonuses(GetBaseItemCost(), {m_own->petBonus.get(), m_bonus->petBonus.get()});
}

// --- On the wearer ---------------------------------------------------------------------------------------------------

void ItemArtifact::AttachItem(Character* character, const std::string& attachPoint) {
    PicturedItem::AttachItem(character, attachPoint);
    // The wearer is dereferenced here and in DetachItem, so neither method accepts a null
    // character.
    InstallOn(*character);
}

void ItemArtifact::DetachItem(Character* character) {
    PicturedItem::DetachItem(character);
    RemoveFrom(*character);
}

// The skill manager keeps one list of granted skills for an item, so those of both records are handed over together.
void ItemArtifact::InstallOn(Character& wearer) const {
    std::vector<ItemSkillInfo> granted;
    for (const Powers* powers : {m_own.get(), m_bonus.get()}) {
        powers->skills.Install(wearer, kItemLevel);
        const std::vector<ItemSkillInfo>& skills = powers->skills.GetItemSkills();
        // Collects the skills instead of adding them at once. If the own record grants one skill
        // and the bonus two, the manager gets a single list of three under this item's id.
        if (powers->skills.GrantsSkillAt(kItemLevel)) granted.insert(granted.end(), skills.begin(), skills.end());
        if (powers->petBonus) powers->petBonus->Install(wearer, kItemLevel);
    }
    if (!granted.empty()) wearer.GetSkillManager().AddItemSkills(GetObjectId(), granted, /*ownerless=*/true);
}

// Undoes InstallOn and therefore needs the same m_own and m_bonus that were installed. It runs on
// detaching and, for a worn item, before a new roll.
void ItemArtifact::RemoveFrom(Character& wearer) const {
    for (const Powers* powers : {m_own.get(), m_bonus.get()}) {
        powers->skills.Remove(wearer, kItemLevel);
        if (powers->petBonus) powers->petBonus->Uninstall(wearer, kItemLevel);
    }
    // One call covers both sets, since their skills were added together under the object id. It is
    // made whether or not a skill was granted.
    wearer.GetSkillManager().RemoveItemSkills(GetObjectId());
}

// This and the six methods after it follow one pattern: own pak, then bonus pak, both at
// kItemLevel. A new kind of attribute needs both lines, or the completion bonus would have no
// effect on it.
void ItemArtifact::GetCharAttributes(CharAttributeAccumulator& sum) const {
    m_own->attributes->GetCharAttributes(sum, kItemLevel);
    m_bonus->attributes->GetCharAttributes(sum, kItemLevel);
}
void ItemArtifact::GetSkillAttributes(SkillAttributeAccumulator& sum) const {
    m_own->attributes->GetSkillAttributes(sum, kItemLevel);
    m_bonus->attributes->GetSkillAttributes(sum, kItemLevel);
}
// The scale applies to the damage itself; GetOffensiveModifierAttributes takes none.
void ItemArtifact::GetOffensiveDamageAttributes(CombatAttributeAccumulator& sum, float scale) const {
    m_own->attributes->GetOffensiveDamageAttributes(sum, kItemLevel, scale);
    m_bonus->attributes->GetOffensiveDamageAttributes(sum, kItemLevel, scale);
}
void ItemArtifact::GetOffensiveModifierAttributes(CombatAttributeAccumulator& sum) const {
    m_own->attributes->GetOffensiveModifierAttributes(sum, kItemLevel);
    m_bonus->attributes->GetOffensiveModifierAttributes(sum, kItemLevel);
}
void ItemArtifact::GetRetaliationAttributes(CombatAttributeAccumulator& sum) const {
    m_own->attributes->GetRetaliationAttributes(sum, kItemLevel);
    m_bonus->attributes->GetRetaliationAttributes(sum, kItemLevel);
}
void ItemArtifact::GetDefenseAttributes(CombatAttributeAccumulator& sum) const {
    m_own->attributes->GetDefenseAttributes(sum, kItemLevel);
    m_bonus->attributes->GetDefenseAttributes(sum, kItemLevel);
}
void ItemArtifact::GetConversionAttributes(ConversionAttributeAccumulator& sum) const {
    m_own->attributes->GetConversionAttributes(sum, kItemLevel);
    m_bonus->attributes->GetConversionAttributes(sum, kItemLevel);
}

void ItemArtifact::ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum,
                                               float scale) const {
    // Unlike the attribute paks, a racial bonus is null when the record has none.
    if (m_own->racialBonus) m_own->racialBonus->ContributeDamage(races, sum, kItemLevel, scale);
    if (m_bonus->racialBonus) m_bonus->racialBonus->ContributeDamage(races, sum, kItemLevel, scale);
}
void ItemArtifact::ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage& sum) const {
    // Full damage: forwards to the virtual overload with scale 1, so an override of that one is
    // also used here.
    ContributeRacialBonusDamage(races, sum, 1);
}
void ItemArtifact::ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& sum) const {
    if (m_own->racialBonus) m_own->racialBonus->ContributeDefense(races, sum, kItemLevel);
    if (m_bonus->racialBonus) m_bonus->racialBonus->ContributeDefense(races, sum, kItemLevel);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void ItemArtifact::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    AppendHead(lines);
    // In the crafting display the text ends after name, class and blank line.
    if (GetCraftingDisplay()) return;
    AppendPowers(character, lines);
    if (ShowsHideTooltip()) AppendTagParagraph(GameTextClass::ItemDirections, "tagHideTooltip", lines);
}

void ItemArtifact::GetBoundUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    // Remembers where the head will begin, so that its first line can be restyled afterwards: with
    // 3 lines already present, that is index 3. AppendHead adds at least the class line, so the
    // index is in range.
    const size_t nameLine = lines.size();
    AppendHead(lines);
    lines[nameLine].style = GameTextClass::ArtifactTitle;
    AppendPowers(character, lines);
}

void ItemArtifact::AppendHead(std::vector<GameTextLine>& lines) const {
    constexpr const char* kClassTags[] = {"tagDeviceTier01", "tagDeviceTier02", "tagDeviceTier03"};
    AppendNameAndText(GameTextClass::ItemRelicDescription, lines);
    // The class value is the index, so the enumerators must run from 0 to 2 in the order of these
    // tags; a fourth class would read past the array.
    AppendTagLine(GameTextClass::ArtifactClass, kClassTags[static_cast<size_t>(m_class)], lines);
    AppendBlankGameTextLine(lines);
}

void ItemArtifact::AppendPowers(const Character* character, std::vector<GameTextLine>& lines) const {
    m_own->AppendAttributes(lines);
    m_own->AppendAugments(lines);
    m_own->AppendRacialAndPetBonus(lines);
    m_own->AppendGrantedSkills(lines);
    // Goes by the name in the record, not by what m_bonus holds. If the named record did not load,
    // AppendCompletionBonus takes its heading back.
    if (!GetRecord().relicBonus.empty()) AppendCompletionBonus(lines);
    AppendBlankGameTextLine(lines);
    GetUIRequirementText(character, lines);
}

void ItemArtifact::AppendCompletionBonus(std::vector<GameTextLine>& lines) const {
    AppendTagParagraph(GameTextClass::ArtifactBonusTitle, "tagDeviceBonus", lines);
    // The preview of a formula is marked this way. The item that gets crafted rolls a bonus of its
    // own, so the preview's bonus is not listed and one general line takes its place.
    if (IsCraftedRandom()) {
        AppendTagLine(Powers::kStyle, "tagCraftingRandom", lines).flag = true;
        return;
    }
    // Here the augments follow the racial and pet bonus, whereas AppendPowers puts them before.
    m_bonus->AppendAttributes(lines);
    m_bonus->AppendRacialAndPetBonus(lines);
    m_bonus->AppendAugments(lines);
    m_bonus->AppendGrantedSkills(lines);
    if (lines.back().style == GameTextClass::ArtifactBonusTitle) lines.pop_back();  // no bonus text follows the heading
}

}  // namespace GAME
