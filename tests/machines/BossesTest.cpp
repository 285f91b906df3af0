// How bosses look on the machines of guests.
#include "engine/effects/LineEffect.h"
#include "game/effects/FxPak.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/bosses/Ormenos.h"
#include "game/monsters/bosses/TyphonChained.h"
#include "game/skills/bosses/BossBeams.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

TEST(Bosses, BossesAreWhereAndHowTheServerHasThem) {
    // The late client counts among the two, so the machines are the server 1, the guest 2 and
    // machine 3, which stays out until Admit(3).
    NetworkGame game{.numClients = 2,
                     .numLateClients = 1,
                     .dedicated = true,
                     .placements = Place("reaper", 1, 25, 20) + Place("chained", 1, 30, 20)};
    // Both bosses get a controller that leaves them idle and a sword as the one candidate for the
    // right hand. With a chance of 100, the reaper has exactly one attached item to lose.
    const auto makeBoss = [](const char* className) {
        return LoadTable{{"Class", className},
                         {"controller", "idle"},
                         {"characterLife", 1000},
                         {"chanceToEquipRightHand", 100},
                         {"chanceToEquipRightHandItem1", 1},
                         {"lootRightHandItem1", "sword"}};
    };
    game.records = {{"reaper", makeBoss("Ormenos")}, {"chained", makeBoss("TyphonChained")}};
    RunMachines(game, [](Machine& machine) {
        // Without this check the empty list at the end would prove nothing, as a boss who never
        // held the sword would pass too.
        if (!machine.Is(3)) EXPECT_THAT(machine.Find<Ormenos>("reaper").GetAttachedItems(), SizeIs(1));
        // The callback is called by hand on the server, so the test needs no animation that
        // reaches this event.
        if (machine.IsServer()) machine.Find<TyphonChained>("chained").AnimationCallback(0, "EnterPortal");
        if (machine.IsServer()) {
            machine.Find<Ormenos>("reaper").UnequipAndExplodeSickle(/*explode=*/true);
            machine.Find<Ormenos>("reaper").TeleportToLocation(WorldCoords(machine.At(1, 33, 20)));
        }
        // Machine 2 witnesses the changes during the first second. Machine 3 enters after them and
        // can know them only from the state that a newcomer receives, yet the same expectations
        // hold for both.
        machine.Seconds(1);
        machine.Admit(3);
        machine.Seconds(1);
        EXPECT_THAT(machine.Find<Ormenos>("reaper").GetAttachedItems(), IsEmpty());
        // The boss was placed at x 25 and teleported to x 33, so one that had stayed behind would
        // be 8 away and fail.
        EXPECT_LT(GetDistance(machine.Find<Entity>("reaper"), machine.At(1, 33, 20)), 1);
        EXPECT_TRUE(machine.Find<Monster>("chained").IsInvincible());
        EXPECT_FALSE(machine.Find<Monster>("chained").IsVisible());
    });
}

// The second guest is away when they break, and the third joins later.
TEST(Bosses, AFreedBossHasNoChainsForWhoeverComes) {
    NetworkGame game{.numClients = 3, .numLateClients = 1, .placements = Place("chained", 1, 30, 20)};
    game.records = {{"scene", {{"Class", "ControllerTyphonChained"}}},
                    {"chains", {{"Class", "TyphonChains"}}},
                    {"chained",
                     {{"Class", "TyphonChained"},
                      {"controller", "scene"},
                      {"chains", "chains"},
                      {"characterLife", 1000},
                      {"unarmedChatAnimation1", "strike.anm"}}}};
    RunMachines(game, [](Machine& machine) {
        machine.Seconds(1);
        if (!machine.Is(4)) EXPECT_TRUE(machine.Find<TyphonChained>("chained").GetChains());
        // The order matters: machine 3 has to be gone before the server plays the animation, and
        // it returns only after machine 4 has been admitted. So neither is present when the chains
        // break.
        Travel(machine, 3, kIsleX);
        if (machine.IsServer())
            machine.Find<Monster>("chained").GetMonsterController()->QuestCommandPlayAnimation("", {}, false, false);
        machine.Seconds(2);
        machine.Admit(4);
        Travel(machine, 3, kMarchesX);
        machine.Seconds(1);
        if (machine.Is(3) || machine.Is(4)) EXPECT_FALSE(machine.Find<TyphonChained>("chained").GetChains());
    });
}

// Walks the attached entities by index up to the first null, and counts only those that are a
// ChaosBeam.
int CountBeams(const Entity& entity) {
    int count = 0;
    for (unsigned i = 0; const Entity* attached = entity.GetAttachedEntity(i); ++i)
        count += DynamicCast<ChaosBeam>(attached) != nullptr;
    return count;
}

