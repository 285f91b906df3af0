// What the records of weapons, shields and armour do in a real fight: a player clicks on a beast, which strikes back.
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using Entries = std::vector<LoadTable::Entry>;

// Puts one hero and one beast within reach of each other and measures what a blow costs. A test
// first calls Meet, which makes the records and a new pair, and then Strike, which needs both
// pointers set. Tests that try several cases call Meet again in the same world, so the records
// made in the constructor serve all pairs of a test.
class BlowsTest : public testing::Test {
protected:
    // The rules take luck out of the fight, so that losses can be given as exact numbers. The
    // equation for hitting is the constant 100, far below the threshold of 1000, and the one for
    // blocking hands back the shield's own chance. A block takes its amount from greater damage
    // and leaves 0 of smaller damage: 100 against a block of 30 leaves 70.
    BlowsTest() {
        m_world.Record("rules", {{"probabilityToHitEquation", "100"},
                                 {"normalPTHEquation", "1"},
                                 {"pthThreshold1", 1000},
                                 {"meleeBlockEquation", "blockChanceDV"},
                                 {"shieldDamageReductionEquationDGB", "damageDV - shieldDefenseDV"},
                                 {"shieldDamageReductionEquationDLEB", "0"}});
        m_world.Record("stand.anm", {{"length", 30}});
        // The hit hangs on the callback at frame 5, so a strike whose animation hardly moves has
        // done no damage yet. The tests with slowed attacks rely on this.
        m_world.Record("strike.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}});
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        // With these rates at 0 a plain blow doesn't rouse the beast. The test of the taunt needs
        // this to tell the effect of "dare" from that of being hit.
        m_world.Record("instinct", {{"Class", "ControllerMonster"},
                                    {"AttackedAnger", 0},
                                    {"ForgiveRate", 0},
                                    {"SightAngerRate", 0},
                                    {"InnerSightAngerRate", 0}});
        m_world.Record("strike", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"weaponDamagePct", 100}});
        m_world.Record("dare", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"offensiveTauntMin", 50}});
        // "calm" starts at level 0, so it gives no resistance until a test raises it with
        // IncrementSkill.
        m_world.Record("strikes", {{"skillName1", "strike"},
                                   {"skillLevel1", "1"},
                                   {"skillName2", "dare"},
                                   {"skillLevel2", "1"},
                                   {"skillName3", "calm"},
                                   {"skillLevel3", "0"}});
        m_world.Record(
            "calm", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"defensivePercentReflectionResistance", 25}});
        // The hostility of -100 is mutual: the hero's record holds it against the beasts, and Meet
        // writes the same against the survivors into each beast.
        AddFighter(
            "hero",
            {{"Class", "Player"}, {"skillTree1", "strikes"}, {"myFaction", "survivors"}, {"factionBeasts", -100}});
    }

    // Takes the entries by value because it appends to its own copy what both kinds of fighter
    // share. The 1000 life is the base for the expected numbers, such as a share of life.
    void AddFighter(const std::string& name, Entries entries) {
        entries.insert(
            entries.end(),
            {{"characterLife", 1000}, {"characterMana", 100}, {"actorRadius", 0.5f}, {"combatManagerRecord", "rules"}});
        // Both sets of animations are needed: the beast gets no weapon from its record, and the
        // hero stands without one until Meet gives him the sword.
        for (const std::string hands : {"unarmed", "sHanded"}) {
            entries.emplace_back(hands + "AttackIdleAnimation1", "stand.anm");
            entries.emplace_back(hands + "RunAnimation1", "stand.anm");
            entries.emplace_back(hands + "AttackAnimation1", "strike.anm");
        }
        m_world.Record(name, LoadTable(entries));
    }

    // A new pair of fighters: a hero with that sword, and a beast that wears that shield or armour. The sword has the
    // lowest rolls, a fifth below the numbers of its record; those of the armour lie up to a fifth above or below.
    void Meet(Entries sword, Entries gear = {}) {
        // Records are found by name, so a number keeps "sword1" and "gear1" of the first pair
        // apart from "sword2" and "gear2" of the next.
        const std::string number = std::to_string(++m_numPairs);
        const auto add = [&](const std::string& name, Entries item, const char* itemClass) {
            item.emplace_back("Class", itemClass);
            m_world.Record(name + number, LoadTable(item));
        };
        add("sword", std::move(sword), "WeaponMelee_Sword");
        // The key "defensiveBlock" alone decides between shield and chest armour, and with it the
        // slot. Gear without that key, even an empty list, becomes a chest piece, so the beast
        // always wears something.
        const bool hasShield = std::ranges::find(gear, "defensiveBlock", &LoadTable::Entry::key) != gear.end();
        add("gear", std::move(gear), hasShield ? "WeaponArmor_Shield" : "ArmorProtective_Chest");
        const std::string place = hasShield ? "LeftHand" : "Chest";
        // The chance of 100 and the single item in the loot of the slot make sure that the beast
        // wears exactly the gear of this pair.
        AddFighter("beast" + number, {{"Class", "Monster"},
                                      {"myFaction", "beasts"},
                                      {"factionSurvivors", -100},
                                      {"controller", "instinct"},
                                      {"skillName1", "strike"},
                                      {"skillLevel1", "1"},
                                      {"attackSkillName", "strike"},
                                      {"chanceToEquip" + place, 100},
                                      {"chanceToEquip" + place + "Item1", 1},
                                      {"loot" + place + "Item1", "gear" + number}});
        // Pairs stand 30 apart, the first at 30 and the second at 60, so that earlier fighters
        // stay out of the way. Within a pair the distance is 1.5, less than the
        // meleeTargetDistance of 2, so the hero can strike without walking.
        const float z = 30 * static_cast<float>(m_numPairs);
        m_beast = &m_world.Spawn<Monster>("beast" + number, {300, 0, z});
        m_hero = &m_world.Spawn<Player>("hero", {301.5f, 0, z});
        m_hero->SetIsControllingCharacter(true);
        m_hero->SetMainPlayer(true);
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_hero->GetObjectId());
        // The world runs for two frames before the sword is handed over and for two more after it,
        // so that a caller measures a hero who has settled with his weapon.
        m_world.Frames(2);
        m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "sword" + number}), /*quiet=*/true);
        m_world.Frames(2);
    }

    // One click; the life that it costs the beast.
    float Strike(const char* skill = "strike") {
        // Goes through the player's controller, as a click does, instead of calling the skill
        // itself. The result holds only what the beast loses within the frames run here; for
        // damage that goes on longer, a test must note the life before the call and run more
        // frames.
        auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
        const float life = m_beast->GetCurrentLife();
        unsigned targetId = m_beast->GetObjectId();
        mind.SetCombatEnemy(targetId);
        mind.SendSkillAction(m_hero, false, false, m_hero->GetSkillManager().FindSkillId(skill), m_beast->GetCoords(),
                             targetId);
        // At normal speed 40 frames are enough for the strike to land. A slowed one may still be
        // under way when this returns, which then gives 0.
        m_world.Frames(40);
        return life - m_beast->GetCurrentLife();
    }

    TestWorld m_world{{.gameEngine = {{"meleeTargetDistance", 2}}}};
    // Null until the first Meet. Each further Meet points both to the new pair, so a reference
    // taken from a fighter before it belongs to the old one.
    Player* m_hero = nullptr;
    Monster* m_beast = nullptr;

