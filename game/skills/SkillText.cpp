/*
 * Builds the lines of text that describe a skill: its heading, its values at the current level,
 * what the next level changes, the skill it auto-casts and the short form for a pet's skills. The
 * public methods append to a list of lines that the caller owns, so the order of calls is the
 * order on screen. The values come from the stores of the skill's profile through AttributeTexts,
 * which is set up once per text with style, levels and options. Lines that depend on the kind of
 * skill come from the specialized and modifier methods called in between.
 */
#include <utility>

#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/damage/DamageAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/attributes/defense/RetaliationAttributeStore.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/player/PetBonus.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/SkillProfile.h"

namespace GAME {
namespace {

using TextList = std::vector<std::wstring>;

// Hands the text to the localization as the parameter of a general format, whereas AsItStands
// looks up the tag itself and takes no parameters.
std::wstring Localize(const std::string& text) {
    return LocalizationManager::Instance().Localize("SimpleStringFormat", text);
}
std::wstring AsItStands(const std::string& tag) { return LocalizationManager::Instance().LocalizeWithoutParams(tag); }

}  // namespace

// --- Name and description --------------------------------------------------------------------------------------------

std::wstring Skill::GetShownName() const { return Localize(GetDisplayNameTag()); }

void Skill::CreateUISkillName(GameTextClass style, std::vector<GameTextLine>& lines) const {
    lines.emplace_back(style, GetShownName());
}

// Tests the tag so that a nameless skill adds no line; CreateUISkillName adds one regardless.
void Skill::CreateUINameText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    if (!GetDisplayNameTag().empty()) CreateUISkillName(style, lines);
}

// An item's skill gets a suffix: a short general one, or the slot in which the item is worn. If
// the main player, a suitable controller or the item can't be found, the slot is left out and the
// bare name returned.
std::wstring Skill::CreateUISkillName(bool withEquipLocation) const {
    std::wstring name = GetShownName();
    if (!m_isItemSkill) return name;
    if (!withEquipLocation) return name + AsItStands("tagItemSkillShort");

    const Player* player = gGameEngine->GetMainPlayer();
    auto* controller = player ? player->GetControllerAs<ControllerCharacter>() : nullptr;
    if (controller && ObjectManager::GetObject<Item>(m_itemId)) {
        // The call requires this output, but the text doesn't distinguish the alternate set.
        bool isInAlternateSet = false;
        name += AsItStands(EquipmentCtrl::GetEquipmentLocationTag(
            controller->GetEquipmentCtrl().GetEquippedLocation(m_itemId, isInAlternateSet)));
    }
    return name;
}

// What follows the name of a skill that an item or another skill grants.
std::wstring Skill::GetGrantedText() const {
    // The automatic flags take precedence over m_isItemSkill, so an automatic item skill gets the
    // activation text and not the plain item text. A skill's own activation text replaces the
    // general one.
    if (!m_isItemSkillAuto && !m_isGrantedSkillAuto) return m_isItemSkill ? Localize("tagItemSkill") : L"";
    const std::wstring& activation = m_extras.Get().autoActivationText;
    return activation.empty() ? Localize("tagAutoItemSkill") : activation;
}

namespace {

struct HeadingStyles {
    GameTextClass name, description;
};

// The bonus of an incomplete item set is grey throughout.
HeadingStyles GetItemSkillStyles(GameTextClass ofItem) {
    using enum GameTextClass;
    // Both grey styles are used for name and description alike, so that no part of the heading
    // stands out in colour.
    if (ofItem == ItemSetBonusesNotAvailable || ofItem == GrayStats3) return {ofItem, ofItem};
    if (ofItem == ItemSetBonuses) return {ItemSkillNameSet, ItemSkillDescriptionSet};
    return {ItemSkillName, ItemSkillDescription};
}

}  // namespace

