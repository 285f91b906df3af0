#pragma once

#include "game/items/consumables/Consumable.h"

namespace GAME {

enum class FactionType : int;

// Multiplies the standing that the main player gains with one faction, and ends a warrant for that faction. The game
// engine decides whether it may be used.
class ItemFactionBooster : public Consumable {
    GAME_CLASS(ItemFactionBooster)
public:
    ItemFactionBooster() : ItemFactionBooster(kGains) {}

    void Load(const LoadTable&) override;
    Item_Type GetItemType() const override { return Item_Type::FactionBooster; }
    FactionType GetFactionType() const { return m_faction; }
    ItemClassification GetRecordClassification() const { return m_recordClassification; }  // its rarity

    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    bool AllowUse(bool& consumed) const override;
    void Use(Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

protected:
    struct Side;  // selects gains or losses of standing
    static const Side kGains, kLosses;
    explicit ItemFactionBooster(const Side& side) : m_side(side) {}

private:
    bool CanBoost() const;

    const Side& m_side;
    FactionType m_faction{};
    float m_multiplier = 0;
    ItemClassification m_recordClassification{};
};

// Multiplies the standing that is lost instead, and ends a booster.
class ItemFactionWarrant : public ItemFactionBooster {
    GAME_CLASS(ItemFactionWarrant)
public:
    ItemFactionWarrant() : ItemFactionBooster(kLosses) {}
};

}  // namespace GAME
