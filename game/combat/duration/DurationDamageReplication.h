#pragma once

#include <vector>

namespace GAME {

class NetPacketInBuffer;
class NetPacketOutBuffer;

// A span of time in which one contribution to a damage over time has constant values.
struct DurationDamageInfo {
    float base = 0;       // damage per tenth of a second, or the fixed value
    float effective = 0;  // the part of `base` that counts after stacking
    float duration = 0;   // tenths of a second, a whole number
    float modifier = 0;   // isn't sent
    unsigned sourceId = 0;
    unsigned skillId = 0;
};

// Each group belongs to one contribution and is in order of time.
using DurationDamageGroups = std::vector<std::vector<DurationDamageInfo>>;

// One damage over time on a character, as it is sent to other machines. The caller writes and reads the number of
// records.
struct DurationDamageReplication {
    void Write(NetPacketOutBuffer&) const;
    void Read(NetPacketInBuffer&);

    unsigned type = 0;
    unsigned attackerId = 0;
    DurationDamageGroups groups;
};

struct FixedDurationDamageReplication {
    void Write(NetPacketOutBuffer&) const;
    void Read(NetPacketInBuffer&);

    unsigned type = 0;
    DurationDamageGroups groups;
};

}  // namespace GAME
