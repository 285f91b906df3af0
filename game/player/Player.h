#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ObjectManager.h"
#include "engine/objects/UniqueId.h"
#include "game/character/Character.h"

namespace GAME {

class CheckedReader;
class CheckedWriter;
class CombatDisplayAccumulator;
class ConversationStore;
class InventorySack;
class ItemNote;
class PlayerGameInterface;
class PlayerHotSlotCtrl;
class QuestStateFile;
class TriggerToken;
class Weapon;
enum class CombatDamageType : int;
enum class MonsterControllerType : int;
enum class PathResult : int;
enum class PlayerSound : int;
enum class SkillAttributeType : int;
struct BoatMasterData;
struct GameEvent_CreatureDeath;
struct GameEvent_GameBalanceLevel;
struct GameEvent_QuestCompleted;
struct GameEvent_QuestUpdated;
struct KnownPlaces;
struct NpcDialogData;
struct NpcIlluminationData;
struct PlayerFigure;
struct PlayerNetBasicInfo;
struct PlayerNetHeartbeatInfo;
struct PlayerParts;
struct PlayerReplicaInfo;
struct PlayerSave_UISetting;
struct SkillAttackInfo;

enum class PlayerCharacterClassType : int { None = -1, Warrior = 0, Archer = 1, Sorceress = 2 };

// A player's character: either this machine's, which the game engine calls the main player, or the replica of a remote
// one. It holds the data of the character save, and the copies of itself that the interface shows.
class Player : public Character {
    GAME_CLASS(Player)
public:
    Player();
    ~Player() override;

    // --- Life cycle -------------------------------------------------------------------------------------------------
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void OnDestroy() override;
    bool DeleteOnEnteringUnloadedLevel() const override;
    void Attach(Entity* child, const Coords& offset, const Name& attachPoint, bool keepScale, bool upright) override;
    void Detach(Entity* child) override;
    void SetIsControllingCharacter(bool) override;  // also installs the matching controller
    void SetMainPlayer(bool isMain);                // tells the client's player manager, which `IsMainPlayer` asks
    void SetGameInterface(PlayerGameInterface* interface) { m_interface = interface; }  // may be null
    virtual bool IsPlayer() const { return true; }
    bool AllocateAllAnimSets() const override { return true; }
    void ClearTarget();

    // --- Identity ----------------------------------------------------------------------------------------------------
    const std::wstring& GetPlayerName() const { return m_name; }
    std::string GetPlayerNameInChar() const;
    void SetPlayerName(const std::wstring& name) { m_name = name; }
    unsigned GetVersion() const { return 0; }  // always 0; saves have their own version
    const UniqueId& GetUniqueSaveId() const { return m_uniqueSaveId; }
    std::string GetClassTag() const;     // of the first two masteries; empty without any
    std::wstring GetClassNameA() const;  // in the form for its gender
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    std::wstring GetRolloverDescription() const;
    virtual std::wstring GetMenuDescription() const;
    int GetPartyId() const;
    PlayerCharacterClassType GetPlayerCharacterClass() const { return m_characterClass; }
    void SetPlayerCharacterClass(PlayerCharacterClassType type) { m_characterClass = type; }
    void SetPlayerCharacterClass(const std::string& name);
    void DumpExperienceLevels() const;

    // --- Game mode and difficulty ------------------------------------------------------------------------------------
    int GetGreatestDifficultyCompleted() const {  // also 0 if none is completed
        return m_greatestDifficultyCompleted == kNoDifficulty ? 0 : m_greatestDifficultyCompleted;
    }
    void SetGreatestDifficultyCompleted(int difficulty) { m_greatestDifficultyCompleted = difficulty; }
    int GetLastDifficultyPlayed() const { return std::min(m_lastDifficulty & 0xF, kNoDifficulty - 1); }
    int GetLastChallengeDifficulty() const { return m_lastDifficulty >> 4; }
    bool IsHardcore() const { return m_isHardcore; }  // death is permanent
    void SetIsHardcore(bool hardcore) { m_isHardcore = hardcore; }
    bool GetHasBeenInGame() const { return m_hasBeenInGame; }
    void SetHasBeenInGame(bool hasBeen) { m_hasBeenInGame = hasBeen; }
    bool IsInMainQuest() const { return m_isInMainQuest; }
    void SetIsInMainQuest(bool isIn) { m_isInMainQuest = isIn; }

