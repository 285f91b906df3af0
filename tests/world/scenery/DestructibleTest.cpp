/*
 * Checks objects that break: how they take damage, fly apart, drop loot, free the path, fade, and
 * come back at a later visit or on a client. Visit plans one with a whole and a broken mesh and
 * brings the player to it, Strike hits it with fire damage, and the tests then follow the pieces
 * through the bones of the broken mesh. Time runs from the break: rubbleLife passes first, then
 * rubbleFade, after which loose pieces are gone and static ones remain. An object without static
 * bones may be destroyed at that point, so Get can return null and older references must not be
 * used.
 */
#include <lua.hpp>
#include <numbers>
#include <set>

#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/physics/PhysicsSystem2.h"
#include "game/combat/ParametersCombat.h"
#include "game/foundation/Chance.h"
#include "game/monsters/Monster.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/scenery/Destructible.h"
#include "tests/world/VisitFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// As a bone's transparency this marks a static piece that never fades; elsewhere it serves as a
// force that is out of all bounds.
constexpr float kForEver = std::numeric_limits<float>::infinity();
constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();

// Broken, each is a post on the ground with a board above it, and a lid high up.
class DestructibleTest : public VisitFixture {
protected:
    explicit DestructibleTest(const TestWorld::Settings& settings = {}) : VisitFixture(settings) {
        m_world.Record("whole.msh", {{"boxCentre", {0, 0.5f, 0}}, {"hitBones", {""}}, {"hitExtents", {0.5f, 1, 0.5f}}});
        // The first three numbers of a bone are its place: post at 0.5, board at 1.5 and lid at 4.
        // With its half-height of 0.5 the post covers 0 to 1, and the board covers 1.1 to 1.9.
        m_world.Record("pieces.msh", {{"boneNames", {"post", "board", "lid"}},
                                      {"boneCoords", {0, 0.5f, 0, 0, 0, 0, 0, 1.5f, 0, 0, 0, 0, 0, 4, 0, 0, 0, 0}},
                                      {"hitBones", {"post", "board", "lid"}},
                                      {"hitExtents", {0.2f, 0.5f, 0.2f, 0.4f, 0.4f, 0.4f, 0.4f, 0.4f, 0.4f}}});
        for (const char* sound : {"crack", "thud", "splash", "buzz"})
            m_world.Record(sound, {{"Class", "SoundPak"}, {"length", 100}});
        for (const char* effect : {"dust", "flies"})
            m_world.Record(effect, {{"Class", "EffectEntity"}, {"looping", true}});
        m_world.Record("burst", {{"Class", "EffectEntity"}});
    }

    // The meshes go in front, so a test's own entries come after them.
    static Entries WithMeshes(Entries record) {
        record.insert(record.begin(), {{"mesh", "whole.msh"}, {"brokenMesh", "pieces.msh"}});
        return record;
    }
    Destructible& Visit(Entries record, const Vec3& playerOffset = {0, 0, 8}) {
        m_id = Plan<Destructible>(WithMeshes(std::move(record)));
        Enter(playerOffset);
        return *Get();
    }
    // Looks the object up anew, and gives null once it has faded away for good.
    Destructible* Get() const { return Find<Destructible>(m_id); }
    // Without an attacker the player strikes. Least and greatest damage are the same, so the loss
    // of life is exact. The result tells whether the target accepted the attack.
    bool Strike(Destructible& target, float damage, unsigned attackerId = 0) {
        ParametersCombat attack({.attackerId = attackerId ? attackerId : GetPlayerId()});
        attack.GetDamage().AddDamage(
            std::make_unique<CombatAttributeAbsDamage>(CombatAttributeType::Fire, damage, damage, damage));
        return target.TakeAttack(attack);
    }
    // The place is relative to the object, so it can be compared between visits; the post is
    // always at {0, 0.5, 0}.
    static Vec3 GetBone(Destructible& broken, int bone) {
        return broken.GetMeshInstance()->GetSkeletalPose().GetBoneCoords(bone)->origin;
    }
    static std::vector<float> GetTransparencies(Destructible& broken) {
        return broken.GetMeshInstance()->GetBoneTransparancies();
    }
    // Sends a ray along z from 2 in front of the place to 2 behind it, so it is true when nothing
    // in that stretch stops the view.
    bool CanSeeAt(const Vec3& offset) const { return GetWorld().CheckLOS({At(offset - Vec3{0, 0, 2}), {0, 0, 1}}, 4); }

