#include "game/core/GameEngine.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/buffs/Skill_BuffAttackRadius.h"
#include "game/skills/buffs/Skill_BuffOther.h"
#include "game/skills/buffs/Skill_BuffRadius.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// With a main player, to whom the hunter is a friend.
class Auras : public BuffFixture {
protected:
    Auras() {
        m_world.Record("player", {{"Class", "Player"},
                                  {"characterLife", 100},
                                  {"characterMana", 100},
                                  {"myFaction", "survivors"},
                                  {"factionBeasts", -100}});
        m_player = &m_world.Spawn<Player>("player", kField + Vec3{0, 0, 1});
        m_player->GetSkillManager().SetAsControllingManager();
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_player->GetObjectId());
        m_world.Frame();
    }

    template <class T>
    T& LearnAura(Character& caster, Entries buff) {
        return Learn<T>(caster, {{"buffSkillName", MakeRecord<SkillBuff>(std::move(buff))}});
    }
    static int GetLongestTime(const Character& bearer) {
        int longest = 0;
        for (const auto& [name, entry] : bearer.GetSkillManager().GetBuffSkill())
            longest = std::max(longest, entry.buff->TrackableRemainingTime(entry.buff->GetCasterId()));
        return longest;
    }

    Player* m_player;
};

TEST_F(Auras, FriendsHaveTheBuffWhileTheyAreNearAndItsCasterForTheWholeTime) {
    Character& stranger = Place("hunter", 0, 50);
    const Character& beast = PlaceBeast(2, 2);
    auto& aura = LearnAura<Skill_BuffRadius>(*m_player, {{"skillTargetRadius", 10}, {"skillActiveDuration", 10}});
    Cast(*m_player, aura);
    Wait(3000);
    EXPECT_TRUE(aura.IsActive());
    EXPECT_NEAR(GetLongestTime(*m_player), 7000, 100);
    EXPECT_GT(GetLongestTime(*m_hunter), 400);
    EXPECT_LE(GetLongestTime(*m_hunter), 1500);
    EXPECT_EQ(CountBuffs(stranger) + CountBuffs(beast), 0);
    m_hunter->TeleportToLocation(stranger.GetCoords());
    Wait(1600);
    EXPECT_EQ(CountBuffs(*m_hunter), 0);
    Wait(6000);
    EXPECT_FALSE(aura.IsActive() || aura.GetActiveState().active);
    EXPECT_EQ(CountBuffs(*m_player), 0);
}

TEST_F(Auras, ItsCasterHasItAgainAfterAFriendsStrongerOne) {
    const std::string glow = MakeRecord<SkillBuff>({{"skillTargetRadius", 10},
                                                    {"skillActiveDuration", 10},
                                                    {"characterStrength", {1, 10}},
                                                    {"skillUltimateLevel", 10}});
    const float strength = GetStrength(*m_player);
    Cast(*m_player, Learn<Skill_BuffRadius>(*m_player, {{"buffSkillName", glow}}));
    auto& stronger = Learn<Skill_BuffRadiusToggled>(*m_hunter, {{"buffSkillName", glow}});
    stronger.SetSkillLevel(2);
    Cast(*m_hunter, stronger);
    Wait(2000);
    EXPECT_EQ(GetStrength(*m_player), strength + 10);
    Cast(*m_hunter, stronger);
    Wait(3000);
    EXPECT_EQ(GetStrength(*m_player), strength + 1);
    Wait(5500);
    EXPECT_EQ(GetStrength(*m_player), strength);
}

TEST_F(Auras, AToggledAuraOfADebuffIsForEnemies) {
    const Character& beast = PlaceBeast(2, 2);
    auto& aura = LearnAura<Skill_BuffRadiusToggled>(*m_hunter, {{"skillTargetRadius", 10}, {"debufSkill", true}});
    Cast(*m_hunter, aura);
    EXPECT_TRUE(aura.HasIconDisplay(0));
    Wait(5000);
    EXPECT_EQ(CountBuffs(beast), 1);
    EXPECT_EQ(CountBuffs(*m_hunter) + CountBuffs(*m_player), 0);
    Cast(*m_hunter, aura);
    Wait(1600);
    EXPECT_EQ(CountBuffs(beast), 0);
}

