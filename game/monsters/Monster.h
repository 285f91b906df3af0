#pragma once

#include "game/character/Character.h"

namespace GAME {

class ControllerMonster;
enum class MonsterClassification : int;

// Every creature that thinks and fights for itself: enemies of all ranks, summoned allies and pets.
class Monster : public Character {
    GAME_CLASS(Monster)
public:
    void Load(const LoadTable&) override;

    MonsterClassification GetClassification() const { return m_classification; }
    MonsterClassification GetMonsterClassification() const { return m_classification; }

    ControllerMonster* Lobotomize();  // its mind, which now belongs to the caller; null: none

private:
    MonsterClassification m_classification{};
};

// A monster that follows a leader and fights for it.
class Pet : public Monster {
    GAME_CLASS(Pet)
};

}  // namespace GAME
