#pragma once

#include <string>
#include <vector>

#include "engine/data/LoadTable.h"
#include "engine/effects/LineEffect.h"
#include "engine/objects/ObjectManager.h"
#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

class ChainLaserBeam : public ChaosBeam {
    GAME_CLASS(ChainLaserBeam)
};

class SkillGodBeam : public ChaosBeam {
    GAME_CLASS(SkillGodBeam)
};

// A beam that a skill makes once and shows each time it is cast: it grows from one end to the other, and then its tail
// follows. Without a record there is no beam, and it always counts as finished.
class SkillBeam {
public:
    template <class Beam>
    void Make(const LoadTable& skillRecord, const char* beamKey) {
        const Beam* beam = ObjectManager::CreateObjectFromFile<Beam>(skillRecord.GetString(beamKey));
        if (beam) m_id = beam->GetObjectId();
        m_velocity = skillRecord.GetFloat("beamVelocity", 1);
    }
    void PreLoad(bool wait) const;
    void Destroy();

    void Start(const WorldVec3& from, const WorldVec3& to, const WorldCoords& place);
    void Advance(int elapsedMs, const WorldVec3& from, const WorldVec3& to);
    void End();

    bool IsOver() const { return m_isOver; }
    float GetProgress() const { return m_progress; }  // up to 1 it grows, up to 2 its tail follows

private:
    ChaosBeam* Get() const { return ObjectManager::GetObject<ChaosBeam>(m_id); }

    unsigned m_id = 0;
    float m_velocity = 1;  // beam lengths per second
    float m_progress = 0;
    bool m_isOver = true;
};

// Base of the skills that show beams between the caster and a target.
class BossBeamSkill : public SkillActivatedSpell {
public:
    void PreLoad(bool wait) override;
    void OnDestroy() override;
    void EndRunningEffects() override;
    bool ShouldMonsterSkillBeInterruptedWhilePursuing() const override { return false; }

protected:
    BossBeamSkill(const char* classLabel, size_t numBeams);

    std::vector<SkillBeam> m_beams;
    unsigned m_currentTarget = 0;
};

// Fires lasers at the chains of a nearby chained boss. When the lasers end, the caster's sickle explodes.
class Skill_OrmenosChainLaser : public BossBeamSkill {
    GAME_CLASS(Skill_OrmenosChainLaser)

public:
    Skill_OrmenosChainLaser() : BossBeamSkill("^bOrmenos Chain Laser", /*numBeams=*/3) {}

    void Load(const LoadTable&) override;
    void EndRunningEffects() override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

private:
    bool m_willDetonate = false;
};

// Strikes a character and draws its power to the boss along a beam.
class Skill_TyphonSkillTransfer : public BossBeamSkill {
    GAME_CLASS(Skill_TyphonSkillTransfer)

public:
    Skill_TyphonSkillTransfer() : BossBeamSkill("^bTyphon Skill Transfer", /*numBeams=*/1) {}

    void Load(const LoadTable&) override;
    void EndRunningEffects() override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

private:
    // The effect at one end of the beam, shown while that end is in place.
    struct EndEffect {
        std::string record;
        unsigned id = 0;

        void Start(const WorldCoords&);  // does nothing if it is already running
        void Stop();
    };

    EndEffect m_sourceEnd, m_targetEnd;
};

}  // namespace GAME
