/*
 * Moves players on through three kinds of portal: boats, riftgates and the last portal of the
 * game. One class serves boats and riftgates, and m_staticPortal decides at each step which way to
 * go. A use by the local player only starts the journey: a boat queues a question, a riftgate
 * sends a travel event, and the last portal opens a dialog whose answer its UpdateSelf collects.
 * UpdateSelf also keeps locked portals free of obstacles where that is wanted, and removes
 * riftgates that are no longer listed.
 */
#include "game/world/FixedItemTeleport.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/effects/EffectEntity.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/network/PartyManager.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"

namespace GAME {

REGISTER_CLASS(FixedItemTeleport, FixedItem)
REGISTER_CLASS(FixedItemTyphonPortal, FixedItem)

// --- Boats and riftgates --------------------------------------------------------------------------------------------

void FixedItemTeleport::Load(const LoadTable& record) {
    LockableItem::Load(record);
    m_staticPortal = record.GetBool("staticPortal");
    m_textTag = record.GetString("textTag", "tagSBoatQuestion");
    m_noObstaclesWhenLocked = record.GetBool("noObstaclesWhenLocked");
}

void FixedItemTeleport::InitialUpdate() {
    LockableItem::InitialUpdate();
    if (!gEngine->IsEditor()) return SetOperation(/*quiet=*/false);
    // The editor locks the portal through the base class, which skips the animation, sound and
    // effect of LockableItem::SetLock. It is also made to act as a boat, because UpdateRiftgate
    // would remove a gate that isn't listed.
    FixedItem::SetLock(true);
    m_staticPortal = m_noObstaclesWhenLocked = true;
}

void FixedItemTeleport::CreatePathObstacle() {
    // LockableItem calls this on its animation events, so a riftgate has to opt out here rather
    // than once at the start.
    if (m_staticPortal) LockableItem::CreatePathObstacle();
}

void FixedItemTeleport::UpdateSelf(int elapsedMs) {
    LockableItem::UpdateSelf(elapsedMs);
    // The obstacle of a locked boat is removed in each update, because a later animation event may
    // create it again. Nothing may follow the riftgate's branch, which can destroy this object.
    if (!m_staticPortal)
        UpdateRiftgate(elapsedMs);
    else if (m_noObstaclesWhenLocked && IsLocked())
        RemovePathObstacle();
}

// A riftgate that the game engine doesn't list locks at once and is removed a moment later.
void FixedItemTeleport::UpdateRiftgate(int elapsedMs) {
    constexpr int kLastMs = 250;
    // Vanish destroys the object, so the function must return without touching a member again.
    if (m_forgottenMs > kLastMs) return Vanish();
    if (gGameEngine->ValidateArtifactPortal(GetObjectId())) {
        // The name is copied while the gate is listed, so that GetGameDescription can still show
        // it in the moments before the gate vanishes.
        m_ownerName = gGameEngine->GetPlayerName(gGameEngine->GetTeleportInfo(GetObjectId())->owner);
        m_forgottenMs = 0;
        return;
    }
    if (m_forgottenMs == 0) SetLock(true);
    // The lower limit of 1 moves the count off 0, so the gate is locked, with its sound, only
    // once. The upper limit keeps one long frame from using up the whole delay. With updates of 16
    // ms the count reaches 256 after 16 of them and the next one removes the gate; with updates of
    // 100 ms or more it is the fourth.
    m_forgottenMs += std::clamp(elapsedMs, 1, 100);
}

void FixedItemTeleport::Vanish() {
    // The effects are gathered first, so that moving them into the world can't upset the walk
    // through the attached entities. There they stop emitting and fade, instead of disappearing
    // together with the gate.
    std::vector<EffectEntity*> effects;
    for (unsigned i = 0; i < GetNumAttachedEntities(); ++i)
        if (auto* effect = DynamicCast<EffectEntity>(GetAttachedEntity(i))) effects.push_back(effect);
    for (EffectEntity* effect : effects) {
        effect->StopEmitting();
        effect->AddToWorld(effect->GetCoords());
    }
    ObjectManager::DestroyObject(this);
}

std::wstring FixedItemTeleport::GetGameDescription(bool noColour, bool highlight) const {
    if (m_staticPortal) return LockableItem::GetGameDescription(noColour, highlight);
    const TeleportInfo* info = gGameEngine->GetTeleportInfo(GetObjectId());
    return LocalizationManager::Instance().Localize("tagRiftgatePersonal",
                                                    info ? gGameEngine->GetPlayerName(info->owner) : m_ownerName);
}

WorldVec3 FixedItemTeleport::GetMoveToPoint(unsigned) const {
    // The goal is the portal's own position, so the character walks right into it.
    WorldVec3 point = GetCoords();
    point.PutOnFloor();
    return point;
}

void FixedItemTeleport::RequestToUse(unsigned characterId) {
    if (IsLocked()) return PlayLockedSound();
    EventManager::Send(
        GameEvent_FixedItemUse{.objectName = GetObjectName(), .userId = characterId, .objectId = GetObjectId()});
    // The use event above goes out for whoever uses the portal, but only the local player is asked
    // or sent on.
    if (characterId != gGameEngine->GetPlayerId() || !gGameEngine->GetMainPlayer()) return;
    if (m_staticPortal)
        UseBoat();
    else
        UseRiftgate(characterId);
}

void FixedItemTeleport::UseBoat() {
    const std::vector<LinkedGroup> groups = GetGroupsOf(*this);
    if (groups.empty()) {
        gEngine->Log(kLogInvalid, "Requested to use a boat that was not in a group with a destination.");
        return;
    }
    const std::vector<UniqueId>& landings = groups.front().members;
    // The destination is the first member of the first group that isn't this boat. In a group of A
    // and B, A leads to B and B to A; with a third member C, C would lead to A. A boat that is
    // alone in its group does nothing.
    const auto other = std::ranges::find_if(landings, [this](const UniqueId& id) { return id != GetUniqueID(); });
    if (other != landings.end())
        ActivityManager::Get()->Add(std::make_unique<TeleportDialogHandler>(GetRecordedPlace(*other), m_textTag));
}

void FixedItemTeleport::UseRiftgate(unsigned characterId) {
    const TeleportInfo* info = gGameEngine->GetTeleportInfo(GetObjectId());
    // A gate that is no longer listed and an owner outside the user's party both end in the same
    // message.
    if (info && gGameEngine->GetPartyManager()->AreInPartyTogether(info->owner, characterId))
        EventManager::Send(GameEvent_TravelGate{.gateId = GetObjectId()});
    else
        gGameEngine->GetDialogManager()->AddDialog(DialogType::Message, /*wantsAnswer=*/false,
                                                   InterestedParty::RemoteMessage, "tagRiftgateError01", /*modal=*/true,
                                                   0, /*closable=*/true);
}

void FixedItemTeleport::WriteReplicationData(NetPacketOutBuffer& out) const {
    LockableItem::WriteReplicationData(out);
    // The flag byte tells the reader whether an id follows, so ReadReplicationData must take the
    // two in this order, after the base class's data.
    const unsigned char hasId = HasUniqueID();
    out.AddByte(&hasId);
    if (hasId) out.AddBytes16(GetUniqueID().words);
}

void FixedItemTeleport::ReadReplicationData(NetPacketInBuffer& in) {
    LockableItem::ReadReplicationData(in);
    m_replicatedId = in.Take<unsigned char>() != 0 ? in.Take<UniqueId>() : UniqueId();
}

void FixedItemTeleport::ApplyReplicationData() {
    LockableItem::ApplyReplicationData();
    // A zero id means that none was sent, and the object's own id must then be kept.
    if (!m_replicatedId.IsZero()) SetUniqueID(m_replicatedId);
}

// --- The last portal ------------------------------------------------------------------------------------------------

void FixedItemTyphonPortal::InitialUpdate() {
    LockableItem::InitialUpdate();
    if (!gEngine->IsEditor()) return SetOperation(/*quiet=*/true);
    FixedItem::SetLock(true);
}

void FixedItemTyphonPortal::RequestToUse(unsigned characterId) {
    if (IsLocked()) return PlayLockedSound();
    if (characterId != gGameEngine->GetPlayerId() || !gGameEngine->GetMainPlayer()) return;
    const char* question = gGameEngine->GetPlayerUnlockedLevel() ? "TagPortalEndGame" : "tagTyphonUGPortalToOlympus";
    gGameEngine->GetDialogManager()->AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, InterestedParty::LastPortal,
                                               question, /*modal=*/true, 0, /*closable=*/true);
    // The dialog answers later, so UpdateSelf asks for the response under the same InterestedParty
    // until it is there.
    m_awaitingAnswer = true;
}

void FixedItemTyphonPortal::UpdateSelf(int elapsedMs) {
    LockableItem::UpdateSelf(elapsedMs);
    if (IsLocked()) RemovePathObstacle();
    if (!m_awaitingAnswer) return;
    const YesNoResponse response = gGameEngine->GetDialogManager()->GetResponseFor(InterestedParty::LastPortal);
    if (!response.found) return;
    // The flag is cleared for either answer, so a player who declines is asked again only after
    // using the portal again.
    m_awaitingAnswer = false;
    if (response.answer != 1) return;
    gGameEngine->AutoSave();
    gGameEngine->SetPlayerCompletedLevel(true);
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->EndGame(0);
}

WorldVec3 FixedItemTyphonPortal::GetMoveToPoint(unsigned characterId) const {
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    if (!character) return {};
    WorldVec3 point = GetCoords();
    const Vec3 direction = (character->GetCoords() - point).Normalized();
    // The character stops where the two radii touch. With the portal at x = 10 with radius 2, and
    // a character of radius 0.5 at x = 20, the goal is x = 12.5.
    point.TranslateToFloor(direction * (GetRadius() + character->GetRadius()));
    return point;
}

}  // namespace GAME
