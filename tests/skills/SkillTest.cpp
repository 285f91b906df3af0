/*
 * Takes single skills through levels, payment, cooldown and updates, with an owner whose mana,
 * weapon, hands and counters are plain fields to set and read. A skill must first be given a
 * level, for without one it has no current level and can't be used. The owner's counters add up
 * over calls and are reset just before the step to be measured. The last tests pass states through
 * text and bytes and make skills on two threads at once.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/IOStream.h"
#include "game/character/AnimationSet.h"
#include "game/skills/Skill.h"
#include "tests/skills/SkillFixture.h"

using namespace GAME;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using Skills = SkillFixture;

// --- Levels ----------------------------------------------------------------------------------------------------------

TEST_F(Skills, TheCurrentLevelCountsOnlyFromTheFirstLearnedOne) {
    Skill& skill = MakeSkill({{"Class", "Skill"},
                              {"skillMaxLevel", 10},
                              {"skillUltimateLevel", 12},
                              {"skillExperienceLevels", {100, 200, 300}}});
    // Augments add to a learned level but can't replace it: 0 + 4 stays 0, 3 + 2 is 5, and 10 + 5
    // stops at the ultimate level of 12. The last row would wrap to 0 if it were added as
    // unsigned. A devotion level of 1 leaves the learned 3 alone, while 2 takes its place.
    const struct {
        unsigned learned, augmented, devotion, current;
    } cases[] = {{0, 4, 0, 0}, {0, 0, 3, 0}, {3, 2, 0, 5}, {10, 5, 0, 12},
                 {3, 0, 1, 3}, {3, 0, 5, 3}, {3, 0, 2, 2}, {1, ~0u, 0, 12}};
    for (const auto& c : cases) {
        skill.SetSkillLevel(c.learned);
        skill.SetAugmentedSkillLevel(c.augmented);
        skill.SetDevotionLevel(c.devotion);
        EXPECT_EQ(skill.GetCurrentLevel(), c.current) << c.learned << "+" << c.augmented << ", " << c.devotion;
    }
}

TEST_F(Skills, LearningEndsAtTheMaximumAndIsAnnouncedWhenItChangesSomething) {
    // 5 plus the greatest unsigned would wrap to 4, so the limit has to be applied without that
    // sum. At 10 nothing changes, and no update is sent.
    const struct {
        int before;
        unsigned amount;
        int after, updates;
    } cases[] = {{8, 1, 9, 1}, {8, 5, 10, 1}, {10, 1, 10, 0}, {5, ~0u, 10, 1}};
    for (const auto& c : cases) {
        Skill& skill = MakeSkill();
        skill.SetSkillLevel(c.before);
        // Reset after the level is set, so that only the increment is counted.
        m_owner.services.stateUpdates = 0;
        skill.IncrementSkillLevel(c.amount);
        EXPECT_EQ(skill.GetSkillLevel(), c.after) << c.before << "+" << c.amount;
        EXPECT_EQ(m_owner.services.stateUpdates, c.updates) << c.before << "+" << c.amount;
    }
}

TEST_F(Skills, AForgottenSkillIsNoLongerActive) {
    Skill& skill = MakeSkill();
    // Nothing to forget at level 0, which the return value tells.
    EXPECT_FALSE(skill.DecrementSkillLevel());
    skill.SetSkillLevel(2);
    EXPECT_TRUE(skill.DecrementSkillLevel());
    EXPECT_THAT(m_owner.activeSkills, ElementsAre(&skill));
    // The step from 1 to 0 takes the skill off the owner's list; the one from 2 to 1 left it
    // there.
    EXPECT_TRUE(skill.DecrementSkillLevel());
    EXPECT_THAT(m_owner.activeSkills, IsEmpty());
}

TEST_F(Skills, NothingRaisesWhatWasMadeForAPurpose) {
    Skill& skill = MakeSkill();
    skill.SetSkillLevel(1);
    skill.SetAugmentedSkillLevel(3);
    skill.SetSkillOperation(Skill_Operation::Effect);
    // From here on the operation blocks both ways of raising the augment, so the level stays at 1
    // + 3 = 4.
    skill.SetAugmentedSkillLevel(5);
    skill.IncrementAugmentedSkillLevel(5);
    EXPECT_EQ(skill.GetCurrentLevel(), 4u);
    // Lowering still works. Taking 7 from an augment of 3 stops at 0 and leaves the learned level.
    skill.DecrementAugmentedSkillLevel(7);
    EXPECT_EQ(skill.GetCurrentLevel(), 1u);
}

TEST_F(Skills, ExperienceStopsAtWhatTheLastDevotionLevelNeeds) {
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillExperienceLevels", {100, 200, 300}}});
    skill.AddExperience(250);
    skill.AddExperience(250);
    // Adding does not limit anything by itself; the total stays at 500 until ClampExperience cuts
    // it to the last threshold.
    EXPECT_EQ(skill.GetDevotionExperience(), 500u);
    skill.ClampExperience();
    EXPECT_EQ(skill.GetDevotionExperience(), 300u);
}

// --- Cost and cooldown -----------------------------------------------------------------------------------------------

TEST_F(Skills, ReductionsLowerCostAndCooldown) {
    // 25 percent off makes 30 of 40 and 1500 of 2000 ms. At 150 percent the cost stops at 0, but
    // the cooldown goes on to 2000 - 3000 = -1000. A skill of an item gets the lower cost and
    // keeps its full cooldown.
    const struct {
        float reduction;
        bool isItemSkill;
        float cost, cooldown;  // ms
    } cases[] = {{0, false, 40, 2000}, {25, false, 30, 1500}, {150, false, 0, -1000}, {25, true, 30, 2000}};
    for (const auto& c : cases) {
        Skill& skill =
            MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillManaCost", 40}, {"skillCooldownTime", 2}});
        skill.SetSkillLevel(1);
        if (c.isItemSkill) skill.SetAsItemSkill();
        m_owner.reduction = c.reduction;
        m_owner.mana = 100;
        EXPECT_FLOAT_EQ(skill.GetManaCost(), c.cost);
        EXPECT_FLOAT_EQ(skill.GetCooldownTime(), c.cooldown);
        // Pays the mana and starts the cooldown in one call, so both are read afterwards. A
        // negative cooldown leaves nothing to wait for, hence the limit at 0 below.
        skill.Charge();
        EXPECT_FLOAT_EQ(m_owner.mana, 100 - c.cost);
        EXPECT_EQ(skill.GetCooldownRemaining(), std::max(0.0f, c.cooldown));
    }
}

// A skill is asked every frame whether it can be paid, which must not depend on luck.
TEST_F(Skills, WhatItCostsIsRolledWhatItNeedsIsNot) {
    Skill& skill = MakeSkill({{"Class", "Skill"},
                              {"skillMaxLevel", 1},
                              {"skillManaCost", 40},
                              {"skillManaCostReduction", {100}},
                              {"skillManaCostReductionChance", {50}}});
    skill.SetSkillLevel(1);
    // One less than the full cost. Half of the rolls make the skill free, so if the check rolled
    // too, it would say yes in some of the 50 rounds.
    m_owner.mana = 39;
    std::set<float> costs;
    for (int i = 0; i < 50; ++i) {
        costs.insert(skill.GetManaCost());
        EXPECT_FALSE(skill.IsManaAvailable());
    }
    // Both results must turn up. Fifty even rolls that all fall the same way have a chance of 2 in
    // 2^50.
    EXPECT_THAT(costs, ElementsAre(0, 40));
}

TEST_F(Skills, ACooldownIsNeverCutShortByAnother) {
    Skill& skill = MakeSkill();
    // The rows build on each other. A total of 0 takes over the remaining time, so the first row
    // gives 800 of 800. The shorter 500 is ignored, 1500.9 is longer and is cut to whole
    // milliseconds, and the last row changes nothing, not even the total.
    const struct {
        float remaining, total;
        int remainingAfter, totalAfter;
    } cases[] = {{800, 0, 800, 800}, {500, 0, 800, 800}, {1500.9f, 3000, 1500, 3000}, {0, 9000, 1500, 3000}};
    for (const auto& c : cases) {
        skill.ReplaceCooldownTime(c.remaining, c.total);
        EXPECT_EQ(skill.GetCooldownRemaining(), c.remainingAfter);
        EXPECT_EQ(skill.GetCooldownTotal(), c.totalAfter);
    }
    skill.ApplyDisruptionCooldownTime(9000);  // nothing that can be disrupted
    // 1500 of 3000 ms remain, so half is done.
    EXPECT_FLOAT_EQ(skill.GetCooldownCompletion(), 0.5f);
    // An amount shortens the cooldown by that much, while 0 ends it altogether.
    skill.EndCooldown(500);
    EXPECT_EQ(skill.GetCooldownRemaining(), 1000);
    skill.EndCooldown(0);
    EXPECT_FLOAT_EQ(skill.GetCooldownCompletion(), 1);
}

TEST_F(Skills, TheFirstObstacleIsTheReason) {
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillManaCost", 40}, {"Sword", true}});
    using Reason = Skill_UseQuery;
    EXPECT_EQ(skill.GetReason(), Reason::Available) << "nothing has been found yet";
    skill.SetSkillLevel(1);
    // Mana is looked at first, then the cooldown, then the weapon, and an ignored obstacle lets
    // the next one show. The last row has exactly the 40 that the skill costs, which is enough.
    const struct {
        float mana;
        int cooldown;  // ms
        bool ignoresMana, ignoresCooldown;
        Weapon_Type weapon;
        Reason reason;
    } cases[] = {
        {10, 100, false, false, Weapon_Type::Axe, Reason::NotEnoughMana},
        {10, 100, true, false, Weapon_Type::Axe, Reason::CoolingDown},
        {10, 100, true, true, Weapon_Type::Axe, Reason::WrongWeapon},
        {10, 100, true, true, Weapon_Type::Sword, Reason::Available},
        {40, 0, false, false, Weapon_Type::Sword, Reason::Available},
    };
    for (const auto& c : cases) {
        m_owner.mana = c.mana;
        m_owner.rightWeapon = c.weapon;
        m_owner.NoteChange();
        // A new cooldown never shortens a running one, so the 100 ms of the row before would stay
        // and spoil the last row, which expects none.
        skill.EndCooldown(0);
        skill.ReplaceCooldownTime(static_cast<float>(c.cooldown), 0);
        EXPECT_EQ(skill.SetAvailability(m_character, c.ignoresMana, c.ignoresCooldown), c.reason == Reason::Available);
        EXPECT_EQ(skill.GetReason(), c.reason);
    }
    // Mana, cooldown and weapon are all in order after the last row, so only the missing level can
    // be the reason.
    skill.SetSkillLevel(0);
    EXPECT_FALSE(skill.SetAvailability(m_character, false, false));
    EXPECT_EQ(skill.GetReason(), Reason::NoLevel);
}

TEST_F(Skills, SomeSkillsNeedTheHandsHeldInOneWay) {
    using Hands = EquipManager_HandState;
    const struct {
        const char* key;
        std::set<Hands> qualifying;
    } cases[] = {{"dualWieldOnly", {Hands::DualHanded}},
                 {"dualRangedOnly", {Hands::DualRanged}},
                 {"dualRangedOrRanged2hOnly", {Hands::Ranged2h, Hands::DualRanged}},
                 {"unarmedOnly", {Hands::Unarmed}}};
    for (const auto& [key, qualifying] : cases) {
        const Skill& skill = MakeSkill({{"Class", "Skill"}, {key, true}});
        // Goes through the states by number, with DualRanged as the last; a state added behind it
        // would not be covered.
        for (int hands = 0; hands <= static_cast<int>(Hands::DualRanged); ++hands) {
            m_owner.hands = static_cast<Hands>(hands);
            EXPECT_EQ(skill.QualifyingHandState(), qualifying.contains(m_owner.hands)) << key << " " << hands;
        }
    }
}

TEST_F(Skills, RangesComeFromTheGame) {
    // The last name is written small and gets the melee range of 0.4, so names are compared
    // exactly.
    const std::pair<const char*, float> cases[] = {{"Melee", 0.4f}, {"Long", 8}, {"Boss", 20}, {"long", 0.4f}};
    for (const auto& [name, range] : cases)
        EXPECT_FLOAT_EQ(MakeSkill({{"Class", "Skill"}, {"distanceProfile", name}}).GetRange(), range) << name;
}

TEST_F(Skills, AChangeOfWhatCanBeUsedIsAnnouncedOnce) {
    Skill& skill = MakeSkill();
    skill.SetSkillLevel(1);
    skill.ReplaceCooldownTime(50, 0);
    m_owner.services.stateUpdates = 0;
    // The time goes from 50 to 20 to -10. The third call leaves it there, since a finished
    // cooldown is not counted down further, and announces nothing new.
    for (int i = 0; i < 3; ++i) skill.Update(m_character, 30);
    EXPECT_EQ(skill.GetCooldownRemaining(), -10);
    EXPECT_TRUE(skill.IsSkillEnabled());
    EXPECT_EQ(m_owner.services.stateUpdates, 1);

    // The skill still becomes usable by itself; only the announcement is left to others.
    m_owner.announces = false;  // somebody else's skill: its owner tells
    skill.ReplaceCooldownTime(50, 0);
    skill.Update(m_character, 30);
    EXPECT_TRUE(skill.IsSkillEnabled());
}

// --- What a skill owns -----------------------------------------------------------------------------------------------

TEST_F(Skills, PreviewPetsAreMadeWhenAskedForAndGoWithTheirLevel) {
    m_world.Record("wolf", {{"Class", "Character"}});
    // The empty first entry means that level 1 has no pet, so asking there gives the default of 2
    // and makes no object.
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 3}, {"spawnObjects", {"", "wolf"}}});
    const unsigned before = ObjectManager::GetNumObjects();
    skill.SetSkillLevel(1);
    EXPECT_EQ(skill.GetPetExtents(), 2);
    skill.SetSkillLevel(2);
    // The new level alone creates nothing. The wolf is made by the question for its extents below
    // and is kept until the level changes.
    EXPECT_EQ(ObjectManager::GetNumObjects(), before);
    EXPECT_GE(skill.GetPetExtents(), 2);
    EXPECT_EQ(ObjectManager::GetNumObjects(), before + 1);
    skill.SetSkillLevel(1);
    EXPECT_EQ(ObjectManager::GetNumObjects(), before);
}

TEST_F(Skills, SoundsAndPropsGoWithTheSkill) {
    m_world.Record("crack", {{"Class", "SoundPak"}});
    m_world.Record("drum", {{"Class", "Prop"}});
    const unsigned before = ObjectManager::GetNumObjects();
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillHitSound", "crack"}, {"propName1", "drum"}});
    // Only the skill itself so far. The sound and the prop wait for PreLoad and account for the
    // other two.
    EXPECT_EQ(ObjectManager::GetNumObjects(), before + 1);
    skill.PreLoad(false);
    EXPECT_EQ(ObjectManager::GetNumObjects(), before + 3);
    // The skill owns what it has made: destroying it alone brings the count back to the start.
    ObjectManager::DestroyObject(&skill);
    EXPECT_EQ(ObjectManager::GetNumObjects(), before);
}

TEST_F(Skills, ASkillCanHaveAClipOfItsOwn) {
    m_world.Record("clips/spin.anm", {{"length", 30}});
    // The clip and its name belong together by the number at the end of their keys, and the skill
    // looks for the name.
    m_world.Record("dancer", {{"Class", "Character"},
                              {"unarmedSpecialAnimation1", "clips/spin.anm"},
                              {"unarmedSpecialAnimationName1", "Spin"}});
    Character& dancer = m_world.Spawn<Character>("dancer");
    // All rows share one dancer, so the one that plays has to come last. Its special animation
    // would otherwise still be running when the others are checked.
    const std::pair<const char*, bool> cases[] = {{"", false}, {"Jump", false}, {"Spin", true}};
    for (const auto& [name, plays] : cases) {
        Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillSpecialAnimationName", name}});
        EXPECT_EQ(skill.StartSpecialAnimation(dancer, 1, false), plays) << name;
        EXPECT_EQ(dancer.GetAnimationSet()->GetCurrentType() == AnimationSet_Type::Special, plays) << name;
    }
}

// --- State from elsewhere --------------------------------------------------------------------------------------------

TEST_F(Skills, OnlyTheMachineOfTheCharacterDecidesItsState) {
    Skill& skill = MakeSkill({{"Class", "Skill"}, {"skillMaxLevel", 10}, {"exclusiveSkill", true}});
    // The owner now belongs to the character and announces, so this side decides and an ordinary
    // update is dropped. The same state with true as second argument is accepted.
    m_owner.character = &m_character;
    const SkillState state{.level = 3, .enabled = true};
    skill.ReceiveStateUpdate(state, false);
    EXPECT_EQ(skill.GetSkillLevel(), 0);
    skill.ReceiveStateUpdate(state, true);
    EXPECT_EQ(skill.GetSkillLevel(), 3);

    // Without the right to announce, the skill takes over what it is told, with no need to force
    // it.
    m_owner.announces = false;
    skill.ReceiveStateUpdate({.level = 4}, false);
    EXPECT_EQ(skill.GetSkillLevel(), 4);
    EXPECT_THAT(m_owner.activeSkills, ElementsAre(&skill));
    // An empty state has level 0 and works like forgetting the skill: it leaves the owner's list.
    skill.ReceiveStateUpdate({}, false);
    EXPECT_THAT(m_owner.activeSkills, IsEmpty());

    // The update also makes the skill the exclusive one of its owner, because the record marks it
    // as exclusive.
    skill.ReceiveActiveUpdate(m_character, {.subLevel = 2, .active = true}, false);
    EXPECT_EQ(skill.GetActiveState().subLevel, 2);
    EXPECT_EQ(m_owner.exclusiveSkill, skill.GetObjectId());
}

TEST_F(Skills, WithoutOwnerAndRecordTheDefaultsOfTheGameServe) {
    m_world.Record("plain", {{"Class", "Skill"}});
    // Made by the world and not by the fixture's helper, so nobody owns it. Levels, updates and
    // costs must work without a manager.
    Skill& skill = m_world.Make<Skill>("plain");
    EXPECT_FALSE(skill.HasManager());
    skill.SetSkillLevel(3);
    skill.Update(m_character, 20);
    EXPECT_EQ(skill.GetCurrentLevel(), 0u);  // no level can be reached
    EXPECT_EQ(skill.GetManaCost(), 0);
}

// Sends a state through text and then through bytes, each stage starting from what the one before
// has read. A field lost in either is missing from the result.
template <class State>
State PassThroughStreams(State state) {
    PropertyStream written;
    state.StreamProperties(&written);
    PropertyStream text(written.GetText());
    State fromText;
    fromText.StreamProperties(&text);

    BinaryWriter writer;
    fromText.SaveState(writer);
    BinaryReader reader(writer.GetData().data(), writer.GetData().size());
    State fromBytes;
    fromBytes.RestoreState(reader);
    // The reader must take exactly what the writer put down; a rest would shift whatever follows
    // in a real stream.
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    return fromBytes;
}

TEST(SkillStates, ComeOutOfStreamsAsTheyWentIn) {
    // The numbers all differ, so that fields read in the wrong order are noticed.
    const SkillState state =
        PassThroughStreams(SkillState{.level = 3, .enabled = true, .devotionLevel = 4, .devotionExperience = 5});
    EXPECT_EQ(state.level, 3);
    EXPECT_TRUE(state.enabled);
    EXPECT_EQ(state.devotionLevel, 4u);
    EXPECT_EQ(state.devotionExperience, 5u);
    const SkillActiveState active = PassThroughStreams(SkillActiveState{.subLevel = 7, .active = true});
    EXPECT_EQ(active.subLevel, 7);
    EXPECT_TRUE(active.active);
    EXPECT_FALSE(active.transition);
}

// Items make their skills on the loot worker while the game goes on and makes the same ones.
TEST(SkillsOfItems, AreMadeOnTheWorkerToo) {
    TestWorld world{{.workerThread = true}};
    world.Record("controller", {{"triggerType", "HitByEnemy"}});
    world.Record("answer", {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    // Each record pulls in a template, an autocast skill with its controller and other names, so
    // that loading one touches much more than the skill itself. Both threads use the same 20
    // records.
    for (int i = 0; i < 20; ++i) {
        world.Record("strike" + std::to_string(i), {{"Class", "Skill"},
                                                    {"skillMaxLevel", 10},
                                                    {"offensiveFireMin", 7},
                                                    {"defensiveFire", 12},
                                                    {"petBonusName", "tamer"},
                                                    {"skillTemplates", "answer"},
                                                    {"autoCastSkill", "answer"},
                                                    {"autoCastController", "controller"},
                                                    {"alternateSourceLocation", "altar"}});
    }
    // One job for both sides: the worker runs it, and the test calls Run directly.
    struct MakeSkills final : IAsyncJob {
        void Run() override {
            for (int i = 0; i < 200; ++i) {
                auto* skill = ObjectManager::CreateObjectFromFile<Skill>("strike" + std::to_string(i % 20));
                skill->SetSkillLevel(3);
                // The autocast skill has to be there already and follow the level of its owner, so
                // 3 is expected in both.
                numReady += skill->GetAutoCastSkill()->GetSkillLevel() == 3;
                ids.push_back(skill->GetObjectId());
            }
            // Set last. Whoever sees this atomic flag as true also sees the finished list and
            // count, which are not protected otherwise.
            isDone = true;
        }
        std::vector<unsigned> ids;
        int numReady = 0;
        std::atomic<bool> isDone = false;
    };
    MakeSkills onWorker, here;
    // Queued before the call below, so that both can be at work at the same time. The job lives on
    // the stack and must stay until the worker has finished, which the loop waits for.
    gEngine->GetAsyncWorker()->AddJob(&onWorker);
    here.Run();
    while (!onWorker.isDone) world.Frame();
    for (const MakeSkills* made : {&onWorker, &here}) {
        EXPECT_EQ(made->numReady, 200);
        // Both lists are destroyed on this thread, and only once the worker no longer adds to its
        // own.
        for (const unsigned id : made->ids) ObjectManager::DestroyObject(id);
    }
}

}  // namespace
