/*
 * Drives a player's hot slot bar in a small test world and checks how slots are filled, used,
 * validated and saved. The tests put options on the bar, then press keys or mouse buttons and let
 * frames pass. Results are read from the bar, the player's mana, the item counts and the life of a
 * wolf. Changes in skills or items reach the bar some frames later, so tests wait before they read
 * it. The held state of a button lives in the controller and lasts until it is reset.
 */
#include <functional>
#include <map>

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/foundation/GameText.h"
#include "game/inventory/hotslots/HotSlotOptionPotion.h"
#include "game/inventory/hotslots/HotSlotOptionScroll.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/inventory/MainPlayerFixture.h"

namespace GAME {
namespace {

using Status = HotSlotOptionStatus;
using Slot = EquipmentCtrlLocation;

// Adds to the main player the records, the wolf and the shortcuts that the tests below share.
// Slots are addressed by plain index throughout.
class PlayerHotSlotCtrlTest : public MainPlayerFixture {
protected:
    PlayerHotSlotCtrlTest() {
        RecordItem("tonic", "OneShot_PotionHealth", {{"bonusLifePoints", 100}, {"useDelayTime", 2}});
        for (const char* name : {"spark", "flare"})
            world.Record(name, {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 5}, {"instantCast", true}});
        // All three scrolls cast the same skill and differ in their cooldown: rune and sigil share
        // theirs, glyph keeps its own.
        for (const char* name : {"rune", "sigil", "glyph"}) {
            // The std::string on one side makes this a comparison of text, where two char pointers
            // would be compared by address.
            RecordItem(
                name, "OneShot_Scroll",
                {{"skillName", "spark"}, {"useDelayTime", 2}, {"usesSharedCooldown", name != std::string("glyph")}});
        }
        // Ring and sword grant different skills, so a test can wear both and still tell which
        // skill came from which record.
        RecordItem("ring", "ArmorJewelry_Ring", {{"itemSkillName", "spark"}});
        RecordItem("sword", "WeaponMelee_Sword", {{"itemSkillName", "flare"}});
        world.Record("wolf", {{"Class", "Monster"},
                              {"characterLife", 1000},
                              {"actorRadius", 0.5},
                              {"combatManagerRecord", "rules"},
                              {"myFaction", "beasts"}});
    }

    PlayerHotSlotCtrl& Bar() { return player->GetPlayerHotSlotCtrl(); }
    // Dereferences without a check, so the slot must be filled. Tests that expect an empty slot
    // ask the bar for the pointer instead.
    HotSlotOption& At(unsigned index) { return *Bar().GetHotSlotOption(index); }
    // Binds the option to the player before the bar sees it. The option is mostly a temporary that
    // dies with the statement, so what At returns later has to be an object the bar keeps itself.
    void Put(unsigned index, HotSlotOption&& option) {
        option.SetPlayer(player);
        Bar().SetHotSlot(index, &option);
    }
    unsigned GetSkill(const char* record) const { return player->GetSkillManager().FindSkillId(record); }
    // Returns the first skill whose granting item has this id, or 0 if there is none. An id of 0
    // finds a skill that no item stands behind, which is how the item set test looks up its skill.
    unsigned GetSkillOf(unsigned itemId) const {
        for (const Skill* skill : player->GetSkillManager().GetItemSkillList()) {
            if (skill->GetItemSkillItemId() == itemId) return skill->GetObjectId();
        }
        return 0;
    }
    // Gives 0 both when the slot's skill no longer exists and when the skill doesn't come from an
    // item. The slot itself must be filled.
    unsigned GetItemBehind(unsigned index) {
        const Skill* skill = ObjectManager::GetObject<Skill>(At(index).GetSkillId());
        return skill ? skill->GetItemSkillItemId() : 0;
    }
    // Takes a picture of the bar with empty slots left out, so comparing two maps also shows slots
    // that came or went. It holds kinds only; which skill a slot has must be checked apart.
    std::map<unsigned, SLOT_TYPE> GetTypes() {
        std::map<unsigned, SLOT_TYPE> types;
        for (unsigned i = 0; i < PlayerHotSlotCtrl::kNumSlots; ++i) {
            if (Bar().GetHotSlotOption(i)) types[i] = At(i).GetType();
        }
        return types;
    }
    // The bar corrects its slots with some delay after skills or items change. By the cooldown
    // tests 25 frames are half a second, so 14 frames are 0.28 seconds.
    void WaitForValidation() { world.Frames(14); }
    void Wound(float life) { player->SubtractLife(life, {PlayStatsDamageType::kCombatAttribute}, false, false); }

