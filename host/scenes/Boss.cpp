// The hero dies, rises at the respawn point, wins with a shrine's help and fetches her gravestone.
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"

namespace GAME::sample {

// Plays the same fight twice: first with the weapon alone, to be lost, then with the well's
// blessing, to be won.
Script PlayBoss(Stage& stage) {
    Hero& hero = stage.hero;
    Narrator& story = stage.story;
    const Player& anna = GetPlayer();

    co_await hero.WalkTo(kFensEdge);
    story.Tell("At the edge of the fen there is a well. Anna has just routed a wolf pack, and walks past it.");
    co_await hero.Advance(kBeastsLair);
    story.Tell("What she took for a mound of peat stands up. Her sword, she thinks, will do.");
    // Read while she still lives, so that subtracting the total after she rises gives the price of
    // her death.
    const unsigned experienceInLife = anna.GetExperiencePoints();
    // This fight has to be lost, for the script next waits for her death.
    co_await hero.Fight(Tactics::WeaponAlone);

    // Death is awaited first, because a wait for Alive alone would be over at once if she still
    // stood.
    co_await Until("the hero's death", [&] { return anna.GetLifeState() == LifeState::Dead; });
    co_await Until("the hero to rise", [&] { return anna.GetLifeState() == LifeState::Alive; });
    story.Tell("She wakes by the Wayfarers' Hearth, poorer by ", experienceInLife - anna.GetExperiencePoints(),
               " experience and richer by one lesson.");

    co_await hero.WalkTo(kFensEdge);
    // The click has done its work when the blessing is active, not when she reaches the well.
    co_await hero.ClickOn(kWell, [&] { return anna.IsSkillBuffActive(kBlessing); });
    story.Tell("This time she drinks from the Heron's Well, and its blessing settles on her like oiled wool.");
    co_await hero.Conquer(kBeastsLair);

    // Taken after the fight, so that only the loot counts as gains.
    const Possessions before;
    co_await hero.PickUpLoot();
    story.Tell("In its lair she finds ", before.GetGains(), ".");

    const unsigned experienceAtGrave = anna.GetExperiencePoints();
    // The rise in experience proves that the gravestone was used: from 900 to 950, the story tells
    // of 50.
    co_await hero.ClickOn(kGravestone, [&] { return anna.GetExperiencePoints() > experienceAtGrave; });
    story.Tell("It is odd to read one's own gravestone, but worth ", anna.GetExperiencePoints() - experienceAtGrave,
               " experience.");

    co_await hero.Visit(kRuinedShrine, stage.ui.shrine);
    // The offering is tried again until Restore reports success.
    co_await Until("the shrine to take its offering", [&] { return stage.ui.shrine.Restore(); });
    story.Tell("Behind the lair lies a ruined shrine. She lights the candle there.");
    // This takes for granted that she had no devotion points before.
    co_await Until("the shrine's reward", [&] { return anna.GetDevotionPoints() > 0; });
}

}  // namespace GAME::sample
