#pragma once

#include <string>
#include <vector>

#include "game/inventory/HotSlotTypes.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class ControllerPlayer;
class IOStream;
class Player;
class PlayerInventoryCtrl;
struct GameTextLine;

// What the interface shows of a slot.
enum class HotSlotOptionStatus : int {
    Unavailable = 0,
    Ready = 1,
    CoolingDown = 2,
    NotEnoughMana = 3,
    NoneCarried = 4,
    NotReady = 5,
    WrongWeapon = 6,
};

// An entry of the hot-slot bar: a skill, a kind of potion or a scroll. It can be activated, and tells the interface
// what to show. The host and the cursor create options; the bar keeps copies. No option is used after its player is
// gone.
class HotSlotOption {
public:
    using SLOT_TYPE = GAME::SLOT_TYPE;
    enum class ValidationResult : int {
        Invalid = 0,  // the bar drops it
        Valid = 1,
        Rebind = 2,  // its item was unequipped: the bar looks for the same skill on another item
    };

    virtual ~HotSlotOption() = default;

    SLOT_TYPE GetType() const { return m_storedType; }
    void SetPlayer(Player* player) { m_player = player; }
    Player* GetPlayer() const { return m_player; }
    virtual ValidationResult Validate() const { return ValidationResult::Valid; }
    virtual bool operator==(const HotSlotOption&) const;

    // --- Using it ----------------------------------------------------------------------------------------------------
    // With `targetingOnly`, an aimed skill isn't used but asks for a target.
    virtual void Activate(bool targetingOnly, bool preventMovement, bool& needsTarget, bool& activated) = 0;
    virtual unsigned GetSkillId() const { return 0; }
    virtual bool IsRepeatable() const { return false; }  // while its key is held

    // The option shows as active for this long after its use.
    void SetActiveDelay(int ms) { m_activeDelayMs = ms; }
    int GetActiveDelay() const { return m_activeDelayMs; }
    bool IsActiveDelay() const { return m_activeDelayMs > 0; }
    void Update(int elapsedMs);

    // --- What the interface shows ------------------------------------------------------------------------------------
    virtual HotSlotOptionStatus GetStatus() const { return HotSlotOptionStatus::Unavailable; }
    virtual float GetCooldownCompletion() const { return 0; }  // the share of the cooldown that has passed
    virtual int GetNumberAvailable() const { return -1; }      // -1: it isn't counted
    virtual const char* GetBitmapNameUp() const { return ""; }
    virtual const char* GetBitmapNameDown() const { return ""; }
    virtual void GetRolloverText(std::vector<GameTextLine>&) const {}
    virtual void GetDisplayName(std::wstring& out, bool /*withEquipLocation*/) const { out.clear(); }

    // --- Saves. The type comes first; the reader creates an option of that type, which reads the rest. ---------------
    virtual void StreamProperties(IOStream*);
    virtual void ReadProperties(CheckedReader&) {}
    virtual void WriteProperties(CheckedWriter&) const;

protected:
    explicit HotSlotOption(SLOT_TYPE type = SLOT_TYPE::Unknown) : m_storedType(type) {}
    HotSlotOption(const HotSlotOption&) = default;
    HotSlotOption& operator=(const HotSlotOption&) = default;

    void DeepCopy(const HotSlotOption*);                                      // copies player and type; ignores null
    virtual bool HasSameContent(const HotSlotOption&) const { return true; }  // the other has the same type and player

    // Null unless the player is controlled on this machine.
    ControllerPlayer* GetController() const;
    PlayerInventoryCtrl* GetInventoryCtrl() const;

    static float GetShareElapsed(int remainingMs, int totalMs);  // 0 without a total

private:
    Player* m_player = nullptr;
    SLOT_TYPE m_storedType;
    int m_activeDelayMs = 0;
};

}  // namespace GAME
