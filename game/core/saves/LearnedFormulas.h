#pragma once

#include <string>
#include <vector>

#include "engine/core/Lock.h"
#include "game/core/saves/SharedFile.h"

namespace GAME {

// The crafting formulas known to the characters on this machine. Each is kept as the formula item itself, because a
// crafted item takes its seed. Owned by the game engine; the loot worker reads it too.
class LearnedFormulas final : public SharedFile {
public:
    explicit LearnedFormulas(CriticalSection& workerLock) : m_lock(workerLock) {}

    bool Add(unsigned formulaItemId, unsigned value);  // takes ownership of the item; false: no such object
    unsigned Find(const std::string& record) const;    // the learned copy's id, 0: none; any thread
    std::vector<unsigned> GetIds() const;              // in the order of learning

    void Write(CheckedWriter&) const override;
    bool Read(CheckedReader&) override;

private:
    struct Formula {
        std::string record;
        unsigned itemId;
        unsigned value;
    };

    void Clear() override;

    CriticalSection& m_lock;
    std::vector<Formula> m_formulas;
};

}  // namespace GAME
