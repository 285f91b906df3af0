// The operations of Character that concern skills.
#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterParts.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/core/GameEngine.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

// --- Forwarded to the skill manager ----------------------------------------------------------------------------------

bool Character::StartSkill(unsigned reference, unsigned targetId, const WorldVec3& target, unsigned seed,
                           const TargetLeadingData& leading) {
    // The reference is the skill manager's own number for a skill, not an object id.
    // GetSkillIdFromReference and GetSkillReferenceNumber convert between the two.
    return GetSkillManager().StartSkill(reference, targetId, target, seed, leading);
}

bool Character::HandleSkillAnimationCallback(const Name& event, unsigned reference, unsigned targetId,
                                             const WorldVec3& target) {
    return GetSkillManager().HandleSkillAnimationCallback(event, reference, targetId, target);
}

void Character::CancelSkillAction(unsigned reference) { GetSkillManager().CancelSkillAction(reference); }

void Character::SkillTargetResult(unsigned reference, const std::vector<unsigned>& targets, const AttackInfo& info,
                                  int hitIteration) {
    GetSkillManager().SkillTargetResult(reference, targets, info, hitIteration);
}

// The reference, both weapons, the target, the projectile id and the seed are all plain unsigned
// numbers, so the compiler won't notice if two of them are swapped.
void Character::CreateProjectile(unsigned reference, unsigned rightWeapon, unsigned leftWeapon,
                                 const WorldCoords& origin, unsigned targetId, const WorldVec3& point,
                                 unsigned projectileId, unsigned seed, int hitIteration) {
    GetSkillManager().CreateProjectile(reference, rightWeapon, leftWeapon, origin, targetId, point, projectileId, seed,
                                       hitIteration);
}

void Character::SkillSpawnObject(unsigned reference, unsigned rightWeapon, unsigned leftWeapon,
                                 const WorldCoords& origin, unsigned targetId, const std::vector<WorldCoords>& places,
                                 const std::vector<unsigned>& ids, unsigned seed) {
    GetSkillManager().SkillSpawnObject(reference, rightWeapon, leftWeapon, origin, targetId, places, ids, seed);
}

void Character::SkillStateUpdateCommand(unsigned reference, const SkillState& state) {
    GetSkillManager().SkillStateUpdateCommand(reference, state);
}
void Character::SkillActiveStateUpdateCommand(unsigned reference, const SkillActiveState& state) {
    GetSkillManager().SkillActiveStateUpdateCommand(reference, state);
}

void Character::AddItemSkills(unsigned itemId, const std::vector<ItemSkillInfo>& skills, bool ownerless) {
    GetSkillManager().AddItemSkills(itemId, skills, ownerless);
}
void Character::RemoveItemSkills(unsigned itemId) { GetSkillManager().RemoveItemSkills(itemId); }
bool Character::IsSkillBuffActive(const std::string& name) const { return GetSkillManager().IsSkillBuffActive(name); }
const std::vector<unsigned>& Character::GetUISkillList() const { return GetSkillManager().GetUISkillList(); }

void Character::CreateRemoveSkillBuff(const SkillBuffTransfer& buff) {
    GetSkillManager().CreateRemoveSkillBuff(buff, false);
}
// The same operation with its values spread over single parameters. It packs them into one
// transfer object and hands that to the overload above; the unnamed first parameter is ignored.
void Character::CreateRemoveSkillBuff(unsigned, const std::string& skillName, unsigned level, unsigned devotionLevel,
                                      const std::string& modifierName1, unsigned modifierLevel1,
                                      const std::string& modifierName2, unsigned modifierLevel2,
                                      const std::string& modifierName3, unsigned modifierLevel3, int timeToLive,
                                      unsigned casterId, bool aura, const std::string& parentSkillName, unsigned seed) {
    // All three pairs are passed on whatever they hold; nothing here skips a modifier that isn't
    // used.
    const SkillNameAndLevel first{modifierName1, modifierLevel1}, second{modifierName2, modifierLevel2},
        third{modifierName3, modifierLevel3};
    // The fields are filled by position. The parent skill's name comes before the aura flag here,
    // the other way round than in the parameter list.
    CreateRemoveSkillBuff(
        {skillName, level, devotionLevel, {first, second, third}, timeToLive, casterId, parentSkillName, aura, seed});
}

// --- Others ----------------------------------------------------------------------------------------------------------

void Character::ActivateSkill(unsigned reference, const Name& event, unsigned targetId, const WorldVec3& target) {
    // Runs the skill's effect directly, without going through the skill manager's start or
    // animation callback. A reference that leads to no activated skill, or to one that is already
    // uninstalled, is ignored.
    auto* skill = ObjectManager::GetObject<SkillActivated>(GetSkillManager().GetSkillIdFromReference(reference));
    if (!skill || skill->IsUninstalled()) return;
    // Clearing and then counting up once makes this the first hit, whatever count an earlier use
    // left behind. The count must be set before ActivateNow, and EndHit closes the hit afterwards.
    skill->ClearHitIteration();
    skill->IncHitIteration();
    skill->ActivateNow(*this, event, targetId, target);
    skill->EndHit();
}

