/*
 * Times ten seconds of play with 50 and with 500 fighting pairs, to show how the cost grows with
 * their number. Tournament writes the records, spawns the pairs and lets one frame pass before it
 * orders the attacks. It then plays a hundred frames more, so that the measured time begins in the
 * midst of the fights. The world goes on from one iteration to the next, which is why the fighters
 * have so much life.
 */
#include <benchmark/benchmark.h>

#include "game/character/Character.h"
#include "game/core/EntryPoints.h"
#include "host/Duel.h"
#include "host/DuelController.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Pairs on a square, ten metres apart. They strike each other all the time, and nobody ever dies.
struct Tournament {
    explicit Tournament(int numDuels) {
        gLogCombat.SetListener({});
        world.Record("run.anm", {{"length", 20}});
        world.Record("strike.anm", {{"length", 30}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 10}});
        world.Record("mind", {{"Class", "DuelController"}, {"attackSkills", "blow"}});
        world.Record("blow", {{"Class", "Skill_AttackWeapon"},
                              {"skillMaxLevel", 1},
                              {"offensivePhysicalMin", 1},
                              {"offensiveSlowFireMin", 1},
                              {"offensiveSlowFireDurationMin", 2}});
        // Each kind names the other as its foe, through the faction field given as second
        // argument.
        AddKind("survivors", "factionBeasts");
        AddKind("beasts", "factionSurvivors");
        constexpr int kSide = 30;
        constexpr float kSpacing = 10;
        for (int i = 0; i < numDuels; ++i) {
            // Thirty pairs to a row: pair 31 stands at x = 60 and z = 60, and 500 pairs fill 16
            // rows and part of another.
            const Vec3 place{static_cast<float>(i % kSide) * kSpacing + 50, 0,
                             static_cast<float>(i / kSide) * kSpacing + 50};
            const Character& hunter = Spawn("survivors", place);
            // The opponent stands three metres to the side, which leaves seven to the next pair.
            // With radii of 0.5 there are two metres between the two bodies. Ids are kept rather
            // than pointers, and looked up when the attack is ordered.
            foes.emplace_back(hunter.GetControllerId(), Spawn("beasts", place + Vec3{3, 0, 0}).GetObjectId());
        }
        world.Frame();
        // Only the first of each pair gets an order from here.
        for (const auto& [controllerId, foeId] : foes)
            ObjectManager::GetObject<DuelController>(controllerId)->RequestAttack(0, foeId);
        world.Frames(100);
    }

    // The parameter `foes` is the name of a record field, such as factionBeasts, and hides the
    // member of the same name.
    void AddKind(const char* faction, const char* foes) {
        world.Record(faction, {{"Class", "Character"},
                               {"characterLife", 1e9},
                               {"actorRadius", 0.5},
                               {"myFaction", faction},
                               {foes, -100},
                               {"unarmedRunAnimation1", "run.anm"},
                               {"unarmedAttackAnimation1", "strike.anm"},
                               {"controller", "mind"},
                               {"skillName1", "blow"},
                               {"skillLevel1", "1"}});
    }
    Character& Spawn(const char* faction, const Vec3& place) {
        Character& character = world.Spawn<Character>(faction, place);
        Duel::Arm(character);
        return character;
    }

    TestWorld world{{.gameEngine = {{"meleeTargetDistance", 2}}}};
    std::vector<std::pair<unsigned, unsigned>> foes;  // a controller, and whom it fights
};

void TenSecondsOfDuels(benchmark::State& state) {
    Tournament tournament(static_cast<int>(state.range(0)));
    // Frames have a fixed length in milliseconds, so this is a count of frames and not of real
    // seconds. The benchmark's time is what the machine needs to compute them.
    constexpr int kTenSeconds = 10000 / TestWorld::kFrameMs;
    for (auto _ : state) tournament.world.Frames(kTenSeconds);
}
// The yardstick are 50 duels: ten times as many may take 13 times as long.
BENCHMARK(TenSecondsOfDuels)->Arg(50)->Arg(500)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace GAME
