/*
 * Moves doors and levers between Closed and Open through the passing states Opening and Closing. A
 * use first goes to the record's script and, unless that handles it, becomes a command on the
 * network interface. Open() and Close() start a clip, and the clip's end event, arriving in
 * AnimationCallback, completes the state. Restoring and replication skip the motion and set an end
 * state through Pose. Doors override the same methods to keep their path obstacles, closed effect
 * and usable side in step with the state.
 */
#include "game/world/FixedDoor.h"

#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordWords.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_ABSTRACT_CLASS(FixedSwitch, FixedActor)
REGISTER_CLASS(FixedLever, FixedSwitch)
REGISTER_CLASS(FixedDoor, FixedSwitch)

// --- Doors and levers -----------------------------------------------------------------------------------------------

FixedSwitch::FixedSwitch() {
    SetSaveState(true);
    SetShouldServerSpawn(true);
}

void FixedSwitch::Load(const LoadTable& record) {
    FixedActor::Load(record);
    m_state = record.GetBool("open") ? State::Open : State::Closed;
    m_locked = record.GetBool("locked");
    m_interaction = ResolveEnum_Interaction(record.GetString("interaction"));
    m_autoClose = record.GetBool("autoClose");
    // The countdown starts full, so a switch that its record makes both open and self-closing
    // begins counting without a call of Open().
    m_autoClosePeriod = m_autoCloseCountdown = SecondsToMs(record.GetFloat("autoClosePeriod", 5000));
    m_lockedSound.SetRecord(record.GetString("lockedSound"));
    m_openLook.Load(record, "open");
    m_closeLook.Load(record, "close");
    m_lockedTag = record.GetString("lockedTag");
    m_hooks.Load(GetObjectId(), record, "doorHooks");
}

FixedSwitch::Interaction FixedSwitch::ResolveEnum_Interaction(const std::string& word) {
    // The position of the word in the list is the enum value, so the order must match Interaction:
    // "Open" gives 0 and "Close" gives 1. A word outside the list falls back to Both.
    return ReadWord(word, {"Open", "Close"}, Interaction::Both);
}

bool FixedSwitch::PreLoad(bool wait) {
    if (!FixedActor::PreLoad(wait)) return false;
    m_lockedSound.PreLoad();
    m_openLook.PreLoad(wait);
    m_closeLook.PreLoad(wait);
    return true;
}

// A switch that starts open has never played its animation, so it is posed at the last frame.
void FixedSwitch::InitialUpdate() {
    if (IsOpen()) m_openLook.PoseAtEnd(*this);
    FixedActor::InitialUpdate();
}

// Without a clip no end event would arrive to finish the motion, so the state stays as it is. The
// countdown is refilled here but runs only in state Open, so the time the clip takes isn't
// counted.
bool FixedSwitch::Open() {
    if (!m_openLook.HasClip()) return false;
    m_autoCloseCountdown = m_autoClosePeriod;
    m_openLook.PlayClip(*this);
    m_state = State::Opening;
    m_openLook.PlaySound(*this);
    return true;
}

bool FixedSwitch::Close() {
    if (!m_closeLook.HasClip()) return false;
    m_closeLook.PlayClip(*this);
    m_state = State::Closing;
    m_closeLook.PlaySound(*this);
    return true;
}

// Closing counts as not open, so a switch on its way to closed turns round; one that is Opening is
// left alone.
void FixedSwitch::RequestToOpen() {
    if (!IsOpenOrOpening(m_state)) Open();
}

void FixedSwitch::RequestToClose() {
    if (IsOpenOrOpening(m_state)) Close();
}

// Goes straight to an end state, with no clip whose end event has to be awaited. Being virtual, it
// also lets a door update its closed effect when the base class restores or replicates.
void FixedSwitch::Pose(bool open) {
    m_state = open ? State::Open : State::Closed;
    (open ? m_openLook : m_closeLook).PoseAtEnd(*this);
}

void FixedSwitch::AnimationCallback(int channel, const Name& event) {
    FixedActor::AnimationCallback(channel, event);
    // Other events leave the state alone. An end event in Open or Closed matches neither case
    // below, so it changes nothing either.
    if (event != kAnimationEnd) return;
    if (m_state == State::Opening) m_state = State::Open;
    if (m_state == State::Closing) m_state = State::Closed;
}

