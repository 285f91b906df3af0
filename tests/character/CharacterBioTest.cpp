/*
 * Checks how CharacterBio keeps life, mana and constitution within limits that change with gear,
 * level and difficulty. Most tests work on a Wearer, whose fields stand for equipment: the test
 * sets them, marks the attributes as changed, and the next frame works out the new limits. What
 * happens to life or mana between the mark and that frame is the hard part, and two tests cover
 * it. Others call Update directly to control the time, or send a bio through a stream or a replica
 * and compare what arrives.
 */
#include <gmock/gmock.h>

#include <limits>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/CheckedStream.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

namespace GAME {

// Wears something that the test changes.
class Wearer : public Character {
    GAME_CLASS(Wearer)
public:
    void ContributeMiscCharAttributes(CharAttributeAccumulator& accumulator) const override {
        // The base class adds its share first, and the fields then come on top of it.
        Character::ContributeMiscCharAttributes(accumulator);
        accumulator.AddValue(CharAttributeType::Life, life);
        accumulator.AddValue(CharAttributeType::Mana, mana);
        accumulator.AddValue(CharAttributeType::ManaLimitReserve, reservedMana);
        accumulator.AddValue(CharAttributeType::ManaLimitReserveReduction, reserveReduction);
    }
    // Sets the bonus and does not add to it: after Wear(50), Wear(100) means 100 more life than
    // the bare character has. The limit itself moves later, when the bio next works out its
    // attributes.
    void Wear(float moreLife) {
        life = moreLife;
        GetBio().AttributesHaveChanged();
    }

    // A test that writes to these fields directly has to call AttributesHaveChanged afterwards, or
    // go through Wear, for the bio to take notice.
    float life = 0;
    float mana = 0;
    float reservedMana = 0;
    float reserveReduction = 0;  // percent
};
// Records can name Wearer as their class only after this.
REGISTER_CLASS(Wearer, Character)

class CharacterBioTest : public testing::Test {
protected:
    // 100 life and mana, and what the test adds.
    Wearer& Spawn(std::vector<LoadTable::Entry> record = {}) {
        record.insert(record.end(), {{"Class", "Wearer"}, {"characterLife", 100}, {"characterMana", 100}});
        const std::string name = "wearer" + std::to_string(++m_numRecords);
        world.Record(name, LoadTable(record));
        Wearer& wearer = world.Spawn<Wearer>(name);
        // A frame of no length brings the limits up to date without any regeneration.
        world.Frame(0);
        return wearer;
    }

