/*
 * Runs a fighter's skill manager through its work: building skills from records, reading the
 * hands, starting and charging skills, gathering their bonuses, and bearing the end of a skill or
 * its owner. A test first puts records into m_world, since skills and weapons are made from them
 * by name, then acts and reads the outcome from the manager, the fighter or the skills. Hits
 * announced by a clip reach the skill in the next frame, so it matters where a frame stands
 * between the calls.
 */
#include <limits>
#include <map>

#include "engine/core/Engine.h"
#include "engine/sound/SoundManager.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "tests/skills/SkillManagerFixture.h"
#include "tests/support/Attachments.h"

namespace GAME {

// A weapon of the type that its record has.
class TestWeapon : public Weapon {
    GAME_CLASS(TestWeapon)

public:
    // The type is cast from a plain integer without a range check, so a record has to carry the
    // number of a Weapon_Type.
    void Load(const LoadTable& record) override {
        Weapon::Load(record);
        m_type = static_cast<Weapon_Type>(record.GetInt("type"));
    }
    Weapon_Type GetWeaponType() const override { return m_type; }

private:
    Weapon_Type m_type{};
};
REGISTER_CLASS(TestWeapon, Weapon)

// Adds its number to a statistic, and to the strength with which its owner strikes.
class TestPassive : public Skill {
    GAME_CLASS(TestPassive)

public:
    void CollectPassiveCharAttributes(CharAttributeAccumulator& sum) const override {
        sum.AddValue(CharAttributeType::Strength, static_cast<float>(GetCurrentLevel()));
    }
    // Ten per level, taken as a percentage of the cost: level 4 adds 40, which brings a cost of 50
    // down to 30.
    void CollectPassiveSkillAttributes(SkillAttributeAccumulator& sum) const override {
        sum.AddValue(SkillAttributeType::ManaCostReduction, 10 * static_cast<float>(GetCurrentLevel()));
    }
    // Adds nothing and only counts the calls, which shows whom the manager asked. The counter is
    // mutable because this method is const.
    void CollectPassiveOffensiveModifierAttributes(CombatAttributeAccumulator&) const override { ++numAsked; }

    mutable int numAsked = 0;
};
REGISTER_CLASS(TestPassive, Skill)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

using SkillManagerTest = SkillManagerFixture;

// --- Making and finding skills ---------------------------------------------------------------------------------------

TEST_F(SkillManagerTest, ARecordListsMasteriesTheirSkillsAndWhatChangesThem) {
    m_world.Record("mastery", {{"Class", "Skill_Mastery"}, {"skillMaxLevel", 50}});
    for (const char* name : {"blow", "shout", "flat", "broken", "ninth"})
        m_world.Record(name, {{"Class", "Skill"}, {"skillMaxLevel", 10}});
    m_world.Record("heavier", {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 10}});
    m_world.Record("echo", {{"Class", "SkillSecondary"}, {"skillMaxLevel", 10}});
    // A modifier or secondary skill belongs to the skill listed before it: heavier follows blow
    // and later shout, so it changes both. Echo follows heavier in slot 6 yet belongs to shout,
    // the last skill that is not itself a modifier. Slot 10 is left out, and ninth in slot 11 is
    // not created.
    m_world.Record("list", {{"skillName1", "mastery"},
                            {"skillLevel1", 1},
                            {"skillName2", "blow"},
                            {"skillLevel2", "charLevel / 2"},
                            {"skillName3", "heavier"},
                            {"skillLevel3", "3 - charLevel"},
                            {"skillName4", "shout"},
                            {"skillLevel4", "gameDifficulty"},
                            {"skillName5", "heavier"},
                            {"skillLevel5", 9},
                            {"skillName6", "echo"},
                            {"skillLevel6", 1},
                            {"skillName7", "flat"},
                            {"skillName8", "broken"},
                            {"skillLevel8", "1 +"},
                            {"skillName9", "blow"},
                            {"skillLevel9", 5},
                            {"skillName11", "ninth"},
                            {"skillLevel11", 1}});
    // Set before loading because the level equations use it: blow gets 7 / 2 = 3.5, cut to 3, and
    // heavier gets 3 - 7 = -4, raised to 0.
    m_fighter.SetCharLevel(7);
    // With 501 as the second argument nothing at all is created, so the next call starts from an
    // empty list.
    m_skills.LoadSkills("list", 501, false);
    EXPECT_THAT(m_skills.GetSkillList(), IsEmpty());
    m_skills.LoadSkills("list", 20, false);

