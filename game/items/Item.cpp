/*
 * Implements what items share: their creation, stacks, carrying, visibility, saving and
 * replication. `Load` takes the fixed properties from the item's record, `SetItemReplicaInfo` then
 * stores what is particular to this one item, and `InitializeItem` applies it. Creation,
 * randomizing, restoring and replication all go through these last two in that order, because
 * subclasses roll their attributes from the stored info. Changes through `ChangeRecord` raise the
 * revision and the change count, while the visible player is also set directly, without raising
 * them.
 */
#include "game/items/Item.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordNumbers.h"
#include "game/inventory/cursors/CursorHandlerItemMove.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"

namespace GAME {

REGISTER_CLASS(Item, Actor)

bool ItemHookPack::LoadHooks(unsigned objectId, const LoadTable& record) {
    // If the base fails, neither hook is loaded and the failure is passed on.
    if (!HookPack::LoadHooks(objectId, record)) return false;
    LoadEventHook(record, kOnPickUp, "onPickUp");
    LoadEventHook(record, kOnDrop, "onDrop");
    return true;
}

Item::Item() {
    // From here on `GetLiveItem` can find the item, so whoever relies on the change count has to
    // look again.
    NoteChange();
    m_record.itemId = GetObjectId();
    m_record.baseName = GetObjectName();
    PickSparkleTime();
}

Item::~Item() = default;

// Creates the object under the id in the info; 0 asks for a new one. The info must be set before
// `InitializeItem`, which works from it.
Item* Item::CreateItem(const ItemReplicaInfo& info) {
    Item* item = ObjectManager::CreateObjectFromFile<Item>(info.baseName, info.itemId);
    if (!item) return nullptr;
    item->SetItemReplicaInfo(info);
    item->InitializeItem();
    return item;
}

std::atomic<unsigned> Item::s_changeCount = 0;

Item* GetLiveItem(unsigned itemId) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    return item && !item->IsRemovalPending() && item->GetParentItem() == 0 ? item : nullptr;
}

Item* Item::CreateCopy() const {
    ItemReplicaInfo info;
    GetItemReplicaInfo(info);
    // The original keeps its id, so the copy must not ask for the same one. The seed and the rest
    // stay equal.
    info.itemId = 0;
    return CreateItem(info);
}

void Item::Load(const LoadTable& record) {
    constexpr const char* kWaterSound = "records/sounds/ui/spak_itemdropwaterplunksm.dbr";
    constexpr const char* kBrokenSound = "records/sounds/ui/spak_itemdropbrokendefault.dbr";

    Actor::Load(record);
    m_textTag = record.GetString("itemText");
    record.GetIntArray("itemCost", m_itemCosts);
    m_itemCostScalePercent = record.GetFloat("itemCostScalePercent");
    m_itemLevel = ReadUnsigned(record, "itemLevel");
    m_maxStackSize = ReadUnsigned(record, "maxStackSize");
    LoadRequirements(record);
    // Must come before the drop sounds are chosen, because a broken item reads another field and
    // has another default.
    SetItemClassification(record);

    m_cannotPickUp = record.GetBool("cannotPickUp");
    m_cannotPickUpMultiple = record.GetBool("cannotPickUpMultiple");
    m_preventEasyDrops = record.GetBool("preventEasyDrops");
    // The second member keeps the record's value when `SetSoulbound` later changes the first. The
    // next line does the same for `SetUntradeable`.
    m_isSoulbound = m_isSoulboundInRecord = record.GetBool("soulbound");
    m_isUntradeable = m_isUntradeableInRecord = record.GetBool("untradeable");

    m_dropSound3D.SetRecord(record.GetString("dropSound3D"));
    m_dropSoundWater.SetRecord(record.GetString("dropSoundWater", kWaterSound));
    m_dropSound.SetRecord(m_classification == ItemClassification::Broken
                              ? record.GetString("brokenDropSound", kBrokenSound)
                              : record.GetString("dropSound"));

    const std::string hooks = record.GetString("itemHooks");
    // The hooks stand either in the item's own record or in a file that it names; a named file
    // replaces those in the record.
    if (hooks.empty()) {
        m_hooks.LoadFromTable(GetObjectId(), record);
    } else {
        m_hooks.LoadFromFile(GetObjectId(), hooks);
    }
    m_questMapMarker.Load(record);
}

void Item::LoadRequirements(const LoadTable& record) {
    m_strengthRequirement = ReadUnsigned(record, "strengthRequirement");
    m_dexterityRequirement = ReadUnsigned(record, "dexterityRequirement");
    m_intelligenceRequirement = ReadUnsigned(record, "intelligenceRequirement");
    m_levelRequirement = ReadUnsigned(record, "levelRequirement");
}

