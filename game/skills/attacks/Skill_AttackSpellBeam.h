#pragma once

#include <list>
#include <string>
#include <vector>

#include "game/foundation/InterfaceSound.h"
#include "game/skills/activated/SkillChanneled.h"

namespace GAME {

class LineEffect2;

// A beam that the caster emits while channeling, and that repeatedly strikes everything along it. It ends at the first
// obstacle. A piece cut off by an obstacle, or the whole beam when the channel ends, travels on while its tail catches
// up.
class Skill_AttackSpellBeam : public SkillChanneled {
    GAME_CLASS(Skill_AttackSpellBeam)

public:
    Skill_AttackSpellBeam();

    void Load(const LoadTable&) override;
    void UnInstall(Character*) override;
    void EndRunningEffects() override;
    void PreLoad(bool wait) override;
    void Update(Character&, int elapsedMs) override;
    void OnMoved() override;
    bool GoesOnWhileMoving() const override;
    float GetRange() const override;
    using SkillChanneled::GetSkillModifierData;
    void GetSkillModifierData(SkillProfile_Modifiers&, int level, bool onlyIfEnabled) const override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void StopSkill(Character&) override;
    bool IsRunning() const override { return m_phase != ActionPhase::None; }
    float CalculateDPS(SkillAttackInfo&) const override;
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    bool EndAction(Character&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    virtual void GetTargets(const Character& caster, const LineEffect2&, std::vector<unsigned>& targets) const;
    virtual void StopEmitting(Character&, bool keepAnimation);

private:
    enum class ActionPhase { None, Starting, Channelling };
    enum class BeamPhase { Waiting, Attached, Withdrawing };

    struct BeamInfo {
        unsigned lineId = 0;
        unsigned startEffectId = 0, endEffectId = 0, groundEffectId = 0;
        unsigned loopSoundId = 0, groundSoundId = 0;
        BeamPhase phase = BeamPhase::Waiting;
        bool isDetached = false;  // a piece cut off from another beam
        int delay = 0;            // ms until it shows
        int timeToAttack = 0;     // ms
        WorldVec3 source;
        Vec3 direction;
        float tail = 0, head = 0;  // metres from the source

        WorldVec3 GetPoint(float distance) const;
    };

    bool IsInterrupted(const Character& caster) const;
    void ReadEffectChanges();
    bool AddBeam(const Character& caster);
    bool MakeBeam(BeamInfo&) const;
    static void DestroyBeam(const BeamInfo&);
    BeamInfo* GetCurrentBeam();

    void FollowTarget(Character&, int elapsedMs);
    void UpdateBeams(Character&, int elapsedMs);
    bool Advance(Character&, BeamInfo&, int elapsedMs, std::list<BeamInfo>& pieces);  // false: the beam ended
    void Show(BeamInfo&);
    void Grow(const Character&, BeamInfo&, float growth, std::list<BeamInfo>& pieces);
    float GetHalfWidth(const Character&) const;  // metres
    float GetMaxBeamLength(const Character&, const BeamInfo&, unsigned& surface) const;
    void Draw(const Character&, const BeamInfo&, LineEffect2&) const;
    void Attack(Character&, BeamInfo&, const LineEffect2&);
    int GetAttackInterval() const;  // ms
    WorldVec3 GetTargetPoint(const Character&, unsigned targetId, const WorldVec3& aim) const;

    ActionPhase m_phase = ActionPhase::None;
    std::string m_beamName, m_startEffect, m_endEffect, m_groundEffect, m_loopSound, m_groundSound;
    InterfaceSound m_startSound;
    int m_timeBetweenAttacks = 100;  // ms
    int m_beamDelay = 0;             // ms; applies only to the main player
    float m_maxRange = 20;           // metres
    float m_travelSpeed = 5;         // metres a second
    float m_rotationSpeedMultiplier = 1;
    bool m_passThrough = true;  // characters don't stop it
    Name m_emitPointName;

    std::list<BeamInfo> m_beams;
    unsigned m_currentBeamId = 0;  // the beam attached to the caster; 0: none
    unsigned m_targetId = 0;       // of the last use
    WorldVec3 m_aim;               // where that target is, or was last; without one, the place that was chosen
    Name m_weaponEvent;            // the animation event that began it, which names the hands that strike
    WorldVec3 m_emitPosition;
    WorldVec3 m_targetPoint;  // towards which the beam pitches
};

}  // namespace GAME
