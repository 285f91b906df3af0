#pragma once

#include <string>
#include <vector>

#include "engine/scripting/HookPack.h"
#include "engine/world/Actor.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class CharAttributeAccumulator;
class Character;
class CombatAttributeAccumulator;
class ConversionAttributeAccumulator;
class GraphicsTexture;
class SkillAttributeAccumulator;
enum class Character_Gender : int;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

// Scripts that follow an item in and out of inventories.
class ItemHookPack : public HookPack {
public:
    enum Slot : unsigned { kOnPickUp = 0, kOnDrop = 1, kNumSlots };
    ItemHookPack() : HookPack(kNumSlots) {}

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;
};

// Base of everything that can be carried. Made from an `ItemReplicaInfo`, which it keeps; it lies in the world, in an
// inventory, or hangs on the character that wears it. Others hold it by id.
class Item : public Actor {
    GAME_CLASS(Item)
public:
    Item();

    static Item* CreateItem(const ItemReplicaInfo&);  // null when the record makes no item
    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }

    virtual void InitializeItem();
    virtual bool IsComplete() const { return true; }
    virtual bool CanBePlacedInTransferStash() const { return !m_isSoulbound; }
    virtual void PlayDropSound() {}
    virtual GraphicsTexture* GetBitmap() const { return nullptr; }  // its picture in bags; null: none

    // What it adds to whoever wears it.
    virtual void GetCharAttributes(CharAttributeAccumulator&) const {}
    virtual void GetSkillAttributes(SkillAttributeAccumulator&) const {}
    virtual void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float /*scale*/) const {}
    virtual void GetOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetRetaliationAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetDefenseAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetConversionAttributes(ConversionAttributeAccumulator&) const {}
    virtual void ContributeRacialBonusDamage(const std::vector<std::string>& /*races*/, RacialBonus_Damage&,
                                             float /*scale*/) const {}
    virtual void ContributeRacialBonusDefense(const std::vector<std::string>& /*races*/, RacialBonus_Defense&) const {}

    virtual void AttachItem(Character*, const std::string& attachPoint);  // without a point it hides
    virtual void DetachItem(Character*);
    virtual void GetItemReplicaInfo(ItemReplicaInfo& out) const { out = m_record; }
    virtual void OnPickup(Character*);
    virtual void OnDropped(Character*) {}
    virtual void Use(Character*) {}

    virtual bool IncrementStack(unsigned count, unsigned& overflow);
    virtual bool DecrementStack(unsigned count);  // false: it doesn't stack
    virtual bool IsStackFull() const;
    virtual unsigned GetMaxStackSize() const;
    virtual unsigned GetStackSize() const { return m_record.stackSize; }
    virtual void SetStackSize(unsigned size) { m_record.stackSize = size; }

    const ItemReplicaInfo& GetRecord() const { return m_record; }
    void SetItemReplicaInfo(const ItemReplicaInfo&);  // keeps its own id and record name
    Character_Gender GetGender() const { return m_gender; }
    void SetGender(Character_Gender gender) { m_gender = gender; }
    ItemHookPack& GetItemHooks() { return m_hooks; }
    bool CannotPickUpMultiple() const { return m_cannotPickUpMultiple; }
    bool IsSoulbound() const { return m_isSoulbound; }  // it never goes to another character
    void SetSoulbound(bool soulbound) { m_isSoulbound = soulbound; }
    // Whoever wears it next gets its skills anew, not those that they had of it before.
    bool IgnoreItemSkillCache() const { return m_ignoresItemSkillCache; }
    void SetIgnoreItemSkillCache(bool ignore) { m_ignoresItemSkillCache = ignore; }

private:
    ItemReplicaInfo m_record;
    ItemHookPack m_hooks;
    Character_Gender m_gender{};
    unsigned m_maxStackSize = 0;  // 0: the game's
    bool m_cannotPickUpMultiple = false;
    bool m_isSoulbound = false;
    bool m_ignoresItemSkillCache = false;
};

}  // namespace GAME
