#pragma once

#include <array>
#include <deque>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/core/Lock.h"
#include "engine/events/EngineEvents.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/network/ConnectionManager.h"
#include "engine/scripting/LuaFunction.h"
#include "game/attributes/AttributePak.h"
#include "game/core/DialogManager.h"
#include "game/core/GameActivity.h"
#include "game/core/GameEngine.h"
#include "game/core/PlayerPlaces.h"
#include "game/core/RecordNames.h"
#include "game/core/SkillResources.h"
#include "game/core/Tutorial.h"
#include "game/core/rules/ChosenEntities.h"
#include "game/core/rules/DamageRegistry.h"
#include "game/core/rules/ExperienceRules.h"
#include "game/core/rules/FactionLevels.h"
#include "game/core/rules/PetBonuses.h"
#include "game/core/rules/TargetQueries.h"
#include "game/core/saves/LearnedFormulas.h"
#include "game/core/saves/TransferStash.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/InterfaceSound.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/network/GameEngineInboundInterface.h"
#include "game/network/GameEngineOutboundInterface.h"
#include "game/network/GameSession.h"
#include "game/network/PartyManager.h"
#include "game/network/ServicesModules.h"
#include "game/player/AchievementManager.h"

namespace GAME {

class LoadTable;

constexpr int kSurvivalMode = 1;  // of GameInfo::GetMode

// What belongs to one game: ExitPlayingMode replaces it as a whole.
struct GameEngine::Game {
    bool isEnabled = false;
    int balanceLevel = 0;
    int difficultyRamp = 0;
    int msSinceRamp = 0;

    std::deque<PartyRequestResponse> partyResponses;
    std::deque<unsigned> playersToBan;  // awaiting the local player's confirmation, in the order asked

    DamageRegistry damage;
    std::unordered_map<unsigned, unsigned> lostExperience;  // by player, until the grave returns it
    PetBonuses petBonuses;
    ChosenEntities chosen;
    Gravestones gravestones;
    Riftgates riftgates;
    SaveResult lastAutoSave;

    Tutorial tutorial;
    std::vector<UINotification> notifications;
    std::vector<ChatLine> chatLines;
    unsigned caravanDriver = 0;  // the NPC that shows the transfer stash
    std::string caravanDriverTag;

    std::vector<std::pair<unsigned, NetworkRegionLoaderBase*>> regionLoaders;  // by player, the oldest first
    std::array<unsigned, ConnectionManager::kNumHosts> respawnActivities{};    // on a server: each client's latest
    std::unordered_map<unsigned, unsigned> teleportActivities;                 // by character: the latest
};

// The objects that the game engine owns and forwards to, in order of construction.
struct GameEngine::Parts {
    explicit Parts(GameEngine& engine)
        : deathHandler(&engine, &GameEngine::OnCreatureDeath), levelResetHandler(&engine, &GameEngine::OnLevelReset) {}

    const LoadTable* record = nullptr;  // the game-engine record

    // Guards what the loot worker reads while the game goes on: the players' levels, learned formulas, dropped items.
    mutable CriticalSection workerLock;

    RecordNames names;
    FactionLevels factions;
    AttributePak petAttributes, playerAttributes, monsterAttributes;
    AttributePak rampAttributes, survivalRampAttributes;  // a level for each step of the difficulty ramp
    InterfaceSound marketPurchaseSound, marketSaleSound, learnFormulaSound, errorSound;
    SkillResources skills;
    std::array<std::array<CharacterActionPermission, 24>, 24> actionMatrix{};  // [new action][running action]
    std::array<GameAdjustment, 2> challengeAdjustments;                        // the second for survival games
    std::unordered_map<std::string, std::string, PathHash, PathEqual> skillNameTags;

    WorldCamera camera;
    DialogManager dialogs;
    AchievementManager achievements;
    LuaFunction questEventDispatch, questGlobalEventDispatch;

    GameEngineOutboundInterface outboundInterface;
    GameEngineInboundInterface inboundInterface;
    GameEngineNetworkInterface* interface = nullptr;  // the interface of the current role
    GameEngineServerServicesModuleBase clientSideServerServices;
    GameEngineServerServicesModule serverServices;
    GameEngineServerServicesModuleBase* currentServerServices = nullptr;
    GameEngineClientServicesModule clientServices;
    PartyManager parties;
    TradeManager trade;
    FactionManager factionManager;
    GameSession session;
    EventHandler<GameEngine, GameEvent_CreatureDeath> deathHandler;
    EventHandler<GameEngine, GameEvent_LevelReset> levelResetHandler;

    unsigned tickCount = 0;
    int msSinceTick = 0;

    PlayerInfo playerInfo;                    // as last computed on the game thread
    std::unordered_set<unsigned> inspectors;  // the players who have been answered in this frame

    TargetQueries targets{factionManager};
    ExperienceRules experience;
    TransferStash transferStash;
    LearnedFormulas formulas{workerLock};
    std::unordered_set<std::string, PathHash, PathEqual> droppedRareItems;  // epics and legendaries
    ActivityManager activities;
};

}  // namespace GAME
