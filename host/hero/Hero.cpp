// What the hero does in the world.
#include "host/hero/Hero.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/world/World.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"
#include "host/ui/Words.h"

namespace GAME::sample {
namespace {

constexpr int kReactionMs = 200;  // between two looks at the screen

// A click in the middle of a walk or an attack would restart it.
bool IsOccupied() {
    const ActionState state = GetPlayer().GetActionState();
    return GetPlayer().IsMoving() || state == ActionState::Attack || state == ActionState::Pickup;
}

WorldVec3 ToPlace(Spot spot) { return {gEngine->GetWorld()->GetRegionById(spot.regionId), {spot.x, 0, spot.z}}; }

bool IsAt(Spot spot) {
    constexpr float kNearEnough = 2;  // metres
    return World::GetDistance(GetPlayer().GetCoords(), ToPlace(spot)) <= kNearEnough;
}

// A player can't click beyond the screen, and no path leads into a level that isn't loaded.
WorldVec3 GetNextStepTowards(Spot spot) {
    // If kSightRange were 20, a spot 50 m away would give a point 20 m along the straight line,
    // and one 5 m away the spot itself. Walk asks for a step only while the hero is more than 2 m
    // from the spot, so the direction isn't that of a zero vector.
    WorldVec3 place = GetPlayer().GetCoords();
    const Vec3 toSpot = ToPlace(spot) - place;
    place.Translate(toSpot.Normalized() * std::min(toSpot.Length(), kSightRange));
    return place;
}

}  // namespace

// --- Going and clicking ----------------------------------------------------------------------------------------------

Script Hero::WalkTo(Spot spot) {
    return Walk(spot, [] { return false; });
}

Script Hero::Advance(Spot spot) {
    return Walk(spot, [] { return !FindFoes().empty(); });
}

// WalkTo and Advance share this loop and differ in stopsEarly alone. Both conditions are tested
// once per kReactionMs of game time. A long way takes several clicks, a new one whenever the hero
// is free again. When stopsEarly holds, the script ends but doesn't halt a walk that is under way.
Script Hero::Walk(Spot spot, Condition stopsEarly) {
    co_await Goal("the hero to reach a place in region " + std::to_string(spot.regionId));
    m_ui.CloseWindows();
    while (!IsAt(spot) && !stopsEarly()) {
        if (!IsOccupied()) Click(GetNextStepTowards(spot));
        co_await Pause(kReactionMs);
    }
}

// Clicks again and again until isDone holds, because a click is left out while the thing can't be
// found or the hero is occupied. The thing is looked up anew in each round, as it may appear or
// vanish between two of them. The wait ends as soon as isDone holds, so kPatienceMs is merely the
// time before another try.
Script Hero::ClickOn(const char* record, Condition isDone) {
    constexpr int kPatienceMs = 1000;
    co_await Goal(std::string("a click on ") + record + " to have its effect");
    m_ui.CloseWindows();
    while (!isDone()) {
        const Entity* thing = Find<Entity>(record);
        if (thing && !IsOccupied()) Click(*thing);
        co_await UntilOrAfter(kPatienceMs, isDone);
    }
}

Script Hero::Visit(const char* record, const Window& window) {
    // The window is captured by reference and has to outlive the script.
    return ClickOn(record, [&window] { return window.IsOpen(); });
}

Script Hero::PickUpLoot() {
    constexpr int kFallingMs = 1500;
    co_await Goal("the loot to be picked up");
    // The loop below ends at the first look that finds nothing, so the loot must have time to
    // land.
    co_await Pause(kFallingMs);
    while (const Item* item = FindLoot()) {
        if (!IsOccupied()) Click(*item);
        co_await Pause(kReactionMs);
    }
}

// --- Talking ---------------------------------------------------------------------------------------------------------

// A speech without answers closes the window at once, so success is detected by the count of speeches.
Script Hero::TalkTo(const char* record) {
    // The count is taken when TalkTo is called, not when the script first runs. With 3 speeches
    // before, it is done once there are 4, whoever says the fourth.
    return ClickOn(record, [this, before = m_ui.conversation.GetNumSpeeches()] {
        return m_ui.conversation.GetNumSpeeches() > before;
    });
}

Script Hero::Answer(ConversationStepType type) {
    constexpr int kReadingMs = 2000;
    co_await Pause(kReadingMs);
    // The condition does the answering itself: it tries once a frame, and the first success ends
    // the wait, so the answer isn't given twice.
    co_await Until("the answer to be offered", [&] { return m_ui.conversation.Answer(type); });
}

Script Hero::Agree() {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    co_await Until("a question", [&] { return dialogs.GetCurrentDialog() != nullptr; });
    // The question is told before it is answered, since the dialog need not be the current one
    // afterwards.
    m_story.Tell("* ", Plain(dialogs.GetCurrentDialog()->text), " Yes.");
    dialogs.Answer(/*yes*/ 1);
}

// --- Fighting --------------------------------------------------------------------------------------------------------

Script Hero::Fight(Tactics tactics) {
    co_await Goal("the fight to end");
    while (GetPlayer().IsAlive() && !FindFoes().empty()) {
        if (tactics == Tactics::Everything) DrinkIfHurt();
        // No frame has passed since the loop found a foe, so the list has a front. Only an attack
        // holds back the next strike; a hero who is still walking is sent anew, which lets her
        // follow a foe that moves.
        if (GetPlayer().GetActionState() != ActionState::Attack) Strike(*FindFoes().front(), tactics);
        co_await Pause(kReactionMs);
    }
}

// Fight also ends when the hero dies, so the script waits until she is alive again. If she then
// stands elsewhere, IsAt fails and the next round sets out from there. Advance stops early at a
// foe in sight, so a round may also end short of the spot after a victory.
Script Hero::Conquer(Spot spot) {
    do {
        co_await Advance(spot);
        co_await Fight(Tactics::Everything);
        co_await Until("the hero to rise", [] { return GetPlayer().GetLifeState() == LifeState::Alive; });
    } while (!IsAt(spot));
}

// The first skill of the bar that is ready, or else the weapon.
void Hero::Strike(const Monster& foe, Tactics tactics) {
    const PlayerHotSlotCtrl& bar = GetPlayer().GetPlayerHotSlotCtrl();
    // With Tactics::WeaponAlone the condition fails at once, and the strike is a plain click on
    // the foe. Otherwise the slots below kPrimarySlot are tried in order, so a lower slot takes
    // precedence.
    for (unsigned slot = 0; tactics == Tactics::Everything && slot < PlayerHotSlotCtrl::kPrimarySlot; ++slot) {
        const HotSlotOption* option = bar.GetHotSlotOption(slot);
        const bool isSkill = option && option->GetType() == SLOT_TYPE::Skill;
        if (isSkill && option->GetStatus() == HotSlotOptionStatus::Ready) return PressSlotKey(slot, foe);
    }
    Click(foe);
}

void Hero::DrinkIfHurt() {
    constexpr int kWorthAPotion = 30;
    Player& player = GetPlayer();
    PlayerHotSlotCtrl& bar = player.GetPlayerHotSlotCtrl();
    // With a limit of 100, a life of 65 gives 35 lost, enough for a potion if one is ready; a life
    // of 75 gives 25, and she waits.
    const int lostLife = ToInt(player.GetLifeLimit() - player.GetCurrentLife());
    if (lostLife < kWorthAPotion || bar.GetHealthPotionStatus() != HotSlotOptionStatus::Ready) return;
    m_story.Tell(NameOf(player), " has lost ", lostLife, " life, and drinks a potion from her belt.");
    bar.ActivateHealthPotionSlot();
}

}  // namespace GAME::sample
