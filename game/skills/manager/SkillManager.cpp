/*
 * Builds a character's skills from database records, files them in the lists that give them their
 * reference numbers, and answers what skills ask about their owner's weapons, speeds and mana. A
 * record entry goes through level evaluation, creation, the skill list and then linking to the
 * mastery and parent skill listed before it. `Initialize` has to come first, since much of the
 * code dereferences the character and the combat manager. The lists hold plain pointers to skills
 * that exist until `OnDestroy` hands them to the object manager. Changes to the active list go
 * through `NoteChange`, which also wakes resting skills.
 */
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/CharFxPak.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordWords.h"
#include "game/inventory/EquipManager.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "game/skills/manager/SkillManagerWalks.h"
#include "game/skills/manager/SkillServices_Character.h"
#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {
namespace {

constexpr unsigned kMaxLoadedSkills = 500;  // that one record may list

// In the order that gives them their reference numbers.
constexpr struct {
    // The index into `m_defaultSkills`; the position in this table only decides the order of
    // loading.
    DefaultSkill kind;
    const char* record;
} kDefaultSkills[kNumDefaultSkills] = {
    {DefaultSkill::Kick, "records/skills/default/defaultkickattack.dbr"},
    {DefaultSkill::WeaponPoolAttack, "records/skills/default/defaultwpbasicattack.dbr"},
    {DefaultSkill::MoveTo, "records/skills/default/defaultmoveto.dbr"},
    {DefaultSkill::WeaponAttack, "records/skills/default/defaultweaponattack.dbr"},
    {DefaultSkill::PetAttack, "records/skills/default/defaultpetattack.dbr"},
};

}  // namespace

// --- Life cycle ------------------------------------------------------------------------------------------------------

thread_local std::vector<Skill*> SkillManager::s_walkedSkills;

// Defined here because the header only declares `CharFxPak`, and the vector of unique pointers
// needs the complete type to destroy its elements.
SkillManager::SkillManager() = default;

// Frees the effect paks and services but no skills or buffs: those are plain pointers, which
// `OnDestroy` must have released before.
SkillManager::~SkillManager() = default;

void SkillManager::Initialize(CombatManager* combatManager, Character* character) {
    m_combatManager = combatManager;
    m_parent = character;
    // `GetHands` compares this stamp with the current change count, so the equipment is read again
    // as soon as that count is anything but 0.
    m_hands.changeCount = 0;
    // Level equations read this copy instead of asking the game each time.
    m_gameDifficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
}

void SkillManager::Load(const LoadTable& record) {
    record.GetIntArray("masteryIncrementLevel", m_masteryIncrementLevels);
    record.GetIntArray("reclamationPointTiers", m_skillReclamation.tiers);
    record.GetIntArray("reclamationPointCosts", m_skillReclamation.costs);
    record.GetIntArray("devotionReclamationPointTiers", m_devotionReclamation.tiers);
    record.GetIntArray("devotionReclamationPointCosts", m_devotionReclamation.costs);
    m_devotionReclamationAetherCost = record.GetInt("devotionReclamationAetherCost");
}

void SkillManager::PreLoad(bool wait) {
    m_skillAttributes.SetSeed(gGameEngine->GetRandomGen().GenerateSeed());
    for (const auto* skills : {&m_skills, &m_itemSkills}) {
        for (Skill* skill : *skills) {
            // Skills without a level are passed over, so one that gains its first level later has
            // not been preloaded by this call.
            if (skill->GetCurrentLevel() != 0) skill->PreLoad(wait);
        }
    }
}

