// How attacks are resolved, from the block that arrives to what comes of it.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <lua.hpp>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Options.h"
#include "engine/core/Random.h"
#include "game/attributes/RacialBonus.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterKeys.h"
#include "game/combat/CombatFilter.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/Weapon.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

using namespace GAME;
using enum CombatAttributeType;

namespace {

using Attributes = std::vector<std::unique_ptr<CombatAttribute>>;

// Returns the attribute as its base class, the form in which AddDamage, AddDefense and the lists
// of a Fighter take it.
template <class T, class... Args>
std::unique_ptr<CombatAttribute> New(Args... args) {
    return std::make_unique<T>(args...);
}

using Statistics = std::vector<std::pair<CharAttributeType, float>>;

// Brings the statistics, the defences and the answers that a test gives him.
class Fighter : public Character {
    GAME_CLASS(Fighter)
public:
    // The values count once the attributes are collected again. Whoever changes the statistics of
    // a spawned fighter has to let a frame pass, as MakeFighter does, or call
    // AttributesHaveChanged.
    void ContributeMiscCharAttributes(CharAttributeAccumulator& out) const override {
        for (const auto& [type, value] : statistics) out.AddValue(type, value);
    }
    void ContributeMiscDefenseAttributes(CombatAttributeAccumulator& out) const override {
        // Gives away copies, because the accumulator becomes the owner of what it gets, while the
        // fighter is asked again at later attacks.
        for (const auto& defense : defenses) out.AddDefense(defense->Clone());
    }
    void ContributeMiscRetaliationAttributes(CombatAttributeAccumulator& out) const override {
        for (const auto& damage : retaliation) out.AddDamage(damage->Clone());
    }
    // A fighter whose leader is the player counts as the player's pet in the tests of the floating
    // texts.
    unsigned GetLeader() const override { return leader; }
    // Keeps the reactions instead of playing them, so that a test can count how many blows caused
    // one.
    void CombatCausedHitReaction(float fraction) override { reactions.push_back(fraction); }

    Statistics statistics;
    Attributes defenses, retaliation;
    unsigned leader = 0;
    std::vector<float> reactions;
};
// Lets a record name this type as its Class, which is how Spawn makes a Fighter out of "hero".
REGISTER_CLASS(Fighter, Character)

// A number of the attack from which the first rolls of its resolution lie within 0.01 of these.
unsigned FindNumber(const std::vector<float>& rolls) {
    AttackRandoms randoms;
    // The variable is a reference into the values, so raising it changes what MakeGenerator starts
    // from in the next pass. One roll fits in about one of 50 numbers, since its window is 0.02
    // wide. Three rolls therefore take about 50 * 50 * 50 = 125000 passes, which makes long lists
    // slow.
    for (unsigned& number = randoms.values[AttackRandoms::kResolution];; ++number) {
        RandomUniform generator = randoms.MakeGenerator(AttackRandoms::kResolution);
        // The rolls are drawn in the order of the list from a fresh generator. An empty list fits
        // at once and leaves the number as it was.
        const bool fits = std::ranges::all_of(
            rolls, [&generator](float roll) { return std::abs(generator.FGenerate(0, 1) - roll) < 0.01f; });
        if (fits) return number;
    }
}

void Replace(std::string& text, const std::string& from, const std::string& to) {
    // The search goes on behind the inserted text, so a replacement that contains the searched
    // words isn't replaced again. The searched text must not be empty, as it would be found
    // everywhere.
    for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
}

struct AttackTest : testing::Test {
    AttackTest() {
        // The equations are simple enough to work out by hand. An offensive ability of 80 against
        // a defensive one of 0 gives a chance of 80, and normalPTHEquation turns it into a factor
        // of 0.8 on the damage. A roll of 0.5 thus costs 80 of 100 damage, and one of 0.9 misses.
        // With an ability of 120 the roll 0.85 stands for 102, past the thresholds of 90, and 0.95
        // for 114, past that of 110, which gives factors of 1.5 and 2.
        world.Record("rules", {
                                  {"combatRegionHeadChance", 40},
                                  {"combatRegionTorsoChance", 60},
                                  {"probabilityToHitEquation", "offensiveAbilityDV - defensiveAbilityDV"},
                                  {"defensiveAbilityEquation", "defensiveAbilityDV"},
                                  {"offensiveAbilityEquation", "offensiveAbilityDV"},
                                  {"normalPTHEquation", "probabilityToHitDV / 100"},
                                  {"meleeBlockEquation", "blockChanceDV + blockChanceModifierDV"},
                                  {"projectileBlockEquation", "blockChanceDV"},
                                  {"shieldDamageReductionEquationDGB", "damageDV - shieldDefenseDV"},
                                  {"shieldDamageReductionEquationDLEB", "0"},
                                  {"criticalhitFxPak", "boom"},
                                  {"pthThreshold1", 90},
                                  {"pthDamageModifier1", 1},
                                  {"pthThreshold2", 90},
                                  {"pthDamageModifier2", 1.5},
                                  {"pthThreshold3", 110},
                                  {"pthDamageModifier3", 2},
                                  {"pthThreshold4", 1000},
                                  {"pthThreshold5", 1000},
                                  {"pthThreshold6", 1000},
                              });
        // The last entry names a Lua function that is called at a hit. The tests of the scripts
        // register one under this name.
        world.Record("hero", {{"Class", "Fighter"},
                              {"characterLife", 1000},
                              {"characterMana", 100},
                              {"hitThreshold", 5},
                              {"combatManagerRecord", "rules"},
                              {"onHit", "onHit"}});
        // Blocks at rolls up to 0.6 and takes 30 off the damage. A blow of 80 that is blocked
        // costs 50, and one of 30 or less costs nothing.
        world.Record("shield", {{"Class", "WeaponArmor_Shield"},
                                {"defensiveBlockChance", 60},
                                {"defensiveBlock", 30},
                                {"blockRecoveryTime", 1.5}});
        attacker = &MakeFighter();
    }