void FixedSwitch::UpdateSelf(int elapsedMs) {
    FixedActor::UpdateSelf(elapsedMs);
    // A countdown below 1 means parked or already spent, which keeps the command from being sent
    // again while the switch waits to close. With 1000 ms left and updates of 400 ms it goes 600,
    // 200, -200: the third update sends the command, and the fourth returns here. Open() refills
    // it.
    if (!m_autoClose || !IsOpen() || m_autoCloseCountdown < 1 || gEngine->IsNetworkClient()) return;
    m_autoCloseCountdown -= elapsedMs;
    if (m_autoCloseCountdown <= 0) gGameEngine->GetNetworkInterface()->QuestCommandOpenDoor(GetObjectId(), false);
}

void FixedSwitch::SetAutoClose(bool autoClose) {
    m_autoClose = autoClose;
    // An open switch gets the full period from now on. In the other states -1 parks the countdown
    // until the next Open().
    m_autoCloseCountdown = IsOpen() ? m_autoClosePeriod : -1;
}

// --- Use -------------------------------------------------------------------------------------------------------------

bool FixedSwitch::CanInteract() const {
    // Open-only needs state Closed and close-only needs state Open, so both are false during a
    // motion. Both is true even then; CanInteractWithEntity catches that case.
    return m_interaction == Interaction::Both || (m_interaction == Interaction::Open ? IsClosed() : IsOpen());
}

// A locked switch is still of interest if it has a text to show for its lock.
bool FixedSwitch::IsOfInterest() const { return (!m_locked || !m_lockedTag.empty()) && CanInteract(); }

bool FixedSwitch::CanInteractWithEntity(unsigned characterId) const {
    // A switch in motion accepts nobody, and the id must belong to an existing entity. The
    // override in FixedDoor relies on that second check.
    return (IsOpen() || IsClosed()) && ObjectManager::GetObject<Entity>(characterId);
}

void FixedSwitch::RequestToUse(unsigned characterId) {
    if (!LetScriptHandleUse(characterId)) Use(characterId);
}

bool FixedSwitch::LetScriptHandleUse(unsigned characterId) {
    return m_hooks.ExecuteOnInteract(GetObjectId(), characterId);
}

// A use that could have no effect ends silently, while a lock, a motion or an unsuitable user gets
// the refusal. Past both checks the state is Open or Closed, so IsClosed() as the argument makes
// the use a toggle: true asks to open, false to close. The state itself isn't touched here.
void FixedSwitch::Use(unsigned characterId) {
    if (!CanInteract()) return;
    if (m_locked || !CanInteractWithEntity(characterId))
        Refuse(characterId);
    else
        gGameEngine->GetNetworkInterface()->QuestCommandOpenDoor(GetObjectId(), IsClosed());
}

void FixedSwitch::Refuse(unsigned characterId) {
    // Only a player has the voice line; the locked sound plays for other users too.
    if (auto* player = ObjectManager::GetObject<Player>(characterId)) player->PlayLockedDoorVox();
    m_lockedSound.Play(GetCoords());
}

// --- Texts, saving and replication -----------------------------------------------------------------------------------

std::wstring FixedSwitch::GetGameDescription(bool, bool highlight) const {
    return Describe(GetDescriptionTag(), highlight, L" ", m_locked ? m_lockedTag : "");
}

// A switch that closes automatically is saved as closed.
void FixedSwitch::SaveState(BinaryWriter& writer) {
    FixedActor::SaveState(writer);
    // The three values are read back in this order by RestoreState. A switch caught while opening
    // is saved as open, and one caught while closing as closed.
    writer.WriteBool(IsOpenOrOpening(m_state) && !m_autoClose);
    writer.WriteBool(m_locked);
    writer.WriteBool(m_autoClose);
}

void FixedSwitch::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedActor::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    Pose(reader.ReadBool());
    m_locked = reader.ReadBool();
    m_autoClose = reader.ReadBool();
}

void FixedSwitch::WriteReplicationData(NetPacketOutBuffer& out) const {
    FixedActor::WriteReplicationData(out);
    const unsigned char locked = m_locked;
    out.AddByte(&locked);
    // The state goes out as four bytes because State is an int; ReadReplicationData must take the
    // same type, after the lock byte.
    out.AddBytes4(&m_state);
}

