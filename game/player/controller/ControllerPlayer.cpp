/*
 * Turns the user's input into requests to the current controller state, and leads the player
 * through death and respawn. A click is noted in the orders, then offered to a skill chosen by
 * key, and then goes to the state as a primary or secondary action. Given items are offered to an
 * open window first, then to the equipment and the sacks. After a death, the per-frame death
 * update either waits for the answer to the game-over dialog or loads the respawn place and
 * revives the player once the delay is over.
 */
#include "game/player/controller/ControllerPlayer.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/TriggerToken.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/character/CharacterTypes.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/DialogManager.h"
#include "game/core/GameActivity.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/factions/FactionManager.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/PetCommands.h"
#include "game/player/PlayStats.h"
#include "game/player/controller/ControllerPlayerState.h"

namespace GAME {

REGISTER_CLASS(ControllerPlayer, ControllerAI)

ControllerPlayer::ControllerPlayer() {
    GetEquipmentCtrl().SetController(this);
    m_inventory.SetController(this);
}

void ControllerPlayer::PostParentAttached() {
    // Done here and not in the constructor, because the player's id isn't known until the
    // controller is attached.
    GetEquipmentCtrl().SetParent(GetPlayer());
    m_inventory.SetParent(GetPlayer());
}

Player* ControllerPlayer::GetPlayer() const { return ObjectManager::GetObject<Player>(GetParentId()); }

ControllerPlayerState* ControllerPlayer::GetPlayerState() const {
    // Null also for a state of another type, so callers have to check it.
    return dynamic_cast<ControllerPlayerState*>(GetExecutingState());
}

void ControllerPlayer::Load(const LoadTable& record) {
    ControllerAI::Load(record);
    // The record holds seconds, but the countdown in `DeathUpdate` runs in milliseconds.
    m_deathDelayMs = SecondsToMs(record.GetFloat("controllerDeathDelay"));
}

void ControllerPlayer::Update(int elapsedMs) {
    ControllerAI::Update(elapsedMs);
    m_inventory.Update(elapsedMs);
    // The last step may go below zero: 10 ms left and a frame of 16 ms give -6, where it stays. So
    // the delay is over at zero or less, not just at zero.
    if (m_attackDelayMs > 0) m_attackDelayMs -= elapsedMs;
}

static void AnnounceGameOver(const Player& player) {
    const bool isMale = player.GetGender() != Character_Gender::Female;
    const LocalizationManager& texts = LocalizationManager::Instance();
    // The dialog is filed under `HardcoreGameOver`, the same key under which `EndGameWhenAnswered`
    // looks for the answer.
    gGameEngine->GetDialogManager()->AddDialog(
        DialogType::Message, /*wantsAnswer=*/true, InterestedParty::HardcoreGameOver,
        texts.GenderizeText(isMale, texts.Localize("tagGameOver")), /*modal=*/true, /*closable=*/false);
}

void ControllerPlayer::InitializeStates() {
    const Player* player = GetPlayer();
    if (!player) return;
    // A character that was saved dead starts in the dead state, so that the startup state can't
    // treat it as alive.
    SetState(player->IsAlive() ? "Startup" : "Dead");
    if (!player->IsAlive() && player->IsHardcore()) AnnounceGameOver(*player);  // he was saved dead
}

CharacterActionPermission ControllerPlayer::CheckAction(CharacterAction* action) {
    const Character* character = GetCharacter();
    return character ? CheckPlayerAction(*character, *action) : CharacterActionPermission::Refuse;
}

// --- Input -----------------------------------------------------------------------------------------------------------

bool ControllerPlayer::HandleActionFromMouse(bool moveOnly, bool primary, bool standStill, bool second,
                                             const WorldVec3& place, unsigned& targetId, bool* handled) {
    Player* player = GetPlayer();
    if (!player) return false;
    const auto button = primary ? PlayerOrder::Giver::PrimaryButton : PlayerOrder::Giver::SecondaryButton;
    // Noted before the checks below, so a click that they refuse is noted too.
    m_orders.Hear(button, m_isCommandRepeated);
    if (!player->IsAlive() || player->IsTeleporting()) {
        // Both targets are cleared, so that a button held through a death or a teleport has no old
        // target to go back to.
        m_mouseRepeatTarget = 0;
        targetId = 0;
        return false;
    }
    if (standStill && !m_orders.IsOvertaken()) StopMove();  // the click is for the next state

    // The skill that a key has chosen waits for a new click.
    ControllerAIState& state = *GetExecutingState();
    // Repeats of a held button skip this, or holding the button after an ordinary click would set
    // off a skill that is chosen later.
    if (!m_isCommandRepeated && state.ActivateSuperSkill(standStill, second, place, targetId)) {
        if (handled) *handled = false;
        return false;
    }
    if (!m_isCommandRepeated) m_orders.Hear(button, false);  // that skill had no use for the click
    // The secondary button has no move-only variant, so `moveOnly` is dropped for it.
    return primary ? state.SelectPrimaryAction(moveOnly, standStill, second, place, targetId, m_isCommandRepeated)
                   : state.SelectSecondaryAction(standStill, second, place, targetId, m_isCommandRepeated);
}

bool ControllerPlayer::HandleActionFromJoystick(const WorldVec3& place, bool standStill) {
    return GetExecutingState()->SelectJoystickAction(place, standStill);
}

bool ControllerPlayer::SendSkillAction(const Character*, bool standStill, bool second, unsigned skillId,
                                       const WorldVec3& place, unsigned& targetId) {
    ControllerPlayerState* state = GetPlayerState();
    m_orders.Hear(PlayerOrder::Giver::Key, m_isCommandRepeated);
    return state && state->RequestSkillAction(standStill, second, skillId, place, targetId);
}

bool ControllerPlayer::UseItem(unsigned itemId, ItemSource source, bool destroy) {
    return GetExecutingState()->RequestUseItem(itemId, source, destroy);
}
bool ControllerPlayer::UseItemOn(unsigned itemId, unsigned targetId, ItemSource source) {
    return GetExecutingState()->RequestUseItemOn(itemId, targetId, source);
}
bool ControllerPlayer::ReleasePet(unsigned petId) { return GetExecutingState()->RequestReleasePet(petId); }

bool ControllerPlayer::HandlePetAction(Character* player, bool, bool, const WorldVec3& place, unsigned& targetId) {
    // A click on the pet itself returns before the id is cleared, so the pet goes on waiting for
    // its order.
    if (m_petId == 0 || m_petId == targetId) return false;
    // The id is cleared even if the checks below fail: one choice of a pet is good for one order.
    const Monster* pet = ObjectManager::GetObject<Monster>(std::exchange(m_petId, 0));
    // The pet may have died or changed its leader since it was chosen.
    if (!pet || !player || pet->GetLeader() != player->GetObjectId()) return false;

    if (SoundPak* sound = pet->GetPetAttackSound()) sound->Play(pet->GetCoords());
    const unsigned petId = pet->GetObjectId(), playerId = player->GetObjectId();
    const auto* target = ObjectManager::GetObject<Monster>(targetId);
    // Whatever isn't a foe, such as bare ground, an ally or an object that is no monster, makes
    // this an order to move to the place.
    if (target && gGameEngine->GetFactionManager()->IsFoe(player, target, false)) {
        player->Enqueue(new RequestAllyAttackConfigCmd(petId, playerId, targetId));
    } else {
        player->Enqueue(new RequestAllyMoveConfigCmd(petId, playerId, place));
    }
    return true;
}

void ControllerPlayer::ChatWithNPC(unsigned npcId) {
    if (GetPlayer()) HandleAction(new EngageNpcAction(GetParentId(), npcId));
}

// --- Targets ---------------------------------------------------------------------------------------------------------

void ControllerPlayer::ClearTarget() {
    // Goes first, so that a target set on the way into the idle state is cleared as well. The ally
    // target is kept.
    GoToIdleState();
    m_combatEnemy = 0;
    m_targetPoint = {};
    SetMouseRepeatData(0, {});
}

// The action is a temporary that serves just to turn the player. It doesn't go to the action
// handler, so the current action isn't replaced.
void ControllerPlayer::FaceTarget(unsigned targetId) { LookAtAction(GetParentId(), targetId).FaceTarget(targetId); }

// The skill that a key has chosen, if it waits for a click, or else the button's own.
static HotSlotOption* FindSlotOption(Player* player, bool primary, bool isHeld) {
    if (!player) return nullptr;
    PlayerHotSlotCtrl& slots = player->GetPlayerHotSlotCtrl();
    // Asking for the active option uses up a skill chosen by key. A held button mustn't do that,
    // so it gets its own slot below.
    if (!isHeld) return slots.GetActiveSlotOption(primary);
    return primary ? slots.GetPrimarySlot() : slots.GetSecondarySlot();
}
HotSlotOption* ControllerPlayer::GetPrimarySlotOption() const {
    return FindSlotOption(GetPlayer(), /*primary=*/true, m_isCommandRepeated);
}
HotSlotOption* ControllerPlayer::GetSecondarySlotOption() const {
    return FindSlotOption(GetPlayer(), /*primary=*/false, m_isCommandRepeated);
}

// --- Mailbox ---------------------------------------------------------------------------------------------------------

void ControllerPlayer::PopMailboxItem() {
    // The check is needed because `pop_front` on an empty deque is undefined behaviour.
    if (!m_mailboxItems.empty()) m_mailboxItems.pop_front();
}
void ControllerPlayer::PopMailboxNpcChat() {
    if (!m_mailboxNpcChats.empty()) m_mailboxNpcChats.pop_front();
}

void ControllerPlayer::SetUserText(const std::string& text, int time) {
    // Readers take an empty text or a time of 0 to mean that nothing waits. Such an entry would
    // look like an empty mailbox and hold up the texts behind it.
    if (!text.empty() && time > 0) m_userTexts.push_back({text, time});
}
const std::string& ControllerPlayer::GetMailboxUserText() const {
    // Static, because a reference to it is returned.
    static const std::string kNone;
    // The reference to a waiting text holds until `PopUserText` removes it; texts added at the
    // back don't disturb it.
    return m_userTexts.empty() ? kNone : m_userTexts.front().text;
}
void ControllerPlayer::PopUserText() {
    if (!m_userTexts.empty()) m_userTexts.pop_front();
}

// --- Items -----------------------------------------------------------------------------------------------------------

// In a network game, an item without room stays where it lies, for whoever sees it there.
void ControllerPlayer::PickupItem(unsigned itemId) {
    // Outside a network game `item` stays null, which skips the room check and leaves the pickup
    // to the base class.
    const Item* item = gEngine->IsNetworkEnabled() ? ObjectManager::GetObject<Item>(itemId) : nullptr;
    if (item && !m_inventory.IsSpaceAvailable(item) && !GetEquipmentCtrl().IsEquipSlotEmpty(itemId))
        return m_inventory.WarnOfMissingRoom();
    ControllerAI::PickupItem(itemId);
}

// --- Giving items: an open window gets them first --------------------------------------------------------------------

bool ControllerPlayer::GiveItemToPlayer(unsigned itemId) {
    if (!GetLiveItem(itemId)) return false;
    // An item that the player already wears, carries or holds on the cursor counts as given, so
    // giving the same id twice succeeds without adding it again.
    if (GetEquipmentCtrl().ContainsItem(itemId) || m_inventory.ContainsItem(itemId)) return true;
    if (m_inventory.IsOnCursor(itemId)) return true;
    // The equipment is tried first, and the sacks get what it doesn't take.
    return GetEquipmentCtrl().AutoInsertItem(itemId) || m_inventory.AddItem(itemId, /*anySack=*/true);
}

bool ControllerPlayer::GiveArtifactToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    // The window is told before room is looked for, so it hears of the artifact even if the call
    // then returns false.
    if (itemId != 0 && ui) ui->ArtifactReceived();
    return GiveItemToPlayer(itemId);
}

