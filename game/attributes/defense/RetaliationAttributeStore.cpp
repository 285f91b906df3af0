/*
 * Fills the retaliation stores from records and supplies the step that turns a skill's shown
 * attack into the player's modified retaliation. The four Load methods take the same path: empty
 * the store, set the group's chance, then load the classes in table order. They differ in the
 * records they read, the jitter and the kind of roll. ProcessText leaves the work to the damage
 * store and passes ModifyRetaliation as the step to run.
 */
#include "game/attributes/defense/RetaliationAttributeStore.h"

#include "game/attributes/RecordRows.h"
#include "game/attributes/damage/ShownAttack.h"
#include "game/attributes/defense/RetaliationRows.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

constexpr RecordKey kGlobalChance = "retaliationGlobalChance";

ItemRecords Read(const LoadTable& own, const LoadTable* prefix = nullptr, const LoadTable* suffix = nullptr,
                 const LoadTable* modifier = nullptr) {
    // Built on the first call and shared by all stores afterwards, since the rows and keys are
    // constant.
    static const RecordRows table(GetRetaliationAttributeRows(), kDamageValueKeys);
    return {table, own, prefix, suffix, modifier};
}

// Adds the retaliation modifiers from all of the player's sources.
void ModifyRetaliation(ShownAttack& shown) {
    shown.player.GetEquipRetaliationAttributes(shown.attack);
    shown.player.ContributeMiscRetaliationAttributes(shown.attack);
    shown.player.ContributeGameBalanceRetaliationAttributes(shown.attack);
    shown.skill.CollectLocalRetaliationModifierAttributes(shown.attack, shown.level);
    shown.player.GetSkillManager().GetRetaliationAttributes(shown.attack, shown.skill.GetObjectId());
    // Comes last because it works on what the attack has collected; a source added after it would
    // miss this pass.
    shown.attack.ModifyDamage();
}

}  // namespace

void RetaliationAttributeStore::SetGlobalChance(const LoadTable& own, const LoadTable* prefix, const LoadTable* suffix,
                                                const LoadTable* modifier) {
    DamageAttributeStore::SetGlobalChance(kGlobalChance, own, prefix, suffix, modifier);
}

void RetaliationAttributeStore::ProcessText(unsigned skillId, unsigned level, unsigned nextLevel) const {
    DamageAttributeStore::ProcessText(skillId, level, nextLevel, &ModifyRetaliation);
}

void RetaliationAttributeStore_Equipment::Load(const LoadTable& item, const LoadTable* prefix, const LoadTable* suffix,
                                               const LoadTable* modifier, bool) {
    // Clearing first keeps a second Load from adding its attributes to those of the first.
    Clear();
    SetGlobalChance(item, prefix, suffix, modifier);
    LoadDamageClasses(*this, Read(item, prefix, suffix, modifier), GetRetaliationAttributeRows(), kItemJitter,
                      DamageRoll::Random);
}

void RetaliationAttributeStore_Skill::Load(const LoadTable& record, float jitterPercent) {
    Clear();
    SetGlobalChance(record);
    // With only one record given, prefix, suffix and modifier stay null.
    LoadDamageClasses(*this, Read(record), GetRetaliationAttributeRows(), jitterPercent, DamageRoll::Random);
}

void RetaliationAttributeStore_Min::Load(const LoadTable& affix) {
    Clear();
    SetGlobalChance(affix);
    // Takes the same rows and the same jitter as the _Max store; only the roll differs, so the two
    // stores describe the two ends of one range.
    LoadDamageClasses(*this, Read(affix), GetRetaliationAttributeRows(), GetRangeJitter(affix), DamageRoll::Least);
}

void RetaliationAttributeStore_Max::Load(const LoadTable& affix) {
    Clear();
    SetGlobalChance(affix);
    LoadDamageClasses(*this, Read(affix), GetRetaliationAttributeRows(), GetRangeJitter(affix), DamageRoll::Most);
}

}  // namespace GAME
