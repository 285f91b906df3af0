/*
 * Holds the places, records and skills that the scenes refer to, as constants only. A scene passes
 * a Spot to the hero to walk or fight, and a record path to find a creature, thing, item or skill.
 * Changes in the game's data have to be repeated here.
 */
#pragma once

#include "host/hero/Hero.h"

// What the scenes know of the sample game's data.

namespace GAME::sample {

// These numbers are the first value of each Spot below.
constexpr unsigned kVillage = 1, kMoor = 2, kFen = 3;  // regions
// Each spot is a region and two coordinates within it, so equal coordinates in different regions
// are different places.
constexpr Spot kByTheHearth{kVillage, 46, 32}, kBeyondTheGate{kMoor, 3, 32}, kOpenMoor{kMoor, 22, 32},
    kPacksHollow{kMoor, 46, 32}, kFensEdge{kFen, 6, 34}, kBeastsLair{kFen, 42, 32};

// Find and FindOwn compare a record with the object's name as a whole, so a path must match
// exactly; a misspelt one finds nothing.
constexpr char kElder[] = "records/creatures/village/elder.dbr";
constexpr char kMerchant[] = "records/creatures/village/merchant.dbr";
constexpr char kSmith[] = "records/creatures/village/smith.dbr";
constexpr char kCarter[] = "records/creatures/village/carter.dbr";

constexpr char kHearth[] = "records/places/hearth.dbr";
constexpr char kLever[] = "records/places/lever.dbr";
constexpr char kGate[] = "records/places/gate.dbr";
constexpr char kBarrel[] = "records/places/barrel.dbr";
constexpr char kChest[] = "records/places/chest.dbr";
constexpr char kWell[] = "records/places/well.dbr";
constexpr char kRuinedShrine[] = "records/places/ruinedshrine.dbr";
constexpr char kGravestone[] = "records/places/gravestone.dbr";

constexpr char kKnife[] = "records/items/gear/sheepknife.dbr";
constexpr char kSword[] = "records/items/gear/moorsword.dbr";
constexpr char kCharm[] = "records/items/gear/bonecharm.dbr";
constexpr char kPotion[] = "records/items/potions/healthpotion.dbr";
constexpr char kRelic[] = "records/items/crafting/emberstone.dbr";
// Both sides of a trade name the pelt by this record.
constexpr char kPelt[] = "records/items/crafting/greypelt.dbr";
constexpr char kFormula[] = "records/items/crafting/fenwardformula.dbr";
constexpr char kTalisman[] = "records/items/crafting/fenward.dbr";

constexpr char kCallHound[] = "records/skills/warden/callhound.dbr";
constexpr char kBarkskin[] = "records/skills/warden/barkskin.dbr";
constexpr char kEmberBolt[] = "records/skills/warden/emberbolt.dbr";
constexpr char kHeavyBlow[] = "records/skills/warden/heavyblow.dbr";
// Active on the hero after she has used the well.
constexpr char kBlessing[] = "records/skills/shrines/blessing.dbr";

}  // namespace GAME::sample
