#pragma once

#include <memory>
#include <string>

namespace GAME {

class LoadTable;
class Player;

// Something to be reached, which the player's platform keeps once it is unlocked. Its record says what it takes; the
// kinds differ in what they listen to. Owned by the achievement manager, which tells only those that are still locked.
class Achievement {
public:
    // Of the kind that the record names; scripts unlock those of any other one. Never null.
    static std::unique_ptr<Achievement> Create(const LoadTable&);
    virtual ~Achievement() = default;

    virtual void LoadFromDatabase(const LoadTable&);
    virtual void Update(const Player& /*mainPlayer*/) {}                      // now and then
    virtual void CreatureWasKilled(const std::string& /*creatureRecord*/) {}  // by a player or its pet
    virtual void TokenWasReceived(const std::string& /*token*/) {}

    const std::string& GetId() const { return m_id; }        // the platform's
    const std::string& GetTitle() const { return m_title; }  // a tag
    const std::string& GetDescription() const { return m_description; }
    const std::string& GetLockedIcon() const { return m_lockedIcon; }
    const std::string& GetUnlockedIcon() const { return m_unlockedIcon; }
    bool GetHidden() const { return m_hidden; }

    bool IsUnlocked() const;  // here or on the platform
    void Unlock();            // shows it, too

private:
    std::string m_id, m_title, m_description, m_lockedIcon, m_unlockedIcon;
    bool m_hidden = false, m_unlocked = false;
};

}  // namespace GAME
