// All states of the player's controller, and their registration by name.
#include "engine/core/Random.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/player/controller/ControllerPlayerState.h"
#include "game/skills/activated/SkillActivatedWeaponPool.h"
#include "game/skills/activated/SkillChanneled.h"
#include "game/world/FixedActor.h"

namespace GAME {

namespace {

// --- Resting ---------------------------------------------------------------------------------------------------------

class ControllerPlayerStateStartup final : public ControllerPlayerState {
public:
    using ControllerPlayerState::ControllerPlayerState;

    // Nothing happens in this state itself: it hands over to the resting state as soon as it
    // begins.
    void OnBegin() override { SetState("LongIdle"); }
};

// The combat-ready idle state, which lasts until nobody has attacked for a while.
class ControllerPlayerStateIdle final : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    void OnBegin() override {
        GetOrders().TakeNext();  // whatever was to come after an order that a stun has ended
        Idle();
        DrawTime();
    }
    // Each update under attack starts the countdown afresh, so the time counts from the last such
    // update. The test is for less than 0: after 20 quiet updates of 100 ms the 2000 ms are used
    // up, but only the 21st, which leaves -100, changes the state.
    void OnUpdate(int elapsedMs) override {
        const Player* player = GetCharacter();
        if (player && player->IsUnderAttack()) return DrawTime();
        m_leftMs -= elapsedMs;
        if (m_leftMs < 0) SetState("LongIdle");
    }

private:
    // The time is fixed, but a number is drawn all the same: later rolls depend on how many came before them.
    void DrawTime() {
        constexpr int kRestMs = 2000;
        m_leftMs = gGameEngine->GetRandomGen().IGenerate(kRestMs, kRestMs);
    }

    int m_leftMs = 0;
};

class ControllerPlayerStateLongIdle final : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    void OnBegin() override { LongIdle(); }
    // An attack wakes the player into the combat-ready state, whose OnBegin() draws a fresh rest
    // time.
    void Attacked(unsigned) override { SetState("Idle"); }
};

// --- Moving ----------------------------------------------------------------------------------------------------------

// A click straight ahead doesn't search for a new path at once, which would make a held button stutter.
class ControllerPlayerStateMoveTo final : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    void OnBegin() override {
        const Player* player = GetCharacter();
        const WorldVec3 place = GetPointOfInterest();
        if (!player || !place.GetRegion()) return;
        // The heading at the start of the run is kept, because RequestMoveAction() compares later
        // clicks with it.
        m_direction = GetDirectionTo(place);
        // The same state object serves every run, so a click that was put off during an earlier
        // run must be forgotten here, or OnUpdate() would obey it in this one.
        m_next.reset();
        MoveTo(place, 0, 0, AnimationSet_Type::Run, player->GetRunSpeed());
    }
    // A new click takes one of two ways. If it lies in the direction of the present run, it is put
    // off in m_next until OnUpdate() finds the player close to his goal. Any other click is obeyed
    // at once, and the run turns.
    void RequestMoveAction(bool standStill, bool, const WorldVec3& place) override {
        // This is the cosine of the angle between two headings. For directions of length 1 it
        // allows about 0.0006 radians, or 0.034 degrees, which is 6 mm to the side at a distance
        // of 10 m.
        constexpr float kSameHeading = 0.99999982f;
        const PlayerOrder walk = GetOrders().Make(/*skillId=*/0, /*targetId=*/0, place, standStill);
        if (standStill || !Admit(walk)) return;
        if (GetDirectionTo(place).Dot(m_direction) > kSameHeading) {
            // Only the latest click is kept; each one replaces the one before.
            m_next = walk;
            GetOrders().NotePossible();
        } else {
            Obey(walk);
        }
    }
    // A click that was put off is obeyed shortly before the goal, so that the run flows on without
    // a halt. With a goal 10 m away on a straight path, that is after about 7.5 m.
    void OnUpdate(int) override {
        constexpr float kNearlyThere = 2.5f;  // metres
        const Player* player = GetCharacter();
        if (!player || !m_next) return;
        const WorldVec3 goal = player->GetMovementManager().GetMovementTarget();
        // The exchange empties m_next before Obey() gets the order, so one click can't be obeyed
        // twice.
        if (World::GetDistance(player->GetCoords(), goal) < kNearlyThere) Obey(*std::exchange(m_next, {}));
    }
    void EndOfPathReached() override { SetState("Idle"); }
    void PathFailed() override { SetState("Idle"); }

