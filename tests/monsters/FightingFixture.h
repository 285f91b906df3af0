/*
 * Sets up monsters that can fight in a small test world and gives tests the means to watch them.
 * The constructor registers the animations, hit rules and skill that the entry lists name, so
 * SpawnFighter and SpawnPrey can refer to them by record name. A test spawns its characters, then
 * advances the world frame by frame, directly or through WaitFor, and reads states, lives and
 * places in between. Places are metres along x from the middle of the world, both when spawning
 * and in GetPlace.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/monsters/MonsterFixture.h"

namespace GAME {

// Beasts with all their wits, legs and a bite that always hits. They are angry at once at whoever they see.
class FightingFixture : public MonsterFixture {
protected:
    explicit FightingFixture(unsigned seed = 1)
        : MonsterFixture(
              {.seed = seed,
               .gameEngine = {
                   {"meleeTargetDistance", 2}, {"longRange", 12}, {"monsterSleepAggressionFalloffRate", 0.5}}}) {
        // The hit falls on frame 5 of 15, so a bite cut short before that frame lands nothing. The
        // other clip has no callback and merely takes time.
        m_world.Record("bite.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}});
        m_world.Record("clip.anm", {{"length", 15}});
        // The chance to hit is the constant 100 and not a formula over levels or attributes, so
        // luck plays no part in how soon a victim is hurt.
        m_world.Record("rules",
                       {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
        m_world.Record("bite", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 10}});
        m_world.Record("coin", {{"Class", "Item"}, {"cannotPickUp", false}});
    }

    const Entries kFighter{{"actorRadius", 0.5},
                           {"movementSpeed", 5},
                           {"unarmedAttackIdleAnimation1", "clip.anm"},
                           {"unarmedRunAnimation1", "clip.anm"},
                           {"unarmedWalkAnimation1", "clip.anm"},
                           {"unarmedAttackAnimation1", "bite.anm"},
                           {"unarmedDieAnimation1", "clip.anm"},
                           {"skillName1", "bite"},
                           {"skillLevel1", "1"},
                           {"attackSkillName", "bite"}};
    const Entries kQuickToAnger{{"SightAngerRate", 60}, {"InnerSightAngerRate", 60}, {"ForgiveRate", 0}};

    Monster& SpawnFighter(const Entries& mind = {}, float x = 0, const Entries& record = {},
                          const char* mindClass = "ControllerMonster") {
        return SpawnBeast(Join(kFighter, record), Join(kQuickToAnger, mind), x, mindClass);
    }

    // Somebody whom every bite hurts, and who does nothing about it.
    Monster& SpawnPrey(float x, const Entries& record = {}) {
        Entries entries{
            {"combatManagerRecord", "rules"}, {"actorRadius", 0.5}, {"controller", AddRecord("WatchfulMind", {})}};
        entries.insert(entries.end(), record.begin(), record.end());
        return SpawnHunter<Monster>(x, entries);
    }

    static ControllerMonster& GetController(const Monster& monster) { return *monster.GetMonsterController(); }
    static unsigned GetSkill(const Monster& monster, const char* record) {
        return monster.GetSkillManager().FindSkillId(record);
    }
    // Crowd control, as a blow leaves it.
    static void Afflict(Character& character, CombatAttributeType type, float seconds) {
        DurationDamageManager& effects = character.GetCombatManager().GetDurationDamageMgr();
        effects.AddFixedDamage(type, 1, seconds, 0, 0);
        effects.EndAttack();
    }
    // Entries of the same name are not merged: both stay, the one from more behind the other.
    // Tests rely on that order to override a default, as with an actorRadius of 1 after the 0.5 of
    // kFighter.
    static Entries Join(Entries entries, const Entries& more) {
        entries.insert(entries.end(), more.begin(), more.end());
        return entries;
    }
    // Those within 100 metres of the middle.
    template <class T>
    std::vector<T*> FindAll() const {
        std::vector<T*> found;
        GetEntitiesInSphere(found, &m_world.GetRegion(), {TestWorld::kMiddle, 100});
        return found;
    }
    // Walls on all sides of a place, so many metres away; the numbers of their obstacles.
    std::vector<unsigned> FenceIn(float x, float distance) const {
        std::vector<unsigned> walls;
        for (const float side : {-distance, distance}) {
            // The first half extents make a wall along x, the second one along z, and each is
            // shifted across its longer side. With distance 4 the former go to z -4 and +4, the
            // latter to x -4 and +4. The extra 0.1 is half a wall's thickness and closes the
            // corners.
            for (const Vec3& half : {Vec3{distance + 0.1f, 2, 0.1f}, Vec3{0.1f, 2, distance + 0.1f}}) {
                OBBox wall{{}, half};
                wall.frame.origin = TestWorld::kMiddle + Vec3{x, 0, 0};
                (half.x < half.z ? wall.frame.origin.x : wall.frame.origin.z) += side;
                walls.push_back(NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), wall));
            }
        }
        return walls;
    }
    // Tests keep object ids across this call and look the objects up again, since a reference
    // would not outlive an object that goes with its level.
    void ReloadLevel() {
        gEngine->GetWorld()->UnloadLevel(&m_world.GetRegion());
        m_world.Frame();
        gEngine->GetWorld()->LoadLevel(&m_world.GetRegion());
    }

    static std::string GetState(const Monster& monster) {
        const char* name = monster.GetMonsterController()->GetExecutingStateName();
        // A std::string must not be built from a null pointer, so a controller without a state
        // name gives the empty string.
        return name ? name : "";
    }
    static constexpr int kNever = 20000;
    // Milliseconds until the condition holds, 20 seconds at most.
    template <class Condition>
    int WaitFor(Condition condition, int longestMs = kNever) {
        int ms = 0;
        // The condition is asked before each frame, so one that already holds gives 0 and runs no
        // frame. After a timeout the result is at least longestMs, which is why tests check for
        // less than that.
        for (; ms < longestMs && !condition(); ms += TestWorld::kFrameMs) m_world.Frame();
        return ms;
    }
    int WaitForState(const Monster& monster, const std::string& state) {
        return WaitFor([&] { return GetState(monster) == state; });
    }
    const Entries kDropsCoin{{"chanceToEquipMisc1", 10}, {"chanceToEquipMisc1Item1", 1}, {"lootMisc1Item1", "coin"}};

    // Without a player no loot is worth dropping.
    Player& SpawnMainPlayer(float x, const Entries& record = {}) {
        auto& player = SpawnHunter<Player>(x, record);
        // A later call replaces the main player, so whoever was spawned last counts.
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        return player;
    }

    static float GetPlace(const Character& character) {
        return (character.GetCoords().GetRegionPosition() - TestWorld::kMiddle).x;
    }
};

}  // namespace GAME
