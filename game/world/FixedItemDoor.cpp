/*
 * Runs doors that open and close on use, by quest or by themselves. A use reaches
 * FixedItemDoorController, which checks the locks and its own DoorState and queues a state change.
 * FixedItemDoorBase::SetFixedItemState carries a change out: it switches loops, sounds and effects
 * and calls the subclass's Open or Close. FixedItemDoor plays clips and lets animation events
 * settle the obstacle, while FixedItemDoorSwapping just changes the mesh. The item's state changes
 * when the movement starts, so the controller keeps Closing apart from Closed until the animation
 * has ended.
 */
#include "game/world/FixedItemDoor.h"

#include <algorithm>
#include <vector>

#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "game/world/FixedItemController.h"

namespace GAME {

REGISTER_CLASS(FixedItemDoorBase, FixedItem)
REGISTER_CLASS(FixedItemDoor, FixedItemDoorBase)
REGISTER_CLASS(FixedItemDoorSwapping, FixedItemDoorBase)

namespace {

// Opens and closes the door for whoever uses it, and closes it behind the last player.
class FixedItemDoorController final : public FixedItemController {
public:
    // Called for the controller's own request or for a quest's. An open door can be used before its animation has
    // ended.
    void SetFixedItemState(FixedItem_State state) override {
        FixedItemController::SetFixedItemState(state);
        m_doorState = state == FixedItem_State::DoorOpen ? DoorState::Open : DoorState::Closing;
    }

    void InitialUpdate() override { FinishClosing(); }

    void TouchedByActor() override {
        if (GetParent().IsLocked() || GetParent().IsAlternateLock(GetTouchedBy())) return;
        if (!GetParent().GetCurrentAnimation()) FinishClosing();  // no "End" event will come
        if (m_doorState == DoorState::Closed)
            OrderOpen();
        else if (m_doorState == DoorState::Open && !static_cast<const FixedItemDoorBase&>(GetParent()).IsOpenOnly())
            OrderClose();
    }

    void AnimationCallback(int, const Name& event) override {
        if (event == kAnimationEnd) FinishClosing();
    }

    void Update(int elapsedMs) override {
        FixedItemController::Update(elapsedMs);
        // OrderClose leaves Open at once, so the following updates don't queue the command again
        // while it is pending.
        if (m_doorState == DoorState::Open && GetParent().IsAutoCloseEnabled() && !IsPlayerNear()) OrderClose();
    }

private:
    // Opening lasts from the order until the command is applied; Closing also covers the closing
    // animation. A use during None, Opening or Closing is ignored, unless FinishClosing has just
    // turned Closing into Closed.
    enum class DoorState : int { None = 0, Closed = 1, Closing = 2, Opening = 3, Open = 4 };

    void OrderOpen() {
        m_doorState = DoorState::Opening;
        ChangeState(FixedItem_State::DoorOpen, GetTouchedBy());
    }

    void OrderClose() {
        m_doorState = DoorState::Closing;
        ChangeState(FixedItem_State::DoorClosed, 0);
    }

    // Does nothing while the command to close is still pending.
    void FinishClosing() {
        // After OrderClose the item's state is still DoorOpen until the command is applied, so an
        // "End" event of the opening clip in between can't mark the door as closed.
        if (m_doorState == DoorState::Closing && GetItemState() == FixedItem_State::DoorClosed)
            m_doorState = DoorState::Closed;
    }

    bool IsPlayerNear() const {
        WorldVec3 centre = GetParent().GetCoords();
        centre.TranslateToFloor({0, 2, 0});
        std::vector<Player*> players;
        GetEntitiesInSphere(players, centre.GetRegion(),
                            {centre.GetRegionPosition(), GetParent().GetUsableRange(1) * 2});
        return std::ranges::any_of(players,
                                   [](const Player* player) { return player->IsAlive() && !player->IsHiding(); });
    }