    const auto& [blow, shout, heavier] = std::tie(Get("blow"), Get("shout"), Get("heavier"));
    // The five are mastery, blow, heavier, shout and echo. The second entry for heavier makes no
    // new skill, and its level 9 does not replace the 0.
    EXPECT_EQ(m_skills.GetSkillList().size(), 5);
    EXPECT_EQ(blow.GetSkillLevel(), 3);
    EXPECT_EQ(heavier.GetSkillLevel(), 0) << "nobody learns less than nothing";
    EXPECT_EQ(shout.GetSkillLevel(), 0);
    for (const Skill* skill : {&blow, &shout, &heavier}) EXPECT_EQ(skill->GetMasteryId(), Get("mastery").GetObjectId());
    EXPECT_THAT(blow.GetModifiers(), ElementsAre(heavier.GetObjectId()));
    EXPECT_THAT(shout.GetModifiers(), ElementsAre(heavier.GetObjectId()));
    EXPECT_THAT(shout.GetSecondarySkills(), ElementsAre(Get("echo").GetObjectId()));
    EXPECT_THAT(heavier.GetBaseSkills(), ElementsAre(blow.GetObjectId(), shout.GetObjectId()));
    // An entry that has no level, an unreadable equation or the name of an ordinary skill already
    // made is left out with a message, and loading goes on.
    EXPECT_TRUE(m_world.HasLogged("SkillManager: No equation set for skill flat"));
    EXPECT_TRUE(m_world.HasLogged("SkillManager: Invalid level equation 1 + for skill broken"));
    EXPECT_TRUE(m_world.HasLogged("SkillManager::Tried to create duplicate non-modifier skill (blow)"));
}

TEST_F(SkillManagerTest, TheTypeInTheRecordDecidesWhatASkillIsFor) {
    const char* types[] = {"Skill", "Passive", "Effect", ""};
    std::vector<LoadTable::Entry> list;
    for (int i = 0; i < 4; ++i) {
        const std::string number = std::to_string(i + 1);
        m_world.Record("skill" + number, {{"Class", "Skill"}});
        list.push_back({"skillName" + number, {"skill" + number}});
        list.push_back({"skillLevel" + number, {1}});
        list.push_back({"skillType" + number, {types[i]}});
    }
    m_skills.LoadSkills(LoadTable(list), 4, true);
    using Operation = Skill_Operation;
    std::vector<Operation> operations;
    for (const Skill* skill : m_skills.GetSkillList()) operations.push_back(skill->GetSkillOperation());
    EXPECT_THAT(operations, ElementsAre(Operation::Skill, Operation::Passive, Operation::Effect, Operation::Skill));
    // An Effect skill, here skill3, is kept out of this list, while a Passive one stands in it.
    // The order is that of loading.
    EXPECT_THAT(m_skills.GetUISkillList(),
                ElementsAre(Get("skill1").GetObjectId(), Get("skill2").GetObjectId(), Get("skill4").GetObjectId()));
}

