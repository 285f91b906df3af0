#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/events/EngineEvents.h"
#include "engine/events/EventManager.h"
#include "engine/objects/UniqueId.h"
#include "engine/sound/SoundManager.h"
#include "game/character/CharFxPak.h"
#include "game/character/Character.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/InterfaceSound.h"
#include "game/monsters/MonsterProfile.h"
#include "game/quests/QuestMapMarker.h"

namespace GAME {

class ControllerMonster;
struct CharacterReplicaInfo;

enum class MonsterControllerType : int { Default = 0, Aggressive = 1, Defensive = 2 };

// Every creature that thinks and fights for itself: enemies of all ranks, summoned allies and pets, guards and turrets.
// What it does is decided by its controller; it has up to three and can change between them.
class Monster : public Character {
    GAME_CLASS(Monster)
public:
    using ControllerType = MonsterControllerType;
    using PerPlayerItemDrop = GAME::PerPlayerItemDrop;
    using MonsterGameBalanceLevelHandler = EventHandler<Monster, GameEvent_GameBalanceLevel>;
    using MonsterDifficultyRampLevelHandler = EventHandler<Monster, GameEvent_DifficultyRampLevel>;

    Monster();
    ~Monster() override;

    // --- Life cycle -------------------------------------------------------------------------------------------------
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void OnDestroy() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void UpdateReplicationData() override;
    bool CompleteReplica(int host, bool isFirst) const override;
    bool ShouldSaveState() const override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void BillboardPunctuation() override;
    void EnableSpawnAnimation() override;
    unsigned CalculateMemoryUsage() const override;
    unsigned CalculateAllocatedMemory() const override;

    // --- Controllers -------------------------------------------------------------------------------------------------
    ControllerMonster* GetMonsterController() const;  // null if it has none or another kind
    void UseController(ControllerType);               // does nothing without one of that type, or unless alive
    void UseController(unsigned char type) { UseController(static_cast<ControllerType>(type)); }
    ControllerMonster* Lobotomize();             // hands its controller over to the caller; null: none
    void InheritController(ControllerMonster&);  // makes a dead monster's controller, with its anger, the default
    void InitSkillsInController(const LoadTable&, ControllerMonster*, unsigned defaultSkillId);
    void TransferAnger(Monster& other);
    void ClearAnger();
    bool RequestConversation(const Monster& other);
    void CombatExertInfluenceConfusion(int ms) override;
    void SetLifetime(int ms);
    void EnableSkills(bool enable);
    bool AreSkillsEnabled() const { return m_skillsEnabled; }
    void SetTreasureProxy(const std::string& record, bool replace);  // what appears where it dies
    const FactionPack& GetLastingFactionPack() const;                // its own, also while it is charmed

    // --- Leader ------------------------------------------------------------------------------------------------------
    // A timed join is a charm: it ends by itself, and the monster's former leader then leads it again. With -1 ms a
    // join lasts as long as the leader.
    void JoinMe(unsigned leader, int ms, bool showBanner, bool suppressRegistration) override;
    void UnJoinLeader(bool restoreFaction) override;
    void TakeCharm(int ms, unsigned formerLeaderId);  // that began before this client saw it
    unsigned GetLeader() const override { return m_leader.id; }
    bool IsCharmed() const { return m_joinMs > 0; }
    unsigned GetLastingLeader() const { return GetLastingLeadership().id; }
    // The leader of all its leaders; null for one that follows nobody.
    Character* GetHeadOfPack() const { return FindHead(&Monster::GetLeader); }
    bool IsLedBy(unsigned characterId) const;  // also by way of other leaders
    // Made by a skill of its leader. It isn't saved while it follows, because its leader makes it anew.
    void SetSummoned() { m_isSummoned = true; }
    unsigned GetConvertLevel() const override;
    FactionType GetOriginalFaction() const override { return m_originalFactionPack.GetFaction(); }
    const FactionPack& GetOriginalFactionPack() const override { return m_originalFactionPack; }

    // The banners over the monster's head. Only one shows: control before convert before base.
    void SetBaseBanner(const std::string& record) { SetBanner(Banner::Base, record); }
    void SetConvertBanner(const std::string& record) { SetBanner(Banner::Convert, record); }
    void SetControlBanner(const std::string& record) { SetBanner(Banner::Control, record); }
    void RemoveBaseBanner() { RemoveBanner(Banner::Base); }
    void RemoveConvertBanner();
    void RemoveControlBanner() { RemoveBanner(Banner::Control); }
    void RemoveAllPetBanners();

