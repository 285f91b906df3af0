/*
 * Reads a controller record for display and turns its trigger type into the tag of a condition
 * text, next to the chance and the parameter that belong in that text.
 */
#include "game/skills/SkillAutoCastController.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {
namespace {

constexpr float kLowPercent = 25;  // of life or mana, when a record leaves it open

struct TriggerRow {
    const char* type;
    const char* conditionTag;
    // Set for the two types whose parameter is a percentage, so that a missing one can be filled
    // in.
    bool hasThreshold = false;
};
constexpr TriggerRow kTriggers[] = {
    {"LowHealth", "tagAutoSkillCondition01", true}, {"LowMana", "tagAutoSkillCondition02", true},
    {"HitByEnemy", "tagAutoSkillCondition03"},      {"HitByMelee", "tagAutoSkillCondition04"},
    {"HitByProjectile", "tagAutoSkillCondition05"}, {"CastBuff", "tagAutoSkillCondition06"},
    {"AttackEnemy", "tagAutoSkillCondition07"},     {"OnEquip", "tagAutoSkillCondition08"},
    {"HitByCrit", "tagAutoSkillCondition09"},       {"AttackEnemyCrit", "tagAutoSkillCondition10"},
    {"Block", "tagAutoSkillCondition11"},           {"OnKill", "tagAutoSkillCondition12"},
};

}  // namespace

void SkillAutoCastController::GetParams(const std::string& record, std::string& conditionTag, int& chance,
                                        float& parameter) {
    const LoadTable& controller = ObjectManager::GetLoadTable(record);
    chance = controller.GetInt("chanceToRun");
    parameter = controller.GetFloat("triggerParam");
    conditionTag.clear();

    const auto trigger = std::ranges::find(kTriggers, controller.GetString("triggerType"), &TriggerRow::type);
    // An unknown or empty type leaves the tag empty, while chance and parameter still hold the
    // record's values.
    if (trigger == std::end(kTriggers)) return;
    conditionTag = trigger->conditionTag;
    // LowHealth with a parameter of 0 reports 25 and with 40 keeps 40; HitByCrit with 0 keeps 0.
    if (trigger->hasThreshold && parameter <= 0) parameter = kLowPercent;
}

}  // namespace GAME
