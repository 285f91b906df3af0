/*
 * Lets a group of boss sisters share one eye, and swaps a sister's attacks, chances and eye skill
 * as it comes and goes. The controllers find each other through a static list that they join on
 * construction. In her update a living sister looks for the holder: she takes a free eye herself,
 * makes a dead holder pass it on, and if she holds it, counts the time until she gives it away.
 * The skills must be saved before the eye arrives, because GetEye and LoseEye choose from the
 * saved ones. The dying and dead states also hand it over, without waiting for another sister's
 * update.
 */
#include "game/monsters/bosses/Graeae.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Graeae, Monster)
REGISTER_CLASS(ControllerGraeae, ControllerMonster)

std::vector<ControllerGraeae*> ControllerGraeae::s_vGraeaes;
bool ControllerGraeae::s_bFirstFire = false;

namespace {

size_t GetLeadChanceIndex() { return static_cast<size_t>(gEngine->GetGameInfo()->GetDifficulty()); }

}  // namespace

ControllerGraeae::ControllerGraeae() { AddToList(); }
// Covers a controller that is deleted without OnDestroy; after OnDestroy the pointer is no longer
// in the list, and erasing it again changes nothing.
ControllerGraeae::~ControllerGraeae() { RemoveFromList(); }

void ControllerGraeae::AddToList() {
    if (s_vGraeaes.empty()) s_bFirstFire = true;
    s_vGraeaes.push_back(this);
}

// Leaves the list at once: the controller's memory stays valid until the end of the frame, and it could still be given
// the eye.
void ControllerGraeae::OnDestroy() {
    RemoveFromList();
    ControllerMonster::OnDestroy();
}

void ControllerGraeae::Load(const LoadTable& record) {
    ControllerMonster::Load(record);
    m_minEyeSeconds = record.GetFloat("eyeTimeMin");
    m_maxEyeSeconds = record.GetFloat("eyeTimeMax");
    // The lead chance is a percentage in the record but a fraction here, so 25 becomes 0.25; the
    // other three stay whole percentages.
    m_eyeChances = {.flee = static_cast<unsigned>(record.GetInt("eyeFleeChance")),
                    .dodge = static_cast<unsigned>(record.GetInt("eyeDodgeChance")),
                    .randomReposition = static_cast<unsigned>(record.GetInt("eyeRandomRepositionChance")),
                    .lead = record.GetFloat("eyeLeadChance") * 0.01f};
}

void ControllerGraeae::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("Dying", new ControllerGraeaeStateDying(this));
    AddState("Dead", new ControllerGraeaeStateDead(this));
    AddTemporaryState("ToggleEye", new ControllerGraeaeStateToggleEye(this));
}

void ControllerGraeae::InitialUpdate() {
    ControllerMonster::InitialUpdate();
    SaveSkills();
    const MonsterChances& chances = GetChances();
    // Read before the eye can change them, so that LoseEye has the original values to put back.
    m_plainChances = {chances.flee, chances.dodge, chances.randomReposition, chances.lead[GetLeadChanceIndex()]};
}

// An eye that the dead monster could pass to nobody is free again, and is taken in the next update.
void ControllerGraeae::SkillsWereReplaced() {
    // Must come before SaveSkills, which fills the slots according to m_hasEye.
    m_hasEye = false;
    SaveSkills();
    UseChances(m_plainChances);
}

void ControllerGraeae::SaveSkills() {
    // Every slot is emptied, and UseSpecialAttacks refills only 1, 3 and 4. Slots 0 and 2 stay
    // empty because GetEye makes the eye attack her normal attack and ToggleEyeSkill casts the eye
    // skill itself.
    for (unsigned slot = 0; slot < kNumSpecialAttacks; ++slot) {
        m_savedAttacks[slot] = GetSpecialAttackSkillInfo(slot);
        SetSpecialAttackSkill(slot, {});
    }
    m_plainAttackSkill = GetNormalSkillId();
    // From here on GetNextGraeae may choose her; earlier, GetEye would find no saved attacks.
    m_hasSavedSkills = true;
    UseSpecialAttacks();
}