    // The distance is counted along x from the middle of the world and not from the player; a
    // negative one puts the wolf on the other side. One frame passes before the controller is told
    // of the enemy.
    Monster& SpawnWolf(float distance) {
        Monster& wolf = world.Spawn<Monster>("wolf", TestWorld::kMiddle + Vec3{distance, 0, 0});
        world.Frame();
        controller->SetCombatEnemy(wolf.GetObjectId());
        return wolf;
    }
    // Counts as a fresh press or as a held button depending on SetCommandRepeated, which the
    // caller sets.
    void Click(const Monster& target, bool primary = true) {
        unsigned targetId = target.GetObjectId();
        controller->HandleActionFromMouse(/*moveOnly=*/false, primary, /*standStill=*/false, /*second=*/false,
                                          target.GetCoords(), targetId);
    }
    // Besides filling the bar this checks that every byte was consumed, so the number of slots
    // written has to suit the version.
    void Read(const CheckedWriter& writer, unsigned version) {
        CheckedReader reader;
        reader.OpenMemory(writer.GetData().data(), writer.GetData().size());
        Bar().ReadProperties(reader, version);
        EXPECT_EQ(reader.GetBytesLeft(), 0u);
    }
};

// These slots are filled again by validation even after being emptied. 10 and 11 are the first
// mouse button of the two weapon sets, 24 and 25 the potion keys.
const std::map<unsigned, SLOT_TYPE> kFixedSlots = {
    {10, SLOT_TYPE::Skill}, {11, SLOT_TYPE::Skill}, {24, SLOT_TYPE::HealthPotion}, {25, SLOT_TYPE::ManaPotion}};

// --- Filling the bar -------------------------------------------------------------------------------------------------

TEST_F(PlayerHotSlotCtrlTest, ANewPlayerHasItsAttackAndPotionsAndTheGameNotesAChange) {
    WaitForValidation();
    // On top of the fixed slots a new player starts with 8, 9 and 26, which stay empty once they
    // are cleared.
    std::map<unsigned, SLOT_TYPE> expected = kFixedSlots;
    expected.insert({{8, SLOT_TYPE::HealthPotion}, {9, SLOT_TYPE::ManaPotion}, {26, SLOT_TYPE::Skill}});
    EXPECT_EQ(GetTypes(), expected);

    Put(12, HotSlotOptionSkill(GetSkill("blow")));
    world.Frame();
    EXPECT_FALSE(gGameEngine->GetTutorialProgress().hotSlotsChanged) << "the second button doesn't count";
    Put(26, HotSlotOptionSkill(GetSkill("blow")));
    world.Frame();
    EXPECT_TRUE(gGameEngine->GetTutorialProgress().hotSlotsChanged);

    // Slot 26 held another skill than at the start. Emptying it doesn't bring the default back
    // either; that takes SetToDefaults.
    Bar().SetHotSlot(26, nullptr);
    EXPECT_FALSE(Bar().IsInDefaultState());
    Bar().SetToDefaults();
    EXPECT_TRUE(Bar().IsInDefaultState());
    // An addition counts as well: slot 35 is empty by default, so filling it ends the default
    // state.
    Bar().SetHotSlot(35, Bar().GetHealthPotionSlot());
    EXPECT_FALSE(Bar().IsInDefaultState());
}

// Slots with equal options point to one object, which makes its lifetime the delicate part:
// clearing a slot must not pull the object from under another slot, from the active option or from
// a copied bar.
TEST_F(PlayerHotSlotCtrlTest, EqualOptionsAreOneObjectThatOutlivesEitherSlot) {
    Put(0, HotSlotOptionSkill(GetSkill("blow")));
    Put(1, HotSlotOptionSkill(GetSkill("blow")));
    Put(2, HotSlotOptionSkill(GetSkill("shout")));
    Put(3, HotSlotOptionScroll("rune"));
    Put(4, HotSlotOptionScroll("sigil"));
    EXPECT_EQ(&At(0), &At(1));
    EXPECT_NE(&At(0), &At(2));
    EXPECT_NE(&At(3), &At(4));

    Bar().SetHotSlot(0, nullptr);
    // Slot 1 is now the last holder and is given its own object. Letting go of the old option
    // before taking the new one would destroy the very object being set.
    Bar().SetHotSlot(1, &At(1));
    EXPECT_EQ(At(1).GetSkillId(), GetSkill("blow"));

    Bar().ActivateHotSlot(1, /*targetingOnly=*/true);
    // The copy is made while slot 1 waits for a target, so its active option has to lead to the
    // copy's own slot. Clearing slot 1 in the source afterwards shows that the two bars share
    // nothing.
    PlayerHotSlotCtrl copy(Bar());
    Bar().SetHotSlot(1, nullptr);
    EXPECT_EQ(copy.GetActiveSlotOption(), copy.GetHotSlotOption(1));
    EXPECT_EQ(copy.GetHotSlotOption(1)->GetSkillId(), GetSkill("blow"));
    // Sharing inside the copy is kept too: slot 8 and its health potion slot are still one object,
    // though a different one from the source's.
    EXPECT_EQ(copy.GetHotSlotOption(8), copy.GetHealthPotionSlot());
    EXPECT_NE(copy.GetHealthPotionSlot(), Bar().GetHealthPotionSlot());
}

// The potion keys refuse a skill, a scroll and the other potion, index 36 is beyond the bar, and a
// potion of kind None fits nowhere. Each attempt must leave the picture taken first unchanged.
TEST_F(PlayerHotSlotCtrlTest, WhatHasNoPlaceOnTheBarChangesNothing) {
    const auto before = GetTypes();
    Put(24, HotSlotOptionSkill(GetSkill("blow")));
    Put(24, HotSlotOptionPotion(SLOT_TYPE::ManaPotion));
    Put(25, HotSlotOptionScroll("rune"));
    Put(36, HotSlotOptionSkill(GetSkill("blow")));
    Put(0, HotSlotOptionPotion(SLOT_TYPE::None));
    Bar().ActivateHotSlot(36, /*targetingOnly=*/true);
    EXPECT_EQ(GetTypes(), before);
    EXPECT_EQ(Bar().GetSlotStatus(36), Status::Unavailable);
    EXPECT_STREQ(HotSlotOptionScroll(&At(10)).GetBitmapNameUp(), "") << "a skill isn't read as a scroll";
}

// Three fates are covered: slot 0 empties with its skill, the fixed slots 10, 11 and 25 are filled
// again, and 8, 9 and 26 stay as empty as they were made.
TEST_F(PlayerHotSlotCtrlTest, UnlearnedSkillsLeaveAndFixedSlotsAreRefilled) {
    Put(0, HotSlotOptionSkill(GetSkill("shout")));
    Put(10, HotSlotOptionSkill(GetSkill("blow")));
    for (const unsigned index : {8, 9, 11, 25, 26}) Bar().SetHotSlot(index, nullptr);
    // Level 0 is what counts as unlearned here; the skill objects themselves still exist.
    for (const char* skill : {"blow", "shout"}) ObjectManager::GetObject<Skill>(GetSkill(skill))->SetSkillLevel(0);
    WaitForValidation();
    EXPECT_EQ(GetTypes(), kFixedSlots);
    // The kind alone wouldn't show the change, as slot 10 held a skill before. It must now be the
    // default weapon attack.
    EXPECT_EQ(At(10).GetSkillId(), player->GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack));
}