private:
    int m_numPairs = 0;
};

TEST_F(BlowsTest, AWeaponDoesWhatItsRecordSays) {
    // Looks up the skill at each call, since m_beast is another beast in every case.
    const auto getCooldown = [&] {
        const unsigned skillId = m_beast->GetSkillManager().FindSkillId("strike");
        return static_cast<float>(ObjectManager::GetObject<Skill>(skillId)->GetCooldownTotal());
    };
    struct Case {
        const char* what;
        Entries sword;
        float loss;
        // By default it gives 0 before and after the strike, so cases without a second effect pass
        // that check with a change of 0.
        std::function<float()> measure = [] { return 0.0f; };  // what else changes
        float change = 0;
    };
    // Where a number is rolled, it comes out a fifth lower than the record says: 25 percent of
    // life becomes 20, which is 200 of 1000, and a leech of 50 percent gives back 40 of 100
    // damage. The mana burn of 40 takes 32, half of which is the 16 damage. The multiplier of -200
    // is still beyond -100 after its roll, and the loss stops at 0 instead of turning into
    // healing.
    const Case cases[] = {
        {"plain", {{"offensivePhysicalMin", 40}}, 40},
        {"base damage of an element", {{"offensivePhysicalMin", 40}, {"offensiveBaseFireMin", 20}}, 60},
        {"a share of life", {{"offensivePercentCurrentLifeMin", 25}}, 200},
        {"life leech",
         {{"offensivePhysicalMin", 100}, {"offensiveLifeLeechMin", 50}},
         100,
         [&] { return m_hero->GetCurrentLife(); },
         40},
        {"mana burn",
         {{"offensiveManaBurnDrainMin", 40}, {"offensiveManaBurnDamageRatio", 50}},
         16,
         [&] { return m_beast->GetCurrentMana(); },
         -32},
        {"mana leech",
         {{"offensiveSlowManaLeachMin", 20}, {"offensiveSlowManaLeachDurationMin", 0.4f}},
         0,
         [&] { return m_hero->GetCurrentMana(); },
         8},
        {"disruption", {{"offensiveDisruptionMin", 3}}, 0, getCooldown, 2000},
        {"a multiplier that leaves nothing", {{"offensivePhysicalMin", 40}, {"offensiveDamageMultModifier", -200}}, 0},
    };
    for (const auto& c : cases) {
        Meet(c.sword);
        // The hero must have room for what he leeches: at full life or mana a gain would not show.
        m_hero->SubtractLife(500, {}, true, false);
        m_hero->SubtractMana(50);
        // Taken after the hero has been weakened and before Strike, so that the difference holds
        // only what the blow changes.
        const float before = c.measure();
        EXPECT_NEAR(Strike(), c.loss, 0.1f) << c.what;
        EXPECT_NEAR(c.measure() - before, c.change, 2) << c.what;
    }
}

