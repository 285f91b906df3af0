/*
 * Checks sounds, boss music and the course of the day through the engine's own managers. A sound
 * counts as heard while the sound manager has a voice for its record, so nothing depends on real
 * audio output. The tests move time on with Frame and Frames, whose lengths are in milliseconds.
 * The fixture records two packs of 2 seconds each and one plain actor, which serves as wolf, boss
 * and player alike.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/sound/Jukebox.h"
#include "engine/sound/SoundEntity.h"
#include "engine/sound/SoundManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        world.Record("growl", {{"Class", "SoundPak"}, {"length", 2}});
        world.Record("hum", {{"Class", "SoundPak"}, {"length", 2}});
        world.Record("wolf", {{"Class", "Actor"}});
    }

    // Follows the order of the manager's voices, which ElementsAre compares item by item. A record
    // appears once for each of its voices.
    std::vector<std::string> Heard() const {
        std::vector<std::string> records;
        for (const Voice& voice : gEngine->GetSoundManager()->GetVoices()) records.push_back(voice.record);
        return records;
    }

    TestWorld world;
};

TEST_F(SoundTest, APackIsHeardForItsLengthAndALoopUntilItIsStopped) {
    SoundPak& growl = world.Make<SoundPak>("growl");
    SoundPak& hum = world.Make<SoundPak>("hum");
    growl.Play(WorldVec3());
    EXPECT_THAT(Heard(), IsEmpty()) << "no place, no sound";
    growl.Play(world.At(5, 5));
    hum.Play(world.At(5, 5), true);
    // One millisecond short of the 2 seconds, so both still sound. The long frame that follows
    // ends the growl but not the loop.
    world.Frame(1999);
    EXPECT_THAT(Heard(), ElementsAre("growl", "hum"));
    world.Frame(60000);
    EXPECT_FALSE(growl.IsPlaying());
    EXPECT_THAT(Heard(), ElementsAre("hum"));
    hum.Stop();
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(SoundTest, ADestroyedPackEndsItsLoopsAndLetsTheRestRunOut) {
    SoundPak& once = world.Make<SoundPak>("growl");
    SoundPak& looping = world.Make<SoundPak>("hum");
    SoundPak& fading = world.Make<SoundPak>("hum");
    // Without any argument the pack does sound, unlike with an empty WorldVec3.
    once.Play();
    looping.Play(world.At(5, 5), true);
    fading.Play(world.At(5, 5), true);
    fading.FadeLastPlayedSound(250);
    for (SoundPak* pack : {&once, &looping, &fading}) ObjectManager::DestroyObject(pack);
    // The hum that is left is the fading one, as the other loop ended with its pack. It goes once
    // its 250 ms are over, while the growl still has most of its 2 seconds to run.
    EXPECT_THAT(Heard(), ElementsAre("growl", "hum"));
    world.Frame(250);
    EXPECT_THAT(Heard(), ElementsAre("growl"));
}

TEST_F(SoundTest, TheNextSoundOfAPackEndsItsLoop) {
    SoundPak& hum = world.Make<SoundPak>("hum");
    hum.Play(world.At(5, 5), /*loop=*/true);
    hum.Play(world.At(6, 6), /*loop=*/true);
    EXPECT_THAT(Heard(), ElementsAre("hum"));
    // The first of these ends the loop. The second leaves the first alone, since that one doesn't
    // loop, so two voices remain and both run out.
    hum.Play();
    hum.Play();
    EXPECT_THAT(Heard(), ElementsAre("hum", "hum")) << "what sounds once runs out";
    world.Frame(60000);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(SoundTest, ASoundFollowsItsObjectWhileThatExists) {
    Actor& wolf = world.Spawn<Actor>("wolf", {5, 0, 5});
    SoundPak& growl = world.Make<SoundPak>("growl");
    growl.Play(wolf.GetCoords());
    growl.Track(wolf.GetObjectId());
    wolf.SetCoords(WorldCoords(world.At(9, 5)));
    world.Frame();
    EXPECT_EQ(gEngine->GetSoundManager()->GetVoices()[0].position, world.At(9, 5));
    ObjectManager::DestroyObject(&wolf);
    world.Frame();
    // With its object gone, the voice stays at the last place it followed the wolf to.
    EXPECT_EQ(gEngine->GetSoundManager()->GetVoices()[0].position, world.At(9, 5));
}

