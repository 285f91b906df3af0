// What a monster leaves when it dies, and what a kill is worth.
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/core/SimulationInformation.h"
#include "game/foundation/Chance.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/Bonus.h"
#include "game/items/Item.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/packets/PartyPackets.h"
#include "game/network/packets/SendPacket.h"

namespace GAME {

namespace {

// Pairs a field of LootStruct with the slot it is worn in. The pointer to member lets one loop
// visit the fields by table, for dropping as well as for counting.
struct WornLoot {
    unsigned LootStruct::*itemId;
    EquipLocations location;
};
// Both fingers share one location, so the field and not the slot tells them apart.
constexpr WornLoot kLooselyAttached[] = {
    {&LootStruct::leftHand, EquipLocations::LeftHand}, {&LootStruct::rightHand, EquipLocations::RightHand},
    {&LootStruct::head, EquipLocations::Head},         {&LootStruct::neck, EquipLocations::Neck},
    {&LootStruct::finger1, EquipLocations::Finger},    {&LootStruct::finger2, EquipLocations::Finger},
    {&LootStruct::medal, EquipLocations::Medal},
};
// A piece of equipment belongs in just one of the two tables, since the drop and the count go
// through both and would take it twice.
constexpr WornLoot kFirmlyAttached[] = {
    {&LootStruct::chest, EquipLocations::Chest}, {&LootStruct::legs, EquipLocations::Legs},
    {&LootStruct::feet, EquipLocations::Feet},   {&LootStruct::hands, EquipLocations::Hands},
    {&LootStruct::waist, EquipLocations::Waist}, {&LootStruct::shoulders, EquipLocations::Shoulders},
};

}  // namespace

// Tells a client that its player's pet has died, if the pet is out of the client's view.
static void TellDistantMaster(const Monster& pet) {
    const int host = GetConnections().GetHostOfPlayer(pet.GetLeader());
    if (!gEngine->IsNetworkServer() || host < ConnectionManager::kFirstClientHost) return;
    if (GetConnections().GetReplicator().HasObject(host, pet.GetObjectId())) return;
    SendToHost<UnJoinLeaderPacket>(host, pet.GetObjectId(), /*revertTeam=*/false);
}

void Monster::CharacterIsDying() {
    TellDistantMaster(*this);
    SetCrowdGroup(-1);
    Character::CharacterIsDying();
    if (gGameEngine) gGameEngine->UnregisterLocalPet(GetObjectId());
    if (m_traits->dropsItems) {
        DropLooselyAttachedItems();
        DropFirmlyAttachedItems();
    }
    StopAliveSound();
    RemoveAllPetBanners();
    // Clearing m_icon while its id is passed on means that a second call wouldn't try to destroy
    // the same object again.
    ObjectManager::DestroyObject(std::exchange(m_icon, 0));
}

// The loot would be destroyed with the monster, so its death waits for it. The dying skill strikes while the body
// falls; a body that bursts or has no death animation waits for the skill instead.
bool Monster::DeathCanFinish() const {
    const ControllerMonster* controller = GetMonsterController();
    if (!controller) return true;
    // hasFallen says that there is a fall to be seen, not that it is over. A visible monster with
    // a death animation needs only its loot dropped, while an invisible one also has to wait for
    // the dying skill.
    const bool hasFallen = IsVisible() && CanPlayAnimation(AnimationSet_Type::Die);
    return controller->HasLootDropped() && (hasFallen || controller->HasEndedDyingSkill());
}

// --- Equipment -------------------------------------------------------------------------------------------------------

bool Monster::ShouldLoadLoot() const { return gGameEngine && gGameEngine->IsServerOrSingle() && !WasRestored(); }

void Monster::DropLooselyAttachedItems() {
    for (const WornLoot& worn : kLooselyAttached) DropIfNotBroken(GetLootStruct().*worn.itemId, worn.location);
}
void Monster::DropFirmlyAttachedItems() {
    for (const WornLoot& worn : kFirmlyAttached) DropIfNotBroken(GetLootStruct().*worn.itemId, worn.location);
}

// Only the server drops the item. A client destroys its own copy and receives the server's.
void Monster::DropIfNotBroken(unsigned itemId, EquipLocations location) {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    // An item that fails here is left as it is: not detached, dropped or destroyed.
    if (!item || item->GetItemClassification() == ItemClassification::Broken || item->CannotPickUp()) return;
    DetachItemAction(itemId);
    if (gGameEngine && gGameEngine->GetPlayerManagerServer()) {
        DropItemFromEquipLocation(itemId, location, true);
    } else {
        GetInventory().RemoveItemFromInventory(itemId);
        ObjectManager::DestroyObject(itemId);
    }
}

void Monster::DropItemFromEquipLocation(unsigned& itemId, EquipLocations location, bool scatter) {
    // The caller's variable is cleared even if the item turns out to be gone, so the id is kept
    // here for the removal at the end.
    const unsigned id = std::exchange(itemId, 0);
    const Item* item = ObjectManager::GetObject<Item>(id);
    if (!item || !gGameEngine) return;
    // What lands on the ground is a new item made from this record, and the worn one is destroyed
    // at the end. The record has to be filled while the old item still exists.
    ItemReplicaInfo record;
    item->GetItemReplicaInfo(record);
    const std::vector<unsigned>& players = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame();
    // With instanced loot, one player drawn at random goes into visiblePlayerId. With three
    // players the draw is from 0 to 2. An empty list is kept out because it would ask for 0 to -1
    // and have nothing to index.
    if (gGameEngine->GetLootMode() == LootMode::Instanced && !players.empty()) {
        record.visiblePlayerId = players[static_cast<size_t>(RandomInRange(0, static_cast<int>(players.size()) - 1))];
    }
    if (scatter) {
        // A push of fixed speed in a random level direction: angle 0 gives (1.5, 0, 0), and a
        // quarter turn gives about (0, 0, 1.5). Without scatter, the motion in the record stays as
        // it was.
        constexpr float kSpeed = 1.5f;
        const float angle = RandomShare() * 2 * std::numbers::pi_v<float>;
        record.motion = {kSpeed * std::cos(angle), 0, kSpeed * std::sin(angle)};
    }
    // The record was filled from the old item, whose id is still in use at this point, so the new
    // item mustn't carry it.
    record.itemId = 0;
    gGameEngine->GetNetworkInterface()->CreateItem(0, GetDropCoords(location), record, nullptr);
    GetInventory().RemoveItemFromInventory(id);
    ObjectManager::DestroyObject(id);
}

// Items drop from where they were worn, or else from the body, but never below the floor.
WorldCoords Monster::GetDropCoords(EquipLocations location) const {
    static const Name kLootDrop("LootDrop");
    WorldCoords coords;
    if (GetCombatManager().GetAttachCoords(location, coords)) return coords;
    coords = GetCoords();
    // Only the position is replaced, so the result keeps the monster's orientation. The centre of
    // mass is relative to the body and has to be transformed into the world first.
    coords.Translation(HasAttachPoint(kLootDrop) ? static_cast<WorldVec3>(GetAttachedCoords(kLootDrop))
                                                 : coords.TransformPoint(GetCenterOfMass()));
    WorldVec3 floor = coords;
    if (!floor.TranslateToFloor()) return coords;
    // The lowest drop from the body is one unit above the floor, not on it: with the floor at 10,
    // a body position of 10.3 is raised to 11, while one of 12 stays.
    floor.TranslateInRegion({0, 1, 0});
    if (floor.GetRegionPosition().y > coords.GetRegionPosition().y) coords.Translation(floor);
    return coords;
}

void Monster::WriteSimulationInformation() {
    if (!gGameEngine) return;
    // The ids of empty slots are passed on as well, since nothing filters them here.
    const auto count = [this](const WornLoot& worn) {
        gGameEngine->GetSimulationInformation().CountItem(GetLootStruct().*worn.itemId);
    };
    for (const WornLoot& worn : kLooselyAttached) count(worn);
    for (const WornLoot& worn : kFirmlyAttached) count(worn);
    if (const ControllerMonster* controller = GetMonsterController()) controller->WriteSimulationInformation();
}

// --- Kills -----------------------------------------------------------------------------------------------------------

// Two monsters may lead each other, so a kill is passed on only once.
void Monster::OnKilledPlayer(unsigned playerId) {
    // The test comes before the health gain, so a monster gains once for one kill. If A and B lead
    // each other, A gains and calls B, B gains and calls A, and A returns here at once.
    if (m_isPassingOnKill) return;
    if (m_healthGainOnKill > 0) {
        Bonus bonus;
        bonus.bonusLifePercent = static_cast<float>(m_healthGainOnKill);
        TakeBonus(bonus, false, {});
    }
    m_isPassingOnKill = true;
    if (auto* leader = ObjectManager::GetObject<Character>(GetLeader())) leader->OnKilledPlayer(playerId);
    m_isPassingOnKill = false;
}

// The reward is 0 both for a monster that gives no experience and where there is no game engine.
unsigned Monster::GetExperienceReward(unsigned playerId, const WorldVec3& position) const {
    if (!m_traits->givesExperience || !gGameEngine) return 0;
    return gGameEngine->CalculateExperienceReward(GetCharLevel(), playerId, GetExperiencePoints(), position);
}

// The level serves as the index into a list in the game's database. Without a game engine or an
// entry for that level, the result is 0.
int Monster::GetCharLevelGapFixer(int level) const {
    return gGameEngine ? gGameEngine->GetDatabase().GetInt("monsterLevelGapFixer", static_cast<unsigned>(level), 0) : 0;
}

}  // namespace GAME
