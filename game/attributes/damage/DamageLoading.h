#pragma once

#include <initializer_list>
#include <memory>
#include <span>

#include "game/attributes/damage/DamageAttribute.h"

namespace GAME {

class DamageAttributeStore;
class ItemRecords;

// One row of the table of damage attributes or of retaliation attributes.
struct DamageClassRow : DamageRow {
    std::unique_ptr<DamageAttribute> (*create)();
};

// A record mentions a class if it has a value for one of these keys.
inline constexpr std::initializer_list<RecordKey DamageClassRow::*> kDamageValueKeys = {&DamageClassRow::value,
                                                                                        &DamageClassRow::duration};

// How a record's values are jittered: at random, or to the lowest or highest possible roll.
enum class DamageRoll { Random, Least, Most };

// Loads the classes in `rows`, in order, from the records into the store; `first` is the index of rows[0] in its table.
// Attributes of one class are merged where possible. `jitterPercent` applies to the item's own record.
void LoadDamageClasses(DamageAttributeStore& store, const ItemRecords& records, std::span<const DamageClassRow> rows,
                       float jitterPercent, DamageRoll roll, size_t first = 0);

}  // namespace GAME