TEST_F(SkillManagerTest, EveryCharacterHasFiveSkills) {
    // Ends in the first part of the file name, not in a slash: kickattack becomes
    // records/skills/default/defaultkickattack.dbr.
    const std::string folder = "records/skills/default/default";
    for (const char* name : {"kickattack", "moveto", "weaponattack", "petattack"})
        m_world.Record(folder + name + ".dbr", {{"Class", "Skill"}});
    m_world.Record(folder + "wpbasicattack.dbr", {{"Class", "Skill_WPAttack"}});
    const unsigned weaponAttack = m_skills.LoadDefaultSkills();
    EXPECT_EQ(weaponAttack, Get(folder + "weaponattack.dbr").GetObjectId());
    EXPECT_EQ(m_skills.GetDefaultSkillId(DefaultSkill::WeaponAttack), weaponAttack);
    EXPECT_EQ(m_skills.GetDefaultSkillId(DefaultSkill{5}), 0);
    EXPECT_EQ(m_skills.GetDefaultSkillId(DefaultSkill{-1}), 0);
    EXPECT_TRUE(m_skills.IsDefaultSkill(weaponAttack));
    EXPECT_EQ(m_skills.GetUISkillList().size(), 4) << "nobody chooses to kick";
}

TEST_F(SkillManagerTest, SkillsAreFoundByNameAndByNumber) {
    const Skill& blow = Learn("records/skills/blow.dbr", {{"Class", "Skill"}});
    const Skill& shout = Learn("records/skills/shout.dbr", {{"Class", "Skill"}});
    // Capitals and backslashes make no difference to the search.
    EXPECT_EQ(m_skills.FindSkillId("Records\\Skills\\SHOUT.dbr"), shout.GetObjectId());
    EXPECT_EQ(m_skills.FindSkillId("records/skills/whisper.dbr"), 0);
    // References count from 0 in the order of learning. As 0 is a real reference, an object that
    // is no skill yields kNoSkillReference; for ids, 0 itself means none.
    EXPECT_EQ(GetReference(blow), 0);
    EXPECT_EQ(GetReference(shout), 1);
    EXPECT_EQ(m_skills.GetSkillReferenceNumber(m_fighter.GetObjectId()), kNoSkillReference);
    EXPECT_EQ(m_skills.GetSkillIdFromReference(1), shout.GetObjectId());
    for (const unsigned reference : {2u, 4095u, 4096u, 8192u, 100000u, kNoSkillReference})
        EXPECT_EQ(m_skills.GetSkillIdFromReference(reference), 0) << reference;
}

// The next one would be taken for a skill of an item.
TEST_F(SkillManagerTest, ACharacterHasAtMost4096Skills) {
    unsigned masteryId = 0, parentId = 0;
    // Runs 4097 times: skill0 to skill4095 fill the places, and skill4096 is turned away with a
    // single message.
    for (int i = 0; i <= 4096; ++i) {
        const std::string name = "skill" + std::to_string(i);
        m_world.Record(name, {{"Class", "Skill"}});
        m_skills.CreateAndLoadSkill(name.c_str(), 0, Skill_Operation::None, masteryId, parentId);
    }
    EXPECT_NE(m_skills.FindSkillId("skill4095"), 0);
    EXPECT_EQ(m_skills.FindSkillId("skill4096"), 0);
    EXPECT_EQ(m_world.CountLogged("No room for skill skill4096"), 1);
}

// --- The hands -------------------------------------------------------------------------------------------------------

