#include "game/character/CharFxPak.h"

namespace GAME {

bool CharFxPak::LoadFromDatabase(const std::string&) { return false; }
void CharFxPak::PreLoad() {}
void CharFxPak::InitializeFxPak() {}
void CharFxPak::Enable(bool) {}
void CharFxPak::UnLoad() {}
unsigned CharFxPak::CalculateAllocatedMemory() const { return 0; }

}  // namespace GAME
