/*
 * Plays a skill's sounds and animations, sets how its hits throw a target, and switches its visual
 * effects on characters and in the world. Names and amounts come from the skill's profile, while
 * weapon ids, weapon enchantments and effect paks go through the skill manager. Starting a clip
 * also notes its rag-doll effect, which InitRagDollData later uses if the profile names none.
 * Effects that can be switched off keep their ids in the skill, so the call that ends one must
 * reach the same skill object that started it. Buff, target and ending effects take in the skill's
 * modifiers too.
 */
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsUtil.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

// --- Sounds ----------------------------------------------------------------------------------------------------------

void Skill::PlaySound(SkillSound kind, const WorldVec3& place) const {
    // A kind for which GetSound returns null is skipped silently, so the wrappers below can be
    // called for any skill without first asking whether it has that sound.
    if (SoundPak* sound = GetSound(kind)) sound->Play(place);
}

void Skill::PlaySwipeSound(const WorldVec3& place) const { PlaySound(SkillSound::Swipe, place); }
void Skill::PlayHitSound(const WorldVec3& place) const { PlaySound(SkillSound::Hit, place); }
void Skill::PlaySkillSound1(const WorldVec3& place) const { PlaySound(SkillSound::Sound1, place); }
void Skill::PlaySkillSound2(const WorldVec3& place) const { PlaySound(SkillSound::Sound2, place); }
void Skill::PlayWarmUpSound(const WorldVec3& place) const { PlaySound(SkillSound::WarmUp, place); }
void Skill::PlayActivateSound(const WorldVec3& place) const { PlaySound(SkillSound::Activated, place); }
void Skill::PlayDeactivateSound(const WorldVec3& place) const { PlaySound(SkillSound::Deactivated, place); }
void Skill::PlayCastSound(const WorldVec3& place) const { PlaySound(SkillSound::Cast, place); }
void Skill::PlayUnCastSound(const WorldVec3& place) const { PlaySound(SkillSound::UnCast, place); }
void Skill::PlayCastSounds(const WorldVec3& place, bool cast) const {
    cast ? PlayCastSound(place) : PlayUnCastSound(place);
}
void Skill::PlayActivatedSounds(const WorldVec3& place, bool on) const {
    on ? PlayActivateSound(place) : PlayDeactivateSound(place);
}

// Only the two swipe events make a sound, and the event decides which hand's weapon is looked up.
// A weapon that is found plays its own swipe sound and ends the call. If the id leads to no Weapon
// object, the character's own swipe sound is played instead, provided there is one.
void Skill::PlayWeaponSwipeSound(Character& character, const Name& event) const {
    // Created on the first call and kept, so later calls compare names without building them from
    // text again.
    static const Name kRight = "SwipeRight", kLeft = "SwipeLeft";
    if (event != kRight && event != kLeft) return;
    const unsigned weaponId = event == kRight ? GetManager().GetRightHandWeapon() : GetManager().GetLeftHandWeapon();
    if (Weapon* weapon = ObjectManager::GetObject<Weapon>(weaponId))
        return weapon->PlaySwipeSound(character.GetCoords());
    if (SoundPak* unarmed = character.GetSwipeSound()) unarmed->Play(character.GetCoords());
}

// --- The animation and its events ------------------------------------------------------------------------------------

bool Skill::StartSpecialAnimation(Character& character, float speed, bool loop) {
    // An empty clip name means that the skill has no special animation. The && then stops before
    // anything is played, and the caller gets false, just as when the clip can't be started.
    const Name& clip = GetSkillProfile().GetSpecialAnimationName();
    return !clip.IsEmpty() && StartNormalAnimation(character, AnimationSet_Type::Special, clip, speed, loop, 0);
}

// Returns true only if the clip has started. On failure this method changes neither the set's
// current type nor the noted rag-doll effect, so both keep their earlier values.
bool Skill::StartNormalAnimation(Character& character, AnimationSet_Type type, const Name& clip, float speed, bool loop,
                                 unsigned iteration) {
    AnimationSet* clips = character.GetAnimationSet();
    if (!clips || !clips->PlayAnimation(character, type, clip, speed, loop, iteration)) return false;
    clips->SetCurrentType(type);
    // Has to follow PlayAnimation, because it reads the character's current animation. Called
    // earlier, it would note the effect of the clip that was playing before.
    CaptureAnimationRagDollInfo(character);
    return true;
}

