#include "game/skills/attacks/SpawnedPets.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/skills/SkillManager.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillServicesBase.h"

namespace GAME {

unsigned CountPets(const Character& master, const Skill& skill) {
    return static_cast<unsigned>(std::ranges::count_if(master.GetPetPen().GetPets(), [&](const PetPen::Entry& pet) {
        return pet.ownerId == skill.GetObjectId() && !pet.released;
    }));
}

void ReleasePets(const Character& master, const Skill& skill) {
    master.GetPetPen().ReleaseAllPetsOfOwner(skill.GetObjectId(), PetPen_ReleaseType::Die);
}

// --- Where they appear -----------------------------------------------------------------------------------------------

static std::vector<WorldVec3> FindPetPlaces(const Skill& skill, unsigned targetId, const WorldVec3& place) {
    constexpr float kExtent = 16;  // metres
    const Entity* target = Skill::ResolveValidateTarget(targetId);
    const SkillProfile& profile = skill.GetSkillProfile();
    if (targetId == 0 || profile.GetTargetingMode() == SkillTargetingMode::Point)
        return {target ? target->GetCoords() : place};

    NavManager& navigation = *NavManager::Get();
    if (target) navigation.BlockPoint(target->GetCoords(), target->GetExtents());
    const int count = std::max(profile.GetPetBurstSpawn(skill.GetCurrentLevel()), 1);
    std::vector<WorldVec3> places;
    navigation.FillPointSet(places, WorldCoords(place), kExtent, std::vector<float>(count, skill.GetPetExtents()), true,
                            false);
    return places;
}

void SendPets(const Skill& skill, const Character& caster, unsigned targetId, const WorldVec3& place) {
    SkillServicesBase* services = skill.GetManager().GetSkillServices();
    if (!services) return;
    std::vector<WorldCoords> places;
    std::vector<unsigned> ids;
    for (WorldVec3& point : FindPetPlaces(skill, targetId, place)) {
        point.TranslateToFloor();
        places.emplace_back(point);
        ids.push_back(ObjectManager::CreateObjectID());
    }
    if (ids.empty()) return;
    services->SendSpawnObject(&skill, caster.GetCoords(), 0, places, ids, gGameEngine->GetRandomGen().GenerateSeed(), 0,
                              0);
}

// --- How they come ---------------------------------------------------------------------------------------------------

void RegisterPet(const Skill& skill, Character& master, const Character& pet) {
    const unsigned reference = master.GetSkillManager().GetSkillReferenceNumber(skill.GetObjectId());
    const WorldVec3 place = pet.GetCoords();
    if (DynamicCast<Player>(&master) && !master.IsMainPlayer())
        gGameEngine->PostPetSpawn(master.GetObjectId(), place, pet.GetObjectId(), skill.GetObjectId(), reference);
    master.PostPetSpawn(place, pet.GetObjectId(), skill.GetObjectId(), reference);
}

static void MakePet(const Skill& skill, Character& caster, const WorldCoords& place, unsigned id) {
    const unsigned level = skill.GetCurrentLevel();
    const std::string& record = skill.GetSkillProfile().GetSpawnObject(level);
    auto* pet = ObjectManager::CreateObjectFromFile<Monster>(record, id);
    if (!pet) return gEngine->Log(1, "Failed to spawn pet object (%s)", record.c_str());

    constexpr int kForGood = -1;
    pet->JoinMe(caster.GetObjectId(), kForGood, false, false);
    const int timeToLive = skill.GetSkillProfile().GetSpawnObjectTimeToLive(level);
    if (timeToLive > 0) pet->SetLifetime(timeToLive);
    if (auto* monster = DynamicCast<Monster>(&caster)) monster->TransferAnger(*pet);
    if (!gEngine->GetWorld()->AddEntity(pet, place, true)) return ObjectManager::DestroyObject(pet);
    RegisterPet(skill, caster, *pet);
}

void MakePets(Skill& skill, Character& caster, const WorldCoords& origin, const std::vector<WorldCoords>& places,
              const std::vector<unsigned>& ids) {
    if (!gGameEngine->GetPlayerManagerServer()) return;
    const int limit = skill.GetSkillProfile().GetPetLimit(skill.GetCurrentLevel());
    for (size_t i = 0; i < ids.size(); ++i) {
        const WorldCoords& place = i < places.size() ? places[i] : origin;
        skill.CreateTargetFx(place, true);
        MakePet(skill, caster, place, ids[i]);
        if (limit > 0 && CountPets(caster, skill) > static_cast<unsigned>(limit))
            caster.GetPetPen().ReleaseFirstPetOfOwner(skill.GetObjectId(), PetPen_ReleaseType::Die);
    }
}

}  // namespace GAME
