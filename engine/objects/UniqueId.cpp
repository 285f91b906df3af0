/*
 * Fills an id with four 32-bit random words and draws all of them again if they come out zero.
 */
#include "engine/objects/UniqueId.h"

#include "engine/core/Random.h"

namespace GAME {

UniqueId UniqueId::Generate() {
    UniqueId id;
    do {
        for (uint32_t& word : id.words) word = SideRand();
    } while (id.IsZero());
    return id;
}

}  // namespace GAME
