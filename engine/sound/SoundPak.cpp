/*
 * Plays one record through the sound manager and remembers just the id of the last voice.
 * Stopping, fading, looping and tracking act on that voice alone, so an earlier one-shot that
 * still sounds is out of reach.
 */
#include "engine/sound/SoundPak.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/Entity.h"

namespace GAME {

REGISTER_CLASS(SoundPak, Object)

static SoundManager& GetSounds() { return *gEngine->GetSoundManager(); }

bool SoundPak::PreLoad(int) { return true; }

void SoundPak::Play() {
    GetSounds().ReleaseVoice(m_voice);
    m_voice = GetSounds().StartVoice(GetObjectName(), {}, false);
}

void SoundPak::Play(const WorldVec3& position, bool loop) {
    // Returns before the release, so a call without a region leaves a running loop as it is.
    if (!position.GetRegion()) return;
    GetSounds().ReleaseVoice(m_voice);
    m_voice = GetSounds().StartVoice(GetObjectName(), position, loop, m_trackedId);
}

bool SoundPak::IsPlaying() const { return GetSounds().FindVoice(m_voice); }
void SoundPak::Stop() { GetSounds().StopVoice(m_voice); }
void SoundPak::FadeLastPlayedSound(int fadeMs) { GetSounds().FadeVoice(m_voice, fadeMs); }

void SoundPak::LoopLastPlayedSound() { GetSounds().LoopVoice(m_voice); }

void SoundPak::Track(unsigned objectId) {
    // Kept for later positioned plays too; the call below moves only the current voice.
    m_trackedId = objectId;
    GetSounds().TrackObject(m_voice, objectId);
}

WorldVec3 SoundPak::GetPlayLocation(const WorldCoords& coords) const {
    // Once the object is gone, the caller's coordinates are used.
    const Entity* tracked = ObjectManager::GetObject<Entity>(m_trackedId);
    return tracked ? tracked->GetCoords() : coords;
}

float SoundPak::GetFalloff() const { return ObjectManager::GetLoadTable(GetObjectName()).GetFloat("falloff", 10); }

void SoundPak::OnDestroy() {
    if (m_voice) GetSounds().ReleaseVoice(m_voice);  // a pack that never played may be destroyed on the loot worker
    Object::OnDestroy();
}

}  // namespace GAME
