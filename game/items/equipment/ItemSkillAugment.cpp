/*
 * Gathers skill bonuses and granted skills from records, applies them to a character and describes
 * them in tooltips. Load may run several times and adds each record to what is there;
 * CreateItemSkills then makes a Skill object for each granted skill, which the tooltip methods
 * look up by id. Install raises the character's skills, measures what each gained and leaves that
 * note with the SkillManager, from which Remove has it taken back. Granted skills go their own way
 * through AddItemSkills. Amounts are picked from their lists by level.
 */
#include "game/items/equipment/ItemSkillAugment.h"

#include <algorithm>
#include <map>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/GameText.h"
#include "game/foundation/LevelList.h"
#include "game/items/equipment/AttributeTexts.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillAutoCastController.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// The granted skills' objects belong to ObjectManager and are held here by id alone, so no
// member's destructor would destroy them.
ItemSkillAugment::~ItemSkillAugment() { Clear(); }

void ItemSkillAugment::Clear() {
    // Must come before m_itemSkills is emptied, as the ids are kept there.
    for (const ItemSkillInfo& info : m_itemSkills) ObjectManager::DestroyObject(info.skillId);
    m_itemSkills.clear();
    m_skills.clear();
    m_masteries.clear();
    m_allSkills.clear();
    m_itemSkillLevels.clear();
    m_totals = {};
}

// --- Loading ---------------------------------------------------------------------------------------------------------

void ItemSkillAugment::Load(const LoadTable& record, const EquationAlgebraResolver* item) {
    LoadNamed(m_skills, record, "Skill");
    LoadNamed(m_masteries, record, "Mastery");
    Levels allSkills;
    record.GetIntArray("augmentAllLevel", allSkills);
    // Counts once for each record with this list, while a named augment counts once for its name:
    // two records with augmentAllLevel add 2 to the count, two that raise the same skill add 1.
    if (!allSkills.empty()) {
        Merge(m_allSkills, allSkills);
        ++m_totals.augmentCount;
    }

    const std::string skillName = record.GetString("itemSkillName");
    // The levels and the formula below concern the granted skill, so without its name they aren't
    // read.
    if (skillName.empty()) return;
    Levels levels;
    record.GetIntArray("itemSkillLevel", levels);
    // These levels aren't summed like the augments: the last record with a list replaces the
    // earlier one, and the list then holds for all granted skills together.
    if (!levels.empty()) m_itemSkillLevels = levels;
    EquationAlgebra levelFormula;
    // Testing the item first keeps a null one from being dereferenced; without an item, or if the
    // formula doesn't compile, the level is 1.
    const bool hasFormula = item && levelFormula.Compile(record.GetString("itemSkillLevelEq").c_str());
    m_itemSkills.push_back({.skillName = skillName,
                            .level = hasFormula ? ToUnsigned(levelFormula.Evaluate(*item)) : 1,
                            .autoController = record.GetString("itemSkillAutoController")});
}

// Reads two numbered pairs, for instance augmentSkillName1 with augmentSkillLevel1. A pair that
// lacks its name or its levels is skipped, which also keeps an empty list away from Merge.
void ItemSkillAugment::LoadNamed(NamedLevels& augments, const LoadTable& record, const std::string& kind) {
    for (const char* number : {"1", "2"}) {
        Levels levels;
        record.GetIntArray("augment" + kind + "Level" + number, levels);
        const std::string name = levels.empty() ? "" : record.GetString("augment" + kind + "Name" + number);
        if (name.empty()) continue;
        auto augment = std::ranges::find(augments, name, &NamedLevels::value_type::first);
        if (augment == augments.end()) {
            // The vector may move its elements when it grows, so the iterator has to be taken anew
            // from insert.
            augment = augments.insert(augments.end(), {name, {}});
            ++m_totals.augmentCount;
        }
        Merge(augment->second, levels);
    }
}

