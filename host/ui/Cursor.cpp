#include "host/ui/Cursor.h"

#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentCtrl.h"
#include "game/inventory/cursors/CursorHandlerHotSlotOption.h"
#include "game/items/Item.h"
#include "game/player/Player.h"

namespace GAME::sample {

void Cursor::PickUp(Item& item) {
    if (Begin(item.CreatePrimaryCursorHandler(gGameEngine->GetMainPlayer()), item)) m_handler->PrimaryInitialize();
}

void Cursor::Use(Item& item) {
    if (Begin(item.CreateSecondaryCursorHandler(gGameEngine->GetMainPlayer()), item)) m_handler->SecondaryInitialize();
}

bool Cursor::Begin(std::unique_ptr<CursorHandler> handler, const Item& item) {
    m_handler = std::move(handler);
    if (!m_handler) return false;
    m_handler->SetPlayer(gGameEngine->GetMainPlayer());
    m_handler->SetSource(ItemSource::Inventory);

    bool isInSecondSet = false;
    const EquipmentCtrlLocation worn =
        m_handler->GetEquipmentCtrl()->GetEquippedLocation(item.GetObjectId(), isInSecondSet);
    if (worn == EquipmentCtrlLocation::None) {
        m_handler->SetId(item.GetObjectId());
    } else {
        m_handler->SetEquipId(worn, item.GetObjectId());
    }
    return true;
}

void Cursor::PickUpSkill(unsigned skillId) {
    m_handler = std::make_unique<CursorHandlerHotSlotOption>();
    m_handler->SetPlayer(gGameEngine->GetMainPlayer());
    m_handler->SetId(skillId);
}

void Cursor::Update() {
    if (m_handler) m_handler->Update();
    if (IsEmpty()) m_handler.reset();
}

}  // namespace GAME::sample
