#pragma once

#include "game/character/Character.h"

namespace GAME {

// A living part of the scenery: a character without a monster's controller. Its record may give it a simple controller.
class AmbientCharacter : public Character {
    GAME_CLASS(AmbientCharacter)
public:
    ~AmbientCharacter() override;

    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void CreateUISummaryText(GameTextClass, std::vector<GameTextLine>&) const override;
    void UnderAttack(unsigned attackerId) override;  // sends no distress call

    unsigned GetSkillId1() const { return m_skillId1; }  // 0: none

private:
    unsigned m_pendingController = 0;  // attached in the first update
    unsigned m_skillId1 = 0;
};

}  // namespace GAME
