// What worn items do for their wearer and his pets in a fight, and what the character window and tooltips tell of it.
#include <algorithm>
#include <array>
#include <functional>
#include <set>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/input/InputState.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatTypes.h"
#include "game/core/rules/PetBonuses.h"
#include "game/foundation/GameText.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/equipment/Weapon.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/inventory/MainPlayerFixture.h"
#include "tests/support/Attachments.h"

namespace GAME {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;
using Slot = EquipmentCtrlLocation;

// Puts items on a hero in a small test world, lets frames pass, and checks what comes of it:
// wounds dealt in a fight, attributes, attached items, pet bonuses, skills, animations and texts.
// The constructor records the creatures that fight, and each test records the items and skills it
// needs before it wears them. Tests go through the equipment or the controller and then let the
// world run, because much of the effect settles only in later frames. World, player, equipment and
// controller are shared with the base fixture.
class WornItemsTest : public MainPlayerFixture {
protected:
    static constexpr float kBareHand = 1;  // what it adds to a skill's damage

    WornItemsTest() {
        // At weaponDamagePct 100 the whole damage of the weapon is added, so a beast that bites
        // without one deals 10 + kBareHand = 11.
        world.Record("bite", {{"Class", "Skill_AttackWeapon"},
                              {"skillMaxLevel", 1},
                              {"offensivePhysicalMin", 10},
                              {"weaponDamagePct", 100}});
        world.Record("fierce", {{"Class", "ControllerMonster"}, {"SightAngerRate", 60}, {"InnerSightAngerRate", 60}});
        // Wolf and hound differ in class and faction alone, so the same numbers hold for both. A
        // life of 10000 outlasts 200 frames of blows as small as those here, and it makes a
        // percentage easy to read: 20 percent more is 12000.
        for (const auto& [name, kind, faction] :
             {std::array{"wolf", "Monster", "beasts"}, std::array{"hound", "Pet", "player"}}) {
            world.Record(name, {{"Class", kind},
                                {"controller", "fierce"},
                                {"characterLife", 10000},
                                {"actorRadius", 0.5},
                                {"movementSpeed", 5},
                                {"combatManagerRecord", "rules"},
                                {"raceNames", "Beast"},
                                {"myFaction", faction},
                                {"factionPlayer", -100},
                                {"factionBeasts", -100},
                                {"unarmedAttackIdleAnimation1", "move.anm"},
                                {"unarmedRunAnimation1", "move.anm"},
                                {"unarmedAttackAnimation1", "strike.anm"},
                                {"skillName1", "bite"},
                                {"skillLevel1", "1"},
                                {"attackSkillName", "bite"}});
        }
        RecordItem("ring", "ArmorJewelry_Ring");
    }

