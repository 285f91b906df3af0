// How a player's state works out what a click is meant for, and how it starts skills.
#include "game/player/controller/ControllerPlayerState.h"

#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/activated/SkillChanneled.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedActor.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {

// --- Orders that wait ------------------------------------------------------------------------------------------------

ControllerPlayerState::Stage ControllerPlayerState::GetStage(const PlayerOrder& order) const {
    // The first check that fits decides: warming up outweighs a beam, a beam outweighs a queued
    // action, and that outweighs movement. Channels is not among the results here, so a state that
    // wants it reported must override this method.
    const CharacterAction* next = m_controller.PeekQueuedAction();
    if (IsWarmingUp()) return Stage::Charges;
    const auto* beam = ObjectManager::GetObject<SkillChanneled>(order.skillId);
    // Depends on the order and not only on the state: the same moving player gives another stage
    // for an order with a different skill.
    if (beam && beam->GoesOnWhileMoving() && m_controller.IsMoving()) return Stage::ChannelsOnTheWay;
    if (next && next->GetType() != static_cast<int>(CharacterActionType::MoveTo)) return Stage::Waits;
    // A queued MoveTo counts as moving even before the first step is taken.
    return next || m_controller.IsMoving() ? Stage::Moves : Stage::Acts;
}

// Judges an order by what the player is doing. True leaves it to the caller to obey the order now.
// Otherwise it has been queued here or, for the remaining answers, dropped, and the caller must
// not act on it.
bool ControllerPlayerState::Admit(const PlayerOrder& order) {
    using Answer = PlayerOrders::Answer;
    const Stage stage = GetStage(order);
    // Reach matters only for skills. A walk or an object has skill 0 and is passed as not near.
    const bool isStrikeNear = order.skillId != 0 && IsInReach(order);
    const Answer answer = GetOrders().Judge(order, stage, isStrikeNear);
    // An order that comes at once may still turn out to be impossible, so it is noted when it is obeyed.
    if (answer != Answer::AtOnce && stage != Stage::ChannelsOnTheWay) GetOrders().NotePossible();
    // Must come before Append, so that GoOn takes an order that was waiting earlier and not the
    // one that is just being admitted.
    if (answer == Answer::AfterNext) GoOn();
    if (answer == Answer::AfterNext || answer == Answer::AfterCurrent) GetOrders().Append(order);
    return answer == Answer::AtOnce;
}

void ControllerPlayerState::GoOn() {
    const std::optional<PlayerOrder> next = GetOrders().TakeNext();
    // The result of Obey is ignored: an order whose goal has left the world is gone from the
    // queue, and the state stays as it is.
    next ? (void)Obey(*next) : SetState("Idle");
}

Vec3 ControllerPlayerState::GetDirectionTo(const WorldVec3& place) const {
    const Player* player = GetCharacter();
    if (!player) return {};
    Vec3 way = place - player->GetCoords();
    // Height is removed before normalizing, so a slope doesn't shorten the result: 3 m along x, 4
    // m along z and any height give (0.6, 0, 0.8).
    way.y = 0;
    return way.Normalized();
}

// --- Selection -------------------------------------------------------------------------------------------------------

bool ControllerPlayerState::SelectPrimaryAction(bool moveOnly, bool standStill, bool second, const WorldVec3& place,
                                                unsigned& targetId, bool) {
    // Also guards the private helpers below, which use the character without checking it.
    if (!GetCharacter()) return false;
    if (Entity* target = moveOnly ? nullptr : ObjectManager::GetObject<Entity>(targetId)) {
        // Comes first because a kick needs a destructible within range. One that isn't kicked fits
        // no case of RequestAction either and is left to the skill in the slot.
        if (RequestKick(*target, standStill, second, place, targetId)) return false;
        if (RequestAction(*target, standStill, second, place)) return true;
    }
    // Bare ground without `standStill` means walking. If the skill is refused, the click falls
    // through to a move as well.
    const bool isForSkill = targetId != 0 || standStill;
    if (isForSkill && RequestSlotSkill(standStill, second, place, targetId)) return false;
    RequestMoveAction(standStill, second, place);
    return true;
}

