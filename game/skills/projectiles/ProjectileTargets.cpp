// How projectiles find their targets and report them to the skills.
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

// --- Participating skills --------------------------------------------------------------------------------------------

// The launching skill gets reports of every target met in flight. Another skill that throws fragments does nothing
// else, and one that explodes gets the in-flight reports only if no earlier skill does.
void ProjectileBase::AddProjectileModifier(const ProjectileModifierStruct& modifier) {
    // Asked before the new entry joins the list. After a skill that is told of the path, one with
    // an explosion radius of 3 gets explosion reports only. One with radius 0 is told of the path
    // as well, as it would otherwise hear of no target.
    const bool isFirst = std::ranges::none_of(m_tracking, &ProjectileTracking::isToldOfPath);
    ProjectileTracking tracking{modifier};
    if (modifier.fragmentsName.empty()) {
        tracking.explodes = modifier.explosionRadius > 0;
        tracking.isToldOfPath = isFirst || !tracking.explodes;
    } else if (modifier.skillId == m_info.skillId) {
        tracking.explodes = modifier.explosionRadius > 0;
        tracking.isToldOfPath = true;
    }
    m_tracking.push_back(std::move(tracking));
}

float ProjectileBase::GetPiercingModifier(unsigned skillId) const {
    float chance = 0;
    // Several entries of one skill add up: 10 and 15 give 25 percent.
    for (const ProjectileTracking& tracking : m_tracking)
        if (tracking.skillId == skillId) chance += tracking.piercingChance;
    return chance;
}

void ProjectileBase::SetFilteredTargets(const std::vector<TimedHit>& hits) {
    // Fills only the entries that exist by now, so the modifiers have to be added first.
    for (ProjectileTracking& tracking : m_tracking) tracking.hits = hits;
    m_knownTargets.clear();
}

void ProjectileBase::ClearProjectileTracking() {
    m_tracking.clear();
    m_knownTargets.clear();
}

void ProjectileBase::ReportTargets(unsigned skillId, const WorldCoords& place,
                                   const std::vector<unsigned>& targets) const {
    // m_info goes along with each report, so pathReport and followsHit have to be set before the
    // call and reset after it. If the skill is gone, the report is dropped.
    if (Skill* skill = ObjectManager::GetObject<Skill>(skillId)) skill->TargetInformation(m_info, place, targets);
}

// --- In flight -------------------------------------------------------------------------------------------------------

void ProjectileBase::GetTargetsAlongPath(std::vector<unsigned>& out, bool append) {
    constexpr float kLeastLength = 1;  // metres
    const WorldCoords place = GetFlightCoords();
    const WorldRay ray{m_lastPosition, World::GetDirection(m_lastPosition, place)};
    const float flown = World::GetDistance(m_lastPosition, place), length = std::max(flown, kLeastLength);
    // Moved on before any return, so that the next search starts where this one ended.
    m_lastPosition = place;
    if (!append) out.clear();
    // Catches an infinite distance and also NaN, which std::max passes on only because flown is
    // its first argument.
    if (!std::isfinite(length)) return;
    if (DebugRenderManager* debug = gEngine->GetDebugRenderManager(); debug->IsEnabled()) {
        debug->RenderRay(ray, length, {1, 1, 0, 1});
        debug->RenderSphere(ray.origin, GetRadius(), {1, 1, 0, 1});
    }
    std::vector<unsigned> found;
    gGameEngine->GetTargetsAroundRay(m_info.factions, ray, length, GetRadius(), found, m_info.ownerId,
                                     m_info.targetFriends, false);
    DropSheltered(found, ray, flown);  // the search reaches farther than the flight
    out.insert(out.end(), found.begin(), found.end());
}

// Each target is reported once for each projectile, to the first skill that it reaches.
void ProjectileBase::FilterAndAddKnownTargets(const std::vector<unsigned>& targets, std::vector<TimedHit>& hits,
                                              std::vector<unsigned>& newTargets, bool stopAtFirst) {
    const unsigned now = GetMachineTime();
    for (const unsigned id : targets) {
        // Two filters apply: hits belongs to one skill, m_knownTargets to the whole projectile. If
        // two skills meet target 7, both record it in their hits, but only the first gets it as
        // new.
        if (std::ranges::find(hits, id, &TimedHit::targetId) != hits.end()) continue;
        hits.push_back({id, now});
        if (!m_knownTargets.insert(id).second) continue;
        newTargets.push_back(id);
        // The targets after this one are not recorded, so a later search can still report them.
        if (stopAtFirst) return;
    }
}

void ProjectileBase::ForgetHitsOlderThan(int ageMs) {
    const unsigned now = GetMachineTime();
    for (ProjectileTracking& tracking : m_tracking) {
        std::erase_if(tracking.hits, [&](const TimedHit& hit) {
            // Unsigned subtraction stays right when the clock wraps around: a hit at 4294967290
            // and a present time of 5 give an age of 11 ms.
            const bool isOld = now - hit.time > static_cast<unsigned>(ageMs);
            // Without this the target would pass the filter of its skill but still fail at
            // m_knownTargets.
            if (isOld) m_knownTargets.erase(hit.targetId);
            return isOld;
        });
    }
}

