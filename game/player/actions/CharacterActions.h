#pragma once

#include <utility>
#include <vector>

#include "game/player/actions/CharacterActionBase.h"

namespace GAME {

// Carries a character through its death: its death handlers do the work, and at the end it is dead.
class DieAction final : public CharacterActionBase {
public:
    // The ids are for what the death handlers make, so that all machines make it under the same ones.
    DieAction(unsigned ownerId, std::vector<unsigned> handlerIds, bool overkilled)
        : CharacterActionBase(ownerId, CharacterActionType::Die),
          m_handlerIds(std::move(handlerIds)),
          m_overkilled(overkilled) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    void Finish() override;
    std::string ToString() const override { return "DieAction"; }

private:
    std::vector<unsigned> m_handlerIds;
    bool m_overkilled;
};

// Turns to an NPC that serves the player now.
class EngageNpcAction final : public CharacterActionBase {
public:
    EngageNpcAction(unsigned ownerId, unsigned npcId, bool first, bool second)
        : CharacterActionBase(ownerId, CharacterActionType::EngageNpc),
          m_npcId(npcId),
          m_first(first),
          m_second(second) {}

    void Execute() override;
    std::string ToString() const override { return "EngageNpcAction"; }

private:
    unsigned m_npcId;
    bool m_first, m_second;  // handed on to the NPC
};

}  // namespace GAME
