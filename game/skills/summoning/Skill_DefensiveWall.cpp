/*
 * Raises walls of characters for a time and takes them away again, in two steps: one machine
 * decides, then a command carries it out. ActivateNow works out the places, in rings or in a row,
 * and SendWalls gives each an object ID and starts the lifetime. SkillSpawnObject handles the
 * command: it releases the standing walls, then the server or a single-player game creates the new
 * ones, while a client only notes their IDs. When the lifetime runs out, Update sends the same
 * command with empty lists, so expiry and recast clear m_walls by the same path.
 */
#include "game/skills/summoning/Skill_DefensiveWall.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/navigation/NavManager.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/LevelList.h"
#include "game/foundation/RecordWords.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/SpawnList.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(Skill_DefensiveWall, SkillActivatedSpell)
REGISTER_CLASS(Skill_DefensiveGround, Skill_DefensiveWall)
REGISTER_CLASS(Skill_DefensiveLine, Skill_DefensiveWall)

Skill_DefensiveWall::Skill_DefensiveWall() {
    m_classLabel = "^bDefensive Wall";
    m_skillType = Skill_Type::Untargeted;
    m_isSecondary = true;
    m_isRepeatable = false;
}

void Skill_DefensiveWall::PreLoadResources() {
    SkillActivatedSpell::PreLoadResources();
    PreLoadPet();
}

// --- Placement -------------------------------------------------------------------------------------------------------

WorldCoords Skill_DefensiveWall::GetCentre(const Character& caster, const WorldVec3& target) const {
    WorldCoords centre = caster.GetCoords();
    if (m_skillType == Skill_Type::Aimed) centre.Translation(target);
    return centre;
}

void Skill_DefensiveWall::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    // SendWalls uses the services without a check of its own, so this test has to come first.
    if (!GetManager().GetSkillServices()) return;
    const WorldCoords centre = GetCentre(caster, target);
    SendWalls(centre, targetId, FindRings(centre));
    PrimaryActivateSecondarySkills(caster, 0, {}, centre);
}

// Each ring is rotated by half a gap relative to the ring inside it.
std::vector<WorldCoords> Skill_DefensiveWall::FindRings(const WorldCoords& centre) const {
    constexpr float kRadiansPerDegree = std::numbers::pi_v<float> / 180;
    constexpr Vec3 kVertical{0, 1, 0};
    constexpr float kReach = 16, kWallRadius = 1;  // metres
    const SkillProfile& profile = GetSkillProfile();
    const float angle = profile.GetSpawnObjectsSpacingAngle();  // degrees
    // The whole gaps that fit in a circle: 45 degrees gives 8 places, 50 gives 7 with a wider gap
    // at the end. An angle of 0 or less gives none, and the lower bound of 1 keeps a ring to 360
    // places.
    const int numInRing = angle > 0 ? static_cast<int>(360 / std::max(angle, 1.0f)) : 0;
    const int numRings = profile.GetSpawnObjectsNumberOfRings(GetCurrentLevel());
    int numLeft = BoundCount(numRings * numInRing, kActorLimit, GetObjectName());
    if (numLeft == 0)
        ReportMistake(GetObjectName(),
                      "without \"spawnObjectsNumberOfRings\" and \"spawnObjectsSpacingAngle\" it makes nothing");
    std::vector<WorldCoords> places;
    for (int ring = 0; numLeft > 0; ++ring) {
        const float step = profile.GetSpawnObjectsDistanceInnerCircle() +
                           profile.GetSpawnObjectsDistanceIncrement() * static_cast<float>(ring);
        WorldCoords place = centre;
        // The offset is the same on both horizontal axes, so the radius is step times the square
        // root of 2. An inner distance of 2 and an increment of 1 give ring 1 a step of 3 and a
        // radius of about 4.2.
        place.Translate({step, 0, step});
        place.RotateAroundPoint(centre, kVertical, angle * 0.5f * static_cast<float>(ring) * kRadiansPerDegree);
        // numLeft counts the places tried, not the walls found, and runs on from ring to ring. A
        // blocked place leaves a gap, and the cap can end the last ring early.
        for (int i = 0; i < numInRing && numLeft > 0; ++i, --numLeft) {
            std::vector<WorldVec3> free;
            if (NavManager::Get()->FillPointSet(free, place, kReach, {kWallRadius}, /*nearFirst=*/true,
                                                /*keepReserved=*/false)) {
                // The wall is the copy inside the list. Its random turn and its drop to the floor
                // don't touch the place from which the next position in the ring is derived.
                WorldCoords& wall = places.emplace_back(place);
                wall.Rotate(kVertical, gGameEngine->GetRandomGen().FGenerate(0, 360) * kRadiansPerDegree);
                wall.TranslateToFloor();
            }
            place.RotateAroundPoint(centre, kVertical, angle * kRadiansPerDegree);
        }
    }
    return places;
}

