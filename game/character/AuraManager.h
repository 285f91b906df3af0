#pragma once

#include <string>
#include <vector>

namespace GAME {

class Actor;

// Particle effects that surround a character or a fixed item for a time. Owned by it, while the effects are its
// children and go with it.
class AuraManager {
public:
    unsigned Add(Actor&, const std::string& record, bool permanent, int seconds);  // its object id, 0 for none
    void Remove(Actor&, unsigned auraId);                                          // the last particles die out
    void Update(Actor&, int elapsedMs);

private:
    struct Aura {
        unsigned id;
        bool isPermanent;
        int msLeft;
    };
    std::vector<Aura> m_auras;
};

}  // namespace GAME
