#pragma once

#include "game/skills/attacks/SpellAttack.h"

namespace GAME {

class ChaosBeam;

// A beam runs from the caster's hand to an enemy, strikes it on arrival and withdraws towards it. Each cast has its
// own.
class Skill_AttackSpellChaos : public SpellAttack {
    GAME_CLASS(Skill_AttackSpellChaos)

public:
    Skill_AttackSpellChaos() : SpellAttack("^bChaos Spell Attack") {}

    void Load(const LoadTable&) override;
    void EndRunningEffects() override { ReleaseBeams(); }
    void Update(Character&, int elapsedMs) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void StopSkill(Character&) override { ReleaseBeams(); }
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    enum class Phase { New, Reaching, Withdrawing };
    struct Beam {
        unsigned targetId = 0;
        Phase phase = Phase::New;
        unsigned beamId = 0;
        WorldVec3 end;
        float head = 0, tail = 0;  // shares of the distance, 0 to 1
    };

    bool Advance(Character&, Beam&, float seconds);  // false: the beam has ended
    bool Launch(const Character&, Beam&) const;
    void Reach(Character&, Beam&, ChaosBeam*, float seconds);
    void Strike(Character&, const Beam&);
    void ReleaseBeams();

    std::vector<Beam> m_beams;
    float m_headVelocity = 0, m_tailVelocity = 0;  // shares of the distance per second
    std::string m_chaosBeamName;
};

}  // namespace GAME
