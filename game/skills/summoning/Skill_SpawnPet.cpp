/*
 * Summons pets and holds their number to a limit, by two routes. Skill_SpawnPet announces a hit,
 * and TargetResult leads through Summon to SpawnPets on the server, which finds places, creates
 * the pets and sets off the secondary skills; a client remembers the cast until PetHasArrived.
 * Skill_TargetedSpawnPet sends places and IDs instead, and SkillSpawnObject creates the pets from
 * them on the server. On both routes a new pet is registered before KeepPetLimit runs. The monster
 * and quest variants adapt the first route by a lower minimum and by overriding the pen, the
 * release and the spawning.
 */
#include "game/skills/summoning/Skill_SpawnPet.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/LevelList.h"
#include "game/monsters/Monster.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SpawnList.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(Skill_SpawnPet, SkillActivatedSpell)
REGISTER_CLASS(Skill_SpawnPetMonster, Skill_SpawnPet)
REGISTER_CLASS(Skill_SpawnQuestPet, Skill_SpawnPet)
REGISTER_CLASS(Skill_TargetedSpawnPet, SkillActivatedSpell)

Skill_SpawnPet::Skill_SpawnPet() {
    m_classLabel = "^bSpawn Pet";
    m_skillType = Skill_Type::Untargeted;
    m_isSecondary = true;
}

void Skill_SpawnPet::LoadResources(const LoadTable& record) {
    SkillActivatedSpell::LoadResources(record);
    if (record.GetBool("instantCast")) m_skillType = Skill_Type::Instant;
}

void Skill_SpawnPet::PreLoadResources() {
    SkillActivatedSpell::PreLoadResources();
    PreLoadPet();
}

