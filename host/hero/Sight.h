#pragma once

#include <algorithm>
#include <string_view>
#include <vector>

#include "engine/world/Entity.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "host/hero/Input.h"

namespace GAME {
class Item;
class Monster;
}  // namespace GAME

// What a human would see around the main player. Pointers are valid for this frame only, since levels may be unloaded.

namespace GAME::sample {

constexpr float kSightRange = 20;  // metres: foes and loot
constexpr float kMapRange = 64;    // places and people

template <class T>
std::vector<T*> FindAll(float range) {  // the nearest first
    const Player& player = GetPlayer();
    std::vector<T*> found;
    GetEntitiesInSphere(found, player.GetRegion(), {player.GetCoords().GetRegionPosition(), range});
    std::ranges::stable_sort(found, CloserToPoint{player.GetCoords()});
    return found;
}

template <class T>
T* Find(std::string_view record) {  // the nearest of that record; null: none
    const std::vector<T*> all = FindAll<T>(kMapRange);
    const auto found = std::ranges::find(all, record, &T::GetObjectName);
    return found == all.end() ? nullptr : *found;
}

std::vector<Monster*> FindFoes(float range = kSightRange);  // the living ones, the nearest first
Item* FindLoot();                                           // the nearest item that can be picked up; null: none
std::vector<Item*> GetBelongings();                         // in the bags or worn
Item* FindOwn(std::string_view record);                     // null: none

}  // namespace GAME::sample
