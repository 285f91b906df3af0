#include "host/ui/Interface.h"

#include "engine/data/LocalizationManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/HotSlotOptionPotion.h"
#include "game/inventory/trade/TradeManager.h"
#include "host/CharacterFile.h"
#include "host/ui/Narrator.h"
#include "host/ui/Words.h"

namespace GAME::sample {

Interface::Interface(Narrator& story) : conversation(story), m_story(story) {
    gGameEngine->SetUI(this);
    m_merchantHandler.Register();
    m_shrineHandler.Register();

    // What only the interface knows: how the two potion slots look, and how large the trade window is.
    const LocalizationManager& texts = LocalizationManager::Instance();
    constexpr char kPicture[] = "textures/1x1.tex";
    HotSlotOptionPotion::SetDefaultPotionData(SLOT_TYPE::HealthPotion, kPicture, kPicture,
                                              texts.Localize("tagHUD_PotionHealth"));
    HotSlotOptionPotion::SetDefaultPotionData(SLOT_TYPE::ManaPotion, kPicture, kPicture,
                                              texts.Localize("tagHUD_PotionEnergy"));
    TradeManager& trade = *gGameEngine->GetTradeManager();
    for (TradeState* side : {&trade.GetMyTradeState(), &trade.GetHisTradeState()})
        side->GetInventorySack().SetDims(/*pixelWidth=*/256, /*pixelHeight=*/128, /*searchVertical=*/false);
}

Interface::~Interface() { gGameEngine->SetUI(nullptr); }

// A message is dismissed at once. A question stays until the hero answers it.
void Interface::Update() {
    cursor.Update();
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    if (const Dialog* dialog = dialogs.GetCurrentDialog(); dialog && dialog->type == DialogType::Message) {
        m_story.Tell("* ", Plain(dialog->text));
        dialogs.Answer(1);
    }
}

void Interface::CloseWindows() {
    for (Window* window : std::initializer_list<Window*>{&conversation, &market, &crafter, &stash, &shrine})
        window->Close();
}

// Every machine hears of a player who turns to a merchant.
void Interface::OnMerchant(const GameEvent_Merchant& event) {
    if (event.playerId == gGameEngine->GetPlayerId()) market.Open(event.merchantId);
}

void Interface::OpenConversation(unsigned speakerId, unsigned, Conversation* talk) {
    conversation.Begin(speakerId, *talk);
}

bool Interface::ShowCrafterWindow(unsigned npcId) {
    crafter.Open(npcId);
    return true;
}

bool Interface::ShowCaravanWindow(unsigned npcId) {
    stash.Open(npcId);
    return true;
}

void Interface::SaveGame() {
    if (const Player* player = gGameEngine->GetMainPlayer()) SaveCharacter(*player);
}

}  // namespace GAME::sample
