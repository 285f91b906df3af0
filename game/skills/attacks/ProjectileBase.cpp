/*
 * Registers the projectile class as a kind of Actor.
 */
#include "game/skills/attacks/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(ProjectileBase, Actor)

}  // namespace GAME