// --- Skills ----------------------------------------------------------------------------------------------------------

TEST_F(PlayerHotSlotCtrlTest, ANewPlayerAttacksByAClickOnAFoe) {
    Monster& wolf = SpawnWolf(6);
    // With the bar switched off the same click on the same wolf merely walks, so the blow further
    // down is owed to the slot.
    Bar().SetDisableHotSlotsOverride(true);
    Click(wolf);
    EXPECT_STREQ(controller->GetExecutingStateName(), "MoveTo");

    Bar().SetDisableHotSlotsOverride(false);
    Click(wolf);
    world.Frames(200);
    EXPECT_LT(wolf.GetCurrentLife(), wolf.GetLifeLimit());
}

TEST_F(PlayerHotSlotCtrlTest, TheLeftButtonAttacksAlthoughTheItemOfItsSkillHasGone) {
    RecordItem("torc", "ArmorJewelry_Ring", {{"itemSkillName", "blow"}});
    const unsigned torc = Wear("torc", Slot::Finger1);
    // Both weapon sets get the skill on their first button, so neither has the default attack to
    // start with.
    for (const unsigned index : {10, 11}) Put(index, HotSlotOptionSkill(GetSkillOf(torc)));
    controller->SendRemoveItemFromInventory(torc);
    world.Frames(2);
    // The first round strikes right after the loss of the item, the second after a save and load
    // that kept the bar in that state.
    for (const bool isLoaded : {false, true}) {
        if (isLoaded) SaveAndLoad();
        WaitForValidation();
        Monster& wolf = SpawnWolf(1.5f);
        Click(wolf);
        world.Frames(100);
        EXPECT_LT(wolf.GetCurrentLife(), wolf.GetLifeLimit()) << isLoaded;
        // Each round needs a wolf with full life, as the check compares its life with the limit.
        ObjectManager::DestroyObject(&wolf);
    }
}

// What its skill can't do yet, or for want of mana, the default attack does.
TEST_F(PlayerHotSlotCtrlTest, AHeldButtonNeverWaitsForItsSkill) {
    // The two amounts are far apart, so the life lost in one frame tells which attack struck: 100
    // is the skill, 11 the default blow.
    constexpr float kPlainBlow = 11, kSmash = 100;  // the bare hand adds 1 to the former
    world.Record("smash", {{"Class", "Skill_AttackWeapon"},
                           {"skillMaxLevel", 1},
                           {"skillCooldownTime", 2},
                           {"offensivePhysicalMin", kSmash}});
    RecordItem("signet", "ArmorJewelry_Ring", {{"itemSkillName", "smash"}});
    HotSlotOptionSkill smash(GetSkillOf(Wear("signet", Slot::Finger1)));
    smash.SetPlayer(player);
    Bar().SetPrimarySlot(&smash);
    Bar().SetSecondarySlot(&smash);
    for (const bool primary : {true, false}) {
        // 150 frames are 3 seconds, longer than the cooldown of 2, so the second button also
        // begins with its skill ready.
        world.Frames(150);  // the skill cools down
        const Monster& wolf = SpawnWolf(6);
        std::vector<float> blows;
        // These 5 seconds leave room for the skill, the plain blows during its cooldown and the
        // skill once more.
        for (int frame = 0; frame < 250; ++frame) {
            const float life = wolf.GetCurrentLife();
            Click(wolf, primary);
            // Set after the click, so the first click of a round is a fresh press and the later
            // ones count as held.
            controller->SetCommandRepeated(true);
            world.Frame();
            // Life is compared across a single frame, so each entry is one blow and the order of
            // the list is the order of the attacks.
            if (wolf.GetCurrentLife() < life) blows.push_back(life - wolf.GetCurrentLife());
        }
        controller->SetCommandRepeated(false);
        ASSERT_GE(blows.size(), 5u) << primary;
        EXPECT_EQ(blows[0], kSmash);
        EXPECT_EQ(blows[1], kPlainBlow);
        EXPECT_EQ(std::ranges::count(blows, kSmash), 2) << "once more after its cooldown";
        ObjectManager::DestroyObject(wolf.GetObjectId());
    }
}

