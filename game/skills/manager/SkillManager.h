#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/data/Text.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/skills/SkillAttributes.h"
#include "game/skills/manager/SkillManagerBase.h"

namespace GAME {

class CharAttributeAccumulator;
class CharFxPak;
class CheckedReader;
class CheckedWriter;
class CombatManager;
class ConversionAttributeAccumulator;
class Footprint;
class IOStream;
class Item;
class ItemSkillAugment;
class LoadTable;
class Name;
class ParametersCombat;
class SkillBuff;
enum class EquipmentCtrlLocation : int;
enum class EquipmentHandTypes : int;
struct ItemSkillInfo;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

// The levels that a worn item, or an item set with some number of pieces, has added to a character's skills.
struct GivenAugment {
    const ItemSkillAugment* giver;                     // only compared, never dereferenced
    unsigned level;                                    // of the augment
    std::vector<std::pair<unsigned, unsigned>> gains;  // skill id and levels added
};

// Owns all skills of one character: learned ones, those every character has, those of worn items, and the buffs that
// others put on it. It starts them, hands them their animation events, and adds up what they contribute.
//
// Across the network and in animation events a skill is identified by its reference number: its index in the skill
// list, 4096 plus its index among the item skills, or 8192 plus its index among the auto-cast skills. The last two
// lists are sorted by what all machines know of the skills, because each machine gets them in an order of its own.
class SkillManager final : public SkillManagerBase, public EquationAlgebraResolver {
public:
    using SkillReplica = GAME::SkillReplica;
    using SkillBuffReplica = GAME::SkillBuffReplica;

    // A buff with the modifier skills that came with it; null: none.
    struct BuffEntry {
        SkillBuff* buff;
        Skill* modifiers[3] = {};
    };
    using BuffMap = std::map<std::string, BuffEntry, std::less<>>;  // ordered: contributions match on all machines

    SkillManager();
    ~SkillManager() override;
    void Initialize(CombatManager*, Character*);
    virtual void Load(const LoadTable&);
    virtual void PreLoad(bool wait);
    virtual void OnDestroy();
    unsigned CalculateAllocatedMemory() const;

    // --- Queries from skills -----------------------------------------------------------------------------------------
    SkillServicesBase* GetSkillServices() const override { return m_announces ? m_services.get() : nullptr; }
    // The services with the auto-cast controllers. The server also has them for a client's player.
    SkillServicesBase* GetAutoCastServices() const { return m_services.get(); }
    Character* GetParent() const override { return m_parent; }
    bool IsMonsterSkill() const override { return m_parentIsMonster; }
    EquipManager_HandState GetHandState() const override;
    bool IsRangedWeapon() const override;
    Skill_RangeProfile GetWeaponRangeProfile() const override;
    void GetWeaponTypes(Weapon_Type& right, Weapon_Type& left) const override;
    void CollectWeaponTypes() const;  // also the hand state; the getters call it after a change
    void SubtractMana(float amount) override;
    void SubtractLife(float amount, const PlayStatsDamageType&) override;
    float GetCurrentMana() const override;
    unsigned GetRightHandWeapon() const override;
    unsigned GetLeftHandWeapon() const override;
    bool IsLeftHandWeapon() const override;
    float GetTotalSkillAttribute(SkillAttributeType, bool withChance) const override;
    void CollectAvailableOffensiveDamageAttributes(unsigned rightWeapon, unsigned leftWeapon,
                                                   CombatAttributeAccumulator&, float scale,
                                                   bool noHandHit) const override;
    void CollectAvailableOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned skillId) const override;
    float CalculateOffensiveAbility(float value) const override;
    void NoteChange() final;
    void WakeSkills() override { m_rest = {}; }
    void ForceSpeedUpdate() override;
    void SetSpeedUpdateNeeded() { m_isSpeedUpdateNeeded = true; }
    void RefreshCooldown(int ms) override;
    float GetAttackSpeed() const override;
    float GetSpellCastSpeed() const override;
    void AddToActiveList(Skill*) override;
    void RemoveFromActiveList(Skill*) override;
    bool IsItemSkillActive(const std::string& recordName) const override;
    unsigned SelectWeaponPoolSkill(RandomUniform&) const override;
    unsigned GetDefaultSkillId(DefaultSkill) const override;
    void AddWeaponEnchantment(unsigned sourceId, const std::string& name) override;
    void RemoveWeaponEnchantment(unsigned sourceId) override;
    void AddCharFxPak(unsigned skillId, const std::vector<std::string>& names) override;
    void RemoveCharFxPak(unsigned skillId) override;
    void SetExclusiveSkill(unsigned skillId) override;
    void CreateFxPak(const std::string& record, const WorldCoords&, bool fast) override;
    void RegisterAutoCastSkill(Skill* owner, Skill* autoSkill, const std::string& controller, bool keep) override;
    void UnregisterAutoCastSkill(Skill*) override;
    bool IsOnActiveList(const Skill*) const override;
    bool ResolveEquationVariable(const char* name, float& value) const override;

