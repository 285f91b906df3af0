/*
 * Takes a drop of loot through its stages: GenerateLoot orders a job, Update collects the finished
 * items, and later updates drop them in timed steps. While m_job exists, the item ids are held by
 * the job; TakeItemsFromJob moves them to m_itemIds, so code that asks whether loot remains has to
 * look at both. The worker has only a raw pointer to the job, which may therefore be deleted only
 * once it is cancelled or finished. Load must come first, because m_owner is used without a null
 * check.
 */
#include "game/items/loot/LootContainer.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>

#include "engine/core/AsyncWorker.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/events/EngineEvents.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Level.h"
#include "engine/world/Region.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/items/loot/LootGenerationJob.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

const std::vector<unsigned>& GetPlayersInGame() { return gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame(); }

ItemReplicaInfo MakeItemFor(unsigned playerId, ItemReplicaInfo item) {
    item.itemId = 0;
    // A fresh seed for each copy keeps players who receive the same record from sharing one seed.
    item.seed = gGameEngine->GetRandomGen().GenerateSeed();
    item.visiblePlayerId = playerId;
    return item;
}

// True if the job was cancelled before the worker started it.
bool CancelOrAwait(LootGenerationJob& job) {
    // If cancelling fails, the worker may still be writing to the job, so the caller's thread
    // waits for the finished flag.
    if (gEngine->GetAsyncWorker()->CancelJob(&job)) return true;
    while (!job.IsFinished()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return false;
}

}  // namespace

// The handler is only registered in SetDue, so loot that isn't due yet ignores an unloading level.
LootContainer::LootContainer() : m_unloadingHandler(this, &LootContainer::OnLevelUnloading) {}

LootContainer::~LootContainer() {
    if (m_job) {
        CancelOrAwait(*m_job);
        // m_itemIds is still empty while a job exists, so nothing is lost here. A job cancelled
        // before its start has no items.
        m_itemIds = m_job->GetItemIds();
    }
    // Dropped items have already left the list, so this reaches only those still waiting.
    for (const unsigned id : m_itemIds) ObjectManager::DestroyObject(ObjectManager::GetObject<Item>(id));
}

void LootContainer::Load(ILootContainer* owner, const LoadTable* record, bool preventEasyDrops) {
    m_owner = owner;
    m_preventsEasyDrops = preventEasyDrops;
    m_isInstanced = gGameEngine->GetLootMode() == LootMode::Instanced;
    // Without a record there is no table or gold, but queued items can still be dropped.
    if (!record) return;

    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    m_tableName = record->GetString("lootTable", difficulty, m_tableName);
    m_classification = GameEngine::ResolveChestClassificationEnum(record->GetString("lootClassification"));
    m_minLevel = static_cast<unsigned>(record->GetInt("minLevel"));
    m_maxLevel = static_cast<unsigned>(record->GetInt("maxLevel"));
    m_goldChance = record->GetFloat("goldGeneratorChance");
    m_goldGenerator = record->GetString("goldGenerator");
}

void LootContainer::AddItemForEachPlayer(const ItemReplicaInfo& item) {
    for (const unsigned playerId : GetPlayersInGame()) m_queuedItems.push_back(MakeItemFor(playerId, item));
}

void LootContainer::AddItemForRandomPlayer(const ItemReplicaInfo& item) {
    const std::vector<unsigned>& players = GetPlayersInGame();
    // Also keeps the modulo below from dividing by zero.
    if (players.empty()) return;
    const size_t picked = static_cast<size_t>(GameRand()) % players.size();
    m_queuedItems.push_back(MakeItemFor(players[picked], item));
}

// --- Generating the items --------------------------------------------------------------------------------------------

