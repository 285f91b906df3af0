/*
 * Puts triggers into a test world, moves players and monsters across their borders, and checks
 * which script hooks are called in which frame. The hooks are small Lua functions that write a
 * sign and an object id into one shared list: + for entering, - for leaving, = for being inside.
 * Hear empties that list, runs a frame and returns the notes as text, while tests over several
 * frames read the list directly. Triggers come from records, so a test states just the entries
 * that differ from the usual ones. One that is left alive would go on adding notes, so tests
 * destroy it before they spawn the next.
 */
#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/world/LevelState.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/quests/AreaTrigger.h"
#include "tests/quests/ScriptableFixture.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

class AreaTriggerTest : public ScriptableTest {
protected:
    static constexpr Vec3 kPlace = TestWorld::kMiddle;

    AreaTriggerTest() {
        // Lua takes a plain function pointer, so the lambda can't capture the fixture, and the
        // notes have to be static. The first argument must be a string: note('+', 7) adds "+7".
        lua_register(gEngine->GetLuaState(), "note", [](lua_State* lua) {
            s_notes.push_back(lua_tostring(lua, 1) + std::to_string(static_cast<unsigned>(lua_tonumber(lua, 2))));
            return 0;
        });
        lua_register(gEngine->GetLuaState(), "destroy", [](lua_State* lua) {
            ObjectManager::DestroyObject(static_cast<unsigned>(lua_tonumber(lua, 1)));
            return 0;
        });
        Run(R"(function enter(id) note('+', id) end
               function leave(id) note('-', id) end
               function inside(id) note('=', id) end)");
        // The list is static and outlives the fixture, so notes of an earlier test are dropped
        // here.
        s_notes.clear();
    }

    // A sphere of 5 metres unless the test says more.
    AreaTrigger& SpawnTrigger(std::vector<LoadTable::Entry> more, const char* className = "PointTrigger") {
        std::vector<LoadTable::Entry> record{{"Class", className}, {"enabled", true},    {"radius", 5},
                                             {"onEnter", "enter"}, {"onLeave", "leave"}, {"onInside", "inside"}};
        // The extra entries go last and must win over the usual ones of the same key: {"enabled",
        // false} here follows {"enabled", true}.
        record.insert(record.end(), more.begin(), more.end());
        // The counter gives each trigger a record of its own, so differing entries don't end up
        // under one name.
        const std::string name = "trigger" + std::to_string(++m_numTriggers);
        world.Record(name, LoadTable(record));
        return world.Spawn<AreaTrigger>(name);
    }
    Player& SpawnAt(const Vec3& offset) {
        Player& player = SpawnMainPlayer();
        Move(player, offset);
        return player;
    }
    void Move(Entity& entity, const Vec3& offset) {
        entity.SetCoords(WorldCoords(WorldVec3(&world.GetRegion(), kPlace + offset)));
    }
    // What scripts hear in the next frame; ids stand as their place in the list.
    std::string Hear(std::initializer_list<const Entity*> known) {
        // Emptied before the frame, so the answer covers this frame alone. The listed entities
        // must still exist after it, as their ids are read then.
        s_notes.clear();
        world.Frame();
        std::string heard;
        for (const std::string& note : s_notes) {
            // Places count from 1, and 0 means an id that is not in the list. With the player
            // listed first, "+" and the player's id become "+1 ", and a stranger would show as "+0
            // ".
            int number = 0, found = 0;
            for (const Entity* entity : known)
                if (++number; std::to_string(entity->GetObjectId()) == note.substr(1)) found = number;
            heard += note[0] + std::to_string(found) + " ";
        }
        return heard;
    }

    inline static std::vector<std::string> s_notes;
    int m_numTriggers = 0;
};

TEST_F(AreaTriggerTest, TheResetPeriodSaysHowOftenSomebodyEnters) {
    constexpr Vec3 kOutside{20, 0, 0};
    Player& player = SpawnAt(kOutside);

    AreaTrigger& always = SpawnTrigger({{"resetPeriod", -1}});
    EXPECT_EQ(Hear({&player}), "");
    // Entering, staying and leaving take a frame each, and the frame of entering has no "=" yet.
    // The second round shows that -1 lets the same player in again at once.
    for (int i = 0; i < 2; ++i) {
        Move(player, {});
        EXPECT_EQ(Hear({&player}), "+1 ");
        EXPECT_EQ(Hear({&player}), "=1 ");
        Move(player, kOutside);
        EXPECT_EQ(Hear({&player}), "-1 ");
    }
    EXPECT_EQ(always.GetState(), AreaTriggerState::Armed);
    ObjectManager::DestroyObject(&always);

    AreaTrigger& later = SpawnTrigger({{"resetPeriod", 0.05}});
    Move(player, {});
    EXPECT_EQ(Hear({&player}), "+1 ");
    Move(player, kOutside);
    EXPECT_EQ(Hear({&player}), "-1 ");
    Move(player, {});
    // A frame lasts 20 ms. Counted from the one in which the player left, these three reach 20, 40
    // and 60 ms, and the fourth lets the player in again.
    EXPECT_EQ(Hear({&player}) + Hear({&player}) + Hear({&player}), "") << "50 ms are over with the third frame";
    EXPECT_EQ(Hear({&player}), "+1 ");
    ObjectManager::DestroyObject(&later);

    // Without a reset period it works once and is gone after the player has left. The id is kept
    // instead of a reference, because the lookup must find nothing.
    const unsigned once = SpawnTrigger({}).GetObjectId();
    EXPECT_EQ(Hear({&player}), "+1 ");
    Move(player, kOutside);
    EXPECT_EQ(Hear({&player}), "-1 ");
    EXPECT_EQ(ObjectManager::GetObject(once), nullptr);

    Move(player, {});
    SpawnTrigger({{"enabled", false}});
    EXPECT_EQ(Hear({&player}), "");
}

