/*
 * Links quests with Lua scripts on one side and with the network interface on the other. Two Lua
 * functions are looked up by name once Lua runs, kept as handles in m_parts and released before
 * Lua shuts down. Quest events for scripts go through Dispatch, which logs a failure instead of
 * passing it back. The remaining methods keep no state and hand their arguments to the network
 * interface, which they fetch anew for each call.
 */
#include "engine/core/Engine.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/network/GameEngineNetworkInterface.h"

namespace GAME {
namespace {

// Each name serves twice, for the lookup in PostLuaInitialize and in the message that Dispatch
// logs when the handle is unbound, so the log names exactly what was looked up.
constexpr const char* kQuestEventDispatch = "QuestEventDispatch";
constexpr const char* kQuestGlobalEventDispatch = "QuestGlobalEventDispatch";

// The caller learns nothing of the outcome, because both failures end in the script log. An
// unbound handle gives, for example, "QuestCommandEvent: Lua function 'QuestEventDispatch' does
// not exist!".
void Dispatch(LuaFunction& function, const std::string& event, const char* command, const char* functionName) {
    if (!function.IsBound()) {
        gEngine->Log(kLogScript, "%s: Lua function '%s' does not exist!", command, functionName);
    } else if (!function.Call({{LuaArg::Tag::String, false, 0, event}}, LuaTracebackHandler)) {
        // The error text comes from the same handle whose Call has just failed, so it must be read
        // before that handle is used again. It starts on a line of its own.
        gEngine->Log(kLogScript, "%s: failed!\n%s", command, function.GetError().c_str());
    }
}

}  // namespace

// --- Scripts ---------------------------------------------------------------------------------------------------------

void GameEngine::PostLuaInitialize() {
    // Needs the engine's Lua state to exist. Dispatch works with the handles stored here and does
    // not look the names up again.
    lua_State* lua = gEngine->GetLuaState();
    m_parts->questEventDispatch = LuaGlue::GetFunction(lua, kQuestEventDispatch);
    m_parts->questGlobalEventDispatch = LuaGlue::GetFunction(lua, kQuestGlobalEventDispatch);
}

// The handles refer to functions inside the Lua state, so they have to be let go while that state
// is still alive.
void GameEngine::PreLuaShutdown() {
    m_parts->questEventDispatch.Release();
    m_parts->questGlobalEventDispatch.Release();
}

void GameEngine::CallLuaQuestCommandEvent(const std::string& event) {
    Dispatch(m_parts->questEventDispatch, event, "QuestCommandEvent", kQuestEventDispatch);
}

// Without a dispatcher for global events, the script gets them as ordinary events.
void GameEngine::CallLuaQuestCommandGlobalEvent(const std::string& event) {
    const bool hasOwn = m_parts->questGlobalEventDispatch.IsBound();
    // The prefix "QuestCommandGlobalEvent" stays the same when the ordinary dispatcher takes over,
    // so the log still shows that the event was a global one. With neither handle bound, the
    // message names QuestGlobalEventDispatch.
    Dispatch(hasOwn ? m_parts->questGlobalEventDispatch : m_parts->questEventDispatch, event, "QuestCommandGlobalEvent",
             kQuestGlobalEventDispatch);
}

// --- Messages that scripts and quests send ---------------------------------------------------------------------------

void GameEngine::QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>& tokens) {
    // This method and the forwarding ones below use the returned interface at once, so they need
    // the network interface to be in place.
    GetNetworkInterface()->QuestCommandDeclareTokens(playerId, tokens);
}

// The target comes both as an id and as a position; no choice between them is made here. Unlike
// QuestCommandWalk, this call also carries idTag.
void GameEngine::QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId, WorldVec3 target,
                                  bool allowInterruptions) {
    GetNetworkInterface()->QuestCommandMove(idTag, characterId, targetId, target, allowInterruptions);
}

void GameEngine::QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target, bool allowInterruptions) {
    GetNetworkInterface()->QuestCommandWalk(characterId, targetId, target, allowInterruptions);
}