// A dead sister gets no updates, so the living ones take over an eye that she still holds.
void ControllerGraeae::Update(int elapsedMs) {
    ControllerMonster::Update(elapsedMs);
    // Tested after the base update, so that a sister who is dead or destroyed by then doesn't take
    // the eye.
    if (IsDestroyed() || IsKilled()) return;
    const auto holder = std::ranges::find_if(s_vGraeaes, &ControllerGraeae::HasEye);
    // The first sister to update takes a free eye, and the others then find her as the holder. A
    // dead holder's eye goes to a random living sister, not necessarily to the one updating.
    if (holder == s_vGraeaes.end()) {
        GetEye();
    } else if ((*holder)->IsKilled()) {
        (*holder)->GiveEye(true);
    }
    if (m_hasEye) UpdateEyeTime(elapsedMs);
}

// A controller without a character doesn't count as killed, which is why GetNextGraeae tests for
// the character separately.
bool ControllerGraeae::IsKilled() const {
    const Character* character = GetCharacter();
    return character && !character->IsAlive();
}

// --- Passing the eye -------------------------------------------------------------------------------------------------

void ControllerGraeae::UpdateEyeTime(int elapsedMs) {
    m_eyeSeconds += static_cast<float>(elapsedMs) * 0.001f;
    if (m_eyeSeconds < m_minEyeSeconds) return;
    // The roll includes both ends, so each update past the minimum has a chance of 1 in 101. With
    // times of 5 and 10 seconds, nothing happens at 4.9, luck decides from 5 on, and above 10 she
    // passes it at once. Without an heir she keeps it and tries again in later updates.
    if (gGameEngine->GetRandomGen().IGenerate(0, 100) == 0 || m_eyeSeconds > m_maxEyeSeconds) GiveEye(false);
}

ControllerGraeae* ControllerGraeae::GetNextGraeae() const {
    std::vector<ControllerGraeae*> sisters;
    for (ControllerGraeae* sister : s_vGraeaes) {
        if (sister != this && sister->m_hasSavedSkills && sister->GetCharacter() && !sister->IsKilled()) {
            sisters.push_back(sister);
        }
    }
    if (sisters.empty()) return nullptr;
    // The upper bound is inclusive, hence the minus one: two sisters give index 0 or 1.
    const int index = gGameEngine->GetRandomGen().IGenerate(0, static_cast<int>(sisters.size()) - 1);
    return sisters[static_cast<size_t>(index)];
}

void ControllerGraeae::GiveEye(bool isDying) {
    // The heir is chosen first, so that the eye isn't lost when there is none.
    ControllerGraeae* next = GetNextGraeae();
    if (!next) return;
    LoseEye(isDying);
    next->GetEye();
}

void ControllerGraeae::GetEye() {
    gEngine->Log(kLogInfo, "ControllerGraeae::GetEye()");
    m_hasEye = true;
    m_eyeSeconds = 0;
    const unsigned eyeAttack = m_savedAttacks[kEyeAttack].skillId;
    // Without an eye attack in the record she keeps her plain one.
    SetNormalAttackSkill(eyeAttack != 0 ? eyeAttack : m_plainAttackSkill);
    UseSpecialAttacks();
    ToggleEyeSkill(/*on=*/true, /*force=*/false);
    UseChances(m_eyeChances);
}

void ControllerGraeae::LoseEye(bool) {
    gEngine->Log(kLogInfo, "ControllerGraeae::LoseEye()");
    m_hasEye = false;
    SetNormalAttackSkill(m_plainAttackSkill);
    UseSpecialAttacks();
    // Forced, so the skill is cast even if it no longer counts as active. For a dead sister the
    // call does nothing, and Dead ends the effect instead.
    ToggleEyeSkill(/*on=*/false, /*force=*/true);
    UseChances(m_plainChances);
}

