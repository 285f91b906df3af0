#pragma once

#include <string>

#include "game/items/Bonus.h"
#include "game/items/Item.h"

namespace GAME {

// An item that is used up: potions, scrolls, gold, food.
class OneShot : public Item {
    GAME_CLASS(OneShot)
public:
    void Load(const LoadTable&) override;
    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = m_bitmap; }

    virtual int GetUseDelayTime() const { return m_useDelayMs; }  // ms until the next one of its record
    virtual float GetAutoPickupRadius() const { return 0; }       // metres within which a player takes it by itself
    virtual bool CanAutoPickup() const { return false; }

    const Bonus& GetBonus() const { return m_bonus; }
    const std::string& GetButtonUpBitmapName() const { return m_buttonUpBitmap; }  // in the hot-slot bar
    const std::string& GetButtonDownBitmapName() const { return m_buttonDownBitmap; }

private:
    std::string m_bitmap, m_buttonUpBitmap, m_buttonDownBitmap;
    Bonus m_bonus;
    int m_useDelayMs = 0;
};

class OneShot_Potion : public OneShot {
    GAME_CLASS(OneShot_Potion)
};
class OneShot_PotionHealth : public OneShot_Potion {
    GAME_CLASS(OneShot_PotionHealth)
};
class OneShot_PotionMana : public OneShot_Potion {
    GAME_CLASS(OneShot_PotionMana)
};

// Casts a skill.
class OneShot_Scroll : public OneShot_Potion {
    GAME_CLASS(OneShot_Scroll)
public:
    void Load(const LoadTable&) override;
    bool UsesSharedCooldown() const { return m_usesSharedCooldown; }  // with all scrolls

private:
    bool m_usesSharedCooldown = true;
};

// These are used as soon as a player has them.
class OneShot_Sack : public OneShot {  // a further bag
    GAME_CLASS(OneShot_Sack)
};
class OneShot_Gold : public OneShot {
    GAME_CLASS(OneShot_Gold)
};
class OneShot_Food : public OneShot {
    GAME_CLASS(OneShot_Food)
};
class OneShot_InstantReward : public OneShot {
    GAME_CLASS(OneShot_InstantReward)
};

}  // namespace GAME