void Item::SetItemClassification(const LoadTable& record) {
    constexpr int kBrokenTime = 3000;  // ms until it dissolves
    const ItemClassification other = GameEngine::ResolveItemClassificationEnum(record.GetString("itemClassification"));
    // An equal classification returns here too, so a second broken part doesn't restart the time
    // until the item dissolves.
    if (other <= m_classification) return;
    m_classification = other;
    if (m_classification == ItemClassification::Broken) m_dissolveTimeLeft = kBrokenTime;
}

void Item::ResetItemClassification(const LoadTable& record) {
    // `SetItemClassification` only raises the classification, so it has to start from the lowest
    // again. The timer is stopped as well, and starts anew only if this record is broken.
    m_classification = {};
    m_dissolveTimeLeft = -1;
    SetItemClassification(record);
}

// --- Replica info ----------------------------------------------------------------------------------------------------

void Item::SetItemReplicaInfo(const ItemReplicaInfo& info) {
    // This replaces the whole record, including the id, the name and the visible player. The next
    // two lines put back the first two. Unlike `SetVisiblePlayer`, it doesn't ask for a new
    // visibility check.
    ChangeRecord() = info;
    m_record.itemId = GetObjectId();
    m_record.baseName = GetObjectName();
}

void Item::InitializeItem() { m_isInitialized = true; }

void Item::RandomizeItem() {
    if (m_isInitialized) return;
    // The visible player is passed along because the whole record is replaced; the fields not
    // named here return to their defaults. Without a game engine the seed is fixed at 1.
    SetItemReplicaInfo(
        {.seed = gGameEngine ? gGameEngine->GetRandomGen().GenerateSeed() : 1, .visiblePlayerId = GetVisiblePlayer()});
    InitializeItem();
}

Market_TypeEnum Item::GetItemMarketType() const { return Market_TypeEnum::Misc; }

bool Item::ResolveEquationVariable(const char* name, float& value) const {
    if (!IsSameEquationVariable(name, "itemLevel")) return false;
    value = static_cast<float>(m_itemLevel);
    return true;
}

// --- Stacks ----------------------------------------------------------------------------------------------------------

bool Item::IncrementStack(unsigned count, unsigned& overflow) {
    // Added in 64 bits, so that a huge count can't wrap around. With a stack of 90, a count of 20
    // and a maximum of 100, the sum is 110: the stack becomes 100 and the overflow 10. A stack
    // that was already above the maximum is cut down, and its excess joins the overflow.
    const uint64_t sum = uint64_t{GetStackSize()} + count;
    const uint64_t size = std::min<uint64_t>(sum, GetMaxStackSize());
    overflow = static_cast<unsigned>(sum - size);
    SetStackSize(static_cast<unsigned>(size));
    return true;
}

bool Item::DecrementStack(unsigned count) {
    // Taking 5 from a stack of 3 leaves 0 instead of wrapping around. The empty item isn't
    // destroyed here.
    SetStackSize(GetStackSize() - std::min(count, GetStackSize()));
    return true;
}

bool Item::IsStackFull() const { return GetStackSize() >= GetMaxStackSize(); }

unsigned Item::GetMaxStackSize() const {
    const unsigned most = gGameEngine ? static_cast<unsigned>(std::max(0, gGameEngine->GetItemMaxStackSize())) : 0;
    // The record can only lower the game's limit. With a limit of 100, a record's 50 gives 50,
    // while 500 or 0 gives 100. Without a game engine the result is 0.
    return m_maxStackSize != 0 && m_maxStackSize < most ? m_maxStackSize : most;
}

// --- Carrying, wearing and using -------------------------------------------------------------------------------------

std::unique_ptr<CursorHandler> Item::CreatePrimaryCursorHandler(const Character*) {
    return std::make_unique<CursorHandlerItemMove>();
}
std::unique_ptr<CursorHandler> Item::CreateSecondaryCursorHandler(const Character*) { return nullptr; }

void Item::AttachItem(Character* character, const std::string& attachPoint) {
    SetVisibility(!attachPoint.empty());
    character->Attach(this, Coords::Identity(), Name::Create(attachPoint), /*keepScale=*/false, /*upright=*/false);
    m_holderId = character->GetObjectId();
}

void Item::DetachItem(Character* character) {
    character->Detach(this);
    // Undoes the hiding by `AttachItem` with an empty attach point.
    SetVisibility(true);
    m_holderId = 0;
    PlayItemAnimation();
}

// Looked up by id each time, so a wearer that no longer exists gives null.
Character* Item::GetCharacter() const { return ObjectManager::GetObject<Character>(m_holderId); }

void Item::NotifyWearer() const {
    if (Character* wearer = GetCharacter()) wearer->GetBio().AttributesHaveChanged();
}