    // For rings and swords. Its values are never rolled.
    void RecordSocketed(const std::string& name, const char* kind, std::vector<LoadTable::Entry> entries) {
        // The entries are taken by value, so the pictures and the permitted places can be added
        // here without touching the caller's list. Without "ring" and "sword" the record would not
        // say what it may be set into.
        for (const char* picture : {"relicBitmap", "shardBitmap"}) entries.emplace_back(picture, "small.tex");
        for (const char* place : {"ring", "sword"}) entries.emplace_back(place, true);
        RecordItem(name, kind, entries);
    }
    void SetInto(unsigned itemId, const std::string& record) {
        // The item is used from the inventory on another item, as a player would do it. The two
        // frames afterwards let the change reach the wearer before a test reads anything.
        EXPECT_TRUE(controller->UseItemOn(Give(record), itemId, ItemSource::Inventory));
        world.Frames(2);
    }
    // The distance is along x from the middle of the world. The caller owns nothing: the reference
    // stays good until the object is destroyed.
    Monster& SpawnBeast(const std::string& name, float distance) {
        return world.Spawn<Monster>(name, TestWorld::kMiddle + Vec3{distance, 0, 0});
    }
    // The different losses of life that it has in some seconds.
    std::set<float> GetLosses(const Character& character, const std::function<void()>& act = {}) {
        // A set keeps each amount once, however often it is dealt, so a test need not know how
        // many blows fall. Two wounds in one frame would show up as their sum: 5 and 21 together
        // would be 26.
        std::set<float> losses;
        for (int frame = 0; frame < 200; ++frame) {
            const float life = character.GetCurrentLife();
            // Life is read before the action, so that a wound dealt within the action itself is
            // counted in this frame too. Only falls are recorded; life that grows back is passed
            // over.
            if (act) act();
            world.Frame();
            if (character.GetCurrentLife() < life) losses.insert(life - character.GetCurrentLife());
        }
        return losses;
    }
    // Asks for the attached items and not for the slots. An item whose requirements are not met
    // can stay in its slot and yet be missing from this list, and many tests here turn on that
    // difference.
    bool IsWorn(unsigned itemId) const { return std::ranges::count(player->GetAttachedItems(), itemId) > 0; }
    // Names the enemy to the controller first and then sends the mouse action with the same target
    // and its place. GetLosses can call this every frame, so that the hero keeps striking.
    void Strike(const Monster& target) {
        unsigned targetId = target.GetObjectId();
        controller->SetCombatEnemy(targetId);
        controller->HandleActionFromMouse(false, true, false, false, target.GetCoords(), targetId);
    }
};

TEST_F(WornItemsTest, WhatIsSetIntoARingStrikesAndStrikesBack) {
    // The second pass wears a new ring on the same finger. Had the first ring's bonuses stayed
    // behind, the fire, cold and racial damage would be too high and the expected set would not
    // match.
    for (const char* kind : {"ItemRelic", "ItemEnchantment"}) {
        RecordSocketed(kind, kind,
                       {{"offensiveFireMin", 7},
                        {"retaliationColdMin", 5},
                        {"racialBonusRace", "Beast"},
                        {"racialBonusAbsoluteDamage", 3}});
        SetInto(Wear("ring", Slot::Finger1), kind);
        Monster& wolf = SpawnBeast("wolf", 1.5f);
        // The wolf loses 5 when it strikes the hero and the cold strikes back, and 10 + 7 + 3 + 1
        // = 21 when he strikes it. The set must match exactly, so a third amount fails the test as
        // well.
        EXPECT_THAT(GetLosses(wolf, [&] { Strike(wolf); }), UnorderedElementsAre(5, 10 + 7 + 3 + kBareHand)) << kind;
        // Without this the first wolf would still be there to fight in the second pass.
        ObjectManager::DestroyObject(&wolf);
    }
}

// Strength and dexterity are 10.
TEST_F(WornItemsTest, WhatCostsItsOwnRequirementsComesToRest) {
    // Counts how often the given items go on or off during 200 frames, by comparing the attached
    // items before and after each one. An item that flickers gives a large number, one that has
    // come to rest gives 0. A change that happens and is undone within one frame is not seen.
    const auto getChanges = [this](std::initializer_list<unsigned> worn) {
        int changes = 0;
        for (int frame = 0; frame < 200; ++frame) {
            const std::vector<unsigned> before = player->GetAttachedItems();
            world.Frame(50);
            for (const unsigned id : worn) changes += IsWorn(id) != (std::ranges::count(before, id) > 0);
        }
        return changes;
    };
    for (const CharAttributeType type : {CharAttributeType::Strength, CharAttributeType::Dexterity})
        player->GetBio().SetAttribute(type, 10);
    // Worn at strength 10 the yoke leaves 5, less than the 8 it needs. Taken off, it leaves 10
    // again, which is enough to put it on. Without a rule to stop this it would go on and off for
    // ever.
    RecordItem("yoke", "ArmorJewelry_Amulet", {{"strengthRequirement", 8}, {"characterStrength", -5}});
    RecordItem("brace", "ArmorProtective_Waist", {{"dexterityRequirement", 8}, {"characterStrength", 5}});
    RecordItem("plate", "ArmorProtective_Chest", {{"strengthRequirement", 12}, {"characterDexterity", -5}});
    world.Frames(2);

    const unsigned yoke = Wear("yoke", Slot::Neck);
    EXPECT_LE(getChanges({yoke}), 2);
    EXPECT_FALSE(IsWorn(yoke));
    // Now 16 - 5 = 11 still meets the 8, so the yoke must go on once and stay. This also shows
    // that an item that was given up is tried again when its wearer changes.
    player->GetBio().SetAttribute(CharAttributeType::Strength, 16);
    EXPECT_EQ(getChanges({yoke}), 1) << "he has grown stronger";
    player->GetBio().SetAttribute(CharAttributeType::Strength, 10);
    // It starts worn and ends off, so the count is odd: 1 if it simply falls off, 3 if it is tried
    // once more and falls off again.
    EXPECT_LE(getChanges({yoke}), 3) << "and weaker";
    EXPECT_FALSE(IsWorn(yoke));
    player->GetBio().SetAttribute(CharAttributeType::Strength, 16);
    EXPECT_EQ(getChanges({yoke}), 1) << "and stronger";
    // Placing item 0 empties the slot. The id is a variable because it is handed over as one, here
    // and in the other tests that do this.
    unsigned none = 0;
    equipment->PlaceItem(Slot::Neck, none);
    player->GetBio().SetAttribute(CharAttributeType::Strength, 10);
    world.Frames(2);

    // The brace lifts strength to 15, which lets the plate on, as it needs 12. The plate then
    // lowers dexterity to 5, below the 8 of the brace. The brace falls off, strength is 10 again,
    // the plate falls off too, and the circle could start anew.
    const unsigned brace = Wear("brace", Slot::Waist);
    world.Frames(60);
    const unsigned plate = Wear("plate", Slot::Chest);
    // The count is thrown away: these frames only give the pair time to settle. The next call must
    // then see no change at all.
    getChanges({brace, plate});
    EXPECT_EQ(getChanges({brace, plate}), 0) << "each of them would drive the other out";
    EXPECT_TRUE(IsWorn(brace));

    RecordItem("heavyring", "ArmorJewelry_Ring", {{"strengthRequirement", 7}, {"characterStrength", -1.5}});
    equipment->RemoveItem(brace);
    const unsigned first = Wear("heavyring", Slot::Finger1), second = Wear("heavyring", Slot::Finger2);
    // Strength 1 takes both rings off, and 10 lets both try again from the same state. Each one
    // costs strength that the other needs, so neither may be left on.
    for (const float strength : {1.0f, 10.0f}) {
        player->GetBio().SetAttribute(CharAttributeType::Strength, strength);
        getChanges({first, second});
    }
    EXPECT_FALSE(IsWorn(first) || IsWorn(second)) << "two are too many";
    equipment->RemoveItem(second);
    EXPECT_EQ(getChanges({first}), 1) << "but not one";
    equipment->RemoveItem(first);

    // The greaves cost nothing, so they can only go off because strength fell to 1. The rule that
    // stops endless changes must not keep such an item off for good: with strength 10 against a
    // requirement of 8 it has to return.
    RecordItem("greaves", "ArmorProtective_Legs", {{"strengthRequirement", 8}});
    const unsigned greaves = Wear("greaves", Slot::Legs);
    player->GetBio().SetAttribute(CharAttributeType::Strength, 1);
    getChanges({greaves});
    EXPECT_FALSE(IsWorn(greaves)) << "he fell ill at that moment";
    player->GetBio().SetAttribute(CharAttributeType::Strength, 10);
    getChanges({greaves});
    EXPECT_TRUE(IsWorn(greaves));
}

TEST_F(WornItemsTest, ArmourGoesOnAgainHoweverFastTheWeaponsThatHelpToWearItAreChanged) {
    // Each sword makes up for the missing strength in its own way. The plate needs 15 and he has
    // 10: a reduction of 50 percent brings the need down to 7.5, and 10 more strength brings him
    // up to 20.
    const std::pair<const char*, int> swords[] = {{"characterGlobalReqReduction", 50}, {"characterStrength", 10}};
    player->GetBio().SetAttribute(CharAttributeType::Strength, 10);
    RecordItem("plate", "ArmorProtective_Chest", {{"strengthRequirement", 15}});
    for (const auto& [key, value] : swords) {
        RecordItem(key, "WeaponMelee_Sword", {{key, value}});
        Wear(key, Slot::HandRight);
        world.Frames(60);
        const unsigned plate = Wear("plate", Slot::Chest);
        for (const int pause : {1, 5, 10}) {
            world.Frames(60);
            for (int change = 0; change < 6; ++change) {
                // The changes run from 0 to 5, so the first one turns to the other set, which has
                // no sword, and the last one returns to the sword. The plate should therefore be
                // worn once things have settled.
                equipment->SetAlternateEquipment(change % 2 == 0);
                // With a pause of 1 the weapons change again before the armour has had much time
                // to follow, and with 10 it has more. The result must not depend on that.
                world.Frames(pause);
            }
            world.Frames(60);
            EXPECT_TRUE(IsWorn(plate)) << key << ", " << pause;
        }
    }
}

TEST_F(WornItemsTest, WhoNeedsASkillToWearHisArmourKeepsItAndHisLifeThroughALoad) {
    player->GetBio().SetAttribute(CharAttributeType::Strength, 10);
    // The plate needs 15, and his own 10 suffice only with the 10 of this skill, which comes from
    // the belt. On loading, the plate depends on the belt and on its skill being in force.
    world.Record("might",
                 {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"characterStrength", 10}, {"characterLife", 300}});
    RecordItem("belt", "ArmorProtective_Waist", {{"itemSkillName", "might"}, {"itemSkillLevelEq", "1"}});
    RecordItem("plate", "ArmorProtective_Chest", {{"strengthRequirement", 15}, {"characterLife", 500}});
    // The belt goes on first and gets 20 frames, so that its skill already counts when the plate
    // is tried.
    for (const auto& [name, slot] : {std::pair{"belt", Slot::Waist}, {"plate", Slot::Chest}}) {
        Wear(name, slot);
        world.Frames(20);
    }
    // Life is filled to the limit that includes the 300 of the skill and the 500 of the plate. If
    // either were absent for a moment during the load and life were cut to the lower limit, the
    // loss would show below.
    player->GetBio().SetCurrentLife(player->GetLifeLimit());
    const float life = player->GetCurrentLife();
    SaveAndLoad();
    EXPECT_EQ(player->GetAttachedItems().size(), 2u);
    EXPECT_EQ(player->GetCurrentLife(), life);
}

