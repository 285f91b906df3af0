#pragma once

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