private:
    Vec3 m_direction;
    std::optional<PlayerOrder> m_next;
};

// Moves to the object that is stored as the ally of the state's data.
class ControllerPlayerStateMoveToActorBase : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    // The goal and the skill go along with the place. The skill ID is 0 for runs that don't lead
    // to a strike, as the state data then name none.
    void OnBegin() override {
        if (const Player* player = GetCharacter()) {
            MoveTo(GetPointOfInterest(), GetGoal(), GetCurrentSkillID(), AnimationSet_Type::Run, player->GetRunSpeed());
        }
    }
    void PathFailed() override { SetState("Idle"); }

protected:
    // Looks the goal up by its ID again on each call instead of keeping a pointer, since the
    // object may vanish during the run. The run also ends if the ID belongs to an object of
    // another type than T.
    template <class T>
    void StopWithout() {
        if (!ObjectManager::GetObject<T>(GetGoal())) SetState("Idle");
    }
    bool IsGoal(const Object& object) const { return object.GetObjectId() == GetGoal(); }
    // Hands the goal on as the ally of the next state's data, where that state's GetGoal() finds
    // it. Enemy, skill and place stay empty, as talking, picking up and using need none of them.
    void DealWithGoal(const char* state) { SetState(state, {/*enemyId=*/0, GetGoal(), /*skillId=*/0, {}}); }
};

class ControllerPlayerStateMoveToNpc final : public ControllerPlayerStateMoveToActorBase {
public:
    using ControllerPlayerStateMoveToActorBase::ControllerPlayerStateMoveToActorBase;

    void OnUpdate(int) override { StopWithout<Npc>(); }
    // A click on the NPC he is already running to is ignored; otherwise a held button would start
    // the same run again and again.
    void RequestNpcAction(bool standStill, bool, const WorldVec3&, Npc& npc) override {
        if (!IsGoal(npc)) DefaultRequestNpcAction(standStill, npc);
    }
    void EndOfPathReached() override { DealWithGoal("TalkToNpc"); }
};

class ControllerPlayerStateMoveToItem final : public ControllerPlayerStateMoveToActorBase {
public:
    using ControllerPlayerStateMoveToActorBase::ControllerPlayerStateMoveToActorBase;

    void OnUpdate(int) override { StopWithout<Item>(); }
    // As with NPCs, only a click on another item changes the run.
    void RequestItemAction(bool standStill, bool, const WorldVec3& place, Item& item) override {
        if (!IsGoal(item)) DefaultRequestItemAction(standStill, place, item);
    }
    void EndOfPathReached() override { DealWithGoal("PickupItem"); }
};

// Who runs to a door to open it doesn't use it if a friend has opened it meanwhile, or he would close it again.
class ControllerPlayerStateMoveToFixedItem final : public ControllerPlayerStateMoveToActorBase {
public:
    using ControllerPlayerStateMoveToActorBase::ControllerPlayerStateMoveToActorBase;

    // What a use would do is noted before the run and compared on arrival. If the door is shut at
    // first, m_meansToClose is false; if a friend opens it, IsClosedByUse() has become true and
    // the player leaves it alone. It works the other way round too: who runs to close a door
    // doesn't open it again.
    void OnBegin() override {
        const auto* object = ObjectManager::GetObject<FixedActor>(GetGoal());
        m_meansToClose = object && object->IsClosedByUse();
        ControllerPlayerStateMoveToActorBase::OnBegin();
    }
    void OnUpdate(int) override { StopWithout<FixedActor>(); }
    void RequestInteractableAction(bool, bool, const WorldVec3&, FixedActor& object) override {
        if (!IsGoal(object)) DefaultRequestInteractableAction(object);
    }
    void EndOfPathReached() override {
        const Player* player = GetCharacter();
        const auto* object = ObjectManager::GetObject<FixedActor>(GetGoal());
        // The end of the path alone isn't enough: the object must still exist, be near enough, and
        // react to a use as it would have at the start of the run.
        if (player && object && object->IsNearEnough(*player) && object->IsClosedByUse() == m_meansToClose) {
            DealWithGoal("UseFixedItem");
        } else {
            SetState("Idle");
        }
    }

private:
    bool m_meansToClose = false;
};