TEST_F(WornItemsTest, APetHasWhatItsMastersRingGivesIt) {
    gGameEngine->EnableGameEngine();
    // The conversion turns all the fire into cold, so the cold modifier has something to work on
    // only if conversion comes before it. The modifiers for cold and for total damage are both
    // 100, which shows whether they are added or multiplied.
    world.Record("pack", {{"offensiveFireMin", 7},
                          {"conversionInType", "Fire"},
                          {"conversionOutType", "Cold"},
                          {"conversionPercentage", 100},
                          {"offensiveColdModifier", 100},
                          {"offensiveTotalDamageModifier", 100},
                          {"retaliationColdMin", 5},
                          {"characterLifeModifier", 20},
                          {"characterOffensiveAbilityModifier", 15}});
    RecordSocketed("tooth", "ItemRelic", {{"petBonusName", "pack"}});
    Monster& hound = SpawnBeast("hound", 3);
    hound.JoinMe(player->GetObjectId(), /*duration=*/-1, /*showBanner=*/false, /*suppressRegistration=*/false);
    // The hero is told of the pet as well, after the hound itself has joined him. The ring comes
    // later still, so its bonus has to reach a pet that is already there.
    player->PostPetSpawn(hound.GetCoords(), hound.GetObjectId(), 0, 0);
    SetInto(Wear("ring", Slot::Finger1), "tooth");
    EXPECT_EQ(hound.GetLifeLimit(), 12000);
    // No action is passed, so the hero himself does not strike. The bite of 11 is doubled by the
    // total modifier to 22. The 7 fire, now cold, gets both modifiers added, 1 + 1 + 1 = 3 times,
    // which is 21, so one bite costs 43. Multiplied modifiers would give 28 and not 21. The 5 is
    // the cold that strikes back when the wolf bites the hound.
    EXPECT_THAT(GetLosses(SpawnBeast("wolf", 4.5f)), UnorderedElementsAre(5, 2 * (10 + kBareHand) + 3 * 7));

    float damage = 0, life = 0, ability = 0;
    player->CalculatePetDamageBonus(damage, /*useChance=*/true);
    // Asked for Life, this yields the 20 of characterLifeModifier, the percentage and not an
    // amount of life.
    player->CalculatePetCharAttributeBonus(life, CharAttributeType::Life);
    player->CalculatePetCharAttributeBonus(ability, CharAttributeType::OffensiveAbilityModifier);
    EXPECT_THAT((std::vector{damage, life, ability}), ElementsAre(100, 20, 15)) << "on the character window";
    // Undoes EnableGameEngine at the start. The checks before it are EXPECTs, which go on after a
    // failure, so this is reached even then; an ASSERT in between could skip it.
    gGameEngine->ExitPlayingMode();
}

