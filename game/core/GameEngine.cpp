/*
 * Builds the game core, switches it between network roles and drives it once a frame. The
 * constructor loads the record, connects the parts and starts in the single-player role;
 * Initialize then adds the script module and the lookup tables. One game is played between
 * EnableGameEngine and ExitPlayingMode. Its state lives in m_game and is replaced as a whole at
 * the end, while m_parts lasts as long as the engine. Update hands the elapsed time to the parts
 * in a fixed order and cuts it into ticks for the housekeeping.
 */
#include "game/core/GameEngine.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/core/Singleton.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/scripting/LuaFunction.h"
#include "engine/sound/Jukebox.h"
#include "engine/world/InstanceGroups.h"
#include "game/core/GameEngineParts.h"
#include "game/core/SimulationInformation.h"
#include "game/network/PacketTable.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"

namespace GAME {
namespace {

constexpr int kTickMs = 1000;

// Which placed objects a designer may link in a group of each type.
constexpr const char* kGroupAffiliations[][2] = {
    {"Patrol Points", "PatrolPoint"},
    {"Patrollers", "Monster"},
    {"ProxyPatrollers", "Proxy"},
    {"Wander Points", "NpcWanderPoint"},
    {"Npc Wanderers", "Npc"},
    {"Unique Entities", "Entity"},
    {"Unified Entities", "Entity"},
    {"Inverse Unique Entities", "Entity"},
    {"Dungeon Entrances", "DungeonEntrance"},
    {"Bandari", "Monster"},
    {"Bandari Teleport Points", "BandariTeleportPoint"},
    {"Terracotta Warriors", "Monster"},
    {"Boats", "FixedItemTeleport"},
    {"Dynamic Teleporters", "DynamicTeleporter"},
    {"Set Pieces", "SetPiece"},
    {"Triggers", "Entity"},
};

}  // namespace

// The parts are built last and receive this engine before the body below has run, so their
// constructors can't count on a loaded record or a chosen role.
GameEngine::GameEngine()
    : m_simulationInformation(std::make_unique<SimulationInformation>()),
      m_game(std::make_unique<Game>()),
      m_parts(std::make_unique<Parts>(*this)) {
    gEngine->GetGameInfo()->SuggestSeed(m_randomGen.GenerateSeed());
    LoadFromDatabase();
    m_parts->deathHandler.Register();
    m_parts->levelResetHandler.Register();
    // The modules get the address of the pointer and not its value, so a later change of role
    // reaches them without another call.
    m_parts->clientSideServerServices.SetNetworkInterface(&m_parts->interface);
    m_parts->serverServices.SetNetworkInterface(&m_parts->interface);
    m_parts->clientServices.SetNetworkInterface(&m_parts->interface);
    SetAsNetworkStub();
    RegisterGamePackets();
    gEngine->GetNetworkConnectionManager()->SetSession(&m_parts->session);
}

// The session is one of the parts, which are destroyed after this body, so the connection manager
// has to let go of it first.
GameEngine::~GameEngine() { gEngine->GetNetworkConnectionManager()->SetSession(nullptr); }

// InitializeObjects sets gGameEngine between the constructor and this call, so code that runs from
// here may use the global, while code that runs from the constructor finds it null.
void GameEngine::Initialize() {
    LuaGlue::BindModule();
    InitializeActionMatrix();
    FillClassArray();
    for (const auto& [type, className] : kGroupAffiliations) {
        InstanceGroupManager::Get()->AddGroupAffiliation(type, className);
    }
    gEngine->Log(kLogInfo, "GameEngine: started");
}

void GameEngine::Shutdown() {
    gEngine->Log(kLogInfo, "GameEngine: ends after %u ticks", m_parts->tickCount);
    // Runs even if the host has already left play, so the steps of ExitPlayingMode must tolerate a
    // second run.
    ExitPlayingMode();
    m_parts->skills.Clear();
}

// --- Roles -----------------------------------------------------------------------------------------------------------

void GameEngine::SetAsNetworkStub() {
    // A single player has no other machine to send to, so messages are applied at once.
    m_parts->interface = &m_parts->inboundInterface;
    m_parts->currentServerServices = &m_parts->serverServices;
}

void GameEngine::SetAsNetworkServer() {
    m_parts->interface = &m_parts->outboundInterface;
    m_parts->currentServerServices = &m_parts->serverServices;
}

// Differs from the server role only in the services. Those of a client have no player manager, and
// that is how IsServerOrSingle tells the roles apart.
void GameEngine::SetAsNetworkClient() {
    m_parts->interface = &m_parts->outboundInterface;
    m_parts->currentServerServices = &m_parts->clientSideServerServices;
}

// The server services stay those of the last role, and so does the answer of IsServerOrSingle.
void GameEngine::SetNetworkInterface(GameEngineNetworkInterface* interface) { m_parts->interface = interface; }

bool GameEngine::IsServerOrSingle() const { return GetPlayerManagerServer() != nullptr; }

GameEngineNetworkInterface* GameEngine::GetNetworkInterface() const { return m_parts->interface; }
// Const covers only the pointer to the parts, so these const getters can hand out objects that the
// caller may change.
GameEngineNetworkInterface* GameEngine::GetInboundNetworkInterface() const { return &m_parts->inboundInterface; }
GameEngineClientServicesModule* GameEngine::GetClientServices() const { return &m_parts->clientServices; }
GameEngineServerServicesModuleBase* GameEngine::GetServerServices() const { return m_parts->currentServerServices; }
PlayerManagerClient* GameEngine::GetPlayerManagerClient() const { return m_parts->clientServices.GetPlayerManager(); }
PlayerManagerServer* GameEngine::GetPlayerManagerServer() const {
    return m_parts->currentServerServices->GetPlayerManager();
}
FactionManager* GameEngine::GetFactionManager() const { return &m_parts->factionManager; }
PartyManager* GameEngine::GetPartyManager() const { return &m_parts->parties; }
TradeManager* GameEngine::GetTradeManager() const { return &m_parts->trade; }
DialogManager* GameEngine::GetDialogManager() const { return &m_parts->dialogs; }
AchievementManager* GameEngine::GetAchievementManager() const { return &m_parts->achievements; }
WorldCamera* GameEngine::GetCamera() const { return &m_parts->camera; }
GameSession* GameEngine::GetSession() const { return &m_parts->session; }

void GameEngine::EnableGameEngine() {
    if (m_game->isEnabled) return;
    // The flag is part of m_game, so ExitPlayingMode resets it and the next game can be enabled
    // again.
    m_game->isEnabled = true;
    m_parts->trade.CreateResources();
    m_parts->parties.CreateResources();
    // The queued bonuses go through the interface of the current role, so the role must be set
    // before play is enabled.
    for (const PetBonuses::Entry& bonus : m_game->petBonuses.TakeQueue()) {
        GetNetworkInterface()->SetPetBonus(bonus.owner, bonus.record, bonus.seed, bonus.jitter, bonus.level);
    }
    m_parts->transferStash.Open(GetSharedSavePath("transfer"));
    m_parts->formulas.Open(GetSharedSavePath("formulas"));
}

void GameEngine::ExitPlayingMode() {
    // Ending the trade moves items into the bags, so the game is saved again.
    const bool wasTrading = m_parts->trade.GetIsTradeActive();
    // The flag above is read first, because afterwards there is no active trade left to ask about.
    m_parts->trade.ShutDown();
    if (wasTrading) AutoSave();
    m_parts->clientServices.DestroyMarketClients();
    // Has to come before the stash and the formulas are closed below.
    SaveTransferStash();
    if (Player* player = GetMainPlayer()) player->SaveFOW();
    m_parts->transferStash.Close();
    m_parts->formulas.Close();
    m_parts->factionManager.ForgetGone();
    GetPlayerManagerClient()->Clear();
    m_parts->serverServices.Clear();
    ClearDroppedEpicsAndLegendaries();
    m_parts->activities.Abort();
    m_parts->dialogs.Clear();
    m_parts->parties.ClearInvitations();
    gEngine->GetJukebox()->StopBossMusic();
    gEngine->ClearCinematicTexts();
    // Must be read before the next statement replaces the state that holds the level.
    const bool wasBalanced = GetBalanceDifficulty() != 0;
    *m_game = {};
    // Suggests a fresh seed, as the constructor did for the first game; otherwise the next game
    // would be offered the old one.
    gEngine->GetGameInfo()->SuggestSeed(m_randomGen.GenerateSeed());
    if (wasBalanced) SetGameBalanceLevel(0);  // the remaining characters must be notified

    // Sounds are objects. One that outlived a network game could have the same id as an entity of the next game.
    m_parts->trade.DestroyResources();
    m_parts->parties.DestroyResources();
    for (InterfaceSound* sound : {&m_parts->marketPurchaseSound, &m_parts->marketSaleSound, &m_parts->learnFormulaSound,
                                  &m_parts->errorSound}) {
        sound->Release();
    }
}

void GameEngine::SetGameBalanceLevel(int level) {
    // Stored before the event goes out, so a listener that asks GetBalanceDifficulty already gets
    // the new level. The event is sent even if the level hasn't changed.
    m_game->balanceLevel = level;
    GameEvent_GameBalanceLevel event;
    event.level = level;
    EventManager::Send(event);
}

int GameEngine::GetBalanceDifficulty() const { return m_game->balanceLevel; }

void GameEngine::SetDifficultyRamp(int level) {
    m_game->difficultyRamp = level;
    GameEvent_DifficultyRampLevel event;
    event.level = level;
    EventManager::Send(event);
}

unsigned GameEngine::GetDifficultyRamp() const { return static_cast<unsigned>(m_game->difficultyRamp); }

// --- Random numbers --------------------------------------------------------------------------------------------------

unsigned GameEngine::GetGeneralPurposeRandomSeed() const { return gEngine->GetGameInfo()->GetSeed(); }

// Returns 0 if nothing remains. A candidate listed twice is twice as likely: {5, 7, 9, 7} without
// {5} leaves {7, 9, 7}, so 7 is picked in two of three cases.
unsigned GameEngine::PickObject(const std::vector<unsigned>& candidates, const std::vector<unsigned>& exclusions) {
    std::vector<unsigned> remaining;
    for (const unsigned id : candidates) {
        if (std::ranges::find(exclusions, id) == exclusions.end()) remaining.push_back(id);
    }
    if (remaining.empty()) return 0;
    return remaining[m_randomGen.IGenerate(0, static_cast<int>(remaining.size()) - 1)];
}

// --- The frame -------------------------------------------------------------------------------------------------------

void GameEngine::Update(int elapsedMs) {
    elapsedMs = std::max(elapsedMs, 0);  // as in Engine::Update, for a host that calls both
    m_parts->inspectors.clear();
    m_parts->session.ReportCarriedItems();  // before a quest can take what has just been picked up
    m_game->tutorial.Update(elapsedMs, GetMainPlayer());
    m_parts->parties.Update();
    TakeBanAnswer();
    m_parts->activities.Update(elapsedMs);
    m_parts->trade.Update();
    Singleton<Quest2Repository>::Get()->Update(elapsedMs);
    GetServerServices()->Update(elapsedMs);
    GetClientServices()->Update(elapsedMs);
    m_parts->achievements.Update(elapsedMs);
    if (const Player* player = GetMainPlayer()) m_parts->camera.SetTarget(player->GetCoords());

    // The rest of a second is carried over, so no time is lost. With 900 ms saved up, a frame of
    // 250 ms gives one tick and leaves 150; a long frame of 3200 ms from zero gives three ticks
    // and leaves 200.
    for (m_parts->msSinceTick += elapsedMs; m_parts->msSinceTick >= kTickMs; m_parts->msSinceTick -= kTickMs) Tick();
    RaiseSurvivalRamp(elapsedMs);
}

// Housekeeping, once a second of game time.
void GameEngine::Tick() {
    ++m_parts->tickCount;
    m_game->petBonuses.ForgetLostPets();
    m_game->damage.ForgetGone();
    m_parts->session.ReportStandings();
    if (gEngine->IsNetworkServer()) m_parts->session.GetPositions().Report();
}

unsigned GameEngine::GetTickCount() const { return m_parts->tickCount; }

// Survival games grow harder with time. The authority raises the level and announces it to all machines.
void GameEngine::RaiseSurvivalRamp(int elapsedMs) {
    if (gEngine->GetGameInfo()->GetMode() != kSurvivalMode || !IsServerOrSingle()) return;
    // A record without these entries gives 0 for both, and the check below then keeps the ramp
    // off.
    const int msForStep = SecondsToMs(GetDatabase().GetFloat("survivalRampTime"));
    const int highest = GetDatabase().GetInt("survivalRampMax");
    if (msForStep <= 0 || m_game->difficultyRamp >= highest) return;
    m_game->msSinceRamp += elapsedMs;
    if (m_game->msSinceRamp < msForStep) return;
    // Subtracting keeps the surplus for the next step: with a step of 60000 ms, 60016 leaves 16.
    // At most one level is announced in a frame, however long it was.
    m_game->msSinceRamp -= msForStep;
    const int level = m_game->difficultyRamp + 1;
    gEngine->Log(kLogDetail, "Increasing survival difficulty ramp to %i!", level);
    // The stored level isn't changed here; SetDifficultyRamp does that on each machine that
    // handles the announcement.
    GetNetworkInterface()->DifficultyRampUpdate(level);
}

}  // namespace GAME
