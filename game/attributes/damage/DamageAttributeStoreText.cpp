#include "game/attributes/damage/DamageAttributeStore.h"

namespace GAME {

void DamageAttributeStore::CreateText(TextList&, TextList&, unsigned, bool, bool) const {}

void DamageAttributeStore::CreateNextText(TextList&, TextList&, unsigned, unsigned, bool) const {}

void DamageAttributeStore::ProcessText(unsigned, unsigned, unsigned) const {}

}  // namespace GAME
