/*
 * Carries out the actions of a character: Execute turns an order into animations, movement, state
 * changes and calls to other objects, AnimationCallback advances the action when the animation
 * reports an event, and Finish ends it and winds down what it began. Actions keep object ids
 * instead of pointers and look the objects up again in each method, since a character, target or
 * item can vanish between two calls. Calls to other objects can end or replace the running action,
 * so code that goes on after such a call tests m_active first where it matters. Skills are kept as
 * a SkillReference, which follows them when their numbers change.
 */
#include "game/character/actions/CharacterActions.h"

#include <algorithm>
#include <iterator>

#include "engine/graphics/AnimationEvents.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/DeathHandlers.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedActor.h"

namespace GAME {

namespace {

// The names of the actions in the log.
struct ActionName {
    CharacterActionType type;
    const char* text;
};
// ToString searches this table and gives "(unset value)" for a type without an entry. AttackAction
// isn't listed, as it overrides ToString.
constexpr ActionName kActionNames[] = {
    {CharacterActionType::Idle, "IdleAction"},
    {CharacterActionType::LongIdle, "LongIdleAction"},
    {CharacterActionType::MoveTo, "MoveToAction"},
    {CharacterActionType::Walk, "WalkAction"},
    {CharacterActionType::PickUp, "PickUpAction"},
    {CharacterActionType::Use, "UseAction"},
    {CharacterActionType::TakeStun, "TakeStunAction"},
    {CharacterActionType::TakeKnockdown, "TakeKnockdownAction"},
    {CharacterActionType::TakeHit, "TakeHitAction"},
    {CharacterActionType::TakeSleep, "TakeSleepAction"},
    {CharacterActionType::Immobilize, "ImobilizeAction"},
    {CharacterActionType::TakeTrap, "TakeTrapAction"},
    {CharacterActionType::Die, "DieAction"},
    {CharacterActionType::Chat, "ChatAction"},
    {CharacterActionType::LookAt, "LookAtAction"},
    {CharacterActionType::PlayAnimation, "PlayAnimationAction"},
    {CharacterActionType::Spawn, "SpawnAction"},
    {CharacterActionType::Respawn, "RespawnAction"},
    {CharacterActionType::EngageNpc, "EngageNpcAction"},
};

// Turns the character on the spot. The direction is worked out on a copy of its coordinates, with
// y as the up axis, and takes effect with SetCoords.
void TurnTo(Character& character, const WorldVec3& place) {
    WorldCoords coords = character.GetCoords();
    coords.LookAtNoLean(coords, place, {0, 1, 0});
    character.SetCoords(coords);
}

// The height is dropped: for an offset of (3, 5, 4) the result is 5, not 7.07.
float GetHorizontalDistance(const WorldVec3& a, const WorldVec3& b) {
    const Vec3 way = b - a;
    return Vec3{way.x, 0, way.z}.Length();
}

}  // namespace

// --- Common ----------------------------------------------------------------------------------------------------------

SkillReference::SkillReference(unsigned characterId, unsigned reference)
    : m_characterId(characterId), m_first(reference) {
    // The number is translated to the skill's id right away, while it is still the one that the
    // order meant. If the character isn't found, the id stays 0 and Get returns the number as
    // given.
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    if (character) m_skillId = character->GetSkillManager().GetSkillIdFromReference(reference);
}

// Goes back from the id to the number of the moment: a skill ordered as number 5 that has moved to
// 7 gives 7. Without an id or a character the first number is the best that is left.
unsigned SkillReference::Get() const {
    const auto* character = m_skillId != 0 ? ObjectManager::GetObject<Character>(m_characterId) : nullptr;
    return character ? character->GetSkillManager().GetSkillReferenceNumber(m_skillId) : m_first;
}

Character* CharacterActionBase::GetCharacter() const { return ObjectManager::GetObject<Character>(m_ownerId); }

// Gives null for a missing and for a dead character alike, so that callers need a single test.
// Dying and respawning use GetCharacter instead, because they work on characters that aren't
// alive.
Character* CharacterActionBase::GetLivingCharacter() const {
    Character* character = GetCharacter();
    return character && character->IsAlive() ? character : nullptr;
}

// A second call replaces the earlier move.
void CharacterActionBase::SetPreMoveData(const WorldVec3& destination, unsigned targetId, unsigned skillReference,
                                         float speed) {
    m_preMove = {destination, targetId, skillReference, speed};
}

// Makes a new action on each call, which the caller owns. The move starts where the character is
// now and uses the run animation. Null means that there is no move to make first, or no character
// to make it.
CharacterAction* CharacterActionBase::GetPreAction() {
    const Character* character = m_preMove ? GetCharacter() : nullptr;
    if (!character) return nullptr;
    return new MoveToAction(m_ownerId, character->GetCoords(), m_preMove->destination, m_preMove->targetId,
                            m_preMove->skillReference, m_preMove->speed, AnimationSet_Type::Run);
}

std::string CharacterActionBase::ToString() const {
    const auto found = std::ranges::find(kActionNames, m_type, &ActionName::type);
    return found != std::end(kActionNames) ? found->text : "(unset value)";
}

// --- Standing and talking --------------------------------------------------------------------------------------------

void IdleAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    // A character that already idles keeps its running clip. The action stays active and takes
    // over with the next "End" event.
    if (character->GetActionState() == ActionState::Idle) return;
    character->SetActionState(ActionState::Idle);
    character->PlayClip(AnimationSet_Type::AttackIdle, 1, false);
}