TEST_F(WornItemsTest, ASetAndARelicGiveTheSamePetBonusTwice) {
    gGameEngine->EnableGameEngine();
    world.Record("pack", {{"characterLife", 20}});
    // The levels go by how many members are worn: 0 for one, which gives no pet bonus, and 1 for
    // both.
    world.Record("kings", {{"setMembers", {"crown", "boots"}}, {"petBonusName", "pack"}, {"petBonusLevel", {0, 1}}});
    RecordItem("crown", "ArmorProtective_Head", {{"itemSetName", "kings"}});
    RecordItem("boots", "ArmorProtective_Feet", {{"itemSetName", "kings"}});
    RecordSocketed("tooth", "ItemRelic", {{"petBonusName", "pack"}});
    SetInto(Wear("ring", Slot::Finger1), "tooth");
    // Counts the bonuses that come from this hero. The set and the relic name the same record, so
    // a store that kept each record once could not tell the two sources apart.
    const auto count = [this] { return gGameEngine->GetPetBonuses().CountOf(player->GetObjectId()); };
    std::vector<size_t> counts{count()};
    Wear("crown", Slot::Head);
    counts.push_back(count());
    const unsigned boots = Wear("boots", Slot::Feet);
    counts.push_back(count());
    equipment->RemoveItem(boots);
    world.Frames(2);
    counts.push_back(count());
    // First the relic alone, then the crown without effect, then both boots and crown for a second
    // bonus. When the boots go, just one of the two equal bonuses may go with them.
    EXPECT_THAT(counts, ElementsAre(1, 1, 2, 1));
    gGameEngine->ExitPlayingMode();
}

TEST_F(WornItemsTest, AnAuraStrikesWithTheWeaponThatIsHeldNow) {
    // The aura has no damage of its own: all it deals is the full damage of the weapon in hand.
    // Its radius of 10 covers the wolf, which stands 3 away.
    world.Record("storm", {{"Class", "Skill_BuffAttackRadiusToggled"},
                           {"skillMaxLevel", 1},
                           {"weaponDamagePct", 100},
                           {"skillTargetRadius", 10}});
    SkillManager& skills = player->GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    skills.CreateAndLoadSkill("storm", 1, Skill_Operation::None, masteryId, parentId);
    RecordItem("sword", "WeaponMelee_Sword", {{"offensivePhysicalMin", 100}});
    Wear("sword", Slot::HandRight);
    const Monster& wolf = SpawnBeast("wolf", 3);
    player->ActivateSkill(skills.GetSkillReferenceNumber(skills.FindSkillId("storm")), "RightHandHit", 0,
                          player->GetCoords());
    // The sword is in the first set and the other set is empty. The aura is started once, before
    // the loop, so it has to follow the weapon and not keep what it found when it began.
    for (const bool isUnarmed : {false, true, false}) {
        controller->SetAlternateEquipment(isUnarmed);
        world.Frames(5);
        const float life = wolf.GetCurrentLife();
        world.Frame(1000);
        // The margin of 15 leaves room for the sword's damage to differ somewhat from the 100 in
        // its record, and for the little that a bare hand adds.
        EXPECT_NEAR(life - wolf.GetCurrentLife(), isUnarmed ? 0 : 100, 15);
    }
}

TEST_F(WornItemsTest, WhatGoesOnWithoutItsWeaponCanBeSwitchedOff) {
    RecordItem("sword", "WeaponMelee_Sword");
    Wear("sword", Slot::HandRight);
    SkillManager& skills = player->GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    for (const char* kind : {"Skill_BuffAttackRadiusToggled", "Skill_OnHitBuffSelf"}) {
        world.Record(kind, {{"Class", kind}, {"skillMaxLevel", 1}, {"Sword", true}, {"instantCast", true}});
        skills.CreateAndLoadSkill(kind, 1, Skill_Operation::None, masteryId, parentId);
        const Skill& skill = *ObjectManager::GetObject<Skill>(skills.FindSkillId(kind));
        // Chooses the weapon set, presses the skill once and tells whether it is on afterwards.
        // The frames between let the change of weapon take effect before the press, and the press
        // before the answer.
        const auto press = [&](bool isUnarmed) {
            controller->SetAlternateEquipment(isUnarmed);
            world.Frames(3);
            unsigned targetId = 0;
            controller->SendSkillAction(player, false, false, skill.GetObjectId(), player->GetCoords(), targetId);
            world.Frames(3);
            return skill.GetActiveState().active;
        };
        EXPECT_TRUE(press(/*isUnarmed=*/false)) << kind;
        // The skill is still on from the first press, and this press ends it although the sword is
        // gone. The next one finds it off and must not start it, since beginning does need the
        // sword.
        EXPECT_FALSE(press(/*isUnarmed=*/true)) << kind;
        EXPECT_FALSE(press(/*isUnarmed=*/true)) << kind << " needs its weapon to begin";
    }
}

// For the passive skill itself and for its modifier.
TEST_F(WornItemsTest, PetsHaveAPassiveSkillsBonusWhileItsWeaponIsHeld) {
    gGameEngine->EnableGameEngine();
    world.Record("pack", {{"characterLife", 20}});
    SkillManager& skills = player->GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    // Both kinds name the same pet bonus and need a sword, so together they count 2 with it and 0
    // without.
    for (const char* kind : {"Skill_Passive", "Skill_Modifier"}) {
        world.Record(kind, {{"Class", kind}, {"skillMaxLevel", 1}, {"Sword", true}, {"petBonusName", "pack"}});
        skills.CreateAndLoadSkill(kind, 1, Skill_Operation::None, masteryId, parentId);
    }
    RecordItem("sword", "WeaponMelee_Sword");
    Wear("sword", Slot::HandRight);
    // Each state comes twice. If a bonus were added again without having been removed, the third
    // pass would find more than 2.
    for (const bool isUnarmed : {false, true, false, true}) {
        controller->SetAlternateEquipment(isUnarmed);
        world.Frames(5);
        EXPECT_EQ(gGameEngine->GetPetBonuses().CountOf(player->GetObjectId()), isUnarmed ? 0u : 2u);
    }
    gGameEngine->ExitPlayingMode();
}

