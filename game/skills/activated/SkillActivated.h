#pragma once

#include "game/skills/Skill.h"

namespace GAME {

// A skill that a character performs through an action and its animation. `SkillManager::StartSkill` starts it; the
// animation's events trigger the swipe and the hit; the hit gathers its targets and announces them through the skill
// services; and on every machine the announced result strikes them.
class SkillActivated : public Skill {
    GAME_CLASS(SkillActivated)

public:
    SkillActivated() { m_acceptsDisruption = true; }

    void Load(const LoadTable&) override;
    void AddProjectileEffects(ProjectileBase*) const override;
    void CreateProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                          unsigned weapon1, unsigned weapon2, unsigned projectileId, unsigned seed) override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual float GetRunSpeedAcceleration() const { return 0; }
    virtual bool StartAction(Character&, unsigned targetId, const WorldVec3& target, unsigned seed,
                             const TargetLeadingData&);  // false: the action doesn't start
    virtual void SwipeAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target);
    virtual void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target);
    virtual bool EndAction(Character&);
    virtual bool WarmUpStart(Character&);
    virtual void WarmUpEnd(Character&);
    virtual void CameraShake(Character&);
    virtual SkillTargetType GetTargetType() const { return m_targetType; }
    virtual void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target);
    virtual bool GetHitCallbackPoint(const Character&, Name& event, unsigned& length, unsigned& frameRate) const;
    virtual bool ExecuteRangedAttack(Character&, const WorldCoords& launch, unsigned targetId, const WorldVec3& target,
                                     unsigned weapon1, unsigned weapon2);
    virtual bool ExecuteMeleeAttack(Character&, unsigned targetId, const WorldVec3& target, unsigned weapon1,
                                    unsigned weapon2);
    virtual bool ExecuteRadiusAttack(Character&, unsigned targetId, const WorldVec3& centre);
    virtual void ApplyRangedDamage(Character&, const std::vector<unsigned>& targets, const AttackInfo&);
    virtual void ApplyMeleeDamage(Character&, const std::vector<unsigned>& targets, const AttackInfo&);
    virtual void ApplyMeleeDamageInherent(Character&, const std::vector<unsigned>& targets, const WorldCoords& origin,
                                          unsigned seed);
    virtual void OnHitTarget(Character&, Entity&, const ParametersCombat&, const AttackInfo&) {}
    virtual std::string GetProjectileName() const;
    virtual bool WouldBeSwitchedOff() const { return false; }  // by its next use

    // Whether it is only aimed at the place of that target.
    bool NeedsNobody(const Character& user, unsigned targetId) const;

    // Puts the buff on the target: a debuff as an attack, else through the target's own services.
    void ApplyBuffOnTarget(Character& caster, Character& target, const std::string& buffName, int timeToLive,
                           bool debuff, bool aura);

protected:
    // The common start of an action: if the skill is enabled, plays its special animation, or else the given type from
    // the character's set.
    bool StartAnimation(Character&, AnimationSet_Type, float speed);

    // Announces a hit on one target, if it is attackable and near enough.
    void SendTargetInReach(const Character&, unsigned targetId);

    // The effect of such a hit that lets both change places. False if they are further apart than any cast reaches: the
    // hit may come from another machine.
    bool SwapPlaces(Character& caster, Character& target) const;

    // Announces the targets that a spell's projectile has hit, with the point of impact as the origin.
    void SendSpellHits(const ProjectileInfo&, const WorldCoords& hit, const std::vector<unsigned>& targets);

    // Launches the projectile of the skill's own record. The caller fills in the launch point and the target.
    void CreateOwnProjectile(Character& owner, ProjectileInfo&, unsigned projectileId, unsigned seed);
    void CreateOwnProjectile(Character& owner, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                             unsigned sourceId, unsigned alternateSourceId, unsigned projectileId, unsigned seed);

    // The steps of CreateOwnProjectile. MakeProjectile logs and returns null if the record makes no projectile.
    ProjectileBase* MakeProjectile(const std::string& record, unsigned projectileId) const;
    virtual void Prepare(ProjectileBase&, ProjectileInfo&, Character& owner, unsigned seed) const;
    void Launch(ProjectileBase&, ProjectileInfo&, Character& owner, unsigned seed) const;  // also plays its sound

    SkillTargetType m_targetType = SkillTargetType::None;
    AnimationSet_Type m_animationType{};

private:
    std::vector<unsigned> FindMeleeTargets(const Character&, unsigned targetId) const;
    void ApplyDamage(Character&, const std::vector<unsigned>& targets, const AttackInfo&, ParametersCombatStyle);

    std::string m_additionalProjectileEffect;
    float m_cameraShakeDuration = 0;  // seconds
    float m_cameraShakeAmplitude = 0;
};

}  // namespace GAME
