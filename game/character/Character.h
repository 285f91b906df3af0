/*
 * Declares the living actor of the game together with the small value types that go with it: life
 * and action states, loot ids, speed factors. The actor is mostly a front: one allocation holds
 * its components, reference members bound to them serve the getters, and inline accessors read the
 * plain fields. Orders and hits arrive through the virtual operations, while the update methods
 * take the elapsed milliseconds and run timers, life, conversation and death. The flags and
 * millisecond counters at the end of the class are the state that these paths share. Loot is
 * reserved from a seed first and made into items afterwards.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"

namespace GAME {

// Declarations suffice here because the class uses these types only through pointers, references
// and function signatures. That keeps their headers out of the many files that include this one. A
// file that calls into one of the parts has to include that part's own header.
class AnimationSet;
class CharAttributeAccumulator;
class CharacterActionHandler;
class CharacterBio;
class CharacterHookPack;
class CharacterMovementManager;
class CombatAttributeAccumulator;
class CombatFilter;
class CombatManager;
class Conversation;
class ConversionAttributeAccumulator;
class DeathHandlerList;
class ExperienceLevelControl;
class FactionPack;
class Footprint;
class GarmentManager;
class InterfaceSound;
class Inventory;
class Item;
class ParametersCombat;
class PFxManager;
class PetPen;
class PlayStats;
class Prop;
class RandomUniform;
class SkillAttributeAccumulator;
class SkillManager;
class SlotManager;
class SoundPak;
class SpecialCharHandler;
// An enumeration declared with its underlying type is complete, so it can be passed and returned
// by value without its list of values. The type given here must match the one in the definition,
// or the program doesn't compile.
enum class AnimationSet_Type : int;
enum class CharAttributeType : int;
enum class CharacterBuff : int;
enum class Character_Gender : int;
enum class CombatAttributeType : int;
enum class EquipLocations : int;
enum class EquipManager_HandState : int;
enum class EquipmentHandTypes : int;
enum class ExperienceSource : int;
enum class FactionType : int;
enum class GameTextClass : int;
enum class ItemSource : int;
enum class LootLocation : int;
enum class PlayStatsLifeType : int;
enum class Weapon_Type : int;
struct AttackInfo;
struct Bonus;
struct CharacterParts;
struct CharacterProfile;
struct DissolveSettings;
struct GameTextLine;
struct InventoryReplica;
struct ItemSkillInfo;
struct PhysicsMotion;
struct PlayStatsDamageType;
struct RacialBonus_Damage;
struct RacialBonus_Defense;
struct RandomizerWeightModifiers;
struct SkillActiveState;
struct SkillBuffTransfer;
struct SkillState;
struct TargetLeadingData;

// The numbers are written out because `SetLifeState(int)` casts a plain integer straight to this
// type. Inserting a state in the middle would change what such integers mean, so give a new state
// an unused number.
enum class LifeState : int { Unknown = 0, Initializing = 1, Alive = 2, Dying = 3, Dead = 4, Respawning = 5 };

// The numbers matter as much as the names, since `SetActionState(int)` casts to them: 5 becomes
// Move and 18 becomes Dying. Move and Walk are the two values for which `IsMoving` answers true,
// so a further state of locomotion has to be added there as well.
enum class ActionState : int {
    Unknown = 0,
    ForcedStop = 1,
    PlayAnimation = 2,
    Idle = 3,
    Fidget = 4,
    Move = 5,
    Walk = 6,
    Attack = 7,
    Stun = 8,
    Knockdown = 9,
    TakeHit = 10,
    Sleep = 11,
    Immobilize = 12,
    Trap = 13,
    Pickup = 14,
    Chatting = 15,
    LookAt = 16,
    Fallen = 17,
    Dying = 18,
};

using Character_LifeState = LifeState;
using Character_ActionState = ActionState;

// The ids of the items that a character spawns with, made from one seed so that every machine makes the same items. An
// item with the id 0 is gone.
struct LootStruct {
    // The seed and the level belong together: `LoadLootFromSeed` and `ReserveLoot` both take the
    // pair. The same seed with another level can't be relied on to give the same items.
    unsigned seed = 0;
    unsigned short level = 0;
    // All ids start at 0, so a fresh structure describes a character without items. The order of
    // these members isn't the order of `kLootItemIds`: here `hands` follows `feet`, there `waist`
    // and `shoulders` come in between. With ids reserved from 100 on, `feet` is 106, `waist` 107,
    // `shoulders` 108 and `hands` 109. Go through that table rather than the memory layout, and
    // add a new slot to both places.
    unsigned head = 0, neck = 0, rightHand = 0, leftHand = 0, chest = 0, legs = 0, feet = 0, hands = 0;
    unsigned finger1 = 0, finger2 = 0, waist = 0, shoulders = 0, medal = 0;
};

// In the order in which the ids are reserved and sent. Peers rely on it: for consecutive ids, a message carries only
// the first.
inline constexpr unsigned LootStruct::*kLootItemIds[] = {
    &LootStruct::head,    &LootStruct::neck,    &LootStruct::rightHand, &LootStruct::leftHand,  &LootStruct::chest,
    &LootStruct::legs,    &LootStruct::feet,    &LootStruct::waist,     &LootStruct::shoulders, &LootStruct::hands,
    &LootStruct::finger1, &LootStruct::finger2, &LootStruct::medal,
};

// The scripted animation that a character plays.
struct CharacterAnimationData {
    // The empty braces give the enumerator whose value is 0, whatever it is called, as the type is
    // only declared in this header.
    AnimationSet_Type type{};
    Name name;
    float speed = 1;
    bool loop = false;
    unsigned iteration = 0;
};

// Factors; 1 is normal.
struct CharacterSpeeds {
    // These multiply a normal value and aren't speeds in metres: a `run` of 1.2 is a run one fifth
    // faster than normal, 0.5 one at half the pace.
    float run = 1, attack = 1, spellCast = 1;
};

// The duration for a `Character::JoinMe` that never ends.
constexpr int kForGood = -1;

// A living actor: players, monsters, NPCs, pets. Its interface is the widest of the library, but the work is done by
// the parts that it owns and forwards to (`CharacterParts.h`).
//
// Other objects are held by id and looked up at each use; unknown ids and null pointers make an operation do nothing.
class Character : public Actor {
    GAME_CLASS(Character)
public:
    using LootStruct = GAME::LootStruct;

    // Constructor and destructor are both defined out of line. The destructor has to be, because
    // `m_parts` is a `unique_ptr` to a type that is incomplete here, and deleting the parts needs
    // their full definition. The constructor has to bind the reference members to objects inside
    // those parts, which needs the definition too.
    Character();
    ~Character() override;

    // --- Life cycle -------------------------------------------------------------------------------------------------
    void Load(const LoadTable& record) override;
    bool PreLoad(bool wait) override;
    void OnAddToWorld() override;
    void OnDestroy() override;
    bool OccludesPathing() const override { return false; }
    bool CheckLOS(const Ray&, float distance) const override;
    void InitialUpdate() override;
    bool IsStatic() const override { return false; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void AnimationCallback(int channel, const Name& event) override;
    bool GetIsPartOfLevel() const override { return false; }
    float GetExtents() const override;
    void UpdateController(int elapsedMs) override;
    void UpdateSelf(int elapsedMs) override;
    void DebugRender() override;

    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsPost(PhysicsSystem2*) override;
    void PhysicsUpdate(PhysicsSystem2*) override;
    void CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams&) override;
    void CrowdAgentUpdate(CROWD::CrowdAgentParams&) override;
    bool CrowdAgentDepenetrate(CROWD::CrowdAgentState own, int ownValue, CROWD::CrowdAgentState other,
                               int otherValue) override;
    Vec3 CrowdAgentTurn(const Vec3& direction, int elapsedMs) const override;
    void CrowdAgentMoved(const Vec3& position, const Vec3& velocity) override;
    void CrowdAgentPathEnded(bool reached) override;
    void PrefetchForMove() const override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual void SetIsControllingCharacter(bool controlling) { m_isControllingCharacter = controlling; }
    // An empty body here and below means that the base has nothing to do, not that the call is
    // pointless: derived classes react by overriding. The names of unused parameters are commented
    // out to avoid compiler warnings.
    virtual void CreateFxPak(const std::string& /*record*/) {}
    // `distance` is an optional output; callers that want only the yes or no leave it at null, so
    // an implementation has to test it before writing.
    virtual bool CanMoveTo(const WorldVec3&, float tolerance = 0, float* distance = nullptr) const;
    virtual void WalkTo(const WorldVec3&, float blendTime);
    virtual void MoveTo(const WorldVec3&, float blendTime, AnimationSet_Type, float speed);
    virtual void TeleportToLocation(const WorldCoords&);
    virtual void GiveItemToCharacter(Item*, bool quiet);
    virtual void GiveArtifactToCharacter(Item*);
    virtual void GiveRecoveredItemToCharacter(Item*);
    virtual void GiveDismantledItemToCharacter(Item*);
    virtual void GiveDismantledBonusItemToCharacter(Item*);
    virtual void GiveTinkeredItemToCharacter(Item*);
    virtual void NotifyControllerItemRemovedFromInventory(unsigned itemId, bool);
    virtual void LogInventory() const;
    virtual int GetItemCountInStashes(const std::string& record, const std::vector<std::string>& prefixes,
                                      const std::vector<std::string>& suffixes, std::vector<unsigned>& ids,
                                      bool onlyComplete, bool ignoreAffixes) const;
    // The base has no notion of a changed allegiance and answers with the current faction. A class
    // that can switch sides for a time has to override this and `GetOriginalFactionPack` together,
    // or the two will describe different factions.
    virtual FactionType GetOriginalFaction() const { return GetFaction(); }
    virtual const FactionPack& GetOriginalFactionPack() const { return m_factionPack; }
    virtual unsigned GetConvertLevel() const { return GetCharLevel(); }
    virtual unsigned GetExperienceReward(unsigned /*playerId*/, const WorldVec3& /*position*/) const { return 0; }
    virtual void CreateUISummaryText(GameTextClass, std::vector<GameTextLine>&) const {}
    virtual void CreateUINextSummaryText(GameTextClass, std::vector<GameTextLine>&) const {}
    virtual void GetRaceText(std::wstring&) const {}
    // The base neither follows anyone nor counts the time: this and `UnJoinLeader` do nothing, and
    // `GetLeader` answers 0. A class that can follow a leader overrides the three together. The
    // duration is in milliseconds, or `kForGood`, so an override must treat that negative value
    // apart before it counts down.
    virtual void JoinMe(unsigned /*leader*/, int /*ms*/, bool /*showBanner*/, bool /*suppressRegistration*/) {}
    virtual void UnJoinLeader(bool /*restoreFaction*/) {}
    // This can only switch the spawn animation on. `SetSpawnAnimationEnabled` writes the same flag
    // in both directions but isn't virtual, so it bypasses whatever an override of this method
    // adds.
    virtual void EnableSpawnAnimation() { m_spawnAnimationEnabled = true; }
    virtual bool AttackTarget(unsigned skillId, Entity& target, ParametersCombat& attack, bool notify, unsigned weapon1,
                              unsigned weapon2);
    virtual bool TakeAttack(ParametersCombat&);
    virtual float GetDefenseAttributeCap() const { return 0; }  // 0: none
    virtual float CapRunSpeed(float speed) const;
    virtual float CapSpellCastSpeed(float speed) const;
    virtual float CapAttackSpeed(float speed) const;
    virtual float GetSleepAggressionFalloffRate() const { return 0; }
    virtual void OnAttack(Entity* /*target*/) {}
    virtual void OnAttacked() {}
    virtual void OnDurationDamage() {}
    virtual void OnKilledPlayer(unsigned /*playerId*/) {}
    // The `ContributeMisc` methods have bodies in the base, unlike the `ContributeGameBalance`
    // ones below, which are empty. An override of one of these that still wants the base's share
    // has to call the base version itself.
    virtual void ContributeMiscCharAttributes(CharAttributeAccumulator&) const;
    virtual void ContributeMiscSkillAttributes(SkillAttributeAccumulator&) const;
    virtual void ContributeMiscDefenseAttributes(CombatAttributeAccumulator&) const;
    virtual void ContributeMiscOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const;
    virtual void ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator&) const;
    virtual void ContributeMiscRetaliationAttributes(CombatAttributeAccumulator&) const;
    virtual void ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const {}
    virtual void ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const {}
    virtual void ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const {}
    virtual void ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float /*scale*/) const {}
    virtual void ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
    virtual void ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const {}
    virtual void AttachItemAction(unsigned itemId, EquipLocations);
    virtual void DetachItemAction(unsigned itemId);
    virtual void PostPetSpawn(const WorldVec3& position, unsigned petId, unsigned skillId, unsigned skillReference);
    // The hit is given as a share of life and not as an amount: 50 damage to a character with 200
    // life would be 0.25.
    virtual void CombatCausedHitReaction(float fractionOfLife);
    virtual void CombatExertInfluenceFear(int ms);
    virtual void CombatExertInfluenceConfusion(int /*ms*/) {}
    virtual void CombatExertInfluenceTaunt(float value);
    virtual void CombatAddCooldownDamage(int ms);
    virtual void CombatAddLifeLeechDamage(float amount);
    // The flag behind `IsDyingAnnounced` records that this has happened, so that the rest of the
    // dying process can ask instead of calling it again.
    virtual void CharacterIsDying();  // called once per death
    virtual void StopDamageEffect(CombatAttributeType);
    virtual void StartDamageEffect(CombatAttributeType);
    virtual bool AllocateAllAnimSets() const { return false; }
    virtual void SetAnimation(EquipManager_HandState);  // selects the animation set for a weapon style
    virtual float RegisterCombatTextHit(float /*damage*/) { return 1; }
    virtual float RegisterCombatTextCrit(float /*damage*/) { return 1; }
    virtual int GetCharLevelGapFixer(int /*level*/) const { return 0; }
    virtual unsigned GetLeader() const { return 0; }
    virtual bool DeathCanFinish() const { return true; }
    virtual bool ShouldLoadLoot() const;
    virtual float CalculateStun(float damage, float maxLife, float resistance, float threshold) const;  // ms
    // The question and the deed are separate virtual methods, so a derived class can change when
    // help is called without touching how, and the other way round.
    virtual bool ShouldUseDistressCall() const;
    virtual void DoDistressCall(unsigned attackerId);
    virtual void UnderAttack(unsigned attackerId);
    virtual bool IsAlive() const;
    virtual Character_Gender GetGender() const;
    virtual void TakeBonus(const Bonus&, bool itemUsed, PlayStatsLifeType);
    virtual void DispelSkillBuffs();
    virtual void DispelSkillDeBuffs();
    virtual void DispelDamageOverTime();
    virtual void ReleaseStun();
    virtual void ReleaseSleep();
    virtual float GetMinRotationSpeed() const;  // radians a second
    virtual float GetMaxRotationSpeed() const;
    // The returned id is what `RemoveAura` needs to take the aura away again, so keep it if the
    // aura may have to end early. The time is in seconds, whereas `JoinMe` and the crowd-control
    // methods take milliseconds: five seconds are 5 here and 5000 there.
    virtual unsigned AddAura(const std::string& record, bool permanent, int seconds);
    virtual void RemoveAura(unsigned auraId);
    virtual void UpdatePunctuation();
    virtual bool IsOfInterest() const { return false; }
    virtual void TouchedByPlayer() {}

    // --- Parts ------------------------------------------------------------------------------------------------------
    CharacterActionHandler& GetActionHandler() const { return m_actionHandler; }
    FactionPack& GetFactionPack() { return m_factionPack; }
    const FactionPack& GetFactionPack() const { return m_factionPack; }
    // The result can be changed even through a const `Character`. The member is a reference, and
    // the constness of the object doesn't extend to what a reference refers to. So a const method
    // may still alter these statistics, and a const `Character&` is no promise that the parts stay
    // as they are. Where the distinction counts, as with the combat manager below, there are two
    // getters, and the const one returns a const reference.
    PlayStats& GetPlayStats() const { return m_playStats; }
    CombatManager& GetCombatManager() { return m_combatManager; }
    const CombatManager& GetCombatManager() const { return m_combatManager; }
    SkillManager& GetSkillManager() { return m_skillManager; }
    const SkillManager& GetSkillManager() const { return m_skillManager; }
    CharacterBio& GetBio() { return m_bio; }
    const CharacterBio& GetBio() const { return m_bio; }
    ExperienceLevelControl& GetExperienceControl() { return m_experience; }
    const ExperienceLevelControl& GetExperienceControl() const { return m_experience; }
    CharacterMovementManager& GetMovementManager() { return m_movement; }
    const CharacterMovementManager& GetMovementManager() const { return m_movement; }
    PFxManager& GetPFxManager() const { return m_effects; }
    GarmentManager& GetGarmentManager() const { return m_garments; }
    CharacterHookPack& GetHookPack() const { return m_hooks; }
    DeathHandlerList& GetDeathHandlers() { return m_deathHandlers; }
    const DeathHandlerList& GetDeathHandlers() const { return m_deathHandlers; }
    Inventory& GetInventory() { return m_inventory; }
    const Inventory& GetInventory() const { return m_inventory; }
    PetPen& GetPetPen() const { return m_petPen; }
    PetPen& GetQuestPetPen() const { return m_questPetPen; }
    SlotManager& GetAttackSlots() const { return m_attackSlots; }
    SlotManager& GetDefenseSlots() const { return m_defenseSlots; }
    Conversation* GetConversation() const;  // null: none
    // The character takes over the handler; the caller's pointer is empty after the call. Take a
    // raw pointer beforehand if the handler still has to be reached.
    void AddSpecialHandler(std::unique_ptr<SpecialCharHandler>);

    // --- State ------------------------------------------------------------------------------------------------------
    LifeState GetLifeState() const { return m_lifeState; }
    // Writes the field and nothing more. Setting Dying or Dead here runs none of the work of
    // `ImDying` and `ImDead`, and `CharacterIsDying` isn't called.
    void SetLifeState(LifeState state) { m_lifeState = state; }
    // The integer isn't checked. A number outside the list, such as 9, is stored as it is and then
    // equals none of the named states.
    void SetLifeState(int state) { SetLifeState(static_cast<LifeState>(state)); }
    ActionState GetActionState() const { return m_actionState; }
    // Only records the state: no animation starts and no movement ends. A caller that changes the
    // state directly has to bring those into line itself.
    void SetActionState(ActionState state) { m_actionState = state; }
    void SetActionState(int state) { m_actionState = static_cast<ActionState>(state); }
    std::string GetActionStateAsText() const;
    bool IsAtLeisure() const;  // stands about; who walks or carries out a quest's order doesn't
    unsigned GetControllerId() const { return m_controllerId; }
    void SetControllerId(unsigned id) { m_controllerId = id; }
    // The controller is looked up by id at each call, so the pointer is good for immediate use
    // only. Test it for null each time, even if an earlier call succeeded, because the controller
    // can be destroyed or replaced in between.
    template <class T>
    T* GetControllerAs() const {  // null: it has none of that class
        return ObjectManager::GetObject<T>(m_controllerId);
    }
    bool IsControllingCharacter() const { return m_isControllingCharacter; }
    bool IsMainPlayer() const;
    int GetSizeClass() const;  // 0 to 2
    void SetNotableLoot(bool);
    void SetLootWeightModifiers(const RandomizerWeightModifiers&);
    const DissolveSettings& GetDissolveSettings() const;
    // Dereferences the profile pointer without a test, so it may be called only once the profile
    // has been set. The result is const because other characters of the same record read the same
    // object; a value that differs for one character belongs in a member of this class.
    const CharacterProfile& GetProfile() const { return *m_profile; }  // the values from its record

    void SetInitialStateInfo(int actionState, const WorldVec3& destination, float speed, AnimationSet_Type animation,
                             unsigned targetId, unsigned skillId);  // kept for RestoreLifeState
    void RestoreLifeState();                                        // may be called repeatedly

    // --- Dying and respawning ----------------------------------------------------------------------------------------
    void ImDying();
    void ImDead();
    // Reports what was recorded about the death; it doesn't compute anything from the current life
    // or from `GetGibThreshold`.
    bool GetOverKilled() const { return m_overKilled; }
    bool GetDestroyCorpse() const { return m_destroysCorpse; }
    void SetDestroyCorpse(bool destroy) { m_destroysCorpse = destroy; }
    bool GetDismissBehavior() const;
    void StartRespawn(const WorldCoords&);
    void StopRespawn();
    float GetGibThreshold() const;

    // --- Life, mana, attributes -------------------------------------------------------------------------------------
    float GetCurrentLife() const;
    float GetCurrentMana() const;  // less the cost that is still pending
    float GetLifeLimit() const;
    float GetManaLimit() const;
    float GetReserveMana() const;
    float GetPotentialLife() const;
    float GetPotentialMana() const;
    float GetPotentialConstitution() const;
    float GetTotalCharAttribute(CharAttributeType) const;
    float GetBaseCharAttribute(CharAttributeType) const;
    void GetBaseCharAttributes(CharAttributeAccumulator&) const;
    void SubtractLife(float amount, const PlayStatsDamageType&, bool force, bool mayGib);
    void SubtractMana(float amount);
    void IncrementBaseLife();
    void IncrementBaseLife(int amount);
    void DecrementBaseLife();
    void IncrementBaseMana();
    void IncrementBaseMana(int amount);
    void DecrementBaseMana();
    void IncrementBaseStrength();
    void DecrementBaseStrength();
    void IncrementBaseDexterity();
    void DecrementBaseDexterity();
    void IncrementBaseIntelligence();
    void DecrementBaseIntelligence();
    // Two separate switches feed this one answer, so that neither undoes the other. With god mode
    // on, a scripted `SetInvincible(true)` followed by `SetInvincible(false)` leaves the character
    // invincible, because `m_godMode` is still set. To know which of them applies, the answer here
    // isn't enough.
    bool IsInvincible() const { return m_invincible || m_godMode; }
    void SetInvincible(bool invincible) { m_invincible = invincible; }
    void SetGodMode(bool on) { m_godMode = on; }        // ignores damage
    void SetOmnipotent(bool on) { m_omnipotent = on; }  // ignores mana costs
    bool IsOmnipotent() const { return m_omnipotent; }
    bool GetHasBeenEngaged() const { return m_hasBeenEngaged; }
    void SetHasBeenEngaged(bool engaged) { m_hasBeenEngaged = engaged; }

    // --- Contributions to accumulators ------------------------------------------------------------------------------
    void GetEquipCharAttributes(CharAttributeAccumulator&) const;
    // The accumulator belongs to the caller and is passed by reference, so several sources can
    // contribute to the same one before the total is read. These methods are const: they leave the
    // character's own values unchanged.
    void GetEquipSkillAttributes(SkillAttributeAccumulator&) const;
    void GetEquipDefenseAttributes(CombatAttributeAccumulator&) const;
    void GetEquipArmorDamageAttributes(CombatAttributeAccumulator&, float scale) const;  // without the weapons
    void GetEquipOffensiveModifierAttributes(CombatAttributeAccumulator&) const;
    void GetEquipRetaliationAttributes(CombatAttributeAccumulator&) const;
    // This is virtual, unlike the other `GetEquip` methods around it, so a derived class can add
    // conversions of its own. A call through a base reference reaches that override.
    virtual void GetEquipConversionAttributes(ConversionAttributeAccumulator&) const;
    void GetAllDefenseAttributes(CombatAttributeAccumulator&) const;
    void ContributeRacialBonusDamage(const std::vector<std::string>& races, unsigned weapon1, unsigned weapon2,
                                     RacialBonus_Damage&) const;
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const;

    using ItemSetList = std::vector<std::pair<std::string, std::vector<std::string>>>;  // each set with its worn items
    void AddItemToSet(const std::string& set, const std::string& item);
    void RemoveItemFromSet(const std::string& set, const std::string& item);
    // Two identical rings and one amulet of the same set therefore count as 2, not 3, which keeps
    // a duplicate from reaching a set bonus early.
    int GetNumberOfItemsInSet(const std::string& set) const;  // the same item worn twice counts once
    std::vector<std::string> GetItemsInSet(const std::string& set) const;
    // This is the live list and not a copy. Changing the worn items can add, remove or move its
    // entries, so don't hold on to an iterator or a reference into it across `AddItemToSet`,
    // `RemoveItemFromSet` or `SetItemSetList`.
    const ItemSetList& GetItemSetList() const { return m_itemSets; }
    void SetItemSetList(const ItemSetList&);

    // --- Combat -----------------------------------------------------------------------------------------------------
    bool IsUnderAttack() const { return m_underAttackMs > 0; }
    // Overwrites the time that is left, in contrast to `SetImmuneToPlagueTime`. With 5000 ms left,
    // a call with 1000 shortens it to 1000, and a call with 0 makes `IsUnderAttack` false at once.
    void SetUnderAttack(int ms) { m_underAttackMs = ms; }
    // This is only an id, and its owner may have died or left the world since. Look the object up
    // and test the result before using it.
    unsigned GetAttackerId() const { return m_lastAttackerId; }
    void SetLastAttackerId(unsigned id) { m_lastAttackerId = id; }
    float DesignerCalculatePierceDamage(float damage) const;
    void AddCombatFilter(CombatFilter*);
    void RemoveCombatFilter(CombatFilter*);
    bool ApplyDamage(float amount, const PlayStatsDamageType&, CombatAttributeType,
                     const std::vector<unsigned>& skillIds);
    void BuffTarget(Character& target, bool notify, const SkillBuffTransfer&, const std::vector<Weapon_Type>&,
                    EquipmentHandTypes);
    void DebufTarget(Character& target, bool notify, const SkillBuffTransfer&, const std::vector<Weapon_Type>&,
                     EquipmentHandTypes);
    // With 3000 ms left, a call with 2000 changes nothing, one with 5000 raises the time to 5000,
    // and one with 0 ends the immunity. Overlapping sources therefore can't cut each other short.
    void SetImmuneToPlagueTime(int ms);  // only raises it; 0 clears
    bool IsImmuneToPlague() const { return m_plagueImmunityMs > 0; }
    void AllyAttacked(unsigned allyId, unsigned attackerId);
    bool CausesAnger() const { return m_causesAnger; }
    void SetCausesAnger(bool causesAnger) { m_causesAnger = causesAnger; }
    float GetAngerMultiplier() const;
    const std::string& GetDistressCallGroup() const;
    bool GetShowAngerLevels() const { return m_showAngerLevels; }
    void SetShowAngerLevels(bool show) { m_showAngerLevels = show; }
    // The place comes back through `out`, and the requester's id is the key to it:
    // `ReleaseAttackSlot` takes the same id to give the place up. Attack and defence places are
    // kept by two separate managers, so each kind has to be released by its own method.
    void RequestAttackSlot(WorldVec3& out, unsigned requester, unsigned skillId);
    void RequestDefenseSlot(WorldVec3& out, unsigned requester, bool skipMoveTest);
    void ReleaseAttackSlot(unsigned requester);
    void ReleaseDefenseSlot(unsigned requester);

    // --- Crowd control ----------------------------------------------------------------------------------------------
    void StartInvoluntaryEffect(CombatAttributeType);
    void StopInvoluntaryEffect(CombatAttributeType);
    // The `Execute` methods put the character into a state, and the `Release` methods of the same
    // name take it out again. Two of those, for stun and sleep, are virtual and stand further up.
    // `ExecuteTakeHit` has no such counterpart.
    void ExecuteStun();
    void ExecuteKnockdown();
    void ExecuteTakeHit();
    void ExecuteSleep();
    void ExecuteImmobilize();
    void ExecuteTrap();
    void ReleaseImmobilize();
    // Clears the trap's flag and touches neither the action state nor the other hold. A character
    // that is trapped and immobilized at once is still held after this call, until `m_immobilized`
    // is cleared as well.
    void ReleaseTrap() { m_trapped = false; }
    void ReleaseKnockdown();
    // Covers only these two holds. A stunned or sleeping character isn't reported here on that
    // account; `DisallowsMovement` is the question to ask about moving in general.
    bool IsImmobilized() const { return m_immobilized || m_trapped; }
    bool DisallowsMovement() const;

    // --- Movement and turning: speed 1.0 is the character's normal run ----------------------------------------------
    float GetSpeed() const;  // current speed, in metres a second
    // A factor and not a speed, unlike the result of `GetSpeed`: it says 1 for a normal run even
    // while the character stands still. The value is cached, so it can lag behind a change to the
    // attributes until the speeds are recomputed.
    float GetRunSpeed() const { return m_speeds.run; }
    float GetAttackSpeed() const { return m_speeds.attack; }
    float GetSpellCastSpeed() const { return m_speeds.spellCast; }
    // Being const, this returns the new factors without storing them. The three getters above go
    // on answering the old ones until an update or `ForceSpeedUpdate` has put new values in place.
    CharacterSpeeds CalculateSpeeds() const;  // recomputed from the totals and the slows
    void ForceSpeedUpdate();
    // Cheaper than `ForceSpeedUpdate` when many things change at once: ten items put on in the
    // same frame need one computation instead of ten. Use the forced update only if the new speed
    // is needed before the next frame.
    void SetSpeedDirty();                       // the next update recomputes the speeds
    void StopMoving(bool = true, bool = true);  // both flags are ignored
    void CharacterStop();
    // Judges by the recorded action and not by a change of position. A character that is pushed
    // along, or thrown as a ragdoll in another state, doesn't count as moving.
    bool IsMoving() const { return m_actionState == ActionState::Move || m_actionState == ActionState::Walk; }
    bool AlreadyThere(const WorldVec3&, float tolerance) const;
    WorldVec3 GetPathPosition() const;
    void SetPathPosition(const WorldVec3&);
    WorldVec3 GetPathTarget() const;  // without a region if there is no target
    bool IsTeleporting() const { return m_isTeleporting; }
    void SetIsTeleporting(bool teleporting) { m_isTeleporting = teleporting; }
    // Static and based on ids alone, so a caller can ask about two objects without holding a
    // pointer to either of them.
    static float GetTargetDistance(unsigned attackerId, unsigned targetId, unsigned skillId);
    bool NearTarget(unsigned targetId, float extra) const;
    // Takes any target by id. The private overloads of the same name deal with the two kinds of
    // target separately, one for a `Character` and one for an `Item`.
    WorldVec3 GetMoveToPoint(unsigned targetId, unsigned skillId, const WorldVec3& targetPosition);
    // All three results come back through the parameters. The target may have vanished since it
    // was set, so its id needs a look-up before use.
    void GetCurrentAttackTarget(unsigned& targetId, WorldVec3& position, unsigned& skillId) const;
    void SetCurrentAttackTarget(unsigned targetId, const WorldVec3& position, unsigned skillReference);
    void ClearCurrentAttackTarget();
    void RotateTowards(int ms, const Vec3& direction, const WorldVec3& position);
    void RotateTowardsTarget(int ms);
    // Sets a lasting wish that is kept in a flag; it doesn't turn the character itself.
    // `RotateTowardsTarget` is the direct order, with its own time in milliseconds.
    void SetRotateTowardsTarget(bool rotate) { m_rotateTowardsTarget = rotate; }
    bool GetNoRotation() const;
    void SetRotationSpeedMultiplier(float multiplier) { m_rotationSpeedMultiplier = multiplier; }
    float GetPathMass() const { return m_pathMass; }
    void SetPathMass(float mass) { m_pathMass = mass; }
    void SetPathingPushThru(bool pushThru) { m_pathingPushThru = pushThru; }
    bool AlwaysWarps() const;
    float GetWalkDistance() const;
    float GetWalkSpeed() const;
    AnimationSet_Type GetWalkAnimationType() const;
    // Returns a reference to the member, so it changes with the next `SetSpawnPoint`. Copy it if
    // the old place is still needed afterwards.
    const WorldCoords& GetSpawnPoint() const { return m_spawnPoint; }
    void SetSpawnPoint(const WorldCoords& coords) { m_spawnPoint = coords; }
    bool SkillWarmUp() const { return m_skillWarmUp; }
    void SetSkillWarmUp(bool warmUp);

    // --- Animations -------------------------------------------------------------------------------------------------
    AnimationSet* GetAnimationSet() const { return m_animationSet; }  // null until one is set
    // Looks up the set for a given weapon style and, being const, leaves the current one alone.
    // `SetAnimation` is the method that selects.
    AnimationSet* GetAnimationSet(EquipManager_HandState) const;
    void AllocateAnimSets();
    void LoadAnimations();
    // Plays an animation of the current set and records its type; false if the set has none. Iteration 0 picks at
    // random.
    bool PlayClip(AnimationSet_Type, float speed, bool loop, const Name& name = Name::noName, unsigned iteration = 0);
    bool CanPlayAnimation(AnimationSet_Type) const;
    bool CanWalk() const;
    void SetAnimationData(AnimationSet_Type, const Name&, float speed, bool loop, unsigned iteration);
    const CharacterAnimationData& GetAnimationData() const { return m_animationData; }
    bool GetSpawnAnimationEnabled() const { return m_spawnAnimationEnabled; }
    // Switches in both directions, which is how a spawn animation that was enabled can be
    // suppressed again.
    void SetSpawnAnimationEnabled(bool enabled) { m_spawnAnimationEnabled = enabled; }
    bool JustSpawnedWithAnimation() const;

    // --- Skills: forwarded to the skill manager ----------------------------------------------------------------------
    bool StartSkill(unsigned reference, unsigned targetId, const WorldVec3&, unsigned seed, const TargetLeadingData&);
    bool HandleSkillAnimationCallback(const Name& event, unsigned reference, unsigned targetId, const WorldVec3&);
    void CancelSkillAction(unsigned reference);
    void SkillTargetResult(unsigned reference, const std::vector<unsigned>& targets, const AttackInfo&,
                           int hitIteration);
    void CreateProjectile(unsigned reference, unsigned rightWeapon, unsigned leftWeapon, const WorldCoords& origin,
                          unsigned targetId, const WorldVec3& point, unsigned projectileId, unsigned seed,
                          int hitIteration);
    void AddItemSkills(unsigned itemId, const std::vector<ItemSkillInfo>&, bool);
    void RemoveItemSkills(unsigned itemId);
    bool IsSkillBuffActive(const std::string& name) const;
    // A reference to a list that is kept elsewhere. Copy it before doing anything that may add or
    // remove skills while you go through it.
    const std::vector<unsigned>& GetUISkillList() const;
    void CreateRemoveSkillBuff(const SkillBuffTransfer&);
    // The same operation as the overload above, with the fields of the transfer spelled out. There
    // is room for exactly three modifiers, each a name with its level, so a fourth would need a
    // change here and in the callers.
    void CreateRemoveSkillBuff(unsigned skillId, const std::string& skillName, unsigned level, unsigned devotionLevel,
                               const std::string& modifierName1, unsigned modifierLevel1,
                               const std::string& modifierName2, unsigned modifierLevel2,
                               const std::string& modifierName3, unsigned modifierLevel3, int timeToLive,
                               unsigned casterId, bool aura, const std::string& parentSkillName,
                               unsigned seed);  // the id is ignored
    void SkillStateUpdateCommand(unsigned reference, const SkillState&);
    void SkillActiveStateUpdateCommand(unsigned reference, const SkillActiveState&);
    void SkillSpawnObject(unsigned reference, unsigned rightWeapon, unsigned leftWeapon, const WorldCoords&,
                          unsigned targetId, const std::vector<WorldCoords>&, const std::vector<unsigned>& ids,
                          unsigned seed);
    void ActivateSkill(unsigned reference, const Name& event, unsigned targetId, const WorldVec3&);
    void OnSkillInterrupted();
    void AllowDualWieldWeapons(EquipmentHandTypes);
    // Nothing is returned that would identify this raise, so it can be undone only by repeating
    // its arguments to `RemoveAllSkillLevelAugment`. After a raise by 2 with one skill excepted, a
    // removal of 2 without that exception would lower a skill that was never raised. The two
    // mastery methods below work in the same way.
    void SetAllSkillLevelAugment(unsigned amount, const std::string& except);
    void RemoveAllSkillLevelAugment(unsigned amount, const std::string& except);
    void SetMasteryLevelAugment(const std::string& mastery, unsigned amount);
    void RemoveMasteryLevelAugment(const std::string& mastery, unsigned amount);
    void AttachPetAutocast(unsigned petId, unsigned level, unsigned reference, const std::string& controllerName);
    void GetActiveStatusSkills(std::vector<std::string>& out) const;

    // --- Items and money --------------------------------------------------------------------------------------------
    int TakeItemFromCharacter(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroy);
    int TakeItemFromCharacter(const std::string& record, int count, bool byStack, bool byRelicLevel, bool destroy,
                              bool inventoryOnly);
    bool HasItem(const std::string& record) const;
    int GetItemCount(const std::string& record, const std::vector<std::string>& prefixes,
                     const std::vector<std::string>& suffixes, std::vector<unsigned>& ids, bool onlyComplete,
                     bool ignoreAffixes, bool inventoryOnly) const;
    void UseInventoryItem(unsigned itemId, ItemSource, bool destroy);
    void UseItemOn(unsigned itemId, unsigned targetId, ItemSource, unsigned reservedId);
    // The generator is passed by reference, so each draw moves it on for whatever is created next.
    // To get equal items from equal seeds, all machines have to make the same calls in the same
    // order: a draw that is skipped or added on one machine shifts the items after it. The
    // object's id comes from the caller for the same reason, as it has to agree everywhere.
    Item* CreateItemFromLootTable(const LoadTable&, const char* chanceKey, LootLocation, unsigned objectId,
                                  RandomUniform&);
    const LootStruct& GetLootStruct() const { return m_loot; }
    // Starts from the seed, while `LoadLootFromStruct` starts from a structure whose ids are
    // already known. Use the latter for a character that may have lost items: its ids of 0 carry
    // that information, which a seed alone can't.
    void LoadLootFromSeed(unsigned seed, unsigned short level);
    void LoadLootFromStruct(const LootStruct&);
    void LoadLoot();
    // This has to follow the loss of an item that came from the loot. Otherwise the structure
    // still lists its id, and a copy of the character made from that structure would carry an item
    // that has gone elsewhere.
    void ForgetLoot(unsigned itemId);  // for an item that the character has lost: new copies come without it
    void GetInventoryReplica(std::vector<InventoryReplica>& out) const;
    void SetInventoryReplica(const std::vector<InventoryReplica>&);
    void AddEquipmentProp(Prop*);
    void RemoveEquipmentProp(unsigned propId);
    void SetWeaponEnchantment(const std::string& record);
    // Returned by value, so the caller has a snapshot of ids and may detach items while going
    // through it. An id in it can be out of date by the time it is used.
    std::vector<unsigned> GetAttachedItems() const;
    float GetWeaponScale() const;
    unsigned GetCurrentMoney() const { return m_money; }
    // Replaces the balance as it is, without the notice or any other work that `AddMoney` and
    // `SubtractMoney` may involve. It suits loading and synchronising.
    void SetCurrentMoney(unsigned money) { m_money = money; }
    void AddMoney(unsigned amount);
    void SubtractMoney(unsigned amount);
    unsigned GetCurrentAether() const;
    void AddAether(unsigned amount);

    // --- Level and experience ---------------------------------------------------------------------------------------
    unsigned GetCharLevel() const;
    void SetCharLevel(unsigned level);
    void PublishLevel() const;  // copies the main player's level into the engine's `GameInfo`
    unsigned GetExperiencePoints() const;
    void SetExperiencePoints(unsigned points);
    unsigned GetModifierPoints() const;
    void SetModifierPoints(unsigned points);
    unsigned GetSkillPoints() const;
    void SetSkillPoints(unsigned points);
    unsigned GetDevotionPoints() const;
    void SetDevotionPoints(unsigned points);
    unsigned GetTotalDevotionPoints() const;
    void SetTotalDevotionPoints(unsigned points);
    void AddTotalDevotionPoints(unsigned points);
    void ReceiveExperience(unsigned amount, ExperienceSource, bool exact);

    // --- Effects and sounds -----------------------------------------------------------------------------------------
    unsigned AddParticleEffect(const std::string& record, const std::string& attachPoint);
    void StartParticleEffect(unsigned effectId);
    void StopParticleEffect(unsigned effectId);
    // Takes the id by non-const reference, unlike the start and stop methods, so the call can
    // change the caller's variable. Pass the variable that holds the id and not a copy, or the
    // original goes on naming an effect that is gone. `RemoveMeshEffect` follows the same pattern.
    void RemoveParticleEffect(unsigned& effectId);
    unsigned AddMeshEffect(const std::string& record);
    void StartMeshEffect(unsigned effectId);
    void StopMeshEffect(unsigned effectId);
    void RemoveMeshEffect(unsigned& effectId);
    // Returns no id, so the caller can't stop or remove the effect later. Use `AddParticleEffect`
    // for anything that has to be ended from outside.
    void OneShotParticleEffect(const std::string& record, const std::string& attachPoint);
    void ResetAbsEffects();
    void PrimeAbsEffect(CombatAttributeType, float amount, float intensity);
    // Takes no arguments, so what it shows depends on the `PrimeAbsEffect` calls made before it.
    // Prime first, then fire.
    void FireAbsEffect();
    void DisarmAbsEffects();
    void EnableBuffEffect(CharacterBuff, bool on);
    static CharacterBuff ConvertFxBuffName(const std::string& name);
    void EnableConvertEffect(bool on);
    void PlayImpactSound();
    void PlayStunSound();
    SoundPak* GetCriticalHitSound() const;
    SoundPak* GetUnarmedHitSound() const;
    SoundPak* GetSwipeSound() const;
    void PlayLoopingRunningSound();
    void FadeRunningSound();
    bool HasLowLife() const { return m_hasLowLife; }  // as of its last update
    void PlayLowHealthSoundIfNeeded(float life);
    static void LoadSoundPak(const LoadTable&, InterfaceSound& slot, const char* key);
    void PlayNetSound(SoundPak*);
    // The sound is named by a number here, because a pointer means nothing on another machine. The
    // number depends on the order of the `RegisterNetSound` calls, so that order has to be the
    // same on all peers; a call that is made on only some of them would shift the sounds
    // registered after it.
    void OnPlayNetSound(unsigned index);
    void SetBreastSupport(float support) { m_breastSupport = support; }
    float GetBreastSupport() const { return m_breastSupport; }

    // --- Factions, quests, texts ------------------------------------------------------------------------------------
    FactionType GetFaction() const;
    void SetFaction(FactionType);
    void FactionLevelUp();
    void FactionLevelDown();
    void SetInvisible(bool invisible) { m_invisible = invisible; }
    // Reads the flag that `SetInvisible` writes; the two names stand for one state.
    bool IsHiding() const { return m_invisible; }
    void SetQuestPet(bool questPet) { m_questPet = questPet; }
    bool IsQuestPet() const { return m_questPet; }
    void SendQuestMoveCompletedEvent(const std::string& idTag);
    void SendQuestAnimationCompletedEvent(const std::string& idTag);
    bool ShouldRotateWhenChatting() const;
    const std::vector<std::string>& GetRace() const;
    void GetDamageRange(float& min, float& max) const;
    bool DoDebugRender() const { return m_debugRender; }
    void SetDebugRender(bool on) { m_debugRender = on; }
    void DumpPlayStats() const;

    // --- Physics ----------------------------------------------------------------------------------------------------
    void SetRagdollData(const PhysicsMotion&, bool force);
    const PhysicsMotion& GetRagdollData() const;
    int GetRagdollTime() const { return m_ragdollMs; }

    // --- Prefetching, for large crowds -------------------------------------------------------------------------------
    void AddToFootprintOfFoe(Footprint&) const;  // the memory that its attackers read every frame
    // Static because it serves a whole crowd: the memory of many characters is requested first and
    // read afterwards, so the waits overlap instead of adding up. A prefetch changes no results,
    // only the time they take.
    static void PrefetchForAnger(const std::vector<Entity*>& characters);

