/*
 * Lets the main player multiply the standing gained with one faction, or for a warrant the
 * standing lost. Both share one path: the constructor binds a `Side`, whose tags and member
 * pointers choose the texts and the engine calls. `Load` reads the faction and the multiplier, and
 * `CanBoost` asks the engine about that pair for `AllowUse`, `Use` and the tooltip.
 */
#include "game/items/consumables/ItemFactionBooster.h"

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"

namespace GAME {

REGISTER_CLASS(ItemFactionBooster, Item)
REGISTER_CLASS(ItemFactionWarrant, ItemFactionBooster)

struct ItemFactionBooster::Side {
    const char* boostTag;
    const char* alreadyBoostedTag;
    bool (GameEngine::*canBoost)(FactionType, float multiplier) const;
    void (GameEngine::*boost)(FactionType, float multiplier);
    void (GameEngine::*boostOpposite)(FactionType, float multiplier);
};

// Items hold a reference to one of these two tables, so the tables must outlive them. `constinit`
// has them filled in before any constructor runs.
constinit const ItemFactionBooster::Side ItemFactionBooster::kGains{
    .boostTag = "tagFactionBooster",
    .alreadyBoostedTag = "tagFactionAlreadyBoosted",
    .canBoost = &GameEngine::CanFactionBePositiveBoosted,
    .boost = &GameEngine::BoostFactionPositive,
    .boostOpposite = &GameEngine::BoostFactionNegative,
};
// The mirror of `kGains`: the two boost functions change places, so the same `Use` makes a warrant
// end a booster.
constinit const ItemFactionBooster::Side ItemFactionBooster::kLosses{
    .boostTag = "tagFactionNegativeBooster",
    .alreadyBoostedTag = "tagFactionAlreadyNegativeBoosted",
    .canBoost = &GameEngine::CanFactionBeNegativeBoosted,
    .boost = &GameEngine::BoostFactionNegative,
    .boostOpposite = &GameEngine::BoostFactionPositive,
};

void ItemFactionBooster::Load(const LoadTable& record) {
    Consumable::Load(record);
    SetItemClassification(ItemClassification::FactionBooster);
    m_recordClassification = GameEngine::ResolveItemClassificationEnum(record.GetString("itemClassification"));
    m_multiplier = record.GetFloat("boostedMultiplier");
    m_faction = FactionPack::GetFactionFromString(record.GetString("boostedFaction"), record.GetName());
}

std::unique_ptr<CursorHandler> ItemFactionBooster::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? std::make_unique<CursorHandlerFactionBooster>() : nullptr;
}

// The parentheses around the member pointer are needed, because a call binds tighter than `->*`.
bool ItemFactionBooster::CanBoost() const { return (gGameEngine->*m_side.canBoost)(m_faction, m_multiplier); }

bool ItemFactionBooster::AllowUse(bool& consumed) const { return Item::AllowUse(consumed) && CanBoost(); }

void ItemFactionBooster::Use(Character* character) {
    // Of the two calls that follow, the first sets this side's multiplier and the second gives the
    // opposite side 0, which ends its boost.
    if (!character || !character->IsMainPlayer() || !CanBoost()) return;
    (gGameEngine->*m_side.boost)(m_faction, m_multiplier);
    (gGameEngine->*m_side.boostOpposite)(m_faction, 0);
    PlayUseSound();
}

void ItemFactionBooster::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    constexpr float kFloatError = 0.001f;  // as a float, a multiplier of 1.3 is 29.999995 percent more
    Item::GetUIDisplayText(character, lines);
    AppendBlankGameTextLine(lines);
    // A multiplier of 1.3 comes to 29.999995, whose whole part is 29; with the small addition it
    // is just over 30 and shows as 30. A multiplier of 1 gives 0 and one of 0.8 gives about -20,
    // so neither gets a line.
    if (const int percent = ToInt((m_multiplier - 1) * 100 + kFloatError); percent > 0) {
        const std::string faction = FactionPack::GetFactionTag(m_faction);
        lines.emplace_back(GameTextClass::ItemBonuses,
                           LocalizationManager::Instance().Localize(m_side.boostTag, percent, faction));
    }
    AppendBlankGameTextLine(lines);
    GetUIRequirementText(character, lines);
    AppendDirections(CanBoost() ? "tagItemUseDirections" : m_side.alreadyBoostedTag, lines);
}

}  // namespace GAME
