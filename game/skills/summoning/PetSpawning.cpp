/*
 * Carries a summoning from the choice of places to the caster's pen. SendPets finds the places and
 * announces them with fresh ids; the skill that receives them creates each pet, sets it up and
 * places it, in that order, and RegisterPet records it with its owner. The searches for several
 * places share FindPlaces, which treats characters that can't walk as obstacles as long as this
 * leaves enough room. Counting and releasing go by the id of the skill, so two skills of one
 * caster don't use up each other's limits.
 */
#include "game/skills/summoning/PetSpawning.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/EntityReplicator.h"
#include "game/character/CharacterProfile.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

// The owner in a pen's entry is the skill, not the character. A released pet can still have an
// entry, so it has to be left out here.
unsigned CountPets(const PetPen& pen, unsigned skillId) {
    return static_cast<unsigned>(std::ranges::count_if(
        pen.GetPets(), [=](const PetPen::Entry& pet) { return pet.ownerId == skillId && !pet.released; }));
}

// Holds for monsters only: for a player the cast gives null and the answer is false, however many
// pets are out.
bool WaitsForItsPets(const Character& caster, unsigned skillId) {
    return DynamicCast<Monster>(&caster) && CountPets(caster.GetPetPen(), skillId) > 0;
}

void KeepPetLimit(const Skill& skill, PetPen& pen, PetPen_ReleaseType type) {
    const int limit = skill.GetSkillProfile().GetPetLimit(skill.GetCurrentLevel());
    // With a limit of 3 and five pets, two are released. Each release must lower the count, or the
    // loop wouldn't end. The test for a positive limit also keeps a negative one from becoming a
    // huge unsigned number.
    while (limit > 0 && CountPets(pen, skill.GetObjectId()) > static_cast<unsigned>(limit))
        pen.ReleaseFirstPetOfOwner(skill.GetObjectId(), type);
}

// Those who can't walk, such as totems and eggs. They stay where they appear.
static std::vector<Character*> FindRooted(const WorldVec3& centre, float reach) {
    std::vector<Character*> rooted;
    GetEntitiesInSphere(rooted, centre.GetRegion(), {centre.GetRegionPosition(), reach});
    std::erase_if(rooted, [](const Character* other) { return other->GetProfile().CanWalk() || !other->IsAlive(); });
    return rooted;
}

// Beside those who can't walk. Where that leaves no room for all, they count for nothing.
static std::vector<WorldVec3> FindPlaces(const WorldVec3& centre, float blockedRadius,
                                         const std::vector<float>& radii) {
    constexpr float kReach = 16;  // metres
    NavManager& navigation = *NavManager::Get();
    std::vector<Character*> rooted = FindRooted(centre, kReach);
    // Whoever stands exactly at the centre is no obstacle, since the centre is already covered by
    // the blocked radius or by the caster's own place. A rooted caster would otherwise block
    // itself.
    std::erase_if(rooted, [&](const Character* other) { return other->GetCoords() == centre; });
    // Two passes at most. If four places are wanted and the first pass finds three, the obstacles
    // are cleared and the second pass returns what it finds, which may still be too few.
    for (;; rooted.clear()) {
        // Blocked anew in each pass, because the search below is told not to keep its
        // reservations.
        if (blockedRadius > 0) navigation.BlockPoint(centre, blockedRadius);
        for (const Character* other : rooted) navigation.BlockPoint(other->GetCoords(), other->GetExtents());
        std::vector<WorldVec3> places;
        navigation.FillPointSet(places, WorldCoords(centre), kReach, radii, /*nearFirst=*/true, /*keepReserved=*/false);
        if (places.size() == radii.size() || rooted.empty()) return places;
    }
}

std::vector<WorldVec3> FindPetPlaces(const Character& caster, float casterRadius, unsigned count, float petRadius) {
    // Three pets give four radii, the caster's in front. The centre isn't blocked here, because
    // the caster's place has to be one of the results.
    std::vector<float> radii(count + 1, petRadius);
    radii.front() = casterRadius;
    return FindPlaces(caster.GetCoords(), /*blockedRadius=*/0, radii);
}

std::vector<WorldVec3> FindPlacesAround(const WorldVec3& centre, float blockedRadius, unsigned count, float petRadius) {
    return FindPlaces(centre, blockedRadius, std::vector<float>(count, petRadius));
}

// The aimed place itself, unless an earlier totem stands there.
static WorldVec3 FindPlaceAt(WorldVec3 aim) {
    constexpr float kRadius = 0.5f;  // metres
    aim.TranslateToFloor();
    const std::vector<Character*> rooted = FindRooted(aim, kRadius);
    if (rooted.empty()) return aim;
    // The new totem goes next to the first one found, whose extents are blocked around the aimed
    // place. If there is no room, the aimed place is used after all, so the caller always gets
    // exactly one.
    const std::vector<WorldVec3> places = FindPlacesAround(aim, rooted.front()->GetExtents(), 1, kRadius);
    return places.empty() ? aim : places.front();
}

static std::vector<WorldVec3> FindPlacesAtTarget(const Skill& skill, unsigned targetId, const WorldVec3& target) {
    const SkillProfile& profile = skill.GetSkillProfile();
    const Entity* entity = Skill::ResolveValidateTarget(targetId);
    // A target that still exists gives its present position; otherwise the position passed in
    // counts. The burst size plays no part in this branch.
    if (targetId == 0 || profile.GetTargetingMode() == SkillTargetingMode::Point)
        return {FindPlaceAt(entity ? entity->GetCoords() : target)};
    const int count = std::max(profile.GetPetBurstSpawn(skill.GetCurrentLevel()), 1);
    // If the target is gone, its extents count as 0, nothing is blocked, and a pet may appear
    // right on the spot.
    return FindPlacesAround(target, entity ? entity->GetExtents() : 0, static_cast<unsigned>(count),
                            skill.GetPetExtents());
}

void SendPets(const Skill& skill, const Character& caster, unsigned targetId, const WorldVec3& target) {
    SkillServicesBase* services = skill.GetManager().GetSkillServices();
    if (!services) return;
    std::vector<WorldCoords> places;
    std::vector<unsigned> ids;
    for (WorldVec3& place : FindPlacesAtTarget(skill, targetId, target)) {
        // Done before the place is copied into the list, so that the message carries the position
        // on the floor.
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
    // Marked before it enters the world, so that it is never there unmarked.
    if (auto* monster = DynamicCast<Monster>(&pet)) monster->SetSummoned();
    gGameEngine->FastSpawnEntity(&pet, place);
    // Whether the spawn worked is read from the pet itself. Only a pet that got in is noted in the
    // session; after a failure the caller's reference is dead.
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
    // True for a player whom another machine controls. Monsters and this machine's own player need
    // no message.
    if (DynamicCast<Player>(caster) && caster != gGameEngine->GetMainPlayer()) {
        // The owner's machine must already have the pet when the spawn message arrives.
        if (auto* pet = ObjectManager::GetObject<Entity>(petId))
            GetConnections().GetReplicator().Show(GetHostOfObject(casterId), *pet);
        gGameEngine->GetNetworkInterface()->PostPetSpawn(casterId, place, petId, skillId, reference);
    }
    // Done for a remote player too, so that this machine's copy of the caster also knows the pet.
    caster->PostPetSpawn(place, petId, skillId, reference);
}

}  // namespace GAME