protected:
    virtual void LoadSkills(const LoadTable&) {}  // before the equipment, which raises them
    virtual void AddTurnToFootprint(Footprint&) const;
    void RegisterNetSound(SoundPak*);
    bool IsDyingAnnounced() const { return m_isDyingAnnounced; }  // CharacterIsDying has been called
    void UpdateRagdoll(PhysicsSystem2&);
    static void LogItems(const std::vector<unsigned>& ids);

    // Saves and restores, in the level state, the looping animation that a quest has ordered; None if there is none.
    static void SaveQuestAnimation(BinaryWriter&, AnimationSet_Type);
    // Reads what `SaveQuestAnimation` wrote, so the two have to agree on the fields and on their
    // order. They also have to be called at the same place in saving and restoring, or everything
    // that is read after them is off. This one isn't static because it has to act on the
    // character, while saving needs only the type.
    void RestoreQuestAnimation(BinaryReader&);

    // The equipment that the character's record gives it; the same seed gives the same items. RollLoot passes each item
    // to `wear` as soon as it is made.
    void ReserveLoot(unsigned seed, unsigned short level);
    // Call `ReserveLoot` first: there is no seed among the parameters here, so the rolling depends
    // on what was reserved. Because `wear` gets each item before the next one is made, it can
    // equip or reject it straight away. It must not draw from the same random sequence, or the
    // later items change.
    void RollLoot(const std::function<void(Item&, EquipLocations)>& wear);

