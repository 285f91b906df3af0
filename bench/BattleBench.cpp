// How many monsters can fight on one core: real monsters under their own controller, and eight real players.
//
//     bench_BattleBench                      all scenes, and the figures that need no yardstick
//     bench_BattleBench --against PROGRAM    the same in turn with another build's bench_BattleBench
//     bench_BattleBench SCENE COUNT [SECONDS]  one scene (war, field or crowd), for a profiler
//
// For a yardstick, copy the folder `bin` of a release build. A change that is only meant to be faster leaves every end
// state as it is.
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <map>
#include <numeric>
#include <optional>
#include <string>
#include <vector>

#include "bench/ThreadTime.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/world/World.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

using Entries = std::vector<LoadTable::Entry>;

// The division drops the remainder: a frame of 16 ms, for instance, would give 62 frames, so a
// second of play would be 992 ms. The result must not fall below kNumPlayers, since PlaySecond
// gives each player a frame of their own.
constexpr int kFramesPerSecond = 1000 / TestWorld::kFrameMs;
constexpr int kNumPlayers = 8;
constexpr int kNumRuns = 3;
constexpr int kWarmUpSeconds = 5, kUsualSeconds = 15, kHourSeconds = 3600;

struct Scene {
    std::string name;  // war: two hostile factions. field: one, so most stand or roam. crowd: all see the players.
    int numMonsters = 0;
    int seconds = kUsualSeconds;

    bool IsCrowd() const { return name == "crowd"; }
    // War and field allow 25 square metres for each monster, so the density stays the same as the
    // count grows: 1,000 monsters get a side of about 158 m and 10,000 get 500 m. The crowd's side
    // is fixed, so there a higher count means a denser crowd.
    float GetSide() const { return IsCrowd() ? 60 : std::sqrt(25.0f * static_cast<float>(numMonsters)); }  // metres
    auto operator<=>(const Scene&) const = default;
};

// --- The game's records ----------------------------------------------------------------------------------------------

LoadTable MakeFighter(Entries entries) {
    const auto animate = [&](const char* type, const char* file) {
        entries.emplace_back(std::string("unarmed") + type + "Animation1", file);
    };
    for (const char* type : {"AttackIdle", "Run", "Walk", "Die"}) animate(type, "plain.anm");
    for (const char* type : {"Attack", "SpellCast", "BuffSelf"}) animate(type, "strike.anm");
    entries.insert(entries.end(), {{"combatManagerRecord", "combat"},
                                   {"actorRadius", 0.5},
                                   {"actorHeight", 2},
                                   {"movementSpeed", 5},
                                   {"characterMana", 100},
                                   {"characterManaRegen", 10},
                                   {"characterLifeRegen", 1}});
    return LoadTable(entries);
}

// Either faction is set at -8000 towards the other and towards the player. In a field there are
// only beasts, so the monsters have no hostile faction among themselves.
LoadTable MakeMonster(const std::string& faction, const char* attack, Entries entries = {}) {
    entries.insert(entries.end(), {{"Class", "Monster"},
                                   {"controller", "controller"},
                                   {"characterLife", 100},
                                   {"myFaction", faction},
                                   {"factionPlayer", -8000},
                                   {faction == "beasts" ? "factionOutlaws" : "factionBeasts", -8000},
                                   {"experiencePoints", 30},
                                   {"chanceToEquipMisc1", 30},
                                   {"chanceToEquipMisc1Item1", 1},
                                   {"lootMisc1Item1", "ring"},
                                   {"skillName1", attack},
                                   {"skillLevel1", "1"},
                                   {"attackSkillName", attack}});
    return MakeFighter(entries);
}

LoadTable MakeSkill(const char* className, Entries entries = {}) {
    entries.insert(entries.end(), {{"Class", className}, {"skillMaxLevel", 1}});
    return LoadTable(entries);
}