    Fighter& MakeFighter(Statistics statistics = {}) {
        Fighter& fighter = world.Spawn<Fighter>("hero");
        fighter.statistics = std::move(statistics);
        // The statistics are set after the fighter was spawned, so a frame has to pass before they
        // count.
        world.Frame();
        return fighter;
    }
    void GiveShield(Fighter& defender) {
        // Goes straight to the combat manager, without an inventory in between. That is enough for
        // the shield to be asked when an attack arrives.
        defender.GetCombatManager().AttachItemAction(world.Make<WeaponArmor_Shield>("shield").GetObjectId(),
                                                     EquipLocations::LeftHand);
    }
    ParametersCombat MakeAttack(ParametersCombatStyle style, const std::vector<float>& rolls, float fire = 100) {
        RandomUniform generator(1);
        ParametersCombat attack(generator);
        // The rolls have to be listed in the order in which the resolution draws them. What is
        // drawn depends on the style, so the same list can mean different things for a blow and an
        // arrow.
        attack.randoms.values[AttackRandoms::kResolution] = FindNumber(rolls);
        attack.attackerId = attacker->GetObjectId();
        attack.style = style;
        // Stands for a chance to hit of 80 against a fighter without defensive ability. Tests of
        // critical hits raise it to 120.
        attack.offensiveAbility = 80;
        // With a fire of 0 the attack arrives without any damage, for tests that add their own
        // kinds.
        if (fire > 0) attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage>(Fire, fire, 0.0f, 0.0f));
        return attack;
    }
    static float GetLoss(const Character& character) { return character.GetLifeLimit() - character.GetCurrentLife(); }

    // What the combat log of the last attack says behind these words.
    std::string Find(const std::string& words) const {
        const std::string log = world.GetCombatLog();
        const size_t start = log.find(words);
        // The same empty string means that the words aren't in the log and that nothing follows
        // them on their line. If they occur more than once, the first place counts.
        if (start == std::string::npos) return "";
        return log.substr(start + words.size(), log.find('\n', start) - start - words.size());
    }

    // Each outcome has a style name of its own, by which the tests recognise the text that was
    // shown. The two multipliers of 0.25 apply between players, so the other tests are not touched
    // by them.
    TestWorld world{{.gameEngine = {{"pvpDamageMultiplier", 0.25},
                                    {"pvpCrowdControlDurationMultiplier", 0.25},
                                    {"fumbleStyle", "fumble"},
                                    {"dodgeStyle", "dodge"},
                                    {"deflectStyle", "deflect"},
                                    {"missStyle", "miss"},
                                    {"petMissStyle", "petMiss"},
                                    {"invulnerableStyle", "invulnerable"},
                                    {"blockStyle", "block"},
                                    {"partialBlockStyle", "partialBlock"},
                                    {"hitStyle", "hit"},
                                    {"petHitStyle", "petHit"},
                                    {"petCritStyle", "petCrit"},
                                    {"critStyle", {"crit0", "crit1", "crit2"}}}}};
    Fighter* attacker;
};

// --- Whether it hits -------------------------------------------------------------------------------------------------

