#pragma once

#include <string>
#include <vector>

#include "game/skills/SkillTypes.h"

namespace GAME {

class Character;
class CombatAttributeAccumulator;
class RandomUniform;
class Skill;
class SkillServicesBase;
enum class EquipManager_HandState : int;
enum class Weapon_Type : int;
struct PlayStatsDamageType;

// How a skill reaches its owner. Implemented by the `SkillManager` of a character, and by `SkillManagerLite`, which
// does nothing, for skills without an owner.
class SkillManagerBase {
public:
    SkillManagerBase() = default;
    SkillManagerBase(const SkillManagerBase&) = delete;
    SkillManagerBase& operator=(const SkillManagerBase&) = delete;

    virtual ~SkillManagerBase() = default;
    virtual SkillServicesBase* GetSkillServices() const = 0;  // null if this machine doesn't announce its skills
    virtual Character* GetParent() const = 0;
    virtual bool IsMonsterSkill() const = 0;
    virtual EquipManager_HandState GetHandState() const = 0;
    virtual bool IsRangedWeapon() const = 0;
    virtual Skill_RangeProfile GetWeaponRangeProfile() const = 0;
    virtual void GetWeaponTypes(Weapon_Type& right, Weapon_Type& left) const = 0;
    virtual void SubtractMana(float amount) = 0;
    virtual void SubtractLife(float amount, const PlayStatsDamageType&) = 0;
    virtual float GetCurrentMana() const = 0;
    virtual unsigned GetRightHandWeapon() const = 0;  // object ids, 0 for none
    virtual unsigned GetLeftHandWeapon() const = 0;
    virtual bool IsLeftHandWeapon() const = 0;  // neither a shield nor an off-hand
    virtual float GetTotalSkillAttribute(SkillAttributeType, bool withChance) const = 0;
    virtual void CollectAvailableOffensiveDamageAttributes(unsigned rightWeapon, unsigned leftWeapon,
                                                           CombatAttributeAccumulator&, float scale,
                                                           bool noHandHit) const = 0;
    virtual void CollectAvailableOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned skillId) const = 0;
    virtual float CalculateOffensiveAbility(float value) const = 0;
    virtual void ForceSpeedUpdate() = 0;
    virtual void RefreshCooldown(int ms) = 0;
    virtual float GetAttackSpeed() const = 0;
    virtual float GetSpellCastSpeed() const = 0;
    virtual void AddToActiveList(Skill*) = 0;  // installs the skill; adding twice is harmless
    virtual void RemoveFromActiveList(Skill*) = 0;
    virtual bool IsItemSkillActive(const std::string& recordName) const = 0;
    virtual unsigned SelectWeaponPoolSkill(RandomUniform&) const = 0;
    virtual unsigned GetDefaultSkillId(DefaultSkill) const = 0;
    virtual void AddWeaponEnchantment(unsigned sourceId, const std::string& name) = 0;
    virtual void RemoveWeaponEnchantment(unsigned sourceId) = 0;
    virtual void AddCharFxPak(unsigned skillId, const std::vector<std::string>& names) = 0;
    virtual void RemoveCharFxPak(unsigned skillId) = 0;
    virtual void SetExclusiveSkill(unsigned skillId) = 0;
    virtual void CreateFxPak(const std::string& record, const WorldCoords&, bool fast) = 0;
    virtual void RegisterAutoCastSkill(Skill* owner, Skill* autoSkill, const std::string& controller, bool keep) = 0;
    virtual void UnregisterAutoCastSkill(Skill*) = 0;
    virtual bool IsOnActiveList(const Skill*) const = 0;

    // Rises with every change of a level, an enabled flag, a link between skills or the equipment, and whenever a skill
    // or a buff starts or stops acting on the character. Values computed from these stay valid while the count is
    // unchanged. A character's manager also marks the character's totals as out of date.
    unsigned GetChangeCount() const { return m_changeCount; }
    virtual void NoteChange() { ++m_changeCount; }
    virtual void WakeSkills() {}  // no skill rests in the next update; any change also wakes them

    // Whether the owner is a preview pet, which exists only for texts and makes no previews of its own.
    bool IsPreview() const { return m_isPreview; }
    void SetAsPreview() { m_isPreview = true; }

private:
    unsigned m_changeCount = 1;
    bool m_isPreview = false;
};

// The manager of a skill that has none. Shared by all threads, so it holds no state.
class SkillManagerLite : public SkillManagerBase {
public:
    SkillServicesBase* GetSkillServices() const override { return nullptr; }
    Character* GetParent() const override { return nullptr; }
    bool IsMonsterSkill() const override { return false; }
    EquipManager_HandState GetHandState() const override { return {}; }
    bool IsRangedWeapon() const override { return false; }
    Skill_RangeProfile GetWeaponRangeProfile() const override { return Skill_RangeProfile::Maximum; }
    void GetWeaponTypes(Weapon_Type&, Weapon_Type&) const override {}
    void SubtractMana(float) override {}
    void SubtractLife(float, const PlayStatsDamageType&) override {}
    float GetCurrentMana() const override { return 0; }
    unsigned GetRightHandWeapon() const override { return 0; }
    unsigned GetLeftHandWeapon() const override { return 0; }
    bool IsLeftHandWeapon() const override { return false; }
    float GetTotalSkillAttribute(SkillAttributeType, bool) const override { return 0; }
    void CollectAvailableOffensiveDamageAttributes(unsigned, unsigned, CombatAttributeAccumulator&, float,
                                                   bool) const override {}
    void CollectAvailableOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned) const override {}
    float CalculateOffensiveAbility(float) const override { return 0; }
    void ForceSpeedUpdate() override {}
    void RefreshCooldown(int) override {}
    float GetAttackSpeed() const override { return 0; }
    float GetSpellCastSpeed() const override { return 0; }
    void AddToActiveList(Skill*) override {}
    void RemoveFromActiveList(Skill*) override {}
    bool IsItemSkillActive(const std::string&) const override { return false; }
    unsigned SelectWeaponPoolSkill(RandomUniform&) const override { return 0; }
    unsigned GetDefaultSkillId(DefaultSkill) const override { return 0; }
    void AddWeaponEnchantment(unsigned, const std::string&) override {}
    void RemoveWeaponEnchantment(unsigned) override {}
    void AddCharFxPak(unsigned, const std::vector<std::string>&) override {}
    void RemoveCharFxPak(unsigned) override {}
    void SetExclusiveSkill(unsigned) override {}
    void CreateFxPak(const std::string&, const WorldCoords&, bool) override {}
    void RegisterAutoCastSkill(Skill*, Skill*, const std::string&, bool) override {}
    void UnregisterAutoCastSkill(Skill*) override {}
    bool IsOnActiveList(const Skill*) const override { return false; }
};

}  // namespace GAME