    // --- Making skills -----------------------------------------------------------------------------------------------
    void SetAsControllingManager();  // from now on the skills announce what they do
    void ParentIsMonster() { m_parentIsMonster = true; }
    // Flags for the skills that are created from now on.
    void SetAsStaticSkills(bool on) { m_loadsStaticSkills = on; }
    void SetAsItemSkills(bool on) { m_loadsItemSkills = on; }
    void SetHideSkillsFromUI(bool on) { m_hidesSkillsFromUI = on; }
    unsigned LoadDefaultSkills();  // returns the weapon attack's id
    void LoadSkills(const LoadTable&, unsigned count, bool withTypes);
    void LoadSkills(const std::string& record, unsigned count, bool withTypes);
    // The two ids are carried from one call to the next: a mastery is followed by its skills, a skill by its modifiers.
    void CreateAndLoadSkill(const char* name, unsigned level, Skill_Operation, unsigned& masteryId, unsigned& parentId);
    void IncrementSkill(unsigned skillId, unsigned amount);
    void RecalculateSkills();

    // --- Finding skills: 0 for none ----------------------------------------------------------------------------------
    unsigned FindSkillId(const char* recordName) const;
    unsigned FindItemSkillId(const char* recordName) const;
    unsigned FindItemSkillIdByItem(const char* skillName, const char* itemName, EquipmentCtrlLocation,
                                   bool alternate) const;
    unsigned FindCachedItemSkillIdbyItem(const char* skillName, const char* itemName, EquipmentCtrlLocation,
                                         bool alternate) const;
    void ResolveItemSkillId(const std::string& skillName, unsigned& id, const std::string& itemName,
                            EquipmentCtrlLocation, bool alternate) const;
    unsigned GetSkillReferenceNumber(unsigned skillId) const;
    unsigned GetSkillIdFromReference(unsigned reference) const;
    bool IsSkillValidForUse(unsigned skillId, bool force) const;
    bool IsDefaultSkill(unsigned skillId) const;
    void GetActiveSkillList(std::vector<unsigned>& out) const;
    const std::vector<Skill*>& GetSkillList() const { return m_skills; }
    const std::vector<Skill*>& GetItemSkillList() const { return m_itemSkills; }
    const std::vector<Skill*>& GetItemSkillCache() const { return m_itemSkillCache; }
    const std::vector<unsigned>& GetUISkillList() const { return m_uiSkills; }
    const std::vector<unsigned>& GetUITempSkillList() const { return m_uiTempSkills; }
    const std::vector<unsigned>& GetUIItemSkillList() const { return m_uiItemSkills; }

    // --- Using skills ------------------------------------------------------------------------------------------------
    void Update(int elapsedMs);
    void AddToFootprint(Footprint&) const;
    void Moved();
    void PrefetchMoved() const;
    std::vector<Skill*> GetRestingSkills() const;  // those the next update would skip; see `Skill::IsIdle`
    void UpdatePets();
    bool StartSkill(unsigned reference, unsigned targetId, const WorldVec3& target, unsigned seed,
                    const TargetLeadingData&);
    bool HandleSkillAnimationCallback(const Name& event, unsigned reference, unsigned targetId,
                                      const WorldVec3& target);  // true: the action is over
    void CancelSkillAction(unsigned reference);
    bool SkillWarmUp(unsigned reference, unsigned end);
    bool IsRunningSkill() const;
    SkillTargetType GetTargetType() const;
    void UnderAttack(const ParametersCombat&);
    void ImDead();             // called when the character begins to die
    void EndRunningEffects();  // called once the character is dead and updates stop

    // Called by the commands that arrive, on every machine.
    void SkillTargetResult(unsigned reference, const std::vector<unsigned>& targets, const AttackInfo&,
                           int hitIteration);
    void CreateProjectile(unsigned reference, unsigned weapon1, unsigned weapon2, const WorldCoords& launch,
                          unsigned targetId, const WorldVec3& aimPoint, unsigned projectileId, unsigned seed,
                          int hitIteration);
    void SkillSpawnObject(unsigned reference, unsigned weapon1, unsigned weapon2, const WorldCoords&, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned seed);
    void SkillStateUpdateCommand(unsigned reference, const SkillState&);
    void SkillActiveStateUpdateCommand(unsigned reference, const SkillActiveState&);

