/*
 * Builds boss records on top of shared fighter defaults and spawns them, so that a test states
 * just the entries it cares about. AddSkill registers skill records, Knows turns their names into
 * numbered entries, AddBoss joins these with a body and a controller record, and Place spawns the
 * result at an offset from the middle of the world.
 */
#pragma once

#include <string>

#include "tests/monsters/FightingFixture.h"

namespace GAME {

// Fighters of any class, with skills besides their bite.
class BossFixture : public FightingFixture {
protected:
    BossFixture() { m_world.Record("spark", {{"Class", "FxPak"}}); }

    std::string AddBoss(const char* className, const char* controllerClass, const Entries& controller = {},
                        const Entries& record = {}) {
        const Entries body{{"myFaction", "beasts"},
                           {"factionSurvivors", -100},
                           {"characterLife", 100},
                           {"unarmedSpellCastAnimation1", "bite.anm"},
                           {"unarmedBuffSelfAnimation1", "bite.anm"},
                           {"controller", AddRecord(controllerClass, Join(kQuickToAnger, controller))}};
        return AddRecord(className, Join(Join(kFighter, body), record));
    }
    // Before its first frame.
    template <class T = Monster>
    T& Place(const std::string& record, float x = 0, float z = 0) {
        return m_world.Spawn<T>(record, TestWorld::kMiddle + Vec3{x, 0, z});
    }
    template <class C>
    static C& GetAs(const Monster& monster) {
        return *monster.GetControllerAs<C>();
    }

    // The entries with which a monster has these skills.
    static Entries Knows(std::initializer_list<const char*> skills) {
        Entries entries;
        // The number is raised before its first use, so these skills start at 2: two names give
        // skillName2 and skillName3, with skillLevel2 and skillLevel3 beside them.
        int number = 1;
        for (const char* skill : skills) {
            entries.emplace_back("skillName" + std::to_string(++number), skill);
            entries.emplace_back("skillLevel" + std::to_string(number), "1");
        }
        return entries;
    }
    void AddSkill(const char* name, const char* className, const Entries& record = {}) {
        m_world.Record(name, LoadTable(Join({{"Class", className}, {"skillMaxLevel", 1}}, record)));
    }
};

}  // namespace GAME