// True means that the target's type has a request, not that the request did anything. In a state
// that ignores the request, the click is still used up and doesn't turn into a skill.
bool ControllerPlayerState::RequestAction(Entity& target, bool standStill, bool second, const WorldVec3& place) {
    if (auto* item = DynamicCast<Item>(&target)) {
        RequestItemAction(standStill, second, place, *item);
    } else if (auto* npc = DynamicCast<Npc>(&target)) {
        GetOrders().NotePossible();  // also while they talk, or what is held longer would end the talk
        RequestNpcAction(standStill, second, place, *npc);
    } else if (auto* object = DynamicCast<FixedActor>(&target)) {
        RequestInteractableAction(standStill, second, place, *object);
    } else if (auto* decoration = DynamicCast<Decoration>(&target); decoration && !DynamicCast<Destructible>(&target)) {
        // Walks to the point that the decoration names for this player, not to the clicked one,
        // which may lie on or inside it.
        RequestMoveAction(standStill, second, decoration->GetMoveToPoint(m_controller.GetParentId()));
    } else {
        return false;
    }
    return true;
}

// A player who stands in front of a barrel or a similar destructible kicks it.
bool ControllerPlayerState::RequestKick(const Entity& target, bool standStill, bool second, const WorldVec3& place,
                                        unsigned& targetId) {
    const auto* destructible = DynamicCast<Destructible>(&target);
    if (!destructible || destructible->GetAttackAnimation() != AnimationSet_Type::Kick) return false;
    const Player& player = *GetCharacter();
    const unsigned skillId = player.GetSkillManager().GetDefaultSkillId(DefaultSkill::Kick);
    const auto* kick = ObjectManager::GetObject<Skill>(skillId);
    // Out of range the kick is given up instead of walked to, and the click goes on to the slot's
    // skill.
    if (!kick || !kick->IsTargetInRange(player, targetId, kick->GetRange())) return false;
    // The result is ignored on purpose of the caller's flow: once a kick is in range, the click
    // belongs to it, even if the skill can't start now.
    RequestSkillAction(standStill, second, skillId, place, targetId);
    return true;
}

bool ControllerPlayerState::RequestSlotSkill(bool standStill, bool second, const WorldVec3& place, unsigned& targetId) {
    if (GetCharacter()->GetPlayerHotSlotCtrl().GetDisableHotSlotsOverride()) return false;
    const HotSlotOption* option = GetController()->GetPrimarySlotOption();
    const unsigned skillId = option ? option->GetSkillId() : 0;
    // The default attack stands in only for a slot skill that was refused. With no skill in the
    // slot neither is tried, and the click becomes a move.
    return skillId != 0 && (RequestSkillAction(standStill, second, skillId, place, targetId) ||
                            RequestDefaultAttack(standStill, second, place, targetId));
}

bool ControllerPlayerState::RequestDefaultAttack(bool standStill, bool second, const WorldVec3& place,
                                                 unsigned& targetId) {
    const unsigned skillId = GetCharacter()->GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack);
    return RequestSkillAction(standStill, second, skillId, place, targetId);
}

// Returns false on every path, so a secondary click doesn't count as anything but a skill. There
// is no fallback to walking either.
bool ControllerPlayerState::SelectSecondaryAction(bool standStill, bool second, const WorldVec3& place,
                                                  unsigned& targetId, bool isRepeated) {
    Player* player = GetCharacter();
    if (!player || player->GetPlayerHotSlotCtrl().GetDisableHotSlotsOverride()) return false;
    const HotSlotOption* option = GetController()->GetSecondarySlotOption();
    if (!option) return false;
    if (option->GetType() != HotSlotOption::SLOT_TYPE::Skill) {
        PlayerHotSlotCtrl& slots = player->GetPlayerHotSlotCtrl();
        // An option that isn't a skill is triggered through the hot slots themselves and makes no
        // order. Unless it is ready, the click has no effect.
        if (slots.GetSecondaryStatus() == HotSlotOptionStatus::Ready) slots.ActivateSecondarySlot();
        return false;
    }
    const auto* skill = ObjectManager::GetObject<SkillActivated>(option->GetSkillId());
    if (!skill) return false;
    // A held button waits for the cooldown and warns only once.
    const bool isWaiting = isRepeated && skill->GetReason() == Skill_UseQuery::CoolingDown;
    if (!isWaiting && RequestSkillAction(standStill, second, skill->GetObjectId(), place, targetId)) return false;
    // Reached when the skill was refused and also while a held button waits for the cooldown, so
    // the player can keep striking in the meantime.
    if (skill->UseDefaultWhenUnavailable()) RequestDefaultAttack(standStill, second, place, targetId);
    return false;
}