// The attack stores the skill's object id while the cancelling call takes a reference, hence the
// conversion. Without a skill in the attack, the id that is converted is 0.
void Character::OnSkillInterrupted() {
    GetSkillManager().CancelSkillAction(GetSkillManager().GetSkillReferenceNumber(m_parts->attackTarget.skillId));
}

// The setting lives in the equipment control of a ControllerCharacter. A character with another
// kind of controller, or none, is left as it is.
void Character::AllowDualWieldWeapons(EquipmentHandTypes types) {
    auto* controller = GetControllerAs<ControllerCharacter>();
    if (controller) controller->GetEquipmentCtrl().SetAllowDualWeapons(types);
}

// An amount of 0 changes nothing, and removal skips it too, so the two calls stay in balance.
// Removal takes the amount and the exception again, so the caller has to remember what it set.
void Character::SetAllSkillLevelAugment(unsigned amount, const std::string& except) {
    if (amount != 0) GetSkillManager().SetAllSkillAugment(amount, except);
}
void Character::RemoveAllSkillLevelAugment(unsigned amount, const std::string& except) {
    if (amount != 0) GetSkillManager().RemoveAllSkillAugment(amount, except);
}
// Works like the augment for all skills, but for the skills of one mastery.
void Character::SetMasteryLevelAugment(const std::string& mastery, unsigned amount) {
    if (amount != 0) GetSkillManager().SetMasteryAugment(mastery, amount);
}
void Character::RemoveMasteryLevelAugment(const std::string& mastery, unsigned amount) {
    if (amount != 0) GetSkillManager().RemoveMasteryAugment(mastery, amount);
}

// The pet gets the skill of that name at the owner's level.
void Character::AttachPetAutocast(unsigned petId, unsigned level, unsigned reference,
                                  const std::string& controllerName) {
    auto* pet = ObjectManager::GetObject<Character>(petId);
    const auto* skill = ObjectManager::GetObject<Skill>(GetSkillManager().GetSkillIdFromReference(reference));
    // Reference 0 is a valid order: it ends the pet's auto-cast without naming a new skill. Any
    // other reference that leads to no skill stops here, before anything has changed, so the
    // present auto-cast goes on.
    if (!pet || (reference != 0 && !skill)) return;
    SkillManager& skills = pet->GetSkillManager();
    // Auto-cast controllers are handled only where there is a player manager of the server.
    // Elsewhere the pet just gets the skill and its levels.
    const bool casts = gGameEngine && gGameEngine->GetPlayerManagerServer();
    if (casts) {
        skills.SetAsControllingManager();
        // The old controller goes before the new skill is looked up. The remembered id is set to 0
        // in the same step, so the later returns leave no id of a controller that has been
        // removed.
        skills.GetSkillServices()->RemoveAutoCastController(std::exchange(pet->m_parts->autocastForOwner, 0));
    }
    // From here on the skill is dereferenced, and for reference 0 it may be null.
    if (reference == 0) return;

    const char* name = skill->GetObjectName().c_str();
    // A pet that already has the skill keeps it. If it was attached at level 3 and is now ordered
    // at level 5, nothing is created and only the level below changes.
    if (skills.FindSkillId(name) == 0) {
        unsigned masteryId = 0, parentId = 0;
        skills.CreateAndLoadSkill(name, level, Skill_Operation::Skill, masteryId, parentId);
    }
    // Looked up again by name, which finds a new skill as well as an old one and shows whether the
    // creation succeeded.
    auto* petSkill = ObjectManager::GetObject<Skill>(skills.FindSkillId(name));
    if (!petSkill) return;
    // Also needed for a skill that existed before, since the level given at creation doesn't reach
    // it. The devotion level comes from the owner's skill, not from a parameter.
    petSkill->SetSkillLevel(level);
    petSkill->SetDevotionLevel(skill->GetDevotionLevel());
    if (!casts) return;
    // This is the id of the pet's own skill, not of the owner's. The next call needs it to remove
    // the controller that is added here.
    pet->m_parts->autocastForOwner = petSkill->GetObjectId();
    skills.GetSkillServices()->AddAutoCastController(petSkill->GetObjectId(), controllerName, 0, false);
}

void Character::PostPetSpawn(const WorldVec3&, unsigned petId, unsigned skillId, unsigned skillReference) {
    const auto* pet = ObjectManager::GetObject<Character>(petId);
    // A pet that can't be found counts as an ordinary one and is still entered, by its id.
    PetPen& pen = pet && pet->IsQuestPet() ? GetQuestPetPen() : GetPetPen();
    pen.AddPet(petId, skillId, skillReference);
}

// Appends to the list without clearing it: first the names of the buffs, then those of active
// skills. Nothing filters duplicates, so a name may occur twice.
void Character::GetActiveStatusSkills(std::vector<std::string>& out) const {
    for (const auto& [name, entry] : GetSkillManager().GetBuffSkill()) out.push_back(name);
    std::vector<unsigned> active;
    GetSkillManager().GetActiveSkillList(active);
    for (const unsigned skillId : active) {
        const auto* skill = ObjectManager::GetObject<Skill>(skillId);
        // Active skills are listed only if they are trackable for this character, whereas the
        // buffs above are taken without that test. An id whose skill no longer exists is passed
        // over.
        if (skill && skill->IsTrackable(GetObjectId())) out.push_back(skill->GetObjectName());
    }
}

}  // namespace GAME
