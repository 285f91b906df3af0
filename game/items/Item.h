#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/scripting/HookPack.h"
#include "engine/world/Actor.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/InterfaceSound.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/quests/QuestMapMarker.h"

namespace GAME {

class CharAttributeAccumulator;
class Character;
class CombatAttributeAccumulator;
class ConversionAttributeAccumulator;
class CursorHandler;
class GraphicsTexture;
class PetBonus;
class SkillAttributeAccumulator;
enum class Character_Gender : int;
enum class EquipmentHandTypes : int;
enum class GameTextClass : int;
enum class ItemClassification : int;
enum class Item_Type : int;
enum class Market_TypeEnum : int;
struct GameTextLine;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

// Scripts that follow an item in and out of inventories.
class ItemHookPack : public HookPack {
public:
    enum Slot : unsigned { kOnPickUp = 0, kOnDrop = 1, kNumSlots };
    ItemHookPack() : HookPack(kNumSlots) {}

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;
};

// Base of everything that can be carried. Made from an `ItemReplicaInfo`, which it keeps; it lies in the world, in an
// inventory, or hangs on the character that wears it. Others hold it by id. The loot worker makes items, too.
class Item : public Actor, public EquationAlgebraResolver {
    GAME_CLASS(Item)
public:
    Item();
    ~Item() override;

    static Item* CreateItem(const ItemReplicaInfo&);  // null when the record makes no item
    Item* CreateCopy() const;                         // of the same make, with an id of its own

    // --- Its record -------------------------------------------------------------------------------------------------
    void SetItemReplicaInfo(const ItemReplicaInfo&);  // keeps its own id and record name; InitializeItem makes it count
    const ItemReplicaInfo& GetRecord() const { return m_record; }
    unsigned GetRecordRevision() const { return m_recordRevision; }  // rises with each change of its make
    virtual void GetItemReplicaInfo(ItemReplicaInfo& out) const { out = m_record; }
    virtual void UpdateReplicaInfo() {}  // after what is set into it has changed
    virtual void InitializeItem();       // makes it what its record says; kinds roll their attributes here
    bool IsInitialized() const { return m_isInitialized; }
    virtual void RandomizeItem();  // one that was placed in a level without a record gets a seed of its own

    // --- What it is -------------------------------------------------------------------------------------------------
    virtual Item_Type GetItemType() const { return {}; }
    virtual Market_TypeEnum GetItemMarketType() const;
    virtual EquipmentHandTypes GetRightHandType() const { return {}; }
    virtual EquipmentHandTypes GetLeftHandType() const { return {}; }
    virtual ItemClassification GetItemClassification() const { return m_classification; }
    void SetItemClassification(const LoadTable& record);  // never lowers it: an item is as rare as its rarest part
    unsigned GetItemLevel() const { return m_itemLevel; }
    virtual bool IsComplete() const { return true; }
    virtual bool IsOfInterest() const { return !m_cannotPickUp && m_isPickupOk; }  // it may be picked up
    virtual bool CanBePlacedInTransferStash() const { return !m_isSoulbound; }
    bool CannotPickUp() const { return m_cannotPickUp; }
    bool CannotPickUpMultiple() const { return m_cannotPickUpMultiple; }
    bool IsPickupOk() const { return m_isPickupOk; }
    void SetPickupOk(bool ok) { m_isPickupOk = ok; }
    bool ShouldPreventEasyDrops() const { return m_preventEasyDrops; }
    bool IsSoulbound() const { return m_isSoulbound; }  // it never goes to another character
    void SetSoulbound(bool soulbound) { m_isSoulbound = soulbound; }
    bool IsSoulboundInDBR() const { return m_isSoulboundInRecord; }
    bool IsUntradeable() const { return m_isUntradeable; }
    void SetUntradeable(bool untradeable) { m_isUntradeable = untradeable; }
    bool IsUntradeableInDBR() const { return m_isUntradeableInRecord; }
    Character_Gender GetGender() const { return m_gender; }  // of whom its picture is made for
    void SetGender(Character_Gender gender) { m_gender = gender; }
    ItemHookPack& GetItemHooks() { return m_hooks; }
    // Whoever wears it next gets its skills anew, not those that they had of it before.
    bool IgnoreItemSkillCache() const { return m_ignoresItemSkillCache; }
    void SetIgnoreItemSkillCache(bool ignore) { m_ignoresItemSkillCache = ignore; }
    bool ResolveEquationVariable(const char* name, float& value) const override;

