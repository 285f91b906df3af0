#pragma once

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Player;

// The player's bar of skills, potions and scrolls. A member of the player.
class PlayerHotSlotCtrl {
public:
    explicit PlayerHotSlotCtrl(Player*) {}
    virtual ~PlayerHotSlotCtrl() = default;

    void Update(int /*elapsedMs*/) {}
    void SetToDefaults() {}
    bool IsInDefaultState() const { return true; }

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
};

}  // namespace GAME