void Skill_DefensiveWall::SendWalls(const WorldCoords& centre, unsigned targetId,
                                    const std::vector<WorldCoords>& places) {
    // An empty list would be carried out as a removal, so a cast that finds no room sends nothing
    // and the walls of the last cast keep standing.
    if (places.empty()) return;
    std::vector<unsigned> ids(places.size());
    // The IDs are chosen before sending, so that the server and its clients know each wall by the
    // same one.
    std::ranges::generate(ids, &ObjectManager::CreateObjectID);
    GetManager().GetSkillServices()->SendSpawnObject(this, centre, targetId, places, ids,
                                                     gGameEngine->GetRandomGen().GenerateSeed(), 0, 0);
    // The lifetime is set only here, so a machine that hasn't sent any walls keeps m_hasLife false
    // and sends no removal from Update.
    m_remainingLife = GetSkillProfile().GetSpawnObjectTimeToLive(GetCurrentLevel());
    m_hasLife = m_remainingLife > 0;
}

// --- Spawning and removal --------------------------------------------------------------------------------------------

// An empty list only removes the existing walls.
void Skill_DefensiveWall::SkillSpawnObject(Character& caster, const WorldCoords& centre, unsigned,
                                           const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                           unsigned, unsigned, unsigned seed) {
    const SpawnList walls(centre, places, ids);
    if (!walls.ids.empty()) {
        ChargeOnce();
        PlayHitSound(centre);
        CreateTargetFx(centre, false);
    }
    // This has to come before the new walls are recorded: it dismisses all that m_walls holds, and
    // would take them away at once.
    ReleaseWalls(caster);
    if (gGameEngine->IsServerOrSingle())
        walls.ForEach([&](const WorldCoords& place, unsigned id) { SpawnWall(caster, place, id, seed); });
    else
        m_walls = walls.ids;
    ActivateSecondarySkills(caster, Name::noName, 0, walls.ids, centre);
}

