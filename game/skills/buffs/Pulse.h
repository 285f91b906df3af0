#pragma once

namespace GAME {

class Character;
enum class CombatAttributeType : int;

// A timer for a repeating effect: due at once, and then at each interval.
struct Pulse {
    int countdown = 0;  // ms

    bool IsDue(int elapsedMs, int interval) {
        countdown -= elapsedMs;
        if (countdown > 0) return false;
        countdown = interval;
        return true;
    }
    // Like IsDue, but the time by which a frame overshoots is carried into the next interval.
    bool IsDueOnTime(int elapsedMs, int interval) {
        countdown -= elapsedMs;
        if (countdown > 0) return false;
        countdown += interval;
        return true;
    }
};

// Immobilizes a character while a skill lasts, by applying the effect in pulses so short that the character can move as
// soon as the skill ends.
struct HoldingPulse {
    Pulse pulse;

    bool IsDue(int elapsedMs) { return pulse.IsDue(elapsedMs, 100); }
    static float GetLength(int remainingMs);  // seconds; never beyond the skill's remaining time
    static void Hold(Character&, CombatAttributeType, float seconds);
};

}  // namespace GAME
