/*
 * Monsters are killed in a small test world, and the tests follow them from Dying to Dead: by a
 * clip, a physical fall, a burst into pieces, or with bones that rise in their place. Spawn builds
 * each monster from a record of its own, Kill deals far more damage than it has life, and the
 * frames run afterwards carry the death onward. One test drives a handler list by hand instead,
 * where ids are assigned before Execute and Reset opens the next life.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/physics/PhysicsUtil.h"
#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;

namespace GAME {

class DeathHandlersTest : public testing::Test {
protected:
    DeathHandlersTest() {
        world.Record("fall.anm", {{"length", 30}, {"callbackNames", {"spawnDeathActor"}}, {"callbackFrames", {15}}});
        world.Record("body.msh", {{"physicsMesh", true}});
        world.Record("bits", {{"Class", "EffectEntity"}, {"emitTime", 1}});
        world.Record("mind", {{"Class", "ControllerCombat"}});
    }

    Monster& Spawn(std::vector<LoadTable::Entry> record) {
        // A test names only the entries it cares about. Life is 10, so the 1000 of Kill overshoots
        // by 990, well over the gib threshold of 50 that one test sets.
        record.insert(record.end(), {{"Class", "Monster"}, {"characterLife", 10}});
        const std::string name = "monster" + std::to_string(++m_numRecords);
        world.Record(name, LoadTable(record));
        Monster& monster = world.Spawn<Monster>(name);
        ControllerCombat& mind = world.Make<ControllerCombat>("mind");
        mind.AttachParent(monster.GetObjectId());
        monster.SetControllerId(mind.GetObjectId());
        world.Frame();
        return monster;
    }
    static void Kill(Character& character) {
        character.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, true);
    }

    TestWorld world;

private:
    int m_numRecords = 0;
};

TEST_F(DeathHandlersTest, ItIsDeadWhenItsLastClipHasEnded) {
    auto& deaths = world.Capture<GameEvent_CreatureDeath>();
    Monster& monster = Spawn({{"unarmedDieAnimation1", "fall.anm"}});
    Kill(monster);
    // The second blow hits a monster that is already dying and must not announce its death again:
    // one event is expected for both.
    Kill(monster);
    world.Frame();
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dying);
    // Three steps of 300 make 900 and leave the clip still running; two more make 1500 and take it
    // past its end.
    world.Frames(3, 300);
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dying);
    world.Frames(2, 300);
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dead);
    EXPECT_EQ(deaths.size(), 1u);
    EXPECT_TRUE(monster.IsInWorld()) << "the body stays";
}

TEST_F(DeathHandlersTest, WithoutAClipItDiesAtOnce) {
    Monster& monster = Spawn({});
    Kill(monster);
    world.Frames(2);
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dead);
}

TEST_F(DeathHandlersTest, APushThrowsTheBodyUntilItRests) {
    Monster& monster = Spawn({{"mesh", "body.msh"}, {"unarmedDieAnimation1", "fall.anm"}});
    // The push has to be set before the blow. It wins over the clip that the record also names, so
    // no animation plays while physics moves the body.
    monster.SetRagdollData({.direction = {1, 0, 0}, .strength = 3}, false);
    Kill(monster);
    world.Frame();
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dying);
    EXPECT_EQ(monster.GetPhysicsSimulation(), 3);
    EXPECT_EQ(monster.GetCurrentAnimation(), nullptr);
    world.Frames(300);
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dead);
    EXPECT_EQ(monster.GetPhysicsSimulation(), 0);
}

TEST_F(DeathHandlersTest, TooStrongABlowTearsItToPieces) {
    Monster& monster = Spawn({{"gibThreshold", 50}, {"gibEffectName", "bits"}, {"unarmedDieAnimation1", "fall.anm"}});
    // The id is taken while the monster exists, because the reference dangles once the object is
    // destroyed.
    const unsigned id = monster.GetObjectId();
    gEngine->RecordCues(true);
    Kill(monster);
    world.Frame();
    EXPECT_EQ(monster.GetVisibility(), Visibility::Invisible);
    world.Frames(3);
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << "nothing is left of the body";
}

// Counts how often it had its turn.
struct LastWish final : DeathHandler {
    explicit LastWish(std::vector<std::string>& log, bool waits) : log(log), waits(waits) {}
    bool NeedsObjectId() const override { return !waits; }
    void Execute(Character&, bool) override { log.push_back("begins with " + std::to_string(m_objectId)); }
    void ExternalEvent(Character&, const std::string& event) override {
        // An event other than "enough" sets the flag back to false. The waiting kind ignores
        // events, as only OthersAreDone finishes it.
        if (!waits) m_isDone = event == "enough";
    }
    bool WaitsForOthers() const override { return waits; }
    void OthersAreDone(Character&) override {
        log.push_back("comes last");
        m_isDone = true;
    }

    // Held by reference, so the log must outlive the handlers; the test declares it before the
    // list for that reason.
    std::vector<std::string>& log;
    bool waits;
};

TEST_F(DeathHandlersTest, AllHandlersHaveTheirTurnOnceALife) {
    Monster& monster = Spawn({});
    std::vector<std::string> log;
    DeathHandlerList handlers(monster);
    handlers.Add(std::make_unique<LastWish>(log, true));
    handlers.Add(std::make_unique<LastWish>(log, false));
    EXPECT_EQ(handlers.CreateObjectIds().size(), 2u);
    // Ids go by position, not by need: the waiting handler in front passes over 7 and keeps 0, the
    // second takes 8, and 9 is left over.
    handlers.AssignObjectIds({7, 8, 9});

    // This event comes before Execute and counts for nothing. The second Execute is ignored too,
    // so each beginning is logged once.
    handlers.ExternalEvent("enough");
    handlers.Execute(false);
    handlers.Execute(false);
    handlers.Update(20);
    EXPECT_FALSE(handlers.IsDone());
    handlers.ExternalEvent("enough");
    handlers.Update(20);
    EXPECT_TRUE(handlers.IsDone());
    EXPECT_THAT(log, ElementsAre("begins with 0", "begins with 8", "comes last"));

    // Without Reset the next Execute would be ignored as well, and "comes last" would remain the
    // final entry.
    handlers.Reset();
    EXPECT_FALSE(handlers.IsDone());
    handlers.AssignObjectIds({5});
    handlers.Execute(false);
    EXPECT_EQ(log.back(), "begins with 0") << "a short packet: any id will do";
}

TEST_F(DeathHandlersTest, BonesRiseWhereAMonsterFell) {
    world.Record("skeleton", {{"Class", "Monster"}, {"characterLife", 10}});
    Monster& monster = Spawn({{"bonesName", "skeleton"}, {"myFaction", "outlaws"}});
    monster.SetCharLevel(12);
    Kill(monster);
    world.Frames(3);
    EXPECT_EQ(monster.GetLifeState(), LifeState::Dead);
    std::vector<Monster*> monsters;
    GetEntitiesInSphere(monsters, &world.GetRegion(), {TestWorld::kMiddle, 5});
    ASSERT_EQ(monsters.size(), 2u);
    // The comparison serves as an index: if the fallen monster is at 0 it yields 1, otherwise 0,
    // so the other one is picked. This holds only for exactly two monsters, hence the ASSERT
    // above.
    const Monster& bones = *monsters[monsters[0] == &monster];
    EXPECT_EQ(bones.GetObjectName(), "skeleton");
    EXPECT_EQ(bones.GetCharLevel(), 12u);
    EXPECT_EQ(bones.GetFaction(), FactionType::Outlaws);
}

}  // namespace GAME
