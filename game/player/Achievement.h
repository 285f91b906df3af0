#pragma once

#include <string>
#include <vector>

namespace GAME {

class LoadTable;
enum class FactionType : int;
struct AchievementStatistic;

// An achievement, which the platform stores once it is unlocked. Its record gives the requirements; the subclasses
// differ in the events they handle. Owned by the achievement manager, which notifies only those that are still locked.
class Achievement {
public:
    virtual ~Achievement() = default;

    virtual void LoadFromDatabase(const LoadTable&);
    virtual void Update() {}  // called periodically
    virtual void Sync() {}    // once, after loading

    const std::string& GetId() const { return m_id; }        // its id on the platform
    const std::string& GetTitle() const { return m_title; }  // a tag
    const std::string& GetDescription() const { return m_description; }
    const std::string& GetLockedIcon() const { return m_lockedIcon; }
    const std::string& GetUnlockedIcon() const { return m_unlockedIcon; }
    bool GetHidden() const { return m_hidden; }

    bool IsUnlocked() const;  // here or on the platform
    void Unlock();            // also shows the notification
    void Lock() { m_unlocked = false; }

private:
    std::string m_id, m_title, m_description, m_lockedIcon, m_unlockedIcon;
    bool m_hidden = false, m_unlocked = false;
};

// Scripts unlock it by its id.
class AchievementUnlock final : public Achievement {};

class AchievementToken final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable&) override;
    void TokenWasReceived(const std::string& token);

private:
    std::vector<std::string> m_tokens;
};

// Counts the kills since the game was started.
class AchievementKill final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable&) override;
    void CreatureWasKilled(const std::string& creatureRecord);  // by a player or its pet

private:
    std::vector<std::string> m_creatures;
    int m_kills = 0, m_killsNeeded = 1;
    int m_minDifficulty = 0;
    bool m_isHardcoreOnly = false;
};

// A statistic of the main player reaches a threshold.
class AchievementStat final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable&) override;
    void Update() override;

private:
    const AchievementStatistic* m_statistic = nullptr;  // null: unknown, and the achievement stays locked
    int m_threshold = 0;
};

// Unlocked when the main player's standing with enough factions reaches a threshold.
class AchievementFaction final : public Achievement {
public:
    void LoadFromDatabase(const LoadTable&) override;
    void Update() override;
    void Sync() override;

private:
    std::vector<FactionType> m_factions;
    int m_numNeeded = 0;
    int m_standing = 0;  // below 0: at most; otherwise at least
};

}  // namespace GAME
