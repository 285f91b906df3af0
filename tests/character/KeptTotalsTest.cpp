// Whatever adds to a character reaches its totals and speeds with the next frame.
#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterBio.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentCtrl.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {

// Changes what it adds to its totals and tells nobody.
class ForgetfulCharacter : public Character {
    GAME_CLASS(ForgetfulCharacter)
public:
    void ContributeMiscCharAttributes(CharAttributeAccumulator& totals) const override {
        // Added to the 10 of the record, so a life of 0.5 makes the true total 10.5 while the kept
        // one stays at 10.
        totals.AddValue(CharAttributeType::Life, life);
    }
    // A lower cap changes the speed without any change to the totals, so it needs a check of its
    // own.
    float CapAttackSpeed(float speed) const override { return std::min(speed, mostAttackSpeed); }

    float life = 0;
    float mostAttackSpeed = 1;
};
REGISTER_CLASS(ForgetfulCharacter, Character)

namespace {

TEST(KeptTotals, TheWorldFailsATestInWhichSomebodyForgetsTheMark) {
    const struct {
        // A pointer to the member lets one loop change either value. 0.5 suits both: it raises
        // life from 0 and lowers the cap from 1.
        float ForgetfulCharacter::*value;
        const char* failure;
    } kCases[] = {{&ForgetfulCharacter::life, "keeps 10 as its total"},
                  {&ForgetfulCharacter::mostAttackSpeed, "keeps 1 as its attack speed, which is 0.5 now"}};
    for (const auto& [value, failure] : kCases) {
        TestWorld world;
        world.Record("forgetful", {{"Class", "ForgetfulCharacter"}, {"characterLife", 10}});
        auto& character = world.Spawn<ForgetfulCharacter>("forgetful");
        world.Frame();
        character.*value = 0.5f;
        // The macro wants exactly one nonfatal failure containing this text. A second one, such as
        // a repeat in the next frame, would fail the test as well.
        EXPECT_NONFATAL_FAILURE(world.Frames(2), failure);
    }
}

constexpr float kJitter = 0.11f;  // by which each pair of boots may differ from its record

class KeptTotalsTest : public testing::Test {
protected:
    KeptTotalsTest() {
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        // Fleetness starts at level 0, so it is in the tree but not yet learned, whereas charge
        // can be used from the start.
        m_world.Record(
            "skills",
            {{"skillName1", "fleetness"}, {"skillLevel1", "0"}, {"skillName2", "charge"}, {"skillLevel2", "1"}});
        m_world.Record("fleetness",
                       {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"characterAttackSpeedModifier", 25}});
        m_world.Record("charge", {{"Class", "Skill_AttackWeaponCharge"},
                                  {"skillMaxLevel", 1},
                                  {"skillAllowsWarmUp", true},
                                  {"characterRunSpeedModifier", 100}});
        m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 100}, {"skillTree1", "skills"}});
        m_world.Record("boots", {{"Class", "ArmorProtective_Feet"}, {"characterRunSpeedModifier", 50}});
        m_world.Record("beast", {{"Class", "Monster"}, {"characterLife", 100}});
        m_hero = &m_world.Spawn<Player>("hero");
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_hero->GetObjectId());
        m_hero->SetIsControllingCharacter(true);
        // Lets the player, his controller and his skills settle, so that each test begins with
        // finished totals: 100 life and a speed of 1.
        m_world.Frames(2);
    }

    EquipmentCtrl& GetEquipment() const { return m_hero->GetControllerAs<ControllerPlayer>()->GetEquipmentCtrl(); }
    ItemEquipment& PutOnBoots() {
        auto& boots = m_world.Make<ItemEquipment>("boots");
        boots.InitializeItem();
        m_hero->GiveItemToCharacter(&boots, /*quiet=*/true);
        // Giving the item may already have put it on. Only if it is not attached is it inserted
        // here, so it isn't worn twice.
        if (!GetEquipment().IsItemAttached(boots.GetObjectId())) GetEquipment().AutoInsertItem(boots.GetObjectId());
        // Totals follow with the next frame, so callers may check speeds as soon as this returns.
        m_world.Frame();
        return boots;
    }

    // These records must be there when the engine starts, before the constructor's body adds the
    // others. The lists go by balance level, and level 1 takes the leading 0, which is why the
    // other tests can count from a plain 100 life. The run speed caps are percentages of the base
    // speed.
    TestWorld m_world{{.gameEngine = {{"playerAttributePak", "players"},
                                      {"monsterAttributePak", "monsters"},
                                      {"difficultyRampAttributePak", "ramp"},
                                      {"monsterRunSpeedCapMin", 50},
                                      {"monsterRunSpeedCapMax", 300}},
                       .records = {{"players", {{"characterLife", {0, 20, 40}}}},
                                   {"monsters", {{"characterAttackSpeedModifier", {0, 25, 50}}}},
                                   {"ramp", {{"characterSpellCastSpeedModifier", 50}}}}}};
    Player* m_hero;
};

