// Which of a monster's skills its controller uses for what.
#include <algorithm>
#include <string>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "game/foundation/RecordWords.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

// Pairs a key of the monster's record with the setter that takes the skill's id, so a new role of
// this kind needs only a row. The heal skill isn't here because its setter takes a delay as well.
constexpr struct {
    RecordKey key;
    void (ControllerMonster::*set)(unsigned);
} kSkillRoles[] = {
    {"attackSkillName", &ControllerMonster::SetNormalAttackSkill},
    {"buffSelfSkillName", &ControllerMonster::SetBuffSelfSkill},
    {"buffSelf2SkillName", &ControllerMonster::SetBuffSelf2Skill},
    {"buffSelf3SkillName", &ControllerMonster::SetBuffSelf3Skill},
    {"buffOtherSkillName", &ControllerMonster::SetBuffOtherSkill},
    {"buffOther2SkillName", &ControllerMonster::SetBuffOther2Skill},
    {"buffOther3SkillName", &ControllerMonster::SetBuffOther3Skill},
    {"berserkSkillName", &ControllerMonster::SetBerserkSkill},
    {"dyingSkillName", &ControllerMonster::SetDyingSkill},
    {"initialSkillName", &ControllerMonster::SetInitialSkill},
    {"chainInitialSkill", &ControllerMonster::SetChainInitialSkill},
    {"chainNextSkill", &ControllerMonster::SetChainNextSkill},
};

// Some bosses choose their special attacks in their own ways, and any role may name the skill as well.
void ReportAttackWithoutChance(const LoadTable& record, const std::string& prefix, const ControllerMonster& mind) {
    const std::string skill = record.GetString(prefix + "SkillName");
    const auto isUsed = [&](const auto& role) { return record.GetString(role.key) == skill; };
    // The class is compared exactly, so classes derived from ControllerMonster are left out. Roles
    // are compared by the name of the skill, before any id is looked up.
    if (mind.GetRTTIClassInfo() == ControllerMonster::GetStaticClassInfo() && std::ranges::none_of(kSkillRoles, isUsed))
        ReportMistake(record.GetName(), "it never uses \"" + skill + "\" without \"" + prefix + "Chance\"");
}

// Buffs and heals wait for a word of the controller's record, too.
void ReportUnusedSkills(const LoadTable& record, const ControllerMonster& mind) {
    // A heal counts as used if either percentage is above 0: 0 for allies and 30 for the leader is
    // enough.
    const struct {
        RecordKey skill;
        bool isUsed;
        const char* needed;
    } kRoles[] = {
        {"buffSelfSkillName", mind.GetBuffSelfBehavior() != SkillUseBehavior::Never, "BuffSelfBehavior"},
        {"buffOtherSkillName", mind.GetBuffAllyBehavior() != SkillUseBehavior::Never, "BuffAllyBehavior"},
        {"healSkillName", mind.GetHealAllyHealthPercentage() + mind.GetHealLeaderHealthPercentage() > 0,
         "healAllyHealthPercentage"},
    };
    for (const auto& [key, isUsed, needed] : kRoles) {
        const std::string skill = record.GetString(key);
        if (!skill.empty() && !isUsed)
            ReportMistake(record.GetName(),
                          "it never uses \"" + skill + "\" without \"" + needed + "\" in " + mind.GetObjectName());
    }
}

}  // namespace

// Returns 0 both when the record names no skill and when the skill manager doesn't know the name,
// and only the second is reported. Callers take 0 as "no skill". The manager must have its skills
// before this is called, or every name would count as unknown.
unsigned Monster::FindSkill(const LoadTable& record, RecordKey key) const {
    const std::string name = record.GetString(key);
    const unsigned skillId = name.empty() ? 0 : GetSkillManager().FindSkillId(name.c_str());
    if (!name.empty() && skillId == 0)
        ReportMistake(record.GetName(),
                      "it never uses \"" + name + "\", which none of its keys \"skillName1\" and so on names");
    return skillId;
}

// A role for which the record names no skill keeps its current one.
void Monster::InitSkillsInController(const LoadTable& record, ControllerMonster* controller, unsigned defaultSkillId) {
    if (!controller) return;
    // Set without a test, unlike the roles below, so an id of 0 replaces the former default as
    // well.
    controller->SetDefaultAttackSkill(defaultSkillId);
    // ReportUnusedSkills and ReportAttackWithoutChance run only for the controller that the
    // monster uses now. Unknown names are reported for any controller, because FindSkill does
    // that.
    const bool isItsOwn = controller->GetObjectId() == GetControllerId();
    if (isItsOwn) ReportUnusedSkills(record, *controller);
    for (const auto& [key, set] : kSkillRoles) {
        if (const unsigned skillId = FindSkill(record, key)) (controller->*set)(skillId);
    }
    for (unsigned i = 0; i < ControllerMonster::kNumSpecialAttacks; ++i) {
        // The first attack has no number and the others count from 2: index 0 reads
        // "specialAttackSkillName" and index 1 reads "specialAttack2SkillName".
        const std::string prefix = i == 0 ? "specialAttack" : "specialAttack" + std::to_string(i + 1);
        const unsigned skillId = FindSkill(record, prefix + "SkillName");
        // An empty slot doesn't end the loop, so a record may leave gaps. The controller keeps
        // what it had in that slot.
        if (skillId == 0) continue;
        SpecialAttackSkill special;
        special.skillId = skillId;
        special.timeout = SecondsToMs(record.GetFloat(prefix + "Timeout"));
        special.delay = SecondsToMs(record.GetFloat(prefix + "Delay"));
        special.chance = static_cast<unsigned>(record.GetInt(prefix + "Chance"));
        // The words carry no numbers of their own, so their order has to match the enumerators.
        // The empty word stands for a record without the key.
        special.range =
            ReadWord<SkillUseRange>(record.GetString(prefix + "Range"), {"", "ShortRange", "MediumRange", "LongRange"});
        if (special.chance == 0 && isItsOwn) ReportAttackWithoutChance(record, prefix, *controller);
        controller->SetSpecialAttackSkill(i, special);
    }
    // The delay is in seconds in the record, 3 if it gives none, and reaches the controller as
    // milliseconds.
    if (const unsigned heal = FindSkill(record, "healSkillName"))
        controller->SetHealSkill(heal, SecondsToMs(record.GetFloat("healSkillDelay", 3)));
    // These are set on every call, with defaults where the record is silent. The default ranges
    // join without a gap: 0 to 4, 4 to 8 and 8 to 16.
    controller->SetSkillRanges(record.GetFloat("shortRangeMin", 0), record.GetFloat("shortRangeMax", 4),
                               record.GetFloat("mediumRangeMin", 4), record.GetFloat("mediumRangeMax", 8),
                               record.GetFloat("longRangeMin", 8), record.GetFloat("longRangeMax", 16));
    // Without this test, a record that lacks the key would read as the empty word and overwrite
    // the controller's behavior.
    if (record.HasKey("chainBehavior")) {
        controller->SetChainBehavior(ReadWord<ChainedSkillBehavior>(record.GetString("chainBehavior"),
                                                                    {"", "UseOnLeader", "UseOnSelf", "UseOnAllies"}));
    }
}

}  // namespace GAME
