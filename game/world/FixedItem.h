#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/character/AnimationSet.h"
#include "game/character/AuraManager.h"
#include "game/effects/SpecialFX.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/InterfaceSound.h"
#include "game/items/Bonus.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/world/FixedActor.h"

namespace GAME {

class FixedItemController;
class FixedItemSkill;

// The states of all kinds of fixed items, in one enum. The numbers are used in level state and packets.
enum class FixedItem_State : int {
    None = 0,  // not started: each kind has its own first state
    // Containers
    Closed = 1,
    Opening = 2,  // its conversation is over: the next use opens it
    Open = 3,
    // Shrines
    Idle = 4,
    IdleToActive = 5,
    Active = 6,
    ActiveToDormant = 7,
    Dormant = 8,
    DormantToIdle = 9,
    // Doors
    DoorClosed = 10,
    DoorOpen = 11,
    DoorCloseRequest = 12,  // a quest asks for DoorClosed
    DoorOpenRequest = 13,   // a quest asks for DoorOpen
};

// A fixed actor with a state, a lock and something to give: a chest, a gate, a shrine, a riftgate. Its behaviour is
// decided by its controller, which exists only on the authority; every change reaches all machines as a command of the
// item.
class FixedItem : public FixedActor {
    GAME_CLASS(FixedItem)
public:
    FixedItem();
    ~FixedItem() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void OnAddToLevel(Level*) override;
    void OnMoveInLevel(Level*) override;
    bool OccludesPathing() const override { return false; }  // it manages its obstacles itself
    void InitialUpdate() override;
    bool IsStatic() const override { return false; }
    bool DeleteOnEnteringUnloadedLevel() const override { return true; }
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void AnimationCallback(int channel, const Name& event) override;
    bool GetIsPartOfLevel() const override { return false; }
    void UpdateSelf(int elapsedMs) override;
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    void RequestToUse(unsigned characterId) override;
    WorldVec3 GetMoveToPoint(unsigned characterId) const override;

    // --- Virtual operations ------------------------------------------------------------------------------------------
    // Gives its bonus to the targets.
    virtual void UseOnTarget(unsigned userId, const std::vector<unsigned>& targetIds);
    virtual void UseSkillOnTargets(unsigned userId, const std::vector<unsigned>& targetIds);
    // `instant`: without sounds, effects and events, as when the state is restored or replicated. The meaning of `flag`
    // depends on the subclass.
    virtual void SetFixedItemState(FixedItem_State, unsigned /*userId*/, bool /*instant*/, bool /*flag*/) {}
    virtual FixedItemSkill* GetSkill() const { return m_skill; }  // null: none
    virtual int GetSkillDelay() const { return m_skillDelay; }    // ms, at least 1
    virtual void SetLock(bool locked) { m_locked = locked; }
    virtual bool IsLocked() const { return m_locked; }
    virtual bool IsCharacterInFront(const WorldCoords& character) const { return IsAtFront(character); }
    virtual bool IsAutoCloseEnabled() const { return false; }
    virtual bool IsAlternateLock(unsigned /*characterId*/) const { return false; }  // locked for this character

    FixedItem_State GetFixedItemState() const { return m_state; }
    const std::string& GetLockedTextTag() const { return m_lockedTextTag; }
    // The countdown until the item's skill fires. The controller counts it down, and the item saves it with its level.
    struct DueSkill {
        unsigned userId = 0;  // the character whose use has started the countdown
        int countdown = 0;    // ms until it fires, 0: none is due
    };
    DueSkill& GetDueSkill() { return m_dueSkill; }
    void NotifyAllies(unsigned attackerId) const;
    void SetProxyLevel(unsigned level) { m_proxyLevel = level; }  // called by the spawn pool that placed it
    unsigned GetProxyLevel() const { return m_proxyLevel; }
    void SetDropPerPartyMemberItem(const ItemReplicaInfo& item) { m_perPartyMemberDropItem = item; }
    const ItemReplicaInfo& GetDropPerPlayerItem() const { return m_perPartyMemberDropItem; }
    WorldCoords GetLootDropCoords() const;
    float GetLootDropRadius() const;
    void PlayLockedSound() { m_lockedSound.Play(GetCoords()); }

protected:
    virtual void CreatePathObstacle();
    virtual void RemovePathObstacle() { RemovePathObstacles(); }
    void SetObstaclesPending(bool pending) { m_obstaclesPending = pending; }  // applied in the next update

    // Called from InitialUpdate by subclasses that have states. The controller is kept only on the authority.
    void Begin(FixedItem_State first, std::unique_ptr<FixedItemController>);
    void SetCurrentState(FixedItem_State);  // tells the controller
    void GiveBonusToTargets(const std::vector<unsigned>& targetIds);
    void PlaySkillWarningFx();
    SpecialFX& GetActiveEffect() { return m_activeEffect; }
    // Game time since its last update, including time in which its region wasn't updated.
    int GetTimerElapsed() const { return m_timer.GetElapsedTime(); }

private:
    FixedItem_State GetLastingState() const {
        return m_pendingState != FixedItem_State::None ? m_pendingState : m_state;
    }

    FixedItem_State m_state = FixedItem_State::None;
    FixedItem_State m_pendingState = FixedItem_State::None;  // saved or replicated; applied by InitialUpdate
    bool m_locked = false;
    bool m_obstaclesPending = true;
    int m_skillDelay = 1;
    DueSkill m_dueSkill;
    unsigned m_proxyLevel = 0;
    GameTimer m_timer;
    std::unique_ptr<FixedItemController> m_controller;
    FixedItemSkill* m_skill = nullptr;  // owned

    Bonus m_bonus;
    SpecialFX m_activeEffect;
    AuraManager m_auras;
    AnimationSoundTable m_animationSounds;
    std::string m_soundNames[5];
    InterfaceSound m_lockedSound;
    std::string m_lockedTextTag;
    ItemReplicaInfo m_perPartyMemberDropItem;  // an empty base name: none
    FactionPack m_factionPack;
    struct {
        FixedItem_State state{};
        bool locked = false;
    } m_replicated;
};

}  // namespace GAME