void FixedSwitch::ReadReplicationData(NetPacketInBuffer& in) {
    FixedActor::ReadReplicationData(in);
    // The values wait in m_replicated, and the live state changes only in ApplyReplicationData.
    m_replicated.locked = in.Take<unsigned char>() != 0;
    m_replicated.state = in.Take<State>();
}

void FixedSwitch::ApplyReplicationData() {
    FixedActor::ApplyReplicationData();
    m_locked = m_replicated.locked;
    // A motion isn't resumed from its middle: Opening arrives as the open pose and Closing as the
    // closed one.
    Pose(IsOpenOrOpening(m_replicated.state));
}

// --- Doors ----------------------------------------------------------------------------------------------------------

static const Name& GetObstacleEvent() {
    static const Name kObstacle("Obstacle");
    return kObstacle;
}

void FixedDoor::Load(const LoadTable& record) {
    FixedSwitch::Load(record);
    m_direction = ResolveEnum_Direction(record.GetString("direction"));
    m_closedEffect.LoadFX(record.GetString("closedEffect"), this, record.CreateName("closedEffectAttachPoint"));
}

FixedDoor::Direction FixedDoor::ResolveEnum_Direction(const std::string& word) {
    return ReadWord(word, {"Front", "Back"}, Direction::Both);
}

bool FixedDoor::PreLoad(bool wait) {
    if (!FixedSwitch::PreLoad(wait)) return false;
    m_closedEffect.PreLoad(wait);
    return true;
}

void FixedDoor::InitialUpdate() {
    FixedSwitch::InitialUpdate();
    // The base class has posed a door that starts open by now, so the obstacles are made for the
    // pose it really has.
    CreatePathObstacles();
    ShowClosedEffect(IsClosed());
}

void FixedDoor::ShowClosedEffect(bool shown) {
    if (shown)
        m_closedEffect.StartFx();
    else
        m_closedEffect.StopFx();
}

bool FixedDoor::CheckLOS(const Ray& ray, float distance) const {
    // An open door lets sight through without a test. While it moves, the base class still tests
    // the ray.
    return IsOpen() || FixedSwitch::CheckLOS(ray, distance);
}

// The animation may have an event for when the path is free; without one the obstacles are removed at once.
bool FixedDoor::Open() {
    if (!FixedSwitch::Open()) return false;
    // Asked for after the base class has started the opening clip, so that this is the clip whose
    // events are checked.
    const GraphicsAnim* clip = GetCurrentAnimation();
    if (!clip || !clip->HasCallbackPoint(GetObstacleEvent())) RemovePathObstacles();
    return true;
}

bool FixedDoor::Close() {
    if (!FixedSwitch::Close()) return false;
    // The obstacles made for the open pose no longer fit once the door moves. AnimationCallback
    // makes new ones at the obstacle event or at the end of the clip.
    RemovePathObstacles();
    return true;
}

void FixedDoor::Pose(bool open) {
    FixedSwitch::Pose(open);
    ShowClosedEffect(!open);
}

void FixedDoor::AnimationCallback(int channel, const Name& event) {
    // Taken before the base class handles the event, since that may turn Opening into Open; the
    // comparison below detects the end of a motion this way.
    const State before = GetOpenCloseState();
    FixedSwitch::AnimationCallback(channel, event);
    if (event == GetObstacleEvent()) {
        // The same event means opposite things: the way becomes free while opening and blocked
        // while closing.
        if (before == State::Opening) RemovePathObstacles();
        if (before == State::Closing) CreatePathObstacles();
    } else if (GetOpenCloseState() != before) {  // the door has finished moving, so its obstacles have moved
        CreatePathObstacles();
        ShowClosedEffect(IsClosed());
    }
}

bool FixedDoor::CanInteractWithEntity(unsigned characterId) const {
    // Must come first, because it ensures that the entity looked up below exists.
    if (!FixedSwitch::CanInteractWithEntity(characterId)) return false;
    const bool isAtFront = IsEntityAtFront(ObjectManager::GetObject<Entity>(characterId));
    // For Back the right side is false, so the user passes only with isAtFront false; for Front it
    // is the reverse.
    return m_direction == Direction::Both || isAtFront == (m_direction == Direction::Front);
}

}  // namespace GAME
