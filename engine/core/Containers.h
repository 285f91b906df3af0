/*
 * Makes mem::vector another name for std::vector with its standard allocator.
 */
#pragma once

#include <vector>

namespace GAME::mem {

template <class T>
using vector = std::vector<T>;

}  // namespace GAME::mem
