// An NPC and the players who come to it: conversations, greetings, gifts and boat trips.
#include <memory>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"
#include "engine/events/EventManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/GameEvents.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/monsters/npc/ControllerNpc2.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/NpcData.h"
#include "game/player/Player.h"
#include "game/quests/Conversation.h"
#include "game/world/Travel.h"

namespace GAME {

// --- Being spoken to -------------------------------------------------------------------------------------------------

bool Npc::IsOfInterest() const { return HasConversation() || IsBoatMaster(); }

// A client only converses once the server has agreed, so the server's cooldown is the one that counts.
bool Npc::IsAvailableForConversations() const {
    return m_isAvailableForConversations && (gEngine->IsNetworkClient() || m_conversationCooldownMs < 1);
}

bool Npc::HasAvailableSpeech() const {
    return HasConversation() && GetConversation()->HasAvailableSpeech(/*isNew=*/nullptr);
}

void Npc::OnPlayerInteract(unsigned playerId, bool, bool) {
    Converse(playerId);
    // This method runs on every machine, but the item is requested only on the player's own, so
    // one interaction gives one item. It doesn't depend on Converse: the item drops even while the
    // cooldown turns the conversation down.
    if (playerId == gGameEngine->GetPlayerId()) DispenseItem(playerId);
}

void Npc::Converse(unsigned playerId) {
    constexpr int kCooldownMs = 1000;
    const bool isLocal = playerId == gGameEngine->GetPlayerId();
    // Boat trips are stored with the local player, so only that player's machine can take this
    // branch, and it does so regardless of the cooldown. Other machines treat the same interaction
    // as an ordinary talk.
    if (isLocal && IsBoatMaster()) {
        TurnToVisitor(playerId);
        OfferBoatTrip();
    } else if (IsAvailableForConversations()) {
        // Set before the test for an open window, so an attempt that ends there also blocks the
        // next one for a second. Clients set it too but don't check it.
        m_conversationCooldownMs = kCooldownMs;
        // Outside a client, interacting again while this NPC's window is open does nothing more:
        // no turn, no event, no greeting.
        if (!gEngine->IsNetworkClient() && IsConversationOpen()) return;
        TurnToVisitor(playerId);
        // The event goes out for remote players as well; only the window and the voice are
        // reserved for the local one.
        EventManager::Send(GameEvent_Talk{.objectName = GetObjectName(), .playerId = playerId});
        if (isLocal && HasAvailableSpeech()) return OpenConversation(playerId);
        if (isLocal) m_voice.Speak(this, DialogPak::Kind::Greeting, &GetCoords());
    }
    if (isLocal) DeleteSocialTarget(playerId);  // no window has opened, so none will close and end the talk
}

void Npc::TurnToVisitor(unsigned playerId) {
    // The ChatAction is a temporary, used just for its turn towards the player. A busy NPC isn't
    // turned.
    if (IsAtLeisure()) ChatAction(GetObjectId(), playerId).FaceTarget(playerId);
}

// On a client the NPC isn't stopped: it does what the server's NPC does, perhaps for a quest.
void Npc::OpenConversation(unsigned playerId) {
    if (!gEngine->IsNetworkClient()) GetMovementManager().Stop();
    if (auto* controller = GetControllerAs<ControllerAI>()) controller->Chat(playerId);
    if (GameUIInterface* ui = gGameEngine->GetUI()) ui->OpenConversation(GetObjectId(), playerId, GetConversation());
    // Set even if there is no UI. The next NoticeClosedConversation then finds no window, clears
    // the flag and lets a chatting NPC go on.
    m_isStoppedByConversation = true;
}

bool Npc::IsConversationOpen() const {
    const GameUIInterface* ui = gGameEngine->GetUI();
    return ui && ui->GetConversationOwner() == GetObjectId();
}

// The local player is never a social target, so nothing else tells the controller that the window has closed, or
// that none has opened.
void Npc::NoticeClosedConversation() {
    if (!m_isStoppedByConversation || IsConversationOpen()) return;
    m_isStoppedByConversation = false;
    auto* controller = GetControllerAs<ControllerNpc2>();
    // An NPC that has left the Chatting state meanwhile is already doing something else and isn't
    // disturbed.
    if (controller && GetActionState() == ActionState::Chatting) controller->ResumeAfterConversation();
}

void Npc::SayHello() {
    if (!HasConversation()) m_voice.Speak(this, DialogPak::Kind::Greeting, &GetCoords());
}

void Npc::SayGoodbye() {
    if (!HasConversation()) m_voice.Speak(this, DialogPak::Kind::Goodbye, &GetCoords());
}

void Npc::DispenseItem(unsigned playerId) {
    constexpr unsigned kOnTheGround = 0;
    // Looking up an unknown player adds an empty entry, which means the same as no item.
    const std::string& record = m_dispenseItems[playerId];
    if (record.empty()) return;
    // Each drop gets a new seed, even when the record is the same as before.
    const ItemReplicaInfo item{.baseName = record, .seed = gGameEngine->GetRandomGen().GenerateSeed()};
    gGameEngine->GetNetworkInterface()->CreateItem(kOnTheGround, GetCoords(), item, /*name=*/nullptr);
}

// --- Social targets --------------------------------------------------------------------------------------------------

bool Npc::IsChattingWithPlayer(unsigned playerId) const { return m_socialTargets.Contains(playerId); }
void Npc::AddSocialTarget(unsigned playerId) { m_socialTargets.Add(playerId); }

void Npc::DeleteSocialTarget(unsigned playerId) {
    // A client also tells the server, whether or not the player is in its own list. Converse
    // relies on this to release the local player when no window has opened.
    if (gEngine->IsNetworkEnabled() && !gEngine->IsNetworkServer()) {
        gGameEngine->GetNetworkInterface()->DisengageNpc(playerId, GetObjectId());
    }
    m_socialTargets.Remove(playerId);
}

void Npc::OnConversationEnd(unsigned playerId) {
    // Unlike a direct DeleteSocialTarget, this sends no message for a player who isn't in the
    // list.
    if (IsChattingWithPlayer(playerId)) DeleteSocialTarget(playerId);
}

void Npc::UpdateSocialTargetList() {
    for (const unsigned playerId : m_socialTargets.FindAbsent(*this)) DeleteSocialTarget(playerId);
}

// --- NPC data stored with the local player ---------------------------------------------------------------------------

void Npc::SetBoatMaster(bool, const std::string& text, int x, int y, int z) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    // The trip is kept by the player and not by the NPC, so it outlasts this object: when the NPC
    // is loaded anew, RestoreInteractState asks the player and puts the icon back.
    player->AddBoatMaster({GetObjectName(), text, x, y, z});
    SetBoatMasterPunctuation();
}