// Records refer to each other by name, so a renamed one must be changed wherever it is used:
// heroskills names aura, and aura names vigour. Only the view distance depends on the scene. In a
// crowd the farthest corner lies 42.4 m from the middle, within the 45 m set there.
TestWorld::Settings MakeGame(const Scene& scene) {
    TestWorld::Settings game{.gameEngine = {{"meleeTargetDistance", 2},
                                            {"longRange", 10},
                                            {"maximumRange", 12},
                                            {"combatIdleTime", 3},
                                            {"experienceRewardEquation", "experiencePoints"}}};
    // The hero's life of 1e8 matters because Battle replaces dead monsters but not dead players,
    // who have to last the whole run.
    game.records = {
        {"records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}}},
        {"records/controllers/player/charactercontrollerstub.dbr", {{"Class", "ControllerCharacter"}}},
        {"records/skills/default/defaultweaponattack.dbr", MakeSkill("Skill_AttackWeapon")},
        {"records/skills/default/defaultmoveto.dbr", MakeSkill("Skill_Move")},
        {"records/skills/default/defaultwpbasicattack.dbr", MakeSkill("Skill_WPAttack_BasicAttack")},
        {"records/skills/default/defaultpetattack.dbr", MakeSkill("Skill_PetAttack")},
        {"records/skills/default/defaultkickattack.dbr", MakeSkill("Skill_Kick")},
        {"combat", {{"probabilityToHitEquation", "90"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}}},
        {"plain.anm", {{"length", 30}}},
        {"strike.anm", {{"length", 24}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 10}}},
        {"ring", {{"Class", "ArmorJewelry_Ring"}, {"characterLife", 50}}},

        {"bite", MakeSkill("Skill_AttackWeapon", {{"offensivePhysicalMin", 5}, {"offensivePhysicalMax", 15}})},
        {"shot", MakeSkill("Skill_AttackProjectile", {{"distanceProfile", "Long"},
                                                      {"skillProjectileName", "arrow"},
                                                      {"skillManaCost", 5},
                                                      {"offensiveFireMin", 5},
                                                      {"offensiveFireMax", 10}})},
        {"arrow",
         {{"Class", "ProjectileArrowLike"},
          {"actorRadius", 0.1},
          {"actorHeight", 0.1},
          {"projectileVelocity", 20},
          {"projectileDistance", 15}}},
        {"aura", MakeSkill("Skill_BuffRadiusToggled", {{"buffSkillName", "vigour"}})},
        {"vigour", MakeSkill("SkillBuff_Passive", {{"skillTargetRadius", 6}, {"characterOffensiveAbility", 20}})},
        {"strike", MakeSkill("Skill_AttackWeapon", {{"skillManaCost", 5}, {"offensivePhysicalMin", 40}})},
        {"summon", MakeSkill("Skill_SpawnPet", {{"skillManaCost", 10},
                                                {"skillCooldownTime", 5},
                                                {"spawnObjects", "hound"},
                                                {"petLimit", 2},
                                                {"petBurstSpawn", 1}})},

        {"controller",
         {{"Class", "ControllerMonster"},
          {"ViewDistance", scene.IsCrowd() ? 45 : 15},
          {"SightAngerRate", 60},
          {"InnerSightAngerRate", 60},
          {"ForgiveRate", 5},
          {"RoamBehavior", "Roam"},
          {"minSwingPause", 0.1},
          {"maxSwingPause", 0.5}}},
        {"hound", MakeFighter({{"Class", "Pet"},
                               {"controller", "controller"},
                               {"characterLife", 300},
                               {"destroyCorpse", true},
                               {"myFaction", "player"},
                               {"skillName1", "bite"},
                               {"skillLevel1", "1"},
                               {"attackSkillName", "bite"}})},
        {"hero", MakeFighter({{"Class", "Player"},
                              {"characterLife", 1e8},
                              {"myFaction", "player"},
                              {"factionBeasts", -8000},
                              {"factionOutlaws", -8000},
                              {"skillTree1", "heroskills"}})},
        {"heroskills",
         {{"skillName1", "strike"},
          {"skillLevel1", "1"},
          {"skillName2", "shot"},
          {"skillLevel2", "1"},
          {"skillName3", "aura"},
          {"skillLevel3", "1"},
          {"skillName4", "summon"},
          {"skillLevel4", "1"}}},
    };
    // Makes the names that Spawn puts together, such as outlaws/chief. A chief is a biter with the
    // aura as its second skill.
    for (const std::string faction : {"beasts", "outlaws"}) {
        game.records.emplace_back(faction + "/biter", MakeMonster(faction, "bite"));
        game.records.emplace_back(faction + "/shooter", MakeMonster(faction, "shot"));
        game.records.emplace_back(
            faction + "/chief",
            MakeMonster(faction, "bite", {{"skillName2", "aura"}, {"skillLevel2", "1"}, {"initialSkillName", "aura"}}));
    }
    return game;
}

// --- The battle ------------------------------------------------------------------------------------------------------

double GetResidentKB() {
    // The first two numbers in statm are the total and the resident size, both in pages, hence the
    // page size below. If the file can't be read, the result is 0.
    size_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident * static_cast<size_t>(getpagesize())) / 1024;
}