void LootContainer::GenerateLoot() {
    if (m_isGenerated || !gGameEngine->GetPlayerManagerServer()) return;
    // Set even if there turns out to be nothing to generate, so such a container counts as
    // generated and is done as soon as its drop starts.
    m_isGenerated = true;
    gGameEngine->GetPlayerInfo(m_players);
    if (m_tableName.empty() && m_queuedItems.empty()) return;

    std::vector<unsigned> players;
    // For shared loot the list stays empty, and the job then makes a single pass whose items
    // aren't tied to one player.
    if (m_isInstanced) players = m_receivingPlayers.empty() ? GetPlayersInGame() : m_receivingPlayers;
    StartGenerationJob(m_tableName.empty() ? 0 : ChooseLevel(), std::move(players));
}

void LootContainer::StartGenerationJob(unsigned level, std::vector<unsigned> players) {
    m_job = std::make_unique<LootGenerationJob>(LootOrder{.tableName = m_tableName,
                                                          .level = level,
                                                          .isInstanced = m_isInstanced,
                                                          .receivingPlayers = std::move(players),
                                                          .classification = m_classification,
                                                          .players = m_players,
                                                          .goldGenerator = m_goldGenerator,
                                                          .goldChance = m_goldChance,
                                                          .dropGroup = m_owner->GetLootDropGroup(),
                                                          .queuedItems = std::move(m_queuedItems)});
    // A moved-from vector has no guaranteed content, so it is emptied explicitly.
    m_queuedItems.clear();
    gEngine->GetAsyncWorker()->AddJob(m_job.get());
}

unsigned LootContainer::ChooseLevel() const {
    // An average level of 30 within 10 to 25 gives 25. A maximum of 0 gives 0, which passes the
    // choice on to the level that was set, and then to the place.
    const unsigned level = std::min(std::max(m_players.averagePlayerLevel, m_minLevel), m_maxLevel);
    if (level != 0) return level;
    return m_lootLevel != 0 ? m_lootLevel : GetLevelOfPlace();
}

// Each sector of the world limits the level of its loot.
unsigned LootContainer::GetLevelOfPlace() const {
    const WorldCoords place = m_owner->GetLootDropCoords();
    const Region* region = place.GetRegion();
    if (!region) return 0;
    const Level* level = region->GetLevelPtr();
    if (!level || !level->GetSectorLayers()) {
        gEngine->Log(kLogInvalid, "lootcontainer: %s unavailable when accessing limit layer for region %s",
                     level ? "layer data" : "level", region->GetName().c_str());
        return 0;
    }
    const SectorData* limits = SectorDataManager::Get()->GetSectorDataAt(place, kLevelLimitLayer);
    if (!limits) return 0;
    // A difficulty beyond the sector's array uses the first entry.
    const unsigned difficulty = m_players.gameDifficulty < std::size(limits->minLevel) ? m_players.gameDifficulty : 0;
    return std::min(std::max(m_players.averagePlayerLevel, static_cast<unsigned>(limits->minLevel[difficulty])),
                    static_cast<unsigned>(limits->maxLevel[difficulty]));
}

// --- Dropping the items ----------------------------------------------------------------------------------------------

void LootContainer::SetDue() {
    // StartDrop calls this again after an early SetDue; the exchange makes sure that the handler
    // is registered once.
    if (!std::exchange(m_isDue, true)) m_unloadingHandler.Register();
}

void LootContainer::StartDrop(unsigned itemsPerStep, int intervalMs) {
    SetDue();
    m_itemsPerStep = itemsPerStep;
    m_dropInterval = intervalMs;
    m_hasStarted = true;
}

void LootContainer::StartSharedDrop(unsigned itemsPerStep) {
    constexpr size_t kIntervalMs = 200;
    // Four players give a step every 50 ms. An empty player list counts as one, to avoid dividing
    // by zero.
    StartDrop(itemsPerStep, static_cast<int>(kIntervalMs / std::max<size_t>(GetPlayersInGame().size(), 1)));
}

