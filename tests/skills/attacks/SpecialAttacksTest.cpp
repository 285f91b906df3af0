/*
 * Checks attacks that do more than wound: debuffs brought by projectiles, pets, telekinesis,
 * swapped places and orders to turrets. The cases put small records into m_world, teach a skill to
 * the fixture's hunter, and then either cast it or hand it a hit directly through TargetResult or
 * TargetInformation. The direct way leaves out aiming and flight, so the outcome alone is under
 * test. The world is stepped between most acts and their checks, because orders, spawns and damage
 * may need a frame to show.
 */
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerNetInfo.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/skills/attacks/Skill_AttackTelekinesis.h"
#include "game/skills/attacks/Skill_PetAttack.h"
#include "game/skills/attacks/Skill_SimpleActions.h"
#include "game/skills/launchers/Skill_AttackProjectileSpawnPet.h"
#include "game/skills/launchers/Skill_TurretFireControl.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"
#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"
#include "game/skills/summoning/PetSpawning.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {

// Notes how often its turret fires, and at whom.
class TestTurretShot : public SkillActivated {
    GAME_CLASS(TestTurretShot)

public:
    // The caster and the point are ignored. Each call overwrites targetId, so it names the target
    // of the latest shot, while numShots adds up until a reader sets it back.
    void ActivateNow(Character&, const Name&, unsigned id, const WorldVec3&) override {
        ++numShots;
        targetId = id;
    }
    int numShots = 0;
    unsigned targetId = 0;
};
REGISTER_CLASS(TestTurretShot, SkillActivated)

namespace {

using SpecialAttacks = BuffFixture;

TEST_F(SpecialAttacks, TheDebuffOfAProjectileDoesNoDamage) {
    Character& beast = PlaceBeast(0, 5);
    m_world.Record("curse", {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 5}});
    // Two projectiles are listed, and a skill just learned is expected to take the first.
    auto& skill = Learn<Skill_AttackProjectileDebuf>(
        *m_hunter, {{"buffSkillName", "curse"}, {"projectileNames", {"slow arrow", "fast arrow"}}});
    EXPECT_EQ(skill.GetProjectileName(), "slow arrow");
    // Nothing flies here: the hit is reported straight to the skill. The curse's record names no
    // damage, so any loss would mean that the hit was also treated as a blow.
    skill.TargetResult(*m_hunter, {beast.GetObjectId()}, {});
    m_world.Frames(2);
    EXPECT_EQ(CountBuffs(beast), 1u);
    EXPECT_EQ(GetLoss(beast), 0);
}

TEST_F(SpecialAttacks, PetsAppearWhereAProjectileHits) {
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}});
    // One burst brings three wolves while two may stay, so a single hit already exceeds the limit
    // by 3 - 2 = 1.
    auto& skill = Learn<Skill_AttackProjectileSpawnPet>(
        *m_hunter, {{"spawnObjects", "wolf"}, {"petLimit", 2}, {"petBurstSpawn", 3}});
    Character& beast = PlaceBeast(0, 12);
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::Available);
    ProjectileInfo hit;
    hit.ownerId = m_hunter->GetObjectId();
    hit.targetId = beast.GetObjectId();
    skill.TargetInformation(hit, beast.GetCoords(), {beast.GetObjectId()});
    m_world.Frames(2);

    const PetPen& pen = m_hunter->GetPetPen();
    // The pen still lists the wolf that was let go, marked as released. Its size is therefore 3
    // while the count for this skill is 2, and the loop below must pass over that entry.
    EXPECT_EQ(pen.GetPets().size(), 3u);
    EXPECT_EQ(CountPets(pen, skill.GetObjectId()), 2u) << "the oldest had to go";
    for (const PetPen::Entry& entry : pen.GetPets()) {
        const auto* wolf = ObjectManager::GetObject<Monster>(entry.petId);
        if (wolf && !entry.released) EXPECT_LT((wolf->GetCoords() - beast.GetCoords()).Length(), 10);
    }
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::NothingToActOn) << "a monster waits until they are gone";
    skill.StopSkill(*m_hunter);
    EXPECT_EQ(CountPets(pen, skill.GetObjectId()), 0u);
}