// The hero moves alike with bare hands and with a sword, but not with a bow.
TEST_F(WornItemsTest, ANewWeaponIsHeldAtOnceAsItsKindIs) {
    RecordItem("longbow", "WeaponHunting_Ranged2h");
    RecordItem("sword", "WeaponMelee_Sword");
    const auto run = [this](float x) {
        unsigned noTarget = 0;
        controller->HandleActionFromMouse(false, true, false, false, world.At(x, 512), noTarget);
        world.Frames(5);
        // ASSERT leaves only this lambda, which has to return void for it to compile. A failure
        // here is reported, but the test itself goes on.
        ASSERT_EQ(player->GetCurrentAnimation()->GetName(), "move.anm");
    };
    // After five frames he is still on his way, so the bow is put into his hands in the middle of
    // a run. He must keep moving, and with the bow's movement.
    run(530);
    Wear("longbow", Slot::HandRight);
    EXPECT_TRUE(player->IsMoving());
    EXPECT_EQ(player->GetCurrentAnimation()->GetName(), "stalk.anm");

    // This gives him time to arrive and stand, so that the bow's idle animation is the one
    // playing.
    world.Frames(250);
    ASSERT_EQ(player->GetCurrentAnimation()->GetName(), "aim.anm");
    controller->SetAlternateEquipment(true);
    world.Frames(3);
    EXPECT_EQ(player->GetCurrentAnimation()->GetName(), "move.anm");

    run(512);
    // The other set is active at this point, so the sword goes into that one and the bow stays in
    // the first. Turning back to the first set must therefore show him aiming.
    Wear("sword", Slot::HandRight);
    world.Frames(250);
    controller->SetAlternateEquipment(false);
    world.Frames(3);
    EXPECT_EQ(player->GetCurrentAnimation()->GetName(), "aim.anm");
}

TEST_F(WornItemsTest, ASkillEnchantsWhateverWeaponIsHeldWhileItLasts) {
    world.Record("flames", {{"Class", "EffectEntity"}});
    world.Record("fire", {{"weaponEffect", "flames"}});
    world.Record("ember", {{"Class", "Skill_BuffSelfDuration"},
                           {"skillMaxLevel", 1},
                           {"instantCast", true},
                           {"skillActiveDuration", 2},
                           {"weaponEnchantment", "fire"}});
    RecordItem("signet", "ArmorJewelry_Ring", {{"itemSkillName", "ember"}});
    for (const char* name : {"sword", "sabre"}) RecordItem(name, "WeaponMelee_Sword");
    Wear("signet", Slot::Finger1);
    // The reference is still used after the sabre has taken the sword's place, so the sword must
    // live on as an object once it has left the hand.
    const Item& sword = *Find(Wear("sword", Slot::HandRight));
    HotSlotOptionSkill ember(player->GetSkillManager().FindItemSkillId("ember"));
    ember.SetPlayer(player);
    PlayerHotSlotCtrl& bar = player->GetPlayerHotSlotCtrl();
    bar.SetHotSlot(0, &ember);
    bar.ActivateHotSlot(0, /*targetingOnly=*/true);
    world.Frames(3);
    EXPECT_THAT(GetAttached(sword), ElementsAre("flames"));
    const Item& sabre = *Find(Wear("sabre", Slot::HandRight));
    // The effect has to move with the hand: it leaves the sword that was put away and appears on
    // the sabre, though the skill was used before the sabre was held.
    EXPECT_THAT(GetAttached(sword), IsEmpty());
    EXPECT_THAT(GetAttached(sabre), ElementsAre("flames"));
    // These frames outlast the skill's active duration of 2. The sabre is still held, so only the
    // end of the skill can remove the effect.
    world.Frames(110);
    EXPECT_THAT(GetAttached(sabre), IsEmpty());
}

TEST_F(WornItemsTest, AHotSlotKeepsTheSkillOfARingThatHeWasTooWeakForWhenHeLeft) {
    // Captures this and not the player, so each call uses whatever player the fixture holds at
    // that time, also after a load.
    const auto setStrength = [this](float strength) {
        player->GetBio().SetAttribute(CharAttributeType::Strength, strength);
        world.Frames(20);
    };
    world.Record("ember", {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 2}});
    RecordItem("signet", "ArmorJewelry_Ring", {{"itemSkillName", "ember"}, {"strengthRequirement", 10}});
    setStrength(10);
    Wear("signet", Slot::Finger1);
    HotSlotOptionSkill ember(player->GetSkillManager().FindItemSkillId("ember"));
    ember.SetPlayer(player);
    player->GetPlayerHotSlotCtrl().SetHotSlot(0, &ember);
    setStrength(5);
    // At strength 5 the ring no longer gives its skill, so the game is saved while the hot slot
    // points to a skill that he does not have just then. An ASSERT, because the rest would prove
    // nothing with the ring still worn.
    ASSERT_THAT(player->GetAttachedItems(), IsEmpty());
    SaveAndLoad();
    EXPECT_THAT(player->GetAttachedItems(), IsEmpty());
    setStrength(10);
    // Ready shows that the slot was kept through the load and found the skill again when the ring
    // went back on at strength 10.
    EXPECT_EQ(player->GetPlayerHotSlotCtrl().GetSlotStatus(0), HotSlotOptionStatus::Ready);
}

// Only one of the two can be on.
TEST_F(WornItemsTest, EitherOfTwoRingsKeepsTheAuraOnThatBothGive) {
    world.Record("on", {{"triggerType", "OnEquip"}, {"targetType", "Self"}});
    world.Record("light", {{"Class", "SkillBuff_Passive"}, {"skillMaxLevel", 1}, {"characterStrength", 30}});
    world.Record("aura", {{"Class", "Skill_BuffRadiusToggled"}, {"buffSkillName", "light"}});
    RecordItem("lamp", "ArmorJewelry_Ring",
               {{"itemSkillName", "aura"}, {"itemSkillLevelEq", "1"}, {"itemSkillAutoController", "on"}});
    const auto getStrength = [&] { return player->GetTotalCharAttribute(CharAttributeType::Strength); };
    const float strength = getStrength();
    const std::array slots{Slot::Finger1, Slot::Finger2};
    for (const Slot slot : slots) Wear("lamp", slot);
    // The rings come off one at a time: with two worn, slots[0] is emptied, with one, slots[1],
    // and with none, nothing. When the first ring goes, the second has to keep or take up the
    // aura.
    for (const int numWorn : {2, 1, 0}) {
        world.Frames(200);
        // With both rings the bonus is 30 and not 60, since both give the same aura.
        EXPECT_EQ(getStrength(), strength + (numWorn > 0 ? 30 : 0)) << numWorn;
        unsigned none = 0;
        if (numWorn > 0) equipment->PlaceItem(slots[2 - numWorn], none);
    }
}

