/*
 * Plays a network game between several forked processes and checks that they saw the same course
 * of events. The parent makes one connection pair per client, then forks a child per seat; seat 1
 * keeps the server ends. Each child builds its machine, admits the clients seat by seat, runs the
 * test's body and writes name-value lines to a temporary file. After the children have ended, the
 * parent reads these files and compares the values by name, and on request plays the game again to
 * compare both reports whole.
 */
#include "tests/network/Machines.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <map>
#include <stdexcept>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Random.h"
#include "engine/core/Singleton.h"
#include "engine/data/Text.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/GameSession.h"
#include "game/network/packets/InspectionPackets.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

TestWorld::Settings MakeMachineSettings(const NetworkGame& game, int seat) {
    TestWorld::Settings settings = MakeMarchesGame(game.placements);
    settings.seed = static_cast<unsigned>(seat);  // different seeds, so that machines can't agree by coincidence
    settings.framesPerComparison = 20;
    settings.files.insert(settings.files.end(), game.files.begin(), game.files.end());
    settings.records.insert(settings.records.end(), game.records.begin(), game.records.end());
    return settings;
}

// Reserved names in a report. The comparison between machines leaves them out, and the parent
// accepts a killed child only if the first of them is on its last line.
constexpr char kKilledMark[] = "(killed)", kEndMark[] = "(end)";

}  // namespace

// --- The host program ------------------------------------------------------------------------------------------------

Machine::Machine(const NetworkGame& game, int seat)
    : TestWorld(MakeMachineSettings(game, seat)), m_game(game), m_seat(seat) {
    gGameEngine->SetUI(this);
    gGameEngine->PostLuaInitialize();
}

// The game is left while the UI is still registered; then null replaces the pointer to this
// object, which would dangle.
Machine::~Machine() {
    LeaveGame();
    gGameEngine->SetUI(nullptr);
}

// The game is set up before the server starts, and the world is entered last. An exception from
// here ends the child's game and is counted as a test failure in Play.
void Machine::Serve() {
    if (m_game.setUpGame) m_game.setUpGame(*gEngine->GetGameInfo());
    const ServerSettings settings{
        .worldFile = kMarchesWorld, .maxPlayers = m_game.maxPlayers, .dedicated = m_game.dedicated};
    if (!GetConnections().StartServer(settings)) throw std::runtime_error("no server: " + GetLog().back().text);
    EnterWorld(kMarchesWorld);
}

// A dedicated server loads the world but gets no hero. Elsewhere the seat chooses name and place:
// seat 3 becomes "Hero 3" at spawn point 2. The test's setUpPlayer runs when the hero is already
// in the world but before the session takes it in, so the session meets the finished hero.
void Machine::EnterWorld(const std::string& worldFile) {
    World& world = *gEngine->GetWorld();
    if (!world.Load(worldFile)) throw std::runtime_error("no world " + worldFile);
    Singleton<Quest2Repository>::Get()->Load();
    if (!gEngine->IsDedicatedServer()) {
        Player& player = Make<Player>("hero");
        player.SetIsControllingCharacter(true);
        player.SetPlayerName(L"Hero " + std::to_wstring(m_seat));
        world.AddEntity(&player, world.GetPlayerSpawnPoint(m_seat - 1), /*preload=*/true);
        if (m_game.setUpPlayer) m_game.setUpPlayer(*this, player);
        gGameEngine->GetSession()->EnterGame(player);
        world.LoadLevelsAround(player.GetRegion());
    }
    gGameEngine->EnableGameEngine();
    gEngine->StartGame();
    m_isInGame = true;
}

void Machine::LeaveGame() {
    // Read first, since the hero is destroyed by this id only after playing mode has ended. The
    // destructor comes through here too, even if the body has already left the game.
    const unsigned playerId = gGameEngine->GetPlayerId();
    gGameEngine->ExitPlayingMode();
    ObjectManager::DestroyObject(playerId);
    gEngine->GetWorld()->Unload();
    Singleton<Quest2Repository>::Get()->Reset();
    GetConnections().Leave("The player has left.");
    m_isInGame = false;
}

// Opens no window; it only notes the id, so that a test can see which players were inspected, and
// in which order.
void Machine::ShowInspection(const InspectHelperPacket& packet) { inspectedPlayers.push_back(packet.GetPlayerId()); }

// --- Who is where ----------------------------------------------------------------------------------------------------

Player& Machine::GetPlayer() const { return PlayerOfHost(GetConnections().GetLocalHostID()); }

ControllerPlayer& Machine::GetController() const { return *GetPlayer().GetControllerAs<ControllerPlayer>(); }

// Throws instead of returning null, so that a test body can chain calls; Play turns the exception
// into a failure that names the host.
Player& Machine::PlayerOfHost(int host) const {
    Player* player = ObjectManager::GetObject<Player>(GetConnections().GetHostPlayer(host));
    if (!player) throw std::runtime_error("the player of host " + std::to_string(host) + " isn't here");
    return *player;
}

