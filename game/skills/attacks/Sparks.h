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

// Helpers for skills whose bolts jump from one character to another.

// Picks a candidate that isn't in `reached` and adds it there. Returns null if there is none.
const Entity* PickSparkTarget(const std::vector<unsigned>& candidates, std::vector<unsigned>& reached);
WorldVec3 GetSparkPoint(const Entity& target);  // where a bolt ends
// The same for a bolt that starts at `from`. The result has no region if the target has left through a portal.
WorldVec3 GetSparkPoint(const Entity& target, const WorldVec3& from);

// Creates the skill's lightning at `place`. Returns null if the skill has none or it can't be added to the world.
Lightning* MakeBolt(const SkillProfile&, const WorldVec3& from, const WorldVec3& to, const WorldVec3& place);
bool HasBoltArrived(unsigned boltId);  // a bolt that no longer exists counts as arrived
void ReleaseBolt(unsigned boltId);     // lets the bolt finish; destroys one that never would

// The number and chance of sparks, at the current level, or what the level after `level` changes in them.
void WriteSparkText(const Skill&, GameTextClass, std::vector<GameTextLine>&);
void WriteNextSparkText(const Skill&, int level, GameTextClass, std::vector<GameTextLine>&);

}  // namespace GAME
