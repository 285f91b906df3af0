#pragma once

#include <utility>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/objects/Name.h"
#include "game/character/actions/CharacterActionBase.h"
#include "game/skills/SkillTypes.h"

// All character actions. An action runs until another one replaces it, unless its comment says when it ends; without a
// living character it ends at once.

namespace GAME {

class Skill;
enum class AnimationSet_Type : int;

// The skill of an action, which names it by its reference number. These numbers change when items are put on or taken
// off during the action.
class SkillReference {
public:
    SkillReference(unsigned characterId, unsigned reference);
    unsigned Get() const;  // as of now

private:
    unsigned m_characterId;
    unsigned m_first;        // as of the beginning
    unsigned m_skillId = 0;  // 0: the character had no skill of that number
};

// --- Standing and talking --------------------------------------------------------------------------------------------

class IdleAction final : public CharacterActionBase {
public:
    explicit IdleAction(unsigned ownerId) : CharacterActionBase(ownerId, CharacterActionType::Idle) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    NetPacket* GetNetPacket() override;
};

// Base of idling and chatting: an animation that loops for a random time.
class LoungingAction : public CharacterActionBase {
protected:
    using CharacterActionBase::CharacterActionBase;
    static bool Play(Character&, AnimationSet_Type, bool loop);  // if it is missing, the running animation continues
    void DrawDuration();
    bool StartLongIdle(Character&);  // draws a new duration; false if the animation is missing
    bool IsTimeUp() const { return m_timer.GetTotalTime() >= m_durationMs; }

private:
    GameTimer m_timer;
    int m_durationMs = 0;
};

// Idling with a fidget now and then. Ends if the character has no such animation.
class LongIdleAction final : public LoungingAction {
public:
    explicit LongIdleAction(unsigned ownerId) : LoungingAction(ownerId, CharacterActionType::LongIdle) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    NetPacket* GetNetPacket() override;

private:
    enum class Phase { None, Transition, LongIdle, Fidget };
    void LoungeOrFinish(Character&);

    Phase m_phase = Phase::None;
};

class ChatAction final : public LoungingAction {
public:
    ChatAction(unsigned ownerId, unsigned partnerId)
        : LoungingAction(ownerId, CharacterActionType::Chat), m_partnerId(partnerId) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    void Finish() override;
    NetPacket* GetNetPacket() override;
    void FaceTarget(unsigned targetId);

private:
    enum class Phase { Chat, LongIdle, Fidget };

    unsigned m_partnerId;
    Phase m_phase = Phase::LongIdle;
};

class LookAtAction final : public CharacterActionBase {
public:
    LookAtAction(unsigned ownerId, unsigned targetId)
        : CharacterActionBase(ownerId, CharacterActionType::LookAt), m_targetId(targetId) {}

    void Execute() override;
    NetPacket* GetNetPacket() override;
    void FaceTarget(unsigned targetId);

private:
    unsigned m_targetId;
};

// Starts talking to an NPC and then ends. If the NPC doesn't exist, the action keeps running.
class EngageNpcAction final : public CharacterActionBase {
public:
    EngageNpcAction(unsigned ownerId, unsigned npcId, bool first = false, bool second = false)
        : CharacterActionBase(ownerId, CharacterActionType::EngageNpc),
          m_npcId(npcId),
          m_first(first),
          m_second(second) {}

    void Execute() override;
    NetPacket* GetNetPacket() override;

private:
    unsigned m_npcId;
    bool m_first, m_second;  // handed on to the NPC
};

// Plays an animation that a script or a state asked for.
class PlayAnimationAction final : public CharacterActionBase {
public:
    PlayAnimationAction(unsigned ownerId, AnimationSet_Type type, const Name& name, float speed, bool loop,
                        unsigned iteration)
        : CharacterActionBase(ownerId, CharacterActionType::PlayAnimation),
          m_animation(type),
          m_name(name),
          m_speed(speed),
          m_loop(loop),
          m_iteration(iteration) {}

    void Execute() override;
    NetPacket* GetNetPacket() override;

private:
    AnimationSet_Type m_animation;
    Name m_name;
    float m_speed;
    bool m_loop;
    unsigned m_iteration;
};

// --- Moving: the movement manager tells the controller when the path ends --------------------------------------------

class TravelAction : public CharacterActionBase {
public:
    void Finish() override;

protected:
    TravelAction(unsigned ownerId, CharacterActionType type, const WorldVec3& start, const WorldVec3& destination,
                 unsigned targetId)
        : CharacterActionBase(ownerId, type), m_start(start), m_destination(destination), m_targetId(targetId) {}
    // Sets the target and the skill to use on arrival. A character that is far from the move's start is put there.
    void SetOut(Character&, unsigned skillReference) const;
    static bool IsHeld(const Character&);

    WorldVec3 m_start, m_destination;
    unsigned m_targetId;
};

// A skill may warm up during the move.
class MoveToAction final : public TravelAction {
public:
    MoveToAction(unsigned ownerId, const WorldVec3& start, const WorldVec3& destination, unsigned targetId,
                 unsigned skillReference, float speed, AnimationSet_Type animation)
        : TravelAction(ownerId, CharacterActionType::MoveTo, start, destination, targetId),
          m_skillReference(ownerId, skillReference),
          m_speed(speed),
          m_animation(animation) {}