// Runs until the target is within reach and then passes it to UseSkill. On the way each update
// checks whether the target is still worth striking, whether someone blocks the last step, and
// whether other weapons have changed the reach.
class ControllerPlayerStateMoveToUseSkill final : public ControllerPlayerStateMoveToActorBase {
public:
    using ControllerPlayerStateMoveToActorBase::ControllerPlayerStateMoveToActorBase;

    void OnBegin() override {
        // Noted once at the start, so that OnUpdate() can tell a foe who has made peace from a
        // target that was never a foe, such as a friend to be healed.
        m_isAfterEnemy = IsTargetAnEnemy();
        // The place from an earlier run must not count as a place where the player is stuck now.
        m_heldUpAt = {};
        m_reach = GetReach();
        ControllerPlayerStateMoveToActorBase::OnBegin();
    }
    void OnUpdate(int elapsedMs) override {
        const auto* target = ObjectManager::GetObject<Entity>(GetGoal());
        const auto* character = DynamicCast<Character>(target);
        // Only a character who was a valid enemy at the start can be reconciled. For any other
        // target m_isAfterEnemy is false and the run goes on.
        const bool isReconciled = character && m_isAfterEnemy && !IsTargetAnEnemy();
        if (GameEngine::IsDeadOrBroken(target) || isReconciled) {
            GoOn();
        } else if (character && IsHeldUp(*character, elapsedMs)) {
            // Being stuck a step away is treated like an arrival, so the strike is tried from
            // here.
            EndOfPathReached();
        } else if (target && !IsWarmingUp() && HasReachChanged()) {
            GoOnWithOtherWeapons(*target);
        }
    }
    void EndOfPathReached() override { Strike(GetGoal(), GetController()->GetTargetPoint()); }
    // A blocked charge strikes whatever is in front of the player.
    void PathFailed() override {
        // A failed path normally counts as an arrival. That is harmless when the target is far
        // off, because UseSkill checks the reach itself and goes on to something else, unless the
        // skill comes from a weapon pool. Only a skill whose OnPathFailed() agrees strikes ahead
        // instead.
        const Player* player = GetCharacter();
        auto* skill = ObjectManager::GetObject<Skill>(GetCurrentSkillID());
        if (!player || !skill || !skill->OnPathFailed()) return EndOfPathReached();
        // The aim is the player's place moved by his forward vector. With target ID 0 the strike
        // is no longer bound to the target he was running to.
        WorldVec3 ahead = player->GetCoords();
        ahead.Translate(player->GetCoords().GetForward());
        Strike(/*targetId=*/0, ahead);
    }

private:
    // The target is stored both as enemy and as ally of the new state's data, as UseSkill asks for
    // it through GetGoal() as well as GetCurrentEnemy().
    void Strike(unsigned targetId, const WorldVec3& place) {
        SetState("UseSkill", {targetId, targetId, GetCurrentSkillID(), place});
    }
    bool IsTargetAnEnemy() const {
        const Player* player = GetCharacter();
        const auto* skill = ObjectManager::GetObject<Skill>(GetCurrentSkillID());
        return player && skill && skill->ValidateEnemy(*player, GetGoal());
    }
    float GetReach() const {
        return Character::GetTargetDistance(m_controller.GetParentId(), GetGoal(), GetCurrentSkillID());
    }
    // Compares and stores in one step, so each change is reported once. OnUpdate() doesn't call
    // this during a warm-up, so m_reach keeps the old value and the change is still noticed
    // afterwards.
    bool HasReachChanged() {
        const float before = std::exchange(m_reach, GetReach());
        return m_reach != before;
    }
    // Relies on HasReachChanged() having just stored the new reach. If a blade with a reach of 2 m
    // gives way to a bow with 12 m while the target is 8 m away, he strikes at once. In the
    // opposite case he needs a new path, to a point that suits the shorter reach.
    void GoOnWithOtherWeapons(const Entity& target) {
        Player* player = GetCharacter();
        if (!player) return;
        if (World::GetDistance(player->GetCoords(), target.GetCoords()) < m_reach) return EndOfPathReached();
        const WorldVec3 place = player->GetMoveToPoint(GetGoal(), GetCurrentSkillID(), target.GetCoords());
        MoveTo(place, GetGoal(), GetCurrentSkillID(), AnimationSet_Type::Run, player->GetRunSpeed());
    }
    // Whether somebody in the way keeps the player a step out of reach.
    bool IsHeldUp(const Character& target, int elapsedMs) {
        constexpr float kStep = 1, kJostle = 0.15f;  // metres
        constexpr int kPatienceMs = 250;
        const Player* player = GetCharacter();
        if (!player) return false;
        // The count begins anew when the player stands still or has moved at least 0.15 m from the
        // place where it began. The distance is tested with a negated "less than", so that a value
        // that can't be compared also counts as having moved.
        if (!player->IsMoving() || !(World::GetDistance(player->GetCoords(), m_heldUpAt) < kJostle)) {
            m_heldUpAt = player->GetCoords();
            m_heldUpMs = 0;
            return false;
        }
        m_heldUpMs += elapsedMs;
        // More than 250 ms must pass: with updates of 50 ms the first one sets the place, the next
        // five add up to 250, and the sixth gives 300 and passes. Even then he must be less than a
        // step beyond his reach, so with a reach of 2 m the target must be closer than 3 m.
        return m_heldUpMs > kPatienceMs &&
               World::GetDistance(player->GetCoords(), target.GetCoords()) < GetReach() + kStep;
    }

