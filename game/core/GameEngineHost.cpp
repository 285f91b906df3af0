/*
 * Links the game engine with the user interface: it asks for service windows to be opened and
 * keeps the texts that the interface reads back. Notifications, chat lines, tutorial progress and
 * the current caravan driver live in m_game, so they go when the game is replaced. The interface
 * pointer may be null, and window requests then return false. Messages for other players go
 * through the network interface, a broadcast being one message for each player in the game.
 */
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/core/GameUIInterface.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "game/network/PlayerManagerClient.h"

namespace GAME {

namespace {

constexpr size_t kMaxChatLines = 200;

}  // namespace

// --- Windows ---------------------------------------------------------------------------------------------------------

bool GameEngine::DisplayCrafterWindow(unsigned npcId) { return m_ui && m_ui->ShowCrafterWindow(npcId); }
bool GameEngine::DisplayEnchanterWindow(unsigned npcId) { return m_ui && m_ui->ShowEnchanterWindow(npcId); }
bool GameEngine::DisplaySkillReallocationWindow(unsigned npcId) {
    return m_ui && m_ui->ShowSkillReallocationWindow(npcId);
}

bool GameEngine::DisplayCaravanWindow(unsigned npcId) {
    // Stored even if no window opens, because CaravanGoodbye takes no id and relies on this one.
    m_game->caravanDriver = npcId;
    return m_ui && m_ui->ShowCaravanWindow(npcId);
}

std::string& GameEngine::GetCaravanDriverTag() { return m_game->caravanDriverTag; }

void GameEngine::CaravanGoodbye() {
    // The driver is kept as an id, not a pointer, since the NPC may have gone by now; the farewell
    // is then skipped.
    if (auto* driver = ObjectManager::GetObject<NpcCaravan>(m_game->caravanDriver)) driver->SayGoodbye();
    m_game->caravanDriver = 0;
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void GameEngine::AddUINotification(UINotification::Type type, const std::wstring& text, bool replace) {
    // Replacing discards every waiting notification, not just the latest.
    if (replace) m_game->notifications.clear();
    m_game->notifications.push_back({type, text});
}

const std::vector<UINotification>& GameEngine::GetUINotifications() const { return m_game->notifications; }
// Empties the very vector that GetUINotifications returns by reference, so a reader must be done
// with its elements first.
void GameEngine::ClearUINotifications() { m_game->notifications.clear(); }
const std::vector<GameEngine::ChatLine>& GameEngine::GetChatLines() const { return m_game->chatLines; }

void GameEngine::AddChatMessage(const std::wstring& first, const std::wstring& second, unsigned char type,
                                Entity* speaker) {
    // Makes room before adding: with 200 lines stored, the oldest goes and the count is 200 again.
    if (m_game->chatLines.size() >= kMaxChatLines) m_game->chatLines.erase(m_game->chatLines.begin());
    // Keeps the speaker's id rather than the pointer, so a line can outlive its speaker; 0 means
    // no speaker.
    m_game->chatLines.push_back({first, second, type, speaker ? speaker->GetObjectId() : 0});
}

void GameEngine::DisplayMessageRemote(unsigned receiver, unsigned insertPlayer, bool asBubble, const std::string& tag) {
    GetNetworkInterface()->DisplayMessageRemote(receiver, insertPlayer, asBubble, tag);
}

void GameEngine::DisplayWMessageRemote(unsigned receiver, bool asBubble, const std::wstring& text) {
    GetNetworkInterface()->DisplayWMessageRemote(receiver, asBubble, text);
}

void GameEngine::BroadcastMessageRemote(unsigned insertPlayer, bool asBubble, const std::string& tag) {
    for (const unsigned playerId : GetPlayerManagerClient()->GetAllPlayersInGame())
        DisplayMessageRemote(playerId, insertPlayer, asBubble, tag);
}

void GameEngine::UnlockTutorialPage(unsigned page, bool sendEvent) { m_game->tutorial.Unlock(page, sendEvent); }
const std::vector<unsigned>& GameEngine::GetUnlockedTutorialPages() const {
    return m_game->tutorial.GetUnlockedPages();
}
void GameEngine::ResetTutorialState() { m_game->tutorial.Reset(); }
TutorialProgress& GameEngine::GetTutorialProgress() { return m_game->tutorial.GetProgress(); }

void GameEngine::UnlockAchievement(const std::string& id) { GetAchievementManager()->Unlock(id); }
// The event's name is used directly as the achievement id, so scripts and achievements must agree
// on it.
void GameEngine::ScriptEvent(const std::string& name) { UnlockAchievement(name); }

}  // namespace GAME
