// Two processes over real TCP, each at its own pace.
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

// Frames until the condition holds. False after two minutes of real time.
bool PlayUntil(Machine& machine, const std::function<bool()>& condition) {
    using namespace std::chrono_literals;
    const auto deadline = std::chrono::steady_clock::now() + 2min;
    // The condition is tested before the first frame, so one that already holds costs no frame.
    while (!condition()) {
        if (std::chrono::steady_clock::now() > deadline) return false;
        machine.Frame();
        std::this_thread::sleep_for(1ms);
    }
    return true;
}

// Joins or serves, sees the client kill the wolf, and tells whether all went well.
bool PlayTheFight(Machine& machine, int toOther) {
    int port = 0;
    if (machine.IsServer()) {
        machine.Serve();
        // The client blocks in read() until this port arrives, which is after Serve(), so it can't
        // call too early. If the server's end closes first, read() returns 0 and the fight counts
        // as failed.
        port = GetConnections().GetServerPort();
        if (write(toOther, &port, sizeof port) != sizeof port) return false;
    } else if (read(toOther, &port, sizeof port) != sizeof port || !GetConnections().Join("localhost", port)) {
        return false;
    }
    if (!PlayUntil(machine, [&] { return machine.IsInGame() && CountPlayers() == 2; })) return false;
    const Monster& wolf = machine.Find<Monster>("wolf");
    return PlayUntil(machine, [&] {
        const bool isDue = gEngine->GetFrameNumber() % 50 == 0;
        if (!machine.IsServer() && wolf.IsAlive() && isDue) machine.Cast("bolt", wolf);
        return machine.PlayerOfHost(2).GetExperiencePoints() == 30 && machine.FindAll<Item>("ring").size() == 1;
    });
}

// The parameter is the seat of the machine that survives.
struct OverTcp : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Survivors, OverTcp, testing::Values(1, 2));

TEST_P(OverTcp, TwoProcessesFightAndOneNoticesWhenTheOtherIsKilled) {
    const NetworkGame game{.placements = Place("wolf", 1, 55, 12)};
    int sockets[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, sockets), 0);
    // The child inherits a copy of whatever stdio still buffers and could print it a second time.
    std::fflush(nullptr);
    const pid_t other = fork();
    ASSERT_GE(other, 0);
    const int toOther = sockets[other == 0];
    // The parent keeps sockets[0] and the child sockets[1]. If the parent held the child's end
    // open too, recv() below would never see the stream end when the child dies.
    close(sockets[other != 0]);
    if (other == 0) {
        Machine machine(game, 3 - GetParam());
        const bool hasFought = PlayTheFight(machine, toOther);
        // This comes before the report, since the parent may kill this process at any moment after
        // it.
        std::filesystem::remove_all(machine.GetUserFolder());
        // After its report the child plays on under a condition that never holds, so that there is
        // a live partner to kill. _exit() keeps it from returning into the test runner that it
        // inherited.
        if (write(toOther, &hasFought, 1) == 1) PlayUntil(machine, [] { return false; });
        _exit(1);
    }

    Machine machine(game, GetParam());
    EXPECT_TRUE(PlayTheFight(machine, toOther));
    bool hasOtherFought = false;
    // recv() gives -1 until something comes, 1 with the report, and 0 if the child has closed its
    // end. In the last case hasOtherFought stays false.
    PlayUntil(machine, [&] { return recv(toOther, &hasOtherFought, 1, MSG_DONTWAIT) >= 0; });
    EXPECT_TRUE(hasOtherFought);
    EXPECT_EQ(CountPlayers(), 2u);

    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    close(toOther);
    EXPECT_TRUE(
        PlayUntil(machine, [&] { return machine.IsServer() ? CountPlayers() == 1 : machine.lossReason.has_value(); }));
}

TEST(Calling, WhereNobodyServesTheServerIsLost) {
    Machine machine({}, 2);
    // Port 0 lets the system pick a free one. The test relies on that port being closed again by
    // the time Join() calls it.
    const int freePort = Listener::Open("", 0)->GetPort();
    ASSERT_TRUE(GetConnections().Join("127.0.0.1", freePort));
    EXPECT_TRUE(PlayUntil(machine, [&] { return machine.lossReason.has_value(); }));
    EXPECT_EQ(machine.lossReason, "Connection refused.");
}

}  // namespace
}  // namespace GAME
