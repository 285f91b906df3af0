/*
 * Summons pets in two steps. When the primary skill activates, the controlling machine picks
 * places and ids around the caster and sends them out; SkillSpawnObject then receives them, and
 * only the server or a single-player game creates the pets. The secondaries below are activated on
 * each machine that gets the message.
 */
#include "game/skills/secondaries/SkillSecondary_PetSpawn.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SpawnList.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(SkillSecondary_PetSpawn, SkillSecondary)

void SkillSecondary_PetSpawn::PrimaryActivateNow(Character& caster, unsigned targetId,
                                                 const std::vector<unsigned>& targets, const WorldVec3& point) {
    constexpr float kRoomForCaster = 1.5f;  // metres around it
    SkillSecondary::PrimaryActivateNow(caster, targetId, targets, point);
    SkillServicesBase* services = GetServicesToAct();
    if (!services) return;
    // At least one pet, even where the profile's limit is 0 or less.
    const unsigned count = std::max(GetSkillProfile().GetPetLimit(GetCurrentLevel()), 1);
    // Asks for one place more than there are pets, the first being wide enough for the caster:
    // extents of 0.5 reserve a radius of 2 metres.
    const std::vector<WorldVec3> points =
        FindPetPlaces(caster, caster.GetExtents() + kRoomForCaster, count, GetPetExtents());

    // The first point is the caster's own.
    std::vector<WorldCoords> places;
    std::vector<unsigned> ids;
    // Runs from the last point down to index 1: four points give 3, 2, 1. With one point or none
    // the body never runs, so a lack of room ends at the check below.
    for (size_t i = points.size(); i-- > 1;) {
        WorldCoords& place = places.emplace_back(points[i]);
        place.TranslateToFloor();
        ids.push_back(ObjectManager::CreateObjectID());
    }
    if (ids.empty()) return;
    services->SendSpawnObject(this, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(), 0,
                              0);
}

void SkillSecondary_PetSpawn::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned,
                                               const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                               unsigned, unsigned, unsigned) {
    const SpawnList pets(origin, places, ids);
    if (!pets.ids.empty()) PlayHitSound(origin);
    if (gGameEngine->IsServerOrSingle())
        pets.ForEach([&](const WorldCoords& place, unsigned id) { SpawnPet(caster, place, id); });
    // Must follow the spawning, because a pet modifier among the secondaries looks these ids up
    // and skips those it can't find.
    ActivateSecondarySkills(caster, Name::noName, 0, pets.ids, pets.firstPlace);
}

void SkillSecondary_PetSpawn::SpawnPet(Character& caster, const WorldCoords& place, unsigned petId) {
    CreateTargetFx(place, true);
    const SkillProfile& profile = GetSkillProfile();
    Monster* pet = CreatePet(profile.GetSpawnObject(GetCurrentLevel()), petId);
    if (!pet) return;
    pet->JoinMe(caster.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    SetUpPet(*pet, caster, profile.GetSpawnObjectTimeToLive(GetCurrentLevel()));
    // Comes last, because it destroys a pet that can't enter the world; the pointer mustn't be
    // used after that.
    PlacePet(*pet, place);
}

}  // namespace GAME