// A missing animation sends "End" in the next frame, so without the check it would be restarted every frame.
void IdleAction::AnimationCallback(const Name& event) {
    Character* character = event == kAnimationEnd ? GetCharacter() : nullptr;
    if (!character || !character->CanPlayAnimation(AnimationSet_Type::AttackIdle)) return;
    // The clip is started without looping, so this restart at each "End" is what keeps the idle
    // animation going.
    character->PlayClip(AnimationSet_Type::AttackIdle, 1, false);
}

// The timer and the duration belong together: IsTimeUp counts from the latest draw. After a draw
// of 7000 it becomes true 7000 ms later.
void LoungingAction::DrawDuration() {
    constexpr int kMinMs = 3000, kMaxMs = 20000;
    m_timer.Reset();
    m_durationMs = gGameEngine->GetRandomGen().IGenerate(kMinMs, kMaxMs);
}

// PlayClip is reached only if the character has the animation. False means that no new clip was
// started, and callers use it to choose a fallback.
bool LoungingAction::Play(Character& character, AnimationSet_Type type, bool loop) {
    return character.CanPlayAnimation(type) && character.PlayClip(type, 1, loop);
}

// The duration is drawn before the clip is tried, so it is renewed even if this returns false.
bool LoungingAction::StartLongIdle(Character& character) {
    DrawDuration();
    return Play(character, AnimationSet_Type::LongIdle, true);
}

void LongIdleAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    character->SetActionState(ActionState::Fidget);
    if (Play(*character, AnimationSet_Type::IdleTransition, false)) {
        m_phase = Phase::Transition;
    } else {
        // Without a transition animation the long idle starts directly.
        LoungeOrFinish(*character);
    }
}

// Phase::None records that the long idle couldn't start, and the action ends in the same call.
void LongIdleAction::LoungeOrFinish(Character& character) {
    m_phase = StartLongIdle(character) ? Phase::LongIdle : Phase::None;
    if (m_phase == Phase::None) Finish();
}

void LongIdleAction::AnimationCallback(const Name& event) {
    Character* character = event == kAnimationEnd ? GetCharacter() : nullptr;
    if (!character) return;
    // Each "End" moves the action on: Transition leads to LongIdle, LongIdle to Fidget once the
    // time is up, and Fidget back to LongIdle with a new duration.
    switch (m_phase) {
        case Phase::None:
            return Finish();
        case Phase::Transition:
        case Phase::Fidget:
            return LoungeOrFinish(*character);
        case Phase::LongIdle:
            // The time is checked only when an "End" arrives. With 7000 ms drawn and an "End"
            // every 3000 ms, the fidget starts after 9000 ms, so the loop isn't cut off in the
            // middle.
            if (!IsTimeUp()) return;
            if (Play(*character, AnimationSet_Type::Fidget, false)) {
                m_phase = Phase::Fidget;
            } else {
                // Without a fidget animation the loop goes on. The new duration puts off the next
                // try, which would otherwise come with every "End".
                DrawDuration();
            }
    }
}

void ChatAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    // Without a partner the action stays active but leaves the character's direction, state and
    // animation alone.
    if (m_partnerId == 0) return;
    FaceTarget(m_partnerId);
    character->SetActionState(ActionState::Chatting);
    // The animations are tried in order of preference: chat, fidget, long idle. The phase records
    // which one was chosen, for the callback.
    if (Play(*character, AnimationSet_Type::Chat, true)) {
        m_phase = Phase::Chat;
    } else if (Play(*character, AnimationSet_Type::Fidget, false)) {
        m_phase = Phase::Fidget;
    } else {
        // The result isn't needed: a conversation goes on even if the character has none of the
        // three animations.
        StartLongIdle(*character);
        m_phase = Phase::LongIdle;
    }
}

void ChatAction::AnimationCallback(const Name& event) {
    Character* character = event == kAnimationEnd ? GetCharacter() : nullptr;
    if (!character) return;
    // After a chat or fidget clip comes the long idle, and if that is missing, the phase stays and
    // the next "End" tries again. From the long idle, each "End" tries a fidget without waiting
    // for the drawn duration.
    if (m_phase != Phase::LongIdle) {
        if (StartLongIdle(*character)) m_phase = Phase::LongIdle;
    } else if (Play(*character, AnimationSet_Type::Fidget, false)) {
        m_phase = Phase::Fidget;
    }
}

// This also runs when Execute gives up for lack of a living character, so the NPC hears of the end
// in that case too. A partner that isn't an NPC isn't found by this lookup and is told nothing.
void ChatAction::Finish() {
    CharacterActionBase::Finish();
    if (auto* npc = ObjectManager::GetObject<Npc>(m_partnerId)) npc->OnConversationEnd(m_ownerId);
}

void ChatAction::FaceTarget(unsigned targetId) {
    constexpr float kTooClose = 1;
    Character* character = GetCharacter();
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (!character || !target || target == character || !character->ShouldRotateWhenChatting()) return;
    // Very close to the target the character keeps its direction. At distance 0 there would be
    // none to turn to.
    if (World::GetDistance(character->GetCoords(), target->GetCoords()) < kTooClose) return;
    TurnTo(*character, target->GetCoords());
}

// Sets the state but doesn't turn the character. That is left to FaceTarget, which gets its target
// from the caller and not from m_targetId.
void LookAtAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    if (m_targetId != 0) character->SetActionState(ActionState::LookAt);
}

// Unlike the chat's version, this turns the character at any distance and doesn't ask whether it
// should rotate.
void LookAtAction::FaceTarget(unsigned targetId) {
    Character* character = GetCharacter();
    const Entity* target = ObjectManager::GetObject<Entity>(targetId);
    if (character && target && target != character) TurnTo(*character, target->GetCoords());
}

void EngageNpcAction::Execute() {
    if (!GetLivingCharacter()) return Finish();
    auto* npc = ObjectManager::GetObject<Npc>(m_npcId);
    if (!npc) return;
    // If the NPC answers by ordering another action, the handler defers it until this Execute has
    // returned, so the Finish below still ends this action first.
    npc->OnPlayerInteract(m_ownerId, m_first, m_second);
    Finish();
}

// A dead character may play an animation too, so this doesn't ask for a living one.
void PlayAnimationAction::Execute() {
    Character* character = GetCharacter();
    if (!character || !character->PlayClip(m_animation, m_speed, m_loop, m_name, m_iteration)) Finish();
    // Without a character, Finish has already been called above, and there is nothing to set the
    // state on.
    if (!character) return;
    character->SetActionState(ActionState::PlayAnimation);
    character->SetAnimationData(m_animation, m_name, m_speed, m_loop, m_iteration);
}

// --- Moving ----------------------------------------------------------------------------------------------------------