// Leaves out objects that exist but aren't placed in the world, and ignores case in the record's
// name.
std::vector<Entity*> Machine::FindEntities(const std::string& record) const {
    std::vector<Entity*> entities;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        Entity* entity = ObjectManager::GetObject<Entity>(id);
        if (entity && entity->IsInWorld() && PathStringEqualsNoCase(entity->GetObjectName(), record))
            entities.push_back(entity);
    }
    return entities;
}

// None is as wrong as several: with two wolves in the world it throws "2 of wolf are here".
Entity& Machine::FindOnlyEntity(const std::string& record) const {
    const std::vector<Entity*> entities = FindEntities(record);
    if (entities.size() != 1) throw std::runtime_error(std::to_string(entities.size()) + " of " + record + " are here");
    return *entities.front();
}

WorldVec3 Machine::At(unsigned regionId, float x, float z) {
    return {gEngine->GetWorld()->GetRegionById(regionId), {x, 0, z}};
}

// --- The mouse -------------------------------------------------------------------------------------------------------

void Machine::Click(const WorldVec3& place) {
    unsigned targetId = 0;
    GetController().HandleActionFromMouse(false, /*primary=*/true, false, false, place, targetId);
}

void Machine::Click(const Entity& target) {
    unsigned targetId = target.GetObjectId();
    // Clicking anything but a monster clears the enemy, so an earlier target isn't attacked when a
    // merchant is clicked next.
    GetController().SetCombatEnemy(DynamicCast<Monster>(&target) ? targetId : 0);  // a host's picking would do this
    GetController().HandleActionFromMouse(false, /*primary=*/true, false, false, target.GetCoords(), targetId);
}

void Machine::Cast(const std::string& skill, const Entity& target) {
    unsigned targetId = target.GetObjectId();
    const unsigned skillId = GetPlayer().GetSkillManager().FindSkillId(skill.c_str());
    // A cast on the own hero sets no enemy. Note that any other target becomes the enemy, even an
    // ally.
    GetController().SetCombatEnemy(&target == &GetPlayer() ? 0 : targetId);
    EXPECT_TRUE(GetController().SendSkillAction(&GetPlayer(), false, false, skillId, target.GetCoords(), targetId))
        << skill;
}

// --- In its own process ----------------------------------------------------------------------------------------------

void Machine::Admit(int seat) {
    constexpr int kJoiningFrames = 15;
    // Only the server and the admitted client attach an end, but all machines must make this call,
    // so that they run the same number of frames. The end is moved out, so a seat can be admitted
    // once.
    if (IsServer() || Is(seat)) GetConnections().Attach(std::move(m_connections.at(seat)), IsServer());
    Frames(kJoiningFrames);
}

void Machine::Report(const std::string& what, const std::string& value) {
    // Tab and newline separate the fields when the report is read, so the name may contain neither
    // and the value no newline. Flushing at once keeps the line even if the process is killed
    // right after.
    std::fprintf(m_report, "%s\t%s\n", what.c_str(), value.c_str());
    std::fflush(m_report);
}

// A checksum of everything received and of all positions.
void Machine::ReportEnd() {
    std::string course;
    for (const LogLine& line : GetLog()) {
        EXPECT_TRUE(line.level != kLogFailure && line.level != kLogInvalid && line.level != kLogScript) << line.text;
        if (line.text.find(" from host ") != std::string::npos) course += line.text;
    }
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const Entity* entity = ObjectManager::GetObject<Entity>(id);
        const Vec3 place = entity ? entity->GetCoords().GetRegionPosition() : Vec3();
        course += std::to_string(id) + std::to_string(place.x) + std::to_string(place.z);
    }
    // The random number brings in the generator's state: a machine that has drawn once more gets
    // another checksum. Machines aren't compared by this value, only the same seat in two games.
    Report(kEndMark, std::to_string(HashString(course + std::to_string(GameRand()))));
}

// SIGKILL runs no destructors or exit handlers, so output is flushed and the user folder removed
// by hand. After a failure the mark is withheld, and the parent then counts the kill as a failure.
void Machine::KillProcess() {
    ReportEnd();
    if (!testing::Test::HasFailure()) Report(kKilledMark, "");
    std::fflush(stdout);
    std::filesystem::remove_all(GetUserFolder());
    raise(SIGKILL);
    std::abort();
}

// One game: starts the machines, waits for them and gathers what they reported.
class MachineProcesses {
public:
    using Lines = std::vector<std::pair<std::string, std::string>>;  // name and value

    MachineProcesses(const NetworkGame& game, const MachineBody& body) : m_game(game), m_body(body) {}