TEST_F(WornItemsTest, WhatAnItemSwitchesOnComesBackWithTheWeaponThatItNeeds) {
    world.Record("on", {{"triggerType", "OnEquip"}, {"targetType", "Self"}});
    // Here the buff needs the sword and the aura that carries it does not say so, while the two
    // skills below carry the need themselves.
    world.Record("light", {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"Sword", true}, {"characterStrength", 30}});
    world.Record("aura", {{"Class", "Skill_BuffRadiusToggled"}, {"buffSkillName", "light"}});
    world.Record(
        "zeal",
        {{"Class", "Skill_BuffSelfToggled"}, {"skillMaxLevel", 1}, {"Sword", true}, {"characterStrength", 500}});
    world.Record("ward", {{"Class", "Skill_BuffSelfShield"},
                          {"skillMaxLevel", 1},
                          {"Sword", true},
                          {"damageAbsorption", 10},
                          {"characterStrength", 7000}});
    for (const auto& [skill, kind] :
         {std::pair{"aura", "ArmorJewelry_Ring"}, {"zeal", "ArmorJewelry_Ring"}, {"ward", "ArmorJewelry_Amulet"}}) {
        RecordItem(std::string("item of ") + skill, kind,
                   {{"itemSkillName", skill}, {"itemSkillLevelEq", "1"}, {"itemSkillAutoController", "on"}});
    }
    RecordItem("sword", "WeaponMelee_Sword");
    const auto getStrength = [&] { return player->GetTotalCharAttribute(CharAttributeType::Strength); };
    const float strength = getStrength();
    Wear("item of aura", Slot::Finger1);
    Wear("item of zeal", Slot::Finger2);
    Wear("item of ward", Slot::Neck);
    Wear("sword", Slot::HandRight);
    for (const bool isUnarmed : {false, true, false, true, false}) {
        controller->SetAlternateEquipment(isUnarmed);
        world.Frames(200);
        // The three bonuses, 30, 500 and 7000, have different sizes, so a wrong sum tells which
        // skill is missing: 7030 would mean that zeal did not come back.
        EXPECT_EQ(getStrength(), strength + (isUnarmed ? 0 : 7530));
    }
}

// The weapon in his left hand is put on, taken off and put on again while his skills get ready to hold two.
TEST_F(WornItemsTest, WhatAnItemSwitchesOnIsOnAfterEachLoad) {
    world.Record("on", {{"triggerType", "OnEquip"}, {"targetType", "Self"}});
    // The cooldown of 10 matters here. If the sword goes on, off and on again during a load, the
    // skill must still end up active and not be left waiting for its cooldown.
    world.Record("glow", {{"Class", "Skill_BuffSelfToggled"},
                          {"skillMaxLevel", 1},
                          {"skillCooldownTime", 10},
                          {"characterStrength", 30},
                          {"characterLife", 300}});
    world.Record("light", {{"Class", "SkillBuff_Passive"}, {"skillMaxLevel", 1}, {"characterLife", 500}});
    world.Record("aura", {{"Class", "Skill_BuffRadiusToggled"}, {"buffSkillName", "light"}});
    world.Record("two hands",
                 {{"Class", "Skill_PassiveDualWieldWeapon"}, {"skillMaxLevel", 1}, {"dualWieldOnly", true}});
    world.Record("learned", {{"skillName1", "two hands"}, {"skillLevel1", "1"}});
    for (const auto& [name, kind, skill] :
         {std::array{"sword", "WeaponMelee_Sword", "glow"}, std::array{"lamp", "ArmorJewelry_Ring", "aura"}})
        RecordItem(name, kind,
                   {{"itemSkillName", skill}, {"itemSkillLevelEq", "1"}, {"itemSkillAutoController", "on"}});
    RecordItem("plain sword", "WeaponMelee_Sword");
    SaveAndLoad();
    world.Frames(5);
    const auto getStrength = [&] { return player->GetTotalCharAttribute(CharAttributeType::Strength); };
    const float strength = getStrength();
    Wear("plain sword", Slot::HandRight);
    Wear("sword", Slot::HandLeft);
    Wear("lamp", Slot::Finger1);
    world.Frames(100);
    // Makes sure that both swords are really held. The glow comes from the left one, so the checks
    // after it depend on this.
    EXPECT_EQ(player->GetSkillManager().GetHandState(), EquipManager_HandState::DualHanded);
    EXPECT_EQ(getStrength(), strength + 30);
    player->GetBio().SetCurrentLife(player->GetLifeLimit());
    // Each load starts from what the one before it saved, so a loss that happens in one is carried
    // on and found.
    for (int load = 0; load < 5; ++load) {
        SaveAndLoad();
        world.Frames(100);
        EXPECT_EQ(getStrength(), strength + 30) << load;
        // This is the base life of 1000 with 300 from the glow and 500 from the light. Life was
        // full before the first load, so a bonus that came too late could leave him with less,
        // even if his limit were right again.
        EXPECT_EQ(player->GetCurrentLife(), 1800) << load;
    }
}

