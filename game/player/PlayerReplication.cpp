// Replication of a player to other machines.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Singleton.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/CharacterTypes.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerNetInfo.h"
#include "game/network/packets/WorldPackets.h"
#include "game/player/PlayerParts.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

NetPacket* Player::CreateSpawnNetPacket() {
    auto* packet = new SpawnPlayerPacket;
    packet->m_player = GetObjectId();
    // Yaw and distance are those of this machine's camera, not values kept by the player.
    packet->m_cameraYaw = gGameEngine->GetCamera()->GetCameraYaw();
    packet->m_cameraDistance = gGameEngine->GetCamera()->GetCameraDistance();
    if (Skill_AttackWeaponBlink::Hides(*this)) packet->ShowObject();
    return packet;
}

// Gathers a snapshot of the player's present state. WriteReplicationData sends it, and
// RestoreFromReplica is the counterpart that puts most of it back into a player.
std::unique_ptr<PlayerReplicaInfo> Player::CreateReplica() const {
    auto replica = std::make_unique<PlayerReplicaInfo>();
    PlayerReplicaInfo& info = *replica;
    info.name = m_name;
    info.coords = GetCoords();
    GetBio().GetCurrentBioStats(info.bio);
    info.factions = GetFactionPack();
    info.level = GetCharLevel();
    info.isHardcore = m_isHardcore;
    info.experience = GetExperiencePoints();
    info.money = GetCurrentMoney();
    info.texture = m_texture;
    GetCombatManager().GetDurationDamageMgr().GetDamageReplica(info.durationDamages);
    GetCombatManager().GetDurationDamageMgr().GetFixedDamageReplica(info.fixedDamages);
    GetSkillManager().GetSkillReplica(info.skills);
    GetSkillManager().GetSkillBuffReplica(info.buffs);
    GetSkillManager().GetSkillServicesReplica(info.skillServices);
    GetSkillManager().GetItemSkillReplica(info.itemSkills);
    GetInventoryReplica(info.inventory);
    info.actionState = static_cast<int>(GetActionState());
    // IsMoving looks at the replica's own action state, so that must be filled in first. For a
    // player at rest the target and both ids keep their defaults, and Visit doesn't send them.
    if (info.IsMoving()) {
        // GetCurrentAttackTarget also hands out a position, for which the replica has no field.
        WorldVec3 position;
        info.moveTarget = GetMovementManager().GetMovementTarget();
        GetCurrentAttackTarget(info.attackTargetId, position, info.attackSkillId);
    }
    return replica;
}

// A new replica is built for each call, because Write may change the struct it sends, which a
// const player couldn't offer of its own.
void Player::WriteReplicationData(NetPacketOutBuffer& buffer) const { CreateReplica()->Write(buffer); }

void Player::ReadReplicationData(NetPacketInBuffer& buffer) {
    // Reading only parks the data in m_parts; the player itself is unchanged until
    // ApplyReplicationData or UpdateReplicationData takes it. A replica that is still waiting is
    // replaced.
    m_parts->replica = std::make_unique<PlayerReplicaInfo>();
    m_parts->replica->Read(buffer);
    // The items of a joining client's player must have been created on that client; any other id belongs to somebody
    // else.
    const auto isForeign = [this](const InventoryReplica& carried) {
        // Compares the hosts that the two ids belong to, so the player's own id sets the standard
        // for its items.
        return GetHostOfObject(carried.item.itemId) != GetHostOfObject(GetObjectId());
    };
    const bool isJoining = GetConnections().GetHostOfPlayer(GetObjectId()) >= ConnectionManager::kFirstClientHost;
    if (gEngine->IsNetworkServer() && isJoining && std::ranges::any_of(m_parts->replica->inventory, isForeign))
        buffer.Fail();
    // Covers a broken packet as well as the foreign items above. One such item discards the whole
    // replica, and nothing is left to be applied.
    if (buffer.HasFailed()) m_parts->replica.reset();
}

void Player::ApplyReplicationData() {
    // Moving the pointer out empties m_parts, so each replica takes effect once. A second call
    // without new data ends in the log entry below.
    const std::unique_ptr<PlayerReplicaInfo> info = std::move(m_parts->replica);
    if (!info) {
        gEngine->Log(kLogFailure, "Player::ApplyReplicationData: Attempt to apply NULL replication data.");
        return;
    }
    m_name = info->name;
    SetCoords(info->coords);
    GetFactionPack() = info->factions;
    RestoreFromReplica(*info);
    // The inventory is taken over only for players that replicate their equipment; otherwise the
    // received list is dropped with the replica.
    if (m_replicatesEquipment) SetInventoryReplica(info->inventory);
    GetSkillManager().SetItemSkillReplica(info->itemSkills);
    SetCurrentMoney(info->money);
    SetPlayerTexture(info->texture, false);
}

