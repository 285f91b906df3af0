/*
 * Turns what a character's skills do into commands queued on that character, keeps the list of its
 * buffs, and tells its auto-cast controllers about events. Announcements go through Send, which
 * adds the character's id and the skill to the command. The buff list changes at once, while the
 * character's real buffs follow when the queued command runs. Controllers may be added or removed
 * while they are being told of an event, so removed ones stay alive until the outermost walk has
 * ended. SetParent must come first, since without a parent nothing is queued and no controller is
 * added.
 */
#include "game/skills/manager/SkillServices_Character.h"

#include <algorithm>

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/equipment/WeaponTypes.h"
#include "game/network/commands/SkillCommands.h"
#include "game/player/Player.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/manager/SkillAutoCastController.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

SkillServices_Character::SkillServices_Character() = default;

// Destroying the unique_ptrs in m_controllers requires the complete type SkillAutoCastController,
// which is included here.
SkillServices_Character::~SkillServices_Character() = default;

// An actor that isn't a Character leaves m_parent null, which the other methods treat as having no
// parent.
void SkillServices_Character::SetParent(Actor* actor) { m_parent = DynamicCast<Character>(actor); }

bool SkillServices_Character::HasLivingParent() const { return m_parent && m_parent->IsAlive(); }

// --- Announcements ---------------------------------------------------------------------------------------------------

template <class Command, class... Arguments>
void SkillServices_Character::Send(const Skill& skill, const Arguments&... arguments) {
    // Without a parent the announcement is dropped silently. The new command is handed to Enqueue,
    // and nothing here keeps or deletes it.
    if (m_parent) m_parent->Enqueue(new OfSkill<Command>(m_parent->GetObjectId(), skill, arguments...));
}

void SkillServices_Character::SendTargetResult(const Skill* skill, const std::vector<unsigned>& targets,
                                               const AttackInfo& info) {
    // The pool command is queued ahead of the result it belongs to, and only if the attack has a
    // pool reference.
    if (info.poolReference != kNoSkillReference) Send<PoolOfHitConfigCmd>(*skill, info.poolReference);
    Send<SkillTargetResultConfigCmd>(*skill, targets, info, skill->TakeHitIteration());
}

void SkillServices_Character::SendSkillStateUpdate(const Skill* skill, const SkillState& state) {
    Send<SkillStateUpdateConfigCmd>(*skill, state);
}

void SkillServices_Character::SendSkillActiveUpdate(const Skill* skill, const SkillActiveState& state) {
    Send<SkillActiveStateUpdateConfigCmd>(*skill, state);
}

void SkillServices_Character::SendCreateProjectile(const Skill* skill, const WorldCoords& launch, unsigned targetId,
                                                   const WorldVec3& aimPoint, unsigned seed, unsigned weapon1,
                                                   unsigned weapon2) {
    // The projectile's id is created once, by the sender, and travels in the command, so every
    // machine that runs it uses the same id. The hit number goes along because
    // SkillManager::CreateProjectile charges the skill only for number 1.
    Send<CreateProjectileConfigCmd>(*skill, weapon1, weapon2, launch, targetId, aimPoint,
                                    ObjectManager::CreateObjectID(), seed, skill->TakeHitIteration());
}

void SkillServices_Character::SendSpawnObject(const Skill* skill, const WorldCoords& origin, unsigned targetId,
                                              const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                              unsigned seed, unsigned weapon1, unsigned weapon2) {
    // Carries no hit number, since SkillManager::SkillSpawnObject doesn't charge the skill. The
    // ids of the new objects come from the caller.
    Send<SpawnObjectConfigCmd>(*skill, weapon1, weapon2, origin, targetId, places, ids, seed);
}

// --- Buffs on the character ------------------------------------------------------------------------------------------

static uint64_t GetStrength(const SkillBuffTransfer& buff) {
    // A buff of level 10 with devotion level 3 and modifiers of levels 4 and 2 has a strength of
    // 19. The sum is made in 64 bits, so that large levels can't wrap around and make a strong
    // buff look weak.
    uint64_t levels = uint64_t{buff.level} + buff.devotionLevel;
    for (const SkillNameAndLevel& modifier : buff.modifiers) levels += modifier.level;
    return levels;
}