bool ControllerPlayerState::SelectJoystickAction(const WorldVec3& place, bool standStill) {
    const Player* player = GetCharacter();
    if (!player) return true;
    // The stick is reported before the move is requested, so that the orders know of it when they
    // judge that move. The empty order has no skill, so no beam is looked up for it.
    GetOrders().HearStick(GetDirectionTo(place), GetStage({}));
    WorldVec3 steered;  // as far as walls allow it
    const bool isFound = NavManager::Get()->FindSteeredPoint(player->GetCoords(), place, steered);
    // If no steered point is found, the raw place is requested, and the move handler decides
    // whether it can be reached.
    RequestMoveAction(standStill, false, isFound ? steered : place);
    return true;
}

bool ControllerPlayerState::ActivateSuperSkill(bool standStill, bool second, const WorldVec3& place,
                                               unsigned& targetId) {
    Player* player = GetCharacter();
    if (!player || player->GetPlayerHotSlotCtrl().GetDisableHotSlotsOverride()) return false;
    PlayerHotSlotCtrl& slots = player->GetPlayerHotSlotCtrl();
    const HotSlotOption* option = slots.GetActiveSlotOption();
    if (!option) return false;
    // Done before the request, so the slot is switched off even if the skill is then refused.
    slots.DeactivateActiveSlot();
    // Has to precede the request, because the order is made in there and should count as given by
    // a key and not as held on.
    GetOrders().Hear(PlayerOrder::Giver::Key, /*isHeldOn=*/false);  // the button itself goes on after it
    return RequestSkillAction(standStill, second, option->GetSkillId(), place, targetId);
}

// --- Skills ----------------------------------------------------------------------------------------------------------

void ControllerPlayerState::SetSkillState(const char* state, const PlayerOrder& order, const WorldVec3& place) {
    // `place` is not necessarily the order's own: a skill used on the spot gets the aimed place,
    // while a walk towards the target gets the point to walk to.
    GetOrders().Accept(order);
    SetState(state, {order.targetId, order.targetId, order.skillId, place});
}

void ControllerPlayerState::ActivateAtOnce(Player& player, unsigned skillId) {
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    const unsigned id = player.GetObjectId();
    // Filled with the player's own id and position, so the clicked target and place play no part.
    // Neither the state nor the orders change, and whatever the player is doing goes on.
    if (skill) player.Enqueue(new OfSkill<ActivateSkillConfigCmd>(id, *skill, id, player.GetCoords(), "End"));
}

bool ControllerPlayerState::IsWarmingUp() const {
    const auto* skill = ObjectManager::GetObject<Skill>(GetCurrentSkillID());
    return skill && skill->GetWarmUpWasActive();
}

SkillActivated* ControllerPlayerState::PrepareSkill(const Player& player, bool standStill, unsigned skillId,
                                                    const WorldVec3& place, unsigned& targetId, bool isTrapped) const {
    const ControllerPlayer& controller = *GetController();
    // Looked up as an activated skill, so the id of any other kind of skill gives null and is
    // refused.
    auto* skill = ObjectManager::GetObject<SkillActivated>(skillId);
    // A held button sends repeats, which only a repeatable skill accepts.
    if (!skill || (controller.IsCommandRepeated() && !skill->IsRepeatable())) return nullptr;

    switch (skill->GetTargetType()) {
        case SkillTargetType::Enemy:
            // The controller's current foe replaces whatever the caller passed, and becomes 0 if
            // there is none. A channeled skill may then still go on without a foe, unless
            // `isTrapped` is set.
            targetId = controller.GetCombatEnemy();
            // Clicking on a friend doesn't start an attack at the air.
            if (targetId == 0 && controller.GetCombatAlly() != 0 && (isTrapped || !skill->IsChanneled()))
                return nullptr;
            break;
        case SkillTargetType::Friend:
            targetId = controller.GetCombatAlly();
            break;
        case SkillTargetType::Self:
            targetId = player.GetObjectId();
            break;
        // Other target types keep the caller's target.
        default:
            break;
    }

    const Skill_UseQuery reason = skill->GetReason();
    // No complaint is voiced for a skill that gives way to the default attack, since the player
    // will strike anyway.
    if (!isTrapped && reason == Skill_UseQuery::NotEnoughMana && !skill->UseDefaultWhenUnavailable())
        GetCharacter()->PlayNotEnoughManaVox(skillId);
    const bool isValid = skill->GetValidTarget(player, targetId, place, standStill, 0);
    // Both must hold. A skill that is cooling down gives null even for a good target, and by then
    // `targetId` may have been replaced, so callers that need the old value must pass a copy.
    return isValid && reason == Skill_UseQuery::Available ? skill : nullptr;
}

