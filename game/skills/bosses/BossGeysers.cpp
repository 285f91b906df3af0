/*
 * Two boss skills that make geysers erupt at markers placed in the level, within reach of the
 * caster. Both take the number to fire from their shared base and choose at random if there are
 * more. The Cerberus markers are projectiles themselves: a command brings each one's id to
 * `CreateProjectile`, which launches the marker, and when it stops it hides and can be used again.
 * The Charon markers are only positions, at which the skill sends new projectiles.
 */
#include "game/skills/bosses/BossGeysers.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(CerberusGeyserMarker, ProjectileAreaEffect)
REGISTER_CLASS(CharonGeyserMarker, Actor)
REGISTER_CLASS(Skill_CerberusGeysers, SkillActivatedSpell)
REGISTER_CLASS(Skill_CharonGeysers, SkillActivatedSpell)

// --- Markers ---------------------------------------------------------------------------------------------------------

CerberusGeyserMarker::CerberusGeyserMarker() {
    if (!gEngine->IsEditor()) SetVisibility(Visibility::Hidden);
}

void CerberusGeyserMarker::Load(const LoadTable& record) {
    ProjectileAreaEffect::Load(record);
    // The same size scales the model and shapes the box in which targets are hit.
    m_size = {record.GetFloat("sizeX"), record.GetFloat("sizeY"), record.GetFloat("sizeZ")};
    SetScale(m_size);
    m_markerId = record.GetInt("markerId");
}

void CerberusGeyserMarker::ProjectileGo() {
    Coords frame = GetCoords().GetRegionCoords();
    // The frustum extends forward from its origin, so moving the origin back by half the depth
    // centres it on the marker: with a depth of 6 it reaches from 3 behind to 3 ahead. Its near
    // and far faces are equal, which makes it a box.
    frame.origin -= frame.forward * (m_size.z / 2);
    m_box.frustum.Build(frame, m_size.x, m_size.y, m_size.x, m_size.y, m_size.z);
    m_box.region = GetCoords().GetRegion();
    ProjectileAreaEffect::ProjectileGo();
}

void CerberusGeyserMarker::FindExplosionTargets(const ProjectileTracking&, const WorldVec3&,
                                                std::vector<unsigned>& out) const {
    gGameEngine->GetTargetsInFrustum(m_info.factions, m_box, out, m_info.ownerId, m_info.targetFriends, false);
}

// The marker is made idle and hidden instead of being destroyed, because later casts launch the
// same object.
void CerberusGeyserMarker::ProjectileStop() {
    StopFlightFx();
    CreateImpactFx();
    PlayHitSound(GetCoords());
    m_state = State::Idle;
    SetVisibility(Visibility::Hidden);
}

CharonGeyserMarker::CharonGeyserMarker() {
    if (!gEngine->IsEditor()) SetVisibility(false);
}

void CharonGeyserMarker::Load(const LoadTable& record) {
    // Set before the record is loaded, so that the default is in place by then.
    ForceDefaultMeshFile("System/Meshes/Sphere.msh");
    Actor::Load(record);
}

// --- Skills ----------------------------------------------------------------------------------------------------------

void GeyserSkill::LoadResources(const LoadTable& record) {
    Skill_AttackProjectileAreaEffect::LoadResources(record);
    m_numGeysersToFire = record.GetInt("numGeysersToFire");
    m_findClosest = record.GetBool("findClosest");
}

int GeyserSkill::GetNumberToFire(size_t available) const {
    const int most = static_cast<int>(available);
    // A negative number fires all of them: -1 with five available gives 5, while 3 with two
    // available gives 2.
    return m_numGeysersToFire < 0 ? most : std::min(m_numGeysersToFire, most);
}

template <class Marker>
static std::vector<Marker*> FindGeysers(const Character& caster) {
    constexpr float kReach = 40;  // metres
    const WorldCoords centre = caster.GetCoords();
    std::vector<Marker*> markers;
    GetEntitiesInSphere(markers, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    return markers;
}

// Picks `count` geysers at random or, with `all`, returns them all in their original order.
static std::vector<unsigned> ChooseGeysers(const std::vector<unsigned>& from, int count, bool all) {
    if (all) return from;
    // `count` must not exceed the size of `from`, or there wouldn't be enough distinct ids to
    // pick. `GetNumberToFire` sees to that.
    std::vector<unsigned> chosen(count);
    PickRandomDistinct(count, chosen.data(), from.data(), from.data() + from.size());
    return chosen;
}

void Skill_CerberusGeysers::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3&) {
    if (GetManager().GetSkillServices()) FireMarkers(caster, targetId);
    // The cost is paid here, once for the cast, however many markers fire and even if there are
    // none.
    ChargeOnce();
}

