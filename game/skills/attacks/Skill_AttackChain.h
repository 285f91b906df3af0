#pragma once

#include "game/skills/attacks/SpellAttack.h"

namespace GAME {

// A bolt that jumps from one enemy to the next and strikes each as it arrives. There is one chain at a time, and
// no other cast until it ends. It ends early if the next target no longer exists.
class Skill_AttackChain : public SpellAttack {
    GAME_CLASS(Skill_AttackChain)

public:
    Skill_AttackChain() : SpellAttack("^bSkill Attack Chain") {}

    void Update(Character&, int elapsedMs) override;
    void EndRunningEffects() override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void CreateUISpecializedText1(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText1(std::vector<GameTextLine>&, int level, GameTextClass) const override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    void GrowChain(Character&);
    unsigned CreateLightning(const WorldVec3& from, const WorldVec3& to) const;  // the bolt's id, or 0
    void OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                             const WorldVec3& sourcePoint, unsigned seed);

private:
    struct Link {
        unsigned targetId = 0;
        unsigned seed = 0;
    };

    std::vector<Link> m_links;  // still to be struck
    WorldVec3 m_from, m_to;     // the ends of the first link's bolt
    bool m_isBoltThrown = false;
    unsigned m_boltId = 0;
};

}  // namespace GAME