    // --- Stacks -----------------------------------------------------------------------------------------------------
    virtual bool IncrementStack(unsigned count, unsigned& overflow);
    virtual bool DecrementStack(unsigned count);  // false: it doesn't stack
    virtual bool IsStackFull() const;
    virtual unsigned GetMaxStackSize() const;
    virtual unsigned GetStackSize() const { return m_record.stackSize; }
    virtual void SetStackSize(unsigned size) { ChangeRecord().stackSize = size; }

    // --- Requirements and price -------------------------------------------------------------------------------------
    virtual unsigned GetLevelRequirement() const { return m_levelRequirement; }
    virtual unsigned GetStrengthRequirement() const { return m_strengthRequirement; }
    virtual unsigned GetDexterityRequirement() const { return m_dexterityRequirement; }
    virtual unsigned GetIntelligenceRequirement() const { return m_intelligenceRequirement; }
    virtual bool AreRequirementsMet(const Character*) const;  // without a character only what nobody needs is met
    bool IsItemAvailable(const Character*, unsigned strength, unsigned dexterity, unsigned intelligence) const;
    static bool MeetsRequirements(float current, unsigned required, float reductionPercent);
    static void GenerateRequirementText(float current, unsigned required, float reductionPercent, const char* name,
                                        std::vector<GameTextLine>&);

    int GetBaseItemCost() const { return m_itemCosts.empty() ? 0 : m_itemCosts.front(); }
    virtual unsigned GetItemCost(bool withStack) const;
    virtual void DumpCostAttributes() const;  // to the log
    virtual float GetTotalAttrCostCount() const { return 0; }

    // --- Texts and pictures -----------------------------------------------------------------------------------------
    std::wstring GetGameDescription(bool noColour, bool) const override;  // its name
    virtual void GetFullItemDescription(std::wstring& out) const;
    virtual void GetUIGameDescription(std::vector<GameTextLine>&) const;          // the name in a tooltip
    virtual void GetUIDisplayText(const Character*, std::vector<GameTextLine>&);  // the whole tooltip
    virtual void GetUIRequirementText(const Character*, std::vector<GameTextLine>&) const;
    virtual std::string GetHintTag() const { return "tagCraftingItemType04"; }
    static std::string GetItemTypeTag(Item_Type);
    const std::string& GetItemTextTag() const { return m_textTag; }
    virtual GraphicsTexture* GetBitmap() const { return nullptr; }  // its picture in bags; null: none
    virtual void GetBitmapName(std::string& /*out*/) const {}
    virtual GraphicsTexture* GetUIBitmapOverlay() const { return nullptr; }
    virtual void GetUIBitmapText(std::wstring& out) const;  // the number on a stack
    virtual void GetRolloverSize(float& /*width*/, float& /*height*/) const {}

    // What tooltips leave out or add.
    virtual void SuppressTextDirections(bool suppress) { m_suppressesTextDirections = suppress; }
    bool AreTextDirectionsSuppressed() const { return m_suppressesTextDirections; }
    bool ShowsDirections() const { return !IsInWorld() && !m_suppressesTextDirections; }  // on how to use it
    void SetCraftedRandom(bool random) { m_isCraftedRandom = random; }  // it will have more when it is made
    void SetCraftingDisplay(bool display) { m_isCraftingDisplay = display; }
    bool GetCraftingDisplay() const { return m_isCraftingDisplay; }
    void ShowHideTooltip(bool show) { m_showsHideTooltip = show; }
    // What a weapon's damage is compared with, and from which window.
    virtual void SetEquippedItems(const std::vector<unsigned>& /*itemIds*/, const std::string& /*tag*/, bool) {}
    virtual void SetFocusThisFrame(bool) {}

