#include "engine/physics/PhysicsSystem2.h"

namespace GAME {

static PhysicsEngine* s_instance = nullptr;

PhysicsBody::PhysicsBody(const PhysicsBodyParams& params, const std::string& name, void* userData)
    : m_params(params), m_name(name), m_userData(userData) {}
void PhysicsBody::SetCoords(const WorldCoords& coords) { m_params.coords = coords; }
void PhysicsBody::SetLinearVelocity(const Vec3& velocity) { m_linearVelocity = velocity; }
void PhysicsBody::SetAngularVelocity(const Vec3& velocity) { m_angularVelocity = velocity; }

PhysicsSystem2::PhysicsSystem2(Actor& owner) : m_owner(owner) {}
PhysicsSystem2::~PhysicsSystem2() = default;
PhysicsBody* PhysicsSystem2::CreateBody(const PhysicsBodyParams&, const std::string&, void*) { return nullptr; }
PhysicsBody* PhysicsSystem2::GetBody(unsigned) const { return nullptr; }
bool PhysicsSystem2::IsActive() const { return false; }

struct PhysicsEngine::Simulation {};
PhysicsEngine::PhysicsEngine() { s_instance = this; }
PhysicsEngine::~PhysicsEngine() { s_instance = nullptr; }
PhysicsEngine* PhysicsEngine::Get() { return s_instance; }
float PhysicsEngine::GetGravity() { return 9.81f; }
void PhysicsEngine::SimulationChanged(Entity&) {}
PhysicsSystem2* PhysicsEngine::GetSystem(const Entity&) const { return nullptr; }
void PhysicsEngine::Update(int) {}

}  // namespace GAME
