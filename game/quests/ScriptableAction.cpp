/*
 * Loads the actions of a quest or conversation step one after another and runs them in file order.
 * Read has SpawnAction make and fill each action, and the collection owns the results. The execute
 * methods walk that list under one SaveDelay, and IsReward decides which actions
 * ExecuteAllButRewards leaves out.
 */
#include "game/quests/ScriptableAction.h"

#include <algorithm>

#include "engine/data/BinaryStream.h"
#include "game/core/saves/SaveDelay.h"

namespace GAME {

// Tokens, unlocked factions and set factions don't count as rewards, so ExecuteAllButRewards still
// carries them out.
bool ScriptableAction::IsReward() const {
    switch (m_type) {
        case Type::GiveMoney:
        case Type::GiveFaction:
        case Type::GiveItem:
        case Type::GiveLevel:
        case Type::GiveExperience:
        case Type::GiveSkillPoint:
        case Type::GiveAttribPoint:
        case Type::GiveRandomItem:
        case Type::GiveDevotion:
            return true;
        default:
            return false;
    }
}

// The length of an unknown type's body isn't stored, so the next action is read from where that body starts.
void ScriptableActionCollection::Read(unsigned count, BinaryReader& reader) {
    // The count is of entries in the file, so a skipped one uses it up too. A failed reader ends
    // the loop, however high a damaged count is.
    for (; count > 0 && !reader.HasFailed(); --count)
        if (auto action = SpawnAction(reader)) m_actions.push_back(std::move(action));
}

std::unique_ptr<ScriptableAction> ScriptableActionCollection::SpawnAction(BinaryReader& reader) {
    const auto type = static_cast<ScriptableActionType>(reader.ReadInt32());
    const int version = reader.ReadByte();
    auto action = ScriptableAction::Create(type, version);
    if (action) action->Read(reader);
    return action;
}

void ScriptableActionCollection::Execute(Entity* speaker) const {
    const SaveDelay delay;
    for (const auto& action : m_actions) action->Execute(speaker);
}

void ScriptableActionCollection::ExecuteAllButRewards(Entity* speaker) const {
    const SaveDelay delay;
    for (const auto& action : m_actions)
        if (!action->IsReward()) action->Execute(speaker);
}

void ScriptableActionCollection::OnActivate() {
    for (const auto& action : m_actions) action->OnActivate();
}

void ScriptableActionCollection::OnDeactivate() {
    for (const auto& action : m_actions) action->OnDeactivate();
}

bool ScriptableActionCollection::HasRewardActions() const {
    return std::ranges::any_of(m_actions, [](const auto& action) { return action->IsReward(); });
}

}  // namespace GAME