// Every way through the first half: which rolls are drawn in which order, and what stands in the log.
TEST_F(AttackTest, LandsOrIsAvoided) {
    using enum ParametersCombatStyle;
    struct Case {
        const char* name;
        ParametersCombatStyle style;
        std::function<void(ParametersCombat&)> change;
        Statistics defender;
        std::vector<float> rolls;  // the first ones
        int hitRoll;               // which of them decides about the hit; -1: none
        float loss;                // of 100 fire damage
        const char* line;
    };
    // Changes are functions rather than further columns, because most rows leave the attack as
    // MakeAttack built it.
    const auto nothing = [](ParametersCombat&) {};
    const auto fumbles = [](ParametersCombat& attack) { attack.fumbleChance = 50; };
    // With a radius the projectile still bursts after it was deflected. In the row "explosion" the
    // roll 0.4 deflects it, and the 0.5 after that lets it hit for 80.
    const auto explodes = [](ParametersCombat& attack) { attack.explosionRadius = 2; };
    // At 50 percent a roll of 0.4 sets the dodge off and one of 0.6 doesn't. The same holds for
    // deflecting and fumbling.
    const std::pair dodges{CharAttributeType::DodgePercent, 50.0f};
    const std::pair deflects{CharAttributeType::DeflectProjectile, 50.0f};
    // A chance that doesn't apply draws no roll, and this moves the roll that decides about the
    // hit. "hit" has neither fumbling nor dodging and decides with its first roll; "neither"
    // spends two on them and decides with the third. "arrow" has both chances set, but a ranged
    // attack asks for neither and again uses the first. Retaliation, debuffs and reflection draw
    // none for the hit, so even 0.99 lands, and they take the damage without the factor of 0.8.
    const Case cases[] = {
        {"hit", Melee, nothing, {}, {0.5f}, 0, 80, "    combatType = Melee Attack\n"},
        {"miss", Melee, nothing, {}, {0.9f}, 0, 0, "    ^Attacker Missed Attack\n"},
        {"fumble", Melee, fumbles, {dodges}, {0.4f}, -1, 0, "    ^yFumble Chance (50.000000) caused a miss\n"},
        {"dodge", Melee, fumbles, {dodges}, {0.6f, 0.4f}, -1, 0, "    ^yDefender Dodged Attack\n"},
        {"neither", Melee, fumbles, {dodges}, {0.6f, 0.6f, 0.5f}, 2, 80, "    ^yDodge Chance (50.000000) not met"},
        {"arrow", Ranged, fumbles, {dodges}, {0.5f}, 0, 80, "    combatType = Ranged Attack\n"},
        {"lost arrow", Ranged, nothing, {}, {0.9f}, 0, 0, "    ^yAttacker Missed Attack\n"},
        {"fumbled shot",
         Ranged,
         [](ParametersCombat& attack) { attack.projectileFumbled = true; },
         {},
         {0.5f},
         -1,
         0,
         "    ^yAttacker Fumbled Attack\n"},
        {"deflection", Ranged, nothing, {deflects}, {0.4f}, -1, 0, "    ^yDefender Deflected Attack\n"},
        {"explosion",
         Ranged,
         explodes,
         {deflects},
         {0.4f, 0.5f},
         1,
         80,
         "    ^yDeflect Projectile Chance (50.000000) caused a deflection\n"},
        {"spell", Direct, fumbles, {dodges, deflects}, {0.5f}, 0, 80, "    combatType = Direct Attack\n"},
        {"lost spell", Direct, nothing, {}, {0.9f}, 0, 0, "    PTH Missed Hit\n]"},
        {"retaliation", Retaliation, fumbles, {dodges}, {0.99f}, -1, 100, "    combatType = Retaliation Attack\n"},
        {"debuff",
         Debuff,
         [](ParametersCombat& attack) { attack.damageModifier = 0.5f; },
         {dodges},
         {0.99f},
         -1,
         50,
         "    combatType = Debuff Attack\n"},
        {"failed debuff", DebuffHit, nothing, {}, {0.5f}, -1, 0, "    combatType = Debuff Attack\n"},
        {"reflection", Reflection, nothing, {dodges}, {0.99f}, -1, 100, "    combatType = Reflection Attack\n"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        // A new defender for every row, so that its loss counts from full life and no earlier
        // attack lingers.
        Fighter& defender = MakeFighter(test.defender);
        ParametersCombat attack = MakeAttack(test.style, test.rolls);
        test.change(attack);
        // Comes after the fighter was made, so that the log holds this attack and nothing else.
        world.ClearLogs();
        EXPECT_EQ(defender.TakeAttack(attack), test.loss > 0);
        EXPECT_NEAR(GetLoss(defender), test.loss, 0.01f);
        const std::string log = world.GetCombatLog();
        EXPECT_NE(log.find(test.line), std::string::npos) << log;
        EXPECT_TRUE(log.starts_with("combat\n[\n") && log.ends_with("]\n")) << log;

        // Starts again from the number of the attack and draws as far as the roll that should have
        // decided. It has to be the one in the log, so a wrong order of rolls is noticed even if
        // the outcome happens to be right. With -1 nothing is drawn, and the empty string equals
        // what Find returns if the log has no such roll.
        RandomUniform generator = attack.randoms.MakeGenerator(AttackRandoms::kResolution);
        std::string hitRoll;
        for (int i = 0; i <= test.hitRoll; ++i) hitRoll = std::to_string(generator.FGenerate(0, 1));
        EXPECT_EQ(Find("PTH 80.000000, Rand Value "), hitRoll) << log;
    }
}

// The whole log of one attack, worked out by hand.
TEST_F(AttackTest, TellsWhatHappenedLineByLine) {
    Fighter& defender = MakeFighter({{CharAttributeType::DodgePercent, 10}});
    // The fire comes to 100 * 0.8 for the chance to hit * 0.8 for this defence = 64. Nothing
    // protects from the bleeding, which comes to 10 * 0.8 = 8. The racial bonus of 7 is added
    // without either factor.
    defender.defenses.push_back(New<CombatAttributeAbsDefense>(Fire, 20.0f));
    RandomUniform generator(1);
    ParametersCombat attack(generator);
    // The numbers are fixed here instead of searched for, because the log prints the rolls with
    // all their digits.
    attack.randoms.values = {1, 0, 7, 0, 0, 0, 0};
    attack.GetDamage().SetSeed(1);  // the region's number is 282475249 mod 100 + 1 = 50: past the head
    attack.attackerId = attacker->GetObjectId();
    attack.style = ParametersCombatStyle::Melee;
    attack.offensiveAbility = 80;
    attack.fumbleChance = 25;
    attack.racialBonusDamage = 7;
    attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage>(Fire, 100.0f, 0.0f, 0.0f));
    attack.GetDamage().AddDamage(New<CombatAttributeDurDamage>(Bleeding, 10.0f, 3.0f, 0u, 0.0f, 0.0f));
    EXPECT_TRUE(defender.TakeAttack(attack));

    std::string log = world.GetCombatLog();
    // Ids depend on how many objects were made before, so they can't stand in the expected text.
    Replace(log, "ID = " + std::to_string(attacker->GetObjectId()), "ID = <attacker>");
    Replace(log, "ID = " + std::to_string(defender.GetObjectId()), "ID = <defender>");
    char hexId[20];
    // The damage lines write the id in hexadecimal. The blank is part of the pattern, so a short
    // id isn't found at the start of a longer one.
    snprintf(hexId, sizeof hexId, "0x%x ", defender.GetObjectId());
    Replace(log, hexId, "<defender> ");
    // Two rolls come before the hit's own: one for the fumble, which isn't told, and one for dodging.
    EXPECT_EQ(log, R"(combat
[
    attackerName = hero
    attackerID = <attacker>
    defenderName = hero
    defenderID = <defender>
    combatType = Melee Attack
    ^yDodge Chance (10.000000) not met (81.426994)
    PTH Offensive Ability 80.000000
    PTH Defensive Ability 0.000000
    PTH 80.000000
    PTH 80.000000, Rand Value 0.434839
    PTH Random Number 43.483936
    PTH Modifier Equation result 0.800000
    Total Damage:  Absolute (64.000000), Over Time (8.000000)^y    Damage 64.000000 to Defender <defender> (Fire)
    ^bRacial Bonus Damage:  (7.000000)^y    Damage 7.000000 to Defender <defender> (Unknown)
    criticalStrike = 0.800000
    regionHit = Chest

]
)");
}

// --- Shields ---------------------------------------------------------------------------------------------------------

TEST_F(AttackTest, AShieldBlocksAndRecovers) {
    using enum ParametersCombatStyle;
    struct Case {
        ParametersCombatStyle style;
        float blockRoll;
        float explosionRadius;
        float loss;  // of 80 damage
    };
    // The roll of 0.5 is below the block chance of 0.6 and saves 30 of 80; the one of 0.7 is above
    // it and saves nothing. A radius makes an arrow impossible to block, but not a blow. Spells
    // and retaliation pass the shield, and the latter costs the full 100 because it has no factor
    // for the chance to hit.
    for (const Case& test : {Case{Melee, 0.5f, 0, 50},
                             {Melee, 0.7f, 0, 80},
                             {Melee, 0.5f, 1, 50},
                             {Ranged, 0.5f, 0, 50},
                             {Ranged, 0.5f, 1, 80},
                             {Direct, 0.5f, 0, 80},
                             {Retaliation, 0.5f, 0, 100}}) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(test.style) << " " << test.blockRoll);
        Fighter& defender = MakeFighter();
        GiveShield(defender);
        // The first roll decides about the hit, the second about the block. Styles that don't ask
        // the shield leave the second one unused.
        ParametersCombat attack = MakeAttack(test.style, {0.5f, test.blockRoll});
        attack.explosionRadius = test.explosionRadius;
        EXPECT_TRUE(defender.TakeAttack(attack));
        EXPECT_NEAR(GetLoss(defender), test.loss, 0.01f);
        EXPECT_EQ(attack.blocked, test.loss == 50);
    }

    // Afterwards the arm is heavy for 1.5 seconds, less a tenth.
    Fighter& defender = MakeFighter({{CharAttributeType::DefensiveBlockRecoveryReduction, 10}});
    GiveShield(defender);
    const auto isBlocked = [&] {
        world.ClearLogs();
        // Both rolls would succeed, so only a shield that still recovers can let the blow through.
        ParametersCombat attack = MakeAttack(Melee, {0.5f, 0.5f});
        defender.TakeAttack(attack);
        EXPECT_EQ(Find("Melee Block PTH ").empty(), !attack.blocked) << "no roll while it recovers";
        return attack.blocked;
    };
    CharacterBio& bio = defender.GetBio();
    EXPECT_TRUE(isBlocked());
    // The recovery lasts 1500 * 0.9 = 1350 ms. After 1349 the shield isn't ready yet, and one more
    // makes it so. The blow it let through in between doesn't start the time anew.
    defender.GetCombatManager().Update(1349, bio);
    EXPECT_FALSE(isBlocked());
    defender.GetCombatManager().Update(1, bio);
    EXPECT_TRUE(isBlocked());
}