// Plays the host and the people at the players' controls. What it does between frames isn't timed.
class Battle {
public:
    // In a crowd the players start in a square of 8 m in the middle, elsewhere over the whole
    // field. One frame is played before the monsters come, and they are left to SpawnMonsters, so
    // that Play can first measure the memory of a world with players alone.
    explicit Battle(const Scene& scene) : m_scene(scene), m_world(MakeGame(scene)) {
        gLogCombat.SetListener({});
        for (int i = 0; i < kNumPlayers; ++i) {
            Player& player = m_world.Make<Player>("hero");
            player.SetIsControllingCharacter(true);
            gEngine->GetWorld()->AddEntity(&player, PickPlace(scene.IsCrowd() ? 8 : scene.GetSide()), /*preload=*/true);
            m_players.push_back(&player);
        }
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_players[0]->GetObjectId());
        m_world.Frame();
    }

    void SpawnMonsters() {
        for (int i = 0; i < m_scene.numMonsters; ++i) m_monsters.push_back(Spawn(i));
    }

    // Appends the processor time of each frame, in milliseconds.
    void PlaySecond(std::vector<double>& frameMs) {
        // Housekeeping is done once a second, outside the timed part. A monster that dies in the
        // last second of a run is therefore neither replaced nor counted as a death.
        ReplaceTheDead();
        ClearLoot();
        m_world.ClearLogs();
        for (int frame = 0; frame < kFramesPerSecond; ++frame) {
            // One player acts before each of the first eight frames, which spreads the orders out.
            // Giving an order isn't timed, but the work that it causes in the frames is.
            if (frame < kNumPlayers) UseNextSkill(frame);
            const double start = GetThreadMs();
            m_world.Frame();
            frameMs.push_back(GetThreadMs() - start);
        }
        ++m_second;
    }

    // Hits on a destroyed monster live on in m_hitsOnTheDead, so the sum doesn't drop when it is
    // replaced. Hits on the players' hounds are not included, as these are in neither list.
    unsigned CountHits() const {
        unsigned hits = m_hitsOnTheDead;
        for (const Monster* monster : m_monsters) hits += monster->GetPlayStats().GetHitsReceived();
        for (const Player* player : m_players) hits += player->GetPlayStats().GetHitsReceived();
        return hits;
    }
    unsigned GetNumDeaths() const { return m_numDeaths; }

    // One number for every object, for where the characters stand, how they are and what they do, and for chance.
    unsigned GetEndState() const {
        unsigned state = 2166136261u;
        // Xors each value in and then multiplies, so the order of the values matters too. bit_cast
        // takes only types of the size of unsigned and keeps the exact bits: floats that differ in
        // the last bit count as different.
        const auto mix = [&](auto... values) {
            ((state = (state ^ std::bit_cast<unsigned>(values)) * 16777619u), ...);
        };
        // The ids go in as well, so a change that creates objects in another order gives another
        // state even if the battle looks the same.
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const Object* object = ObjectManager::GetObject(id);
            mix(id, object->GetObjectNameHash());
            if (const auto* entity = DynamicCast<Entity>(object)) {
                const Vec3 place = entity->GetCoords().GetRegionPosition(), ahead = entity->GetCoords().GetForward();
                mix(place.x, place.z, ahead.x, ahead.z);
            }
            if (const auto* character = DynamicCast<Character>(object))
                mix(character->GetCurrentLife(), character->GetCurrentMana(), character->GetActionState());
            if (const auto* skill = DynamicCast<Skill>(object)) mix(skill->GetCooldownRemaining(), skill->GetReason());
            if (const auto* controller = DynamicCast<ControllerMonster>(object))
                mix(controller->GetCurrentEnemy(), controller->GetSwingTimer());
        }
        // Drawing from the game's chance shows up a draw too many or too few even before it has
        // changed an object. It also moves the generators on, so this belongs at the end of a run.
        mix(CountHits(), GameRand(), gGameEngine->GetRandomGen().GenerateSeed());
        return state;
    }