TEST(Bosses, TheBeamsOfBossesAreSeenByGuests) {
    NetworkGame game{.dedicated = true, .placements = Place("reaper", 1, 25, 40) + Place("chained", 1, 30, 40)};
    // Three gangers, as many as the synergyTeamSize of their controller asks for, stand within 1
    // of each other.
    for (const float z : {12, 13, 14}) game.placements += Place("ganger", 1, 26, z);
    const auto makeBoss = [](const char* className) {
        return LoadTable{{"Class", className},         {"controller", "idle"}, {"characterLife", 1000},
                         {"sickleExplosion", "burst"}, {"chains", "chains"},   {"skillName1", "laser"},
                         {"skillLevel1", "1"}};
    };
    // The records refer to each other by name: "laser" draws "laser beam", "gang" draws "beam",
    // and the bosses name "burst", "chains" and "laser". Renaming one means changing those that
    // mention it.
    game.records = {
        {"beam", {{"Class", "ChaosBeam"}}},
        {"laser beam", {{"Class", "ChainLaserBeam"}}},
        {"burst", {{"Class", "FxPak"}}},
        {"chains", {{"Class", "TyphonChains"}}},
        {"laser", {{"Class", "Skill_OrmenosChainLaser"}, {"skillMaxLevel", 1}, {"chainLaserBeam", "laser beam"}}},
        {"blast", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"distanceProfile", "Maximum"}}},
        {"gang",
         {{"Class", "ControllerMonsterSynergy"},
          {"SightAngerRate", 60},
          {"InnerSightAngerRate", 60},
          {"synergyTeamSize", 3},
          {"synergyChaosBeam", "beam"}}},
        {"ganger",
         {{"Class", "Monster"},
          {"controller", "gang"},
          {"movementSpeed", 5},
          {"unarmedRunAnimation1", "plain.anm"},
          {"unarmedAttackAnimation1", "strike.anm"},
          {"unarmedSpellCastAnimation1", "strike.anm"},
          {"characterLife", 1000},
          {"myFaction", "beasts"},
          {"factionPlayer", -8000},
          {"skillName1", "blast"},
          {"skillLevel1", "1"},
          {"skillName2", "bite"},
          {"skillLevel2", "1"},
          {"attackSkillName", "bite"},
          {"specialAttackSkillName", "blast"},
          {"specialAttackChance", 100}}},
        {"chained", makeBoss("TyphonChained")},
        {"reaper", makeBoss("Ormenos")},
    };
    RunMachines(game, [](Machine& machine) {
        // Effects come and go, and not in the same frame on each machine. So the test keeps the
        // highest number seen in a single frame instead of looking once at the end.
        int numTeamBeams = 0, numLasers = 0, numBursts = 0;
        for (int frame = 0; frame < 300; ++frame) {
            // Only the server fires the laser; a guest sees beams only if they reach it over the
            // network.
            if (machine.IsServer() && frame == 50) {
                auto& reaper = machine.Find<Ormenos>("reaper");
                auto* laser =
                    ObjectManager::GetObject<Skill_OrmenosChainLaser>(reaper.GetSkillManager().FindSkillId("laser"));
                laser->ActivateNow(reaper, Name::noName, 0, {});
            }
            machine.Frame();
            Region* region = machine.Find<Ormenos>("reaper").GetRegion();
            // The empty vector that is passed in serves to choose the type T, and the search then
            // fills it. The sphere around z 30 with radius 40 takes in the bosses at z 40 and the
            // gang at z 12 to 14.
            const auto count = [&]<class T>(std::vector<T*> found) {
                GetEntitiesInSphere(found, region, {{25, 0, 30}, 40});
                return static_cast<int>(found.size());
            };
            numLasers = std::max(numLasers, count(std::vector<ChainLaserBeam*>()));
            numBursts = std::max(numBursts, count(std::vector<FxPak*>()));
            std::vector<Monster*> gang;
            // This smaller sphere leaves the bosses out, which stand about 27 from its centre.
            GetEntitiesInSphere(gang, region, {{26, 0, 13}, 20});
            int numBeams = 0;
            for (const Monster* member : gang) numBeams += CountBeams(*member);
            numTeamBeams = std::max(numTeamBeams, numBeams);
        }
        // Equality with a maximum catches both faults: an effect that never shows, and one that
        // shows twice at the same time.
        EXPECT_EQ(numLasers, 3);
        EXPECT_EQ(numBursts, 1);
        EXPECT_EQ(numTeamBeams, 3);
    });
}

}  // namespace
}  // namespace GAME
