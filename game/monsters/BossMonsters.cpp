/*
 * Registers the two bosses and the chains with their base classes.
 */
#include "game/monsters/BossMonsters.h"

namespace GAME {

REGISTER_CLASS(Ormenos, Monster)
REGISTER_CLASS(TyphonChained, Monster)
REGISTER_CLASS(TyphonChains, Actor)

}  // namespace GAME