// --- Filters ---------------------------------------------------------------------------------------------------------

struct Ward : CombatFilter {
    // What the ward does to the damage is given by the test, so one type serves for halving,
    // subtracting and refusing.
    explicit Ward(std::function<float(float)> change) : change(std::move(change)) {}
    float ModifyDamage(float damage, CombatAttributeType) override {
        // The count shows whether the combat manager got as far as this filter.
        ++asked;
        return change(damage);
    }
    bool ProvidesInvulnerability(const std::vector<std::string>& races) const override { return races == foes; }

    std::function<float(float)> change;
    // Must differ from the races of the attackers. An empty list would equal that of an attacker
    // without a race and make the bearer invulnerable to it.
    std::vector<std::string> foes{"nobody"};
    int asked = 0;
};

TEST_F(AttackTest, FiltersStandBetweenDamageAndLife) {
    Fighter& defender = MakeFighter();
    CombatManager& combat = defender.GetCombatManager();
    Ward half([](float damage) { return damage / 2; });
    // Takes itself out while the manager is still going through its filters. Those behind it have
    // to be asked all the same.
    Ward once([&](float damage) {
        combat.RemoveCombatFilter(&once);
        return damage - 10;
    });
    // Drops small remainders: what is left after the earlier filters has to exceed 20, or nothing
    // gets through.
    Ward rest([](float damage) { return damage > 20 ? damage : 0; });
    Ward last([](float damage) { return damage; });
    // The filters are asked in this order, and one that is added twice counts once. The first 100
    // become 50, then 40, which is more than 20 and stays. Halved twice, they would have come to
    // 15 and then to nothing.
    for (Ward* ward : {&half, &half, &once, &rest, &last}) combat.AddCombatFilter(ward);
    const auto hurt = [&](float damage) {
        return combat.ApplyDamage(damage, {PlayStatsDamageType::kCombatAttribute, Fire}, Fire, {});
    };
    EXPECT_TRUE(hurt(100));
    EXPECT_EQ(GetLoss(defender), 40);
    // Now without the subtraction: 100 / 2 = 50 more, 90 altogether.
    EXPECT_TRUE(hurt(100));
    EXPECT_EQ(GetLoss(defender), 90) << "one filter has gone while it was asked";
    // Halved to 15, which the third filter turns into 0. The answer is false and the last filter
    // isn't asked.
    EXPECT_FALSE(hurt(30));
    EXPECT_EQ(GetLoss(defender), 90);
    EXPECT_EQ(last.asked, 2) << "nothing was left for it";
    // Zero and a value that isn't a number return true without a question to any filter, so the
    // count of the first one stays at 3.
    EXPECT_TRUE(hurt(0));
    EXPECT_TRUE(hurt(std::nanf("")));
    EXPECT_EQ(half.asked, 3);

    // The whole attack is refused if a filter names the attacker's races. Retaliation is the
    // stricter trial, since it can't miss.
    half.foes = attacker->GetRace();
    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Retaliation, {0.5f});
    EXPECT_FALSE(defender.TakeAttack(attack)) << "not even an answer hurts the invulnerable";
    EXPECT_NE(world.GetCombatLog().find("    ^ySkill provided Invulnerability\n"), std::string::npos);
}

// What its bearer wears against some races.
class Charm : public Item {
    GAME_CLASS(Charm)
public:
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense& out) const override {
        if (std::ranges::find(races, "Wolf") == races.end()) return;
        // Adds to what is there instead of setting it, so the shares of several items can sum up.
        out.percent += 50;
        out.absolute += 30;
    }
};
REGISTER_CLASS(Charm, Item)

TEST_F(AttackTest, CharmsProtectFromTheirRaces) {
    world.Record("charm", {{"Class", "Charm"}});
    // The race that the charm looks for stands second, so the whole list has to be searched.
    world.Record("wolf",
                 {{"Class", "Fighter"}, {"characterLife", 100}, {CharacterKeys::kRaceNames, {"Beast", "Wolf"}}});
    Fighter& wolf = world.Spawn<Fighter>("wolf");
    world.Frame();
    const auto strike = [&](const Fighter& striker) {
        Fighter& defender = MakeFighter();
        defender.GetCombatManager().AttachItemAction(world.Make<Charm>("charm").GetObjectId(), EquipLocations::Medal);
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Retaliation, {}, 0);
        attack.attackerId = striker.GetObjectId();
        // Three separate damages instead of one, so that a deduction from each can be told from a
        // deduction from the sum.
        for (const float damage : {40, 40, 40}) {
            attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage>(Fire, damage, 0.0f, 0.0f));
        }
        EXPECT_TRUE(defender.TakeAttack(attack));
        return GetLoss(defender);
    };
    // The attacker isn't a wolf, so the three damages arrive whole: 3 * 40 = 120.
    EXPECT_EQ(strike(*attacker), 120);
    // The percentage leaves 20 of each, 60 in all, and the absolute part is used up once: 60 - 30
    // = 30. Taken from each of the three, it would have left nothing.
    EXPECT_EQ(strike(wolf), 30) << "half of each of the three, and 30 of them all";

    // The charm doesn't protect from a fire that already burns, whatever it had left for the wolf's bite.
    Fighter& defender = MakeFighter();
    defender.GetCombatManager().AttachItemAction(world.Make<Charm>("charm").GetObjectId(), EquipLocations::Medal);
    // Half of 10 is 5, which the absolute 30 swallow with 25 to spare. The spare amount belongs to
    // this attack and must be gone when the fire burns for 20 afterwards.
    ParametersCombat bite = MakeAttack(ParametersCombatStyle::Retaliation, {}, 10);
    bite.attackerId = wolf.GetObjectId();
    EXPECT_TRUE(defender.TakeAttack(bite));
    EXPECT_EQ(GetLoss(defender), 0);
    defender.ApplyDamage(20, {PlayStatsDamageType::kCombatAttribute, Fire}, Fire, {});
    EXPECT_EQ(GetLoss(defender), 20);
}

