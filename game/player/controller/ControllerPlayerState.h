#pragma once

#include <string>

#include "engine/graphics/AnimationEvents.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

class FixedActor;
class Item;
class Npc;
class SkillActivated;

// One state of a player's controller. A state turns input into a change of state, an action or a command: the Select
// operations work out what a click is meant for, and the Request operations carry it out. The base state refuses every
// request; subclasses pass them to the default handlers below, which all return silently if their object is missing,
// unreachable or not in the world.
class ControllerPlayerState : public ControllerAIStateT<ControllerPlayer, Player> {
public:
    using ControllerAIStateT::ControllerAIStateT;

    void OnEnd() override {}
    void OnUpdate(int) override {}

    // --- What a click is meant for: true unless it went to a skill ---------------------------------------------------
    bool SelectPrimaryAction(bool moveOnly, bool standStill, bool second, const WorldVec3&, unsigned& targetId,
                             bool isRepeated) override;
    bool SelectSecondaryAction(bool standStill, bool second, const WorldVec3&, unsigned& targetId,
                               bool isRepeated) override;
    bool SelectJoystickAction(const WorldVec3&, bool standStill) override;
    bool ActivateSuperSkill(bool standStill, bool second, const WorldVec3&, unsigned& targetId) override;

    // --- Requests ----------------------------------------------------------------------------------------------------
    virtual bool RequestSkillAction(bool /*standStill*/, bool /*second*/, unsigned /*skillId*/, const WorldVec3&,
                                    unsigned& /*targetId*/) {
        return false;
    }
    virtual void RequestNpcAction(bool /*standStill*/, bool /*second*/, const WorldVec3&, Npc&) {}
    virtual void RequestItemAction(bool /*standStill*/, bool /*second*/, const WorldVec3&, Item&) {}
    virtual void RequestInteractableAction(bool /*standStill*/, bool /*second*/, const WorldVec3&, FixedActor&) {}
    virtual void RequestMoveAction(bool /*standStill*/, bool /*second*/, const WorldVec3&) {}
    using ControllerAIStateT::QuestCommandUseSkill;
    virtual void QuestCommandUseSkill(unsigned skillId, unsigned targetId, const std::string& atRecord);

protected:
    bool DefaultRequestSkillAction(bool standStill, unsigned skillId, const WorldVec3&, unsigned& targetId);
    void DefaultRequestMoveAction(const PlayerOrder& walk);
    void DefaultRequestNpcAction(bool standStill, const Npc&);
    void DefaultRequestItemAction(bool standStill, const WorldVec3&, const Item&);
    void DefaultRequestInteractableAction(const FixedActor&);
    bool DefaultRequestUseItemAction(unsigned itemId, ItemSource, bool destroy);
    bool DefaultRequestUseItemOnAction(unsigned itemId, unsigned targetId, ItemSource);
    bool DefaultRequestReleasePetAction(unsigned petId);
    void DefaultQuestCommandUseSkillAction(unsigned skillId, unsigned targetId, const std::string& atRecord);

    void DefaultBeginImmobilizeAction() { SetState("Immobilized"); }
    void DefaultBeginTrapAction() { SetState("Trapped"); }
    void DefaultBeginStunAction() { SetState("Stunned"); }
    void DefaultBeginKnockdownAction() { SetState("KnockedDown"); }
    void DefaultBeginSleepAction() { SetState("Sleeping"); }
    void DefaultBeginTakeHitAction() { SetState("TakeHit"); }  // players have no such state, which is logged

    void PickupItem(unsigned itemId) { PickUp(itemId); }      // at once, wherever the player stands
    void EngageNpc(unsigned npcId, bool first, bool second);  // at once, wherever the player stands

    // Returns the requested skill and replaces `targetId` with the target that the skill takes. Null if it can't be
    // used now.
    SkillActivated* PrepareSkill(const Player&, bool standStill, unsigned skillId, const WorldVec3&, unsigned& targetId,
                                 bool isTrapped) const;
    // These carry out an order. The skill's target is stored as both the enemy and the ally of the state's data.
    void SetSkillState(const char* state, const PlayerOrder&, const WorldVec3&);
    void SetMoveState(const PlayerOrder& walk, const WorldVec3& moveTo);
    void SetObjectState(const char* state, unsigned objectId, const WorldVec3& moveTo = {});  // of the latest input
    void ActivateAtOnce(Player&, unsigned skillId);
    bool IsWarmingUp() const;                              // the state's skill
    unsigned GetGoal() const { return GetCurrentAlly(); }  // the foe, friend, item or thing that the order is for

