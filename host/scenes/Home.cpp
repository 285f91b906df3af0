// The quest's reward; a relic is set, a formula learned, an artifact crafted; something is sold, something stashed.
#include "game/core/GameEngine.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"
#include "host/ui/Words.h"

namespace GAME::sample {

// The order matters: the formula must be learned before the smith can use it, and each snapshot is
// taken just before the deal that it measures.
Script PlayHome(Stage& stage) {
    Hero& hero = stage.hero;
    Narrator& story = stage.story;
    Interface& ui = stage.ui;

    co_await hero.WalkTo(kByTheHearth);
    co_await hero.TalkTo(kElder);
    co_await hero.Answer(ConversationStepType::Accept);
    co_await Pause(1000);
    // Crafting below finds the formula among the learned ones, not in the bag.
    co_await hero.Use(kFormula);

    story.Tell("Anna holds the Emberstone against her blade.");
    co_await hero.UseOnWorn(kRelic, EquipmentCtrlLocation::HandRight);
    story.ShowTooltip(FindOwn(kSword));

    const Possessions beforeCrafting;
    co_await hero.Visit(kSmith, ui.crafter);
    // Each check looks the formula up again and tries to craft; a formula not yet learned gives
    // null, and the wait goes on.
    co_await Until("the formula, its reagents and the smith's price", [&] {
        const auto* formula = ObjectManager::GetObject<ItemArtifactFormula>(gGameEngine->IsItemInFormulas(kFormula));
        return formula && ui.crafter.Craft(*formula);
    });
    // Without this wait the gains could be told before the talisman is among her belongings.
    co_await Until("the artifact", [] { return FindOwn(kTalisman) != nullptr; });
    // Gold spent is a gain below 0, so the sign is turned: -50 is told as 50.
    story.Tell("Hulda the Smith takes the pelt, the fang and ", -beforeCrafting.GetGoldGained(), " gold, and makes ",
               beforeCrafting.GetGains(), " of them.");
    story.ShowTooltip(FindOwn(kTalisman));

    const Possessions beforeSale;
    co_await hero.Visit(kMerchant, ui.market);
    co_await hero.Sell(kKnife);
    story.Tell("Tobin turns the old knife over twice and gives ", beforeSale.GetGains(), " for it.");

    co_await hero.Visit(kCarter, ui.stash);
    // The name is copied now, since FindOwn searches only what she carries or wears, and the
    // pointer may not outlive this frame.
    const Item* charm = FindOwn(kCharm);
    const std::string charmName = charm ? NameOf(*charm) : "";
    co_await hero.Stash(kCharm);
    story.Tell("The ", charmName, " smells of wolf. She leaves it with Wick the Carter, and goes to bed.");
}

}  // namespace GAME::sample
