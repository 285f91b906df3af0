/*
 * Tallies items by their record, prefix and suffix names and turns the tally into a
 * comma-separated table. CountItem adds one item at a time to m_counts, and Export formats the
 * sorted map, empties it and writes the text.
 */
#include "game/core/SimulationInformation.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SaveManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/items/Item.h"

namespace GAME {
namespace {

// A field with a comma or quote is wrapped in quotes and its own quotes are doubled: a"b becomes
// "a""b".
std::string Quote(const std::string& field) {
    if (field.find_first_of(",\"") == std::string::npos) return field;
    std::string quoted = "\"";
    for (const char c : field) quoted += c == '"' ? "\"\"" : std::string(1, c);
    return quoted + '"';
}

}  // namespace

void SimulationInformation::CountItem(unsigned itemId) {
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (!item) return;
    const ItemReplicaInfo& record = item->GetRecord();
    Count& count = m_counts[{record.baseName, record.prefixName, record.suffixName}];
    // A count of zero means that the lookup has just created the entry, so the classification is
    // fetched once per combination.
    if (count.count == 0) {
        count.classification = ObjectManager::GetLoadTable(record.baseName).GetString("itemClassification");
    }
    ++count.count;
}

bool SimulationInformation::Export(const std::string& path) {
    std::string text = "record,prefix,suffix,classification,count\n";
    for (const auto& [names, count] : m_counts) {
        for (const std::string& name : names) text += Quote(name) + ',';
        text += Quote(count.classification) + ',' + std::to_string(count.count) + '\n';
    }
    m_counts.clear();
    return gEngine->GetSaveManager()->DirectWrite(path, text.data(), text.size(), /*cloud=*/false,
                                                  /*atomicCommit=*/true);
}

}  // namespace GAME
