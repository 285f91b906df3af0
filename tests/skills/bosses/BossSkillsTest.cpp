#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/bosses/Ormenos.h"
#include "game/player/PetPen.h"
#include "game/skills/bosses/AktaiosSkills.h"
#include "game/skills/bosses/BossBeams.h"
#include "game/skills/bosses/BossGeysers.h"
#include "game/skills/bosses/Skill_DropProjectileTelekinesis.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class BossSkills : public BuffFixture {
protected:
    template <class T>
    std::vector<T*> FindNear(float radius = 30) const {
        std::vector<T*> found;
        GetEntitiesInSphere(found, &m_world.GetRegion(), {kField, radius});
        return found;
    }
    Entity& Mark(const std::string& record, float right, float ahead) {
        return m_world.Spawn<Entity>(record, kField + Vec3{right, 0, ahead});
    }
};

TEST_F(BossSkills, TheLightStrikesAtEveryMarkerInReachForOnePrice) {
    m_world.Record("marker", {{"Class", "LightOfRaMarker"}});
    for (const float distance : {5.0f, 20.0f, 35.0f, 60.0f}) Mark("marker", distance, 0);
    auto& skill = Learn<Skill_AktaiosLightOfRa>(*m_hunter, {{"skillProjectileName", "missing"}, {"skillManaCost", 10}});
    Cast(*m_hunter, skill);
    m_world.Frame();
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile (missing)"), 3);
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 90, 1);
}

TEST_F(BossSkills, CopiesOfTheBossAreNoPetsOfHis) {
    m_world.Record("copy", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}});
    auto& skill =
        Learn<Skill_AktaiosMirage>(*m_hunter, {{"spawnObjects", "copy"}, {"petLimit", 3}, {"petBurstSpawn", 3}});
    Cast(*m_hunter, skill);
    int numCopies = 0;
    for (const Monster* monster : FindNear<Monster>()) {
        if (monster->GetObjectName() != "copy") continue;
        ++numCopies;
        EXPECT_EQ(monster->GetUIActorDescriptionRedirectId(), m_hunter->GetObjectId());
    }
    EXPECT_GE(numCopies, 3);
    EXPECT_TRUE(m_hunter->GetPetPen().IsEmpty());
}

