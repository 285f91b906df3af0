#pragma once

#include <list>

#include "game/factions/FactionPack.h"
#include "game/foundation/InterfaceSound.h"
#include "game/skills/attacks/SpellAttack.h"
#include "game/skills/attacks/TravellingEffects.h"

namespace GAME {

// A wave that moves straight ahead, widens as it goes and strikes each enemy in it once. Each cast sends a new one.
class Skill_AttackWave : public SpellAttack {
    GAME_CLASS(Skill_AttackWave)

public:
    enum class Source : int { Caster = 0, Target = 1 };

    Skill_AttackWave() : SpellAttack("^Wave Attack") {}

    void Load(const LoadTable&) override;
    void PreLoad(bool wait) override;
    void Update(Character&, int elapsedMs) override;
    void CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText2(std::vector<GameTextLine>&, int level, GameTextClass) const override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void EndRunningEffects() override;
    void StopSkill(Character&) override { EndRunningEffects(); }
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    static int ResolveEnum_Source(const std::string& name);

private:
    struct WaveInfo {
        WorldCoords frame;  // the start; the wave moves along its forward axis
        float startWidth = 0, endWidth = 0, distance = 0;
        FactionPack factions;  // of the caster
        int elapsed = 0;       // ms
        int timeToCheck = 0;   // ms
        float targeted = 0;    // metres already searched for enemies
        float travelled = 0;   // metres
        std::vector<unsigned> hitIds;
        unsigned weapon1 = 0, weapon2 = 0;  // of the blow that launched it
        TravellingEffects effects;

        float GetWidth(float ahead) const { return startWidth + (endWidth - startWidth) * ahead / distance; }
        WorldCoords GetCoords(float ahead) const { return MoveOverGround(frame, ahead); }
        void ShowFront(float ahead) const;
    };

    float GetDistance(int level) const;  // metres
    float GetFreeDistance(const Character& caster, const WorldCoords& frame, float distance) const;
    void Launch(const Character& caster, const WorldCoords& frame, const AttackInfo&);
    static float GetFreeFront(const Character& caster, const WaveInfo&, float from, float front);
    bool Advance(const Character& caster, WaveInfo&, int elapsedMs);   // false: the wave has ended
    std::vector<unsigned> RunTargeting(WaveInfo&, float front) const;  // the targets that the wave reaches now

    std::list<WaveInfo> m_waves;
    float m_waveDepth = 0;  // metres
    float m_waveTime = 0;   // ms
    Source m_source = Source::Caster;
    bool m_usesTargetDirection = false;
    TravellingEffects::Records m_records;
    InterfaceSound m_startSound;
};

}  // namespace GAME
