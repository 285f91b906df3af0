#include "game/core/GameEngine.h"

namespace GAME {

bool GameEngine::DisplayCrafterWindow(unsigned) { return false; }
bool GameEngine::DisplayEnchanterWindow(unsigned) { return false; }
bool GameEngine::DisplaySkillReallocationWindow(unsigned) { return false; }
bool GameEngine::DisplayCaravanWindow(unsigned) { return false; }
void GameEngine::CaravanGoodbye() {}
void GameEngine::AddUINotification(UINotification::Type, const std::wstring&, bool) {}
void GameEngine::AddChatMessage(const std::wstring&, const std::wstring&, unsigned char, Entity*) {}
void GameEngine::DisplayMessageRemote(unsigned, unsigned, bool, const std::string&) {}
void GameEngine::DisplayWMessageRemote(unsigned, bool, const std::wstring&) {}
void GameEngine::BroadcastMessageRemote(unsigned, bool, const std::string&) {}
void GameEngine::UnlockTutorialPage(unsigned, bool) {}
const std::vector<unsigned>& GameEngine::GetUnlockedTutorialPages() const {
    static std::vector<unsigned> none;
    return none;
}
void GameEngine::ResetTutorialState() {}
TutorialProgress& GameEngine::GetTutorialProgress() {
    static TutorialProgress none;
    return none;
}
void GameEngine::UnlockAchievement(const std::string&) {}
void GameEngine::ScriptEvent(const std::string&) {}
void GameEngine::OpenMarket(unsigned, Market_TypeEnum&, const Vec2&) {}
void GameEngine::CloseMarket(unsigned) {}
InventorySack* GameEngine::GetMarketInventorySack(unsigned, Market_TypeEnum) const { return nullptr; }
bool GameEngine::GetMarketIsItemAffordable(unsigned, unsigned) const { return false; }
bool GameEngine::GetMarketMatchesFactionLevel(unsigned, unsigned) const { return false; }
MarketItemStatus GameEngine::GetMarketItemStatus(unsigned, unsigned) const { return {}; }
bool GameEngine::PlayerPurchaseRequest(unsigned, unsigned) { return false; }
bool GameEngine::PlayerSaleRequest(unsigned, unsigned, bool) { return false; }
void GameEngine::CreateUIPlayerBuyText(unsigned, unsigned, std::vector<GameTextLine>&) const {}
void GameEngine::CreateUIPlayerSellText(unsigned, unsigned, std::vector<GameTextLine>&) const {}
void GameEngine::CreateMarketClient(unsigned) {}
void GameEngine::DestroyMarketClient(unsigned) {}
void GameEngine::ForceMarketRefresh(unsigned) {}
void GameEngine::LogMarkets() const {}

}  // namespace GAME
