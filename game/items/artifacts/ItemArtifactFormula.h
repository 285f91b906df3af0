#pragma once

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "game/items/PicturedItem.h"
#include "game/items/artifacts/FormulaReagent.h"

namespace GAME {

// One line in a formula's list of reagents: all slots that show the same name.
struct ReagentEntry {
    ReagentEntry(std::wstring name, int count, int quantity)
        : name(std::move(name)), count(count), quantity(quantity) {}

    std::wstring name;
    int count;     // held by the character
    int quantity;  // needed for one crafting; at least 1
};

// A blueprint: what is crafted, from which reagents, and at what cost. Using it teaches it to the player: the game
// engine keeps a copy for the host's crafting window. It owns the items that the window shows.
class ItemArtifactFormula : public PicturedItem {
    GAME_CLASS(ItemArtifactFormula)
public:
    ItemArtifactFormula();

    void Load(const LoadTable&) override;
    void InitialUpdate() override;  // hides a formula that is already known
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::ArtifactFormula; }

    // --- Learning ---------------------------------------------------------------------------------------------------
    std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*) override;
    bool AllowUse(bool& consumed) const override;
    void Use(Character*) override;
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

    // --- The crafted item --------------------------------------------------------------------------------------------
    bool IsBluePrintValid() const;  // true if it has reagents and a result
    unsigned GetArtifact() const;   // id of the preview item, created on first use; 0: none
    bool IsValidArtifact() const;   // whether the preview is there already
    // Sets record, seed and bonus of the item to craft. The id is the preview's, so the caller must replace it.
    void GetArtifactInfo(ItemReplicaInfo&) const;
    void GetArtifactDatabase(std::string& out) const;
    int GetArtifactCreateQuantity() const { return m_createQuantity; }
    bool GetForceRelicComplete() const { return m_completesRelic; }

    // --- Reagents ----------------------------------------------------------------------------------------------------
    unsigned GetCreationCost(const Character*) const;
    bool ResolveEquationVariable(const char* name, float& value) const override;
    int GetMaximumCraftable(const Character*) const;                        // from its bags and stashes
    unsigned GetItemId(const Character&, const std::string& record) const;  // of a carried item; 0: none

    // Six operations for each of the seven slots: GetReagentBaseCount, GetReagent1Count to GetReagent6Count, and so on.
#define REAGENT_OPERATIONS(Name, slot)                                                                                \
    int GetReagent##Name##QuantityForFormula() const { return m_reagents[slot].GetQuantity(); }                       \
    int GetReagent##Name##Count(const Character& character, bool) const { return m_reagents[slot].Count(character); } \
    void GetReagent##Name(const Character& character, std::string& record) const {                                    \
        m_reagents[slot].FindHeldRecord(character, record);                                                           \
    }                                                                                                                 \
    const std::wstring& GetReagent##Name##DisplayName(bool withHint) const {                                          \
        return withHint ? m_reagents[slot].GetDisplay().hintName : m_reagents[slot].GetDisplay().name;                \
    }                                                                                                                 \
    const std::string& GetReagent##Name##BitmapName() const { return m_reagents[slot].GetDisplay().bitmapName; }      \
    unsigned GetReagent##Name##Id() const { return m_reagents[slot].GetDisplayItemId(); }

    REAGENT_OPERATIONS(Base, FormulaReagent::kBaseSlot)
    REAGENT_OPERATIONS(1, 1)
    REAGENT_OPERATIONS(2, 2)
    REAGENT_OPERATIONS(3, 3)
    REAGENT_OPERATIONS(4, 4)
    REAGENT_OPERATIONS(5, 5)
    REAGENT_OPERATIONS(6, 6)
#undef REAGENT_OPERATIONS

private:
    static constexpr unsigned kNumSlots = 7;

    bool IsKnown() const;
    void AnnounceLearned() const;
    Item* GetPreview() const;                                               // null: the formula has no result
    Item* LoadArtifact() const;                                             // makes the preview
    std::vector<ReagentEntry> ListReagents(const Character* holder) const;  // without a holder the counts are 0
    void AppendReagents(std::vector<GameTextLine>&) const;
    void AppendPreview(const Character*, std::vector<GameTextLine>&) const;

    mutable std::array<FormulaReagent, kNumSlots> m_reagents;
    std::string m_artifactName;
    std::string m_previewName;  // what is shown in place of a random artifact; empty: the artifact itself
    mutable std::optional<unsigned> m_previewId;  // none: not made yet; 0: there is none
    int m_createQuantity = 0;
    bool m_completesRelic = false;

    EquationAlgebra m_costEquation;
    unsigned m_costFallback = 0;         // without an equation
    mutable unsigned m_playerLevel = 0;  // of the player for whom the cost was last computed
};

}  // namespace GAME