// One press of a button curses once, however long it is held. The first button then strikes.
TEST_F(PlayerHotSlotCtrlTest, AHeldButtonRepeatsNoCurse) {
    // The curse lasts 1 second while each button is held for 200 frames, or 4 seconds. It has long
    // run out during the hold, so its still being there can't be what prevents a second one.
    world.Record("weakness",
                 {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"skillManaCost", 10}, {"skillActiveDuration", 1}});
    world.Record("curse", {{"Class", "Skill_AttackBuff"}, {"skillMaxLevel", 1}, {"buffSkillName", "weakness"}});
    RecordItem("signet", "ArmorJewelry_Ring", {{"itemSkillName", "curse"}});
    HotSlotOptionSkill curse(GetSkillOf(Wear("signet", Slot::Finger1)));
    curse.SetPlayer(player);
    Bar().SetPrimarySlot(&curse);
    Bar().SetSecondarySlot(&curse);
    const Monster& wolf = SpawnWolf(1.5f);
    float mana = player->GetCurrentMana();
    // The first button comes twice to show that a new press curses again after the other button
    // was used.
    for (const bool primary : {true, false, true}) {
        const float life = wolf.GetCurrentLife();
        for (int frame = 0; frame < 200; ++frame) {
            Click(wolf, primary);
            // The first click of each round comes before this and is the press; without the reset
            // after the loop the next round would have none.
            controller->SetCommandRepeated(true);
            world.Frame();
        }
        controller->SetCommandRepeated(false);
        // The expected mana falls by the cost of one curse per round, 30 in all over the three.
        EXPECT_EQ(player->GetCurrentMana(), mana -= 10) << primary;
        // The wolf loses life while the first button is held but not while the second is.
        EXPECT_EQ(wolf.GetCurrentLife() < life, primary);
        world.Frames(50);  // the last blow ends
    }
}

// An aimed skill takes a new press. Clicks from a button held since before the key leave it
// waiting, and the press that does trigger it uses it up.
TEST_F(PlayerHotSlotCtrlTest, AnAimedSkillWaitsForOneClick) {
    Monster& wolf = SpawnWolf(1.5f);
    Put(0, HotSlotOptionSkill(GetSkill("blow")));
    Bar().ActivateHotSlot(0, /*targetingOnly=*/true);
    controller->SetCommandRepeated(true);  // the button was already held
    for (int frame = 0; frame < 50; ++frame, world.Frame()) Click(wolf);
    controller->SetCommandRepeated(false);
    EXPECT_TRUE(Bar().IsAnyActiveTargetingNeeded());
    EXPECT_TRUE(Bar().IsHotSlotActive(0));
    EXPECT_FALSE(Bar().IsPrimarySlotActive());
    EXPECT_EQ(player->GetCurrentMana(), 100);

    // The first click spends 30 of 100 mana on the skill. The second must leave the 70 alone, so
    // both rounds expect the same figure.
    for (int i = 0; i < 2; ++i) {
        Click(wolf);
        EXPECT_FALSE(Bar().IsAnySlotActive());
        world.Frames(100);
        EXPECT_EQ(player->GetCurrentMana(), 70) << "the second click is a plain attack";
    }
}

// A key press on a distant foe has to survive the repeats of whatever is held, be it a click on
// the ground, on a nearer foe or the stick. The walk and the blow both take place while those
// repeats keep arriving.
TEST_F(PlayerHotSlotCtrlTest, AKeyForSomebodyFarAwayIsObeyedWhateverIsHeld) {
    Put(0, HotSlotOptionSkill(GetSkill("blow")));
    const auto clickGround = [this] {
        unsigned nobody = 0;
        controller->HandleActionFromMouse(false, /*primary=*/true, false, false, world.At(508, 516), nobody);
    };
    // The wolves stand on opposite sides of the middle, so following the held click on the near
    // one would lead away from the far one.
    const Monster &near = SpawnWolf(-1.5f), &far = SpawnWolf(12);
    // Repeats the input for 300 frames, or 6 seconds, with the held flag set before each one, and
    // clears the flag at the end.
    const auto hold = [this](const std::function<void()>& repeat) {
        for (int frame = 0; frame < 300; ++frame, world.Frame()) {
            controller->SetCommandRepeated(true);
            repeat();
        }
        controller->SetCommandRepeated(false);
    };
    const std::function<void()> repeated[] = {
        clickGround, [&] { Click(near); },
        [this] { controller->HandleActionFromJoystick(world.At(508, 516), /*standStill=*/false); }};
    float mana = 100;
    for (const auto& repeat : repeated) {
        controller->SetCommandRepeated(true);
        repeat();  // held already
        // The key takes its aim from here, so this must name the far wolf after the repeated input
        // has pointed elsewhere.
        controller->SetMouseRepeatData(far.GetObjectId(), far.GetCoords());
        controller->SetCombatEnemy(far.GetObjectId());
        Bar().ActivateHotSlot(0, /*targetingOnly=*/false);
        hold(repeat);
        EXPECT_EQ(player->GetCurrentMana(), mana -= 30) << &repeat - repeated;
        // Leads the player back to the ground point, so the far wolf is far again in the next
        // round.
        hold(clickGround);
    }

    // Three skills at 30 have left 10 mana, too little for another, so it is filled up first.
    player->GetBio().SetCurrentMana(100);
    world.Frame();
    Bar().ActivateHotSlot(0, /*targetingOnly=*/true);
    Click(far);
    hold([&] { Click(far); });
    EXPECT_EQ(player->GetCurrentMana(), 70) << "of the click for which the key has waited";

    hold(clickGround);
    // This is a plain press with no key waiting. When the held button then moves on to the ground,
    // the attack is given up and the number of hits stands still.
    Click(far);
    const unsigned numHits = far.GetPlayStats().GetHitsReceived();
    hold(clickGround);
    EXPECT_EQ(far.GetPlayStats().GetHitsReceived(), numHits) << "the button itself has left the foe";
}