    void ApplyCooldownDamage(float ms);
    void StoreSkillCooldown(unsigned nameHash, int remainingMs, int totalMs);
    bool RestoreSkillCooldown(unsigned nameHash, int& remainingMs, int& totalMs);

    // --- What skills contribute --------------------------------------------------------------------------------------
    void GetCharAttributes(CharAttributeAccumulator&) const;
    void GetSkillAttributes(SkillAttributeAccumulator&) const;
    void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const;
    void GetOffensiveModifierAttributes(CombatAttributeAccumulator&, unsigned exceptSkillId) const;
    void GetRetaliationAttributes(CombatAttributeAccumulator&, unsigned exceptSkillId) const;
    void GetDefenseAttributes(CombatAttributeAccumulator&) const;
    void GetConversionAttributes(ConversionAttributeAccumulator&) const;
    void ContributeRacialBonusDamage(const std::vector<std::string>& races, RacialBonus_Damage&) const;
    void ContributeRacialBonusDefense(const std::vector<std::string>& races, RacialBonus_Defense&) const;

    // These include what the character itself contributes.
    void CollectAvailableSkillAttributes(SkillAttributeAccumulator&) const;
    void CollectAvailableOffensiveDamageAttributes(unsigned weapon, CombatAttributeAccumulator&, float scale,
                                                   bool skipSkills, bool skipArmor) const;
    void CollectAvailableRetaliationAttributes(CombatAttributeAccumulator&) const;
    void CollectAvailableConversionAttributes(ConversionAttributeAccumulator&) const;

    float GetActiveLifeCost() const { return m_activeLifeCost; }  // per second, for all active self buffs
    float GetActiveManaCost() const { return m_activeManaCost; }
    bool IsSpeedUpdateNeeded();  // also clears the flag
    void AllowDualWieldWeapons(EquipmentHandTypes);
    unsigned GetArmorId() const;

    // --- Skills of worn items ----------------------------------------------------------------------------------------
    void AddItemSkills(unsigned itemId, const std::vector<ItemSkillInfo>&, bool ownerless);
    void RemoveItemSkills(unsigned itemId);
    void NoteGivenAugment(GivenAugment given) { m_givenAugments.push_back(std::move(given)); }
    void TakeBackAugment(const ItemSkillAugment& giver, unsigned level);  // does nothing if it gave no levels
    void StoreCachedItemSkill(Skill*);
    Skill* RetrieveCachedItemSkill(const std::string& skillName, const std::string& itemName, EquipmentCtrlLocation,
                                   bool alternate, bool take);

    // --- Buffs -------------------------------------------------------------------------------------------------------
    // Removes the buff of that name and applies the new one, unless its level is 0 or the character is dead.
    void CreateRemoveSkillBuff(const SkillBuffTransfer&, bool silent);
    void CreateSkillBuff(const SkillBuffReplica&, bool fromReplication);
    // For machines that don't control the character: they are told when a buff begins and ends, not when it is renewed.
    void RenewCopyOfBuff(const SkillBuffTransfer&);
    void RemoveSkillBuffs();
    void DispelSkillBuffs();
    void DispelSkillDeBuffs();
    bool IsSkillBuffActive(const std::string& name) const { return m_buffs.contains(name); }
    bool HasActiveDebuffs() const { return !m_buffs.empty(); }
    const BuffMap& GetBuffSkill() const { return m_buffs; }
    void ResetBuffSkillCasterId();

