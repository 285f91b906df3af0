/*
 * Plays fuzzer input as network messages to one machine that lives through all runs, and writes
 * seed inputs in the same layout. SendFuzzedMessages cuts the input at the marks and sends the
 * pieces, and EndFuzzedGame then has to clear the state so that the next input starts afresh.
 * WriteSeed lays out what SendFuzzedMessages takes apart, so both must change together. The
 * mutator at the end works on the raw bytes and knows nothing of the marks.
 */
#include "fuzz/FuzzedGame.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <random>

#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/network/ConnectionManager.h"
#include "game/core/GameEngine.h"
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

// The first mark separates messages. Each is a type byte and a body, and the second mark, if
// present, begins the object.
constexpr unsigned char kMessageMark[] = {0xFE, 0xCA, 0xFE}, kObjectMark[] = {0xFE, 0xB0, 0xFE};
// As a type byte this sends nothing and runs the machine for a second instead, so no packet type
// with this number can be reached.
constexpr unsigned char kLetTimePass = 255;

// What stands before the mark; `bytes` keeps what follows it.
std::span<unsigned char> TakeUntil(std::span<unsigned char>& bytes, std::span<const unsigned char> mark) {
    // If the mark is missing, the search ends in an empty range at the end, so everything is
    // returned and nothing is left, which also ends the caller's loop.
    const auto found = std::ranges::search(bytes, mark);
    const std::span<unsigned char> before(bytes.begin(), found.begin());
    bytes = {found.end(), bytes.end()};
    return before;
}

// Null if the variable isn't set. WriteSeed must not be called then, as it builds a path from
// this.
const char* GetSeedFolder() { return std::getenv("FUZZ_SEEDS"); }

void WriteSeed(const std::string& name, std::vector<unsigned char> bytes, const NetMessage& message) {
    bytes.push_back(static_cast<unsigned char>(message.type));
    bytes.insert(bytes.end(), message.body.begin(), message.body.end());
    if (!message.object.empty()) bytes.insert(bytes.end(), std::begin(kObjectMark), std::end(kObjectMark));
    bytes.insert(bytes.end(), message.object.begin(), message.object.end());
    std::ofstream(GetSeedFolder() + ("/" + name), std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
}

}  // namespace

// The machine is made at the first call, and the seat of that call holds for good.
Machine& GetFuzzedMachine(int seat) {
    static Machine* const machine = [seat] {
        NetworkGame game;
        int z = 8;
        // The things stand in a row, 2 apart, from z = 10 to z = 26.
        for (const char* record : {"dummy", "wolf", "pelt", "door", "chest", "well", "elder", "merchant", "altar"})
            game.placements += Place(record, 1, 24, z += 2);
        auto* made = new Machine(game, seat);
        gLogCombat.SetListener({});
        GetConnections().SetPacketLog(true);
        return made;
    }();
    return *machine;
}

void EndFuzzedGame(Machine& machine) {
    machine.LeaveGame();
    ObjectManager::FreeDestroyedObjects();
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        // Objects whose id has host 0 stay for the next run; those of other hosts go.
        if (GetHostOfObject(id) != 0) ObjectManager::DestroyObject(id);
    }
    machine.Frame();
    machine.ClearLogs();
    machine.lossReason.reset();
    machine.inspectedPlayers.clear();
    machine.conversations.clear();
    // Both generators start from the same seed again, so an input acts the same whatever ran
    // before it.
    SeedGameRand(1);
    gGameEngine->GetRandomGen().SetSeed(1);
}

void SendFuzzedMessages(Machine& machine, RawPeer& peer, std::span<const unsigned char> input) {
    constexpr int kLongFrameMs = 250;
    // The pieces are passed on as writable bytes, and the fuzzer's own input must not change.
    std::vector<unsigned char> copy(input.begin(), input.end());
    // Limits the time one input can take, however many of its messages ask for time to pass.
    int secondsLeft = 5;
    for (std::span<unsigned char> rest = copy; !rest.empty();) {
        std::span<unsigned char> message = TakeUntil(rest, kMessageMark);
        // Two marks in a row leave nothing between them, and there would be no type byte to read.
        if (message.empty()) continue;
        const unsigned char type = message.front();
        message = message.subspan(1);
        // Without an object mark the body is all that remains and the object is empty.
        const std::span<unsigned char> body = TakeUntil(message, kObjectMark);
        if (type != kLetTimePass) {
            peer.Send({PACKET_TYPE{type}, body, message});
        } else if (secondsLeft-- > 0) {
            machine.Frames(1000 / kLongFrameMs, kLongFrameMs);
        }
    }
    // Messages sent after the last passing of time still need frames in which to be handled.
    machine.Frames(3, kLongFrameMs);
}

void WriteEntitySeed(const std::vector<unsigned char>& prefix, const char* record, unsigned id) {
    if (GetSeedFolder()) WriteSeed(record, prefix, PackedEntity(record, id).GetMessage());
}

void WritePacketSeeds(const std::vector<unsigned char>& prefix, unsigned playerId) {
    if (!GetSeedFolder()) return;
    for (unsigned type = 0; type < kLetTimePass; ++type) {
        const PacketRule* rule = FindPacketRule(PACKET_TYPE{type});
        if (!rule) continue;
        const std::unique_ptr<NetPacket> packet(rule->create());
        const unsigned size = packet->PrepareOutBuffer();
        // Points into the packet's own buffer, so the packet must outlive the writing of the seed.
        const std::span<unsigned char> body(packet->GetOutBuffer(), size);
        // Most name a player first; actions say before that whether they begin with a move.
        const size_t offset = rule->route == PacketRoute::Action ? 1 : 0;
        // A body too short for the id is written as it is.
        if (size >= offset + sizeof playerId) std::memcpy(&body[offset], &playerId, sizeof playerId);
        WriteSeed(rule->name, prefix, {rule->type, body, {}});
    }
}

}  // namespace GAME

extern "C" size_t LLVMFuzzerMutate(unsigned char* data, size_t size, size_t maxSize);

// Changed bytes seldom make the id of an object that exists, and messages do the most harm with one. So every fourth
// mutation writes one of the first ids of the server or of a client somewhere into the input.
extern "C" size_t LLVMFuzzerCustomMutator(unsigned char* data, size_t size, size_t maxSize, unsigned seed) {
    constexpr unsigned kNumHosts = 3, kNumIds = 100;
    std::minstd_rand random(seed);
    // An input shorter than an id has no room for one, so it goes to the usual mutation.
    if (size < sizeof(unsigned) || random() % 4 != 0) return LLVMFuzzerMutate(data, size, maxSize);
    const auto host = static_cast<unsigned>(1 + random() % kNumHosts);
    // The host is in the top four bits: host 2 and number 5 make 0x20000005.
    const unsigned id = host << 28 | static_cast<unsigned>(random() % kNumIds);
    // With 10 bytes the id starts at 0 to 6, so its last byte is at most the last of the input. It
    // overwrites and doesn't insert, so the size stays.
    std::memcpy(data + random() % (size - sizeof id + 1), &id, sizeof id);
    return size;
}