    DoorState m_doorState = DoorState::None;
};

}  // namespace

// --- FixedItemDoorBase -----------------------------------------------------------------------------------------------

void FixedItemDoorBase::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_openLook.Load(record, "open");
    m_closeLook.Load(record, "close");
    m_openLoop.sound.SetRecord(record.GetString("openSoundLoop"));
    m_openLoop.fadeMs = BoundMs(record.GetInt("openSoundFadeTime", 1000));
    m_closedLoop.sound.SetRecord(record.GetString("closedSoundLoop"));
    m_closedLoop.fadeMs = BoundMs(record.GetInt("closedSoundFadeTime", 1000));
    m_closedEffect.LoadFX(record.GetString("closedEffect"), this, record.CreateName("closedEffectAttachPoint"));
    m_removeObstaclesWhileOpen = record.GetBool("RemoveObstaclesWhileOpen");
    m_openOnly = record.GetBool("openOnly");
    m_autoCloseEnabled = record.GetBool("autoClose");
    m_autoCloseOnQuestClose = record.GetBool("autoCloseOnQuestClose");
    m_oneWayDoor = record.GetBool("oneWayDoor");
    m_reverseOneWayDirection = record.GetBool("reverseOneWayDirection");
    m_hooks.Load(GetObjectId(), record, "doorHooks");
}

bool FixedItemDoorBase::PreLoad(bool wait) {
    if (!FixedItem::PreLoad(wait)) return false;
    m_openLook.PreLoad(wait);
    m_closeLook.PreLoad(wait);
    return true;
}

void FixedItemDoorBase::InitialUpdate() {
    FixedItem::InitialUpdate();
    Begin(FixedItem_State::DoorClosed, std::make_unique<FixedItemDoorController>());
    if (IsClosed()) m_closedEffect.StartFx();
}

bool FixedItemDoorBase::CheckLOS(const Ray& ray, float distance) const {
    return IsOpen() || FixedItem::CheckLOS(ray, distance);
}

void FixedItemDoorBase::UpdateSelf(int elapsedMs) {
    FixedItem::UpdateSelf(elapsedMs);
    (IsOpen() ? m_openLoop : m_closedLoop).sound.PlayAt(GetCoords(), true);
}

void FixedItemDoorBase::SetFixedItemState(FixedItem_State state, unsigned userId, bool instant, bool playSound) {
    m_lastUser = userId;
    // An obstacle still pending from the last movement must not appear after the door has turned
    // round.
    SetObstaclesPending(false);
    if (state == FixedItem_State::DoorOpenRequest) {
        // Otherwise the controller would shut the door again as soon as no player is near.
        m_autoCloseEnabled = false;
        state = FixedItem_State::DoorOpen;
    } else if (state == FixedItem_State::DoorCloseRequest) {
        if (m_autoCloseOnQuestClose) {  // the door closes by itself once nobody is near
            m_autoCloseEnabled = true;
            return;
        }
        state = FixedItem_State::DoorClosed;
    }
    const bool opens = state == FixedItem_State::DoorOpen;
    if (state == GetFixedItemState() || (!opens && state != FixedItem_State::DoorClosed)) return;

    // Chosen before SetCurrentState, because IsOpen reads the state that is replaced there.
    Loop& former = IsOpen() ? m_openLoop : m_closedLoop;
    former.sound.Fade(former.fadeMs);
    SetCurrentState(state);
    // An instant change skips the sound, the look's effect and NotifyAllies; the subclass goes
    // straight to the end pose or mesh.
    if (instant) return opens ? InstantaneousOpen() : InstantaneousClose();

    StateLook& look = opens ? m_openLook : m_closeLook;
    if (playSound) look.PlaySound(*this);
    opens ? Open() : Close();
    look.ShowEffect(*this);
    if (!opens) return;
    NotifyAllies(userId);
    // With the callback, the "Obstacle" event frees the path during the clip; without it, the path
    // is free as soon as the movement starts.
    if (!m_hasObstacleCallback) RemovePathObstacle();
    m_closedEffect.StopFx();
}

// --- Use -------------------------------------------------------------------------------------------------------------

bool FixedItemDoorBase::IsOfInterest() const {
    // An open-only door is done once it is open. A locked one stays of interest only if it has a
    // locked text.
    return (!m_openOnly || IsClosed()) && (!IsLocked() || !GetLockedTextTag().empty());
}

bool FixedItemDoorBase::IsAlternateLock(unsigned characterId) const {
    if (!m_oneWayDoor) return false;
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    // A character that can't be found counts as locked out. Without the reverse flag, someone in
    // front gives true == false, so the door isn't locked for them; someone behind gives false ==
    // false and is locked out. The flag swaps the sides.
    return !character || IsCharacterInFront(character->GetCoords()) == m_reverseOneWayDirection;
}

