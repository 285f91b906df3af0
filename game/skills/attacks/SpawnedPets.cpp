/*
 * Pets are made in two stages. `SendPets` finds the places, reserves an object id for each and
 * sends both lists through the skill services; `MakePets` then turns each id into a monster, and
 * does so only where there is a server player manager. Each pet that enters the world is
 * registered in its master's pen under the skill's object id. Counting, limiting and releasing all
 * rely on that id.
 */
#include "game/skills/attacks/SpawnedPets.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillManager.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillServicesBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

unsigned CountPets(const Character& master, const Skill& skill) {
    return CountPets(master.GetPetPen(), skill.GetObjectId());
}

void ReleasePets(const Character& master, const Skill& skill) {
    master.GetPetPen().ReleaseAllPetsOfOwner(skill.GetObjectId(), PetPen_ReleaseType::Die);
}

// --- Where they appear -----------------------------------------------------------------------------------------------

static std::vector<WorldVec3> FindPetPlaces(const Skill& skill, unsigned targetId, const WorldVec3& place) {
    const Entity* target = Skill::ResolveValidateTarget(targetId);
    const SkillProfile& profile = skill.GetSkillProfile();
    // One place is enough without a target id or for a skill aimed at a point. In that second case
    // a target that resolves still takes precedence over the point.
    if (targetId == 0 || profile.GetTargetingMode() == SkillTargetingMode::Point)
        return {target ? target->GetCoords() : place};

    // The target's own ground has to be blocked before the search below, which looks for places
    // around it.
    if (target) NavManager::Get()->BlockPoint(target->GetCoords(), target->GetExtents());
    // A burst of 0 in the record still calls one pet.
    const int count = std::max(profile.GetPetBurstSpawn(skill.GetCurrentLevel()), 1);
    return FindPlacesAround(place, 0, count, skill.GetPetExtents());
}

void SendPets(const Skill& skill, const Character& caster, unsigned targetId, const WorldVec3& place) {
    SkillServicesBase* services = skill.GetManager().GetSkillServices();
    if (!services) return;
    std::vector<WorldCoords> places;
    std::vector<unsigned> ids;
    for (WorldVec3& point : FindPetPlaces(skill, targetId, place)) {
        point.TranslateToFloor();
        places.emplace_back(point);
        // The ids are reserved before sending, one for each place, so `ids[i]` belongs to
        // `places[i]`.
        ids.push_back(ObjectManager::CreateObjectID());
    }
    if (ids.empty()) return;
    services->SendSpawnObject(&skill, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(), 0,
                              0);
}

// --- How they come ---------------------------------------------------------------------------------------------------

void RegisterPet(const Skill& skill, Character& master, const Character& pet) {
    RegisterPet(master.GetObjectId(), pet.GetCoords(), pet.GetObjectId(), skill.GetObjectId());
}

static void MakePet(const Skill& skill, Character& caster, const WorldCoords& place, unsigned id) {
    const unsigned level = skill.GetCurrentLevel();
    const std::string& record = skill.GetSkillProfile().GetSpawnObject(level);
    Monster* pet = CreatePet(record, id);
    if (!pet) return;
    pet->JoinMe(caster.GetObjectId(), kForGood, false, false);
    SetUpPet(*pet, caster, skill.GetSkillProfile().GetSpawnObjectTimeToLive(level));
    // A pet that can't enter the world is destroyed before it is registered, so the pen gets no id
    // for it.
    if (!gEngine->GetWorld()->AddEntity(pet, place, true)) return ObjectManager::DestroyObject(pet);
    RegisterPet(skill, caster, *pet);
}

void MakePets(Skill& skill, Character& caster, const WorldCoords& origin, const std::vector<WorldCoords>& places,
              const std::vector<unsigned>& ids) {
    if (!gGameEngine->GetPlayerManagerServer()) return;
    for (size_t i = 0; i < ids.size(); ++i) {
        // With three ids and two places, the third pet appears at the origin.
        const WorldCoords& place = i < places.size() ? places[i] : origin;
        skill.CreateTargetFx(place, true);
        MakePet(skill, caster, place, ids[i]);
        // The limit is applied after each pet, not once after the whole burst.
        KeepPetLimit(skill, caster.GetPetPen(), PetPen_ReleaseType::Die);
    }
}

}  // namespace GAME