TEST_F(SkillManagerTest, WhatTheHandsHoldDecidesRangeAndWeapons) {
    using enum Weapon_Type;
    // Each row lists weapons and the answers they should give. A Shield is reported as the left
    // type but does not count as a left-hand weapon, whereas an Axe does.
    const struct {
        std::vector<Weapon_Type> hands;  // right, left
        EquipManager_HandState state;
        bool isRanged, isLeftWeapon;
    } cases[] = {{{}, EquipManager_HandState::Unarmed, false, false},
                 {{Sword}, EquipManager_HandState::SingleHanded, false, false},
                 {{Sword, Shield}, EquipManager_HandState::SingleHanded, false, false},
                 {{Sword, Axe}, EquipManager_HandState::DualHanded, false, true},
                 {{Ranged2h}, EquipManager_HandState::Ranged2h, true, false},
                 {{Ranged1h, Ranged1h}, EquipManager_HandState::DualRanged, true, true}};
    for (const auto& c : cases) {
        std::vector<unsigned> items;
        for (const Weapon_Type type : c.hands) {
            const std::string name = "weapon" + std::to_string(static_cast<int>(type));
            m_world.Record(name, {{"Class", "TestWeapon"}, {"type", static_cast<int>(type)}});
            items.push_back(m_world.Make<Weapon>(name).GetObjectId());
            m_fighter.AttachItemAction(items.back(),
                                       items.size() == 1 ? EquipLocations::RightHand : EquipLocations::LeftHand);
        }
        const int label = static_cast<int>(c.state);
        // Neither is set here, so GetWeaponTypes has to write both, with Unknown for an empty
        // hand.
        Weapon_Type right, left;
        m_skills.GetWeaponTypes(right, left);
        EXPECT_EQ(right, c.hands.empty() ? Unknown : c.hands[0]) << label;
        EXPECT_EQ(left, c.hands.size() < 2 ? Unknown : c.hands[1]) << label;
        EXPECT_EQ(m_skills.GetHandState(), c.state);
        EXPECT_EQ(m_skills.IsRangedWeapon(), c.isRanged) << label;
        EXPECT_EQ(m_skills.GetWeaponRangeProfile(), c.isRanged ? Skill_RangeProfile::Long : Skill_RangeProfile::Melee);
        EXPECT_EQ(m_skills.IsLeftHandWeapon(), c.isLeftWeapon) << label;
        // The rows share one fighter. An Axe left over from one row would still be in the left
        // hand where the next, with a single Ranged2h, expects Unknown.
        for (const unsigned id : items) m_fighter.DetachItemAction(id);
    }
}

TEST_F(SkillManagerTest, AWeaponHandedToTheCombatManagerCountsAtOnce) {
    m_world.Record("bow", {{"Class", "TestWeapon"}, {"type", static_cast<int>(Weapon_Type::Ranged2h)}});
    const unsigned bowId = m_world.Make<Weapon>("bow").GetObjectId();
    // The state is read once before the bow is handed over, so that an answer kept from this
    // reading would show up as wrong afterwards.
    ASSERT_EQ(m_skills.GetHandState(), EquipManager_HandState::Unarmed);
    m_fighter.GetCombatManager().AttachItemAction(bowId, EquipLocations::RightHand);
    EXPECT_EQ(m_skills.GetHandState(), EquipManager_HandState::Ranged2h);
    m_fighter.GetCombatManager().DetachItemAction(bowId);
    EXPECT_EQ(m_skills.GetHandState(), EquipManager_HandState::Unarmed);
}

// --- Using a skill ---------------------------------------------------------------------------------------------------

TEST_F(SkillManagerTest, ASwingWithTwoHitsStrikesTwiceAndIsPaidOnce) {
    auto& strike = Learn<TestStrike>(
        "strike", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}, {"skillManaCost", 30}, {"skillCooldownTime", 1}});
    m_world.Frames(2);
    ASSERT_TRUE(Start(strike));
    // The hit events are taken in but return false; End returns true. Names are compared with
    // their capitals, so "hit" is no event and its 9 does not reach struck.
    EXPECT_FALSE(SendClipEvent(strike, "Hit", 7));
    EXPECT_FALSE(SendClipEvent(strike, "RightHandHit", 8));
    EXPECT_FALSE(SendClipEvent(strike, "hit", 9)) << "no event";
    EXPECT_TRUE(SendClipEvent(strike, "End"));
    EXPECT_THAT(strike.struck, IsEmpty()) << "what was announced happens after the call";
    m_world.Frame();
    EXPECT_THAT(strike.struck, ElementsAre(7, 8));
    // Two hits, one payment: 100 - 30 leaves 70, where paying for each hit would leave 40.
    EXPECT_FLOAT_EQ(m_fighter.GetCurrentMana(), 70);
    EXPECT_EQ(m_fighter.GetPlayStats().GetSkillUses("strike"), 1);

    m_world.Frame();
    EXPECT_FALSE(Start(strike)) << "it cools down";
    m_world.Frames(10, 100);
    m_world.Frame();
    EXPECT_TRUE(Start(strike));
}