TEST_F(AreaTriggerTest, OneThatHasWorkedIsNotBackWhenItsLevelIs) {
    const struct {
        float period;
        unsigned msAway;
        // The numbers add up over the visits, as the notes are not cleared in between. {1, 1, 2,
        // 2} means that somebody entered on the first and the third visit.
        int numEntered[4];  // how often the script has heard of somebody, by visit
    } kCases[] = {{-1, 0, {1, 2, 3, 4}},
                  {0, 0, {1, 1, 1, 1}},
                  {0.1f, 0, {1, 1, 2, 2}},
                  {1, 1000, {1, 2, 3, 4}},
                  {1, 30 * 24 * 3'600'000u, {1, 2, 3, 4}}};
    Region& region = world.GetRegion();
    for (const auto& expected : kCases) {
        world.Record("placed" + std::to_string(expected.period), {{"Class", "PointTrigger"},
                                                                  {"enabled", true},
                                                                  {"radius", 5},
                                                                  {"resetPeriod", expected.period},
                                                                  {"onEnter", "enter"}});
        gEngine->GetWorld()->UnloadLevel(&region);
        // The level's remembered state is dropped while it is unloaded, so the trigger of the case
        // before can't affect this one. The placements are set before the level loads again.
        region.GetLevelState().Forget();
        region.GetLevelState().SetPlacements(
            {{.record = "placed" + std::to_string(expected.period), .coords = {.origin = kPlace}}});
        const auto enterAgain = [&] {
            gEngine->GetWorld()->UnloadLevel(&region);
            // The time jumps while the level is away, so the trigger can't count it frame by
            // frame. The sum is made unsigned, where running over is defined.
            SetGameTime(static_cast<int>(static_cast<unsigned>(GetGameTime()) + expected.msAway));
            gEngine->GetWorld()->LoadLevel(&region);
            SpawnAt({});
            world.Frames(4);  // 80 ms
        };
        s_notes.clear();
        gEngine->GetWorld()->LoadLevel(&region);
        // The trigger gets one frame before the first visit, so even that visit starts by
        // unloading and loading it.
        world.Frame();
        for (const int numEntered : expected.numEntered) {
            enterAgain();
            // The record has no hook but onEnter, so the number of notes is the number of entries.
            EXPECT_EQ(s_notes.size(), numEntered) << expected.period;
        }
    }
}

TEST_F(AreaTriggerTest, ShapesHoldTheirBorders) {
    const struct {
        const char* shape;
        Vec3 offset;
        bool isInside;
    } kCases[] = {
        {"PointTrigger", {0, 0, 5}, true},   {"PointTrigger", {0, 0, 5.1f}, false}, {"PointTrigger", {4, 0, 4}, false},
        {"BoxTrigger", {0, 0, 4}, true},     {"BoxTrigger", {0, 0, 4.1f}, false},   {"BoxTrigger", {1, 0, 4}, true},
        {"BoxTrigger", {1.1f, 0, 0}, false},
    };
    Player& player = SpawnMainPlayer();
    for (const auto& expected : kCases) {
        // The box is turned by a quarter, so its long side lies along z.
        AreaTrigger& trigger = SpawnTrigger({{"extentsX", 4}, {"extentsY", 2}, {"extentsZ", 1}}, expected.shape);
        Coords axes;
        // Right now points along z and forward along -x. The extent of 4 thus applies to z and
        // that of 1 to x. The trigger is turned before its first frame, so the player is tested
        // against the turned box.
        axes.right = {0, 0, 1};
        axes.forward = {-1, 0, 0};
        trigger.SetCoords(WorldCoords(trigger.GetCoords(), axes));
        Move(player, expected.offset);
        EXPECT_EQ(Hear({&player}), expected.isInside ? "+1 " : "")
            << expected.shape << " " << expected.offset.x << " " << expected.offset.z;
        ObjectManager::DestroyObject(&trigger);
    }
}