TEST_F(KeptTotalsTest, BootsOfSpeedActWhileTheyAreWorn) {
    const ItemEquipment& boots = PutOnBoots();
    EXPECT_NEAR(m_hero->GetRunSpeed(), 1.5f, kJitter);
    GetEquipment().RemoveItem(boots.GetObjectId());
    m_world.Frame();
    // Compared without the tolerance, because the boots that brought the deviation are gone.
    EXPECT_FLOAT_EQ(m_hero->GetRunSpeed(), 1);
}

// As the commands of a player can reach his copy after a stall.
TEST_F(KeptTotalsTest, WhoPutsOnARingAndCastsInOneFrameLosesOnlyTheCost) {
    m_world.Record("ring", {{"Class", "ArmorJewelry_Ring"}, {"characterLife", 50}, {"characterMana", 50}});
    m_hero->AttachItemAction(Item::CreateItem({.baseName = "ring"})->GetObjectId(), EquipLocations::Finger);
    // The cost is taken before the ring has reached the totals. When the frame raises the limits,
    // current life and mana must rise by the same amount, and the 10 already spent must stay
    // spent.
    m_hero->SubtractMana(10);
    m_world.Frame();
    // The ring's values may differ a little from its record, so the test asks for more than 130
    // instead of 150 and measures the rest against the limits themselves.
    EXPECT_GT(m_hero->GetLifeLimit(), 130);
    EXPECT_EQ(m_hero->GetCurrentLife(), m_hero->GetLifeLimit());
    EXPECT_EQ(m_hero->GetCurrentMana(), m_hero->GetManaLimit() - 10);
}

TEST_F(KeptTotalsTest, APassiveSkillActsOnceItIsLearned) {
    SkillManager& skills = m_hero->GetSkillManager();
    skills.IncrementSkill(skills.FindSkillId("fleetness"), 1);
    m_world.Frames(2);
    EXPECT_FLOAT_EQ(m_hero->GetAttackSpeed(), 1.25f);

    // Taken after the skill has come into effect. If updating the totals marked the skills as
    // changed and the skills marked the totals in turn, the count would grow with each of the 50
    // frames and everything would be computed anew each time.
    const unsigned numChanges = skills.GetChangeCount();
    m_world.Frames(50);
    EXPECT_EQ(skills.GetChangeCount(), numChanges) << "totals and skills don't go on marking each other";
}

TEST_F(KeptTotalsTest, TheSpeedOfAChargeEndsWithIt) {
    const SkillManager& skills = m_hero->GetSkillManager();
    const unsigned charge = skills.GetSkillReferenceNumber(skills.FindSkillId("charge"));
    int budget = CharacterActionHandler::kMaxStarts;
    // The goal has to be far enough away that he is still running after two frames; on arrival the
    // charge would end and the speed of 2 with it.
    m_hero->GetActionHandler().Execute(new MoveToAction(m_hero->GetObjectId(), m_hero->GetCoords(),
                                                        m_world.At(600, 512), 0, charge, 1, AnimationSet_Type::Run),
                                       budget);
    m_world.Frames(2);
    EXPECT_FLOAT_EQ(m_hero->GetRunSpeed(), 2);
    // Stopping breaks the charge off midway. The skill stays learned, so its 100 percent must
    // depend on the running action and not on the skill's level.
    m_hero->CharacterStop();
    m_world.Frame();
    EXPECT_FLOAT_EQ(m_hero->GetRunSpeed(), 1);
}