void Item::OnPickup(Character*) {
    // The item stops being one player's private loot: if it is dropped later, everyone may see it.
    m_record.visiblePlayerId = 0;
    SetVisibility(true);
}

bool Item::AllowUse(bool& consumed) const {
    // A stack of 2 leaves one unit after the use; a stack of 1 is used up.
    consumed = GetStackSize() < 2;
    return true;
}

// --- Visibility ------------------------------------------------------------------------------------------------------

void Item::SetVisiblePlayer(unsigned playerId) {
    if (playerId == m_record.visiblePlayerId) return;
    m_record.visiblePlayerId = playerId;
    // Only marks the visibility for a check; nothing is shown or hidden here.
    m_isVisibilityUnchecked = true;
}

bool Item::CheckPlayerVisibility() const {
    return GetVisiblePlayer() == 0 || (gGameEngine && GetVisiblePlayer() == gGameEngine->GetPlayerId());
}

bool Item::ShouldServerSpawn(int host) const {
    // Items for everyone pass at once. On a server, private loot goes only to the host whose
    // player may see it, or to every host if there is no player manager.
    if (GetVisiblePlayer() == 0 || !gEngine->IsNetworkServer()) return true;
    const PlayerManagerServer* players = gGameEngine ? gGameEngine->GetPlayerManagerServer() : nullptr;
    return !players || players->GetPlayerIdFromHostId(host) == GetVisiblePlayer();
}

// --- Saving and replication ------------------------------------------------------------------------------------------

void Item::SaveState(BinaryWriter& writer) {
    if (PhysicsIsSimulated()) {  // it wouldn't go on falling when its level is loaded again
        WorldCoords place = GetCoords();
        place.TranslateToFloor();
        // A floor in another region isn't taken; the item is then saved where it is.
        if (place.GetRegion() == GetRegion()) SetCoords(place);
    }
    Actor::SaveState(writer);
    // `RestoreState` reads these three parts in the same order, so both must be changed together.
    m_record.SaveState(writer);
    WritePlace(writer, m_altPickUpLocation);
    writer.WriteUInt32(GetVisiblePlayer());
}

void Item::RestoreState(BinaryReader& reader, Restoration restoration) {
    Actor::RestoreState(reader, restoration);
    // Other restorations take only the actor's part and leave the item's own make as it is.
    if (restoration != kAfterLoad) return;
    ItemReplicaInfo info;
    info.RestoreState(reader);
    const WorldVec3 altPickUpLocation = ReadPlace(reader);
    info.visiblePlayerId = reader.ReadUInt32();
    // Everything was read into local variables, so a failed read leaves the item's record and
    // pick-up location untouched.
    if (reader.HasFailed()) return;
    if (info.visiblePlayerId != 0 && !gGameEngine->GetPlayerManagerClient()->IsPlayerInGame(info.visiblePlayerId)) {
        info.visiblePlayerId = 0;  // its player has left the game meanwhile, and nobody else would ever see it
        SetVisibility(true);
    }
    SetItemReplicaInfo(info);
    InitializeItem();
    m_altPickUpLocation = altPickUpLocation;
}

void Item::WriteReplicationData(NetPacketOutBuffer& out) const {
    Entity::WriteReplicationData(out);
    m_record.WriteReplicationData(out, false);
    out.Add(&m_altPickUpLocation);
}

void Item::ReadReplicationData(NetPacketInBuffer& in) {
    Entity::ReadReplicationData(in);
    // Kept aside until `ApplyReplicationData`, so reading alone doesn't change the item's make.
    m_arrival = std::make_unique<Arrival>();
    m_arrival->record.ReadReplicationData(in, false);
    in.Remove(&m_arrival->altPickUpLocation);
    // Incomplete data is dropped whole. Applying then still handles the entity's part, but keeps
    // the item's record.
    if (in.HasFailed()) m_arrival.reset();
}

void Item::ApplyReplicationData() {
    // Remembered because the steps below may change the visibility; it is put back after them.
    const Visibility visibility = GetVisibility();
    Entity::ApplyReplicationData();
    // Moving the pointer out empties the member, so the same arrival is never applied twice.
    if (const std::unique_ptr<Arrival> arrival = std::move(m_arrival)) {
        SetItemReplicaInfo(arrival->record);
        InitializeItem();
        m_altPickUpLocation = arrival->altPickUpLocation;
    }
    SetVisibility(visibility);
    // The local player's own loot arrives invisible, because the server hides it from the server's player.
    if (gEngine->IsNetworkClient() && GetVisiblePlayer() != 0 && CheckPlayerVisibility()) SetVisibility(true);
}

}  // namespace GAME
