#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class Character;
class Name;

// One thing that happens when a character dies. It is done when nothing of it is left to wait for.
class DeathHandler {
public:
    virtual ~DeathHandler() = default;

    // Whoever makes an object for all machines needs an id that they agree on. 0: any will do.
    virtual bool NeedsObjectId() const { return false; }
    void SetObjectId(unsigned id) { m_objectId = id; }

    virtual void Execute(Character&, bool overkilled) = 0;
    virtual void AnimationCallback(Character&, const Name& /*event*/) {}
    virtual void ExternalEvent(Character&, const std::string& /*event*/) {}
    virtual void Update(Character&, int /*elapsedMs*/) {}
    // Every other handler is done, or waits for the others like this one.
    virtual void OthersAreDone(Character&) {}
    bool IsDone() const { return m_isDone; }
    void Reset() { m_isDone = false; }  // for the next death

protected:
    unsigned m_objectId = 0;
    bool m_isDone = false;
};

// The body: it bursts, falls as a ragdoll, or plays its last animation.
class DefaultDeathHandler final : public DeathHandler {
public:
    bool NeedsObjectId() const override { return true; }
    void Execute(Character&, bool overkilled) override;
    void AnimationCallback(Character&, const Name& event) override;
    void ExternalEvent(Character&, const std::string& event) override;
    void Update(Character&, int elapsedMs) override;

private:
    enum class Kind { Burst, Ragdoll, Animation };

    bool Burst(Character&) const;

    Kind m_kind = Kind::Animation;
};

// Releases the creatures of the character's death pool: at once, or when its clip says so.
class SpawnActorDeathHandler final : public DeathHandler {
public:
    explicit SpawnActorDeathHandler(bool waitsForCallback) : m_waitsForCallback(waitsForCallback) {}
    void Execute(Character&, bool overkilled) override;
    void AnimationCallback(Character&, const Name& event) override;
    void OthersAreDone(Character&) override;  // the clip said nothing

private:
    void Spawn(Character&);

    bool m_waitsForCallback;
};

// Leaves another monster in the place of the dead one, which goes on with its controller and its anger.
class SpawnMyBonesDeathHandler final : public DeathHandler {
public:
    explicit SpawnMyBonesDeathHandler(std::string record) : m_record(std::move(record)) {}
    bool NeedsObjectId() const override { return true; }
    void Execute(Character&, bool overkilled) override;
    void OthersAreDone(Character&) override;

private:
    std::string m_record;
};

// All that happens at the death of one character, which owns the list. The body comes first.
class DeathHandlerList {
public:
    explicit DeathHandlerList(Character&);
    ~DeathHandlerList();

    void Add(std::unique_ptr<DeathHandler>);
    std::vector<unsigned> CreateObjectIds() const;  // fresh ones, for the machine that decides
    void AssignObjectIds(const std::vector<unsigned>&);

    void Execute(bool overkilled);  // then the character is dying
    void AnimationCallback(const Name& event);
    void ExternalEvent(const std::string& event);
    void Update(int elapsedMs);
    bool WasExecuted() const { return m_wasExecuted; }
    bool IsDone() const;
    void Reset();  // for the next death

private:
    template <class Call>
    void ForEach(Call);

    Character& m_character;
    std::vector<std::unique_ptr<DeathHandler>> m_handlers;
    bool m_wasExecuted = false;
};

}  // namespace GAME