    // --- Dying and killing ------------------------------------------------------------------------------------------
    void CharacterIsDying() override;
    bool DeathCanFinish() const override;
    void DropLooselyAttachedItems();
    void DropFirmlyAttachedItems();
    void DropIfNotBroken(unsigned itemId, EquipLocations);
    // Drops the item into the world and sets `itemId` to 0. With `scatter` the item is flung away.
    void DropItemFromEquipLocation(unsigned& itemId, EquipLocations, bool scatter);
    void WriteSimulationInformation() override;
    void OnKilledPlayer(unsigned playerId) override;
    unsigned GetExperienceReward(unsigned playerId, const WorldVec3& position) const override;
    int GetCharLevelGapFixer(int level) const override;
    bool ShouldLoadLoot() const override;

    // --- Statistics -------------------------------------------------------------------------------------------------
    void OnGameBalanceLevel(const GameEvent_GameBalanceLevel&);
    void OnDifficultyRampLevel(const GameEvent_DifficultyRampLevel&);
    unsigned GetGameBalanceLevel() const { return static_cast<unsigned>(m_gameBalanceLevel); }
    void ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const override;
    void ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const override;
    void ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const override;
    float GetDefenseAttributeCap() const override;
    float GetSleepAggressionFalloffRate() const override;
    float CapRunSpeed(float speed) const override;
    float CapSpellCastSpeed(float speed) const override;
    float CapAttackSpeed(float speed) const override;
    float CalculateStun(float damage, float maxLife, float resistance, float threshold) const override;
    void StartDamageEffect(CombatAttributeType) override;
    void StopDamageEffect(CombatAttributeType) override;

    // --- Texts ------------------------------------------------------------------------------------------------------
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    void GetRaceText(std::wstring&) const override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void CreateUISummaryText(GameTextClass,
                             std::vector<GameTextLine>&) const override;  // for the text of the skill that summons it
    void CreateUINextSummaryText(GameTextClass, std::vector<GameTextLine>&) const override;

    // --- In a crowd -------------------------------------------------------------------------------------------------
    void CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams&) override;
    void CrowdAgentUpdate(CROWD::CrowdAgentParams&) override;
    bool CrowdAgentDepenetrate(CROWD::CrowdAgentState own, int ownValue, CROWD::CrowdAgentState other,
                               int otherValue) override;

    // --- Sounds: null where its record names none -------------------------------------------------------------------
    virtual void PlayAmbientSound(bool);
    void StartAliveSound();
    void StopAliveSound();
    SoundPak* GetAlertSound() const { return GetSound(Sound::Alert); }
    SoundPak* GetRallySound() const { return GetSound(Sound::Rally); }
    SoundPak* GetRampageSound() const { return GetSound(Sound::Rampage); }
    SoundPak* GetEmoteSound() const { return GetSound(Sound::Emote); }
    SoundPak* GetFleeSound() const { return GetSound(Sound::Flee); }
    SoundPak* GetPetAttackSound() const { return GetSound(Sound::PetAttack); }
    SoundPak* GetPetAcknowledgeSound() const { return GetSound(Sound::PetAcknowledge); }
    SoundPak* GetWaitingAnimSound() const { return GetSound(Sound::WaitingAnim); }

    // --- Its record -------------------------------------------------------------------------------------------------
    MonsterClassification GetClassification() const { return m_traits->classification; }
    MonsterClassification GetMonsterClassification() const { return m_traits->classification; }
    unsigned GetAlertSoundChance() const { return m_traits->alertSoundChance; }
    unsigned GetAlertAnimChance() const { return m_traits->alertAnimChance; }
    unsigned GetRallySoundChance() const { return m_traits->rallySoundChance; }
    unsigned GetRallyAnimChance() const { return m_traits->rallyAnimChance; }
    unsigned GetRampageSoundChance() const { return m_traits->rampageSoundChance; }
    int GetRampageSoundDelay() const { return m_traits->rampageSoundDelay; }
    unsigned GetFleeSoundChance() const { return m_traits->fleeSoundChance; }
    unsigned GetFleeAnimChance() const { return m_traits->fleeAnimChance; }
    unsigned GetWaitingAnimChance() const { return m_traits->waitingAnimChance; }
    int GetWaitingAnimDelay() const { return m_traits->waitingAnimDelay; }
    void RegisterAsPet(unsigned leaderId);  // a pet of the main player gets its status widget
    bool GetShowStatusWidget() const { return m_traits->showStatusWidget; }
    const std::string& GetStatusIcon() const { return m_traits->statusIcon; }
    const std::string& GetStatusIconRed() const { return m_traits->statusIconRed; }
    float GetDeathFromEnemyRange() const { return m_traits->deathFromEnemyRange; }
    float GetDeathFromEnemyDelay() const { return m_traits->deathFromEnemyDelay; }
    const std::string& GetAmbushDissolveTexture() const { return m_traits->ambushDissolveTexture; }
    int GetAmbushDissolveTime() const { return m_traits->ambushDissolveTime; }
    const std::vector<PerPlayerItemDrop>& GetDropPerPlayerItems() const { return m_traits->perPlayerDrops; }

