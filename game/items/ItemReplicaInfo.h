#pragma once

#include <string>

#include "engine/geometry/Geometry.h"

namespace GAME {

class BinaryReader;
class BinaryWriter;
class CheckedReader;
class CheckedWriter;
class IOStream;
class NetPacketInBuffer;
class NetPacketOutBuffer;

// Everything that makes one item what it is: items are saved, traded, sold, sent and made again from it. Names are
// records, empty for none. The same record and seed give the same item on every machine.
struct ItemReplicaInfo {
    unsigned itemId = 0;  // 0: a fresh one when the item is made
    std::string baseName;
    std::string prefixName;
    std::string suffixName;
    unsigned seed = 0;
    std::string modifierName;
    std::string relicName;
    std::string relicBonus;
    unsigned relicSeed = 0;
    std::string enchantmentName;
    unsigned enchantmentLevel = 0;
    unsigned enchantmentSeed = 0;
    std::string transmuteName;  // the item that it looks like
    unsigned var1 = 0;          // level of the relic in it, or its own as a relic or an enchantment
    Vec3 motion;                // when it is put into the world; zero: whoever places it chooses
    unsigned ownerId = 0;
    unsigned stackSize = 1;
    unsigned visiblePlayerId = 0;  // 0: everybody

    bool operator==(const ItemReplicaInfo&) const;  // of the same make: whatever its id and who sees it

    // A field that a stream doesn't carry keeps its value when the record is read.

    // Saves. The owner of the block writes the layout's version and hands it back for reading.
    static constexpr unsigned kSaveVersion = 4;
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*, unsigned version);  // what hosts dump and load

    // Level state.
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);

    // Messages. Both sides agree on whether the base name travels.
    void WriteReplicationData(NetPacketOutBuffer&, bool withBaseName) const;
    void ReadReplicationData(NetPacketInBuffer&, bool withBaseName);
};

}  // namespace GAME