void LootContainer::Update(int elapsedMs) {
    // No item drops while the job exists, not even in the update that collects its items.
    if (m_job) {
        if (m_job->IsFinished()) TakeItemsFromJob();
        return;
    }
    if (m_itemsPerStep == 0 || m_itemIds.empty()) return;
    // The timer runs only when the drop has started and items are waiting, so the first delay
    // counts from whichever comes later.
    m_dropTimer -= elapsedMs;
    if (m_dropTimer > 0) return;

    const WorldCoords centre = m_owner->GetLootDropCoords();
    const float radius = m_owner->GetLootDropRadius();
    WorldCoords place = centre;
    // Shifted by the radius both sideways and upwards, as y is the height.
    place.Translate({radius, radius, 0});
    if (!place.GetRegion()) place = centre;  // an item beyond the edge of the world would be lost
    for (unsigned i = 0; i < m_itemsPerStep && !m_itemIds.empty(); ++i) DropItem(place);
    // Setting the timer afresh, without carrying over the excess, means one step per update even
    // after a very long frame.
    m_dropTimer = m_dropInterval;
}

// Items don't resume falling when the level is reloaded, so they are put directly on the floor.
void LootContainer::OnLevelUnloading(const GameEvent_LevelUnloading& event) {
    if (!m_job && m_itemIds.empty()) return;
    WorldCoords place = m_owner->GetLootDropCoords();
    if (place.GetRegion() != event.region) return;
    if (m_job) {
        // A job that was cancelled in time is run here on the calling thread, because its items
        // are needed before the level goes.
        if (CancelOrAwait(*m_job)) m_job->Run();
        TakeItemsFromJob();
    }
    place.TranslateToFloor();
    while (!m_itemIds.empty()) DropItem(place);
}

void LootContainer::TakeItemsFromJob() {
    constexpr int kFirstDropDelay = 250;  // ms, for the items to load their graphics
    const bool isTooEasy = IsTooEasy();
    for (const unsigned id : m_job->GetItemIds()) {
        Item* item = ObjectManager::GetObject<Item>(id);
        if (!item) continue;
        if (isTooEasy && item->ShouldPreventEasyDrops()) {
            ObjectManager::DestroyObject(item);
            continue;
        }
        item->PreLoad(true);
        m_itemIds.push_back(id);
    }
    // Only after the loop, which still reads the job's list.
    m_job.reset();
    m_dropTimer = kFirstDropDelay;
}

// True if the players are too far above the loot's level. In a mixed group, one nearby player of a low enough level
// makes it false.
bool LootContainer::IsTooEasy() const {
    constexpr int64_t kMostLevelsAbove = 12;
    constexpr float kNearSquared = 10 * 10;
    if (!m_preventsEasyDrops) return false;
    // For a loot level of 20, level 32 is still allowed and 33 is beyond. The 64-bit difference
    // can go below zero for players under the loot level, where an unsigned one would wrap.
    const auto isBeyond = [this](unsigned level) { return int64_t{level} - m_lootLevel > kMostLevelsAbove; };
    // If even the lowest level is beyond, everybody is; if the highest isn't, nobody is. Only a
    // mixed group needs the search by distance.
    if (isBeyond(m_players.minPlayerLevel)) return true;
    if (!isBeyond(m_players.maxPlayerLevel)) return false;
    const WorldCoords drop = m_owner->GetLootDropCoords();
    return std::ranges::none_of(GetPlayersInGame(), [&](unsigned id) {
        const Player* player = ObjectManager::GetObject<Player>(id);
        return player && !isBeyond(player->GetCharLevel()) &&
               World::GetDistanceSquared(player->GetCoords(), drop) <= kNearSquared;
    });
}

// The item in the world is a copy, which every machine creates.
void LootContainer::DropItem(const WorldCoords& place) {
    static const Vec3 kMotion = Vec3{1, 2, 0}.Normalized() * 3;
    const unsigned id = m_itemIds.back();
    // The id is removed before the null check, so a missing item can't keep the loop in
    // OnLevelUnloading running forever.
    m_itemIds.pop_back();
    Item* item = ObjectManager::GetObject<Item>(id);
    if (!item) return;
    // The copy is made from the original's id, so the original has to exist until afterwards.
    gGameEngine->CreateItemCopy(place, id, kMotion);
    ObjectManager::DestroyObject(item);
}

}  // namespace GAME
