#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace GAME {

class Object;

// Taken right after something was put out of reach. The job that the worker runs at that moment may still be reading
// it.
class LastReader {
public:
    LastReader();
    bool IsGone() const;

private:
    unsigned m_job;  // 0: none
};

// All living objects by id. Ids are given out one after another, so they index a table directly: three steps of it,
// like a processor's page table, whose lower parts come and go with their objects. Reading takes no lock and never
// waits.
class ObjectMap {
public:
    ObjectMap() = default;
    ~ObjectMap() { Clear(); }

    Object* Find(unsigned id) const {
        const std::atomic<Object*>* entry = FindEntry(id);
        return entry ? entry->load(std::memory_order_acquire) : nullptr;
    }
    const std::atomic<Object*>* FindEntry(unsigned id) const {  // null: no object has an id near it
        const Branch* branch = m_branches[id >> 20].load(std::memory_order_acquire);
        if (!branch) return nullptr;
        const Leaf* leaf = branch->leaves[id / kLeafSize % kBranchSize].load(std::memory_order_acquire);
        return leaf ? &leaf->objects[id % kLeafSize] : nullptr;
    }

    void Add(unsigned id, Object* object);  // the id must be free
    void Remove(unsigned id);
    unsigned GetSize() const { return m_size.load(std::memory_order_relaxed); }
    unsigned GetNumAdded() const { return m_numAdded.load(std::memory_order_relaxed); }  // since Clear
    std::vector<unsigned> GetIds() const;                                                // ascending

    void FreeUnusedMemory();  // at the end of a frame: what nobody can be reading any more
    void Clear();             // when nobody reads

private:
    // One object that lives long keeps its whole leaf, so leaves are small. A branch has 20 bits of the ids.
    static constexpr unsigned kLeafSize = 128, kBranchSize = (1u << 20) / kLeafSize;

    struct Leaf {
        std::atomic<Object*> objects[kLeafSize] = {};
        unsigned size = 0;
    };
    struct Branch {
        std::atomic<Leaf*> leaves[kBranchSize] = {};
    };
    struct UnusedLeaf {
        std::unique_ptr<Leaf> leaf;
        LastReader lastReader;
    };

    std::atomic<Leaf*>& GetLeafPlace(unsigned id);  // makes its branch

    mutable std::mutex m_mutex;  // for writers
    std::atomic<Branch*> m_branches[4096] = {};
    std::atomic<unsigned> m_size = 0, m_numAdded = 0;
    std::vector<unsigned> m_emptied;  // an id of each leaf that lost its last object in this frame
    std::vector<UnusedLeaf> m_unusedLeaves;
};

}  // namespace GAME