    float m_reach = 0;  // metres; it changes with the weapons
    bool m_isAfterEnemy = false;
    WorldVec3 m_heldUpAt;
    int m_heldUpMs = 0;
};

// --- NPCs and objects ------------------------------------------------------------------------------------------------

class ControllerPlayerStateTalkToNpc final : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    void OnBegin() override {
        Idle();
        m_isPending = true;
        // Tries at once, so that a player who is free to talk doesn't lose an update.
        OnUpdate(0);
    }
    // A player who is still picking something up can't talk yet, so the request waits.
    void OnUpdate(int) override {
        if (!m_isPending) return;
        const unsigned playerId = m_controller.GetParentId(), npcId = GetGoal();
        // This action only serves to ask for permission; the conversation itself is requested from
        // the game engine below. Only a refusal makes the request wait for the next update.
        EngageNpcAction talk(playerId, npcId);
        if (m_controller.CheckAction(&talk) == CharacterActionPermission::Refuse) return;
        // Cleared so that one entry into the state sends one request.
        m_isPending = false;
        gGameEngine->EngageNpcRequest(playerId, npcId, /*first=*/false, /*second=*/false);
    }
    // Holding the button on the same NPC doesn't open the conversation again, but a new click on
    // him does.
    void RequestNpcAction(bool standStill, bool, const WorldVec3&, Npc& npc) override {
        const bool isHeld = npc.GetObjectId() == GetGoal() && GetController()->IsCommandRepeated();
        if (!isHeld) DefaultRequestNpcAction(standStill, npc);
    }

protected:
    // Until the request has gone out, other orders are judged as coming too early, so they don't
    // push the conversation aside.
    Stage GetStage(const PlayerOrder& order) const override {
        return m_isPending ? Stage::Waits : ControllerPlayerStateFree::GetStage(order);
    }

private:
    bool m_isPending = false;
};

class ControllerPlayerStateHandleThing : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    void HandleEvent(const Name& event) override {
        if (IsOver(event)) SetState("Idle");
    }
};

class ControllerPlayerStatePickupItem final : public ControllerPlayerStateHandleThing {
public:
    using ControllerPlayerStateHandleThing::ControllerPlayerStateHandleThing;

    void OnBegin() override { PickupItem(GetGoal()); }
    // A repeated click on the same item must not start the movement again from the beginning.
    void RequestItemAction(bool standStill, bool, const WorldVec3& place, Item& item) override {
        if (item.GetObjectId() != GetGoal()) DefaultRequestItemAction(standStill, place, item);
    }

protected:
    // What is held waits until he has the item.
    Stage GetStage(const PlayerOrder& order) const override {
        // An item that is still in the world hasn't been taken yet. A held button waits for that,
        // while a fresh click is judged as usual and may break off the pickup.
        const auto* item = ObjectManager::GetObject<Item>(GetGoal());
        const bool isReaching = item && item->IsInWorld();
        return order.isHeldOn && isReaching ? Stage::Waits : ControllerPlayerStateHandleThing::GetStage(order);
    }
};

class ControllerPlayerStateUseFixedItem final : public ControllerPlayerStateHandleThing {
public:
    using ControllerPlayerStateHandleThing::ControllerPlayerStateHandleThing;

