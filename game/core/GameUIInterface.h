#pragma once

#include <string>

namespace GAME {

class Conversation;
class InspectHelperPacket;
struct PlayerSave_UISetting;

// The calls from the game to the host's user interface. The host implements what it has and installs it with
// `GameEngine::SetUI`; without one, and for operations left out, the game goes on as if nothing could be shown.
class GameUIInterface {
public:
    virtual ~GameUIInterface() = default;

    // Network game, on a client.
    virtual void ServerJoined(const std::string& /*worldFile*/) {}  // load this world and make the player
    virtual void ServerLost(const std::string& /*reason*/) {}       // refused, banned or cut off: leave the game

    virtual void OpenConversation(unsigned /*speakerId*/, unsigned /*playerId*/, Conversation*) {}
    virtual unsigned GetConversationOwner() const { return 0; }  // the object whose conversation is open; 0: none

    // Windows. Each returns true if the window was shown.
    virtual bool ShowCrafterWindow(unsigned /*npcId*/) { return false; }
    virtual bool ShowEnchanterWindow(unsigned /*npcId*/) { return false; }
    virtual bool ShowCaravanWindow(unsigned /*npcId*/) { return false; }
    virtual bool ShowSkillReallocationWindow(unsigned /*npcId*/) { return false; }
    virtual void ShowInspection(const InspectHelperPacket&) {}  // the answer about an inspected player

    // Items that go back to a player; true: an open window took it, otherwise it goes to the bags.
    virtual bool TakeRecoveredItem(unsigned /*itemId*/) { return false; }
    virtual bool TakeDismantledItem(unsigned /*itemId*/) { return false; }
    virtual bool TakeDismantledBonusItem(unsigned /*itemId*/) { return false; }
    virtual bool TakeTinkeredItem(unsigned /*itemId*/) { return false; }  // the id may be 0

    virtual void ArtifactReceived() {}
    virtual void NoteRead() {}    // the lore codex has something to show
    virtual void PlayerDied() {}  // a hardcore death; the game makes this call twice for each

    virtual void SaveGame() {}
    virtual void ResetDevotion() {}          // take back the spent devotion points
    virtual void EndGame(int /*reason*/) {}  // always 0: a hardcore death, or the last portal
};

// Set on a player, who may have none.
class PlayerGameInterface {
public:
    virtual ~PlayerGameInterface() = default;
    virtual void RestoreUISettings(const PlayerSave_UISetting&) {}  // a save was read
};

// Created by the host and passed to an NPC, which takes ownership.
class BooleanCallbackFunctor {
public:
    virtual ~BooleanCallbackFunctor() = default;
    virtual bool operator()() = 0;
};

class VoidCallbackFunctor {
public:
    virtual ~VoidCallbackFunctor() = default;
    virtual void operator()() = 0;
};

}  // namespace GAME