TEST_F(WornItemsTest, TheSkillsOfAMasteryGrowTogether) {
    world.Record("hunting", {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 10}});
    world.Record("volley", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 10}});
    RecordItem("quiver", "ArmorJewelry_Ring", {{"augmentMasteryName1", "hunting"}, {"augmentMasteryLevel1", 2}});
    SkillManager& skills = player->GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    for (const char* name : {"hunting", "volley"})
        skills.CreateAndLoadSkill(name, 1, Skill_Operation::None, masteryId, parentId);
    const auto getLevels = [&] {
        std::vector<unsigned> levels;
        // The volley belongs to the mastery and the blow does not. The blow is there to show that
        // the ring raises the mastery's skills and not every skill he has.
        for (const char* name : {"volley", "blow"})
            levels.push_back(ObjectManager::GetObject<Skill>(skills.FindSkillId(name))->GetCurrentLevel());
        return levels;
    };
    const unsigned quiver = Wear("quiver", Slot::Finger1);
    // The volley was learned at level 1 and gets the 2 of the ring, which makes 3. Taking the ring
    // off must bring it back to exactly 1.
    EXPECT_THAT(getLevels(), ElementsAre(3, 1));
    controller->SendRemoveItemFromInventory(quiver);
    world.Frames(2);
    EXPECT_THAT(getLevels(), ElementsAre(1, 1));
}

TEST_F(WornItemsTest, AVestmentKeepsItsOwnLookAfterALoadAndUnderAnotherSkin) {
    const auto getLook = [this] { return player->GetMeshInstance()->GetBaseTexture(); };
    RecordItem("robe", "ArmorMisc_Vestment",
               {{"vestmentNativeMesh", "robe.msh"}, {"vestmentNativeBaseTexture", "robe.tex"}});
    player->SetPlayerTexture("pale.tex", true);
    EXPECT_EQ(getLook(), "pale.tex");
    Wear("robe", Slot::Chest);
    EXPECT_EQ(getLook(), "robe.tex");
    // The new skin is chosen while the robe covers it. It must not show now, but it has to be
    // remembered, also through the load, because it appears when the robe comes off at the end.
    player->SetPlayerTexture("tanned.tex", true);
    EXPECT_EQ(getLook(), "robe.tex");
    SaveAndLoad();
    EXPECT_EQ(getLook(), "robe.tex");
    unsigned none = 0;
    equipment->PlaceItem(Slot::Chest, none);
    world.Frames(2);
    EXPECT_EQ(getLook(), "tanned.tex");
}

TEST_F(WornItemsTest, TheCharacterWindowTellsWhatTheyGive) {
    using enum CombatAttributeType;
    RecordSocketed("tooth", "ItemRelic",
                   {{"offensiveFireModifier", 50},
                    {"offensiveSlowFireModifier", 20},
                    {"offensiveSlowFireDurationModifier", 30},
                    {"retaliationColdMin", 5},
                    {"retaliationColdMax", 9.25f},
                    {"retaliationColdModifier", 100},
                    {"skillCooldownReduction", 12},
                    {"skillManaCostReduction", 8},
                    {"skillManaCostReductionModifier", 50}});
    SetInto(Wear("ring", Slot::Finger1), "tooth");
    player->CalculateDamageModifiers();
    player->CalculateRetaliationValues();
    float damage = 0, overTime = 0, duration = 0, retaliation = 0, cooldown = 0, mana = 0;
    player->CollectDamageModifiers(damage, Fire, CombatDamageType::Absolute);
    player->CollectDamageModifiers(overTime, Fire, CombatDamageType::OverTime);
    player->CollectDamageDurationModifiers(duration, Fire);
    player->CollectRetaliationModifiers(retaliation, Cold, CombatDamageType::Absolute);
    player->CalculateSkillValues(cooldown, SkillAttributeType::CooldownReduction, /*withChance=*/false);
    player->CalculateSkillValues(mana, SkillAttributeType::ManaCostReduction, /*withChance=*/false);
    // The last two are both 12, by different ways: the cooldown reduction is 12 as recorded, the
    // mana reduction is 8 raised by 50 percent.
    EXPECT_THAT((std::vector{damage, overTime, duration, retaliation, cooldown, mana}),
                ElementsAre(50, 20, 30, 100, 12, 12));
    unsigned min = 0, max = 0;
    player->CollectRetaliationValues(Cold, 0, min, max);
    // The modifier of 100 doubles the cold: 5 becomes 10, and 9.25 becomes 18.5, shown as 19. The
    // bound was chosen to end on a half, since the results are whole numbers.
    EXPECT_EQ(min, 10u);
    EXPECT_EQ(max, 19u) << "halves are rounded up";
}

TEST_F(WornItemsTest, TheStatisticsShowTheShieldInHandAfterALoad) {
    for (const auto& [name, chance] : {std::pair{"buckler", 30}, {"tower", 50}})
        RecordItem(name, "WeaponArmor_Shield", {{"defensiveBlockChance", chance}});
    Wear("buckler", Slot::HandLeft);
    unsigned other = Carry("tower");
    // The tower shield goes into the set that is not in use. Its chance of 50 must not replace the
    // buckler's 30 when the load puts both back.
    equipment->PlaceItem_HandLeft(other, /*otherSet=*/true, /*silent=*/true);
    SaveAndLoad();
    // Contains compares whole lines, so the spacing and the two decimals are part of what is
    // checked.
    EXPECT_THAT(player->GetPlayStats().GetRealTimeLines(), Contains("    Shield block chance    : 30.00"));
}