// Adds entry by entry, with zeros for what the shorter list lacks: {1, 2} and {3, 0, 4} give {4,
// 2, 4}. The sum is made in 64 bits so that it can't overflow before ToWhole. Only the first entry
// of the added list goes into the total, here 3, so that list must not be empty.
void ItemSkillAugment::Merge(Levels& levels, const Levels& other) {
    levels.resize(std::max(levels.size(), other.size()));
    for (size_t i = 0; i < other.size(); ++i) levels[i] = ToWhole<int>(int64_t{levels[i]} + other[i]);
    m_totals.augmentLevel += static_cast<unsigned>(other.front());
}

void ItemSkillAugment::CreateItemSkills() {
    for (ItemSkillInfo& info : m_itemSkills) {
        // A set id means that the skill exists, so a repeated call makes only those still lacking.
        if (info.skillId != 0) continue;
        Skill* skill = ObjectManager::CreateObjectFromFile<Skill>(info.skillName);
        if (!skill) continue;
        info.skillId = skill->GetObjectId();
        skill->SetAsItemSkill();
        if (!info.autoController.empty()) {
            std::string condition;
            int chance = 0;
            float parameter = 0;
            SkillAutoCastController::GetParams(info.autoController, condition, chance, parameter);
            skill->SetAsItemSkillAuto();
            skill->SetAutoActivationText(LocalizationManager::Instance().Localize(condition, chance, parameter));
            skill->SetChanceOnRun(chance);
        }
        skill->SetSkillLevel(info.level);
    }
}

// --- On a character --------------------------------------------------------------------------------------------------

static Skill* FindAugmentedSkill(const Character& character, const std::string& name) {
    return ObjectManager::GetObject<Skill>(character.GetSkillManager().FindSkillId(name.c_str()));
}

// Which skills an augment affects depends on the character's skills at this moment, so the character records what each
// one gained.
void ItemSkillAugment::Install(Character& character, unsigned level) const {
    if (level == 0 || m_totals.augmentCount == 0) return;
    SkillManager& manager = character.GetSkillManager();
    std::map<unsigned, unsigned> before;  // augmented levels, by the id of the skill
    // emplace keeps the first level noted for an id, so a skill that is both listed and named does
    // no harm.
    const auto note = [&before](const Skill* skill) {
        if (skill) before.emplace(skill->GetObjectId(), skill->GetAugmentedSkillLevel());
    };
    std::ranges::for_each(manager.GetSkillList(), note);
    // Named skills are noted too, in case the list lacks one: raised without a note, it would have
    // no recorded gain to take back.
    for (const auto& [name, levels] : m_skills) note(FindAugmentedSkill(character, name));

    RaiseSkills(character, level);

    GivenAugment given{.giver = this, .level = level, .gains = {}};
    for (const auto& [skillId, levelBefore] : before) {
        const auto* skill = ObjectManager::GetObject<Skill>(skillId);
        // An augmented level of 2 before and 5 now is a gain of 3. The comparison also keeps the
        // unsigned subtraction from wrapping.
        if (skill && skill->GetAugmentedSkillLevel() > levelBefore)
            given.gains.emplace_back(skillId, skill->GetAugmentedSkillLevel() - levelBefore);
    }
    manager.NoteGivenAugment(std::move(given));
}

// Works from the note that Install left and not from the lists, since the character may have other
// skills by now. Pass the level that was installed.
void ItemSkillAugment::Remove(Character& character, unsigned level) const {
    character.GetSkillManager().TakeBackAugment(*this, level);
}

void ItemSkillAugment::RaiseSkills(Character& character, unsigned level) const {
    const auto getAmount = [level](const Levels& levels) {
        return static_cast<unsigned>(GetAtLevel(levels, level, 0));
    };
    for (const auto& [name, levels] : m_skills) {
        Skill* skill = FindAugmentedSkill(character, name);
        if (skill && getAmount(levels) != 0) skill->IncrementAugmentedSkillLevel(getAmount(levels));
    }
    for (const auto& [name, levels] : m_masteries) character.SetMasteryLevelAugment(name, getAmount(levels));
    if (!m_allSkills.empty()) character.SetAllSkillLevelAugment(getAmount(m_allSkills), "");
}

