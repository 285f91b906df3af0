#pragma once

#include "game/foundation/InterfaceSound.h"
#include "game/skills/attacks/SpellAttack.h"
#include "game/skills/attacks/TravellingEffects.h"

namespace GAME {

// A zone that moves straight ahead and repeatedly strikes the enemies near it. Each cast sends a new one.
class Skill_AttackLine : public SpellAttack {
    GAME_CLASS(Skill_AttackLine)

public:
    Skill_AttackLine() : SpellAttack("^Line Attack") {}

    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void PreLoad(bool wait) override;
    void Update(Character&, int elapsedMs) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void EndRunningEffects() override;
    void StopSkill(Character&) override { EndRunningEffects(); }
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

private:
    struct Line {
        WorldCoords frame;  // the line moves along its forward axis
        int timeLeft = 0;   // ms
        int timeToCheck = 0;
        TravellingEffects effects;
    };

    bool Advance(const Character&, Line&, int elapsedMs);  // false: the line has ended
    void Check(const Character&, Line&);                   // for enemies near it
    template <class T>
    void PreLoadEffect(unsigned& templateId, std::string& record);

    std::vector<Line> m_lines;
    float m_speed = 0;                      // metres a second
    int m_lifeTime = 0, m_hitPeriod = 100;  // ms
    float m_attackRadius = 0;
    TravellingEffects::Records m_records;
    InterfaceSound m_startSound;
    unsigned m_templateTrail = 0, m_templateEntity = 0, m_templateSound = 0;  // only keep resources loaded
};

}  // namespace GAME