// An equal buff is only renewed. A buff from another caster must be stronger than the current one to replace it.
void SkillServices_Character::CreateUpdateSkillBuff(const SkillBuffTransfer& buff,
                                                    const std::vector<Weapon_Type>& weapons, EquipmentHandTypes hands) {
    // A dead character takes no buffs. The check must also come first because CanBear uses
    // m_parent without testing it.
    if (!HasLivingParent() || !CanBear(weapons, hands)) return;
    const auto running = std::ranges::find(m_buffs, buff.buffName, &SkillBuffTransfer::buffName);
    if (running == m_buffs.end()) {
        m_buffs.push_back(buff);
    } else if (*running == buff) {
        const unsigned buffId = m_parent->GetSkillManager().FindSkillId(buff.buffName.c_str());
        // The list can be ahead of the character: the buff may be entered already while the
        // command that creates it is still waiting, and then there is nothing to renew.
        if (auto* present = ObjectManager::GetObject<SkillBuff>(buffId)) present->Renew(buff.timeToLive);
        return;
    } else if (running->casterId == buff.casterId || GetStrength(buff) > GetStrength(*running)) {
        *running = buff;
    } else {
        // A buff from another caster that is weaker or just as strong is dropped here without a
        // command. The same caster's buff never gets this far, so it can also replace its own with
        // a weaker one.
        return;
    }
    m_parent->Enqueue(new CreateRemoveSkillBuffConfigCmd(m_parent->GetObjectId(), buff, true));
}

// Whether the character wields the weapons that the buff requires.
bool SkillServices_Character::CanBear(const std::vector<Weapon_Type>& weapons, EquipmentHandTypes hands) const {
    using Hands = EquipManager_HandState;
    using Types = EquipmentHandTypes;
    const SkillManager& skills = m_parent->GetSkillManager();
    Weapon_Type right = Weapon_Type::Unknown, left = Weapon_Type::Unknown;
    skills.GetWeaponTypes(right, left);
    if (!Skill::IsQualifyingWeapons(right, left, weapons)) return false;

    const Hands state = skills.GetHandState();
    // None makes no demand on the hands. Otherwise only the states DualHanded, DualRanged and
    // Ranged2h can pass, each with its own flags in `hands`; any other state fails.
    return hands == Types::None || (HasHandTypes(hands, Types::MeleeLeft) && state == Hands::DualHanded) ||
           (HasHandTypes(hands, Types::Ranged1hLeft) && state == Hands::DualRanged) ||
           (HasHandTypes(hands, Types::Ranged1hLeft | Types::Ranged2h) && state == Hands::Ranged2h);
}

void SkillServices_Character::RemoveSkillBuff(const std::string& buffName, bool announce) {
    // Holds its own copy of the name. The comparison below uses that copy, so it stays valid even
    // if `buffName` refers to a string inside an entry that is being erased.
    const SkillBuffTransfer removal{.buffName = buffName, .aura = false};
    const size_t numRemoved =
        std::erase_if(m_buffs, [&](const SkillBuffTransfer& buff) { return buff.buffName == removal.buffName; });
    // No command is sent for a buff that wasn't listed. With `announce` off only the list changes.
    if (numRemoved == 0 || !announce || !m_parent) return;
    // Changes to the main player's display copy aren't sent to other machines.
    const Player* player = gGameEngine->GetMainPlayer();
    const bool isDisplayed = player && player->GetDisplayPlayer() == m_parent;
    m_parent->Enqueue(new CreateRemoveSkillBuffConfigCmd(m_parent->GetObjectId(), removal, !isDisplayed));
}

// --- Auto-cast skills ------------------------------------------------------------------------------------------------

void SkillServices_Character::ForEachController(auto&& tell) {
    ++m_numWalks;
    // Goes by index and reads the size anew each time, because a controller may cause others to be
    // added, which can move the vector's storage. Those added on the way are told too. Slots
    // emptied during the walk are null and are skipped.
    for (size_t i = 0; i < m_controllers.size(); ++i) {
        if (SkillAutoCastController* controller = m_controllers[i].get()) tell(*controller);
    }
    // Walks can be nested when telling one controller causes another event. Only the outermost
    // brings the count back to 0 and lets the removed controllers be deleted.
    --m_numWalks;
    DeleteRemovedControllers();
}