// The two hit events are translated to attach points, RightHandHit to "R Hand" and LeftHandHit to
// "L Hand". Any other event name is used as the attach point's name itself, so such an event has
// to be called after a point on the character.
WorldCoords Skill::GetCoordsFromCallback(const Character& character, const Name& event) {
    static const Name kRightHit = "RightHandHit", kRight = "R Hand";
    static const Name kLeftHit = "LeftHandHit", kLeft = "L Hand";
    WorldCoords hand = character.GetAttachedCoords(event == kRightHit ? kRight : event == kLeftHit ? kLeft : event);
    hand.Translation(KeepInSight(character, hand));
    return hand;
}

void Skill::GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const {
    GetWeaponIdsForCallback(GetManager(), event, weapon1, weapon2);
}

// Sorts the equipped items by the hand that hits, with 0 for a hand that takes no part. Say the
// right hand holds 7 and the left holds 9, which is no WeaponArmor_Offhand: a left hit gives 0 and
// 9, a right hit gives 7 and 0, and any other event gives 7 and 9.
void Skill::GetWeaponIdsForCallback(const SkillManagerBase& owner, const Name& event, unsigned& weapon1,
                                    unsigned& weapon2) {
    static const Name kRightHit = "RightHandHit", kLeftHit = "LeftHandHit";
    weapon1 = event == kLeftHit ? 0 : owner.GetRightHandWeapon();
    weapon2 = owner.GetLeftHandWeapon();
    // An off-hand item that isn't a weapon adds to the right hand's hit.
    if (event == kRightHit && !ObjectManager::GetObject<WeaponArmor_Offhand>(weapon2)) weapon2 = 0;
}

// --- How a hit throws its target -------------------------------------------------------------------------------------

void Skill::CaptureAnimationRagDollInfo(const Character& character) {
    // Without a current animation, the effect noted earlier stays in the extras.
    if (const GraphicsAnim* clip = character.GetCurrentAnimation())
        SetExtra(&Extras::clipRagDollEffect, clip->GetRagDollEffectType());
}

void Skill::InitRagDollData(PhysicsMotion& motion, const WorldCoords& from, const WorldCoords& to) const {
    // If either place has no region, the motion is left untouched, so the caller's initial values
    // stand.
    if (!from.GetRegion() || !to.GetRegion()) return;
    const SkillProfile& profile = GetSkillProfile();
    const unsigned level = GetCurrentLevel();

    // The base direction, the push and the elevation are added as vectors before anything is
    // normalised. Their lengths therefore decide how strongly each one bends the result, and
    // normalising them one by one would change the throw.
    Vec3 direction = profile.GetRagDollDirection().empty()
                         ? World::GetDirection(from, to)
                         : PhysicsUtil::GetDirectionVec(profile.GetRagDollDirection(), from, to);
    if (!profile.GetRagDollPush().empty()) direction += PhysicsUtil::GetPushVec(profile.GetRagDollPush(), from);
    if (!profile.GetRagDollElevation().empty())
        direction += PhysicsUtil::GetElevationVec(profile.GetRagDollElevation());
    constexpr float kNoDirection = 0.0001f;
    // The parts can cancel each other out, and dividing by a length close to 0 would give useless
    // numbers. A sum no longer than 0.0001 becomes a default Vec3, and a longer one is scaled to
    // length 1.
    motion.direction = direction.Length() > kNoDirection ? direction.Normalized() : Vec3();
    // The profile's effect wins. Only if its name is empty does the one noted by
    // CaptureAnimationRagDollInfo count.
    motion.type = PhysicsUtil::GetEffectEnum(profile.GetRagDollEffect().empty() ? m_extras.Get().clipRagDollEffect
                                                                                : profile.GetRagDollEffect());
    motion.amplification = profile.GetRagDollAmplification(level);

    // From the centre of an explosion to half its radius the throw grows weaker, down to half.
    const float radius = profile.GetSkillProjectileModifierData(level).projectileExplosionRadius;
    // With a radius of 8, distance 0 gives a factor of 0.5 + 0.5 = 1, distance 2 gives 0.5 + 0.25
    // = 0.75, and from distance 4 outwards the clamp keeps it at 0.5. The check on the radius also
    // prevents a division by 0.
    if (radius > 0) motion.amplification *= 0.5f + std::clamp(0.5f - World::GetDistance(from, to) / radius, 0.0f, 0.5f);
}