    void OnBegin() override { Use(GetGoal()); }
    // A second click on the same object is swallowed, so it isn't used twice by accident.
    void RequestInteractableAction(bool, bool, const WorldVec3&, FixedActor& object) override {
        if (object.GetObjectId() != GetGoal()) DefaultRequestInteractableAction(object);
    }
};

// --- Skills ----------------------------------------------------------------------------------------------------------

class ControllerPlayerStateUseSkill final : public ControllerPlayerStateFree {
public:
    using ControllerPlayerStateFree::ControllerPlayerStateFree;

    // Gives up and goes on if the target no longer exists or is out of reach; otherwise the strike
    // becomes pending. Target ID 0 means a strike at a place and never counts as gone. Skills from
    // a weapon pool skip the test of the reach.
    void OnBegin() override {
        m_isPending = false;
        if (!GetCharacter()) return SetState("Idle");
        const unsigned targetId = GetGoal(), skillId = GetCurrentSkillID();
        const bool isTargetGone = targetId != 0 && !ObjectManager::GetObject<Entity>(targetId);
        const bool isFromPool = ObjectManager::GetObject<SkillActivatedWeaponPool>(skillId) != nullptr;
        const PlayerOrder strike{.skillId = skillId, .targetId = targetId, .place = GetPointOfInterest()};
        if (isTargetGone || (!isFromPool && !IsInReach(strike))) return GoOn();
        m_isPending = true;
        // A run that goes on, or that waits for the end of a swing, would lead out of reach.
        if (m_controller.PeekQueuedAction() || GetController()->GetAttackDelay() > 0) Idle();
        // Often the strike falls at once. If something holds it up, m_isPending stays set and
        // OnUpdate() tries again each time.
        StrikeWhenReady();
    }
    // An order that is older than a beam doesn't end it. A channelled skill ends in the middle of its animation, after
    // which the player stands idle.
    void OnUpdate(int) override {
        // The order of the checks matters. A running skill is left alone, then a pending strike
        // gets its chance, and only after that may the state be left: for a waiting order once the
        // warm-up is over, or because the player stands idle.
        const Player* player = GetCharacter();
        if (!player || player->GetSkillManager().IsRunningSkill()) return;
        if (m_isPending) return StrikeWhenReady();
        const bool isFollowed = GetOrders().HasNext() && !IsWarmingUp();
        if (isFollowed || player->GetActionState() == ActionState::Idle) GoOn();
    }
    void HandleEvent(const Name& event) override {
        // If the player is still in an attack when the end of an animation is reported, the event
        // is ignored, so neither the state nor the weapons change in the middle of a strike.
        if (event != kAnimationEnd || IsStriking()) return;
        if (!m_isPending && !GetOrders().HasNext()) SetState("Idle");
        GetController()->SwitchWeapons();  // the next strike may begin before the next update
    }
    // A foe on the move gets twice the tolerance, since he may have gone a little further by the
    // time the strike is judged. This applies only to the current enemy; any other target gets 1.
    float GetSkillUseTolerance(unsigned targetId) override {
        const auto* target = targetId == GetCurrentEnemy() ? ObjectManager::GetObject<Character>(targetId) : nullptr;
        return target && target->IsMoving() ? 2.0f : 1.0f;
    }

protected:
    // A running beam is asked about first, as it decides on its own terms what may happen beside
    // it: a walk can go along with it if the skill allows that. Without a beam, orders wait as
    // long as the strike is pending, except during a warm-up.
    Stage GetStage(const PlayerOrder& order) const override {
        const auto* beam = ObjectManager::GetObject<SkillChanneled>(GetCurrentSkillID());
        if (beam && beam->IsRunning())
            return order.IsWalk() && beam->GoesOnWhileMoving() ? Stage::ChannelsOnTheWay : Stage::Channels;
        return m_isPending && !IsWarmingUp() ? Stage::Waits : ControllerPlayerStateFree::GetStage(order);
    }

private:
    bool IsStriking() const {
        const Player* player = GetCharacter();
        return player && player->GetActionState() == ActionState::Attack;
    }
    // Weapons change between two strikes. While they wait for it, no strike follows before the last one has ended, and
    // none before the new ones are in hand.
    void StrikeWhenReady() {
        const ControllerPlayer& controller = *GetController();
        const bool isChanging = controller.IsChangingEquipment() || (controller.WantsOtherWeapons() && IsStriking());
        // Nothing is lost by returning here: m_isPending is still set, so the next update asks
        // again.
        if (isChanging || controller.GetAttackDelay() > 0 || IsHeldUp()) return;
        // From here on the strike counts as made, whichever of the three ways below it takes, so
        // later updates don't repeat it.
        m_isPending = false;
        GetOrders().NoteStrike();
        // Drawn before the target is looked at, so a strike uses up one roll even if the foe is
        // already dead.
        const auto seed = static_cast<unsigned>(GameRand());
        const WorldVec3 place = GetPointOfInterest();
        const unsigned playerId = m_controller.GetParentId(), targetId = GetGoal(), skillId = GetCurrentSkillID();
        const auto* target = ObjectManager::GetObject<Entity>(targetId);
        const bool isGone = targetId != 0 && (!target || GameEngine::IsDeadOrBroken(target));
        if (!isGone) return UseSkill(targetId, place, skillId, seed, {});
        // The foe has died before his turn. A skill that needs nobody is aimed at the place. Any other ends at once,
        // but copies of the player would begin it, so they don't hear of it.
        const auto* skill = ObjectManager::GetObject<SkillActivated>(skillId);
        if (skill && skill->NeedsNobody(*GetCharacter(), targetId)) return UseSkill(0, place, skillId, seed, {});
        const unsigned reference = GetCharacter()->GetSkillManager().GetSkillReferenceNumber(skillId);
        m_controller.LocalHandleAction(new AttackAction(playerId, targetId, place, reference, seed, {}));
    }
    // By the running action. That refuses the same skill, which begins again only for another foe.
    bool IsHeldUp() const {
        const Player* player = GetCharacter();
        if (!player) return false;
        const unsigned reference = player->GetSkillManager().GetSkillReferenceNumber(GetCurrentSkillID());
        // A trial action that is never carried out, so its seed doesn't matter.
        AttackAction strike(player->GetObjectId(), GetGoal(), GetPointOfInterest(), reference, /*seed=*/0, {});
        const CharacterActionPermission permission = m_controller.CheckAction(&strike);
        unsigned struckId = 0, skillId = 0;
        WorldVec3 place;
        player->GetCurrentAttackTarget(struckId, place, skillId);
        // Say the running action strikes character 7. A refused order against 9 is held up until
        // that action is over. A refused order against 7 isn't held up, and StrikeWhenReady() goes
        // ahead with it. An answer of Wait holds up both.
        const bool isForAnother = GetCurrentEnemy() != 0 && GetCurrentEnemy() != struckId;
        return permission == CharacterActionPermission::Wait ||
               (permission == CharacterActionPermission::Refuse && isForAnother);
    }

