#pragma once

#include <string>
#include <string_view>

namespace GAME {

class World;

// Fills a world from its file: regions with their contents, groups, sectors, quest files and spawn points. False when
// the file is missing or has no region.
//
// The file is text with one entry per line: a kind, then key=value pairs, with the value in quotes if it has spaces.
// Positions are metres within the region, turns are degrees, sizes are full widths, and ids of placed objects are up to
// 32 hexadecimal digits. A `place` line may add data=HEX, the bytes for Entity::Read. A group's `in` is the `id` of an
// earlier group, its parent. A line that can't be read is logged and has no effect.
//
// clang-format off
//     region id=1 name=meadow offset=0,0,0 size=128,32,128 ground=0 water=-2
//     heights region=1 spacing=64 values=0,0,0,0,4,0,0,0,0
//     wall region=1 at=64,2,20 size=1,4,40 turn=0
//     place region=1 record=records/creatures/goblin.dbr at=12,0,40 turn=90 id=1a
//     group id=wolves type=Patrollers members=1a
//     group in=wolves type="Patrol Points" members=2a,2b
//     sector layer=1 id=3 tag=tagMeadow
//     area region=1 layer=1 id=3 at=0,0 size=128,128
//     quest file=quests/first.qst
//     spawn region=1 at=10,0,10 turn=0
// clang-format on
bool ReadWorldFile(const std::string& name, World& world);
bool ReadWorldText(std::string_view text, const std::string& name, World& world);  // the name is for the log

}  // namespace GAME
