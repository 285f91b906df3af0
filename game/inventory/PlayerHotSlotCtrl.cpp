/*
 * Saves the hot slot bar as empty slots, and on loading reads past the stored ones to keep the
 * stream in step.
 */
#include "game/inventory/PlayerHotSlotCtrl.h"

#include "engine/data/CheckedStream.h"

namespace GAME {

namespace {

constexpr unsigned kEmptySlot = ~0u;

unsigned GetNumSavedSlots(unsigned version) { return version == 2 ? 23 : version == 3 ? 25 : 36; }

}  // namespace

void PlayerHotSlotCtrl::WriteProperties(CheckedWriter& writer) const {
    // The version ~0u selects the last case, 36 slots.
    for (unsigned i = 0; i < GetNumSavedSlots(~0u); ++i) writer.WriteUInt32(kEmptySlot);
}

void PlayerHotSlotCtrl::ReadProperties(CheckedReader& reader, unsigned version) {
    for (unsigned i = 0; i < GetNumSavedSlots(version); ++i) reader.ReadUInt32();
}

}  // namespace GAME
