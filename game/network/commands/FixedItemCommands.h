/*
 * Carries a change at a fixed item or shrine to the object itself. The id of that object travels
 * as the command's actor id and the remaining values as the argument tuple. When a command runs,
 * it looks the object up by that id, and the two written-out classes do nothing if this machine
 * doesn't have it.
 */
#pragma once

#include "game/network/commands/ActorCommand.h"
#include "game/network/packets/FixedItemCommandPackets.h"
#include "game/world/FixedItem.h"
#include "game/world/places/StaticShrine.h"

// What happens at a fixed item or a shrine, on every machine.

namespace GAME {

// The user is the character that causes the change, or 0.
class FixedItemStateChangeConfigCmd final
    : public PackedCommand<FixedItemStateChangeConfigCmdPacket, FixedItem_State, unsigned, bool> {
public:
    FixedItemStateChangeConfigCmd(unsigned itemId, FixedItem_State state, unsigned userId, bool playSound)
        : PackedCommand(itemId, state, userId, playSound) {}

    // The tuple holds only what follows the actor id, so the binding has three names for four
    // constructor arguments, in the order of the template list.
    void Execute() override {
        const auto [state, userId, playSound] = m_arguments;
        if (auto* item = ObjectManager::GetObject<FixedItem>(GetActorId()))
            item->SetFixedItemState(state, userId, /*instant=*/false, playSound);
    }
};

using FixedItemTargetConfigCmd = ActorCommand<FixedItemTargetConfigCmdPacket, &FixedItem::UseOnTarget>;

using FixedItemSkillTargetConfigCmd = ActorCommand<FixedItemSkillTargetConfigCmdPacket, &FixedItem::UseSkillOnTargets>;

class StaticShrineStateChangeConfigCmd final
    : public PackedCommand<StaticShrineStateChangeConfigCmdPacket, StaticShrine_State> {
public:
    StaticShrineStateChangeConfigCmd(unsigned shrineId, StaticShrine_State state) : PackedCommand(shrineId, state) {}

    // The shrine is looked up only now, not at construction, so it may come or go in between.
    void Execute() override {
        const auto [state] = m_arguments;
        if (auto* shrine = ObjectManager::GetObject<StaticShrine>(GetActorId()))
            shrine->SetShrineState(state, /*instant=*/false);
    }
};

}  // namespace GAME
