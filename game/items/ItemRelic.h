#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/SocketedItem.h"
#include "game/items/equipment/ItemSkillAugment.h"

namespace GAME {

// A relic, collected in pieces of the same record. Equipment can hold one, complete or not. Only complete relics stack,
// and only they raise and grant skills.
class ItemRelic : public SocketedItem {
    GAME_CLASS(ItemRelic)
public:
    // The text tags that name this kind of item.
    struct Tags {
        const char* incomplete;
        const char* complete;
        const char* number;
        const char* help;
        const char* hint;
    };
    explicit ItemRelic(const Tags& tags = kComponent) : m_tags(tags) {}

    void Load(const LoadTable&) override;
    void InitializeItem() override;
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::Relic; }
    unsigned GetItemCost(bool withStack) const override { return GetCostAtLevel(GetRelicLevel(), withStack); }

    virtual unsigned GetRelicLevel() const { return GetRecord().var1; }  // pieces held
    virtual void SetRelicLevel(unsigned level) { SetLevel(level); }
    virtual unsigned GetCompletionLevel() const { return m_completionLevel; }
    bool IsComplete() const override { return GetRelicLevel() >= m_completionLevel; }
    virtual void MakeComplete() { AddToRelicLevel(m_completionLevel, false); }
    virtual unsigned AddToRelicLevel(unsigned pieces, bool playSound);  // returns the pieces left over

    bool IncrementStack(unsigned count, unsigned& overflow) override;
    bool DecrementStack(unsigned count) override;
    bool IsStackFull() const override { return !IsComplete() || Item::IsStackFull(); }
    unsigned GetMaxStackSize() const override { return IsComplete() ? Item::GetMaxStackSize() : 1; }

    // Whether the relic can add its pieces to another relic or go into equipment.
    virtual bool CanRelicBeUsedOn(Entity* target, bool allowEquipment, bool /*ignored*/, bool& intoEmptySlot) const;
    virtual bool TestCompatibility(const ItemRelic* other) const;  // true for an incomplete relic of the same record
    // Returns true if no piece is left. `consumed` is true if the caller must remove this item from its sack. Pieces
    // left over from a stack go to `user` as a new item with the id `splitItemId`.
    virtual bool UseRelicOn(Entity* target, bool playSound, bool& consumed, Character* user, unsigned splitItemId);
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void PlayCompleteSound() { m_completeSound.Play(); }

    void InstallOnCharacter(Character&) override;
    void RemoveFromCharacter(Character&) override;
    void GetConversionAttributes(ConversionAttributeAccumulator&) const override;

    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = GetRecordText("relicBitmap"); }
    // Drawn over the bitmap of the equipment that holds the relic. There is only one size.
    virtual GraphicsTexture* GetRelicOverlayBitmap(bool small);
    void ReloadOverlayBitmap(bool small);
    std::string GetHintTag() const override { return m_tags.hint; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&,
                                       bool grayed);  // for the equipment's tooltip

protected:
    static const Tags kComponent;

private:
    void LoadSkillAugment();
    // Returns false and changes nothing if a stack has pieces left over and their item can't be created.
    bool AddPiecesTo(ItemRelic& unfinished, Character* user, unsigned splitItemId, bool playSound);
    std::wstring GetNumberText() const;
    void AppendSkillText(GameTextClass augments, GameTextClass skills, std::vector<GameTextLine>&) const;

    const Tags& m_tags;
    unsigned m_completionLevel = 0;  // pieces needed
    ItemSkillAugment m_skillAugment;
    bool m_areSkillsInstalled = false;  // a relic can be completed while it is worn
    GraphicsTexture* m_overlay = nullptr;
    bool m_isOverlayComplete = false;
    InterfaceSound m_relicToRelicSound, m_relicToItemSound, m_completeSound;
};

// A relic by another name.
class ItemCharm : public ItemRelic {
    GAME_CLASS(ItemCharm)
public:
    ItemCharm() : ItemRelic(kSupplies) {}

private:
    static const Tags kSupplies;
};

}  // namespace GAME