void SkillManager::OnDestroy() {
    // Resting skills are recorded as positions in the active list, so the record must go before
    // that list is cleared.
    WakeSkills();
    m_fxPaks.clear();
    // The keys are string views that own no text, so the map is emptied before the skills that it
    // was filled from are destroyed.
    m_skillsByName.clear();
    for (auto* skills : {&m_activeSkills, &m_weaponPoolSkills}) skills->clear();
    m_autoCastSkills.clear();
    for (auto* skills : {&m_skills, &m_itemSkills, &m_itemSkillCache}) {
        // The member is emptied first and a temporary is walked: a skill that calls back into the
        // manager while it is destroyed finds an empty list and can't disturb the loop.
        for (Skill* skill : std::exchange(*skills, {})) ObjectManager::DestroyObject(skill);
    }
    // Emptied before the walk for the same reason as the lists above. A buff owns its place in the
    // map together with its modifiers, so they go together.
    for (const auto& [name, entry] : std::exchange(m_buffs, {})) {
        ObjectManager::DestroyObject(entry.buff);
        for (Skill* modifier : entry.modifiers) ObjectManager::DestroyObject(modifier);
    }
    m_itemSkillIds.clear();
    for (auto* ids : {&m_uiSkills, &m_uiTempSkills, &m_uiItemSkills}) ids->clear();
    std::ranges::fill(m_defaultSkills, 0);
    m_runningSkill = m_exclusiveSkill = 0;
}

// An estimate of the containers, not of the skill objects that they point to. Vectors count by
// capacity: with 8-byte pointers, room for 128 skills adds 1024 bytes even if only 100 are in use.
unsigned SkillManager::CalculateAllocatedMemory() const {
    size_t bytes = 0;
    for (const auto* skills : {&m_skills, &m_activeSkills, &m_weaponPoolSkills, &m_itemSkills, &m_itemSkillCache})
        bytes += skills->capacity() * sizeof(Skill*);
    for (const AutoCast& autoCast : m_autoCastSkills) bytes += sizeof autoCast + autoCast.owner.skillName.capacity();
    for (const auto* ids : {&m_uiSkills, &m_uiTempSkills, &m_uiItemSkills}) bytes += ids->capacity() * sizeof(unsigned);
    bytes += m_buffs.size() * sizeof(BuffMap::value_type);
    bytes += m_storedCooldowns.capacity() * sizeof(StoredCooldown);
    for (const WeaponEnchantment& enchantment : m_weaponEnchantments)
        bytes += sizeof enchantment + enchantment.name.capacity();
    for (const auto& pak : m_fxPaks) bytes += sizeof *pak + pak->CalculateAllocatedMemory();
    if (m_services) bytes += m_services->CalculateAllocatedMemory();
    return static_cast<unsigned>(bytes);
}

// Until `m_announces` is set, `GetSkillServices` returns null even if the services exist, so they
// are made before the flag goes up. Waking the skills lets the next update look at each of them
// again under the new conditions.
void SkillManager::SetAsControllingManager() {
    MakeServices();
    m_announces = true;
    WakeSkills();
}

void SkillManager::MakeServices() {
    // Existing services are kept, because replacing them would lose whatever they hold by now.
    if (m_services) return;
    m_services = std::make_unique<SkillServices_Character>();
    m_services->SetParent(m_parent);
}

// --- Queries from skills ---------------------------------------------------------------------------------------------

void SkillManager::CollectWeaponTypes() const {
    // An id that finds no weapon object gives `Unknown`, so callers need no test for an empty
    // hand.
    const auto getType = [](unsigned weaponId) {
        const Weapon* weapon = ObjectManager::GetObject<Weapon>(weaponId);
        return weapon ? weapon->GetWeaponType() : Weapon_Type::Unknown;
    };
    // Everything is replaced together with the change count it belongs to, so state and weapon
    // types can't come from different moments.
    m_hands = {.changeCount = GetChangeCount(),
               .state = m_combatManager ? m_combatManager->GetHandState() : EquipManager_HandState{},
               .right = getType(GetRightHandWeapon()),
               .left = getType(GetLeftHandWeapon())};
}

const SkillManager::Hands& SkillManager::GetHands() const {
    // This cache is only as fresh as the change count: a change of equipment that doesn't raise
    // the count stays unseen here.
    if (m_hands.changeCount != GetChangeCount()) CollectWeaponTypes();
    return m_hands;
}

EquipManager_HandState SkillManager::GetHandState() const { return GetHands().state; }

void SkillManager::GetWeaponTypes(Weapon_Type& right, Weapon_Type& left) const {
    right = GetHands().right;
    left = GetHands().left;
}

