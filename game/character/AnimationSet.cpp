#include "game/character/AnimationSet.h"

namespace GAME {

AnimationSet::AnimationSet(const LoadTable&, EquipManager_HandState) : m_table(nullptr) {}
bool AnimationSet::PlayAnimation(Actor&, AnimationSet_Type, const Name&, float, bool, unsigned) const { return false; }
bool AnimationSet::IsEmpty(AnimationSet_Type) const { return m_table == nullptr; }
float AnimationSet::GetAnimSpeed(AnimationSet_Type) const { return 1; }
float AnimationSet::GetDuration(AnimationSet_Type) const { return 0; }
const GraphicsAnim* AnimationSet::GetClip(AnimationSet_Type, const Name&) const { return nullptr; }
AnimationSet_Type AnimationSet::GetAnimTextAsType(const std::string&) { return AnimationSet_Type::None; }
const char* AnimationSet::GetAnimTypeAsText(AnimationSet_Type) { return "None"; }

AnimationSingle::~AnimationSingle() = default;
bool AnimationSingle::Load(const std::string&, float) { return m_clip != nullptr; }
void AnimationSingle::PreLoad(bool) {}
bool AnimationSingle::Play(Actor&, const Name&, float, bool, int) { return m_speed != 0 && m_clip; }
void AnimationSingle::PoseAtEnd(Actor&) {}

AnimationSoundTable::~AnimationSoundTable() = default;
void AnimationSoundTable::Add(const Name&, const std::string&, float) {}
void AnimationSoundTable::Play(const Name&, const WorldCoords&) {}
void AnimationSoundTable::PreLoad() {}
void AnimationSoundTable::Clear() {}
unsigned AnimationSoundTable::CalculateAllocatedMemory() const { return 0; }

}  // namespace GAME
