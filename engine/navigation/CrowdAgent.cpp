/*
 * Gives each crowd callback a neutral default, so an agent overrides only what it needs.
 */
#include "engine/navigation/CrowdAgent.h"

namespace GAME::CROWD {

void ICrowdAgent::CrowdAgentCreated(const Vec3&, const Vec3&, CrowdAgentParams&) {}
void ICrowdAgent::CrowdAgentUpdate(CrowdAgentParams&) {}
// After a refusal MakeRoom tries the other walker; if neither gives way, they stay overlapped.
bool ICrowdAgent::CrowdAgentDepenetrate(CrowdAgentState, int, CrowdAgentState, int) { return false; }
// Walk builds the actor's axes from this unit vector.
Vec3 ICrowdAgent::CrowdAgentTurn(const Vec3& direction, int) const { return direction; }
void ICrowdAgent::CrowdAgentMoved(const Vec3&, const Vec3&) {}
void ICrowdAgent::CrowdAgentPathEnded(bool) {}
void ICrowdAgent::PrefetchForMove() const {}

}  // namespace GAME::CROWD
