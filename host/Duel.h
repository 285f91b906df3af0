#pragma once

#include <iosfwd>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;
class DuelController;
class Entity;
struct Blow;

// The fight that the sample game shows. It makes the characters of the world fit to fight, sends the player among them
// against the nearest enemy, and tells of their ways and blows. After the fight the one who is left rests and learns.
class Duel {
public:
    Duel(std::ostream& story, const std::vector<Entity*>& entities);

    // Gives a character what its record names: a controller, skills and a shield. Null without a controller.
    static DuelController* Arm(Character&);

    void Update();  // in each frame, when the waiting commands have run
    bool IsOver() const { return m_isOver; }
    void PrintSummary() const;

private:
    struct Fighter {
        unsigned id;
        std::string name;    // it outlives the character
        float manaTold = 0;  // that it has used
        float way = 0;       // since it set out, metres
        int setOutTime = 0;
        WorldVec3 setOutPlace, lastPlace;
        bool isOnItsWay = false;
        float facing = 0;             // when it last struck, radians from the north
        std::vector<unsigned> buffs;  // skills that act on it
    };

    void Begin();
    const char* GetName(unsigned characterId) const;
    void TellOfBlows();
    void TellOfBlow(Fighter&, const Blow&);
    void TellOfTurn(Fighter&, const Character&, const char* target) const;
    void TellOfWay(Fighter&);
    void TellOfBuffs(Fighter&);
    void LookForDeath();
    void End();
    void Tell(const char* format, ...) const __attribute__((format(printf, 2, 3)));

    std::ostream& m_story;
    std::vector<Fighter> m_fighters;
    unsigned m_challengerId = 0, m_foeId = 0;
    unsigned m_winnerId = 0, m_loserId = 0;
    int m_deathTime = 0;      // game time, ms
    float m_lifeAtDeath = 0;  // the winner's, and what it had recovered by then
    float m_recoveredAtDeath = 0;
    unsigned m_prize = 0;  // experience
    int m_numFrames = 0;
    bool m_isOver = false;
};

}  // namespace GAME