// To his bare hands and back to the bow.
TEST_F(PlayerHotSlotCtrlTest, WhoChangesWeaponsOnTheWayStrikesFromWhereTheNewOnesReach) {
    RecordItem("bow", "WeaponHunting_Ranged2h", {{"basicProjectileName", "arrow"}});
    Wear("bow", Slot::HandRight);
    for (const bool isUnarmed : {true, false}) {
        const float start = player->GetCoords().GetRegionPosition().x;
        // SpawnWolf counts from the middle, so the player's own offset is added to put the wolf 20
        // ahead of him. A player 18 beyond the middle gets it at 38.
        const Monster& wolf = SpawnWolf(start - TestWorld::kMiddle.x + 20);
        Click(wolf);
        // The weapons must change while he is still walking, which the assertion makes sure of;
        // having arrived, he would strike with the old ones.
        world.Frames(20);
        ASSERT_TRUE(player->IsMoving());
        controller->SetAlternateEquipment(isUnarmed);
        // Stops at the frame the attack begins, so the gap is measured where he strikes from. 300
        // frames bound the wait if he never does.
        for (int frame = 0; frame < 300 && player->GetActionState() != ActionState::Attack; ++frame) world.Frame();
        EXPECT_EQ(player->GetActionState(), ActionState::Attack);
        const float gap = World::GetDistance(player->GetCoords(), wolf.GetCoords());
        // Bare hands must strike from less than 4 away and the bow from no nearer than that.
        EXPECT_EQ(gap < 4, isUnarmed) << gap;
        world.Frames(100);
    }
}

TEST_F(PlayerHotSlotCtrlTest, AKeyAimsWhereTheMouseOrTheStickPoints) {
    Put(0, HotSlotOptionSkill(GetSkill("blow")));
    Bar().SetPreventMovement(true);
    // Tells whether the key set the skill off, read at once because it is over after the 100
    // frames that follow. No slot may be left waiting for a click, whether or not the skill was
    // used.
    const auto isUsed = [this] {
        controller->SetCommandRepeated(true);
        Bar().ActivateHotSlot(0, /*targetingOnly=*/false);
        EXPECT_FALSE(Bar().IsAnySlotActive());
        const bool wasUsed = Bar().IsHotSlotActive(0);
        world.Frames(100);
        return wasUsed;
    };
    EXPECT_FALSE(isUsed()) << "the mouse points nowhere";

    // In mode 1 the aim comes from the stick's direction, in mode 0 from the mouse point. The way
    // the player faces afterwards shows which of them was followed.
    gGameEngine->SetInputMode(1);
    controller->SetControllerDirection({-1, 0, 0});
    EXPECT_TRUE(isUsed());
    EXPECT_NEAR(player->GetCoords().GetForward().x, -1, 0.01);

    gGameEngine->SetInputMode(0);
    controller->SetMouseRepeatData(0, world.At(512.9f, 512));
    EXPECT_TRUE(isUsed());
    EXPECT_NEAR(player->GetCoords().GetForward().x, 1, 0.01);

    // The point is 18 away, out of reach on foot while movement is prevented. What the key returns
    // doesn't matter here, only that the position is unchanged.
    controller->SetMouseRepeatData(0, world.At(530, 512));
    isUsed();
    EXPECT_EQ(player->GetCoords().GetRegionPosition().x, 512) << "it stands still";

    // At least two blows at 30 have been paid from 100 mana, so after this less than one blow's
    // cost is left.
    player->SubtractMana(80);
    world.Frame();
    EXPECT_FALSE(isUsed());
    EXPECT_EQ(Bar().GetSlotStatus(0), Status::NotEnoughMana);
}

TEST_F(PlayerHotSlotCtrlTest, ASkillWithoutTargetIsUsedAtOnceAndCoolsDown) {
    Put(0, HotSlotOptionSkill(GetSkill("shout")));
    EXPECT_EQ(Bar().GetSlotStatus(0), Status::Ready);
    EXPECT_EQ(At(0).GetCooldownCompletion(), 1);

    // Asking for targeting makes no difference to a skill that needs no target: it starts at once
    // and nothing waits.
    Bar().ActivateHotSlot(0, /*targetingOnly=*/true);
    EXPECT_FALSE(Bar().IsAnySlotActive());
    world.Frames(24);
    EXPECT_TRUE(Bar().IsHotSlotActive(0));
    world.Frame();
    EXPECT_FALSE(Bar().IsHotSlotActive(0)) << "after half a second";
    EXPECT_EQ(Bar().GetSlotStatus(0), Status::CoolingDown);
    // Half a second has passed and a quarter is complete, which fits a cooldown of 2 seconds.
    EXPECT_NEAR(At(0).GetCooldownCompletion(), 0.25, 0.03);
}

