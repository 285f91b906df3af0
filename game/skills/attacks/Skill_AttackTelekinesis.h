#pragma once

#include <string>

#include "game/character/CharFxPak.h"
#include "game/foundation/InterfaceSound.h"
#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

class ChaosBeam;
class ProjectileTelekinesis;
class Puppet;

// Seizes a loose object near its caster, moves it above the caster's hand and throws it at the target. The animation's
// swipe event seizes, each update moves the object closer, and the hit event throws. It is shown by a beam and, if the
// record names one, a puppet that carries the object.
class Skill_AttackTelekinesis : public SkillActivatedSpell {
    GAME_CLASS(Skill_AttackTelekinesis)

public:
    Skill_AttackTelekinesis();

    void Load(const LoadTable&) override;
    void Install(Character*) override;
    void UnInstall(Character*) override;
    void EndRunningEffects() override { ReleaseObject(); }
    void PreLoad(bool wait) override;
    void Update(Character&, int elapsedMs) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void Cancel(Character&) override;
    void StopSkill(Character&) override;
    bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                     const TargetLeadingData&) override;
    void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool EndAction(Character&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    bool IsTelkineFinished() const { return m_state == State::Idle; }
    bool RetrieveObject(Character&, const WorldVec3&);                   // false: no object was seized
    void WobbleEntity(int /*elapsedMs*/) { PlaceEntity(m_handCoords); }  // over the hand

private:
    enum class State : int { Idle = 0, Reaching = 1, Waiting = 2, Lifting = 3, Moving = 4, Holding = 5, Thrown = 6 };

    ProjectileTelekinesis* GetHeld() const;
    Puppet* GetPuppet() const;
    ChaosBeam* GetBeam() const;

    void FindObjectToThrow(const WorldCoords&);
    void ChooseObjectToThrow(const WorldCoords&);
    bool ClaimObject(Character&);
    void CreatePuppet(const Character&, const WorldCoords& place);
    void CreateBeam(const Character&);
    void PointBeam(const Character&);  // from the hand to the held object
    void ThrowObject(Character&, const WorldVec3& target, unsigned targetId);
    void ReleaseObject();
    void LetGo();  // removes the visual effects

    // Each returns whether that step is done.
    bool MoveBeam(int elapsedMs);
    bool LiftEntity(int elapsedMs);
    bool MoveEntity(int elapsedMs);
    void PlaceEntity(const WorldCoords&);  // adds the wobble
    WorldCoords WobbleCoords(WorldCoords) const;

    State m_state = State::Idle;
    unsigned m_seed = 0;         // of the present action
    unsigned m_candidateId = 0;  // the object found by the last search
    unsigned m_heldId = 0;
    unsigned m_beamId = 0;
    unsigned m_puppetId = 0;

    float m_wobblePhase = 0;  // degrees
    float m_wobbleOffsets[3] = {};
    float m_beamProgress = 0;               // 0 to 1
    float m_moveDistance = 0, m_moved = 0;  // metres
    WorldCoords m_liftCoords;               // the object's position while it rises
    WorldCoords m_handCoords;               // the object's destination

    float m_liftSpeed = 2;     // metres a second
    float m_headVelocity = 0;  // beam lengths per second
    float m_moveVelocity = 1;  // metres a second
    Name m_loopingAnimation, m_endingAnimation;
    std::string m_chaosBeamName, m_puppetName;
    CharFxPak m_beamOriginFx;
    InterfaceSound m_beamSound;
};

}  // namespace GAME