TEST_F(BlowsTest, ATauntBringsTheBeastUponWhoeverDaresIt) {
    Meet({});
    // A plain strike comes first, to show that being hit isn't what makes the beast attack.
    Strike();
    const ControllerMonster& mind = *m_beast->GetMonsterController();
    EXPECT_STREQ(mind.GetExecutingStateName(), "Idle") << "it bears a blow patiently";
    Strike("dare");
    EXPECT_EQ(mind.GetCurrentEnemy(), m_hero->GetObjectId());
    EXPECT_STREQ(mind.GetExecutingStateName(), "Attack");
}

TEST_F(BlowsTest, ShieldsAndArmourAnswer) {
    const struct {
        const char* what;
        Entries gear;
        float loss, answer;  // of 100 damage
    } cases[] = {
        {"a shield", {{"defensiveBlockChance", 100}, {"defensiveBlock", 30}}, 70, 0},
        {"a useless shield",
         {{"defensiveBlockChance", 100}, {"defensiveBlock", 30}, {"defensiveBlockAmountModifier", -200}},
         100,
         0},
        {"reflection", {{"defensiveReflect", 20}}, 100, 20},
        {"retaliation", {{"retaliationFireMin", 15}}, 100, 15},
    };
    for (const auto& c : cases) {
        Meet({{"offensivePhysicalMin", 100}}, c.gear);
        EXPECT_NEAR(Strike(), c.loss, 0.1f) << c.what;
        // The armour's numbers are rolled up to a fifth either way, so the tolerance grows with
        // the answer: a reflection of 20 may cost the hero between 15 and 25, while behind a
        // shield he may lose no more than 1.
        EXPECT_NEAR(m_hero->GetLifeLimit() - m_hero->GetCurrentLife(), c.answer, 0.2f * c.answer + 1) << c.what;
    }
}