void FixedItemDoorBase::RequestToUse(unsigned characterId) {
    // A hook that returns true takes over the use, so neither the base class's handling nor the
    // locked voice line follows.
    if (m_hooks.ExecuteOnInteract(GetObjectId(), characterId)) return;
    FixedItem::RequestToUse(characterId);
    auto* player = ObjectManager::GetObject<Player>(characterId);
    if (player && (IsLocked() || IsAlternateLock(characterId))) player->PlayLockedDoorVox();
}

// On the character's side of the door, or else on the other one.
WorldVec3 FixedItemDoorBase::GetMoveToPoint(unsigned characterId) const {
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    if (!character || !HasMesh()) return GetCoords();
    Vec3 offset = GetCoords().GetForward() * GetUsableRange(character->GetRadius());
    if (!IsCharacterInFront(character->GetCoords())) offset = -offset;
    // The character's own side is tried first, then the far one; if neither point can be reached,
    // the result is a default WorldVec3.
    for (const Vec3& side : {offset, -offset}) {
        WorldVec3 point = GetCoords();
        point.TranslateInRegion({0, 2, 0});
        if (point.TranslateToFloor(side) && character->CanMoveTo(point)) return point;
    }
    return {};
}

void FixedItemDoorBase::SaveState(BinaryWriter& writer) {
    FixedItem::SaveState(writer);
    // Saved because quest requests change it during play, so the record's value may no longer
    // hold. RestoreState must read it at the same place, after the base's data.
    writer.WriteBool(m_autoCloseEnabled);
}

void FixedItemDoorBase::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedItem::RestoreState(reader, restoration);
    if (restoration == kAfterLoad) m_autoCloseEnabled = reader.ReadBool();
}

// --- Animated doors --------------------------------------------------------------------------------------------------

static const Name& GetItemDoorObstacleEvent() {
    // Built at the first call rather than during static initialisation, whose order across source
    // files isn't fixed.
    static const Name kObstacle("Obstacle");
    return kObstacle;
}

void FixedItemDoor::Load(const LoadTable& record) {
    FixedItemDoorBase::Load(record);
    m_hasObstacleCallback = m_openLook.HasEvent(GetItemDoorObstacleEvent());
}

void FixedItemDoor::Open() {
    m_openLook.PlayClip(*this);
    PlaySkillWarningFx();
    EventManager::Send(
        GameEvent_FixedItemUse{.objectName = GetObjectName(), .userId = m_lastUser, .objectId = GetObjectId()});
}

void FixedItemDoor::InstantaneousOpen() {
    m_openLook.PoseAtEnd(*this);
    // No clip runs here that would send "End", so this does what AnimationCallback does at the end
    // of an opening.
    if (!m_removeObstaclesWhileOpen && !m_hasObstacleCallback) SetObstaclesPending(true);
}

void FixedItemDoor::Close() { m_closeLook.PlayClip(*this); }

void FixedItemDoor::InstantaneousClose() {
    m_closeLook.PoseAtEnd(*this);
    SetObstaclesPending(true);
    m_closedEffect.StartFx();
}

void FixedItemDoor::AnimationCallback(int channel, const Name& event) {
    FixedItemDoorBase::AnimationCallback(channel, event);
    if (event == kAnimationEnd) {
        if (IsClosed()) m_closedEffect.StartFx();
        // A closed door gets its obstacle here in every case. An open one gets it back only if
        // neither the record's flag nor an "Obstacle" event in the opening clip is there to keep
        // the way free.
        if (IsClosed() || (!m_removeObstaclesWhileOpen && !m_hasObstacleCallback)) SetObstaclesPending(true);
    } else if (event == GetItemDoorObstacleEvent()) {
        if (IsOpen())
            RemovePathObstacle();
        else
            SetObstaclesPending(true);
    }
}

// --- Doors that swap meshes ------------------------------------------------------------------------------------------

void FixedItemDoorSwapping::Load(const LoadTable& record) {
    FixedItemDoorBase::Load(record);
    const std::string own = record.GetString("mesh");
    m_openMesh = record.GetString("openMesh", own);
    m_closedMesh = record.GetString("closedMesh", own);
}

void FixedItemDoorSwapping::Close() {
    SetMesh(m_closedMesh);
    // The obstacle comes together with the mesh, without waiting for an animation event. A normal
    // opening needs no counterpart in Open, because SetFixedItemState removes the obstacle.
    CreatePathObstacle();
    m_closedEffect.StartFx();
}

}  // namespace GAME
