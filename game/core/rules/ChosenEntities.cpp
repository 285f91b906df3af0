/*
 * Answers questions about placed entities from the groups they belong to, and keeps a registry of
 * heroes by record. The unique choice is computed afresh from the seed and the group, with nothing
 * stored, while the unified choice is kept per group id in m_unificationIndices. Both go through
 * FindGroup, which holds the group list's lock while it reads.
 */
#include "game/core/rules/ChosenEntities.h"

#include <algorithm>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "engine/core/Random.h"
#include "engine/world/Entity.h"
#include "engine/world/InstanceGroups.h"
#include "game/character/Survival.h"

namespace GAME {

namespace {

constexpr int kNoGroup = -1;

// Finds the first group that contains the entity and has one of the types, and returns its members too.
int FindGroup(const Entity& entity, std::initializer_list<std::string_view> types, std::vector<UniqueId>& members) {
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    int found = kNoGroup;
    groups.LockGroupList();
    std::vector<int> ids;
    if (entity.HasUniqueID()) groups.GetGroupsThatContain(entity.GetUniqueID(), ids);
    for (const int id : ids) {
        const InstanceGroup* group = groups.GetGroup(id);
        if (std::ranges::find(types, group->GetType()) == types.end()) continue;
        group->FillIdList(members);
        found = id;
        break;
    }
    groups.UnlockGroupList();
    return found;
}

int FindUnifiedGroup(const Entity& entity) {
    std::vector<UniqueId> members;
    return FindGroup(entity, {"Unified Entities"}, members);
}

}  // namespace

bool ChosenEntities::IsUniqueSelected(const Entity& entity, unsigned seed, bool answerWithoutGroup) {
    std::vector<UniqueId> members;
    if (FindGroup(entity, {"Unique Entities", "Inverse Unique Entities"}, members) == kNoGroup)
        return answerWithoutGroup;
    const char* bytes = reinterpret_cast<const char*>(members.data());
    // The generator is seeded from the seed and the member ids, so each member's call draws the
    // same number. With three members and a draw of 7, 7 % 3 is 1, and only the second member gets
    // true.
    RandomUniform random(seed ^ HashString({bytes, members.size() * sizeof(UniqueId)}));
    return members[random.Next() % members.size()] == entity.GetUniqueID();
}

bool ChosenEntities::GetUnificationIndex(const Entity& entity, unsigned& index) const {
    // An entity in no group looks up kNoGroup, which SetUnificationIndex never stores, so the
    // answer is false.
    const auto found = m_unificationIndices.find(FindUnifiedGroup(entity));
    if (found == m_unificationIndices.end()) return false;
    index = found->second;
    return true;
}

void ChosenEntities::SetUnificationIndex(const Entity& entity, unsigned index) {
    const int group = FindUnifiedGroup(entity);
    if (group != kNoGroup) m_unificationIndices[group] = index;
}

void ChosenEntities::UnregisterHero(const std::string& record, unsigned monsterId) {
    const auto hero = m_heroes.find(record);
    // RegisterHero keeps the first monster for a record, so a different nonzero id must not remove
    // the entry.
    if (hero != m_heroes.end() && (monsterId == 0 || hero->second.monsterId == monsterId)) m_heroes.erase(hero);
}

void ChosenEntities::ForgetHeroesOf(const Region& home) {
    std::erase_if(m_heroes, [&home](const auto& entry) {
        const Hero& hero = entry.second;
        return hero.home == &home && !LivesAnywhere(hero.monsterId);
    });
}

}  // namespace GAME