void ProjectileBase::ProcessPathTargets(bool stopAtFirst, std::vector<unsigned>& ownHits) {
    std::vector<unsigned> targets, found;
    GetTargetsAlongPath(targets, false);
    if (targets.empty()) return;
    const WorldCoords place = GetCoords();
    m_info.pathReport = true;
    // The order of the entries decides who gets a target. If the list is {4, 7, 9}, 4 is already
    // known and the flight stops at 7, the list shrinks to {4, 7} and later skills never see 9.
    for (ProjectileTracking& tracking : m_tracking) {
        if (!tracking.isToldOfPath) continue;
        found.clear();
        FilterAndAddKnownTargets(targets, tracking.hits, found, stopAtFirst);
        // Only hits of the launching skill go back to the caller, so a target that is new to
        // another skill alone doesn't end the flight.
        if (tracking.skillId == m_info.skillId) ownHits.insert(ownHits.end(), found.begin(), found.end());
        ReportTargets(tracking.skillId, place, found);
        // The flight ends at this target, so the other skills don't reach those behind it.
        if (stopAtFirst && !found.empty()) targets.erase(std::ranges::find(targets, found.back()) + 1, targets.end());
    }
    m_info.pathReport = false;
}

// Whether the projectile pierces is rerolled every frame.
bool ProjectileBase::StrikePathTargets() {
    const float chance = GetPiercingModifier(m_info.skillId) + m_info.piercingChance;
    // Both chances are percentages: 25 and 10 make every roll below 35 pierce. As the roll starts
    // at 0.1, a chance of 0 never does.
    const bool pierces = m_random.FGenerate(0.1f, 100) < chance;
    std::vector<unsigned> hits;
    // A piercing projectile strikes everybody on this stretch, any other only the first new
    // target.
    ProcessPathTargets(!pierces, hits);
    if (hits.empty()) return false;

    bool hasExploded = false;
    for (const unsigned id : hits) {
        const Entity* target = ObjectManager::GetObject<Entity>(id);
        // The target may be gone after the report. It then gets no explosion or sound, but still
        // counts as a hit and can end the flight.
        if (!target || !target->GetRegion()) continue;
        const WorldCoords place = target->GetCoords();
        m_info.followsHit = true;
        // The struck target is already known, so the filtered explosion reports only the others
        // around it.
        const bool explodes = ProcessExplosion(false, place);
        m_info.followsHit = false;
        explodes ? PlayExplodingHitSound(place) : PlayHitSound(place);
        hasExploded |= explodes;
        // The fragments start at the struck target, which is therefore excluded from their hits.
        ProcessFragmentation(id, place);
    }
    // One effect for the whole stretch, however many targets were struck.
    hasExploded ? CreateExploadingImpactFx() : CreateImpactFx();
    return !pierces;
}

bool ProjectileBase::HasReachedItsRange() const {
    // Measured straight from the launch place, not along the path flown.
    return World::GetDistanceSquared(m_info.launchCoords, GetCoords()) >= GetDistance() * GetDistance();
}

// --- Explosions and fragments ----------------------------------------------------------------------------------------

void ProjectileBase::FindExplosionTargets(const ProjectileTracking& tracking, const WorldVec3& place,
                                          std::vector<unsigned>& out) const {
    gGameEngine->GetTargetsInRadius(m_info.factions, place, tracking.explosionRadius, out, m_info.ownerId,
                                    m_info.targetFriends, /*includeHiding=*/false);
}

bool ProjectileBase::ProcessExplosion(bool unfiltered, const WorldCoords& place) {
    bool explodes = false;
    for (ProjectileTracking& tracking : m_tracking) {
        if (!tracking.explodes) continue;
        explodes = true;
        std::vector<unsigned> targets, newTargets;
        FindExplosionTargets(tracking, place, targets);
        // Filtered, somebody within the radius of two skills is reported only to the first.
        // Unfiltered, both skills get the report and nothing is recorded.
        if (!unfiltered) FilterAndAddKnownTargets(targets, tracking.hits, newTargets, false);
        ReportTargets(tracking.skillId, place, unfiltered ? targets : newTargets);
    }
    // Tells whether a skill explodes at all, even if nobody was in reach. Callers choose their
    // sounds and effects by it.
    return explodes;
}