// This goes straight to Skill, so a check in SkillActivatedSpell::GetValidTarget has no effect
// here.
bool Skill_SpawnPet::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                    bool useOwnPosition, float radius) const {
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

// The room count, the pet limit and StopSkill find the pen through this method and the kind of
// release through the next one, so a variant that keeps its pets elsewhere overrides both.
PetPen& Skill_SpawnPet::GetPetPen(Character& caster) const { return caster.GetPetPen(); }

PetPen_ReleaseType Skill_SpawnPet::GetPetReleaseType() const { return PetPen_ReleaseType::Die; }

const std::string& Skill_SpawnPet::GetSpawnObject(unsigned level) const {
    return GetSkillProfile().GetSpawnObject(level);
}

// --- The cast --------------------------------------------------------------------------------------------------------

// The machine that controls the caster announces the cast. On the others the caster may be late, and its next order may
// replace the cast before it gets here.
void Skill_SpawnPet::HitAction(Character&, const Name& event, unsigned, const WorldVec3& target) {
    // The announcement carries the target as its origin but not the event, so the event is kept
    // here for TargetResult.
    m_hitEvent = event;
    Announce({}, {.origin = WorldCoords(target)});
}

void Skill_SpawnPet::TargetResult(Character& caster, const std::vector<unsigned>&, const AttackInfo& cast) {
    Summon(caster, m_hitEvent, cast.origin);
}

void Skill_SpawnPet::ActivateNow(Character& caster, const Name& event, unsigned, const WorldVec3& target) {
    Summon(caster, event, target);
    Charge();
}

void Skill_SpawnPet::Summon(Character& caster, const Name& event, const WorldVec3& target) {
    if (gGameEngine->IsServerOrSingle()) {
        SpawnPets(caster, event, target);
    } else {
        PlayHitSound(caster.GetCoords());
        // A client has no pets yet to hand to the secondary skills, so the event waits here. A
        // second cast before a pet arrives replaces it.
        m_awaitedCast = event;
    }
}

void Skill_SpawnPet::PetHasArrived(Character& caster, unsigned petId) {
    // The exchange ends the wait, so of a burst of 3 only the first pet to arrive sets off the
    // secondary skills here. On the server SpawnPets passes all of them in one call.
    if (const std::optional<Name> event = std::exchange(m_awaitedCast, std::nullopt))
        ActivateSecondarySkills(caster, *event, 0, {petId}, caster.GetCoords());
}

int Skill_SpawnPet::GetRoomForPets(Character& caster) const {
    const int limit = GetSkillProfile().GetPetLimit(GetCurrentLevel());
    return std::max(limit - static_cast<int>(CountPets(GetPetPen(caster), GetObjectId())), 0);
}

int Skill_SpawnPet::GetNumberToSpawn(Character& caster) const {
    // The minimum wins over a full pen: with a limit of 3, 3 pets and m_leastPets at 1 the result
    // is 1, and the limit is left to KeepPetLimit. Skill_SpawnPetMonster sets the minimum to 0, so
    // there a full pen gives 0.
    return std::max(std::min(GetRoomForPets(caster), GetSkillProfile().GetPetBurstSpawn(GetCurrentLevel())),
                    m_leastPets);
}

void Skill_SpawnPet::SpawnPets(Character& caster, const Name& event, const WorldVec3& target) {
    const int count = GetNumberToSpawn(caster);
    if (count == 0) return;
    float casterRadius = caster.GetExtents() * GetExtentsMultiplier();
    float petRadius = GetPetExtents() * GetExtentsMultiplier();
    // If caster and pet change places, each must fit where the other stands, so both get the
    // larger radius: 0.5 and 1.2 become 1.2 and 1.2.
    if (SwapCasterWithPet()) casterRadius = petRadius = std::max(casterRadius, petRadius);
    std::vector<WorldVec3> places = FindPetPlaces(caster, casterRadius, count, petRadius);
    if (places.empty()) return;

    // GetNewCasterCoords takes the first place, which isn't for a pet, out of the list. It must
    // run before the loop, or a pet would be put there, and after the test above, since erasing
    // from an empty list is undefined.
    WorldCoords casterPlace = GetNewCasterCoords(caster, places);
    casterPlace.TranslateToFloor();
    std::vector<unsigned> pets;
    for (const WorldVec3& point : places) {
        WorldCoords place = caster.GetCoords();
        // The caster's coordinates supply the facing. Quest pets all appear at the target, so for
        // them the points found decide only how many are made.
        place.Translation(SpawnQuestPets() ? target : point);
        place.TranslateToFloor();
        if (const unsigned petId = SpawnPet(caster, place)) pets.push_back(petId);
    }
    // The caster is moved only once a pet exists, so a failed summon leaves it where it was.
    if (pets.empty()) return;
    SetCasterCoords(caster, casterPlace);
    PlayHitSound(casterPlace);
    ActivateSecondarySkills(caster, event, 0, pets, casterPlace);
}

WorldCoords Skill_SpawnPet::GetNewCasterCoords(const Character& caster, std::vector<WorldVec3>& places) {
    places.erase(places.begin());
    return caster.GetCoords();
}

unsigned Skill_SpawnPet::SpawnPet(Character& caster, const WorldCoords& place) {
    CreateTargetFx(place, true);
    const unsigned level = GetCurrentLevel();
    Monster* pet = CreatePet(GetSpawnObject(level), 0, false);
    if (pet) {
        pet->SetParentLevel(caster.GetParentLevel());
        // Loading is a step of its own here, so that the pet has its parent level before its data
        // is read.
        ObjectManager::LoadObjectData(pet);
        if (ShouldJoinWithParent()) pet->JoinMe(caster.GetObjectId(), kForGood, /*showBanner=*/false, SpawnQuestPets());
        SetUpPet(*pet, caster, GetSkillProfile().GetSpawnObjectTimeToLive(level));
        if (SpawnQuestPets()) pet->SetQuestPet(true);
        pet->EnableSpawnAnimation();
        if (PlacePet(*pet, place))
            PostPetSpawned(caster.GetObjectId(), pet->GetCoords(), pet->GetObjectId(), GetObjectId());
        else
            pet = nullptr;
    }
    // This comes after PostPetSpawned so that the new pet is counted, and runs even if none was
    // made. A failure returns 0, which SpawnPets leaves out of its list.
    KeepPetLimit(*this, GetPetPen(caster), GetPetReleaseType());
    return pet ? pet->GetObjectId() : 0;
}

void Skill_SpawnPet::PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId) {
    RegisterPet(casterId, place, petId, skillId);
}

// --- The end ---------------------------------------------------------------------------------------------------------

// Quest pets die with their caster.
void Skill_SpawnPet::StopSkill(Character& caster) {
    const bool isLeftByTheDead = SpawnQuestPets() && !caster.IsAlive();
    GetPetPen(caster).ReleaseAllPetsOfOwner(GetObjectId(),
                                            isLeftByTheDead ? PetPen_ReleaseType::Die : GetPetReleaseType());
}

void Skill_SpawnPet::UnInstall(Character* caster) {
    if (caster) caster->GetPetPen().ReleaseAllPetsOfOwner(GetObjectId(), PetPen_ReleaseType::Die);
    SkillActivatedSpell::UnInstall(caster);
}

// --- Of monsters -----------------------------------------------------------------------------------------------------

Skill_SpawnPetMonster::Skill_SpawnPetMonster() {
    m_classLabel = "^bSpawn Pet Monster";
    m_leastPets = 0;
}

bool Skill_SpawnPetMonster::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    if (!Skill_SpawnPet::SetAvailability(caster, ignoreMana, ignoreCooldown)) return false;
    // The base checks come first, so that a reason they give stands. With m_leastPets at 0, a cast
    // with a full pen would otherwise go ahead and spawn nothing.
    if (GetRoomForPets(caster) > 0) return true;
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

