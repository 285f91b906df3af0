#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <string>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/CheckedStream.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/World.h"
#include "game/combat/CombatManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/network/Machines.h"
#include "tests/network/MarchesGame.h"

// What the games on several machines have in common.

namespace GAME {

constexpr char kPortal[] = "records/level art/riftgates/riftgate_personal.dbr";
constexpr int kMarchesX = 30, kIsleX = 2030;  // of two places in the world, in the regions 1 and 9

// As a reward or a save would: it is worn if its slot is free, and goes into the bags otherwise.
inline Item& Give(Player& player, const std::string& record) {
    Item* item = Item::CreateItem({.baseName = record, .seed = 7});
    player.GiveItemToCharacter(item, /*quiet=*/true);
    return *item;
}

inline float GetDistance(const Entity& entity, const WorldVec3& place) {
    return World::GetDistance(entity.GetCoords(), place);
}

inline size_t CountPlayers() { return gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame().size(); }

// Ids and makes of what the character wears.
inline std::string DescribeEquipment(const Character& character) {
    std::vector<unsigned> ids = character.GetAttachedItems();
    std::ranges::sort(ids);
    std::string text;
    for (const unsigned id : ids) {
        ItemReplicaInfo info;
        ObjectManager::GetObject<Item>(id)->GetItemReplicaInfo(info);
        text +=
            std::to_string(id) + " " + info.baseName + " " + std::to_string(info.seed) + " " + info.relicName + ", ";
    }
    return text;
}

// The id of a player in the list of players; also of one who isn't in this machine's regions.
inline unsigned GetPlayerIdOfHost(int host) {
    return gGameEngine->GetPlayerManagerClient()->GetPlayerIdFromHostId(host);
}

inline void Invite(Machine& machine, int leaderSeat, int invitedSeat, bool isAccepted) {
    if (machine.Is(leaderSeat))
        gGameEngine->InvitePlayerToParty(GetPlayerIdOfHost(invitedSeat), static_cast<int>(gGameEngine->GetPlayerId()));
    machine.Frames(5);
    EXPECT_EQ(gGameEngine->GetDialogManager()->GetCurrentDialog() != nullptr, machine.Is(invitedSeat));
    if (machine.Is(invitedSeat)) gGameEngine->GetDialogManager()->Answer(isAccepted ? 1 : 0);
    machine.Frames(5);
}

// The two open a trade, and each offers what it wears.
inline void OfferEverything(Machine& machine, int inviterSeat, int invitedSeat) {
    TradeManager& trade = *gGameEngine->GetTradeManager();
    for (TradeState* side : {&trade.GetMyTradeState(), &trade.GetHisTradeState()})
        side->GetInventorySack().SetDims(128, 128, /*searchVertical=*/false);
    if (machine.Is(inviterSeat)) trade.HandleInitiateTradeOutbound(GetPlayerIdOfHost(invitedSeat), /*asInviter=*/true);
    machine.Frames(5);
    if (machine.Is(invitedSeat)) gGameEngine->GetDialogManager()->Answer(1);
    machine.Frames(5);
    if (machine.Is(inviterSeat) || machine.Is(invitedSeat)) {
        for (const unsigned itemId : machine.GetPlayer().GetAttachedItems()) {
            EXPECT_TRUE(trade.HandleAddItemOutbound({}, itemId));
            machine.GetController().SendRemoveItemFromInventory(itemId);
        }
    }
    machine.Frames(5);
}

// As the host program of a client would.
inline void UnloadFarLevels(Machine& machine) {
    if (machine.IsServer() || !machine.IsInGame()) return;
    World& world = *gEngine->GetWorld();
    const std::vector<Region*> around = world.GetRegionsAround(machine.GetPlayer().GetRegion());
    for (Region* region : std::vector(world.GetLoadedRegions())) {
        if (std::ranges::find(around, region) == around.end()) world.UnloadLevel(region);
    }
}

// The player of that seat teleports, and its machine gives up the levels that it has left.
inline void Travel(Machine& machine, int seat, int x) {
    if (machine.Is(seat)) gGameEngine->InitiatePlayerTeleport(x, 0, 30, TeleportEffect{}, false);
    machine.Seconds(2);
    UnloadFarLevels(machine);
    machine.Seconds(1);
}

// Wherever they are: in the world, in bags, in a trade or lost.
inline int CountObjects(const std::string& record) {
    const auto isOfRecord = [&](unsigned id) { return ObjectManager::GetObject(id)->GetObjectName() == record; };
    return static_cast<int>(std::ranges::count_if(ObjectManager::GetObjectIds(), isOfRecord));
}

}  // namespace GAME