    // --- Interface settings saved with the character -----------------------------------------------------------------
    int GetCurrentCompassState() const { return m_compassState; }
    void SetCompassState(int state) { m_compassState = state; }
    int GetLootMode() const { return m_lootMode; }
    void SetLootMode(int mode) { m_lootMode = mode; }
    bool GetSkillWindowShowHelp() const { return m_skillWindowShowsHelp; }
    void SetSkillWindowShowHelp(bool show) { m_skillWindowShowsHelp = show; }
    float GetDefaultCameraZoom() const { return m_defaultCameraZoom; }  // metres; 0: none was saved
    PlayerHotSlotCtrl& GetPlayerHotSlotCtrl();
    const PlayerHotSlotCtrl& GetPlayerHotSlotCtrl() const;
    void GetUISettings(PlayerSave_UISetting&) const;  // always the defaults: the interface keeps its own
    void RestoreUISettings(const PlayerSave_UISetting&);
    void SetDebugSphereRadius(float metres) { m_debugSphereRadius = metres; }  // 0: none is drawn

    // The second set of weapons.
    bool GetAlternateConfigEnabled() const { return m_isAlternateConfigEnabled; }
    void EnableAlternateConfig() { m_isAlternateConfigEnabled = true; }
    bool GetAlternateConfig() const;
    void SetAlternateConfig(bool alternate);

    // --- Look, light and music --------------------------------------------------------------------------------------
    const std::string& GetPlayerTexture() const { return m_texture; }
    void SetPlayerTexture(const std::string& name, bool markForSave);  // an empty name is ignored
    void ResetPlayerTexture() { SetPlayerTexture(m_texture, false); }  // back to the chosen body texture
    void PickNewTexture(unsigned index);                               // of those that its record offers
    void RemoveLight();
    const Color& GetTeleportColor() const { return m_teleportColor; }
    const std::string& GetTeleportEffectName() const { return m_teleportEffect; }
    void RegisterMonsterMusic(unsigned bossId, const std::string& music);  // called by the boss every frame
    void BossMusicStateUpdate();  // starts or ends the main player's boss music

    // --- Saving -----------------------------------------------------------------------------------------------------
    void RequestSave() { m_isSaveRequested = true; }  // within a minute
    void ForceSave();                                 // in the next frame
    // The header shown in the character list. After a failed read, the out values hold what was read before the
    // failure.
    void WriteNewFormatHeader(CheckedWriter&) const;
    static bool ReadNewFormatHeader(CheckedReader&, std::wstring& name, bool& isMale, std::string& classTag,
                                    unsigned& level, bool& isHardcore);
    // The character's data. Read it only into a new player, before that enters the world; on false the save is damaged
    // and the player must be discarded.
    void SaveNewFormatData(CheckedWriter&) const;
    bool LoadNewFormatData(CheckedReader&);
    QuestStateFile& GetQuestStateFile();
    bool SaveQuestStatesToFile(const std::string& path);
    bool LoadQuestStatesFromFile(const std::string& path);
    void SaveFOW();                             // what the main player has seen of the map, if that has changed
    ConversationStore& GetConversationStore();  // the speeches that it has heard
    const ConversationStore& GetConversationStore() const;

    // --- Discoveries at the current difficulty, in the order found ---------------------------------------------------
    const std::vector<TriggerToken>& GetTokens() const;  // flags set by quests
    bool HasToken(const std::string& name) const;
    void BestowToken(const TriggerToken&);  // a duplicate is ignored
    void BestowTokenNow(const std::string& name);
    void RemoveToken(const TriggerToken&);
    void RemoveTokenNow(const std::string& name);
    void ClearTokens();
    void RestoreToken(const TriggerToken&);  // from a save; sends no event

    void AddTeleportUID(const UniqueId&);
    bool IsTeleportUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetTeleportUIDs() const;
    void AddMarkerUID(const UniqueId&);
    bool IsMarkerUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetMarkerUIDs() const;
    void AddShrineUID(const UniqueId&);  // a shrine that the player has restored
    bool IsShrineUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetShrineUIDs() const;
    void AddDiscoveredShrineUID(const UniqueId&);
    bool IsDiscoveredShrineUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetDiscoveredShrineUIDs() const;
    void AddRespawnUID(const UniqueId&);  // it becomes the current one
    bool IsRespawnUIDKnown(const UniqueId&) const;
    bool IsCurrentRespawnPoint(const UniqueId&) const;
    WorldCoords GetClosestRespawnPoint() const;  // the current respawn point, or else the player's position
    void DumpRespawnIds() const;
    void DumpTeleportIds() const;

    // Both ends of the dungeon passages that the player has used, kept for the lifetime of this object.
    void AddDungeonEntranceUID(const UniqueId& entrance, const UniqueId& exit);
    bool HasDungeonEntranceUID(const UniqueId&) const;
    UniqueId GetDungeonExitForEntranceUID(const UniqueId&) const;  // zero: unknown