    void Execute() override;
    void Finish() override;
    NetPacket* GetNetPacket() override;

private:
    SkillReference m_skillReference;
    float m_speed;  // 1: a normal run
    AnimationSet_Type m_animation;
};

class WalkAction final : public TravelAction {
public:
    WalkAction(unsigned ownerId, const WorldVec3& start, const WorldVec3& destination, unsigned targetId)
        : TravelAction(ownerId, CharacterActionType::Walk, start, destination, targetId) {}

    void Execute() override;
    NetPacket* GetNetPacket() override;
};

// --- Items and objects -----------------------------------------------------------------------------------------------

// Takes an item from the ground, or the loot of a corpse. An animation event triggers the pick-up, and the action ends
// with the animation.
class PickUpAction final : public CharacterActionBase {
public:
    PickUpAction(unsigned ownerId, unsigned itemId)
        : CharacterActionBase(ownerId, CharacterActionType::PickUp), m_itemId(itemId) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    NetPacket* GetNetPacket() override;

private:
    unsigned m_itemId;
};

// Ends at once.
class UseAction final : public CharacterActionBase {
public:
    UseAction(unsigned ownerId, unsigned objectId)
        : CharacterActionBase(ownerId, CharacterActionType::Use), m_objectId(objectId) {}

    void Execute() override;
    NetPacket* GetNetPacket() override;

private:
    unsigned m_objectId;
};

// --- Fighting --------------------------------------------------------------------------------------------------------

// Uses a skill. Ends with the skill's animation, or at once when the skill doesn't start.
class AttackAction final : public CharacterActionBase {
public:
    // Without a target it aims at the position.
    AttackAction(unsigned ownerId, unsigned targetId, const WorldVec3& position, unsigned skillReference, unsigned seed,
                 const TargetLeadingData&);

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    void Finish() override;
    void PendingActionAborted() override;
    NetPacket* GetNetPacket() override;
    std::string ToString() const override;
    CharacterActionPermission QueryActionPermission(CharacterAction* newAction, CharacterAction* queued) override;

private:
    bool IsTargetValid() const;
    const Skill* FindSkill(unsigned reference) const;  // of the character; null: none
    void DelayPlayersAttack() const;

    unsigned m_targetId;
    WorldVec3 m_position;
    SkillReference m_skillReference;
    unsigned m_seed;
    TargetLeadingData m_leading;
    bool m_hadTarget;                // when it was ordered, here or on another machine
    bool m_allowsInterrupt = false;  // set by the animation's "AllowInterrupt" event
};

// Base of the actions that are forced on a character. Only the trap ends at once: it marks the character as trapped and
// leaves it free to act.
class SufferAction : public CharacterActionBase {
public:
    void Execute() override;
    NetPacket* GetNetPacket() override;

protected:
    using CharacterActionBase::CharacterActionBase;
};

class TakeStunAction final : public SufferAction {
public:
    explicit TakeStunAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::TakeStun) {}
};
class TakeKnockdownAction final : public SufferAction {
public:
    explicit TakeKnockdownAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::TakeKnockdown) {}
};
class TakeHitAction final : public SufferAction {
public:
    explicit TakeHitAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::TakeHit) {}
};
class TakeSleepAction final : public SufferAction {
public:
    explicit TakeSleepAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::TakeSleep) {}
};
class ImmobilizeAction final : public SufferAction {
public:
    explicit ImmobilizeAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::Immobilize) {}
};
class TakeTrapAction final : public SufferAction {
public:
    explicit TakeTrapAction(unsigned ownerId) : SufferAction(ownerId, CharacterActionType::TakeTrap) {}
};

// --- Dying and spawning ----------------------------------------------------------------------------------------------

// Carries a character through its death: its death handlers do the work, and at the end it is dead.
class DieAction final : public CharacterActionBase {
public:
    // `handlerIds` are the ids of the objects that the death handlers create, so that all machines use the same ones.
    DieAction(unsigned ownerId, std::vector<unsigned> handlerIds, bool overkilled)
        : CharacterActionBase(ownerId, CharacterActionType::Die),
          m_handlerIds(std::move(handlerIds)),
          m_overkilled(overkilled) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    void Finish() override;
    NetPacket* GetNetPacket() override;

private:
    std::vector<unsigned> m_handlerIds;
    bool m_overkilled;
};

// Ends with its animation.
class SpawnAction final : public CharacterActionBase {
public:
    explicit SpawnAction(unsigned ownerId) : CharacterActionBase(ownerId, CharacterActionType::Spawn) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    NetPacket* GetNetPacket() override;
};

// The character is alive again when the animation ends.
class RespawnAction final : public CharacterActionBase {
public:
    RespawnAction(unsigned ownerId, const WorldCoords& coords)
        : CharacterActionBase(ownerId, CharacterActionType::Respawn), m_coords(coords) {}

    void Execute() override;
    void AnimationCallback(const Name& event) override;
    void Finish() override;
    NetPacket* GetNetPacket() override;

private:
    WorldCoords m_coords;
};

}  // namespace GAME
