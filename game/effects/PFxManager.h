#pragma once

#include <string>
#include <vector>

namespace GAME {

class Character;

// The particle and mesh effects on a character, which owns the manager. Callers hold them by object id, 0 for none. A
// removed effect is destroyed once its last particle has expired.
class PFxManager {
public:
    explicit PFxManager(Character& owner) : m_owner(owner) {}
    virtual ~PFxManager();
    PFxManager(const PFxManager&) = delete;
    PFxManager& operator=(const PFxManager&) = delete;

    unsigned AddParticleEffect(const std::string& record, const std::string& attachPoint);  // not started yet
    void StartParticleEffect(unsigned id);                                                  // restarts it
    void StopParticleEffect(unsigned id);
    void RemoveParticleEffect(unsigned& id);  // clears the caller's id
    void OneShotParticleEffect(const std::string& record, const std::string& attachPoint);

    unsigned AddMeshEffect(const std::string& record);
    void StartMeshEffect(unsigned id);
    void StopMeshEffect(unsigned id);
    void RemoveMeshEffect(unsigned& id);

    void Update(int elapsedMs) {
        if (!m_effects.empty()) UpdateEffects(elapsedMs);
    }
    bool PreLoad(bool wait);
    unsigned CalculateAllocatedMemory() const;

private:
    struct Entry {
        unsigned id = 0;
        std::string attachPoint;
        bool isMesh = false;
        bool attached = false;
        bool emitting = false;
        bool removed = false;
    };

    Entry* Find(unsigned id);
    void UpdateEffects(int elapsedMs);
    bool IsOver(Entry&);  // true: destroy it
    void TakeOff(Entry&);

    Character& m_owner;
    std::vector<Entry> m_effects;  // in no order
};

}  // namespace GAME
