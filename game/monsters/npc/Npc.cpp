/*
 * Loads an NPC from its record, drives it each frame, replicates it to other machines and saves it
 * with its level. Load creates the controller, InitialUpdate attaches it, and joining a herd may
 * then replace it. Incoming loot waits in m_receivedLoot from ReadReplicationData to
 * ApplyReplicationData. When a level unloads, OnLevelUnloading ends a quest command before
 * SaveState runs, and m_animationToSave carries a looping animation from one to the other. Each
 * pair of write and read methods must handle the same fields in the same order.
 */
#include "game/monsters/npc/Npc.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/CharacterProfile.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/npc/ControllerNpc2.h"
#include "game/monsters/npc/Herds.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Npc, Character)

namespace {

// A client's NPCs do what the server tells them.
const char* ChooseNpcController() {
    if (gEngine->IsNetworkClient()) return "records/controllers/player/charactercontrollerstub.dbr";
    if (gEngine->IsEditor()) return "records/controllers/editor/editorcontroller.dbr";
    return "records/controllers/npc/ai_npcdefault02.dbr";
}

}  // namespace

Npc::Npc() : m_unloadingHandler(this, &Npc::OnLevelUnloading) {
    SetPathMass(5);
    m_unloadingHandler.Register();
}

// --- Loading ---------------------------------------------------------------------------------------------------------

void Npc::Load(const LoadTable& record) {
    Character::Load(record);
    m_messageFileName = record.GetString("messageFileName", "NoFile");
    m_messageScrollRate = record.GetFloat("messageScrollRate", 1);
    m_messageDialogTag = record.GetString("messageDialogTag");
    m_aiType = record.GetString("AIType");
    LoadBehavior(record);

    // LoadController is virtual and takes no argument, so the record name is handed to it in
    // m_pendingController, which it empties.
    m_pendingController = ChooseNpcController();
    SetIsControllingCharacter(!gEngine->IsNetworkClient());
    LoadController();
    SetInvincible(true);

    // The name is set first, because it is also the key of the table that is loaded on the next
    // line.
    m_voice.SetObjectName(record.GetString("dialogPak"));
    m_voice.Load(ObjectManager::GetLoadTable(m_voice.GetObjectName()));
    m_questMapMarker.Load(record);
    m_professionTag = record.GetString("professionTag");
}

void Npc::LoadBehavior(const LoadTable& record) {
    m_isAvailableForConversations = record.GetBool("isAvailableForConversations", true);
    m_includeInMap = record.GetBool("IncludeInMap");
    m_isInHerd = record.GetBool("isInHerd");
    m_herderFor = record.GetString("isHerderFor");
    m_isAttractor = record.GetBool("isNpcAttractor");
    // The record gives whole seconds; the defaults of 3 and 4 become 3000 and 4000 ms. For other
    // NPCs both limits stay 0, and GetAttractionTime returns 0 without drawing.
    if (m_isAttractor) {
        m_minAttractionMs = SecondsToMs(static_cast<float>(record.GetInt("attractionTimeMin", 3)));
        m_maxAttractionMs = SecondsToMs(static_cast<float>(record.GetInt("attractionTimeMax", 4)));
    }
    m_canBeAttracted = record.GetBool("canBeAttracted", true);
    m_idlesBetweenWaypoints = record.GetBool("idleBetweenWaypoints");
}

// Only the authoritative machine rolls what an NPC wears; clients are sent its seed.
bool Npc::ShouldLoadLoot() const { return !gEngine->IsNetworkClient(); }

bool Npc::PreLoad(bool wait) {
    // Until the base class reports success, the voice lines aren't preloaded and the caller gets
    // false.
    if (!Character::PreLoad(wait)) return false;
    m_voice.PreLoad();
    return true;
}

// --- Its controller --------------------------------------------------------------------------------------------------

void Npc::LoadController() { CreateController(std::exchange(m_pendingController, {})); }

// Only creates the controller and notes its id; AttachController links it to the NPC. After Load
// that happens in InitialUpdate, while SetController does both at once. If no controller can be
// created, the old id stays.
void Npc::CreateController(const std::string& record) {
    const auto* controller = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(record);
    if (controller) SetControllerId(controller->GetObjectId());
}