bool SkillManager::IsRangedWeapon() const {
    const EquipManager_HandState state = GetHandState();
    // Depends on the order of the enumeration: any state placed between `Staff` and `Ranged2h`
    // counts as ranged, while `DualRanged` has to be tested by itself.
    return (state >= EquipManager_HandState::Staff && state <= EquipManager_HandState::Ranged2h) ||
           state == EquipManager_HandState::DualRanged;
}

Skill_RangeProfile SkillManager::GetWeaponRangeProfile() const {
    return IsRangedWeapon() ? Skill_RangeProfile::Long : Skill_RangeProfile::Melee;
}

unsigned SkillManager::GetRightHandWeapon() const {
    return m_combatManager ? m_combatManager->GetRightHandWeapon() : 0;
}
unsigned SkillManager::GetLeftHandWeapon() const { return m_combatManager ? m_combatManager->GetLeftHandWeapon() : 0; }
unsigned SkillManager::GetArmorId() const { return m_combatManager ? m_combatManager->GetEquipmentArmorId() : 0; }

bool SkillManager::IsLeftHandWeapon() const {
    const Weapon* weapon = ObjectManager::GetObject<Weapon>(GetLeftHandWeapon());
    // A weapon object in the left hand is not enough; it must also be able to strike.
    return weapon && weapon->CanStrike();
}

float SkillManager::GetCurrentMana() const { return m_parent->GetCurrentMana(); }
void SkillManager::SubtractMana(float amount) { m_parent->SubtractMana(amount); }
void SkillManager::SubtractLife(float amount, const PlayStatsDamageType& type) {
    m_parent->SubtractLife(amount, type, /*force=*/false, /*mayGib=*/false);
}
// Slows can bring a speed to 0 or below, but an animation or an interval with speed 0 runs at normal speed.
static float GetSpeedInUse(float speed) { return std::max(speed, 0.01f); }

// A speed of -0.3 becomes 0.01, while 1.2 passes unchanged.
float SkillManager::GetAttackSpeed() const { return GetSpeedInUse(m_parent->GetAttackSpeed()); }
float SkillManager::GetSpellCastSpeed() const { return GetSpeedInUse(m_parent->GetSpellCastSpeed()); }
// The base class notes the change first, then the skills are woken: positions in the active list
// may have shifted, and a resting skill may have something to do again. The character is tested
// because a change can be noted before `Initialize`.
void SkillManager::NoteChange() {
    SkillManagerBase::NoteChange();
    WakeSkills();
    if (m_parent) m_parent->GetBio().AttributesHaveChanged();
}
void SkillManager::ForceSpeedUpdate() {
    if (m_parent) m_parent->ForceSpeedUpdate();
}
bool SkillManager::IsSpeedUpdateNeeded() { return std::exchange(m_isSpeedUpdateNeeded, false); }
void SkillManager::AllowDualWieldWeapons(EquipmentHandTypes types) {
    if (m_parent) m_parent->AllowDualWieldWeapons(types);
}
float SkillManager::CalculateOffensiveAbility(float value) const {
    return m_combatManager->DesignerCalculateOffensiveAbility(value);
}
float SkillManager::GetTotalSkillAttribute(SkillAttributeType type, bool withChance) const {
    // Reads totals that were summed up earlier; nothing is collected from the skills here.
    return m_skillAttributes.GetValue(type, withChance);
}

// --- Visual effects of skills on the character -----------------------------------------------------------------------

void SkillManager::AddWeaponEnchantment(unsigned sourceId, const std::string& name) {
    // The equipment shows one enchantment at a time, so the list remembers the earlier ones for
    // when the newest ends.
    m_weaponEnchantments.push_back({sourceId, name});
    m_combatManager->GetEquipManager().SetWeaponEnchantment(name);
}

