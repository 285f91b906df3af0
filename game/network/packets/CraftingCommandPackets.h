/*
 * Carries four crafting commands and the cleansing of a shrine. Two of the packets hold a whole
 * info struct, which Arguments hands over as one value while Fields takes it apart member by
 * member. A member added to such a struct therefore has to be added to Fields as well, or it keeps
 * its default on the receiving side. The other three hold loose members, listed in the same order
 * in both places, with the actor in Fields alone.
 */
#pragma once

#include "game/network/CraftingInfo.h"
#include "game/network/packets/CommandPacket.h"

// The packets of CraftingCommands.h.

namespace GAME {

class CreateArtifactConfigCmdPacket final : public CommandPacket<CreateArtifactConfigCmdPacket, 152> {
public:
    // One value for the command, however many fields the struct has on the wire.
    auto Arguments() { return std::tie(m_info); }

    void Fields(auto& v) {
        v("Parent ID:       ", m_parent);
        v("Item ID:         ", m_info.itemId);
        v("ItemQuantity:    ", m_info.itemQuantity);
        v("Item Name:       ", m_info.itemName);
        v("Prefix Name:     ", m_info.prefixName);
        v("Suffix Name:     ", m_info.suffixName);
        v("Bonus Name:      ", m_info.bonusName);
        v("Modifier Name:   ", m_info.modifierName);
        v("Seed:            ", m_info.seed);
        // The base reagent is a member of its own, outside the numbered array, and is sent before
        // it.
        v("ReagentBase Name:  ", m_info.baseReagent.name);
        v("ReagentBase Quantity:  ", m_info.baseReagent.quantity);
        // Labels count from 1 and the array from 0, so Reagent1 is reagents[0] and Reagent6 is
        // reagents[5]. No count is sent: all six slots go out, used or not, and the array needs at
        // least six elements.
        v("Reagent1 Name:  ", m_info.reagents[0].name);
        v("Reagent1 Quantity:  ", m_info.reagents[0].quantity);
        v("Reagent2 Name:  ", m_info.reagents[1].name);
        v("Reagent2 Quantity:  ", m_info.reagents[1].quantity);
        v("Reagent3 Name:  ", m_info.reagents[2].name);
        v("Reagent3 Quantity:  ", m_info.reagents[2].quantity);
        v("Reagent4 Name:  ", m_info.reagents[3].name);
        v("Reagent4 Quantity:  ", m_info.reagents[3].quantity);
        v("Reagent5 Name:  ", m_info.reagents[4].name);
        v("Reagent5 Quantity:  ", m_info.reagents[4].quantity);
        v("Reagent6 Name:  ", m_info.reagents[5].name);
        v("Reagent6 Quantity:  ", m_info.reagents[5].quantity);
        v("Cost:            ", m_info.cost);
        v("Complte Relic:  ", m_info.completeRelic);
    }

    CreateArtifactConfigInfo m_info;
};

class EnchanterRecoveryConfigCmdPacket final : public CommandPacket<EnchanterRecoveryConfigCmdPacket, 153> {
public:
    auto Arguments() { return std::tie(m_itemId, m_recoveredId, m_recoverRelic, m_removeEnchantment); }

    void Fields(auto& v) {
        v("Parent ID:       ", m_parent);
        v("Item ID:         ", m_itemId);
        v("Recovered ID:    ", m_recoveredId);
        v("Recover Relic:   ", m_recoverRelic);
        v("Remove Enchantment:", m_removeEnchantment);
    }

    unsigned m_itemId = 0, m_recoveredId = 0;
    // Turning these into bool would alter the layout that both machines have to share.
    unsigned m_recoverRelic = 0, m_removeEnchantment = 0;  // 0 or 1, in four bytes each
};

class EnchanterDismantleConfigCmdPacket final : public CommandPacket<EnchanterDismantleConfigCmdPacket, 154> {
public:
    // All four are unsigned, so two swapped entries would still compile and, for instance, pass a
    // cost as a quantity. The order has to be that of the command's constructor.
    auto Arguments() { return std::tie(m_itemId, m_quantity, m_bonusItemId, m_cost); }

    void Fields(auto& v) {
        v("Parent ID:       ", m_parent);
        v("Item ID:         ", m_itemId);
        v("Quantity:\t\t   ", m_quantity);
        v("Bonus Item ID:   ", m_bonusItemId);
        v("Dismantle Cost:  ", m_cost);
    }

    unsigned m_itemId = 0, m_quantity = 0, m_bonusItemId = 0, m_cost = 0;
};

class EnchanterTinkerConfigCmdPacket final : public CommandPacket<EnchanterTinkerConfigCmdPacket, 155> {
public:
    auto Arguments() { return std::tie(m_itemId, m_bonusTable, m_cost); }

    void Fields(auto& v) {
        v("Parent ID:       ", m_parent);
        v("Item ID:         ", m_itemId);
        v("Bonus Table Name:", m_bonusTable);
        v("Tinker Cost:     ", m_cost);
    }

    unsigned m_itemId = 0;
    // The bonus table is passed by name, so this packet varies in length, unlike the other two for
    // the enchanter.
    std::string m_bonusTable;
    unsigned m_cost = 0;
};

// Its number lies apart from the 152 to 155 of the other packets here, among those of the shrine
// packets in EngagementPackets.h, which leave 70 free for it.
class CleanseShrineConfigCmdPacket final : public CommandPacket<CleanseShrineConfigCmdPacket, 70> {
public:
    auto Arguments() { return std::tie(m_info); }

    void Fields(auto& v) {
        v("Parent ID:       ", m_parent);
        v("Shrine ID:       ", m_info.shrineId);
        // Exactly three names are sent, with no count before them; labels 1 to 3 stand for indices
        // 0 to 2.
        v("Item 1 Name:     ", m_info.items[0]);
        v("Item 2 Name:     ", m_info.items[1]);
        v("Item 3 Name:     ", m_info.items[2]);
    }

    CleanseShrineConfigInfo m_info;
};

}  // namespace GAME