    // Per-player data of NPCs, by NPC record.
    void AddBoatMaster(const BoatMasterData&);  // keeps an existing entry; the other Add functions replace it
    bool IsBoatMaster(const std::string& npc) const;
    void GetBoatMaster(const std::string& npc, BoatMasterData& out) const;
    void AddNpcDialog(const NpcDialogData&);
    void RemoveNpcDialog(const std::string& npc);
    bool IsNpcDialog(const std::string& npc) const;
    void GetNpcDialog(const std::string& npc, NpcDialogData& out) const;
    void AddNpcIllumination(const NpcIlluminationData&);
    void RemoveNpcIllumination(const std::string& npc);
    bool IsNpcIllumination(const std::string& npc) const;
    void GetNpcIllumination(const std::string& npc, NpcIlluminationData& out) const;

    const std::vector<unsigned>& GetLoreCodex() const;  // the notes read so far; the player owns them
    bool AddItemToLoreCodex(ItemNote*);
    unsigned GetItemInLoreCodex(const std::string& record) const;  // 0: none
    void CleanLoreCodex(const std::vector<unsigned>& keep);        // destroys the others

    // --- The private stash, which holds copies of the items put into it ----------------------------------------------
    InventorySack& GetPrivateStash();
    const InventorySack& GetPrivateStash() const;
    bool AddItemToPrivateStash(const Vec2& position, unsigned itemId, bool silent);
    bool AddItemToPrivateStash(unsigned itemId, bool silent);
    bool RemoveItemFromPrivateStash(unsigned itemId);  // doesn't destroy the item
    int TakeItemFromPrivateStash(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int TakeItemFromPrivateStash(const std::string& record, int count, bool byStack, bool byRelicLevel,
                                 bool destroyTaken);
    void GetCompatibleStash(unsigned itemId, std::vector<unsigned>& out) const;  // what can be combined with the item
    void GetCompatibleItems(unsigned itemId, std::vector<unsigned>& out) const;  // also searches bags and equipment
    int GetItemCountInStashes(const std::string& record, const std::vector<std::string>& prefixes,
                              const std::vector<std::string>& suffixes, std::vector<unsigned>& ids, bool onlyComplete,
                              bool ignoreAffixes) const override;

    // --- Items and equipment ----------------------------------------------------------------------------------------
    // An item that doesn't fit is dropped beside the player.
    void GiveItemToCharacter(Item*, bool quiet) override;
    void GiveArtifactToCharacter(Item*) override;
    void GiveRecoveredItemToCharacter(Item*) override;
    void GiveDismantledItemToCharacter(Item*) override;
    void GiveDismantledBonusItemToCharacter(Item*) override;
    void GiveTinkeredItemToCharacter(Item*) override;
    void NotifyControllerItemRemovedFromInventory(unsigned itemId, bool wholeStack) override;
    void NotifyControllerItemNotUsed(unsigned itemId);  // returns the item to the bags if the use took it out
    void LogInventory() const override;
    virtual bool IsInventorySpaceAvailable(const Item*) const;
    virtual bool CanItemBeAutoEquipped(const Item*) const;
    virtual void GiveInitialEquipment();  // for a new character; the same name gives the same items
    void AttachItemAction(unsigned itemId, EquipLocations) override;
    void DetachItemAction(unsigned itemId) override;

    // --- The player's copies in the interface ------------------------------------------------------------------------
    void CreatePaperDoll(bool withEquipment);
    void CreateDisplayPlayer();
    void ResetDisplayPlayer() const;   // updates it from the player, except for its equipment
    Player* GetPaperDoll() const;      // the copy shown in the character window; null: none
    Player* GetDisplayPlayer() const;  // the copy whose statistics are shown; null: none
    Region* GetPaperDollRegion() const;
    // Creates another copy in the paper doll's region, or the display player's; the region owns it. Null without that
    // region.
    Player* CreateCopy() const;
    Player* DisplayPlayerCopy() const;
    static Entity* CreateCopy(unsigned itemId);  // null: no such item
    // The copies of worn items, by the id of the item.
    std::map<unsigned, unsigned> GetPaperDollItemMap() const;
    std::map<unsigned, unsigned> GetDisplayPlayerItemMap() const;

    // --- Statistics for the character window: calculate first, then read ---------------------------------------------
    void CalculateDamageValues(bool useChance);
    void CollectDamageValues(CombatAttributeType, float duration, float& leftMin, float& leftMax, float& rightMin,
                             float& rightMax) const;
    void CalculateDamageModifiers();
    void CollectDamageModifiers(float& out, CombatAttributeType, CombatDamageType) const;
    void CollectDamageDurationModifiers(float& out, CombatAttributeType) const;
    void CalculateRetaliationValues();
    void CollectRetaliationValues(CombatAttributeType, float duration, unsigned& min, unsigned& max) const;
    void CollectRetaliationModifiers(float& out, CombatAttributeType, CombatDamageType) const;

    void CalculateSkillValues(float& out, SkillAttributeType, bool withChance) const;
    void CalculatePetDamageBonus(float& out, bool useChance) const;
    void CalculatePetCharAttributeBonus(float& out, CharAttributeType) const;
    float CalculateAttackSpeed() const;   // percent
    float GetUnarmedAnimSpeed() const;    // of the attack with bare hands
    void CalculateDps(float& out) const;  // uses the display player; without one `out` is unchanged
    void CalculateSkillDps(unsigned skillId, std::string& nameTag, SkillAttackInfo&, float& dps,
                           CombatAttributeAccumulator& first, CombatAttributeAccumulator& second) const;
    // How the damage per second would change with the item in each hand. The "bare" results leave out relics and
    // enchantments. Without a weapon in the left hand, isLeftComparable stays as it is: begin with false.
    void CompareItems(unsigned itemId, float& right, float& rightBare, float& left, float& leftBare,
                      bool& isLeftComparable) const;
    unsigned GetItemLevel() const;  // the average of what it wears
    unsigned GetPointsSpent(CharAttributeType) const;

    // --- Limits and game-balance attributes --------------------------------------------------------------------------
    float GetDefenseAttributeCap() const override;
    float CapRunSpeed(float speed) const override;
    float CapSpellCastSpeed(float speed) const override;
    float CapAttackSpeed(float speed) const override;
    void ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const override;
    void ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const override;
    void ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const override;

    // --- Combat -----------------------------------------------------------------------------------------------------
    void CharacterIsDying() override;
    bool AttackTarget(unsigned skillId, Entity& target, ParametersCombat& attack, bool notify, unsigned weapon1,
                      unsigned weapon2) override;
    void SetSuperDamage(bool on) { m_hasSuperDamage = on; }
    bool GetSuperDamage() const { return m_hasSuperDamage; }
    void OnAttack(Entity* target) override;
    void OnDurationDamage() override;
    virtual void CancelAcceleratedLifeRegen(float ms, unsigned);
    float CalculateStun(float damage, float maxLife, float resistance, float threshold) const override;
    bool ShouldUseDistressCall() const override { return true; }
    float RegisterCombatTextHit(float damage) override;  // returns the scale of the hit's combat text
    float RegisterCombatTextCrit(float damage) override;
    void GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const;  // 0: none
    void PostPetSpawn(const WorldVec3& position, unsigned petId, unsigned skillId, unsigned skillReference) override;
    // Which controller the pets that the skill summons from now on will use. The id may also be that of a single pet.
    void SetPetControllerType(unsigned skillId, MonsterControllerType);
    MonsterControllerType GetPetControllerType(unsigned skillId) const;

    // --- Sounds and feedback -----------------------------------------------------------------------------------------
    void PlayInventoryFullSound();
    void PlayLockedChestVox();
    void PlayLockedShrineVox();
    void PlayLockedDoorVox();
    void PlayLockedQuestObjectVox();
    // Warnings aren't repeated at once for the same skill or item.
    void PlayNotEnoughManaVox(unsigned skillId);
    void PlayInvalidEquipmentVox(unsigned itemId);
    void PlaySkillCooldownVox(unsigned skillId);
    void PlayItemCooldownVox(unsigned itemId);
    void ResetSkillVox() {}  // the pauses between warnings expire by themselves
    bool GetSkillCooldownText() const { return m_showsSkillCooldownText; }
    void SetSkillCooldownText(bool show) { m_showsSkillCooldownText = show; }
    int GetSkillCooldownTextTime() const { return 2000; }  // ms
    void SendCameraShakeEvent(int durationMs, float amplitude) override;
    void CreateFxPak(const std::string& record) override;  // at the player's position

    // --- Moving -----------------------------------------------------------------------------------------------------
    void MoveTo(const WorldVec3&, float blendTime, AnimationSet_Type, float speed) override;
    bool CanMoveTo(const WorldVec3&, float tolerance = 0, float* distance = nullptr) const override;
    void TeleportToLocation(const WorldCoords&) override;  // into loaded levels, whatever the host has unloaded
    PathResult FindPath(const WorldVec3& target, float range, WorldVec3& end) const;
    void GetNearSpawnCoords(WorldCoords& out) const;  // a free place beside it, for a riftgate
    void JumpToNextSpawnPoint();
    void PhysicsUpdate(PhysicsSystem2*) override;
    void CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams&) override;