TEST_F(KeptTotalsTest, TheBalanceAndTheRampReachEverybodyAtOnce) {
    // One monster exists before the change and one comes after it, since they get the bonus by
    // different ways: the first must be updated, the second must start with it.
    const Monster& early = m_world.Spawn<Monster>("beast");
    m_world.Frame();
    gGameEngine->SetGameBalanceLevel(3);
    // There is no frame between the setter and this check, so the setter itself has to bring the
    // totals up to date. Level 3 takes the third entries: 40 life for the player and 50 percent
    // attack speed for monsters.
    EXPECT_EQ(m_hero->GetLifeLimit(), 140);
    EXPECT_FLOAT_EQ(early.GetAttackSpeed(), 1.5f);
    const Monster& late = m_world.Spawn<Monster>("beast");
    m_world.Frame();
    EXPECT_FLOAT_EQ(late.GetAttackSpeed(), 1.5f);
    gGameEngine->SetDifficultyRamp(1);
    EXPECT_FLOAT_EQ(late.GetSpellCastSpeed(), 1.5f);
    // A last frame, in which the world compares the kept values with fresh ones and would report
    // any that were missed.
    m_world.Frame();
}

TEST_F(KeptTotalsTest, APetHasTheBonusesOfItsMasterWhileItFollowsHim) {
    m_world.Record("wolf", {{"Class", "Pet"}, {"characterLife", 100}});
    m_world.Record("collar", {{"characterLife", 40}});
    m_world.Record("whistle", {{"characterRunSpeedModifier", 50}});
    // The bonus belongs to the master and is set before the wolf exists, so the wolf can only get
    // it by joining.
    gGameEngine->SetPetBonus(m_hero->GetObjectId(), "collar", 1, 0, 1);
    Monster& wolf = m_world.Spawn<Monster>("wolf");
    m_world.Frames(2);
    wolf.JoinMe(m_hero->GetObjectId(), -1, /*showBanner=*/false, /*suppressRegistration=*/false);
    m_world.Frame();
    EXPECT_EQ(wolf.GetLifeLimit(), 140);
    // Now the bonus changes while the wolf already follows, and the change must reach it without
    // joining again.
    gGameEngine->SetPetBonus(m_hero->GetObjectId(), "whistle", 1, 0, 1);
    m_world.Frame();
    EXPECT_FLOAT_EQ(wolf.GetRunSpeed(), 1.5f);
    // Leaving must take back both: the 40 life it got on joining and the 50 percent speed that
    // came later.
    wolf.UnJoinLeader(/*restoreFaction=*/true);
    m_world.Frame();
    EXPECT_EQ(wolf.GetLifeLimit(), 100);
    EXPECT_FLOAT_EQ(wolf.GetRunSpeed(), 1);
}

TEST_F(KeptTotalsTest, LootThatIsRolledAwayCountsNoMore) {
    m_world.Record("guard", {{"Class", "Character"},
                             {"characterLife", 10},
                             {"chanceToEquipFeet", 50},
                             {"lootFeetItem1", "boots"},
                             {"chanceToEquipFeetItem1", 10}});
    Character& guard = m_world.Spawn<Character>("guard");
    int numLosses = 0;
    for (unsigned seed = 1; seed <= 20; ++seed) {
        const bool hadBoots = !guard.GetAttachedItems().empty();
        // Each call rolls the loot anew and replaces what the last one gave. The seeds are fixed,
        // so the same rolls come out in every run.
        guard.LoadLootFromSeed(seed * 1000003, 5);
        m_world.Frame();
        const bool hasBoots = !guard.GetAttachedItems().empty();
        numLosses += hadBoots && !hasBoots;
        EXPECT_NEAR(guard.GetRunSpeed(), hasBoots ? 1.5f : 1, kJitter);
    }
    // Proves that the rolls included a change from boots to none. Without one, the loop would pass
    // even if old loot went on counting.
    EXPECT_GT(numLosses, 0);
}

