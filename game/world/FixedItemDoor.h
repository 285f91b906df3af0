#pragma once

#include <string>

#include "game/quests/HookPacks.h"
#include "game/world/FixedItem.h"
#include "game/world/StateLook.h"

namespace GAME {

// Base of gates and portcullises. Unlike plain doors they are moved by the authority: they can close by themselves once
// nobody is near, open from one side only, or stay open for good.
class FixedItemDoorBase : public FixedItem {
    GAME_CLASS(FixedItemDoorBase)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    bool CheckLOS(const Ray& regionRay, float distance) const override;
    bool OccludesPathing() const override { return true; }  // so shots don't pass while it is closed
    void InitialUpdate() override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override;
    void RequestToUse(unsigned characterId) override;
    bool IsClosedByUse() const override { return IsOpen(); }
    void SetFixedItemState(FixedItem_State, unsigned userId, bool instant, bool playSound) override;
    WorldVec3 GetMoveToPoint(unsigned characterId) const override;
    bool IsAutoCloseEnabled() const override { return m_autoCloseEnabled; }
    bool IsAlternateLock(unsigned characterId) const override;

    virtual void Open() {}
    virtual void InstantaneousOpen() {}
    virtual void Close() {}
    virtual void InstantaneousClose() {}

    bool IsOpen() const { return GetFixedItemState() == FixedItem_State::DoorOpen; }
    bool IsClosed() const { return GetFixedItemState() == FixedItem_State::DoorClosed; }
    bool IsOpenOnly() const { return m_openOnly; }

protected:
    StateLook m_openLook, m_closeLook;
    SpecialFX m_closedEffect;
    unsigned m_lastUser = 0;
    bool m_hasObstacleCallback = false;  // the opening animation has an event for when the path is free
    bool m_removeObstaclesWhileOpen = false;

private:
    struct Loop {
        InterfaceSound sound;
        int fadeMs = 0;
    };

    Loop m_openLoop, m_closedLoop;
    bool m_openOnly = false;
    bool m_autoCloseEnabled = false;
    bool m_autoCloseOnQuestClose = false;
    bool m_oneWayDoor = false;
    bool m_reverseOneWayDirection = false;
    InteractableHookPack m_hooks;
};

// A door that opens and closes with animations.
class FixedItemDoor : public FixedItemDoorBase {
    GAME_CLASS(FixedItemDoor)
public:
    void Load(const LoadTable&) override;
    void AnimationCallback(int channel, const Name& event) override;
    void Open() override;
    void InstantaneousOpen() override;
    void Close() override;
    void InstantaneousClose() override;
};

// A door with a separate mesh for each state.
class FixedItemDoorSwapping : public FixedItemDoorBase {
    GAME_CLASS(FixedItemDoorSwapping)
public:
    void Load(const LoadTable&) override;
    void Open() override { SetMesh(m_openMesh); }
    void InstantaneousOpen() override { Open(); }
    void Close() override;
    void InstantaneousClose() override { Close(); }

private:
    std::string m_openMesh, m_closedMesh;
};

}  // namespace GAME