private:
    // The dice are the bench's own, with a fixed seed, so placing doesn't draw on the game's
    // chance. A side of 60 gives -30 to 30 on both axes around the middle. Drawing z before x
    // would move everyone and change the end states.
    WorldVec3 PickPlace(float side) {
        const float x = m_dice.FGenerate(-side / 2, side / 2), z = m_dice.FGenerate(-side / 2, side / 2);
        return m_world.At(TestWorld::kMiddle.x + x, TestWorld::kMiddle.z + z);
    }

    // Of ten, six bite, three shoot and one wears an aura.
    Monster* Spawn(int number) {
        // In a war the factions take turns by tens: 0 to 9 are beasts, 10 to 19 outlaws. Number 17
        // ends in 7, so it becomes outlaws/shooter.
        const std::string faction = m_scene.name == "war" && number / 10 % 2 == 1 ? "outlaws" : "beasts";
        const char* kind = number % 10 < 6 ? "/biter" : number % 10 < 9 ? "/shooter" : "/chief";
        auto* monster = ObjectManager::CreateObjectFromFile<Monster>(faction + kind);
        gEngine->GetWorld()->AddEntity(monster, PickPlace(m_scene.GetSide()), /*preload=*/true);
        return monster;
    }

    // The newcomer gets the number of the dead, hence the same faction and kind, so the mix stays
    // as it was. The hits must be read before DestroyObject. m_monsters holds raw pointers that
    // are used after death, so nothing else may destroy these monsters.
    void ReplaceTheDead() {
        for (int i = 0; i < m_scene.numMonsters; ++i) {
            if (m_monsters[i]->GetLifeState() != LifeState::Dead) continue;
            ++m_numDeaths;
            m_hitsOnTheDead += m_monsters[i]->GetPlayStats().GetHitsReceived();
            ObjectManager::DestroyObject(m_monsters[i]);
            m_monsters[i] = Spawn(i);
        }
    }

    // Dropped rings would otherwise pile up and spoil the figures for growth. 1,000 m reaches well
    // beyond the largest field in PlayAll, whose corners lie about 354 m from the middle.
    void ClearLoot() {
        std::vector<Item*> loot;
        GetEntitiesInSphere(loot, &m_world.GetRegion(), {TestWorld::kMiddle, 1000});
        for (Item* item : loot) ObjectManager::DestroyObject(item);
    }

    // The aura first, and then the others in turn, at the nearest monster.
    void UseNextSkill(int seat) {
        // The seat shifts the round, so that the players don't all do the same in one second: with
        // m_second at 7, seat 0 strikes, seat 1 shoots and seat 2 summons.
        constexpr const char* kRound[] = {"strike", "shot", "strike", "shot", "summon"};
        Player& player = *m_players[seat];
        std::vector<Monster*> foes;
        GetEntitiesInSphere(foes, player.GetRegion(), {player.GetCoords().GetRegionPosition(), 20});
        std::erase_if(foes, [](const Monster* foe) { return !foe->IsAlive() || foe->GetLeader() != 0; });
        // Without a foe within 20 m the turn is lost, since m_second moves on all the same.
        // min_element below needs at least one foe, or its result couldn't be dereferenced.
        if (foes.empty()) return;
        const Monster& foe = **std::ranges::min_element(foes, CloserToPoint{player.GetCoords()});
        const char* skill = m_second == 1 ? "aura" : kRound[(m_second + seat) % std::size(kRound)];
        unsigned targetId = foe.GetObjectId();
        auto& controller = *player.GetControllerAs<ControllerPlayer>();
        controller.SetCombatEnemy(targetId);
        controller.SendSkillAction(&player, false, false, player.GetSkillManager().FindSkillId(skill), foe.GetCoords(),
                                   targetId);
    }

    Scene m_scene;
    TestWorld m_world;
    RandomUniform m_dice{1};
    std::vector<Player*> m_players;
    std::vector<Monster*> m_monsters;
    unsigned m_hitsOnTheDead = 0, m_numDeaths = 0;
    int m_second = 0;
};

// --- Measuring -------------------------------------------------------------------------------------------------------

struct Result {
    double mean = 0, median = 0, percentile99 = 0, slowest = 0;  // ms a frame
    double hitsPerSecond = 0;
    double residentMB = 0, monsterKB = 0;
    unsigned numDeaths = 0, numObjects = 0;
    // From the first quarter of the time to the end; 1 is flat.
    double heapGrowth = 0, objectGrowth = 0;
    unsigned endState = 0;
};

