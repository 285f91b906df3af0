#pragma once

#include <functional>
#include <vector>

namespace GAME {

class Character;

// A monster's anger at each of its enemies, from 0 to 100. Owned by the monster's controller, which adds anger and asks
// for the next target.
class AngerManager {
public:
    void SetOwner(unsigned characterId) { m_ownerId = characterId; }

    void AddAnger(unsigned enemyId, float amount, bool ignoreSleeping);  // also lowers the anger at the others
    void Update(int elapsedMs, float forgiveRate, bool ignorePets, bool ignoreSleeping);
    // Picks the best enemy among those with enough anger, and of the given kind, and makes it the current target.
    // Returns null, and keeps the current target, if there is none.
    using Kind = std::function<bool(const Character&)>;
    Character* GetNewTarget(float tolerance, bool ignoreSleeping, bool ignorePets, int levelRange, bool leastAttacked,
                            bool greatestHealth, const Kind& isOfKind = {});
    bool ShouldRemoveEnemy(unsigned enemyId, bool ignoreSleeping) const;

    void SetMostHatedEnemy(unsigned enemyId);  // takes priority over all others; 0: none
    unsigned GetMostHatedEnemyId() const { return m_mostHated; }
    unsigned GetCurrentTargetNotMostHated() const { return m_currentTarget; }
    void ClearCurrentTarget() { m_currentTarget = 0; }

    float GetAnger(unsigned enemyId) const;
    void SetAnger(unsigned enemyId, float anger);
    void RemoveEnemy(unsigned enemyId);
    float GetAngerDiff(unsigned enemyId) const;  // minus the highest anger at any other enemy
    void TransferAnger(AngerManager& other) const;
    void Clear();
    void PrefetchEnemies() const;

    void ShowAngerLevels() const;  // shows them in the engine's statistics
    void DebugRender() const;      // shows only the current target's

    static bool m_sbShowCurrentEnemy;

private:
    struct Enemy {
        unsigned id = 0;
        float anger = 0;
        // As of the last update.
        int level = 0;
        float lifePercent = 0;
        float distance = 0;
    };

    const Enemy* Find(unsigned enemyId) const;
    Enemy& GetOrAdd(unsigned enemyId);
    static void LookAt(Enemy&, const Character&, const Character& owner);
    Character* GetMostHatedEnemy(bool ignorePets);  // null if there is none or it must be spared
    static void Show(const Enemy&);

    unsigned m_ownerId = 0;
    unsigned m_mostHated = 0;
    unsigned m_currentTarget = 0;
    std::vector<Enemy> m_enemies;
};

}  // namespace GAME
