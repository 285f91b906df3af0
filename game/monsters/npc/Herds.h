#pragma once

#include <deque>
#include <string>
#include <vector>

#include "game/character/Character.h"
#include "game/character/controller/ControllerAI.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/monsters/npc/Npc.h"

namespace GAME {

// The animals of one record, and the NPC who herds them. The herd's name is the record's name, compared byte for byte.
class NpcHerd {
public:
    explicit NpcHerd(const std::string& name) : m_name(name) {}

    // The first member that exists keeps the controller that it was loaded with; the others and the herder get herd
    // controllers.
    void AddMember(unsigned npcId);
    void SetHerder(unsigned npcId);

    std::string GetName() const { return m_name; }
    const std::vector<unsigned>& GetMembers() const { return m_members; }  // includes destroyed ones
    unsigned GetHerder() const { return m_herderId; }                      // 0: none

private:
    std::string m_name;
    std::vector<unsigned> m_members;
    unsigned m_herderId = 0;
};

// All herds of the process, across levels and games. NPCs register themselves in their first update.
class NpcHerdRegistry {
public:
    static NpcHerdRegistry* Get();
    virtual ~NpcHerdRegistry() = default;
    virtual unsigned GetNumHerds() const { return static_cast<unsigned>(m_herds.size()); }

    void AddMember(const std::string& herd, unsigned npcId) { GetHerd(herd).AddMember(npcId); }
    void SetHerder(const std::string& herd, unsigned npcId) { GetHerd(herd).SetHerder(npcId); }
    NpcHerd& GetHerd(const std::string& name);  // a new, empty one for an unknown name

private:
    std::deque<NpcHerd> m_herds;
};

// --- Controllers: they read no record, ignore quest commands and keep their NPCs where they are ----------------------

class ControllerNpcHerdAnimal : public ControllerAI {
    GAME_CLASS(ControllerNpcHerdAnimal)
public:
    void Load(const LoadTable&) override {}
    void RegisterStates() override;
    void RegisterTemporaryStates() override;
    void InitializeStates() override { SetState("FollowHerd"); }
};

class ControllerNpcHerder : public ControllerAI {
    GAME_CLASS(ControllerNpcHerder)
public:
    void Load(const LoadTable&) override {}
    void RegisterStates() override;
    void InitializeStates() override { SetState("DirectHerd"); }

    virtual std::string GetHerdName() const { return m_herdName; }
    void SetHerdName(const std::string& name) { m_herdName = name; }

private:
    std::string m_herdName;
};

// A state that issues no action.
template <class C, class A>
class ControllerHerdState : public ControllerAIStateT<C, A> {
public:
    using ControllerAIStateT<C, A>::ControllerAIStateT;
    void OnBegin() override {}
    void OnEnd() override {}
    void OnUpdate(int) override {}
};

class ControllerNpcAnimalStateFollowHerd final : public ControllerHerdState<ControllerNpcHerdAnimal, Character> {
public:
    using ControllerHerdState::ControllerHerdState;
    void _MoveToPersonalHerdLocation() {}  // an animal's place in the herd is where it stands
};

// A temporary state, registered as "Wiggle", that plays one idle animation.
class ControllerNpcAnimalStateWiggle final : public ControllerHerdState<ControllerNpcHerdAnimal, Npc> {
public:
    using ControllerHerdState::ControllerHerdState;
    void OnBegin() override { Idle(); }
    void HandleEvent(const Name& animationEvent) override;
};

class ControllerNpcStateDirectHerd final : public ControllerHerdState<ControllerNpcHerder, Character> {
public:
    using ControllerHerdState::ControllerHerdState;
};

}  // namespace GAME