TEST_F(PlayerHotSlotCtrlTest, EachWeaponSetHasMouseButtonsOfItsOwn) {
    Put(0, HotSlotOptionSkill(GetSkill("blow")));
    // This goes to the second button of the set in hand, slot 12. After the switch the other set's
    // second button is still empty.
    Bar().SetSecondarySlot(&At(0));
    player->SetAlternateConfig(true);
    world.Frame();
    EXPECT_EQ(Bar().GetSecondarySlot(), nullptr);
    Bar().SetPrimarySlot(&At(0));
    // Slot 11 is the first button of the second set and slot 12 the second button of the first,
    // and both now hold the same option. Slot 10 wasn't touched.
    EXPECT_EQ(&At(11), &At(12));
    EXPECT_NE(&At(10), &At(0));

    Bar().ActivatePrimarySlot();
    EXPECT_TRUE(Bar().IsPrimarySlotActive());
    // Reading the waiting option also uses it up. The next call falls back on the button's own
    // slot, which is empty in this set.
    EXPECT_EQ(Bar().GetActiveSlotOption(/*primary=*/false), &At(0)) << "what waits goes before the button's own";
    EXPECT_EQ(Bar().GetActiveSlotOption(/*primary=*/false), nullptr);
}

TEST_F(PlayerHotSlotCtrlTest, TheSkillOfAnItemFollowsToTheNextItemThatGrantsIt) {
    // Both rings grant a skill from the same record, so the two slots differ just in the item
    // behind them.
    const unsigned first = Wear("ring", Slot::Finger1), second = Wear("ring", Slot::Finger2);
    Put(0, HotSlotOptionSkill(GetSkillOf(first)));
    Put(1, HotSlotOptionSkill(GetSkillOf(second)));

    // Slot 0 loses its item but may not take over the other ring's skill, because slot 1 already
    // holds that one.
    controller->SendRemoveItemFromInventory(first);  // as when a stash takes its copy
    WaitForValidation();
    EXPECT_EQ(Bar().GetSlotStatus(0), Status::Unavailable) << "the other ring's skill has its slot";

    const unsigned copy = Wear("ring", Slot::Finger1);
    WaitForValidation();
    // The new ring has another id than the one removed, yet slot 0 picks it up while slot 1 stays
    // with its own ring.
    EXPECT_EQ(GetItemBehind(0), copy);
    EXPECT_EQ(GetItemBehind(1), second);
    EXPECT_EQ(Bar().GetSlotStatus(0), Status::Ready);
}

// --- Potions and scrolls ---------------------------------------------------------------------------------------------

TEST_F(PlayerHotSlotCtrlTest, TheHealthSlotDrinksAndShowsCountAndCooldown) {
    // Life is full and no potion is carried, and still no complaint is heard. The sound further
    // down comes from a press during the cooldown.
    Bar().ActivateHealthPotionSlot();
    EXPECT_EQ(CountHeard("sigh"), 0) << "nothing is missing";
    EXPECT_EQ(Bar().GetHealthPotionStatus(), Status::NoneCarried);
    Give("tonic", 3);
    Wound(500);
    EXPECT_EQ(Bar().GetHealthPotionStatus(), Status::Ready);
    EXPECT_EQ(Bar().GetManaPotionStatus(), Status::NoneCarried);

    Bar().ActivateHotSlot(24, /*targetingOnly=*/false);
    EXPECT_TRUE(Bar().IsHotSlotActive(8)) << "it is the same option";
    // 25 frames are half a second of the 2 second delay, hence the 0.25 below.
    world.Frames(25);
    EXPECT_EQ(At(24).GetNumberAvailable(), 2);
    EXPECT_GT(player->GetCurrentLife(), 500);
    EXPECT_EQ(Bar().GetHealthPotionStatus(), Status::CoolingDown);
    EXPECT_FLOAT_EQ(At(24).GetCooldownCompletion(), 0.25f);

    Bar().ActivateHealthPotionSlot();
    EXPECT_EQ(CountHeard("sigh"), 1);
    // With these 75 frames the full 2 seconds are over. The count is still 2, so the press during
    // the cooldown wasn't kept for later.
    world.Frames(75);
    EXPECT_EQ(At(24).GetNumberAvailable(), 2);

    // A potion can sit on the second mouse button too, and clicking a wolf 20 away with it drinks
    // at once.
    Bar().SetSecondarySlot(&At(24));
    Click(SpawnWolf(20), /*primary=*/false);
    world.Frames(2);
    EXPECT_EQ(At(24).GetNumberAvailable(), 1) << "by the second mouse button";
}

TEST_F(PlayerHotSlotCtrlTest, ScrollsShareTheirCooldownAndLeaveWithTheLastOne) {
    const char* records[] = {"rune", "sigil", "glyph"};
    for (unsigned i = 0; i < 3; ++i) {
        // The rune comes twice, so using one leaves one and its slot survives; the glyph comes
        // once and its slot empties with it.
        Give(records[i], i == 0 ? 2 : 1);
        Put(i, HotSlotOptionScroll(records[i]));
    }
    Bar().ActivateHotSlot(0, /*targetingOnly=*/true);
    WaitForValidation();
    EXPECT_EQ(At(0).GetNumberAvailable(), 1);
    // The sigil cools down without having been used, because it shares the rune's cooldown. The
    // glyph doesn't and stays ready.
    EXPECT_EQ(Bar().GetSlotStatus(1), Status::CoolingDown);
    EXPECT_EQ(Bar().GetSlotStatus(2), Status::Ready);

    Bar().ActivateHotSlot(2, /*targetingOnly=*/true);
    WaitForValidation();
    EXPECT_EQ(Bar().GetHotSlotOption(2), nullptr);
    EXPECT_NE(Bar().GetHotSlotOption(1), nullptr);
}

