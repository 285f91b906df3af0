#pragma once

#include <optional>

#include "engine/geometry/WorldPosition.h"
#include "engine/network/CharacterAction.h"

namespace GAME {

class Character;

// The numbers by which the action matrix and peers know the kinds of actions.
enum class CharacterActionType : int {
    None = 0,
    Idle = 1,
    LongIdle = 3,
    MoveTo = 4,
    Walk = 5,
    PickUp = 6,
    Use = 7,
    Attack = 8,
    TakeStun = 9,
    TakeKnockdown = 10,
    TakeHit = 11,
    TakeSleep = 12,
    Immobilize = 13,
    TakeTrap = 14,
    Die = 15,
    Chat = 16,
    LookAt = 17,
    PlayAnimation = 18,
    Spawn = 19,
    Respawn = 20,
    EngageNpc = 23,
};

// What all actions of characters share. Controllers make them, the character's action handler runs and destroys them.
// An action that ends by itself calls its own Finish; the handler calls Finish again when the next action replaces it.
class CharacterActionBase : public CharacterAction {
public:
    void Execute() override {}
    void AnimationCallback(const Name&) override {}
    void Finish() override { m_active = false; }
    void PendingActionAborted() override {}
    bool IsActive() const override { return m_active; }
    NetPacket* GetNetPacket() override { return nullptr; }
    // Makes the character run to the destination before the action starts.
    void SetPreMoveData(const WorldVec3& destination, unsigned targetId, unsigned skillReference, float speed) override;
    void LoadPreMoveData(CharacterActionPacket&) override;
    bool SupportsNetwork() const override { return m_type != CharacterActionType::None; }
    int GetType() const override { return static_cast<int>(m_type); }
    CharacterAction* GetPreAction() override;  // a new move action, owned by the caller, or null
    float GetBlendTime() const override { return m_blendTime; }
    void SetBlendTime(float ms) { m_blendTime = ms; }
    unsigned GetParentId() const override { return m_ownerId; }
    std::string ToString() const override;

protected:
    explicit CharacterActionBase(unsigned ownerId, CharacterActionType type = CharacterActionType::None)
        : CharacterAction(ownerId), m_type(type) {}
    Character* GetCharacter() const;        // null when it is gone
    Character* GetLivingCharacter() const;  // null also when it isn't alive

    bool m_active = true;

private:
    struct PreMove {
        WorldVec3 destination;
        unsigned targetId;
        unsigned skillReference;
        float speed;
    };

    CharacterActionType m_type;
    float m_blendTime = 250;  // ms
    std::optional<PreMove> m_preMove;
};

}  // namespace GAME
