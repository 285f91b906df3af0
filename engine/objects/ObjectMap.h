#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace GAME {

class Object;

// Created right after memory was made unreachable. Remembers the job that the worker is running at that moment, which
// may still be reading that memory.
class LastReader {
public:
    LastReader();
    bool IsGone() const;

private:
    unsigned m_job;  // 0: none
};

// All living objects by id. Ids are sequential, so they index a three-level table, like a processor's page table, whose
// lower levels are allocated and freed with their objects. Reading takes no lock and never waits.
class ObjectMap {
public:
    ObjectMap() = default;
    ~ObjectMap() { Clear(); }

    Object* Find(unsigned id) const {
        const std::atomic<Object*>* entry = FindEntry(id);
        return entry ? entry->load(std::memory_order_acquire) : nullptr;
    }
    const std::atomic<Object*>* FindEntry(unsigned id) const {  // null: the id's leaf doesn't exist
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

    void FreeUnusedMemory();  // at the end of a frame: frees what no thread can still be reading
    void Clear();             // only while no thread is reading

private:
    // A single long-lived object keeps its whole leaf allocated, so leaves are small. A branch covers 20 bits of the
    // id.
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

    std::atomic<Leaf*>& GetLeafPlace(unsigned id);  // creates the branch if needed

    mutable std::mutex m_mutex;  // for writers
    std::atomic<Branch*> m_branches[4096] = {};
    std::atomic<unsigned> m_size = 0, m_numAdded = 0;
    std::vector<unsigned> m_emptied;  // an id of each leaf that lost its last object in this frame
    std::vector<UnusedLeaf> m_unusedLeaves;
};

}  // namespace GAME