// Name, place, factions, inventory, money and looks have packets of their own.
void Player::UpdateReplicationData() {
    const std::unique_ptr<PlayerReplicaInfo> info = std::move(m_parts->replica);
    // Having nothing to apply is normal here and isn't logged, unlike in ApplyReplicationData.
    if (!info) return;
    // Clears the present buffs before RestoreFromReplica sets the received ones, so that a buff
    // missing from the replica doesn't linger.
    GetSkillManager().RemoveSkillBuffs();
    GetCombatManager().GetDurationDamageMgr().RemoveAllDamages();  // the replica's damages replace them
    RestoreFromReplica(*info);
    GetSkillManager().SetItemSkillReplica(info->itemSkills);
}

void Player::RestoreFromReplica(const PlayerReplicaInfo& info) {
    // The level comes first, because the received base values must override its formulas.
    const unsigned maxLevel = GetExperienceControl().GetMaxLevel();
    // A maximum of 0 stands for no limit. With a maximum of 100, a received level of 120 becomes
    // 100; with 0 it stays 120.
    SetCharLevel(maxLevel != 0 ? std::min(info.level, maxLevel) : info.level);
    GetBio().RestoreCurrentBioStats(info.bio, true);
    GetCombatManager().GetDurationDamageMgr().SetDamageReplica(info.durationDamages);
    GetCombatManager().GetDurationDamageMgr().SetFixedDamageReplica(info.fixedDamages);
    SkillManager& skills = GetSkillManager();
    skills.SetSkillReplica(info.skills);
    skills.SetSkillBuffReplica(info.buffs);
    skills.SetSkillServicesReplica(info.skillServices);
    SetExperiencePoints(info.experience);
    // For a player at rest, the target and the ids passed here are the replica's defaults.
    SetInitialStateInfo(info.actionState, info.moveTarget, 1, AnimationSet_Type::Run, info.attackTargetId,
                        info.attackSkillId);
}

// --- Summaries -------------------------------------------------------------------------------------------------------

void Player::GetPlayerNetHeartbeatInfo(PlayerNetHeartbeatInfo& info) const {
    info.playerId = GetObjectId();
    // Life and mana can be below zero, and are reported as 0 then: a life of -35 is sent as 0.
    info.health = std::max(GetCurrentLife(), 0.0f);
    info.maxHealth = GetLifeLimit();
    info.mana = std::max(GetCurrentMana(), 0.0f);
    info.maxMana = GetManaLimit();
    info.level = static_cast<int>(GetCharLevel());
    info.partyId = GetPartyId();
    // This is the area the engine reports on this machine; it isn't derived from the player's
    // coords.
    info.areaNameTag = gEngine->GetAreaNameTag();
    info.classTag = GetClassTag();
    info.position = GetCoords();
    // Emptied first, so a caller may fill the same info again and again without piling up entries.
    info.statusSkills.clear();
    GetActiveStatusSkills(info.statusSkills);
}

void Player::GetPlayerNetBasicInfo(PlayerNetBasicInfo& info) const {
    GetPlayerNetHeartbeatInfo(info.heartbeat);
    // Must follow the heartbeat call, which has just put the character's level there. The basic
    // info carries the level from the game info instead.
    info.heartbeat.level = static_cast<int>(gEngine->GetGameInfo()->GetPlayerLevel());
    info.name = m_name;
    info.playerTexture = m_texture;
    info.factionData = GetFactionPack().SerializeToString();
    info.itemLevel = GetItemLevel();
    info.language = static_cast<int>(LocalizationManager::Instance().GetLanguage());
    info.isMale = GetGender() == Character_Gender::Male;

    std::vector<InventoryReplica> items;
    GetInventoryReplica(items);
    info.equipment.clear();
    for (const InventoryReplica& worn : items) {
        // Location -1 marks an item without an equipment slot. Such items are left out.
        if (worn.location == -1) continue;
        GameInfoAttachedInventoryItem& item = info.equipment.emplace_back();
        item.itemId = worn.item.itemId;
        item.recordName = worn.item.baseName;
        item.equipLocation = worn.location;
    }

    std::vector<Quest2*> quests;
    // The quests come from the one repository of this machine and not from the player object, so
    // they fit the player whose game runs here. Only their ids are passed on.
    Singleton<Quest2Repository>::Get()->GetQuests(quests, Quest2Repository::kInProgress);
    info.activeQuests.clear();
    for (const Quest2* quest : quests) info.activeQuests.push_back(quest->GetId());
}

}  // namespace GAME
