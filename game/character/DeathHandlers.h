#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class Character;
class DeathSpawnPool;
class Name;

// One thing that happens when a character dies. The character is dead once all of them are done.
class DeathHandler {
public:
    virtual ~DeathHandler() = default;

    // A handler that creates an object on every machine needs an id that all machines share. With id 0, any id is used.
    virtual bool NeedsObjectId() const { return false; }
    void SetObjectId(unsigned id) { m_objectId = id; }

    virtual void Execute(Character&, bool overkilled) = 0;
    virtual void AnimationCallback(Character&, const Name& /*event*/) {}
    virtual void ExternalEvent(Character&, const std::string& /*event*/) {}
    virtual void Update(Character&, int /*elapsedMs*/) {}

    // A handler that waits gets OthersAreDone in every update once only waiting handlers are left, until it is done.
    virtual bool WaitsForOthers() const { return false; }
    virtual void OthersAreDone(Character&) {}

    bool IsDone() const { return m_isDone; }
    void Reset() { m_isDone = false; }  // for the next death

protected:
    unsigned m_objectId = 0;
    bool m_isDone = false;
};

// Handles the body: it bursts, falls as a ragdoll, or plays its death animation.
class DefaultDeathHandler final : public DeathHandler {
public:
    bool NeedsObjectId() const override { return true; }
    void Execute(Character&, bool overkilled) override;
    void AnimationCallback(Character&, const Name& event) override;
    void ExternalEvent(Character&, const std::string& event) override;
    void Update(Character&, int elapsedMs) override;

private:
    bool Burst(Character&) const;

    bool m_isFalling = false;
};

// Spawns the creatures of the character's death pool: at once, or at an event of the death animation.
class SpawnActorDeathHandler final : public DeathHandler {
public:
    SpawnActorDeathHandler(DeathSpawnPool& pool, bool waitsForCallback)
        : m_pool(pool), m_waitsForCallback(waitsForCallback) {}
    void Execute(Character&, bool overkilled) override;
    void AnimationCallback(Character&, const Name& event) override;
    bool WaitsForOthers() const override { return true; }
    void OthersAreDone(Character&) override { Spawn(); }  // the animation had no spawn event

private:
    void Spawn();

    DeathSpawnPool& m_pool;
    bool m_waitsForCallback;
};

// Replaces the dead monster with another, which takes over its controller and its anger.
class SpawnMyBonesDeathHandler final : public DeathHandler {
public:
    explicit SpawnMyBonesDeathHandler(const std::string& record) : m_record(record) {}
    bool NeedsObjectId() const override { return true; }
    void Execute(Character&, bool) override {}
    bool WaitsForOthers() const override { return true; }
    void OthersAreDone(Character&) override;

private:
    std::string m_record;
};

// The death handlers of one character, which owns the list. The body's handler comes first.
class DeathHandlerList {
public:
    explicit DeathHandlerList(Character&);

    void Add(std::unique_ptr<DeathHandler> handler) { m_handlers.push_back(std::move(handler)); }
    std::vector<unsigned> CreateObjectIds() const;  // new ids; called on the authoritative machine
    void AssignObjectIds(const std::vector<unsigned>&);

    void Execute(bool overkilled);  // once per death; the character is then dying
    void AnimationCallback(const Name& event);
    void ExternalEvent(const std::string& event);
    void Update(int elapsedMs);
    void SpawnNow();  // spawns the successors at once, because the level is being left
    bool IsDone() const;
    void Reset();  // for the next death

private:
    // Calls the function for each handler that isn't done. A handler may destroy the character.
    void ForEachActive(auto call);

    Character& m_character;
    std::vector<std::unique_ptr<DeathHandler>> m_handlers;
    bool m_wasExecuted = false;
};

}  // namespace GAME
