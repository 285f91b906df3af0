/*
 * Carries a character through its death with a list of handlers that run side by side until they
 * report that they are done. Execute starts them, and animation events, external events and
 * updates then go to those still unfinished. Once the rest are done, Update turns to the handlers
 * that wait for others, which place successors in the world. Before Execute the events and updates
 * do nothing, and a pass over the list stops when the character is destroyed. Shared object ids
 * are matched to handlers by their order in the list, so they have to be assigned before Execute
 * and with the same handlers in place.
 */
#include "game/character/DeathHandlers.h"

#include <algorithm>
#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsUtil.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/CharacterKeys.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/world/spawning/DeathSpawnPool.h"

namespace GAME {

namespace {

// False means that no clip is running, so no "End" event can be expected from it. The current type
// changes only after the clip has started.
bool PlayLastClip(Character& character) {
    AnimationSet* clips = character.GetAnimationSet();
    if (!clips || !clips->PlayAnimation(character, AnimationSet_Type::Die, Name::noName, 1, false, 0)) return false;
    clips->SetCurrentType(AnimationSet_Type::Die);
    return true;
}

}  // namespace

// --- The body --------------------------------------------------------------------------------------------------------

void DefaultDeathHandler::Execute(Character& character, bool overkilled) {
    // The body falls as a ragdoll only if the last push is recent.
    m_isFalling = character.GetRagdollData().type != 0 && character.GetRagdollTime() > 0 && character.GetPhysicsMesh();
    // Bursting comes before the ragdoll. If the effect can't be created, an overkilled body still
    // falls or plays its clip.
    if (overkilled && Burst(character)) {
        m_isDone = true;
    } else if (m_isFalling) {
        character.SetPhysicsSimulation(Actor::kRagdollSimulation);
    } else {
        // With no clip to wait for, the body is done at once; otherwise the "End" event finishes
        // it.
        m_isDone = !PlayLastClip(character);
    }
}

// Returns false before it changes the character, so that Execute can still choose another way to
// die.
bool DefaultDeathHandler::Burst(Character& character) const {
    const std::string gibs =
        ObjectManager::GetLoadTable(character.GetObjectName()).GetString(CharacterKeys::kGibEffectName);
    EffectEntity* effect = ObjectManager::CreateObjectFromFile<EffectEntity>(gibs, m_objectId);
    if (!effect) return false;
    effect->AddToWorld(character.GetCoords());
    character.SetVisibility(false);
    if (!DynamicCast<Player>(&character)) character.SetDestroyCorpse(true);  // players respawn
    return true;
}

// A ragdoll ignores "End", so a clip that finishes meanwhile can't cut the fall short.
void DefaultDeathHandler::AnimationCallback(Character&, const Name& event) {
    static const Name end("End");
    if (!m_isFalling && event == end) m_isDone = true;
}

void DefaultDeathHandler::ExternalEvent(Character&, const std::string& event) {
    if (m_isFalling && event == "PhysicsComplete") m_isDone = true;
}

// Ends the fall when the ragdoll time runs out, even if "PhysicsComplete" hasn't come.
void DefaultDeathHandler::Update(Character& character, int) {
    if (m_isFalling && character.GetRagdollTime() <= 0) m_isDone = true;
}

// --- Spawning on death -----------------------------------------------------------------------------------------------

void SpawnActorDeathHandler::Execute(Character&, bool) {
    if (!m_waitsForCallback) Spawn();
}

void SpawnActorDeathHandler::AnimationCallback(Character&, const Name& event) {
    static const Name spawn("spawnDeathActor");
    if (event == spawn) Spawn();
}

void SpawnActorDeathHandler::Spawn() {
    // Set before the pool is used: if placing the objects leads back into the list, this handler
    // is skipped and doesn't spawn twice.
    m_isDone = true;
    m_pool.PlaceSpawnedObjects();
}

// Tries again in later updates until the death can finish. After that it counts as done even if
// nothing is spawned, as on a client or when the record yields no monster; otherwise the list
// would never finish.
void SpawnMyBonesDeathHandler::OthersAreDone(Character& character) {
    if (!character.DeathCanFinish()) return;
    m_isDone = true;
    Monster* dead = DynamicCast<Monster>(&character);
    if (!dead || !gGameEngine || !gGameEngine->IsServerOrSingle()) return;

    Monster* bones = ObjectManager::CreateObjectFromFile<Monster>(m_record, m_objectId, false);
    if (!bones) return;
    // The level goes in before the data is loaded, in line with ExperienceLevelControl::Load,
    // which picks a level only while it is 0.
    bones->SetCharLevel(dead->GetCharLevel());
    ObjectManager::LoadObjectData(bones);
    bones->GetFactionPack() = dead->GetLastingFactionPack();
    bones->SetSpawnPoint(dead->GetSpawnPoint());
    bones->EnableSpawnAnimation();
    if (!PlaceOrDestroy(bones, dead->GetCoords())) return;

    // The controller is taken from the dead monster only after the new one has its place, so a
    // failed placement leaves it where it was.
    if (ControllerMonster* controller = dead->Lobotomize()) bones->InheritController(*controller);
}

// --- The list --------------------------------------------------------------------------------------------------------

DeathHandlerList::DeathHandlerList(Character& character) : m_character(character) {
    Add(std::make_unique<DefaultDeathHandler>());
}

// Gives one id to each handler that needs one, in list order. With the body, a pool and bones in
// the list, the result has two ids: the first for the body, the second for the bones.
std::vector<unsigned> DeathHandlerList::CreateObjectIds() const {
    std::vector<unsigned> ids;
    for (const auto& handler : m_handlers) {
        if (handler->NeedsObjectId()) ids.push_back(ObjectManager::CreateObjectID());
    }
    return ids;
}

// Handlers that need no id use none up. If the ids run out, the rest get 0: with one id for a body
// and bones, the body gets it and the bones get 0.
void DeathHandlerList::AssignObjectIds(const std::vector<unsigned>& ids) {
    size_t next = 0;
    for (const auto& handler : m_handlers) {
        if (handler->NeedsObjectId()) handler->SetObjectId(next < ids.size() ? ids[next++] : 0);
    }
}

// Goes by index and reads the size again at each step, so a handler may add another one during the
// loop. The other conditions are also checked each time, because a call can reset the list or
// destroy the character.
void DeathHandlerList::ForEachActive(auto call) {
    for (size_t i = 0; m_wasExecuted && i < m_handlers.size() && !m_character.IsDestroyed(); ++i) {
        if (!m_handlers[i]->IsDone()) call(*m_handlers[i]);
    }
}

void DeathHandlerList::Execute(bool overkilled) {
    // The flag is set before the handlers run: ForEachActive needs it, and a nested Execute
    // returns here.
    if (std::exchange(m_wasExecuted, true)) return;
    ForEachActive([&](DeathHandler& handler) { handler.Execute(m_character, overkilled); });
    m_character.CharacterIsDying();
}

void DeathHandlerList::AnimationCallback(const Name& event) {
    ForEachActive([&](DeathHandler& handler) { handler.AnimationCallback(m_character, event); });
}

void DeathHandlerList::ExternalEvent(const std::string& event) {
    ForEachActive([&](DeathHandler& handler) { handler.ExternalEvent(m_character, event); });
}

void DeathHandlerList::Update(int elapsedMs) {
    if (!m_wasExecuted || IsDone()) return;
    ForEachActive([&](DeathHandler& handler) { handler.Update(m_character, elapsedMs); });
    // Checked after the updates, so a body that finishes in this update lets the waiting handlers
    // act in the same one.
    if (std::ranges::all_of(m_handlers, [](const auto& held) { return held->IsDone() || held->WaitsForOthers(); })) {
        SpawnNow();
    }
}

void DeathHandlerList::SpawnNow() {
    ForEachActive([&](DeathHandler& handler) {
        if (handler.WaitsForOthers()) handler.OthersAreDone(m_character);
    });
}

// False before Execute and after Reset. The constructor adds the body's handler, so the test never
// passes merely because the list is empty.
bool DeathHandlerList::IsDone() const {
    return m_wasExecuted && std::ranges::all_of(m_handlers, [](const auto& handler) { return handler->IsDone(); });
}

// Handlers and their object ids stay; only the progress of the last death is cleared.
void DeathHandlerList::Reset() {
    m_wasExecuted = false;
    for (const auto& handler : m_handlers) handler->Reset();
}

}  // namespace GAME
