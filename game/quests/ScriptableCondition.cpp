/*
 * Loads the conditions of a quest event or conversation step and combines their results into one
 * answer. Read takes the mode first, then builds one condition after another through
 * SpawnCondition, which leaves the choice of class to ScriptableCondition::Create. Evaluate asks
 * them in the order of the file and stops as soon as the answer is settled.
 */
#include "game/quests/ScriptableCondition.h"

#include <algorithm>
#include <utility>

#include "engine/data/BinaryStream.h"

namespace GAME {

bool ScriptableCondition::HasChanged() { return std::exchange(m_hasChanged, false); }

std::string ScriptableCondition::GetComparisonText() const {
    static constexpr const char* kTexts[] = {"<", "<=", "=", ">=", ">", "<>"};
    // As unsigned, a negative number becomes a huge index, so one check covers both ends: 3 gives
    // ">=", while -1 and 6 give an empty text.
    const auto index = static_cast<unsigned>(m_comparator);
    return index < std::size(kTexts) ? kTexts[index] : "";
}

std::string ScriptableCondition::AddStateDebugText(const std::string& text) const {
    return text + (Evaluate(nullptr) ? " [+]" : " [_]");
}

// The length of an unknown type's body isn't stored, so the next condition is read from where that body starts.
void ScriptableConditionCollection::Read(unsigned count, BinaryReader& reader) {
    m_mode = static_cast<Mode>(reader.ReadInt32());
    for (; count > 0 && !reader.HasFailed(); --count)
        if (auto condition = SpawnCondition(reader)) m_conditions.push_back(std::move(condition));
}

std::unique_ptr<ScriptableCondition> ScriptableConditionCollection::SpawnCondition(BinaryReader& reader) {
    const auto type = static_cast<ScriptableConditionType>(reader.ReadInt32());
    const int version = reader.ReadByte();
    const auto comparator = static_cast<ScriptableConditionComparator>(reader.ReadInt32());
    auto condition = ScriptableCondition::Create(type, version);
    if (condition) {
        // Has to precede Read, because LuaFunction reads a second comparator that replaces this
        // one.
        condition->SetComparator(comparator);
        condition->Read(reader);
    }
    return condition;
}

bool ScriptableConditionCollection::Evaluate(Entity* speaker, bool skipWaits) const {
    // An ignored wait counts as true under All and as false under Any, so it never decides the
    // result. If nothing else is left, All gives true and Any false.
    const auto isAsked = [=](const auto& condition) {
        return !skipWaits || condition->GetType() != ScriptableConditionType::WaitForCompletion;
    };
    switch (m_mode) {
        case Mode::All:
            return std::ranges::all_of(m_conditions, [&](const auto& condition) {
                return !isAsked(condition) || condition->Evaluate(speaker);
            });
        case Mode::Any:
            return std::ranges::any_of(m_conditions, [&](const auto& condition) {
                return isAsked(condition) && condition->Evaluate(speaker);
            });
    }
    return false;
}

}  // namespace GAME
