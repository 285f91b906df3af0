#pragma once

#include <vector>

namespace GAME {

class Character;

// Whom a monster hates, and how much: 0 to 100 for each enemy. Owned by its controller, which adds anger and asks for
// the next target.
class AngerManager {
public:
    void SetOwner(unsigned characterId) { m_ownerId = characterId; }

    void AddAnger(unsigned enemyId, float amount, bool ignoreSleeping);  // the others are forgiven a little
    void Update(int elapsedMs, float forgiveRate, bool ignorePets, bool ignoreSleeping);
    // The best of those who made it angry enough; it becomes the current target. Null: none, the target stays.
    Character* GetNewTarget(float tolerance, bool ignoreSleeping, bool ignorePets, int levelRange, bool leastAttacked,
                            bool greatestHealth);
    bool ShouldRemoveEnemy(unsigned enemyId, bool ignoreSleeping) const;

    void SetMostHatedEnemy(unsigned enemyId);  // comes before all others; 0: none
    unsigned GetCurrentTargetNotMostHated() const { return m_currentTarget; }
    void ClearCurrentTarget() { m_currentTarget = 0; }

    float GetAnger(unsigned enemyId) const;
    void SetAnger(unsigned enemyId, float anger);
    void RemoveEnemy(unsigned enemyId);
    float GetAngerDiff(unsigned enemyId) const;  // to the most hated of the others
    void TransferAnger(AngerManager& other) const;
    void Clear();
    void PrefetchEnemies() const;

    void ShowAngerLevels() const;  // as statistics of the engine
    void DebugRender() const;      // the same of the current target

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
    Character* GetMostHatedEnemy(bool ignorePets);  // null: none that counts
    static void Show(const Enemy&);

    unsigned m_ownerId = 0;
    unsigned m_mostHated = 0;
    unsigned m_currentTarget = 0;
    std::vector<Enemy> m_enemies;
};

}  // namespace GAME
