/*
 * Declares the object through which game code reaches the rules, the network role, players,
 * combat, factions, pets, items, markets, activities and quests. The host creates it with
 * InitializeObjects, calls Update once a frame, enables it when the main player is set and leaves
 * play with ExitPlayingMode. The role decides which network interface and which server services
 * the getters return, so callers can use the same code in single player, on a server and on a
 * client. State is split by lifetime: constants and switches are plain members, one game's state
 * is in Game, and the lasting objects are in Parts.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Random.h"
#include "engine/network/CharacterAction.h"
#include "engine/objects/Name.h"
#include "engine/objects/UniqueId.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameConstants.h"
#include "game/core/GameTypes.h"

namespace GAME {

// Pointers, references and return types need no more than these declarations. Code that uses one
// of the objects, as after a getter, has to include that class's own header.
class AchievementManager;
class AttributePak;
class CharAttributeAccumulator;
class Character;
class CheckedReader;
class CheckedWriter;
class CombatAttributeAccumulator;
class DialogManager;
class Entity;
class FactionLevels;
class FactionManager;
class FactionPack;
class GameActivity;
class GameEngineClientServicesModule;
class GameEngineInboundInterface;
class GameEngineNetworkInterface;
class GameEngineOutboundInterface;
class GameEngineServerServicesModule;
class GameEngineServerServicesModuleBase;
class GameSession;
class GameUIInterface;
class InspectHelperPacket;
class InventorySack;
class Item;
class ItemSet;
class LoadTable;
class NetworkRegionLoaderBase;
class PartyManager;
class PetBonuses;
class Player;
class PlayerManagerClient;
class PlayerManagerServer;
class SimulationInformation;
class Skill;
class SkillAttributeAccumulator;
class SkillManagerLite;
class SkillProfile;
class TradeManager;
class TriggerToken;
class WorldCamera;
// An enum can be declared ahead only because its underlying type is fixed. The int here has to
// match the definition, or a file that sees both won't compile.
enum class CharAttributeType : int;
enum class FactionType : int;
enum class GameTextClass : int;
enum class MarketItemStatus : int;
enum class Market_TypeEnum : int;
struct Bonus;
struct GameEvent_CreatureDeath;
struct GameEvent_LevelReset;
struct GameTextLine;
struct ItemReplicaInfo;
struct MinimapGameNugget;
struct RandomizerWeightModifiers;

// The central object of the game core. Its interface is wide, but each section below forwards to a class that the game
// engine owns. All code must tolerate a null `gGameEngine`.
class GameEngine {
public:
    // Needs a working gEngine, since it suggests a seed, loads the record and hands its session to
    // the connection manager.
    GameEngine();
    // Defined in the .cpp file, where Game and Parts are complete types; a unique_ptr can't delete
    // an incomplete one.
    ~GameEngine();
    // The connection manager and the service modules hold addresses of objects that belong to this
    // engine, so a second engine made by copying could not share them. Declaring these also rules
    // out moving.
    GameEngine(const GameEngine&) = delete;
    GameEngine& operator=(const GameEngine&) = delete;

    // Call it once, after gGameEngine has been set and before the first Update.
    void Initialize();
    // Leaves play by itself if the host hasn't. The async worker must have ended and the quest
    // repository must be gone by then, in the order that ShutdownObjects keeps.
    void Shutdown();
    void Update(int elapsedMs);  // called once a frame by the host

    // --- Roles ------------------------------------------------------------------------------------------------------
    void SetAsNetworkStub();  // single player, as at the start
    // Setting a role changes two pointers and nothing else: what the services of the former role
    // have gathered stays where it is until ExitPlayingMode.
    void SetAsNetworkServer();
    void SetAsNetworkClient();
    // A custom interface, which gets all messages until a role is set.
    void SetNetworkInterface(GameEngineNetworkInterface*);
    bool IsServerOrSingle() const;  // true if this machine is the authority

    // Send through this one whatever should take effect on the other machines too. Ask for it each
    // time instead of keeping the pointer, because a change of role puts another interface in its
    // place.
    GameEngineNetworkInterface* GetNetworkInterface() const;         // the interface of the current role
    GameEngineNetworkInterface* GetInboundNetworkInterface() const;  // applies messages locally
    GameEngineClientServicesModule* GetClientServices() const;
    // Not null, as each of the three roles points it at an object in the parts. The object changes
    // with the role, so it shouldn't be kept either.
    GameEngineServerServicesModuleBase* GetServerServices() const;
    PlayerManagerClient* GetPlayerManagerClient() const;  // never null
    // The authority keeps its player manager in the server services, so this result appears and
    // disappears with the role. Test it, or ask IsServerOrSingle, before use.
    PlayerManagerServer* GetPlayerManagerServer() const;  // null on a client
    FactionManager* GetFactionManager() const;
    PartyManager* GetPartyManager() const;
    TradeManager* GetTradeManager() const;
    DialogManager* GetDialogManager() const;
    AchievementManager* GetAchievementManager() const;
    WorldCamera* GetCamera() const;
    GameSession* GetSession() const;

    // The transfer stash and the learned formulas are opened here, and trade and party get their
    // resources, so none of these can be counted on earlier. The network role has to be set first,
    // because queued pet bonuses are sent at once.
    void EnableGameEngine();  // called by the host once the main player is loaded and set; a second call does nothing
    // Finishes an open trade and saves before it throws the state of the game away. The engine
    // stays usable: the host may set a role and enable it for another game.
    void ExitPlayingMode();
    // The count goes on from one game to the next, so measure a span by the difference of two
    // readings and don't take the number for the age of a game.
    unsigned GetTickCount() const;  // housekeeping ticks, one a second of game time

    // Tells listeners through an event and doesn't use the network interface itself.
    // ExitPlayingMode calls it with 0 if the game that ends had another level.
    void SetGameBalanceLevel(int level);
    int GetBalanceDifficulty() const;
    // The automatic rise in survival games doesn't call this directly but announces the level
    // through the network interface. The level must not be negative, since GetDifficultyRamp
    // returns it as unsigned and -1 would read as 4294967295.
    void SetDifficultyRamp(int level);
    unsigned GetDifficultyRamp() const;

    // --- The game-engine record -------------------------------------------------------------------------------------
    void LoadFromDatabase();
    // For entries that have no field in GameConstants, such as survivalRampTime. Each read looks
    // its name up, so a number needed often is better kept as a constant.
    const LoadTable& GetDatabase() const;
    const GameConstants& GetConstants() const { return m_constants; }

    // The ranges are taken from the record as they are, without a check that they rise from melee
    // to boss, so code that steps through them depends on the data.
    float GetMeleeRange() const { return m_constants.meleeRange; }
    float GetShortRange() const { return m_constants.shortRange; }
    float GetModerateRange() const { return m_constants.moderateRange; }
    float GetLongRange() const { return m_constants.longRange; }
    float GetMaximumRange() const { return m_constants.maximumRange; }
    float GetBossRange() const { return m_constants.bossRange; }
    float GetMeleeTargetDistance() const { return m_constants.meleeTargetDistance; }
    float GetMeleeAutoTargetDistance() const { return m_constants.meleeAutoTargetDistance; }
    float GetAlertDistance() const { return m_constants.alertDistance; }
    int GetCombatIdleTime() const { return m_constants.combatIdleTime; }  // ms
    float GetPvpDamageMultiplier() const { return m_constants.pvpDamageMultiplier; }
    float GetPvpCrowdControlDurationMultiplier() const { return m_constants.pvpCrowdControlDurationMultiplier; }
    float GetAbsMaxDamageScaling() const { return m_constants.absMaxDamageScaling; }  // the reciprocal; infinite for 0
    // With {100, 50} the first rank counts in full and the second by half. The list has at least
    // one entry, but a rank past its end is the caller's affair. The reference points into the
    // constants, so don't keep it across another load of the record.
    const std::vector<float>& GetDamageMagnitude() const { return m_constants.damageMagnitude; }
    const std::string& GetCritTextStyle(unsigned index) const { return m_constants.GetCritTextStyle(index); }
    float GetArmorDefensiveAbsorption() const { return m_constants.armorDefensiveAbsorption; }
    float GetDualWieldBonusFactor() const { return m_constants.dualWieldBonusFactor; }
    // Entry 0 belongs to tier 1. GetSkillMasteryLevel makes that shift itself and limits the tier
    // to the last entry, so prefer it to indexing this list.
    const std::vector<int>& GetSkillMasteryTierLevels() const { return m_constants.skillMasteryTierLevels; }
    unsigned GetSkillMasteryLevel(unsigned tier) const { return m_constants.GetSkillMasteryLevel(tier); }
    int GetItemMaxStackSize() const { return m_constants.itemMaxStackSize; }
    const std::string& GetAetherName() const { return m_constants.aetherName; }
    unsigned GetDevotionCap() const { return m_constants.devotionCap; }
    float GetMaxBoosterValue() const { return m_constants.maxBoosterValue; }

    const AttributePak* GetPetAttributePak() const;               // never null
    const AttributePak* GetPlayerAttributePak() const;            // never null
    const AttributePak* GetMonsterAttributePak() const;           // never null
    const AttributePak* GetRampAttributePak(int gameMode) const;  // never null

    void PlayMarketPurchaseSound();
    void PlayMarketSaleSound();
    void PlayLearnFormulaSound();
    void PlayErrorSound();

    // These three need no engine object, so they work while gGameEngine is null, as when records
    // are read early.
    static ItemClassification ResolveItemClassificationEnum(const std::string& word);
    static MonsterClassification ResolveMonsterClassificationEnum(const std::string& word);
    static ChestClassification ResolveChestClassificationEnum(const std::string& word);
    std::string GetItemClassificationName(ItemClassification) const;  // a tag
    std::wstring GetItemColorText(ItemClassification) const;          // a colour code with '^', empty for none
    std::string GetItemSparkleName(ItemClassification) const;
    GameTextClass GetItemTextClass(ItemClassification) const;
    std::wstring GetMonsterColorText(MonsterClassification) const;
    void GetMonsterLootWeightModifiers(MonsterClassification, RandomizerWeightModifiers& out) const;
    void GetChestLootWeightModifiers(ChestClassification, RandomizerWeightModifiers& out) const;
    std::string GetMonsterRaceTagSingular(const std::string& race) const;
    std::string GetMonsterRaceTagPlural(const std::string& race) const;

    // Called by Initialize, so the class tags aren't filled in yet while the constructor runs.
    void FillClassArray();
    void SetClassEntry(unsigned a, unsigned b, const std::string& tag);
    std::string GetClassTag(unsigned mastery) const;
    std::string GetClassTag(unsigned a, unsigned b) const;

    const GameAdjustment& GetChallengeAdjustment() const;  // of the present game mode
    const std::string& GetSkillNameTag(const std::string& skillRecord);

    // The switches from here to the cloud storage are plain members outside Game. They keep their
    // values when a game ends, and nothing locks them against use from several threads.
    bool GetDebugProxies() const { return m_debugProxies; }
    void SetDebugProxies(bool on) { m_debugProxies = on; }
    bool GetDebugSetpieces() const { return m_debugSetpieces; }
    void SetDebugSetpieces(bool on) { m_debugSetpieces = on; }
    int GetInputMode() const { return m_inputMode; }  // 0 mouse and keys, else gamepad
    void SetInputMode(int mode) { m_inputMode = mode; }
    // If the host turns saving off for one game, it has to turn it on again for the next, because
    // ExitPlayingMode doesn't.
    bool IsSaveEnabled() const { return m_saveEnabled; }
    void SetSaveEnabled(bool on) { m_saveEnabled = on; }
    bool GetCloudStorage() const { return m_cloudStorage; }
    void SetCloudStorage(bool on) { m_cloudStorage = on; }

    // --- Random numbers ----------------------------------------------------------------------------------------------
    RandomUniformLocked& GetRandomGen() { return m_randomGen; }  // any thread
    // Use this seed for results on which all machines must agree. The generator above is this
    // machine's own, so its numbers differ from those of the others.
    unsigned GetGeneralPurposeRandomSeed() const;                // the same on every machine of a game
    // Draws from this machine's own generator, so two machines can pick different objects from the
    // same lists. Let one of them pick and send the result. 0 means that the exclusions left no
    // candidate.
    unsigned PickObject(const std::vector<unsigned>& candidates, const std::vector<unsigned>& exclusions);

    // --- Players ----------------------------------------------------------------------------------------------------
    Player* GetMainPlayer() const;
    unsigned GetPlayerId() const;  // 0: none
    std::wstring GetPlayerName(unsigned playerId) const;
    void GetPlayerInfo(PlayerInfo& out);  // any thread
    LootMode GetLootMode() const;
    void RemovePlayerFromGame(int host);
    // With `ask`, the call can't wait for the player's decision. Update looks for the answer once
    // a frame through TakeBanAnswer.
    void BanPlayer(unsigned playerId, bool ask);
    void SetPlayerCompletedLevel(bool completed);
    bool GetPlayerUnlockedLevel() const;
    void GameWon(unsigned playerId);
    bool DevotionPointsInUse() const;

    // The first of three steps: the request names the target, the handler is told who asked, and
    // the reply comes back as a packet. Update clears the inspectors at the start of each frame.
    void SendInspectRequest(unsigned targetId);
    void HandleInspectRequest(unsigned requesterId);
    void HandleInboundInspectHelper(const InspectHelperPacket&);

    void SendPartyRequestResponse(unsigned sender, unsigned recipient, bool accepted);
    void RegisterPartyRequestResponse(unsigned playerId, bool accepted);
    unsigned GetNumPartyRequestResponses() const;
    // Check GetNumPartyRequestResponses first, and take the responses one at a time until it gives
    // 0.
    PartyRequestResponse GetTopPartyRequestResponse();  // removes it from the queue
    void InvitePlayerToParty(unsigned invitedId, int party);

    // --- Target queries: ids are appended in the world's order; `friends` false finds foes ---------------------------
    void GetTargetsInRadius(const FactionPack&, const WorldVec3& centre, float radius, std::vector<unsigned>& out,
                            unsigned excludeId, bool friends, bool includeHiding) const;
    void GetAllTargetsInRadius(const FactionPack&, const WorldVec3& centre, float radius, std::vector<unsigned>& out,
                               unsigned excludeId, bool friends, bool includeHiding) const;  // whatever the faction
    // The angle is in degrees, whereas the C++ library's trigonometric functions take radians.
    void GetTargetsInCone(const FactionPack&, const WorldVec3& origin, const Vec3& direction, float angleDegrees,
                          float distance, std::vector<unsigned>& out, unsigned excludeId, bool friends,
                          bool includeHiding) const;
    void GetTargetsAroundRay(const FactionPack&, const WorldRay&, float length, float radius,
                             std::vector<unsigned>& out, unsigned excludeId, bool friends, bool includeHiding) const;
    void GetTargetsAlongRay(const FactionPack&, const WorldRay&, float length, std::vector<unsigned>& out,
                            unsigned excludeId, bool friends, bool includeHiding) const;
    void GetTargetsInFrustum(const FactionPack&, const WorldFrustum&, std::vector<unsigned>& out, unsigned excludeId,
                             bool friends, bool includeHiding) const;
    static bool IsAttackableClass(const Entity*);
    static bool IsAliveOrIntact(const Entity*);
    // This isn't the opposite of IsAliveOrIntact. A thing that can't be attacked gives false here
    // as well, so test for life with the function above and not by negating this one.
    static bool IsDeadOrBroken(const Entity*);  // false for what can't be attacked at all
    bool IsCharacterInNonPvpArea(const Character*) const;

    // --- Damage, death, experience ----------------------------------------------------------------------------------
    void RegisterDamage(unsigned defenderId, unsigned attackerId, float amount);
    // The damage records belong to the current game, and each housekeeping tick drops those of
    // entities that are gone, so ask while the target still exists.
    float GetTotalDamageDone(unsigned targetId) const;
    // The attacker comes first here but second in RegisterDamage. Both are plain ids, so the
    // compiler won't notice a swap.
    float GetDamageByAttacker(unsigned attackerId, unsigned targetId) const;
    static void AnnounceDeath(const GameEvent_CreatureDeath&);  // to all machines; clients leave it to the server
    void OnCreatureDeath(const GameEvent_CreatureDeath&);
    unsigned CalculateExperienceReward(unsigned monsterLevel, unsigned playerId, unsigned experiencePoints,
                                       const WorldVec3& position);
    unsigned GetPlayerDeathExperiencePenalty(const Player*, unsigned attackerId);
    // Called by the dying player; the next death replaces the amount.
    void SetLostExperience(unsigned playerId, unsigned experience);
    void PlayerExperienceRedemption(unsigned playerId, bool send);
    void HandleExperienceNotification(unsigned playerId, unsigned type, unsigned experience);
    void ResetPlayerDeaths();
    void HandleBonusToServerOutbound(const Bonus&, const WorldVec3& position, unsigned activePlayerId);
    // Outbound and Inbound name the two ends of one message: the first sends it, the second
    // applies it where it arrives. Calling the inbound one directly changes this machine only.
    void HandleBonusToServerInbound(const Bonus&, const WorldVec3& position, unsigned activePlayerId);
    void HandleCleanseShrineToServerInbound(unsigned playerId, unsigned shrineId);
    void HandleStartShrineProxyToServerInbound(unsigned playerId, unsigned shrineId);

    // --- Factions ---------------------------------------------------------------------------------------------------
    float GetFactionLevelValue(const std::string& levelName) const;
    float GetFactionDiscountMultiplier(float standing) const;
    void GetFactionLevelTag(float standing, std::string& tag) const;
    // Both bounds are whole numbers, although the standing itself is a float.
    void GetFactionLevelBounds(float standing, int& lower, int& upper) const;
    int FactionValueToLevel(float standing) const;
    float FactionClamp(float standing) const;
    float GetMaxReputationValue() const;
    bool IsHiddenFaction(FactionType) const;
    bool IsStartingFaction(FactionType) const;
    bool IsReputationGainPossible(FactionType) const;
    bool IsReputationGainPossibleIfNegative(FactionType) const;
    std::string GetFactionTierReward(FactionType, int tier) const;
    std::string GetFactionIcon(FactionType) const;
    std::string GetFactionLargeIcon(FactionType) const;
    bool GetFactionDisplay(FactionType) const;  // whether the host shows the faction
    // Ask this with the same multiplier before BoostFactionPositive, which returns nothing and so
    // can't tell the caller that it has refused.
    bool CanFactionBePositiveBoosted(FactionType, float multiplier) const;
    bool CanFactionBeNegativeBoosted(FactionType, float multiplier) const;
    void BoostFactionPositive(FactionType, float multiplier);
    void BoostFactionNegative(FactionType, float multiplier);
    bool IsFactionPositiveBoosted(FactionType) const;
    bool IsFactionNegativeBoosted(FactionType) const;

    // --- Pets and their bonuses -------------------------------------------------------------------------------------
    void InstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level);
    // There is no handle for an installed bonus. The caller has to keep the five values it passed
    // to InstallPetBonus and give the same ones here.
    void UninstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level);
    // The network interface has an operation of the same name, through which EnableGameEngine
    // sends the queued bonuses.
    void SetPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level);
    void RemovePetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level);
    // The bonuses are part of one game's state, so they are gone after ExitPlayingMode.
    const PetBonuses& GetPetBonuses() const;
    // Adds the bonuses of one leader to the caller's accumulator. Each of the six methods from
    // here on covers one kind of attribute, so a pet's full values need all of them; only the one
    // for offensive damage takes a scale.
    void ContributePetBonusCharAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                          CharAttributeAccumulator&) const;
    void ContributePetBonusSkillAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                           SkillAttributeAccumulator&) const;
    void ContributePetBonusDefenseAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                             CombatAttributeAccumulator&) const;
    void ContributePetBonusOffensiveModifierAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                       CombatAttributeAccumulator&) const;
    void ContributePetBonusRetaliationAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                 CombatAttributeAccumulator&) const;
    void ContributePetBonusOffensiveDamageAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                     CombatAttributeAccumulator&, float scale) const;
    void RegisterLocalPet(unsigned petId);
    bool IsLocalPet(unsigned petId) const;
    void UnregisterLocalPet(unsigned petId);
    void PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId, unsigned skillId,
                      unsigned skillIndex);
    void UnJoinLeader_Net(unsigned petId, bool revertTeam);
    void UnJoinLeader(unsigned petId, bool revertTeam);

    // --- Skills and item sets: any thread ---------------------------------------------------------------------------
    const SkillProfile* LoadSkillResource(const Name& name, const LoadTable& record, unsigned objectId);
    // A skill that isn't loaded gives a usable default profile and not a null pointer, so a null
    // test proves nothing. Compare with GetNullSkillResource to find out whether the skill was
    // found. Shutdown clears the skills, while the end of a game leaves them.
    const SkillProfile* GetSkillResource(const Name& name) const;  // the null resource when it isn't loaded
    const SkillProfile* GetNullSkillResource() const;              // the default profile
    SkillManagerLite* GetDefaultSkillManager() const;
    void LoadItemSet(const std::string& record, Item*);
    ItemSet* GetItemSet(const std::string& record) const;

    static void GenerateUISkillText(const Skill*, GameTextClass style, std::vector<GameTextLine>& lines,
                                    bool withParameters);
    static void GenerateUISkillInfo(const Skill*, std::vector<GameTextLine>& lines);
    static void GenerateUIScrollSkillText(const Skill*, std::vector<GameTextLine>& lines);

    // Called by Initialize, which has to run before the first CheckPlayerAction.
    void InitializeActionMatrix();
    // The new action comes first and the running one second. Both are plain ints, so a swap
    // compiles and asks the reverse question.
    CharacterActionPermission CheckPlayerAction(int newType, int runningType) const;

    // --- World objects -----------------------------------------------------------------------------------------------
    void FastSpawnEntity(Entity*, const WorldCoords&);
    // The info isn't const, so a call may change it; pass a copy if the values are needed again.
    void CreateItem(const WorldCoords&, ItemReplicaInfo&);
    void CreateItemForCharacter(unsigned character, const WorldCoords&, ItemReplicaInfo&, std::wstring* name);
    void CreateItemCopy(const WorldCoords&, unsigned itemId, const Vec3& motion);
    void CreateEntity(const WorldCoords&, const std::string& record);

    bool IsUniqueEntitySelected(const Entity*, bool answerWithoutGroup) const;
    // Read `index` only if the result is true.
    bool GetEntityUnificationIndex(const Entity*, unsigned& index) const;
    void SetEntityUnificationIndex(const Entity*, unsigned index);
    void DisableEntityByUniqueId(const UniqueId&);

    // Proxies don't spawn a hero or boss that is registered. A reset of the home region removes the registration,
    // unless the monster is alive elsewhere.
    void RegisterProxyHeroBoss(const std::string& record, const Region* home = nullptr, unsigned monsterId = 0);
    bool IsProxyHeroBossRegistered(const std::string& record) const;
    void UnregisterProxyHeroBoss(const std::string& record, unsigned monsterId = 0);  // 0: any monster
    // As with GetEntityUnificationIndex, the three outputs count only when the result is true.
    bool GetLevelLimits(const WorldVec3&, unsigned difficulty, unsigned& minLevel, unsigned& maxLevel,
                        int& levelOffset) const;

    void CreateGravestone();  // for the main player
    void CreateGravestone(const WorldCoords&, unsigned owner, unsigned id);
    void DestroyGravestone(unsigned id);
    void CreateGravestoneNetHook(const WorldCoords&, unsigned owner, unsigned id);
    void RemoveGravestone(unsigned id);
    void RemoveGravestoneFor(unsigned playerId);
    // For an id that was kept for a while, since the stone may have been removed in the meantime
    // by its id or through its owner.
    bool ValidateGravestone(unsigned id) const;
    unsigned GetGravestoneOwner(unsigned id) const;
    void SendFixedItemGravestones();

    void CreateFixedItemTeleport();  // for the main player
    void CreateFixedItemTeleport(const WorldCoords&, unsigned owner, unsigned id, const std::string& areaTag, unsigned);
    void DestroyFixedItemTeleport(unsigned id);
    void CreateFixedItemTeleportNetHook(const WorldCoords&, unsigned owner, unsigned id, const std::string& areaTag);
    void DestroyFixedItemTeleportNetHook(unsigned id);
    void RemovePortalsFor(unsigned playerId);
    bool ValidateArtifactPortal(unsigned id) const;
    const TeleportInfo* GetTeleportInfo(unsigned id) const;
    void SendFixedItemTeleports(unsigned playerId);

    void GetDetailMapData(std::vector<MinimapGameNugget>& out, const WorldFrustum&) const;

    // There is no getter, so only the engine's own methods can look at this. The block stays when
    // a game ends; whoever sets it has to lift it.
    void SetEngageBlocked(bool blocked) { m_engageBlocked = blocked; }
    void EngageNpcRequest(unsigned playerId, unsigned npcId, bool first, bool second);
    void EngageNpcResponse(unsigned playerId, unsigned npcId, bool first, bool second);
    void EngageContainerResponse(unsigned playerId, unsigned containerId);
    void EngageShrineResponse(unsigned playerId, unsigned shrineId, unsigned code);
    void StartShrineProxyToServer(unsigned playerId, unsigned shrineId);
    void CleanseShrineToServer(unsigned playerId, unsigned shrineId);
    void HandleShrineReward(unsigned playerId, unsigned shrineId, const Bonus&);

    // --- Transfer stash, learned formulas, saving -------------------------------------------------------------------
    const std::vector<std::unique_ptr<InventorySack>>& GetTransferSacks() const;
    // EnableGameEngine opens the stash and ExitPlayingMode closes it, so a pointer to a sack must
    // not be kept beyond the game.
    InventorySack* GetCurrentTransferSack() const;
    unsigned GetCurrentTransferSackIndex() const;
    void SetCurrentTransferSackIndex(unsigned index);
    bool AddItemToTransfer(unsigned sackIndex, const Vec2& position, unsigned itemId, bool silent);
    // The item comes first here and the sack second, the reverse of the overload above. All of
    // these are unsigned, so a swap compiles. No position is passed, so the caller has no say in
    // where the item lands.
    bool AddItemToTransfer(unsigned itemId, unsigned sackIndex, bool silent);
    bool RemoveItemFromTransfer(unsigned itemId);
    int TakeItemFromTransfer(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int TakeItemFromTransfer(const std::string& record, int count, bool byStack, bool byRelicLevel, bool destroyTaken);
    int GetTransferItemCount(const std::string& baseName, const std::vector<std::string>& prefixNames,
                             const std::vector<std::string>& suffixNames, std::vector<unsigned>& foundIds,
                             bool onlyComplete, bool ignoreAffixes) const;
    void GetCompatibleTransfer(unsigned itemId, std::vector<unsigned>& out) const;

    bool AddItemToFormulas(unsigned formulaItemId, unsigned value);
    unsigned IsItemInFormulas(const std::string& record) const;  // the learned copy's id, 0 for none; any thread
    // Returns a copy, which doesn't follow later changes but can be walked through while formulas
    // are added.
    std::vector<unsigned> GetFormulas() const;

    bool HasDroppedEpicOrLegendaryItem(const std::string& record) const;  // any thread
    void RegisterEpicOrLegendaryItem(const std::string& record);          // any thread
    // ExitPlayingMode calls this, so the register of dropped items covers one game and the next
    // may drop the same ones again.
    void ClearDroppedEpicsAndLegendaries();                               // any thread
    void LogDroppedEpicsAndLegendaries() const;

    // Has to run while the stash and the formulas are still open; ExitPlayingMode therefore saves
    // first and closes afterwards.
    void SaveTransferStash();  // and the learned formulas; also the character if the last AutoSave has failed
    // ReadPlayerTransfer takes back what this writes, so the two must agree on the order and the
    // types of the fields. Change them together.
    void WritePlayerTransfer(CheckedWriter&) const;
    bool ReadPlayerTransfer(CheckedReader&);

    void AutoSave();
    // Takes a bare name such as "transfer" or "formulas", without a folder.
    std::string GetSharedSavePath(const std::string& name) const;
    std::string GetFullSaveFolder(const Player*) const;  // ends in a separator
    void SaveQuestStatesToFile(const std::string& path);
    void LoadQuestStatesFromFile(const std::string& path);

    // --- Host interface and texts -----------------------------------------------------------------------------------
    void SetUI(GameUIInterface* ui) { m_ui = ui; }
    GameUIInterface* GetUI() const { return m_ui; }  // null is normal
    bool DisplayCrafterWindow(unsigned npcId);
    bool DisplayEnchanterWindow(unsigned npcId);
    bool DisplaySkillReallocationWindow(unsigned npcId);
    bool DisplayCaravanWindow(unsigned npcId);
    // The reference isn't const, so this serves as getter and setter in one.
    std::string& GetCaravanDriverTag();
    void CaravanGoodbye();  // the host calls it when the caravan window closes

    void AddUINotification(UINotification::Type, const std::wstring& text, bool replace);
    // The list grows until the host clears it. Don't add a notification while looping over it,
    // because a growing vector may move its entries.
    const std::vector<UINotification>& GetUINotifications() const;
    void ClearUINotifications();

    struct ChatLine {
        std::wstring first, second;
        unsigned char type = 0;
        unsigned speakerId = 0;
    };
    void AddChatMessage(const std::wstring& first, const std::wstring& second, unsigned char type, Entity* speaker);
    // Once 200 lines are held, each new one pushes out the oldest, so an index doesn't keep
    // pointing at the same line.
    const std::vector<ChatLine>& GetChatLines() const;  // the last 200

    void DisplayMessageRemote(unsigned receiver, unsigned insertPlayer, bool asBubble, const std::string& tag);
    // Sends finished text, whereas the method above sends a tag that the receiver can look up for
    // itself.
    void DisplayWMessageRemote(unsigned receiver, bool asBubble, const std::wstring& text);
    void BroadcastMessageRemote(unsigned insertPlayer, bool asBubble, const std::string& tag);

    void UnlockTutorialPage(unsigned page, bool sendEvent);
    const std::vector<unsigned>& GetUnlockedTutorialPages() const;  // in the order of unlocking
    void ResetTutorialState();
    // The progress is part of one game's state, so a reference must be asked for again, and read
    // afresh, after play has ended.
    TutorialProgress& GetTutorialProgress();

    void UnlockAchievement(const std::string& id);
    void ScriptEvent(const std::string& name);

    // --- Markets: each call is forwarded to the merchant's MarketClient ----------------------------------------------
    void OpenMarket(unsigned merchantId, Market_TypeEnum& tab, const Vec2& position);
    void CloseMarket(unsigned merchantId);
    InventorySack* GetMarketInventorySack(unsigned merchantId, Market_TypeEnum) const;
    bool GetMarketIsItemAffordable(unsigned merchantId, unsigned itemId) const;
    bool GetMarketMatchesFactionLevel(unsigned merchantId, unsigned itemId) const;
    MarketItemStatus GetMarketItemStatus(unsigned merchantId, unsigned itemId) const;
    bool PlayerPurchaseRequest(unsigned merchantId, unsigned itemId);
    bool PlayerSaleRequest(unsigned merchantId, unsigned itemId, bool quiet);
    void CreateUIPlayerBuyText(unsigned merchantId, unsigned itemId, std::vector<GameTextLine>&) const;
    void CreateUIPlayerSellText(unsigned merchantId, unsigned itemId, std::vector<GameTextLine>&) const;
    // Clients that still exist when play ends are destroyed by ExitPlayingMode, so don't keep a
    // sack from GetMarketInventorySack beyond that.
    void CreateMarketClient(unsigned merchantId);
    void DestroyMarketClient(unsigned merchantId);
    void ForceMarketRefresh(unsigned merchantId);
    void LogMarkets() const;

    // --- Activities: teleport and respawn ---------------------------------------------------------------------------
    void InitiatePlayerTeleport(float x, float y, float z, TeleportEffect, bool resetTargetLevel);
    void InstallTeleportActivity(const int& hostId, unsigned characterId, float x, float y, float z, float cameraYaw,
                                 float cameraDistance, TeleportEffect, bool resetTargetLevel);
    // Keep the id and not a pointer: the activity manager owns the activity and gives null for the
    // id once it has ended. The activity does nothing before the manager's next update.
    unsigned StartRespawnForLocalPlayer(const WorldCoords&, float cameraYaw,
                                        float cameraDistance);  // returns the activity's id
    void CtoS_StartTeleportOutbound(unsigned playerId, float x, float y, float z, float cameraYaw, float cameraDistance,
                                    TeleportEffect);
    void StoC_StartTeleportOutbound(unsigned playerId, float x, float y, float z, float cameraYaw, float cameraDistance,
                                    TeleportEffect);
    // Gets the host along with the player's id, which the StoC counterpart below does without.
    void CtoS_StartTeleportInbound(const int& host, unsigned playerId, float x, float y, float z, float cameraYaw,
                                   float cameraDistance, TeleportEffect);
    void StoC_StartTeleportInbound(unsigned playerId, float x, float y, float z, float cameraYaw, float cameraDistance,
                                   TeleportEffect);
    void ServerPropegateTeleport(unsigned playerId, float x, float y, float z, TeleportEffect);
    // Names no player; the inbound counterpart is given the host and the player's id.
    void CtoS_InitiateServerRespawnLoaderOutbound(const WorldVec3& location, float cameraYaw, float cameraDistance);
    void CtoS_StartServerRespawnInbound(const int& host, unsigned playerId, const WorldVec3& location, float cameraYaw,
                                        float cameraDistance);
    // The engine gets a plain pointer, so a loader has to call UnregisterNRLoader before it is
    // destroyed, or FindNRLoader could return a dangling one.
    void RegisterNRLoader(unsigned playerId, NetworkRegionLoaderBase*);
    void UnregisterNRLoader(NetworkRegionLoaderBase*);
    NetworkRegionLoaderBase* FindNRLoader(unsigned playerId) const;
    void CtoS_HandleNRLoaderStateChangeOutbound(unsigned playerId, int state);
    void StoC_HandleNRLoaderStateChangeOutbound(unsigned playerId, int state);
    void CtoS_HandleNRLoaderStateChangeInbound(unsigned playerId, int state);
    void StoC_HandleNRLoaderStateChangeInbound(unsigned playerId, int state);
    // The three floats come as yaw, distance and pitch, so the two angles aren't next to each
    // other. Nothing but care prevents a mix-up.
    void GetFrustumForPlayer(WorldFrustum& out, const WorldVec3& position, float yaw, float distance,
                             float pitch) const;

    // --- Scripts and quests -----------------------------------------------------------------------------------------
    void PostLuaInitialize();
    void PreLuaShutdown();
    void CallLuaQuestCommandEvent(const std::string& event);
    void CallLuaQuestCommandGlobalEvent(const std::string& event);

    // Each hands its arguments to the network interface's operation of the same name.
    void QuestCommandDeclareTokens(unsigned playerId, const std::vector<TriggerToken>&);
    void QuestCommandMove(const std::string& idTag, unsigned characterId, unsigned targetId, WorldVec3 target,
                          bool allowInterruptions);
    void QuestCommandWalk(unsigned characterId, unsigned targetId, WorldVec3 target, bool allowInterruptions);
    void QuestCommandPlayAnimation(const std::string& idTag, unsigned characterId, int animation, bool loop,
                                   bool allowInterruptions);
    void QuestCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                              bool allowInterruptions);
    void QuestCommandLockDoor(unsigned objectId, bool locked);
    void QuestCommandOpenDoor(unsigned objectId, bool open);
    void QuestCommandOpenDynGridEntrance(unsigned objectId, bool open);
    void QuestCommandEnableMonsterSkills(unsigned objectId, bool on);
    void QuestCommandBeginQuestTask(const std::string& quest, unsigned taskId);
    void QuestCommandCompleteQuestTask(const std::string& quest, unsigned taskId);
    void QuestCommandCompleteQuest(const std::string& quest);
    void QuestCommandGiveToken(unsigned playerId, const std::string& token);
    void QuestCommandRemoveToken(unsigned playerId, const std::string& token);
    void QuestCommandEvent(const std::string& event);
    void QuestCommandGlobalEvent(const std::string& event);
    void QuestCommandUiNotify(const std::string& tag);
    void QuestCommandDestroyDestructible(unsigned objectId, const Vec3& direction, float strength, bool flag);
    void QuestCommandTakeItem(unsigned characterId, const std::string& item, int count, bool flag);
    void MonsterUseController(unsigned monsterId, unsigned char controllerType);
    void ChatCommandUseSkill(unsigned characterId, const std::string& skill, unsigned targetId, unsigned locationId,
                             bool allowInterruptions);
    void SendQuestPacket(const std::vector<unsigned>& data, unsigned receiver, bool isConditionSet);

    // --- Statistics export ------------------------------------------------------------------------------------------
    SimulationInformation& GetSimulationInformation() { return *m_simulationInformation; }
    void WriteSimulationInformation();

private:
    // ExitPlayingMode assigns a fresh one over it, so a field added here needs a good default
    // value but no reset of its own. Whatever must outlive a game belongs in Parts.
    struct Game;   // what belongs to one game
    // Lives as long as the engine, so a part that gathers data during play needs its own clearing
    // step in ExitPlayingMode.
    struct Parts;  // the objects that the sections above forward to

    // Update calls this once for each full second that has built up, so a frame may run it several
    // times or not at all.
    void Tick();
    // Called each frame after the ticks. It does nothing outside survival mode or on a client.
    void RaiseSurvivalRamp(int elapsedMs);
    void TakeBanAnswer();
    void OnLevelReset(const GameEvent_LevelReset&);

    // The order of the members matters. The constants, the generator and the game's state are
    // built before the parts and destroyed after them, so the parts can refer to them for their
    // whole life.
    GameConstants m_constants;
    RandomUniformLocked m_randomGen;
    std::unique_ptr<SimulationInformation> m_simulationInformation;
    std::unique_ptr<Game> m_game;
    // The members below get their values only after the parts have been built, so a part's
    // constructor must not read them through the engine.
    std::unique_ptr<Parts> m_parts;
    // Not owned. The host has to call SetUI with null before it destroys the interface.
    GameUIInterface* m_ui = nullptr;
    int m_inputMode = 0;
    bool m_debugProxies = false, m_debugSetpieces = false;
    bool m_saveEnabled = true, m_cloudStorage = false;
    bool m_engageBlocked = false;
};

}  // namespace GAME