    // --- Replicas and saves ------------------------------------------------------------------------------------------
    void GetSkillReplica(std::vector<SkillReplica>& out) const;
    void SetSkillReplica(const std::vector<SkillReplica>&);
    void GetItemSkillReplica(std::vector<SkillReplica>& out) const;
    void SetItemSkillReplica(const std::vector<SkillReplica>&);
    void GetSkillBuffReplica(std::vector<SkillBuffReplica>& out) const;
    void SetSkillBuffReplica(const std::vector<SkillBuffReplica>&);
    void GetSkillServicesReplica(std::vector<SkillBuffTransfer>& out) const;
    void SetSkillServicesReplica(const std::vector<SkillBuffTransfer>&);
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&, unsigned version);
    void StreamProperties(IOStream*);

    // --- Progress ----------------------------------------------------------------------------------------------------
    unsigned GetMasteriesAllowed() const { return m_masteriesAllowed; }
    void UpdateMasteriesAllowed(unsigned charLevel);
    void AddMasteryAllowedIncrementLevel(unsigned charLevel);
    void DebugIncrementMasteriesAllowed() { ++m_masteriesAllowed; }
    void GetSkillMasteries(std::vector<unsigned>& out) const;  // their enumeration numbers
    void GetSkillMasteryIds(std::vector<unsigned>& out) const;
    unsigned GetSkillMasteriesActive() const;
    unsigned GetNumOfNonMasterySkillsWithPoints() const;
    unsigned GetNumRegularSkillPoints() const;
    unsigned GetNumMasteryPoints() const;
    unsigned GetNumDevotionPointsSpent() const;
    bool AddExperience(unsigned experience);  // to the devotion skills; true: one gained a level

    unsigned GetCurrentSkillReclamationCost() const { return m_skillReclamation.GetCost(); }
    bool UseReclamationPoints(int count);  // a negative count refunds; false: not enough money
    unsigned GetCurrentDevotionReclamationCost() const { return m_devotionReclamation.GetCost(); }
    bool UseDevotionReclamationPoints(int count);

    void SetAllSkillAugment(unsigned amount, const std::string& except);
    void RemoveAllSkillAugment(unsigned amount, const std::string& except);
    void SetMasteryAugment(const std::string& mastery, unsigned amount);
    void RemoveMasteryAugment(const std::string& mastery, unsigned amount);
    void SetSkillLevelAugment(const std::string& skill, unsigned amount);
    void RemoveSkillLevelAugment(const std::string& skill, unsigned amount);