    TestWorld world;

private:
    int m_numRecords = 0;
};

TEST_F(CharacterBioTest, LifeFollowsItsLimitUntilSomethingTakesFromIt) {
    Wearer& wearer = Spawn();
    CharacterBio& bio = wearer.GetBio();
    wearer.Wear(50);
    world.Frame();
    // Nothing has been taken yet, so life rises with the limit from 100 to 150. After the loss of
    // 30 it stays at 120 under a limit of 200, and a limit of 100 then cuts it.
    EXPECT_EQ(bio.GetCurrentLife(), 150);
    bio.SubtractLife(30);
    EXPECT_EQ(bio.GetCurrentLife(), 120);
    wearer.Wear(100);
    world.Frame();
    EXPECT_EQ(bio.GetLifeLimit(), 200);
    EXPECT_EQ(bio.GetCurrentLife(), 120) << "a higher limit heals nobody";
    wearer.Wear(0);
    world.Frame();
    EXPECT_EQ(bio.GetCurrentLife(), 100) << "a lower one cuts off what exceeds it";
}

// What a player does in several frames can reach his copy in one.
TEST_F(CharacterBioTest, WhatIsTakenRightAfterTheLimitsChangeComesOffTheNewOnes) {
    using Act = void (*)(CharacterBio&);
    // The act comes before the frame that raises the limits to 150 and 130. A cast has to leave
    // 130 - 30 = 100 mana and not 70, and a reported 110 must not be cut to the old limit of 100.
    const struct {
        const char* what;
        Act act;
        float life, mana;  // what is left of 150 and 130
    } kCases[] = {
        {"a cast", [](CharacterBio& bio) { bio.SubtractMana(30); }, 150, 100},
        {"a wound", [](CharacterBio& bio) { bio.SubtractLife(30); }, 120, 130},
        {"a wound and a cast", [](CharacterBio& bio) { bio.SubtractLife(30), bio.SubtractMana(30); }, 120, 100},
        {"the mana that his machine reports", [](CharacterBio& bio) { bio.SetCurrentMana(110); }, 150, 110},
        {"the life that his machine reports", [](CharacterBio& bio) { bio.SetCurrentLife(110); }, 110, 130},
    };
    for (const auto& [what, act, life, mana] : kCases) {
        Wearer& wearer = Spawn();
        wearer.mana = 30;
        wearer.Wear(50);
        act(wearer.GetBio());
        world.Frame();
        EXPECT_EQ(wearer.GetCurrentLife(), life) << what;
        EXPECT_EQ(wearer.GetCurrentMana(), mana) << what;
        // Life stays put in the mana cases as well, so a change to mana also ends the time in
        // which life follows its limit.
        wearer.Wear(100);
        world.Frame();
        EXPECT_EQ(wearer.GetCurrentLife(), life) << what << ", and a higher limit heals nobody";
    }
}

TEST_F(CharacterBioTest, WhatComesInOneFrameLeavesTheSameAsInSeveral) {
    using Act = void (*)(Wearer&);
    const Act putOn = [](Wearer& wearer) { wearer.Wear(wearer.life + 50); };
    const Act takeOff = [](Wearer& wearer) { wearer.Wear(wearer.life - 50); };
    const Act suffer = [](Wearer& wearer) { wearer.SubtractLife(40, {}, false, false); };
    // More than the bare 100 life but less than the 150 with gear. If the blow were taken from the
    // old limit, he would be dead before the gear counts.
    const Act fallDeep = [](Wearer& wearer) { wearer.SubtractLife(120, {}, false, false); };
    const Act drink = [](Wearer& wearer) { wearer.TakeBonus({.bonusLifePercent = 40}, false, {}); };
    const Act growStronger = [](Wearer& wearer) { wearer.IncrementBaseLife(20); };
    // The order within a frame matters. In the third case 150 - 40 = 110 is cut to 100 when the
    // gear comes off, and the next wound leaves 60. Working with the final limit alone would give
    // 100 - 80 = 20. The potion restores 40 percent of the new limit: 60 + 0.4 * 150 = 120.
    const struct {
        const char* what;
        std::vector<Act> acts;
        float life;
    } kCases[] = {
        {"the new gear saves him", {putOn, fallDeep}, 30},
        {"a wound between two pieces", {putOn, suffer, putOn}, 110},
        {"a wound after he has taken something off", {putOn, suffer, takeOff, suffer}, 60},
        {"a wound without his gear", {putOn, suffer, takeOff, suffer, putOn}, 60},
        {"a potion for the new limit", {suffer, putOn, drink}, 120},
        {"a higher base heals nobody", {putOn, growStronger}, 150},
    };
    for (const auto& [what, acts, life] : kCases) {
        for (const bool inOneFrame : {false, true}) {
            Wearer& wearer = Spawn();
            for (const Act act : acts) {
                act(wearer);
                // Gives the bio a chance to settle after each act. The other round lets all acts
                // pile up until the frame after the loop.
                if (!inOneFrame) world.Frame(0);
            }
            world.Frame(0);
            EXPECT_EQ(wearer.GetCurrentLife(), life) << what << (inOneFrame ? " in one frame" : " in several");
        }
    }
}

TEST_F(CharacterBioTest, RegeneratesBetweenItsLimits) {
    // Two seconds at 5 would bring 98 to 108, which is cut to the limit of 100. Two seconds at -10
    // would bring 5 to -15, but the loss stops at 1. A life of 0 stays 0 whatever the rate.
    const struct {
        float life, regeneration, seconds, expected;
    } kCases[] = {
        {50, 5, 2, 60}, {98, 5, 2, 100}, {50, -10, 2, 30}, {5, -10, 2, 1},  // hunger kills nobody
        {0, 5, 2, 0},                                                       // and nobody comes back from the dead
    };
    for (const auto& [life, regeneration, seconds, expected] : kCases) {
        Wearer& wearer = Spawn({{"characterLifeRegen", regeneration}});
        wearer.GetBio().SetCurrentLife(life);
        // Called directly, as Update takes milliseconds and the test needs an exact time.
        wearer.GetBio().Update(wearer, static_cast<int>(seconds * 1000));
        EXPECT_FLOAT_EQ(wearer.GetBio().GetCurrentLife(), expected) << life << " with " << regeneration;
    }
}

TEST_F(CharacterBioTest, SlowHealingPaysATenthOfTheLimitASecondAndIsCounted) {
    Wearer& wearer = Spawn();
    CharacterBio& bio = wearer.GetBio();
    bio.SetCurrentLife(50);
    // A tenth of the limit is 10 a second, so the 15 are paid as 10 and then 5, and the third
    // second adds nothing.
    bio.AddLifeSlow(15, PlayStatsLifeType::Potion);
    bio.Update(wearer, 1000);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 60);
    bio.Update(wearer, 1000);
    bio.Update(wearer, 1000);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 65);
    // From 65 there is room for 35 of the 200, and only those count as gained.
    bio.AddLife(200, PlayStatsLifeType::Shrine);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 100);
    bio.Update(wearer, 0);
    EXPECT_FLOAT_EQ(wearer.GetPlayStats().GetLifeGained(PlayStatsLifeType::Potion), 15);
    EXPECT_FLOAT_EQ(wearer.GetPlayStats().GetLifeGained(PlayStatsLifeType::Shrine), 35) << "only what was missing";
}

