/*
 * Keeps the account of the character's progress: masteries unlocked, points spent, the price of
 * reclaiming them, the experience of devotion skills and the levels that items and buffs add. The
 * totals are counted anew from the skill lists at each call, so there is no counter to keep in
 * step. Reclaiming works on a Reclamation, whose number of points used sets the next price, and on
 * the money and aether of m_parent. Added levels are increments on the skills themselves, so
 * whoever adds them has to take the same amount back later.
 */
#include <algorithm>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/skills/buffs/Skill_Mastery.h"
#include "game/skills/manager/SkillManagerWalks.h"

namespace GAME {

// The save is written in the next frame: the experience may be the first part of a quest's reward, and no save may hold
// only half of it.
static void SaveSoon(Character* character) {
    if (auto* player = DynamicCast<Player>(character)) player->ForceSave();
}

// --- Masteries -------------------------------------------------------------------------------------------------------

// Unlocks at most one mastery per call; each needs its own character level.
void SkillManager::UpdateMasteriesAllowed(unsigned charLevel) {
    // m_masteriesAllowed is both the number unlocked and the index of the next needed level. With
    // levels {2, 10}, a character who reaches level 10 at once gets the first mastery on this call
    // and the second on the next; after that the index is 2 and nothing more happens.
    if (m_masteriesAllowed >= m_masteryIncrementLevels.size()) return;
    const int neededLevel = m_masteryIncrementLevels[m_masteriesAllowed];
    // A needed level of 0 or less blocks its mastery and those behind it, since the index doesn't
    // move past it.
    if (neededLevel <= 0 || static_cast<unsigned>(neededLevel) > charLevel) return;
    ++m_masteriesAllowed;
    SaveSoon(m_parent);
}

void SkillManager::AddMasteryAllowedIncrementLevel(unsigned charLevel) {
    // The order of the calls is the order of unlocking. After 10 and then 2, the second mastery
    // would wait for level 10 as well.
    if (charLevel != 0) m_masteryIncrementLevels.push_back(static_cast<int>(charLevel));
}

// Passes over masteries at current level 0, so the lists and sums built on it hold only masteries
// that the character has taken.
static void ForEachMastery(const std::vector<Skill*>& skills, auto call) {
    for (const Skill* skill : skills) {
        const auto* mastery = DynamicCast<Skill_Mastery>(skill);
        if (mastery && mastery->GetCurrentLevel() != 0) call(*mastery);
    }
}

// Adds to the list without clearing it. These are the masteries' enumeration numbers, while
// GetSkillMasteryIds gives object ids.
void SkillManager::GetSkillMasteries(std::vector<unsigned>& out) const {
    ForEachMastery(m_activeSkills, [&](const Skill_Mastery& mastery) { out.push_back(mastery.GetEnumeration()); });
}

void SkillManager::GetSkillMasteryIds(std::vector<unsigned>& out) const {
    ForEachMastery(m_activeSkills, [&](const Skill_Mastery& mastery) { out.push_back(mastery.GetObjectId()); });
}

unsigned SkillManager::GetSkillMasteriesActive() const {
    std::vector<unsigned> ids;
    GetSkillMasteryIds(ids);
    return static_cast<unsigned>(ids.size());
}

// --- Points spent ----------------------------------------------------------------------------------------------------

unsigned SkillManager::GetNumOfNonMasterySkillsWithPoints() const {
    // Counts skills, not points: levels of 12, 1 and 0 give 2.
    return static_cast<unsigned>(std::ranges::count_if(m_activeSkills, [this](const Skill* skill) {
        return !skill->IsSkillTheMasterySkill() && !IsDefaultSkill(skill->GetObjectId()) &&
               skill->GetCurrentLevel() != 0;
    }));
}

// The levels of a damaged save can add up to anything.
static unsigned BoundPoints(int64_t points) {
    // A sum of -5 becomes 0 and one of 5,000,000,000 becomes 4,294,967,295. The callers add up in
    // 64 bits, so the sum itself doesn't wrap before it gets here.
    return static_cast<unsigned>(std::clamp<int64_t>(points, 0, std::numeric_limits<unsigned>::max()));
}

unsigned SkillManager::GetNumRegularSkillPoints() const {
    int64_t points = 0;
    for (const Skill* skill : m_activeSkills) {
        // Regular points are those put into a mastery's skills. The mastery itself is counted by
        // GetNumMasteryPoints, and the levels of item skills and default skills aren't counted as
        // points here.
        const bool isRegular = skill->GetMasteryId() != 0 && !skill->IsSkillTheMasterySkill() &&
                               !skill->IsItemSkill() && !IsDefaultSkill(skill->GetObjectId());
        if (isRegular) points += skill->GetSkillLevel();
    }
    return BoundPoints(points);
}

unsigned SkillManager::GetNumMasteryPoints() const {
    int64_t points = 0;
    ForEachMastery(m_activeSkills, [&](const Skill_Mastery& mastery) { points += mastery.GetSkillLevel(); });
    return BoundPoints(points);
}

unsigned SkillManager::GetNumDevotionPointsSpent() const {
    int64_t points = 0;
    for (const Skill* skill : m_skills) {
        if (skill->GetSkillOperation() != Skill_Operation::None) points += skill->GetSkillLevel();
    }
    return BoundPoints(points);
}

// --- Reclaiming points -----------------------------------------------------------------------------------------------

// The price of the tier that has been reached; below the first tier, the last tier's price.
unsigned SkillManager::Reclamation::GetCost() const {
    // Tier i holds from tiers[i] up to, but not including, tiers[i + 1]. With tiers {0, 10, 20}
    // and costs {5, 8, 12}, the price is 5 at 9 points used, 8 at 10, and 12 at 25, where no pair
    // matches and the last tier set beforehand remains.
    if (costs.empty()) return 0;
    size_t tier = tiers.size() > 1 ? tiers.size() - 1 : 0;
    for (size_t i = 0; i + 1 < tiers.size(); ++i) {
        if (tiers[i] <= int64_t{used} && int64_t{used} < tiers[i + 1]) {
            tier = i;
            break;
        }
    }
    // With fewer costs than tiers, the last cost serves the remaining tiers. A negative cost
    // counts as 0, so a price can't add money.
    return static_cast<unsigned>(std::max(costs[std::min(tier, costs.size() - 1)], 0));
}

// Each point is priced by itself, since the price can change on the way. With the tiers above, 2
// points from 9 used cost 5 + 8 = 13. If the money is 12, used goes back to 9 and the money stays
// as it was.
bool SkillManager::Reclamation::Take(unsigned count, uint64_t& money) {
    const unsigned usedBefore = used;
    uint64_t price = 0;
    // Stops once the price is beyond the money, so a very large count doesn't have to be worked
    // through when points have a price.
    for (; count > 0 && price <= money; --count) {
        price += GetCost();
        ++used;
    }
    if (price > money) {
        used = usedBefore;
        return false;
    }
    money -= price;
    return true;
}

// Lowers the number used before asking the price, so each point returns what Take charged for it:
// from 11 used, 8 and then 5. The count must not exceed used, or the unsigned number would wrap;
// UseReclamation sees to that.
uint64_t SkillManager::Reclamation::GiveBack(unsigned count) {
    uint64_t price = 0;
    for (; count > 0; --count) {
        --used;
        price += GetCost();
    }
    return price;
}

bool SkillManager::UseReclamationPoints(int count) { return UseReclamation(m_skillReclamation, count, 0); }

bool SkillManager::UseDevotionReclamationPoints(int count) {
    return UseReclamation(m_devotionReclamation, count,
                          static_cast<unsigned>(std::max(m_devotionReclamationAetherCost, 0)));
}

// A positive count pays for that many points and fails without changing anything if money or
// aether is short. A count of 0 or less gives points back and returns true.
bool SkillManager::UseReclamation(Reclamation& points, int count, unsigned aetherPerPoint) {
    constexpr uint64_t kMostMoney = 2'000'000'000;
    uint64_t money = m_parent->GetCurrentMoney();
    if (count > 0) {
        const uint64_t aether = uint64_t{aetherPerPoint} * static_cast<unsigned>(count);
        // Checked before Take, which already raises the number of points used. A refusal after it
        // would leave them counted as paid.
        if (aether > 0 && m_parent->GetCurrentAether() < aether) return false;
        if (!points.Take(static_cast<unsigned>(count), money)) return false;
        m_parent->SetCurrentMoney(static_cast<unsigned>(money));
        if (aether > 0)
            m_parent->TakeItemFromCharacter(gGameEngine->GetAetherName(), static_cast<int>(aether), /*byStack=*/false,
                                            /*byRelicLevel=*/false, /*destroy=*/true, /*inventoryOnly=*/false);
        return true;
    }
    // Widened before the sign is changed, because the lowest int has no positive counterpart. A
    // count of -5 with 3 points used gives back 3.
    const unsigned numBack = static_cast<unsigned>(std::min(-int64_t{count}, int64_t{points.used}));
    money = std::min(money + points.GiveBack(numBack), kMostMoney);
    m_parent->SetCurrentMoney(static_cast<unsigned>(money));
    // Uses the number really given back, not the count asked for, so no aether is returned for
    // points that were never used.
    if (aetherPerPoint > 0) m_parent->AddAether(aetherPerPoint * numBack);
    return true;
}

// --- Devotion skills -------------------------------------------------------------------------------------------------

static void ShowDevotionLevel(const Skill& skill) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    // Reads the level from the skill, so this has to run after the level was raised.
    const unsigned level = skill.GetDevotionLevel();
    const std::wstring text = level < skill.GetDevotionMaxLevel()
                                  ? texts.Localize("tagDevotionSkillLevelUp", skill.GetDisplayNameTag(), level)
                                  : texts.Localize("tagDevotionSkillMaxLevel", skill.GetDisplayNameTag());
    gEngine->ShowCinematicText(texts.Localize("tagDevotionUpdate"), text, CinematicTextType::Devotion, {1, 1, 1, 1});
}

