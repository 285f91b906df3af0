/*
 * Drives a skill through its life: installing it, updating it each frame, changing its levels and
 * destroying it. A new learned level goes through `SetSkillLevel`, which raises the manager's
 * change count, adjusts the reason and the active list, and ends in `SkillLevelChange`; that
 * passes the effective level to the auto-cast skill and renews pet bonus and preview pets. Bonus
 * levels take a shorter path to the same end. `m_state` holds what is sent as a state update,
 * while level limits and texts come from the shared profile.
 */
#include "game/skills/Skill.h"

#include <algorithm>
#include <limits>

#include "engine/core/Footprint.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/player/PetBonus.h"
#include "game/player/Player.h"
#include "game/skills/SkillCostBasis.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

REGISTER_CLASS(Skill, Object)

Skill::Skill() = default;

Skill::~Skill() = default;

// Without its own manager the skill uses the engine's default one, so callers needn't check for
// null.
SkillManagerBase& Skill::GetManager() const {
    if (m_manager) return *m_manager;
    return *gGameEngine->GetDefaultSkillManager();
}

void Skill::SetManager(SkillManagerBase* manager) {
    m_manager = manager;
    // Change counts of different managers can't be compared, so 0 (never worked out) forces new
    // needs, and the cached cost basis goes too.
    m_needsChangeCount = 0;
    m_costBasis.reset();
}

const SkillProfile& Skill::GetSkillProfile() const {
    return m_profile ? *m_profile : *gGameEngine->GetNullSkillResource();
}

void Skill::NoteChange() {
    // Uses `m_manager` rather than `GetManager`: a skill without a manager must not raise the
    // default manager's count.
    if (m_manager) m_manager->NoteChange();
}

// --- Life cycle ------------------------------------------------------------------------------------------------------

void Skill::Install(Character*) {
    m_isUninstalled = false;
    if (Skill* autoCast = GetAutoCastSkill()) {
        // Also hands over this skill's manager, so it comes before the registration.
        PassLevelOn(*autoCast, GetCurrentLevel());
        const SkillServicesBase* services = GetManager().GetSkillServices();
        // With skill services, a pair that is already registered is left alone; without them, it
        // is registered at each install.
        if (!services || !services->IsAlreadyRegistered(GetObjectId(), autoCast->GetObjectId())) {
            GetManager().RegisterAutoCastSkill(this, autoCast, m_extras.Get().autoCastController, false);
            // Registering adds a controller only on the server or in single player, so a client adds its own.
            if (m_autoCastSkill != m_ownAutoCastSkill && !gGameEngine->IsServerOrSingle()) AddControllerOfLink();
        }
    }
    CacheResources();
}

void Skill::UnInstall(Character*) {
    m_isUninstalled = true;
    EndRunningEffects();
    if (Skill* autoCast = GetAutoCastSkill()) GetManager().UnregisterAutoCastSkill(autoCast);
    GetManager().RemoveWeaponEnchantment(GetObjectId());
    GetManager().RemoveCharFxPak(GetObjectId());
}

void Skill::OnDestroy() {
    Object::OnDestroy();
    EndRunningEffects();
    for (OnDemand& prop : m_props) {
        if (Entity* entity = ObjectManager::GetObject<Entity>(prop.id)) entity->RemoveFromParent();
        Destroy(prop);
    }
    TakeOwnAutoCastSkillOffLists();
    // Only the auto-cast skill made from this skill's record is destroyed. One that was linked
    // later isn't owned here.
    ObjectManager::DestroyObject(m_ownAutoCastSkill);
    for (OnDemand& sound : m_sounds) Destroy(sound);
    Destroy(m_preloadedPet);
    Destroy(m_nextLevelPreloadedPet);
    ObjectManager::DestroyObject(m_worldAura);
}

void Skill::Update(Character& character, int elapsedMs) {
    // Comes before the early return, so the cooldown runs on every machine. It may end below 0: 30
    // ms left and a step of 50 give -20, which counts as ready.
    if (m_cooldownRemaining > 0) m_cooldownRemaining -= elapsedMs;
    // The server casts the auto-cast skills of its guests, so it has to know whether they are ready.
    const bool decidesState = GetManager().GetSkillServices() || IsShownAsMainPlayers();
    if (!decidesState && !gGameEngine->IsServerOrSingle()) return;

    // Also runs on a server or in single player when `decidesState` is false; then the result
    // isn't stored in `m_state`.
    const bool isAvailable = SetAvailability(character, m_ignoresMana, false);
    if (!decidesState || isAvailable == m_state.enabled) return;
    // Set before the pet bonus is installed, because the bonus depends on whether the skill is
    // enabled. Updates are sent only when the flag flips, not every frame.
    m_state.enabled = isAvailable;
    if (m_givesPetBonus) InstallPetBonus();
    NoteChange();
    SendStateUpdate();
}