TEST_F(CharacterBioTest, ConstitutionSpeedsRecoveryUpUntilItIsUsedUp) {
    Wearer& wearer = Spawn({{"characterConstitution", 25}});
    CharacterBio& bio = wearer.GetBio();
    bio.SetCurrentLife(50);
    // Without accelerated recovery constitution does nothing, and this record has no regeneration
    // of its own.
    bio.Update(wearer, 1000);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 50);
    bio.SetAcceleratedLifeRegen(true);
    // Recovery again gives a tenth of the limit a second and takes a point of constitution for
    // each point of life. The 25 points therefore last for 10, 10 and 5 life, and the remaining
    // seconds change nothing.
    bio.Update(wearer, 1000);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 60);
    EXPECT_FLOAT_EQ(bio.GetCurrentConstitution(), 15);
    for (int i = 0; i < 5; ++i) bio.Update(wearer, 1000);
    EXPECT_FLOAT_EQ(bio.GetCurrentLife(), 75);
    EXPECT_FLOAT_EQ(bio.GetCurrentConstitution(), 0);
}

TEST_F(CharacterBioTest, ManaIsGoneAtOnceAndSkillsReserveSomeOfIt) {
    Wearer& wearer = Spawn();
    CharacterBio& bio = wearer.GetBio();
    bio.SubtractMana(30);
    EXPECT_EQ(bio.GetCurrentMana(), 70);
    // 90 exceeds the 70 that are left, so mana stops at 0. These checks run before a frame, since
    // a cost has to be visible at once to whatever is cast next.
    bio.SubtractMana(90);
    EXPECT_EQ(bio.GetCurrentMana(), 0);
    world.Frame();
    EXPECT_EQ(bio.GetCurrentMana(), 0);

    wearer.reservedMana = 40;
    bio.AttributesHaveChanged();
    world.Frame();
    EXPECT_EQ(bio.GetManaReserve(), 40);
    // With 40 of 100 reserved, 60 is all that can be filled, however much is added.
    bio.AddMana(1000);
    EXPECT_EQ(bio.GetCurrentMana(), 60);

    // 240 percent of 40 would turn the reserve into -56. It stops at 0, so that mana cannot grow
    // beyond its limit of 100.
    wearer.reserveReduction = 240;
    bio.AttributesHaveChanged();
    world.Frame();
    EXPECT_EQ(bio.GetManaReserve(), 0);
    bio.AddMana(1000);
    EXPECT_EQ(bio.GetCurrentMana(), 100);
}

// What was saved may exceed the limits until the equipment is back.
TEST_F(CharacterBioTest, RestoredLifeWaitsForTheEquipment) {
    world.Record("wearer", {{"Class", "Wearer"}, {"characterLife", 100}, {"characterLifeRegen", 5}});
    for (const float equipment : {100.0f, 0.0f}) {
        // Made and not spawned through the helper, so no frame runs before the saved life is set.
        Wearer& wearer = world.Make<Wearer>("wearer");
        CharacterBio& bio = wearer.GetBio();
        bio.SetCurrentLife(180);
        // The second would cut 180 to the limit of 100 or add 5 to it, but while the hold lasts
        // neither happens.
        bio.Update(wearer, 1000);
        EXPECT_EQ(bio.GetCurrentLife(), 180);
        wearer.Wear(equipment);
        // Ends the hold and brings the limit up to date without a frame. With 100 more life the
        // limit is 200 and the 180 stay; without equipment they are cut to 100.
        bio.ClearRestorationHold(wearer);
        EXPECT_EQ(bio.GetCurrentLife(), std::min(180.0f, 100 + equipment));
    }
}