    UniqueId m_id;
};

TEST_F(DestructibleTest, AKickedBarrelFliesApartDropsItsLootFreesThePathAndFades) {
    const auto& deaths = m_world.Capture<GameEvent_CreatureDeath>();
    ASSERT_EQ(luaL_dostring(gEngine->GetLuaState(), "broken = 0 function count() broken = broken + 1 end"), 0);
    Destructible& barrel = Visit({{"maxLife", 5},
                                  {"attackAnimation", "Kick"},
                                  {"passableWhen", "Broken"},
                                  {"breakMode", "React"},
                                  {"breakForceMin", 200},
                                  {"breakForceMax", 300},
                                  {"rubbleLife", 2},
                                  {"rubbleFade", 1},
                                  {"lootChance", 100},
                                  {"lootTable", "one cap"},
                                  {"breakSound", "crack"},
                                  {"impactSound", "thud"},
                                  {"intactSound", "buzz"},
                                  {"intactEffect", "flies"},
                                  {"trailEffect", "dust"},
                                  {"breakEffects", {"burst"}},
                                  {"onBroken", "count"}},
                                 {0, 0, 1.2f});
    // The player stands on the +z side, so a kick must throw the pieces towards -z, as the lid
    // shows later.
    EXPECT_TRUE(IsBlocked());
    EXPECT_EQ(CountVoices("buzz"), 1);
    Click(barrel);
    ASSERT_TRUE(WaitFor([&] { return barrel.IsBroken(); }));
    EXPECT_FALSE(IsBlocked());
    EXPECT_FALSE(GameEngine::IsAliveOrIntact(&barrel));
    // What is broken takes no more attacks, so neither the death event nor the script can come
    // twice.
    EXPECT_FALSE(Strike(barrel, 10));
    ASSERT_EQ(deaths.size(), 1u);
    EXPECT_EQ(deaths[0].killerId, GetPlayerId());
    EXPECT_EQ(luaL_dostring(gEngine->GetLuaState(), "assert(broken == 1)"), 0);
    EXPECT_EQ(CountVoices("buzz"), 0);
    EXPECT_EQ(CountVoices("crack"), 1);
    // The flies are still attached but emit no more, so they die out instead of vanishing at once.
    EXPECT_FALSE(static_cast<EffectEntity*>(barrel.GetAttachedEntity(0))->IsEmitting());

    // From here the clock since the break stands at 0.5, 2.6, 2.9, 3.1 and 4.2 s. With a
    // rubbleLife of 2 and a rubbleFade of 1 the barrel must be gone at 3, and its effects soon
    // after.
    Seconds(0.5f);
    EXPECT_EQ(FindAll<EffectEntity>().size(), 4u) << "a trail for each piece, and the burst";
    EXPECT_EQ(FindAll<Item>().size(), 1u);
    Seconds(2.1f);
    EXPECT_LT(GetBone(barrel, 2).z, -2) << "away from the kick";
    EXPECT_LT(GetBone(barrel, 2).y, 1);
    // One for each of the three pieces, however often a piece bounces.
    EXPECT_EQ(CountVoices("thud"), 3);
    EXPECT_FALSE(barrel.GetMeshInstance()->GetIsFaded());
    Seconds(0.3f);
    EXPECT_TRUE(barrel.GetMeshInstance()->GetIsFaded());
    Seconds(0.2f);
    EXPECT_EQ(Get(), nullptr);
    Seconds(1.1f);
    EXPECT_THAT(FindAll<EffectEntity>(), IsEmpty());
    Revisit();
    EXPECT_EQ(Get(), nullptr);
}