// With no list the skill is granted at any level, even 0, which is why AddItemSkills tests for
// level 0 itself.
bool ItemSkillAugment::GrantsSkillAt(unsigned level) const {
    return !m_itemSkills.empty() && (m_itemSkillLevels.empty() || GetAtLevel(m_itemSkillLevels, level, 0) != 0);
}

void ItemSkillAugment::AddItemSkills(Character& character, unsigned ownerId, unsigned level, bool isItem) const {
    if (level > 0 && GrantsSkillAt(level)) character.GetSkillManager().AddItemSkills(ownerId, m_itemSkills, isItem);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void ItemSkillAugment::GetAugmentText(GameTextClass style, std::vector<GameTextLine>& lines, unsigned level, bool strip,
                                      bool changesOnly) const {
    if (level == 0) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    const auto append = [&](const Levels& levels, const char* tag, const std::string& name) {
        const int value = GetAtLevel(levels, level, 0);
        // With changesOnly, a bonus that stays the same at this level gets no line.
        if (value == 0 || (changesOnly && !ChangesAtLevel(levels, level))) return;
        lines.emplace_back(style,
                           strip ? texts.LocalizeStripColorTags(tag, value, name) : texts.Localize(tag, value, name));
    };
    const auto getName = [](const std::string& record) {
        return gGameEngine ? gGameEngine->GetSkillNameTag(record) : record;
    };
    for (const auto& [name, levels] : m_skills) append(levels, "ItemSkillIncrement", getName(name));
    for (const auto& [name, levels] : m_masteries) append(levels, "ItemMasteryIncrement", getName(name));
    append(m_allSkills, "ItemAllSkillIncrement", "");
}

// A pet's preview has the level of the character to whom it is shown.
void ItemSkillAugment::RenewPetPreviews() const {
    const Player* player = gGameEngine ? gGameEngine->GetMainPlayer() : nullptr;
    // PreLoadPet runs only when the player's level differs from the last one seen. That level is
    // stored even if no skill exists yet, so CreateItemSkills has to come before the first
    // tooltip.
    if (!player || player->GetCharLevel() == m_shownCharacterLevel) return;
    m_shownCharacterLevel = player->GetCharLevel();
    for (const ItemSkillInfo& info : m_itemSkills) {
        if (Skill* skill = ObjectManager::GetObject<Skill>(info.skillId)) skill->PreLoadPet();
    }
}

static GameTextClass GetSkillTitleStyle(GameTextClass ofItem) {
    switch (ofItem) {
        using enum GameTextClass;
        case ItemSetBonuses:
            return ItemSetComponentAvailable;
        case ItemSetBonusesNotAvailable:
            return ItemSetComponentNotAvailable;
        case GrayStats3:
            return GrayStats2;
        default:
            return ItemSkillTitle;
    }
}

void ItemSkillAugment::GetItemSkillText(GameTextClass style, std::vector<GameTextLine>& lines, unsigned level,
                                        bool withoutHeading) const {
    if (m_itemSkills.empty()) return;
    RenewPetPreviews();
    // With a list and a level, the skill is described only where its entry isn't 0 and changes, so
    // a set doesn't repeat it for every further piece. Level 0 skips this test and describes it
    // regardless.
    if (!m_itemSkillLevels.empty() && level > 0 && !(GrantsSkillAt(level) && ChangesAtLevel(m_itemSkillLevels, level)))
        return;

    if (!withoutHeading) {
        AppendBlankGameTextLine(lines);
        lines.emplace_back(GetSkillTitleStyle(style),
                           LocalizationManager::Instance().Localize("tagTooltipSkillsHeader"));
    }
    // Parameters are left out only for the unavailable style of a set whose skill depends on a
    // list of levels.
    const bool withParameters = style != GameTextClass::ItemSetBonusesNotAvailable || m_itemSkillLevels.empty();
    for (const ItemSkillInfo& info : m_itemSkills) {
        if (const auto* skill = ObjectManager::GetObject<Skill>(info.skillId))
            GameEngine::GenerateUISkillText(skill, style, lines, withParameters);
    }
}

}  // namespace GAME
