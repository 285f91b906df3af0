#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/items/SocketedItem.h"
#include "game/items/equipment/ItemSkillAugment.h"

namespace GAME {

// A relic that is gathered in pieces of one record. Equipment can hold one, complete or not. Only complete ones stack,
// and only they raise and grant skills.
class ItemRelic : public SocketedItem {
    GAME_CLASS(ItemRelic)
public:
    // What its texts call it.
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
    Item_Type GetItemType() const override;
    unsigned GetItemCost(bool withStack) const override { return GetCostAtLevel(GetRelicLevel(), withStack); }

    virtual unsigned GetRelicLevel() const { return GetRecord().var1; }  // pieces held
    virtual void SetRelicLevel(unsigned level) { SetLevel(level); }
    virtual unsigned GetCompletionLevel() const { return m_completionLevel; }
    bool IsComplete() const override { return GetRelicLevel() >= m_completionLevel; }
    virtual void MakeComplete() { AddToRelicLevel(m_completionLevel, false); }
    virtual unsigned AddToRelicLevel(unsigned pieces, bool playSound);  // how many are left over

    bool IncrementStack(unsigned count, unsigned& overflow) override;
    bool DecrementStack(unsigned count) override;
    bool IsStackFull() const override { return !IsComplete() || Item::IsStackFull(); }
    unsigned GetMaxStackSize() const override { return IsComplete() ? Item::GetMaxStackSize() : 1; }

    // Whether it adds its pieces to another relic or goes into equipment.
    virtual bool CanRelicBeUsedOn(Entity* target, bool allowEquipment, bool /*ignored*/, bool& intoEmptySlot) const;
    virtual bool TestCompatibility(const ItemRelic* other) const;  // an incomplete one of the same record
    // True: no piece of it is left. The flag says whether it has to leave the place where it lay. Pieces that a stack
    // gives back go to the user, as an item with the id given.
    virtual bool UseRelicOn(Entity* target, bool playSound, bool& consumed, Character* user, unsigned splitItemId);
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    void PlayCompleteSound() { m_completeSound.Play(); }

    void InstallOnCharacter(Character&) override;
    void RemoveFromCharacter(Character&) override;
    void GetConversionAttributes(ConversionAttributeAccumulator&) const override;

    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = GetRecordText("relicBitmap"); }
    // Over the picture of the equipment that holds it. There is one size only.
    virtual GraphicsTexture* GetRelicOverlayBitmap(bool small);
    void ReloadOverlayBitmap(bool small);
    std::string GetHintTag() const override { return m_tags.hint; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;
    virtual void GetBoundUIDisplayText(const Character*, std::vector<GameTextLine>&,
                                       bool grayed);  // in the equipment's

protected:
    static const Tags kComponent;

private:
    void LoadSkillAugment();
    // False, and nothing changes: a stack would give pieces back, and their item can't be made.
    bool AddPiecesTo(ItemRelic& unfinished, Character* user, unsigned splitItemId, bool playSound);
    std::wstring GetNumberText() const;
    void AppendSkillText(GameTextClass augments, GameTextClass skills, std::vector<GameTextLine>&) const;

    const Tags& m_tags;
    unsigned m_completionLevel = 0;  // pieces needed
    ItemSkillAugment m_skillAugment;
    bool m_areSkillsInstalled = false;  // it can be completed while somebody wears it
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