void Skill::AddToFootprint(Footprint& footprint) const {
    footprint.AddMembers(*this, m_cooldownTotal);
    if (m_activeState.active && m_costBasis) footprint.Add(m_costBasis.get(), sizeof(CostBasis));
    footprint.Add(this + 1, kCacheLine);  // the first members of the derived class
}

// Whether the skill belongs to the main player's display copy, whose skills have to know whether they are ready.
bool Skill::IsShownAsMainPlayers() const {
    const Player* player = gGameEngine->GetMainPlayer();
    // The middle check keeps a missing display copy from matching a manager whose parent is null.
    return player && player->GetDisplayPlayer() && player->GetDisplayPlayer() == GetManager().GetParent();
}

// --- Levels ----------------------------------------------------------------------------------------------------------

unsigned Skill::GetMaxLevel() const { return GetSkillProfile().GetMaxLevel(); }

unsigned Skill::GetUltimateLevel() const { return GetSkillProfile().GetUltimateLevel(); }

unsigned Skill::GetMasteryLevelRequirement() const { return GetSkillProfile().GetMasteryLevelRequirement(); }

int Skill::GetMasteryLevel() const {
    const Skill* mastery = ObjectManager::GetObject<Skill>(m_masteryId);
    return mastery ? mastery->GetSkillLevel() : 0;
}

// The effective level. A devotion level above 1 replaces the learned level and its bonuses.
// Otherwise learned 10 plus 4 bonus levels with an ultimate level of 12 gives 12. The 64-bit sum
// keeps a huge bonus from wrapping round to a low level.
unsigned Skill::GetCurrentLevel() const {
    if (m_state.level < 1) return 0;
    if (m_state.devotionLevel > 1) return std::min(m_state.devotionLevel, GetDevotionMaxLevel());
    const uint64_t level = static_cast<uint64_t>(m_state.level) + m_augmentedLevel;
    return static_cast<unsigned>(std::min<uint64_t>(level, GetUltimateLevel()));
}

// Doesn't apply the maximum level, send a state update or take the skill off the active list at
// level 0; callers do that where needed.
void Skill::SetSkillLevel(unsigned level) {
    // A larger value would turn negative in the signed field and count as unlearned.
    m_state.level = static_cast<int>(std::min<unsigned>(level, std::numeric_limits<int>::max()));
    NoteChange();
    UpdateReasonForLevel();
    if (!m_isTemporary) {
        if (m_state.level > 0) GetManager().AddToActiveList(this);
        if (GetManager().IsMonsterSkill()) m_state.enabled = true;
    }
    PreLoadResources();
    SkillLevelChange();
}

// Sets m_reason after a change of level. Otherwise only skills on the active list recompute it, and only at their next
// update.
void Skill::UpdateReasonForLevel() {
    // Learning a skill clears only `NoLevel`; any other reason stands until availability is next
    // checked.
    if (m_state.level < 1)
        m_reason = Skill_UseQuery::NoLevel;
    else if (m_reason == Skill_UseQuery::NoLevel)
        m_reason = m_cooldownRemaining > 0 ? Skill_UseQuery::CoolingDown : Skill_UseQuery::Available;
}

void Skill::AddSkillLevel(unsigned amount) {
    // With a maximum of 10, level 8 plus 5 gives 10. A level already above the maximum is brought
    // down to it.
    ChangeSkillLevel(std::clamp<int64_t>(int64_t{m_state.level} + amount, 0, GetMaxLevel()));
}

void Skill::SubtractSkillLevel(unsigned amount) {
    ChangeSkillLevel(std::max<int64_t>(int64_t{m_state.level} - amount, 0));
}

void Skill::ChangeSkillLevel(int64_t level) {
    if (level == m_state.level) return;
    SetSkillLevel(static_cast<unsigned>(level));
    SendStateUpdate();
}

void Skill::IncrementSkillLevel(unsigned amount) { AddSkillLevel(amount); }

bool Skill::DecrementSkillLevel() {
    if (m_state.level < 1) return false;
    SubtractSkillLevel(1);
    // `SetSkillLevel` only adds to the active list, so the removal at level 0 happens here.
    if (m_state.level == 0) GetManager().RemoveFromActiveList(this);
    return true;
}

