#pragma once

#include <string>
#include <vector>

#include "game/character/controller/ControllerAI.h"

namespace GAME {

// Drives a character that fights one foe at a time: it walks up to it and strikes until one of them is dead. It begins
// when it is told to attack or is attacked.
class DuelController : public ControllerAI {
    GAME_CLASS(DuelController)
public:
    // Gives a plain character the controller and the skills that its record names. Null: it names no such controller.
    static DuelController* Arm(Character&);

    void Load(const LoadTable&) override;
    void RegisterStates() override;
    void InitializeStates() override { SetState("Idle"); }
    bool CanMove() override { return true; }

    unsigned ChooseSkill() const;  // the first of its record's skills that is ready, else the plain attack

private:
    std::vector<std::string> m_skillNames;
};

}  // namespace GAME
