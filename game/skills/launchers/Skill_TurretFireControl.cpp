/*
 * Makes turrets near the caster fire a skill of their own. ActivateNow drives it: FindTurrets
 * gathers the friendly turrets in the radius, ChooseTurrets cuts them down to the wanted number,
 * and Fire queues one activation command on each. The event, target and position given to
 * ActivateNow are ignored, since the aim comes from a player's position or from the turret's own
 * facing.
 */
#include "game/skills/launchers/Skill_TurretFireControl.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/commands/SkillCommands.h"
#include "game/player/Player.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

REGISTER_CLASS(Skill_TurretFireControl, SkillActivatedSpell)

void Skill_TurretFireControl::LoadResources(const LoadTable& record) {
    Skill_AttackProjectileAreaEffect::LoadResources(record);
    m_numToFire = record.GetInt("numToFire");
    m_findsClosest = record.GetBool("findClosest");
    m_targetsPlayer = record.GetBool("targetPlayer");
    m_searchRadius = record.GetFloat("searchRadius", 20);
}

std::vector<unsigned> Skill_TurretFireControl::FindTurrets(const Character& caster) const {
    std::vector<unsigned> ids;
    gGameEngine->GetTargetsInRadius(caster.GetFactionPack(), caster.GetCoords(), m_searchRadius, ids,
                                    caster.GetObjectId(), /*friends=*/true, /*includeHiding=*/true);
    // The radius search isn't limited to turrets, so other ids are dropped here. ActivateNow
    // dereferences the same lookup and relies on this filter.
    std::erase_if(ids, [](unsigned id) { return !ObjectManager::GetObject<Turret>(id); });
    return ids;
}

std::vector<unsigned> Skill_TurretFireControl::ChooseTurrets(const Character& caster) const {
    std::vector<unsigned> turrets = FindTurrets(caster);
    // With 5 turrets in reach, -1 gives 5, 3 gives 3, 8 gives 5 and 0 gives none.
    const size_t count = m_numToFire < 0 ? turrets.size() : std::min(turrets.size(), static_cast<size_t>(m_numToFire));
    std::vector<unsigned> chosen(count);
    if (m_findsClosest) {
        std::vector<Turret*> all, nearest;
        for (const unsigned id : turrets) all.push_back(ObjectManager::GetObject<Turret>(id));
        SortEntitiesByDistance(caster, count, nearest, all.begin(), all.end());
        // `chosen` already has `count` elements and is written in place, so `nearest` must not
        // hold more than that.
        std::ranges::transform(nearest, chosen.begin(), &Turret::GetObjectId);
        return chosen;
    }
    PickRandomDistinct(static_cast<int>(count), chosen.data(), turrets.data(), turrets.data() + turrets.size());
    return chosen;
}

// The nearest living one, or the main player if all are dead.
static const Player* FindNearestPlayer(const Character& turret) {
    // Null only if there is neither a main player nor a living one; Fire then aims straight ahead.
    const Player* nearest = gGameEngine->GetMainPlayer();
    const auto getDistance = [&](const Player& player) {
        return World::GetDistanceSquared(player.GetCoords(), turret.GetCoords());
    };
    for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
        const auto* player = ObjectManager::GetObject<Player>(id);
        if (!player || !player->IsAlive()) continue;
        // A living player replaces a missing or dead candidate whatever the distance, so a dead
        // main player close by doesn't win over a living one far away.
        if (!nearest || !nearest->IsAlive() || getDistance(*player) < getDistance(*nearest)) nearest = player;
    }
    return nearest;
}

void Skill_TurretFireControl::Fire(Monster& turret) const {
    static const Name kTarget = "Target";
    constexpr float kStraightAhead = 5;  // metres
    constexpr unsigned kFirstSkill = 0;
    const Player* player = m_targetsPlayer ? FindNearestPlayer(turret) : nullptr;
    WorldVec3 aim = player ? player->GetAttachedCoords(kTarget) : turret.GetCoords();
    // The aim starts at the turret itself, so it has to be moved forward to give a direction. The
    // command then carries 0 as its target id.
    if (!player) aim.TranslateInRegion(FollowGround(aim, turret.GetCoords().GetForward() * kStraightAhead));
    turret.Enqueue(new ActivateSkillConfigCmd(turret.GetObjectId(), kFirstSkill, player ? player->GetObjectId() : 0,
                                              aim, "RightHandHit"));
}

void Skill_TurretFireControl::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    if (!GetManager().GetSkillServices()) return;
    for (const unsigned id : ChooseTurrets(caster)) Fire(*ObjectManager::GetObject<Turret>(id));
}

}  // namespace GAME
