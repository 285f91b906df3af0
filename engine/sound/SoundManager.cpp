/*
 * Keeps the list of running voices and counts each one down in milliseconds. Starting a voice
 * returns a fresh id, and that id is the handle by which it is later stopped, faded, looped or
 * tracked; a SoundDescriptor stores its own. Each of these calls looks the id up again, so an old
 * id finds nothing and changes nothing.
 */
#include "engine/sound/SoundManager.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Entity.h"

namespace GAME {

void SoundDescriptor::PreLoad(int) {}  // the record is all there is to load

bool SoundManager::Load(const std::string& record, SoundDescriptor& sound) {
    // Unloading first means that a failed load leaves an empty record, which Start refuses to
    // play. It also clears the position and mode, so set those after loading.
    Unload(sound);
    const LoadTable* table = ObjectManager::LoadTableFile(record);
    if (!table) return false;
    sound.m_record = record;
    sound.m_isStream = table->GetBool("stream");
    return true;
}

void SoundManager::Unload(SoundDescriptor& sound) {
    // Must precede the reset, which wipes the voice id and would leave a loop running with no
    // owner.
    StopPlaying(sound);
    sound = {};
}

void SoundManager::Play2D(SoundDescriptor& sound, bool loops) { Start(sound, {}, loops); }

void SoundManager::Play3D(SoundDescriptor& sound, bool loops) {
    if (sound.m_position.GetRegion()) Start(sound, sound.m_position, loops);
}

void SoundManager::Start(SoundDescriptor& sound, const WorldVec3& position, bool loops) {
    StopPlaying(sound);
    if (!sound.m_record.empty()) sound.m_voice = StartVoice(sound.m_record, position, loops);
}

void SoundManager::StopPlaying(SoundDescriptor& sound) { StopVoice(std::exchange(sound.m_voice, 0)); }
bool SoundManager::IsPlaying(const SoundDescriptor& sound) const { return FindVoice(sound.m_voice); }

unsigned SoundManager::StartVoice(const std::string& record, const WorldVec3& position, bool loops,
                                  unsigned trackedId) {
    const float length = loops ? std::numeric_limits<float>::infinity()
                               : ObjectManager::GetLoadTable(record).GetFloat("length", 1) * 1000;
    // Ids only grow and new voices go to the back, so the list stays sorted for the binary search
    // in FindVoice. Counting up before use keeps 0 free for no voice.
    m_voices.push_back({++m_lastVoice, record, position, loops, trackedId, length});
    if (gEngine->IsRecordingCues()) gEngine->AddCue({Cue::Kind::Sound, record, position, trackedId});
    return m_lastVoice;
}

void SoundManager::StopVoice(unsigned id) {
    if (const Voice* voice = FindVoice(id)) m_voices.erase(m_voices.begin() + (voice - m_voices.data()));
}

void SoundManager::ReleaseVoice(unsigned id) {
    const Voice* voice = FindVoice(id);
    if (voice && voice->loops) StopVoice(id);
}

void SoundManager::FadeVoice(unsigned id, int fadeMs) {
    Voice* voice = GetVoice(id);
    if (!voice) return;
    voice->loops = false;
    // A fade can only shorten: with 200 ms left, a fade of 500 still ends after 200, while a loop
    // ends after 500.
    voice->timeLeft = std::min(voice->timeLeft, static_cast<float>(fadeMs));
}

void SoundManager::LoopVoice(unsigned id) {
    Voice* voice = GetVoice(id);
    if (!voice) return;
    voice->loops = true;
    voice->timeLeft = std::numeric_limits<float>::infinity();
}

void SoundManager::TrackObject(unsigned id, unsigned objectId) {
    if (Voice* voice = GetVoice(id)) voice->trackedId = objectId;
}

const Voice* SoundManager::FindVoice(unsigned id) const {
    const auto found = std::ranges::lower_bound(m_voices, id, {}, &Voice::id);
    return found != m_voices.end() && found->id == id ? &*found : nullptr;
}

Voice* SoundManager::GetVoice(unsigned id) { return const_cast<Voice*>(FindVoice(id)); }

void SoundManager::Update(int elapsedMs) {
    for (Voice& voice : m_voices) {
        // Infinity minus a frame is still infinity, so loops never run out here.
        voice.timeLeft -= static_cast<float>(elapsedMs);
        if (!voice.trackedId) continue;
        if (const Entity* tracked = ObjectManager::GetObject<Entity>(voice.trackedId))
            voice.position = tracked->GetCoords();
        else
            voice.trackedId = 0;
    }
    std::erase_if(m_voices, [](const Voice& voice) { return voice.timeLeft <= 0; });
}

}  // namespace GAME