void Npc::AttachController() {
    auto* controller = GetControllerAs<Controller>();
    if (controller) controller->AttachParent(GetObjectId());
}

void Npc::SetController(const std::string& record) {
    if (gEngine->IsEditor()) return;
    // The old controller has to go first: CreateController overwrites the id by which it is found.
    ObjectManager::DestroyObject(GetControllerAs<ControllerBaseCharacter>());
    CreateController(record);
    AttachController();
    GetSkillManager().SetAsControllingManager();
}

// --- The frame -------------------------------------------------------------------------------------------------------

void Npc::InitialUpdate() {
    // The order matters: JoinHerd comes last because it may call SetController, which destroys the
    // controller attached here and attaches the new one itself.
    AttachController();
    RestoreInteractState();
    Character::InitialUpdate();
    JoinHerd();
}

void Npc::JoinHerd() {
    // Animals register under their own record name, and a herder under the name in isHerderFor,
    // which must therefore equal the animals' record name for both to meet in one herd. An NPC
    // marked as being in a herd is never made a herder.
    if (m_isInHerd) {
        NpcHerdRegistry::Get()->AddMember(GetObjectName(), GetObjectId());
    } else if (!m_herderFor.empty()) {
        NpcHerdRegistry::Get()->SetHerder(m_herderFor, GetObjectId());
    }
}

void Npc::UpdateSelf(int elapsedMs) {
    Character::UpdateSelf(elapsedMs);
    // The base update may have ended with the NPC destroyed; nothing below should run for it then.
    if (IsDestroyed()) return;
    m_voice.Update(elapsedMs);
    // The countdowns may end below zero: 5 ms left and a frame of 16 ms give -11. That is why
    // readers test for less than 1 and not for 0.
    if (m_conversationCooldownMs > 0) m_conversationCooldownMs -= elapsedMs;
    if (m_ignoreAttractionMs > 0) m_ignoreAttractionMs -= elapsedMs;
    UpdateSocialTargetList();
    NoticeClosedConversation();
}

// --- Moving ----------------------------------------------------------------------------------------------------------

int Npc::GetAttractionTime() const { return m_isAttractor ? RandomInRange(m_minAttractionMs, m_maxAttractionMs) : 0; }

bool Npc::IsSheep() const { return GetProfile().pathGenerationStyle == PathGenerationStyle::Sheep; }

// Sheep don't turn on the spot: the faster they go, the faster they turn.
float Npc::GetMinRotationSpeed() const { return IsSheep() ? GetSpeed() * 0.25f * 3 : Character::GetMinRotationSpeed(); }
// At speed 4 a sheep's limits are 3 and 9; at speed 0 both are 0, so a standing sheep doesn't
// turn.
float Npc::GetMaxRotationSpeed() const { return IsSheep() ? GetSpeed() * 0.25f * 9 : Character::GetMaxRotationSpeed(); }

// --- What the host shows ---------------------------------------------------------------------------------------------

void Npc::SetVisibility(Visibility visibility) {
    // Each call counts as a modification, even if the visibility stays the same. Both overloads
    // set the mark, which SaveState writes.
    SetModified();
    Character::SetVisibility(visibility);
}

void Npc::SetVisibility(bool visible) {
    SetModified();
    Character::SetVisibility(visible);
}

std::wstring Npc::GetRolloverDescription() const {
    const std::wstring name = GetGameDescription(/*noColour=*/false, /*highlight=*/false);
    if (m_professionTag.empty()) return name;
    return name + L" - " + LocalizationManager::Instance().LocalizeWithoutParams(m_professionTag);
}

void Npc::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    if (!IncludeInMap()) return;
    const std::wstring name = GetGameDescription(/*noColour=*/false, /*highlight=*/false);
    // When the quest marker has added its own entry, the plain NPC entry is left out, so that the
    // NPC isn't listed twice.
    if (m_questMapMarker.AppendDetailMapData(GetCoords(), name, out)) return;
    out.push_back(MakeMapEntry(MinimapGameNugget::kNpc, name));
}

MinimapGameNugget Npc::MakeMapEntry(int kind, const std::wstring& label) const {
    return {.kind = kind, .label = label, .position = GetCoords(), .direction = GetCoords().GetForward()};
}

