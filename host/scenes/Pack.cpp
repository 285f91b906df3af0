// A proxy's monsters against weapon, projectile, buff and pet; loot, a level, a new skill, standing with a faction.
#include "engine/core/Numbers.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "host/Stage.h"
#include "host/hero/Possessions.h"
#include "host/scenes/Scenes.h"
#include "host/scenes/Vale.h"
#include "host/ui/Words.h"

namespace GAME::sample {

// Names a lone foe with Mention and counts the others by kind. The range is 2 * 20 = 40 metres, so
// that foes beyond normal sight are told of as well.
static std::string DescribeFoes() {
    // The map sorts by name, so the order in the sentence doesn't depend on who stands nearest.
    std::map<std::string, std::vector<const Monster*>> kinds;  // by name
    for (const Monster* foe : FindFoes(2 * kSightRange)) kinds[NameOf(*foe)].push_back(foe);
    std::vector<std::string> parts;
    for (const auto& [name, foes] : kinds)
        parts.push_back(foes.size() == 1 ? Mention(*foes.front()) : Count(static_cast<int>(foes.size()), name));
    return List(parts);
}

// Gives the number followed by the name of its level in brackets. Portrait compares this text too,
// so a change in standing shows up there.
std::string DescribeStanding() {
    const float standing = GetPlayer().GetFactionPack().GetValue(FactionType::Survivors);
    std::string levelTag;
    gGameEngine->GetFactionLevelTag(standing, levelTag);
    return std::to_string(ToInt(standing)) + " (" + TextOf(levelTag) + ")";
}

// The foes are described between the approach and the fight, because FindFoes leaves out the dead.
Script FightThePack(Stage& stage) {
    co_await stage.hero.Advance(kPacksHollow);
    stage.story.Tell("In a hollow of the moor the pack lies in wait: ", DescribeFoes(), ".");
    co_await stage.hero.Conquer(kPacksHollow);
}

Script PlayPack(Stage& stage) {
    Hero& hero = stage.hero;
    Narrator& story = stage.story;

    co_await FightThePack(stage);

    // Taken after the fight, so that the gains are the loot alone.
    const Possessions before;
    co_await hero.PickUpLoot();
    story.Tell("The moor is quiet again. The pack leaves ", before.GetGains(), ".");
    story.ShowTooltip(FindOwn(kCharm));

    // The wait's condition tests for null first, so it can't be met without the skill, and the
    // story below can name it.
    auto* blow = ObjectManager::GetObject<Skill>(GetPlayer().GetSkillManager().FindSkillId(kHeavyBlow));
    co_await Until("a skill point", [&] { return blow && SpendPointOn(*blow); });
    co_await Until("an attribute point", SpendPointOnStrength);
    // The skill goes on the bar only after a point has been spent on it.
    co_await hero.PutOnBar(kHeavyBlow);
    story.Tell("Anna spends her points on strength and on ", NameOf(*blow), ". Her standing in the village is now ",
               DescribeStanding(), ".");
}

}  // namespace GAME::sample
