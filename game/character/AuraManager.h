#pragma once

#include <string>
#include <vector>

namespace GAME {

class Actor;

// Particle effects that surround a character or a fixed item for a time. The actor owns the manager; the effects are
// the actor's children and are destroyed with it.
class AuraManager {
public:
    unsigned Add(Actor&, const std::string& record, bool permanent, int seconds);  // returns the aura's object id, or 0
    void Remove(Actor&, unsigned auraId);                                          // its remaining particles die out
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