TEST_F(BlowsTest, NobodyStrikesFasterForBeingSlowed) {
    // At 90 percent the blow merely comes too late for the frames of Strike. At 135 the speed
    // would be negative if it were simply summed up, and must not become a fast strike by losing
    // its sign.
    const struct { float percent, loss; } slows[] = {{0, 40}, {90, 0}, {100, 0}, {135, 0}};
    for (const auto& slow : slows) {
        Meet({{"offensivePhysicalMin", 40}});
        DurationDamageManager& effects = m_hero->GetCombatManager().GetDurationDamageMgr();
        effects.AddFixedDamage(CombatAttributeType::AttackSpeed, slow.percent, 60, 0, 0);
        // AddFixedDamage only gathers the effect; EndAttack closes the attack so that it takes
        // hold.
        effects.EndAttack();
        m_world.Frames(2);
        EXPECT_NEAR(Strike(), slow.loss, 0.1f) << slow.percent << " %";
    }
}

TEST_F(BlowsTest, AStrikeThatASlowHoldsGoesOnWithItsEnd) {
    Meet({{"offensivePhysicalMin", 40}});
    DurationDamageManager& effects = m_hero->GetCombatManager().GetDurationDamageMgr();
    effects.AddFixedDamage(CombatAttributeType::AttackSpeed, 100, 4, 0, 0);
    effects.EndAttack();
    m_world.Frames(2);
    // The strike has begun but is held, so nothing is lost yet. No second click follows, so the 40
    // lost below must come from this same strike once the slow has run out.
    EXPECT_EQ(Strike(), 0);
    const float life = m_beast->GetCurrentLife();
    m_world.Frames(250);
    EXPECT_NEAR(life - m_beast->GetCurrentLife(), 40, 0.1f);
}

// Between the two, the gear that he puts on has his speeds taken.
TEST_F(BlowsTest, ASlowThatIsDispelledAtOnceLeavesNobodySlow) {
    using enum CombatAttributeType;
    Meet({});
    const float attackSpeed = m_hero->GetAttackSpeed(), runSpeed = m_hero->GetRunSpeed();
    DurationDamageManager& effects = m_hero->GetCombatManager().GetDurationDamageMgr();
    for (const CombatAttributeType speed : {AttackSpeed, RunSpeed}) effects.AddFixedDamage(speed, 50, 60, 0, 0);
    effects.EndAttack();
    // Has the speeds worked out at once, without running a frame, so that the dispelling comes
    // before the world has taken another step.
    m_hero->GetBio().AttributesHaveChanged();
    m_hero->GetBio().Update(*m_hero, 0);
    // Makes sure that the slow had really taken hold; otherwise the equalities below would prove
    // nothing.
    EXPECT_LT(m_hero->GetRunSpeed(), runSpeed);
    m_hero->DispelDamageOverTime();
    m_world.Frames(2);
    EXPECT_EQ(m_hero->GetAttackSpeed(), attackSpeed);
    EXPECT_EQ(m_hero->GetRunSpeed(), runSpeed);
}

TEST_F(BlowsTest, AStrongBlowStunsWhoeverDoesNotResist) {
    for (const bool resists : {false, true}) {
        // The sword has no stun of its own, so the stun comes from the strength of the blow, a
        // tenth of the beast's life. A resistance of 200 stays above 100 even at its lowest roll
        // of 160.
        Meet({{"offensivePhysicalMin", 100}}, {{"defensiveStun", resists ? 200 : 0}});
        EXPECT_NEAR(Strike(), 100, 0.1f);
        const float stun = m_beast->GetCombatManager().GetDurationDamageMgr().GetFixedDamage(CombatAttributeType::Stun);
        EXPECT_EQ(stun > 0, !resists);
    }
}

