// A new engine has loaded the character: everything must be as it was saved.
#include "game/player/PlayStats.h"
#include "host/Stage.h"
#include "host/scenes/Portrait.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"
#include "host/ui/Words.h"

namespace GAME::sample {

// Plays on the newly loaded character and compares her with the portrait taken before the save.
Script PlayNextDay(Stage& stage, const Portrait& lastNight) {
    Narrator& story = stage.story;
    const Player& anna = GetPlayer();

    story.Tell("The game was saved and its engine ended. A new one knows of Anna only what the files say.");
    co_await Pause(1000);
    // The comparison logs each difference itself. If there is one, the scene stops here, so that
    // the story doesn't claim that all was kept.
    if (!Portrait(anna).IsSameAs(lastNight)) co_return;

    const PlayStats& deeds = anna.GetPlayStats();
    story.Tell("She wakes at level ", anna.GetCharLevel(), " with ", anna.GetExperiencePoints(), " experience, ",
               anna.GetCurrentMoney(), " gold, ", Count(static_cast<int>(deeds.GetNumberOfMonsterKills()), "kill"),
               ", ", Count(static_cast<int>(deeds.GetNumberOfDeaths()), "death"), " and a standing of ",
               DescribeStanding(), ".");
    // This sentence may be told only because the portraits matched; a feature named here should
    // also be part of Portrait.
    story.Tell("Equipment, bag, stash, skills, bar, formula and quest are all as she left them.");
    co_await stage.hero.TalkTo(kElder);
}

}  // namespace GAME::sample
