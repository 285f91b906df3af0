#pragma once

#include <string>

#include "engine/geometry/Geometry.h"
#include "engine/geometry/WorldPosition.h"

namespace GAME {

// What a player would have seen or heard in this frame, kept for tests and hosts.
struct Cue {
    enum class Kind { Sound, Effect, Disturbance, Decal };

    Kind kind = Kind::Sound;
    std::string name;
    WorldVec3 position;
    unsigned objectId = 0;
};

enum class CinematicTextType {
    General = 0,
    Achievement = 1,
    Formula = 2,
    Faction = 3,
    Devotion = 4,
    Bonus = 5,  // lore, heroes and bosses
    QuestObjective = 6,
};

// A large text in the middle of the screen.
struct CinematicText {
    std::wstring title;
    std::wstring text;
    CinematicTextType type = CinematicTextType::General;
    Color color;
};

}  // namespace GAME