// --- Answers ---------------------------------------------------------------------------------------------------------

// Both strike back and reflect. Each attack is answered once by each means, and no answer is answered.
TEST_F(AttackTest, AnswersEndTheExchange) {
    Fighter& defender = MakeFighter();
    // Both sides get the same answers, so an answer to an answer would show as an additional loss,
    // for instance a defender that loses more than its 80.
    for (Fighter* fighter : {attacker, &defender}) {
        fighter->retaliation.push_back(New<CombatAttributeAbsDamage>(Cold, 30.0f, 0.0f, 0.0f));
        fighter->defenses.push_back(New<CombatAttributeDefenseMisc>(Reflect, 25.0f));
    }
    // Halves the fire that is thrown back, which shows that the reflection meets the defences of
    // the one who struck.
    attacker->defenses.push_back(New<CombatAttributeAbsDefense>(Fire, 50.0f));
    world.Frame();
    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
    // Goes along with the attack to show that a stun isn't thrown back with the rest.
    attack.GetDamage().AddDamage(New<CombatAttributeReflexDamage>(Stun, 5.0f, 0.0f, 0.0f));
    EXPECT_TRUE(defender.TakeAttack(attack));
    EXPECT_NEAR(GetLoss(defender), 80, 0.01f);
    EXPECT_NEAR(GetLoss(*attacker), 30 + 100 * 0.25f * 0.5f, 0.01f) << "what comes back is the attack as it came";
    EXPECT_EQ(attacker->GetCombatManager().GetDurationDamageMgr().GetFixedDamage(Stun), 0) << "can't be reflected";

    // A missed blow is reflected, too; a spell isn't answered with blows.
    const float before = GetLoss(*attacker);
    // The miss costs the attacker 100 * 0.25 * 0.5 = 12.5 by reflection, but not the 30 of cold,
    // since there was no hit to strike back at.
    ParametersCombat missed = MakeAttack(ParametersCombatStyle::Melee, {0.95f});
    EXPECT_FALSE(defender.TakeAttack(missed));
    EXPECT_NEAR(GetLoss(*attacker) - before, 12.5f, 0.01f);
    // Reflected like the others, for another 12.5, which makes 25. The cold stays away, although
    // this attack lands.
    ParametersCombat spell = MakeAttack(ParametersCombatStyle::Direct, {0.5f});
    EXPECT_TRUE(defender.TakeAttack(spell));
    EXPECT_NEAR(GetLoss(*attacker) - before, 25, 0.01f);
}

TEST_F(AttackTest, OnlyDamageIsReflected) {
    attacker->statistics = {{CharAttributeType::EnergyAbsorptionPercent, 50}};
    // The attacker has existed since the fixture was built, so its new statistics have to be
    // announced.
    attacker->GetBio().AttributesHaveChanged();
    // With no mana at the start, whatever the reflected attack brought along would show.
    attacker->GetBio().SetCurrentMana(0);
    // In the second round the attack also carries a defence attribute. The reflection has to come
    // to the same 10, which is a tenth of the fire.
    for (const bool wearsArmour : {false, true}) {
        Fighter& defender = MakeFighter();
        defender.defenses.push_back(New<CombatAttributeDefenseMisc>(Reflect, 10.0f));
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Direct, {0.5f});
        if (wearsArmour) attack.GetDamage().AddDefense(New<CombatAttributeAbsDefense>(Cold, 10.0f));
        attack.racialBonusDamage = 50;
        // The attacker could absorb half of this cost, that is 20 mana, if it came back with the
        // reflection.
        attack.energyCost = 40;
        const float before = GetLoss(*attacker);
        EXPECT_TRUE(defender.TakeAttack(attack));
        // The racial bonus is added in full behind the 80 of the fire. It is missing from the
        // reflected 10, where a tenth of it would have added 5.
        EXPECT_NEAR(GetLoss(defender), 80 + 50, 0.01f);
        EXPECT_NEAR(GetLoss(*attacker) - before, 10, 0.01f);
    }
    // Absorbed energy comes in with later updates, so some frames have to pass before an empty
    // store proves anything.
    world.Frames(50);
    EXPECT_EQ(attacker->GetCurrentMana(), 0);
}

TEST_F(AttackTest, GivesBackLifeAndMana) {
    Fighter& defender = MakeFighter({{CharAttributeType::EnergyAbsorptionPercent, 50}});
    attacker->GetBio().SetCurrentLife(500);
    // Leaves the defender enough life for one full hit of 80 and a second of 20.
    defender.GetBio().SetCurrentLife(100);
    defender.GetBio().SetCurrentMana(0);
    const auto strike = [&](float energyCost) {
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Direct, {0.5f});
        attack.energyCost = energyCost;
        // The 50 is a share of the life that the attack takes, not a damage of its own. The first
        // hit takes 80 and returns 40. The second finds 20 left and returns 10, although its fire
        // would have been worth 80.
        attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage_LifeLeech>(LifeLeach, 50.0f, 0.0f, 0.0f));
        EXPECT_TRUE(defender.TakeAttack(attack));
    };
    strike(16);
    EXPECT_EQ(attacker->GetCurrentLife(), 540);
    // The absorbed half of 16 is credited here. It isn't in the store yet when the attack returns.
    defender.GetBio().Update(defender, 1000);
    EXPECT_EQ(defender.GetCurrentMana(), 8);
    strike(0);
    EXPECT_EQ(attacker->GetCurrentLife(), 550) << "half of the life that was left to lose";
}

// Between the last life and the controller's next update a character still counts as alive.
TEST_F(AttackTest, LeechBringsNobodyBack) {
    Fighter& defender = MakeFighter();
    // More than the attacker's 1000, so its own attack ends with no life left to it. The leech
    // must not lift it above 0 again.
    defender.retaliation.push_back(New<CombatAttributeAbsDamage>(Fire, 5000.0f, 0.0f, 0.0f));
    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
    attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage_LifeLeech>(LifeLeach, 50.0f, 0.0f, 0.0f));
    // Keeps leeching after the attack is over, which puts the same question to the later updates.
    attack.GetDamage().AddDamage(New<CombatAttributeDurDamage>(LifeLeach, 100.0f, 2.0f, 0u, 0.0f, 0.0f));
    ASSERT_TRUE(defender.TakeAttack(attack));
    EXPECT_EQ(attacker->GetCurrentLife(), 0);

    const float life = defender.GetCurrentLife();
    // The defender goes on losing life to the leech, but the share for the dead attacker is
    // dropped.
    defender.GetCombatManager().Update(500, defender.GetBio());
    EXPECT_LT(defender.GetCurrentLife(), life);
    EXPECT_EQ(attacker->GetCurrentLife(), 0);
}

