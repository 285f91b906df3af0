#include "game/world/FixedActor.h"

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"

namespace GAME {

REGISTER_CLASS(FixedActor, Actor)

void FixedActor::Load(const LoadTable& record) {
    Actor::Load(record);
    m_usableRange = record.GetFloat("usableRange", kDefaultUsableRange);
}

bool FixedActor::IsAtFront(const WorldVec3& place) const {
    return (place - GetCoords()).Dot(GetCoords().GetForward()) > 0;
}

std::wstring FixedActor::Describe(bool highlight, const wchar_t* separator, const std::string& lockedTag) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring name = texts.Localize("SimpleStringFormat", GetDescriptionTag());
    if (highlight) return L"^y" + name;
    return lockedTag.empty() ? name : name + separator + texts.Localize("SimpleStringFormat", lockedTag);
}

}  // namespace GAME
