/*
 * Hands out one shared decal type per name; map nodes never move, so the returned pointers stay
 * valid as more are added.
 */
#include "engine/effects/DecalTypeManager.h"

namespace GAME {

DecalType* DecalTypeManager::Load(const std::string& name) {
    return name.empty() ? nullptr : &m_types.try_emplace(name, DecalType{name}).first->second;
}

}  // namespace GAME
