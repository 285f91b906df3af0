#pragma once

#include "game/character/Character.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/ItemCommandPackets.h"

// What a character does with its items, on every machine.

namespace GAME {

using AttachItemConfigCmd = ActorCommand<AttachItemConfigCmdPacket, &Character::AttachItemAction>;

// Takes a worn item off, into the inventory.
using DetachItemConfigCmd = ActorCommand<DetachItemConfigCmdPacket, &Character::DetachItemAction>;

// Uses one unit of an item, and takes the item away when that was the last.
class UseItemConfigCmd final : public ActorCommand<UseItemConfigCmdPacket, &Character::UseInventoryItem> {
public:
    using ActorCommand::ActorCommand;

    // An earlier command may have made the use pointless, or the user may have died, which only the user's own machine
    // can tell; the item then goes back into the bags.
    bool Grant() const override;
};

// Uses an item on another. A machine that lacks the used item creates it from its replica info. The reserved id is for
// the pieces left over from a stacked relic.
class UseItemOnConfigCmd final
    : public PackedCommand<UseItemOnConfigCmdPacket, unsigned, ItemReplicaInfo, unsigned, ItemSource, unsigned> {
public:
    UseItemOnConfigCmd(unsigned characterId, unsigned itemId, const ItemReplicaInfo& record, unsigned targetId,
                       ItemSource source, unsigned reservedId);
    void Execute() override;

    // False if either item has been used up or given away since.
    bool Grant() const override;

private:
    bool m_wasItemHere;  // whether the item existed here when the command was created
};

// Picks an item up from the ground. Only players do, and the authority decides who gets it.
class CharPickUpConfigCmd final : public PackedCommand<PickupItemConfigCmdPacket, unsigned> {
public:
    CharPickUpConfigCmd(unsigned playerId, unsigned itemId) : PackedCommand(playerId, itemId) {}
    void Execute() override;

    // The authority grants an item in the world to the first player who asks, or only to the one who sees it; clients
    // receive only the granted commands.
    bool Grant() const override;
};

// Puts an item into the inventory. The other machines create their copy from its replica info, replacing one that
// differs.
class AddInventoryItemConfigCmd final : public PackedCommand<AddInventoryItemConfigCmdPacket, unsigned> {
public:
    AddInventoryItemConfigCmd(unsigned characterId, unsigned itemId) : PackedCommand(characterId, itemId) {}
    void Execute() override;
    bool Grant() const override;         // false if the item has been used up, given away or socketed since
    NetPacket* GetNetPacket() override;  // with the item's current replica info
};

// Destroys the item, worn or carried.
class RemoveInventoryItemConfigCmd final : public PackedCommand<RemoveInventoryItemConfigCmdPacket, unsigned> {
public:
    RemoveInventoryItemConfigCmd(unsigned characterId, unsigned itemId) : PackedCommand(characterId, itemId) {}
    void Execute() override;
};

}  // namespace GAME
