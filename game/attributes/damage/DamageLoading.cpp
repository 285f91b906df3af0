/*
 * Creates and stores the attributes of each damage class that an item's records mention. Class by
 * class, the values of a record are loaded and jittered on their own before any merging, and what
 * remains goes to the store with the record at the same index.
 */
#include "game/attributes/damage/DamageLoading.h"

#include "game/attributes/RecordRows.h"
#include "game/attributes/damage/DamageAttributeStore.h"

namespace GAME {

void LoadDamageClasses(DamageAttributeStore& store, const ItemRecords& records, std::span<const DamageClassRow> rows,
                       float jitterPercent, DamageRoll roll, size_t first) {
    for (size_t i = 0; i < rows.size(); ++i) {
        if (!records.Mention(first + i)) continue;
        const auto load = [&](const LoadTable& record, float percent) {
            std::unique_ptr<DamageAttribute> attribute = rows[i].create();
            // A failed load returns null before any jitter is drawn from the store's generator.
            if (!attribute->LoadFromTable(record)) return std::unique_ptr<DamageAttribute>();
            switch (roll) {
                case DamageRoll::Random:
                    attribute->SetSource(store.GetParent());
                    attribute->AddJitter(percent, store.GetRandomGen());
                    break;
                case DamageRoll::Least:
                    attribute->MinJitter(percent);
                    break;
                case DamageRoll::Most:
                    attribute->MaxJitter(percent);
                    break;
            }
            return attribute;
        };
        auto attributes = records.LoadMerged(first + i, jitterPercent, load, &DamageAttribute::MergeDamage);
        // The index also finds the record, so empty slots are skipped here and must not be removed
        // from the list beforehand.
        for (size_t record = 0; record < attributes.size(); ++record) {
            if (attributes[record])
                DamageAttribute::AddToStore(std::move(attributes[record]), store, *records.Get(record));
        }
    }
}

}  // namespace GAME
