#include "game/character/Character.h"

#include "engine/physics/PhysicsUtil.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterTypes.h"
#include "game/foundation/GameText.h"
#include "game/inventory/EquipmentTypes.h"

namespace GAME {

REGISTER_CLASS(Character, Actor)

Character::Character()
    : m_parts(std::make_unique<CharacterParts>(*this)),
      m_actionHandler(m_parts->actionHandler),
      m_factionPack(m_parts->factionPack),
      m_playStats(m_parts->playStats),
      m_combatManager(m_parts->combatManager),
      m_skillManager(m_parts->skillManager),
      m_bio(m_parts->bio),
      m_experience(m_parts->experience),
      m_movement(m_parts->movement),
      m_effects(m_parts->effects),
      m_garments(m_parts->garments),
      m_hooks(m_parts->hooks),
      m_deathHandlers(m_parts->deathHandlers),
      m_inventory(m_parts->inventory),
      m_petPen(m_parts->petPen),
      m_questPetPen(m_parts->questPetPen),
      m_attackSlots(m_parts->attackSlots),
      m_defenseSlots(m_parts->defenseSlots) {}

Character::~Character() = default;

void Character::Load(const LoadTable&) {}
bool Character::PreLoad(bool) { return {}; }
void Character::OnAddToWorld() {}
void Character::OnAddToLevel(Level*) {}
void Character::OnDestroy() {}
bool Character::CheckLOS(const Ray&, float) const { return {}; }
void Character::InitialUpdate() {}
void Character::SaveState(BinaryWriter&) {}
void Character::RestoreState(BinaryReader&, Restoration) {}
void Character::AnimationCallback(int, const Name&) {}
float Character::GetExtents() const { return {}; }
void Character::UpdateController(int) {}
void Character::UpdateSelf(int) {}
void Character::DebugRender() {}
bool Character::PhysicsSetup(PhysicsSystem2*) { return {}; }
void Character::PhysicsPost(PhysicsSystem2*) {}
void Character::PhysicsUpdate(PhysicsSystem2*) {}
void Character::CrowdAgentCreated(const Vec3&, const Vec3&, CROWD::CrowdAgentParams&) {}
void Character::CrowdAgentUpdate(CROWD::CrowdAgentParams&) {}
bool Character::CrowdAgentDepenetrate(CROWD::CrowdAgentState, int, CROWD::CrowdAgentState, int) { return {}; }
void Character::CrowdAgentMoved(const Vec3&, const Vec3&) {}
void Character::CrowdAgentPathEnded(bool) {}
void Character::SetIsControllingCharacter(bool) {}
void Character::CreateFxPak(const std::string&) {}
bool Character::CanMoveTo(const WorldVec3&, float, float*) const { return {}; }
void Character::WalkTo(const WorldVec3&, float) {}
void Character::MoveTo(const WorldVec3&, float, AnimationSet_Type, float) {}
void Character::TeleportToLocation(const WorldCoords&) {}
void Character::GiveItemToCharacter(Item*, bool) {}
void Character::GiveArtifactToCharacter(Item*) {}
void Character::GiveRecoveredItemToCharacter(Item*) {}
void Character::GiveDismantledItemToCharacter(Item*) {}
void Character::GiveDismantledBonusItemToCharacter(Item*) {}
void Character::GiveTinkeredItemToCharacter(Item*) {}
void Character::NotifyControllerItemRemovedFromInventory(unsigned, bool) {}
void Character::LogInventory() const {}
int Character::GetItemCountInStashes(const std::string&, const std::vector<std::string>&,
                                     const std::vector<std::string>&, std::vector<unsigned>&, bool, bool) const {
    return {};
}
FactionType Character::GetOriginalFaction() const { return {}; }
const FactionPack& Character::GetOriginalFactionPack() const {
    static const FactionPack none{};
    return none;
}
unsigned Character::GetConvertLevel() const { return {}; }
unsigned Character::GetExperienceReward(unsigned, const WorldVec3&) const { return {}; }
void Character::CreateUISummaryText(GameTextClass, std::vector<GameTextLine>&) const {}
void Character::CreateUINextSummaryText(GameTextClass, std::vector<GameTextLine>&) const {}
void Character::GetRaceText(std::wstring&) const {}
void Character::JoinMe(unsigned, int, bool, bool) {}
void Character::UnJoinLeader(bool) {}
void Character::EnableSpawnAnimation() {}
bool Character::AttackTarget(unsigned, Entity&, ParametersCombat&, bool, unsigned, unsigned) { return {}; }
bool Character::TakeAttack(ParametersCombat&) { return {}; }
float Character::GetDefenseAttributeCap() const { return {}; }
float Character::CapRunSpeed(float) const { return {}; }
float Character::CapSpellCastSpeed(float) const { return {}; }
float Character::CapAttackSpeed(float) const { return {}; }
float Character::GetSleepAggressionFalloffRate() const { return {}; }
void Character::OnAttack(Entity*) {}
void Character::OnAttacked() {}
void Character::OnDurationDamage() {}
void Character::OnKilledPlayer(unsigned) {}
void Character::ContributeMiscCharAttributes(CharAttributeAccumulator&) const {}
void Character::ContributeMiscSkillAttributes(SkillAttributeAccumulator&) const {}
void Character::ContributeMiscDefenseAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeMiscOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const {}
void Character::ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeMiscRetaliationAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const {}
void Character::ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const {}
void Character::ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float) const {}
void Character::ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const {}
void Character::AttachItemAction(unsigned, EquipLocations) {}
void Character::DetachItemAction(unsigned) {}
void Character::PostPetSpawn(const WorldVec3&, unsigned, unsigned, unsigned) {}
void Character::CombatCausedHitReaction(float) {}
void Character::CombatExertInfluenceFear(int) {}
void Character::CombatExertInfluenceConfusion(int) {}
void Character::CombatExertInfluenceTaunt(float) {}
void Character::CombatAddCooldownDamage(int) {}
void Character::CombatAddLifeLeechDamage(float) {}
void Character::CharacterIsDying() {}
void Character::StopDamageEffect(CombatAttributeType) {}
void Character::StartDamageEffect(CombatAttributeType) {}
bool Character::AllocateAllAnimSets() const { return {}; }
void Character::SetAnimation(EquipManager_HandState) {}
float Character::RegisterCombatTextHit(float) { return {}; }
float Character::RegisterCombatTextCrit(float) { return {}; }
int Character::GetCharLevelGapFixer(int) const { return {}; }
unsigned Character::GetLeader() const { return {}; }
bool Character::DeathCanFinish() const { return {}; }
bool Character::ShouldLoadLoot() const { return {}; }
float Character::CalculateStun(float, float, float, float) const { return {}; }
bool Character::ShouldUseDistressCall() const { return {}; }
void Character::DoDistressCall(unsigned) {}
void Character::UnderAttack(unsigned) {}
bool Character::IsAlive() const { return {}; }
Character_Gender Character::GetGender() const { return {}; }
void Character::TakeBonus(const Bonus&, bool, PlayStatsLifeType) {}
void Character::DispelSkillBuffs() {}
void Character::DispelSkillDeBuffs() {}
void Character::DispelDamageOverTime() {}
void Character::ReleaseStun() {}
void Character::ReleaseSleep() {}
float Character::GetMinRotationSpeed() const { return {}; }
float Character::GetMaxRotationSpeed() const { return {}; }
unsigned Character::AddAura(const std::string&, bool, int) { return {}; }
void Character::RemoveAura(unsigned) {}
void Character::UpdatePunctuation() {}
bool Character::IsOfInterest() const { return {}; }
void Character::TouchedByPlayer() {}
Conversation* Character::GetConversation() const { return {}; }
void Character::AddSpecialHandler(std::unique_ptr<SpecialCharHandler>) {}
std::string Character::GetActionStateAsText() const { return {}; }
int Character::GetSizeClass() const { return {}; }
void Character::SetNotableLoot(bool) {}
void Character::SetLootWeightModifiers(const RandomizerWeightModifiers&) {}
const DissolveSettings& Character::GetDissolveSettings() const {
    static const DissolveSettings none{};
    return none;
}
void Character::SetInitialStateInfo(int, const WorldVec3&, float, AnimationSet_Type, unsigned, unsigned) {}
void Character::RestoreLifeState() {}
void Character::ImDying() {}
void Character::ImDead() {}
bool Character::GetDestroyCorpse() const { return {}; }
bool Character::GetDismissBehavior() const { return {}; }
void Character::StartRespawn(const WorldCoords&) {}
void Character::StopRespawn() {}
float Character::GetGibThreshold() const { return {}; }
float Character::GetCurrentLife() const { return {}; }
float Character::GetCurrentMana() const { return {}; }
float Character::GetLifeLimit() const { return {}; }
float Character::GetManaLimit() const { return {}; }
float Character::GetReserveMana() const { return {}; }
float Character::GetPotentialLife() const { return {}; }
float Character::GetPotentialMana() const { return {}; }
float Character::GetPotentialConstitution() const { return {}; }
float Character::GetTotalCharAttribute(CharAttributeType) const { return {}; }
float Character::GetBaseCharAttribute(CharAttributeType) const { return {}; }
void Character::GetBaseCharAttributes(CharAttributeAccumulator&) const {}
void Character::SubtractLife(float, const PlayStatsDamageType&, bool, bool) {}
void Character::SubtractMana(float) {}
void Character::IncrementBaseLife() {}
void Character::IncrementBaseLife(int) {}
void Character::DecrementBaseLife() {}
void Character::IncrementBaseMana() {}
void Character::IncrementBaseMana(int) {}
void Character::DecrementBaseMana() {}
void Character::IncrementBaseStrength() {}
void Character::DecrementBaseStrength() {}
void Character::IncrementBaseDexterity() {}
void Character::DecrementBaseDexterity() {}
void Character::IncrementBaseIntelligence() {}
void Character::DecrementBaseIntelligence() {}
void Character::GetEquipCharAttributes(CharAttributeAccumulator&) const {}
void Character::GetEquipSkillAttributes(SkillAttributeAccumulator&) const {}
void Character::GetEquipDefenseAttributes(CombatAttributeAccumulator&) const {}
void Character::GetEquipArmorDamageAttributes(CombatAttributeAccumulator&, float) const {}
void Character::GetEquipOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
void Character::GetEquipRetaliationAttributes(CombatAttributeAccumulator&) const {}
void Character::GetEquipConversionAttributes(ConversionAttributeAccumulator&) const {}
void Character::GetAllDefenseAttributes(CombatAttributeAccumulator&) const {}
void Character::ContributeRacialBonusDamage(const std::vector<std::string>&, unsigned, unsigned,
                                            RacialBonus_Damage&) const {}