// A devotion skill gains experience only while its parent skill is learned.
bool SkillManager::AddExperience(unsigned experience) {
    bool hasGainedLevel = false;
    // Each devotion skill that qualifies gets the full experience, not a share of it.
    ForEachSkillOf(m_skills, [&](Skill& skill) {
        const unsigned maxLevel = skill.GetDevotionMaxLevel();
        auto* parent = ObjectManager::GetObject<Skill>(skill.GetDevotionParent());
        if (skill.GetSkillLevel() == 0 || maxLevel == 0 || !parent || parent->GetSkillLevel() == 0) return;

        skill.AddExperience(experience);
        // One gain can be enough for several levels, and each is sent and shown by itself. The
        // maximum level ends the loop even if experience is left over.
        while (skill.GetDevotionLevel() < maxLevel &&
               skill.GetDevotionExperience() >= skill.GetRequiredExperience(skill.GetCurrentLevel() + 1)) {
            skill.IncrementDevotionLevel();
            skill.SendStateUpdate();
            if (parent->GetAutoCastSkill() == &skill)
                parent->SetPetAutocast(&skill, parent->GetAutoCastControllerName());
            hasGainedLevel = true;
            SaveSoon(m_parent);
            ShowDevotionLevel(skill);
        }
        // Outside the loop, so that it also reaches a skill that was already at its maximum and
        // has just been given more experience.
        if (skill.GetDevotionLevel() >= maxLevel) skill.ClampExperience();
    });
    return hasGainedLevel;
}