void Skill_DefensiveWall::SpawnWall(Character& caster, const WorldCoords& place, unsigned id, unsigned) {
    const std::string& record = GetSkillProfile().GetSpawnObject(GetCurrentLevel());
    auto* wall = ObjectManager::CreateObjectFromFile<Character>(record, id);
    if (!wall) return gEngine->Log(kLogFailure, "Failed to spawn wall object (%s)", record.c_str());
    wall->GetFactionPack() = caster.GetFactionPack();
    wall->JoinMe(caster.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    wall->EnableSpawnAnimation();
    if (PlacePet(*wall, place)) m_walls.push_back(id);
}

void Skill_DefensiveWall::ReleaseWalls(Character&) { EndRunningEffects(); }

void Skill_DefensiveWall::EndRunningEffects() {
    m_isReleased = false;
    bool isHeard = false;
    // The list is emptied before the first wall is dismissed, so nothing that a dismissal sets off
    // finds it half cleared. The sound plays once for the group, at the first wall found. A client
    // does no more than that, since the server removes the characters.
    ForEachCharacter(std::exchange(m_walls, {}), [&](Character& wall) {
        if (!std::exchange(isHeard, true)) PlayDeactivateSound(wall.GetCoords());
        if (!gGameEngine->IsServerOrSingle()) return;
        // Before its first update a wall's controller isn't attached, and can't kill it.
        if (wall.GetLifeState() == LifeState::Unknown) return ObjectManager::DestroyObject(&wall);
        if (auto* controller = wall.GetControllerAs<ControllerCombat>()) controller->KillMe(wall.GetDismissBehavior());
    });
}

void Skill_DefensiveWall::Update(Character& caster, int elapsedMs) {
    SkillActivatedSpell::Update(caster, elapsedMs);
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (!services || m_walls.empty()) return;
    m_remainingLife -= elapsedMs;
    // Until the removal command runs, m_walls isn't empty. m_isReleased keeps the updates in
    // between from sending it again, and EndRunningEffects resets it.
    if (m_remainingLife > 0 || !m_hasLife || m_isReleased) return;
    m_isReleased = true;
    services->SendSpawnObject(this, caster.GetCoords(), 0, {}, {}, 0, 0, 0);
    PrimaryStopSecondarySkills(caster);
}

void Skill_DefensiveWall::StopSkill(Character& caster) {
    ReleaseWalls(caster);
    PrimaryStopSecondarySkills(caster);
}

// --- A row -----------------------------------------------------------------------------------------------------------

Skill_DefensiveLine::SpawnDirection Skill_DefensiveLine::ResolveEnum_SpawnDirection(const std::string& name) {
    return ReadWord<SpawnDirection>(name, {"X", "Z"});
}

void Skill_DefensiveLine::Load(const LoadTable& record) {
    Skill_DefensiveWall::Load(record);
    m_spawnDirection = ResolveEnum_SpawnDirection(record.GetString("spawnDirection"));
    record.GetIntArray("spawnObjectsCount", m_counts);
    // A record without counts gets a row of 5. A negative count becomes 0, with which ActivateNow
    // places nothing.
    if (m_counts.empty()) m_counts = {5};
    for (int& count : m_counts) count = BoundCount(std::max(count, 0), kActorLimit, record.GetName());
    m_distance = record.GetFloat("spawnObjectsDistance");
    m_spacing = record.GetFloat("spawnObjectsSpacing");
    if (!record.GetBool("pointBlank")) m_skillType = Skill_Type::Aimed;
}

void Skill_DefensiveLine::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    if (!GetManager().GetSkillServices()) return;
    WorldCoords place = GetCentre(caster, target);
    place.Translate(place.GetForward() * m_distance);
    const WorldCoords centre = place;
    const int count = GetAtLevel(m_counts, GetCurrentLevel(), 0);
    const bool isAcross = m_spawnDirection == SpawnDirection::X;
    const Vec3 step = (isAcross ? place.GetRight() : place.GetForward()) * m_spacing;
    // Centres the row: 5 walls 2 metres apart stand at -4, -2, 0, 2 and 4, and 4 walls at -3, -1,
    // 1 and 3. A row that runs ahead isn't shifted and starts at the centre itself.
    if (isAcross) place.Translate(step * (static_cast<float>(1 - count) / 2));

    std::vector<WorldCoords> places;
    for (int i = 0; i < count; ++i) {
        // A place off the path mesh is left out and the row keeps the gap; the other walls don't
        // close up.
        if (NavManager::Get()->IsPointOnPathMesh(place)) places.emplace_back(place).PutOnFloor();
        place.Translate(step);
    }
    if (places.empty()) return;
    SendWalls(centre, targetId, places);
    PrimaryActivateSecondarySkills(caster, 0, {}, place);
}

}  // namespace GAME
