// A running server, an honest client, and a client that sends the input.
#include <algorithm>
#include <cstdlib>
#include <mutex>

#include "engine/network/ConnectionManager.h"
#include "fuzz/FuzzedGame.h"
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

// By the input's first byte: how far the client has come, and whether the rest is sent as it is.
enum Attack : unsigned char { kBytesAtOnce, kBytesInGame, kMessagesAfterWelcome, kMessagesInGame };

constexpr unsigned kFirstNumber = 4, kHostilePlayerId = 2u << 28 | kFirstNumber;

void AttackServer(Attack attack, std::span<const unsigned char> input) {
    Machine& server = GetFuzzedMachine(1);
    if (!GetConnections().StartServer({})) std::abort();
    ObjectManager::SetHostID(ConnectionManager::kServerHost, kFirstNumber);
    server.EnterWorld(kMarchesWorld);

    RawPeer hostile(RawPeer::kClient), honest(RawPeer::kClient);
    if (attack != kBytesAtOnce) hostile.SayHello(server);
    honest.SayHello(server);
    hostile.firstObjectNumber = honest.firstObjectNumber = kFirstNumber;
    honest.Enter(server);
    static std::once_flag seeded;
    std::call_once(seeded, [] {
        WritePacketSeeds({kMessagesInGame}, kHostilePlayerId);
        WriteEntitySeed({kMessagesAfterWelcome}, "hero", kHostilePlayerId);
    });
    if (attack == kBytesInGame || attack == kMessagesInGame) hostile.Enter(server);

    if (attack == kBytesAtOnce || attack == kBytesInGame) {
        hostile.SendBytes(input);
        server.Frames(2);
    } else {
        SendFuzzedMessages(server, hostile, input);
    }
    hostile.HangUp();
    server.Frames(2);
    if (!GetConnections().IsHostConnected(honest.host)) std::abort();
    EndFuzzedGame(server);
}

}  // namespace
}  // namespace GAME

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
    if (size > 0)
        GAME::AttackServer(GAME::Attack(std::min<unsigned char>(data[0], GAME::kMessagesInGame)), {data + 1, size - 1});
    return 0;
}
