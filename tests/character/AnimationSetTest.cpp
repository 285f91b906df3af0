/*
 * Checks which clip an AnimationSet chooses from a record, how fast it plays and which sounds go
 * with it. A plain Actor serves as the puppet: Play lets a set start a clip on it, and Playing
 * reads back the file name, so the tests compare what really runs with what the record asks for.
 * The later tests turn to the names of the types, to AnimationSingle and to AnimationSoundTable,
 * which need no full set.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"
#include "game/inventory/EquipmentTypes.h"
#include "tests/TestWorld.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace GAME {

class AnimationSetTest : public testing::Test {
protected:
    AnimationSetTest() {
        world.Record("puppet", {{"Class", "Actor"}});
        // All clips last one second at normal speed and carry no events, which the first test
        // relies on for its warning.
        for (const char* clip : {"run.anm", "idle.anm", "stab.anm", "slash.anm", "roar.anm"}) {
            world.Record(std::string("clips/") + clip, {{"length", 30}});
        }
        puppet = &world.Spawn<Actor>("puppet");
    }

    // The clip that the puppet plays now, without its folder.
    std::string Playing() const {
        const GraphicsAnim* const clip = puppet->GetCurrentAnimation();
        // Cuts off the six characters of "clips/", so a clip has to be recorded in that folder.
        return clip ? clip->GetName().substr(6) : "";
    }
    // Iteration 0 leaves the choice to the name or, without one, to the weights; from 1 on it
    // picks a clip by its number.
    std::string Play(const AnimationSet& set, AnimationSet_Type type, unsigned iteration = 0,
                     const Name& name = Name::noName) {
        set.PlayAnimation(*puppet, type, name, 1, false, iteration);
        return Playing();
    }

    TestWorld world;
    Actor* puppet;
};

TEST_F(AnimationSetTest, ArmedCharactersMoveLikeUnarmedOnesButStrikeTheirOwnWay) {
    const LoadTable record{{"unarmedRunAnimation1", "clips/run.anm"},
                           {"unarmedAttackAnimation1", "clips/stab.anm"},
                           {"spearAttackAnimation1", "clips/slash.anm"}};
    // Turning in a fight falls back on the attack clip of the same hands. Running falls back on
    // the unarmed clip, but an attack does not: the staff has no attack clip here and gets none,
    // rather than the unarmed stab.
    const struct {
        EquipManager_HandState hands;
        AnimationSet_Type type;
        const char* clip;
    } kCases[] = {
        {EquipManager_HandState::Unarmed, AnimationSet_Type::Run, "run.anm"},
        {EquipManager_HandState::Unarmed, AnimationSet_Type::AttTurnLeft90, "stab.anm"},
        {EquipManager_HandState::Spear, AnimationSet_Type::Run, "run.anm"},
        {EquipManager_HandState::Spear, AnimationSet_Type::Attack, "slash.anm"},
        {EquipManager_HandState::Spear, AnimationSet_Type::AttTurnRight180, "slash.anm"},
        {EquipManager_HandState::Staff, AnimationSet_Type::Attack, ""},
        {EquipManager_HandState::Staff, AnimationSet_Type::AttTurnRight180, ""},
    };
    for (const auto& [hands, type, clip] : kCases) {
        EXPECT_EQ(Play(AnimationSet(record, hands), type), clip)
            << AnimationSet::GetAnimTypeAsText(type) << " with hands " << static_cast<int>(hands);
    }
    // Two of the cases build an unarmed set with this clip, yet the warning comes once. Running
    // hits nobody, so its clip needs no event.
    EXPECT_EQ(world.CountLogged("clips/stab.anm: without an event such as \"RightHandHit\""), 1);
    EXPECT_FALSE(world.HasLogged("clips/run.anm"));
}

TEST_F(AnimationSetTest, PicksClipsByNumberByNameAndByWeight) {
    const LoadTable record{{"unarmedSpecialAnimation1", "clips/stab.anm"},
                           {"unarmedSpecialAnimationWeight1", 0},
                           {"unarmedSpecialAnimation2", "clips/slash.anm"},
                           {"unarmedSpecialAnimation3", "clips/roar.anm"},
                           {"unarmedSpecialAnimationName3", "Rage"}};
    const AnimationSet set(record, EquipManager_HandState::Unarmed);
    constexpr auto kSpecial = AnimationSet_Type::Special;
    EXPECT_EQ(Play(set, kSpecial, 1), "stab.anm");
    EXPECT_EQ(Play(set, kSpecial, 2), "slash.anm");
    // Three clips are counted round, so number 4 is the first again. Asking by number ignores the
    // weight, which is 0 for this one.
    EXPECT_EQ(Play(set, kSpecial, 4), "stab.anm") << "they come in turn";
    EXPECT_EQ(Play(set, kSpecial, 0, "Rage"), "roar.anm");
    EXPECT_EQ(Play(set, kSpecial, 0, "slash"), "slash.anm") << "without a name a clip has that of its file";
    EXPECT_EQ(Play(set, kSpecial, 0, "Dance"), "");

    // The two clips without a weight entry share the draws evenly, so about 200 of 400 are roars.
    // The standard deviation is 10, which makes the tolerance of 50 wide enough for chance.
    int numRoars = 0;
    for (int i = 0; i < 400; ++i) {
        const std::string clip = Play(set, kSpecial);
        ASSERT_NE(clip, "stab.anm") << "it has no weight";
        numRoars += clip == "roar.anm";
    }
    EXPECT_NEAR(numRoars, 200, 50);
}

TEST_F(AnimationSetTest, TellsHowLongAndHowFastAClipPlays) {
    const LoadTable record{{"unarmedAttackAnimation1", "clips/stab.anm"},
                           {"unarmedAttackAnimationSpeed1", 2},
                           {"unarmedWalkAnimation1", "clips/run.anm"},
                           {"unarmedWalkAnimationSpeed1", 0}};
    const AnimationSet set(record, EquipManager_HandState::Unarmed);
    EXPECT_EQ(set.GetAnimSpeed(AnimationSet_Type::Attack), 2);
    // A clip of one second at double speed takes half a second, and the puppet below has the same
    // 500 milliseconds left.
    EXPECT_EQ(set.GetDuration(AnimationSet_Type::Attack), 0.5f);
    // A recorded speed of 0 is replaced by 1, the same that a type without clips reports.
    EXPECT_EQ(set.GetAnimSpeed(AnimationSet_Type::Walk), 1) << "others divide by it";
    EXPECT_EQ(set.GetAnimSpeed(AnimationSet_Type::Run), 1);
    EXPECT_TRUE(set.IsEmpty(AnimationSet_Type::Run));
    Play(set, AnimationSet_Type::Attack);
    EXPECT_EQ(puppet->GetRemainingAnimationTime(), 500);
}

TEST_F(AnimationSetTest, KnowsItsTypesByName) {
    for (int type = 0; type < kNumAnimationTypes; ++type) {
        const auto animation = static_cast<AnimationSet_Type>(type);
        EXPECT_EQ(AnimationSet::GetAnimTextAsType(AnimationSet::GetAnimTypeAsText(animation)), animation);
    }
    // Upper and lower case make no difference, and an unknown text gives None.
    EXPECT_EQ(AnimationSet::GetAnimTextAsType("getupfaceUP"), AnimationSet_Type::GetUpFaceUp);
    EXPECT_EQ(AnimationSet::GetAnimTextAsType("Fly"), AnimationSet_Type::None);
    EXPECT_STREQ(AnimationSet::GetAnimTypeAsText(static_cast<AnimationSet_Type>(43)), "None");
}

TEST_F(AnimationSetTest, ASingleClipKeepsItsFirstOneAndLoopsWhenAsked) {
    AnimationSingle gate;
    EXPECT_FALSE(gate.Load("", 1));
    EXPECT_FALSE(gate.Play(*puppet, Name::noName, 1, false, 0));
    EXPECT_TRUE(gate.Load("clips/idle.anm", 0));
    // The second clip is accepted without an error but does not replace the first, as the play
    // below shows.
    EXPECT_TRUE(gate.Load("clips/run.anm", 3));
    EXPECT_TRUE(gate.Play(*puppet, Name::noName, 1, false, 0));
    EXPECT_EQ(Playing(), "idle.anm");
    // 1100 milliseconds outlast the clip, so it has ended. With 1 as the last argument the same
    // time leaves it playing, since it starts over.
    world.Frame(1100);
    EXPECT_EQ(Playing(), "");
    gate.Play(*puppet, Name::noName, 1, false, 1);
    world.Frame(1100);
    EXPECT_EQ(Playing(), "idle.anm");
}

TEST_F(AnimationSetTest, AnEventPlaysEachOfItsSoundsByChance) {
    for (const char* sound : {"step", "clank", "cough"}) world.Record(sound, {{"Class", "SoundPak"}, {"length", 1}});
    const auto heard = [&] {
        std::vector<std::string> records;
        for (const Voice& voice : gEngine->GetSoundManager()->GetVoices()) records.push_back(voice.record);
        return records;
    };
    AnimationSoundTable sounds;
    sounds.Add("sound1", "step", 100);
    sounds.Add("sound1", "clank", 100);
    // Chances are in percent. Were this a share of one, about ten of the 200 plays would bring a
    // cough.
    sounds.Add("sound1", "cough", 0.05f);
    sounds.Add("sound1", "cough", 0);
    sounds.Add("sound2", "", 100);

    sounds.Play("sound2", puppet->GetCoords());
    EXPECT_THAT(heard(), IsEmpty());
    // No frame runs between the plays, so the voices of all of them can be counted together. Both
    // sounds at 100 are heard each time, as one does not take the place of the other.
    for (int i = 0; i < 200; ++i) sounds.Play("sound1", puppet->GetCoords());
    EXPECT_EQ(std::ranges::count(heard(), "step"), 200);
    EXPECT_EQ(std::ranges::count(heard(), "clank"), 200);
    EXPECT_EQ(std::ranges::count(heard(), "cough"), 0);
}

}  // namespace GAME
