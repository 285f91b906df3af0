#pragma once

#include <optional>
#include <string>

#include "game/items/Bonus.h"
#include "game/items/ItemTrail.h"
#include "game/items/consumables/Consumable.h"
#include "game/items/consumables/ScrollSkill.h"

namespace GAME {

enum class PlayStatsLifeType : int;

// An item that is used up and gives its bonus. Its kinds follow below: potions, scrolls, gold, food, bags, rewards and
// dyes. The `var1` of its replica info is the id of the character that dropped it last.
class OneShot : public Consumable {
    GAME_CLASS(OneShot)
public:
    OneShot() = default;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::OneShot; }

    void OnPickup(Character*) override;
    void OnDropped(Character*) override;
    void Use(Character*) override;
    virtual int GetUseDelayTime() const { return m_useDelayMs; }  // ms before another item of its record can be used

    virtual float GetAutoPickupRadius() const;  // metres within which the main player picks it up automatically
    virtual bool CanAutoPickup() const;

    const Bonus& GetBonus() const { return m_bonus; }
    const std::string& GetButtonUpBitmapName() const { return m_buttonUpBitmap; }  // in the hot-slot bar
    const std::string& GetButtonDownBitmapName() const { return m_buttonDownBitmap; }

protected:
    struct Kind {
        std::optional<ItemClassification> classification = {};  // empty: as in the record
        float autoPickupRadius = 0;                             // metres; 0: no automatic pickup
        PlayStatsLifeType lifeType{};                           // the play statistic that its healing counts toward
    };
    explicit OneShot(const Kind&);

    virtual void TakeEffect(Character& /*user*/) {}  // the subclass's effect on use
    virtual unsigned GetDropperId() const { return GetRecord().var1; }
    void GiveBonus(Character& user) const;
    void SendBonusToServer(const Character& user) const;  // the server shares it among the players nearby

    Bonus m_bonus;

private:
    static constexpr int kAutoPickupDelayMs = 750;

    void StartLoopingEffect();

    Kind m_kind;
    std::string m_buttonUpBitmap, m_buttonDownBitmap;
    std::string m_pickupEffect, m_loopingEffect;
    unsigned m_loopingEffectId = 0;
    ItemTrail m_trail;
    int m_useDelayMs = 0;
    int m_autoPickupDelayMs = kAutoPickupDelayMs;  // time left
};

// --- Kept in the bags until they are used ----------------------------------------------------------------------------

class OneShot_Potion : public OneShot {
    GAME_CLASS(OneShot_Potion)
public:
    OneShot_Potion();
    float GetAutoPickupRadius() const override;  // 0 while the bags have no room for it
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

protected:
    static const Kind kRestorative;  // of health and mana potions
    explicit OneShot_Potion(const Kind& kind) : OneShot(kind) {}

    void TakeEffect(Character& user) override;
    static void ShowPickupNotice(const Character*, const char* tag, const char* styleKey);
};

class OneShot_PotionHealth : public OneShot_Potion {
    GAME_CLASS(OneShot_PotionHealth)
public:
    OneShot_PotionHealth() : OneShot_Potion(kRestorative) {}
    void OnPickup(Character*) override;
};

class OneShot_PotionMana : public OneShot_Potion {
    GAME_CLASS(OneShot_PotionMana)
public:
    OneShot_PotionMana() : OneShot_Potion(kRestorative) {}
    void OnPickup(Character*) override;
};

// Casts a skill and gives no bonus.
class OneShot_Scroll : public OneShot_Potion {
    GAME_CLASS(OneShot_Scroll)
public:
    OneShot_Scroll();
    void Load(const LoadTable&) override;
    bool UsesSharedCooldown() const { return m_usesSharedCooldown; }  // with all scrolls
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    void TakeEffect(Character& user) override;

    ScrollSkill m_skill;
    bool m_usesSharedCooldown = true;
};

// Gives a player's body another texture.
class OneShot_Dye : public OneShot {
    GAME_CLASS(OneShot_Dye)
public:
    OneShot_Dye();
    void Load(const LoadTable&) override;
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    void TakeEffect(Character& user) override;

    std::string m_maleTexture, m_femaleTexture;
};

// --- Used immediately on pickup --------------------------------------------------------------------------------------

// A pile of money. The `var1` of its replica info is the amount, so it doesn't record who dropped it.
class OneShot_Gold : public OneShot {
    GAME_CLASS(OneShot_Gold)
public:
    OneShot_Gold();
    void InitializeItem() override;
    void OnDropped(Character*) override {}
    virtual void SetGoldValue(float value);

private:
    void TakeEffect(Character& user) override;
    unsigned GetDropperId() const override { return 0; }
    std::wstring GetNameText() const override;
    void SetAmount(unsigned amount);
};

class OneShot_Food : public OneShot {
    GAME_CLASS(OneShot_Food)
public:
    OneShot_Food();

private:
    void TakeEffect(Character& user) override { SendBonusToServer(user); }
    std::wstring GetNameText() const override;
};

// An additional bag, which the player's `PlayerInventoryCtrl` adds.
class OneShot_Sack : public OneShot {
    GAME_CLASS(OneShot_Sack)
public:
    OneShot_Sack();
    Item_Type GetItemType() const override { return Item_Type::OneShotSack; }

private:
    void TakeEffect(Character& user) override { GiveBonus(user); }
};

class OneShot_InstantReward : public OneShot {
    GAME_CLASS(OneShot_InstantReward)
public:
    OneShot_InstantReward();

private:
    void TakeEffect(Character& user) override { GiveBonus(user); }
};

// True for the kinds of this section. They are never kept in the bags, and need no picture.
bool IsUsedAtOnce(const Item*);

}  // namespace GAME
