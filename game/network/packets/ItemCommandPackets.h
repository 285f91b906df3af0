/*
 * Holds the data of commands that attach, detach, use, pick up, add and remove items. A packet
 * offers its values in two ways: Arguments() returns a tuple of references through which they can
 * be read or filled in one go, and Fields() shows them to a visitor one after another, starting
 * with the m_parent that comes from the base. The two orders may differ, and m_parent is not in
 * the tuple, so it has to be set by other means. The number among the template arguments tells the
 * packet types apart, which lets two commands with equal data share a base class.
 */
#pragma once

#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/network/packets/CommandPacket.h"

// The packets of ItemCommands.h.

namespace GAME {

class AttachItemConfigCmdPacket final : public CommandPacket<AttachItemConfigCmdPacket, 123> {
public:
    auto Arguments() { return std::tie(m_itemId, m_location); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Item ID: ", m_itemId);
        v("Equip Location: ", m_location);
    }

    unsigned m_itemId = 0;
    EquipLocations m_location{};
};

// Shared layout for commands that need just an item id; the two classes derived from it below add
// only their numbers, 124 and 150. The inherited constructors let it stand in wherever
// ConfigCmdPacket itself would be the base.
class ItemIdCmdPacket : public ConfigCmdPacket {
public:
    using ConfigCmdPacket::ConfigCmdPacket;
    auto Arguments() { return std::tie(m_itemId); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Item ID: ", m_itemId);
    }

    unsigned m_itemId = 0;
};

class DetachItemConfigCmdPacket final : public CommandPacket<DetachItemConfigCmdPacket, 124, ItemIdCmdPacket> {};
class RemoveInventoryItemConfigCmdPacket final
    : public CommandPacket<RemoveInventoryItemConfigCmdPacket, 150, ItemIdCmdPacket> {};

class UseItemConfigCmdPacket final : public CommandPacket<UseItemConfigCmdPacket, 126> {
public:
    auto Arguments() { return std::tie(m_itemId, m_source, m_destroy); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Item ID: ", m_itemId);
        v("Source: ", m_source);
        v("Destory: ", m_destroy);
    }

    unsigned m_itemId = 0;
    ItemSource m_source{};
    bool m_destroy = false;
};

class UseItemOnConfigCmdPacket final : public CommandPacket<UseItemOnConfigCmdPacket, 127> {
public:
    // The tuple has m_item in second place, while Fields() visits it last. Code that fills the
    // values by position must follow the order here.
    auto Arguments() { return std::tie(m_itemId, m_item, m_targetId, m_source, m_reservedId); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Item ID: ", m_itemId);
        v("Target ID: ", m_targetId);
        v("Source: ", m_source);
        v("Var1: ", m_reservedId);
        v.Replica(m_item, /*isWhole=*/true);
    }

    unsigned m_itemId = 0, m_targetId = 0;
    ItemSource m_source{};
    ItemReplicaInfo m_item;
    unsigned m_reservedId = 0;
};

class PickupItemConfigCmdPacket final : public CommandPacket<PickupItemConfigCmdPacket, 128> {
public:
    auto Arguments() { return std::tie(m_item); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Item ID: ", m_item);
    }

    SmartObjectId m_item{this};
};

// Carries the item's full replica info, for machines that lack the item.
class AddInventoryItemConfigCmdPacket final : public CommandPacket<AddInventoryItemConfigCmdPacket, 151> {
public:
    // Gives access to the id alone. The rest of m_item can't be reached through the tuple and has
    // to be set on the packet itself before Fields() hands the whole replica to a visitor.
    auto Arguments() { return std::tie(m_item.itemId); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v.Replica(m_item, /*isWhole=*/true);
        // The notes repeat parts of m_item, so they must come after the replica: with a visitor
        // that fills m_item, earlier notes would still show the defaults.
        v.Note("Item ID: ", m_item.itemId);
        v.Note("Item Name: ", m_item.baseName);
        v.Note("Prefix: ", m_item.prefixName);
        v.Note("PostFix: ", m_item.suffixName);
        v.Note("Seed: ", m_item.seed);
        v.Note("Modifier: ", m_item.modifierName);
        v.Note("Relic: ", m_item.relicName);
        v.Note("Relic Bonus: ", m_item.relicBonus);
        v.Note("Relic Seed: ", m_item.relicSeed);
        v.Note("Enchantment: ", m_item.enchantmentName);
        v.Note("Enchantment Level: ", m_item.enchantmentLevel);
        v.Note("Enchantment Seed: ", m_item.enchantmentSeed);
        v.Note("Var1: ", m_item.var1);
    }

    ItemReplicaInfo m_item;
};

}  // namespace GAME
