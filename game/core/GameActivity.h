#pragma once

#include <memory>
#include <vector>

namespace GAME {

// Something that goes on for a while beside the frame: a teleport behind its loading screen, a question that waits for
// its answer. Owned by the activity manager.
class GameActivity {
public:
    virtual ~GameActivity() = default;
    virtual void Update(int elapsedMs) = 0;
    virtual void Render() {}
    virtual bool IsFinished() const = 0;
    virtual void Abort() {}  // play ends before it does

    bool IsReady() const { return m_isReady; }  // the work is done; only the screen has still to open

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

    unsigned Add(std::unique_ptr<GameActivity>);   // its id; it begins with the next update
    GameActivity* GetActivity(unsigned id) const;  // null once it has ended
    void Update(int elapsedMs);
    void Abort();  // ends them all

private:
    struct Entry {
        unsigned id;
        std::unique_ptr<GameActivity> activity;
    };
    using Entries = std::vector<Entry>;

    static ActivityManager* s_instance;
    unsigned m_lastId = 0;
    Entries m_pending, m_running;
    Entries m_aborted;  // one of them may have ended play from its own update
};

}  // namespace GAME
