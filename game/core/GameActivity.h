#pragma once

#include <memory>
#include <vector>

namespace GAME {

// A task that spans several frames: a teleport behind its loading screen, a question that waits for its answer. Owned
// by the activity manager.
class GameActivity {
public:
    virtual ~GameActivity() = default;
    virtual void Update(int elapsedMs) = 0;
    virtual void Render() {}
    virtual bool IsFinished() const = 0;
    virtual void Abort() {}  // ends it before it has finished, as when play ends

    bool IsReady() const { return m_isReady; }  // the work is done, and only the screen has yet to reopen

protected:
    bool m_isReady = false;
};

// Runs the activities, each until it says that it is finished. Owned by the game engine.
class ActivityManager {
public:
    ActivityManager();
    ~ActivityManager();
    ActivityManager(const ActivityManager&) = delete;
    ActivityManager& operator=(const ActivityManager&) = delete;
    static ActivityManager* Get() { return s_instance; }

    unsigned Add(std::unique_ptr<GameActivity>);   // returns the activity's id; it starts with the next update
    GameActivity* GetActivity(unsigned id) const;  // null once it has ended
    void Update(int elapsedMs);
    void Abort();  // ends all activities

private:
    struct Entry {
        unsigned id;
        std::unique_ptr<GameActivity> activity;
    };
    using Entries = std::vector<Entry>;

    static ActivityManager* s_instance;
    unsigned m_lastId = 0;
    Entries m_pending, m_running;
    Entries m_aborted;  // kept alive, because one of them may have ended play from its own update
};

}  // namespace GAME