void GameEngine::QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId, int animation, bool loop,
                                           bool allowInterruptions) {
    GetNetworkInterface()->QuestCommandPlayAnimation(idTag, characterId, animation, loop, allowInterruptions);
}

void GameEngine::QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                      unsigned locationId, bool allowInterruptions) {
    GetNetworkInterface()->QuestCommandUseSkill(characterId, skill, targetId, locationId, allowInterruptions);
}

// The bool gives the wanted state, so one call serves for locking and unlocking.
// QuestCommandOpenDoor and QuestCommandEnableMonsterSkills follow the same pattern.
void GameEngine::QuestCommandLockDoor(unsigned objectId, bool locked) {
    GetNetworkInterface()->QuestCommandLockDoor(objectId, locked);
}

void GameEngine::QuestCommandOpenDoor(unsigned objectId, bool open) {
    GetNetworkInterface()->QuestCommandOpenDoor(objectId, open);
}

void GameEngine::QuestCommandOpenDynGridEntrance(unsigned objectId, bool open) {
    GetNetworkInterface()->QuestCommandOpenDynGridEntrance(objectId, open);
}

void GameEngine::QuestCommandEnableMonsterSkills(unsigned objectId, bool on) {
    GetNetworkInterface()->QuestCommandEnableMonsterSkills(objectId, on);
}

void GameEngine::QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId) {
    GetNetworkInterface()->QuestCommandBeginQuestTask(quest, taskId);
}

void GameEngine::QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId) {
    GetNetworkInterface()->QuestCommandCompleteQuestTask(quest, taskId);
}

void GameEngine::QuestCommandCompleteQuest(const std::string& quest) {
    GetNetworkInterface()->QuestCommandCompleteQuest(quest);
}

void GameEngine::QuestCommandGiveToken(unsigned playerId, const std::string& token) {
    GetNetworkInterface()->QuestCommandGiveToken(playerId, token);
}

void GameEngine::QuestCommandRemoveToken(unsigned playerId, const std::string& token) {
    GetNetworkInterface()->QuestCommandRemoveToken(playerId, token);
}

// Does not call Lua itself; the script's dispatcher is reached through CallLuaQuestCommandEvent.
void GameEngine::QuestCommandEvent(const std::string& event) { GetNetworkInterface()->QuestCommandEvent(event); }

// The fallback to the ordinary dispatcher is not applied here but in
// CallLuaQuestCommandGlobalEvent, so the event leaves here still marked as global.
void GameEngine::QuestCommandGlobalEvent(const std::string& event) {
    GetNetworkInterface()->QuestCommandGlobalEvent(event);
}

void GameEngine::QuestCommandUiNotify(const std::string& tag) { GetNetworkInterface()->QuestCommandUiNotify(tag); }

void GameEngine::QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction, float strength, bool flag) {
    GetNetworkInterface()->QuestCommandDestroyDestructible(objectId, direction, strength, flag);
}

void GameEngine::QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag) {
    GetNetworkInterface()->QuestCommandTakeItem(characterId, item, count, flag);
}

void GameEngine::MonsterUseController(unsigned monsterId, unsigned char controllerType) {
    GetNetworkInterface()->MonsterUseController(monsterId, controllerType);
}

// Takes the same arguments as QuestCommandUseSkill but calls a different method of the interface,
// so a change to one does not reach the other.
void GameEngine::ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId,
                                     unsigned locationId, bool allowInterruptions) {
    GetNetworkInterface()->ChatCommandUseSkill(characterId, skill, targetId, locationId, allowInterruptions);
}

// Adds this engine's own player id as the first argument and passes isConditionSet ahead of data,
// in another order than its own parameters.
void GameEngine::SendQuestPacket(const std::vector<unsigned>& data, unsigned receiver, bool isConditionSet) {
    GetNetworkInterface()->HandleQuestMessagePacket(GetPlayerId(), isConditionSet, data, receiver);
}

}  // namespace GAME
