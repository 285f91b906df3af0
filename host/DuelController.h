#pragma once

#include <string>
#include <utility>
#include <vector>

#include "game/player/Player.h"
#include "game/player/controller/ControllerAI.h"

namespace GAME {

enum class ParametersCombatStyle : int;

// How an attack came out.
struct Blow {
    ParametersCombatStyle style;
    unsigned skillId = 0;  // 0: an answer by itself, as from thorns
    unsigned targetId = 0;
    float damage = 0;  // at once; what burns on comes later
    bool hit = false, critical = false, blocked = false;
};

// Drives a character that fights one foe at a time: it walks up to it and strikes until one of them is dead. It begins
// when it is told to attack or is attacked.
class DuelController : public ControllerAI {
    GAME_CLASS(DuelController)
public:
    void Load(const LoadTable&) override;
    void RegisterStates() override;
    void InitializeStates() override { SetState("Idle"); }
    bool CanMove() override { return true; }

    unsigned ChooseSkill() const;  // the first of its record's skills that is ready, else the plain attack

    void AddBlow(const Blow& blow) { m_blows.push_back(blow); }
    std::vector<Blow> TakeBlows() { return std::exchange(m_blows, {}); }  // those since the last time

private:
    std::vector<std::string> m_skillNames;
    std::vector<Blow> m_blows;
};

// Characters that let their controller know how their attacks came out.
class DuelCharacter : public Character {
    GAME_CLASS(DuelCharacter)
public:
    bool AttackTarget(unsigned skillId, Entity& target, ParametersCombat&, bool notify, unsigned weapon1,
                      unsigned weapon2) override;
};
class DuelPlayer : public Player {
    GAME_CLASS(DuelPlayer)
public:
    void Load(const LoadTable&) override;
    std::wstring GetGameDescription(bool, bool) const override { return GetPlayerName(); }
    bool AttackTarget(unsigned skillId, Entity& target, ParametersCombat&, bool notify, unsigned weapon1,
                      unsigned weapon2) override;
};

}  // namespace GAME
