#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;
class Skill;

// The expanding front of a radius attack. It moves out from a centre and hits the targets that were within the radius
// when it started.
struct RadiusAttackState {
    int elapsed = 0;     // ms
    int msPerMetre = 1;  // 0: the front covers the whole radius at once
    float radius = 0;    // metres
    WorldCoords centre;
    std::vector<unsigned> pendingTargets;  // not yet reached by the front
    unsigned weapon1 = 0, weapon2 = 0;     // of the blow that started it

    // Starts the front at `from`, with the radius and time of the skill's current level.
    void Start(const Skill&, const Character& caster, const WorldCoords& from);
    std::vector<unsigned> Advance(int elapsedMs);  // returns the targets now reached; drops missing ones
};

// Shows the attack's growing ring and the effect at its centre, each if the skill has one.
void ShowRadiusAttack(const Skill&, const WorldCoords& centre, float radius, int msPerMetre, const std::string& effect,
                      bool fast);

}  // namespace GAME