// --- Particle effects on the character -------------------------------------------------------------------------------

// A stopped effect is kept for reuse.
static void SwitchEffect(Character& character, unsigned& effectId, const std::string& name,
                         const std::string& attachPoint, bool start) {
    // The id carries the state between calls, and 0 means that no effect has been added yet.
    // Stopping leaves it as it is, so the next start finds the same effect and doesn't add a
    // second one.
    if (!start) {
        if (effectId != 0) character.StopParticleEffect(effectId);
        return;
    }
    // With an empty name nothing is added, the id stays 0 and the start below is skipped. Once an
    // effect has been added, the name is no longer looked at, so a different name wouldn't take
    // effect.
    if (effectId == 0 && !name.empty()) effectId = character.AddParticleEffect(name, attachPoint);
    if (effectId != 0) character.StartParticleEffect(effectId);
}

// The three effects have a slot each in m_particleEffects, so they can run side by side and stop
// independently.
void Skill::ParticleEffect1(Character& character, bool start) {
    const SkillProfile& profile = GetSkillProfile();
    SwitchEffect(character, m_particleEffects[0], profile.GetParticleEffectName1(),
                 profile.GetParticleEffectAttachPoint1(), start);
}

void Skill::ParticleEffect2(Character& character, bool start) {
    const SkillProfile& profile = GetSkillProfile();
    SwitchEffect(character, m_particleEffects[1], profile.GetParticleEffectName2(),
                 profile.GetParticleEffectAttachPoint2(), start);
}

void Skill::ParticleEffect3(Character& character, bool start) {
    const SkillProfile& profile = GetSkillProfile();
    SwitchEffect(character, m_particleEffects[2], profile.GetParticleEffectName3(),
                 profile.GetParticleEffectAttachPoint3(), start);
}

void Skill::WarmUpEffect(Character& character, bool start) {
    const SkillProfile& profile = GetSkillProfile();
    SwitchEffect(character, m_warmUpEffect, profile.GetWarmUpEffectName(), profile.GetWarmUpEffectAttachPoint(), start);
}

void Skill::ApplyCastVisualEffects(Character& character, bool on) {
    if (on)
        SwitchEffect(character, m_castEffect, GetSkillProfile().GetCastAuraName(), "", true);
    else
        character.RemoveParticleEffect(m_castEffect);
    // Switched together with the aura, but it doesn't depend on it: this line runs even if the
    // profile names no aura.
    character.EnableBuffEffect(GetSkillProfile().GetCharBuffFxType(), on);
}

// --- Effects while the skill is active -------------------------------------------------------------------------------

void Skill::ApplyActivatedVisualEffects(Character& character, bool on) {
    // Done when turning on as well, because the next line overwrites the id. Without it, a second
    // call with `on` set would leave the earlier aura on the character with nothing left to remove
    // it by.
    character.RemoveAura(m_activatedAura);
    m_activatedAura = on ? character.AddAura(GetSkillProfile().GetActiveAuraName(), true, 0) : 0;
    character.EnableBuffEffect(GetSkillProfile().GetCharBuffFxType(), on);
    ApplyBuffSelfEffects(character, on);
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](Skill& modifier) { modifier.ApplyBuffSelfEffects(character, on); });
}

// The aura is placed in the world at the character's position and doesn't follow it.
void Skill::ApplyActiveWorldVisualEffects(Character& character, bool on) {
    World& world = *gEngine->GetWorld();
    Entity* aura = ObjectManager::GetObject<Entity>(m_worldAura);
    if (!on) {
        ObjectManager::DestroyObject(aura);
        m_worldAura = 0;
        return;
    }
    // An aura that still exists is used again, so a repeated call moves it to the character's
    // present position and doesn't create another.
    if (!aura) aura = ObjectManager::CreateObjectFromFile<Entity>(GetSkillProfile().GetActiveAuraName());
    if (!aura) return;
    m_worldAura = aura->GetObjectId();
    // An aura that is used again is already in the world at its old place, so it is taken out
    // before it is added at the new one.
    world.RemoveEntity(aura);
    world.AddEntity(aura, character.GetCoords(), true);
}