void SkillManager::RemoveWeaponEnchantment(unsigned sourceId) {
    // Drops every entry of that source, and leaves the weapon's look alone if there was none. With
    // A added before B, removing B brings A back, while removing A sets B once more.
    if (std::erase_if(m_weaponEnchantments, [&](const auto& each) { return each.sourceId == sourceId; }) == 0) return;
    m_combatManager->GetEquipManager().SetWeaponEnchantment(
        m_weaponEnchantments.empty() ? std::string() : m_weaponEnchantments.back().name);
}

// A skill that already has paks gets those restarted by switching them off and on, and the names
// are ignored. New paks are made only for a skill without any, so repeated calls don't pile up
// effects.
void SkillManager::AddCharFxPak(unsigned skillId, const std::vector<std::string>& names) {
    bool isThere = false;
    for (const auto& pak : m_fxPaks) {
        if (pak->GetSkillId() != skillId) continue;
        pak->Enable(false);
        pak->Enable(true);
        isThere = true;
    }
    if (isThere) return;
    for (const std::string& name : names) {
        if (name.empty()) continue;
        CharFxPak& pak = *m_fxPaks.emplace_back(std::make_unique<CharFxPak>());
        pak.LoadFromDatabase(name);
        // Parent and skill id are set before the pak is initialized and enabled; the skill id is
        // also what `RemoveCharFxPak` finds it by.
        pak.SetParent(m_parent->GetObjectId());
        pak.SetSkillId(skillId);
        pak.PreLoad();
        pak.InitializeFxPak();
        pak.Enable(true);
    }
}

void SkillManager::RemoveCharFxPak(unsigned skillId) {
    // Erasing the unique pointer destroys the pak, so no pointer to it may be kept elsewhere.
    std::erase_if(m_fxPaks, [&](const auto& pak) { return pak->GetSkillId() == skillId; });
}

void SkillManager::CreateFxPak(const std::string& record, const WorldCoords& coords, bool fast) {
    // Coordinates without a region give no place in the world to put the effect.
    if (record.empty() || !coords.GetRegion()) return;
    FxPak* pak = ObjectManager::CreateObjectFromFile<FxPak>(record);
    if (!pak) return;
    if (!m_parentIsMonster) pak->SetPlayerId(m_parent->GetObjectId());
    // Works on a copy, so that the effect stands unrotated while the caller's coordinates stay as
    // they are.
    WorldCoords upright = coords;
    upright.ClearRotation();
    if (fast)
        gGameEngine->FastSpawnEntity(pak, upright);
    else
        gEngine->GetWorld()->AddEntity(pak, upright, true);
}

// --- Making skills ---------------------------------------------------------------------------------------------------

unsigned SkillManager::LoadDefaultSkills() {
    // These skills skip `LinkSkill`, so they get no mastery or parent, and the weapon pool attack
    // is not entered in the weapon pool here.
    for (const auto& [kind, record] : kDefaultSkills) {
        Skill* skill = kind == DefaultSkill::WeaponPoolAttack
                           ? ObjectManager::CreateObjectFromFile<Skill_WPAttack>(record)
                           : ObjectManager::CreateObjectFromFile<Skill>(record);
        // A skill that fails leaves its slot at 0 and uses up no number, so those after it move
        // down by one. If the list was full, `AddToSkillList` has already destroyed the skill.
        if (!skill || !AddToSkillList(*skill)) continue;
        m_defaultSkills[static_cast<int>(kind)] = skill->GetObjectId();
        // The kick gets a reference number like the others but is kept out of the list for the
        // user interface.
        if (kind != DefaultSkill::Kick) m_uiSkills.push_back(skill->GetObjectId());
        skill->SetSkillLevel(1);
    }
    // Is 0 if the weapon attack could not be loaded.
    return GetDefaultSkillId(DefaultSkill::WeaponAttack);
}

void SkillManager::LoadSkills(const std::string& record, unsigned count, bool withTypes) {
    if (!record.empty()) LoadSkills(ObjectManager::GetLoadTable(record), count, withTypes);
}