void Skill::CreateUISkillHeading(std::vector<GameTextLine>& lines, GameTextClass style) const {
    const std::wstring name = GetShownName() + GetGrantedText(), description = Localize(GetBaseDescriptionTag());
    // Tested before the item case, so an automatically granted skill has the effect styles even in
    // an item's text. The style EffectName serves as a signal to omit the description;
    // AppendAutoCastText passes it.
    if (m_isGrantedSkillAuto) {
        lines.emplace_back(GameTextClass::EffectName, name);
        if (style != GameTextClass::EffectName) lines.emplace_back(GameTextClass::EffectDescription, description);
    } else if (IsInItemText()) {
        const HeadingStyles styles = GetItemSkillStyles(style);
        lines.emplace_back(styles.name, name);
        lines.emplace_back(styles.description, description);
    } else {
        // Here empty texts add no line, unlike in the two cases above.
        if (!name.empty()) lines.emplace_back(GameTextClass::SkillName, name);
        if (!description.empty()) lines.emplace_back(GameTextClass::SkillDescription, description);
    }
}

// --- Attributes ------------------------------------------------------------------------------------------------------

// Appends what the attributes of the skill's record give: at a level, or what the next one changes.
struct Skill::AttributeTexts {
    // The skill and the lines are held by reference, so the struct must not outlive either. The
    // methods below create it as a local for one text.
    const Skill& skill;
    GameTextClass style;
    std::vector<GameTextLine>& lines;
    unsigned level;
    unsigned nextLevel = 0;        // 0: the lines of `level`
    bool isPlain = false;          // without colours
    bool showsDealtDamage = true;  // as the main player would deal it; else the record's values

    // The lines added here obey isPlain. Racial and pet bonuses write to `lines` themselves and
    // bypass it.
    void Append(const TextList& texts) {
        isPlain ? AppendStrippedGameTextLines(texts, style, lines) : AppendGameTextLines(texts, style, lines);
    }

    // Statistics and defences.
    void Add(const auto& store) {
        // The store sorts its texts into two lists, and the whole first list is shown before the
        // second.
        TextList first, second;
        nextLevel ? store.CreateNextText(first, second, level, nextLevel)
                  : store.CreateText(first, second, level, false);
        Append(first);
        Append(second);
    }
    void AddDamage(const auto& store) {
        // Must run before the texts are made: it gives the store the skill's id and both levels,
        // and the calls below then ask for the dealt damage. The const store is shared through the
        // profile, so it is called anew for each text.
        if (showsDealtDamage) store.ProcessText(skill.GetObjectId(), level, nextLevel);
        TextList first, second;
        nextLevel ? store.CreateNextText(first, second, level, nextLevel, showsDealtDamage)
                  : store.CreateText(first, second, level, false, showsDealtDamage);
        Append(first);
        Append(second);
    }
    // The flags reach CreateText alone, because the stores differ in what it takes: none for
    // conversions, one for skill attributes. CreateNextText gets none.
    void AddList(const auto& store, auto... flags) {
        TextList texts;
        nextLevel ? store.CreateNextText(texts, level, nextLevel) : store.CreateText(texts, level, flags...);
        Append(texts);
    }
    void AddRaces(const RacialBonus& bonus) {
        nextLevel ? bonus.CreateNextText(level, nextLevel, style, lines) : bonus.CreateText(level, style, lines);
    }

    // A pet's summary leaves the conversions out.
    void AddAll(bool withConversions) {
        // The calls below fix the order of the lines. The penalties are missing on purpose:
        // GetPenalties returns them for the modifier text, and adding them here would show them
        // twice.
        const SkillProfile& profile = skill.GetSkillProfile();
        AddDamage(profile.GetDamageAttrStore());
        if (withConversions) AddList(profile.GetConversionAttrStore());
        AddRaces(profile.GetRacialBonus());
        Add(profile.GetCharAttrStore());
        Add(profile.GetDefenseAttrStore());
        AddDamage(profile.GetRetaliationAttrStore());
        AddList(profile.GetSkillAttrStore(), false);
        Add(profile.GetCharAttrStorePenaltyReduction());
        AddPetBonus();
    }
    void AddPetBonus() {
        const PetBonus* bonus = skill.GetPetBonus();
        // Returns before the blank line at the end, so a skill without a pet bonus leaves no gap.
        if (!bonus) return;
        nextLevel ? bonus->GetUINextDisplayText(lines, level, nextLevel)
                  : bonus->GetUIDisplayText(style, lines, level, /*strip=*/false, /*append=*/false);
        AppendBlankGameTextLine(lines);
    }