    std::map<int, Lines> Run() {  // by seat
        const int lastSeat = m_game.numClients + 1;
        // Indexed by seat, so slots 0 and 1 stay empty: two clients have seats 2 and 3 in vectors
        // of four.
        m_serverEnds.resize(lastSeat + 1);
        m_clientEnds.resize(lastSeat + 1);
        for (int seat = 2; seat <= lastSeat; ++seat)
            std::tie(m_serverEnds[seat], m_clientEnds[seat]) = Connection::Pair();

        std::map<int, std::pair<pid_t, std::FILE*>> children;
        // Otherwise each child would inherit the buffered output and print it again.
        std::fflush(nullptr);
        for (int seat = 1; seat <= lastSeat; ++seat) {
            // Opened before the fork, so parent and child share the file and the parent can read
            // what the child wrote.
            std::FILE* report = std::tmpfile();
            const pid_t child = fork();
            // Exiting here keeps the child from going on with the loop and the parent's tests.
            if (child == 0) std::exit(Play(seat, report));
            children[seat] = {child, report};
        }
        // The parent's copies must go too, or a connection would stay open after the child using
        // it has died.
        m_serverEnds.clear();
        m_clientEnds.clear();

        std::map<int, Lines> reports;
        for (const auto& [seat, child] : children) {
            int status = -1;
            waitpid(child.first, &status, 0);
            const Lines& lines = reports[seat] = ReadReport(child.second);
            const bool wasKilled = !lines.empty() && lines.back().first == kKilledMark;
            EXPECT_TRUE(status == 0 || wasKilled) << "machine " << seat << " failed, with status " << status;
        }
        return reports;
    }

private:
    // Runs in the child process. It keeps only its own connection ends open, so that the others notice when it exits.
    int Play(int seat, std::FILE* report) {
        constexpr int kPatienceMs = 120'000;  // a busy machine must not fail the test, and a dead one is noticed anyway
        SCOPED_TRACE("on machine " + std::to_string(seat));
        std::vector<std::unique_ptr<Connection>> ends = std::move(m_serverEnds);
        if (seat != 1) {
            std::ranges::fill(ends, nullptr);
            ends[seat] = std::move(m_clientEnds[seat]);
        }
        m_clientEnds.clear();
        try {
            Machine machine(m_game, seat);
            machine.m_connections = std::move(ends);
            machine.m_report = report;
            GetConnections().SetLockstep(true, kPatienceMs);
            GetConnections().SetPacketLog(true);
            if (machine.IsServer()) machine.Serve();
            // Late clients are left to the body: with three clients, one of them late, this admits
            // seats 2 and 3, and the body admits seat 4.
            for (int client = 2; client <= m_game.numClients - m_game.numLateClients + 1; ++client)
                machine.Admit(client);
            m_body(machine);
            machine.ReportEnd();
        } catch (const std::exception& exception) {
            ADD_FAILURE() << exception.what();
        }
        // By now the machine is destroyed, so failures while leaving the game count as well.
        return testing::Test::HasFailure() ? 1 : 0;
    }

    static Lines ReadReport(std::FILE* report) {
        std::string text;
        std::rewind(report);
        for (int c; (c = std::fgetc(report)) != EOF;) text += static_cast<char>(c);
        std::fclose(report);
        Lines lines;
        std::istringstream stream(text);
        // "gold", a tab and "500" give {"gold", "500"}; the killed mark has an empty value and is
        // still read as a line.
        for (std::string what, value; std::getline(stream, what, '\t') && std::getline(stream, value);)
            lines.emplace_back(what, value);
        return lines;
    }

    // References to the caller's objects, which must outlive Run.
    const NetworkGame& m_game;
    const MachineBody& m_body;
    std::vector<std::unique_ptr<Connection>> m_serverEnds, m_clientEnds;  // by the client's seat
};

static void ExpectAgreement(const std::map<int, MachineProcesses::Lines>& reports) {
    std::map<std::string, std::map<int, std::string>> values;  // by name, then by seat
    for (const auto& [seat, lines] : reports) {
        for (const auto& [what, value] : lines) {
            // Repeated reports are strung together: 5 and then 7 give "5;7;", so number and order
            // must agree too.
            if (what != kEndMark && what != kKilledMark) values[what][seat] += value + ";";
        }
    }
    for (const auto& [what, bySeat] : values) {
        EXPECT_GT(bySeat.size(), 1u) << "only one machine tells " << what;
        const auto& [firstSeat, firstValue] = *bySeat.begin();
        for (const auto& [seat, value] : bySeat)
            EXPECT_EQ(firstValue, value) << "machines " << firstSeat << " and " << seat << " disagree in " << what;
    }
}

void RunMachines(const NetworkGame& game, const MachineBody& bodyOfAll) {
    if (testing::Test::HasFailure()) return;  // the child processes would inherit the failure
    const auto reports = MachineProcesses(game, bodyOfAll).Run();
    ExpectAgreement(reports);
    if (testing::Test::HasFailure() || !game.isPlayedTwice) return;
    // Includes the end checksums, so the body must not depend on time or other chance.
    EXPECT_EQ(MachineProcesses(game, bodyOfAll).Run(), reports) << "the second game went another way";
}

void RunMachines(const MachineBody& server, const MachineBody& client) {
    RunMachines(NetworkGame{}, [&](Machine& machine) { (machine.IsServer() ? server : client)(machine); });
}

}  // namespace GAME