bool ControllerPlayer::GiveRecoveredItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    // An item that the window takes doesn't go to the sacks. Without a UI, or if the window
    // declines, it is given like any other item.
    return itemId != 0 && ((ui && ui->TakeRecoveredItem(itemId)) || GiveItemToPlayer(itemId));
}

bool ControllerPlayer::GiveDismantledItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return itemId != 0 && ((ui && ui->TakeDismantledItem(itemId)) || GiveItemToPlayer(itemId));
}

bool ControllerPlayer::GiveDismantledBonusItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    return itemId != 0 && ((ui && ui->TakeDismantledBonusItem(itemId)) || GiveItemToPlayer(itemId));
}

// The window is also told of an item that couldn't be made.
bool ControllerPlayer::GiveTinkeredItemToPlayer(unsigned itemId) {
    GameUIInterface* ui = gGameEngine->GetUI();
    // There is no test for 0 here, because the window has to hear of it. `GiveItemToPlayer` turns
    // down an id that has no live item.
    return (ui && ui->TakeTinkeredItem(itemId)) || GiveItemToPlayer(itemId);
}

void ControllerPlayer::BestowToken(const TriggerToken& token) {
    if (Player* player = GetPlayer()) player->BestowToken(token);
}
void ControllerPlayer::RemoveToken(const TriggerToken& token) {
    if (Player* player = GetPlayer()) player->RemoveToken(token);
}

