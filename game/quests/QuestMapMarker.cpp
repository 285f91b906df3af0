/*
 * Turns the quest tasks named in an object's record into map entries. Load keeps the tasks, an
 * optional area texture and a range; AppendDetailMapData then looks the tasks up anew at each
 * call, so the map follows the quests without being told of changes. The texture belongs to the
 * marker, from Load to its destructor.
 */
#include "game/quests/QuestMapMarker.h"

#include <algorithm>
#include <numbers>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/map/MinimapGameNugget.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordNumbers.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"

namespace GAME {

QuestMapMarker::~QuestMapMarker() {
    if (m_area) gEngine->GetGraphicsEngine()->UnloadTexture(m_area);
}

void QuestMapMarker::Load(const LoadTable& record) {
    constexpr unsigned kMaxTasks = 10;
    for (unsigned i = 1; i <= kMaxTasks; ++i) {
        std::string quest = ReadNumbered(record, "questFile", i);
        // The first empty number ends the list: if 1 and 3 are filled in but 2 isn't, only the
        // first task is kept.
        if (quest.empty()) break;
        NormalizePathInPlace(quest);
        m_tasks.push_back({quest, static_cast<unsigned>(record.GetInt("taskUID" + std::to_string(i)))});
    }
    // Without tasks nothing is ever shown, so no texture is loaded either.
    if (m_tasks.empty()) return;

    const std::string area = record.GetString("areaBitmap");
    if (!area.empty()) m_area = gEngine->GetGraphicsEngine()->LoadTexture(area);
    m_isAreaRotated = record.GetBool("areaRotate");
    // The record gives degrees: 90 becomes about 1.571.
    m_areaRotation = record.GetFloat("areaRotation") * std::numbers::pi_v<float> / 180;
    m_areaOffsetX = static_cast<float>(record.GetInt("areaOffsetX"));
    m_areaOffsetY = static_cast<float>(record.GetInt("areaOffsetY"));
    const float range = record.GetFloat("markerRange");
    // Kept squared to compare with LengthSquared() without a root: a range of 20 is stored as 400.
    m_rangeSquared = range * range;
}

bool QuestMapMarker::IsInRange(const WorldCoords& place) const {
    // With no range, or no main player yet, each place counts as in range.
    const Player* player = m_rangeSquared > 0 ? gGameEngine->GetMainPlayer() : nullptr;
    return !player || (player->GetCoords() - place).LengthSquared() <= m_rangeSquared;
}

bool QuestMapMarker::AppendDetailMapData(const WorldCoords& place, const std::wstring& name,
                                         std::vector<MinimapGameNugget>& out) const {
    if (m_tasks.empty() || !IsInRange(place)) return false;
    std::vector<const Quest2*> quests;
    for (const auto& [questName, uid] : m_tasks) {
        const Quest2* quest = Singleton<Quest2Repository>::Get()->GetQuest(questName);
        const Quest2Task* task = quest ? quest->GetTaskByUid(uid) : nullptr;
        // Two running tasks of one quest list it once. A task that is blocked on a client doesn't
        // count as in progress.
        if (task && task->InProgress(false) && std::ranges::find(quests, quest) == quests.end())
            quests.push_back(quest);
    }
    if (quests.empty()) return false;

    if (m_area) {
        MinimapGameNugget& area = out.emplace_back();
        area.kind = MinimapGameNugget::kQuestArea;
        area.position = place;
        area.texture = m_area;
        area.rotate = m_isAreaRotated;
        area.rotation = m_areaRotation;
        area.offsetX = m_areaOffsetX;
        area.offsetY = m_areaOffsetY;
    }
    // The reference to the area entry must not be used from here on, since growing the vector may
    // move its elements.
    MinimapGameNugget& text = out.emplace_back();
    text.kind = MinimapGameNugget::kQuestText;
    text.position = place;
    text.label = name;
    for (const Quest2* quest : quests) text.label += L"\n{^y}" + quest->GetName();
    return true;
}

}  // namespace GAME
