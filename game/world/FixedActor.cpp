/*
 * Gives usable objects their shared geometry and naming: how near a user must be, which side he is
 * on and what the label says.
 */
#include "game/world/FixedActor.h"

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/world/World.h"

namespace GAME {

REGISTER_CLASS(FixedActor, Actor)

void FixedActor::Load(const LoadTable& record) {
    Actor::Load(record);
    m_usableRange = record.GetFloat("usableRange", kDefaultUsableRange);
}

// Measures between centres, so both radii count: with radii of 0.5 and 0.5 and the default range
// of 1, the limit is 3 metres, inclusive.
bool FixedActor::IsNearEnough(const Actor& user) const {
    constexpr float kSlack = 1;  // metres
    return World::GetDistance(user.GetCoords(), GetCoords()) <= GetUsableRange(user.GetRadius()) + kSlack;
}

WorldVec3 FixedActor::GetPlaceOnFloor() const {
    WorldVec3 place = GetCoords();
    place.PutOnFloor();
    return place;
}

bool FixedActor::IsAtFront(const WorldVec3& place) const {
    // Only the sign matters, so the offset needs no normalizing.
    return (place - GetCoords()).Dot(GetCoords().GetForward()) > 0;
}

std::wstring FixedActor::Describe(const std::string& nameTag, bool highlight, const wchar_t* separator,
                                  const std::string& lockedTag) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring name = texts.Localize("SimpleStringFormat", nameTag);
    // Highlighting wins: the locked text is then left out.
    if (highlight) return L"^y" + name;
    return lockedTag.empty() ? name : name + separator + texts.Localize("SimpleStringFormat", lockedTag);
}

}  // namespace GAME
