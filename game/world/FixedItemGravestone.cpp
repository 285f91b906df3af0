/*
 * Shows a grave that fades in, serves its owner once and dissolves. InitialUpdate plays the
 * appearance and looks up an owner if none is set. Removal starts from RequestToUse or, when the
 * game engine no longer validates the grave, from UpdateSelf. Both go through StartRemoving, after
 * which UpdateSelf counts down and destroys the object.
 */
#include "game/world/FixedItemGravestone.h"

#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/effects/PFxManager.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(FixedItemGravestone, FixedItem)

void FixedItemGravestone::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_closeLook.Load(record, "close");
    m_openLook.Load(record, "open");
    m_dissolveTime = BoundMs(record.GetInt("dissolveTimeMS"));
    m_graveEffect = record.GetString("GraveEffect");
}

bool FixedItemGravestone::PreLoad(bool wait) {
    if (!FixedItem::PreLoad(wait)) return false;
    m_closeLook.PreLoad(wait);
    m_openLook.PreLoad(wait);
    return true;
}

void FixedItemGravestone::InitialUpdate() {
    FixedItem::InitialUpdate();
    PlayAnim(false);
    if (GetOwner() == 0) SetOwner(gGameEngine->GetGravestoneOwner(GetObjectId()));
}

void FixedItemGravestone::PlayAnim(bool closing) {
    const float seconds = static_cast<float>(m_dissolveTime) * 0.001f;
    constexpr const char* kTexture = "System/Textures/Cloud.tex";
    if (closing)
        GetMeshInstance()->BeginDissolve(255, 255, 255, seconds, kTexture, true);
    else
        GetMeshInstance()->BeginUnDissolve(255, 255, 255, seconds, kTexture, true);
    // The open look belongs to the grave's appearance, the close look to its removal.
    StateLook& look = closing ? m_closeLook : m_openLook;
    look.PlaySound(*this);
    look.PlayClip(*this);
}

std::wstring FixedItemGravestone::GetGameDescription(bool, bool) const {
    return LocalizationManager::Instance().Localize("tagGrave01", gGameEngine->GetPlayerName(GetOwner()));
}

void FixedItemGravestone::RequestToUse(unsigned characterId) {
    if (GetOwner() == 0 || characterId != GetOwner()) return;
    const bool isAuthority = gGameEngine->GetPlayerManagerServer();
    // Other machines skip the redemption but still remove the grave.
    if (isAuthority || characterId == gGameEngine->GetPlayerId())
        gGameEngine->PlayerExperienceRedemption(characterId, isAuthority);
    StartRemoving();
    gGameEngine->GetNetworkInterface()->DestroyGravestone(GetObjectId());
    if (const auto* owner = ObjectManager::GetObject<Character>(characterId))
        owner->GetPFxManager().OneShotParticleEffect(m_graveEffect, "");
    // Without an owner, a second use returns at the top, and IsOfInterest is false while the grave
    // still dissolves.
    SetOwner(0);
}

void FixedItemGravestone::StartRemoving() {
    // Only the first call counts; a repeat would restart the animation and the countdown.
    if (std::exchange(m_removing, true)) return;
    PlayAnim(true);
    // One second longer than the dissolve, so that it can end before the object goes: 2000 ms give
    // 3000.
    m_removeCountdown = m_dissolveTime + 1000;
}

void FixedItemGravestone::UpdateSelf(int elapsedMs) {
    FixedItem::UpdateSelf(elapsedMs);
    // Nothing here may touch the object after DestroyObject, hence the return.
    if (m_removing && m_removeCountdown <= 0) return ObjectManager::DestroyObject(this);
    if (!m_removing && !gGameEngine->ValidateGravestone(GetObjectId())) StartRemoving();
    if (m_removing) m_removeCountdown -= elapsedMs;
}

}  // namespace GAME
