#include "game/skills/summoning/PetSpawning.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

unsigned CountPets(const PetPen& pen, unsigned skillId) {
    return static_cast<unsigned>(std::ranges::count_if(
        pen.GetPets(), [=](const PetPen::Entry& pet) { return pet.ownerId == skillId && !pet.released; }));
}

void KeepPetLimit(const Skill& skill, PetPen& pen, PetPen_ReleaseType type) {
    const int limit = skill.GetSkillProfile().GetPetLimit(skill.GetCurrentLevel());
    if (limit > 0 && CountPets(pen, skill.GetObjectId()) > static_cast<unsigned>(limit))
        pen.ReleaseFirstPetOfOwner(skill.GetObjectId(), type);
}

static std::vector<WorldVec3> FindPlaces(const WorldVec3& centre, const std::vector<float>& radii) {
    constexpr float kReach = 16;  // metres
    std::vector<WorldVec3> places;
    NavManager::Get()->FillPointSet(places, WorldCoords(centre), kReach, radii, true, false);
    return places;
}

std::vector<WorldVec3> FindPetPlaces(const Character& caster, float casterRadius, unsigned count, float petRadius) {
    std::vector<float> radii(count + 1, petRadius);
    radii.front() = casterRadius;
    return FindPlaces(caster.GetCoords(), radii);
}

std::vector<WorldVec3> FindPlacesAround(const WorldVec3& centre, float blockedRadius, unsigned count, float petRadius) {
    if (blockedRadius > 0) NavManager::Get()->BlockPoint(centre, blockedRadius);
    return FindPlaces(centre, std::vector<float>(count, petRadius));
}

Monster* CreatePet(const std::string& record, unsigned id, bool load) {
    auto* pet = ObjectManager::CreateObjectFromFile<Monster>(record, id, load);
    if (!pet) gEngine->Log(1, "Failed to spawn pet object (%s)", record.c_str());
    return pet;
}

void SetUpPet(Monster& pet, Character& caster, int lifetimeMs) {
    if (auto* monster = DynamicCast<Monster>(&caster)) monster->TransferAnger(pet);
    if (lifetimeMs > 0) pet.SetLifetime(lifetimeMs);
}

bool PlacePet(Monster& pet, const WorldCoords& place) {
    pet.EnableSpawnAnimation();
    gGameEngine->FastSpawnEntity(&pet, place);
    if (pet.IsInWorld()) return true;
    ObjectManager::DestroyObject(&pet);
    return false;
}

void RegisterPet(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId) {
    auto* caster = ObjectManager::GetObject<Character>(casterId);
    if (!caster) return;
    const unsigned reference = caster->GetSkillManager().GetSkillReferenceNumber(skillId);
    if (DynamicCast<Player>(caster) && caster != gGameEngine->GetMainPlayer())
        gGameEngine->GetNetworkInterface()->PostPetSpawn(casterId, place, petId, skillId, reference);
    caster->PostPetSpawn(place, petId, skillId, reference);
}

}  // namespace GAME