TEST_F(SkillManagerTest, AnotherSkillEndsTheChanneledOne) {
    auto& beam = Learn<TestStrike>("beam", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}, {"channeled", true}});
    auto& strike = Learn<TestStrike>("strike", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    m_world.Frame();
    ASSERT_TRUE(Start(beam));
    EXPECT_TRUE(m_skills.IsRunningSkill());
    ASSERT_TRUE(Start(beam));
    EXPECT_EQ(m_fighter.GetPlayStats().GetSkillUses("beam"), 1) << "it was only aimed anew";
    // Makes the start of strike fail. The beam is over all the same: the running skill is ended
    // even if the animation of the new one does not start.
    strike.canStart = false;
    EXPECT_FALSE(Start(strike));
    EXPECT_TRUE(m_world.HasLogged("Animation failed to start in SkillManager::StartSkill - fighter strike"));
    EXPECT_FALSE(beam.isRunning);
    EXPECT_FALSE(m_skills.IsRunningSkill());
}

TEST_F(SkillManagerTest, APoolDrawsItsStrikesByWeight) {
    // With weights 30 and 20, the numbers 0 to 30 pick the first strike, 31 to 50 the second and
    // 51 to 100 the basic one, so upper bounds are included. A weight of 0 is not picked even by a
    // drawn 0. Weights 70 and 50 add up to 120 and leave nothing for the basic one.
    const struct {
        std::vector<int> weights;
        std::map<unsigned, int> picks;  // the drawn number: which strike; -1: the basic one
    } cases[] = {{{30, 20}, {{0, 0}, {30, 0}, {31, 1}, {50, 1}, {51, -1}, {100, -1}}},
                 {{0, 40}, {{0, 1}, {40, 1}, {41, -1}}},
                 {{70, 50}, {{0, 0}, {70, 0}, {71, 1}, {120, 1}}},
                 {{}, {{0, -1}, {100, -1}}}};
    m_world.Record("records/skills/default/defaultwpbasicattack.dbr", {{"Class", "Skill_WPAttack"}});
    for (const auto& c : cases) {
        Character& fighter = SpawnFighter();
        SkillManager& skills = fighter.GetSkillManager();
        skills.LoadDefaultSkills();
        std::vector<unsigned> ids;
        unsigned masteryId = 0, parentId = 0;
        int total = 0;
        for (const int weight : c.weights) {
            // The strike is looked up by this name, which is made from its weight, so the weights
            // within a row have to differ.
            const std::string name = "pooled" + std::to_string(weight);
            m_world.Record(name, {{"Class", "Skill_WPAttack"}, {"skillMaxLevel", 1}, {"skillChanceWeight", weight}});
            skills.CreateAndLoadSkill(name.c_str(), 1, Skill_Operation::None, masteryId, parentId);
            ids.push_back(skills.FindSkillId(name.c_str()));
            total += weight;
        }
        m_world.Frame();
        // Numbers run from 0 to the larger of 100 and the sum, both included: 101 values for a sum
        // of 50, 121 for 120.
        const unsigned numValues = std::max(total, 100) + 1;
        for (const auto& [drawn, pick] : c.picks) {
            // SelectWeaponPoolSkill draws for itself, so the test searches for a seed that leads
            // to the wanted number. This needs the state that the constructor makes of a seed to
            // be the one that the first draw uses after SetState with the same seed.
            unsigned seed = 1;
            while (RandomUniform(seed).GetState() % numValues != drawn) ++seed;
            RandomUniform random;
            random.SetState(seed);
            const unsigned expected = pick < 0 ? skills.GetDefaultSkillId(DefaultSkill::WeaponPoolAttack) : ids[pick];
            EXPECT_EQ(skills.SelectWeaponPoolSkill(random), expected) << total << ": " << drawn;
        }
    }
}