void SkillServices_Character::DeleteRemovedControllers() {
    // Deleting during a walk could destroy the controller that is just being told, and closing the
    // gaps would shift the indices of the walk. Empty slots exist only while m_removedControllers
    // has entries, so otherwise there is nothing to close.
    if (m_numWalks > 0 || m_removedControllers.empty()) return;
    m_removedControllers.clear();
    std::erase(m_controllers, nullptr);
}

void SkillServices_Character::AddAutoCastController(unsigned skillId, const std::string& controller, unsigned ownerId,
                                                    bool keep) {
    // With `keep` off the new controller replaces all that the skill has. A skill with two base
    // skills therefore needs `keep` on for the second call, or the first controller would be lost.
    if (!keep) RemoveAutoCastController(skillId);
    if (!m_parent) return;
    m_controllers.push_back(std::make_unique<SkillAutoCastController>(*m_parent, controller, ownerId, skillId));
}

void SkillServices_Character::RemoveAutoCastController(unsigned skillId) {
    for (auto& controller : m_controllers) {
        // The search goes on after a match, because a skill can have one controller for each base
        // skill. Moving the pointer out leaves a null slot, so the positions of the others don't
        // change yet.
        if (controller && controller->GetSkillId() == skillId) m_removedControllers.push_back(std::move(controller));
    }
    DeleteRemovedControllers();
}

bool SkillServices_Character::IsAlreadyRegistered(unsigned ownerId, unsigned skillId) const {
    return std::ranges::any_of(m_controllers, [&](const auto& controller) {
        return controller && controller->GetOwnerId() == ownerId && controller->GetSkillId() == skillId;
    });
}

void SkillServices_Character::Update(int) {
    // Controllers rest while the character is dead. Dead has no such check, because it must reach
    // them at the very moment of death.
    if (m_controllers.empty() || !HasLivingParent()) return;
    ForEachController([](SkillAutoCastController& controller) { controller.Update(); });
}

void SkillServices_Character::Dead() {
    ForEachController([](SkillAutoCastController& controller) { controller.HasDied(); });
}

void SkillServices_Character::HitByEnemy(unsigned attackerId, ParametersCombatStyle style, float factor, bool blocked) {
    ForEachController(
        [&](SkillAutoCastController& controller) { controller.HitByEnemy(attackerId, style, factor, blocked); });
}

// The hits and the kills of a skill never trigger the auto-cast of the same skill.
void SkillServices_Character::AttackingEnemy(unsigned skillId, unsigned targetId, unsigned weapon1, unsigned weapon2,
                                             float factor) {
    ForEachController([&](SkillAutoCastController& controller) {
        if (controller.GetSkillId() != skillId) controller.AttackingEnemy(skillId, targetId, weapon1, weapon2, factor);
    });
}

void SkillServices_Character::EnemyDeath(unsigned skillId, unsigned enemyId) {
    ForEachController([&](SkillAutoCastController& controller) {
        if (controller.GetSkillId() != skillId) controller.EnemyDeath(skillId, enemyId);
    });
}

// No skill id comes with this event or the next one, so unlike hits and kills they go to every
// controller.
void SkillServices_Character::CastingBuff(unsigned targetId) {
    ForEachController([&](SkillAutoCastController& controller) { controller.CastingBuff(targetId); });
}

void SkillServices_Character::CastingDebuf(unsigned targetId) {
    ForEachController([&](SkillAutoCastController& controller) { controller.CastingDebuf(targetId); });
}

unsigned SkillServices_Character::CalculateAllocatedMemory() const {
    // An estimate: each slot counts as a whole controller, and for the buffs below only the
    // entries and two of their strings are added, not the storage of their modifiers.
    size_t bytes = m_controllers.size() * sizeof(SkillAutoCastController);
    for (const SkillBuffTransfer& buff : m_buffs)
        bytes += sizeof buff + buff.buffName.capacity() + buff.parentSkillName.capacity();
    return static_cast<unsigned>(bytes);
}

}  // namespace GAME
