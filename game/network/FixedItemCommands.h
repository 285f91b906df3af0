/*
 * Carries changes of a fixed item and its use on targets as commands that name the item by its id.
 * The state change looks the item up when it runs, and the two target commands bind a method of
 * FixedItem to the ActorCommand template.
 */
#pragma once

#include "game/network/ActorCommand.h"
#include "game/world/FixedItem.h"

// What happens at a fixed item, on every machine.

namespace GAME {

class FixedItemStateChangeConfigCmd final : public ActorConfigCommand {
public:
    // The item id becomes the actor id of the base class, and Execute finds the item by it.
    FixedItemStateChangeConfigCmd(unsigned itemId, FixedItem_State state, unsigned userId, bool playSound)
        : ActorConfigCommand(itemId), m_state(state), m_userId(userId), m_playSound(playSound) {
        SetNetworked(true);
    }

    // An item that has gone by now is left out silently.
    void Execute() override {
        if (auto* item = ObjectManager::GetObject<FixedItem>(GetActorId()))
            item->SetFixedItemState(m_state, m_userId, false, m_playSound);
    }
    NetPacket* GetNetPacket() override { return nullptr; }

private:
    FixedItem_State m_state;
    unsigned m_userId;  // for whom it changes; 0: nobody
    bool m_playSound;
};

class FixedItemTargetConfigCmd final : public ActorCommand<&FixedItem::UseOnTarget> {
public:
    using ActorCommand::ActorCommand;
};

class FixedItemSkillTargetConfigCmd final : public ActorCommand<&FixedItem::UseSkillOnTargets> {
public:
    using ActorCommand::ActorCommand;
};

}  // namespace GAME
