// A conversation with choices begins a quest, a merchant sells a sword, a respawn point binds.
#include "game/items/Item.h"
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"
#include "host/ui/Words.h"

namespace GAME::sample {

// Each placement is awaited before the next one begins, so the hero handles one skill at a time.
Script ReadyTheBar(Stage& stage) {
    co_await stage.hero.PutOnBar(kCallHound);
    co_await stage.hero.PutOnBar(kBarkskin);
    co_await stage.hero.PutOnBar(kEmberBolt);
}

Script PlayVillage(Stage& stage) {
    Hero& hero = stage.hero;
    Narrator& story = stage.story;
    const Player& anna = GetPlayer();

    co_await ReadyTheBar(stage);
    story.Tell("Anna, a ", Plain(anna.GetClassNameA()), " of level ", anna.GetCharLevel(), ", comes to ",
               TextOf(gEngine->GetAreaNameTag()), " with ", anna.GetCurrentMoney(), " gold and a knife.");

    co_await hero.TalkTo(kElder);
    // The two answers follow the course of the talk: the first leads to a speech that offers the
    // second, so they can't change places.
    co_await hero.Answer(ConversationStepType::Generic);
    co_await hero.Answer(ConversationStepType::Accept);

    // Taken after the talk with the elder, so only the purchase counts. Buying makes the gain
    // negative, hence the minus sign below: a gain of -25 is told as 25 gold.
    const Possessions before;
    co_await hero.Visit(kMerchant, stage.ui.market);
    co_await hero.Buy(kSword);
    co_await hero.Wear(kSword, EquipmentCtrlLocation::HandRight);
    story.Tell("Tobin the Pedlar has one sword, and takes ", -before.GetGoldGained(),
               " gold for it. The knife goes into her bag.");
    story.ShowTooltip(FindOwn(kSword));

    co_await hero.WalkTo(kByTheHearth);
    // The hearth is looked up afresh at each check, and a hearth that isn't found counts as not
    // yet bound.
    co_await Until("the respawn point to bind", [&] {
        const Entity* hearth = Find<Entity>(kHearth);
        return hearth && anna.IsCurrentRespawnPoint(hearth->GetUniqueID());
    });
    story.Tell("She warms her hands at the Wayfarers' Hearth. It will remember her.");
}

}  // namespace GAME::sample
