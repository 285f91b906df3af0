/*
 * Loads the quests of the world, watches the tasks that are in progress and keeps each player's
 * trigger tokens. BeginQuestTask puts a task on m_activeTasks, UpdateActiveTasks polls that list
 * and drops what is over, and UpdateNow then lets every quest announce the outcome. m_quests owns
 * the quests, while m_questsByName and m_activeTasks hold plain pointers into them, so those two
 * must be emptied first. The quests must be loaded before a save is read, because saved progress
 * is matched to them by id. On a guest, updates do nothing until SetAllPlayerTokens has been
 * called.
 */
#include "game/quests/Quest2Repository.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/FileSystem.h"
#include "engine/data/Mistakes.h"
#include "engine/data/TriggerToken.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/core/saves/SaveDelay.h"
#include "game/foundation/GameEvents.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Task.h"
#include "game/quests/ScriptableActionKinds.h"

namespace GAME {
namespace {

// A template, because the two quest events sent here are separate types with the same three
// fields, and Send has to be given the concrete one.
template <class Event>
void AnnounceTask(const Quest2& quest, unsigned uid, bool notify) {
    Event event;
    event.questId = quest.GetId();
    event.taskUid = uid;
    event.notify = notify;
    EventManager::Send(event);
}

// A token that is already listed is not added again, so one that is granted twice through here is
// gone after a single RemovePlayerToken, which erases just the first match.
void AddToken(std::vector<TriggerToken>& tokens, const TriggerToken& token) {
    if (std::ranges::find(tokens, token) == tokens.end()) tokens.push_back(token);
}

}  // namespace

// Both are defined here and not in the header, where Quest2 is only declared: destroying the
// unique_ptrs in m_quests needs the whole class.
Quest2Repository::Quest2Repository() = default;
Quest2Repository::~Quest2Repository() { FreeQuests(); }

// --- Loading --------------------------------------------------------------------------------------------------------

void Quest2Repository::LoadQuests() {
    const World& world = *gEngine->GetWorld();
    for (int i = 0; i < world.GetNumQuestFiles(); ++i) {
        std::string name = world.GetQuestFile(i);
        // Lookups by name compare exactly, so the key must have the same normalised form that
        // callers use.
        NormalizePathInPlace(name);
        LoadQuest(name);
    }
    if (m_debug) gEngine->Log(kLogInfo, "Quest2Repository::LoadQuests - Loaded %zu total quests.", m_quests.size());
}

// A quest that is missing, unreadable or a duplicate is logged or reported and left out; the loop
// in LoadQuests goes on with the next. Both maps are filled only at the end, so they hold the same
// quests.
void Quest2Repository::LoadQuest(const std::string& name) {
    const std::unique_ptr<File> file = gEngine->GetFileSystem()->Open(name);
    if (!file) {
        if (m_debug) gEngine->Log(kLogFailure, "Quest2Repository: Invalid Stream for file (%s)", name.c_str());
        return ReportMistake(gEngine->GetWorld()->GetName(), "the quest " + name + " is missing");
    }
    BinaryReader reader(file->GetData(), file->GetSize(), name);
    auto quest = std::make_unique<Quest2>(name);
    if (!quest->Load(reader)) return gEngine->Log(kLogFailure, "Quest %s could not be loaded!", name.c_str());
    const unsigned id = quest->GetId();
    // The first quest with an id wins. If files A and B both have id 5, B finds the place taken,
    // is destroyed on return and cannot be found by its name either. On success `quest` has been
    // moved from and is null, which is why the pointer below is taken from the map.
    const auto [place, isNew] = m_quests.try_emplace(id, std::move(quest));
    if (!isNew) return gEngine->Log(kLogFailure, "Quest %s has non-unique id (%8X)!", name.c_str(), id);
    m_questsByName[name] = place->second.get();
    if (m_debug)
        gEngine->Log(kLogInfo, "Quest2Repository::LoadQuests - %zu: [%X] %s", m_quests.size(), id, name.c_str());
}

// The plain pointers go before the quests they point to. Clearing m_isServerKnown makes a guest
// wait for the server again after the next load. The debug switch is kept.
void Quest2Repository::FreeQuests() {
    m_activeTasks.clear();
    m_questsByName.clear();
    m_quests.clear();
    m_playerTokens.clear();
    m_serverPlayerId = 0;
    m_isServerPlayerPresent = false;
    m_isServerKnown = false;
    // These values are static and would otherwise outlive the quests.
    ScriptableAction_GenerateRandomValue::ClearAllRandomValues();
}

// --- Every half second ----------------------------------------------------------------------------------------------

void Quest2Repository::Update(int elapsedMs) {
    // The countdown restarts from 500 and the overshoot is dropped: with frames of 16 ms, the 32nd
    // brings it to -12 and causes one update. However long a frame was, it causes only one. While
    // UpdateNow turns a guest away, the countdown is not restarted, so each frame tries again.
    m_untilUpdateMs -= elapsedMs;
    if (m_untilUpdateMs <= 0) UpdateNow();
}

// The reward of one task may meet an objective of another. That must be noticed before the save, because an objective
// that is already met after a load gives no reward.
void Quest2Repository::Settle() {
    constexpr int kMostUpdates = 10;  // tasks could go on changing each other for ever
    // The work is done in the loop's condition. If the first pass changes something and the second
    // does not, it ends after two. It also ends at once for a guest who is still waiting for the
    // server.
    for (int i = 0; i < kMostUpdates && UpdateNow(); ++i) {
    }
}

// The quests of a guest wait until the server has sent the tokens of all players: a condition may demand that nobody
// has a certain token.
bool Quest2Repository::UpdateNow() {
    if (gEngine->IsNetworkClient() && !m_isServerKnown) return false;
    const SaveDelay delay;
    m_untilUpdateMs = kUpdateMs;
    // Tasks come before quests, so that rewards and completions brought about by this pass are
    // announced in the same pass. Only changes to tasks count for the result.
    const bool hasChanged = UpdateActiveTasks();
    for (const auto& [id, quest] : m_quests) quest->Update();
    ForgetAbsentPlayers();
    return hasChanged;
}

// Updating a task may begin others, which are added to the list.
bool Quest2Repository::UpdateActiveTasks() {
    const auto isOver = [](const Quest2Task* task) { return !task->InProgress(true); };
    bool hasChanged = false;
    // Goes by index and reads the size each time, because a task begun meanwhile is appended,
    // which may move the vector's storage and would invalidate iterators. The new task gets its
    // first update in this same pass. One that ended before its turn is skipped.
    for (size_t i = 0; i < m_activeTasks.size(); ++i)
        if (!isOver(m_activeTasks[i])) hasChanged |= m_activeTasks[i]->Update();
    // Removal waits until the loop is done, since it would shift the tasks that are still to come.
    std::erase_if(m_activeTasks, isOver);
    return hasChanged;
}

// Other players' tokens may arrive before the server's player does, so no tokens are dropped until then.
void Quest2Repository::ForgetAbsentPlayers() {
    const std::vector<unsigned>& players = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame();
    const auto isPresent = [&](unsigned playerId) { return std::ranges::find(players, playerId) != players.end(); };
    // The pass that first sees the server's player only sets the flag; dropping starts with the
    // next one. The flag then stays set until FreeQuests, even if that player leaves.
    if (m_isServerPlayerPresent) {
        std::erase_if(m_playerTokens, [&](const auto& player) { return !isPresent(player.first); });
    } else {
        m_isServerPlayerPresent = m_serverPlayerId != 0 && isPresent(m_serverPlayerId);
    }
}

// m_activeTasks is not touched: tasks that are no longer in progress after this are removed by the
// next update.
void Quest2Repository::ResetAllQuests() {
    for (const auto& [id, quest] : m_quests) quest->Reset();
}

// --- Quests ---------------------------------------------------------------------------------------------------------

Quest2* Quest2Repository::GetQuest(unsigned id) const {
    const auto found = m_quests.find(id);
    return found != m_quests.end() ? found->second.get() : nullptr;
}

Quest2* Quest2Repository::GetQuest(const std::string& name) const {
    const auto found = m_questsByName.find(name);
    return found != m_questsByName.end() ? found->second : nullptr;
}

// Appends to `out` without clearing it, and adds a quest once even if several bits match. For
// example, 9 (kInProgress | kBlocked) gives the quests that are in progress or blocked. kAll is 0
// and has no bit to test, so it is compared as a whole.
void Quest2Repository::GetQuests(std::vector<Quest2*>& out, int filter) const {
    for (const auto& [id, quest] : m_quests) {
        const bool isWanted = filter == kAll || ((filter & (kInProgress | kShown)) && quest->InProgress(false)) ||
                              ((filter & kAnyTaskComplete) && quest->IsComplete(false)) ||
                              ((filter & kBlocked) && quest->IsBlocked());
        if (isWanted) out.push_back(quest.get());
    }
}

// If there is no such quest, `out` keeps its value.
bool Quest2Repository::GetDisplayName(unsigned questId, unsigned, std::wstring& out) const {
    const Quest2* quest = GetQuest(questId);
    if (quest) out = quest->GetName();
    return quest != nullptr;
}

// An unknown quest and an unknown task give the same ~0u, so a caller cannot tell them apart.
unsigned Quest2Repository::GetQuestTaskIndexFromUid(const std::string& name, unsigned uid) const {
    const Quest2* quest = GetQuest(name);
    const Quest2Task* task = quest ? quest->GetTaskByUid(uid) : nullptr;
    return task ? task->GetIndex() : ~0u;
}

// Null, and a line in the log, if the quest is null or has no such task.
static const Quest2Task* FindTask(const Quest2* quest, const std::string& name, unsigned uid, const char* caller) {
    const Quest2Task* task = quest ? quest->GetTaskByUid(uid) : nullptr;
    // The quest is tested first, because the task is null in both cases and the log should name
    // the real cause.
    if (!quest) {
        gEngine->Log(kLogInvalid, "Quest2Repository::%s() - Unknown quest '%s'!", caller, name.c_str());
    } else if (!task) {
        gEngine->Log(kLogInvalid, "Quest2Repository::%s() - Invalid quest/task '%s' (%08X)", caller, name.c_str(), uid);
    }
    return task;
}

void Quest2Repository::BeginQuestTask(const std::string& name, unsigned uid, bool restoring) {
    const SaveDelay delay;
    Quest2* quest = GetQuest(name);
    const Quest2Task* known = FindTask(quest, name, uid, "BeginQuestTask");
    // A known task implies that the quest is not null, so it is used below without a test.
    if (!known || known->IsStarting()) return;
    // A task that is being restored is already in progress, as read from the save, and these
    // checks would turn it away before it got onto m_activeTasks.
    if (!restoring) {
        // A repeatable quest whose round is over starts anew now and not at the next update.
        // Otherwise its tasks would still count as complete, and the next check would refuse to
        // begin them.
        if (quest->IsRepeatable() && quest->IsOver()) quest->Update();
        if (known->InProgress(false) || known->IsComplete()) return;
    }
    if (known->IsBlocked()) return;  // completed by the server: the guest can begin it only in his own game
    // Must be read before BeginTask, which may itself start the quest; it decides which of the two
    // events is sent.
    const bool wasStarted = quest->IsStarted();
    Quest2Task* task = quest->BeginTask(uid);
    // A task can still be listed from before, for instance when its quest was reset and no update
    // has come since. Listed twice, it would be updated twice in each pass.
    if (std::ranges::find(m_activeTasks, task) == m_activeTasks.end()) m_activeTasks.push_back(task);
    if (wasStarted) {
        AnnounceTask<GameEvent_QuestUpdated>(*quest, uid, !restoring);
    } else {
        AnnounceTask<GameEvent_QuestStarted>(*quest, uid, !restoring);
    }
    // Restoring asks for no save, since the progress has just come from one. Outside of that, the
    // main player may still be null.
    if (Player* player = restoring ? nullptr : gGameEngine->GetMainPlayer()) player->RequestSave();
}

// Sends no event for the last task, since the quest announces its own completion, and none if the task was complete
// already: a speech completes its task each time it is heard.
void Quest2Repository::CompleteQuestTask(const std::string& name, unsigned uid, bool tellOthers) {
    const SaveDelay delay;
    Quest2* quest = GetQuest(name);
    const Quest2Task* task = FindTask(quest, name, uid, "CompleteQuestTask");
    if (!task) return;
    // A copy of the state, because `task` points to the same object that CompleteTask is about to
    // change.
    const Quest2TaskState before = task->GetState();
    quest->CompleteTask(uid, tellOthers);
    // Comparing the states alone is not enough: completing a task may run actions that begin it
    // again, leaving it InProgress before and after. A task that was Complete and still is gives
    // false, so hearing a speech again announces nothing.
    const bool hasEnded = before == Quest2TaskState::InProgress || task->GetState() != before;
    if (hasEnded && !quest->IsComplete(true)) AnnounceTask<GameEvent_QuestUpdated>(*quest, uid, true);
}

// Appends to both lists. A complete quest with a blocker task appears in both: its id in the first
// and the uid of the task in the second.
void Quest2Repository::GetCompleted(std::vector<unsigned>& questIds, std::vector<unsigned>& blockerTaskUids) const {
    for (const auto& [id, quest] : m_quests) {
        if (quest->IsRepeatable()) continue;  // a guest can take part in its next round
        if (quest->IsComplete(true)) questIds.push_back(id);
        for (const auto& task : quest->GetTasks())
            if (task->IsBlocker() && task->IsComplete()) blockerTaskUids.push_back(task->GetUid());
    }
}

// Ids that this world does not know are ignored, and so are quests that are complete here already.
void Quest2Repository::SetServerCompletedQuests(const std::vector<unsigned>& questIds) const {
    for (const unsigned id : questIds) {
        Quest2* quest = GetQuest(id);
        if (quest && !quest->IsComplete(true)) quest->MpComplete();
    }
}

// The list holds uids without their quests, so every quest is searched. One listed task that is
// not complete here is enough to complete the whole quest, and it is done once however many match.
void Quest2Repository::SetServerCompletedBlockerTasks(const std::vector<unsigned>& taskUids) const {
    for (const auto& [id, quest] : m_quests) {
        const bool isBlocked = std::ranges::any_of(quest->GetTasks(), [&](const auto& task) {
            return !task->IsComplete() && std::ranges::find(taskUids, task->GetUid()) != taskUids.end();
        });
        if (isBlocked) quest->MpComplete();
    }
}

// --- Tokens ---------------------------------------------------------------------------------------------------------

void Quest2Repository::SetPlayerTokens(unsigned playerId, const std::vector<TriggerToken>& tokens) {
    // On the server or in a single game, the local player is the server's player. A guest learns
    // that id from SetAllPlayerTokens.
    if (gGameEngine->IsServerOrSingle() && playerId == gGameEngine->GetPlayerId()) m_serverPlayerId = playerId;
    // Creates the player's entry or replaces it whole. This is what declares his tokens: the two
    // methods below do nothing without an entry.
    m_playerTokens[playerId] = tokens;
}

void Quest2Repository::SetPlayerToken(unsigned playerId, const TriggerToken& token) {
    // Uses find and not [], which would create an entry for a player who has not declared his
    // tokens.
    const auto player = m_playerTokens.find(playerId);
    if (player != m_playerTokens.end()) AddToken(player->second, token);
}

void Quest2Repository::RemovePlayerToken(unsigned playerId, const TriggerToken& token) {
    const auto player = m_playerTokens.find(playerId);
    if (player == m_playerTokens.end()) return;
    const auto first = std::ranges::find(player->second, token);
    if (first != player->second.end()) player->second.erase(first);
}

// The host is derived from the player's object id, so this works even when the player object is
// gone.
void Quest2Repository::ForgetTokensOfHost(int host) {
    std::erase_if(m_playerTokens, [host](const auto& player) { return GetHostOfObject(player.first) == host; });
}

// Replaces the whole table, including entries that arrived earlier, and opens the way for
// UpdateNow on a guest.
void Quest2Repository::SetAllPlayerTokens(unsigned serverPlayerId, const PlayerTokens& tokens) {
    m_serverPlayerId = serverPlayerId;
    m_playerTokens = tokens;
    m_isServerKnown = true;
}

// False as long as the server's player has no entry, so a missing declaration looks the same as a
// missing token.
bool Quest2Repository::ServerHasToken(const std::string& token) const {
    const auto player = m_playerTokens.find(m_serverPlayerId);
    return player != m_playerTokens.end() &&
           std::ranges::find(player->second, TriggerToken(token)) != player->second.end();
}

// The main player is asked directly, because a guest declares his tokens only once everything around him has arrived.
bool Quest2Repository::AnyoneHasToken(const std::string& token) const {
    const Player* player = gGameEngine->GetMainPlayer();
    if (player && player->HasToken(token)) return true;
    return std::ranges::any_of(m_playerTokens, [wanted = TriggerToken(token)](const auto& player) {
        return std::ranges::find(player.second, wanted) != player.second.end();
    });
}

// --- The player's save ----------------------------------------------------------------------------------------------

void Quest2Repository::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(static_cast<unsigned>(m_quests.size()));
    for (const auto& [id, quest] : m_quests) {
        writer.WriteUInt32(id);
        writer.WriteBytes16(quest->GetHash().bytes);
        writer.BeginBlock(0);
        quest->WriteProperties(writer);
        writer.EndBlock();
    }
}

