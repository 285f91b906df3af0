#pragma once

#include "game/character/Character.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/ItemCommandPackets.h"

// What a character does with its items, on every machine.

namespace GAME {

class AttachItemConfigCmd final : public ActorCommand<AttachItemConfigCmdPacket, &Character::AttachItemAction> {
public:
    using ActorCommand::ActorCommand;
};

// Takes a worn item off, into the inventory.
class DetachItemConfigCmd final : public ActorCommand<DetachItemConfigCmdPacket, &Character::DetachItemAction> {
public:
    using ActorCommand::ActorCommand;
};

// Uses one unit of an item, and takes the item away when that was the last.
class UseItemConfigCmd final : public ActorCommand<UseItemConfigCmdPacket, &Character::UseInventoryItem> {
public:
    using ActorCommand::ActorCommand;

    // By the session, before it is sent or run. An earlier command may have made the use pointless, which only the
    // user's own machine can tell; the item then goes back into the bags.
    bool Grant() const;
};

// Uses an item on another. A machine that hasn't got the used one makes it from its record. The reserved id is for the
// pieces that are left over of a stacked relic.
class UseItemOnConfigCmd final
    : public PackedCommand<UseItemOnConfigCmdPacket, unsigned, ItemReplicaInfo, unsigned, ItemSource, unsigned> {
public:
    UseItemOnConfigCmd(unsigned characterId, unsigned itemId, const ItemReplicaInfo& record, unsigned targetId,
                       ItemSource source, unsigned reservedId);
    void Execute() override;

    // By the session, before it is sent or run: not when one of the two items has been used up or given away meanwhile.
    bool Grant() const;

private:
    bool m_wasItemHere;  // when the command was made
};

// Picks an item up from the ground. Only players do, and the authority decides who gets it.
class CharPickUpConfigCmd final : public PackedCommand<PickupItemConfigCmdPacket, unsigned> {
public:
    CharPickUpConfigCmd(unsigned playerId, unsigned itemId) : PackedCommand(playerId, itemId) {}
    void Execute() override;

    // By the session, before it runs. The authority grants an item to the first who asks while it lies in the world;
    // a client is told only of what was granted.
    bool Grant() const;
};

// Puts an item into the inventory. The other machines make their copy of it from its record, anew if theirs differs.
class AddInventoryItemConfigCmd final : public PackedCommand<AddInventoryItemConfigCmdPacket, unsigned> {
public:
    AddInventoryItemConfigCmd(unsigned characterId, unsigned itemId) : PackedCommand(characterId, itemId) {}
    void Execute() override;
    NetPacket* GetNetPacket() override;  // with the item's record as it is now
};

// Destroys the item, worn or carried.
class RemoveInventoryItemConfigCmd final : public PackedCommand<RemoveInventoryItemConfigCmdPacket, unsigned> {
public:
    RemoveInventoryItemConfigCmd(unsigned characterId, unsigned itemId) : PackedCommand(characterId, itemId) {}
    void Execute() override;
};

}  // namespace GAME
