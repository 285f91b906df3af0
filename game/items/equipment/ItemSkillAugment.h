#pragma once

#include <string>
#include <utility>
#include <vector>

namespace GAME {

class Character;
class EquationAlgebraResolver;
class LoadTable;
enum class GameTextClass : int;
struct GameTextLine;

// A skill that an item gives to whoever wears it.
struct ItemSkillInfo {
    std::string skillName;
    unsigned level = 0;
    std::string autoController;  // record of the auto-cast controller; empty: the wearer casts it
    unsigned skillId = 0;        // the item's own copy, for tooltips; 0: no skill is granted
};

// The share of skills in the price of an item.
struct CostInfo_SkillAugments {
    unsigned augmentLevel = 0;
    unsigned augmentCount = 0;
};

// How an item, a relic, an artifact or an item set raises its wearer's skills, and the skill that it grants. A member
// of its owner. Each value is a list by level: items use level 1, sets the number of worn pieces.
class ItemSkillAugment {
public:
    using ItemSkillInfo = GAME::ItemSkillInfo;

    ItemSkillAugment() = default;
    virtual ~ItemSkillAugment();
    ItemSkillAugment(const ItemSkillAugment&) = delete;
    ItemSkillAugment& operator=(const ItemSkillAugment&) = delete;

    // Adds what the record has. The resolver is the item for which the granted skill's level is worked out; a set has
    // none.
    void Load(const LoadTable& record, const EquationAlgebraResolver* item);
    void CreateItemSkills();  // after all records are loaded
    void Clear();

    // Level 0 does nothing. Removing undoes exactly what installing that level gave. The skills are granted under the
    // owner's id.
    void Install(Character&, unsigned level) const;
    void Remove(Character&, unsigned level) const;
    void AddItemSkills(Character&, unsigned ownerId, unsigned level, bool isItem) const;

    virtual void GetAugmentText(GameTextClass, std::vector<GameTextLine>&, unsigned level, bool strip,
                                bool changesOnly) const;
    virtual void GetItemSkillText(GameTextClass, std::vector<GameTextLine>&, unsigned level, bool withoutHeading) const;
    virtual CostInfo_SkillAugments GetAugmentTotals() const { return m_totals; }

    const std::vector<ItemSkillInfo>& GetItemSkills() const { return m_itemSkills; }
    bool GrantsSkillAt(unsigned level) const;

private:
    using Levels = std::vector<int>;
    using NamedLevels = std::vector<std::pair<std::string, Levels>>;

    void LoadNamed(NamedLevels& augments, const LoadTable& record, const std::string& kind);
    void Merge(Levels& levels, const Levels& other);
    void RaiseSkills(Character&, unsigned level) const;
    void RenewPetPreviews() const;

    NamedLevels m_skills, m_masteries;  // by record
    Levels m_allSkills;
    Levels m_itemSkillLevels;  // the skill is granted at the levels whose entry isn't 0; empty: always
    std::vector<ItemSkillInfo> m_itemSkills;
    CostInfo_SkillAugments m_totals;
    mutable unsigned m_shownCharacterLevel = 0;  // the level that the skill previews were made for
};

}  // namespace GAME
