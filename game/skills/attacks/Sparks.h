#pragma once

#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Entity;
class Lightning;
class Skill;
class SkillProfile;
enum class GameTextClass : int;
struct GameTextLine;

// What skills share whose bolts go from one character to another.

// Picks one whom no spark has reached yet, and notes it. Null: there is none.
const Entity* PickSparkTarget(const std::vector<unsigned>& candidates, std::vector<unsigned>& reached);
WorldVec3 GetSparkPoint(const Entity& target);  // where a bolt ends

// Null when the skill has none, or that is no place.
Lightning* MakeBolt(const SkillProfile&, const WorldVec3& from, const WorldVec3& to, const WorldVec3& place);
bool HasBoltArrived(unsigned boltId);  // one that vanished has arrived, too
void ReleaseBolt(unsigned boltId);     // it runs to its end; one that has no end is destroyed

// The number and chance of sparks, at the present level or as far as the level after `level` changes them.
void WriteSparkText(const Skill&, GameTextClass, std::vector<GameTextLine>&);
void WriteNextSparkText(const Skill&, int level, GameTextClass, std::vector<GameTextLine>&);

}  // namespace GAME