TEST_F(SoundTest, ASoundEntityRemovesItselfOnceSilent) {
    Actor& wolf = world.Spawn<Actor>("wolf", {5, 0, 5});
    auto* sound = ObjectManager::CreateObject<SoundEntity>("SoundEntity");
    // Taken now because the entity deletes itself later. From then on the pointer must not be
    // used, while a lookup by id simply finds nothing.
    const unsigned id = sound->GetObjectId();
    sound->SetSoundPak("growl");
    sound->StartPlaying(false);
    sound->MakeSelfDeletingChild();
    wolf.Attach(sound, {}, Name::noName, false, false);
    world.Frame(1000);
    EXPECT_THAT(Heard(), ElementsAre("growl"));
    EXPECT_TRUE(ObjectManager::GetObject(id));
    // Brings the time to 4 seconds, well past the pack's 2.
    world.Frames(3, 1000);
    EXPECT_FALSE(ObjectManager::GetObject(id));
}

TEST_F(SoundTest, BossMusicGoesOnWhileItIsAskedFor) {
    Jukebox& jukebox = *gEngine->GetJukebox();
    // The id tells whether the music went on or began anew, which the record's name can't show.
    // There must be a voice when this is called.
    const auto voice = [] { return gEngine->GetSoundManager()->GetVoices()[0].id; };
    jukebox.PlayBossMusic("hum");
    const unsigned first = voice();
    jukebox.PlayBossMusic("hum");
    EXPECT_EQ(voice(), first);
    jukebox.PlayBossMusic("growl");
    EXPECT_THAT(Heard(), ElementsAre("growl"));
    jukebox.StopBossMusic();
    EXPECT_FALSE(jukebox.IsPlayingBossMusic());
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(SoundTest, TheBossIsNearWithinFiftyMetresInTheWorld) {
    const AmbianceManager& ambiance = *gEngine->GetAmbianceManager();
    Actor& boss = world.Spawn<Actor>("wolf", {100, 0, 100});
    // Exactly 50 from the boss, which still counts as near; 51 no longer does.
    Actor& player = world.Spawn<Actor>("wolf", {150, 0, 100});
    EXPECT_FALSE(ambiance.TargetIsInBossMusicZone());
    gEngine->GetJukebox()->SetTrackedBoss(boss.GetObjectId());
    gEngine->GetJukebox()->SetTrackedPlayer(player.GetObjectId());
    EXPECT_TRUE(ambiance.TargetIsInBossMusicZone());
    player.SetCoords(WorldCoords(world.At(151, 100)));
    EXPECT_FALSE(ambiance.TargetIsInBossMusicZone());
    // At distance 0 only the boss's removal from the world can make the answer false.
    player.SetCoords(boss.GetCoords());
    gEngine->GetWorld()->RemoveEntity(&boss);
    EXPECT_FALSE(ambiance.TargetIsInBossMusicZone());
}

TEST_F(SoundTest, TheSunRisesAndSets) {
    AmbianceManager& ambiance = *gEngine->GetAmbianceManager();
    world.Frames(10, 100000);
    EXPECT_EQ(ambiance.GetTime(), 0.5f) << "time stands still until a day has a length";
    // An hour is 24,000,000 / 24 = 1,000,000 ms, which is ten of the frames used here.
    ambiance.SetDayLength(24'000'000);
    // Time is a fraction of the day, and 1 is midnight.
    ambiance.SetTime(1);
    EXPECT_FALSE(ambiance.GetIsDay());
    world.Frames(61, 100000);  // six hours and a little
    EXPECT_TRUE(ambiance.GetIsDay());
    // 61 + 120 = 181 frames make 18.1 hours, just after sunset.
    world.Frames(120, 100000);
    EXPECT_FALSE(ambiance.GetIsDay());
    world.Frames(60, 100000);
    // 241 frames make 24.1 hours. The clock has wrapped round, which leaves 0.1 / 24 = 1 / 240 of
    // a day.
    EXPECT_NEAR(ambiance.GetTime(), 1 / 240.0, 0.0001);
}

}  // namespace GAME
