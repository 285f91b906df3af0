/*
 * Pairs each service with a record of plain values and a command that carries it. ServiceCommand
 * copies the record, marks the command as networked and, in its own Execute, does nothing. The
 * recovery and dismantling commands take single values and build the record themselves, while the
 * others are given a finished one.
 */
#pragma once

#include <string>

#include "engine/network/ActorConfigCommand.h"

// What craftsmen, enchanters and shrines do for a character. The host fills the records.

namespace GAME {

struct CreateArtifactConfigInfo {
    // A slot that nobody fills keeps an empty name and the quantity 0.
    struct Reagent {
        std::string name;
        unsigned quantity = 0;
    };

    unsigned itemId = 0;  // that the new item gets
    unsigned itemQuantity = 0;
    std::string itemName, prefixName, suffixName, bonusName, modifierName;
    unsigned seed = 0;
    // The base reagent is kept apart from the up to six others.
    Reagent baseReagent, reagents[6];
    unsigned cost = 0;
    bool completeRelic = false;
};

struct EnchanterTinkerConfigInfo {
    unsigned itemId = 0;
    std::string bonusTable;
    unsigned cost = 0;
};

struct CleanseShrineConfigInfo {
    unsigned shrineId = 0;
    std::string items[3];  // offered to it
};

// A command that keeps a copy of its record.
template <class Info>
class ServiceCommand : public ActorConfigCommand {
public:
    // Copying lets the caller's record go out of scope while the command still waits.
    ServiceCommand(unsigned characterId, const Info& info) : ActorConfigCommand(characterId), m_info(info) {
        SetNetworked(true);
    }
    void Execute() override {}
    NetPacket* GetNetPacket() override { return nullptr; }

protected:
    Info m_info;
};

class CreateArtifactConfigCmd final : public ServiceCommand<CreateArtifactConfigInfo> {
public:
    using ServiceCommand::ServiceCommand;
};
class EnchanterTinkerConfigCmd final : public ServiceCommand<EnchanterTinkerConfigInfo> {
public:
    using ServiceCommand::ServiceCommand;
};
class CleanseShrineConfigCmd final : public ServiceCommand<CleanseShrineConfigInfo> {
public:
    using ServiceCommand::ServiceCommand;
};

// Has no default values, so each field must be given when it is built.
struct EnchanterRecovery {
    unsigned itemId;
    unsigned recoveredId;  // that the relic gets
    bool recoverRelic, removeEnchantment;
};
class EnchanterRecoveryConfigCmd final : public ServiceCommand<EnchanterRecovery> {
public:
    // The braces fill the record in the order of its fields. Reordering the fields would swap the
    // two ids or the two flags without a compile error.
    EnchanterRecoveryConfigCmd(unsigned characterId, unsigned itemId, unsigned recoveredId, bool recoverRelic,
                               bool removeEnchantment)
        : ServiceCommand(characterId, {itemId, recoveredId, recoverRelic, removeEnchantment}) {}
};

// All four fields have the same type, so their order must match the braces in the command below.
struct EnchanterDismantling {
    unsigned itemId, quantity;
    unsigned bonusItemId;
    unsigned cost;
};
class EnchanterDismantleConfigCmd final : public ServiceCommand<EnchanterDismantling> {
public:
    EnchanterDismantleConfigCmd(unsigned characterId, unsigned itemId, unsigned quantity, unsigned bonusItemId,
                                unsigned cost)
        : ServiceCommand(characterId, {itemId, quantity, bonusItemId, cost}) {}
};

}  // namespace GAME
