/*
 * Resolves the player behind the cursor from a stored object id, and from that player the
 * controller with its bags and equipment, passing null along at each step. Nothing is cached, so
 * derived handlers have to test a getter's result on each use. The rest is shared behaviour for
 * those handlers: a default for Escape, loading the activation sound, and drawing a picture
 * centred on the display position.
 */
#include "game/inventory/cursors/CursorHandler.h"

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsTexture.h"
#include "engine/objects/ObjectManager.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

void CursorHandler::SetPlayer(Player* player) { m_playerId = player ? player->GetObjectId() : 0; }
Player* CursorHandler::GetPlayer() const { return ObjectManager::GetObject<Player>(m_playerId); }

ControllerPlayer* CursorHandler::GetPlayerCtrl() const {
    const Player* player = GetPlayer();
    return player ? player->GetControllerAs<ControllerPlayer>() : nullptr;
}

PlayerInventoryCtrl* CursorHandler::GetInventoryCtrl() const {
    ControllerPlayer* controller = GetPlayerCtrl();
    return controller ? &controller->GetInventoryCtrl() : nullptr;
}

EquipmentCtrl* CursorHandler::GetEquipmentCtrl() const {
    ControllerPlayer* controller = GetPlayerCtrl();
    return controller ? &controller->GetEquipmentCtrl() : nullptr;
}

bool CursorHandler::Escape() {
    // The result of Cancel is dropped, so this reports true even when there was no room to put the
    // item back.
    Cancel();
    return true;
}

void CursorHandler::LoadActivationSound(const std::string& record) {
    m_activationSound.SetRecord(record);
    m_activationSound.PreLoad();
}

void CursorHandler::RenderPicture(GraphicsCanvas& canvas, GraphicsTexture* picture, bool scaled) const {
    constexpr Color kUntinted{1, 1, 1, 1};
    if (!picture) return;
    const GraphicsEngine& graphics = *gEngine->GetGraphicsEngine();
    const Rect source{0, 0, static_cast<float>(picture->GetWidth()), static_cast<float>(picture->GetHeight())};
    Rect destination = scaled && graphics.IsUIScalingEnabled() ? graphics.GetUIScaledRect(source) : source;
    // Centring uses the size after scaling. A 64 by 32 picture drawn unscaled at (100, 100) starts
    // at (68, 84).
    destination.x = m_displayPosition.x - destination.width / 2;
    destination.y = m_displayPosition.y - destination.height / 2;
    canvas.RenderRect(destination, source, picture, kUntinted);
}

}  // namespace GAME