TEST_F(DestructibleTest, AFenceKeepsItsPostAndStaysBrokenAtEveryVisit) {
    Destructible& fence = Visit({{"maxLife", 50},
                                 {"passableWhen", "Broken"},
                                 {"fixedStatics", {"post"}},
                                 {"breakMode", "React"},
                                 {"breakForceMin", 100},
                                 {"breakForceMax", 100},
                                 {"rubbleLife", 5},
                                 {"rubbleFade", 2},
                                 {"animation", "idle.anm"},
                                 {"intactSound", "buzz"}});
    // The loss of 20 and the invulnerability must both be saved: after the visit the strike is
    // refused and 30 life are left.
    Strike(fence, 20);
    fence.SetInvulnerable(true);
    Revisit();
    EXPECT_FALSE(Strike(*Get(), 20));
    EXPECT_EQ(Get()->GetLife(), 30);
    EXPECT_TRUE(IsBlocked());
    // The quest command breaks the fence although it refuses attacks.
    gGameEngine->QuestCommandDestroyDestructible(Get()->GetObjectId(), {1, 0, 0}, 2, false);
    // Rubble stays for 5 s and fades for 2, so at 6 s half of the fade is over and 0.5 is left,
    // and at 7 s nothing. The post is static and does not fade.
    Seconds(6);
    EXPECT_THAT(GetTransparencies(*Get()), ElementsAre(kForEver, 0.5f, 0.5f));
    Seconds(1);
    const Vec3 lid = GetBone(*Get(), 2);
    EXPECT_GT(lid.x, 2);

    // Several visits in a row show that loading and saving a broken fence changes nothing: the lid
    // keeps the place where it came to rest. Being faded it no longer stops the view, while the
    // post does.
    for (int visit = 0; visit < 3; ++visit) {
        ASSERT_TRUE(Get()->IsBroken()) << visit;
        EXPECT_FALSE(IsBlocked());
        EXPECT_THAT(GetTransparencies(*Get()), ElementsAre(kForEver, 0, 0));
        EXPECT_EQ(GetBone(*Get(), 0), (Vec3{0, 0.5f, 0}));
        EXPECT_EQ(GetBone(*Get(), 2), lid);
        EXPECT_TRUE(CanSeeAt(lid));
        EXPECT_FALSE(CanSeeAt({0, 0.5f, 0}));
        EXPECT_EQ(CountVoices("buzz"), 0);
        Revisit();
    }
}

TEST_F(DestructibleTest, LeftRightAfterItsBreakItComesBackAsItsLootAndItsStaticBones) {
    const Entries barrel = WithMeshes({{"rubbleLife", 5}, {"lootChance", 100}, {"lootTable", "one cap"}});
    Entries fence = barrel;
    // The one difference from the barrel is the static post, which is what must still be seen
    // after the visit.
    fence.emplace_back("fixedStatics", "post");
    const UniqueId barrelId = Plan<Destructible>(barrel), fenceId = Plan<Destructible>(fence, {10, 0, 0});
    Enter();
    const struct {
        // The first number lets the objects update before the strike, the second lets their pieces
        // move after it.
        int framesBefore, framesAfter;
    } cases[] = {{1, 1}, {1, 0}, {0, 0}};  // after a step of its pieces, before it, and before its first update
    for (const auto& row : cases) {
        SCOPED_TRACE(&row - cases);
        Leave();
        // Makes both whole again, so that each case starts afresh.
        GetWorld().ResetLevel(m_level);
        GetWorld().LoadLevel(m_level);
        m_world.Frames(row.framesBefore);
        for (Destructible* each : FindAll<Destructible>()) Strike(*each, 1);
        m_world.Frames(row.framesAfter);
        Revisit();

        // One item from each of the two, lying on the ground, even when the level was left before
        // the loot could fall.
        EXPECT_EQ(FindAll<Item>().size(), 2u);
        for (const Item* loot : FindAll<Item>()) EXPECT_NEAR(loot->GetCoords().GetRegionPosition().y, 0, 0.01f);
        // Nothing of the barrel is static, so it comes back wholly unseen and does not block,
        // although its rubbleLife of 5 s has not passed.
        EXPECT_EQ(Find<Destructible>(barrelId)->GetMeshInstance()->GetGlobalBlendAlphaMultiplier(), 0);
        EXPECT_FALSE(IsBlocked());
        EXPECT_THAT(GetTransparencies(*Find<Destructible>(fenceId)), ElementsAre(kForEver, 0, 0));
    }
}