    bool m_isPending = false;
};

// --- Crowd control: the state ends the effect on the authoritative machine -------------------------------------------

template <void (ControllerAI::*Suffer)(), class ReleaseCommand>
class ControllerPlayerStateHeld : public ControllerPlayerStateLiving {
public:
    using ControllerPlayerStateLiving::ControllerPlayerStateLiving;

    // The template argument names the controller method that puts the player into the effect, so
    // the states below differ only in that method, the release command and the call that ends
    // them.
    void OnBegin() override { (m_controller.*Suffer)(); }
    // Sent from OnEnd(), so the release doesn't depend on which event made the player leave the
    // state.
    void OnEnd() override { SendCommand<ReleaseCommand>(m_controller.GetParentId()); }
};

class ControllerPlayerStateImmobilized final
    : public ControllerPlayerStateHeld<&ControllerAI::Immobilize, ReleaseImmobilizeConfigCmd> {
public:
    using ControllerPlayerStateHeld::ControllerPlayerStateHeld;

    void EndImmobilize() override { SetState("Idle"); }
};

// A knocked-down player only stands still.
class ControllerPlayerStateKnockedDown final
    : public ControllerPlayerStateHeld<&ControllerAI::Idle, ReleaseKnockdownConfigCmd> {
public:
    using ControllerPlayerStateHeld::ControllerPlayerStateHeld;

    void OnBegin() override {
        // He is halted first, as he may be hit in the middle of a run.
        if (Player* player = GetCharacter()) player->CharacterStop();
        ControllerPlayerStateHeld::OnBegin();
    }
    void EndKnockdown() override { SetState("Idle"); }
};