// Asks only for the type: a friend or a dead body passes as well, so death has to be checked
// separately.
static bool IsAttackable(const Entity* entity) {
    return DynamicCast<Character>(entity) || DynamicCast<Destructible>(entity);
}

bool ControllerPlayerState::DefaultRequestSkillAction(bool standStill, unsigned skillId, const WorldVec3& place,
                                                      unsigned& targetId) {
    Player* player = GetCharacter();
    // From here on true means that the click is dealt with, even if nothing starts. False tells
    // the caller that the skill can't be used, and the default attack may be tried instead.
    if (!player) return false;
    const PlayerOrder request = GetOrders().Make(skillId, targetId, place, standStill);
    // Compares the state's own skill and goal with the request. A waiting order makes it
    // different, because the player is then about to do something else.
    const bool isTheSame = skillId == GetCurrentSkillID() && targetId == GetGoal() && !GetOrders().HasNext();
    const Stage stage = GetStage(request);
    if (isTheSame && (stage == Stage::Moves || stage == Stage::Charges)) {  // he runs for it already
        // Only noted: accepting it again would restart the run or the warm-up with every repeat of
        // a held button.
        GetOrders().NoteSame(request);
        return true;
    }
    // A beam that runs is turned and prolonged as soon as it is prepared again.
    const bool isItsBeam = stage == Stage::Channels && skillId == GetCurrentSkillID();
    // Asked before PrepareSkill, so the beam is not prepared again until the orders allow it. True
    // is returned because the request has been kept or dropped.
    if (isItsBeam && !Admit(request)) return true;

    // PrepareSkill works on a copy. If it refuses, `targetId` still holds the clicked target for
    // the default attack that may follow.
    unsigned chosenId = targetId;
    const unsigned clickedId = targetId;
    const SkillActivated* skill = PrepareSkill(*player, standStill, skillId, place, chosenId, false);
    if (!skill) return false;
    targetId = chosenId;
    // Instant skills skip Admit and Obey: they need no walk and wait for nothing.
    if (skill->GetSkillType() == Skill_Type::Instant) {
        ActivateAtOnce(*player, skillId);
        return true;
    }

    const auto* chosen = ObjectManager::GetObject<Entity>(chosenId);
    // Keeps the clicked thing as the goal when the skill chose nothing that can be struck. With 42
    // clicked and 0 chosen, the order is for 42; with a character 7 chosen, it is for 7.
    const bool isForClicked = !IsAttackable(chosen) && ObjectManager::GetObject<Entity>(clickedId);
    PlayerOrder order = GetOrders().Make(skillId, isForClicked ? clickedId : chosenId, place, standStill);
    if (GameEngine::IsDeadOrBroken(ObjectManager::GetObject<Entity>(order.targetId))) {
        // A skill that needs no target is aimed at the body's place instead. A button that is held on after its foe has
        // died doesn't repeat it there, unless it is a beam or the player stands still to strike at whatever comes.
        unsigned nobody = 0;
        const bool mayAimAtPlace =
            skill->IsChanneled() || (standStill ? skill->GetValidTarget(*player, nobody, place, standStill, 0)
                                                : !order.isHeldOn && skill->NeedsNobody(*player, chosenId));
        // Counts as dealt with, so that the caller doesn't start a default attack on the body.
        if (!mayAimAtPlace) return true;
        order.targetId = 0;
    }
    // True also if the order has to wait. False is left for an admitted order that Obey can't
    // carry out because its goal has no region.
    return !Admit(order) || Obey(order);
}

