#include "game/foundation/GameText.h"
#include "game/skills/buffs/SkillBuffKinds.h"
#include "game/skills/buffs/SkillDebuffs.h"
#include "game/skills/buffs/Skill_InstantEffects.h"
#include "game/skills/buffs/Skill_PassiveBuffSelf.h"
#include "game/skills/projectiles/ProjectileBase.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

using Type = CombatAttributeType;
using InstantEffects = BuffFixture;

TEST_F(InstantEffects, ADispelHelpsFriendsAndStrikesEnemies) {
    Character &comrade = Place("hunter", 3, 0), &beast = PlaceBeast(0, 3);
    auto& skill = Learn<Skill_DispelMagic>(*m_hunter, {{"offensiveFireMin", 10}});
    std::string debuffs[2], buffs[2];
    for (int i = 0; i < 2; ++i) {
        Character& bearer = i == 0 ? comrade : beast;
        debuffs[i] = PutOn<SkillBuff_Debuf>(bearer, {}).GetObjectName();
        buffs[i] = PutOn<SkillBuff_Passive>(bearer, {}).GetObjectName();
        Cast(*m_hunter, skill, bearer.GetObjectId());
        m_world.Frame();
    }
    EXPECT_FALSE(comrade.IsSkillBuffActive(debuffs[0]));
    EXPECT_TRUE(comrade.IsSkillBuffActive(buffs[0]));
    EXPECT_EQ(GetLoss(comrade), 0);
    EXPECT_TRUE(beast.IsSkillBuffActive(debuffs[1]));
    EXPECT_FALSE(beast.IsSkillBuffActive(buffs[1]));
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
}

TEST_F(InstantEffects, ABonusReachesItsTargetWithinItsRange) {
    auto& skill = Learn<Skill_GiveBonus>(*m_hunter, {{"skillLifePercent", 20}, {"skillManaCost", 10}});
    const struct { float distance, gain; } targets[] = {{10, 200}, {30, 0}};
    for (const auto& [distance, gain] : targets) {
        Character& comrade = Place("hunter", distance, 0);
        Hurt(comrade, 500, Type::Fire);
        const float loss = GetLoss(comrade);
        Cast(*m_hunter, skill, comrade.GetObjectId());
        EXPECT_NEAR(GetLoss(comrade), loss - gain, 1) << distance;
    }
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 90, 1) << "paid once";
}

TEST_F(InstantEffects, CooldownsGrowShorterExceptThoseThatNothingShortens) {
    const Entries cooldown = {{"skillCooldownTime", 10}};
    Skill& other = Learn<Skill>(*m_hunter, cooldown);
    Skill& onHit = Learn<Skill_PassiveOnHitBuffSelf>(*m_hunter, cooldown);
    const struct {
        Entries entries;
        int remaining;
    } cases[] = {{{{"refreshTime", 4}}, 6000}, {{}, 0}};
    for (const auto& [entries, remaining] : cases) {
        auto& skill = Learn<Skill_RefreshCooldown>(*m_hunter, entries);
        for (Skill* resting : {&other, &onHit}) resting->StartCooldown();
        Cast(*m_hunter, skill);
        EXPECT_NEAR(other.GetCooldownRemaining(), remaining, 50);
        EXPECT_GT(onHit.GetCooldownRemaining(), 9000);
    }
}

TEST_F(InstantEffects, ABonusCanFlyToItsTarget) {
    Character& comrade = Place("hunter", 30, 0);
    Hurt(comrade, 500, Type::Fire);
    auto& skill = Learn<Skill_GiveBonus>(
        *m_hunter, {{"skillLifePercent", 20}, {"skillProjectileName", "missing"}, {"skillManaCost", 10}});
    Cast(*m_hunter, skill, comrade.GetObjectId());
    EXPECT_TRUE(m_world.HasLogged("Failed to spawn projectile (missing)"));
    const float loss = GetLoss(comrade);
    ProjectileInfo projectile;
    projectile.ownerId = m_hunter->GetObjectId();
    skill.TargetInformation(projectile, comrade.GetCoords(), {comrade.GetObjectId()});
    m_world.Frame();
    EXPECT_NEAR(GetLoss(comrade), loss - 200, 1);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 90, 1) << "paid once";
}

TEST_F(InstantEffects, TextsTellWhatALevelChanges) {
    m_world.Text("tagSkillRefreshTime", L"%.0f seconds");
    m_world.Text("tagSkillRefreshTimeInfinate", L"all of them");
    m_world.Text("SimpleStringFormat", L"%s");
    const auto& skill = Learn<Skill_RefreshCooldown>(*m_hunter, {{"refreshTime", {4, 4, 0}}});
    const struct {
        int level;
        std::vector<std::wstring> texts;
    } cases[] = {{0, {L"4 seconds"}}, {1, {}}, {2, {L"all of them"}}};
    for (const auto& [level, texts] : cases) {
        std::vector<GameTextLine> lines;
        skill.CreateUINextSpecializedText1(lines, level);
        std::vector<std::wstring> written;
        for (const GameTextLine& line : lines) written.push_back(line.text);
        EXPECT_EQ(written, texts) << level;
    }
}

}  // namespace
}  // namespace GAME
