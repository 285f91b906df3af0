/*
 * Runs the particle and mesh effects of one character through entries that keep an object id
 * instead of a pointer, so each call looks the object up again and copes with one that has gone.
 * Adding creates an effect, starting attaches it to the owner, and stopping or removing mostly
 * sets flags. The destruction is left to UpdateEffects, which asks IsOver about each entry; IsOver
 * also detaches particle effects that have burnt out. One-shot effects get no entry and bypass all
 * this.
 */
#include "game/effects/PFxManager.h"

#include <algorithm>

#include "engine/effects/EffectEntity.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxMesh.h"
#include "game/foundation/ObjectHelpers.h"

namespace GAME {

PFxManager::~PFxManager() {
    // Attached effects are destroyed with the character.
    for (const Entry& effect : m_effects) {
        if (!effect.attached) ObjectManager::DestroyObject(effect.id);
    }
}

// The pointer leads into m_effects, so it is valid only until an effect is added or destroyed.
PFxManager::Entry* PFxManager::Find(unsigned id) {
    const auto effect = std::ranges::find(m_effects, id, &Entry::id);
    return effect == m_effects.end() ? nullptr : &*effect;
}

unsigned PFxManager::AddParticleEffect(const std::string& record, const std::string& attachPoint) {
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return 0;
    effect->PreLoad(false);
    m_effects.push_back({.id = effect->GetObjectId(), .attachPoint = attachPoint});
    return effect->GetObjectId();
}

void PFxManager::StartParticleEffect(unsigned id) {
    Entry* entry = Find(id);
    EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(id);
    if (!entry || !effect || entry->removed) return;
    // An effect restarted while its last particles are still alive is attached already and is only
    // reset.
    if (!entry->attached) {
        m_owner.Attach(effect, Coords::Identity(), Name::Create(entry->attachPoint), /*keepScale=*/false,
                       /*upright=*/false);
        entry->attached = true;
    }
    effect->Reset();
    entry->emitting = true;
}

void PFxManager::StopParticleEffect(unsigned id) {
    Entry* entry = Find(id);
    if (!entry || !entry->emitting) return;
    // The entry stays attached, so that the remaining particles can still expire on the owner;
    // IsOver takes it off afterwards.
    if (EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(id)) effect->StopEmitting();
    entry->emitting = false;
}

// Stopping comes first because IsOver keeps an entry for as long as it emits, and the id is
// cleared last because both steps need it.
void PFxManager::RemoveParticleEffect(unsigned& id) {
    StopParticleEffect(id);
    if (Entry* entry = Find(id)) entry->removed = true;
    id = 0;
}

void PFxManager::OneShotParticleEffect(const std::string& record, const std::string& attachPoint) {
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return;
    effect->PreLoad(false);
    effect->MakeSelfDeletingChild();
    effect->StartEmitting();
    const bool isMainPlayer = gGameEngine && gGameEngine->GetPlayerId() == m_owner.GetObjectId();
    if (!isMainPlayer) effect->DisableCameraShake();
    m_owner.Attach(effect, Coords::Identity(), Name::Create(attachPoint), /*keepScale=*/false, /*upright=*/false);
}

unsigned PFxManager::AddMeshEffect(const std::string& record) {
    FxMesh* effect = record.empty() ? nullptr : ObjectManager::CreateObjectFromFile<FxMesh>(record);
    if (!effect) return 0;
    effect->PreLoad(false);
    m_effects.push_back({.id = effect->GetObjectId(), .attachPoint = effect->GetAttachPoint(), .isMesh = true});
    return effect->GetObjectId();
}

void PFxManager::StartMeshEffect(unsigned id) {
    Entry* entry = Find(id);
    FxMesh* effect = ObjectManager::GetObject<FxMesh>(id);
    if (!entry || !effect || entry->attached) return;
    m_owner.Attach(effect, Coords::Identity(), Name::Create(entry->attachPoint), /*keepScale=*/false,
                   /*upright=*/false);
    effect->Start();
    entry->attached = true;
}

void PFxManager::StopMeshEffect(unsigned id) {
    Entry* entry = Find(id);
    if (!entry || !entry->attached) return;
    // A mesh has no particles to wait for, so it comes off at once.
    TakeOff(*entry);
    if (FxMesh* effect = ObjectManager::GetObject<FxMesh>(id)) effect->Stop();
}

void PFxManager::RemoveMeshEffect(unsigned& id) {
    StopMeshEffect(id);
    if (Entry* entry = Find(id)) entry->removed = true;
    id = 0;
}

void PFxManager::TakeOff(Entry& entry) {
    if (Entity* effect = ObjectManager::GetObject<Entity>(entry.id)) m_owner.Detach(effect);
    entry.attached = false;
}

void PFxManager::UpdateEffects(int) {
    for (size_t i = 0; i < m_effects.size();) {
        if (!IsOver(m_effects[i])) {
            ++i;
            continue;
        }
        ObjectManager::DestroyObject(m_effects[i].id);
        // The last entry fills the gap, so the index stays where it is: of A, B, C with A over, C
        // moves to the front and is checked next.
        m_effects[i] = std::move(m_effects.back());
        m_effects.pop_back();
    }
}

// A particle effect needs two passes to go: the first without active particles takes it off, a
// later one finds it detached and returns its removed flag. If that flag is not set, the entry
// stays and can be started again.
bool PFxManager::IsOver(Entry& entry) {
    if (entry.emitting) return false;
    if (entry.isMesh || !entry.attached) return entry.removed;
    const EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(entry.id);
    if (!effect || !effect->HasActiveParticles()) TakeOff(entry);
    return false;
}

bool PFxManager::PreLoad(bool wait) {
    for (const Entry& entry : m_effects) {
        Entity* effect = entry.attached || entry.removed ? nullptr : ObjectManager::GetObject<Entity>(entry.id);
        if (effect) effect->PreLoad(wait);
    }
    return true;
}

unsigned PFxManager::CalculateAllocatedMemory() const {
    return static_cast<unsigned>(m_effects.size() * sizeof(Entry));
}

}  // namespace GAME
