#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"

namespace GAME {

void Skill::PlaySwipeSound(const WorldVec3&) const {}
void Skill::PlayHitSound(const WorldVec3&) const {}
void Skill::PlaySkillSound1(const WorldVec3&) const {}
void Skill::PlaySkillSound2(const WorldVec3&) const {}
void Skill::PlayWeaponSwipeSound(Character&, const Name&) const {}
void Skill::ParticleEffect1(Character&, bool) {}
void Skill::ParticleEffect2(Character&, bool) {}
void Skill::ParticleEffect3(Character&, bool) {}
void Skill::WarmUpEffect(Character&, bool) {}
void Skill::CreateTargetFx(const WorldCoords&, bool) {}
void Skill::CreateWarmUpFx(const WorldCoords&) {}
void Skill::CreateEndBuffOtherFx(const WorldCoords&) {}
void Skill::CreateEndBuffSelfFx(const WorldCoords&) {}
void Skill::GetWeaponIdsForCallback(const Name&, unsigned&, unsigned&) const {}
void Skill::InitRagDollData(PhysicsMotion&, const WorldCoords&, const WorldCoords&) const {}
void Skill::PlayWarmUpSound(const WorldVec3&) const {}
void Skill::PlayActivateSound(const WorldVec3&) const {}
void Skill::PlayDeactivateSound(const WorldVec3&) const {}
void Skill::PlayCastSound(const WorldVec3&) const {}
void Skill::PlayUnCastSound(const WorldVec3&) const {}
void Skill::PlayCastSounds(const WorldVec3&, bool) const {}
void Skill::PlayActivatedSounds(const WorldVec3&, bool) const {}
bool Skill::StartSpecialAnimation(Character& character, float speed, bool loop) {
    const Name& clip = GetSkillProfile().GetSpecialAnimationName();
    AnimationSet* clips = character.GetAnimationSet();
    if (clip == Name::noName || !clips) return false;
    if (!clips->PlayAnimation(character, AnimationSet_Type::Special, clip, speed, loop, 0)) return false;
    clips->SetCurrentType(AnimationSet_Type::Special);
    CaptureAnimationRagDollInfo(character);
    return true;
}
bool Skill::StartNormalAnimation(Character&, AnimationSet_Type, const Name&, float, bool, unsigned) { return {}; }
void Skill::CaptureAnimationRagDollInfo(const Character&) {}
void Skill::ApplyActiveWorldVisualEffects(Character&, bool) {}
void Skill::ApplyCastVisualEffects(Character&, bool) {}
void Skill::ApplyActivatedVisualEffects(Character&, bool) {}
void Skill::ApplyBuffSelfEffects(Character&, bool) {}
void Skill::ApplyBuffOtherEffects(Character&, bool) {}
const std::string& Skill::GetBuffSelfCharFxPakName() const {
    return GetSkillProfile().GetCharFxSelfName(GetCurrentLevel());
}
const std::string& Skill::GetBuffOtherCharFxPakName() const {
    return GetSkillProfile().GetCharFxOtherName(GetCurrentLevel());
}
WorldCoords Skill::GetCoordsFromCallback(const Character&, const Name&) { return {}; }

}  // namespace GAME