private:
    // The first reference number of each list.
    static constexpr unsigned kItemReferences = 4096;
    static constexpr unsigned kAutoCastReferences = 8192;

    // The cost of reclaiming points, which depends on the number reclaimed so far.
    struct Reclamation {
        std::vector<int> tiers, costs;
        unsigned used = 0;

        unsigned GetCost() const;                    // of the next point
        bool Take(unsigned count, uint64_t& money);  // all or nothing; false if the money isn't enough
        uint64_t GiveBack(unsigned count);           // undoes reclaimed points; returns the refund
    };
    // What the character holds. A change of the equipment raises the change count.
    struct Hands {
        unsigned changeCount = 0;
        EquipManager_HandState state;
        Weapon_Type right, left;
    };
    // The resting skills of the active list. Only an update puts a skill to rest, and `WakeSkills` wakes them all.
    struct Rest {
        static constexpr size_t kNumPlaces = 64;  // skills at higher indices never rest

        uint64_t places = 0;   // one bit per index in the active list
        unsigned count = 0;    // number of bits set
        float neededMana = 0;  // the most that any resting skill needs

        bool Has(size_t place) const { return place < kNumPlaces && (places >> place & 1); }
        void Add(size_t place, float mana);
    };
    struct StoredCooldown {
        unsigned nameHash;
        int remaining, total;  // ms
    };
    // Tells a skill from the character's others in the same words on every machine.
    struct Origin {
        unsigned wornItemId;  // 0: from no item
        std::string giver;    // the record of that item, or of what is socketed in it
        std::string skillName;
        auto operator<=>(const Origin&) const = default;
    };
    struct AutoCast {
        Origin owner;
        Skill* skill;
    };
    struct WeaponEnchantment {
        unsigned sourceId;
        std::string name;
    };
    struct ItemPlace {
        EquipmentCtrlLocation location{};
        bool alternate = false;  // in the alternate weapon set
        bool operator==(const ItemPlace&) const = default;
    };

    const Hands& GetHands() const;
    Skill* GetSkillToRun(unsigned reference) const;  // also null if the skill has been uninstalled

    // Making skills
    bool EvaluateLevel(const std::string& formula, const std::string& skillName, unsigned& level) const;
    Skill* CreateSkill(const char* name, unsigned level, Skill_Operation);
    bool AddToSkillList(Skill&);
    void LinkSkill(Skill&, unsigned& masteryId, unsigned& parentId);
    void AddToWeaponPool(Skill&);
    void MakeServices();
    void NumberAutoCastSkills();

    // Iteration (SkillManagerWalks.h). The first three call `call` for each skill that is present at the start: skills
    // may be added and removed meanwhile, and destroyed ones are skipped.
    void ForEachSkillOf(const std::vector<Skill*>&, auto&& call);
    void ForEachAwakeSkill(auto&& call);  // over the active list; also passes the index
    void ForEachBuff(auto&& call);
    static void WalkFrom(size_t begin, auto&& call);
    // Calls `collect` for each skill that contributes: active skills, buffs, skills of items. One skill can be left
    // out, and with it its buff.
    void ForEachContributor(auto&& collect, unsigned exceptSkillId = 0) const;

    void EndWhatTheDeadStarted();
    void UpdateActiveSkills(int elapsedMs);
    bool AllowsRest() const;
    void RefreshSkillAttributes();
    void SumUpSkills();
    void AgeStoredCooldowns(int elapsedMs);

    // Buffs and replicas
    void TakeDownBuff(const std::string& name, bool silent);  // with its modifier skills; does nothing if there is none
    void RemoveBuffsOfTheDead();
    void ForgetMissingBuffs();
    void BuffsHaveChanged();
    void RestoreSkill(unsigned skillId, const SkillReplica&);

    // Progress
    using AugmentChange = void (Skill::*)(unsigned amount);
    bool UseReclamation(Reclamation&, int count, unsigned aetherPerPoint);
    void ChangeAllSkillAugment(AugmentChange, unsigned amount, const std::string& except);
    void ChangeMasteryAugment(AugmentChange, unsigned amount, const std::string& mastery);
    void ChangeSkillLevelAugment(AugmentChange, unsigned amount, const std::string& skill);

    // Skills of items
    static Origin GetOrigin(const Skill&);
    void NumberItemSkills();
    Skill* MakeItemSkill(const Skill& original, const Item*, bool ignoresCache);  // or takes it from the cache
    void PutOnItemSkill(Skill&, unsigned level, const Item*);
    void TakeOffItemSkill(Skill&);
    void DropLostItemSkills();
    Skill* TakeCachedItemSkill(const std::string& skillName, const Item*);
    std::optional<ItemPlace> FindPlaceOfItem(const Item*) const;
    Skill* FindSkillOfItem(const std::vector<Skill*>&, std::string_view skillName, std::string_view itemName,
                           const ItemPlace&) const;

    // The save
    bool IsSaved(const Skill&) const;
    void WriteItemAutoCast(CheckedWriter&, const Skill&) const;
    unsigned ReadSkill(CheckedReader&, unsigned version);  // returns the points to refund
    void ReadItemAutoCast(CheckedReader&, unsigned version);

    static thread_local std::vector<Skill*> s_walkedSkills;  // a stack shared by all running iterations

    // The members that every update reads are kept together.
    Rest m_rest;
    Character* m_parent = nullptr;
    std::unique_ptr<SkillServicesBase> m_services;
    std::vector<Skill*> m_activeSkills, m_itemSkills;
    BuffMap m_buffs;
    std::vector<StoredCooldown> m_storedCooldowns;  // of unequipped item skills
    unsigned m_summedChangeCount = 0;               // as of `SumUpSkills`
    unsigned m_skillAttributesChangeCount = 0;
    bool m_isSpeedUpdateNeeded = false;
    bool m_parentIsMonster = false;
    bool m_announces = false;
    SkillAttributeAccumulator m_skillAttributes;

    CombatManager* m_combatManager = nullptr;
    std::vector<Skill*> m_skills;                                                      // made from records
    std::unordered_map<std::string_view, Skill*, PathHash, PathEqual> m_skillsByName;  // the first of each name
    std::vector<const Skill*> m_givenSkills;  // a player's, which his record gives at a level above 0
    std::vector<Skill*> m_weaponPoolSkills;   // by reference number
    std::vector<AutoCast> m_autoCastSkills;
    std::vector<Skill*> m_itemSkillCache;
    std::unordered_map<unsigned, std::vector<unsigned>> m_itemSkillIds;  // by item
    std::vector<GivenAugment> m_givenAugments;
    std::vector<unsigned> m_uiSkills, m_uiTempSkills, m_uiItemSkills;
    unsigned m_defaultSkills[kNumDefaultSkills] = {};
    unsigned m_runningSkill = 0;  // the channeled skill started last
    unsigned m_exclusiveSkill = 0;

    std::vector<int> m_masteryIncrementLevels;
    unsigned m_masteriesAllowed = 0;
    Reclamation m_skillReclamation, m_devotionReclamation;
    int m_devotionReclamationAetherCost = 0;  // per point
    unsigned m_gameDifficulty = 0;

    mutable Hands m_hands;
    std::vector<WeaponEnchantment> m_weaponEnchantments;  // the last one is shown
    std::vector<std::unique_ptr<CharFxPak>> m_fxPaks;

    EquipmentHandTypes m_dualWieldTypes{};
    float m_activeLifeCost = 0, m_activeManaCost = 0;
    bool m_hidesSkillsFromUI = false, m_loadsStaticSkills = false, m_loadsItemSkills = false;
};

}  // namespace GAME
