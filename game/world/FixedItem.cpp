/*
 * Keeps the state, lock, skill and bonus of a usable object in the world, and hands decisions
 * about its behaviour to a controller. A saved or replicated state first waits in m_pendingState;
 * InitialUpdate applies it, and Begin, called afterwards by the subclass, chooses a first state
 * only if there still is none. SetFixedItemState does nothing here: subclasses override it and
 * report the result through SetCurrentState, which keeps the controller informed. Updates run the
 * timer, auras and controller, and create path obstacles once the item is in the world.
 */
#include "game/world/FixedItem.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/items/loot/LootDropPlace.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/world/FixedItemController.h"
#include "game/world/FixedItemSkill.h"

namespace GAME {

REGISTER_CLASS(FixedItem, FixedActor)

FixedItem::FixedItem() {
    SetSaveState(true);
    SetShouldServerSpawn(true);
}

FixedItem::~FixedItem() { ObjectManager::DestroyObject(m_skill); }

// --- Life cycle ------------------------------------------------------------------------------------------------------

void FixedItem::Load(const LoadTable& record) {
    FixedActor::Load(record);
    m_bonus.Load(record);
    m_skill = ObjectManager::CreateObjectFromFile<FixedItemSkill>(record.GetString("skillName"));
    if (m_skill) m_skill->AssignParent(this);
    // In DueSkill a countdown of 0 means that nothing is due, so a delay is at least 1 ms: 1.5
    // seconds give 1500, and 0 gives 1.
    m_skillDelay = std::max(SecondsToMs(record.GetFloat("skillDelay")), 1);
    m_activeEffect.LoadFX(record.GetString("activeEffectName"), this);
    // The fields count from 1, so index 0 holds "sound1". InitialUpdate turns these names into the
    // sound table.
    for (int i = 0; i < 5; ++i) m_soundNames[i] = record.GetString("sound" + std::to_string(i + 1));
    m_locked = record.GetBool("locked");
    m_lockedSound.SetRecord(record.GetString("lockedSound"));
    m_lockedTextTag = record.GetString("lockedTextTag");
    m_perPartyMemberDropItem.baseName = record.GetString("perPartyMemberDropItemName");
    m_factionPack.Load(record);
}

bool FixedItem::PreLoad(bool wait) {
    if (!FixedActor::PreLoad(wait)) return false;
    if (m_skill) m_skill->PreLoad();
    m_lockedSound.PreLoad();
    m_animationSounds.PreLoad();
    m_activeEffect.PreLoad(wait);
    return true;
}

void FixedItem::OnAddToLevel(Level* level) {
    FixedActor::OnAddToLevel(level);
    // Only noted here, since the item may not be in the world yet; UpdateSelf creates the
    // obstacles.
    m_obstaclesPending = true;
}

void FixedItem::OnMoveInLevel(Level* level) {
    FixedActor::OnMoveInLevel(level);
    m_obstaclesPending = true;
}

void FixedItem::InitialUpdate() {
    FixedActor::InitialUpdate();
    // Emptied as it is taken; otherwise GetLastingState would go on returning this old value after
    // later changes and it would be saved and sent.
    const FixedItem_State pending = std::exchange(m_pendingState, FixedItem_State::None);
    if (pending != FixedItem_State::None) SetFixedItemState(pending, 0, /*instant=*/true, /*flag=*/false);

    // Cleared first so that a repeated initial update doesn't add the sounds twice. Each sound is
    // filed under the animation event of the same name, so the event "sound2" plays the second
    // one.
    m_animationSounds.Clear();
    for (int i = 0; i < 5; ++i)
        m_animationSounds.Add(Name::Create("sound" + std::to_string(i + 1)), m_soundNames[i], 100);
    EventManager::Send(GameEvent_FixedItemEnter{.objectName = GetObjectName(), .objectId = GetObjectId()});
}

void FixedItem::Begin(FixedItem_State first, std::unique_ptr<FixedItemController> controller) {
    // A restored state wins: if InitialUpdate has already applied Open, a first state of Closed is
    // ignored.
    if (m_state == FixedItem_State::None) SetFixedItemState(first, 0, /*instant=*/true, /*flag=*/true);
    // Dropped before the check below, so that a network client or the editor is left without a
    // controller.
    m_controller = nullptr;
    if (gEngine->IsNetworkClient() || gEngine->IsEditor()) return;
    m_controller = std::move(controller);
    m_controller->SetParent(this);
    m_controller->LoadFromDatabase(GetObjectName());
    // The controller must know its parent and state before its own InitialUpdate; the one for
    // containers reads the state there to see whether it is already open.
    m_controller->SetFixedItemState(m_state);
    m_controller->InitialUpdate();
}

void FixedItem::UpdateSelf(int elapsedMs) {
    FixedActor::UpdateSelf(elapsedMs);
    m_timer.Update();
    m_auras.Update(*this, elapsedMs);
    // The controller gets the timer's elapsed time rather than elapsedMs, so it also counts time
    // in which the region wasn't updated. The auras get elapsedMs.
    if (m_controller) m_controller->Update(m_timer.GetElapsedTime());
    // The flag stays set until the item is in the world, so the creation is put off and not lost.
    if (m_obstaclesPending && IsInWorld()) {
        CreatePathObstacle();
        m_obstaclesPending = false;
    }
}

void FixedItem::AnimationCallback(int channel, const Name& event) {
    FixedActor::AnimationCallback(channel, event);
    m_animationSounds.Play(event, GetCoords());
    if (m_controller) m_controller->AnimationCallback(channel, event);
}

void FixedItem::SetCurrentState(FixedItem_State state) {
    m_state = state;
    // There is no controller on a network client, nor while Begin sets the first state; Begin
    // passes the state on itself.
    if (m_controller) m_controller->SetFixedItemState(state);
}

void FixedItem::CreatePathObstacle() {
    if (!gEngine->IsEditor()) CreatePathObstacles();
}

// --- Use ------------------------------------------------------------------------------------------------------------

void FixedItem::RequestToUse(unsigned characterId) {
    // The controller hears of the touch even if the item is locked, and has to check the lock
    // itself. The lock is read after that, so the sound follows whatever the touch has changed.
    if (m_controller) m_controller->HasBeenTouchedByActor(characterId);
    if (IsLocked() || IsAlternateLock(characterId)) PlayLockedSound();
}

void FixedItem::UseOnTarget(unsigned userId, const std::vector<unsigned>& targetIds) {
    // The event is for players only, but the targets get the bonus whoever the user is.
    if (ObjectManager::GetObject<Player>(userId))
        EventManager::Send(
            GameEvent_FixedItemUse{.objectName = GetObjectName(), .userId = userId, .objectId = GetObjectId()});
    GiveBonusToTargets(targetIds);
}

void FixedItem::GiveBonusToTargets(const std::vector<unsigned>& targetIds) {
    // The bonus is credited to a shrine only while the item is Active. Ids that no longer belong
    // to a character are skipped below.
    const PlayStatsLifeType source =
        m_state == FixedItem_State::Active ? PlayStatsLifeType::Shrine : PlayStatsLifeType::Unknown;
    for (const unsigned id : targetIds)
        if (auto* target = ObjectManager::GetObject<Character>(id)) target->TakeBonus(m_bonus, false, source);
}

void FixedItem::UseSkillOnTargets(unsigned userId, const std::vector<unsigned>& targetIds) {
    if (m_skill) m_skill->ProcessTargetResults(userId, targetIds);
}

void FixedItem::PlaySkillWarningFx() {
    if (m_skill) m_skill->PlayWarningFx();
}

WorldVec3 FixedItem::GetMoveToPoint(unsigned characterId) const {
    WorldVec3 point = GetCoords();
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    if (!character || !HasMesh()) return point;
    // The direction runs from the item to the character, so the point lies on the side the
    // character comes from. With the character 10 units away and a usable range of 2, the point is
    // 2 units from the item. Without a character or a mesh it is the item's own position.
    const Vec3 direction = (character->GetCoords() - point).Normalized();
    point.TranslateToFloor(direction * GetUsableRange(character->GetRadius()));
    return point;
}

void FixedItem::NotifyAllies(unsigned attackerId) const {
    constexpr float kHearingDistance = 20;
    std::vector<unsigned> allies;
    gGameEngine->GetTargetsInRadius(m_factionPack, GetCoords(), kHearingDistance, allies, 0, /*friends=*/true,
                                    /*includeHiding=*/false);
    // The item is reported as the one attacked, so its friends within the distance react to
    // whoever has opened or hit it.
    for (const unsigned id : allies)
        if (auto* ally = ObjectManager::GetObject<Character>(id)) ally->AllyAttacked(GetObjectId(), attackerId);
}

// --- Loot -----------------------------------------------------------------------------------------------------------

WorldCoords FixedItem::GetLootDropCoords() const { return FindLootDropCoords(*this, GetCenterOfMass()); }
float FixedItem::GetLootDropRadius() const { return FindLootDropRadius(*this); }

// --- Texts, saving, replication -------------------------------------------------------------------------------------

std::wstring FixedItem::GetGameDescription(bool, bool highlight) const {
    return Describe(GetDescriptionTag(), highlight, L"^n", IsLocked() ? m_lockedTextTag : "");
}

void FixedItem::SaveState(BinaryWriter& writer) {
    FixedActor::SaveState(writer);
    // An item that is saved before its initial update still has its state pending; m_state alone
    // would write None and lose it. RestoreState reads the fields in the same order.
    writer.WriteInt32(static_cast<int>(GetLastingState()));
    writer.WriteBool(m_locked);
    m_perPartyMemberDropItem.SaveState(writer);
    writer.WriteUInt32(m_proxyLevel);
    writer.WriteUInt32(m_dueSkill.userId);
    writer.WriteInt32(m_dueSkill.countdown);
}

void FixedItem::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedActor::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    // Not applied here: the state waits for InitialUpdate, which sets it without sounds or events.
    m_pendingState = static_cast<FixedItem_State>(reader.ReadInt32());
    m_locked = reader.ReadBool();
    m_perPartyMemberDropItem.RestoreState(reader);
    m_proxyLevel = reader.ReadUInt32();
    m_dueSkill.userId = reader.ReadUInt32();
    m_dueSkill.countdown = reader.ReadInt32();
}

// One byte: the state, and the lock in its highest bit.
static constexpr unsigned char kReplicatedLock = 0x80;

void FixedItem::WriteReplicationData(NetPacketOutBuffer& out) const {
    FixedActor::WriteReplicationData(out);
    // Open is 3, so a locked open item is sent as 0x83, and the reader splits that into 3 and
    // true. State numbers must stay below 128 to leave the highest bit free; the largest now is
    // 13.
    const auto data =
        static_cast<unsigned char>(static_cast<int>(GetLastingState()) | (m_locked ? kReplicatedLock : 0));
    out.AddByte(&data);
}

void FixedItem::ReadReplicationData(NetPacketInBuffer& in) {
    FixedActor::ReadReplicationData(in);
    const auto data = in.Take<unsigned char>();
    m_replicated = {static_cast<FixedItem_State>(data & ~kReplicatedLock), (data & kReplicatedLock) != 0};
}

void FixedItem::ApplyReplicationData() {
    FixedActor::ApplyReplicationData();
    m_locked = m_replicated.locked;
    // Has to happen before InitialUpdate, which is where a pending state is applied. None is no
    // pending state, so Begin then picks the first one.
    m_pendingState = m_replicated.state;
}

}  // namespace GAME