// Each task checks its own digest against the save, so the quest's digest is ignored.
void Quest2Repository::ReadProperties(CheckedReader& reader, unsigned version) {
    const unsigned count = reader.ReadUInt32();
    // The count comes from the save, so the loop also ends as soon as the reader has failed.
    for (unsigned i = 0; i < count && !reader.HasFailed(); ++i) {
        // Null if the world no longer has this quest. Its digest is still read and its block still
        // opened and closed; only the contents are passed over.
        Quest2* quest = GetQuest(reader.ReadUInt32());
        MD5Digest hash;
        reader.ReadBytes16(hash.bytes);
        reader.BeginBlock(0);
        if (quest && !reader.HasFailed()) {
            quest->ReadProperties(reader, version);
            // Reading the progress does not put tasks on m_activeTasks. BeginQuestTask does that,
            // and with `restoring` set it announces them without notifying and requests no save.
            for (const auto& task : quest->GetTasks())
                if (task->InProgress(false)) BeginQuestTask(quest->GetFileName(), task->GetUid(), true);
        }
        reader.EndBlock(false);
    }
}

// --- For developers -------------------------------------------------------------------------------------------------

void Quest2Repository::LogQuests() const {
    // Indexed by the numeric value of the task's state, so the order must match Quest2TaskState.
    constexpr const char* kStates[] = {"(unavailable) [0]", "(available)", "(in progress)", "(complete)"};
    const std::string line(60, '-');
    gEngine->Log(kLogInfo, "%s", line.c_str());
    gEngine->Log(kLogInfo, "Quest Repository: %zu Quests", m_quests.size());
    gEngine->Log(kLogInfo, "%s", line.c_str());
    // Goes through the map by name, which lists the quests alphabetically, and leaves out those
    // that are not in progress.
    for (const auto& [name, quest] : m_questsByName) {
        if (!quest->InProgress(false)) continue;
        gEngine->Log(kLogInfo, "0x%8X: %s (%u tasks)", quest->GetId(), name.c_str(), quest->GetNumTasks());
        for (const auto& task : quest->GetTasks())
            gEngine->Log(kLogInfo, "    0x%08X %s %s", task->GetUid(), ToUtf8(task->GetName()).c_str(),
                         kStates[static_cast<int>(task->GetState())]);
    }
    gEngine->Log(kLogInfo, "%s", line.c_str());
}

// The name must not be null, since it becomes a std::string for the lookup, and must be in
// normalised form to be found.
void Quest2Repository::LogQuests(const char* name) const {
    if (const Quest2* quest = GetQuest(name)) return quest->Describe();
    gEngine->Log(kLogInfo, "Quest2Repository: No such quest '%s'!", name);
}

// Turns the task's index into its uid and then takes the ordinary path, with the same checks,
// events and save request as in play. An unknown quest or index does nothing.
void Quest2Repository::DebugBeginQuest(const char* name, unsigned taskIndex) {
    const Quest2* quest = GetQuest(name);
    const Quest2Task* task = quest ? quest->GetTaskByIndex(static_cast<int>(taskIndex)) : nullptr;
    if (task) BeginQuestTask(name, task->GetUid(), false);
}

void Quest2Repository::DebugCompleteQuest(const char* name, unsigned taskIndex) {
    const Quest2* quest = GetQuest(name);
    const Quest2Task* task = quest ? quest->GetTaskByIndex(static_cast<int>(taskIndex)) : nullptr;
    // `tellOthers` keeps its default of true, so in a network game the other machines complete the
    // task as well.
    if (task) CompleteQuestTask(name, task->GetUid());
}

}  // namespace GAME