// --- Death and respawn -----------------------------------------------------------------------------------------------

void ControllerPlayer::CharacterIsDying() {
    ControllerAI::CharacterIsDying();
    // Each death starts with the full delay, but the countdown doesn't run until `DeathUpdate`
    // finds the player dead.
    m_deathCountdownMs = m_deathDelayMs;
    gGameEngine->CreateGravestone();
    Player* player = GetPlayer();
    if (!player) return;
    player->ForceSave();  // otherwise a crash, or killing the program, would undo the death
    // Other players need nothing more here, as `DeathUpdate` brings them back.
    if (!player->IsHardcore()) return;

    player->GetPlayStats().IncrementDeaths();
    if (GameUIInterface* ui = gGameEngine->GetUI()) {
        ui->PlayerDied();
        ui->PlayerDied();
    }
    AnnounceGameOver(*player);
}

// After a hardcore death, the game ends once the player has answered the game-over dialog.
void ControllerPlayer::EndGameWhenAnswered() const {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    // Polled with each death update; until an answer is there, nothing happens.
    if (dialogs.GetNumResponsesFor(InterestedParty::HardcoreGameOver) == 0) return;
    // Which answer was given doesn't matter, so the result is dropped.
    dialogs.GetResponseFor(InterestedParty::HardcoreGameOver);
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->EndGame(0);
}

