// The default handling of a player's requests: moving, NPCs, objects and items.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/Item.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/items/ItemTypes.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/commands/PetCommands.h"
#include "game/player/controller/ControllerPlayerState.h"
#include "game/world/FixedActor.h"

namespace GAME {

namespace {

// Moves a clicked point along the camera's line of sight down to the player's height: a click on a cliff or a roof
// means the ground behind it.
WorldVec3 LowerAlongSight(const WorldVec3& place, const WorldVec3& player) {
    // The vector runs from the camera to the clicked point. When it is level or rises, following
    // it further can't bring the point down, and a level one would divide by zero below, so the
    // place is returned as it is.
    const Vec3 sight = (place - gGameEngine->GetCamera()->GetCoords()).Normalized();
    if (sight.y >= 0) return place;
    WorldVec3 lower = place;
    // The factor is the height to lose divided by the loss per metre of sight. With a place 6 m
    // above the player and sight.y at -0.6, it is -6 / -0.6 = 10: the point slides 10 m along the
    // sight, drops 6 m and lands 8 m further away horizontally.
    lower.Translate(sight * ((player - place).y / sight.y));
    return lower;
}

}  // namespace

// The object goes into the ally slot of the state's data, because GetGoal reads it back from
// there. The order has skill 0, as a walk does, and differs from one by its target.
void ControllerPlayerState::SetObjectState(const char* state, unsigned objectId, const WorldVec3& moveTo) {
    GetOrders().Accept(GetOrders().Make(/*skillId=*/0, objectId, moveTo, /*standStill=*/false));
    SetState(state, {/*enemyId=*/0, objectId, /*skillId=*/0, moveTo});
}

// --- Moving ----------------------------------------------------------------------------------------------------------

void ControllerPlayerState::SetMoveState(const PlayerOrder& walk, const WorldVec3& moveTo) {
    // The accepted order keeps the place that was asked for, while the state gets the end of the
    // path, which may be another point.
    GetOrders().Accept(walk);
    SetState("MoveTo", {/*enemyId=*/0, /*allyId=*/0, /*skillId=*/0, moveTo});
}

// A failed search changes neither the state nor the orders, so the caller can go on to try another
// point.
bool ControllerPlayerState::TryMoveTo(const Player& player, const PlayerOrder& walk, const WorldVec3& place) {
    WorldVec3 end;
    if (player.FindPath(place, 0, end) != PathResult::Found) return false;
    SetMoveState(walk, end);
    return true;
}

// Tries up to three goals and takes the first with a path: the place itself, the place lowered
// along the sight, and a point on the straight way there. If none works, the player simply goes on
// with what he was doing.
void ControllerPlayerState::DefaultRequestMoveAction(const PlayerOrder& walk) {
    constexpr float kMinStep = 1, kMinStepOnTheWay = 0.5f;  // metres; shorter moves are ignored
    constexpr float kThere = 0.025f;
    Player* player = GetCharacter();
    WorldVec3 place = walk.place;
    if (!player || walk.standStill || !place.GetRegion()) return;
    Vec3 step = place - player->GetCoords();
    const float rise = step.y;
    step.y = 0;
    // Height was removed first, so a click far up a wall but close by still counts as short. A
    // step of 0.7 m is ignored when the player stands, but corrects his course when he is moving.
    // The negated comparison also turns away a length that is not a number.
    if (!(step.Length() >= (player->GetMovementManager().IsMoving() ? kMinStepOnTheWay : kMinStep))) return;
    // Such a player is set down at the place directly: no path is searched, no order accepted and
    // no state changed.
    if (player->AlwaysWarps()) {
        player->StopMoving();
        return player->SetPathPosition(place);
    }
    if (player->AlreadyThere(place, kThere)) return;

    WorldVec3 end;
    const PathResult result = player->FindPath(place, 0, end);
    if (result == PathResult::Found) return SetMoveState(walk, end);
    // Only a click above the player can have hit a cliff or a roof, so only then is it lowered.
    // The lowered point replaces `place`, which means that the straight attempt below starts from
    // it as well.
    if (rise > 0 && (result == PathResult::TooLong || result == PathResult::NoPath)) {
        place = LowerAlongSight(place, player->GetCoords());
        if (TryMoveTo(*player, walk, place)) return;
    }
    WorldVec3 straight;
    // The point found here still needs a path of its own, hence another TryMoveTo. A point where
    // the player already stands is skipped, as it would start a walk to nowhere.
    if (NavManager::Get()->FindStraightMovePoint(player->GetCoords(), place, straight) &&
        !player->AlreadyThere(straight, kThere)) {
        TryMoveTo(*player, walk, straight);
    }
}

// --- NPCs and objects ------------------------------------------------------------------------------------------------

void ControllerPlayerState::DefaultRequestNpcAction(bool standStill, const Npc& npc) {
    constexpr float kTalkingDistance = 3;  // metres between them
    Player* player = GetCharacter();
    if (!player) return;
    const unsigned npcId = npc.GetObjectId();
    // This order serves only to ask whether the NPC may be dealt with now. If not, Admit has kept
    // or dropped it, and nothing more may happen here. SetObjectState makes the order that is
    // finally accepted.
    if (!Admit(GetOrders().Make(/*skillId=*/0, npcId, npc.GetCoords(), standStill))) return;
    // Tested before `standStill`, which forbids walking to the NPC but not talking to one within 3
    // m.
    if (player->NearTarget(npcId, kTalkingDistance)) return SetObjectState("TalkToNpc", npcId);
    if (standStill) return;
    const WorldVec3 moveTo = player->GetMoveToPoint(npcId, 0, npc.GetCoords());
    if (moveTo.GetRegion() && player->CanMoveTo(moveTo)) SetObjectState("MoveToNpc", npcId, moveTo);
}

// Unlike the NPC handler, this one doesn't ask Admit, so a new click takes effect at once. Repeats
// from a held button are ignored, or they would set the state again and again.
void ControllerPlayerState::DefaultRequestInteractableAction(const FixedActor& object) {
    Player* player = GetCharacter();
    if (!player || GetController()->IsCommandRepeated()) return;
    const unsigned objectId = object.GetObjectId();
    const float range = object.GetUsableRange(player->GetRadius());
    if (World::GetDistance(player->GetCoords(), object.GetCoords()) <= range)
        return SetObjectState("UseFixedItem", objectId);

    // The object's own choice may lie in a wall, and the floor nearest to it behind that.
    const NavManager& navigation = *NavManager::Get();
    WorldVec3 moveTo = player->GetMoveToPoint(objectId, 0, object.GetCoords());
    // A point off the mesh or without a way to it is replaced by a search towards the object
    // itself, which is given the usable range.
    if (!navigation.IsPointOnPathMesh(moveTo) || !player->CanMoveTo(moveTo))
        navigation.FindPath(player->GetCoords(), object.GetCoords(), range, moveTo);
    moveTo.PutOnFloor();
    if (moveTo.GetRegion()) SetObjectState("MoveToFixedItem", objectId, moveTo);
}

// --- Items on the ground ---------------------------------------------------------------------------------------------

void ControllerPlayerState::DefaultRequestItemAction(bool standStill, const WorldVec3& clicked, const Item& item) {
    Player* player = GetCharacter();
    if (!player || GetController()->IsCommandRepeated() || !item.IsInWorld()) return;
    // The item's own position is preferred, and the clicked point stands in when that has no
    // region. The check below therefore fails only if both are outside the world.
    const WorldVec3& place = item.GetCoords().GetRegion() ? item.GetCoords() : clicked;
    if (!place.GetRegion()) {
        gEngine->Log(kLogFailure, "Player tried to pick up item when item and mouse position had no valid region");
        return;
    }
    // True means that the click is settled, even if nothing was started. The drop location is
    // tried only after false, which can't happen when the player stands still.
    if (MoveAndPickUpItem(*player, place, item, !standStill)) return;
    if (const WorldVec3& dropped = item.GetAltPickUpLocation(); dropped.GetRegion())
        MoveAndPickUpItemAlternate(*player, dropped, item);
}

bool ControllerPlayerState::MoveAndPickUpItem(Player& player, const WorldVec3& place, const Item& item, bool mayWalk) {
    constexpr float kArm = 1;  // metres
    const unsigned itemId = item.GetObjectId();
    // With radii of 0.5 m and 0.2 m the reach is 0.5 + 0.2 + 1 = 1.7 m, and exactly 1.7 m still
    // counts.
    const float reach = player.GetRadius() + item.GetRadius() + kArm;
    if (reach >= World::GetDistance(player.GetCoords(), place)) {
        SetObjectState("PickupItem", itemId);
        return true;
    }
    // Reported as settled, or the caller would go on to the alternate location and walk there
    // after all.
    if (!mayWalk) return true;
    const WorldVec3 moveTo = player.GetMoveToPoint(itemId, 0, place);
    if (moveTo.GetRegion()) {
        SetObjectState("MoveToItem", itemId, moveTo);
    } else if (item.GetItemType() == Item_Type::QuestItem) {
        SetObjectState("PickupItem", itemId);  // a quest never fails because an item fell behind a wall
    } else {
        return false;
    }
    return true;
}

// The fallback for an item that has rolled out of reach: the player goes to where it was dropped.
bool ControllerPlayerState::MoveAndPickUpItemAlternate(Player& player, const WorldVec3& place, const Item& item) {
    constexpr float kArm = 2, kFarFromPlace = 4;  // metres
    const unsigned itemId = item.GetObjectId();
    const float reach = player.GetRadius() + kArm;
    WorldVec3 floor = place;
    floor.PutOnFloor();
    const WorldVec3& own = player.GetCoords();
    // The drop point may hang above the floor, so the nearer of the two counts. With a radius of
    // 0.5 m the reach is 2.5 m: a player 1 m beside a point 3 m up is about 3.2 m from it, but 1 m
    // from the floor below, and picks the item up.
    if (reach >= std::min(World::GetDistance(own, place), World::GetDistance(own, floor))) {
        SetObjectState("PickupItem", itemId);
        return true;
    }
    if (floor.GetRegion() && player.CanMoveTo(floor)) {
        SetObjectState("MoveToItem", itemId, floor);
        return true;
    }
    const WorldVec3 straight = player.GetMovementManager().GetStraightMoveToPoint(floor);
    // The straight way may end early at an obstacle. An end further than the reach plus 4 m from
    // the floor point, 6.5 m for a radius of 0.5 m, is too far off to count as having got there.
    if (!straight.GetRegion() || World::GetDistance(straight, floor) > reach + kFarFromPlace) return false;
    // If the player is already this close to the end of the straight way, walking would gain
    // nothing, so he takes the item from where he is.
    if (reach > World::GetDistance(own, straight)) {
        SetObjectState("PickupItem", itemId);
    } else {
        SetObjectState("MoveToItem", itemId, straight);
    }
    return true;
}

// Handed to the controller as an action, without a change of state or an accepted order.
void ControllerPlayerState::EngageNpc(unsigned npcId, bool first, bool second) {
    m_controller.HandleAction(new EngageNpcAction(m_controller.GetParentId(), npcId, first, second));
}

// --- Carried items and pets ------------------------------------------------------------------------------------------

// A stun or a knockdown takes a dead player out of "Dead", so the state alone doesn't tell whether the player lives.
static Player* IfAlive(Player* player) { return player && player->IsAlive() ? player : nullptr; }

// True means that a command was queued, not that the item has been used.
bool ControllerPlayerState::DefaultRequestUseItemAction(unsigned itemId, ItemSource source, bool destroy) {
    Player* player = IfAlive(GetCharacter());
    if (!player || itemId == 0) return false;
    player->Enqueue(new UseItemConfigCmd(player->GetObjectId(), itemId, source, destroy));
    return true;
}

bool ControllerPlayerState::DefaultRequestUseItemOnAction(unsigned itemId, unsigned targetId, ItemSource source) {
    Player* player = IfAlive(GetCharacter());
    if (!player || itemId == 0 || targetId == 0) return false;
    ItemReplicaInfo record;
    // If the item can't be found under this id, the record stays as constructed and the command is
    // queued all the same.
    if (const Item* item = ObjectManager::GetObject<Item>(itemId)) item->GetItemReplicaInfo(record);
    player->Enqueue(new UseItemOnConfigCmd(player->GetObjectId(), itemId, record, targetId, source,
                                           ObjectManager::CreateObjectID()));
    return true;
}

bool ControllerPlayerState::DefaultRequestReleasePetAction(unsigned petId) {
    Player* player = IfAlive(GetCharacter());
    if (!player) return false;
    player->Enqueue(new ReleasePetConfigCmd(player->GetObjectId(), petId));
    return true;
}

}  // namespace GAME