// The icon floats overhead and turns about the vertical to face the camera.
void Npc::BillboardPunctuation() {
    constexpr float kHeight = 3;
    Entity* icon = GetPunctuation();
    const WorldCamera& camera = *gGameEngine->GetCamera();
    if (!icon || !GetRegion() || !camera.GetRegion()) return;
    Coords offset = GetTurnToFace(GetCoords(), camera.GetCoords());
    // Only the rotation of the computed turn is wanted; its origin is replaced by a point 3 above
    // the NPC.
    offset.origin = {0, kHeight, 0};
    icon->SetAttachOffset(offset);
}

float Npc::GetDistanceToPlayer() const {
    const auto* player = ObjectManager::GetObject<Entity>(gGameEngine->GetPlayerId());
    return player ? World::GetDistance(player->GetCoords(), GetCoords()) : 0;
}

// Opaque up to 3 metres, gone from about 7.16.
float Npc::GetDialogFade() const {
    constexpr float kOpaqueSquared = 9, kFadePerSquareMetre = 0.023668639f;
    const auto* player = ObjectManager::GetObject<Entity>(gGameEngine->GetPlayerId());
    if (!player) return 0;
    const float squared = World::GetDistanceSquared(player->GetCoords(), GetCoords());
    // Working with the squared distance saves a square root and makes the fade steeper further
    // out. At 5 metres the result is 1 - (25 - 9) * 0.0237, about 0.62. At 2 metres it would be
    // about 1.12, which the clamp brings down to 1.
    return std::clamp(1 - (squared - kOpaqueSquared) * kFadePerSquareMetre, 0.0f, 1.0f);
}

void Npc::DestroyFunctor(BooleanCallbackFunctor* functor) { delete functor; }
void Npc::DestroyFunctor(VoidCallbackFunctor* functor) { delete functor; }

// --- Replicas --------------------------------------------------------------------------------------------------------

void Npc::WriteReplicationData(NetPacketOutBuffer& buffer) const {
    Character::WriteReplicationData(buffer);
    // ReadReplicationData takes these in the same order and widths: 4 bytes of seed, 2 of level,
    // then 4 for each entry of kLootItemIds. A change here needs the same change there.
    const LootStruct& loot = GetLootStruct();
    buffer.AddBytes4(&loot.seed);
    buffer.AddBytes2(&loot.level);
    for (const auto itemId : kLootItemIds) buffer.AddBytes4(&(loot.*itemId));
}

void Npc::ReadReplicationData(NetPacketInBuffer& buffer) {
    Character::ReadReplicationData(buffer);
    // The values are read into a local and stored only if the whole read succeeded, so a short
    // packet can't dress the NPC in half-read loot.
    LootStruct loot;
    loot.seed = buffer.Take<uint32_t>();
    loot.level = buffer.Take<uint16_t>();
    for (const auto itemId : kLootItemIds) loot.*itemId = buffer.Take<uint32_t>();
    if (buffer.HasFailed())
        return gEngine->Log(kLogFailure, "The replica of %s is cut short.", GetObjectName().c_str());
    m_receivedLoot = loot;
}

void Npc::ApplyReplicationData() {
    Character::ApplyReplicationData();
    if (m_receivedLoot) LoadLootFromStruct(*m_receivedLoot);
}

// The replica data of an NPC, unlike a monster's, doesn't say where it is going.
bool Npc::CompleteReplica(int host, bool isFirst) const {
    // Only the first completion for a host sends anything.
    if (!isFirst) return false;
    GetActionHandler().ShowTo(host);
    const WorldVec3 goal = GetMovementManager().GetMovementTarget();
    const auto show = [host](CharacterAction&& move) {
        // SendToHost gets a bare pointer, and the packet is deleted as soon as the lambda returns.
        const std::unique_ptr<NetPacket> packet(move.GetNetPacket());
        GetConnections().SendToHost(packet.get(), host);
    };
    // The action is built anew from where the NPC stands now to its present goal, so a host that
    // joins halfway sees only the rest of the way. The state has one value, so at most one of the
    // three actions is sent.
    if (GetActionState() == ActionState::Walk) show(WalkAction(GetObjectId(), GetCoords(), goal, /*targetId=*/0));
    if (GetActionState() == ActionState::Move)
        show(MoveToAction(GetObjectId(), GetCoords(), goal, /*targetId=*/0, kNoSkillReference, GetRunSpeed(),
                          AnimationSet_Type::Run));
    // An NPC that looks at something keeps the stance that it was given before.
    if (GetActionState() == ActionState::LookAt) {
        const CharacterAnimationData& stance = GetAnimationData();
        show(PlayAnimationAction(GetObjectId(), stance.type, stance.name, stance.speed, stance.loop, stance.iteration));
    }
    return Character::CompleteReplica(host, isFirst);
}

