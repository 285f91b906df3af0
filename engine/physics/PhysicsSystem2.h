#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

class Actor;
class Entity;

enum PhysicsCategory : uint32_t {
    kPhysicsLevel = 1,  // ground, walls, actors that block sight
    kPhysicsCharacter = 2,
    kPhysicsProjectile = 4,
    kPhysicsDebris = 8,
};

struct PhysicsBodyParams {
    int kind = 0;  // 1 moves, 2 fixed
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
    void SetCoords(const WorldCoords& coords);  // ignored without a region or with a part that isn't finite
    const Vec3& GetLinearVelocity() const { return m_linearVelocity; }
    void SetLinearVelocity(const Vec3& velocity);
    const Vec3& GetAngularVelocity() const { return m_angularVelocity; }
    void SetAngularVelocity(const Vec3& velocity);
    void* GetUserData() const { return m_userData; }
    const std::string& GetName() const { return m_name; }

private:
    friend class PhysicsSystem2;

    PhysicsBodyParams m_params;
    Vec3 m_linearVelocity, m_angularVelocity;
    std::string m_name;
    void* m_userData;
    unsigned m_touched = 0;  // object id of what it touches, kTouchesLevel or 0: a lasting contact is reported once
    bool m_isInWater = false;
    int m_calmMs = 0;  // for how long it has been slower than its rest speeds, on the ground
};

// The bodies of one actor. Ends by itself after 2000 steps.
class PhysicsSystem2 {
public:
    explicit PhysicsSystem2(Actor& owner);
    ~PhysicsSystem2();

    PhysicsBody* CreateBody(const PhysicsBodyParams& params, const std::string& name = "", void* userData = nullptr);
    unsigned GetNumBodies() const { return static_cast<unsigned>(m_bodies.size()); }
    PhysicsBody* GetBody(unsigned index) const;  // null past the end; a system may hold none
    bool IsActive() const;                       // false once all bodies rest
    int GetNumSteps() const { return m_numSteps; }

private:
    Actor& m_owner;
    std::vector<std::unique_ptr<PhysicsBody>> m_bodies;
    int m_numSteps = 0;
};

// Moves everything that is simulated, in steps of fixed length. Made and ended by the engine.
class PhysicsEngine {
public:
    PhysicsEngine();
    ~PhysicsEngine();
    static PhysicsEngine* Get();
    static float GetGravity();  // 9.81, positive; throws are aimed with it

    // Called by Entity::SetPhysicsSimulation: the entity's new mode counts from the next step on.
    void SimulationChanged(Entity& entity);
    PhysicsSystem2* GetSystem(const Entity& entity) const;  // null while nothing of it is simulated
    void Update(int elapsedMs);

private:
    struct Simulation;
    std::vector<std::unique_ptr<Simulation>> m_simulations;
    int m_carriedMs = 0;
};

}  // namespace GAME