// Plays a scene in this process: world and players, a memory reading, monsters, warm-up, then the
// measured seconds. scene.seconds must be at least 1, as Run makes sure, or there would be no
// frame to take a median from.
Result Play(const Scene& scene) {
    // uordblks counts the bytes that malloc has handed out and that are still in use, so it falls
    // when objects are freed, which resident memory need not do.
    const auto getHeap = [] { return static_cast<double>(mallinfo2().uordblks); };
    Battle battle(scene);
    // Filled at full length before the first memory reading, so that its pages are already
    // counted. clear keeps the capacity, so push_back never has to reallocate. The length covers
    // the warm-up too: a run of 1 second still needs room for 5.
    std::vector<double> frameMs(static_cast<size_t>(std::max(scene.seconds, kWarmUpSeconds)) * kFramesPerSecond);
    const double emptyKB = GetResidentKB();
    battle.SpawnMonsters();
    frameMs.clear();
    for (int second = 0; second < kWarmUpSeconds; ++second) battle.PlaySecond(frameMs);
    frameMs.clear();

    const unsigned earlyHits = battle.CountHits();
    double earlyHeap = 0, earlyObjects = 0;
    for (int second = 0; second < scene.seconds; ++second) {
        // Whole division: a run of 15 seconds is read after 3, and one of 1 to 3 seconds at its
        // very start. The quarter is below scene.seconds for any positive length, so the divisors
        // are set in every run.
        if (second == scene.seconds / 4) earlyHeap = getHeap(), earlyObjects = ObjectManager::GetNumObjects();
        battle.PlaySecond(frameMs);
    }
    // The median and the percentile are read by position: of 1,000 sorted frames they are at 500
    // and 990, and the last is the slowest.
    std::ranges::sort(frameMs);
    // The members are evaluated in the order written, so GetEndState, which draws from the
    // generators, comes after the other readings.
    return {.mean = std::accumulate(frameMs.begin(), frameMs.end(), 0.0) / static_cast<double>(frameMs.size()),
            .median = frameMs[frameMs.size() / 2],
            .percentile99 = frameMs[frameMs.size() * 99 / 100],
            .slowest = frameMs.back(),
            .hitsPerSecond = static_cast<double>(battle.CountHits() - earlyHits) / scene.seconds,
            .residentMB = GetResidentKB() / 1024,
            .monsterKB = (GetResidentKB() - emptyKB) / scene.numMonsters,
            .numDeaths = battle.GetNumDeaths(),
            .numObjects = ObjectManager::GetNumObjects(),
            .heapGrowth = getHeap() / earlyHeap,
            .objectGrowth = ObjectManager::GetNumObjects() / earlyObjects,
            .endState = battle.GetEndState()};
}

// Must stay a single line: PlayInProcess skips exactly one before it reads the figures.
constexpr char kHeading[] =
    "scene monsters  mean ms  median    99th slowest  hits/s      MB KB/monster deaths objects   heap objects end "
    "state";

// PlayInProcess reads this row back, also from the yardstick's build, so the order and kind of the
// columns must be the same in both builds. The remark comes after everything that is read.
void Print(const Scene& scene, const Result& r, const char* remark) {
    std::printf("%-5s %8d %8.3f %7.3f %7.3f %7.2f %7.0f %7.1f %10.1f %6u %7u %6.3f %7.3f  %08x%s\n", scene.name.c_str(),
                scene.numMonsters, r.mean, r.median, r.percentile99, r.slowest, r.hitsPerSecond, r.residentMB,
                r.monsterKB, r.numDeaths, r.numObjects, r.heapGrowth, r.objectGrowth, r.endState, remark);
    std::fflush(stdout);
}

// Each scene has a process of its own, so that none inherits the memory of another.
Result PlayInProcess(const std::string& program, const Scene& scene) {
    const std::string command = "'" + program + "' " + scene.name + " " + std::to_string(scene.numMonsters) + " " +
                                std::to_string(scene.seconds);
    std::FILE* output = popen(command.c_str(), "r");
    Result r;
    // Skips the heading, the name and the count; items with an asterisk aren't counted, which
    // leaves 12. The figures arrive rounded as printed, the end state whole, in hexadecimal.
    const bool isRead =
        output && std::fscanf(output, "%*[^\n] %*s %*d %lf %lf %lf %lf %lf %lf %lf %u %u %lf %lf %x", &r.mean,
                              &r.median, &r.percentile99, &r.slowest, &r.hitsPerSecond, &r.residentMB, &r.monsterKB,
                              &r.numDeaths, &r.numObjects, &r.heapGrowth, &r.objectGrowth, &r.endState) == 12;
    // A child that prints its row but exits with an error counts as failed as well. One failure
    // ends the whole bench.
    if (!isRead || pclose(output) != 0) {
        std::fprintf(stderr, "%s failed.\n", command.c_str());
        std::exit(EXIT_FAILURE);
    }
    return r;
}

