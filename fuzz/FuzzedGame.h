#pragma once

#include <span>
#include <vector>

#include "tests/network/Machines.h"
#include "tests/network/RawPeer.h"

// What the two fuzzers share. Each input meets a new game with the same ids, so that a crash can be had again from its
// input alone.

namespace GAME {

Machine& GetFuzzedMachine(int seat);  // one for the process, with something of every kind in its world
void EndFuzzedGame(Machine&);

// An input is a row of messages between marks, so that a changed length harms one message only: each is its type in one
// byte, its body, and behind a mark of another kind its object. Type 255 lets a second pass instead.
void SendFuzzedMessages(Machine&, RawPeer&, std::span<const unsigned char> input);

// With FUZZ_SEEDS set to a folder, these write first inputs into it: one for each packet, and one for an entity.
void WritePacketSeeds(const std::vector<unsigned char>& prefix, unsigned playerId);
void WriteEntitySeed(const std::vector<unsigned char>& prefix, const char* record, unsigned id);

}  // namespace GAME
