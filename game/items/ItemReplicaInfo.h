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

// Everything that defines one item: items are saved, traded, sold, sent and re-created from it. Names are record names,
// empty for none. The same records and seed give the same item on every machine.
struct ItemReplicaInfo {
    unsigned itemId = 0;  // 0: a fresh id is assigned on creation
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
    unsigned var1 = 0;  // level of the socketed relic, or the item's own level if it is a relic or an enchantment
    Vec3 motion;        // velocity on entering the world; zero: the code that places it chooses
    unsigned ownerId = 0;
    unsigned stackSize = 1;
    unsigned visiblePlayerId = 0;  // 0: everybody

    bool operator==(const ItemReplicaInfo&) const;  // ignores the id and the visible player

    // Reading leaves a field unchanged if the stream doesn't carry it.

    // Saves. The owner of the enclosing block writes the layout's version, and passes it in when reading.
    static constexpr unsigned kSaveVersion = 4;
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*, unsigned version);  // what hosts dump and load

    // Level state.
    void SaveState(BinaryWriter&) const;
    void RestoreState(BinaryReader&);

    // Packets. Sender and receiver must agree on `withBaseName`.
    void WriteReplicationData(NetPacketOutBuffer&, bool withBaseName) const;
    void ReadReplicationData(NetPacketInBuffer&, bool withBaseName);
};

}  // namespace GAME
