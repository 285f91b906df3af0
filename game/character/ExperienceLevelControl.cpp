/*
 * Turns experience into levels and unspent points by the rules of a level record. Load chooses the
 * rules and, if none is set, the first level; ReceiveExperience applies the bonus and passes the
 * amount on, and GainExperience raises the level as long as the total reaches the next threshold.
 * The rules are read once per record and shared, so they are constant here and the control only
 * points to them. ReadProperties limits a saved level by the rules in use at that moment, so Load
 * has to come first for the record's limit to count.
 */
#include "game/character/ExperienceLevelControl.h"

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterKeys.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/LevelList.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordShare.h"
#include "game/items/Bonus.h"
#include "game/player/PlayStats.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

constexpr const char* kInvalidLevelFormula = "-=- ExperienceLevelControl Equation load failure : {name} ({text}) ";

// What a level record says.
struct LevelRules {
    explicit LevelRules(const LoadTable& record)
        : strengthIncrement(static_cast<unsigned>(record.GetInt("strengthIncrement"))),
          dexterityIncrement(static_cast<unsigned>(record.GetInt("dexterityIncrement"))),
          intelligenceIncrement(static_cast<unsigned>(record.GetInt("intelligenceIncrement"))),
          lifeIncrement(record.GetInt("lifeIncrement")),
          manaIncrement(record.GetInt("manaIncrement")),
          experience(LoadFormula(record, CharacterKeys::kExperienceEquation, kInvalidLevelFormula)),
          maxLevel(ReadUnsigned(record, CharacterKeys::kMaxLevel)),
          levelUpEffect(record.GetString(CharacterKeys::kLevelUpEffectName)) {
        RequireFormula(record, CharacterKeys::kExperienceEquation, "nobody reaches another level");
        record.GetIntArray(CharacterKeys::kModifierPointsPerLevel, modifierPoints);
        record.GetIntArray(CharacterKeys::kSkillPointsPerLevel, skillPoints);
    }

    // What one spent point adds.
    unsigned strengthIncrement, dexterityIncrement, intelligenceIncrement;
    int lifeIncrement, manaIncrement;

    // Takes a level as charLevel and gives the total at which the level after it begins.
    EquationAlgebra experience;
    unsigned maxLevel;  // 0: no limit
    std::string levelUpEffect;
    std::vector<int> modifierPoints, skillPoints;  // per level
};

namespace {

// Knows the one variable charLevel; false tells the evaluation that a name is unknown here.
struct LevelResolver final : EquationAlgebraResolver {
    explicit LevelResolver(unsigned level) : charLevel(static_cast<float>(level)) {}
    bool ResolveEquationVariable(const char* name, float& value) const override {
        if (!IsSameEquationVariable(name, "charLevel")) return false;
        value = charLevel;
        return true;
    }
    float charLevel;
};

// Lets the formula for the first level use values of the current game. Without an engine, info
// keeps its initial values.
struct PlayerInfoResolver final : EquationAlgebraResolver {
    PlayerInfoResolver() {
        if (gGameEngine) gGameEngine->GetPlayerInfo(info);
    }
    bool ResolveEquationVariable(const char* name, float& value) const override {
        return info.ResolveEquationVariable(name, value);
    }
    PlayerInfo info;
};

// Never returns 0, because Load takes level 0 to mean that none is set yet.
unsigned GetFirstLevel(const LoadTable& character) {
    const EquationAlgebra equation = LoadFormula(character, CharacterKeys::kLevelEquation, kInvalidLevelFormula);
    return equation.IsEmpty() ? 1 : std::max(ToUnsigned(equation.Evaluate(PlayerInfoResolver())), 1u);
}

// Negative entries count as 0; cast to unsigned, -1 would become 4294967295 points.
unsigned GetPoints(const std::vector<int>& pointsPerLevel, unsigned level) {
    return static_cast<unsigned>(std::max(GetAtLevel(pointsPerLevel, level, 0), 0));
}

// Stops at the largest unsigned value instead of wrapping. For a total of 4294967290 and an amount
// of 10, the total is first lowered to 4294967285, and the sum is 4294967295.
void AddUpTo(unsigned& total, unsigned amount) {
    total = std::min(total, std::numeric_limits<unsigned>::max() - amount) + amount;
}

}  // namespace

ExperienceLevelControl::ExperienceLevelControl() {
    // The accessors use m_rules without a check, so it needs a target even before Load. The static
    // object is shared and outlives the controls that point to it.
    static const LevelRules none{LoadTable()};
    m_rules = &none;
}

void ExperienceLevelControl::Load(const LoadTable& character) {
    m_rules = &GetSharedFromRecord<LevelRules>(ObjectManager::GetLoadTable(character.GetString("levelFileName")));
    m_experience = ReadUnsigned(character, CharacterKeys::kExperiencePoints);
    // A second Load replaces the rules and the experience but leaves the level alone.
    if (m_level == 0) m_level = GetFirstLevel(character);
}

unsigned ExperienceLevelControl::GetStrengthIncrement() const { return m_rules->strengthIncrement; }
unsigned ExperienceLevelControl::GetDexterityIncrement() const { return m_rules->dexterityIncrement; }
unsigned ExperienceLevelControl::GetIntelligenceIncrement() const { return m_rules->intelligenceIncrement; }
int ExperienceLevelControl::GetLifeIncrement() const { return m_rules->lifeIncrement; }
int ExperienceLevelControl::GetManaIncrement() const { return m_rules->manaIncrement; }

unsigned ExperienceLevelControl::GetMaxLevel() const { return m_rules->maxLevel; }
// Without the test for 0, a record with no limit would put every character at the top.
bool ExperienceLevelControl::IsAtMaxLevel() const { return m_rules->maxLevel != 0 && m_level >= m_rules->maxLevel; }

