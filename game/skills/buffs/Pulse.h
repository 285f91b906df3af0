#pragma once

namespace GAME {

class Character;
enum class CombatAttributeType : int;

// Tells when something that goes on for a time acts again: at once, and from then on at intervals.
struct Pulse {
    int countdown = 0;  // ms

    bool IsDue(int elapsedMs, int interval) {
        countdown -= elapsedMs;
        if (countdown > 0) return false;
        countdown = interval;
        return true;
    }
    // What a frame was too long counts for the next interval.
    bool IsDueOnTime(int elapsedMs, int interval) {
        countdown -= elapsedMs;
        if (countdown > 0) return false;
        countdown += interval;
        return true;
    }
};

// Holds a character for as long as a skill lasts: in pulses so short that whoever is freed can move at once.
struct HoldingPulse {
    Pulse pulse;

    bool IsDue(int elapsedMs) { return pulse.IsDue(elapsedMs, 100); }
    static float GetLength(int remainingMs);  // seconds; never longer than the skill
    static void Hold(Character&, CombatAttributeType, float seconds);
};

}  // namespace GAME