    // --- What it adds to whoever wears it ---------------------------------------------------------------------------
    virtual void GetCharAttributes(CharAttributeAccumulator&) const {}
    virtual void GetSkillAttributes(SkillAttributeAccumulator&) const {}
    virtual void GetOffensiveDamageAttributes(CombatAttributeAccumulator&, float /*scale*/) const {}
    virtual void GetOffensiveModifierAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetRetaliationAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetDefenseAttributes(CombatAttributeAccumulator&) const {}
    virtual void GetConversionAttributes(ConversionAttributeAccumulator&) const {}
    virtual void ContributeRacialBonusDamage(const std::vector<std::string>& /*races*/, RacialBonus_Damage&,
                                             float /*scale*/) const {}
    virtual void ContributeRacialBonusDefense(const std::vector<std::string>& /*races*/, RacialBonus_Defense&) const {}

    // --- In somebody's hands ----------------------------------------------------------------------------------------
    // The first moves it, the second uses it. Null: there is no such mode.
    virtual std::unique_ptr<CursorHandler> CreatePrimaryCursorHandler(const Character*);
    virtual std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*);
    virtual void AttachItem(Character*, const std::string& attachPoint);  // without a point it hides
    virtual void DetachItem(Character*);
    Character* GetCharacter() const;  // who wears it, or null
    // Into whose inventory it came last; 0: nobody's. It may have left again.
    unsigned GetLastCarrierId() const { return m_lastCarrierId; }
    void SetLastCarrierId(unsigned characterId) { m_lastCarrierId = characterId; }
    // The command that destroys it is sent. Until that runs the item exists, but what it was is elsewhere already: on a
    // stack, on the ground, in a stash.
    bool IsRemovalPending() const { return m_isRemovalPending; }
    void SetRemovalPending() { m_isRemovalPending = true; }
    virtual unsigned GetParentItem() const { return 0; }  // the equipment that it is set into; 0: none
    virtual void OnPickup(Character*);
    virtual void OnDropped(Character*) {}
    virtual void Use(Character*) {}
    virtual bool AllowUse(bool& consumed) const;  // consumed: nothing is left of it afterwards

    // --- In the world -----------------------------------------------------------------------------------------------
    // The only one who sees it; 0: everybody does.
    unsigned GetVisiblePlayer() const { return m_record.visiblePlayerId; }
    void SetVisiblePlayer(unsigned playerId);
    bool CheckPlayerVisibility() const;  // whether this machine's player sees it
    const WorldVec3& GetAltPickUpLocation() const { return m_altPickUpLocation; }  // where it was dropped
    void SetAltPickUpLocation(const WorldVec3& location) { m_altPickUpLocation = location; }
    void ClearAltPickUpLocation() { m_altPickUpLocation = {}; }
    virtual void PlayDropSound() { m_dropSound.Play(); }
    virtual void PlayDropSoundWorld(unsigned surface);
    virtual void SetDropSoundToPlay() { m_hasDropSoundToPlay = true; }  // when it hits the ground
    void Dissolve(bool destroyAfter);

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void OnDestroy() override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>& out) override;
    void CollisionCallback(const CollisionData&) override;
    void AnimationCallback(int /*channel*/, const Name& /*event*/) override {}
    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsUpdate(PhysicsSystem2*) override;
    void PhysicsPost(PhysicsSystem2*) override;
    bool ShouldServerSpawn(int host) const override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    CollisionType GetCollisionType() const override { return kCollideItem; }
    bool OccludesPathing() const override { return false; }
    bool IncludeInMinimap() const override;
    bool GetShouldRenderAcrossPortals() const override { return true; }
    bool IsDescriptionVisible() const override { return true; }