TEST_F(AttackTest, TheTickThatKillsGetsTheKill) {
    Fighter& defender = MakeFighter();
    Fighter* const attackers[] = {attacker, &MakeFighter(), &MakeFighter()};
    for (Fighter* fighter : attackers) {
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Retaliation, {}, 0);
        attack.attackerId = fighter->GetObjectId();
        // The deadly poison belongs to the one in the middle, so neither a rule that names the
        // first attacker nor one that names the last would pass. In 500 ms it takes 25000, the
        // others 5 each.
        const float perSecond = fighter == attackers[1] ? 50000 : 10;
        attack.GetDamage().AddDamage(New<CombatAttributeDurDamage>(Poison, perSecond, 2.0f, 0u, 0.0f, 0.0f));
        defender.TakeAttack(attack);
    }
    // One update lets the three poisons tick, and the kill has to go to the one at whose tick the
    // life ran out.
    defender.GetCombatManager().Update(500, defender.GetBio());
    ASSERT_EQ(defender.GetCurrentLife(), 0);
    EXPECT_EQ(defender.GetAttackerId(), attackers[1]->GetObjectId());
}

// --- Scripts ---------------------------------------------------------------------------------------------------------

std::function<void()> s_onHit;

int RunOnHit(lua_State*) {
    // Taken out before it is run. The script may start attacks whose hits call this function
    // again, and these find nothing to do. It may also leave a new script for the next hit.
    if (const std::function<void()> script = std::exchange(s_onHit, {})) script();
    return 0;
}

TEST_F(AttackTest, SurvivesTheScriptsOfAHit) {
    // Each world brings its own Lua state, so the function is registered in every test that needs
    // it.
    lua_register(gEngine->GetLuaState(), "onHit", RunOnHit);
    const auto strike = [this](Fighter& defender) {
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
        // Together with the fire this makes 80 + 40 = 120, and it gives the script a moment with
        // damage still to come.
        attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage>(Cold, 50.0f, 0.0f, 0.0f));
        attack.GetDamage().AddDamage(New<CombatAttributeAbsDamage_LifeLeech>(LifeLeach, 50.0f, 0.0f, 0.0f));
        return defender.TakeAttack(attack);
    };

    // Another attack on the same character, by somebody else: each has its own attacker and its own leech.
    Fighter& defender = MakeFighter();
    Fighter& other = MakeFighter();
    for (Fighter* fighter : {attacker, &other}) fighter->GetBio().SetCurrentLife(500);
    // The inner attack runs while the outer one is being resolved. It has no leech, so the other
    // fighter must stay at 500, and the outer attack must still find its own attacker when it goes
    // on.
    s_onHit = [&] {
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Retaliation, {});
        attack.attackerId = other.GetObjectId();
        defender.TakeAttack(attack);
    };
    EXPECT_TRUE(strike(defender));
    EXPECT_EQ(defender.GetAttackerId(), attacker->GetObjectId());
    EXPECT_EQ(defender.GetCombatManager().GetAttackerId(), attacker->GetObjectId());
    EXPECT_EQ(other.GetCurrentLife(), 500);
    EXPECT_GT(attacker->GetCurrentLife(), 500);

    // Either side goes while damage is still to come.
    s_onHit = [&] { ObjectManager::DestroyObject(attacker); };
    const float before = GetLoss(defender);
    // The attacker is destroyed by the script in the middle of its attack. Its damage still
    // arrives in full.
    EXPECT_TRUE(strike(defender));
    EXPECT_NEAR(GetLoss(defender) - before, 120, 0.01f);
    // MakeAttack reads this member, which still points to the destroyed fighter.
    attacker = &other;
    // The answer of this attack is of no interest, since the defender is destroyed on the way. The
    // attack only has to come to an end without striking back.
    s_onHit = [&] { ObjectManager::DestroyObject(&defender); };
    strike(defender);
    EXPECT_EQ(other.GetAttackerId(), 0) << "nobody is left to answer";
}

TEST_F(AttackTest, TheKillGoesToTheAttackThatTookTheLastLife) {
    lua_register(gEngine->GetLuaState(), "onHit", RunOnHit);
    const auto& deaths = world.Capture<GameEvent_CreatureDeath>();
    Fighter& second = MakeFighter();
    Fighter& third = MakeFighter();
    const auto strike = [this](Fighter& defender, const Fighter& by, float fire) {
        ParametersCombat attack = MakeAttack(ParametersCombatStyle::Retaliation, {}, fire);
        attack.attackerId = by.GetObjectId();
        defender.TakeAttack(attack);
    };
    // The script of the first attack starts the two others.
    const struct {
        // A fire of 5000 kills outright, one of 1 hardly counts. The deadly one is in another
        // place in each row, so neither the attack that began first nor the one that ended last
        // can be the general answer.
        float firstFire, secondFire, thirdFire;
        const Fighter* killer;
    } cases[] = {{1, 5000, 1, &second}, {1, 1, 5000, &third}, {5000, 1, 1, attacker}};
    for (const auto& row : cases) {
        Fighter& defender = MakeFighter();
        // Runs inside the first attack, so the other two are finished before it returns. Their own
        // hits find no script.
        s_onHit = [&] {
            strike(defender, second, row.secondFire);
            strike(defender, third, row.thirdFire);
        };
        strike(defender, *attacker, row.firstFire);
        ASSERT_EQ(defender.GetCurrentLife(), 0);
        // These fighters have no controller that would start their dying, so it is done by hand to
        // get the event.
        defender.CharacterIsDying();
        EXPECT_EQ(deaths.back().killerId, row.killer->GetObjectId()) << &row - cases;
    }
}

TEST_F(AttackTest, ADefenderThatItsRetaliationDestroysReflectsNothing) {
    lua_register(gEngine->GetLuaState(), "onHit", RunOnHit);
    Fighter& defender = MakeFighter();
    defender.retaliation.push_back(New<CombatAttributeAbsDamage>(Fire, 10.0f, 0.0f, 0.0f));
    // Would cost the attacker half of 100. Its loss stays at the 10 of the retaliation, because
    // the defender is gone when the reflection is due.
    defender.defenses.push_back(New<CombatAttributeDefenseMisc>(Reflect, 50.0f));
    // The defender's script runs first, then the attacker's.
    s_onHit = [&] { s_onHit = [&] { ObjectManager::DestroyObject(&defender); }; };
    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
    defender.TakeAttack(attack);
    ASSERT_TRUE(defender.IsDestroyed());
    EXPECT_EQ(GetLoss(*attacker), 10);
    // The attack has to be closed properly even though the defender was destroyed halfway.
    EXPECT_FALSE(defender.IsUnderAttack());
}