TEST_F(BlowsTest, WhatHeWearsAndKnowsProtectsFromReflection) {
    const struct {
        float sword;  // percent
        bool isCalm;
        float share;  // of the reflected damage, that he takes
    } cases[] = {{0, false, 1}, {50, false, 0.6f}, {0, true, 0.75f}, {50, true, 0.35f}, {200, false, 0}};
    // The sword's resistance is a fifth below its record, so 50 counts as 40 and leaves 0.6. It
    // adds to the 25 of the skill: 40 and 25 leave 0.35, whereas one after the other they would
    // leave 0.45. At 200 the share stops at 0.
    for (const auto& c : cases) {
        Meet({{"offensivePhysicalMin", 100}, {"defensivePercentReflectionResistance", c.sword}},
             {{"defensiveReflect", 50}});
        SkillManager& skills = m_hero->GetSkillManager();
        if (c.isCalm) skills.IncrementSkill(skills.FindSkillId("calm"), 1);
        // The reflection is rolled for each armour, so the real value is read from the beast. As
        // the blow does 100 damage, this percentage is also the life that would come back.
        const float reflected = m_beast->GetCombatManager().GetResistance(CombatAttributeType::Reflect);
        Strike();
        EXPECT_NEAR(m_hero->GetLifeLimit() - m_hero->GetCurrentLife(), reflected * c.share, 0.1f)
            << c.sword << " %, " << c.isCalm;
    }
}

TEST_F(BlowsTest, BleedingGrowsByEachOfItsModifiers) {
    const struct {
        const char* what;
        Entries modifiers;
        float loss;
    } cases[] = {
        {"plain", {}, 80},
        {"bleeding", {{"offensiveBleedingModifier", 50}}, 112},
        {"bleeding over time", {{"offensiveSlowBleedingModifier", 50}}, 112},
        {"all damage", {{"offensiveTotalDamageModifier", 50}}, 112},
        {"bleeding and all damage", {{"offensiveBleedingModifier", 50}, {"offensiveTotalDamageModifier", 50}}, 144},
        {"bleeding and its time",
         {{"offensiveBleedingModifier", 50}, {"offensiveSlowBleedingDurationModifier", 125}},
         224},
    };
    for (const auto& c : cases) {
        Entries sword{{"offensiveSlowBleedingMin", 100}, {"offensiveSlowBleedingDurationMin", 1}};
        sword.insert(sword.end(), c.modifiers.begin(), c.modifiers.end());
        Meet(sword);
        const float life = m_beast->GetCurrentLife();
        Strike();
        // The bleeding outlasts the frames of Strike, so the life noted before the blow is
        // compared only after it has had time to end.
        m_world.Frames(150);
        EXPECT_NEAR(life - m_beast->GetCurrentLife(), c.loss, 1) << c.what;
    }
}

// They come with a chance of a half: together, or only one of them if they exclude each other.
TEST_F(BlowsTest, DamagesOfAGroupShareOneChance) {
    for (const std::string group : {"offensive", "retaliation"}) {
        for (const bool isExclusive : {false, true}) {
            Entries entries{{group + "GlobalChance", 50}};
            for (const char* element : {"Fire", "Cold"}) {
                const std::string key = group + element;
                // The two amounts differ so that the losses tell which element came.
                entries.insert(entries.end(), {{key + "Min", element == std::string("Fire") ? 10 : 20},
                                               {key + "Chance", 50},
                                               {key + "Global", true},
                                               {key + "XOR", isExclusive}});
            }
            const bool isOffensive = group == "offensive";
            Meet(isOffensive ? entries : Entries(), isOffensive ? Entries() : entries);
            std::set<long> losses;
            // The same pair fights all 30 rounds, because new armour would bring new rolls and
            // more distinct losses. Even 30 full hits of 10 and 20 would cost 900, less than the
            // beast's life.
            for (int i = 0; i < 30; ++i) {
                // The order matters: the hero's life is read before Strike runs, since retaliation
                // is measured by what he loses.
                const float life = m_hero->GetCurrentLife(), loss = Strike();
                losses.insert(std::lround(isOffensive ? loss : life - m_hero->GetCurrentLife()));
            }
            EXPECT_EQ(*losses.begin(), 0) << group;
            // Exclusive damages give three results: nothing, fire or cold. Otherwise there are
            // two, nothing or both at once; a third would mean that each element had drawn its own
            // chance.
            EXPECT_EQ(losses.size(), isExclusive ? 3 : 2) << group;
        }
    }
}

}  // namespace
}  // namespace GAME
