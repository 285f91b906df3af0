#pragma once

#include "game/items/ItemReplicaInfo.h"
#include "game/network/CharacterCommand.h"

// What a character does with its items, on every machine.

namespace GAME {

class AttachItemConfigCmd final : public CharacterCommand<&Character::AttachItemAction> {
public:
    using CharacterCommand::CharacterCommand;
};

// Back into the inventory.
class DetachItemConfigCmd final : public CharacterCommand<&Character::DetachItemAction> {
public:
    using CharacterCommand::CharacterCommand;
};

// Then the used unit may be taken away.
class UseItemConfigCmd final : public CharacterCommand<&Character::UseInventoryItem> {
public:
    using CharacterCommand::CharacterCommand;
};

// A command about one item.
class ItemCommand : public ActorConfigCommand {
public:
    ItemCommand(unsigned characterId, unsigned itemId) : ActorConfigCommand(characterId), m_itemId(itemId) {
        SetNetworked(true);
    }
    NetPacket* GetNetPacket() override { return nullptr; }

protected:
    unsigned m_itemId;
};

// On another item. A machine that hasn't got the used one makes it from its record. The reserved id is for what comes
// of the use.
class UseItemOnConfigCmd final : public ItemCommand {
public:
    UseItemOnConfigCmd(unsigned characterId, unsigned itemId, const ItemReplicaInfo& record, unsigned targetId,
                       ItemSource source, unsigned reservedId)
        : ItemCommand(characterId, itemId),
          m_record(record),
          m_targetId(targetId),
          m_source(source),
          m_reservedId(reservedId) {}
    void Execute() override;

private:
    ItemReplicaInfo m_record;
    unsigned m_targetId;
    ItemSource m_source;
    unsigned m_reservedId;
};

// From the ground. Only players do.
class CharPickUpConfigCmd final : public ItemCommand {
public:
    using ItemCommand::ItemCommand;
    void Execute() override;
};

class AddInventoryItemConfigCmd final : public ItemCommand {
public:
    using ItemCommand::ItemCommand;
    void Execute() override;
};

// Destroys the item, worn or carried.
class RemoveInventoryItemConfigCmd final : public ItemCommand {
public:
    using ItemCommand::ItemCommand;
    void Execute() override;
};

}  // namespace GAME
