#pragma once

#include "game/combat/CombatFilter.h"
#include "game/skills/buffs/DamageShield.h"
#include "game/skills/buffs/Pulse.h"
#include "game/skills/buffs/SwitchedBuffSelf.h"

namespace GAME {

// Stays on until it is switched off, and acts on its caster by itself: attributes, a shield, a bonus for the pets.
class Skill_BuffSelfToggled : public SwitchedBuffSelf, public CombatFilter {
    GAME_CLASS(Skill_BuffSelfToggled)

public:
    Skill_BuffSelfToggled() { m_classLabel = "^bBuff Self - Toggled"; }

    void Install(Character*) override;
    void UnInstall(Character*) override;
    void Update(Character&, int elapsedMs) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;

    float ModifyDamage(float damage, CombatAttributeType) override;

    virtual void InitializeBuff();  // called when the buff is switched on or off

protected:
    SkillContribution GetContributions() const override;
    void Begin(Character&) override;
};

// Lasts for a time, which restarts when it is cast again.
class Skill_BuffSelfDuration : public Skill_BuffSelfToggled {
    GAME_CLASS(Skill_BuffSelfDuration)

public:
    Skill_BuffSelfDuration();

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void Update(Character&, int elapsedMs) override;
    TrackType GetTrackableType() const override { return TrackType::Time; }
};

// Makes its caster grow, and gives its attributes once that is done. Afterwards the caster shrinks again.
class Skill_BuffSelfColossus : public Skill_BuffSelfDuration {
    GAME_CLASS(Skill_BuffSelfColossus)

public:
    Skill_BuffSelfColossus() { m_classLabel = "^bBuff Self - Colossus"; }

    void UnInstall(Character*) override;
    void Update(Character&, int elapsedMs) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;

    virtual void Scale(Character&, int elapsedMs, bool immediate);

protected:
    SkillContribution GetContributions() const override;

private:
    bool m_isScaling = false;
    float m_targetScale = 0;
    float m_scaleStep = 0;  // the size of the whole change of scale
};

class Skill_BuffSelfImmobilize : public Skill_BuffSelfDuration {
    GAME_CLASS(Skill_BuffSelfImmobilize)

public:
    Skill_BuffSelfImmobilize();

    void Update(Character&, int elapsedMs) override;

private:
    HoldingPulse m_hold;
};

// Makes its caster immune to all attacks, or to those of certain races.
class Skill_BuffSelfInvulnerable : public Skill_BuffSelfDuration {
    GAME_CLASS(Skill_BuffSelfInvulnerable)

public:
    Skill_BuffSelfInvulnerable() { m_classLabel = "^bBuff Self - Invulnerable"; }

    bool ProvidesInvulnerability(const std::vector<std::string>& attackerRaces) const override;
};

// Stuns the player now and then.
class Skill_BuffSelfSick : public Skill_BuffSelfDuration {
    GAME_CLASS(Skill_BuffSelfSick)

public:
    void Load(const LoadTable&) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void Update(Character&, int elapsedMs) override;

private:
    int m_stunDuration = 0, m_stunPeriod = 0;  // ms
    float m_stunChance = 0;                    // 0 to 1
    Pulse m_stunPulse;
};

// A shield that absorbs a fixed amount of damage and then breaks. Only then can it be cast again.
class Skill_BuffSelfShield : public Skill_BuffSelfToggled {
    GAME_CLASS(Skill_BuffSelfShield)

public:
    Skill_BuffSelfShield() { m_classLabel = "^bBuff Self - Shield"; }

    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void Update(Character&, int elapsedMs) override;
    void ReceiveActiveUpdate(Character&, const SkillActiveState&, bool silent) override;
    int TrackableRemainingTime(unsigned viewerId) const override;  // reports damage instead of time
    int TrackableTotalTime(unsigned viewerId) const override;
    TrackType GetTrackableType() const override { return TrackType::Time; }

    float ModifyDamage(float damage, CombatAttributeType) override;

private:
    DamageShield m_shield;  // what is left of it
    float m_fullAbsorption = 0;
};

}  // namespace GAME
