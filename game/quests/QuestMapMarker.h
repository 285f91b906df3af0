#pragma once

#include <string>
#include <vector>

namespace GAME {

class GraphicsTexture;
class LoadTable;
class WorldCoords;
struct MinimapGameNugget;

// Shows a world object on the map while one of the quest tasks that its record names is in progress. A member of that
// object.
class QuestMapMarker {
public:
    QuestMapMarker() = default;
    ~QuestMapMarker();
    QuestMapMarker(const QuestMapMarker&) = delete;
    QuestMapMarker& operator=(const QuestMapMarker&) = delete;

    void Load(const LoadTable&);
    // Lists the quests under the object's name. False if there is nothing to show.
    bool AppendDetailMapData(const WorldCoords&, const std::wstring& name, std::vector<MinimapGameNugget>&) const;

private:
    struct Task {
        std::string quest;
        unsigned uid;
    };

    bool IsInRange(const WorldCoords&) const;

    std::vector<Task> m_tasks;
    GraphicsTexture* m_area = nullptr;  // null: text alone
    bool m_isAreaRotated = false;
    float m_areaRotation = 0;  // radians
    float m_areaOffsetX = 0, m_areaOffsetY = 0;
    float m_rangeSquared = 0;  // 0: shown from everywhere
};

}  // namespace GAME
