#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Character;
class Skill;

// The front of a radius attack. It runs out from a centre and reaches those who stood in its radius when it started.
struct RadiusAttackState {
    int elapsed = 0;     // ms
    int msPerMetre = 1;  // that the front takes; 0: it is everywhere at once
    float radius = 0;    // metres
    WorldCoords centre;
    std::vector<unsigned> pendingTargets;  // that the front hasn't reached

    // From the centre and with the radius and time of the skill's present level. Those whom an earlier front hasn't
    // reached yet are hit by the new one.
    void Start(const Skill&, const Character& caster, const WorldCoords& from);
    std::vector<unsigned> Advance(int elapsedMs);  // whom it reaches now; who is gone is forgotten
};

// Its growing ring, and an effect at the centre: each if there is one.
void ShowRadiusAttack(const Skill&, const WorldCoords& centre, float radius, int msPerMetre, const std::string& effect,
                      bool fast);

}  // namespace GAME
