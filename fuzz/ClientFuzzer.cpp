// A client in a running game, and a server that sends the input. Only here are the data of monsters and things read,
// and the server's messages applied.
#include "engine/network/ConnectionManager.h"
#include "engine/network/EnginePackets.h"
#include "fuzz/FuzzedGame.h"
#include "game/core/GameEngine.h"
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

constexpr unsigned kFirstNumber = 4, kServerPlayerId = 1u << 28 | kFirstNumber;
constexpr const char* kRecords[] = {"hero", "wolf", "hound", "pelt",     "ring",
                                    "claw", "door", "elder", "merchant", "altar"};

// The same ids in every game, whatever the last one has used.
struct FuzzedHost : GameUIInterface {
    void ServerJoined(const std::string&) override {
        ObjectManager::SetHostID(GetConnections().GetLocalHostID(), kFirstNumber);
        GetFuzzedMachine(2).EnterWorld(kMarchesWorld);
    }
};

void AttackClient(std::span<const unsigned char> input) {
    Machine& client = GetFuzzedMachine(2);
    static FuzzedHost host;
    gGameEngine->SetUI(&host);
    RawPeer server(RawPeer::kServer);
    WelcomePacket welcome;
    welcome.m_host = 2;
    server.Send(welcome);
    client.Frame();

    static std::vector<PackedEntity> entities = [] {
        WritePacketSeeds({}, kServerPlayerId);
        std::vector<PackedEntity> packed;
        for (const char* record : kRecords) {
            const auto id = static_cast<unsigned>(kServerPlayerId + packed.size());
            WriteEntitySeed({}, record, id + std::size(kRecords));
            packed.emplace_back(record, id);
        }
        return packed;
    }();
    for (PackedEntity& entity : entities) server.Send(entity.GetMessage());
    SendFuzzedMessages(client, server, input);
    EndFuzzedGame(client);
}

}  // namespace
}  // namespace GAME

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
    GAME::AttackClient({data, size});
    return 0;
}