// --- Levels that items and buffs add ---------------------------------------------------------------------------------

// A buff that raises skills leaves out the skill that applies it. An aura would otherwise renew it at ever higher
// levels.
void SkillManager::ChangeAllSkillAugment(AugmentChange change, unsigned amount, const std::string& except) {
    for (Skill* skill : m_skills) {
        // The name may be that of the skill or of the buff that it applies. Without the test for
        // an empty name, calls that leave nothing out would skip every skill that has no buff
        // name.
        const bool appliesIt = !except.empty() && skill->GetBuffSkillName() == except;
        if (skill->GetObjectName() != except && !appliesIt) (skill->*change)(amount);
    }
}

void SkillManager::ChangeMasteryAugment(AugmentChange change, unsigned amount, const std::string& mastery) {
    const unsigned masteryId = FindSkillId(mastery.c_str());
    for (Skill* skill : m_skills) {
        // An unknown mastery gives id 0, which is also what skills outside any mastery have.
        // Without the first test they would all be changed.
        const bool belongs = masteryId != 0 && skill->GetMasteryId() == masteryId;
        // The mastery is itself among the skills and is found by its name, so its own level
        // changes too.
        if (belongs || skill->GetObjectName() == mastery) (skill->*change)(amount);
    }
}

void SkillManager::ChangeSkillLevelAugment(AugmentChange change, unsigned amount, const std::string& name) {
    if (Skill* skill = ObjectManager::GetObject<Skill>(FindSkillId(name.c_str()))) (skill->*change)(amount);
}

// Adds to what is there rather than setting it. RemoveAllSkillAugment must get the same amount and
// the same exception, or some skills would keep or lose levels.
void SkillManager::SetAllSkillAugment(unsigned amount, const std::string& except) {
    ChangeAllSkillAugment(&Skill::IncrementAugmentedSkillLevel, amount, except);
}
void SkillManager::RemoveAllSkillAugment(unsigned amount, const std::string& except) {
    ChangeAllSkillAugment(&Skill::DecrementAugmentedSkillLevel, amount, except);
}
// Calls add up: 2 and then 3 raise the mastery's skills by 5, and each needs its own
// RemoveMasteryAugment.
void SkillManager::SetMasteryAugment(const std::string& mastery, unsigned amount) {
    ChangeMasteryAugment(&Skill::IncrementAugmentedSkillLevel, amount, mastery);
}
void SkillManager::RemoveMasteryAugment(const std::string& mastery, unsigned amount) {
    ChangeMasteryAugment(&Skill::DecrementAugmentedSkillLevel, amount, mastery);
}
void SkillManager::SetSkillLevelAugment(const std::string& skill, unsigned amount) {
    ChangeSkillLevelAugment(&Skill::IncrementAugmentedSkillLevel, amount, skill);
}
void SkillManager::RemoveSkillLevelAugment(const std::string& skill, unsigned amount) {
    ChangeSkillLevelAugment(&Skill::DecrementAugmentedSkillLevel, amount, skill);
}

}  // namespace GAME