// Skills that the manager made for a special operation, such as devotion skills, get no level bonuses.
void Skill::IncrementAugmentedSkillLevel(unsigned amount) {
    if (m_operation == Skill_Operation::None) ChangeAugmentedLevel(int64_t{m_augmentedLevel} + amount);
}

void Skill::SetAugmentedSkillLevel(unsigned level) {
    if (m_operation == Skill_Operation::None) ChangeAugmentedLevel(level);
}

// Not limited by the skill's operation, unlike the two methods above. Taking 5 from 3 leaves 0, as
// the 64-bit difference is clamped.
void Skill::DecrementAugmentedSkillLevel(unsigned amount) { ChangeAugmentedLevel(int64_t{m_augmentedLevel} - amount); }

void Skill::ChangeAugmentedLevel(int64_t level) {
    m_augmentedLevel = static_cast<unsigned>(std::clamp<int64_t>(level, 0, std::numeric_limits<unsigned>::max()));
    NoteChange();
    SkillLevelChange();
}

void Skill::SkillLevelChange() {
    if (Skill* autoCast = GetAutoCastSkill()) PassLevelOn(*autoCast, GetCurrentLevel());
    if (m_givesPetBonus) InstallPetBonus();
    PreLoadPet();
}

// A devotion skill keeps its own level. Skills that players link can auto-cast each other in a cycle;
// m_isPassingLevelOn stops the recursion.
void Skill::PassLevelOn(Skill& autoCastSkill, unsigned level) {
    autoCastSkill.SetManager(m_manager);
    if (autoCastSkill.GetSkillOperation() == Skill_Operation::Effect) return;
    // With A linked to B and B to A, A sets its flag and B's level; B then finds A's flag set and
    // stops. The old value is restored so that a nested call can't lift the guard of an outer one.
    const bool wasPassing = std::exchange(m_isPassingLevelOn, true);
    if (!autoCastSkill.m_isPassingLevelOn) autoCastSkill.SetSkillLevel(level);
    m_isPassingLevelOn = wasPassing;
}

// --- Devotion --------------------------------------------------------------------------------------------------------

unsigned Skill::GetDevotionMaxLevel() const { return GetSkillProfile().GetDevotionMaxLevel(); }

// Stores the level uncapped, since `GetCurrentLevel` applies the maximum, and doesn't pass it on;
// `IncrementDevotionLevel` does.
void Skill::SetDevotionLevel(unsigned level) {
    m_state.devotionLevel = level;
    NoteChange();
}

void Skill::IncrementDevotionLevel() {
    SetDevotionLevel(m_state.devotionLevel + 1);
    SkillLevelChange();
}

unsigned Skill::GetRequiredExperience(unsigned level) const { return GetSkillProfile().GetRequiredExperience(level); }

void Skill::AddExperience(unsigned amount) {
    // Stops at the largest unsigned value instead of wrapping to a small one. The devotion level
    // isn't raised here.
    const uint64_t experience = uint64_t{m_state.devotionExperience} + amount;
    m_state.devotionExperience =
        static_cast<unsigned>(std::min<uint64_t>(experience, std::numeric_limits<unsigned>::max()));
}

void Skill::ClampExperience() { m_state.devotionExperience = GetRequiredExperience(GetDevotionMaxLevel()); }

// --- Values from the record ------------------------------------------------------------------------------------------

const std::string& Skill::GetDisplayNameTag() const { return GetSkillProfile().GetDisplayNameTag(); }

const std::string& Skill::GetBaseDescriptionTag() const { return GetSkillProfile().GetBaseDescriptionTag(); }

const std::vector<std::string>& Skill::GetSkillDependancies(bool& all) const {
    return GetSkillProfile().GetSkillDependancies(all);
}

bool Skill::IsPetDisplayable() const { return GetSkillProfile().GetPetDisplayable(); }

// Enabled at once, without waiting for an availability check in `Update`.
void Skill::SetAsDefaultSkill() { m_isDefaultSkill = m_state.enabled = true; }

void Skill::EnableProjectiles() {
    m_projectilesEnabled = true;
    NoteChange();
}

void Skill::DisableProjectiles() {
    // Raises the change count only if projectiles were enabled, so repeated calls don't invalidate
    // cached sums.
    if (std::exchange(m_projectilesEnabled, false)) NoteChange();
}

}  // namespace GAME
