/*
 * Runs the simulations of actors in fixed steps and calls the actors back around each one. A step
 * first advances the bodies, then reports the contacts it gathered, then ends what is finished.
 * The map holds the current simulation of an entity, while the vector owns these and also the
 * replaced ones that haven't ended yet. Ending only marks a simulation; the memory is freed at the
 * end of a step, because callbacks can end a simulation that is still in use further up the call
 * stack.
 */
#include <algorithm>
#include <utility>

#include "engine/core/Prefetch.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Actor.h"

namespace GAME {

constexpr int kMaxStepsPerFrame = 20;  // the rest of a long frame is dropped, not caught up
// At 16 ms a step this ends a simulation after 32 simulated seconds, even if its bodies never come
// to rest.
constexpr int kMaxSteps = 2000;

static PhysicsEngine* s_instance = nullptr;

struct PhysicsEngine::Simulation {
    explicit Simulation(Actor& owner) : actor(owner), system(owner) {}

    Actor& actor;
    // Must be declared after actor, from which it is initialised.
    const int mode = actor.GetPhysicsSimulation();
    PhysicsSystem2 system;
    std::vector<PhysicsSystem2::Contact> contacts;
    WorldCoords place;        // of the actor after the last step
    bool hasBegun = false;    // its bodies have been created
    bool isReplaced = false;  // the actor's simulation mode has changed since
    bool isOver = false;
};

PhysicsEngine::PhysicsEngine() { s_instance = this; }
PhysicsEngine::~PhysicsEngine() { s_instance = nullptr; }
PhysicsEngine* PhysicsEngine::Get() { return s_instance; }

PhysicsSystem2* PhysicsEngine::GetSystem(const Entity& entity) const {
    const auto found = m_byEntity.find(&entity);
    return found == m_byEntity.end() ? nullptr : &found->second->system;
}

void PhysicsEngine::SimulationChanged(Entity& entity) {
    if (const auto found = m_byEntity.find(&entity); found != m_byEntity.end()) {
        if (found->second->mode == entity.GetPhysicsSimulation()) return;
        found->second->isReplaced = true;
        // Only the map entry goes now. The simulation stays in the vector until a step ends it, so
        // that PhysicsPost can still be called.
        m_byEntity.erase(found);
    }
    Actor* actor = DynamicCast<Actor>(&entity);
    if (!actor || actor->GetPhysicsSimulation() == 0) return;
    // If this happens during a step, the vector may move its pointers but not the simulations, so
    // references to them hold.
    m_byEntity[&entity] = m_simulations.emplace_back(std::make_unique<Simulation>(*actor)).get();
}

void PhysicsEngine::LeavesWorld(const Entity& entity) {
    // Includes a simulation that was replaced and hasn't ended yet.
    for (size_t i = 0; i < m_simulations.size(); ++i) {
        // A simulation that hasn't begun isn't ended: Advance makes it wait until its actor is in
        // the world. The loop uses an index because PhysicsPost may start simulations and so grow
        // the vector.
        if (&m_simulations[i]->actor == &entity && m_simulations[i]->hasBegun) End(*m_simulations[i]);
    }
}

void PhysicsEngine::Forget(const Entity& entity) {
    // Skips PhysicsPost, since the actor is already being destroyed.
    if (const auto forgotten = m_byEntity.extract(&entity)) forgotten.mapped()->isOver = true;
}

void PhysicsEngine::Update(int elapsedMs) {
    // At most 20 * 16 = 320 ms are kept. With 10 ms carried over, a frame of 30 ms makes two steps
    // and leaves 8 ms.
    m_carriedMs = std::min(m_carriedMs + elapsedMs, kMaxStepsPerFrame * kStepMs);
    for (; m_carriedMs >= kStepMs; m_carriedMs -= kStepMs) Step();
}

void PhysicsEngine::Step() {
    // A simulation started by a callback takes its first step next time. Finished ones are removed only afterwards,
    // since their memory may be in use.
    const size_t count = m_simulations.size();
    m_rivalCategories = 0;
    // Gathered before the first body moves, so that the mask stays the same for the whole step.
    // The categories of bodies that don't exist yet can't be known, hence all bits.
    for (const auto& simulation : m_simulations)
        m_rivalCategories |= simulation->hasBegun ? simulation->system.GetRivalCategories() : ~0u;
    for (size_t i = 0; i < count; ++i) {
        // Prefetches in stages: the actor's address is read from the simulation.
        if (i + 4 < count) Prefetch(m_simulations[i + 4].get(), sizeof(Simulation));
        if (i + 2 < count) Prefetch(&m_simulations[i + 2]->actor, sizeof(Entity));
        Advance(*m_simulations[i]);
    }
    for (size_t i = 0; i < count; ++i) ReportContacts(*m_simulations[i]);
    for (size_t i = 0; i < count; ++i) {
        Simulation& simulation = *m_simulations[i];
        // A system without bodies is inactive, so one whose setup made none ends in its first
        // step. Checking hasBegun below spares those that still wait to enter the world.
        const bool isFinished = !simulation.system.IsActive() || simulation.system.GetNumSteps() >= kMaxSteps;
        if (simulation.isReplaced || (simulation.hasBegun && isFinished)) End(simulation);
    }
    std::erase_if(m_simulations, [](const auto& simulation) { return simulation->isOver; });
}

void PhysicsEngine::Advance(Simulation& simulation) {
    if (simulation.isReplaced) End(simulation);
    if (simulation.isOver || !simulation.actor.IsInWorld()) return;
    Actor& actor = simulation.actor;
    if (!simulation.hasBegun) {
        // Set before the callback: if PhysicsSetup takes the actor out of the world, LeavesWorld
        // must find a simulation that has begun.
        simulation.hasBegun = true;
        simulation.place = actor.GetCoords();
        actor.PhysicsSetup(&simulation.system);
    } else if (actor.GetCoords() != simulation.place) {
        simulation.system.MoveAll(simulation.place, actor.GetCoords());  // the actor was moved from outside
    }
    if (!simulation.isOver) actor.PhysicsSync(&simulation.system);
    if (simulation.isOver) return;
    simulation.system.Step(simulation.contacts);
    actor.PhysicsUpdate(&simulation.system);
    simulation.place = actor.GetCoords();
}

void PhysicsEngine::ReportContacts(Simulation& simulation) {
    for (size_t i = 0; i < simulation.contacts.size() && !simulation.isOver; ++i) {
        PhysicsSystem2::Contact contact = simulation.contacts[i];
        // The contact stores an id instead of a pointer, because callbacks run since the step may
        // have destroyed the other entity.
        contact.collision.other = ObjectManager::GetObject<Entity>(contact.otherId);
        if (contact.otherId != 0 && !contact.collision.other) continue;  // destroyed by an earlier contact
        simulation.actor.PhysicsCollision(contact.collision);
        // Looked up again, since PhysicsCollision may have destroyed it. The velocities and the
        // body index it receives are still those of the moving body.
        if (Actor* other = ObjectManager::GetObject<Actor>(contact.otherId); other && !simulation.isOver) {
            contact.collision.other = &simulation.actor;
            other->PhysicsResponse(contact.collision);
        }
    }
    simulation.contacts.clear();
}

void PhysicsEngine::End(Simulation& simulation) {
    // Set before the calls below, which may lead back here, for instance when PhysicsPost removes
    // the actor from the world.
    if (std::exchange(simulation.isOver, true)) return;
    // A replaced simulation must not reset the mode, which by now belongs to its successor.
    if (Release(simulation)) simulation.actor.SetPhysicsSimulation(0);
    if (simulation.hasBegun) simulation.actor.PhysicsPost(&simulation.system);
}

// False if this is no longer the actor's current simulation.
bool PhysicsEngine::Release(const Simulation& simulation) {
    const auto found = m_byEntity.find(&simulation.actor);
    if (found == m_byEntity.end() || found->second != &simulation) return false;
    m_byEntity.erase(found);
    return true;
}

}  // namespace GAME
