#pragma once

#include <string>

#include "game/network/CraftingInfo.h"
#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/CraftingCommandPackets.h"

// What craftsmen, enchanters and shrines do for a character. Nothing is paid for an item that can't be made.

namespace GAME {

// Makes an item for a player, who pays with money and reagents.
class CreateArtifactConfigCmd final : public PackedCommand<CreateArtifactConfigCmdPacket, CreateArtifactConfigInfo> {
public:
    using PackedCommand::PackedCommand;
    void Execute() override;
};

// Either takes the relic out of a piece of equipment, which is destroyed, or strips the equipment and hands it back.
// The recovered relic gets the reserved id.
class EnchanterRecoveryConfigCmd final
    : public PackedCommand<EnchanterRecoveryConfigCmdPacket, unsigned, unsigned, bool, bool> {
public:
    EnchanterRecoveryConfigCmd(unsigned characterId, unsigned itemId, unsigned recoveredId, bool recoverRelic,
                               bool removeEnchantment)
        : PackedCommand(characterId, itemId, recoveredId, recoverRelic, removeEnchantment) {}
    void Execute() override;

    // False for equipment that has been given away meanwhile. The other machines don't know that yet, and would recover
    // its relic.
    bool Grant() const override;
};

// Hands over the results of dismantling: the host has already created the first unit and the bonus item.
class EnchanterDismantleConfigCmd final
    : public PackedCommand<EnchanterDismantleConfigCmdPacket, unsigned, unsigned, unsigned, unsigned> {
public:
    EnchanterDismantleConfigCmd(unsigned characterId, unsigned itemId, unsigned quantity, unsigned bonusItemId,
                                unsigned cost)
        : PackedCommand(characterId, itemId, quantity, bonusItemId, cost) {}
    void Execute() override;
};

// Re-creates an item with a new seed and a relic bonus from the table. Without a table, a relic is completed.
class EnchanterTinkerConfigCmd final
    : public PackedCommand<EnchanterTinkerConfigCmdPacket, unsigned, std::string, unsigned> {
public:
    EnchanterTinkerConfigCmd(unsigned characterId, unsigned itemId, const std::string& bonusTable, unsigned cost)
        : PackedCommand(characterId, itemId, bonusTable, cost) {}
    EnchanterTinkerConfigCmd(unsigned characterId, const EnchanterTinkerConfigInfo& info)
        : PackedCommand(characterId, info.itemId, info.bonusTable, info.cost) {}
    void Execute() override;
};

// Takes the offerings from the character. Cleansing the shrine itself is a separate step.
class CleanseShrineConfigCmd final : public PackedCommand<CleanseShrineConfigCmdPacket, CleanseShrineConfigInfo> {
public:
    using PackedCommand::PackedCommand;
    void Execute() override;
};

}  // namespace GAME