// --- What skills contribute ------------------------------------------------------------------------------------------

TEST_F(SkillManagerTest, PassiveSkillsCountFromTheFrameInWhichTheyChange) {
    Skill& blow = Learn("blow", {{"Class", "Skill"}, {"skillMaxLevel", 1}, {"skillManaCost", 50}});
    Skill& passive = Learn("passive", {{"Class", "TestPassive"}, {"skillMaxLevel", 5}, {"skillUltimateLevel", 9}});
    // The level rises and then falls, so the sums have to be built anew: after 1 and 4 the
    // Strength is 4, not 5. The cost of blow goes to 45, 30 and 40.
    for (const unsigned level : {1u, 4u, 2u}) {
        passive.SetSkillLevel(level);
        m_world.Frames(2);
        EXPECT_FLOAT_EQ(blow.GetManaCost(), 50 - 5 * static_cast<float>(level));
        EXPECT_FLOAT_EQ(m_fighter.GetTotalCharAttribute(CharAttributeType::Strength), static_cast<float>(level));
    }
    // The level last set was 2, and the augment of 3 lifts the passive to 5.
    m_skills.SetAllSkillAugment(3, "blow");
    m_world.Frames(2);
    EXPECT_FLOAT_EQ(m_fighter.GetTotalCharAttribute(CharAttributeType::Strength), 5);
}

TEST_F(SkillManagerTest, ASkillDoesNotStrengthenItself) {
    auto& first = Learn<TestPassive>("first", {{"Class", "TestPassive"}, {"skillMaxLevel", 5}});
    auto& second = Learn<TestPassive>("second", {{"Class", "TestPassive"}, {"skillMaxLevel", 5}});
    auto& forgotten = Learn<TestPassive>("forgotten", {{"Class", "TestPassive"}, {"skillMaxLevel", 5}}, 0);
    CombatAttributeAccumulator sum;
    // The id names a skill to pass over. This call asks only second, and the next, with 0, asks
    // both, which makes 1 and 2. At level 0, forgotten is asked by neither.
    m_skills.GetOffensiveModifierAttributes(sum, first.GetObjectId());
    m_skills.GetOffensiveModifierAttributes(sum, 0);
    EXPECT_EQ(first.numAsked, 1);
    EXPECT_EQ(second.numAsked, 2);
    EXPECT_EQ(forgotten.numAsked, 0);
}

// --- Ends in the middle ----------------------------------------------------------------------------------------------

TEST_F(SkillManagerTest, ASkillMayEndItsOwnerInItsUpdate) {
    // Destroying the fighter has to come last: the loop writes to strike.onUpdate in each round,
    // and strike goes with its owner.
    const std::function<void()> ends[] = {
        [&] { m_fighter.SubtractLife(1000, {}, true, false); },
        [&] { m_skills.ImDead(); },
        [&] { ObjectManager::DestroyObject(&m_fighter); },
    };
    auto& strike = Learn<TestStrike>("strike", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    int numLater = 0;
    // Learned after strike and updated after it, so it shows whether the frame goes on once strike
    // has acted. It runs in two frames; in the third the fighter is destroyed before its turn.
    Learn<TestStrike>("later", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}}).onUpdate = [&] { ++numLater; };
    for (const auto& end : ends) {
        strike.onUpdate = end;
        m_world.Frame();
    }
    EXPECT_EQ(numLater, 2) << "it went with its owner";
}

