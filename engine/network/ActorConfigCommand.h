#pragma once

namespace GAME {

class NetPacket;

// A change to one actor that every machine applies once. Allocated on the heap and owned by the actor from
// Actor::Enqueue on; its data is copied at construction.
class ActorConfigCommand {
public:
    explicit ActorConfigCommand(unsigned actorId) : m_actorId(actorId) {}
    ActorConfigCommand(const ActorConfigCommand&) = default;
    ActorConfigCommand& operator=(const ActorConfigCommand&) = default;

    virtual ~ActorConfigCommand();
    virtual void Execute() = 0;             // applies the change on this machine
    virtual NetPacket* GetNetPacket() = 0;  // a new packet for the caller; may read live objects
    // Asked by the session before a player's command is sent or run; false drops it.
    virtual bool Grant() const { return true; }

    unsigned GetActorId() const { return m_actorId; }
    bool IsNetworked() const { return m_isNetworked; }  // false: runs here and is never sent
    void SetNetworked(bool isNetworked) { m_isNetworked = isNetworked; }

private:
    unsigned m_actorId;
    bool m_isNetworked = false;
};

}  // namespace GAME
