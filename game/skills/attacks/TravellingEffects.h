#pragma once

#include <string>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// The trail, entity and sound of something that a skill sends across the ground. The skill must call `End`.
class TravellingEffects {
public:
    struct Records {
        std::string trail, entity, sound;  // empty: none
    };

    void Start(const Records&, const WorldCoords&);
    void MoveTo(const WorldCoords&) const;
    void Span(const WorldVec3& left, const WorldVec3& right) const;  // stretches the trail between two corners
    void End(int fadeMs) const;

private:
    unsigned m_trailId = 0, m_entityId = 0, m_soundId = 0;
};

}  // namespace GAME
