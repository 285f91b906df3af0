/*
 * Creates, switches and removes a set of particle and mesh effects on a character.
 * LoadFromDatabase reads the names, InitializeFxPak turns them into effect ids on the parent, and
 * Enable and UnLoad work through those ids. The parent is looked up by its id each time, so one
 * that is gone is skipped.
 */
#include "game/character/CharFxPak.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterKeys.h"

namespace GAME {

bool CharFxPak::LoadFromDatabase(const std::string& record) {
    const LoadTable* table = record.empty() ? nullptr : ObjectManager::LoadTableFile(record);
    if (!table) return false;
    table->GetStringArray("particleEffectNames", m_particleNames);
    table->GetStringArray(CharacterKeys::kParticleAttachPoints, m_attachPoints);
    table->GetStringArray("meshEffectNames", m_meshNames);
    // InitializeFxPak indexes both lists together, so they must be equally long: three effects
    // with one attach point get two empty ones.
    m_attachPoints.resize(m_particleNames.size());
    return true;
}

void CharFxPak::PreLoad() {
    for (const std::string& name : m_particleNames) ObjectManager::LoadTableFile(name);
    for (const std::string& name : m_meshNames) ObjectManager::LoadTableFile(name);
}

void CharFxPak::InitializeFxPak() {
    Character* parent = ObjectManager::GetObject<Character>(m_parentId);
    // Effects that exist already aren't added twice. UnLoad clears the ids and so allows a new
    // start.
    if (!parent || !m_particleIds.empty() || !m_meshIds.empty()) return;
    for (size_t i = 0; i < m_particleNames.size(); ++i) {
        m_particleIds.push_back(parent->AddParticleEffect(m_particleNames[i], m_attachPoints[i]));
    }
    for (const std::string& name : m_meshNames) m_meshIds.push_back(parent->AddMeshEffect(name));
}

void CharFxPak::Enable(bool on) {
    Character* parent = ObjectManager::GetObject<Character>(m_parentId);
    // InitializeFxPak has to come first: without ids only the flag would change, and the next
    // Enable(true) would return here.
    if (!parent || m_isOn == on) return;
    m_isOn = on;
    for (const unsigned id : m_particleIds) on ? parent->StartParticleEffect(id) : parent->StopParticleEffect(id);
    for (const unsigned id : m_meshIds) on ? parent->StartMeshEffect(id) : parent->StopMeshEffect(id);
}

void CharFxPak::UnLoad() {
    if (Character* parent = ObjectManager::GetObject<Character>(m_parentId)) {
        for (unsigned id : m_particleIds) parent->RemoveParticleEffect(id);
        for (unsigned id : m_meshIds) parent->RemoveMeshEffect(id);
    }
    m_particleIds.clear();
    m_meshIds.clear();
    m_isOn = false;
}

unsigned CharFxPak::CalculateAllocatedMemory() const {
    // Counts the reserved slots of the arrays, not the text that long strings keep elsewhere.
    return static_cast<unsigned>((m_particleNames.capacity() + m_attachPoints.capacity() + m_meshNames.capacity()) *
                                     sizeof(std::string) +
                                 (m_particleIds.capacity() + m_meshIds.capacity()) * sizeof(unsigned));
}

}  // namespace GAME
