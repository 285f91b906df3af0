/*
 * Reads a state's clip, sound and effect pack by keys made from the state's name, and starts each
 * at the actor on request. They are started separately, so the caller chooses which of them
 * accompany a change.
 */
#include "game/world/StateLook.h"

#include "engine/data/LoadTable.h"
#include "engine/world/Actor.h"
#include "game/effects/FxPak.h"

namespace GAME {

void StateLook::Load(const LoadTable& record, const std::string& state) {
    m_clip.Load(record.GetString(state + "Animation"), record.GetFloat(state + "AnimationSpeed"));
    m_sound.SetRecord(record.GetString(state + "Sound"));
    m_fxPakName = record.GetString(state + "FxPakName");
}

// The effect pack isn't preloaded here, as only its name is kept.
void StateLook::PreLoad(bool wait) {
    m_clip.PreLoad(wait);
    m_sound.PreLoad();
}

bool StateLook::PlayClip(Actor& actor, bool loop) { return m_clip.Play(actor, Name::noName, 1, loop, 0); }
void StateLook::PlaySound(const Actor& actor) { m_sound.Play(actor.GetCoords()); }
void StateLook::ShowEffect(const Actor& actor) const { FxPak::Play(m_fxPakName, actor.GetCoords()); }

}  // namespace GAME
