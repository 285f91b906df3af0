#pragma once

namespace GAME {

int GetGameTime();               // ms; stops while the game is paused, and wraps after 24.8 days
int GetGameTimeSince(int time);  // ms, also across the wrap; at most 24.8 days
unsigned GetMachineTime();       // real ms; wraps after 49.7 days, so compare differences

void AdvanceTime(int elapsedMs, bool paused);  // called every frame by the engine

// For tests. Once set, machine time advances only through AdvanceTime.
void SetGameTime(int ms);
void SetMachineTime(unsigned ms);
void UseRealMachineTime();  // back to the machine's own clock

// A stopwatch on game time.
class GameTimer {
public:
    GameTimer() { Reset(); }

    void Reset();
    void Update(bool = false);
    int GetElapsedTime() const { return m_elapsed; }  // ms between the last two updates
    int GetTotalTime() const;                         // ms from Reset to now

private:
    int m_start = 0;
    int m_lastUpdate = 0;
    int m_elapsed = 0;
};

}  // namespace GAME