TEST_F(DestructibleTest, APlayerWalksUpToItFromAnySideAndKicksIt) {
    // Planned once for the three starts; the reset at the end of a round makes it whole again.
    m_id = Plan<Destructible>(WithMeshes({{"attackAnimation", "Kick"}, {"targetable", true}}));
    for (const Vec3& start : {Vec3{0, 0, 8}, Vec3{6, 0, 6}, Vec3{-7, 0, -2}}) {
        Enter(start);
        unsigned targetId = Get()->GetObjectId();
        GetController().SetCombatEnemy(targetId);
        GetController().SendSkillAction(m_player, false, false,
                                        m_player->GetSkillManager().GetDefaultSkillId(DefaultSkill::Kick), At({}),
                                        targetId);
        EXPECT_TRUE(WaitFor([&] { return Get()->IsBroken(); })) << start.x;
        Seconds(1);
        Leave();
        GetWorld().ResetLevel(m_level);
    }
}

TEST_F(DestructibleTest, ItsRecordTellsWhenItIsInTheWay) {
    const struct {
        Entries record;
        bool whileIntact, whileBroken, atNextVisit;
    } cases[] = {
        {{{"passableWhen", "Broken"}}, true, false, false},  {{{"passableWhen", "Intact"}}, false, true, true},
        {{{"passableWhen", "Always"}}, false, false, false}, {{{"passableWhen", "sometimes"}}, true, true, true},
        {{{"rubbleLife", 60}}, true, true, false},  // nothing of it is seen any more
    };
    // The index is worked out from the row's address, so it needs a reference into cases; a copy
    // would give a meaningless place. The objects stand 10 apart so that each path can be tested
    // by itself.
    const auto getPlace = [&](const auto& row) { return Vec3{static_cast<float>(&row - cases) * 10, 0, 0}; };
    for (const auto& row : cases) Plan<Destructible>(WithMeshes(row.record), getPlace(row));
    Enter();
    for (const auto& row : cases) EXPECT_EQ(IsBlocked(getPlace(row)), row.whileIntact) << &row - cases;
    for (Destructible* each : FindAll<Destructible>()) Strike(*each, 1);
    Seconds(3);
    for (const auto& row : cases) EXPECT_EQ(IsBlocked(getPlace(row)), row.whileBroken) << &row - cases;
    Revisit();
    for (const auto& row : cases) EXPECT_EQ(IsBlocked(getPlace(row)), row.atNextVisit) << &row - cases;
}

TEST_F(DestructibleTest, ItsLifeComesFromRecordOrFormula) {
    gEngine->GetGameInfo()->SetPlayerLevel(7);
    const struct {
        Entries record;
        float life, maxLife;
    } cases[] = {
        {{{"maxLife", 50}}, 50, 50},
        {{{"maxLife", 50}, {"life", 20}}, 20, 50},
        {{{"maxLife", 50}, {"maxLifeEquation", "CHARLEVEL * 10 + level"}}, 70, 70},
        {{{"maxLifeEquation", "0.3"}}, 1, 1},
        {{{"maxLifeEquation", "1 / level"}}, 1, 1},
        {{{"maxLife", 50}, {"maxLifeEquation", "3 +"}}, 50, 50},
    };
    for (const auto& [record, life, maxLife] : cases) {
        const auto& crate = m_world.Make<Destructible>(Write<Destructible>(record));
        EXPECT_EQ(crate.GetLife(), life);
        EXPECT_EQ(crate.GetMaxLife(), maxLife);
    }
    EXPECT_TRUE(m_world.HasLogged("Destructible: maxLifeEquation invalid! - 3 +"));
}

