#include "game/combat/CombatAttribute.h"

#include <new>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define GAME_RECYCLES_ATTRIBUTES 0  // so that the sanitizers see every deallocation
#else
#define GAME_RECYCLES_ATTRIBUTES 1
#endif

namespace GAME {

namespace {

// One block size for all classes, so that a freed block can be reused by any attribute while it is still in the cache.
constexpr size_t kBlockSize = 88;
static_assert(sizeof(CombatAttributeDamage_BasePhysical) <= kBlockSize);

struct SpareBlock {
    SpareBlock* next;
};
thread_local SpareBlock* t_spareBlocks = nullptr;

void* NewBlock() {
    // Frees a thread's spare blocks when the thread ends.
    struct Release {
        ~Release() {
            while (SpareBlock* block = t_spareBlocks) {
                t_spareBlocks = block->next;
                ::operator delete(block);
            }
        }
    };
    thread_local Release atThreadEnd;
    (void)atThreadEnd;
    return ::operator new(kBlockSize);
}

}  // namespace

void* CombatAttribute::operator new(size_t size) {
    if (!GAME_RECYCLES_ATTRIBUTES || size > kBlockSize) return ::operator new(size);
    SpareBlock* block = t_spareBlocks;
    if (!block) return NewBlock();
    t_spareBlocks = block->next;
    return block;
}

void CombatAttribute::operator delete(void* memory, size_t size) {
    if (!GAME_RECYCLES_ATTRIBUTES || size > kBlockSize) return ::operator delete(memory);
    t_spareBlocks = new (memory) SpareBlock{t_spareBlocks};
}

void CombatAttribute::GetExecutingTypes(std::vector<CombatAttributeType>& types) const { types.push_back(m_type); }

void CombatAttribute::GetValues(float& value, float& min, float& max, float& modifier, float& pierceRatio) const {
    value = min = max = modifier = pierceRatio = 0;
}

}  // namespace GAME
