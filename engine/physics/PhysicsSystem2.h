#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/physics/IPhysics2.h"

namespace GAME {

class Actor;

enum PhysicsCategory : uint32_t {
    kPhysicsLevel = 1,  // ground, walls, actors that block sight
    kPhysicsCharacter = 2,
    kPhysicsProjectile = 4,
    kPhysicsDebris = 8,
};

struct PhysicsBodyParams {
    static constexpr int kMoving = 1, kFixed = 2;

    int kind = 0;  // one of the two kinds
    uint32_t flags = 0;
    int shape = 0;  // 0 box, 1 sphere
    Vec3 halfExtents;
    WorldCoords coords;  // of the centre
    float mass = 0, friction = 0, restitution = 0;
    float restLinear = 0, restAngular = 0;  // speeds below which it comes to rest
    float linearDamping = 0, angularDamping = 0;
    uint32_t category = 0, mask = 0;  // 0, 0: those of the entity's collision type
    float scale = 1;
    bool enabled = true;
    bool reportsCollisions = false;
};

class PhysicsBody {
public:
    PhysicsBody(const PhysicsBodyParams& params, const std::string& name, void* userData);

    const WorldCoords& GetCoords() const { return m_params.coords; }
    void SetCoords(const WorldCoords& coords);  // ignored without a region, or if a component isn't finite
    const Vec3& GetLinearVelocity() const { return m_linearVelocity; }
    void SetLinearVelocity(const Vec3& velocity);
    const Vec3& GetAngularVelocity() const { return m_angularVelocity; }
    void SetAngularVelocity(const Vec3& velocity);
    void* GetUserData() const { return m_userData; }
    const std::string& GetName() const { return m_name; }
    uint32_t GetCategory() const { return m_params.category; }
    // It flies on through bodies of these categories. Both are told of the contact, unless all bodies of a category
    // pass each other.
    void SetPassedCategories(uint32_t categories) { m_passedCategories = categories; }

private:
    friend class PhysicsSystem2;

    bool Moves() const { return m_params.kind == PhysicsBodyParams::kMoving && m_params.enabled; }
    // Its own categories, as far as other bodies of them stop it.
    uint32_t GetRivalCategories() const { return m_params.category & m_params.mask & ~m_passedCategories; }

    PhysicsBodyParams m_params;
    Vec3 m_linearVelocity, m_angularVelocity;
    std::string m_name;
    void* m_userData;
    uint32_t m_passedCategories = 0;
    // A contact that lasts is reported once.
    unsigned m_touchedId = 0;
    bool m_isTouching = false, m_isOnGround = false, m_isInWater = false;
    int m_calmMs = 0;  // for how long it has lain on the ground, slower than its rest speeds
};

// The bodies of one actor.
class PhysicsSystem2 {
public:
    explicit PhysicsSystem2(Actor& owner) : m_owner(owner) {}

    PhysicsBody* CreateBody(const PhysicsBodyParams& params, const std::string& name = "", void* userData = nullptr);
    unsigned GetNumBodies() const { return static_cast<unsigned>(m_bodies.size()); }
    PhysicsBody* GetBody(unsigned index) const;  // null past the end; a system may hold none
    uint32_t GetRivalCategories() const;         // whose bodies are stopped by others of their own category
    bool IsActive() const;                       // false once all bodies rest
    int GetNumSteps() const { return m_numSteps; }

private:
    friend class PhysicsEngine;

    struct Contact {
        unsigned otherId = 0;  // 0: level geometry
        CollisionData collision;
    };

    void Step(std::vector<Contact>& contacts);
    void MoveAll(const WorldVec3& from, const WorldVec3& to);
    void MoveBody(int index, std::vector<Contact>& contacts);
    bool MoveToTouch(int index, std::vector<Contact>& contacts);
    bool MeetGround(int index, std::vector<Contact>& contacts);
    void Report(int index, unsigned otherId, uint32_t surface, const Vec3& velocity,
                std::vector<Contact>& contacts) const;

    Actor& m_owner;
    std::vector<std::unique_ptr<PhysicsBody>> m_bodies;
    int m_numSteps = 0;
};

// Moves all simulated bodies in fixed time steps. Owned by the engine.
class PhysicsEngine {
public:
    PhysicsEngine();
    ~PhysicsEngine();
    static PhysicsEngine* Get();
    static constexpr int kStepMs = 16;
    static float GetGravity() { return 9.81f; }  // metres per second squared; throws are aimed with it

    void SimulationChanged(Entity& entity);  // called by the entity; its new mode applies from the next step
    void LeavesWorld(const Entity& entity);  // called by the world: ends the entity's simulation
    void Forget(const Entity& entity);       // called by the entity's destructor, since its address may be reused
    PhysicsSystem2* GetSystem(const Entity& entity) const;  // null while the entity isn't simulated
    void Update(int elapsedMs);
    // Of all bodies that this step moves. Bodies that begin in this step count as rivals of every category.
    uint32_t GetRivalCategories() const { return m_rivalCategories; }

private:
    struct Simulation;

    void Step();
    void Advance(Simulation& simulation);
    void ReportContacts(Simulation& simulation);
    void End(Simulation& simulation);
    bool Release(const Simulation& simulation);

    std::vector<std::unique_ptr<Simulation>> m_simulations;  // in order of creation
    std::unordered_map<const Entity*, Simulation*> m_byEntity;
    uint32_t m_rivalCategories = 0;
    int m_carriedMs = 0;
};

}  // namespace GAME
