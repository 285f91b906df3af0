#include "game/inventory/EquipmentCtrl.h"

#include <iterator>

namespace GAME {

// By location.
constexpr const char* kLocationTags[] = {
    "tagSlotUnknown",  "tagSlotHead",  "tagSlotNeck",  "tagSlotChest",     "tagSlotLegs",
    "tagSlotFeet",     "tagSlotRing1", "tagSlotRing2", "tagSlotHands",     "tagSlotRightHand",
    "tagSlotLeftHand", "tagSlotRelic", "tagSlotWaist", "tagSlotShoulders", "tagSlotMedal",
};

std::string EquipmentCtrl::GetEquipmentLocationTag(EquipmentCtrlLocation location) {
    const unsigned index = static_cast<unsigned>(location);
    return kLocationTags[index < std::size(kLocationTags) ? index : 0];
}

}  // namespace GAME
