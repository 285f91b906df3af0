/*
 * Spawns monsters around a living owner at intervals, and an actor where an owner dies. The
 * generator's Update counts down, Generate picks the places, and SendSpawnPet reserves an ID and
 * sends one command per monster. SkillSpawnObject then creates the monster on the server or in a
 * single-player game. Two limits apply: m_monsters holds what this generator has sent, while a
 * Descendants list caps the whole family. The skill at death sends one place and one ID, and makes
 * its actor in the same kind of second step.
 */
#include "game/skills/summoning/Skill_MonsterGenerator.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CountLimits.h"
#include "engine/data/SavedFields.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/LevelState.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SpawnList.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(Skill_MonsterGenerator, Skill)
REGISTER_CLASS(Skill_OnDeathSpawnActor, SkillOnDeath)

// --- Generator -------------------------------------------------------------------------------------------------------

// A monster that doesn't exist now may have strayed into another level, and be saved with it.
static bool IsGeneratedMonsterGone(unsigned id) {
    const auto* monster = DynamicCast<Character>(Skill::ResolveValidateTarget(id));
    return monster ? !monster->IsAlive() : !LevelState::IsSavedAnywhere(id);
}

// The IDs of one family of spawned monsters. The family's generators hold the same object through
// a shared pointer, so it outlives the first owner for as long as one of them is left.
class Skill_MonsterGenerator::Descendants {
public:
    void Add(unsigned id) { m_ids.push_back(id); }

    // A thousand generators may ask in each frame, so dead descendants are removed only once a frame.
    int GetRoom() {
        const unsigned frame = gEngine->GetFrameNumber();
        // The first call in a frame drops the dead. Monsters added later in that frame count at
        // once, while one that dies then keeps its room until the next frame.
        if (std::exchange(m_countedFrame, frame) != frame) std::erase_if(m_ids, IsGeneratedMonsterGone);
        return kActorLimit.most - static_cast<int>(m_ids.size());
    }

private:
    std::vector<unsigned> m_ids;
    unsigned m_countedFrame = 0;
};

Skill_MonsterGenerator::Descendants& Skill_MonsterGenerator::GetDescendants(const Character& owner) {
    // A newborn got its list from its parent and skips this. A generator without one heads a new
    // family, and hands the list to the other generators of its owner so that they count together.
    if (!m_descendants) {
        m_descendants = std::make_shared<Descendants>();
        for (const unsigned id : m_monsters) m_descendants->Add(id);  // monsters from before the owner's level was left
        ShareDescendants(owner);
    }
    return *m_descendants;
}

// A newborn generates only after a period, or a brood would double in each frame.
void Skill_MonsterGenerator::ShareDescendants(const Character& character) const {
    const bool isNewborn = &character != GetManager().GetParent();
    std::vector<unsigned> skillIds;
    character.GetSkillManager().GetActiveSkillList(skillIds);
    for (const unsigned id : skillIds) {
        auto* generator = ObjectManager::GetObject<Skill_MonsterGenerator>(id);
        if (!generator) continue;
        generator->m_descendants = m_descendants;
        if (isNewborn) generator->BeginPeriod();
    }
}

// A player's pets leave with the skill. Otherwise each further item that grants the skill would add more of them. A
// monster's pets live on.
void Skill_MonsterGenerator::UnInstall(Character* owner) {
    if (DynamicCast<Player>(owner)) owner->GetPetPen().ReleaseAllPetsOfOwner(GetObjectId(), PetPen_ReleaseType::Die);
    Skill::UnInstall(owner);
}

void Skill_MonsterGenerator::Update(Character& owner, int elapsedMs) {
    // A pending spawn also stops the countdown, so the next burst waits until a command has run.
    if (!owner.IsAlive() || m_isSpawnPending) return;
    m_countdown -= elapsedMs;
    // While the navigation data isn't loaded the countdown stays at or below 0, so the generator
    // acts in the first update after loading. A new period then starts even if nothing could be
    // spawned.
    if (m_countdown > 0 || !NavManager::Get()->IsNavDataLoaded(owner.GetRegion())) return;
    if (SkillServicesBase* services = GetManager().GetSkillServices()) Generate(owner, *services);
    BeginPeriod();
}

void Skill_MonsterGenerator::BeginPeriod() {
    m_countdown = SecondsToMs(GetSkillProfile().GetPetPeriod(GetCurrentLevel()));
}

void Skill_MonsterGenerator::Generate(Character& owner, SkillServicesBase& services) {
    // On a client, a generated monster that isn't in the player's pen yet is still on its way from the server.
    const PetPen& pen = owner.GetPetPen();
    std::erase_if(m_monsters, [&](unsigned id) {
        return IsGeneratedMonsterGone(id) && (gGameEngine->IsServerOrSingle() || pen.GetPetOwner(id) != 0);
    });
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();
    const int room = profile.GetPetLimit(level) - static_cast<int>(m_monsters.size());
    // With a limit of 6, 4 monsters left and a burst of 3, room is 2 and so is count. If the limit
    // has fallen below the number left, room is negative and nothing is sent.
    const int count = std::min(room, profile.GetPetBurstSpawn(level));
    if (count <= 0) return;
    // This asks only whether one more fits. A burst that would pass the family's limit is cut
    // short in SpawnMonster, which asks again for each monster.
    if (GetDescendants(owner).GetRoom() <= 0) return LogCountBeyondLimit(kActorLimit, GetObjectName());
    for (const WorldVec3& point : FindPlacesAround(owner.GetCoords(), owner.GetRadius(), count, GetPetExtents())) {
        WorldCoords place(point);
        place.Rotate({0, 1, 0}, RandomFraction() * 2 * std::numbers::pi_v<float>);
        // SendSpawnPet fills in the new entry through the reference. From then on the reserved ID
        // takes up room under the pet limit; if no monster comes of it, a later Generate on the
        // server drops it.
        SendSpawnPet(owner, services, m_monsters.emplace_back(), place);
    }
}