// Levels above the limit give the same total as the limit itself. The added 0.5 rounds to the
// nearest whole number: 1249.7 becomes 1250.2 and then 1250.
unsigned ExperienceLevelControl::GetExperienceForLevel(unsigned level) const {
    if (m_rules->maxLevel != 0) level = std::min(level, m_rules->maxLevel);
    return m_rules->experience.IsEmpty() ? 0 : ToUnsigned(m_rules->experience.Evaluate(LevelResolver(level)) + 0.5f);
}

unsigned ExperienceLevelControl::GetLastLevelExperience() const {
    // Level 1 begins at 0. Level 5 begins at the total that the formula gives for level 4.
    return m_level > 1 ? GetExperienceForLevel(m_level - 1) : 0;
}

void ExperienceLevelControl::ReceiveExperience(Character& character, unsigned amount, ExperienceSource source,
                                               bool exact) {
    if (amount == 0) return;
    // The bonus applies to one source only, and not to exact amounts. With a bonus of 25, 200
    // points become 200 * 125 / 100 = 250. The product is a double, so it can't overflow as an
    // unsigned would.
    if (source == ExperienceSource::Other && !exact) {
        const double percent = 100.0 + character.GetTotalCharAttribute(CharAttributeType::IncreasedExperience);
        amount = ToUnsigned(amount * percent / 100);
    }
    // At the top level the character's own total stands still, but the skills below still receive
    // the amount.
    if (!IsAtMaxLevel()) GainExperience(character, amount);
    character.GetSkillManager().AddExperience(amount);  // devotion skills have levels of their own
    character.GetSkillManager().UpdatePets();
}

void ExperienceLevelControl::GainExperience(Character& character, unsigned amount) {
    AddUpTo(m_experience, amount);
    character.GetPlayStats().GainExperience(amount);

    // One gift can bring several levels. With thresholds of 100, 300 and 600, a total of 350 takes
    // level 1 to 2 and then to 3. Points are given for each level, but the refill and the effect
    // below come once.
    const unsigned oldLevel = m_level;
    while (HasReachedNextLevel()) GainLevel(character);
    // At the top, the total is cut back to where that level began, so no surplus is kept.
    if (IsAtMaxLevel()) m_experience = std::min(m_experience, GetLastLevelExperience());

    if (m_level > oldLevel) {
        character.GetBio().LevelHasChanged(m_level);
        if (character.IsAlive()) character.GetBio().SetChanged(false);  // refills life and mana
        character.OneShotParticleEffect(m_rules->levelUpEffect, "");
    } else {
        // GainLevel does this for each new level; here no level was gained.
        character.GetSkillManager().UpdateMasteriesAllowed(m_level);
    }
}

// The next level must begin above the current one; otherwise a flat formula would raise a character to the top at once.
bool ExperienceLevelControl::HasReachedNextLevel() const {
    if (IsAtMaxLevel()) return false;
    const unsigned next = GetExperienceForLevel(m_level);
    // With a flat formula of 500, level 1 can still reach level 2, since 500 > 0, but level 2
    // stays, since 500 > 500 fails. An empty formula gives 0 and never raises anyone.
    return next > GetLastLevelExperience() && m_experience >= next;
}

void ExperienceLevelControl::GainLevel(Character& character) {
    // Raised first, because the steps below work with the new level: going from 4 to 5 gives the
    // points listed for level 5.
    ++m_level;
    character.PublishLevel();
    AddUpTo(m_modifierPoints, GetPoints(m_rules->modifierPoints, m_level));
    AddUpTo(m_skillPoints, GetPoints(m_rules->skillPoints, m_level));
    character.GetPlayStats().IncrementLevel();
    character.GetSkillManager().UpdateMasteriesAllowed(m_level);
}

// The reads must keep the order of the saved fields. Fields that a version lacks are not read, or
// the later ones would shift.
void ExperienceLevelControl::ReadProperties(CheckedReader& reader, unsigned version) {
    m_level = reader.ReadUInt32();
    m_experience = reader.ReadUInt32();
    m_modifierPoints = reader.ReadUInt32();
    m_skillPoints = reader.ReadUInt32();
    m_devotionPoints = version >= 2 ? reader.ReadUInt32() : 0;
    m_totalDevotionPoints = version >= 6 ? reader.ReadUInt32() : 0;
    if (version == 7) {  // skip an obsolete list
        // The check for failure ends the loop early when the data runs out, whatever count was
        // read.
        for (unsigned count = reader.ReadUInt32(); count > 0 && !reader.HasFailed(); --count) reader.ReadUInt32();
    }
    // The value had to be read all the same, to move the reader past it. Clearing it comes before
    // the next line, which copies it: version 4 ends with 0 for both, while version 5 with 3
    // unspent points gets a total of 3.
    if (version < 5) m_devotionPoints = 0;  // the field had another meaning before version 5
    if (version < 6) m_totalDevotionPoints = m_devotionPoints;

    // Level 0 would count as not set. Only the level is limited here; experience and points stay
    // as they were read.
    m_level = std::max(m_level, 1u);
    if (m_rules->maxLevel != 0) m_level = std::min(m_level, m_rules->maxLevel);
}

// Stops below the limit, as no level follows it: a limit of 3 logs levels 1 and 2. Without a limit
// nothing is logged.
void ExperienceLevelControl::DumpExperienceLevels() const {
    for (unsigned level = 1; level < m_rules->maxLevel; ++level) {
        gEngine->Log(kLogInfo, "Level %u : %u", level, GetExperienceForLevel(level));
    }
}

}  // namespace GAME
