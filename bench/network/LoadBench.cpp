// A server with a thousand fighting monsters and four clients over loopback TCP, beside the same fight in single
// player. Every machine is a process and keeps to the clock, as in a real game; what counts is the processor time of a
// frame.
#include <benchmark/benchmark.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <functional>
#include <map>
#include <thread>

#include "bench/ThreadTime.h"
#include "engine/network/ConnectionManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "tests/network/Machines.h"
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

constexpr int kNumClients = 4, kNumPairs = 500;
constexpr int kFramesInSecond = 1000 / TestWorld::kFrameMs, kMeasuredSeconds = 10, kWarmUpSeconds = 4;

// Pairs twelve metres apart, in a region that every machine has. They bite all the time, and nobody dies.
NetworkGame MakeBattle() {
    constexpr int kSide = 23, kSpacing = 12;
    NetworkGame game{.maxPlayers = kNumClients + 1};
    game.placements = "region id=5 name=field offset=0,0,64 size=320,32,320\n";
    for (int i = 0; i < kNumPairs; ++i) {
        const int x = 20 + i % kSide * kSpacing, z = 30 + i / kSide * kSpacing;
        game.placements += Place("boar", 5, x, z) + Place("guard", 5, x + 2, z);
    }
    return game;
}

class PacedMachine : public Machine {
public:
    explicit PacedMachine(int seat) : Machine(MakeBattle(), seat) { gLogCombat.SetListener({}); }

    // Waits until the frame is due, and gives the processor's milliseconds in it, those of the kernel included.
    double PlayFrame() {
        m_due = std::max(m_due + std::chrono::milliseconds(kFrameMs), std::chrono::steady_clock::now());
        std::this_thread::sleep_until(m_due);
        const double start = GetThreadMs();
        Frame();
        return GetThreadMs() - start;
    }
    double PlaySeconds(int seconds) {  // gives the mean of a frame
        double ms = 0;
        for (int i = 0; i < seconds * kFramesInSecond; ++i) ms += PlayFrame();
        return ms / (seconds * kFramesInSecond);
    }

    double CountBites() const {
        double bites = 0;
        for (const char* record : {"boar", "guard"}) {
            for (const Monster* monster : FindAll<Monster>(record)) bites += monster->GetPlayStats().GetHitsReceived();
        }
        return bites;
    }

private:
    std::chrono::steady_clock::time_point m_due;
};

// Runs `play` in a process of its own, with one end of a socket pair. Gives the other end.
int StartProcess(const std::function<void(int socket)>& play) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) return -1;
    if (fork() != 0) return close(ends[0]), ends[1];
    close(ends[1]);
    play(ends[0]);
    _exit(0);
}

template <class T>
bool Tell(int socket, const T& value) {
    return write(socket, &value, sizeof value) == sizeof value;
}

template <class T>
bool Hear(int socket, T& value) {  // waits for it
    return read(socket, &value, sizeof value) == sizeof value;
}

// It plays in the same seconds as the server, so that whatever else the machine does slows both alike.
void PlayAlone(int socket) {
    PacedMachine machine(1);
    machine.EnterWorld(kMarchesWorld);
    if (bool begin = false; !Hear(socket, begin)) return;
    machine.PlaySeconds(kWarmUpSeconds);
    Tell(socket, machine.PlaySeconds(kMeasuredSeconds));
}

// At the port that it is told, until the server goes.
void PlayAsClient(int socket, int seat) {
    int port = 0;
    if (!Hear(socket, port)) return;
    PacedMachine machine(seat);
    const bool isCalling = GetConnections().Join("127.0.0.1", port);
    while (isCalling && !machine.lossReason) machine.PlayFrame();
}

uint64_t CountBytesSent() {
    uint64_t bytes = 0;
    for (int client = 0; client < kNumClients; ++client)
        bytes += GetConnections().GetTraffic(ConnectionManager::kFirstClientHost + client).bytesSent;
    return bytes;
}

// Lets the client join, and counts from its welcome until it stands in the list of players. False: it didn't come.
bool MeasureJoin(PacedMachine& server, int toClient, int host, benchmark::UserCounters& counters) {
    if (!Tell(toClient, GetConnections().GetServerPort())) return false;
    int frames = 0;
    for (int waited = 0; gGameEngine->GetPlayerManagerClient()->GetPlayerIdFromHostId(host) == 0; ++waited) {
        if (waited > 60 * kFramesInSecond) return false;
        server.PlayFrame();
        frames += GetConnections().IsHostConnected(host);
    }
    counters["joinFrames"] += static_cast<double>(frames) / kNumClients;
    counters["joinBytes"] += static_cast<double>(GetConnections().GetTraffic(host).bytesSent) / kNumClients;
    return true;
}

void ServerWithFourClients(benchmark::State& state) {
    for (auto _ : state) {
        const int toSinglePlayer = StartProcess(PlayAlone);
        std::map<int, int> toClients;  // by host
        for (int host = 2; host < 2 + kNumClients; ++host)
            toClients[host] = StartProcess([host](int socket) { PlayAsClient(socket, host); });

        PacedMachine server(1);
        server.Serve();
        for (const auto& [host, toClient] : toClients) {
            if (!MeasureJoin(server, toClient, host, state.counters)) state.SkipWithError("a client didn't join");
            close(toClient);
        }
        Tell(toSinglePlayer, true);
        server.PlaySeconds(kWarmUpSeconds);
        const uint64_t bytesBefore = CountBytesSent();
        const double bitesBefore = server.CountBites();
        const double serverMs = server.PlaySeconds(kMeasuredSeconds);
        double singleMs = 0;
        if (!Hear(toSinglePlayer, singleMs)) state.SkipWithError("the single player didn't finish");
        close(toSinglePlayer);
        state.SetIterationTime(serverMs / 1000);
        state.counters["bitesInSecond"] = (server.CountBites() - bitesBefore) / kMeasuredSeconds;
        state.counters["singlePlayerMs"] = singleMs;
        state.counters["ratio"] = serverMs / singleMs;
        state.counters["bytesInSecond"] =
            static_cast<double>(CountBytesSent() - bytesBefore) / kNumClients / kMeasuredSeconds;
    }
    while (wait(nullptr) > 0) {
    }
}
// The time is that of the server's frame. It may be 1.5 times single player's. Bytes are those for one client.
BENCHMARK(ServerWithFourClients)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace GAME
