#include "game/player/controller/ControllerPlayer.h"

#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(ControllerPlayer, ControllerAI)

ControllerPlayer::ControllerPlayer() {
    GetEquipmentCtrl().SetController(this);
    m_inventory.SetController(this);
}

void ControllerPlayer::PostParentAttached() {
    auto* player = ObjectManager::GetObject<Player>(GetParentId());
    GetEquipmentCtrl().SetParent(player);
    m_inventory.SetParent(player);
}

void ControllerPlayer::Update(int elapsedMs) {
    ControllerAI::Update(elapsedMs);
    m_inventory.Update(elapsedMs);
}

bool ControllerPlayer::UseItem(unsigned itemId, ItemSource source, bool destroy) {
    return GetExecutingState()->RequestUseItem(itemId, source, destroy);
}

// --- Gifts: an open window comes first -------------------------------------------------------------------------------

bool ControllerPlayer::GiveItemToPlayer(unsigned itemId) {
    return itemId != 0 && (GetEquipmentCtrl().AutoInsertItem(itemId) || m_inventory.AddItem(itemId, true));
}

bool ControllerPlayer::GiveArtifactToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    if (itemId != 0 && ui) ui->ArtifactReceived();
    return GiveItemToPlayer(itemId);
}

bool ControllerPlayer::GiveRecoveredItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return itemId != 0 && ((ui && ui->TakeRecoveredItem(itemId)) || GiveItemToPlayer(itemId));
}

bool ControllerPlayer::GiveDismantledItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return itemId != 0 && ((ui && ui->TakeDismantledItem(itemId)) || GiveItemToPlayer(itemId));
}

bool ControllerPlayer::GiveDismantledBonusItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return itemId != 0 && ((ui && ui->TakeDismantledBonusItem(itemId)) || GiveItemToPlayer(itemId));
}

// The window is also told of an item that couldn't be made.
bool ControllerPlayer::GiveTinkeredItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return (ui && ui->TakeTinkeredItem(itemId)) || GiveItemToPlayer(itemId);
}

}  // namespace GAME