    // The lines for what the skill reserves, which are shown among its costs.
    TextList GetPenalties() const {
        const CharAttributeStore& penalties = skill.GetSkillProfile().GetCharAttrStorePenalty();
        // The store fills two lists, but the second alone is returned. The result isn't appended
        // here, so the caller can place it among the costs.
        TextList unshown, texts;
        nextLevel ? penalties.CreateNextText(unshown, texts, level, nextLevel)
                  : penalties.CreateText(unshown, texts, level, false);
        return texts;
    }
};

// --- The text of one level -------------------------------------------------------------------------------------------

void Skill::CreateUIParameterText(std::vector<GameTextLine>& lines, GameTextClass style) const {
    const unsigned level = GetCurrentLevel();
    if (level == 0) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    // An ordinary skill gets its level as a title. A granted one gets a title only if it has
    // several devotion levels, then as a rank such as 3 of 5.
    if (!IsGranted())
        lines.emplace_back(GameTextClass::SkillLevelTitles, texts.Localize("tagCurrentLevel", level));
    else if (GetDevotionMaxLevel() > 1)
        lines.emplace_back(GameTextClass::SkillLevelTitles,
                           texts.Localize("tagDevotionSkillRank", GetDevotionLevel(), GetDevotionMaxLevel()));

    // Replaces the general style alone; any other style from the caller stays. Item text takes
    // precedence over an automatic grant.
    if (style == GameTextClass::SkillStatsCurrent) {
        if (IsInItemText())
            style = GameTextClass::ItemSkillStats;
        else if (m_isGrantedSkillAuto)
            style = GameTextClass::EffectStatsCurrent;
    }
    CreateUILevelText(lines, style, level);
    // Below the maximum level the auto-cast skill is left to CreateUINextParameterText, so it
    // follows the next level's lines and isn't shown twice. At level 3 of 10 nothing is added
    // here, at 10 of 10 it is. The hot bar view adds it at any level above 0.
    if (GetSkillLevel() >= static_cast<int>(GetMaxLevel()) || m_isHotBarView) AppendAutoCastText(lines);
}

// `attributeLevel` applies to the penalties and the attributes. The specialized and modifier
// methods aren't given a level and must find it themselves.
void Skill::CreateUILevelText(std::vector<GameTextLine>& lines, GameTextClass style, unsigned attributeLevel) const {
    AttributeTexts attributes{.skill = *this, .style = style, .lines = lines, .level = attributeLevel};
    CreateUISpecializedText1(style, lines);
    CreateUIModifierText(style, lines, attributes.GetPenalties());
    CreateUISpecializedText2(style, lines);
    attributes.AddAll(true);
}

void Skill::CreateUINextParameterText(std::vector<GameTextLine>& lines) const {
    const unsigned level = GetCurrentLevel();
    // A granted skill with a single devotion level gets no title, as in CreateUIParameterText. For
    // a skill at level 4 the title names 5 and the lines compare 4 with 5.
    if (!IsGranted() || GetDevotionMaxLevel() > 1) {
        lines.emplace_back(GameTextClass::SkillLevelTitles,
                           LocalizationManager::Instance().Localize("tagNextLevel", level + 1));
    }
    CreateUINextLevelText(lines, level, level + 1);
    AppendAutoCastText(lines);
}

void Skill::CreateUINextLevelText(std::vector<GameTextLine>& lines, unsigned attributeLevel,
                                  unsigned nextAttributeLevel) const {
    // The specialized and modifier methods get the skill's own level, which may differ from the
    // attribute levels that the caller passes.
    const int level = static_cast<int>(GetCurrentLevel());
    // Setting nextLevel switches the helper from listing values to listing changes.
    AttributeTexts attributes{.skill = *this,
                              .style = GetNextTextStyle({}),
                              .lines = lines,
                              .level = attributeLevel,
                              .nextLevel = nextAttributeLevel,
                              .isPlain = true};
    CreateUINextSpecializedText1(lines, level);
    CreateUINextModifierText(lines, attributes.GetPenalties(), level);
    CreateUINextSpecializedText2(lines, level);
    attributes.AddAll(true);
}

