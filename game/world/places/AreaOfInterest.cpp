/*
 * Reads a radius, a label's tag and quest data from the record, and adds the area to the detail
 * map. In the editor it can also be seen in the level.
 */
#include "game/world/places/AreaOfInterest.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/map/MinimapGameNugget.h"

namespace GAME {

REGISTER_CLASS(AreaOfInterest, Actor)

// Visible only in the editor.
AreaOfInterest::AreaOfInterest() { SetVisibility(gEngine->IsEditor()); }

void AreaOfInterest::Load(const LoadTable& record) {
    Actor::Load(record);
    m_radius = record.GetFloat("radius", 1);
    m_areaDescription = record.GetString("AreaDescription");
    SetTintColor({1, 0.25f, 0.5f, 1});
    m_isForQuestsOnly = record.GetBool("questOnly");
    m_questMarker.Load(record);
}

void AreaOfInterest::InitialUpdate() {
    Actor::InitialUpdate();
    // The scale makes the radius visible to designers: a radius of 8 gives a scale of 8.
    if (gEngine->IsEditor()) SetScale(GetRadius());
}

void AreaOfInterest::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    const std::wstring label = LocalizationManager::Instance().Localize("SimpleStringFormat", m_areaDescription);
    // The quest marker is asked first. If it returns true, the plain icon is left out; with
    // "questOnly" it is left out in either case.
    if (m_questMarker.AppendDetailMapData(GetCoords(), label, out) || m_isForQuestsOnly) return;
    out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kAreaOfInterest, label));
}

}  // namespace GAME