void SkillManager::LoadSkills(const LoadTable& record, unsigned count, bool withTypes) {
    // A count above the limit loads nothing at all, not the first 500.
    if (count > kMaxLoadedSkills) return;
    // Carried through the loop: `LinkSkill` updates them, so the order of the entries decides what
    // belongs to what.
    unsigned masteryId = 0, parentId = 0;
    for (unsigned i = 1; i <= count; ++i) {
        const std::string number = std::to_string(i);
        const std::string name = ReadNumbered(record, "skillName", i);
        // A gap ends the list: with names 1, 2 and 4, the fourth is not read.
        if (name.empty()) return;
        const Skill_Operation operation = withTypes
                                              ? ReadWord(record.GetString("skillType" + number),
                                                         {"", "Skill", "Passive", "Effect"}, Skill_Operation::Skill)
                                              : Skill_Operation::None;
        // `CreateSkill` reads this flag, so it is raised for this entry and lowered again after
        // it.
        if (operation == Skill_Operation::Effect) m_hidesSkillsFromUI = true;
        unsigned level = 0;
        // A skipped entry leaves both ids as they were, so modifiers listed after it are linked to
        // the last skill that did load.
        if (EvaluateLevel(record.GetString("skillLevel" + number), name, level))
            CreateAndLoadSkill(name.c_str(), level, operation, masteryId, parentId);
        if (withTypes) m_hidesSkillsFromUI = false;
    }
}

// Turns the record's equation into a level. A missing or malformed equation is logged and returns
// false with `level` untouched, which is different from a valid equation that gives 0: that skill
// is created, but without a level.
bool SkillManager::EvaluateLevel(const std::string& formula, const std::string& skillName, unsigned& level) const {
    if (formula.empty()) {
        gEngine->Log(kLogFailure, "SkillManager: No equation set for skill %s", skillName.c_str());
        return false;
    }
    EquationAlgebra equation;
    if (!equation.Compile(formula.c_str())) {
        gEngine->Log(kLogFailure, "SkillManager: Invalid level equation %s for skill %s", formula.c_str(),
                     skillName.c_str());
        return false;
    }
    // Clamped before the cast, since a negative number would become a huge unsigned level. An
    // equation worth the character's level less 10 gives 20 at level 30, and 0 at level 4.
    level = static_cast<unsigned>(std::max(ToInt(equation.Evaluate(*this)), 0));
    return true;
}

// Called back by the equation while `EvaluateLevel` runs. The character's level is read at that
// moment, so the result doesn't follow later level gains by itself. The table is static and
// shared, which is why its functions take the manager as a parameter.
bool SkillManager::ResolveEquationVariable(const char* name, float& value) const {
    static const EquationVariables<SkillManager> s_variables{
        {"gameDifficulty", [](const SkillManager& manager) { return static_cast<float>(manager.m_gameDifficulty); }},
        {"charLevel", [](const SkillManager& manager) { return static_cast<float>(manager.m_parent->GetCharLevel()); }},
    };
    return s_variables.Resolve(*this, name, value);
}

// Only a modifier may be listed under several skills.
void SkillManager::CreateAndLoadSkill(const char* name, unsigned level, Skill_Operation operation, unsigned& masteryId,
                                      unsigned& parentId) {
    // The lookup also finds buffs by name, and yields null for the id 0. A modifier that exists
    // already keeps its level and only gets linked to one more parent; `level` and `operation` are
    // then ignored.
    Skill* skill = ObjectManager::GetObject<Skill>(FindSkillId(name));
    if (!skill)
        skill = CreateSkill(name, level, operation);
    else if (!skill->IsSkillModifier()) {
        gEngine->Log(kLogFailure, "SkillManager::Tried to create duplicate non-modifier skill (%s)", name);
        return;
    }
    if (skill) LinkSkill(*skill, masteryId, parentId);
}