// A boat master offers his trips in place of a conversation, and so shows only their icon.
void Npc::UpdatePunctuation() {
    if (!IsBoatMaster()) Character::UpdatePunctuation();
}

void Npc::SetBoatMasterPunctuation() { AttachPunctuation("records/fx/ui/npctravelicon01.dbr"); }

void Npc::RestoreInteractState() {
    if (IsBoatMaster()) SetBoatMasterPunctuation();
}

void Npc::OfferBoatTrip() const {
    BoatMasterData trip;
    GetBoatMaster(trip);
    Region* region = gEngine->GetWorld()->GetRegionContainingPoint(trip.x, trip.y, trip.z);
    // If no region contains the destination, no dialog appears.
    if (!region) return;
    const IntVec3 offset = region->GetOffsetFromWorld();
    // World coordinates become coordinates within the region: x = 1250 with an offset of 1200
    // gives 50. Subtracting as integers before the conversion keeps large coordinates exact.
    const Vec3 position{static_cast<float>(trip.x - offset.x), static_cast<float>(trip.y - offset.y),
                        static_cast<float>(trip.z - offset.z)};
    ActivityManager::Get()->Add(std::make_unique<TeleportDialogHandler>(WorldVec3(region, position), trip.text));
}

bool Npc::IsBoatMaster() const {
    const Player* player = gGameEngine->GetMainPlayer();
    // All four lookups convert the object name in this same way, since the player's data is
    // searched by that form of it.
    return player && player->IsBoatMaster(MakeLowerBackslashPath(GetObjectName()));
}

void Npc::GetBoatMaster(BoatMasterData& out) const {
    const Player* player = gGameEngine->GetMainPlayer();
    // Without a main player, out keeps what it held. OfferBoatTrip isn't affected, as Converse
    // calls it only after IsBoatMaster has found a player.
    if (player) player->GetBoatMaster(MakeLowerBackslashPath(GetObjectName()), out);
}

bool Npc::IsPlayerNpcDialog() const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && player->IsNpcDialog(MakeLowerBackslashPath(GetObjectName()));
}

void Npc::GetPlayerNpcDialog(NpcDialogData& out) const {
    const Player* player = gGameEngine->GetMainPlayer();
    // Here too, out is left unchanged if there is no main player.
    if (player) player->GetNpcDialog(MakeLowerBackslashPath(GetObjectName()), out);
}

}  // namespace GAME
