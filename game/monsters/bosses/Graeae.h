#pragma once

#include <array>
#include <vector>

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/states/CombatStates.h"
#include "game/monsters/states/ReactionStates.h"

// Sisters with one eye between them. The sister who holds it has different attacks and chances; she passes it on after
// a while, and when she dies.

namespace GAME {

class Skill;

class Graeae : public Monster {
    GAME_CLASS(Graeae)
};

// All controllers of this class in the game form one group.
class ControllerGraeae : public ControllerMonster {
    GAME_CLASS(ControllerGraeae)
public:
    ControllerGraeae();
    ~ControllerGraeae() override;

    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void InitialUpdate() override;
    void Update(int elapsedMs) override;
    void RegisterStates() override;
    void SkillsWereReplaced() override;

    bool HasEye() const { return m_hasEye; }
    void GetEye();
    void LoseEye(bool);
    void GiveEye(bool);                       // to another living sister; if there is none she keeps it
    ControllerGraeae* GetNextGraeae() const;  // a random other living sister; null: none
    // Pauses and casts the eye skill. Unless `force` is set, the cast is skipped if the skill is already in the
    // requested state.
    void ToggleEyeSkill(bool on, bool force);
    void Dead();  // ends the eye skill's effect

    void AddToList();  // the first in the list begins a new group
    void RemoveFromList() { std::erase(s_vGraeaes, this); }

    static std::vector<ControllerGraeae*> s_vGraeaes;  // in the order of their construction
    static bool s_bFirstFire;                          // no sister has cast the eye skill yet

private:
    // What the special attacks of the monster's record are for.
    enum Slot : unsigned { kEyeAttack = 0, kFirstWithEye = 1, kEyeSkill = 2, kWithoutEye = 3, kSecondWithEye = 4 };

    struct Chances {
        unsigned flee = 0, dodge = 0, randomReposition = 0;  // percent
        float lead = 0;                                      // 0 to 1, at the current difficulty
    };

    bool IsKilled() const;
    void SaveSkills();
    void UpdateEyeTime(int elapsedMs);
    void UseSpecialAttacks();  // selects the attacks for having the eye or not
    void UseChances(const Chances&);
    static unsigned MakeReady(Character&, Skill&);  // returns the skill's reference number

    float m_minEyeSeconds = 0, m_maxEyeSeconds = 0;
    Chances m_eyeChances;

    // The skills as they were at the first update.
    bool m_hasSavedSkills = false;
    unsigned m_plainAttackSkill = 0;
    std::array<SpecialAttackSkill, kNumSpecialAttacks> m_savedAttacks;
    Chances m_plainChances;

    bool m_hasEye = false;
    float m_eyeSeconds = 0;
};

// The pause while the eye changes hands. Temporary.
class ControllerGraeaeStateToggleEye : public MonsterState {
public:
    using MonsterState::MonsterState;
    void OnBegin() override;
    void OnUpdate(int elapsedMs) override;

private:
    int m_pauseMs = 0;
};

class ControllerGraeaeStateDying : public ControllerMonsterStateDying {
public:
    using ControllerMonsterStateDying::ControllerMonsterStateDying;

protected:
    void Begin(Monster&) override;
};

class ControllerGraeaeStateDead : public ControllerMonsterStateDead {
public:
    using ControllerMonsterStateDead::ControllerMonsterStateDead;

protected:
    void Begin(Monster&) override;
};

// For a sister who doesn't roam. The controller doesn't register it.
class ControllerGraeaeStateIdle : public ControllerMonsterStateIdle {
public:
    using ControllerMonsterStateIdle::ControllerMonsterStateIdle;

protected:
    void Begin(Monster&) override { Idle(); }
    void Update(Monster&, int) override {}
};

// For a sister who doesn't strike. The controller doesn't register it.
class ControllerGraeaeStateAttack : public ControllerMonsterStateAttack {
public:
    using ControllerMonsterStateAttack::ControllerMonsterStateAttack;

protected:
    void Begin(Monster&) override {}
    void Update(Monster&, int) override {}
};

}  // namespace GAME