TEST_F(Auras, AnAuraThatRaisesSkillsDoesNotRaiseItself) {
    const auto& other = Learn<Skill>(*m_hunter, {{"skillUltimateLevel", 10}});
    auto& aura = LearnAura<Skill_BuffRadiusToggled>(
        *m_hunter, {{"skillTargetRadius", 10}, {"skillUltimateLevel", 10}, {"allSkillEnhancement", {1, 2, 3}}});
    Cast(*m_hunter, aura);
    Wait(5000);
    EXPECT_EQ(aura.GetCurrentLevel(), 1);
    EXPECT_EQ(other.GetCurrentLevel(), 2);
}

TEST_F(Auras, ABuffForOthersReachesItsTargetAndThoseAroundItsCaster) {
    Character& near = Place("hunter", 3, 0);
    Character& far = Place("hunter", 0, 30);
    Hurt(far, 500, CombatAttributeType::Fire);
    auto& blessing = LearnAura<Skill_BuffOther>(
        *m_hunter,
        {{"skillTargetRadius", 5}, {"skillActiveDuration", 2}, {"skillLifeBonus", 100}, {"skillManaCost", 10}});
    EXPECT_TRUE(blessing.IsValidTarget(far.GetObjectId()));
    const float loss = GetLoss(far);
    Cast(*m_hunter, blessing, far.GetObjectId());
    m_world.Frame();
    for (const Character* friendly : {m_hunter, &near, &far}) EXPECT_EQ(CountBuffs(*friendly), 1);
    EXPECT_NEAR(GetLoss(far), loss - 100, 1);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 90, 1);
    EXPECT_FALSE(blessing.IsValidTarget(far.GetObjectId()));
    Wait(2100);
    EXPECT_EQ(CountBuffs(far), 0);
}

TEST_F(Auras, ABuffForOthersHasTheModifiersThatAreLearned) {
    auto& blessing = LearnAura<Skill_BuffOther>(*m_hunter, {{"skillActiveDuration", 10}});
    for (const int strength : {1, 2, 4, 8}) {
        auto& modifier = Learn<Skill_Modifier>(*m_hunter, {{"characterStrength", strength}});
        blessing.AddModifier(modifier.GetObjectId());
        if (strength < 4) modifier.SetSkillLevel(0);
    }
    const float strength = GetStrength(*m_player);
    Cast(*m_hunter, blessing, m_player->GetObjectId());
    m_world.Frame();
    EXPECT_EQ(GetStrength(*m_player), strength + 12);
}

// A learned aura and an item's can be the same.
TEST_F(Auras, OfTwoThatGiveTheSameBuffTheStrongerCounts) {
    const std::string glow =
        MakeRecord<SkillBuff>({{"skillTargetRadius", 10}, {"characterStrength", {1, 10}}, {"skillUltimateLevel", 10}});
    const float strength = GetStrength(*m_player);
    SkillActivated* auras[2];
    for (SkillActivated*& aura : auras) {
        aura = &Learn<Skill_BuffRadiusToggled>(*m_hunter, {{"buffSkillName", glow}});
        Cast(*m_hunter, *aura);
        Wait(300);
    }
    auras[1]->SetSkillLevel(2);
    Wait(1600);
    for (int i = 0; i < 20; ++i) {
        Wait(100);
        EXPECT_EQ(GetStrength(*m_player), strength + 10);
    }
    Cast(*m_hunter, *auras[1]);
    Wait(1600);
    EXPECT_EQ(GetStrength(*m_player), strength + 1);
}

// --- Auras that strike -----------------------------------------------------------------------------------------------

TEST_F(Auras, EnemiesWithinItAreStruckOnceASecond) {
    const Character &near = PlaceBeast(0, 4), &far = PlaceBeast(0, 20);
    auto& aura = Learn<Skill_BuffAttackRadiusToggled>(*m_hunter, {{"skillTargetRadius", 5}, {"offensiveFireMin", 10}});
    Cast(*m_hunter, aura);
    Wait(2500);
    EXPECT_FLOAT_EQ(GetLoss(near), 30);
    EXPECT_EQ(GetLoss(far) + GetLoss(*m_hunter), 0);
    Cast(*m_hunter, aura);
    Wait(2000);
    EXPECT_FLOAT_EQ(GetLoss(near), 30);
}

