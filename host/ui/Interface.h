#pragma once

#include <optional>
#include <string>

#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "host/ui/ConversationWindow.h"
#include "host/ui/Cursor.h"
#include "host/ui/Windows.h"

namespace GAME::sample {

class Narrator;

// The cursor and the windows, which the game drives partly through GameUIInterface and partly by events. It is
// installed as the game's interface for its lifetime.
class Interface : public GameUIInterface {
public:
    explicit Interface(Narrator&);
    ~Interface() override;

    void Update();  // after each frame
    void CloseWindows();

    // On a guest's machine.
    const std::optional<std::string>& GetServerWorld() const { return m_serverWorld; }  // once it is welcomed
    const std::optional<std::string>& GetServerLoss() const { return m_serverLoss; }    // the reason
    bool HasLostGame() const { return m_serverWorld && m_serverLoss; }
    void ForgetServerLoss() { m_serverLoss.reset(); }

    Cursor cursor;
    ConversationWindow conversation;
    MarketWindow market;
    CrafterWindow crafter;
    StashWindow stash;
    ShrineWindow shrine;

protected:
    void SaveGame() override;

private:
    void ServerJoined(const std::string& worldFile) override { m_serverWorld = worldFile; }
    void ServerLost(const std::string& reason) override { m_serverLoss = reason; }
    void OpenConversation(unsigned speakerId, unsigned playerId, Conversation*) override;
    unsigned GetConversationOwner() const override { return conversation.GetOwnerId(); }
    bool ShowCrafterWindow(unsigned npcId) override;
    bool ShowCaravanWindow(unsigned npcId) override;

    void OnMerchant(const GameEvent_Merchant&);
    void OnShrine(const GameEvent_Shrine& event) { shrine.Open(event.shrineId); }

    Narrator& m_story;
    std::optional<std::string> m_serverWorld, m_serverLoss;
    EventHandler<Interface, GameEvent_Merchant> m_merchantHandler{this, &Interface::OnMerchant};
    EventHandler<Interface, GameEvent_Shrine> m_shrineHandler{this, &Interface::OnShrine};
};

}  // namespace GAME::sample
