/*
 * Checks what a skill puts into a blow: who strikes, what it costs and how much damage it deals.
 * Strike lets a skill fill a fresh set of combat parameters and returns its fields with the damage
 * dealt at once. The tests then vary the record, the target, the attacker or the weapon in hand
 * and compare the numbers. The last one builds a world of its own with a main player, because it
 * asks for the damage shown in a text and not for that of a blow.
 */
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {

// Follows whom the test says.
class TestPet : public PetPlayerScaling {
    GAME_CLASS(TestPet)
public:
    unsigned GetLeader() const override { return leaderId; }
    unsigned leaderId = 0;
};
// Lets a record with this name as its Class spawn the pet, as the "wolf" below does.
REGISTER_CLASS(TestPet, PetPlayerScaling)

namespace {

class SkillCombat : public BattleFixture {
protected:
    // Holds a copy of the fields, because the parameters they come from end with Strike.
    struct Blow {
        AttackFields fields;
        float damage;
    };
    // The seed is the same for each call, so two blows differ only by what the caller changed.
    // Damage over time is computed but left out of the result.
    Blow Strike(Skill& skill, const Character& attacker, const Entity* target, float percent = 0) {
        RandomUniform random(1);
        ParametersCombat attack(random);
        skill.CollectCombatParameters(attacker, target, ParametersCombatStyle::Melee, 0, 0, attack, percent, false);
        float atOnce = 0, overTime = 0;
        attack.GetDamage().GetTotalDamage(&attacker, atOnce, overTime);
        return {attack, atOnce};
    }
};

TEST_F(SkillCombat, ABlowCarriesWhatTheSkillDealsToThatTarget) {
    const LoadTable record{{"Class", "Skill"},
                           {"skillMaxLevel", 1},
                           {"skillManaCost", 12},
                           {"offensiveFireMin", 50},
                           {"projectileExplosionRadius", 3},
                           {"racialBonusRace", "Beast"},
                           {"racialBonusPercentDamage", 20},
                           {"racialBonusAbsoluteDamage", 5}};
    Skill& skill = Learn<Skill>(record);
    const Character& beast = PlaceBeast(0, 2);

    const Blow blow = Strike(skill, *m_hunter, &beast);
    EXPECT_EQ(blow.fields.attackerId, m_hunter->GetObjectId());
    EXPECT_EQ(blow.fields.skillId, skill.GetObjectId());
    EXPECT_FLOAT_EQ(blow.fields.energyCost, 12);
    EXPECT_FLOAT_EQ(blow.fields.explosionRadius, 3);
    EXPECT_FLOAT_EQ(blow.fields.racialBonusDamage, 5);
    // The 50 fire damage is raised by 20 percent to 60. The flat bonus of 5 stays in its own field
    // and isn't part of this sum.
    EXPECT_FLOAT_EQ(blow.damage, 60);
    // The racial 20 is added to the given 30, so half of 50 is dealt. Multiplying them instead
    // would give 50 * 0.3 * 1.2 = 18.
    EXPECT_FLOAT_EQ(Strike(skill, *m_hunter, &beast, 30).damage, 25) << "30 percent and 20 more";

    // The hunter is no beast, and a blow may have no target at all. Both get the plain 50 without
    // a bonus.
    for (const Entity* other : std::initializer_list<const Entity*>{m_hunter, nullptr}) {
        EXPECT_EQ(Strike(skill, *m_hunter, other).fields.racialBonusDamage, 0);
        EXPECT_FLOAT_EQ(Strike(skill, *m_hunter, other).damage, 50);
    }
}

TEST_F(SkillCombat, APetThatGrowsWithItsPlayerStrikesAsThePlayer) {
    m_world.Record("player", {{"Class", "Player"}, {"characterLife", 100}});
    m_world.Record("wolf", {{"Class", "TestPet"}, {"characterLife", 100}});
    TestPet& wolf = m_world.Spawn<TestPet>("wolf");
    Skill& skill = Learn<Skill>({{"Class", "Skill"}, {"skillMaxLevel", 1}});
    EXPECT_EQ(Strike(skill, wolf, nullptr).fields.attackerId, wolf.GetObjectId());
    // While the leader's id was 0 the wolf struck in its own name. With a player as leader, the
    // same skill must name the player as attacker.
    wolf.leaderId = m_world.Spawn<Player>("player").GetObjectId();
    EXPECT_EQ(Strike(skill, wolf, nullptr).fields.attackerId, wolf.leaderId);
}

TEST_F(SkillCombat, WhatRaisesADamageActsBeforeItIsConverted) {
    Skill& skill = Learn<Skill>({{"Class", "Skill"},
                                 {"skillMaxLevel", 1},
                                 {"offensiveFireMin", 50},
                                 {"offensiveFireModifier", 100},
                                 {"conversionInType", "Fire"},
                                 {"conversionOutType", "Cold"},
                                 {"conversionPercentage", 100}});
    RandomUniform random(1);
    ParametersCombat attack(random);
    skill.CollectCombatParameters(*m_hunter, nullptr, ParametersCombatStyle::Melee, 0, 0, attack, 0, false);
    const auto getTotal = [&](CombatAttributeType type) {
        float atOnce = 0, overTime = 0;
        attack.GetDamage().GetTotalDamageType(m_hunter, atOnce, overTime, type);
        return atOnce;
    };
    EXPECT_FLOAT_EQ(getTotal(CombatAttributeType::Fire), 0);
    // The modifier doubles 50 fire to 100, and all of that turns to cold. Converting first would
    // leave no fire to raise, and only 50 cold would come out.
    EXPECT_FLOAT_EQ(getTotal(CombatAttributeType::Cold), 100);
}

// Bare hands deal 1.
TEST_F(SkillCombat, ModifiersAddWeaponDamageWhenTheHandsFit) {
    Skill& skill = Learn<Skill>({{"Class", "Skill"}, {"skillMaxLevel", 1}});
    EXPECT_EQ(Strike(skill, *m_hunter, nullptr).damage, 0);
    // Each modifier gets its percentage together with the one kind of weapon it fits.
    const auto add = [&](int percent, const char* weapon) {
        skill.AddModifier(
            Learn<Skill_Modifier>(
                {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 1}, {"weaponDamagePct", percent}, {weapon, true}})
                .GetObjectId());
    };
    add(200, "Sword");
    add(500, "Axe");
    m_owner.rightWeapon = Weapon_Type::Sword;
    float percent = 0;
    // The percentage is filled in although the result is false, so a caller can't take false to
    // mean that nothing was collected.
    EXPECT_FALSE(skill.CollectLocalWeaponDamage(percent, false));
    EXPECT_FLOAT_EQ(percent, 200);
    // The owner reports a sword but the hunter's hands are still bare, so 200 percent of 1 is
    // dealt. The 500 for the axe must not count.
    EXPECT_FLOAT_EQ(Strike(skill, *m_hunter, nullptr).damage, 2);
}

TEST(SkillWeaponDamage, ATextShowsTheWeaponWhateverEventStrikes) {
    TestWorld world;
    world.Record("swing.anm", {{"length", 30}, {"callbackNames", "Hit"}, {"callbackFrames", 10}});
    world.Record("hero", {{"Class", "Player"}, {"characterLife", 50}, {"unarmedAttackAnimation1", "swing.anm"}});
    world.Record("club", {{"Class", "Weapon"}, {"offensiveFireMin", 20}});
    world.Record("blow", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"weaponDamagePct", 100}});
    auto& hero = world.Spawn<Player>("hero");
    // The skill below is made without a manager and isn't told whose weapon to use, which leaves
    // the main player as its way to the club.
    gGameEngine->GetPlayerManagerClient()->SetMainPlayer(hero.GetObjectId());
    world.Frame();
    Item& club = world.Make<Item>("club");
    club.InitializeItem();
    hero.AttachItemAction(club.GetObjectId(), EquipLocations::RightHand);
    float min1 = 0, max1 = 0, min2 = 0, max2 = 0;
    world.Make<Skill>("blow").CollectWeaponDamage(min1, max1, min2, max2, 1);
    EXPECT_NEAR(min1, 20, 5) << "the club has its jitter";
}

}  // namespace
}  // namespace GAME
