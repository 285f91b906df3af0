#pragma once

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

#include "game/character/Character.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/WeaponTypes.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManagerBase.h"
#include "game/skills/SkillServicesBase.h"
#include "tests/TestWorld.h"

namespace GAME {

// Counts what skills announce.
struct TestServices final : SkillServicesBase {
    int stateUpdates = 0;
    std::vector<unsigned> autoCastSkills;  // that got a controller

    void SetParent(Actor*) override {}
    void Dead() override {}
    void Update(int) override {}
    void SendTargetResult(const Skill*, const std::vector<unsigned>&, const AttackInfo&) override {}
    void SendSkillStateUpdate(const Skill*, const SkillState&) override { ++stateUpdates; }
    void SendSkillActiveUpdate(const Skill*, const SkillActiveState&) override {}
    void SendCreateProjectile(const Skill*, const WorldCoords&, unsigned, const WorldVec3&, unsigned, unsigned,
                              unsigned) override {}
    void SendSpawnObject(const Skill*, const WorldCoords&, unsigned, const std::vector<WorldCoords>&,
                         const std::vector<unsigned>&, unsigned, unsigned, unsigned) override {}
    void CreateUpdateSkillBuff(const SkillBuffTransfer&, const std::vector<Weapon_Type>&, EquipmentHandTypes) override {
    }
    void RemoveSkillBuff(const std::string&, bool) override {}
    void AddAutoCastController(unsigned skillId, const std::string&, unsigned, bool) override {
        autoCastSkills.push_back(skillId);
    }
    void RemoveAutoCastController(unsigned) override {}
    bool IsAlreadyRegistered(unsigned, unsigned) const override { return false; }
    void HitByEnemy(unsigned, ParametersCombatStyle, float, bool) override {}
    void AttackingEnemy(unsigned, unsigned, unsigned, unsigned, float) override {}
    void CastingBuff(unsigned) override {}
    void CastingDebuf(unsigned) override {}
    void EnemyDeath(unsigned, unsigned) override {}
    unsigned CalculateAllocatedMemory() const override { return 0; }
};

// Owns skills in place of a character's manager: what they ask is set by the test, what they tell can be looked up.
struct TestOwner final : SkillManagerLite {
    Character* character = nullptr;
    TestServices services;
    bool announces = true;
    bool isMonster = false;
    float mana = 100;
    float reduction = 0;  // percent, of mana costs and cooldowns
    Weapon_Type rightWeapon = Weapon_Type::Unknown;
    EquipManager_HandState hands = EquipManager_HandState::Unarmed;
    std::set<const Skill*> activeSkills, autoCastSkills;
    unsigned exclusiveSkill = 0;

    SkillServicesBase* GetSkillServices() const override {
        return announces ? const_cast<TestServices*>(&services) : nullptr;
    }
    Character* GetParent() const override { return character; }
    bool IsMonsterSkill() const override { return isMonster; }
    float GetCurrentMana() const override { return mana; }
    void SubtractMana(float amount) override { mana -= amount; }
    float GetTotalSkillAttribute(SkillAttributeType, bool) const override { return reduction; }
    void GetWeaponTypes(Weapon_Type& right, Weapon_Type&) const override { right = rightWeapon; }
    EquipManager_HandState GetHandState() const override { return hands; }
    void AddToActiveList(Skill* skill) override { activeSkills.insert(skill); }
    void RemoveFromActiveList(Skill* skill) override { activeSkills.erase(skill); }
    void RegisterAutoCastSkill(Skill*, Skill* skill, const std::string&, bool) override {
        autoCastSkills.insert(skill);
    }
    void UnregisterAutoCastSkill(Skill* skill) override { autoCastSkills.erase(skill); }
    void SetExclusiveSkill(unsigned skillId) override { exclusiveSkill = skillId; }
};

// A game with a character and skills that nobody but the test manages.
class SkillFixture : public testing::Test {
protected:
    // A skill of the test's owner, from a record of its own.
    Skill& MakeSkill(LoadTable record) {
        const std::string name = "skill" + std::to_string(++m_numRecords);
        m_world.Record(name, std::move(record));
        Skill& skill = m_world.Make<Skill>(name);
        skill.SetManager(&m_owner);
        return skill;
    }
    Skill& MakeSkill() { return MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 10}}); }

    TestWorld m_world{{.records = {{"fighter", {{"Class", "Character"}}}}}};
    Character& m_character = m_world.Spawn<Character>("fighter");
    TestOwner m_owner;

private:
    int m_numRecords = 0;
};

}  // namespace GAME
