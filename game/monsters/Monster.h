#pragma once

#include <string>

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

    // The spawn proxy that made it, and how many it made in the same group; 0 and empty: none did.
    unsigned GetProxyParentId() const { return m_proxyParentId; }
    const std::string& GetProxyParentName() const { return m_proxyParentName; }
    unsigned GetProxyNumSiblings() const { return m_proxyNumSiblings; }
    void SetProxyParent(unsigned id, const std::string& name) {
        m_proxyParentId = id;
        m_proxyParentName = name;
    }
    void SetProxyNumSiblings(unsigned count) { m_proxyNumSiblings = count; }

private:
    std::string m_proxyParentName;
    unsigned m_proxyParentId = 0;
    unsigned m_proxyNumSiblings = 0;
    MonsterClassification m_classification{};
};

// A monster that follows a leader and fights for it.
class Pet : public Monster {
    GAME_CLASS(Pet)
};

// It has the strength of the player who leads it.
class PetPlayerScaling : public Pet {
    GAME_CLASS(PetPlayerScaling)
};

}  // namespace GAME