    // --- Other machines ---------------------------------------------------------------------------------------------
    NetPacket* CreateSpawnNetPacket() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void UpdateReplicationData() override;
    void SetEquipmentReplication(bool on) { m_replicatesEquipment = on; }  // off: a replica's equipment is ignored
    void GetPlayerNetHeartbeatInfo(PlayerNetHeartbeatInfo&) const;
    void GetPlayerNetBasicInfo(PlayerNetBasicInfo&) const;

    // Called by its event handlers.
    void OnCreatureDeath(const GameEvent_CreatureDeath&);
    void OnQuestCompleted(const GameEvent_QuestCompleted&) { RequestSave(); }
    void OnQuestUpdated(const GameEvent_QuestUpdated&) { RequestSave(); }

private:
    friend class PlayerSave;
    friend struct PlayerParts;  // forwards events

    static constexpr int kNoDifficulty = 3;
    static constexpr int kAutoSaveMs = 60000;

    // Loading
    void LoadSkillTrees(const LoadTable&);
    void LoadLight(const LoadTable&);
    void LoadTeleport(const LoadTable&);
    void UseController(const char* record);
    void DropWhatFoundNoPlace();

    // The frame
    void UpdateMainPlayer();
    void UpdateSaving(int elapsedMs);
    void AutoSave();
    void NoteSavedProgress();
    void PickUpNearby(int elapsedMs);
    void UpdateLight();
    void ShowFactions() const;