TEST_F(CharacterBioTest, ANewBalanceKeepsTheShares) {
    Wearer& wearer = Spawn();
    wearer.GetBio().SubtractLife(75);
    wearer.Wear(300);
    // A quarter of 100 becomes a quarter of 400. Without this call the life would stay at 25, as a
    // higher limit heals nobody.
    wearer.GetBio().BalanceHasChanged();
    world.Frame();
    EXPECT_FLOAT_EQ(wearer.GetBio().GetCurrentLife(), 100);
}

TEST_F(CharacterBioTest, RecordsListValuesByDifficulty) {
    gEngine->GetGameInfo()->SetDifficulty(1);
    Wearer& wearer = Spawn({{"characterStrength", {10, 20, 30}}});
    const auto getStrength = [&] { return wearer.GetBio().GetAttributes().GetValue(CharAttributeType::Strength); };
    EXPECT_EQ(getStrength(), 20);
    // Nobody marks the attributes as changed here; the bio notices the new difficulty by itself in
    // the next frame.
    gEngine->GetGameInfo()->SetDifficulty(2);
    world.Frame();
    EXPECT_EQ(getStrength(), 30);
}

// A spent point counts in each difficulty, also after a load.
TEST_F(CharacterBioTest, ValuesByDifficultyGrowTogether) {
    gEngine->GetGameInfo()->SetDifficulty(1);
    Wearer &hero = Spawn({{"characterStrength", {10, 20, 30}}}), &loaded = Spawn({{"characterStrength", {10, 20, 30}}});
    // Spent at difficulty 1, the 4 points have to raise all three values to 14, 24 and 34.
    hero.GetBio().IncrementBaseAttribute(CharAttributeType::Strength, 4);
    CheckedWriter writer;
    hero.GetBio().WriteProperties(writer);
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    // This one has spent nothing itself, so its 4 points can come only from the save.
    loaded.GetBio().ReadProperties(reader);
    for (const auto& [difficulty, strength] : {std::pair{1u, 24.0f}, {2, 34}, {0, 14}}) {
        gEngine->GetGameInfo()->SetDifficulty(difficulty);
        world.Frame();
        for (const Wearer* wearer : {&hero, &loaded})
            EXPECT_EQ(wearer->GetTotalCharAttribute(CharAttributeType::Strength), strength) << difficulty;
    }
}

// They are factors, and attack speed is a divisor.
TEST_F(CharacterBioTest, SpeedsThatTheRecordLeavesOutAreNormal) {
    const CharacterBio& bio = Spawn({{"characterRunSpeed", 1.5}}).GetBio();
    // Both the full and the base attributes need the default of 1, while a speed that the record
    // does give is left alone.
    for (const CharAttributeAccumulator* accumulator : {&bio.GetAttributes(), &bio.GetBaseAttributes()}) {
        EXPECT_EQ(accumulator->GetValue(CharAttributeType::RunSpeed), 1.5f);
        EXPECT_EQ(accumulator->GetValue(CharAttributeType::AttackSpeed), 1);
        EXPECT_EQ(accumulator->GetValue(CharAttributeType::SpellCastSpeed), 1);
    }
}

TEST_F(CharacterBioTest, AmountsThatAreNoNumbersAreIgnored) {
    // Any sum with this value yields it again, and comparisons with it are false, so a single one
    // let through would spoil a pool for good and slip past the checks of its limits.
    constexpr float kNoNumber = std::numeric_limits<float>::quiet_NaN();
    Wearer& wearer = Spawn({{"characterConstitution", 8}});
    wearer.GetBio().SubtractLife(30);
    // The character and its bio are tried separately, since either can be called.
    wearer.SubtractMana(kNoNumber);
    wearer.GetBio().SubtractMana(kNoNumber);
    Bonus bonus;
    bonus.bonusLifePoints = bonus.bonusManaPoints = bonus.bonusConstitutionPoints = kNoNumber;
    wearer.TakeBonus(bonus, /*itemUsed=*/false, PlayStatsLifeType::Regeneration);
    world.Frame();
    EXPECT_EQ(wearer.GetCurrentLife(), 70);
    EXPECT_EQ(wearer.GetCurrentMana(), 100);
    EXPECT_EQ(wearer.GetBio().GetCurrentConstitution(), 8);
}