class ControllerPlayerStateSleep final
    : public ControllerPlayerStateHeld<&ControllerAI::TakeSleep, ReleaseSleepConfigCmd> {
public:
    using ControllerPlayerStateHeld::ControllerPlayerStateHeld;

    void EndSleep() override { SetState("Idle"); }
};

class ControllerPlayerStateStunned final
    : public ControllerPlayerStateHeld<&ControllerAI::TakeStun, ReleaseStunConfigCmd> {
public:
    using ControllerPlayerStateHeld::ControllerPlayerStateHeld;

    void OnBegin() override {
        // The state counts the stun down itself, from the length in the state data.
        m_leftMs = GetController()->GetCurrentStateData().GetStunMs();
        ControllerPlayerStateHeld::OnBegin();
    }
    void OnUpdate(int elapsedMs) override {
        // A length of 0 or less is never counted down; such a stun lasts until EndStun() is called
        // from elsewhere. The same check keeps EndStun() from being called again after the time is
        // up. With 1000 ms and updates of 300 ms, the fourth update leaves -200 and ends the stun.
        if (m_leftMs <= 0) return;
        m_leftMs -= elapsedMs;
        if (m_leftMs <= 0) GetController()->EndStun();
    }
    void EndStun() override { SetState("Idle"); }

private:
    int m_leftMs = 0;
};

// --- Trapped: skills work only on targets within range ---------------------------------------------------------------

class TrappedSkills : public ControllerPlayerStateLiving {
public:
    using ControllerPlayerStateLiving::ControllerPlayerStateLiving;

    // Returns whether the skill could be used at all, which is also true if the order is then
    // dropped. The caller's clickedId isn't changed; PrepareSkill() works on a copy.
    bool RequestSkillAction(bool standStill, bool, unsigned skillId, const WorldVec3& place,
                            unsigned& clickedId) override {
        const Player* player = GetCharacter();
        if (!player) return false;
        unsigned targetId = clickedId;
        const SkillActivated* skill = PrepareSkill(*player, standStill, skillId, place, targetId, true);
        if (!skill) return false;

        // Only a character is aimed at; anything else that was clicked stands for its place.
        const auto* target = ObjectManager::GetObject<Character>(targetId);
        // If the prepared target isn't a character, the clicked one still gets a chance.
        if (!target) target = ObjectManager::GetObject<Character>(clickedId);
        // A dead target ends the request, except for a channelled skill, which may be aimed there
        // all the same.
        if (GameEngine::IsDeadOrBroken(target) && !skill->IsChanneled()) return false;
        // If a crate with ID 40 was clicked and no character was found, the target ID becomes 0
        // and the skill is aimed at the clicked place.
        if (target || clickedId != 0) targetId = target ? target->GetObjectId() : 0;
        const WorldVec3 aim = target ? WorldVec3(target->GetCoords()) : place;
        // A trapped player can't walk closer, so what is out of range is refused outright. With a
        // tolerance of 1 and a target distance of 3, a target at 3.9 is accepted and one at
        // exactly 4 is not. An order to stand still skips this check.
        const float reach =
            GetSkillUseTolerance(targetId) + Character::GetTargetDistance(player->GetObjectId(), targetId, skillId);
        if (!standStill && reach <= World::GetDistance(player->GetCoords(), aim)) return false;
        const PlayerOrder order = GetOrders().Make(skillId, targetId, aim, standStill);
        GetOrders().NotePossible();
        if (GetOrders().Judge(order, GetStage(order), /*isStrikeNear=*/true) != PlayerOrders::Answer::Dropped)
            SetSkillState("UseSkillWhileTrapped", order, aim);
        return true;
    }
};

class ControllerPlayerStateTrapped final : public TrappedSkills {
public:
    using TrappedSkills::TrappedSkills;

    void OnBegin() override {
        GetOrders().TakeNext();  // whatever was to come after an order that the trap has ended
        m_controller.TakeTrap();
    }
    void OnEnd() override { SendCommand<ReleaseTrapConfigCmd>(m_controller.GetParentId()); }
    void EndTrap() override { SetState("Idle"); }
};

class ControllerPlayerStateUseSkillWhileTrapped final : public TrappedSkills {
public:
    using TrappedSkills::TrappedSkills;

