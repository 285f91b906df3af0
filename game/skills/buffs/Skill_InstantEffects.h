#pragma once

#include "game/skills/activated/SkillActivatedBuff.h"
#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

// Acts on one target: at once, or through the projectile that its record names.
template <class Base>
class SingleTargetSkill : public Base {
public:
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;
    void TargetInformation(const ProjectileInfo&, const WorldCoords& hit,
                           const std::vector<unsigned>& targets) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;
};

// Takes debuffs off friends, and buffs off enemies, whom it also strikes.
class Skill_DispelMagic : public SingleTargetSkill<SkillActivatedSpell> {
    GAME_CLASS(Skill_DispelMagic)

public:
    Skill_DispelMagic();

    void Load(const LoadTable&) override;
    void TargetFriendInformation(const ProjectileInfo&, const WorldCoords& hit,
                                 const std::vector<unsigned>& targets) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

private:
    void DispelFriend(Character&);

    bool m_dispelsDamageOverTime = false;
};

// Heals its target, or gives it mana.
class Skill_GiveBonus : public SingleTargetSkill<SkillActivatedBuffOther> {
    GAME_CLASS(Skill_GiveBonus)

public:
    Skill_GiveBonus();

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
};

// Shortens the cooldowns of all other skills of its caster, or ends them.
class Skill_RefreshCooldown : public SkillActivatedBuffSelf {
    GAME_CLASS(Skill_RefreshCooldown)

public:
    Skill_RefreshCooldown();

    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void EndCooldown(int) override {}
    void CreateUISpecializedText1(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText1(std::vector<GameTextLine>&, int level = -1, GameTextClass = {}) const override;

    int GetRefreshTime(unsigned level) const;  // ms; 0: ends each cooldown entirely

private:
    std::vector<float> m_refreshTimes;  // seconds
};

}  // namespace GAME