TEST_F(WornItemsTest, TheFigureThatDamageIsCalculatedWithWearsTheSameRingsAndRelics) {
    RecordItem("copper", "ArmorJewelry_Ring", {{"characterStrength", 10}});
    RecordItem("silver", "ArmorJewelry_Ring", {{"characterStrength", 20}});
    // The first tooth gives 3 and the second completes the relic, which then gives 7 in place of
    // the 3.
    RecordSocketed("tooth", "ItemRelic", {{"completedRelicLevel", 2}, {"characterStrength", {3, 7}}});
    const unsigned copper = Wear("copper", Slot::Finger1), silver = Wear("silver", Slot::Finger2);
    SetInto(copper, "tooth");
    player->CreateDisplayPlayer();
    const auto getStrengths = [this] {
        // The figure is brought up to date before each reading, and both strengths are then taken
        // at the same moment. Otherwise it would still wear what it wore at the last reset.
        player->ResetDisplayPlayer();
        return std::pair{player->GetTotalCharAttribute(CharAttributeType::Strength),
                         player->GetDisplayPlayer()->GetTotalCharAttribute(CharAttributeType::Strength)};
    };
    EXPECT_THAT(getStrengths(), Pair(27, 27)) << "a ring's values are rolled";
    SetInto(copper, "tooth");
    // The second tooth adds to the first: 27 - 3 + 7 = 31.
    EXPECT_THAT(getStrengths(), Pair(31, 31)) << "the relic is complete";
    equipment->RemoveItem(silver);
    world.Frames(2);
    // The silver ring gave 31 - 15 = 16, though its record says 20, because its value was rolled.
    // The figure shows the same 16, so it must wear this very ring and not a fresh one from the
    // same record.
    EXPECT_THAT(getStrengths(), Pair(15, 15)) << "only one ring is left";
}

TEST_F(WornItemsTest, ATooltipTellsWhatAnotherWeaponWouldChange) {
    world.Text("DamagePerSecond", L"%.0f per second");
    const std::pair<const char*, int> weapons[] = {{"dagger", 5}, {"sword", 10}, {"sabre", 30}};
    for (const auto& [name, damage] : weapons)
        RecordItem(name, "WeaponMelee_Sword", {{"offensivePhysicalMin", damage}});
    RecordSocketed("tooth", "ItemRelic", {{"offensivePhysicalMin", 100}});
    const unsigned swordId = Wear("sword", Slot::HandRight);
    player->CreateDisplayPlayer();
    const auto compare = [&](Item& item, bool withControl) {
        // The key is set each time, pressed or not, because the input state keeps it from one
        // comparison to the next.
        gEngine->GetInputState()->SetKey(InputState::Key::Control, withControl);
        item.SetEquippedItems({swordId}, "tagItemCompare", false);
        std::vector<GameTextLine> lines;
        item.GetUIDisplayText(player, lines);
        // Finds the line by the ending given to the text above. If there is none, an empty text is
        // returned, so the check fails with a readable message and the end of the list is not
        // read.
        const auto line =
            std::ranges::find_if(lines, [](const GameTextLine& each) { return each.text.ends_with(L" per second"); });
        return line == lines.end() ? L"" : line->text;
    };
    Item& sabre = *Find(Give("sabre"));
    SetInto(sabre.GetObjectId(), "tooth");
    // The sabre's 30 and the tooth's 100 make 130 against the sword's 10, so +120. With Control
    // the tooth is left out, and 30 - 10 = 20. A gain begins with ^g and a loss, as with the
    // dagger's 5 - 10, with ^r.
    EXPECT_EQ(compare(sabre, false), L"^g+120 per second");
    EXPECT_EQ(compare(sabre, true), L"^g+20 per second") << "without what is set into it";
    EXPECT_EQ(compare(*Find(Give("dagger")), false), L"^r-5 per second");
}

TEST_F(WornItemsTest, ATooltipComparesAWeaponWithBothHands) {
    world.Text("DamagePerSecond", L"%.0f right");
    world.Text("DamagePerSecondOffHand", L"%.0f left");
    world.Record("ambidexterity",
                 {{"Class", "Skill_PassiveDualWieldWeapon"}, {"skillMaxLevel", 1}, {"dualWieldOnly", true}});
    unsigned masteryId = 0, parentId = 0;
    player->GetSkillManager().CreateAndLoadSkill("ambidexterity", 1, Skill_Operation::None, masteryId, parentId);
    world.Frames(2);
    const std::tuple<const char*, const char*, int> weapons[] = {{"dagger", "WeaponMelee_Dagger", 4},
                                                                 {"sword", "WeaponMelee_Sword", 10},
                                                                 {"sabre", "WeaponMelee_Sword", 30},
                                                                 {"maul", "WeaponMelee_Mace2h", 30}};
    for (const auto& [name, kind, damage] : weapons) RecordItem(name, kind, {{"offensivePhysicalMin", damage}});
    RecordSocketed("tooth", "ItemRelic", {{"offensivePhysicalMin", 100}});
    const std::vector held{Wear("sword", Slot::HandRight), Wear("sword", Slot::HandLeft)};
    // Without the skill the second sword might not be worn, and every comparison with the left
    // hand would be meaningless, so the test stops here.
    ASSERT_EQ(player->GetAttachedItems().size(), 2u);
    SetInto(held[1], "tooth");
    player->CreateDisplayPlayer();
    const auto compare = [&](const char* record, bool withControl) {
        gEngine->GetInputState()->SetKey(InputState::Key::Control, withControl);
        Item& item = *Find(Give(record));
        item.SetEquippedItems(held, "tagItemCompare", false);
        std::vector<GameTextLine> lines;
        item.GetUIDisplayText(player, lines);
        std::vector<std::wstring> found;
        for (const GameTextLine& line : lines) {
            if (line.text.ends_with(L" right") || line.text.ends_with(L" left")) found.push_back(line.text);
        }
        return found;
    };
    // Two hands take turns, at three quarters of the damage.
    EXPECT_THAT(compare("sabre", false), ElementsAre(L"^g+15 right", L"^r-60 left"));
    EXPECT_THAT(compare("sabre", true), ElementsAre(L"^g+15 right", L"^g+15 left")) << "without what is set into them";
    // The maul replaces both swords, so there is one line. They deal (10 + 110) x 0.75 = 90
    // together, and the maul its full 30, which makes -60.
    EXPECT_THAT(compare("maul", false), ElementsAre(L"^r-60 right")) << "it needs both hands, which strike each time";
}

}  // namespace
}  // namespace GAME