// The rock is loose at first, in use from SwipeAction on, and thrown by ActivateNow. Cancel leads
// back from in use to loose, after which a new swipe can take the same rock.
TEST_F(SpecialAttacks, ALooseThingIsBroughtToTheHandAndThrown) {
    auto& skill = Learn<Skill_AttackTelekinesis>(*m_hunter, {{"headVelocity", 4}, {"skillCooldownTime", 3}});
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::NothingToActOn) << "there is nothing to throw";
    m_world.Record("rock", {{"Class", "ProjectileTelekinesis"}, {"actorRadius", 0.3}, {"projectileVelocity", 10}});
    auto& rock = m_world.Spawn<ProjectileTelekinesis>("rock", kField + Vec3{0, 0, 6});
    m_world.Frames(2);
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::Available);

    skill.SwipeAction(*m_hunter, "Swipe", 0, {});
    EXPECT_TRUE(rock.IsInUse());
    skill.Cancel(*m_hunter);
    EXPECT_FALSE(rock.IsInUse()) << "dropped";

    skill.SwipeAction(*m_hunter, "Swipe", 0, {});
    // EndAction answers false while the rock is held and true once it is thrown. The cooldown
    // follows the same border: it still reads 0 after three seconds of holding, and the full 3 s,
    // as 3000 ms, right after the throw.
    EXPECT_FALSE(skill.EndAction(*m_hunter)) << "it goes on until the throw";
    Wait(3000);
    EXPECT_LT((rock.GetCoords() - m_hunter->GetCoords()).Length(), 1);
    EXPECT_EQ(skill.GetCooldownRemaining(), 0);
    WorldVec3 target = m_hunter->GetCoords();
    target.TranslateInRegion({0, 1, 10});
    // The throw is aimed at a point, 10 ahead and 1 up, with 0 in place of a target's id.
    skill.ActivateNow(*m_hunter, "Hit", 0, target);
    EXPECT_TRUE(skill.EndAction(*m_hunter));
    EXPECT_EQ(skill.GetCooldownRemaining(), 3000);
    m_world.Frame();
    EXPECT_TRUE(skill.IsTelkineFinished());
}

TEST_F(SpecialAttacks, PetsGoWhereTheyAreSent) {
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}, {"controller", "mind"}});
    auto& skill = Learn<Skill_PetAttack>(*m_hunter, {});
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::NothingToActOn) << "there is none";
    auto& wolf = static_cast<Monster&>(Place("wolf", 0, 3));
    wolf.JoinMe(m_hunter->GetObjectId(), -1, false, false);
    // The pet is entered under the id of this skill, and from then on the skill finds somebody to
    // command.
    RegisterPet(m_hunter->GetObjectId(), wolf.GetCoords(), wolf.GetObjectId(), skill.GetObjectId());
    m_world.Frame();
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::Available);

    const ControllerMonster& mind = *wolf.GetMonsterController();
    // GetValidTarget is what gives the order here, and it also writes the caster's id over the
    // target's. It works on the lambda's own parameter, so an id held by the caller stays as it
    // was.
    const auto send = [&](unsigned targetId, const WorldVec3& place) {
        EXPECT_TRUE(skill.GetValidTarget(*m_hunter, targetId, place, false, 0));
        EXPECT_EQ(targetId, m_hunter->GetObjectId());
        m_world.Frame();
    };
    send(PlaceBeast(0, 14).GetObjectId(), {});
    EXPECT_STRNE(mind.GetExecutingStateName(), "Move") << "at somebody, not to a place";
    // Without a target id the place decides. It lies 12 behind the middle of the field, while the
    // beast of the first order stands 14 ahead.
    send(0, m_world.At(kField.x, kField.z - 12));
    EXPECT_STREQ(mind.GetExecutingStateName(), "Move");
}

TEST_F(SpecialAttacks, ATeleportSwapsPlaces) {
    auto& skill = Learn<Skill_Teleport>(*m_hunter, {});
    Character& beast = PlaceBeast(3, 8);
    // Both places are copied before the cast, since afterwards the two characters report the
    // swapped ones.
    const WorldVec3 hunterPlace = m_hunter->GetCoords(), beastPlace = beast.GetCoords();
    Cast(*m_hunter, skill, beast.GetObjectId());
    EXPECT_LT((m_hunter->GetCoords() - beastPlace).Length(), 0.1f);
    EXPECT_LT((beast.GetCoords() - hunterPlace).Length(), 0.1f);
    const Character& far = PlaceBeast(0, 60);
    const WorldVec3 farPlace = far.GetCoords();
    // The hunter now stands at (3, 8), so this beast is sqrt(3 * 3 + 52 * 52), about 52, away from
    // him. The direct call skips the choice of a target, which leaves it to TargetResult itself to
    // refuse.
    skill.TargetResult(*m_hunter, {far.GetObjectId()}, {});  // as a lying machine may tell
    EXPECT_LT((far.GetCoords() - farPlace).Length(), 0.1f);
}

