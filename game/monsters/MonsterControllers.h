#pragma once

#include "game/monsters/ControllerMonster.h"

// Monster controllers that differ in a state or two. The behaviour of allies, pets and totems comes from their records.

namespace GAME {

class ControllerAlly : public ControllerMonster {
    GAME_CLASS(ControllerAlly)
};

class ControllerPet : public ControllerMonster {
    GAME_CLASS(ControllerPet)
};

// Lies in ambush until an enemy comes close.
class ControllerMonsterHidden : public ControllerMonster {
    GAME_CLASS(ControllerMonsterHidden)
public:
    void Load(const LoadTable&) override;
    void RegisterStates() override;

    float GetAppearDistance() const { return m_appearDistance; }  // metres

private:
    float m_appearDistance = 5;
};

// Never moves: it attacks whoever is within its reach.
class ControllerStationaryMonster : public ControllerMonster {
    GAME_CLASS(ControllerStationaryMonster)
public:
    bool CanMove() override { return false; }
    void RegisterStates() override;
};

class ControllerTotem : public ControllerStationaryMonster {
    GAME_CLASS(ControllerTotem)
};

}  // namespace GAME