// Whatever else the machine does only ever adds time, so of several runs the fastest counts.
void KeepFaster(std::map<Scene, Result>& results, const Scene& scene, const Result& result) {
    // try_emplace stores the first result and leaves the entry alone after that, so kept is the
    // one in the map. It is replaced whole, so all figures of a row, the end state too, come from
    // the same run.
    Result& kept = results.try_emplace(scene, result).first->second;
    if (result.mean < kept.mean) kept = result;
}

// False when an end state differs from the yardstick's.
bool PlayAll(const std::string& program, const std::optional<std::string>& yardstick) {
    // The named scenes are looked up again for the figures below. Each must also be in the loop's
    // list, or the map would hand back an empty result with a mean of 0.
    const Scene smallWar{"war", 1000}, war{"war", 10000}, field{"field", 10000}, crowd{"crowd", 1000};
    const Scene hour{"war", 500, kHourSeconds};
    std::map<Scene, Result> now, before;
    bool isSame = true;
    std::puts(kHeading);
    for (const Scene& scene :
         {{"war", 100}, smallWar, war, {"field", 100}, {"field", 1000}, field, {"crowd", 250}, crowd, hour}) {
        // The runs of the two programs alternate, so that a slow spell of the machine is likely to
        // hit both. The hour is played once.
        for (int run = 0; run < (scene == hour ? 1 : kNumRuns); ++run) {
            KeepFaster(now, scene, PlayInProcess(program, scene));
            if (yardstick) KeepFaster(before, scene, PlayInProcess(*yardstick, scene));
        }
        Print(scene, now[scene], scene == hour ? "  an hour" : "");
        if (!yardstick) continue;
        Print(scene, before[scene], "  yardstick");
        isSame &= now[scene].endState == before[scene].endState;
    }

    // The goal is only printed. The return value rests on the end states alone, so a missed goal
    // doesn't fail the bench.
    const auto printFigure = [](const char* name, double value, const char* goal) {
        std::printf("%-52s %7.3f  %s\n", name, value, goal);
    };
    std::puts("");
    printFigure("war of 10,000 against war of 1,000, mean frame", now[war].mean / now[smallWar].mean, "at most 13");
    printFigure("memory for a monster in the field of 10,000, KB", now[field].monsterKB, "at most 18");
    printFigure("heap after an hour against after a quarter", now[hour].heapGrowth, "flat");
    printFigure("objects after an hour against after a quarter", now[hour].objectGrowth, "flat");
    if (!yardstick) return true;
    printFigure("war of 10,000 against the yardstick, mean frame", now[war].mean / before[war].mean, "");
    printFigure("field of 10,000 against the yardstick, mean frame", now[field].mean / before[field].mean, "");
    printFigure("crowd of 1,000 against the yardstick, 99th", now[crowd].percentile99 / before[crowd].percentile99, "");
    std::puts(isSame ? "All end states are the yardstick's." : "END STATES DIFFER.");
    return isSame;
}

// words[0] is this program's own path, which PlayAll needs to start it again for each scene. A
// lone --against falls through to the scene branch and gets the usage text.
int Run(const std::vector<std::string>& words) {
    if (words.size() == 1) return PlayAll(words[0], std::nullopt) ? EXIT_SUCCESS : EXIT_FAILURE;
    if (words.size() == 3 && words[1] == "--against") return PlayAll(words[0], words[2]) ? EXIT_SUCCESS : EXIT_FAILURE;

    // atoi gives 0 for a word that isn't a number, and a missing count is 0 too; the check for
    // less than 1 refuses both. Missing seconds become 15.
    const auto getNumber = [&](size_t i, int usual) { return i < words.size() ? std::atoi(words[i].c_str()) : usual; };
    const Scene scene{words[1], getNumber(2, 0), getNumber(3, kUsualSeconds)};
    const bool isKnown = scene.name == "war" || scene.name == "field" || scene.IsCrowd();
    if (!isKnown || scene.numMonsters < 1 || scene.seconds < 1) {
        std::fprintf(stderr, "Usage: %s [--against PROGRAM | war|field|crowd COUNT [SECONDS]]\n", words[0].c_str());
        return EXIT_FAILURE;
    }
    std::puts(kHeading);
    Print(scene, Play(scene), "");
    return EXIT_SUCCESS;
}

}  // namespace
}  // namespace GAME

int main(int count, char** words) { return GAME::Run({words, words + count}); }