TEST_F(SpecialAttacks, WhatFollowsATeleportComesWhoeverItReaches) {
    m_world.Record("barrel", {{"Class", "Destructible"}, {"characterLife", 50}, {"actorRadius", 0.4}});
    auto& skill = Learn<Skill_Teleport>(*m_hunter, {});
    auto& wave = Learn<SkillSecondary_AttackRadius>(*m_hunter, {{"skillTargetRadius", 20}, {"offensiveFireMin", 5}});
    // The wave hangs on the teleport as a secondary skill. Its radius of 20 covers the whole
    // scene, so the beast is within reach wherever the swaps leave the hunter.
    skill.AddSecondarySkill(wave.GetObjectId());
    Character& beast = PlaceBeast(0, 8);
    const unsigned barrel = m_world.Spawn<Entity>("barrel", kField + Vec3{4, 0, 4}).GetObjectId();
    // The hit list names the beast, then a barrel, then nobody, and the wave must follow in all
    // three cases. The first element fixes the type of the list; {barrel} becomes a vector that
    // holds one id, not one of that size.
    for (const std::vector<unsigned>& reached : {std::vector{beast.GetObjectId()}, {barrel}, {}}) {
        const float before = GetLoss(beast);
        // The origin is read anew in each pass, because an earlier teleport may have moved the
        // hunter.
        skill.TargetResult(*m_hunter, reached, {.origin = m_hunter->GetCoords()});
        m_world.Frames(4);
        EXPECT_GT(GetLoss(beast), before) << reached.size();
    }
}

TEST_F(SpecialAttacks, FireControlCommandsAsManyTurretsAsItShould) {
    m_world.Record("turret", {{"Class", "Turret"}, {"characterLife", 50}, {"myFaction", "survivors"}});
    std::vector<TestTurretShot*> shots;
    for (const float right : {-4.0f, 4.0f, 8.0f}) {
        Character& turret = Place("turret", right, 0);
        shots.push_back(&Learn<TestTurretShot>(turret, {}));
    }
    // With three turrets in place, -1 stands for all of them, 10 is cut down to the three there
    // are, and 0 fires none.
    const struct { int numToFire, expected; } cases[] = {{2, 2}, {-1, 3}, {10, 3}, {0, 0}};
    for (const auto& [numToFire, expected] : cases) {
        Cast(*m_hunter, Learn<Skill_TurretFireControl>(*m_hunter, {{"numToFire", numToFire}, {"findClosest", true}}));
        m_world.Frame();
        int fired = 0;
        // The exchange reads and clears the counter in one step, so the next case starts from 0.
        for (TestTurretShot* shot : shots) fired += std::exchange(shot->numShots, 0);
        EXPECT_EQ(fired, expected) << numToFire;
    }
}

TEST_F(SpecialAttacks, TurretsFireAtTheNearestLivingPlayer) {
    m_world.Record("turret", {{"Class", "Turret"}, {"characterLife", 50}, {"myFaction", "survivors"}});
    m_world.Record("hero", {{"Class", "Player"}, {"characterLife", 100}});
    auto& shot = Learn<TestTurretShot>(Place("turret", 0, 0), {});
    auto &host = m_world.Spawn<Player>("hero", kField + Vec3{3, 0, 0}),
         &guest = m_world.Spawn<Player>("hero", kField + Vec3{6, 0, 0});
    PlayerManagerClient& players = *gGameEngine->GetPlayerManagerClient();
    // Both heroes are made known to the player manager, the host also as the main player. The
    // turrets' targets are expected from among these two.
    players.SetMainPlayer(host.GetObjectId());
    std::vector<PlayerNetBasicInfo> infos(2);
    infos[0].heartbeat.playerId = host.GetObjectId();
    infos[1].heartbeat.playerId = guest.GetObjectId();
    players.HandlePlayerUpdate(infos);

    auto& control = Learn<Skill_TurretFireControl>(*m_hunter, {{"numToFire", -1}, {"targetPlayer", true}});
    // The host stands 3 away from the turret and the guest 6, so the host is the first target. His
    // death at the end of the first pass leaves the guest as the nearest one alive, and the same
    // skill must notice that on its next cast.
    for (const Player* expected : {&host, &guest}) {
        Cast(*m_hunter, control);
        m_world.Frame();
        EXPECT_EQ(shot.targetId, expected->GetObjectId());
        host.ImDead();
    }
}

}  // namespace
}  // namespace GAME