TEST_F(Auras, LightningStrikesSomeOfThemWhenItArrives) {
    m_world.Record("bolt", {{"Class", "Lightning2"}});
    std::vector<const Character*> beasts;
    for (int i = 0; i < 5; ++i) beasts.push_back(&PlaceBeast(static_cast<float>(i), 3));
    const auto getLoss = [&] {
        float loss = 0;
        for (const Character* beast : beasts) loss += GetLoss(*beast);
        return loss;
    };
    auto& aura = Learn<Skill_BuffAttackRadiusLightning>(*m_hunter, {{"skillTargetRadius", 10},
                                                                    {"skillTargetNumber", 2},
                                                                    {"skillTargetInterval", 0.5},
                                                                    {"skillActiveDuration", 0.9},
                                                                    {"lightningName", "bolt"},
                                                                    {"offensiveFireMin", 10}});
    Cast(*m_hunter, aura);
    m_world.Frames(2);
    EXPECT_EQ(getLoss(), 0);
    Wait(300);
    EXPECT_FLOAT_EQ(getLoss(), 20);
    Wait(2000);
    EXPECT_FLOAT_EQ(getLoss(), 40);
}

TEST_F(Auras, EachCastPulsesLikeTheFirst) {
    const Character& beast = PlaceBeast(2, 0);
    const Entries numbers{{"skillActiveDuration", 2},
                          {"skillTargetInterval", 3},
                          {"skillTargetRadius", 5},
                          {"skillTargetNumber", 5},
                          {"offensiveFireMin", 10}};
    SkillActivated* const auras[] = {&Learn<Skill_BuffAttackRadiusLightning>(*m_hunter, numbers),
                                     &Learn<Skill_BuffAttackRadiusDuration>(*m_hunter, numbers)};
    for (SkillActivated* aura : auras) {
        float expected = 0;
        for (int i = 0; i < 4; ++i) {
            const float before = GetLoss(beast);
            Cast(*m_hunter, *aura);
            Wait(2500);
            if (i == 0) expected = GetLoss(beast) - before;
            EXPECT_GT(expected, 5);
            EXPECT_NEAR(GetLoss(beast) - before, expected, 1) << i;
        }
    }
}

TEST_F(Auras, ProjectilesDropAtTheirInterval) {
    auto& aura = Learn<Skill_BuffAttackRadiusDrop>(*m_hunter, {{"skillTargetRadius", 10},
                                                               {"projectileLaunchNumber", 3},
                                                               {"skillTargetInterval", 0.5},
                                                               {"skillActiveDuration", 1.9},
                                                               {"skillProjectileName", "missing"},
                                                               {"skillManaCost", 10}});
    Cast(*m_hunter, aura);
    Wait(3000);
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile (missing)"), 4 * 3);
    EXPECT_GT(m_hunter->GetCurrentMana(), 85) << "it pays once";
}

TEST_F(Auras, WhomADroppedProjectileReportsIsStruck) {
    const Character& beast = PlaceBeast(0, 4);
    auto& aura = Learn<Skill_BuffAttackRadiusDrop>(*m_hunter, {{"offensiveFireMin", 10}, {"skillManaCost", 50}});
    ProjectileInfo projectile;
    projectile.ownerId = m_hunter->GetObjectId();
    aura.TargetInformation(projectile, beast.GetCoords(), {beast.GetObjectId()});
    m_world.Frame();
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    EXPECT_GT(m_hunter->GetCurrentMana(), 95);
}

TEST_F(Auras, DamagePerSecondCountsTheTimeWithoutThem) {
    const Entries numbers = {{"skillActiveDuration", 10}, {"skillCooldownTime", 20}, {"skillTargetInterval", 0.5}};
    SkillAttackInfo info{.min1 = 90, .max1 = 110};
    EXPECT_EQ(Learn<Skill_BuffAttackRadiusToggled>(*m_hunter, numbers).CalculateDPS(info), 50);
    EXPECT_EQ(Learn<Skill_BuffAttackRadiusDrop>(*m_hunter, numbers).CalculateDPS(info), 100);
    EXPECT_EQ(Learn<Skill_BuffAttackRadiusDrop>(*m_hunter, {}).CalculateDPS(info), 100) << "no interval";
}

TEST_F(Auras, AnIntervalBelowAMillisecondCountsAsASecond) {
    Cast(*m_hunter, Learn<Skill_BuffAttackRadiusDrop>(*m_hunter, {{"skillTargetInterval", 0.0005},
                                                                  {"skillActiveDuration", 1.5},
                                                                  {"skillProjectileName", "missing"}}));
    Wait(3000);
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile (missing)"), 2);
}

}  // namespace
}  // namespace GAME
