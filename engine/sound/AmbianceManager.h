#pragma once

namespace GAME {

// The time of day, and whether a boss fight is near enough for boss music.
class AmbianceManager {
public:
    bool GetIsDay() const { return m_time >= 0.25 && m_time < 0.75; }  // spawn pools and portals follow it
    unsigned GetNumChanges() const { return m_numChanges; }            // between day and night, so far
    void SetTime(double dayFraction);                                  // 0 and 1: midnight
    float GetTime() const { return static_cast<float>(m_time); }
    void SetDayLength(int ms) { m_dayLength = ms; }  // 0: time stands still
    bool TargetIsInBossMusicZone() const;
    void Update(int elapsedMs);  // called every frame by the engine

private:
    double m_time = 0.5;  // share of the day; a double, because one frame is a tiny part of it
    unsigned m_numChanges = 0;
    int m_dayLength = 0;
};

}  // namespace GAME