void Character::ContributeRacialBonusDefense(const std::vector<std::string>&, RacialBonus_Defense&) const {}
void Character::AddItemToSet(const std::string&, const std::string&) {}
void Character::RemoveItemFromSet(const std::string&, const std::string&) {}
int Character::GetNumberOfItemsInSet(const std::string&) const { return {}; }
std::vector<std::string> Character::GetItemsInSet(const std::string&) const { return {}; }
void Character::SetUnderAttack(int) {}
float Character::DesignerCalculatePierceDamage(float) const { return {}; }
void Character::AddCombatFilter(CombatFilter*) {}
void Character::RemoveCombatFilter(CombatFilter*) {}
bool Character::ApplyDamage(float, const PlayStatsDamageType&, CombatAttributeType, const std::vector<unsigned>&) {
    return {};
}
void Character::BuffTarget(Character&, bool, const SkillBuffTransfer&, const std::vector<Weapon_Type>&,
                           EquipmentHandTypes) {}
void Character::DebufTarget(Character&, bool, const SkillBuffTransfer&, const std::vector<Weapon_Type>&,
                            EquipmentHandTypes) {}
void Character::SetImmuneToPlagueTime(int) {}
void Character::AllyAttacked(unsigned, unsigned) {}
bool Character::CausesAnger() const { return {}; }
void Character::SetCausesAnger(bool) {}
float Character::GetAngerMultiplier() const { return {}; }
const std::string& Character::GetDistressCallGroup() const {
    static const std::string none{};
    return none;
}
void Character::RequestAttackSlot(WorldVec3&, unsigned, unsigned) {}
void Character::RequestDefenseSlot(WorldVec3&, unsigned, bool) {}
void Character::ReleaseAttackSlot(unsigned) {}
void Character::ReleaseDefenseSlot(unsigned) {}
void Character::StartInvoluntaryEffect(CombatAttributeType) {}
void Character::StopInvoluntaryEffect(CombatAttributeType) {}
void Character::ExecuteStun() {}
void Character::ExecuteKnockdown() {}
void Character::ExecuteTakeHit() {}
void Character::ExecuteSleep() {}
void Character::ExecuteImmobilize() {}
void Character::ExecuteTrap() {}
void Character::ReleaseImmobilize() {}
void Character::ReleaseTrap() {}
void Character::ReleaseKnockdown() {}
bool Character::DisallowsMovement() const { return {}; }
float Character::GetSpeed() const { return {}; }
void Character::ForceSpeedUpdate() {}
bool Character::TakeSpeedDirty() { return {}; }
void Character::StopMoving(bool, bool) {}
void Character::CharacterStop() {}
bool Character::AlreadyThere(const WorldVec3&, float) const { return {}; }
WorldVec3 Character::GetPathPosition() const { return {}; }
void Character::SetPathPosition(const WorldVec3&) {}
WorldVec3 Character::GetPathTarget() const { return {}; }
float Character::GetTargetDistance(unsigned, unsigned, unsigned) { return {}; }
bool Character::NearTarget(unsigned, float) const { return {}; }
WorldVec3 Character::GetMoveToPoint(unsigned, unsigned, const WorldVec3&) { return {}; }
void Character::GetCurrentAttackTarget(unsigned&, WorldVec3&, unsigned&) const {}
void Character::SetCurrentAttackTarget(unsigned, const WorldVec3&, unsigned) {}
void Character::RotateTowards(int, const WorldVec3&, const WorldVec3&) {}
void Character::RotateTowardsTarget(int) {}
bool Character::GetNoRotation() const { return {}; }
bool Character::AlwaysWarps() const { return {}; }
float Character::GetWalkDistance() const { return {}; }
float Character::GetWalkSpeed() const { return {}; }
AnimationSet_Type Character::GetWalkAnimationType() const { return {}; }
AnimationSet* Character::GetAnimationSet(EquipManager_HandState) const { return {}; }
void Character::AllocateAnimSets() {}
void Character::LoadAnimations() {}
bool Character::CanPlayAnimation(AnimationSet_Type) const { return {}; }
bool Character::CanWalk() const { return {}; }
void Character::SetAnimationData(AnimationSet_Type, const Name&, float, bool, unsigned) {}
bool Character::JustSpawnedWithAnimation() const { return {}; }
bool Character::StartSkill(unsigned, unsigned, const WorldVec3&, unsigned, const TargetLeadingData&) { return {}; }
bool Character::HandleSkillAnimationCallback(const Name&, unsigned, unsigned, const WorldVec3&) { return {}; }
void Character::CancelSkillAction(unsigned) {}
void Character::SkillTargetResult(unsigned, const std::vector<unsigned>&, const AttackInfo&, int) {}
void Character::CreateProjectile(unsigned, unsigned, unsigned, const WorldCoords&, unsigned, const WorldVec3&, unsigned,
                                 unsigned, int) {}
