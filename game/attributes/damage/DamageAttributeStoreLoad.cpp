#include "game/attributes/damage/DamageAttributeStore.h"

namespace GAME {

void DamageAttributeStore_Equipment::Load(const LoadTable&, const LoadTable*, const LoadTable*, const LoadTable*,
                                          bool) {
    Clear();
}

void DamageAttributeStore_Skill::Load(const LoadTable&, float) { Clear(); }

void DamageAttributeStore_Min::Load(const LoadTable&) { Clear(); }

void DamageAttributeStore_Max::Load(const LoadTable&) { Clear(); }

}  // namespace GAME