// --- Of quests -------------------------------------------------------------------------------------------------------

PetPen& Skill_SpawnQuestPet::GetPetPen(Character& caster) const { return caster.GetQuestPetPen(); }

PetPen_ReleaseType Skill_SpawnQuestPet::GetPetReleaseType() const { return PetPen_ReleaseType::KeepFaction; }

unsigned Skill_SpawnQuestPet::SpawnPet(Character& caster, const WorldCoords& place) {
    if (GetSkillProfile().GetNumberOfSpawnObjects() == 0) {
        PetPen& pen = caster.GetQuestPetPen();
        // Without spawn objects in its profile, the skill releases the quest pets of every skill
        // in the pen, not just its own. The loop runs over a copy, so a release can change the
        // pen's list without harming the iteration.
        for (const PetPen::Entry& pet : std::vector(pen.GetPets()))
            pen.ReleaseAllPetsOfOwner(pet.ownerId, PetPen_ReleaseType::KeepFaction);
    }
    return Skill_SpawnPet::SpawnPet(caster, place);
}

// --- At a target -----------------------------------------------------------------------------------------------------

Skill_TargetedSpawnPet::Skill_TargetedSpawnPet() {
    m_classLabel = "^bTargeted Spawn Pet";
    m_isSecondary = true;
}

void Skill_TargetedSpawnPet::PreLoadResources() {
    SkillActivatedSpell::PreLoadResources();
    PreLoadPet();
}

void Skill_TargetedSpawnPet::ActivateNow(Character& caster, const Name&, unsigned targetId, const WorldVec3& target) {
    WorldVec3 aimPoint = target;
    // Only the line-of-sight test uses the raised point, which for a caster of height 2 lies 1
    // above the target. With a target ID the object is tested instead. The pets are sent to the
    // target as given.
    aimPoint.TranslateInRegion({0, caster.GetHeight() / 2, 0});
    if (targetId != 0 ? !IsTargetInLOS(caster, targetId) : !IsTargetInLOS(caster, aimPoint)) return;
    SendPets(*this, caster, targetId, target);
}

void Skill_TargetedSpawnPet::SkillSpawnObject(Character& caster, const WorldCoords& origin, unsigned,
                                              const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                              unsigned, unsigned, unsigned seed) {
    const SpawnList pets(origin, places, ids);
    if (!pets.ids.empty()) {
        PlayHitSound(origin);
        ChargeOnce();
    }
    if (gGameEngine->IsServerOrSingle())
        pets.ForEach([&](const WorldCoords& place, unsigned id) { SpawnPet(caster, place, id, seed); });
    // Clients set these off too: they know the IDs of the pets from the command, although only the
    // server creates them.
    ActivateSecondarySkills(caster, Name::noName, 0, pets.ids, pets.firstPlace);
}

std::string Skill_TargetedSpawnPet::GetPetRecord() const {
    // As soon as a modifier supplies a change, the profile's own spawn object is no longer used.
    std::vector<std::string> changes;
    AddModifierPetChanges(changes);
    return changes.empty() ? GetSkillProfile().GetSpawnObject(GetCurrentLevel())
                           : GetAtLevel(changes, GetCurrentLevel(), std::string());
}

void Skill_TargetedSpawnPet::SpawnPet(Character& caster, const WorldCoords& place, unsigned petId, unsigned) {
    CreateTargetFx(place, true);
    if (Monster* pet = CreatePet(GetPetRecord(), petId)) {
        pet->JoinMe(caster.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        SetUpPet(*pet, caster, GetSkillProfile().GetSpawnObjectTimeToLive(GetCurrentLevel()));
        pet->EnableSpawnAnimation();
        if (PlacePet(*pet, place)) PostPetSpawned(caster.GetObjectId(), pet->GetCoords(), petId, GetObjectId());
    }
    KeepPetLimit(*this, caster.GetPetPen(), PetPen_ReleaseType::Die);
}

void Skill_TargetedSpawnPet::PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId,
                                            unsigned skillId) {
    RegisterPet(casterId, place, petId, skillId);
}

bool Skill_TargetedSpawnPet::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    if (!SkillActivatedSpell::SetAvailability(caster, ignoreMana, ignoreCooldown)) return false;
    if (!WaitsForItsPets(caster, GetObjectId())) return true;
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

void Skill_TargetedSpawnPet::StopSkill(Character& caster) {
    caster.GetPetPen().ReleaseAllPetsOfOwner(GetObjectId(), PetPen_ReleaseType::Die);
}

void Skill_TargetedSpawnPet::UnInstall(Character* caster) {
    // The pets are released while the caster is still at hand, in the same way as in StopSkill.
    // Without a caster there is no pen to empty, and only the base class has work to do.
    if (caster) StopSkill(*caster);
    SkillActivatedSpell::UnInstall(caster);
}

}  // namespace GAME