TEST_F(KeptTotalsTest, AListOfItemSetsCounts) {
    // The values go by the number of members: 0 for one, 30 for two.
    m_world.Record("set", {{"setMembers", {"ring", "cloak"}}, {"characterLife", {0, 30}}});
    gGameEngine->LoadItemSet("set", nullptr);
    // The hero wears neither piece; the list alone says that he has both, and that must be enough
    // for the 30.
    m_hero->SetItemSetList({{"set", {"ring", "cloak"}}});
    m_world.Frame();
    EXPECT_EQ(m_hero->GetLifeLimit(), 130);
}

TEST_F(KeptTotalsTest, AnotherDifficultyMovesTheBaseValuesAndTheirCaps) {
    // The two speeds belong to the difficulties 0 and 1. The cap is 300 percent of the base, so it
    // must move from 3 to 12; if only the base were renewed, the speed of 4 would be cut to 3.
    m_world.Record("hound", {{"Class", "Monster"}, {"characterLife", 10}, {"characterRunSpeed", {1, 4}}});
    const Monster& hound = m_world.Spawn<Monster>("hound");
    m_world.Frames(2);
    gEngine->GetGameInfo()->SetDifficulty(1);
    m_world.Frame();
    EXPECT_EQ(hound.GetBaseCharAttribute(CharAttributeType::RunSpeed), 4);
    EXPECT_EQ(hound.GetRunSpeed(), 4) << "more than three times the old speed";
}

TEST_F(KeptTotalsTest, WhatIsSetIntoAWornItemCountsWhileItIsThere) {
    m_world.Record("claw", {{"Class", "ItemRelic"}, {"completedRelicLevel", 2}, {"characterLife", {1, 2}}});
    m_world.Record("oil", {{"Class", "ItemEnchantment"}, {"characterLife", 10}});
    const struct {
        const char* change;
        // Lambdas without captures convert to this pointer type, so a step gets the boots as its
        // argument and can't capture them.
        void (*apply)(ItemEquipment&);
        float life;
    } kSteps[] = {
        {"a relic", [](auto& boots) { boots.AddRelic("claw", "", 1, 1); }, 101},
        {"a further piece", [](auto& boots) { boots.GetRelic()->SetRelicLevel(2), boots.UpdateReplicaInfo(); }, 102},
        {"relic taken out", [](auto& boots) { ObjectManager::DestroyObject(boots.RemoveRelic()); }, 100},
        {"a relic again", [](auto& boots) { boots.AddRelic("claw", "", 1, 1); }, 101},
        {"relic destroyed", [](auto& boots) { boots.AddRelic("", "", 0, 0); }, 100},
        {"an enchantment", [](auto& boots) { boots.AddEnchantment("oil", 1, 1); }, 110},
        {"enchantment taken out", [](auto& boots) { ObjectManager::DestroyObject(boots.RemoveEnchantment()); }, 100},
        {"an enchantment again", [](auto& boots) { boots.AddEnchantment("oil", 1, 1); }, 110},
        {"enchantment destroyed", [](auto& boots) { boots.AddEnchantment("", 0, 0); }, 100},
    };
    ItemEquipment& boots = PutOnBoots();
    for (const auto& [change, apply, life] : kSteps) {
        // Set again before each step, because a change to a worn item must not break off an
        // attack. It is checked before the frame, which might end the action for other reasons.
        m_hero->SetActionState(ActionState::Attack);
        apply(boots);
        EXPECT_EQ(m_hero->GetActionState(), ActionState::Attack) << change;
        m_world.Frame();
        EXPECT_EQ(m_hero->GetLifeLimit(), life) << change;
    }
}

}  // namespace
}  // namespace GAME