TEST_F(DestructibleTest, SomeAttacksAreRefusedAndNonsenseDoesNoHarm) {
    Destructible& crate = Visit({{"maxLife", 50}, {"playerOnly", true}, {"breakMode", "React"}, {"breakForceMin", 50}});
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 10}});
    m_world.Record("cub", {{"Class", "Pet"}, {"characterLife", 10}});
    const unsigned wolf = m_world.Spawn<Monster>("wolf").GetObjectId();
    Pet& cub = m_world.Spawn<Pet>("cub");
    // With playerOnly set, a pet is judged by its master: the cub is refused while it follows the
    // wolf and accepted once it follows the player.
    cub.JoinMe(wolf, 0, false, false);
    EXPECT_FALSE(Strike(crate, 1, cub.GetObjectId()));
    cub.JoinMe(GetPlayerId(), 0, false, false);
    EXPECT_TRUE(Strike(crate, 1, cub.GetObjectId()));
    EXPECT_TRUE(Strike(crate, 1, wolf));
    // A damage that is not a number must not reach the life, where it would spoil every later
    // comparison. The two accepted strikes of 1 leave 48 of 50.
    Strike(crate, kNotANumber);
    crate.SetInvulnerable(true);
    EXPECT_FALSE(Strike(crate, 1));
    EXPECT_EQ(crate.GetLife(), 48);

    // The saved state holds nothing but a value that is not a number. Life falls back to its
    // maximum of 50.
    BinaryReader damaged(&kNotANumber, sizeof kNotANumber);
    crate.RestoreState(damaged, Entity::kAfterLoad);
    EXPECT_EQ(crate.GetLife(), 50);

    for (const float wild : {kNotANumber, kForEver, 1e15f}) {
        auto& target = m_world.Spawn<Destructible>(crate.GetObjectName());
        // Direction and strength are both wild here, and the bones must still be at finite places
        // after a second of physics.
        gGameEngine->QuestCommandDestroyDestructible(target.GetObjectId(), {wild, 1, 0}, wild, true);
        Seconds(1);
        EXPECT_TRUE(GetBone(target, 1).IsFinite());
    }
}

TEST_F(DestructibleTest, ItLeavesWhenFadedWhateverItsLootAndFadeTime) {
    for (const float fade : {0.0f, 0.1f, -1.0f}) {
        // The longest case is 1 + 0.1 s, so 1.2 s is enough for each; a negative fade time works
        // like none. The loot is held back by dropLoot although its chance is 100, and the crate
        // must leave all the same.
        const Entries record =
            WithMeshes({{"rubbleLife", 1}, {"rubbleFade", fade}, {"lootChance", 100}, {"lootTable", "one cap"}});
        Destructible& crate = Place<Destructible>(record, {20, 0, 0});
        const unsigned id = crate.GetObjectId();
        crate.BreakApart({0, 1, 0}, 1, /*dropLoot=*/false);
        Seconds(1.2f);
        EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << fade;
    }
    // With a static post the object stays after its rubble has gone, and only the loose pieces
    // reach 0.
    Destructible& fence = Place<Destructible>(WithMeshes({{"rubbleLife", 1}, {"fixedStatics", {"post"}}}));
    Strike(fence, 1);
    Seconds(1.1f);
    EXPECT_THAT(GetTransparencies(fence), ElementsAre(kForEver, 0, 0));
}

TEST_F(DestructibleTest, OnlyTheFirstPieceThatLandsOnACharacterCountsAndOnlyFromAbove) {
    // At level 4 the formula gives 4 * 5 = 20, which crushDamageMax cuts to 15.
    m_player->SetCharLevel(4);
    const Entries record = WithMeshes({{"crushDamageEquation", "level * 5"},
                                       {"crushDamageMin", 1},
                                       {"crushDamageMax", 15},
                                       {"passableWhen", "Always"}});
    // The shelf is passable so that the player can stand at 0.4 beside the post, under the board.
    Destructible& shelf = Visit(record, {0.4f, 0, 0});
    const float life = m_player->GetCurrentLife();
    shelf.BreakApart({0, 1, 0}, 1, false);
    ASSERT_TRUE(WaitFor([&] { return m_player->GetCurrentLife() < life; }));
    // The push he gets is the share of his potential life that the blow cost him.
    EXPECT_EQ(m_player->GetRagdollData().strength, 15 / m_player->GetPotentialLife());
    const CollisionData onHead{.other = m_player, .point = At({0, 2, 0})},
        onFeet{.other = m_player, .point = At({0, 0.9f, 0})};
    // He has been hit by this shelf once already, so a second piece on his head must not count.
    shelf.CollisionCallback(onHead);

    // On another shelf, a touch at 0.9 does not come from above and must not hurt. The call after
    // it changes nothing either, and the loss stays at 15.
    auto& other = m_world.Make<Destructible>(shelf.GetObjectName());
    other.CollisionCallback(onFeet);
    other.CollisionCallback(onHead);
    EXPECT_EQ(m_player->GetCurrentLife(), life - 15);
}

