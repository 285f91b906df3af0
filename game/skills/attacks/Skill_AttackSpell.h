#pragma once

#include "game/skills/attacks/SpellAttack.h"

namespace GAME {

// Strikes one target at once, wherever it stands within reach.
class Skill_AttackSpell : public SpellAttack {
    GAME_CLASS(Skill_AttackSpell)

public:
    Skill_AttackSpell() : SpellAttack("^bSpell Attack") {}

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// The caster and the target change places before the hit.
class Skill_AttackSpellTeleport : public Skill_AttackSpell {
    GAME_CLASS(Skill_AttackSpellTeleport)

public:
    Skill_AttackSpellTeleport();

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
};

// Teleports the caster to a point, or right beside the target. Any damage there comes from its secondary skills.
class Skill_AttackSpellTeleportSelf : public Skill_AttackSpell {
    GAME_CLASS(Skill_AttackSpellTeleportSelf)

public:
    Skill_AttackSpellTeleportSelf();

    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// The shared hit of skills that apply a debuff instead of dealing damage.
void PutDebuffOn(SkillActivated&, Character& caster, const std::vector<unsigned>& targets);

// Puts a debuff on one enemy in sight.
class Skill_AttackBuff : public SkillActivatedSpell {
    GAME_CLASS(Skill_AttackBuff)

public:
    Skill_AttackBuff();

    void Load(const LoadTable&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
};

// Puts the debuff on all enemies in sight around a place.
class Skill_AttackBuffRadius : public Skill_AttackBuff {
    GAME_CLASS(Skill_AttackBuffRadius)

public:
    Skill_AttackBuffRadius() { m_classLabel = "^bNegative Buff Enemies in Radius"; }

    void Load(const LoadTable&) override;
    const char* GetTargetRadiusTag() const override { return "ExplosionRadius"; }
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;

    virtual void CreateVisualEffect(const WorldCoords& centre, float radius, int msPerMetre);

private:
    bool m_isPointBlank = false;  // the radius is centred on the caster
};

}  // namespace GAME