TEST_F(PlayerHotSlotCtrlTest, EachKindTellsItsPicturesAndName) {
    world.Text("tagBlow", L"Blow");
    // The potion data is set for the whole kind, so it shows in slots 24 and 25 although their
    // options were there before.
    HotSlotOptionPotion::SetDefaultPotionData(SLOT_TYPE::HealthPotion, "red", "dark red", L"Health");
    HotSlotOptionPotion::SetDefaultPotionData(SLOT_TYPE::ManaPotion, "blue", "dark blue", L"Mana");
    HotSlotOptionScroll scroll("rune");
    scroll.SetInfo("paper", "old paper", L"Rune");
    Put(0, std::move(scroll));
    Put(1, HotSlotOptionSkill(GetSkill("blow")));
    const struct {
        unsigned slot;
        const char *up, *down;
        std::wstring name;
    } cases[] = {{24, "red", "dark red", L"Health"},
                 {25, "blue", "dark blue", L"Mana"},
                 {0, "paper", "old paper", L"Rune"},
                 {1, "small.tex", "wide.tex", L"Blow"}};
    for (const auto& [slot, up, down, name] : cases) {
        EXPECT_STREQ(At(slot).GetBitmapNameUp(), up);
        EXPECT_STREQ(At(slot).GetBitmapNameDown(), down);
        std::wstring shown;
        At(slot).GetDisplayName(shown, false);
        EXPECT_EQ(shown, name);
        std::vector<GameTextLine> lines;
        At(slot).GetRolloverText(lines);
        ASSERT_FALSE(lines.empty());
        // The rollover must name the option in its first line; the rest of the text is left open.
        EXPECT_NE(lines[0].text.find(name), std::wstring::npos) << slot;
    }
}

TEST_F(PlayerHotSlotCtrlTest, TheTextOverAKeyLeavesThatOfTheSkillWindowAlone) {
    const unsigned skillId = GetSkillOf(Wear("ring", Slot::Finger1));
    Put(0, HotSlotOptionSkill(skillId));
    // Builds the skill window's text afresh on each call and keeps the style of every line, so two
    // calls can be compared around the rollover.
    const auto getStyles = [skillId] {
        std::vector<GameTextLine> lines;
        GameEngine::GenerateUISkillInfo(ObjectManager::GetObject<Skill>(skillId), lines);
        std::vector<GameTextClass> styles;
        for (const GameTextLine& line : lines) styles.push_back(line.style);
        return styles;
    };
    const std::vector<GameTextClass> before = getStyles();
    std::vector<GameTextLine> lines;
    // The lines are thrown away. Asking for them is the step under test, since it must leave
    // nothing behind that alters the skill window.
    At(0).GetRolloverText(lines);
    EXPECT_EQ(getStyles(), before);
}

// --- Saves -----------------------------------------------------------------------------------------------------------

TEST_F(PlayerHotSlotCtrlTest, ComesBackFromASaveWithTheSkillsOfBothWeaponSets) {
    Wear("ring", Slot::Finger1);
    // Both rings grant the same skill and the slot is bound to the one on the second finger, so
    // the record alone can't tell the load which ring is meant.
    Put(0, HotSlotOptionSkill(GetSkillOf(Wear("ring", Slot::Finger2))));
    Put(10, HotSlotOptionSkill(GetSkillOf(Wear("sword", Slot::HandRight))));
    player->SetAlternateConfig(true);
    world.Frames(2);
    // Worn after the switch, this sword belongs to the second weapon set. Slot 10 has the first
    // set's sword, from the same record.
    Put(11, HotSlotOptionSkill(GetSkillOf(Wear("sword", Slot::HandRight))));
    Put(35, HotSlotOptionSkill(GetSkill("blow")));
    Give("rune");
    HotSlotOptionScroll scroll("rune");
    scroll.SetInfo("paper", "old paper", L"Rune");
    Put(23, std::move(scroll));
    const auto before = GetTypes();

    // The first round saves with the second weapon set in hand, the other with the first. Each
    // time one of the two swords is put away during the save.
    for (const bool alternate : {true, false}) {
        SaveAndLoad();
        WaitForValidation();
        ASSERT_EQ(GetTypes(), before);
        EXPECT_EQ(At(35).GetSkillId(), GetSkill("blow"));
        EXPECT_STREQ(At(23).GetBitmapNameDown(), "old paper");
        EXPECT_EQ(At(23).GetNumberAvailable(), 1);
        EXPECT_EQ(GetItemBehind(0), equipment->GetItem_Finger2());
        EXPECT_EQ(Bar().GetSlotStatus(alternate ? 11 : 10), Status::Ready);
        EXPECT_EQ(GetItemBehind(alternate ? 11 : 10), equipment->GetItem_HandRight());

        // Brings out the set that was away, to check that its slot also found its sword. The state
        // it leaves is the one the next round saves.
        player->SetAlternateConfig(!alternate);
        WaitForValidation();
        EXPECT_EQ(GetItemBehind(alternate ? 10 : 11), equipment->GetItem_HandRight()) << "it was put away when saved";
    }
}