// If another machine controls the character and moves it, the character is free, even if the command that says so is
// still on its way.
bool TravelAction::IsHeld(const Character& character) {
    return character.IsImmobilized() && GetConnections().IsControlledHere(character.GetObjectId());
}

void TravelAction::SetOut(Character& character, unsigned skillReference) const {
    constexpr float kFarOff = 10;
    auto* controller = character.GetControllerAs<ControllerBaseCharacter>();
    // Characters with another kind of controller, or with none, still get the target through
    // SetCurrentAttackTarget below.
    if (controller) controller->SetTarget(m_targetId);
    // Compares where the character is with where the move was ordered to start. If it is 8 away,
    // the movement manager corrects the difference. If it is 12 away, the character is put at the
    // start, but only if that place lies in a region.
    if (World::GetDistance(character.GetCoords(), m_start) <= kFarOff) {
        character.GetMovementManager().CorrectCopy(m_start);
    } else if (m_start.GetRegion()) {
        character.SetPathPosition(m_start);
    }
    character.SetCurrentAttackTarget(m_targetId, m_destination, skillReference);
}

// Stops the character before the action ends. This also happens when Execute refused to set out,
// for example because the character is held.
void TravelAction::Finish() {
    if (Character* character = GetCharacter()) character->StopMoving();
    CharacterActionBase::Finish();
}

void MoveToAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character || !character->GetRegion() || IsHeld(*character)) return Finish();
    SetOut(*character, m_skillReference.Get());
    character->MoveTo(m_destination, GetBlendTime(), m_animation, m_speed);

    const unsigned skillId = character->GetSkillManager().GetSkillIdFromReference(m_skillReference.Get());
    // The movement manager gets the skill's id and not its number, because the number may change
    // before the character arrives.
    character->GetMovementManager().SetPurpose(m_targetId, skillId);
    auto* skill = ObjectManager::GetObject<SkillActivated>(skillId);
    // WarmUpStart may end this action. Finish has then already cleared the warm-up, and setting
    // the flag afterwards would leave it on with no action to take it back.
    if (skill && skill->WarmUpStart(*character) && m_active) {
        character->SetSkillWarmUp(true);
        character->ForceSpeedUpdate();
    }
    // MoveTo doesn't have to get the character going, so the sound depends on the state that it
    // left behind.
    if (character->GetActionState() == ActionState::Move) character->PlayLoopingRunningSound();
}

// Undoes Execute in full: the skill's warm-up, the flag with its effect on the speed, and the
// sound. The base comes last and stops the movement.
void MoveToAction::Finish() {
    if (Character* character = GetCharacter()) {
        const unsigned skillId = character->GetSkillManager().GetSkillIdFromReference(m_skillReference.Get());
        // The skill is told even if its warm-up never started, so WarmUpEnd has to allow for that.
        if (auto* skill = ObjectManager::GetObject<SkillActivated>(skillId)) skill->WarmUpEnd(*character);
        // The speed is recalculated only if the flag was set, and after it is cleared, so that the
        // new speed no longer includes the warm-up.
        if (character->SkillWarmUp()) {
            character->SetSkillWarmUp(false);
            character->ForceSpeedUpdate();
        }
        character->FadeRunningSound();
    }
    TravelAction::Finish();
}

void WalkAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character || IsHeld(*character)) return Finish();
    // This is a reference number, where 0 is a valid value. The 0 passed to SetPurpose below is a
    // skill id and means no skill.
    constexpr unsigned kFirstSkill = 0;
    SetOut(*character, kFirstSkill);
    character->WalkTo(m_destination, GetBlendTime());
    character->GetMovementManager().SetPurpose(m_targetId, /*skillId=*/0);
}

// --- Items and objects -----------------------------------------------------------------------------------------------

void PickUpAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    // The id can name an item or a corpse, so both kinds are looked up in turn. If it is neither,
    // the action ends.
    if (const Item* item = ObjectManager::GetObject<Item>(m_itemId)) {
        // Only players are limited to one piece of such an item. Other characters can take a
        // second one.
        const bool hasOne = DynamicCast<Player>(character) && character->HasItem(item->GetObjectName());
        // The item may have been taken between the order and this start, and then it is no longer
        // in the world.
        if (!item->IsInWorld() || (hasOne && item->CannotPickUpMultiple())) return Finish();
        character->SetActionState(ActionState::Pickup);
        constexpr float kAtItsFeet = 0.01f;
        const WorldCoords& place = item->GetCoords();
        // For an item right at the character's feet there is no sensible direction to turn to. The
        // height doesn't count, so an item straight above or below is treated the same.
        if (GetHorizontalDistance(character->GetCoords(), place) > kAtItsFeet) TurnTo(*character, place);
    } else {
        auto* body = ObjectManager::GetObject<Character>(m_itemId);
        if (!body) return Finish();
        if (body->IsAlive() || !body->IsOfInterest()) return;
        body->TouchedByPlayer();
    }
    // TouchedByPlayer or the state change may have ended this action. Its clip must then not
    // replace the animation of the action that followed.
    if (m_active && !character->PlayClip(AnimationSet_Type::Pickup, 1, false)) Finish();
}

// The "Pickup" event comes from within the clip and only triggers the taking. The action itself
// goes on until "End", or ends early if the character is gone.
void PickUpAction::AnimationCallback(const Name& event) {
    static const Name kPickup("Pickup");
    const Character* character = GetCharacter();
    if (!character || event == kAnimationEnd) return Finish();
    if (event != kPickup) return;
    auto* controller = character->GetControllerAs<ControllerCharacter>();
    // Only the id is handed on. Whether it still names something to take isn't checked again here.
    if (controller) controller->PickupItem(m_itemId);
}

// The request is made only if both the object and a living character exist, but the action ends in
// either case.
void UseAction::Execute() {
    auto* object = ObjectManager::GetObject<FixedActor>(m_objectId);
    if (object && GetLivingCharacter()) object->RequestToUse(m_ownerId);
    Finish();
}

// --- Dying and spawning ----------------------------------------------------------------------------------------------

void DieAction::Execute() {
    Character* character = GetCharacter();
    if (!character) return;
    // Finish relies on this state: it declares the character dead only if it is still Dying.
    character->SetLifeState(LifeState::Dying);
    character->SetActionState(ActionState::Dying);
    // The ids have to be in place before the handlers execute, because the handlers create their
    // objects with them.
    character->GetDeathHandlers().AssignObjectIds(m_handlerIds);
    character->GetDeathHandlers().Execute(m_overkilled);
    character->GetPlayStats().IncrementDeaths();
}

void DieAction::AnimationCallback(const Name& event) {
    // Events can still arrive after the action has ended, and the death handlers must not react to
    // those.
    Character* character = m_active ? GetCharacter() : nullptr;
    if (character) character->GetDeathHandlers().AnimationCallback(event);
}

void DieAction::Finish() {
    // A respawn replaces this action too, and then the character must not be marked as dead.
    Character* character = GetCharacter();
    if (character && character->GetLifeState() == LifeState::Dying) character->ImDead();
    CharacterActionBase::Finish();
}

void SpawnAction::Execute() {
    Character* character = GetCharacter();
    // Without a clip no "End" would come to finish the action, so it has to end here.
    if (!character || !character->PlayClip(AnimationSet_Type::Spawn, 1, false)) Finish();
}

void SpawnAction::AnimationCallback(const Name& event) {
    if (event == kAnimationEnd) Finish();
}

void RespawnAction::Execute() {
    Character* character = GetCharacter();
    // Only a character that isn't alive can respawn. An order that arrives late, or twice, ends
    // without moving the character.
    if (!character || character->IsAlive()) return Finish();
    character->StartRespawn(m_coords);
    // If the clip can't play, the respawn is completed at once, as Finish calls StopRespawn.
    if (!character->PlayClip(AnimationSet_Type::Respawn, 1, false)) Finish();
}

void RespawnAction::AnimationCallback(const Name& event) {
    if (event == kAnimationEnd) Finish();
}

void RespawnAction::Finish() {
    // Every end of the action passes through here, including the one where the character was alive
    // and StartRespawn was never called, so StopRespawn must cope with that.
    if (Character* character = GetCharacter()) character->StopRespawn();
    CharacterActionBase::Finish();
}

}  // namespace GAME