TEST_F(BossSkills, WhoHasOnlyJustComeHasNoBossToLoseTrackOf) {
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    m_world.Record("copy", {{"Class", "Monster"}, {"characterLife", 50}});
    m_world.Record("pup",
                   {{"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "beasts"}, {"controller", "mind"}});
    auto& skill = Learn<Skill_AktaiosMirage>(*m_hunter, {{"spawnObjects", "copy"}, {"petLimit", 3}});
    m_world.Spawn<Monster>("pup", kField + Vec3{5, 0, 0});
    Cast(*m_hunter, skill);
    EXPECT_EQ(m_world.CountLogged("not found"), 0);
}

TEST_F(BossSkills, TheSickleExplodesWhenTheLasersHaveGoneOut) {
    m_world.Record("laser", {{"Class", "ChainLaserBeam"}});
    m_world.Record("chained", {{"Class", "TyphonChained"}, {"chains", "chains"}, {"characterLife", 50}});
    m_world.Record("chains", {{"Class", "TyphonChains"}});
    m_world.Record("ormenos", {{"Class", "Ormenos"}, {"characterLife", 50}});
    auto& ormenos = static_cast<Ormenos&>(Place("ormenos", 5, 0));
    auto& skill = Learn<Skill_OrmenosChainLaser>(ormenos, {{"chainLaserBeam", "laser"}});
    Cast(ormenos, skill);
    Wait(100);
    EXPECT_TRUE(FindNear<ChainLaserBeam>().empty()) << "nobody is chained";

    Place("chained", 10, 0);
    m_world.Frame();
    Cast(ormenos, skill);
    Wait(1500);
    EXPECT_EQ(FindNear<ChainLaserBeam>().size(), 3u);
    EXPECT_FALSE(ormenos.IsSickleGone());
    Wait(2000);
    EXPECT_TRUE(ormenos.IsSickleGone());
}

TEST_F(BossSkills, ABeamGrowsFromTheTargetToTheBossAndFollows) {
    m_world.Record("beam", {{"Class", "SkillGodBeam"}});
    auto& skill = Learn<Skill_TyphonSkillTransfer>(*m_hunter, {{"skillGodBeam", "beam"}, {"beamVelocity", 2}});
    Cast(*m_hunter, skill, PlaceBeast(5, 0).GetObjectId());
    Wait(240);
    ASSERT_EQ(FindNear<SkillGodBeam>().size(), 1u);
    const SkillGodBeam& beam = *FindNear<SkillGodBeam>()[0];
    EXPECT_NEAR(beam.GetTopPercent(), 0.5f, 0.1f);
    EXPECT_EQ(beam.GetBottomPercent(), 0);
    Wait(500);
    EXPECT_EQ(beam.GetTopPercent(), 1);
    EXPECT_NEAR(beam.GetBottomPercent(), 0.5f, 0.1f);
    Wait(500);
    EXPECT_EQ(beam.GetTopPercent(), 0);
}

TEST_F(BossSkills, ABeamThatDoesNotGrowHasOneEffectAtItsSource) {
    m_world.Record("beam", {{"Class", "SkillGodBeam"}});
    m_world.Record("glow", {{"Class", "EffectEntity"}});
    auto& skill = Learn<Skill_TyphonSkillTransfer>(
        *m_hunter, {{"skillGodBeam", "beam"}, {"beamVelocity", 0}, {"sourceEnd", "glow"}});
    Cast(*m_hunter, skill, PlaceBeast(5, 0).GetObjectId());
    Wait(200);
    EXPECT_EQ(m_world.CountObjects("glow"), 1);
}

TEST_F(BossSkills, GeysersEruptInWholeGroupsAgainAndAgain) {
    for (int id = 1; id <= 3; ++id) {
        m_world.Record("geyser" + std::to_string(id), {{"Class", "CerberusGeyserMarker"},
                                                       {"markerId", id},
                                                       {"sizeX", 4},
                                                       {"sizeY", 4},
                                                       {"sizeZ", 4},
                                                       {"targetInterval", 1000}});
    }
    std::vector<const Character*> beasts;
    for (int i = 0; i < 6; ++i) {
        const float right = static_cast<float>(i) * 6 - 15;
        Mark("geyser" + std::to_string(i / 2 + 1), right, 10);
        beasts.push_back(&PlaceBeast(right, 10));
    }
    auto& skill = Learn<Skill_CerberusGeysers>(*m_hunter, {{"numGeysersToFire", 2},
                                                           {"offensiveFireMin", 10},
                                                           {"skillActiveDuration", 1},
                                                           {"projectileExplosionRadius", 1}});
    float total = 0;
    for (int cast = 1; cast <= 2; ++cast) {
        Cast(*m_hunter, skill);
        Wait(2000);
        float loss = 0;
        for (int i = 0; i < 6; i += 2) {
            EXPECT_FLOAT_EQ(GetLoss(*beasts[i]), GetLoss(*beasts[i + 1])) << "a pair erupts together";
            loss += GetLoss(*beasts[i]);
        }
        EXPECT_GE(loss, total + 20);
        total = loss;
    }
}

TEST_F(BossSkills, TheNearestWaterGeysersErupt) {
    m_world.Record("marker", {{"Class", "CharonGeyserMarker"}});
    m_world.Record("water", {{"Class", "ProjectileAreaEffect"}});
    for (const float distance : {20.0f, 5.0f, 10.0f}) Mark("marker", distance, 0);
    Cast(*m_hunter, Learn<Skill_CharonGeysers>(*m_hunter, {{"numGeysersToFire", 1},
                                                           {"findClosest", true},
                                                           {"skillActiveDuration", 5},
                                                           {"skillProjectileName", "water"}}));
    Wait(200);
    const auto geysers = FindNear<ProjectileAreaEffect>();
    ASSERT_EQ(geysers.size(), 1u);
    EXPECT_NEAR(geysers[0]->GetCoords().GetRegionPosition().x, kField.x + 5, 0.1f);
}

TEST_F(BossSkills, ThingsFallFromTheSkyInTurn) {
    auto& skill = Learn<Skill_DropProjectileTelekinesis>(
        *m_hunter, {{"numProjectiles", 4}, {"skillProjectileName", {"rock", "", "log"}}, {"dropOffset", 2}});
    Cast(*m_hunter, skill);
    m_world.Frame();
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile (rock)"), 2);
    EXPECT_EQ(m_world.CountLogged("Failed to spawn projectile (log)"), 2);
    const Vec3 step = skill.GetLaunchPoint(*m_hunter, Name::noName) - m_hunter->GetCoords();
    EXPECT_LE(std::max(std::abs(step.x), std::abs(step.z)), 2);
    EXPECT_GE(step.y, 14);
}

}  // namespace
}  // namespace GAME