// An attackable target is walked to and aimed at. Anything else is only walked to.
static WorldVec3 GetAim(const PlayerOrder& order) {
    const auto* target = ObjectManager::GetObject<Entity>(order.targetId);
    return IsAttackable(target) ? WorldVec3(target->GetCoords()) : order.place;
}

bool ControllerPlayerState::Obey(const PlayerOrder& order) {
    Player* player = GetCharacter();
    if (!player) return false;
    // Skill 0 marks a walk. Its handler reports nothing, so a walk counts as obeyed even if no
    // path was found.
    if (order.skillId == 0) {
        DefaultRequestMoveAction(order);
        return true;
    }
    const auto* target = ObjectManager::GetObject<Entity>(order.targetId);
    // Looked up anew because the order may have waited: the target can have moved since, or be
    // gone, in which case the stored place and id 0 are used.
    const WorldVec3 goal = target ? WorldVec3(target->GetCoords()) : order.place;
    const WorldVec3 moveTo = player->GetMoveToPoint(target ? order.targetId : 0, order.skillId, goal);
    // Checked before the reach, since standing still counts as in reach whatever the distance and
    // would otherwise let a goal outside the world through.
    if (!GetAim(order).GetRegion() || !moveTo.GetRegion()) return false;
    if (IsInReach(order)) {
        SetSkillState("UseSkill", order, order.place);
    } else if (player->CanMoveTo(moveTo)) {
        // The state's place is taken up by the point to walk to, so the aimed place is kept in the
        // controller, and it is set before the new state begins.
        GetController()->SetTargetPoint(order.place);
        SetSkillState("MoveToUseSkill", order, moveTo);
    }
    // Also when the goal is neither in reach nor reachable: nothing starts then, and the order is
    // not accepted.
    return true;
}

bool ControllerPlayerState::IsInReach(const PlayerOrder& order) {
    const Player* player = GetCharacter();
    if (!player) return false;
    const float reach = GetSkillUseTolerance(order.targetId) +
                        Character::GetTargetDistance(player->GetObjectId(), order.targetId, order.skillId);
    // With a tolerance of 0.5 m and a target distance of 2 m, a target 2.4 m away is in reach and
    // one at exactly 2.5 m is not. A player told to stand still strikes from any distance.
    return order.standStill || reach > World::GetDistance(player->GetCoords(), GetAim(order));
}

// Carried out even in the base state, unlike the player's own requests, which do nothing until a
// subclass overrides them.
void ControllerPlayerState::QuestCommandUseSkill(unsigned skillId, unsigned targetId, const std::string& atRecord) {
    DefaultQuestCommandUseSkillAction(skillId, targetId, atRecord);
}

// `atRecord` names a position: an object is created from it only to read its coordinates.
void ControllerPlayerState::DefaultQuestCommandUseSkillAction(unsigned skillId, unsigned targetId,
                                                              const std::string& atRecord) {
    Player* player = GetCharacter();
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!player || !skill) return;
    // Instant skills leave before a marker is created, as they ignore both the target and the
    // position.
    if (skill->GetSkillType() == Skill_Type::Instant) return ActivateAtOnce(*player, skillId);
    WorldVec3 place = player->GetCoords();
    // If nothing can be created from the record, or the marker has no region, the player's own
    // position remains the place.
    if (Character* marker = ObjectManager::CreateObjectFromFile<Character>(atRecord)) {
        if (marker->GetRegion()) place = marker->GetCoords();
        // The marker is needed no longer: `place` holds its own copy of the coordinates.
        ObjectManager::DestroyObject(marker->GetObjectId());
    }
    // Goes straight to "UseSkill" without PrepareSkill, Admit or a test of reach: a quest's skill
    // doesn't wait its turn, and the player doesn't walk to the target first.
    SetSkillState("UseSkill", GetOrders().Make(skillId, targetId, place, /*standStill=*/false), place);
}

}  // namespace GAME
