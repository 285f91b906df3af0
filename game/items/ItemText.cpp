// An item's name, tooltip, requirements and price.

#include <algorithm>
#include <cstdint>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LocalizationManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/foundation/TextHelpers.h"
#include "game/items/Item.h"
#include "game/player/PetBonus.h"

namespace GAME {

namespace {

// The requirement after its reduction; 0 or less means none.
int ReduceRequirement(unsigned required, float reductionPercent) {
    // For a requirement of 50 and a reduction of 10, 50 - 5 + 0.5 = 45.5 goes into ToInt. A
    // reduction above 100 percent makes the result negative: 20 reduced by 150 gives 20 - 30 + 0.5
    // = -9.5. Callers that display the number must clamp it themselves.
    const float amount = static_cast<float>(required);
    return ToInt(amount - reductionPercent * 0.01f * amount + 0.5f);
}

// Without a character the level is 0 and, below, the reduction is 0 too, so an item with a level
// requirement counts as out of reach.
float GetLevel(const Character* character) { return character ? static_cast<float>(character->GetCharLevel()) : 0; }

float GetLevelReduction(const Character* character) {
    return character ? character->GetTotalCharAttribute(CharAttributeType::LevelReqReduction) : 0;
}

}  // namespace

// --- Name and description --------------------------------------------------------------------------------------------

std::wstring Item::GetNameText() const {
    // A single item, or a stack size of 0, gets the plain name without a number.
    if (GetStackSize() < 2) return LocalizationManager::Instance().Localize("SimpleStringFormat", GetDescriptionTag());
    return LocalizationManager::Instance().Localize("tagItemNameAndStack", GetDescriptionTag(), GetStackSize());
}

std::wstring Item::GetGameDescription(bool noColour, bool) const {
    std::wstring text;
    // The colour text goes in front of the name before the clean-up, so line breaks and braces are
    // treated in the joined text. Without a game engine the name stays uncoloured.
    if (!noColour && gGameEngine) text = gGameEngine->GetItemColorText(GetItemClassification());
    return TrimBracedText(StripTextLineBreaks(text + GetNameText()));
}

// The two texts are joined with no separator.
void Item::GetFullItemDescription(std::wstring& out) const {
    out = GetGameDescription(/*noColour=*/false, /*highlight=*/false) +
          LocalizationManager::Instance().Localize("SimpleStringFormat", m_textTag);
}

void Item::GetUIGameDescription(std::vector<GameTextLine>& lines) const {
    // The colour isn't put into the text here; the line's style carries the classification, with
    // the common style as fallback when there is no game engine.
    const GameTextClass style =
        gGameEngine ? gGameEngine->GetItemTextClass(GetItemClassification()) : GameTextClass::ItemNameCommon;
    lines.emplace_back(style, TrimBracedText(GetNameText()));
}

void Item::GetUIDisplayText(const Character*, std::vector<GameTextLine>& lines) {
    AppendNameAndText(GameTextClass::ItemDescription, lines);
    AppendSoulbound(lines);
    // An item that is both soulbound and untradeable shows just the soulbound line.
    if (m_isUntradeable && !m_isSoulbound)
        lines.emplace_back(GameTextClass::ItemBaseStats,
                           LocalizationManager::Instance().Localize("SimpleStringFormat", "tagUntradeable"));
}

void Item::AppendNameAndText(GameTextClass textStyle, std::vector<GameTextLine>& lines) const {
    GetUIGameDescription(lines);
    if (!m_textTag.empty())
        lines.emplace_back(textStyle, LocalizationManager::Instance().Localize("SimpleStringFormat", m_textTag), true);
}

void Item::AppendSoulbound(std::vector<GameTextLine>& lines) const {
    if (m_isSoulbound)
        lines.emplace_back(GameTextClass::ItemBaseStats,
                           LocalizationManager::Instance().Localize("SimpleStringFormat", "tagSoulbound"));
}

void Item::AppendDirections(const char* tag, std::vector<GameTextLine>& lines) const {
    if (ShowsDirections()) AppendTagParagraph(GameTextClass::ItemDirections, tag, lines);
}

void Item::GetUIBitmapText(std::wstring& out) const {
    // Below 2 the string isn't touched, so the caller must pass in an empty one to get no number.
    if (GetStackSize() >= 2) out = LocalizationManager::Instance().Localize("IntFormat", GetStackSize());
}

std::string Item::GetItemTypeTag(Item_Type type) {
    switch (type) {
        case Item_Type::Head:
            return "tagHead";
        case Item_Type::Amulet:
            return "tagAmulet";
        case Item_Type::Chest:
            return "tagChest";
        case Item_Type::Legs:
            return "tagLegs";
        case Item_Type::Feet:
            return "tagFeet";
        case Item_Type::Ring:
            return "tagRing";
        case Item_Type::Hands:
            return "tagGloves";
        case Item_Type::Waist:
            return "tagBelt";
        case Item_Type::Shoulders:
            return "tagShoulders";
        case Item_Type::Medal:
            return "tagMedal";
        // Takes in everything not listed above, so a type such as a relic also gets the weapon
        // tag.
        default:
            return "tagWeaponUnknown";
    }
}

// --- Requirements ----------------------------------------------------------------------------------------------------

bool Item::MeetsRequirements(float current, unsigned required, float reductionPercent) {
    // A requirement of 0 is met before the reduction is looked at. If the reduction exceeds 100
    // percent the limit is negative, and a character of level 0 passes as well.
    return required == 0 || current >= static_cast<float>(ReduceRequirement(required, reductionPercent));
}

bool Item::AreRequirementsMet(const Character* character) const {
    return MeetsRequirements(GetLevel(character), GetLevelRequirement(), GetLevelReduction(character));
}

bool Item::IsItemAvailable(const Character* character, unsigned strength, unsigned dexterity,
                           unsigned intelligence) const {
    // The first test compares against the full requirements, with no reduction. Failing it isn't
    // final: AreRequirementsMet then decides, and it applies the level reduction. At level 47 an
    // item that requires 50 fails here, but passes there with a reduction of 10 percent.
    const bool isStrongEnough = strength >= m_strengthRequirement && dexterity >= m_dexterityRequirement &&
                                intelligence >= m_intelligenceRequirement;
    if (isStrongEnough && GetLevel(character) >= static_cast<float>(GetLevelRequirement())) return true;
    return AreRequirementsMet(character);
}

void Item::GetUIRequirementText(const Character* character, std::vector<GameTextLine>& lines) const {
    GenerateRequirementText(GetLevel(character), GetLevelRequirement(), GetLevelReduction(character),
                            "LevelRequirement", lines);
}

// Adds one line with one of four texts: met in full, met thanks to the reduction, failed despite a
// reduction, or failed without one. With 50 required and a 10 percent reduction, level 50 gets the
// first, level 47 the second and level 40 the third.
void Item::GenerateRequirementText(float current, unsigned required, float reductionPercent, const char* name,
                                   std::vector<GameTextLine>& lines) {
    if (required == 0) return;
    const double full = required;
    // Clamped so that a reduction above 100 percent shows 0 rather than a negative number.
    const int reduced = std::max(0, ReduceRequirement(required, reductionPercent));
    const auto withReduction = [&](const char* tag) {
        return LocalizationManager::Instance().Localize(tag, name, static_cast<double>(reduced), full,
                                                        static_cast<double>(reductionPercent));
    };
    std::wstring text;
    // The larger of the two limits matters when the reduction is negative. At -20 percent a
    // requirement of 50 rises to about 60, and level 55 must not be reported as meeting it.
    if (current >= std::max(static_cast<float>(required), static_cast<float>(reduced))) {
        text = LocalizationManager::Instance().Localize("MeetsRequirement", name, full);
    } else if (current >= static_cast<float>(reduced)) {
        text = withReduction("MeetsRequirementWithReduction");
    } else if (reductionPercent > 0) {
        text = withReduction("FailsRequirementWithReduction");
    } else {
        text = LocalizationManager::Instance().Localize("FailsRequirement", name, full);
    }
    lines.emplace_back(GameTextClass::ItemRequirements, text);
}

// --- Price -----------------------------------------------------------------------------------------------------------

unsigned Item::GetItemCost(bool withStack) const {
    const float base = static_cast<float>(GetBaseItemCost());
    // The scale is a percentage on top of the base: a base of 200 with a scale of 15 gives 30 +
    // 200 = 230 before the small rounding terms.
    const uint64_t cost = ToUnsigned(base * m_itemCostScalePercent * 0.01f + base + 0.5f + 0.00001f);
    // The price of one piece is converted to a whole number before it is multiplied, so a stack
    // costs exactly its count times the single price. The product is 64 bits wide so that it can't
    // wrap: 3,000,000 times 2,000 is 6,000,000,000, which the next line caps at 4,294,967,295.
    const uint64_t total = withStack ? cost * GetStackSize() : cost;
    return static_cast<unsigned>(std::min<uint64_t>(total, std::numeric_limits<unsigned>::max()));
}

// Costs and percentages of the bonuses are summed first and applied once, so the percentages don't
// compound. A cost of 100, a bonus costing 50 with an adjustment of 10 and an item scale of 20
// give 150 + 150 * 30% = 195. Null bonuses are skipped, and the stack size plays no part.
unsigned Item::GetCostWithPetBonuses(int cost, std::initializer_list<const PetBonus*> bonuses) const {
    float base = static_cast<float>(cost), adjustment = 0;
    for (const PetBonus* bonus : bonuses) {
        if (!bonus) continue;
        base += static_cast<float>(bonus->GetCost());
        adjustment += bonus->GetMarketAdjustmentPercent();
    }
    return ToUnsigned(base + base * (m_itemCostScalePercent + adjustment) * 0.01f);
}

// Logs the records and seeds held in the replica info, not the price itself. Needs the engine to
// exist.
void Item::DumpCostAttributes() const {
    const ItemReplicaInfo& info = GetRecord();
    gEngine->Log(kLogInfo, "------------------------------------------------");
    gEngine->Log(kLogInfo, "Name: %s", GetObjectName().c_str());
    gEngine->Log(kLogInfo, "  Prefix:      %s", info.prefixName.c_str());
    gEngine->Log(kLogInfo, "  Suffix:      %s", info.suffixName.c_str());
    gEngine->Log(kLogInfo, "  Relic:       %s", info.relicName.c_str());
    gEngine->Log(kLogInfo, "  Relic Bonus: %s", info.relicBonus.c_str());
    gEngine->Log(kLogInfo, "  Seed:        %d", info.seed);
    gEngine->Log(kLogInfo, "  Relic Seed:  %d", info.relicSeed);
    gEngine->Log(kLogInfo, "  Var1:        %d", info.var1);
}

}  // namespace GAME
