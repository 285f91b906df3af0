#pragma once

#include <string>

#include "game/effects/SpecialFX.h"
#include "game/quests/HookPacks.h"
#include "game/world/FixedActor.h"
#include "game/world/StateLook.h"

namespace GAME {

// Base of doors and levers: using one opens or closes it, with an animation and a sound for each direction. The use
// goes through the network interface, so that it moves on every machine.
class FixedSwitch : public FixedActor {
    GAME_CLASS(FixedSwitch)
public:
    enum class State : int { Closed = 0, Closing = 1, Opening = 2, Open = 3 };

    FixedSwitch();

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void AnimationCallback(int channel, const Name& event) override;
    void UpdateSelf(int elapsedMs) override;
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    bool IsOfInterest() const override;
    void RequestToUse(unsigned characterId) override;
    bool IsClosedByUse() const override { return IsOpenOrOpening(m_state); }

    virtual bool Open();  // Open and Close do nothing and return false without an animation
    virtual bool Close();
    // For quests and peers. Nothing happens if it is already in that state or moving toward it.
    void RequestToOpen();
    void RequestToClose();

    bool IsOpen() const { return m_state == State::Open; }
    bool IsClosed() const { return m_state == State::Closed; }
    State GetOpenCloseState() const { return m_state; }
    bool IsLocked() const { return m_locked; }
    void SetLocked(bool locked) { m_locked = locked; }
    void SetAutoClose(bool);

protected:
    bool CanInteract() const;  // whether a use does anything: some only open, some only close
    virtual bool CanInteractWithEntity(unsigned characterId) const;
    bool LetScriptHandleUse(unsigned characterId);  // true: the record's script has done all that a use does
    void Use(unsigned characterId);                 // doesn't run the script
    void Refuse(unsigned characterId);
    virtual void Pose(bool open);  // at once, without sound

private:
    static bool IsOpenOrOpening(State state) { return state == State::Open || state == State::Opening; }

    enum class Interaction : int { Open = 0, Close = 1, Both = 2 };
    static Interaction ResolveEnum_Interaction(const std::string& word);

    State m_state = State::Closed;
    Interaction m_interaction = Interaction::Both;
    bool m_locked = false;
    bool m_autoClose = false;
    int m_autoCloseCountdown = 0, m_autoClosePeriod = 0;  // ms
    std::string m_lockedTag;
    InterfaceSound m_lockedSound;
    StateLook m_openLook, m_closeLook;
    InteractableHookPack m_hooks;
    struct {
        bool locked = false;
        State state{};
    } m_replicated;
};

// A lever: pulled open, pushed closed. Scripts query its state.
class FixedLever : public FixedSwitch {
    GAME_CLASS(FixedLever)
};

// A plain door. It blocks paths and sight while closed, and may open from one side only.
class FixedDoor : public FixedSwitch {
    GAME_CLASS(FixedDoor)
public:
    enum class Direction : int { Front = 0, Back = 1, Both = 2 };

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    bool CheckLOS(const Ray& regionRay, float distance) const override;
    void InitialUpdate() override;
    void AnimationCallback(int channel, const Name& event) override;
    bool Open() override;
    bool Close() override;

    void SetDirection(Direction direction) { m_direction = direction; }

protected:
    bool CanInteractWithEntity(unsigned characterId) const override;
    void Pose(bool open) override;

private:
    static Direction ResolveEnum_Direction(const std::string& word);
    void ShowClosedEffect(bool shown);

    Direction m_direction = Direction::Both;
    SpecialFX m_closedEffect;
};

}  // namespace GAME