// --- Level state -----------------------------------------------------------------------------------------------------

// Ends a running quest command now, as if it had been carried out; its report would otherwise be lost with the NPC.
// Scripts respond to the report, so this can't wait for SaveState: what they add to or remove from the level must be
// saved as well.
void Npc::OnLevelUnloading(const GameEvent_LevelUnloading& event) {
    // The event names the region that is unloading; NPCs in other regions ignore it.
    if (IsDestroyed() || GetRegion() != event.region) return;
    const auto* controller = GetControllerAs<ControllerNpc2>();
    if (controller && controller->IsOnQuestOrder()) {
        // An ordered animation has no destination. Any other order is completed by putting the NPC
        // at the point of its move, and this must happen before UnloadController ends the command.
        if (!controller->IsInState("QuestPlayAnimation")) SetPathPosition(controller->GetMoveTerrainPoint());
        UnloadController();
    }
    // Commands still queued are run after the current one has ended, and also if none was running.
    RunWaitingCommands();
}

void Npc::SaveState(BinaryWriter& writer) {
    // This may be the second call after OnLevelUnloading. A type noted by the first stays in
    // m_animationToSave unless another looping ordered animation is found now.
    UnloadController();
    Character::SaveState(writer);
    writer.WriteBool(m_isModified);
    // The exchange resets the field, so a later save doesn't repeat an animation that is over.
    SaveQuestAnimation(writer, std::exchange(m_animationToSave, AnimationSet_Type::None));

    ControllerAI::SavePreloadQuestActions(writer, GetControllerId());
    writer.WriteUInt32(GetLootStruct().seed);
    writer.WriteUInt16(GetLootStruct().level);
    writer.WriteUInt32(static_cast<uint32_t>(m_dispenseItems.size()));
    for (const auto& [playerId, item] : m_dispenseItems) {
        writer.WriteUInt32(playerId);
        writer.WriteString(item);
    }
}

// Pauses and turns loop as well, but only an animation that a quest ordered is saved. Until the controller has its
// first state, the animation data holds a restored animation that hasn't started yet.
void Npc::UnloadController() {
    auto* controller = GetControllerAs<ControllerNpc2>();
    if (!controller) return;
    const bool isOrdered = controller->IsInState("QuestPlayAnimation") || !controller->HasStates();
    // The type is noted before Unloading() is called, while the controller's state still tells
    // whether the animation was ordered.
    if (isOrdered && GetAnimationData().loop) m_animationToSave = GetAnimationData().type;
    controller->Unloading();
}

void Npc::RestoreState(BinaryReader& reader, Restoration pass) {
    Character::RestoreState(reader, pass);
    // The fields below are read in this one pass; in the others only the base class restores.
    if (pass != kAfterLoad) return;
    m_isModified = reader.ReadBool();
    RestoreInteractState();
    RestoreQuestAnimation(reader);

    ControllerAI::RestorePreloadQuestActions(reader, GetControllerId());
    // The seed gets a variable of its own because C++ doesn't fix the order in which arguments are
    // evaluated: two reads inside the call could swap seed and level.
    const unsigned clothes = reader.ReadUInt32();
    LoadLootFromSeed(clothes, reader.ReadUInt16());
    // The count comes from the data, so the loop also stops at a failed read; a damaged count
    // could otherwise run to billions of rounds.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !reader.HasFailed(); --left) {
        // The player id is read first, as the key, and then the item name straight into the new
        // entry, matching the order in SaveState.
        std::string& item = m_dispenseItems[reader.ReadUInt32()];
        reader.ReadString(item);
    }
}

}  // namespace GAME
