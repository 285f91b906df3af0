#pragma once

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"

// A boss in two stages, each a monster of its own. The first gives up at half its life; the second, which the level
// brings in afterwards, begins with that half.

namespace GAME {

class Hades : public Monster {
    GAME_CLASS(Hades)
};

class ControllerHades : public ControllerMonster {
    GAME_CLASS(ControllerHades)
public:
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void Update(int elapsedMs) override;

    static int m_nPrevHealth;  // the life that the last first stage had left; 0: none has given up

private:
    enum class Stage : int { First = 1, Second = 2 };  // with any other number it is an ordinary monster

    Stage m_stage{};
};

}  // namespace GAME
