/*
 * Follows objects through ObjectManager from a named record to freed memory: creation, loading,
 * lookup by id, destruction and the freeing that a frame brings. Witness writes its end into a
 * static diary shared between tests, so those that read it clear it first. TestWorld takes
 * records, runs frames and collects log lines. The last two tests add a worker thread, to see that
 * found objects stay usable while the game thread destroys them.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <functional>
#include <thread>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::ElementsAre;

// Tells what happens to it, and does what a test asks for at that moment.
class Witness : public Object {
    GAME_CLASS(Witness)

public:
    // Both getters already answer here, before Load, so id and name have to be in place before
    // this part of the object is built.
    Witness() : idInConstructor(GetObjectId()), nameInConstructor(GetObjectName()) {}
    ~Witness() override {
        diary.push_back("freed " + GetObjectName());
        if (onFree) onFree();
    }
    // The steps are ordered: the lookup comes before diesInLoad, since a destroyed object is no
    // longer found by its id. A record without a part creates nothing and logs nothing. Making a
    // part here nests one load inside another, which is how the tests build circles.
    void Load(const LoadTable& record) override {
        life = record.GetInt("life");
        isFoundInLoad = ObjectManager::GetObject<Witness>(GetObjectId()) == this;
        if (record.GetBool("diesInLoad")) ObjectManager::DestroyObject(this);
        const Object* part = ObjectManager::CreateObjectFromFile(record.GetString("part"));
        if (part) partId = part->GetObjectId();
        if (record.GetBool("loadsAgain")) ObjectManager::LoadObjectData(this);
    }
    void OnDestroy() override {
        Object::OnDestroy();
        diary.push_back("destroyed " + GetObjectName());
        if (onDestroy) onDestroy();
    }

    unsigned idInConstructor;
    std::string nameInConstructor;
    // Stays -1 until Load runs, which lets a test recognise an object that was made but not
    // loaded.
    int life = -1;
    // 0 means that no part was made; DestroyObject does nothing when given 0.
    unsigned partId = 0;
    bool isFoundInLoad = false;
    std::function<void()> onDestroy, onFree;

    static inline std::vector<std::string> diary;
};
REGISTER_CLASS(Witness, Object)

class YoungWitness : public Witness {
    GAME_CLASS(YoungWitness)
};
REGISTER_CLASS(YoungWitness, Witness)

class Bystander : public Object {
    GAME_CLASS(Bystander)
};
REGISTER_CLASS(Bystander, Object)

class Idea : public Witness {
    GAME_CLASS(Idea)
};
REGISTER_ABSTRACT_CLASS(Idea, Witness)

class ObjectManagerTest : public testing::Test {
protected:
    ObjectManagerTest() {
        Witness::diary.clear();
        world.Record("first", {{"Class", "Witness"}, {"life", 50}});
        world.Record("second", {{"Class", "Witness"}});
        world.Record("young", {{"Class", "YoungWitness"}});
        world.Record("other", {{"Class", "Bystander"}});
    }

    TestWorld world;
};

TEST_F(ObjectManagerTest, ObjectKnowsItselfFromTheBeginning) {
    const Witness& witness = world.Make<Witness>("First");
    EXPECT_NE(witness.GetObjectId(), 0u);
    EXPECT_EQ(witness.idInConstructor, witness.GetObjectId());
    EXPECT_EQ(witness.nameInConstructor, "First");  // as it was asked for, not as the record is spelled
    EXPECT_TRUE(witness.isFoundInLoad);
    EXPECT_EQ(witness.life, 50);
}

TEST_F(ObjectManagerTest, LaterLoadReadsTheOwnRecord) {
    // The false leaves Load out, so life keeps its -1 until LoadObjectData reads the record.
    auto* witness = ObjectManager::CreateObjectFromFile<Witness>("first", 0, false);
    EXPECT_EQ(witness->life, -1);
    ObjectManager::LoadObjectData(witness);
    EXPECT_EQ(witness->life, 50);
    ObjectManager::DestroyObject(witness);
}

TEST_F(ObjectManagerTest, LookUpGivesOnlyTheAskedClass) {
    const unsigned young = world.Make<YoungWitness>("young").GetObjectId();
    const unsigned first = world.Make<Witness>("first").GetObjectId();
    EXPECT_NE(ObjectManager::GetObject<Object>(young), nullptr);
    EXPECT_NE(ObjectManager::GetObject<Witness>(young), nullptr);
    EXPECT_NE(ObjectManager::GetObject<YoungWitness>(young), nullptr);
    EXPECT_EQ(ObjectManager::GetObject<YoungWitness>(first), nullptr);
    EXPECT_EQ(ObjectManager::GetObject<Bystander>(first), nullptr);
    // None of these belongs to an object: 0 stands for no object, 3 lies below the first id given
    // out, and first was the last one made, so first + 1 is still free.
    for (const unsigned id : {0u, 3u, first + 1, first + 5000, 0xFFFFFFFFu})
        EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << id;
}

TEST_F(ObjectManagerTest, RefusedCreationsSayWhy) {
    world.Record("classless", {{"life", 1}});
    world.Record("idea", {{"Class", "Idea"}});
    world.Record("hasty", {{"Class", "Witness"}, {"diesInLoad", true}});
    const unsigned taken = world.Make<Witness>("first").GetObjectId();
    // A null log means that the refusal must be silent, as for an empty record name or an object
    // that destroys itself while loading. Id 3 is refused although no object here has it.
    const struct {
        const char* record;
        unsigned id;
        const char* log;
    } kCases[] = {
        {"", 0, nullptr},
        {"hasty", 0, nullptr},
        {"missing", 0, "Unable to create object \"missing\", there is no such record."},
        {"classless", 0, "Unable to create object \"classless\", class \"\" is not registered."},
        {"idea", 0, "Unable to create object \"idea\", class Idea is abstract."},
        {"first", taken, "is in use."},
        {"first", 3, "ObjectID 3 is in use."},
        {"other", 0, "Attempt to CreateObjectFromFile 'other', requested class Witness, object was class Bystander"},
    };
    for (const auto& [record, id, log] : kCases) {
        // Clearing for each case makes the size below count the lines of this case alone: a
        // refusal that logs must do so exactly once.
        world.ClearLogs();
        const unsigned count = ObjectManager::GetNumObjects();
        EXPECT_EQ(ObjectManager::CreateObjectFromFile<Witness>(record, id), nullptr) << record;
        EXPECT_EQ(ObjectManager::GetNumObjects(), count) << record;
        EXPECT_EQ(world.GetLog().size(), log ? 1u : 0u) << record;
        EXPECT_TRUE(!log || world.HasLogged(log)) << record;
    }
    EXPECT_EQ(ObjectManager::CreateObject<Witness>("Nobody"), nullptr);
    EXPECT_TRUE(world.HasLogged("Unable to create object \"Nobody\", class is not registered."));
}

TEST_F(ObjectManagerTest, NothingIsMadeOfAnotherClass) {
    EXPECT_EQ(ObjectManager::CreateObjectFromFile<Bystander>("first"), nullptr);
    EXPECT_EQ(ObjectManager::CreateObject<Bystander>("Witness"), nullptr);
    world.Frame();
    EXPECT_THAT(Witness::diary, testing::IsEmpty());
}

TEST_F(ObjectManagerTest, RecordThatLeadsBackToItselfIsRefusedWithOneLine) {
    world.Record("snake", {{"Class", "Witness"}, {"part", "SNAKE"}});
    world.Record("hen", {{"Class", "Witness"}, {"part", "egg"}});
    world.Record("egg", {{"Class", "Witness"}, {"part", "hen"}});
    world.Record("echo", {{"Class", "Witness"}, {"loadsAgain", true}});
    // The number counts the objects that stay in spite of the refusal. Snake is made and its part
    // refused: 1. Hen makes egg, and egg's request for another hen is refused: 2. Echo has no part
    // but loads itself again, which is refused: 1.
    for (const auto& [record, numMade] : {std::pair{"snake", 1u}, {"hen", 2u}, {"echo", 1u}}) {
        for (const bool loadsLater : {false, true}) {
            world.ClearLogs();
            const unsigned numBefore = ObjectManager::GetNumObjects();
            // With loadsLater the circle is entered through LoadObjectData instead of creation,
            // and has to be noticed there just the same.
            auto* witness = ObjectManager::CreateObjectFromFile<Witness>(record, 0, !loadsLater);
            ASSERT_NE(witness, nullptr) << record;
            if (loadsLater) ObjectManager::LoadObjectData(witness);
            EXPECT_EQ(ObjectManager::GetNumObjects(), numBefore + numMade) << record;
            EXPECT_EQ(world.CountLogged("leads back to itself"), 1) << record;
            ObjectManager::DestroyObject(witness->partId);
            ObjectManager::DestroyObject(witness);
        }
    }
}

TEST_F(ObjectManagerTest, ObjectOfAClassNeedsNoRecord) {
    auto* witness = ObjectManager::CreateObject<Witness>("YoungWitness");
    ASSERT_NE(witness, nullptr);
    EXPECT_STREQ(witness->GetRTTIClassInfo()->GetName(), "YoungWitness");
    EXPECT_EQ(ObjectManager::GetObject(witness->GetObjectId()), witness);
    EXPECT_EQ(witness->GetObjectName(), "");
    ObjectManager::DestroyObject(witness);
}

TEST_F(ObjectManagerTest, DestroyedObjectLivesToTheEndOfTheFrame) {
    auto& first = world.Make<Witness>("first");
    auto& second = world.Make<Witness>("second");
    const unsigned firstId = first.GetObjectId(), secondId = second.GetObjectId();
    // Runs inside DestroyObject: by then the object is out of the lookup, the other one is still
    // in it, and destroying the object once more from here must not start OnDestroy again.
    first.onDestroy = [&] {
        EXPECT_EQ(ObjectManager::GetObject(firstId), nullptr);
        EXPECT_EQ(ObjectManager::GetObject(secondId), &second);
        ObjectManager::DestroyObject(&first);
    };
    // Runs while the frame is freeing objects. The second object must be taken into the same pass,
    // so that one Frame yields all the remaining diary entries.
    first.onFree = [&] { ObjectManager::DestroyObject(secondId); };

    ObjectManager::DestroyObject(firstId);
    ObjectManager::DestroyObject(firstId);
    ObjectManager::DestroyObjectEx(&first);
    ObjectManager::DestroyObject(nullptr);
    ObjectManager::DestroyObject(0u);
    EXPECT_EQ(first.life, 50);
    EXPECT_THAT(Witness::diary, ElementsAre("destroyed first"));

    world.Frame();
    EXPECT_THAT(Witness::diary, ElementsAre("destroyed first", "freed first", "destroyed second", "freed second"));
}

TEST_F(ObjectManagerTest, OwnerMayCallOnDestroyItself) {
    auto& witness = world.Make<Witness>("first");
    // A direct call does not take the object out of the lookup. The later DestroyObject does that
    // but leaves out a second OnDestroy, hence the single "destroyed" entry.
    witness.OnDestroy();
    EXPECT_EQ(ObjectManager::GetObject(witness.GetObjectId()), &witness);
    ObjectManager::DestroyObject(&witness);
    world.Frame();
    EXPECT_THAT(Witness::diary, ElementsAre("destroyed first", "freed first"));
}

TEST_F(ObjectManagerTest, IdsFollowEachOtherAndCarryTheirHost) {
    world.Record("whole", {{"Class", "Witness"}, {"part", "second"}});
    // The host takes the top four bits and the running number the other 28: host 9 with 0x0FFFFFFE
    // gives 0x9FFFFFFE.
    ObjectManager::SetHostID(9, 0x0FFFFFFE);
    const Witness& last = world.Make<Witness>("first");
    EXPECT_EQ(last.GetObjectId(), 0x9FFFFFFEu);
    const unsigned reserved = ObjectManager::CreateObjectID();
    EXPECT_EQ(reserved, 0x9FFFFFFFu);

    // Round the end, past the small codes and an id that is in use, parts right behind their whole.
    ASSERT_NE(ObjectManager::CreateObjectFromFile<Witness>("second", 0x90000004), nullptr);
    // After 0x0FFFFFFF the number is 0 again; 0 to 3 are skipped and 4 is taken, so whole gets 5.
    // Its id is fixed before Load makes the part, which therefore gets 6.
    const Witness& whole = world.Make<Witness>("whole");
    EXPECT_EQ(whole.GetObjectId(), 0x90000005u);
    EXPECT_EQ(whole.partId, 0x90000006u);
    EXPECT_NE(ObjectManager::CreateObjectFromFile<Witness>("first", reserved), nullptr);
    for (const unsigned id : {0x90000004u, whole.partId, reserved}) ObjectManager::DestroyObject(id);
}

// Many come and go while some stay: nobody is lost, and nobody's place is found by another's id.
TEST_F(ObjectManagerTest, FindsEverybodyAmongThousands) {
    std::vector<Object*> staying;
    for (int i = 0; i < 20000; ++i) {
        Object* object = ObjectManager::CreateObjectFromFile("other");
        if (i % 700 == 0)
            staying.push_back(object);
        else
            ObjectManager::DestroyObject(object);
        if (i % 1000 == 0) world.Frame();
    }
    // The last frame ran at 19000, and 998 objects were destroyed after it. They still wait to be
    // freed but must not be counted; what counts are the 29 that stay, 0 to 19600 in steps of 700.
    EXPECT_EQ(ObjectManager::GetNumObjects(), staying.size());
    EXPECT_EQ(ObjectManager::GetNumObjectsMade(), 20000u);
    for (Object* object : staying) {
        EXPECT_EQ(ObjectManager::GetObject(object->GetObjectId()), object);
        // The next id went to an object that was destroyed, since those that stay are 700 apart.
        EXPECT_EQ(ObjectManager::GetObject(object->GetObjectId() + 1), nullptr);
        ObjectManager::DestroyObject(object);
    }
}

TEST(ObjectManagerEndTest, EngineNamesWhatIsLeftOver) {
    Witness::diary.clear();
    std::string log;
    {
        Engine engine({.dataFolder = "", .userFolder = "/dev/null", .workerThread = false});
        // The expected line comes while the engine is torn down, so log is declared outside the
        // block and outlives it.
        engine.GetLog().SetListener([&](int, std::string_view text) { log += text; });
        ObjectManager::AddRecord("forgotten", {{"Class", "Witness"}});
        ObjectManager::CreateObjectFromFile("forgotten", 77);
    }
    EXPECT_EQ(log, "Object 77 \"forgotten\" of class Witness is left over.");
    EXPECT_THAT(Witness::diary, ElementsAre("destroyed forgotten", "freed forgotten"));

    // The next game begins anew, without the records of the last.
    Engine engine({.dataFolder = "", .userFolder = "/dev/null", .workerThread = false});
    EXPECT_EQ(ObjectManager::LoadTableFile("forgotten"), nullptr);
    EXPECT_EQ(ObjectManager::CreateObjectID(), 4u);
}

struct FunctionJob : IAsyncJob {
    explicit FunctionJob(std::function<void()> work) : work(std::move(work)) {}
    void Run() override {
        work();
        // Set last, so a thread that reads true also sees everything the work wrote, such as the
        // list of made ids in the last test.
        isDone = true;
    }
    std::function<void()> work;
    std::atomic<bool> isDone = false;
};

TEST(ObjectManagerWorkerTest, WhatAJobHasFoundLivesUntilItEnds) {
    Witness::diary.clear();
    TestWorld world({.workerThread = true});
    world.Record("first", {{"Class", "Witness"}, {"life", 50}});
    const unsigned id = world.Make<Witness>("first").GetObjectId();

    // Two flags keep the threads in step: the job holds its pointer before the object is
    // destroyed, and reads through it after the frames have run. Without the first wait the lookup
    // could come too late and give null.
    std::atomic<bool> isFound = false, isDestroyed = false;
    FunctionJob job([&] {
        const auto* witness = ObjectManager::GetObject<Witness>(id);
        isFound = true;
        while (!isDestroyed) std::this_thread::yield();
        EXPECT_EQ(witness->life, 50);
    });
    gEngine->GetAsyncWorker()->AddJob(&job);
    while (!isFound) std::this_thread::yield();
    ObjectManager::DestroyObject(id);
    // With no job running, one frame would have freed the witness; three show that it waits.
    world.Frames(3);
    EXPECT_THAT(Witness::diary, ElementsAre("destroyed first"));
    // How many more frames the freeing takes depends on when the job ends, so the loop runs until
    // the second entry appears.
    isDestroyed = true;
    while (Witness::diary.size() == 1) world.Frame();
    EXPECT_TRUE(job.isDone);
}

// The worker makes, finds and destroys objects while the game thread does the same.
TEST(ObjectManagerWorkerTest, WorkerUsesObjectsBesideTheGame) {
    TestWorld world({.workerThread = true});
    world.Record("other", {{"Class", "Bystander"}});
    std::vector<unsigned> targets;
    for (int i = 0; i < 200; ++i) targets.push_back(world.Make<Bystander>("other").GetObjectId());

    std::vector<unsigned> made;
    std::atomic<int> found = 0;
    FunctionJob job([&] {
        for (int round = 0; round < 50; ++round) {
            for (const unsigned id : targets) {
                const auto* object = ObjectManager::GetObject<Bystander>(id);
                // The game thread destroys targets meanwhile, so null is an ordinary result here.
                // A pointer that was found stays readable for the rest of the job.
                if (object && object->GetObjectName() == "other") ++found;
            }
            made.push_back(ObjectManager::CreateObjectFromFile("OTHER")->GetObjectId());
            ObjectManager::DestroyObject(ObjectManager::CreateObjectFromFile("other"));
        }
    });
    gEngine->GetAsyncWorker()->AddJob(&job);
    while (found == 0) std::this_thread::yield();
    for (const unsigned id : targets) {
        ObjectManager::DestroyObject(id);
        ObjectManager::DestroyObject(ObjectManager::CreateObjectFromFile("other"));
        // A frame after each destruction lets freeing run beside the worker's lookups again and
        // again, not once at the end.
        world.Frame();
    }
    while (!job.isDone) world.Frame();

    // The targets and the short-lived objects of both threads are destroyed by now, which leaves
    // the 50 that the worker kept, one per round.
    EXPECT_EQ(ObjectManager::GetNumObjects(), made.size());
    for (const unsigned id : made) {
        EXPECT_NE(ObjectManager::GetObject<Bystander>(id), nullptr);
        ObjectManager::DestroyObject(id);
    }
}

}  // namespace GAME
