/*
 * Turns a spot on the ground, or an entity, into the calls that a mouse click or a slot key makes
 * on the main player's controller. Both kinds of input first tell the controller what lies under
 * the pointer and only then trigger the action. Bare ground is object id 0. The player and her
 * controller are fetched anew for each call, so nothing is kept here between frames.
 */
#include "host/hero/Input.h"

#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/world/scenery/Destructible.h"

namespace GAME::sample {
namespace {

// Skills take their target from what is under the pointer, not from the click.
void PointAt(const WorldVec3& place, unsigned objectId) {
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    const unsigned playerId = gGameEngine->GetPlayerId();
    // A destructible thing counts as a foe whatever the factions say, so that it can be attacked
    // too.
    const bool isFoe = factions.IsFoe(playerId, objectId, false) || ObjectManager::GetObject<Destructible>(objectId);
    // Passing 0 for anything else keeps an enemy from an earlier click from remaining the target.
    GetController().SetCombatEnemy(isFoe ? objectId : 0);
    const bool isAlly = objectId != playerId && factions.IsFriend(playerId, objectId);
    GetController().SetCombatAlly(isAlly ? objectId : 0);
    GetController().SetMouseRepeatData(objectId, place);
}

void ClickAt(const WorldVec3& place, unsigned objectId) {
    PointAt(place, objectId);
    GetController().HandleActionFromMouse(/*moveOnly=*/false, /*primary=*/true, /*standStill=*/false, /*second=*/false,
                                          place, objectId);
}

}  // namespace

Player& GetPlayer() { return *gGameEngine->GetMainPlayer(); }
ControllerPlayer& GetController() { return *GetPlayer().GetControllerAs<ControllerPlayer>(); }

void Click(const WorldVec3& ground) { ClickAt(ground, 0); }
void Click(const Entity& thing) { ClickAt(thing.GetCoords(), thing.GetObjectId()); }

void PressSlotKey(unsigned slot, const Entity& underPointer) {
    // This has to come before the slot is activated, since its skill reads the target set here.
    PointAt(underPointer.GetCoords(), underPointer.GetObjectId());
    GetPlayer().GetPlayerHotSlotCtrl().ActivateHotSlot(slot, /*targetingOnly=*/false);
}

}  // namespace GAME::sample