void Character::AddItemSkills(unsigned, const std::vector<ItemSkillInfo>&, bool) {}
void Character::RemoveItemSkills(unsigned) {}
bool Character::IsSkillBuffActive(const std::string&) const { return {}; }
void Character::GetUISkillList(std::vector<UISkillInfo>&) const {}
void Character::CreateRemoveSkillBuff(unsigned, const std::string&, unsigned, unsigned, const std::string&, unsigned,
                                      const std::string&, unsigned, const std::string&, unsigned, int, unsigned, bool,
                                      const std::string&, unsigned) {}
void Character::SkillStateUpdateCommand(unsigned, const SkillState&) {}
void Character::SkillActiveStateUpdateCommand(unsigned, const SkillActiveState&) {}
void Character::SkillSpawnObject(unsigned, unsigned, unsigned, const WorldCoords&, unsigned,
                                 const std::vector<WorldCoords>&, const std::vector<unsigned>&, unsigned) {}
void Character::ActivateSkill(unsigned, const Name&, unsigned, const WorldVec3&) {}
void Character::OnSkillInterrupted() {}
void Character::AllowDualWieldWeapons(EquipmentHandTypes) {}
void Character::SetAllSkillLevelAugment(unsigned, const std::string&) {}
void Character::RemoveAllSkillLevelAugment(unsigned, const std::string&) {}
void Character::SetMasteryLevelAugment(const std::string&, unsigned) {}
void Character::RemoveMasteryLevelAugment(const std::string&, unsigned) {}
void Character::AttachPetAutocast(unsigned, unsigned, unsigned, const std::string&) {}
void Character::GetActiveStatusSkills(std::vector<std::string>&) const {}
int Character::TakeItemFromCharacter(unsigned, int, bool, bool, bool) { return {}; }
int Character::TakeItemFromCharacter(const std::string&, int, bool, bool, bool, bool) { return {}; }
bool Character::HasItem(const std::string&) const { return {}; }
int Character::GetItemCount(const std::string&, const std::vector<std::string>&, const std::vector<std::string>&,
                            std::vector<unsigned>&, bool, bool, bool) const {
    return {};
}
void Character::UseInventoryItem(unsigned, ItemSource, bool) {}
void Character::UseItemOn(unsigned, unsigned, ItemSource, unsigned) {}
Item* Character::CreateItemFromLootTable(const LoadTable&, const char*, LootLocation, unsigned, RandomUniform&) {
    return {};
}
void Character::LoadLootFromSeed(unsigned, unsigned short) {}
void Character::LoadLootFromStruct(const LootStruct&) {}
void Character::LoadLoot() {}
void Character::GetInventoryReplica(std::vector<InventoryReplica>&) const {}
void Character::SetInventoryReplica(const std::vector<InventoryReplica>&) {}
void Character::AddEquipmentProp(Prop*) {}
void Character::RemoveEquipmentProp(unsigned) {}
void Character::SetWeaponEnchantment(const std::string&) {}
std::vector<unsigned> Character::GetAttachedItems() const { return {}; }
float Character::GetWeaponScale() const { return {}; }
void Character::SetShieldBlockChance(bool, float) {}
void Character::AddMoney(unsigned) {}
void Character::SubtractMoney(unsigned) {}
unsigned Character::GetCurrentAether() const { return {}; }
void Character::AddAether(unsigned) {}
unsigned Character::GetCharLevel() const { return {}; }
void Character::SetCharLevel(unsigned) {}
unsigned Character::GetExperiencePoints() const { return {}; }
void Character::SetExperiencePoints(unsigned) {}
unsigned Character::GetModifierPoints() const { return {}; }
void Character::SetModifierPoints(unsigned) {}
unsigned Character::GetSkillPoints() const { return {}; }
void Character::SetSkillPoints(unsigned) {}
unsigned Character::GetDevotionPoints() const { return {}; }
void Character::SetDevotionPoints(unsigned) {}
unsigned Character::GetTotalDevotionPoints() const { return {}; }
void Character::SetTotalDevotionPoints(unsigned) {}
void Character::AddTotalDevotionPoints(unsigned) {}
void Character::ReceiveExperience(unsigned, ExperienceSource, bool) {}
unsigned Character::AddParticleEffect(const std::string&, const std::string&) { return {}; }
void Character::StartParticleEffect(unsigned) {}
void Character::StopParticleEffect(unsigned) {}
void Character::RemoveParticleEffect(unsigned&) {}
unsigned Character::AddMeshEffect(const std::string&) { return {}; }
void Character::StartMeshEffect(unsigned) {}
void Character::StopMeshEffect(unsigned) {}
void Character::RemoveMeshEffect(unsigned&) {}
void Character::OneShotParticleEffect(const std::string&, const std::string&) {}
void Character::ResetAbsEffects() {}
void Character::PrimeAbsEffect(CombatAttributeType, float, float) {}
void Character::FireAbsEffect() {}
void Character::DisarmAbsEffects() {}
void Character::EnableBuffEffect(CharacterBuff, bool) {}
CharacterBuff Character::ConvertFxBuffName(const std::string&) { return {}; }
void Character::EnableConvertEffect(bool) {}
void Character::PlayImpactSound() {}
void Character::PlayStunSound() {}
SoundPak* Character::GetCriticalHitSound() const { return {}; }
SoundPak* Character::GetUnarmedHitSound() const { return {}; }
SoundPak* Character::GetSwipeSound() const { return {}; }
void Character::PlayLoopingRunningSound() {}
void Character::FadeRunningSound() {}
void Character::PlayLowHealthSoundIfNeeded(float) {}
void Character::LoadSoundPak(const LoadTable&, SoundPak*&, const char*) {}
void Character::PlayNetSound(SoundPak*) {}
void Character::OnPlayNetSound(unsigned) {}
FactionType Character::GetFaction() const { return {}; }
void Character::SetFaction(FactionType) {}
void Character::FactionLevelUp() {}
void Character::FactionLevelDown() {}
void Character::SendQuestMoveCompletedEvent(const std::string&) {}
void Character::SendQuestAnimationCompletedEvent(const std::string&) {}
bool Character::ShouldRotateWhenChatting() const { return {}; }
const std::vector<std::string>& Character::GetRace() const {
    static const std::vector<std::string> none{};
    return none;
}
void Character::GetDamageRange(float&, float&) const {}
void Character::DumpPlayStats() const {}
void Character::SetRagdollData(const PhysicsMotion&, bool) {}
const PhysicsMotion& Character::GetRagdollData() const {
    static const PhysicsMotion none{};
    return none;
}
void Character::RegisterNetSound(SoundPak*) {}

}  // namespace GAME