    // --- Spawning ----------------------------------------------------------------------------------------------------
    // The proxy that spawned the monster, and how many it spawned in the same group; 0 and empty without a proxy.
    unsigned GetProxyParentId() const { return m_proxyParentId; }
    const std::string& GetProxyParentName() const { return m_proxyParentName; }
    unsigned GetProxyNumSiblings() const { return m_proxyNumSiblings; }
    void SetProxyParent(unsigned id, const std::string& name) {
        m_proxyParentId = id;
        m_proxyParentName = name;
    }
    SpawnGroup GetSpawnGroup() const { return {m_proxyParentId, m_proxyParentName, m_proxyNumSiblings}; }
    void SetProxyNumSiblings(unsigned count) { m_proxyNumSiblings = count; }
    const std::vector<UniqueId>& GetPatrolPoints() const { return m_patrolPoints; }
    void SetPatrolPoints(const std::vector<UniqueId>& points) { m_patrolPoints = points; }
    bool GetPoppedOut() const { return m_poppedOut; }  // has left its hiding place
    void SetPoppedOut(bool poppedOut) { m_poppedOut = poppedOut; }
    // The object whose description the interface shows instead of the monster's; 0: the monster's own.
    unsigned GetUIActorDescriptionRedirectId() const { return m_descriptionRedirectId; }
    void SetUIActorDescriptionRedirectId(unsigned id) { m_descriptionRedirectId = id; }

protected:
    unsigned FindSkill(const LoadTable&, RecordKey) const;  // the id of the monster's skill that the key names; 0: none

    void AddTurnToFootprint(Footprint&) const override;

private:
    void RestoreCondition(const CharacterReplicaInfo&);

    enum class Sound : int {
        Ambient,
        Alert,
        Rally,
        Rampage,
        Emote,
        Flee,
        PetAttack,
        PetAcknowledge,
        Alive,
        WaitingAnim,
        Count
    };
    enum class Banner : int { Base, Convert, Control, Count };

    SoundPak* GetSound(Sound sound) const { return m_sounds[static_cast<int>(sound)].Get(); }
    unsigned& GetBanner(Banner banner) { return m_banners[static_cast<int>(banner)]; }

    // Loading
    void PrepareLoot();
    void LoadVoice(const LoadTable&);
    void LoadSkills(const LoadTable&) override;
    void LoadConfusionEffect();
    void LoadControllers(const LoadTable&);
    unsigned CreateController(const std::string& record);
    void SelectAlternativeMeshAndTextures();
    void AttachIcon();

    // The frame
    void UpdateAmbientSound(int elapsedMs);
    void UpdateLeader(int elapsedMs);
    void UpdateCharm(const Character* charmer, int elapsedMs);  // null: gone
    void UpdateMusic();
    float PickAmbientTime() const;
    void PreLoadBossMusic();

    // Leader and banners
    struct Leadership {
        unsigned id = 0;
        bool isPlayer = false;  // still known when the leader is gone
    };
    static Leadership GetLeadershipOf(unsigned id);  // for a leader whom this machine may lack
    const Leadership& GetLastingLeadership() const { return IsCharmed() ? m_formerLeader : m_leader; }
    Character* FindHead(unsigned (Monster::*getLeader)() const) const;
    void SetLeader(Leadership);
    void TellClientsOfRelease(bool restoreFaction) const;
    void LeaveLeader(bool restoreFaction);
    void OnLevelUnloading(const GameEvent_LevelUnloading&);
    void ShowWhoseItIs();
    void SetBanner(Banner, const std::string& record);
    void RemoveBanner(Banner);
    void SetPetBanner();

    WorldCoords GetDropCoords(EquipLocations) const;

    float CapSpeed(float speed, CharAttributeType, const SpeedCapKeys&) const;
    void BalanceHasChanged();
    template <class Contribute>
    void ContributeBalance(Contribute) const;
    void CreatePetSummary(GameTextClass, GameTextClass titleStyle, bool isNextLevel, std::vector<GameTextLine>&) const;
    AnimationSet_Type GetLoopingQuestAnimation() const;