TEST_F(DestructibleTest, EachBreakModeThrowsThePiecesInItsOwnWay) {
    // Breaks a crate in the given mode and returns the velocities of its first piece. It also
    // checks the number of random draws: it takes as many as expected, notes the one that follows,
    // and after the same seed expects PhysicsSetup to leave the generator at that very number. For
    // "React" these are 1 + 3 * 5 = 16.
    const auto throwFirstPiece = [&](const char* mode, int numDraws) {
        Destructible& crate = m_world.Spawn<Destructible>(
            Write<Destructible>(WithMeshes({{"breakMode", mode}, {"breakForceMin", 100}, {"breakForceMax", 200}})));
        WorldCoords turned = crate.GetCoords();
        // A quarter turn about y makes the crate's own forward axis point along x, so it can be
        // told from the push along z.
        turned.Rotate({0, 1, 0}, std::numbers::pi_v<float> / 2);
        crate.SetCoords(turned);
        crate.BreakApart({0, 0, 1}, 3, false);
        SeedGameRand(9);
        for (int i = 0; i < 1 + 3 * numDraws; ++i) GameRand();  // the first is for the number of statics
        const int next = GameRand();
        SeedGameRand(9);
        PhysicsSystem2 system(crate);
        crate.PhysicsSetup(&system);
        EXPECT_EQ(GameRand(), next) << mode;
        return std::pair(system.GetBody(0)->GetLinearVelocity(), system.GetBody(0)->GetAngularVelocity());
    };
    SeedGameRand(9);
    GameRand();
    // The first three draws for the first piece, after the one for the statics.
    const float u[] = {RandomShare(), RandomShare(), RandomShare()};

    const auto [pushed, tumble] = throwFirstPiece("React", 5);
    // The force between 100 and 200 is multiplied by the strength of 3 and by 0.02, which gives 6
    // to 12, along the given direction and not the crate's own.
    EXPECT_NEAR((pushed - Vec3{0, 0, 6 + 6 * u[0]}).Length(), 0, 1e-4);
    EXPECT_NEAR(tumble.x, (2 * u[2] - 1) * (6 + 6 * u[1]) * 0.025f, 1e-5);

    const auto [burst, spin] = throwFirstPiece("Explode", 3);
    // Here the strength of 3 has no part: 100 * 0.02 = 2 up to 4. Two draws choose the sideways
    // direction, and the fixed 1 always sends the piece upwards.
    EXPECT_NEAR((burst - Vec3{2 * u[1] - 1, 1, 2 * u[2] - 1}.Normalized() * (2 + 2 * u[0])).Length(), 0, 1e-4);
    EXPECT_EQ(spin, burst * 0.05f);

    const Vec3 fall = throwFirstPiece("Fall", 7).first;
    EXPECT_NEAR(fall.Length(), 2 + 2 * u[2], 1e-4);
    EXPECT_GT(fall.Normalized().x, 0.9f) << "its own forward axis";
    // With no mode the pieces get no push and use no draws.
    EXPECT_EQ(throwFirstPiece("", 0).first, Vec3());
}

TEST_F(DestructibleTest, RandomStaticsAreNeverMoreThanThereAre) {
    const struct {
        int min, max;
        size_t numPicked;
    } cases[] = {{1, 1, 2}, {2, 1, 3}, {9, 9, 4}, {-3, -3, 1}};
    for (const auto& [min, max, numPicked] : cases) {
        auto& wall = m_world.Make<Destructible>(Write<Destructible>({{"fixedStatics", {"post"}},
                                                                     {"randomStatics", {"a", "b", "c"}},
                                                                     {"minNumRandomStatics", min},
                                                                     {"maxNumRandomStatics", max}}));
        std::set<std::string> seen;
        for (int i = 0; i < 30; ++i) {
            std::vector<Name> statics;
            wall.PickStatics(statics);
            ASSERT_EQ(statics.size(), numPicked);
            for (const Name& bone : statics) seen.insert(bone.GetText());
        }
        // Over 30 picks each of the random bones must have its turn, so that the set holds all
        // four names, unless none may be picked.
        EXPECT_EQ(seen.size(), numPicked > 1 ? 4u : 1u);
    }
}

