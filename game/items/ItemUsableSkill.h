#pragma once

#include "game/core/InterfaceSound.h"
#include "game/items/Item.h"

namespace GAME {

class Skill;

// An item with which a character uses a skill that it has. Some are never used up.
class ItemUsableSkill : public Item {
    GAME_CLASS(ItemUsableSkill)
public:
    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void Use(Character*) override;
    bool AllowUse(bool& consumed) const override;
    bool DecrementStack(unsigned count) override { return !m_isInfinite && Item::DecrementStack(count); }

    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = m_bitmap; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    const Skill* FindSkill(const Character*) const;  // null: the character lacks it

    std::string m_skillName, m_bitmap;
    InterfaceSound m_useSound;
    bool m_isInfinite = false;
};

}  // namespace GAME
