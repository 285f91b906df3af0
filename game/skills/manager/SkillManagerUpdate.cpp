/*
 * Drives a character's skills through each frame and passes on to them starts, animation events,
 * incoming commands, hits, death and cooldowns. Update refreshes the shared attributes, updates
 * active skills, buffs and item skills, and then redoes whatever depends on the change count.
 * Calls from outside name a skill by reference number, which is turned into an object id and
 * looked up anew, so a skill that is gone is ignored. The ForEach walks go over a copy of the
 * list, so a skill may change the list while it is being walked. Auto-cast skills get reference
 * numbers of their own, while their controllers live in the services object.
 */
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/Prefetch.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/activated/SkillActivatedBuff.h"
#include "game/skills/manager/SkillManagerWalks.h"
#include "game/skills/manager/SkillServices_Character.h"
#include "game/world/Prop.h"

namespace GAME {

// --- The frame -------------------------------------------------------------------------------------------------------

void SkillManager::Update(int elapsedMs) {
    // Comes first, so that a changed mana cost reduction is noted before UpdateActiveSkills takes
    // its change count and lets skills rest by the mana they need.
    RefreshSkillAttributes();

    UpdateActiveSkills(elapsedMs);
    const auto update = [&](Skill& skill) { skill.Update(*m_parent, elapsedMs); };
    ForEachBuff(update);
    ForEachSkillOf(m_itemSkills, update);
    // Waits until skills and buffs have updated, so that the changes they made in this frame are
    // included. While the count stands still, the old sums remain valid.
    if (m_summedChangeCount != GetChangeCount()) SumUpSkills();

    AgeStoredCooldowns(elapsedMs);
    if (m_services) m_services->Update(elapsedMs);
}

// A skill that spends mana or summons a pet in its update wakes the skills after it in the same frame.
void SkillManager::UpdateActiveSkills(int elapsedMs) {
    // Mana may have dropped or a pet may have appeared since the last frame. The resting skills
    // must then wake before the walk, which would otherwise pass over them.
    if (!AllowsRest()) WakeSkills();
    const unsigned changeCount = GetChangeCount();
    ForEachAwakeSkill([&](Skill& skill, size_t place) {
        skill.Update(*m_parent, elapsedMs);
        // A skill may rest only if nothing has changed since the walk began. After a change the
        // list can differ from the walked copy, and `place` might then mark a different skill, so
        // the skills that follow wait for a later frame.
        if (GetChangeCount() == changeCount && skill.MayRest()) m_rest.Add(place, skill.GetNeededMana());
        if (!AllowsRest()) WakeSkills();
    });
}

// Only monsters' skills rest: players are few, and the interface also reads and changes their skills.
bool SkillManager::AllowsRest() const {
    // The resting skills share one mana limit, the largest need among them. With needs of 20 and
    // 35 the limit is 35, so a fall to 30 mana ends the rest of both. With a limit of 0 mana plays
    // no part.
    return m_parentIsMonster && m_parent && m_parent->GetPetPen().IsEmpty() &&
           (m_rest.neededMana <= 0 || GetCurrentMana() >= m_rest.neededMana);
}

void SkillManager::Rest::Add(size_t place, float mana) {
    // Refusing a place that is already marked keeps `count` equal to the number of set bits, which
    // ForEachAwakeSkill compares with the list's size to skip the whole walk. A place beyond the
    // bit set is refused as well, so that skill just stays awake; a shift of a 64-bit value by 64
    // or more would be undefined.
    if (place >= kNumPlaces || Has(place)) return;
    places |= uint64_t{1} << place;
    ++count;
    neededMana = std::max(neededMana, mana);
}

std::vector<Skill*> SkillManager::GetRestingSkills() const {
    std::vector<Skill*> resting;
    // The list comes out empty when rest is no longer allowed, even if places are still marked,
    // because the next UpdateActiveSkills would wake those skills anyway.
    for (size_t place = 0; place < m_activeSkills.size() && AllowsRest(); ++place) {
        if (m_rest.Has(place)) resting.push_back(m_activeSkills[place]);
    }
    return resting;
}

// Attributes with a chance are rerolled every frame; the others are cached until something changes. A new mana cost
// reduction counts as a change, because the mana that skills need depends on it.
void SkillManager::RefreshSkillAttributes() {
    const bool isBioDue =
        m_parent && m_parent->GetBio().IsRebuildDue();  // a pet bonus or the difficulty tells only the bio
    if (m_skillAttributesChangeCount == GetChangeCount() && !isBioDue && !m_skillAttributes.HasChances()) return;
    // Read before Clear, which would wipe the value that the new one is compared with.
    const float manaBefore = m_skillAttributes.GetValue(SkillAttributeType::ManaCostReduction, false);
    m_skillAttributes.Clear();
    CollectAvailableSkillAttributes(m_skillAttributes);
    if (m_skillAttributes.GetValue(SkillAttributeType::ManaCostReduction, false) != manaBefore) NoteChange();
    // Stored after NoteChange, so that the refresh doesn't take its own change for a new one and
    // rebuild everything again in the next frame.
    m_skillAttributesChangeCount = GetChangeCount();
}

// Sums up which kinds of dual wielding the skills allow, and what the active self buffs cost.
void SkillManager::SumUpSkills() {
    // Stored before the summing, so that a change noted from here on, including any that follows
    // from AllowDualWieldWeapons at the end, leads to a new sum in the next Update.
    m_summedChangeCount = GetChangeCount();
    m_activeLifeCost = m_activeManaCost = 0;
    EquipmentHandTypes dualWieldTypes = EquipmentHandTypes::None;
    for (const auto* skills : {&m_activeSkills, &m_itemSkills}) {
        for (const Skill* skill : *skills) {
            dualWieldTypes |= skill->AllowDualWieldWeapons();
            // Every listed skill has its say on dual wielding, but only an active self buff adds
            // to the costs. They start from zero each time, so a buff that was switched off drops
            // out by itself.
            if (!skill->GetActiveState().active || !DynamicCast<SkillActivatedBuffSelf>(skill)) continue;
            const SkillProfile_Modifiers numbers = skill->GetModifierSum();
            m_activeLifeCost += numbers.activeLifeCost;
            m_activeManaCost += numbers.activeManaCost;
        }
    }
    // The exchange stores the new kinds and returns the old ones, so the call is made only when
    // the two differ.
    if (dualWieldTypes != std::exchange(m_dualWieldTypes, dualWieldTypes)) AllowDualWieldWeapons(dualWieldTypes);
}

// Adds the manager's own members, its services, each buff with its map node, and the awake skills.
// Resting skills are left out because UpdateActiveSkills doesn't touch them.
void SkillManager::AddToFootprint(Footprint& footprint) const {
    footprint.AddMembers(*this, m_skillAttributes);
    footprint.Add(m_services.get(), sizeof(SkillServices_Character));
    for (const auto& [name, entry] : m_buffs) {
        footprint.Add(reinterpret_cast<const char*>(&name) - 1, 1);  // the links of the map's node lie before its key
        footprint.Add(&entry.buff);
        entry.buff->AddToFootprint(footprint);
    }
    // With all skills at rest, ForEachAwakeSkill returns before it reads the list's elements, so
    // the array is left out too.
    if (m_rest.count == m_activeSkills.size()) return;
    footprint.Add(m_activeSkills.data(), m_activeSkills.size() * sizeof(Skill*));
    for (size_t place = 0; place < m_activeSkills.size(); ++place) {
        if (!m_rest.Has(place)) m_activeSkills[place]->AddToFootprint(footprint);
    }
}

// Resting skills aren't told about the movement. Item skills have no places in m_rest, so they are
// always told.
void SkillManager::Moved() {
    ForEachAwakeSkill([](Skill& skill, size_t) { skill.OnMoved(); });
    ForEachSkillOf(m_itemSkills, [](Skill& skill) { skill.OnMoved(); });
}

void SkillManager::PrefetchMoved() const { PrefetchMembers(m_rest, m_itemSkills); }

// Resting skills take part here, because ForEachSkillOf leaves out only destroyed ones.
void SkillManager::UpdatePets() {
    ForEachSkillOf(m_activeSkills, [](Skill& skill) { skill.PreLoadPet(); });
    ForEachSkillOf(m_itemSkills, [](Skill& skill) { skill.PreLoadPet(); });
}

// --- Starting a skill ------------------------------------------------------------------------------------------------

bool SkillManager::StartSkill(unsigned reference, unsigned targetId, const WorldVec3& target, unsigned seed,
                              const TargetLeadingData& leading) {
    auto* skill = ObjectManager::GetObject<SkillActivated>(GetSkillIdFromReference(reference));
    if (!skill) return false;
    // StartSkill records only channeled skills in m_runningSkill. If the ids match, the same
    // channel is being started again, so it is neither stopped first nor counted as another use.
    const bool isRunning = m_runningSkill == skill->GetObjectId();
    if (!isRunning) {
        // The id is cleared before StopSkill, so code that runs during the stop no longer finds a
        // running skill. The old channel ends even if the new skill turns out to be disabled or
        // its animation fails.
        auto* running = ObjectManager::GetObject<Skill>(std::exchange(m_runningSkill, 0));
        if (running && running->IsRunning()) running->StopSkill(*m_parent);
    }
    if (!skill->MayBegin()) {
        gEngine->Log(kLogDetail, "Skill is disabled!");
        return false;
    }
    if (!skill->StartAction(*m_parent, targetId, target, seed, leading)) {
        gEngine->Log(kLogInvalid, "Animation failed to start in SkillManager::StartSkill - %s %s",
                     m_parent->GetObjectName().c_str(), skill->GetObjectName().c_str());
        return false;
    }
    // Each start counts its hits afresh. The count matters later, because only the command that
    // carries hit number 1 makes the skill charge.
    skill->ClearHitIteration();
    if (!isRunning) m_parent->GetPlayStats().SkillUsed(skill->GetObjectName());
    // A skill that isn't channeled leaves 0 here, so IsRunningSkill is false and GetTargetType
    // gives None during an ordinary attack.
    m_runningSkill = skill->IsChanneled() ? skill->GetObjectId() : 0;
    return true;
}

// An `end` of 0 begins the warm-up and returns the result of that. Any other value ends it and
// returns false, as does a reference that leads to no activated skill.
bool SkillManager::SkillWarmUp(unsigned reference, unsigned end) {
    auto* skill = ObjectManager::GetObject<SkillActivated>(GetSkillIdFromReference(reference));
    if (!skill) return false;
    if (end == 0) return skill->WarmUpStart(*m_parent);
    skill->WarmUpEnd(*m_parent);
    return false;
}

bool SkillManager::IsRunningSkill() const {
    const auto* running = ObjectManager::GetObject<Skill>(m_runningSkill);
    return running && running->IsRunning();
}

SkillTargetType SkillManager::GetTargetType() const {
    const auto* running = ObjectManager::GetObject<SkillActivated>(m_runningSkill);
    return running ? running->GetTargetType() : SkillTargetType::None;
}

// A character can have only one exclusive skill active at a time.
void SkillManager::SetExclusiveSkill(unsigned skillId) {
    // Without this check, a skill that claims the place it already holds would stop itself.
    if (skillId == m_exclusiveSkill) return;
    auto* before = ObjectManager::GetObject<Skill>(std::exchange(m_exclusiveSkill, skillId));
    if (before) before->StopSkill(*m_parent);
}

// --- Animation events ------------------------------------------------------------------------------------------------

namespace {

// What a handler needs to know about one animation event. It holds references to the caller's
// arguments, so it is valid only during the handler's call and must not be stored.
struct ClipEvent {
    Character& owner;
    const Name& name;
    unsigned targetId;
    const WorldVec3& target;
};
using ClipEventHandler = void (*)(SkillActivated&, const ClipEvent&);

void Swipe(SkillActivated& skill, const ClipEvent& event) {
    skill.SwipeAction(event.owner, event.name, event.targetId, event.target);
}

// A target that has left through a portal since the attack began escapes it, unless the attacker has come along. The
// attack then goes to the target's former place.
bool HasEscaped(const ClipEvent& event) {
    const auto* target = ObjectManager::GetObject<Entity>(event.targetId);
    // A target that no longer exists doesn't count as escaped, so Hit passes its id on unchanged.
    return target && HasLeftThroughPortal(*target, event.target) &&
           HasLeftThroughPortal(*target, event.owner.GetCoords());
}

// A player turns to the clicked target at once, because a fast attack leaves no time for turning.
void Hit(SkillActivated& skill, const ClipEvent& event) {
    constexpr int kAtOnce = 10000;  // ms of turning
    if (DynamicCast<Player>(&event.owner) && !skill.IsChanneled()) event.owner.RotateTowardsTarget(kAtOnce);
    // The count rises before HitAction, so that a result or projectile announced during the hit
    // can carry this hit's number. EndHit must come after HitAction for the same reason: it closes
    // the hit.
    skill.IncHitIteration();
    const bool hasEscaped = !skill.IsChanneled() && HasEscaped(event);
    skill.HitAction(event.owner, event.name, hasEscaped ? 0 : event.targetId, event.target);
    skill.EndHit();
}

using PropGetter = Prop* (Skill::*)() const;

// The getter is a template argument and not a captured value, so each instance is an ordinary
// function that fits the ClipEventHandler pointer in the table. The other prop and effect handlers
// work the same way.
template <PropGetter GetProp>
void AddProp(SkillActivated& skill, const ClipEvent& event) {
    event.owner.AddEquipmentProp((skill.*GetProp)());
}

template <PropGetter GetProp>
void HideProp(SkillActivated& skill, const ClipEvent&) {
    if (Prop* prop = (skill.*GetProp)()) prop->SetVisibility(false);
}

// Detaches the prop and makes it visible again for its next use.
void TakeAway(Character& owner, Prop* prop) {
    if (!prop) return;
    owner.RemoveEquipmentProp(prop->GetObjectId());
    prop->SetVisibility(true);
}

template <PropGetter GetProp>
void RemoveProp(SkillActivated& skill, const ClipEvent& event) {
    TakeAway(event.owner, (skill.*GetProp)());
}

template <void (Skill::*ShowEffect)(Character&, bool), bool isOn>
void Effect(SkillActivated& skill, const ClipEvent& event) {
    (skill.*ShowEffect)(event.owner, isOn);
}

ClipEventHandler FindHandler(const Name& event) {
    // Built once, at the first call. Several names may share a handler: SkillPropAdd and
    // SkillProp1Add both add the first prop. `End` isn't listed because its result must go back to
    // the caller, and handlers return nothing.
    static const std::unordered_map<Name, ClipEventHandler> s_handlers{
        {"Swipe", Swipe},
        {"SwipeRight", Swipe},
        {"SwipeLeft", Swipe},
        {"SwipeBoth", Swipe},
        {"Hit", Hit},
        {"RightHandHit", Hit},
        {"LeftHandHit", Hit},
        {"FootHit", Hit},
        {"SpecialHit01", Hit},
        {"SpecialHit02", Hit},
        {"SpecialHit03", Hit},
        {"SpecialHit04", Hit},
        {"SkillSound1", [](auto& skill, const auto& event) { skill.PlaySkillSound1(event.owner.GetCoords()); }},
        {"SkillSound2", [](auto& skill, const auto& event) { skill.PlaySkillSound2(event.owner.GetCoords()); }},
        {"SkillPropAdd", AddProp<&Skill::GetProp1>},
        {"SkillProp1Add", AddProp<&Skill::GetProp1>},
        {"SkillProp2Add", AddProp<&Skill::GetProp2>},
        {"SkillPropHide", HideProp<&Skill::GetProp1>},
        {"SkillProp1Hide", HideProp<&Skill::GetProp1>},
        {"SkillProp2Hide", HideProp<&Skill::GetProp2>},
        {"SkillPropRemove", RemoveProp<&Skill::GetProp1>},
        {"SkillProp1Remove", RemoveProp<&Skill::GetProp1>},
        {"SkillProp2Remove", RemoveProp<&Skill::GetProp2>},
        {"PS1Start", Effect<&Skill::ParticleEffect1, true>},
        {"PS1End", Effect<&Skill::ParticleEffect1, false>},
        {"PS2Start", Effect<&Skill::ParticleEffect2, true>},
        {"PS2End", Effect<&Skill::ParticleEffect2, false>},
        {"PS3Start", Effect<&Skill::ParticleEffect3, true>},
        {"PS3End", Effect<&Skill::ParticleEffect3, false>},
    };
    const auto handler = s_handlers.find(event);
    // Null means that the event has no handler, and the callback then ignores it.
    return handler == s_handlers.end() ? nullptr : handler->second;
}

}  // namespace

bool SkillManager::HandleSkillAnimationCallback(const Name& event, unsigned reference, unsigned targetId,
                                                const WorldVec3& target) {
    static const Name s_end = "End";
    auto* skill = ObjectManager::GetObject<SkillActivated>(GetSkillIdFromReference(reference));
    if (!skill) return false;
    // Only this event can return true. It is passed on even if the skill has been uninstalled
    // meanwhile, so an action that began earlier still gets its end.
    if (event == s_end) return skill->EndAction(*m_parent);
    const ClipEventHandler handle = FindHandler(event);
    // Comparing the function pointers covers all names of a swipe or hit at once, from SwipeLeft
    // to FootHit.
    const bool wouldStart = handle == Swipe || handle == Hit;
    // An uninstalled skill may no longer strike, but its other events still run, so that a clip
    // that is already playing can remove its props and switch off its effects.
    if (handle && !(wouldStart && skill->IsUninstalled())) handle(*skill, {*m_parent, event, targetId, target});
    return false;
}

void SkillManager::CancelSkillAction(unsigned reference) {
    auto* skill = ObjectManager::GetObject<SkillActivated>(GetSkillIdFromReference(reference));
    if (!skill) return;
    // Undoes what the clip's events may have switched on, whether or not it got that far: the
    // three effects are turned off, and both props are detached and made visible again. A skill
    // without props is fine, because TakeAway ignores null.
    skill->ParticleEffect1(*m_parent, false);
    skill->ParticleEffect2(*m_parent, false);
    skill->ParticleEffect3(*m_parent, false);
    TakeAway(*m_parent, skill->GetProp1());
    TakeAway(*m_parent, skill->GetProp2());
    skill->Cancel(*m_parent);
}

// --- Incoming commands -----------------------------------------------------------------------------------------------

// Null for a skill that was unlearned while a command for it was on its way: nothing would end what the command starts.
Skill* SkillManager::GetSkillToRun(unsigned reference) const {
    auto* skill = ObjectManager::GetObject<Skill>(GetSkillIdFromReference(reference));
    return skill && !skill->IsUninstalled() ? skill : nullptr;
}

void SkillManager::SkillTargetResult(unsigned reference, const std::vector<unsigned>& targets, const AttackInfo& info,
                                     int hitIteration) {
    Skill* skill = GetSkillToRun(reference);
    if (!skill) return;
    skill->TargetResult(*m_parent, targets, info);
    // One use is charged once, however often it hits: of three results numbered 1, 2 and 3, only
    // the first charges. CreateProjectile follows the same rule.
    if (hitIteration == 1) skill->Charge();
    EndWhatTheDeadStarted();
}

void SkillManager::CreateProjectile(unsigned reference, unsigned weapon1, unsigned weapon2, const WorldCoords& launch,
                                    unsigned targetId, const WorldVec3& aimPoint, unsigned projectileId, unsigned seed,
                                    int hitIteration) {
    Skill* skill = GetSkillToRun(reference);
    if (!skill) return;
    if (hitIteration == 1) skill->Charge();
    skill->CreateProjectile(*m_parent, launch, targetId, aimPoint, weapon1, weapon2, projectileId, seed);
}

void SkillManager::SkillSpawnObject(unsigned reference, unsigned weapon1, unsigned weapon2, const WorldCoords& origin,
                                    unsigned targetId, const std::vector<WorldCoords>& places,
                                    const std::vector<unsigned>& ids, unsigned seed) {
    Skill* skill = GetSkillToRun(reference);
    if (!skill) return;
    skill->SkillSpawnObject(*m_parent, origin, targetId, places, ids, weapon1, weapon2, seed);
    EndWhatTheDeadStarted();
}

void SkillManager::SkillStateUpdateCommand(unsigned reference, const SkillState& state) {
    // Looked up directly and not through GetSkillToRun, so an uninstalled skill that still exists
    // does receive this state, unlike the active state below.
    auto* skill = ObjectManager::GetObject<Skill>(GetSkillIdFromReference(reference));
    if (skill) skill->ReceiveStateUpdate(state, false);
}

void SkillManager::SkillActiveStateUpdateCommand(unsigned reference, const SkillActiveState& state) {
    Skill* skill = GetSkillToRun(reference);
    if (skill) skill->ReceiveActiveUpdate(*m_parent, state, false);
}

// --- What happens to the character -----------------------------------------------------------------------------------

void SkillManager::UnderAttack(const ParametersCombat& attack) {
    // An active skill reacts only if it reports itself as on-hit active, whereas an item skill
    // needs nothing more than a level above 0.
    ForEachSkillOf(m_activeSkills, [&](Skill& skill) {
        if (skill.IsSkillOnHitActive()) skill.OnHitActivation(*m_parent, attack);
    });
    ForEachSkillOf(m_itemSkills, [&](Skill& skill) {
        if (skill.GetCurrentLevel() != 0) skill.OnHitActivation(*m_parent, attack);
    });
}

void SkillManager::ImDead() {
    const auto actOnDeath = [this](Skill& skill) {
        if (auto* onDeath = DynamicCast<SkillOnDeath>(&skill)) onDeath->ActivateOnDeathNow(*m_parent);
    };
    // The controllers hear of the death first, while the skills haven't been stopped and the buffs
    // are still in place.
    if (m_services) m_services->Dead();
    ForEachSkillOf(m_activeSkills, [this](Skill& skill) { skill.StopSkill(*m_parent); });
    RemoveBuffsOfTheDead();
    // Runs after the active skills have stopped and the buffs are gone, so that what an on-death
    // skill starts isn't ended by those steps. It walks m_skills and not just the active list.
    ForEachSkillOf(m_skills, actOnDeath);
    ForEachSkillOf(m_itemSkills, [&](Skill& skill) {
        // The stop must precede the on-death action of the same skill, or it would end what that
        // action has just started.
        skill.StopSkill(*m_parent);
        actOnDeath(skill);
    });
}

void SkillManager::EndRunningEffects() {
    const auto end = [](Skill& skill) { skill.EndRunningEffects(); };
    ForEachSkillOf(m_activeSkills, end);
    ForEachSkillOf(m_itemSkills, end);
}

// A projectile's hit or a late command can start effects after the owner's death, when nothing else ends them.
void SkillManager::EndWhatTheDeadStarted() {
    if (m_parent->GetLifeState() == LifeState::Dead) EndRunningEffects();
}

// --- Cooldowns -------------------------------------------------------------------------------------------------------

void SkillManager::RefreshCooldown(int ms) {
    // Buffs keep their cooldowns here, although ApplyCooldownDamage does reach them.
    ForEachSkillOf(m_activeSkills, [&](Skill& skill) { skill.EndCooldown(ms); });
    ForEachSkillOf(m_itemSkills, [&](Skill& skill) {
        if (!skill.IsItemSkillAuto()) skill.EndCooldown(ms);
    });
}

void SkillManager::ApplyCooldownDamage(float ms) {
    const auto disrupt = [ms](Skill& skill) { skill.ApplyDisruptionCooldownTime(ms); };
    ForEachSkillOf(m_activeSkills, disrupt);
    ForEachBuff(disrupt);
    ForEachSkillOf(m_itemSkills, disrupt);
}

void SkillManager::StoreSkillCooldown(unsigned nameHash, int remainingMs, int totalMs) {
    // Dropping an older entry first keeps at most one per name, so RestoreSkillCooldown can't
    // bring back an outdated one later.
    std::erase_if(m_storedCooldowns, [&](const StoredCooldown& cooldown) { return cooldown.nameHash == nameHash; });
    m_storedCooldowns.push_back({nameHash, remainingMs, totalMs});
}

bool SkillManager::RestoreSkillCooldown(unsigned nameHash, int& remainingMs, int& totalMs) {
    const auto cooldown = std::ranges::find(m_storedCooldowns, nameHash, &StoredCooldown::nameHash);
    // Without an entry both output values stay as the caller set them. An entry that is found is
    // removed, so it can be restored only once.
    if (cooldown == m_storedCooldowns.end()) return false;
    remainingMs = cooldown->remaining;
    totalMs = cooldown->total;
    m_storedCooldowns.erase(cooldown);
    return true;
}

void SkillManager::AgeStoredCooldowns(int elapsedMs) {
    for (StoredCooldown& cooldown : m_storedCooldowns) cooldown.remaining -= elapsedMs;
    // With 500 ms left and frames of 200 ms, an entry goes to 300, 100 and -100 and is dropped in
    // the third frame. A later restore then finds nothing, which means that the cooldown is over.
    std::erase_if(m_storedCooldowns, [](const StoredCooldown& cooldown) { return cooldown.remaining <= 0; });
}

// --- The weapon pool -------------------------------------------------------------------------------------------------

// Each strike is drawn by its weight; the remainder up to 100 goes to the basic attack. The draw has one more outcome
// than the total weight, and the first strike gets it.
unsigned SkillManager::SelectWeaponPoolSkill(RandomUniform& random) const {
    constexpr uint64_t kFullWeight = 100;
    const auto getWeight = [](const Skill* skill) -> uint64_t {
        return skill->GetCurrentLevel() != 0 ? skill->GetChanceWeight(false) : 0;
    };
    uint64_t total = 0;
    for (const Skill* skill : m_weaponPoolSkills) total += getWeight(skill);

    // Weights of 30 and 20 give a draw from 0 to 100: 0 to 30 selects the first strike, 31 to 50
    // the second, and 51 to 100 the basic attack. Weights of 80 and 60 give a draw from 0 to 140,
    // which leaves nothing for the basic attack.
    const uint64_t drawn = random.Next() % (std::max(total, kFullWeight) + 1);
    uint64_t sum = 0;
    for (const Skill* skill : m_weaponPoolSkills) {
        const uint64_t weight = getWeight(skill);
        sum += weight;
        // The weight is checked too, because a draw of 0 would otherwise select a leading strike
        // of weight 0, such as one without a level.
        if (weight != 0 && drawn <= sum) return skill->GetObjectId();
    }
    return GetDefaultSkillId(DefaultSkill::WeaponPoolAttack);
}

// --- Auto-cast skills ------------------------------------------------------------------------------------------------

// The server runs the controllers of auto-casts that come from records. A link that a player has made is known only to
// that player's machine.
void SkillManager::RegisterAutoCastSkill(Skill* owner, Skill* autoSkill, const std::string& controller, bool keep) {
    // Only a skill without a reference number joins the list. The list is sorted by the owner's
    // origin, so the numbers of skills with different owners don't depend on which was registered
    // first. Skills of equal origin keep their order of registration.
    if (GetSkillReferenceNumber(autoSkill->GetObjectId()) == kNoSkillReference) {
        const Origin origin = GetOrigin(*owner);
        const auto place = std::ranges::upper_bound(m_autoCastSkills, origin, {}, &AutoCast::owner);
        m_autoCastSkills.insert(place, {origin, autoSkill});
        NumberAutoCastSkills();
    }
    if (!gGameEngine->IsServerOrSingle()) return;
    MakeServices();
    if (!owner->HasAutocastInDbr() && !owner->IsControllingSkill()) return;

    // A modifier's auto-cast is triggered by the skills that it modifies.
    const std::vector<unsigned>& bases = owner->GetBaseSkills();
    // Without base skills the owner itself is the trigger.
    if (bases.empty())
        m_services->AddAutoCastController(autoSkill->GetObjectId(), controller, owner->GetObjectId(), keep);
    for (const unsigned baseId : bases) {
        m_services->AddAutoCastController(autoSkill->GetObjectId(), controller, baseId, keep);
        keep = true;  // keep the controllers just added for the other base skills
    }
}

void SkillManager::UnregisterAutoCastSkill(Skill* skill) {
    // Done before the search below, because a skill that had its own reference number isn't in the
    // list but can still have controllers.
    if (m_services) m_services->RemoveAutoCastController(skill->GetObjectId());
    const auto place = std::ranges::find(m_autoCastSkills, skill, &AutoCast::skill);
    if (place == m_autoCastSkills.end()) return;
    // RegisterAutoCastSkill recognizes a new skill by this value, so without the reset a later
    // registration wouldn't list it again.
    skill->SetReferenceNumber(kNoSkillReference);
    m_autoCastSkills.erase(place);
    NumberAutoCastSkills();
    RemoveFromActiveList(skill);  // it was listed only to be auto-cast, and may be destroyed with its owner
}

void SkillManager::NumberAutoCastSkills() {
    unsigned reference = kAutoCastReferences;
    // Numbers run without gaps in list order. If the second of three skills is removed, the third
    // takes over its number, so a reference is good only until the next registration or removal.
    for (const AutoCast& autoCast : m_autoCastSkills) autoCast.skill->SetReferenceNumber(reference++);
}

}  // namespace GAME