void ControllerGraeae::UseSpecialAttacks() {
    for (const Slot slot : {kFirstWithEye, kWithoutEye, kSecondWithEye}) {
        const bool needsEye = slot != kWithoutEye;
        // With the eye, slots 1 and 4 are filled and 3 is cleared; without it, the reverse.
        SetSpecialAttackSkill(slot, needsEye == m_hasEye ? m_savedAttacks[slot] : SpecialAttackSkill());
    }
}

void ControllerGraeae::UseChances(const Chances& wanted) {
    // Starts from the present lead values, so that those of the other difficulties survive.
    MonsterChances chances{wanted.flee, wanted.dodge, wanted.randomReposition, GetChances().lead};
    chances.lead[GetLeadChanceIndex()] = wanted.lead;
    SetChances(chances);
}

// --- The eye skill ---------------------------------------------------------------------------------------------------

void ControllerGraeae::ToggleEyeSkill(bool on, bool force) {
    if (IsKilled()) return;
    if (!HasTemporaryState("ToggleEye") && !IsInState("Startup")) AddTemporaryState("ToggleEye");
    Character* character = GetCharacter();
    auto* eye = ObjectManager::GetObject<Skill>(m_savedAttacks[kEyeSkill].skillId);
    if (!character || !eye || !eye->IsSkillEnabled()) return;
    const unsigned id = character->GetObjectId();
    if (eye->IsTrackable(id) == on && !force) return;

    const unsigned reference = MakeReady(*character, *eye);
    if (eye->GetSkillType() == Skill_Type::Instant) {
        character->Enqueue(new ActivateSkillConfigCmd(id, reference, id, character->GetCoords(), "End"));
    } else {
        UseSkill(id, character->GetCoords(), reference, 0, {});
    }
    // The flag is used up only by switching on, because `!on` is tested first. The group's first
    // cast therefore goes without the chained skill, and later ones include it.
    if (!on || std::exchange(s_bFirstFire, false)) return;
    if (auto* chained = ObjectManager::GetObject<Skill>(GetChainNextSkill())) {
        UseSkill(id, character->GetCoords(), MakeReady(*character, *chained), 0, {});
    }
}

unsigned ControllerGraeae::MakeReady(Character& character, Skill& skill) {
    // The order matters: the cooldown has to be over before the update can enable the skill. Zero
    // milliseconds let no time pass for it.
    skill.EndCooldown(0);
    skill.Update(character, 0);  // only an update enables it again
    return character.GetSkillManager().GetSkillReferenceNumber(skill.GetObjectId());
}

void ControllerGraeae::Dead() {
    Character* character = GetCharacter();
    auto* eye = ObjectManager::GetObject<Skill>(m_savedAttacks[kEyeSkill].skillId);
    if (character && eye) eye->UnInstall(character);
}

// --- States ----------------------------------------------------------------------------------------------------------

void ControllerGraeaeStateToggleEye::OnBegin() {
    constexpr int kPauseMs = 2000;
    m_pauseMs = kPauseMs;
}

void ControllerGraeaeStateToggleEye::OnUpdate(int elapsedMs) {
    m_pauseMs -= elapsedMs;
    // With updates of 500 ms the pause ends in the fourth.
    if (m_pauseMs <= 0) SetDone(true);
}

void ControllerGraeaeStateDying::Begin(Monster& monster) {
    ControllerMonsterStateDying::Begin(monster);
    auto* sister = DynamicCast<ControllerGraeae>(GetController());
    if (sister && sister->HasEye()) sister->GiveEye(true);
}

void ControllerGraeaeStateDead::Begin(Monster& monster) {
    ControllerMonsterStateDead::Begin(monster);
    auto* sister = DynamicCast<ControllerGraeae>(GetController());
    if (!sister) return;
    // She still has the eye here if no sister could take it when she began to die, so this is
    // another try.
    if (sister->HasEye()) sister->GiveEye(true);
    sister->Dead();
}

}  // namespace GAME
