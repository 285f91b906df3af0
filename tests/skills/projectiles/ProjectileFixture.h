/*
 * Launches projectiles without an attack skill, so that a test decides every detail of the flight
 * and sees what the projectile reports. Launch turns an Aim into a ProjectileInfo that names
 * m_launcher as the skill, and once frames run, the projectile calls back into that launcher,
 * where the tests read the outcome. All launches of a test share the launcher, so its hits pile up
 * until the test clears them.
 */
#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {

// Writes down what its projectiles tell it.
class TestLauncher : public Skill {
    GAME_CLASS(TestLauncher)

public:
    void TargetInformation(const ProjectileInfo& projectile, const WorldCoords&,
                           const std::vector<unsigned>& targets) override {
        // Appended, so the list shows the order of the hits and names a target once for each time
        // it is struck.
        hits.insert(hits.end(), targets.begin(), targets.end());
        hasFumbled = projectile.fumbled;
    }
    void TargetFriendInformation(const ProjectileInfo&, const WorldCoords&,
                                 const std::vector<unsigned>& targets) override {
        // Replaced by each report, unlike the hits.
        friends = targets;
    }

    std::vector<unsigned> hits, friends;
    bool hasFumbled = false;
};

// The hunter throws and shoots at the beasts in his field, from a metre above the ground.
class ProjectileFixture : public BattleFixture {
protected:
    // The tests fill this with designated initializers, which must follow the order of the members
    // here.
    struct Aim {
        unsigned targetId = 0;
        float ahead = 10;  // of the point that is aimed at, in metres
        float height = 1;  // of the launch
        float piercing = 0;
        int duration = 0;  // seconds
        float explosionRadius = 0;
        std::string fragments = "";
        int numFragments = 0;
        unsigned seed = 7;
    };

    // Small, and as fast as an arrow in the hand, unless the record says something else.
    unsigned MakeProjectile(std::vector<LoadTable::Entry> record) {
        const std::pair<const char*, float> usual[] = {
            {"actorRadius", 0.1f}, {"actorHeight", 0.2f}, {"projectileVelocity", 20}, {"projectileDistance", 15}};
        // A usual value is added only if the record lacks the key, so no key appears twice.
        for (const auto& [key, value] : usual)
            if (std::ranges::find(record, key, &LoadTable::Entry::key) == record.end()) record.emplace_back(key, value);
        // The number gives each record a name of its own. One test expects projectile2 in a log
        // message and so depends on the count.
        const std::string name = "projectile" + std::to_string(++m_numProjectiles);
        m_world.Record(name, LoadTable(record));
        return m_world.Make<ProjectileBase>(name).GetObjectId();
    }

    unsigned Launch(std::vector<LoadTable::Entry> record, const Aim& aim) {
        const unsigned id = MakeProjectile(std::move(record));
        Launch(*ObjectManager::GetObject<ProjectileBase>(id), aim);
        return id;
    }
    // The modifiers are added between LoadInfo and ProjectileGo, so they are in place before the
    // projectile can hit anything. The first carries the explosion and the fragments under the
    // launcher's id; the others carry no more than their skill's id.
    void Launch(ProjectileBase& projectile, const Aim& aim, const std::vector<const Skill*>& otherSkills = {}) {
        WorldVec3 hand = At(0, 0);
        hand.TranslateInRegion({0, aim.height, 0});
        ProjectileInfo info;
        info.skillId = m_launcher.GetObjectId();
        info.ownerId = m_hunter->GetObjectId();
        info.launchCoords = WorldCoords(hand);
        info.targetId = aim.targetId;
        info.targetPoint = At(0, aim.ahead);
        info.factions = m_hunter->GetFactionPack();
        info.piercingChance = aim.piercing;
        info.duration = aim.duration;
        projectile.LoadInfo(info, aim.seed);
        projectile.AddProjectileModifier({.skillId = info.skillId,
                                          .explosionRadius = aim.explosionRadius,
                                          .fragmentsName = aim.fragments,
                                          .fragmentsMin = aim.numFragments,
                                          .fragmentsMax = aim.numFragments});
        for (const Skill* skill : otherSkills) projectile.AddProjectileModifier({.skillId = skill->GetObjectId()});
        projectile.ProjectileGo();
    }

    static bool Exists(unsigned id) { return ObjectManager::GetObject(id) != nullptr; }
    // How many milliseconds pass until it is gone; 0: it is still there after ten seconds.
    int WaitForEnd(unsigned id) {
        // The frame in which it vanishes is counted, so one that is gone before the call yields a
        // single frame, not 0.
        for (int ms = TestWorld::kFrameMs; ms <= 10000; ms += TestWorld::kFrameMs) {
            m_world.Frame();
            if (!Exists(id)) return ms;
        }
        return 0;
    }

    TestLauncher& m_launcher = Learn<TestLauncher>({{"Class", "TestLauncher"}, {"skillMaxLevel", 1}});

private:
    int m_numProjectiles = 0;
};

}  // namespace GAME
