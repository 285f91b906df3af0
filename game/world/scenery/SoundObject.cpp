/*
 * Plays the sounds of placed objects: a loop that follows the listener's distance and a sound
 * repeated after pauses. PlacedSounds pairs the two and caches whether either needs updates, so
 * records must be loaded before Start is called. SoundObject feeds it coordinates and frame time,
 * and starts it either while loading or at its first update.
 */
#include "game/world/scenery/SoundObject.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"

namespace GAME {

REGISTER_CLASS(SoundObject, Actor)

// --- Ambient sound --------------------------------------------------------------------------------------------------

void SoundAmbient::Load(const LoadTable& record) { Load(record.GetString("ambientSound")); }

void SoundAmbient::Load(const std::string& soundRecord) {
    m_sound.SetRecord(soundRecord);
    // Without a sound the old falloff stays, which does no harm: Update returns before it reads
    // the value.
    if (const SoundPak* sound = m_sound.Get()) m_falloff = sound->GetFalloff();
}

void SoundAmbient::StopSound() {
    m_isActive = false;
    // This cuts the loop off at once, whereas leaving its range fades it out. The destructor comes
    // through here too.
    if (SoundPak* sound = m_sound.Get()) sound->Stop();
}

void SoundAmbient::Update(const WorldCoords& coords, int) {
    constexpr float kFalloffsHeard = 8;
    constexpr int kFadeMs = 500;
    const WorldVec3& ears = gEngine->GetSoundManager()->GetEarsPosition();
    // The first check also guarantees that the sound exists, which the dereference below relies
    // on.
    if (!GetQuickUpdateCheck() || gEngine->IsEditor() || !ears.GetRegion()) return;
    SoundPak& sound = *m_sound.Get();
    // A falloff of 10 m is heard up to 80 m away. Squared distances are compared, here against
    // 6400, which saves a square root.
    const float range = m_falloff * kFalloffsHeard;
    const bool isHeard = World::GetDistanceSquared(sound.GetPlayLocation(coords), ears) <= range * range;
    if (!isHeard) return m_sound.Fade(kFadeMs);
    // The test keeps a running loop from being started again every frame.
    if (!sound.IsPlaying()) sound.Play(coords, /*loop=*/true);
}

// --- Periodic sound -------------------------------------------------------------------------------------------------

void SoundPeriodic::Load(const LoadTable& record) {
    m_sound.SetRecord(record.GetString("periodicSound"));
    m_period = SecondsToMs(record.GetFloat("soundPeriod"));
    m_isPeriodRandom = record.GetBool("randomPeriod");
    m_periodMin = SecondsToMs(record.GetFloat("randomPeriodMin"));
    m_periodMax = SecondsToMs(record.GetFloat("randomPeriodMax"));
}

void SoundPeriodic::StartSound() {
    // Without a sound it stays inactive, so GetQuickUpdateCheck can look at the flag alone.
    if (!m_sound.Get()) return;
    m_isActive = true;
    InitializeSoundPeriod();
}

void SoundPeriodic::InitializeSoundPeriod() {
    m_countdown = m_isPeriodRandom ? gGameEngine->GetRandomGen().IGenerate(m_periodMin, m_periodMax) : m_period;
}

void SoundPeriodic::Update(const WorldCoords& coords, int elapsedMs) {
    if (!m_isActive || gEngine->IsEditor()) return;
    m_countdown -= elapsedMs;
    // Time beyond the end of the pause is dropped: with 5 ms left and a 16 ms frame, the next
    // pause still has its full length.
    if (m_countdown > 0) return;
    m_sound.PlayAt(coords);
    InitializeSoundPeriod();
}

// --- Placed sounds ---------------------------------------------------------------------------------------------------

void PlacedSounds::Load(const LoadTable& record) {
    m_ambient.Load(record);
    m_periodic.Load(record);
}

void PlacedSounds::PreLoad() {
    m_ambient.PreLoad();
    m_periodic.PreLoad();
}

void PlacedSounds::Start() {
    m_ambient.StartSound();
    m_periodic.StartSound();
    // This must come after both starts, since the checks read the flags that these set.
    m_isAudible = m_ambient.GetQuickUpdateCheck() || m_periodic.GetQuickUpdateCheck();
}

void PlacedSounds::Stop() {
    m_ambient.StopSound();
    m_periodic.StopSound();
    m_isAudible = false;
}

void PlacedSounds::UpdateBoth(const WorldCoords& coords, int elapsedMs) {
    m_ambient.Update(coords, elapsedMs);
    m_periodic.Update(coords, elapsedMs);
}

// --- Sound object ---------------------------------------------------------------------------------------------------

SoundObject::~SoundObject() {
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

void SoundObject::Load(const LoadTable& record) {
    Actor::Load(record);
    m_sounds.Load(record);
    m_startsOnLoad = record.GetBool("startOnLoad");
    if (!m_startsOnLoad) return;
    m_sounds.Start();
    m_sounds.Update(*this, 1);  // a period of 0 is over at once
}

bool SoundObject::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    m_sounds.PreLoad();
    return true;
}

void SoundObject::InitialUpdate() {
    Actor::InitialUpdate();
    // Sounds started in Load are left alone here, because another start would begin a new pause
    // for the periodic one.
    if (!m_startsOnLoad) m_sounds.Start();
    SetVisibility(gEngine->IsEditor());
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kSoundObject);
}

void SoundObject::UpdateSelf(int elapsedMs) {
    m_sounds.Update(*this, elapsedMs);
    Actor::UpdateSelf(elapsedMs);
}

}  // namespace GAME
