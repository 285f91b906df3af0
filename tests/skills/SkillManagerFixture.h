/*
 * Provides a fighter in a small world, with a controller and a skill manager that decides its own
 * commands, and a skill that notes what is done to it. Tests learn skills from records made on the
 * spot, start them by reference number and send clip events by hand. A hit of TestStrike goes
 * through the skill services and comes back as a target result, so the notes show the whole way
 * and not just the first call. Copies and further fighters share the same world.
 */
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

#include "game/character/Character.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/player/PlayStats.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "tests/TestWorld.h"

namespace GAME {

// Strikes its target at each hit of its clip, and notes what becomes of it. The test may have it do more.
class TestStrike : public SkillActivated {
    GAME_CLASS(TestStrike)

public:
    void Load(const LoadTable& record) override {
        SkillActivated::Load(record);
        m_isChanneled = record.GetBool("channeled");
    }
    // Calls the Update of Skill directly, passing over that of SkillActivated, and then the test's
    // hook if one is set.
    void Update(Character& owner, int elapsedMs) override {
        Skill::Update(owner, elapsedMs);
        if (onUpdate) onUpdate();
    }
    // A refused start also clears isRunning, so a strike that ran before doesn't go on counting as
    // running.
    bool StartAction(Character&, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) override {
        isRunning = canStart;
        return canStart;
    }
    // Notes nothing itself. The target gets into struck only when the result returns through
    // TargetResult, which takes the services to deliver it.
    void HitAction(Character&, const Name&, unsigned targetId, const WorldVec3&) override {
        GetManager().GetSkillServices()->SendTargetResult(this, {targetId}, {});
    }
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override {
        struck.insert(struck.end(), targets.begin(), targets.end());
    }
    // The direct way in, without the services: the target is noted at once, together with the
    // event that caused it.
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3&) override {
        struck.push_back(targetId);
        lastEvent = event;
    }
    void StopSkill(Character&) override { isRunning = false; }
    bool IsChanneled() const override { return m_isChanneled; }
    bool IsRunning() const override { return isRunning; }

    bool canStart = true;
    bool isRunning = false;
    std::vector<unsigned> struck;
    Name lastEvent;
    std::function<void()> onUpdate;

private:
    bool m_isChanneled = false;
};

// A fighter in the world who learns skills, and whose commands this machine decides.
class SkillManagerFixture : public testing::Test {
protected:
    // The controller is attached to the fighter and entered there, so that both know each other,
    // before the manager is made the controlling one.
    Character& SpawnFighter(const Vec3& position = TestWorld::kMiddle) {
        Character& fighter = m_world.Spawn<Character>("fighter", position);
        auto& mind = m_world.Make<ControllerCombat>("mind");
        mind.AttachParent(fighter.GetObjectId());
        fighter.SetControllerId(mind.GetObjectId());
        fighter.GetSkillManager().SetAsControllingManager();
        return fighter;
    }
    // The fighter as another machine gets it.
    Character& SpawnCopy() {
        // Starts as an ordinary fighter without skills, placed apart from the first. Its skills
        // come only from the replicas, so whatever a test finds on it has passed through them.
        Character& copy = SpawnFighter({100, 0, 100});
        m_world.Frame();
        std::vector<SkillReplica> replicas;
        m_skills.GetSkillReplica(replicas);
        copy.GetSkillManager().SetSkillReplica(replicas);
        return copy;
    }

    void Kill(Character& character) {
        // 1000 is far above the 100 life of the record. The frames after it give the death time to
        // take effect before the check.
        character.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute, CombatAttributeType{}}, true, false);
        m_world.Frames(5);
        EXPECT_FALSE(character.IsAlive());
    }

    // Learned from a record of its own.
    template <class T = Skill>
    T& Learn(const std::string& name, LoadTable record, unsigned level = 1) {
        // The record has to be there before the skill is created from it. Its name is also the key
        // by which Get finds the skill again, so it should be used once per test.
        m_world.Record(name, std::move(record));
        unsigned masteryId = 0, parentId = 0;
        m_skills.CreateAndLoadSkill(name.c_str(), level, Skill_Operation::None, masteryId, parentId);
        return Get<T>(name);
    }
    template <class T = Skill>
    T& Get(const std::string& name) {
        T* skill = ObjectManager::GetObject<T>(m_skills.FindSkillId(name.c_str()));
        EXPECT_TRUE(skill) << name;
        return *skill;
    }
    unsigned GetReference(const Skill& skill) { return m_skills.GetSkillReferenceNumber(skill.GetObjectId()); }
    bool Start(const Skill& skill) { return m_skills.StartSkill(GetReference(skill), 0, {}, 1, {}); }
    bool SendClipEvent(const Skill& skill, const char* event, unsigned targetId = 0) {
        return m_skills.HandleSkillAnimationCallback(event, GetReference(skill), targetId, {});
    }

    // Members are initialized in the order of their declaration: SpawnFighter uses m_world, and
    // m_skills is taken from m_fighter, so these three can't change places.
    TestWorld m_world{
        {.records = {{"mind", {{"Class", "ControllerCombat"}}},
                     {"fighter", {{"Class", "Character"}, {"characterLife", 100}, {"characterMana", 100}}}}}};
    Character& m_fighter = SpawnFighter();
    SkillManager& m_skills = m_fighter.GetSkillManager();
};

}  // namespace GAME