// --- What players are told -------------------------------------------------------------------------------------------

struct PlayerAttackTest : AttackTest {
    PlayerAttackTest() {
        world.Record("player", {{"Class", "Player"}, {"characterLife", 1000}, {"combatManagerRecord", "rules"}});
        player = &world.Spawn<Player>("player");
        world.Frame();
        // Texts are meant for the main player, so the world has to know which of its characters
        // that is.
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player->GetObjectId());
    }
    ParametersCombat MakePlayersAttack(ParametersCombatStyle style, const std::vector<float>& rolls, float fire = 100) {
        ParametersCombat attack = MakeAttack(style, rolls, fire);
        // MakeAttack has entered the fighter of the fixture, so the attacker has to be exchanged
        // afterwards.
        attack.attackerId = player->GetObjectId();
        return attack;
    }

    Player* player;
};

TEST_F(PlayerAttackTest, SeesWhatComesOfTheirBlows) {
    using enum ParametersCombatStyle;
    for (const char* tag : {"HitFormat", "CriticalHitFormat", "CriticalHitFormatMult"}) {
        // The tag becomes part of its own text, so the result tells which of the three formats was
        // chosen. The name is widened letter by letter, which suits plain ASCII.
        world.Text(tag, std::wstring(tag, tag + strlen(tag)) + L" %d x%.1f");
    }
    auto& texts = world.Capture<GameEvent_FloatingText>();
    Fighter& pet = MakeFighter();
    // Turns the fighter into the player's pet. Its blows are shown, too, but in styles of their
    // own.
    pet.leader = player->GetObjectId();

    struct Case {
        ParametersCombatStyle style;
        std::vector<float> rolls;
        float offensiveAbility, fire;
        Statistics defender;
        bool hasShield;
        const char *style1, *style2;  // of the player's own attack and of the pet's
        const wchar_t* text;
        int kind;
    };
    // Blocking takes 30 from 80 and leaves a partial block of 50. A fire of 20 comes to 16, which
    // the shield stops entirely. A factor of 1.5 uses the first critical style and one of 2 the
    // second. An empty style means that pets have none for this outcome, although the text still
    // appears.
    const Case cases[] = {
        {Melee, {0.5f}, 80, 100, {}, false, "hit", "petHit", L"HitFormat 80 x0.8", 70},
        {Melee, {0.9f}, 80, 100, {}, false, "miss", "petMiss", L"tagMiss", 70},
        {Melee, {0.4f}, 80, 100, {{CharAttributeType::DodgePercent, 50}}, false, "dodge", "", L"tagDodge", 70},
        {Ranged,
         {0.4f},
         80,
         100,
         {{CharAttributeType::DeflectProjectile, 50}},
         false,
         "deflect",
         "",
         L"tagDeflect",
         70},
        {Melee, {0.5f, 0.5f}, 80, 100, {}, true, "partialBlock", "", L"HitFormat 50 x0.8", 70},
        {Melee, {0.5f, 0.5f}, 80, 20, {}, true, "block", "", L"tagBlock", 70},
        {Melee, {0.5f}, 80, 1, {}, false, "none", "none", L"", 0},
        {Melee, {0.85f}, 120, 100, {}, false, "crit0", "petCrit", L"CriticalHitFormat 150 x1.5", 133},
        {Melee, {0.95f}, 120, 100, {}, false, "crit1", "petCrit", L"CriticalHitFormat 200 x2.0", 133},
    };
    for (const Case& test : cases) {
        // The same attack comes from the player, the pet and a stranger. The stranger's must not
        // bring up any text.
        for (const Character* striker : std::initializer_list<Character*>{player, &pet, attacker}) {
            SCOPED_TRACE(testing::Message() << test.style1 << " " << striker->GetObjectName());
            Fighter& defender = MakeFighter(test.defender);
            if (test.hasShield) GiveShield(defender);
            ParametersCombat attack = MakeAttack(test.style, test.rolls, test.fire);
            attack.attackerId = striker->GetObjectId();
            attack.offensiveAbility = test.offensiveAbility;
            // Cleared right before the attack, so that the first text is the one this attack
            // caused.
            texts.clear();
            defender.TakeAttack(attack);
            if (striker == attacker || test.kind == 0) {
                EXPECT_TRUE(texts.empty()) << "not the player's, or not worth a word";
                continue;
            }
            // Has to stop here on failure, because the lines below read the first text.
            ASSERT_EQ(texts.size(), 1);
            EXPECT_EQ(texts[0].styleName, striker == player ? test.style1 : test.style2);
            EXPECT_EQ(texts[0].text, test.text);
            EXPECT_EQ(texts[0].kind, test.kind);
            // The text of a critical hit is tied to the one who was hit, an ordinary one carries
            // no object.
            EXPECT_EQ(texts[0].objectId, test.kind == 133 ? defender.GetObjectId() : 0);
        }
    }
}

TEST_F(PlayerAttackTest, AreCounted) {
    Fighter& defender = MakeFighter();
    const PlayStats& stats = player->GetPlayStats();
    ParametersCombat critical = MakePlayersAttack(ParametersCombatStyle::Melee, {0.85f});
    critical.offensiveAbility = 120;
    // Is added to the factor of the critical hit, not multiplied with it: 100 * (1.5 + 0.25) =
    // 175. The product would have been 187.5.
    critical.critDamageBonus = 0.25f;
    critical.racialBonusDamage = 5;
    defender.TakeAttack(critical);
    ParametersCombat missed = MakePlayersAttack(ParametersCombatStyle::Melee, {0.9f});
    defender.TakeAttack(missed);
    EXPECT_NEAR(stats.GetDamageInflicted({PlayStatsDamageType::kCombatAttribute, {}}), 175, 0.01f);
    // The racial bonus has an entry of its own and isn't part of the 175.
    EXPECT_EQ(stats.GetDamageInflicted({PlayStatsDamageType::kRacialBonus, {}}), 5);
    EXPECT_EQ(stats.GetCriticalHitsInflicted(), 1);
    EXPECT_EQ(stats.GetPlayerMisses(), 1);
    // The miss is noted on both sides, once with the player who struck and once with the one it
    // was meant for.
    EXPECT_EQ(defender.GetPlayStats().GetMonsterMisses(), 1);
    // Two attacks, but only the one that landed caused a reaction.
    EXPECT_EQ(defender.reactions.size(), 1);
    std::string name;
    float ability;
    stats.GetLastMonsterHit(name, ability);
    EXPECT_EQ(ability, 0);

    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
    player->TakeAttack(attack);
    stats.GetLastMonsterHitBy(name, ability);
    // The offensive ability that MakeAttack gives to an attack.
    EXPECT_EQ(ability, 80);
}

