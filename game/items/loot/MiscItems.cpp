/*
 * Goes through the three misc places of a creature's record and appends an item for each one whose
 * chance comes up and whose list yields a name. One generator serves the chances, the picks and
 * the item seeds, so the order of its draws determines the result.
 */
#include "game/items/loot/MiscItems.h"

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/items/loot/LootLoader.h"

namespace GAME {

void RollMiscItems(const std::string& recordName, const LootLoader& rules, std::vector<ItemReplicaInfo>& out) {
    // The limit of LootLoader's Load by location, which does nothing for a larger count.
    constexpr unsigned kNumEntries = 6;
    constexpr struct {
        RecordKey chance;
        LootLocation location;
    } kPlaces[] = {{"chanceToEquipMisc1", LootLocation::Misc1},
                   {"chanceToEquipMisc2", LootLocation::Misc2},
                   {"chanceToEquipMisc3", LootLocation::Misc3}};
    PlayerInfo players;
    gGameEngine->GetPlayerInfo(players);
    RandomUniform generator(gGameEngine->GetRandomGen().GenerateSeed());
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    for (const auto& [chance, location] : kPlaces) {
        const float roll = generator.FGenerate(0, 99.9f) * 0.1f;
        if (record.GetFloat(chance) < roll) continue;
        // Each place starts from a copy with the caller's settings, and the caller's loader stays
        // unchanged.
        LootLoader loader = rules;
        loader.Load(record, location, kNumEntries, players.gameDifficulty);
        ItemReplicaInfo item;
        loader.GetLootName(item.baseName, item.prefixName, item.suffixName, generator);
        // Leaves before the seed is drawn, so an empty pick takes no draw for it.
        if (item.baseName.empty()) continue;
        item.seed = generator.GenerateSeed();
        out.push_back(item);
    }
}

}  // namespace GAME
