#pragma once

#include "game/items/consumables/Consumable.h"
#include "game/items/consumables/ScrollSkill.h"

namespace GAME {

// An item with which a character uses a skill that it has. Some are never used up.
class ItemUsableSkill : public Consumable {
    GAME_CLASS(ItemUsableSkill)
public:
    void Load(const LoadTable&) override;
    void Use(Character*) override;
    bool AllowUse(bool& consumed) const override;
    bool DecrementStack(unsigned count) override { return !m_isInfinite && Item::DecrementStack(count); }
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    ScrollSkill m_skill;
    bool m_isInfinite = false;
};

}  // namespace GAME
