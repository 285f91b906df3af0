#pragma once

#include <string>

#include "tests/monsters/MonsterFixture.h"

namespace GAME {

// Beasts with all their wits, legs and a bite that always hits. They are angry at once at whoever they see.
class FightingFixture : public MonsterFixture {
protected:
    FightingFixture()
        : MonsterFixture({.gameEngine = {{"meleeTargetDistance", 2}, {"monsterSleepAggressionFalloffRate", 0.5}}}) {
        m_world.Record("bite.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}});
        m_world.Record("clip.anm", {{"length", 15}});
        m_world.Record("rules",
                       {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
        m_world.Record("bite", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 10}});
    }

    Monster& SpawnFighter(const Entries& mind = {}, float x = 0, const Entries& record = {},
                          const char* mindClass = "ControllerMonster") {
        Entries body{{"actorRadius", 0.5},
                     {"movementSpeed", 5},
                     {"unarmedAttackIdleAnimation1", "clip.anm"},
                     {"unarmedRunAnimation1", "clip.anm"},
                     {"unarmedWalkAnimation1", "clip.anm"},
                     {"unarmedAttackAnimation1", "bite.anm"},
                     {"unarmedDieAnimation1", "clip.anm"},
                     {"skillName1", "bite"},
                     {"skillLevel1", "1"},
                     {"attackSkillName", "bite"}};
        body.insert(body.end(), record.begin(), record.end());
        Entries thoughts{{"SightAngerRate", 60}, {"InnerSightAngerRate", 60}, {"ForgiveRate", 0}};
        thoughts.insert(thoughts.end(), mind.begin(), mind.end());
        return SpawnBeast(body, thoughts, x, mindClass);
    }

    // Somebody whom every bite hurts, and who does nothing about it.
    Monster& SpawnPrey(float x, const Entries& record = {}) {
        Entries entries{
            {"combatManagerRecord", "rules"}, {"actorRadius", 0.5}, {"controller", AddRecord("WatchfulMind", {})}};
        entries.insert(entries.end(), record.begin(), record.end());
        return SpawnHunter<Monster>(x, entries);
    }

    static std::string GetState(const Monster& monster) {
        const char* name = monster.GetMonsterController()->GetExecutingStateName();
        return name ? name : "";
    }
    // Milliseconds until the condition holds, 20 seconds at most.
    template <class Condition>
    int WaitFor(Condition condition) {
        constexpr int kLongest = 20000;
        int ms = 0;
        for (; ms < kLongest && !condition(); ms += TestWorld::kFrameMs) m_world.Frame();
        return ms;
    }
    int WaitForState(const Monster& monster, const std::string& state) {
        return WaitFor([&] { return GetState(monster) == state; });
    }
    static constexpr int kNever = 20000;

    static float GetPlace(const Character& character) {
        return (character.GetCoords().GetRegionPosition() - TestWorld::kMiddle).x;
    }
};

}  // namespace GAME