    // --- Orders that wait --------------------------------------------------------------------------------------------
    PlayerOrders& GetOrders() const { return GetController()->GetOrders(); }
    using Stage = PlayerOrders::Stage;
    virtual Stage GetStage(const PlayerOrder&) const;  // as far as it matters to the order
    // Whether to obey the order now. If not, it has been kept for later or dropped.
    bool Admit(const PlayerOrder&);
    bool Obey(const PlayerOrder&);  // false: its goal lies outside the world
    bool IsInReach(const PlayerOrder&);
    void GoOn();  // with the next order, or else the player rests
    // Whether the animation of the state's own action has ended.
    bool IsOver(const Name& event) const { return event == kAnimationEnd && GetStage({}) != Stage::Waits; }
    Vec3 GetDirectionTo(const WorldVec3&) const;  // horizontal

private:
    bool RequestAction(Entity& target, bool standStill, bool second, const WorldVec3&);  // false: no action fits
    bool RequestKick(const Entity& target, bool standStill, bool second, const WorldVec3&, unsigned& targetId);
    bool RequestSlotSkill(bool standStill, bool second, const WorldVec3&, unsigned& targetId);
    bool RequestDefaultAttack(bool standStill, bool second, const WorldVec3&, unsigned& targetId);
    bool TryMoveTo(const Player&, const PlayerOrder& walk, const WorldVec3&);
    bool MoveAndPickUpItem(Player&, const WorldVec3&, const Item&, bool mayWalk);
    bool MoveAndPickUpItemAlternate(Player&, const WorldVec3&, const Item&);
};

// Base of the states in which the player is alive: it can use items and release pets even under crowd control.
class ControllerPlayerStateLiving : public ControllerPlayerState {
public:
    using ControllerPlayerState::ControllerPlayerState;

    bool RequestUseItem(unsigned itemId, ItemSource source, bool destroy) override {
        return DefaultRequestUseItemAction(itemId, source, destroy);
    }
    bool RequestUseItemOn(unsigned itemId, unsigned targetId, ItemSource source) override {
        return DefaultRequestUseItemOnAction(itemId, targetId, source);
    }
    bool RequestReleasePet(unsigned petId) override { return DefaultRequestReleasePetAction(petId); }
};

// Base of the states without crowd control: the player obeys every request until something interrupts it.
class ControllerPlayerStateFree : public ControllerPlayerStateLiving {
public:
    using ControllerPlayerStateLiving::ControllerPlayerStateLiving;

    bool RequestSkillAction(bool standStill, bool, unsigned skillId, const WorldVec3& place,
                            unsigned& targetId) override {
        return DefaultRequestSkillAction(standStill, skillId, place, targetId);
    }
    void RequestNpcAction(bool standStill, bool, const WorldVec3&, Npc& npc) override {
        DefaultRequestNpcAction(standStill, npc);
    }
    void RequestItemAction(bool standStill, bool, const WorldVec3& place, Item& item) override {
        DefaultRequestItemAction(standStill, place, item);
    }
    void RequestInteractableAction(bool, bool, const WorldVec3&, FixedActor& object) override {
        DefaultRequestInteractableAction(object);
    }
    void RequestMoveAction(bool standStill, bool, const WorldVec3& place) override {
        const PlayerOrder walk = GetOrders().Make(/*skillId=*/0, /*targetId=*/0, place, standStill);
        if (!standStill && Admit(walk)) Obey(walk);
    }

    void BeginImmobilize() override { DefaultBeginImmobilizeAction(); }
    void BeginTrap() override { DefaultBeginTrapAction(); }
    void BeginStun() override { DefaultBeginStunAction(); }
    void BeginKnockdown() override { DefaultBeginKnockdownAction(); }
    void BeginSleep() override { DefaultBeginSleepAction(); }
    void BeginTakeHit() override { DefaultBeginTakeHitAction(); }
};

}  // namespace GAME
