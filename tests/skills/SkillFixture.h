/*
 * Lets a test run a skill without a real manager behind it. TestOwner answers the skill's
 * questions from plain fields that the test sets, and hands out TestServices, which write down or
 * drop what the skill sends instead of acting on it. MakeSkill of SkillFixture writes a record,
 * makes the skill from it and gives it this owner. A test then calls the skill and reads the lists
 * and sets to see what it did.
 */
#pragma once

#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

#include "game/character/Character.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/WeaponTypes.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "tests/TestWorld.h"

namespace GAME {

// Keeps what skills announce.
struct TestServices final : SkillServicesBase {
    struct Result {
        std::vector<unsigned> targets;
        AttackInfo info;
        int hitIteration;
    };
    // Filled by position in SendCreateProjectile, whose parameters come in another order, so a
    // change to these fields must be made there as well.
    struct Shot {
        unsigned targetId;
        WorldVec3 point;
        int hitIteration;
        WorldCoords launch;
    };

    int stateUpdates = 0;
    std::vector<unsigned> autoCastSkills;  // that got a controller
    std::vector<Result> results;
    std::vector<Shot> shots;
    std::vector<WorldCoords> spawnPlaces;  // of the last spawning

    void SetParent(Actor*) override {}
    void Dead() override {}
    void Update(int) override {}
    void SendTargetResult(const Skill* skill, const std::vector<unsigned>& targets, const AttackInfo& info) override {
        // The iteration is taken from the skill while it sends, so each result keeps the one it
        // was sent with.
        results.push_back({targets, info, skill->TakeHitIteration()});
    }
    // Only counts, so a test can see that a state was sent but not which one.
    void SendSkillStateUpdate(const Skill*, const SkillState&) override { ++stateUpdates; }
    void SendSkillActiveUpdate(const Skill*, const SkillActiveState&) override {}
    void SendCreateProjectile(const Skill* skill, const WorldCoords& launch, unsigned targetId,
                              const WorldVec3& aimPoint, unsigned, unsigned, unsigned) override {
        shots.push_back({targetId, aimPoint, skill->TakeHitIteration(), launch});
    }
    void SendSpawnObject(const Skill*, const WorldCoords&, unsigned, const std::vector<WorldCoords>& places,
                         const std::vector<unsigned>&, unsigned, unsigned, unsigned) override {
        // Replaces the places of an earlier spawning, whereas results and shots pile up.
        spawnPlaces = places;
    }
    // Buffs are dropped without a trace, so a test of what a buff does needs a real manager.
    void CreateUpdateSkillBuff(const SkillBuffTransfer&, const std::vector<Weapon_Type>&, EquipmentHandTypes) override {
    }
    void RemoveSkillBuff(const std::string&, bool) override {}
    void AddAutoCastController(unsigned skillId, const std::string&, unsigned, bool) override {
        // A skill that registers twice is listed twice, which lets a test notice it.
        autoCastSkills.push_back(skillId);
    }
    void RemoveAutoCastController(unsigned) override {}
    // A skill that asks is told each time that nothing is registered yet, whatever it sent before.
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
    // Null until the test sets it. MakeSkill doesn't do so, and a skill that asks for its parent
    // gets just this pointer.
    Character* character = nullptr;
    TestServices services;
    // When false, the skill gets no services at all and has to cope with null.
    bool announces = true;
    bool isMonster = false;
    float mana = 100;
    float reduction = 0;  // percent, of mana costs and cooldowns
    Weapon_Type rightWeapon = Weapon_Type::Unknown;
    unsigned rightWeaponId = 0, leftWeaponId = 0;
    bool isRanged = false;
    EquipManager_HandState hands = EquipManager_HandState::Unarmed;
    // The pointers are only kept for comparison and own nothing. Adding a skill twice leaves one
    // entry.
    std::set<const Skill*> activeSkills, autoCastSkills;
    unsigned exclusiveSkill = 0;

    SkillServicesBase* GetSkillServices() const override {
        // The interface is const but hands out services that can be changed, hence the cast. It is
        // sound as long as the owner itself isn't declared const, as in SkillFixture.
        return announces ? const_cast<TestServices*>(&services) : nullptr;
    }
    Character* GetParent() const override { return character; }
    bool IsMonsterSkill() const override { return isMonster; }
    float GetCurrentMana() const override { return mana; }
    // There is no floor, so the mana may fall below 0 and shows the full cost.
    void SubtractMana(float amount) override { mana -= amount; }
    // The same value answers for whichever attribute is asked, so a test can't lower costs and
    // cooldowns apart from each other.
    float GetTotalSkillAttribute(SkillAttributeType, bool) const override { return reduction; }
    // The left type isn't written and keeps what the caller put there.
    void GetWeaponTypes(Weapon_Type& right, Weapon_Type&) const override { right = rightWeapon; }
    EquipManager_HandState GetHandState() const override { return hands; }
    unsigned GetRightHandWeapon() const override { return rightWeaponId; }
    unsigned GetLeftHandWeapon() const override { return leftWeaponId; }
    bool IsRangedWeapon() const override { return isRanged; }
    float GetAttackSpeed() const override { return 1; }
    float GetSpellCastSpeed() const override { return 1; }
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
    template <class T = Skill>
    T& MakeSkill(LoadTable record) {
        // Counting up first gives "skill1", "skill2" and so on, so no record overwrites that of an
        // earlier skill in the same test.
        const std::string name = "skill" + std::to_string(++m_numRecords);
        m_world.Record(name, std::move(record));
        // T has to fit the Class in the record. The skill is made without an owner and gets one
        // only afterwards, so it can't ask for mana or weapons while it loads.
        T& skill = m_world.Make<T>(name);
        skill.SetManager(&m_owner);
        return skill;
    }
    Skill& MakeSkill() { return MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 10}}); }

    // Members are destroyed from last to first. Declared before the world, the owner is still
    // there when the world's skills go and sign off from its lists.
    TestOwner m_owner;  // outlives its skills
    TestWorld m_world{{.gameEngine = {{"meleeTargetDistance", 2}, {"meleeAutoTargetDistance", 3}},
                       .records = {{"fighter", {{"Class", "Character"}}}}}};
    // Spawned from m_world and so declared after it. It isn't made the owner's character by
    // itself.
    Character& m_character = m_world.Spawn<Character>("fighter");

private:
    int m_numRecords = 0;
};

}  // namespace GAME
