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

// The character of somebody who plays: the one of this machine, whom the game engine calls the main player, or the copy
// of another one. It keeps what the character save holds, and the copies of itself that the interface shows.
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
    void SetIsControllingCharacter(bool) override;  // gives it the controller that goes with it
    void SetMainPlayer(bool isMain);                // tells the client's player manager, which `IsMainPlayer` asks
    void SetGameInterface(PlayerGameInterface* interface) { m_interface = interface; }  // may be null
    virtual bool IsPlayer() const { return true; }
    bool AllocateAllAnimSets() const override { return true; }
    void ClearTarget();

    // --- Who it is --------------------------------------------------------------------------------------------------
    const std::wstring& GetPlayerName() const { return m_name; }
    std::string GetPlayerNameInChar() const;
    void SetPlayerName(const std::wstring& name) { m_name = name; }
    unsigned GetVersion() const { return 0; }  // of the character; there is only one, and saves have their own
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

    // --- Its game ---------------------------------------------------------------------------------------------------
    int GetGreatestDifficultyCompleted() const {  // 0 also before the first
        return m_greatestDifficultyCompleted == kNoDifficulty ? 0 : m_greatestDifficultyCompleted;
    }
    void SetGreatestDifficultyCompleted(int difficulty) { m_greatestDifficultyCompleted = difficulty; }
    int GetLastDifficultyPlayed() const { return std::min(m_lastDifficulty & 0xF, kNoDifficulty - 1); }
    int GetLastChallengeDifficulty() const { return m_lastDifficulty >> 4; }
    bool IsHardcore() const { return m_isHardcore; }  // dies once
    void SetIsHardcore(bool hardcore) { m_isHardcore = hardcore; }
    bool GetHasBeenInGame() const { return m_hasBeenInGame; }
    void SetHasBeenInGame(bool hasBeen) { m_hasBeenInGame = hasBeen; }
    bool IsInMainQuest() const { return m_isInMainQuest; }
    void SetIsInMainQuest(bool isIn) { m_isInMainQuest = isIn; }

    // --- What the interface remembers with it -----------------------------------------------------------------------
    int GetCurrentCompassState() const { return m_compassState; }
    void SetCompassState(int state) { m_compassState = state; }
    int GetLootMode() const { return m_lootMode; }
    void SetLootMode(int mode) { m_lootMode = mode; }
    bool GetSkillWindowShowHelp() const { return m_skillWindowShowsHelp; }
    void SetSkillWindowShowHelp(bool show) { m_skillWindowShowsHelp = show; }
    float GetDefaultCameraZoom() const { return m_defaultCameraZoom; }  // metres; 0: none was saved
    PlayerHotSlotCtrl& GetPlayerHotSlotCtrl();
    const PlayerHotSlotCtrl& GetPlayerHotSlotCtrl() const;
    void GetUISettings(PlayerSave_UISetting&) const;  // the defaults: the interface keeps its own
    void RestoreUISettings(const PlayerSave_UISetting&);
    void SetDebugSphereRadius(float metres) { m_debugSphereRadius = metres; }  // 0: none is drawn

    // The second set of weapons.
    bool GetAlternateConfigEnabled() const { return m_isAlternateConfigEnabled; }
    void EnableAlternateConfig() { m_isAlternateConfigEnabled = true; }
    bool GetAlternateConfig() const;
    void SetAlternateConfig(bool alternate);

    // --- Look, light and music --------------------------------------------------------------------------------------
    const std::string& GetPlayerTexture() const { return m_texture; }
    void SetPlayerTexture(const std::string& name, bool markForSave);  // an empty name: nothing
    void ResetPlayerTexture() { SetPlayerTexture(m_texture, false); }  // the one that was chosen for the bare body
    void PickNewTexture(unsigned index);                               // of those that its record offers
    void RemoveLight();
    const Color& GetTeleportColor() const { return m_teleportColor; }
    const std::string& GetTeleportEffectName() const { return m_teleportEffect; }
    void RegisterMonsterMusic(unsigned bossId, const std::string& music);  // by the boss, every frame
    void BossMusicStateUpdate();                                           // plays or ends it, for the main player

    // --- Saving -----------------------------------------------------------------------------------------------------
    void RequestSave() { m_isSaveRequested = true; }  // within a minute
    void ForceSave();                                 // in the next frame
    // The entry of the character list. What was read until the end or the first damage stands in the out values.
    void WriteNewFormatHeader(CheckedWriter&) const;
    static bool ReadNewFormatHeader(CheckedReader&, std::wstring& name, bool& isMale, std::string& classTag,
                                    unsigned& level, bool& isHardcore);
    // The character itself. Reading is for a new player, before it enters the world; false: damaged, to be thrown away.
    void SaveNewFormatData(CheckedWriter&) const;
    bool LoadNewFormatData(CheckedReader&);
    QuestStateFile& GetQuestStateFile();
    bool SaveQuestStatesToFile(const std::string& path);
    bool LoadQuestStatesFromFile(const std::string& path);
    void SaveFOW();                             // what the main player has seen of the map, if that has changed
    ConversationStore& GetConversationStore();  // the speeches that it has heard
    const ConversationStore& GetConversationStore() const;

    // --- What it has found: at the present difficulty, in the order of finding --------------------------------------
    const std::vector<TriggerToken>& GetTokens() const;  // what quests have noted about it
    bool HasToken(const std::string& name) const;
    void BestowToken(const TriggerToken&);  // a second time: nothing
    void BestowTokenNow(const std::string& name);
    void RemoveToken(const TriggerToken&);
    void RemoveTokenNow(const std::string& name);
    void ClearTokens();
    void RestoreToken(const TriggerToken&);  // from a save: nobody is told

    void AddTeleportUID(const UniqueId&);
    bool IsTeleportUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetTeleportUIDs() const;
    void AddMarkerUID(const UniqueId&);
    bool IsMarkerUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetMarkerUIDs() const;
    void AddShrineUID(const UniqueId&);  // restored ones
    bool IsShrineUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetShrineUIDs() const;
    void AddDiscoveredShrineUID(const UniqueId&);
    bool IsDiscoveredShrineUIDKnown(const UniqueId&) const;
    const std::vector<UniqueId>& GetDiscoveredShrineUIDs() const;
    void AddRespawnUID(const UniqueId&);  // it becomes the current one
    bool IsRespawnUIDKnown(const UniqueId&) const;
    bool IsCurrentRespawnPoint(const UniqueId&) const;
    WorldCoords GetClosestRespawnPoint() const;  // the current one; its own place without any
    void DumpRespawnIds() const;
    void DumpTeleportIds() const;

    // Both ends of the passages that it has taken, for as long as it lives.
    void AddDungeonEntranceUID(const UniqueId& entrance, const UniqueId& exit);
    bool HasDungeonEntranceUID(const UniqueId&) const;
    UniqueId GetDungeonExitForEntranceUID(const UniqueId&) const;  // zero: unknown

    // What NPCs have for it alone, by their records.
    void AddBoatMaster(const BoatMasterData&);  // the first one of a name counts; of the others the last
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

    const std::vector<unsigned>& GetLoreCodex() const;  // the notes that it has read, which it owns
    bool AddItemToLoreCodex(ItemNote*);
    unsigned GetItemInLoreCodex(const std::string& record) const;  // 0: none
    void CleanLoreCodex(const std::vector<unsigned>& keep);        // destroys the others

    // --- Its stash: holds copies of what is put into it -------------------------------------------------------------
    InventorySack& GetPrivateStash();
    const InventorySack& GetPrivateStash() const;
    bool AddItemToPrivateStash(const Vec2& position, unsigned itemId, bool silent);
    bool AddItemToPrivateStash(unsigned itemId, bool silent);
    bool RemoveItemFromPrivateStash(unsigned itemId);  // the item itself stays
    int TakeItemFromPrivateStash(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int TakeItemFromPrivateStash(const std::string& record, int count, bool byStack, bool byRelicLevel,
                                 bool destroyTaken);
    void GetCompatibleStash(unsigned itemId, std::vector<unsigned>& out) const;  // what can be combined with the item
    void GetCompatibleItems(unsigned itemId, std::vector<unsigned>& out) const;  // also what it carries and wears
    int GetItemCountInStashes(const std::string& record, const std::vector<std::string>& prefixes,
                              const std::vector<std::string>& suffixes, std::vector<unsigned>& ids, bool onlyComplete,
                              bool ignoreAffixes) const override;

    // --- Items and equipment ----------------------------------------------------------------------------------------
    // What finds no place falls to the ground beside it.
    void GiveItemToCharacter(Item*, bool quiet) override;
    void GiveArtifactToCharacter(Item*) override;
    void GiveRecoveredItemToCharacter(Item*) override;
    void GiveDismantledItemToCharacter(Item*) override;
    void GiveDismantledBonusItemToCharacter(Item*) override;
    void GiveTinkeredItemToCharacter(Item*) override;
    void NotifyControllerItemRemovedFromInventory(unsigned itemId, bool wholeStack) override;
    void NotifyControllerItemNotUsed(unsigned itemId);  // it goes back into the bags, if it left them for the use
    void LogInventory() const override;
    virtual bool IsInventorySpaceAvailable(const Item*) const;
    virtual bool CanItemBeAutoEquipped(const Item*) const;
    virtual void GiveInitialEquipment();  // to a new character; the same name gets the same things
    void AttachItemAction(unsigned itemId, EquipLocations) override;
    void DetachItemAction(unsigned itemId) override;

    // --- Its copies in the interface --------------------------------------------------------------------------------
    void CreatePaperDoll(bool withEquipment);
    void CreateDisplayPlayer();
    void ResetDisplayPlayer() const;   // to what the player is now; it keeps its equipment
    Player* GetPaperDoll() const;      // the one that stands in the character window; null: none
    Player* GetDisplayPlayer() const;  // the one whose figures are shown; null: none
    Region* GetPaperDollRegion() const;
    // A further copy in the region of the paper doll, or of the display player, which owns it. Null without that
    // region.
    Player* CreateCopy() const;
    Player* DisplayPlayerCopy() const;
    static Entity* CreateCopy(unsigned itemId);  // null: no such item
    // The copies of worn items, by the id of the item.
    std::map<unsigned, unsigned> GetPaperDollItemMap() const;
    std::map<unsigned, unsigned> GetDisplayPlayerItemMap() const;

    // --- Figures of the character window: calculated first, then read -----------------------------------------------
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
    void CalculateDps(float& out) const;  // of the display player; without one nothing changes
    void CalculateSkillDps(unsigned skillId, std::string& nameTag, SkillAttackInfo&, float& dps,
                           CombatAttributeAccumulator& first, CombatAttributeAccumulator& second) const;
    // How the damage per second would change in each hand, also without relics and enchantments.
    void CompareItems(unsigned itemId, float& right, float& rightBare, float& left, float& leftBare,
                      bool& isLeftComparable) const;
    unsigned GetItemLevel() const;  // the average of what it wears
    unsigned GetPointsSpent(CharAttributeType) const;

    // --- Limits, and what the game gives to every player to keep the balance ----------------------------------------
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
    float RegisterCombatTextHit(float damage) override;  // how large its text is, against the others
    float RegisterCombatTextCrit(float damage) override;
    void GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const;  // 0: none
    void PostPetSpawn(const WorldVec3& position, unsigned petId, unsigned skillId, unsigned skillReference) override;
    // Which of their controllers the pets get that a skill summons from now on.
    void SetPetControllerType(unsigned skillId, MonsterControllerType);
    MonsterControllerType GetPetControllerType(unsigned skillId) const;

    // --- What it hears and feels ------------------------------------------------------------------------------------
    void PlayInventoryFullSound();
    void PlayLockedChestVox();
    void PlayLockedShrineVox();
    void PlayLockedDoorVox();
    void PlayLockedQuestObjectVox();
    // Not again and again about the same skill or item.
    void PlayNotEnoughManaVox(unsigned skillId);
    void PlayInvalidEquipmentVox(unsigned itemId);
    void PlaySkillCooldownVox(unsigned skillId);
    void PlayItemCooldownVox(unsigned itemId);
    void ResetSkillVox() {}  // the pauses between warnings run out by themselves
    bool GetSkillCooldownText() const { return m_showsSkillCooldownText; }
    void SetSkillCooldownText(bool show) { m_showsSkillCooldownText = show; }
    int GetSkillCooldownTextTime() const { return 2000; }  // ms
    void SendCameraShakeEvent(int durationMs, float amplitude) override;
    void CreateFxPak(const std::string& record) override;  // where it stands

    // --- Moving -----------------------------------------------------------------------------------------------------
    bool CanMoveTo(const WorldVec3&, float tolerance = 0, float* distance = nullptr) const override;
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
    void SetEquipmentReplication(bool on) { m_replicatesEquipment = on; }  // off: it keeps its own when data is applied
    void GetPlayerNetHeartbeatInfo(PlayerNetHeartbeatInfo&) const;
    void GetPlayerNetBasicInfo(PlayerNetBasicInfo&) const;

private:
    friend class PlayerSave;
    friend struct PlayerParts;  // hands events on

    static constexpr int kNoDifficulty = 3;
    static constexpr int kAutoSaveMs = 60000;

    template <class T>
    T* GetControllerAs() const {
        return ObjectManager::GetObject<T>(GetControllerId());
    }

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
    void PickUpNearby(int elapsedMs);
    void UpdateLight();
    void ShowFactions() const;

    // Events
    void OnCreatureDeath(const GameEvent_CreatureDeath&);
    void OnQuestCompleted(const GameEvent_QuestCompleted&) { RequestSave(); }
    void OnQuestUpdated(const GameEvent_QuestUpdated&) { RequestSave(); }
    void OnGameBalanceLevel(const GameEvent_GameBalanceLevel&);
    void NoteGreatestMonster(const Character& dead);
    void PlayLocked(PlayerSound);
    void Warn(PlayerSound, unsigned id);

    // Items
    template <class Place>
    bool ReceiveItem(Item*, Place place);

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

    // Figures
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
    int m_pickUpMs = 50;  // until it looks around again

    bool m_hasSuperDamage = false;
    bool m_replicatesEquipment = true;
    float m_maxMoveToRatio = 0;  // how much longer than the straight line its ways may be; 0: any
    int m_spawnPointIndex = 0;
};

}  // namespace GAME
