/*
 * Works out, for strength, dexterity and intelligence, what an item requires, what the character
 * has, and by how many percent the requirement is lowered. Both public functions start from the
 * same array, so the check and the tooltip rest on the same numbers; Item does the comparison and
 * the wording.
 */
#include "game/items/equipment/AttributeRequirements.h"

#include <algorithm>

#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/items/Item.h"

namespace GAME {

namespace {

struct AttributeRequirement {
    const char* name;
    unsigned required;
    float current = 0;
    float reduction = 0;  // percent
};

std::array<AttributeRequirement, 3> GetAttributeRequirements(const Item& item, const Character* character,
                                                             std::span<const CharAttributeType> reductions) {
    std::array<AttributeRequirement, 3> requirements{{{"Strength", item.GetStrengthRequirement()},
                                                      {"Dexterity", item.GetDexterityRequirement()},
                                                      {"Intelligence", item.GetIntelligenceRequirement()}}};
    // The defaults remain: current value and reduction are 0.
    if (!character) return requirements;
    // Relies on each group of three enum values being in the order strength, dexterity,
    // intelligence. From Strength, a step of 2 reaches Intelligence.
    const auto getTotal = [character](CharAttributeType first, int next) {
        return character->GetTotalCharAttribute(static_cast<CharAttributeType>(static_cast<int>(first) + next));
    };
    // A negative global reduction counts as 0, so by itself it cannot raise a requirement.
    const float global = std::max(0.0f, getTotal(CharAttributeType::GlobalReqReduction, 0));
    for (int i = 0; i < 3; ++i) {
        AttributeRequirement& requirement = requirements[static_cast<size_t>(i)];
        requirement.current = getTotal(CharAttributeType::Strength, i);
        for (const CharAttributeType reduction : reductions) {
            // Percentages add up: reductions of 10 and 5 with a global 20 give 35. Unknown fills
            // unused slots and has no group of three to step through.
            if (reduction != CharAttributeType::Unknown) requirement.reduction += getTotal(reduction, i);
        }
        requirement.reduction += global;
    }
    return requirements;
}

}  // namespace

bool MeetsAttributeRequirements(const Item& item, const Character* character,
                                std::span<const CharAttributeType> reductions) {
    return std::ranges::all_of(GetAttributeRequirements(item, character, reductions), [](const auto& requirement) {
        return Item::MeetsRequirements(requirement.current, requirement.required, requirement.reduction);
    });
}

void AppendAttributeRequirementText(const Item& item, const Character* character, std::vector<GameTextLine>& lines,
                                    std::span<const CharAttributeType> reductions) {
    for (const AttributeRequirement& requirement : GetAttributeRequirements(item, character, reductions))
        Item::GenerateRequirementText(requirement.current, requirement.required, requirement.reduction,
                                      requirement.name, lines);
}

}  // namespace GAME
