// A character's visual effects and sounds.
#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/sound/SoundPak.h"
#include "game/character/CharacterKeys.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordWords.h"
#include "game/network/commands/CharacterCommands.h"

namespace GAME {

namespace Keys = CharacterKeys;

// --- Particles and meshes --------------------------------------------------------------------------------------------

unsigned Character::AddParticleEffect(const std::string& record, const std::string& attachPoint) {
    return GetPFxManager().AddParticleEffect(record, attachPoint);
}
void Character::StartParticleEffect(unsigned effectId) { GetPFxManager().StartParticleEffect(effectId); }
void Character::StopParticleEffect(unsigned effectId) { GetPFxManager().StopParticleEffect(effectId); }
void Character::RemoveParticleEffect(unsigned& effectId) { GetPFxManager().RemoveParticleEffect(effectId); }
unsigned Character::AddMeshEffect(const std::string& record) { return GetPFxManager().AddMeshEffect(record); }
void Character::StartMeshEffect(unsigned effectId) { GetPFxManager().StartMeshEffect(effectId); }
void Character::StopMeshEffect(unsigned effectId) { GetPFxManager().StopMeshEffect(effectId); }
void Character::RemoveMeshEffect(unsigned& effectId) { GetPFxManager().RemoveMeshEffect(effectId); }
void Character::OneShotParticleEffect(const std::string& record, const std::string& attachPoint) {
    GetPFxManager().OneShotParticleEffect(record, attachPoint);
}
unsigned Character::AddAura(const std::string& record, bool permanent, int seconds) {
    return m_parts->auras.Add(*this, record, permanent, seconds);
}
void Character::RemoveAura(unsigned auraId) { m_parts->auras.Remove(*this, auraId); }

// --- Effect packs from the game engine's record ----------------------------------------------------------------------

namespace {

// The key prefix of each damage type's effect packs.
constexpr std::pair<CombatAttributeType, const char*> kFxNames[] = {
    {CombatAttributeType::Physical, "physical"},
    {CombatAttributeType::Pierce, "pierce"},
    {CombatAttributeType::Cold, "cold"},
    {CombatAttributeType::Fire, "fire"},
    {CombatAttributeType::Poison, "poison"},
    {CombatAttributeType::Lightning, "lightning"},
    {CombatAttributeType::Life, "life"},
    {CombatAttributeType::Chaos, "chaos"},
    {CombatAttributeType::Aether, "aether"},
    {CombatAttributeType::ManaBurn, "manaBurn"},
    {CombatAttributeType::Disruption, "disruption"},
    {CombatAttributeType::Bleeding, "bleeding"},
    {CombatAttributeType::TotalSpeed, "totalSpeed"},
    {CombatAttributeType::AttackSpeed, "attackSpeed"},
    {CombatAttributeType::SpellCastSpeed, "spellCastSpeed"},
    {CombatAttributeType::RunSpeed, "runSpeed"},
    {CombatAttributeType::LifeLeach, "lifeLeach"},
    {CombatAttributeType::ManaLeach, "manaLeach"},
    {CombatAttributeType::Stun, "stun"},
    {CombatAttributeType::Sleep, "sleep"},
    {CombatAttributeType::Trap, "trap"},
    {CombatAttributeType::Freeze, "freeze"},
    {CombatAttributeType::Petrify, "petrify"},
    {CombatAttributeType::Immobilize, "immobilize"},
    {CombatAttributeType::Fear, "fear"},
};

// Returns nullptr for a type without effect packs, such as Knockdown or TakeHit. The callers then
// do nothing.
const char* GetFxName(CombatAttributeType type) {
    const auto entry = std::ranges::find(kFxNames, type, &std::pair<CombatAttributeType, const char*>::first);
    return entry == std::end(kFxNames) ? nullptr : entry->second;
}

}  // namespace

void Character::StartDamageEffect(CombatAttributeType type) {
    // The prefix and the suffix form the key in the game engine's record: Fire gives
    // "fireDamageFxPak".
    if (const char* name = GetFxName(type)) m_parts->fxPaks.Enable(std::string(name) + "DamageFxPak", true);
}
void Character::StopDamageEffect(CombatAttributeType type) {
    // Has to build the same key as StartDamageEffect, because the pack is found by that key alone.
    // Stopping an effect that never started loads nothing.
    if (const char* name = GetFxName(type)) m_parts->fxPaks.Enable(std::string(name) + "DamageFxPak", false);
}

// A hit is shown in three steps: this arms an empty entry, PrimeAbsEffect offers it one damage
// type after another, and FireAbsEffect shows the strongest. Offers made while the entry isn't
// armed are ignored.
void Character::ResetAbsEffects() { m_parts->hitEffect = {.isArmed = true}; }
void Character::PrimeAbsEffect(CombatAttributeType type, float amount, float) {
    HitEffect& hit = m_parts->hitEffect;
    // Only the largest amount survives. Offers of 20 cold, 35 fire and 30 poison leave fire with
    // 35; on a tie the earlier type stays.
    if (hit.isArmed && amount > hit.amount) hit = {true, type, amount};
}
void Character::FireAbsEffect() {
    // The name has to be fetched before the reset, which wipes the type. An amount of 0 means that
    // nothing was offered, so no effect is shown.
    const char* name = m_parts->hitEffect.amount > 0 ? GetFxName(m_parts->hitEffect.type) : nullptr;
    ResetAbsEffects();
    // Restarted rather than enabled, because the pack may still be on from the last hit.
    if (name) m_parts->fxPaks.Restart(std::string(name) + "HitFxPak");
}
void Character::DisarmAbsEffects() { m_parts->hitEffect = {}; }

CharacterBuff Character::ConvertFxBuffName(const std::string& name) {
    return ReadWord<CharacterBuff>(name, {"None", "Fire", "Poison"});
}
void Character::EnableBuffEffect(CharacterBuff buff, bool on) {
    if (buff == CharacterBuff::None) return;
    // Whatever isn't None or Fire ends up with the poison pack, so a further buff would need its
    // own case here.
    m_parts->fxPaks.Enable(buff == CharacterBuff::Fire ? "fireBuffFxPak" : "poisonBuffFxPak", on);
}
void Character::EnableConvertEffect(bool on) { m_parts->fxPaks.Enable("convertFxPak", on); }

void Character::FactionLevelUp() {
    // The effect's record is named by the game engine's database, not by the character's own
    // profile.
    if (gGameEngine) OneShotParticleEffect(gGameEngine->GetDatabase().GetString(Keys::kFactionLevelUpEffect), "");
}
void Character::FactionLevelDown() {
    if (gGameEngine) OneShotParticleEffect(gGameEngine->GetDatabase().GetString(Keys::kFactionLevelDownEffect), "");
}

// --- Sounds ----------------------------------------------------------------------------------------------------------

void Character::LoadSoundPak(const LoadTable& record, InterfaceSound& slot, const char* key) {
    slot.SetRecord(record.GetString(std::string_view(key)));
}

void Character::LoadSounds() {
    CharacterSounds& sounds = m_parts->sounds;
    sounds.impact.SetRecord(m_profile->impactSound);
    sounds.stun.SetRecord(m_profile->stunSound);
    sounds.criticalHit.SetRecord(m_profile->criticalHitSound);
    sounds.unarmedHit.SetRecord(m_profile->unarmedHitSound);
    sounds.swipe.SetRecord(m_profile->swipeSound);
    sounds.running.SetRecord(m_profile->runningSound);
    sounds.lowHealth.SetRecord(m_profile->lowHealthSound);
    // These sounds are added to a set of their own, by animation event, and don't go through the
    // fixed slots above.
    for (const auto& [event, record] : m_profile->animationSounds) m_parts->animationSounds.Add(event, record, 100);
}

void Character::PlayImpactSound() { m_parts->sounds.impact.Play(GetCoords()); }
void Character::PlayStunSound() { m_parts->sounds.stun.Play(GetCoords()); }
SoundPak* Character::GetCriticalHitSound() const { return m_parts->sounds.criticalHit.Get(); }
SoundPak* Character::GetUnarmedHitSound() const { return m_parts->sounds.unarmedHit.Get(); }
SoundPak* Character::GetSwipeSound() const { return m_parts->sounds.swipe.Get(); }

// The end of the last move has let the sound fade, even if the character runs on at once.
void Character::PlayLoopingRunningSound() {
    SoundPak* sound = m_parts->sounds.running.Get();
    if (!sound) return;
    // A sound that is still fading is taken up again, so that a second one doesn't start on top of
    // it.
    if (sound->IsPlaying()) return sound->LoopLastPlayedSound();
    sound->Play(GetCoords(), true);
    // Play is given just the place where the run begins; tracking ties the sound to the character
    // as it moves on.
    sound->Track(GetObjectId());
}
void Character::FadeRunningSound() {
    constexpr int kFadeMs = 250;
    // Shortens the end of a run to a quarter of a second instead of cutting it off.
    // PlayLoopingRunningSound may catch the sound during this time.
    m_parts->sounds.running.Fade(kFadeMs);
}

void Character::PlayLowHealthSoundIfNeeded(float life) {
    // Plays on the change to low life, not for as long as life stays low. Life that goes from high
    // to low, stays low, rises and falls again plays the sound twice. A life of 0 doesn't count as
    // low, so death itself is silent here and clears the flag.
    const bool wasHeard = std::exchange(m_lowHealthWasHeard, life > 0 && IsLifeLow(life));
    if (m_lowHealthWasHeard && !wasHeard) m_parts->sounds.lowHealth.Play(GetCoords());
}

// Net sounds are played on every machine, by an index that is the same on all of them.
void Character::RegisterNetSound(SoundPak* sound) {
    // The index is the place in the order of registration, so all machines have to register the
    // same sounds in the same order. A null sound takes up no index, and so must be null on all of
    // them.
    if (sound) m_parts->netSounds.push_back(sound);
}

// Plays nothing itself. It turns the sound into its index and enqueues a command; OnPlayNetSound
// turns the index back into a sound. A sound that was never registered has no index, so it is
// logged and dropped.
void Character::PlayNetSound(SoundPak* sound) {
    if (!sound) return;
    const auto place = std::ranges::find(m_parts->netSounds, sound);
    if (place == m_parts->netSounds.end()) {
        gEngine->Log(kLogInvalid, "%s attempted to play an invalid Net Sound.", GetObjectName().c_str());
        return;
    }
    // The distance from the start of the list is the index: the third sound registered is sent as
    // 2.
    Enqueue(new PlaySoundConfigCmd(GetObjectId(), static_cast<unsigned>(place - m_parts->netSounds.begin())));
}

void Character::OnPlayNetSound(unsigned index) {
    // The index comes from a command rather than from this list, so it has to be checked before it
    // is used.
    if (index >= m_parts->netSounds.size()) {
        gEngine->Log(kLogInvalid, "%s received config cmd to play an invalid Net Sound.", GetObjectName().c_str());
        return;
    }
    m_parts->netSounds[index]->Play(GetCoords());
}

}  // namespace GAME