TEST_F(CharacterBioTest, FormulasRaiseAttributesWithTheLevel) {
    // At level 4 the life is 100 + 4 * 10 = 140. The second formula lacks an operand, so it is
    // logged and mana keeps its recorded value.
    world.Record("formulas", {{"characterLife", "characterLife + charLevel * 10"}, {"characterMana", "5 +"}});
    Wearer& wearer = Spawn({{"attributeFileName", "formulas"}});
    CharacterBio& bio = wearer.GetBio();
    bio.LevelHasChanged(4);
    world.Frame();
    EXPECT_EQ(bio.GetLifeLimit(), 140);
    EXPECT_EQ(bio.GetManaLimit(), 100) << "a broken formula changes nothing";
    // The original value is the one from the record, before the formula.
    EXPECT_EQ(bio.GetOriginalCharAttribute(CharAttributeType::Life), 100);
    EXPECT_TRUE(world.HasLogged("-=- CharacterBio Equation load failure : characterMana, invalid equation 5 + "));
    EXPECT_TRUE(world.HasLogged("-=- CharacterBio Equation load failure : characterStrength not set "));
    // The failures were provoked on purpose, so they are removed once they have been checked.
    world.ClearLogs();
}

TEST_F(CharacterBioTest, TravelsAndIsSavedWithItsBaseValues) {
    CharacterBio& bio = Spawn({{"characterStrength", 12.5}, {"characterConstitution", 8}}).GetBio();
    bio.IncrementBaseAttribute(CharAttributeType::Life, 20);
    bio.SetCurrentLife(61.5f);
    bio.SetCurrentMana(40);

    CheckedWriter writer;
    bio.WriteProperties(writer);
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    Wearer& loaded = Spawn();
    loaded.GetBio().ReadProperties(reader);
    // Reading has to take exactly what was written, or whatever follows in a save would be read
    // from the wrong place.
    EXPECT_EQ(reader.GetBytesLeft(), 0u);

    CharacterBioReplicaInfo info;
    bio.GetCurrentBioStats(info);
    // The replica carries whole numbers and drops the fraction of 61.5, whereas the save keeps it.
    EXPECT_EQ(info.life, 61u);
    // 12.25 and the 12.5 of the sender are both 12 as whole numbers. The copy then keeps its own
    // finer value instead of losing the fraction to 12.
    Wearer& copy = Spawn({{"characterStrength", 12.25}});
    copy.GetBio().RestoreCurrentBioStats(info, true);
    for (Wearer* other : {&loaded, &copy}) {
        world.Frame(0);
        EXPECT_EQ(other->GetBio().GetLifeLimit(), 120);
        EXPECT_EQ(other->GetBio().GetCurrentMana(), 40);
        EXPECT_EQ(other->GetBio().GetBaseAttributes().GetValue(CharAttributeType::Constitution), 8);
    }
    EXPECT_EQ(loaded.GetBio().GetCurrentLife(), 61.5f);
    EXPECT_EQ(loaded.GetBio().GetBaseAttributes().GetValue(CharAttributeType::Strength), 12.5f);
    EXPECT_EQ(copy.GetBio().GetBaseAttributes().GetValue(CharAttributeType::Strength), 12.25f)
        << "the same whole number";
}

TEST_F(CharacterBioTest, DamagedSavesChangeNothing) {
    CheckedWriter writer;
    // The stream is readable, but its values are no numbers. They have to be turned down one by
    // one so that the life and limits from the record remain.
    for (int i = 0; i < 8; ++i) writer.WriteFloat(std::numeric_limits<float>::quiet_NaN());
    CheckedReader reader;
    ASSERT_TRUE(reader.OpenMemory(writer.GetData().data(), writer.GetData().size()));
    Wearer& wearer = Spawn();
    wearer.GetBio().ReadProperties(reader);
    world.Frame();
    EXPECT_EQ(wearer.GetBio().GetCurrentLife(), 100);
    EXPECT_EQ(wearer.GetBio().GetManaLimit(), 100);
}

}  // namespace GAME