void ProjectileBase::ProcessFragmentation(unsigned excludedTargetId, const WorldCoords& place) {
    constexpr float kDegree = 0.017453293f;
    constexpr int kMostFragments = 360;  // one per degree
    // Fragments don't break up again, which ends the chain after one generation.
    if (m_isFromFragment) return;
    // Drops the projectile's own rotation, so that the fragments spread level around the vertical
    // axis, 1 metre above the floor.
    WorldCoords base(place, Coords::Identity());
    base.TranslateToFloor();
    base.TranslateInRegion({0, 1, 0});

    bool isFirst = true;
    for (const ProjectileTracking& tracking : m_tracking) {
        if (tracking.fragmentsName.empty()) continue;
        const unsigned drawn = m_random.IGenerate(static_cast<unsigned>(tracking.fragmentsMin),
                                                  static_cast<unsigned>(tracking.fragmentsMax));
        // The limit also keeps 360 / count at 1 degree or more. With a count of 0 the loop doesn't
        // run, so nothing is divided by 0.
        const int count = std::min(static_cast<int>(drawn), kMostFragments);
        int angle = 0;  // degrees; evenly spread, with a small random offset each
        for (int i = 0; i < count; ++i) {
            // The offset runs from -30 to 30 and adds to a running angle, so it shifts the later
            // fragments too. Eight fragments have steps of 45 degrees, which makes each gap 15 to
            // 75.
            angle += 360 / count + static_cast<int>(m_random.Next() % 61) - 30;
            WorldCoords launch = base;
            launch.Rotate({0, 1, 0}, static_cast<float>(angle) * kDegree);
            // &= evaluates the call each time, whereas && would stop launching after the first
            // success. isFirst stays true until a fragment has really been created, so one swipe
            // sound is played for all entries together.
            isFirst &= !LaunchFragment(tracking, launch, excludedTargetId, isFirst);
        }
    }
}

bool ProjectileBase::LaunchFragment(const ProjectileTracking& parent, const WorldCoords& launch,
                                    unsigned excludedTargetId, bool isFirst) {
    auto* fragment = ObjectManager::CreateObjectFromFile<ProjectileBase>(parent.fragmentsName);
    if (!fragment) {
        gEngine->Log(kLogFailure, "Failed to spawn projectile fragments (%s)", parent.fragmentsName.c_str());
        return false;
    }
    // Starts from fresh data instead of a copy of m_info, so target, fumble and report flags don't
    // carry over.
    ProjectileInfo info;
    info.skillId = parent.skillId;
    info.ownerId = m_info.ownerId;
    info.factions = m_info.factions;
    info.sourceId = m_info.sourceId;
    info.alternateSourceId = m_info.alternateSourceId;
    info.poolReference = m_info.poolReference;
    info.launchCoords = launch;
    // StrikePathTargets adds this to the chances of the modifiers. Setting it in the modifier
    // below as well would count it twice.
    info.piercingChance = parent.piercingChance;
    // The seed lies between 1 and 32767 and is never 0.
    fragment->LoadInfo(info, m_random.Next() % 32767 + 1);
    fragment->SetFromFragment();
    fragment->AddProjectileModifier({.skillId = parent.skillId, .explosionRadius = parent.explosionRadius});
    // Has to follow AddProjectileModifier, because it fills existing entries only. The id is 0
    // when nobody is excluded.
    fragment->SetFilteredTargets({{excludedTargetId, GetMachineTime()}});
    if (isFirst) fragment->PlaySwipeSound(launch);
    // Comes last, since the launch may already run an update that looks for targets.
    fragment->Launch();
    return true;
}

// --- Others ----------------------------------------------------------------------------------------------------------

// Warns nearby monsters, which may dodge the projectile.
void ProjectileBase::NotifyMonsters() {
    const Character* owner = ObjectManager::GetObject<Character>(m_info.ownerId);
    if (!owner || !GetRegion()) return;
    std::vector<Character*> characters;
    GetEntitiesInSphere(characters, GetRegion(), {GetCoords().GetRegionPosition(), m_notificationRadius});
    for (const Character* character : characters) {
        if (!gGameEngine->GetFactionManager()->IsFoe(character, owner, /*useOriginal=*/false)) continue;
        // Characters with another kind of controller, or none, get no warning.
        if (auto* controller = character->GetControllerAs<ControllerBaseCharacter>())
            controller->ProjectileNotification(GetObjectId());
    }
}

WorldVec3 ProjectileBase::GetHitPoint(const Actor* actor) {
    static const Name kTarget = "Target";
    return actor->HasAttachPoint(kTarget) ? actor->GetAttachedCoords(kTarget) : GetPlaceOfMass(*actor);
}

unsigned ProjectileBase::FindClosestTarget(const std::vector<unsigned>& ids, const WorldVec3& place) {
    unsigned closest = 0;
    float least = std::numeric_limits<float>::infinity();
    for (const unsigned id : ids) {
        const Character* character = ObjectManager::GetObject<Character>(id);
        if (!character || !character->IsInWorld()) continue;
        // Measured to the edge of the body: a target 5 metres away with radius 0.5 (4.5) beats one
        // at 4.8 with radius 0.1 (4.7). The value may be negative inside a body.
        const float distance = World::GetDistance(place, character->GetCoords()) - character->GetRadius();
        if (distance >= least) continue;
        least = distance;
        closest = id;
    }
    // 0 if no id belongs to a character in the world at a finite distance. On a tie the earlier id
    // wins.
    return closest;
}

}  // namespace GAME
