#pragma once

#include <string>

#include "engine/world/Actor.h"
#include "game/quests/QuestMapMarker.h"

namespace GAME {

// A named area that exists only to be shown on the map: always, or while a quest leads there.
class AreaOfInterest : public Actor {
    GAME_CLASS(AreaOfInterest)
public:
    AreaOfInterest();

    void Load(const LoadTable&) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    float GetRadius() const override { return m_radius; }

private:
    std::string m_areaDescription;  // a tag
    float m_radius = 1;             // metres
    QuestMapMarker m_questMarker;
    bool m_isForQuestsOnly = false;
};

}  // namespace GAME
