// Replicating a monster to other machines, and saving it in its level's state.
#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/BinaryStream.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/monsters/CharacterReplicaInfo.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/summoning/Skill_MonsterGenerator.h"

namespace GAME {

namespace {

// Peers and files may hold any number.
LifeState CheckLifeState(LifeState state) {
    // Only the two ends are compared, so this relies on the states being numbered without gaps
    // from Unknown to Respawning.
    return state >= LifeState::Unknown && state <= LifeState::Respawning ? state : LifeState::Alive;
}

// Life and mana go through the same ToUnsigned that SaveState uses, so a copy and a restored
// monster get whole values by the same rule.
float GetWhole(float value) { return static_cast<float>(ToUnsigned(value)); }

}  // namespace

// --- Replicas --------------------------------------------------------------------------------------------------------

void Monster::WriteReplicationData(NetPacketOutBuffer& buffer) const {
    // Everything is gathered in one snapshot and written at the end. A field added here reaches a
    // copy only if ApplyReplicationData or RestoreCondition takes it out again.
    CharacterReplicaInfo info;
    info.lifeState = GetLifeState();
    // Hiding by this attack is passing. Sent as it is, it would become the copy's own visibility,
    // so the copy is told Visible instead.
    info.visibility = Skill_AttackWeaponBlink::Hides(*this) ? Visibility::Visible : GetVisibility();
    info.alive = IsAlive();
    info.isMoving = IsMoving();
    info.engaged = GetHasBeenEngaged();
    info.actionState = GetActionState();
    info.life = GetBio().GetCurrentLife();
    info.mana = GetBio().GetCurrentMana();
    info.factionPack = GetFactionPack();
    info.leaderId = GetLeader();
    info.convertLevel = m_convertLevel;
    info.proxyParentName = m_proxyParentName;
    info.proxyParentId = m_proxyParentId;
    info.proxyNumSiblings = m_proxyNumSiblings;
    info.level = GetCharLevel();
    info.numUpdates = GetNumUpdates();
    info.spawnAnimation = GetSpawnAnimationEnabled();
    GetCombatManager().GetDurationDamageMgr().GetDamageReplica(info.damages);
    GetCombatManager().GetDurationDamageMgr().GetFixedDamageReplica(info.fixedDamages);
    GetSkillManager().GetSkillReplica(info.skills);
    GetSkillManager().GetSkillBuffReplica(info.buffs);
    info.loot = GetLootStruct();

    // The call fills in the aim as well, but only the ids of the target and the skill are sent.
    WorldVec3 aim;
    GetCurrentAttackTarget(info.targetId, aim, info.skillId);
    info.destination = GetMovementManager().GetMovementTarget();
    info.animationSpeed = GetAnimationSpeedMultiplier(0);
    if (const AnimationSet* animations = GetAnimationSet()) info.animation = animations->GetCurrentType();
    info.Write(buffer);
}

// Only parses. The result waits in m_replica until ApplyReplicationData sets up a whole copy from
// it, or UpdateReplicationData refreshes the condition of a living one.
void Monster::ReadReplicationData(NetPacketInBuffer& buffer) {
    m_replica = std::make_unique<CharacterReplicaInfo>();
    m_replica->Read(buffer);
    if (!buffer.HasFailed()) return;
    // A partly read replica must not be applied. Once it is dropped, ApplyReplicationData logs a
    // failure and changes nothing, and UpdateReplicationData returns silently.
    m_replica.reset();
    gEngine->Log(kLogFailure, "Monster::ReadReplicationData: The replication data of %s is damaged.",
                 GetObjectName().c_str());
}

void Monster::ApplyReplicationData() {
    // Moving the pointer out empties m_replica, so one replica is applied once at most, and it is
    // freed on every way out.
    const std::unique_ptr<CharacterReplicaInfo> info = std::move(m_replica);
    if (!info) {
        gEngine->Log(kLogFailure, "Monster::ApplyReplicationData: Attempt to Apply NULL replication data.");
        return;
    }
    SetVisibility(info->visibility);
    RestoreCondition(*info);
    SetLifeState(CheckLifeState(info->lifeState));
    SetProxyParent(info->proxyParentId, info->proxyParentName);
    SetProxyNumSiblings(info->proxyNumSiblings);
    GetBio().SetBearer(CharacterBio::Bearer::Copy);
    SetCharLevel(info->level);
    SetInitialStateInfo(static_cast<int>(info->actionState), info->destination, info->animationSpeed, info->animation,
                        info->targetId, info->skillId);
    // A dead monster gets no loot from the replica, and its crowd group becomes -1, as in
    // RestoreState.
    if (info->alive) {
        LoadLootFromStruct(info->loot);
    } else {
        SetCrowdGroup(-1);
    }
    SetNumUpdates(info->numUpdates);
    if (info->spawnAnimation) EnableSpawnAnimation();
}

// Sets only the condition: place, movement and actions have packets of their own.
void Monster::UpdateReplicationData() {
    const std::unique_ptr<CharacterReplicaInfo> info = std::move(m_replica);
    // Both sides have to be alive, so a late packet can't give life back to a copy that has died
    // here. The replica is used up even when it is ignored.
    if (!info || !info->alive || !IsAlive()) return;
    // Must come before RestoreCondition, which sets the buffs of the replica; otherwise buffs that
    // have ended at the sender would stay on.
    GetSkillManager().RemoveSkillBuffs();
    GetCombatManager().GetDurationDamageMgr().RemoveAllDamages();  // the replica's damages replace them
    RestoreCondition(*info);
}

// The replica lacks the charm, and the highest life and mana, which formulas may have derived from the number of
// players at the time.
bool Monster::CompleteReplica(int host, bool isFirst) const {
    // The charm goes out on every call, while the rest is only for a host's first one. The result
    // tells whether a base life or mana was sent: with 250 more life and 0 more mana, one command
    // goes out and the result is true.
    if (IsCharmed()) SendToHost<CharmPacket>(host, GetObjectId(), m_joinMs, m_formerLeader.id);
    if (!isFirst) return false;
    GetActionHandler().ShowTo(host);
    const auto send = [host](auto command) {
        // The command hands over a packet that this lambda owns, so it is deleted after sending.
        const std::unique_ptr<NetPacket> packet(command.GetNetPacket());
        GetConnections().SendToHost(packet.get(), host);
    };
    const int life = GetBio().GetBaseBeyondCopy(CharAttributeType::Life);
    const int mana = GetBio().GetBaseBeyondCopy(CharAttributeType::Mana);
    if (life != 0) send(IncrementBaseLifeConfigCmd(GetObjectId(), life));
    if (mana != 0) send(IncrementBaseManaConfigCmd(GetObjectId(), mana));
    return life != 0 || mana != 0;
}

// The id counts as a player's if a host is known for it; a negative host means that there is none.
Monster::Leadership Monster::GetLeadershipOf(unsigned id) { return {id, GetConnections().GetHostOfPlayer(id) >= 0}; }

// The leader has come with the replica.
void Monster::TakeCharm(int ms, unsigned formerLeaderId) {
    // The time and the former leader are kept for a dead monster too; only the visible signs of
    // the charm are left out.
    m_joinMs = ms;
    m_formerLeader = GetLeadershipOf(formerLeaderId);
    if (!IsAlive()) return;
    ShowWhoseItIs();
    EnableConvertEffect(true);
}

// Shared by the first setup and by later updates, so it leaves out visibility, life state, level
// and loot. Buffs and damages that are already there are not cleared here: UpdateReplicationData
// does that beforehand.
void Monster::RestoreCondition(const CharacterReplicaInfo& info) {
    SetHasBeenEngaged(info.engaged);
    GetBio().SetCurrentLife(GetWhole(info.life));
    GetBio().SetCurrentMana(GetWhole(info.mana));
    GetBio().SetChanged(info.engaged);
    GetFactionPack() = info.factionPack;
    // Only the leader's id is sent; whether it is a player is worked out on this machine.
    SetLeader(GetLeadershipOf(info.leaderId));
    m_convertLevel = info.convertLevel;
    GetCombatManager().GetDurationDamageMgr().SetDamageReplica(info.damages);
    GetCombatManager().GetDurationDamageMgr().SetFixedDamageReplica(info.fixedDamages);
    GetSkillManager().SetSkillReplica(info.skills);
    GetSkillManager().SetSkillBuffReplica(info.buffs);
}

// --- Level state -----------------------------------------------------------------------------------------------------

namespace {

// A monster on patrol is at home wherever it is.
void SaveHome(const Monster& monster, BinaryWriter& writer) {
    const ControllerMonster* controller = monster.GetMonsterController();
    const bool movesAlong = controller && controller->GetExecutingState()->UsePathPositionAsHome();
    WritePlace(writer, movesAlong ? monster.GetCoords() : monster.GetSpawnPoint());
}

void RestoreHome(Monster& monster, BinaryReader& reader) {
    const WorldVec3 home = ReadPlace(reader);
    // A place without a region or a failed read leaves the present spawn point as it is.
    if (home.GetRegion() && !reader.HasFailed()) monster.SetSpawnPoint(WorldCoords(home));
}

// The order is that of the active skill list. Saving and restoring match generators by their place
// in it and store no ids.
std::vector<Skill_MonsterGenerator*> FindGenerators(const Monster& monster) {
    std::vector<unsigned> ids;
    monster.GetSkillManager().GetActiveSkillList(ids);
    std::vector<Skill_MonsterGenerator*> generators;
    for (const unsigned id : ids) {
        if (auto* generator = ObjectManager::GetObject<Skill_MonsterGenerator>(id)) generators.push_back(generator);
    }
    return generators;
}

void SaveGenerators(const Monster& monster, BinaryWriter& writer) {
    const std::vector<Skill_MonsterGenerator*> generators = FindGenerators(monster);
    writer.WriteUInt32(static_cast<uint32_t>(generators.size()));
    for (const Skill_MonsterGenerator* generator : generators) generator->SaveState(writer);
}

void RestoreGenerators(const Monster& monster, BinaryReader& reader) {
    const std::vector<Skill_MonsterGenerator*> generators = FindGenerators(monster);
    const uint32_t numSaved = reader.ReadUInt32();
    // With three saved and two present, two are restored and the state of the third stays unread.
    // SaveState writes the generators last, so none of its other fields is shifted by that.
    for (uint32_t i = 0; i < numSaved && i < generators.size(); ++i) generators[i]->RestoreState(reader);
}

}  // namespace

// A monster is saved with its pack, and without its charm. One that was summoned isn't saved, and neither are a
// player's pets, which follow him.
bool Monster::ShouldSaveState() const {
    const bool isKilled = GetLifeState() == LifeState::Dying || GetLifeState() == LifeState::Dead;
    if (isKilled && GetDestroyCorpse()) return false;
    // Without a lasting leader the monster is saved, whatever m_isSummoned says. If the leader's
    // object exists, it must be a monster; if it is gone, the remembered isPlayer decides. So a
    // pack member whose leading monster is gone is still saved, but the pet of a player who has
    // left isn't.
    const Leadership& lasting = GetLastingLeadership();
    if (lasting.id == 0) return true;
    const Object* leader = ObjectManager::GetObject(lasting.id);
    return !m_isSummoned && (leader ? DynamicCast<Monster>(leader) != nullptr : !lasting.isPlayer);
}

// The order and width of these writes are the format that RestoreState reads back, so a change in
// one needs the same change in the other.
void Monster::SaveState(BinaryWriter& writer) {
    Character::SaveState(writer);
    writer.WriteUInt32(static_cast<uint32_t>(GetLifeState()));
    if (GetLifeState() == LifeState::Alive) {
        writer.WriteBool(GetHasBeenEngaged());
        if (GetHasBeenEngaged()) {
            writer.WriteUInt32(ToUnsigned(GetBio().GetCurrentLife()));
            writer.WriteUInt32(ToUnsigned(GetBio().GetCurrentMana()));
        }
    }
    writer.WriteUInt32(static_cast<uint32_t>(m_patrolPoints.size()));
    for (const UniqueId& point : m_patrolPoints) writer.WriteUniqueId(point);
    // The seed and the level are enough, as LoadLootFromSeed makes the loot from them again.
    writer.WriteUInt32(GetLootStruct().seed);
    writer.WriteUInt16(GetLootStruct().level);
    writer.WriteUInt32(GetLastingLeader());
    // While the monster is charmed, 0 is written, which RestoreState takes as no saved level,
    // keeping the one it has.
    writer.WriteUInt32(IsCharmed() ? 0 : m_convertLevel);
    writer.WriteString(m_proxyParentName);
    writer.WriteUInt32(m_proxyParentId);
    writer.WriteUInt32(m_proxyNumSiblings);
    writer.WriteBool(m_poppedOut);
    writer.WriteString(m_treasureProxyName);
    SaveQuestAnimation(writer, GetLoopingQuestAnimation());

    // The place in m_controllers is saved, not the controller's id. If the id isn't in the list,
    // this is the size of the list.
    const auto controllerType = std::ranges::find(m_controllers, GetControllerId()) - m_controllers.begin();
    writer.WriteUInt32(static_cast<uint32_t>(controllerType));
    writer.WriteBool(m_skillsEnabled);
    ControllerAI::SavePreloadQuestActions(writer, GetControllerId());
    const ControllerMonster* controller = GetMonsterController();
    writer.WriteInt32(controller ? controller->GetLifeTime() : 0);
    SaveHome(*this, writer);
    SaveGenerators(*this, writer);
}

// Until its controller's first update, a restored monster has the animation only in its animation data.
AnimationSet_Type Monster::GetLoopingQuestAnimation() const {
    const auto* controller = GetControllerAs<ControllerAI>();
    if (!controller || !controller->HasStates()) {
        return GetAnimationData().loop ? GetAnimationData().type : AnimationSet_Type::None;
    }
    // An animation that plays only once gives None, so it isn't taken up again after loading.
    const bool isPlaying = controller->GetCurrentState() == controller->GetState("QuestPlayAnimation");
    return isPlaying && controller->GetQuestAnimationLooping() ? controller->GetQuestAnimation()
                                                               : AnimationSet_Type::None;
}

void Monster::RestoreState(BinaryReader& reader, Restoration pass) {
    constexpr size_t kUniqueIdSize = 16;
    Character::RestoreState(reader, pass);
    // The base class takes part in every pass, but the fields below are read once, in this one.
    if (pass != kAfterLoad) return;

    // The raw number is kept for the test below. SaveState writes the engagement only for Alive,
    // so a bad number that CheckLifeState turns into Alive must not make this read it.
    const auto savedState = static_cast<LifeState>(reader.ReadInt32());
    SetLifeState(CheckLifeState(savedState));
    RestoreLifeState();
    if (savedState == LifeState::Alive && reader.ReadBool()) {
        SetHasBeenEngaged(true);
        GetBio().SetCurrentLife(static_cast<float>(reader.ReadUInt32()));
        GetBio().SetCurrentMana(static_cast<float>(reader.ReadUInt32()));
        GetBio().SetChanged(true);
    }
    const uint32_t numPoints = reader.ReadUInt32();
    // The count is checked against the data before the loop, so a damaged one can't make the list
    // grow without limit. With 40 bytes left, 40 / 16 allows 2 points, and a count of 3 fails the
    // reader and ends the restoration.
    if (numPoints > reader.GetBytesLeft() / kUniqueIdSize) return reader.SetFailed();
    m_patrolPoints.clear();
    for (uint32_t i = 0; i < numPoints; ++i) m_patrolPoints.push_back(reader.ReadUniqueId());

    // Both are read before the life state is tested, so a dead monster, which gets no loot,
    // doesn't shift the fields that follow.
    const unsigned seed = reader.ReadUInt32();
    const uint16_t lootLevel = reader.ReadUInt16();
    if (GetLifeState() == LifeState::Dead) {
        SetCrowdGroup(-1);
    } else {
        LoadLootFromSeed(seed, lootLevel);
    }
    const unsigned leaderId = reader.ReadUInt32();
    // The leader may be missing, if it was in another level that has been left for longer.
    if (IsAlive() && ObjectManager::GetObject<Character>(leaderId))
        JoinMe(leaderId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
    if (const unsigned convertLevel = reader.ReadUInt32()) m_convertLevel = convertLevel;
    reader.ReadString(m_proxyParentName);
    m_proxyParentId = reader.ReadUInt32();
    m_proxyNumSiblings = reader.ReadUInt32();
    m_poppedOut = reader.ReadBool();
    reader.ReadString(m_treasureProxyName);
    if (ControllerMonster* controller = GetMonsterController()) controller->SetTreasureProxy(m_treasureProxyName, true);
    RestoreQuestAnimation(reader);

    // The number was saved as a place in m_controllers, so ControllerType must keep the order of
    // that list. This comes before the quest actions, which are restored to the controller in use.
    UseController(static_cast<ControllerType>(reader.ReadUInt32()));
    EnableSkills(reader.ReadBool());
    ControllerAI::RestorePreloadQuestActions(reader, GetControllerId());
    // SaveState writes 0 when there is no controller, so only a positive time sets a lifetime.
    if (const int lifetimeMs = reader.ReadInt32(); lifetimeMs > 0) SetLifetime(lifetimeMs);
    RestoreHome(*this, reader);
    RestoreGenerators(*this, reader);
}

}  // namespace GAME