TEST_F(SkillManagerTest, AReadySkillStaysReadyHoweverMuchItsCooldownIsCut) {
    Skill& skill = Learn("blow", {{"Class", "Skill"}, {"skillMaxLevel", 1}});
    skill.ReplaceCooldownTime(5, 0);
    m_world.Frame();
    // Simply subtracting the largest int would drive the remaining time far below 0; it has to
    // stop at 0.
    m_skills.RefreshCooldown(std::numeric_limits<int>::max());
    EXPECT_EQ(skill.GetCooldownRemaining(), 0);
}

TEST_F(SkillManagerTest, ADestroyedSkillMakesNoSounds) {
    m_world.Record("bang", {{"Class", "SoundPak"}});
    m_world.Record("blow", {{"Class", "Skill"}, {"skillHitSound", "bang"}});
    Skill& skill = m_world.Make<Skill>("blow");
    EXPECT_EQ(m_world.CountObjects("bang"), 0);
    skill.LoadSounds();
    EXPECT_EQ(m_world.CountObjects("bang"), 1);
    ObjectManager::DestroyObject(&skill);
    // Comes after the destruction, so it must not load bang again; the count of 0 shows that.
    skill.PlayHitSound(m_fighter.GetCoords());
    EXPECT_EQ(m_world.CountObjects("bang"), 0);
}

TEST_F(SkillManagerTest, WithoutACharacterNothingIsHeld) {
    SkillManager skills;
    EXPECT_EQ(skills.GetHandState(), EquipManager_HandState{});
    EXPECT_EQ(skills.GetRightHandWeapon() + skills.GetLeftHandWeapon() + skills.GetArmorId(), 0u);
    // These two calls give no result to compare: they pass by returning although there is no
    // character to act on.
    skills.ForceSpeedUpdate();
    skills.AllowDualWieldWeapons({});
}

TEST_F(SkillManagerTest, ACopyOfWhoCanKillHimselfLives) {
    Learn("end", {{"Class", "SkillActivated_Suicide"}, {"skillMaxLevel", 1}});
    Character& copy = SpawnCopy();
    // Without this check the full life below would prove nothing, since a copy that lacks the
    // skill would live too.
    ASSERT_NE(copy.GetSkillManager().FindSkillId("end"), 0u);
    EXPECT_EQ(copy.GetCurrentLife(), 100);
}

// Every friend who joins, and every monster that a guest comes upon, arrives as a copy.
TEST_F(SkillManagerTest, ACopyArrivesWithoutTheEndOfBuffsThatWereOff) {
    m_world.Record("sigh", {{"Class", "SoundPak"}});
    // The end of bark names fading, and fading names the sound sigh. A copy that played this end
    // on arrival would leave a voice in the sound manager.
    m_world.Record("fading", {{"Class", "FxPak"}, {"activateSound", "sigh"}});
    Learn("bark", {{"Class", "Skill_BuffSelfDuration"}, {"skillMaxLevel", 1}, {"endBuffSelfNames", "fading"}});
    Character& copy = SpawnCopy();
    ASSERT_NE(copy.GetSkillManager().FindSkillId("bark"), 0u);
    EXPECT_TRUE(gEngine->GetSoundManager()->GetVoices().empty());
}

TEST_F(SkillManagerTest, ACopyGlowsWithASkillThatHasBurstAtAHit) {
    m_world.Record("glow", {{"Class", "EffectEntity"}, {"looping", true}});
    Skill& skill = Learn(
        "thorns", {{"Class", "Skill_OnHitAttackRadius"}, {"skillMaxLevel", 1}, {"skillActivatedAuraName", "glow"}});
    // The skill is switched on first and bursts while it is on. The copy is made afterwards, so
    // the burst must not cost it the lasting glow.
    for (const bool bursts : {false, true})
        skill.ReceiveActiveUpdate(m_fighter, {.active = true, .transition = bursts}, /*silent=*/false);
    EXPECT_THAT(GetAttached(SpawnCopy()), testing::Contains("glow"));
}

}  // namespace
}  // namespace GAME