void ControllerPlayer::DeathUpdate(int elapsedMs) {
    const Player* player = GetPlayer();
    if (!player) return;
    // A hardcore player leaves here, so the respawn below is never reached for him.
    if (player->IsHardcore()) return EndGameWhenAnswered();
    // A player who is still on one journey can't begin the next.
    if (player->GetLifeState() != LifeState::Dead || player->IsTeleporting()) return;

    // An id of 0 means that no respawn has been started for this death. Loading starts with the
    // first update that gets here and runs alongside the countdown, so the two waits overlap.
    if (m_respawnActivity == 0) {
        const WorldCamera& camera = *gGameEngine->GetCamera();
        m_respawnActivity = gGameEngine->StartRespawnForLocalPlayer(player->GetClosestRespawnPoint(),
                                                                    camera.GetCameraYaw(), camera.GetCameraDistance());
    }
    m_deathCountdownMs -= elapsedMs;
    const GameActivity* activity = ActivityManager::Get()->GetActivity(m_respawnActivity);
    // An activity that no longer exists counts as loaded, or the player would wait for it forever.
    const bool isLoading = activity && !activity->IsReady();
    // The longer wait decides. With a delay of 3000 ms and frames of 16 ms, the countdown ends
    // with the 188th update, at -8. If loading takes 5 seconds, the player rises after those 5
    // seconds.
    if (isLoading || m_deathCountdownMs > 0) return;
    // Cleared so that the next death starts a respawn of its own.
    m_respawnActivity = 0;
    RespawnMe();
}

void ControllerPlayer::RespawnMe() {
    Player* player = GetPlayer();
    if (!player) return;
    // Leaving `Dead` makes `DeathUpdate` return early from now on, so it can't start a second
    // respawn while this one is under way.
    player->SetLifeState(LifeState::Respawning);
    SetState("Respawning");
    constexpr unsigned kDeathPage = 23;
    // The tutorial belongs to the user at this machine, so the respawn of another player doesn't
    // unlock the page.
    if (player == gGameEngine->GetMainPlayer()) gGameEngine->UnlockTutorialPage(kDeathPage, true);
}

}  // namespace GAME