void Skill_MonsterGenerator::SendSpawnPet(Character&, SkillServicesBase& services, unsigned& monsterId,
                                          const WorldCoords& place) {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    // Set before the send: if the command ran at once, setting the flag afterwards would undo its
    // clearing and block Update.
    m_isSpawnPending = true;
    monsterId = ObjectManager::CreateObjectID();
    // The index counts from 1 and travels in the parameter that holds the target's ID in other
    // skills, so the machine that creates the monster uses the record drawn here.
    const int kind = random.IGenerate(1, static_cast<int>(GetSkillProfile().GetNumberOfSpawnObjects()));
    services.SendSpawnObject(this, place, kind, {place}, {monsterId}, random.GenerateSeed(), 0, 0);
}

void Skill_MonsterGenerator::SkillSpawnObject(Character& owner, const WorldCoords& origin, unsigned kind,
                                              const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                              unsigned, unsigned, unsigned) {
    // Clients clear this too, before they leave: one that sent the command would otherwise stay
    // blocked in Update.
    m_isSpawnPending = false;
    if (!gGameEngine->IsServerOrSingle()) return;
    SpawnList(origin, places, ids).ForEach([&](const WorldCoords& place, unsigned id) {
        SpawnMonster(owner, place, id, GetSkillProfile().GetSpawnObject(kind));
    });
}

void Skill_MonsterGenerator::SpawnMonster(Character& owner, const WorldCoords& place, unsigned id,
                                          const std::string& record) {
    if (GetDescendants(owner).GetRoom() <= 0) return;  // others have reached the limit since the spawn was sent
    CreateTargetFx(place, true);
    Monster* monster = CreatePet(record, id);
    if (!monster) return;
    if (DynamicCast<Player>(&owner))
        monster->JoinMe(owner.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    SetUpPet(*monster, owner, GetSkillProfile().GetSpawnObjectTimeToLive(GetCurrentLevel()));
    monster->EnableSpawnAnimation();
    // The monster must not be used after a failed placement. It joins the family only once it
    // stands, so a failure takes up no room. The call of GetDescendants above has made sure that
    // m_descendants is set.
    if (!PlaceOrDestroy(monster, place)) return;
    m_descendants->Add(monster->GetObjectId());
    ShareDescendants(*monster);
    PostPetSpawned(owner.GetObjectId(), monster->GetCoords(), id, GetObjectId());
}

void Skill_MonsterGenerator::PostPetSpawned(unsigned ownerId, const WorldVec3& place, unsigned monsterId,
                                            unsigned skillId) {
    RegisterPet(ownerId, place, monsterId, skillId);
}

void Skill_MonsterGenerator::SaveState(BinaryWriter& writer) const {
    writer.WriteInt32(m_countdown);
    SaveField(writer, m_monsters);
}

void Skill_MonsterGenerator::RestoreState(BinaryReader& reader) {
    // The order of the reads must match SaveState. The family list isn't saved: GetDescendants
    // builds it again from m_monsters.
    m_countdown = reader.ReadInt32();
    LoadField(reader, m_monsters);
}

// --- At the owner's death --------------------------------------------------------------------------------------------

void Skill_OnDeathSpawnActor::ActivateOnDeathNow(Character& owner) {
    SkillServicesBase* services = GetManager().GetSkillServices();
    if (GetCurrentLevel() == 0 || !services) return;
    WorldCoords place = owner.GetCoords();
    place.TranslateToFloor();
    services->SendSpawnObject(this, owner.GetCoords(), 0, {place}, {ObjectManager::CreateObjectID()},
                              gGameEngine->GetRandomGen().GenerateSeed(), 0, 0);
}

void Skill_OnDeathSpawnActor::SkillSpawnObject(Character& owner, const WorldCoords& origin, unsigned,
                                               const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                               unsigned, unsigned, unsigned seed) {
    const SpawnList actors(origin, places, ids);
    if (!actors.ids.empty()) PlayHitSound(origin);
    actors.ForEach([&](const WorldCoords& place, unsigned id) { SpawnActor(owner, place, id, seed); });
}

// The server sends characters to its clients. Anything else is made by every machine itself.
void Skill_OnDeathSpawnActor::SpawnActor(Character& owner, const WorldCoords& place, unsigned id, unsigned) {
    const std::string& record = GetSkillProfile().GetSpawnObject(GetCurrentLevel());
    const RTTI_ClassInfo* kind = RTTI_ClassInfo::Find(ObjectManager::GetLoadTable(record).GetString("Class"));
    // The class is read from the record first, so that a client can leave before it makes
    // anything. A class that isn't found doesn't count as a character, and each machine goes on to
    // try the object.
    if (kind && kind->IsA(&Character::classInfo) && !gGameEngine->IsServerOrSingle()) return;
    auto* actor = ObjectManager::CreateObjectFromFile<Actor>(record, id, /*load=*/false);
    if (!actor) return gEngine->Log(kLogFailure, "Failed to spawn object (%s)", record.c_str());
    actor->SetCoords(place);  // the monsters of a proxy get levels that suit its place
    ObjectManager::LoadObjectData(actor);
    actor->SetParentLevel(owner.GetParentLevel());
    PlaceOrDestroy(actor, place);
}

}  // namespace GAME
