#pragma once

#include <initializer_list>
#include <memory>
#include <span>

#include "game/attributes/damage/DamageAttribute.h"

namespace GAME {

class DamageAttributeStore;
class ItemRecords;

// One class of a table: that of the damage attributes, or of the retaliation attributes.
struct DamageClassRow : DamageRow {
    std::unique_ptr<DamageAttribute> (*create)();
};

// With these a record mentions a class.
inline constexpr std::initializer_list<RecordKey DamageClassRow::*> kDamageValueKeys = {&DamageClassRow::value,
                                                                                        &DamageClassRow::duration};

// How the values of a record change: at random, or to the least or the most that they can roll.
enum class DamageRoll { Random, Least, Most };

// Adds what the records have of some classes of a table, in its order: those from `first` on, as many as there are
// rows. Attributes of one class are merged where they can be. The percentage is that of an item's own record.
void LoadDamageClasses(DamageAttributeStore& store, const ItemRecords& records, std::span<const DamageClassRow> rows,
                       float jitterPercent, DamageRoll roll, size_t first = 0);

}  // namespace GAME
