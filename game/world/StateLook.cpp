#include "game/world/StateLook.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"
#include "engine/world/World.h"
#include "game/effects/FxPak.h"

namespace GAME {

void PlaceFxPak(const std::string& record, const WorldCoords& coords) {
    FxPak* pak = ObjectManager::CreateObjectFromFile<FxPak>(record);
    if (pak && !gEngine->GetWorld()->AddEntity(pak, coords, true)) ObjectManager::DestroyObject(pak);
}

void StateLook::Load(const LoadTable& record, const std::string& state) {
    m_clip.Load(record.GetString(state + "Animation"), record.GetFloat(state + "AnimationSpeed"));
    m_sound.SetRecord(record.GetString(state + "Sound"));
    m_fxPakName = record.GetString(state + "FxPakName");
}

void StateLook::PreLoad(bool wait) {
    m_clip.PreLoad(wait);
    m_sound.PreLoad();
}

bool StateLook::PlayClip(Actor& actor, bool loop) { return m_clip.Play(actor, Name::noName, 1, loop, 0); }
void StateLook::PlaySound(const Actor& actor) { m_sound.Play(actor.GetCoords()); }
void StateLook::ShowEffect(const Actor& actor) const { PlaceFxPak(m_fxPakName, actor.GetCoords()); }

}  // namespace GAME