private:
    // Update
    void RenewFootprint();
    // Takes the milliseconds since the last update. The counters are tested with `> 0`, so 30 ms
    // left and an update of 50 ms mean that the time is up, whether a counter stops at 0 or goes
    // below it.
    void CountDown(int elapsedMs);
    void UpdateLife(int elapsedMs);
    bool IsLifeLow(float life) const;
    void UpdateDeath(int elapsedMs);
    void UpdateConversation(int elapsedMs);

    // Loading
    void LoadSounds();
    void LoadDeathPool();
    void LeaveNavigation();
    void JoinNavigation();

    // Moving and showing
    WorldVec3 GetMoveToPoint(Character& target, unsigned skillId);
    // An item can be approached through a const reference and without a skill, whereas a character
    // as the target needs both the skill and write access.
    WorldVec3 GetMoveToPoint(const Item&) const;
    // The speed is a share of the normal run, so 0.5 is half of it. The action state is a
    // parameter because walking and running differ in it; pass Move or Walk, or `IsMoving` will
    // deny that the character is under way.
    void StartMoving(const WorldVec3& destination, AnimationSet_Type, float shareOfRunSpeed, ActionState);
    void ApplyMoveSpeed();
    void StandHelpless(ActionState, AnimationSet_Type);
    void Dissolve();
    // The amount is signed, although the balance itself isn't, so that a loss can be told from a
    // gain.
    void ShowMoneyNotice(int amount) const;

    // Items
    void TakeOffLoot();
    void RemoveFromSource(unsigned itemId, ItemSource);
    void DropItem(unsigned itemId);
    void EquipmentHasChanged();

    // The iterator points into `m_itemSets` and is good only until an entry is added or removed
    // there. Compare it with the end of the list before dereferencing it.
    ItemSetList::iterator FindItemSet(const std::string& set);
    // The `auto` parameter makes this a template, as with the two methods below. Its body must be
    // visible wherever it is called; as all three are private, it can stay in the source file that
    // uses it. In return the compiler can inline the callback, without the cost of a
    // `std::function`.
    void ForEachFriendNearby(auto call) const;
    void ForEachWornItem(auto add) const;
    void ForEachItemSet(auto add) const;

    CharacterAnimationData m_animationData;
    ItemSetList m_itemSets;
    LootStruct m_loot;
    WorldCoords m_spawnPoint;

    // The members from here on are read every frame.
    std::unique_ptr<CharacterParts> m_parts;
    // References into m_parts, so that the getters need neither a look-up nor CharacterParts.h.
    GarmentManager& m_garments;
    // Members are initialised in the order of declaration, so `m_parts` has to stay above all
    // references into it. If a reference came first, it would be bound through a pointer that
    // hasn't been set yet. References can't be bound anew either: `m_parts` must keep the same
    // object for the character's whole life, since replacing it would leave every getter pointing
    // at freed memory.
    CharacterHookPack& m_hooks;
    Inventory& m_inventory;
    SlotManager& m_attackSlots;
    SlotManager& m_defenseSlots;
    CharacterActionHandler& m_actionHandler;
    PlayStats& m_playStats;
    CombatManager& m_combatManager;
    SkillManager& m_skillManager;
    CharacterMovementManager& m_movement;
    PFxManager& m_effects;
    DeathHandlerList& m_deathHandlers;
    PetPen& m_petPen;
    PetPen& m_questPetPen;
    // A plain pointer and not a reference like the parts above, because it starts out empty and
    // changes with the weapon style. Code that uses it has to allow for null.
    AnimationSet* m_animationSet = nullptr;

    // The members from here to the flags below are also read by the character's enemies.
    const CharacterProfile* m_profile;  // shared by all characters of the record
    // These three are references into `m_parts` as well, but stand apart from the others because
    // enemies read them too. Where a member is placed here decides which cache lines a crowd has
    // to load, so put a new one in this group only if other characters read it often.
    CharacterBio& m_bio;
    ExperienceLevelControl& m_experience;
    FactionPack& m_factionPack;
    // Starts as Unknown, which is distinct from Alive, so a character that hasn't been set up yet
    // isn't mistaken for a living one by a test of this field.
    LifeState m_lifeState = LifeState::Unknown;
    ActionState m_actionState = ActionState::Unknown;
    bool m_causesAnger = true, m_invisible = false, m_questPet = false;

    unsigned m_controllerId = 0;
    unsigned m_lastAttackerId = 0;
    // Unsigned, so it can't hold a debt: with 32 bits, 10 minus 20 gives 4294967286. Compare the
    // balance with the price before subtracting.
    unsigned m_money = 0;

    // Time left, in milliseconds; the effect holds while the value is above 0. The same convention
    // applies to `m_underAttackMs` below.
    int m_plagueImmunityMs = 0;
    int m_underAttackMs = 0;
    int m_ragdollMs = 0;
    int m_distressCallPauseMs = 0;
    int m_numDistressCalls = 0;

    // The cached factors that the speed getters return. They are kept because the totals they come
    // from are costly to gather for every query.
    CharacterSpeeds m_speeds;
    float m_rotationSpeedMultiplier = 1;
    float m_pathMass = 1;
    float m_breastSupport = 0;

    bool m_isControllingCharacter = false;
    // Three independent switches. The first two both stop damage and are combined in
    // `IsInvincible`; the third concerns mana costs and has no influence on that answer.
    bool m_invincible = false, m_godMode = false, m_omnipotent = false;
    bool m_hasBeenEngaged = false;
    // Kept as two flags so that the end of one hold doesn't free a character that the other still
    // binds.
    bool m_immobilized = false, m_trapped = false;
    bool m_overKilled = false, m_destroysCorpse = false;
    bool m_isDyingAnnounced = false;
    bool m_isDissolving = false;
    bool m_isTeleporting = false, m_skillWarmUp = false;
    bool m_rotateTowardsTarget = false, m_pathingPushThru = false;
    bool m_spawnAnimationEnabled = false;
    bool m_hasLowLife = false, m_lowHealthWasHeard = false;
    bool m_showAngerLevels = false, m_debugRender = false;
};

}  // namespace GAME
