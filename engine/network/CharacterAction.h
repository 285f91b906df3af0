#pragma once

#include <string>

namespace GAME {

class CharacterActionPacket;
class Name;
class NetPacket;
class WorldVec3;

// How a running action responds to a request for the next one.
enum class CharacterActionPermission {
    Allow = 0,
    Wait = 1,  // until the running action ends
    Refuse = 2,
    AskRunning = 3,
    Interrupt = 4,  // allow, and interrupt the running skill
};

// Something that a character does: walking, attacking, picking up. Owned by the character's action handler.
class CharacterAction {
public:
    explicit CharacterAction(unsigned ownerId) : m_ownerId(ownerId) {}

    virtual ~CharacterAction();
    virtual void Execute() = 0;
    virtual void AnimationCallback(const Name& event) = 0;
    virtual void Finish() = 0;
    virtual void PendingActionAborted() = 0;
    virtual void ActionAborted() {}
    virtual bool IsActive() const = 0;
    virtual NetPacket* GetNetPacket() = 0;  // a new packet for the caller, or null
    virtual void SetPreMoveData(const WorldVec3& destination, unsigned target, unsigned skill, float speed) = 0;
    virtual void LoadPreMoveData(CharacterActionPacket& packet) = 0;
    virtual bool SupportsNetwork() const = 0;
    virtual int GetType() const = 0;
    virtual CharacterAction* GetPreAction() = 0;
    virtual float GetBlendTime() const = 0;
    virtual unsigned GetParentId() const = 0;
    virtual std::string ToString() const = 0;
    virtual CharacterActionPermission QueryActionPermission(CharacterAction* newAction, CharacterAction* queued);

protected:
    unsigned m_ownerId;
};

}  // namespace GAME
