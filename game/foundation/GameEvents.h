#pragma once

#include <string>
#include <vector>

#include "engine/events/EventManager.h"
#include "engine/geometry/WorldPosition.h"

// The events of the game. Ids are object ids; names are record names as the object spells them, so a listener that
// holds normalised names must normalise before it compares. EventManager.h tells what a handler may not do. Numbers 6,
// 7, 62 and 63 are those of EngineEvents.h.
namespace GAME {

// A skill location was loaded.
struct GameEvent_GenericEntityLoad : GameEvent {
    static constexpr int kNumber = 1;
    unsigned objectId = 0;
    std::string objectName;
};

// An entity had its first update. Also sent before a spawn proxy runs, so that a listener can disable it.
struct GameEvent_GenericEntityInitialUpdate : GameEvent {
    static constexpr int kNumber = 2;
    unsigned objectId = 0;
    std::string objectName;
};

// Sent by the entity's destructor: the id no longer resolves.
struct GameEvent_GenericEntityDestroy : GameEvent {
    static constexpr int kNumber = 3;
    unsigned objectId = 0;
    std::string objectName;
};

// The monsters that one proxy has spawned together.
struct SpawnGroup {
    unsigned proxyId = 0;
    std::string proxyName;  // a record; empty: no proxy has spawned it
    unsigned size = 0;
};

// A creature died or a destructible broke. Either id may no longer resolve. A client hears it from the server, also of
// those that it can't see.
struct GameEvent_CreatureDeath : GameEvent {
    static constexpr int kNumber = 11;
    std::string objectName;
    unsigned deadId = 0;
    unsigned killerId = 0;
    SpawnGroup group = {};  // set where the dead monster itself may be unknown
};

// A character other than an NPC starts to die; sent once.
struct GameEvent_CreatureDying : GameEvent {
    static constexpr int kNumber = 12;
    unsigned characterId = 0;
};

// An item was put on.
struct GameEvent_ItemAttach : GameEvent {
    static constexpr int kNumber = 14;
    unsigned characterId = 0;
    unsigned itemId = 0;
};

// An item was taken off.
struct GameEvent_ItemDetach : GameEvent {
    static constexpr int kNumber = 15;
    unsigned characterId = 0;
    unsigned itemId = 0;
};

// An item is about to come into an inventory, which doesn't list it yet.
struct GameEvent_ItemAdd : GameEvent {
    static constexpr int kNumber = 16;
    unsigned ownerId = 0;
    unsigned itemId = 0;
};

// An item left an inventory; it still resolves.
struct GameEvent_ItemRemove : GameEvent {
    static constexpr int kNumber = 17;
    unsigned ownerId = 0;
    unsigned itemId = 0;
};

// A fixed item had its first update.
struct GameEvent_FixedItemEnter : GameEvent {
    static constexpr int kNumber = 18;
    std::string objectName;
    unsigned objectId = 0;
};

// A player used or opened a fixed item.
struct GameEvent_FixedItemUse : GameEvent {
    static constexpr int kNumber = 19;
    std::string objectName;
    unsigned userId = 0;
    unsigned objectId = 0;
};

// A player talked to an NPC or a container.
struct GameEvent_Talk : GameEvent {
    static constexpr int kNumber = 21;
    std::string objectName;
    unsigned playerId = 0;
};

// The host opens the market.
struct GameEvent_Merchant : GameEvent {
    static constexpr int kNumber = 26;
    unsigned merchantId = 0;
    unsigned playerId = 0;
};

struct GameEvent_FloatingText : GameEvent {
    static constexpr int kNumber = 27;
    static constexpr int kPickUp = 28;  // a value of `kind`
    unsigned objectId = 0;
    WorldVec3 position;
    std::string styleName;
    std::wstring text;
    int kind = 6;  // 6 damage over time and fumbles, 28 pick-up, 70 combat, 133 critical hit
    float scale = 1.0f;
};

// The host opens the travel window.
struct GameEvent_TravelGate : GameEvent {
    static constexpr int kNumber = 28;
    unsigned gateId = 0;
};

// The main player is invited.
struct GameEvent_InviteToParty : GameEvent {
    static constexpr int kNumber = 33;
    unsigned partyId = 0;  // the leader's id
};

// The first task of a quest began.
struct GameEvent_QuestStarted : GameEvent {
    static constexpr int kNumber = 39;
    unsigned questId = 0;
    unsigned taskUid = 0;
    bool notify = false;
};

// All tasks of a quest are complete.
struct GameEvent_QuestCompleted : GameEvent {
    static constexpr int kNumber = 40;
    unsigned questId = 0;
    unsigned taskUid = 0;
    bool notify = true;
};

// A later task began, or an objective changed.
struct GameEvent_QuestUpdated : GameEvent {
    static constexpr int kNumber = 42;
    unsigned questId = 0;
    unsigned taskUid = 0;
    bool notify = false;
};

// Rewards are due.
struct GameEvent_QuestRewards : GameEvent {
    static constexpr int kNumber = 43;
    unsigned questId = 0;
    std::vector<unsigned> taskUids;  // may contain duplicates
};

// A scripted walk arrived.
struct GameEvent_QuestMoveCompleted : GameEvent {
    static constexpr int kNumber = 44;
    std::string idTag;
    std::string objectName;
};

// A scripted animation ended.
struct GameEvent_QuestAnimationCompleted : GameEvent {
    static constexpr int kNumber = 45;
    std::string idTag;
    std::string objectName;
};

// A player gained a quest token.
struct GameEvent_TokenReceived : GameEvent {
    static constexpr int kNumber = 46;
    unsigned playerId = 0;
    std::string tokenName;
};

// A tutorial page was unlocked.
struct GameEvent_Tutorial : GameEvent {
    static constexpr int kNumber = 53;
    unsigned page = 0;
};

// Monsters recompute their values.
struct GameEvent_GameBalanceLevel : GameEvent {
    static constexpr int kNumber = 56;
    int level = 0;
};

// Monsters recompute their values.
struct GameEvent_DifficultyRampLevel : GameEvent {
    static constexpr int kNumber = 57;
    int level = 0;
};

// The main player may use a shrine.
struct GameEvent_Shrine : GameEvent {
    static constexpr int kNumber = 59;
    unsigned shrineId = 0;
    bool hasProxy = false;
};

// A note was read.
struct GameEvent_LoreNote : GameEvent {
    static constexpr int kNumber = 60;
    unsigned noteId = 0;  // the copy in the codex
    bool isNew = false;
};

struct GameEvent_AchievementUnlocked : GameEvent {
    static constexpr int kNumber = 61;
    std::string achievementId;
};

}  // namespace GAME
