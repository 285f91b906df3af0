#include "game/skills/projectiles/ProjectileBase.h"

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(ProjectileBase, Actor)

void ProjectileBase::Load(const LoadTable& record) {
    Actor::Load(record);
    m_velocity = record.GetFloat("projectileVelocity");
}

void ProjectileBase::LoadInfo(const ProjectileInfo& info, unsigned seed) {
    m_info = info;
    m_random = RandomUniform(seed);
}

}  // namespace GAME