// The markers are existing projectiles, so the command carries a marker's id in its weapon field. Firing costs nothing.
void Skill_CerberusGeysers::FireMarkers(Character& caster, unsigned targetId) const {
    const std::vector<CerberusGeyserMarker*> markers = FindGeysers<CerberusGeyserMarker>(caster);
    // Markers with the same marker id form a group that erupts together, and the number to fire
    // counts groups. With marker ids 1, 1 and 2 and one to fire, either both markers of group 1
    // erupt or the single one of group 2.
    std::vector<unsigned> groups;
    for (const CerberusGeyserMarker* marker : markers) {
        const auto group = static_cast<unsigned>(marker->GetMarkerId());
        if (std::ranges::find(groups, group) == groups.end()) groups.push_back(group);
    }
    const unsigned reference = caster.GetSkillManager().GetSkillReferenceNumber(GetObjectId());
    // Only the first command carries the sound flag, so a cast with many markers plays its sound
    // once.
    unsigned playSound = 1;
    for (const unsigned group : ChooseGeysers(groups, GetNumberToFire(groups.size()), m_numGeysersToFire < 0)) {
        for (const CerberusGeyserMarker* marker : markers) {
            if (static_cast<unsigned>(marker->GetMarkerId()) != group) continue;
            const WorldCoords place = marker->GetCoords();
            caster.Enqueue(new CreateProjectileConfigCmd(caster.GetObjectId(), reference, marker->GetObjectId(), 0,
                                                         place, targetId, place, 0, playSound, 0));
            playSound = 0;
        }
    }
}

void Skill_CerberusGeysers::CreateProjectile(Character& owner, const WorldCoords&, unsigned targetId, const WorldVec3&,
                                             unsigned markerId, unsigned, unsigned, unsigned playSound) {
    // `markerId` arrives in the parameter that normally holds a weapon. If no such marker exists,
    // nothing is launched, but the sound can still play.
    if (auto* marker = ObjectManager::GetObject<CerberusGeyserMarker>(markerId))
        ActivateMarker(marker, owner, targetId);
    if (playSound != 0) PlayHitSound(owner.GetCoords());
}

void Skill_CerberusGeysers::ActivateMarker(CerberusGeyserMarker* marker, Character& owner, unsigned targetId) {
    // The target point is the marker's own position, so the eruption is aimed at where it stands.
    ProjectileInfo info{.launchCoords = marker->GetCoords(),
                        .targetId = targetId,
                        .targetPoint = marker->GetCoords(),
                        .duration = ToInt(GetModifierSum().activeDuration)};
    // The marker has been launched before if this isn't its first eruption, so what it tracked
    // then is cleared.
    marker->ClearProjectileTracking();
    marker->SetVisibility(true);
    Launch(*marker, info, owner, gGameEngine->GetRandomGen().GenerateSeed());
}

void Skill_CharonGeysers::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    if (!GetManager().GetSkillServices()) return;
    std::vector<CharonGeyserMarker*> markers = FindGeysers<CharonGeyserMarker>(caster);
    const int count = GetNumberToFire(markers.size());
    if (m_findClosest) {
        // Empties `markers`, which the sort then fills with at most `count` of them, the closest
        // ones.
        std::vector<CharonGeyserMarker*> all = std::exchange(markers, {});
        SortEntitiesByDistance(caster, static_cast<size_t>(count), markers, all.begin(), all.end());
    }
    std::vector<unsigned> ids;
    for (const CharonGeyserMarker* marker : markers) ids.push_back(marker->GetObjectId());
    bool isFirst = true;
    // After the sort the list already has the right length, so all of it is used. Picking at
    // random is left for a limited number without `findClosest`.
    for (const unsigned id : ChooseGeysers(ids, count, m_findClosest || m_numGeysersToFire < 0)) {
        const WorldCoords place = ObjectManager::GetObject<CharonGeyserMarker>(id)->GetCoords();
        SendProjectile(place, 0, place, isFirst);
        isFirst = false;
    }
}

}  // namespace GAME