// Skills that players have linked can auto-cast each other in a cycle; m_isBeingDescribed stops the recursion.
void Skill::AppendAutoCastText(std::vector<GameTextLine>& lines) const {
    const Skill* autoCast = GetAutoCastSkill();
    // The mark is set before the check, so a skill that auto-casts itself is skipped as well. If A
    // and B auto-cast each other, the text of A includes B, and B's text then finds A marked and
    // ends.
    const bool wasBeingDescribed = std::exchange(m_isBeingDescribed, true);
    if (autoCast && !autoCast->m_isBeingDescribed) {
        AppendBlankGameTextLine(lines);
        lines.emplace_back(GameTextClass::EffectHeading, AsItStands("tagSkillGrantEffect"));
        autoCast->CreateUISkillHeading(lines, GameTextClass::EffectName);
        AppendBlankGameTextLine(lines);
        // This may come back to AppendAutoCastText for the next skill in a chain, which is why the
        // mark must still be set here. The general style lets the skill choose its own.
        autoCast->CreateUIParameterText(lines, GameTextClass::SkillStatsCurrent);
    }
    // Puts back the former value instead of false, so a nested call can't clear the mark of an
    // outer one.
    m_isBeingDescribed = wasBeingDescribed;
}

// --- The skills of a pet ---------------------------------------------------------------------------------------------

void Skill::CreateUIShortSummaryText(GameTextClass style, std::vector<GameTextLine>& lines, bool full) const {
    // The style for the next level and the item style for pets have counterparts of their own; any
    // other style falls back to the current pet style.
    const bool isNext = style == GameTextClass::SkillStatsNext;
    const GameTextClass statsStyle = isNext                                      ? GameTextClass::PetSkillStatsNext
                                     : style == GameTextClass::ItemPetSkillStats ? style
                                                                                 : GameTextClass::PetSkillStatsCurrent;
    CreateUINameText(isNext ? GameTextClass::PetSkillNameNext : GameTextClass::PetSkillNameCurrent, lines);

    // Without `full`, the damage is shown as the player would deal it only if the skill scales
    // with the pet bonus; otherwise the record's values appear.
    AttributeTexts attributes{.skill = *this,
                              .style = statsStyle,
                              .lines = lines,
                              .level = GetCurrentLevel(),
                              .showsDealtDamage = full || GetSkillProfile().GetPetBonusScaling()};
    CreateUISpecializedText1(statsStyle, lines);
    CreateUIModifierText(statsStyle, lines, attributes.GetPenalties());
    CreateUISpecializedText2(statsStyle, lines);
    // At level 0 just the attributes are left out; the name, specialized and modifier lines above
    // are still written.
    if (attributes.level != 0) attributes.AddAll(false);
}

// The preview pet already has the skill at its next level, so the comparison starts from one level lower.
void Skill::CreateUINextShortSummaryText(GameTextClass style, std::vector<GameTextLine>& lines, bool full) const {
    // Accepts the pet style for the next level as well, which CreateUIShortSummaryText would turn
    // into the current one.
    const bool isNext = style == GameTextClass::SkillStatsNext || style == GameTextClass::PetSkillStatsNext;
    const GameTextClass statsStyle = isNext ? GameTextClass::PetSkillStatsNext : GameTextClass::PetSkillStatsCurrent;
    CreateUINameText(isNext ? GameTextClass::PetSkillNameNext : GameTextClass::PetSkillNameCurrent, lines);

    // nextLevel stays 0, so penalties and attributes are listed as they are at the preview pet's
    // level. The specialized and modifier lines alone compare two levels.
    AttributeTexts attributes{.skill = *this,
                              .style = statsStyle,
                              .lines = lines,
                              .level = GetCurrentLevel(),
                              .isPlain = true,
                              .showsDealtDamage = full || GetSkillProfile().GetPetBonusScaling()};
    // A preview pet with the skill at level 5 is compared from level 4. The cast comes before the
    // subtraction, so level 0 gives -1 and doesn't wrap round to a huge unsigned number.
    const int levelBefore = static_cast<int>(attributes.level) - 1;
    CreateUINextSpecializedText1(lines, levelBefore, statsStyle);
    CreateUINextModifierText(lines, attributes.GetPenalties(), levelBefore, statsStyle);
    CreateUINextSpecializedText2(lines, levelBefore, statsStyle);
    if (attributes.level != 0) attributes.AddAll(false);
}

}  // namespace GAME