    const MonsterProfile* m_traits = &MonsterProfile::GetDefault();
    float m_ambientMs = 0;
    Leadership m_leader;
    int m_joinMs = kForGood;
    bool m_isAliveSoundOn = false;
    bool m_isMindControlled = false, m_isSummoned = false;
    bool m_isFollower = false;  // registered for forced updates and for the unloading of levels
    bool m_skillsEnabled = true, m_poppedOut = false;
    bool m_isPassingOnKill = false;

    std::array<unsigned, 3> m_controllers{};  // by ControllerType; 0: none
    std::array<InterfaceSound, static_cast<size_t>(Sound::Count)> m_sounds;
    std::array<unsigned, static_cast<size_t>(Banner::Count)> m_banners{};
    unsigned m_shownBanner = 0;
    unsigned m_icon = 0;
    Leadership m_formerLeader;        // before the current one
    std::optional<int> m_charmEndMs;  // game time at which this client has ended a charm by itself
    unsigned m_convertLevel = 0;      // its leader's convert level when it joined
    FactionPack m_originalFactionPack;
    int m_healthGainOnKill = 0;
    int m_gameBalanceLevel = 0, m_difficultyRampLevel = 0;
    CharFxPak m_confusionEffect;
    QuestMapMarker m_questMapMarker;
    std::vector<SoundDescriptor> m_music;             // boss music, preloaded
    std::unique_ptr<CharacterReplicaInfo> m_replica;  // came over the network and isn't applied yet
    MonsterGameBalanceLevelHandler m_balanceHandler{this, &Monster::OnGameBalanceLevel};
    MonsterDifficultyRampLevelHandler m_rampHandler{this, &Monster::OnDifficultyRampLevel};
    EventHandler<Monster, GameEvent_LevelUnloading> m_unloadingHandler{this, &Monster::OnLevelUnloading};

    std::string m_treasureProxyName;
    std::string m_proxyParentName;
    unsigned m_proxyParentId = 0;
    unsigned m_proxyNumSiblings = 0;
    std::vector<UniqueId> m_patrolPoints;
    unsigned m_descriptionRedirectId = 0;
};

// A monster that can't be hurt.
class Guard : public Monster {
    GAME_CLASS(Guard)
public:
    void Load(const LoadTable&) override;
    void WriteSimulationInformation() override {}
};

// A stationary monster; its record, skills and controller say what it does.
class Turret : public Monster {
    GAME_CLASS(Turret)
};

// A monster that follows a leader and fights for it. What the leader's items and skills give to its pets, and what the
// game gives to all pets to keep the balance, adds to its statistics.
class Pet : public Monster {
    GAME_CLASS(Pet)
public:
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    int GetCharLevelGapFixer(int) const override { return 0; }
    const std::vector<std::string>& GetPetTypeNames() const { return m_petTypeNames; }

    void ContributeMiscCharAttributes(CharAttributeAccumulator&) const override;
    void ContributeMiscSkillAttributes(SkillAttributeAccumulator&) const override;
    void ContributeMiscDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeMiscOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void ContributeMiscRetaliationAttributes(CombatAttributeAccumulator&) const override;
    void GetEquipConversionAttributes(ConversionAttributeAccumulator&) const override;
    void ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const override;
    void ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const override;
    void ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const override;

protected:
    virtual bool TakesPetBonuses() const { return true; }
    virtual bool TakesGameBalance() const { return true; }

private:
    std::vector<std::string> m_petTypeNames;  // select the pet bonuses that apply
};

// A pet that uses the statistics of the player who leads it.
class PetPlayerScaling : public Pet {
    GAME_CLASS(PetPlayerScaling)
protected:
    bool TakesPetBonuses() const override { return false; }
};

// A pet that game balance doesn't affect.
class PetNonScaling : public Pet {
    GAME_CLASS(PetNonScaling)
protected:
    bool TakesGameBalance() const override { return false; }
};

// A pet that joins the main player as soon as it enters the world, unless somebody has summoned it.
class Hireling : public Pet {
    GAME_CLASS(Hireling)
public:
    void OnAddToWorld() override;

    bool IsHireable() const { return m_isHireable && m_employerId == 0; }
    void SetHireable(bool hireable) { m_isHireable = hireable; }
    void Employ(unsigned employerId) { m_employerId = employerId; }
    void Fire() { m_employerId = 0; }

private:
    unsigned m_employerId = 0;
    bool m_isHireable = false;
};

}  // namespace GAME