// ApplyBuffEffects calls this through a member pointer, on the skill and on its modifiers, so each
// of them answers from its own profile and level.
const std::string& Skill::GetBuffSelfCharFxPakName() const {
    return GetSkillProfile().GetCharFxSelfName(GetCurrentLevel());
}

const std::string& Skill::GetBuffOtherCharFxPakName() const {
    return GetSkillProfile().GetCharFxOtherName(GetCurrentLevel());
}

void Skill::ApplyBuffEffects(bool on, const std::string& (Skill::*getFxPakName)() const) {
    SkillManagerBase& manager = GetManager();
    // Happens in both directions, so turning on again replaces the old enchantment with the
    // current level's, or leaves none if that level has no name for one.
    manager.RemoveWeaponEnchantment(GetObjectId());
    if (!on) return manager.RemoveCharFxPak(GetObjectId());

    std::vector<std::string> names;
    const auto addName = [&](const Skill& skill) {
        const std::string& name = (skill.*getFxPakName)();
        if (!name.empty()) names.push_back(name);
    };
    // The modifiers' names are filed under this skill's id together with its own, which is why
    // turning off needs just one RemoveCharFxPak call.
    addName(*this);
    ForEachSkill<Skill_Modifier>(m_modifiers, addName);
    if (!names.empty()) manager.AddCharFxPak(GetObjectId(), names);

    const std::string& enchantment = GetSkillProfile().GetWeaponEnchantment(GetCurrentLevel());
    if (!enchantment.empty()) manager.AddWeaponEnchantment(GetObjectId(), enchantment);
}

void Skill::ApplyBuffSelfEffects(Character& character, bool on) {
    ApplyBuffEffects(on, &Skill::GetBuffSelfCharFxPakName);
    if (!on) CreateEndBuffSelfFx(character.GetCoords());
}

void Skill::ApplyBuffOtherEffects(Character& character, bool on) {
    ApplyBuffEffects(on, &Skill::GetBuffOtherCharFxPakName);
    // The name is stored when the buff starts and used when it ends, so the ending fits the level
    // at which the buff was applied, even if the skill's level has changed meanwhile. The ending
    // of a self buff is looked up at the moment it ends.
    if (on)
        SetExtra(&Extras::endBuffOtherFxPak, GetSkillProfile().GetEndBuffOtherFxPakName(GetCurrentLevel()));
    else
        CreateEndBuffOtherFx(character.GetCoords());
}

// --- Effects in the world --------------------------------------------------------------------------------------------

void Skill::CreateTargetFx(const WorldCoords& place, bool fast) {
    if (!place.GetRegion()) return;
    GetManager().CreateFxPak(GetSkillProfile().GetTargetFxPakName(GetCurrentLevel()), place, fast);
    // The modifiers show their own effects at the same place. `fast` applies to this skill's
    // effect alone.
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](Skill& modifier) { modifier.CreateTargetFx(place, false); });
}

void Skill::CreateWarmUpFx(const WorldCoords& place) {
    GetManager().CreateFxPak(GetSkillProfile().GetWarmupFxPakName(GetCurrentLevel()), place, false);
}

void Skill::CreateEndBuffSelfFx(const WorldCoords& place) {
    GetManager().CreateFxPak(GetSkillProfile().GetEndBuffSelfFxPakName(GetCurrentLevel()), place, false);
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](Skill& modifier) { modifier.CreateEndBuffSelfFx(place); });
}

// The effect's name is cleared on use, so it is shown only once per buff.
void Skill::CreateEndBuffOtherFx(const WorldCoords& place) {
    // Without extras no name has been stored, so the skill shows nothing of its own, but the
    // modifiers still get their turn.
    if (m_extras.IsSet()) GetManager().CreateFxPak(std::exchange(m_extras.Edit().endBuffOtherFxPak, {}), place, false);
    ForEachSkill<Skill_Modifier>(m_modifiers, [&](Skill& modifier) { modifier.CreateEndBuffOtherFx(place); });
}

}  // namespace GAME