protected:
    virtual std::wstring GetNameText() const;  // without its colour

    // Parts of tooltips.
    void AppendNameAndText(GameTextClass textStyle, std::vector<GameTextLine>&) const;
    void AppendSoulbound(std::vector<GameTextLine>&) const;                    // if it is
    void AppendDirections(const char* tag, std::vector<GameTextLine>&) const;  // how to use it, unless it lies around

    ItemReplicaInfo& ChangeRecord() {
        ++m_recordRevision;
        return m_record;
    }
    void NotifyWearer() const;  // that the item gives other attributes now
    void LoadRequirements(const LoadTable&);
    void SetItemClassification(ItemClassification classification) { m_classification = classification; }
    void SetItemAnimation(const std::string& name) { m_animationName = name; }  // that it plays while nobody wears it
    void ResetItemClassification(const LoadTable& record);                      // to that record's alone
    const std::vector<int>& GetItemCosts() const { return m_itemCosts; }
    float GetItemCostScale() const { return m_itemCostScalePercent; }
    unsigned GetCostWithPetBonuses(int cost, std::initializer_list<const PetBonus*>) const;  // null ones don't count
    bool IsCraftedRandom() const { return m_isCraftedRandom; }
    bool ShowsHideTooltip() const { return m_showsHideTooltip; }

    unsigned m_strengthRequirement = 0, m_dexterityRequirement = 0, m_intelligenceRequirement = 0;
    unsigned m_levelRequirement = 0;

private:
    // What came over the network and isn't applied yet.
    struct Arrival {
        ItemReplicaInfo record;
        WorldVec3 altPickUpLocation;
    };

    void UpdateVisibility();
    void PlayItemAnimation();
    void PickSparkleTime();
    void Sparkle();
    void UpdateDissolve(int elapsedMs);

    ItemReplicaInfo m_record;
    unsigned m_recordRevision = 0;
    std::unique_ptr<Arrival> m_arrival;
    ItemHookPack m_hooks;
    QuestMapMarker m_questMapMarker;

    std::string m_textTag;
    std::vector<int> m_itemCosts;
    float m_itemCostScalePercent = 0;
    ItemClassification m_classification{};
    Character_Gender m_gender{};
    unsigned m_itemLevel = 0;
    unsigned m_maxStackSize = 0;  // 0: the game's

    bool m_isInitialized = false;
    bool m_cannotPickUp = true, m_cannotPickUpMultiple = false;
    bool m_isPickupOk = true;
    bool m_isRemovalPending = false;
    bool m_preventEasyDrops = false;
    bool m_isSoulbound = false, m_isSoulboundInRecord = false;
    bool m_isUntradeable = false, m_isUntradeableInRecord = false;
    bool m_ignoresItemSkillCache = false;
    bool m_suppressesTextDirections = false;
    bool m_isCraftedRandom = false, m_isCraftingDisplay = false, m_showsHideTooltip = false;

    unsigned m_holderId = 0, m_lastCarrierId = 0;
    WorldVec3 m_altPickUpLocation;
    std::string m_animationName;
    GraphicsAnim* m_animation = nullptr;
    InterfaceSound m_dropSound, m_dropSound3D, m_dropSoundWater;
    bool m_hasDropSoundToPlay = true;
    bool m_isVisibilityUnchecked = false, m_isHiddenUntilChecked = false;
    int m_sparkleTimeLeft = 0;  // ms
    unsigned m_sparkleId = 0;
    int m_dissolveTimeLeft = -1;  // ms, of a broken one
    bool m_isDestroyedWhenDissolved = false;
};

// The item of that id, for whoever counts, takes, stacks, uses or saves it. Null: there is none, its removal is
// pending, or it is a part of some equipment now.
Item* GetLiveItem(unsigned itemId);

}  // namespace GAME
