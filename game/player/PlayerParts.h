#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/TriggerToken.h"
#include "engine/objects/UniqueId.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/foundation/GameEvents.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/player/NpcData.h"
#include "game/player/Player.h"
#include "game/player/PlayerFigure.h"
#include "game/player/PlayerReplicaInfo.h"
#include "game/player/PlayerVoice.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/QuestStateFile.h"

namespace GAME {

// What a player has found at one difficulty, in the order of finding.
struct KnownPlaces {
    std::vector<TriggerToken> tokens;
    std::vector<UniqueId> teleporters, markers, shrines, discoveredShrines, respawnPoints;
    UniqueId currentRespawnPoint;
};

// Rates how large a damage is for this player, to scale its combat text.
struct CombatTextTally {
    float Register(float damage);  // returns the scale of the text

    float sum = 0;
    float count = 0;
};

// What a player owns beside its plain values.
struct PlayerParts {
    explicit PlayerParts(Player& player)
        : hotSlots(&player),
          questStates(player),
          creatureDeath(&player, &Player::OnCreatureDeath),
          questCompleted(&player, &Player::OnQuestCompleted),
          questUpdated(&player, &Player::OnQuestUpdated),
          gameBalanceLevel(&player, &Player::OnGameBalanceLevel) {}

    std::array<KnownPlaces, 3> places;  // by difficulty
    std::map<UniqueId, UniqueId, UniqueIdSumLess> dungeonLinks;
    std::vector<BoatMasterData> boatMasters;
    std::vector<NpcDialogData> npcDialogs;
    std::vector<NpcIlluminationData> npcIlluminations;
    std::vector<unsigned> loreCodex;

    InventorySack stash;
    std::vector<unsigned> unplacedItems;  // from a save, but didn't fit into the stash
    PlayerHotSlotCtrl hotSlots;
    ConversationStore conversations;
    QuestStateFile questStates;
    PlayerVoice voice;

    PlayerFigure paperDoll, displayPlayer;
    std::unique_ptr<PlayerReplicaInfo> replica;  // received, and not yet applied
    CombatDisplayAccumulator leftHand, rightHand, damageModifiers, retaliation, rawRetaliation;

    std::map<unsigned, MonsterControllerType> petControllerTypes;  // by pet or summoning skill
    CombatTextTally hits, criticalHits;
    std::string bossMusic, lastBossMusic;  // of this frame and the one before
    std::array<unsigned, 2> retainedSaveValues{};
    std::array<unsigned, 6> savedProgress{};  // as of the last save; see GetProgress

    EventHandler<Player, GameEvent_CreatureDeath> creatureDeath;
    EventHandler<Player, GameEvent_QuestCompleted> questCompleted;
    EventHandler<Player, GameEvent_QuestUpdated> questUpdated;
    EventHandler<Player, GameEvent_GameBalanceLevel> gameBalanceLevel;
};

}  // namespace GAME