// No item grants it, and it goes and comes with every change of the set's pieces.
TEST_F(PlayerHotSlotCtrlTest, TheSkillOfAnItemSetKeepsItsSlotAndWhatIsBoundToIt) {
    world.Record(
        "duellist",
        {{"setMembers", {"blade", "buckler", "band"}}, {"itemSkillName", "spark"}, {"itemSkillLevel", {0, 1, 1}}});
    world.Record("rage", {{"triggerType", "HitByEnemy"}, {"targetType", "Self"}});
    RecordItem("blade", "WeaponMelee_Sword", {{"itemSetName", "duellist"}});
    RecordItem("buckler", "WeaponArmor_Shield", {{"itemSetName", "duellist"}});
    RecordItem("band", "ArmorJewelry_Ring", {{"itemSetName", "duellist"}});
    constexpr unsigned kNoItem = 0;
    // By the level list one piece gives level 0, two give 1 and three give 1. Blade and buckler
    // are thus enough for the skill.
    Wear("blade", Slot::HandRight);
    Wear("buckler", Slot::HandLeft);
    const unsigned skillId = GetSkillOf(kNoItem);
    ASSERT_NE(skillId, 0u);
    ObjectManager::GetObject<Skill>(skillId)->SetAutocastSkill(ObjectManager::GetObject<Skill>(GetSkill("shout")),
                                                               "rage", false);
    Put(0, HotSlotOptionSkill(skillId));
    // The third piece leaves the level at 1, and the skill must remain the same object, or the
    // slot and the bound skill would lose it.
    Wear("band", Slot::Finger1);
    EXPECT_EQ(GetSkillOf(kNoItem), skillId);

    // The first round saves with blade and buckler put away, leaving the band as the one piece
    // worn; the second saves with the set complete.
    for (const bool isInHand : {false, true}) {
        player->SetAlternateConfig(!isInHand);
        world.Frames(2);
        SaveAndLoad();
        player->SetAlternateConfig(false);
        WaitForValidation();
        EXPECT_EQ(Bar().GetSlotStatus(0), Status::Ready) << isInHand;
        // The skill is looked up again after the load rather than by its former id, and the slot
        // has to point to whatever is found.
        const auto* skill = ObjectManager::GetObject<Skill>(GetSkillOf(kNoItem));
        ASSERT_NE(skill, nullptr);
        EXPECT_EQ(At(0).GetSkillId(), skill->GetObjectId());
        ASSERT_NE(skill->GetAutoCastSkill(), nullptr) << isInHand;
        EXPECT_EQ(skill->GetAutoCastSkill()->GetObjectId(), GetSkill("shout"));
    }
}

TEST_F(PlayerHotSlotCtrlTest, ASkillOfTheSecondWeaponSetIsFoundByItemAndSlot) {
    Wear("sword", Slot::HandRight);
    player->SetAlternateConfig(true);
    world.Frames(2);
    HotSlotOptionSkill saved(GetSkillOf(Wear("sword", Slot::HandRight)));
    // Back to the first set, so the sword is put away both when the option is written and when it
    // is read.
    player->SetAlternateConfig(false);
    world.Frames(2);

    PropertyStream out;
    saved.StreamProperties(&out);
    unsigned location = 0;
    PropertyStream(out.GetText()).Stream("itemEquipLocation", location);
    EXPECT_EQ(location, 0x80000009);

    PropertyStream in(out.GetText());
    // Starts without a skill, so an equal id at the end can only come from what was read. The
    // player is set first, as Put does.
    HotSlotOptionSkill read(0u);
    read.SetPlayer(player);
    read.StreamProperties(&in);
    EXPECT_EQ(read.GetSkillId(), saved.GetSkillId());
}

TEST_F(PlayerHotSlotCtrlTest, OldBarsAreShorterAndADamagedOneKeepsWhatWasRead) {
    // Writes a mana potion, a skill that doesn't exist, and then values that are no kind, 77 for
    // even slots and 1 for odd ones. Reading has to step over those and leave their slots empty.
    const auto write = [](unsigned numSlots) {
        CheckedWriter writer;
        writer.WriteUInt32(3);
        HotSlotOptionSkill(0u).WriteProperties(writer);
        for (unsigned i = 2; i < numSlots; ++i) writer.WriteUInt32(i % 2 ? 1 : 77);  // neither is a kind
        return writer;
    };
    std::map<unsigned, SLOT_TYPE> expected = {{0, SLOT_TYPE::ManaPotion}, {1, SLOT_TYPE::Skill}};
    // A version 2 bar ends after 23 slots, so the potion keys lie outside it and stay empty until
    // validation.
    Read(write(23), 2);
    EXPECT_EQ(GetTypes(), expected);
    Read(write(25), 3);
    expected[24] = SLOT_TYPE::HealthPotion;
    EXPECT_EQ(GetTypes(), expected);

    expected.insert(kFixedSlots.begin(), kFixedSlots.end());
    // The data breaks off after 5 slots. The two that could be read must stay, and validation adds
    // the fixed slots.
    Read(write(5), 4);
    WaitForValidation();
    EXPECT_EQ(GetTypes(), expected) << "a skill that wasn't found keeps its slot";
}

}  // namespace
}  // namespace GAME