Skill* SkillManager::CreateSkill(const char* name, unsigned level, Skill_Operation operation) {
    Skill* skill = ObjectManager::CreateObjectFromFile<Skill>(name);
    if (!skill) {
        gEngine->Log(kLogFailure, "SkillManager::Unable to create skill (%s) (%s)", name,
                     m_parent->GetObjectName().c_str());
        return nullptr;
    }
    // The skill has been destroyed if this fails, so it must not be touched or returned.
    if (!AddToSkillList(*skill)) return nullptr;
    if (!m_hidesSkillsFromUI) m_uiSkills.push_back(skill->GetObjectId());
    if (m_loadsStaticSkills) skill->SetAsStaticSkill();
    if (m_loadsItemSkills) skill->SetAsItemSkill();
    // Set after `AddToSkillList`, so the skill already has its manager and reference number when
    // its level takes effect.
    skill->SetSkillLevel(level);
    if (level != 0 && !m_parentIsMonster) m_givenSkills.push_back(skill);
    skill->SetSkillOperation(operation);
    return skill;
}

// A skill's index in the list is its reference number, so the list must not grow into the range of the item skills.
bool SkillManager::AddToSkillList(Skill& skill) {
    // The last number handed out is 4095; 4096 already means the first item skill. Testing for
    // equality is enough because the list grows by one at a time here.
    if (m_skills.size() == kItemReferences) {
        gEngine->Log(kLogFailure, "SkillManager: No room for skill %s", skill.GetObjectName().c_str());
        ObjectManager::DestroyObject(&skill);
        return false;
    }
    skill.SetManager(this);
    // Must be read before the push, while the size is still the index that the skill is about to
    // get.
    skill.SetReferenceNumber(static_cast<unsigned>(m_skills.size()));
    m_skills.push_back(&skill);
    // Does nothing if the name is taken, so a lookup keeps finding the first skill. The key
    // doesn't copy the name, so the entry must not outlive the skill.
    m_skillsByName.try_emplace(skill.GetObjectName(), &skill);
    return true;
}

// Works through the order of the record. For mastery M, skill A, modifier X and skill B, A and B
// get mastery M, X gets M as mastery and A as base, and A lists X as its modifier. A modifier or
// secondary skill leaves `parentId` alone, so several in a row share one parent.
void SkillManager::LinkSkill(Skill& skill, unsigned& masteryId, unsigned& parentId) {
    const unsigned id = skill.GetObjectId();
    if (skill.IsSkillTheMasterySkill()) {
        masteryId = id;
        // Keeps a modifier listed right after a mastery from being tied to the last skill of the
        // previous one.
        parentId = 0;
        return;
    }
    skill.AddMastery(masteryId);
    const bool isModifier = skill.IsSkillModifier();
    if (isModifier || DynamicCast<SkillSecondary>(&skill)) {
        skill.AddBaseSkill(parentId);
        Skill* parent = ObjectManager::GetObject<Skill>(parentId);
        // The parent is told too, so the link can be followed from both ends. With no parent yet,
        // only the call above is made.
        if (parent) isModifier ? parent->AddModifier(id) : parent->AddSecondarySkill(id);
        return;
    }
    AddToWeaponPool(skill);
    parentId = id;
}

// The machines draw strikes with a common seed, so the pool has the same order on each.
void SkillManager::AddToWeaponPool(Skill& skill) {
    if (!DynamicCast<Skill_WPAttack>(&skill)) return;
    // Expects the pool to be sorted already. With numbers 3 and 9 in it, a skill numbered 5 goes
    // between them.
    const auto place =
        std::ranges::upper_bound(m_weaponPoolSkills, skill.GetReferenceNumber(), {}, &Skill::GetReferenceNumber);
    m_weaponPoolSkills.insert(place, &skill);
}

void SkillManager::IncrementSkill(unsigned skillId, unsigned amount) {
    if (Skill* skill = ObjectManager::GetObject<Skill>(skillId)) skill->IncrementSkillLevel(amount);
}

void SkillManager::RecalculateSkills() {
    // Sets the level that the skill already has, so that whatever `SetSkillLevel` derives from it
    // is worked out anew. Buffs are not included.
    const auto applyLevel = [](Skill& skill) { skill.SetSkillLevel(static_cast<unsigned>(skill.GetSkillLevel())); };
    ForEachSkillOf(m_skills, applyLevel);
    ForEachSkillOf(m_itemSkills, applyLevel);
}

// --- The active list -------------------------------------------------------------------------------------------------