    void OnBegin() override {
        // The target is looked up again, since it may have vanished since the order. If it is
        // still there, the skill is aimed at where it stands now; the stored place serves only
        // strikes without a target.
        const unsigned targetId = GetGoal();
        const auto* target = ObjectManager::GetObject<Character>(targetId);
        if (targetId != 0 && !target) return SetState("Trapped");
        const WorldVec3 aim = target ? WorldVec3(target->GetCoords()) : GetPointOfInterest();
        UseSkill(targetId, aim, GetCurrentSkillID(), static_cast<unsigned>(GameRand()), {});
    }
    void HandleEvent(const Name& event) override {
        // Back to waiting: the trap outlasts the skill until EndTrap() is called.
        if (IsOver(event)) SetState("Trapped");
    }
    void EndTrap() override {
        // Sent here by hand, because this class, unlike Trapped, has no OnEnd() of its own that
        // would do it.
        SendCommand<ReleaseTrapConfigCmd>(m_controller.GetParentId());
        const Player* player = GetCharacter();
        if (player && player->GetActionState() == ActionState::Attack) {
            // A strike that is under way carries over into the normal skill state with the same
            // target, skill and place, so freedom doesn't cut it short.
            SetState("UseSkill", ControllerAIStateData(m_controller.GetCurrentStateData()));
        } else {
            SetState("Idle");
        }
    }
};

// --- Death -----------------------------------------------------------------------------------------------------------

// Only a respawn leaves this state.
class ControllerPlayerStateDying final : public ControllerPlayerState {
public:
    using ControllerPlayerState::ControllerPlayerState;

    void OnBegin() override {}
    // Does nothing on purpose: a further report of the death must not start the dying over again.
    void CharacterIsDead() override {}
};

class ControllerPlayerStateRespawning final : public ControllerPlayerState {
public:
    using ControllerPlayerState::ControllerPlayerState;

    void OnBegin() override {
        Player* player = GetCharacter();
        if (!player) return;
        // The life state changes before the respawn action is handled, so the action already meets
        // a respawning player.
        player->SetLifeState(LifeState::Respawning);
        m_controller.HandleAction(new RespawnAction(player->GetObjectId(), player->GetClosestRespawnPoint()));
    }
    void HandleEvent(const Name& event) override {
        if (event == kAnimationEnd) SetState("Idle");
    }
    void CharacterIsDead() override { SetState("Idle"); }
};

}  // namespace

// The names are the keys that SetState() is called with throughout, so a changed name must be
// changed there too. Each state is created once and entered many times, which is why OnBegin() has
// to reset what a state remembers. "Dying" and "Dead" are two objects of the same class.
void ControllerPlayer::RegisterStates() {
    AddState("Startup", new ControllerPlayerStateStartup(this));
    AddState("Idle", new ControllerPlayerStateIdle(this));
    AddState("LongIdle", new ControllerPlayerStateLongIdle(this));
    AddState("MoveTo", new ControllerPlayerStateMoveTo(this));
    AddState("MoveToNpc", new ControllerPlayerStateMoveToNpc(this));
    AddState("TalkToNpc", new ControllerPlayerStateTalkToNpc(this));
    AddState("MoveToItem", new ControllerPlayerStateMoveToItem(this));
    AddState("PickupItem", new ControllerPlayerStatePickupItem(this));
    AddState("MoveToFixedItem", new ControllerPlayerStateMoveToFixedItem(this));
    AddState("UseFixedItem", new ControllerPlayerStateUseFixedItem(this));
    AddState("MoveToUseSkill", new ControllerPlayerStateMoveToUseSkill(this));
    AddState("UseSkill", new ControllerPlayerStateUseSkill(this));
    AddState("Dying", new ControllerPlayerStateDying(this));
    AddState("Dead", new ControllerPlayerStateDying(this));
    AddState("Immobilized", new ControllerPlayerStateImmobilized(this));
    AddState("Stunned", new ControllerPlayerStateStunned(this));
    AddState("KnockedDown", new ControllerPlayerStateKnockedDown(this));
    AddState("Sleeping", new ControllerPlayerStateSleep(this));
    AddState("Trapped", new ControllerPlayerStateTrapped(this));
    AddState("UseSkillWhileTrapped", new ControllerPlayerStateUseSkillWhileTrapped(this));
    AddState("Respawning", new ControllerPlayerStateRespawning(this));
}

}  // namespace GAME
