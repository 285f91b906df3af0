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

    // Whoever makes an object on every machine needs an id that all of them use. 0: any will do.
    virtual bool NeedsObjectId() const { return false; }
    void SetObjectId(unsigned id) { m_objectId = id; }

    virtual void Execute(Character&, bool overkilled) = 0;
    virtual void AnimationCallback(Character&, const Name& /*event*/) {}
    virtual void ExternalEvent(Character&, const std::string& /*event*/) {}
    virtual void Update(Character&, int /*elapsedMs*/) {}

    // One that acts last is told, in every update until it is done, that only its kind is left.
    virtual bool WaitsForOthers() const { return false; }
    virtual void OthersAreDone(Character&) {}

    bool IsDone() const { return m_isDone; }
    void Reset() { m_isDone = false; }  // for the next death

protected:
    unsigned m_objectId = 0;
    bool m_isDone = false;
};

// The body: it bursts, falls, or plays its last clip.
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

// Lets the creatures of the character's death pool out: at once, or when its clip says so.
class SpawnActorDeathHandler final : public DeathHandler {
public:
    SpawnActorDeathHandler(DeathSpawnPool& pool, bool waitsForCallback)
        : m_pool(pool), m_waitsForCallback(waitsForCallback) {}
    void Execute(Character&, bool overkilled) override;
    void AnimationCallback(Character&, const Name& event) override;
    bool WaitsForOthers() const override { return true; }
    void OthersAreDone(Character&) override { Spawn(); }  // the clip said nothing

private:
    void Spawn();

    DeathSpawnPool& m_pool;
    bool m_waitsForCallback;
};

// Leaves another monster in the place of the dead one. It goes on with the dead one's controller and its anger.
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

// All that happens at the death of one character, which owns the list. The body comes first.
class DeathHandlerList {
public:
    explicit DeathHandlerList(Character&);

    void Add(std::unique_ptr<DeathHandler> handler) { m_handlers.push_back(std::move(handler)); }
    std::vector<unsigned> CreateObjectIds() const;  // fresh ones, by the machine that decides
    void AssignObjectIds(const std::vector<unsigned>&);

    void Execute(bool overkilled);  // once a life; then the character is dying
    void AnimationCallback(const Name& event);
    void ExternalEvent(const std::string& event);
    void Update(int elapsedMs);
    bool WasExecuted() const { return m_wasExecuted; }
    bool IsDone() const;
    void Reset();  // for the next death

private:
    // Of those that are still at it. A handler may end the character itself.
    template <class Call>
    void ForEachActive(Call);

    Character& m_character;
    std::vector<std::unique_ptr<DeathHandler>> m_handlers;
    bool m_wasExecuted = false;
};

}  // namespace GAME
