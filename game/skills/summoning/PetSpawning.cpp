#include "game/skills/summoning/PetSpawning.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/EntityReplicator.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

unsigned CountPets(const PetPen& pen, unsigned skillId) {
    return static_cast<unsigned>(std::ranges::count_if(
        pen.GetPets(), [=](const PetPen::Entry& pet) { return pet.ownerId == skillId && !pet.released; }));
}

bool WaitsForItsPets(const Character& caster, unsigned skillId) {
    return DynamicCast<Monster>(&caster) && CountPets(caster.GetPetPen(), skillId) > 0;
}

void KeepPetLimit(const Skill& skill, PetPen& pen, PetPen_ReleaseType type) {
    const int limit = skill.GetSkillProfile().GetPetLimit(skill.GetCurrentLevel());
    while (limit > 0 && CountPets(pen, skill.GetObjectId()) > static_cast<unsigned>(limit))
        pen.ReleaseFirstPetOfOwner(skill.GetObjectId(), type);
}

static std::vector<WorldVec3> FindPlaces(const WorldVec3& centre, const std::vector<float>& radii) {
    constexpr float kReach = 16;  // metres
    std::vector<WorldVec3> places;
    NavManager::Get()->FillPointSet(places, WorldCoords(centre), kReach, radii, /*nearFirst=*/true,
                                    /*keepReserved=*/false);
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

static std::vector<WorldVec3> FindPlacesAtTarget(const Skill& skill, unsigned targetId, const WorldVec3& target) {
    const SkillProfile& profile = skill.GetSkillProfile();
    const Entity* entity = Skill::ResolveValidateTarget(targetId);
    if (targetId == 0 || profile.GetTargetingMode() == SkillTargetingMode::Point)
        return {entity ? entity->GetCoords() : target};
    const int count = std::max(profile.GetPetBurstSpawn(skill.GetCurrentLevel()), 1);
    return FindPlacesAround(target, entity ? entity->GetExtents() : 0, static_cast<unsigned>(count),
                            skill.GetPetExtents());
}

void SendPets(const Skill& skill, const Character& caster, unsigned targetId, const WorldVec3& target) {
    SkillServicesBase* services = skill.GetManager().GetSkillServices();
    if (!services) return;
    std::vector<WorldCoords> places;
    std::vector<unsigned> ids;
    for (WorldVec3& place : FindPlacesAtTarget(skill, targetId, target)) {
        place.TranslateToFloor();
        places.emplace_back(place);
        ids.push_back(ObjectManager::CreateObjectID());
    }
    if (ids.empty()) return;
    services->SendSpawnObject(&skill, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(), 0,
                              0);
}

Monster* CreatePet(const std::string& record, unsigned id, bool load) {
    auto* pet = ObjectManager::CreateObjectFromFile<Monster>(record, id, load);
    if (!pet) gEngine->Log(kLogFailure, "Failed to spawn pet object (%s)", record.c_str());
    return pet;
}

void SetUpPet(Monster& pet, Character& caster, int lifetimeMs) {
    if (auto* monster = DynamicCast<Monster>(&caster)) monster->TransferAnger(pet);
    if (lifetimeMs > 0) pet.SetLifetime(lifetimeMs);
}

bool PlacePet(Character& pet, const WorldCoords& place) {
    if (auto* monster = DynamicCast<Monster>(&pet)) monster->SetSummoned();
    gGameEngine->FastSpawnEntity(&pet, place);
    if (!pet.IsInWorld()) {
        ObjectManager::DestroyObject(&pet);
        return false;
    }
    gGameEngine->GetSession()->NoteSummoned(pet.GetObjectId());
    return true;
}

void RegisterPet(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId) {
    auto* caster = ObjectManager::GetObject<Character>(casterId);
    if (!caster) return;
    const unsigned reference = caster->GetSkillManager().GetSkillReferenceNumber(skillId);
    if (DynamicCast<Player>(caster) && caster != gGameEngine->GetMainPlayer()) {
        // The owner's machine must already have the pet when the spawn message arrives.
        if (auto* pet = ObjectManager::GetObject<Entity>(petId))
            GetConnections().GetReplicator().Show(GetHostOfObject(casterId), *pet);
        gGameEngine->GetNetworkInterface()->PostPetSpawn(casterId, place, petId, skillId, reference);
    }
    caster->PostPetSpawn(place, petId, skillId, reference);
}

}  // namespace GAME
