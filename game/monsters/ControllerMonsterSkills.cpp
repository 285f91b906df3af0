// Which skill a monster uses, and whom it buffs and heals.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/skills/Skill.h"

namespace GAME {

namespace {

// An id without a skill object counts as not enabled, so callers needn't check for it first.
bool IsEnabled(unsigned skillId) {
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    return skill && skill->IsSkillEnabled();
}

// Null unless the skill can be used now.
const Skill* FindAvailableSkill(unsigned skillId) {
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    return skill && skill->GetReason() == Skill_UseQuery::Available ? skill : nullptr;
}

// The result is a fraction and not a percentage: 30 of 120 life gives 0.25. A life limit of 0
// gives 0 and avoids the division.
float GetShareOfLife(const Character& character) {
    const float limit = character.GetLifeLimit();
    return limit > 0 ? character.GetCurrentLife() / limit : 0;
}

}  // namespace

// The countdowns in the given skill are overwritten: the delay starts at 0 and the timeout at its
// full length. So the skill is held back at first by its timeout, and by its delay only after a
// use. An index beyond the slots is ignored.
void ControllerMonster::SetSpecialAttackSkill(unsigned index, const SpecialAttackSkill& skill) {
    if (index >= kNumSpecialAttacks) return;
    m_specialAttacks[index] = skill;
    m_specialAttacks[index].delayLeft = 0;
    m_specialAttacks[index].timeoutLeft = skill.timeout;
}

void ControllerMonster::SetSkillRanges(float shortMin, float shortMax, float mediumMin, float mediumMax, float longMin,
                                       float longMax) {
    m_ranges[static_cast<int>(SkillUseRange::Short)] = {shortMin, shortMax};
    m_ranges[static_cast<int>(SkillUseRange::Medium)] = {mediumMin, mediumMax};
    m_ranges[static_cast<int>(SkillUseRange::Long)] = {longMin, longMax};
}

void ControllerMonster::SkillUsed(unsigned skillId) {
    // Empty special slots hold the id 0, so without this check the search below could match one of
    // them.
    if (skillId == 0) return;
    const auto special = std::ranges::find(m_specialAttacks, skillId, &SpecialAttackSkill::skillId);
    if (special != m_specialAttacks.end()) special->delayLeft = special->delay;
    if (skillId == m_healSkill) m_healMs = m_healDelayMs;
    // A due skill is due for one use. Clearing it lets ChooseBestSkill go back to its normal
    // order.
    if (skillId == m_dueSkill) m_dueSkill = 0;
}

// --- Attacks ---------------------------------------------------------------------------------------------------------

bool ControllerMonster::IsUnavailable(unsigned skillId) {
    // True only for a skill that exists but can't be used now. An id without a skill gives false,
    // so this isn't the plain opposite of being available.
    return ObjectManager::GetObject<Skill>(skillId) && !FindAvailableSkill(skillId);
}

// A monster that can't move doesn't wait for its enemy to come within reach of the due skill.
bool ControllerMonster::IsDueSkillBest(unsigned targetId, bool checkReach) {
    if (!FindAvailableSkill(m_dueSkill)) return false;
    // Reach is tested if the caller asks for it or the monster can't move. A rooted monster whose
    // due skill falls short gets false, and ChooseBestSkill goes on to its other skills.
    return (!checkReach && CanMove()) || GetExecutingState()->CloseEnoughToUseSkill(targetId, m_dueSkill);
}

// Tries the due skill, the override, the special attacks, the normal skill and the default skill,
// in that order, and returns the first that fits or 0. With checkReach false, the result may be a
// skill for which the monster must still walk closer.
unsigned ControllerMonster::ChooseBestSkill(unsigned targetId, bool checkReach) {
    if (!m_skillsEnabled) return 0;
    if (IsDueSkillBest(targetId, checkReach)) return m_dueSkill;
    if (const unsigned skillId = ChooseBestSkillOverride(targetId, checkReach)) return skillId;

    const auto isInReach = [&](unsigned skillId) {
        return !checkReach || GetExecutingState()->CloseEnoughToUseSkill(targetId, skillId);
    };
    for (const SpecialAttackSkill& special : m_specialAttacks) {
        // Slots are tried in order, so earlier ones are favoured: with two ready slots at a chance
        // of 50 each, the first is taken in half of the calls and the second in a quarter. The
        // roll comes before the range checks, and each call rolls again, so two calls in a row can
        // give different skills.
        if (special.skillId != 0 && special.delayLeft <= 0 && special.timeoutLeft <= 0 && RollPercent(special.chance) &&
            IsEnabled(special.skillId) && IsSkillInProperRange(targetId, special.range) && isInReach(special.skillId)) {
            return special.skillId;
        }
    }
    if (m_normalSkill != 0 && isInReach(m_normalSkill) && IsEnabled(m_normalSkill)) return m_normalSkill;
    // The default skill is the last resort, so it isn't tested for being enabled.
    if (m_defaultSkill != 0 && isInReach(m_defaultSkill)) return m_defaultSkill;

    const Monster* monster = GetMonster();
    // With checkReach true, finding nothing may just mean that the target is too far away, so only
    // the other case is logged.
    if (!checkReach && monster) {
        gEngine->Log(kLogInvalid, "ControllerMonster::ChooseBestSkill picked an invalid skill for %s",
                     monster->GetObjectName().c_str());
    }
    return 0;
}

// Tells whether an enabled skill reaches the foe from here, without regard to delays, timeouts or
// chances. GetNewTarget needs this steady answer for rooted monsters, where the rolls of
// ChooseBestSkill would make the target flicker.
bool ControllerMonster::HasInReach(const Character& foe) const {
    const auto reaches = [&](unsigned skillId) {
        return IsEnabled(skillId) && GetExecutingState()->CloseEnoughToUseSkill(foe.GetObjectId(), skillId);
    };
    return m_skillsEnabled && (reaches(m_normalSkill) || reaches(m_defaultSkill) ||
                               std::ranges::any_of(m_specialAttacks, reaches, &SpecialAttackSkill::skillId));
}

bool ControllerMonster::IsSkillInProperRange(unsigned targetId, SkillUseRange range) const {
    if (range == SkillUseRange::Any) return true;
    const auto* target = ObjectManager::GetObject<Character>(targetId);
    const Monster* monster = GetMonster();
    if (!target || !monster) return false;
    // A value outside Short to Long is looked up as Any, so an odd number in the data doesn't
    // reach the lookup.
    const bool isKnown = range >= SkillUseRange::Short && range <= SkillUseRange::Long;
    const auto [min, max] = GetRange(isKnown ? range : SkillUseRange::Any);
    // The gap runs from edge to edge. At a distance of 10 with radii of 1 and 2 it is 7, which
    // fits a range of 3 to 8 but not one of 3 to 7, as both limits are excluded.
    const float gap =
        World::GetDistance(monster->GetCoords(), target->GetCoords()) - (target->GetRadius() + monster->GetRadius());
    return gap > min && gap < max;
}

bool ControllerMonster::LeadTarget() const {
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    // The chance is a fraction chosen by difficulty: 0.3 leads the target about three times in
    // ten, and 1 does so every time.
    return m_chances.lead[difficulty] >= gGameEngine->GetRandomGen().FGenerate(0, 1);
}

// --- Buffs -----------------------------------------------------------------------------------------------------------

void ControllerMonster::UseSkillOnAlly(unsigned allyId, unsigned skillId) {
    AddTemporaryState("UseSkillOnAlly", ControllerAIStateData::ForAlly(allyId, skillId));
}

void ControllerMonster::UpdateBuffs(const Monster& monster, int elapsedMs) {
    if (m_buffCheckMs > 0) m_buffCheckMs -= elapsedMs;
    // While the monster is striking, the timer isn't reset, so the check follows as soon as the
    // strike is over.
    if (m_buffCheckMs > 0 || IsStriking(monster)) return;
    m_buffCheckMs = kBuffCheckMs;
    // The timer has already been reset here, so a state that can't be put aside costs a whole
    // interval and isn't asked again in the next frame.
    if (!GetCurrentState()->MayBePutAside()) return;
    if (m_behavior->buffSelf == SkillUseBehavior::WheneverPossible) BuffSelf();
    if (m_behavior->buffAlly == SkillUseBehavior::WheneverPossible) BuffAlly();
}

// A skill that buffs only its user is trackable while it lasts. One that can also buff others shows as an active buff.
unsigned ControllerMonster::ChooseBestBuffSelfSkill() const {
    const Monster* monster = GetMonster();
    const auto isOn = [&](const Skill& skill) {
        const std::string& buff = skill.GetBuffSkillName();
        return skill.IsTrackable(GetParentId()) || (monster && !buff.empty() && monster->IsSkillBuffActive(buff));
    };
    // The order of the list is the priority: the first enabled buff that isn't already on wins.
    // Whether it can be used right now is tested later, in BuffSelf, which then does nothing
    // instead of trying the next one.
    for (const unsigned skillId : m_buffSelfSkills) {
        const auto* skill = ObjectManager::GetObject<Skill>(skillId);
        if (skill && skill->IsSkillEnabled() && !isOn(*skill)) return skillId;
    }
    return 0;
}

void ControllerMonster::BuffSelf() {
    const Skill* skill = FindAvailableSkill(ChooseBestBuffSelfSkill());
    if (skill) UseSkillOnAlly(GetParentId(), skill->GetObjectId());
}

void ControllerMonster::BuffAlly() {
    const Skill* skill = FindAvailableSkill(m_buffOtherSkills[0]);
    if (!skill) return;
    const auto* ally = ObjectManager::GetObject<Character>(ChooseBestAllyToBuff(skill->GetBuffSkillName()));
    // Only the one chosen ally is considered. If it is no valid target or already has the buff,
    // nothing is cast until a later check.
    if (!ally || !skill->IsValidTarget(ally->GetObjectId()) || ally->IsSkillBuffActive(skill->GetBuffSkillName())) {
        return;
    }
    UseSkillOnAlly(ally->GetObjectId(), skill->GetObjectId());
}

unsigned ControllerMonster::ChooseBestAllyToBuff(const std::string& buffName) const {
    const Monster* monster = GetMonster();
    if (!monster) return 0;
    std::vector<Character*> friends;
    // Pets are left out here whatever m_ignoresPets says, unlike in TryToHealAlly.
    GetCharactersInSphere(friends, monster->GetRegion(), GetSight(GetViewDistance()), /*foes=*/false,
                          /*includePets=*/false);
    const Character* ally = nullptr;
    switch (m_behavior->buffAllyTargeting) {
        case BuffAllyTargeting::Closest:
            ally = FindClosest(friends, buffName);
            break;
        case BuffAllyTargeting::Strongest:
            ally = FindStrongest(friends, buffName);
            break;
        case BuffAllyTargeting::Weakest:
            ally = FindWeakest(friends, buffName);
            break;
    }
    return ally ? ally->GetObjectId() : 0;
}

// --- Healing ---------------------------------------------------------------------------------------------------------

// The leader is healed first, then the ally with the least life.
void ControllerMonster::TryToHealAlly() {
    const Monster* monster = GetMonster();
    if (!monster) return;
    const auto* leader = ObjectManager::GetObject<Character>(monster->GetLeader());
    // The leader needs no search, so neither distance nor sight is checked for it. With a
    // healLeaderHealthPercentage of 40, a leader at 30 of 100 life is healed and one at exactly 40
    // isn't.
    if (leader && GetShareOfLife(*leader) * 100 < static_cast<float>(m_behavior->healLeaderHealthPercentage)) {
        return UseSkillOnAlly(leader->GetObjectId(), m_healSkill);
    }
    std::vector<Character*> friends;
    GetFriendsInSphere(friends, monster->GetRegion(), GetSight(GetViewDistance()), m_ignoresPets);
    const Character* weakest = nullptr;
    // Starting from the threshold makes one comparison do both jobs. At 60 percent, allies with
    // shares of 0.8, 0.5 and 0.45 leave the last one chosen; if all are at 0.6 or above, weakest
    // stays null and nobody is healed.
    float least = static_cast<float>(m_behavior->healAllyHealthPercentage) * 0.01f;
    for (const Character* ally : friends) {
        const float share = GetShareOfLife(*ally);
        if (share < least) weakest = ally, least = share;
    }
    if (weakest) UseSkillOnAlly(weakest->GetObjectId(), m_healSkill);
}

}  // namespace GAME