bool SkillManager::IsOnActiveList(const Skill* skill) const {
    return std::ranges::find(m_activeSkills, skill) != m_activeSkills.end();
}

void SkillManager::AddToActiveList(Skill* skill) {
    // Also guards against a second `Install` of the same skill.
    if (IsOnActiveList(skill)) return;
    m_activeSkills.push_back(skill);
    // The list and the change count are up to date before `Install` runs, so code called from
    // there already sees the skill as active.
    NoteChange();
    skill->Install(m_parent);
}

void SkillManager::RemoveFromActiveList(Skill* skill) {
    // The skill leaves the list before `UnInstall`, so a nested call for it ends here instead of
    // uninstalling it twice.
    if (std::erase(m_activeSkills, skill) == 0) return;
    NoteChange();
    skill->UnInstall(m_parent);
}

// --- Finding skills --------------------------------------------------------------------------------------------------

unsigned SkillManager::FindSkillId(const char* recordName) const {
    // Learned and default skills win over a buff of the same name. Item skills are not searched.
    const auto skill = m_skillsByName.find(std::string_view(recordName));
    if (skill != m_skillsByName.end()) return skill->second->GetObjectId();
    const auto buff = m_buffs.find(std::string_view(recordName));
    return buff != m_buffs.end() ? buff->second.buff->GetObjectId() : 0;
}

unsigned SkillManager::GetSkillReferenceNumber(unsigned skillId) const {
    const Skill* skill = ObjectManager::GetObject<Skill>(skillId);
    const unsigned reference = skill ? skill->GetReferenceNumber() : kNoSkillReference;
    // The number is looked up again and must lead back to the same id. A skill of another
    // character with number 7, say, would otherwise be taken for this character's own number 7.
    return skill && GetSkillIdFromReference(reference) == skillId ? reference : kNoSkillReference;
}

unsigned SkillManager::GetSkillIdFromReference(unsigned reference) const {
    const auto idOf = [reference](const std::vector<Skill*>& skills, unsigned first) {
        // The index within one list: 4098 less 4096 is 2, the third item skill. An index past the
        // end gives 0, so a stale number from another machine finds nothing.
        const unsigned place = reference - first;
        return place < skills.size() ? skills[place]->GetObjectId() : 0;
    };
    // The ranges are tested in ascending order, so each subtraction below starts from a number
    // that is at least the first of its list and can't wrap around.
    if (reference < kItemReferences) return idOf(m_skills, 0);
    if (reference < kAutoCastReferences) return idOf(m_itemSkills, kItemReferences);
    const unsigned place = reference - kAutoCastReferences;
    return place < m_autoCastSkills.size() ? m_autoCastSkills[place].skill->GetObjectId() : 0;
}

bool SkillManager::IsSkillValidForUse(unsigned skillId, bool force) const {
    const Skill* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!skill) return false;
    const bool hasLevel = skill->GetCurrentLevel() != 0;
    // An active skill needs a level even with `force`, which only excuses item skills that have
    // none.
    if (IsOnActiveList(skill)) return hasLevel;
    return (force || hasLevel) && std::ranges::find(m_itemSkills, skill) != m_itemSkills.end();
}

unsigned SkillManager::GetDefaultSkillId(DefaultSkill kind) const {
    const auto index = static_cast<unsigned>(kind);
    // The cast to unsigned turns a negative kind into a large index, so one comparison covers both
    // ends of the array.
    return index < kNumDefaultSkills ? m_defaultSkills[index] : 0;
}

bool SkillManager::IsDefaultSkill(unsigned skillId) const {
    return std::ranges::find(m_defaultSkills, skillId) != std::end(m_defaultSkills);
}

void SkillManager::GetActiveSkillList(std::vector<unsigned>& out) const {
    // Appends to `out` without clearing it. Item skills are included whatever their level, so a
    // caller that wants to use one still has to check it with `IsSkillValidForUse`.
    for (const auto* skills : {&m_activeSkills, &m_itemSkills}) {
        for (const Skill* skill : *skills) out.push_back(skill->GetObjectId());
    }
}

}  // namespace GAME
