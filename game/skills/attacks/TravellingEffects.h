#pragma once

#include <string>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// What is seen and heard of something that a skill sends across the ground. Whoever sends it ends it.
class TravellingEffects {
public:
    struct Records {
        std::string trail, entity, sound;  // empty: none
    };

    void Start(const Records&, const WorldCoords&);
    void MoveTo(const WorldCoords&) const;
    void Span(const WorldVec3& left, const WorldVec3& right) const;  // between its two corners
    void End(int fadeMs) const;

private:
    unsigned m_trailId = 0, m_entityId = 0, m_soundId = 0;
};

}  // namespace GAME