TEST_F(AreaTriggerTest, RecordAndScriptSayWhoMayEnter) {
    world.Record("records/wolf", {{"Class", "Monster"}});
    world.Record("sheep", {{"Class", "Monster"}});
    Player& player = SpawnAt({});
    Monster& wolf = world.Spawn<Monster>("records/wolf");
    Monster& sheep = world.Spawn<Monster>("sheep");
    // Spawns a trigger with the given entries, listens for one frame and destroys it, so the cases
    // don't disturb each other. In the answer 1 is the player, 2 the wolf and 3 the sheep.
    const auto hear = [&](std::vector<LoadTable::Entry> more) {
        more.push_back({"resetPeriod", -1});
        AreaTrigger& trigger = SpawnTrigger(more);
        const std::string heard = Hear({&player, &wolf, &sheep});
        ObjectManager::DestroyObject(&trigger);
        return heard;
    };
    EXPECT_EQ(hear({}), "+1 ");
    EXPECT_EQ(hear({{"detects", "Players"}}), "+1 ");
    EXPECT_EQ(hear({{"detects", "AnyEntity"}}), "+1 +2 +3 ") << "but not the trigger itself";
    // The name matches "records/wolf" despite its capitals and backslash, and it shuts out the
    // player as well as the sheep.
    EXPECT_EQ(hear({{"detects", "AnyEntity"}, {"detectableNames", {"Records\\Wolf"}}}), "+2 ");

    // The sheep's id is written into the function's text, so the function must be built after the
    // sheep has been spawned.
    Run(("function accept(id) return id == " + std::to_string(sheep.GetObjectId()) + " end").c_str());
    EXPECT_EQ(hear({{"detects", "AnyEntity"}, {"shouldTrigger", "accept"}}), "+3 ");
}

TEST_F(AreaTriggerTest, ASingularOneLetsInOneAtATime) {
    world.Record("wolf", {{"Class", "Monster"}});
    const Monster* wolves[] = {&world.Spawn<Monster>("wolf"), &world.Spawn<Monster>("wolf"),
                               &world.Spawn<Monster>("wolf")};
    SpawnTrigger({{"detects", "AnyEntity"}, {"singular", true}, {"resetPeriod", -1}});
    std::string heard;
    // All three stand inside from the start, yet one is let in per frame: one "+", then "+" with
    // one "=", then "+" with two, and in the fourth frame three "=" alone.
    for (size_t already = 0; already < 4; ++already) {
        heard = Hear({wolves[0], wolves[1], wolves[2]});
        EXPECT_EQ(std::ranges::count(heard, '+'), already < 3 ? 1 : 0);
        EXPECT_EQ(std::ranges::count(heard, '='), static_cast<long>(already)) << "whoever is inside stays inside";
        EXPECT_EQ(std::ranges::count(heard, '-'), 0);
    }
}

TEST_F(AreaTriggerTest, OneThatAScriptHasDestroyedCallsNoMoreHooks) {
    world.Record("sheep", {{"Class", "Character"}});
    for (int i = 0; i < 3; ++i) world.Spawn<Character>("sheep");
    // The hook returns true, so when it serves as shouldTrigger it accepts the entity and destroys
    // the trigger in one go. Even then no "+" may follow.
    Run("function last(id) note('!', id) destroy(trigger) return true end");
    for (const char* hook : {"shouldTrigger", "onEnter", "onInside"}) {
        const AreaTrigger& trigger = SpawnTrigger({{"detects", "AnyEntity"}, {"resetPeriod", -1}, {hook, "last"}});
        Run(("trigger = " + std::to_string(trigger.GetObjectId())).c_str());
        s_notes.clear();
        // Two frames are needed because onInside is first called in the frame after entering. The
        // trigger is gone afterwards, so its reference must not be used any more.
        world.Frames(2);
        const auto last = std::ranges::find_if(s_notes, [](const std::string& note) { return note[0] == '!'; });
        // A distance of 1 means that "!" is the last note. If the hook had not been called at all,
        // the distance would be 0 and the check would fail too.
        EXPECT_EQ(s_notes.end() - last, 1) << hook;
    }
}

TEST_F(AreaTriggerTest, ScriptsMayTakeAwayWhoeverEnters) {
    // Whoever enters is destroyed together with the entity of the next id, while the trigger is
    // still dealing with those it has found.
    Run("function enter(id) note('+', id) destroy(id) destroy(id + 1) end");
    world.Record("sheep", {{"Class", "Character"}});
    const Character& first = world.Spawn<Character>("sheep");
    const Character& second = world.Spawn<Character>("sheep");
    // The hook reaches the second sheep by counting on from the first, so without neighbouring ids
    // the test would say nothing.
    ASSERT_EQ(second.GetObjectId(), first.GetObjectId() + 1);
    SpawnTrigger({{"detects", "AnyEntity"}, {"resetPeriod", -1}});
    // Taken before the frames, since the first sheep no longer exists after them.
    const std::string id = std::to_string(first.GetObjectId());
    world.Frames(3);
    // The destroyed sheep is still reported as leaving, with its old id. The second one, gone
    // before its turn, gets no note.
    EXPECT_THAT(s_notes, ElementsAre("+" + id, "-" + id));
}

}  // namespace GAME