    // Events
    void OnGameBalanceLevel(const GameEvent_GameBalanceLevel&);
    void NoteGreatestMonster(const Character& dead);
    void PlayLocked(PlayerSound);
    void Warn(PlayerSound, unsigned id);

    // Dying
    bool IsAboutToDie() const;             // its life is gone, and the penalty is still due
    unsigned GetExperienceToLose() const;  // by a death

    // Items
    bool ReceiveItem(Item*, auto place);

    // Places
    KnownPlaces& GetPlaces();
    const KnownPlaces& GetPlaces() const;
    void Learn(std::vector<UniqueId>& known, const UniqueId&);

    // Copies
    Player* CreateCopyFor(Region*) const;
    void PlaceCopy(Region&, bool withEquipment);
    void MapWornItems(PlayerFigure&, const Player& copy) const;
    void SyncWornItem(PlayerFigure&, unsigned itemId, EquipLocations);
    void RemoveWornItem(PlayerFigure&, unsigned itemId);
    std::unique_ptr<PlayerReplicaInfo> CreateReplica() const;
    void RestoreFromReplica(const PlayerReplicaInfo&);

    // Statistics
    void CalculateHand(CombatDisplayAccumulator& hand, const Weapon*, const Weapon* offhand, float scale) const;
    float CapSpeed(float speed, CharAttributeType, const char* minKey, const char* maxKey) const;
    float GetOwnAttribute(CharAttributeType) const;

    std::unique_ptr<PlayerParts> m_parts;
    PlayerGameInterface* m_interface = nullptr;

    std::wstring m_name = L"Borvalt";
    UniqueId m_uniqueSaveId;
    PlayerCharacterClassType m_characterClass = PlayerCharacterClassType::None;
    int m_greatestDifficultyCompleted = kNoDifficulty;
    unsigned char m_lastDifficulty = 0;  // the challenge in the upper four bits
    bool m_isHardcore = false;
    bool m_hasBeenInGame = false;
    bool m_isInMainQuest = true;

    int m_compassState = 3;
    int m_lootMode = 1;
    bool m_skillWindowShowsHelp = true;
    bool m_isAlternateConfigEnabled = false;
    bool m_showsSkillCooldownText = false;
    float m_defaultCameraZoom = 0;
    float m_debugSphereRadius = 0;

    std::string m_texture;
    std::vector<std::string> m_textures;
    Color m_teleportColor;
    std::string m_teleportEffect;
    unsigned m_lightId = 0;
    float m_lightRadius = 0;

    bool m_isSaveRequested = false;
    int m_autoSaveMs = kAutoSaveMs;
    int m_pickUpMs = 50;  // until the next automatic pick-up

    bool m_hasSuperDamage = false;
    bool m_replicatesEquipment = true;
    float m_maxMoveToRatio = 0;  // the longest path, as a multiple of the straight line; 0: any
    int m_spawnPointIndex = 0;
};

}  // namespace GAME
