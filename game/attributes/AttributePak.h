#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class CharAttributeAccumulator;
class CharAttributeStore_Skill;
class CombatAttributeAccumulator;
class ConversionAttributeAccumulator;
class DamageAttributeStore_Skill;
class DefenseAttributeStore_Skill;
class LoadTable;
class RandomUniform;
class RetaliationAttributeStore_Skill;
class SkillAttributeAccumulator;
class SkillAttributeStore_Skill;
enum class CombatAttributeRegion : int;
enum class GameTextClass : int;
struct GameTextLine;

// Every attribute that one record carries: statistics, skills, damage, conversion, defence and retaliation. The game
// engine keeps some for the balance of players, monsters and pets; relics, enchantments, artifacts, pet bonuses and
// item sets have their own.
class AttributePak {
public:
    AttributePak();
    virtual ~AttributePak();
    AttributePak(const AttributePak&) = delete;
    AttributePak& operator=(const AttributePak&) = delete;

    // With `randomize`, values are jittered from the seed by the record's percentage. `parentId` becomes the source of
    // the pack's damage over time.
    virtual void LoadFromDatabase(const std::string& recordName, unsigned seed, bool randomize, unsigned parentId);
    virtual void LoadFromTable(const LoadTable& record, float jitterPercent, unsigned parentId);
    virtual void SetRandomGen(RandomUniform* generator);  // lent while it loads

    virtual void GetCharAttributes(CharAttributeAccumulator&, unsigned level) const;
    virtual void GetSkillAttributes(SkillAttributeAccumulator&, unsigned level) const;
    virtual void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, unsigned level, float scale) const;
    virtual void GetOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned level) const;
    virtual void GetRetaliationAttributes(CombatAttributeAccumulator&, unsigned level) const;
    virtual void GetDefenseAttributes(CombatAttributeAccumulator&, unsigned level) const;
    virtual void GetConversionAttributes(ConversionAttributeAccumulator&, unsigned level) const;
    virtual void SetDefensiveCombatRegion(CombatAttributeRegion) const;  // the body region that its armour covers

    // Appends the whole tooltip. `strip` removes colour codes; `changesOnly` leaves out what the level doesn't change.
    virtual void GetUIDisplayText(unsigned level, GameTextClass, std::vector<GameTextLine>& lines, bool strip,
                                  bool changesOnly) const;
    virtual void GetUIDisplayNextText(unsigned level, unsigned nextLevel, GameTextClass,
                                      std::vector<GameTextLine>& lines) const;  // what the next level changes

    // Moves the other pack's attributes into this one, except for conversions and mana reserves.
    void Merge(AttributePak& other);

    CharAttributeStore_Skill& GetCharStore();
    SkillAttributeStore_Skill& GetSkillStore();
    DamageAttributeStore_Skill& GetDamageStore();
    RetaliationAttributeStore_Skill& GetRetaliationStore();
    DefenseAttributeStore_Skill& GetDefenseStore();

private:
    struct Stores;

    std::unique_ptr<Stores> m_stores;
};

}  // namespace GAME