// Its armour burns whoever strikes it.
class BurningPlayer : public Player {
    GAME_CLASS(BurningPlayer)
public:
    void ContributeMiscRetaliationAttributes(CombatAttributeAccumulator& out) const override {
        out.AddDamage(New<CombatAttributeAbsDamage>(Fire, 30.0f, 0.0f, 0.0f));
    }
    void ContributeMiscDefenseAttributes(CombatAttributeAccumulator& out) const override {
        out.AddDefense(New<CombatAttributeDefenseMisc>(Reflect, 20.0f));
    }
};
REGISTER_CLASS(BurningPlayer, Player)

TEST_F(PlayerAttackTest, AreCountedWhenTheyOnlyAnswer) {
    world.Record("burning", {{"Class", "BurningPlayer"}, {"characterLife", 1000}, {"combatManagerRecord", "rules"}});
    Player& burning = world.Spawn<BurningPlayer>("burning");
    world.Frame();
    ParametersCombat attack = MakeAttack(ParametersCombatStyle::Melee, {0.5f});
    burning.TakeAttack(attack);
    // The sum of both answers: 30 of retaliation and a fifth of the 100 that came in. The two
    // lines below find them counted separately.
    EXPECT_EQ(GetLoss(*attacker), 50);
    EXPECT_EQ(burning.GetPlayStats().GetDamageInflicted({PlayStatsDamageType::kRetaliation, {}}), 30);
    EXPECT_EQ(burning.GetPlayStats().GetDamageInflicted({PlayStatsDamageType::kReflection, {}}), 20);
}

TEST_F(PlayerAttackTest, AreMilderAmongPlayers) {
    // The multipliers of the world apply once this is set: 100 * 0.8 * 0.25 = 20 for the fire.
    gEngine->GetGameInfo()->SetJoinedGameIsPvP(true);
    Player& other = world.Spawn<Player>("player");
    world.Frame();
    ParametersCombat attack = MakePlayersAttack(ParametersCombatStyle::Melee, {0.5f});
    // The 20 seconds shrink by the factor of the hit and by both multipliers: 20 * 0.8 * 0.25 *
    // 0.25 = 1 second.
    attack.GetDamage().AddDamage(New<CombatAttributeReflexDamage>(Stun, 20.0f, 0.0f, 0.0f));
    EXPECT_TRUE(other.TakeAttack(attack));
    EXPECT_NEAR(GetLoss(other), 20, 0.01f);
    EXPECT_EQ(other.GetCombatManager().GetDurationDamageMgr().GetFixedDamageDuration(Stun), 1000)
        << "a stun is shortened like a damage, and then as crowd control";
}

TEST_F(PlayerAttackTest, SeeTheirFiresOnceASecond) {
    world.Text("HitFormat", L"%d");
    world.Text("CriticalHitFormatMult", L"%d x%.1f");
    // With this option a critical text uses the format that ends in Mult and shows the factor.
    gEngine->GetOptions()->SetBool(Options::CriticalMultiplierText, true);
    auto& texts = world.Capture<GameEvent_FloatingText>();
    Fighter& defender = MakeFighter();
    const auto burn = [&](unsigned attackerId, float modifier) {
        DurationDamageManager& damage = defender.GetCombatManager().GetDurationDamageMgr();
        // Ends what the previous call left burning. The attacker has to be set before the damage
        // is added, because the fire is credited to it.
        damage.RemoveAllDamages();
        damage.SetAttacker(attackerId);
        damage.AddDamage(Fire, 100, 10, 1, 1, modifier);
        damage.EndAttack();
        texts.clear();
        // 24 steps of 125 ms make three seconds. Each brings 12.5 damage, and eight of them are
        // gathered into one text of 100.
        for (int ms = 0; ms < 3000; ms += 125) defender.GetCombatManager().Update(125, defender.GetBio());
    };
    burn(player->GetObjectId(), 1);
    ASSERT_EQ(texts.size(), 3);
    EXPECT_EQ(texts[1].text, L"100");
    EXPECT_EQ(texts[1].styleName, "hit");
    EXPECT_EQ(texts[1].kind, 6);
    // The factor changes the style and the format, not the number: the text says 100 here as well.
    burn(player->GetObjectId(), 2);
    ASSERT_EQ(texts.size(), 3);
    EXPECT_EQ(texts[1].text, L"100 x2.0");
    EXPECT_EQ(texts[1].styleName, "crit0");
    // The same fire lit by a fighter who has nothing to do with the player stays without text.
    burn(attacker->GetObjectId(), 1);
    EXPECT_TRUE(texts.empty());
}

// The effect of a critical hit shakes the camera only for those who like it.
TEST_F(PlayerAttackTest, ShakeTheCameraWhenTheyAreCritical) {
    // The combat rules name this record as the effect of a critical hit. Without an amplitude and
    // a duration there would be no shake to capture.
    world.Record("boom", {{"Class", "FxPak"}, {"cameraShakeDuration", 0.5f}, {"cameraShakeAmplitude", 1}});
    auto& shakes = world.Capture<GameEvent_CameraShake>();
    const auto strike = [&](ParametersCombatStyle style, bool isQuiet) {
        Fighter& defender = MakeFighter();
        ParametersCombat attack = MakePlayersAttack(style, {0.85f});
        // With the roll of 0.85 this makes a critical hit with a factor of 1.5, whatever the
        // style.
        attack.offensiveAbility = 120;
        attack.suppressCritEffects = isQuiet;
        shakes.clear();
        defender.TakeAttack(attack);
        return shakes.size();
    };
    EXPECT_EQ(strike(ParametersCombatStyle::Melee, false), 1);
    EXPECT_EQ(strike(ParametersCombatStyle::Melee, true), 0);
    EXPECT_EQ(strike(ParametersCombatStyle::Ranged, false), 0) << "has no effect of its own here";
    // Stays off for the rest of the test, so the attacks that are expected to shake the camera
    // have to come before it.
    gEngine->GetOptions()->SetBool(Options::CriticalCameraShake, false);
    EXPECT_EQ(strike(ParametersCombatStyle::Melee, false), 0);
    world.Frames(160);
}

}  // namespace