TEST_F(DestructibleTest, AClientThatComesLaterSeesWhatIsLeft) {
    Destructible& fence = Visit({{"maxLife", 50}, {"passableWhen", "Broken"}, {"fixedStatics", {"post"}}});
    Strike(fence, 20);
    Destructible& early = Replicate(fence);
    EXPECT_EQ(early.GetLife(), 30);
    ObjectManager::DestroyObject(&early);

    Strike(fence, 30);
    Seconds(1);
    Destructible& late = Replicate(fence);
    // The copy is told of the break after it has come. It must not throw its pieces now, but show
    // what is left: the post alone.
    late.ReplicateBreakApart();
    EXPECT_TRUE(late.IsBroken());
    EXPECT_FALSE(late.PhysicsIsSimulated());
    EXPECT_FALSE(IsBlocked({20, 0, 0}));
    EXPECT_THAT(GetTransparencies(late), ElementsAre(kForEver, 0, 0));

    Destructible& barrel = Place<Destructible>(WithMeshes({}));
    Strike(barrel, 1);
    m_world.Frame();
    // Without a static bone nothing is left to show, so the copy is not visible at all.
    EXPECT_FALSE(Replicate(barrel).IsVisible());
}

TEST_F(DestructibleTest, ACharacterAttacksItFromWhereHeCanStand) {
    const Entries passable = WithMeshes({{"passableWhen", "Always"}, {"actorRadius", 4.5f}});
    Entries door = passable;
    door.emplace_back("door", true);
    const UniqueId doorId = Plan<Destructible>(door, {-40, 0, 0});
    Destructible& crate = Visit(passable, {0, 0, 30});
    const auto expectPoint = [&](const Destructible& target, const Vec3& offset) {
        EXPECT_LT(World::GetDistance(target.GetMoveToPoint(GetPlayerId()), At(offset)), 0.01f)
            << offset.x << " " << offset.z;
    };
    const auto block = [&](const Vec3& offset) {
        // A box reaching 1.2 to each side makes one place unfit to stand on, without closing the
        // next one along the circle.
        NavManager::Get()->AddDynamicObstacle(m_level, {{.origin = kCentre + offset}, {1.2f, 1, 1.2f}});
    };
    // The point lies 5 from the crate, on the side where the player stands.
    expectPoint(crate, {0, 0, 5});
    block({0, 0, 5});
    // 3.536 is 5 / sqrt(2), the place on the same circle an eighth of a turn further. With that
    // side closed too, the eighth on the other side is taken.
    block({3.536f, 0, 3.536f});
    expectPoint(crate, {-3.536f, 0, 3.536f});

    // A door is attacked from straight in front or straight behind, although the player stands off
    // to one side. With both closed, its own place is given.
    expectPoint(*Find<Destructible>(doorId), {-40, 0, 5});
    block({-40, 0, 5});
    expectPoint(*Find<Destructible>(doorId), {-40, 0, -5});
    block({-40, 0, -5});
    expectPoint(*Find<Destructible>(doorId), {-40, 0, 0});
}

class DestructibleInEditorTest : public DestructibleTest {
protected:
    // In the editor a broken object is made whole again instead of being destroyed.
    DestructibleInEditorTest() : DestructibleTest({.editor = true}) {}
};

TEST_F(DestructibleInEditorTest, ItIsWholeAgainOnceItHasFaded) {
    Destructible& crate =
        Visit({{"maxLife", 5}, {"rubbleLife", 1}, {"rubbleFade", 0}, {"lootChance", 100}, {"lootTable", "one cap"}});
    // Even whole, it blocks no path in the editor.
    EXPECT_FALSE(IsBlocked());
    const GraphicsMesh* whole = crate.GetMeshInstance()->GetMesh();
    // The second round shows that it can break again after it has been made whole. It is the same
    // object throughout, so the reference stays good.
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(Strike(crate, 5));
        // At 0.5 s the lid has begun to fall from its height of 4, and at 1.1 s the rubbleLife of
        // 1 s is over.
        Seconds(0.5f);
        EXPECT_LT(GetBone(crate, 2).y, 4);
        Seconds(0.6f);
        EXPECT_FALSE(crate.IsBroken());
        EXPECT_EQ(crate.GetLife(), 5);
        EXPECT_EQ(crate.GetMeshInstance()->GetMesh(), whole);
        // The pose of the broken mesh must be dropped along with it, since its bones do not belong
        // to the whole one.
        EXPECT_TRUE(crate.GetMeshInstance()->GetSkeletalPose().IsEmpty());
    }
    // Loot with a chance of 100 still does not fall in the editor.
    EXPECT_THAT(FindAll<Item>(), IsEmpty());
}

}  // namespace
}  // namespace GAME
