/*
 * Holds what the kinds of hot-slot options share: identity, the countdown of the active display,
 * access to the player's controller and the saved type. Subclasses add their own content through
 * HasSameContent and the functions for saves.
 */
#include "game/inventory/hotslots/HotSlotOption.h"

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

bool HotSlotOption::operator==(const HotSlotOption& other) const {
    // HasSameContent comes last because it counts on equal type and player. The active delay isn't
    // compared.
    return m_storedType == other.m_storedType && m_player == other.m_player && HasSameContent(other);
}

void HotSlotOption::DeepCopy(const HotSlotOption* source) {
    if (!source) return;
    m_player = source->m_player;
    m_storedType = source->m_storedType;
}

void HotSlotOption::Update(int elapsedMs) {
    // May end below zero, as 30 - 50 = -20; IsActiveDelay treats that as over.
    if (m_activeDelayMs > 0) m_activeDelayMs -= elapsedMs;
}

ControllerPlayer* HotSlotOption::GetController() const {
    return m_player ? m_player->GetControllerAs<ControllerPlayer>() : nullptr;
}

PlayerInventoryCtrl* HotSlotOption::GetInventoryCtrl() const {
    ControllerPlayer* controller = GetController();
    return controller ? &controller->GetInventoryCtrl() : nullptr;
}

float HotSlotOption::GetShareElapsed(int remainingMs, int totalMs) {
    // With 500 of 2000 ms remaining, this gives 0.75. The casts prevent an integer division.
    return totalMs == 0 ? 0 : 1 - static_cast<float>(remainingMs) / static_cast<float>(totalMs);
}

void HotSlotOption::StreamProperties(IOStream* stream) {
    auto type = static_cast<unsigned>(m_storedType);
    // When reading, the type has already been consumed to choose the class.
    if (!stream->IsReading()) stream->Stream("storedType", type);
}

void HotSlotOption::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(static_cast<uint32_t>(m_storedType));
}

}  // namespace GAME
