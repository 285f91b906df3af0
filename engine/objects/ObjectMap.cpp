/*
 * Maintains the table of objects: writers take the mutex, while readers follow atomic pointers
 * without it. A reader may still be in a leaf that has just lost its last object, so Remove only
 * notes the leaf, one FreeUnusedMemory unlinks it, and a later one frees it once the job running
 * at that moment has ended. Branches stay until Clear.
 */
#include "engine/objects/ObjectMap.h"

#include "engine/core/AsyncWorker.h"

namespace GAME {

LastReader::LastReader() : m_job(AsyncWorker::GetRunningJob()) {}

// A different number means that the remembered job has ended, whether or not another has followed.
bool LastReader::IsGone() const { return m_job == 0 || m_job != AsyncWorker::GetRunningJob(); }

std::atomic<ObjectMap::Leaf*>& ObjectMap::GetLeafPlace(unsigned id) {
    // Id 0x20000085 leads to branch 0x200, leaf 1 and entry 5.
    std::atomic<Branch*>& place = m_branches[id >> 20];
    Branch* branch = place.load(std::memory_order_relaxed);
    // Relaxed loads are enough under the mutex. The release store makes sure that a reader who
    // sees the branch also sees its null entries.
    if (!branch) place.store(branch = new Branch, std::memory_order_release);
    return branch->leaves[id / kLeafSize % kBranchSize];
}

void ObjectMap::Add(unsigned id, Object* object) {
    const std::lock_guard lock(m_mutex);
    std::atomic<Leaf*>& place = GetLeafPlace(id);
    Leaf* leaf = place.load(std::memory_order_relaxed);
    if (!leaf) place.store(leaf = new Leaf, std::memory_order_release);
    leaf->objects[id % kLeafSize].store(object, std::memory_order_release);
    ++leaf->size;
    m_size.fetch_add(1, std::memory_order_relaxed);
    m_numAdded.fetch_add(1, std::memory_order_relaxed);
}

// The id must be in the map, as its leaf is used unchecked.
void ObjectMap::Remove(unsigned id) {
    const std::lock_guard lock(m_mutex);
    Leaf* leaf = GetLeafPlace(id).load(std::memory_order_relaxed);
    leaf->objects[id % kLeafSize].store(nullptr, std::memory_order_release);
    m_size.fetch_sub(1, std::memory_order_relaxed);
    if (--leaf->size == 0) m_emptied.push_back(id);
}

std::vector<unsigned> ObjectMap::GetIds() const {
    const std::lock_guard lock(m_mutex);
    std::vector<unsigned> ids;
    for (unsigned top = 0; top < std::size(m_branches); ++top) {
        const Branch* branch = m_branches[top];
        for (unsigned middle = 0; branch && middle < std::size(branch->leaves); ++middle) {
            const Leaf* leaf = branch->leaves[middle];
            for (unsigned low = 0; leaf && low < std::size(leaf->objects); ++low) {
                if (leaf->objects[low]) ids.push_back(top << 20 | middle * kLeafSize | low);
            }
        }
    }
    return ids;
}

void ObjectMap::FreeUnusedMemory() {
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_unusedLeaves, [](const UnusedLeaf& unused) { return unused.lastReader.IsGone(); });
    for (const unsigned id : m_emptied) {
        std::atomic<Leaf*>& place = GetLeafPlace(id);
        Leaf* leaf = place.load(std::memory_order_relaxed);
        // A leaf emptied twice in a frame is noted twice and is gone the second time; one that was
        // filled again stays.
        if (!leaf || leaf->size > 0) continue;
        place.store(nullptr, std::memory_order_release);
        m_unusedLeaves.push_back({std::unique_ptr<Leaf>(leaf), LastReader()});
    }
    m_emptied.clear();
}

// Frees the table only, not the objects in it.
void ObjectMap::Clear() {
    for (std::atomic<Branch*>& place : m_branches) {
        const std::unique_ptr<Branch> branch(place.exchange(nullptr));
        if (!branch) continue;
        for (std::atomic<Leaf*>& leaf : branch->leaves) delete leaf.load();
    }
    m_unusedLeaves.clear();
    m_emptied.clear();
    m_size = 0;
    m_numAdded = 0;
}

}  // namespace GAME
