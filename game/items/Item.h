#pragma once

#include <atomic>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "engine/scripting/HookPack.h"
#include "engine/world/Actor.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/InterfaceSound.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/items/ItemTypes.h"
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
enum class Market_TypeEnum : int;
struct GameTextLine;
struct RacialBonus_Damage;
struct RacialBonus_Defense;

// The scripts that run when an item is picked up or dropped.
class ItemHookPack : public HookPack {
public:
    enum Slot : unsigned { kOnPickUp = 0, kOnDrop = 1, kNumSlots };
    ItemHookPack() : HookPack(kNumSlots) {}

protected:
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;
};

// Base of everything that can be carried. It is created from an `ItemReplicaInfo`, which it keeps, and is either in the
// world, in an inventory, or attached to its wearer. Others hold it by id. The loot worker creates items too.
class Item : public Actor, public EquationAlgebraResolver {
    GAME_CLASS(Item)
public:
    Item();
    ~Item() override;

    static Item* CreateItem(const ItemReplicaInfo&);  // null if the info doesn't describe a valid item
    Item* CreateCopy() const;                         // an identical item with a new id

    // --- Replica info ------------------------------------------------------------------------------------------------
    void SetItemReplicaInfo(const ItemReplicaInfo&);  // keeps the item's id and record name; applied by InitializeItem
    const ItemReplicaInfo& GetRecord() const { return m_record; }
    unsigned GetRecordRevision() const { return m_recordRevision; }  // rises with each change of its make
    // Rises whenever any item on this machine changes its make, enters an inventory, or becomes or ceases to be what
    // `GetLiveItem` finds.
    static unsigned GetChangeCount() { return s_changeCount; }
    static void NoteChange() { ++s_changeCount; }
    virtual void GetItemReplicaInfo(ItemReplicaInfo& out) const { out = m_record; }
    virtual void UpdateReplicaInfo() {}  // call after a socketed item has changed
    virtual void InitializeItem();       // applies the replica info; subclasses roll their attributes here
    bool IsInitialized() const { return m_isInitialized; }
    virtual void RandomizeItem();  // gives a new seed to an uninitialized item, such as one placed in a level

    // --- Type and properties -----------------------------------------------------------------------------------------
    virtual Item_Type GetItemType() const { return {}; }
    virtual Market_TypeEnum GetItemMarketType() const;
    virtual EquipmentHandTypes GetRightHandType() const { return {}; }
    virtual EquipmentHandTypes GetLeftHandType() const { return {}; }
    virtual ItemClassification GetItemClassification() const { return m_classification; }
    void SetItemClassification(const LoadTable& record);  // never lowers it: an item is as rare as its rarest part
    unsigned GetItemLevel() const { return m_itemLevel; }
    virtual bool IsComplete() const { return true; }
    virtual bool IsOfInterest() const { return !m_cannotPickUp && m_isPickupOk; }  // true: it can be picked up
    virtual bool CanBePlacedInTransferStash() const { return !m_isSoulbound; }
    bool CannotPickUp() const { return m_cannotPickUp; }
    bool CannotPickUpMultiple() const { return m_cannotPickUpMultiple; }
    bool IsPickupOk() const { return m_isPickupOk; }
    void SetPickupOk(bool ok) { m_isPickupOk = ok; }
    // On a server: a guest has picked it up, and its machine hasn't reported yet that it carries the item.
    bool IsOnItsWay() const { return m_isOnItsWay; }
    void SetOnItsWay(bool isOnItsWay) { m_isOnItsWay = isOnItsWay; }
    bool ShouldPreventEasyDrops() const { return m_preventEasyDrops; }
    bool IsSoulbound() const { return m_isSoulbound; }  // it never goes to another character
    void SetSoulbound(bool soulbound) { m_isSoulbound = soulbound; }
    bool IsSoulboundInDBR() const { return m_isSoulboundInRecord; }
    bool IsUntradeable() const { return m_isUntradeable; }
    void SetUntradeable(bool untradeable) { m_isUntradeable = untradeable; }
    bool IsUntradeableInDBR() const { return m_isUntradeableInRecord; }
    Character_Gender GetGender() const { return m_gender; }  // the gender that its bitmap is made for
    void SetGender(Character_Gender gender) { m_gender = gender; }
    ItemHookPack& GetItemHooks() { return m_hooks; }
    // True: the next wearer gets the item's skills fresh, instead of the ones cached from wearing it before.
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
    // With a null character, true only if there are no requirements.
    virtual bool AreRequirementsMet(const Character*) const;
    bool IsItemAvailable(const Character*, unsigned strength, unsigned dexterity, unsigned intelligence) const;
    static bool MeetsRequirements(float current, unsigned required, float reductionPercent);
    static void GenerateRequirementText(float current, unsigned required, float reductionPercent, const char* name,
                                        std::vector<GameTextLine>&);

    int GetBaseItemCost() const { return m_itemCosts.empty() ? 0 : m_itemCosts.front(); }
    virtual unsigned GetItemCost(bool withStack) const;
    virtual void DumpCostAttributes() const;  // to the log
    virtual float GetTotalAttrCostCount() const { return 0; }

    // --- Texts and bitmaps -------------------------------------------------------------------------------------------
    std::wstring GetGameDescription(bool noColour, bool) const override;  // the item's name
    virtual void GetFullItemDescription(std::wstring& out) const;
    virtual void GetUIGameDescription(std::vector<GameTextLine>&) const;          // the name in a tooltip
    virtual void GetUIDisplayText(const Character*, std::vector<GameTextLine>&);  // the whole tooltip
    virtual void GetUIRequirementText(const Character*, std::vector<GameTextLine>&) const;
    virtual std::string GetHintTag() const { return "tagCraftingItemType04"; }
    static std::string GetItemTypeTag(Item_Type);
    const std::string& GetItemTextTag() const { return m_textTag; }
    virtual GraphicsTexture* GetBitmap() const { return nullptr; }  // the inventory bitmap; null: none
    virtual void GetBitmapName(std::string& /*out*/) const {}
    virtual GraphicsTexture* GetUIBitmapOverlay() const { return nullptr; }
    virtual void GetUIBitmapText(std::wstring& out) const;  // the number on a stack
    virtual void GetRolloverSize(float& /*width*/, float& /*height*/) const {}

    // These decide what tooltips leave out or add.
    virtual void SuppressTextDirections(bool suppress) { m_suppressesTextDirections = suppress; }
    bool AreTextDirectionsSuppressed() const { return m_suppressesTextDirections; }
    bool ShowsDirections() const { return !IsInWorld() && !m_suppressesTextDirections; }  // directions for use
    void SetCraftedRandom(bool random) { m_isCraftedRandom = random; }  // a preview: crafting adds random bonuses
    void SetCraftingDisplay(bool display) { m_isCraftingDisplay = display; }
    bool GetCraftingDisplay() const { return m_isCraftingDisplay; }
    void ShowHideTooltip(bool show) { m_showsHideTooltip = show; }
    // The equipped items that a weapon's tooltip compares its damage with. With an empty tag no comparison is shown.
    virtual void SetEquippedItems(const std::vector<unsigned>& /*itemIds*/, const std::string& /*tag*/, bool) {}
    virtual void SetFocusThisFrame(bool) {}

    // --- Attributes given to the wearer ------------------------------------------------------------------------------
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

    // --- Carrying, wearing and using ---------------------------------------------------------------------------------
    // The primary handler moves the item, the secondary one uses it. Null: the item has no such mode.
    virtual std::unique_ptr<CursorHandler> CreatePrimaryCursorHandler(const Character*);
    virtual std::unique_ptr<CursorHandler> CreateSecondaryCursorHandler(const Character*);
    virtual void AttachItem(Character*, const std::string& attachPoint);  // hidden if the attach point is empty
    virtual void DetachItem(Character*);
    Character* GetCharacter() const;  // the wearer, or null
    // The character whose inventory it last entered, or 0. It may have left again.
    unsigned GetLastCarrierId() const { return m_lastCarrierId; }
    void SetLastCarrierId(unsigned characterId) { m_lastCarrierId = characterId; }
    // True once the command that destroys the item has been sent. The item exists until that runs, but its contents
    // have already moved: to a stack, the ground or a stash.
    bool IsRemovalPending() const { return m_isRemovalPending; }
    void SetRemovalPending() {
        NoteChange();
        m_isRemovalPending = true;
    }
    virtual unsigned GetParentItem() const { return 0; }  // the equipment that it is socketed in; 0: none
    virtual void OnPickup(Character*);
    virtual void OnDropped(Character*) {}
    virtual void Use(Character*) {}
    virtual bool AllowUse(bool& consumed) const;  // `consumed`: the use takes the last unit

    // --- In the world -----------------------------------------------------------------------------------------------
    // The only player who can see the item; 0: all can.
    unsigned GetVisiblePlayer() const { return m_record.visiblePlayerId; }
    void SetVisiblePlayer(unsigned playerId);
    bool CheckPlayerVisibility() const;  // whether this machine's player sees it
    const WorldVec3& GetAltPickUpLocation() const { return m_altPickUpLocation; }  // where it was dropped
    void SetAltPickUpLocation(const WorldVec3& location) { m_altPickUpLocation = location; }
    void ClearAltPickUpLocation() { m_altPickUpLocation = {}; }
    virtual void PlayDropSound() { m_dropSound.Play(); }
    virtual void PlayDropSoundWorld(unsigned surface);
    virtual void SetDropSoundToPlay() { m_hasDropSoundToPlay = true; }  // when it hits the ground
    void NoteLanding();  // on a client, whom the server has told where the drop has hit the ground or the water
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
    void AppendSoulbound(std::vector<GameTextLine>&) const;                    // only if the item is soulbound
    void AppendDirections(const char* tag, std::vector<GameTextLine>&) const;  // directions for use, if ShowsDirections

    ItemReplicaInfo& ChangeRecord() {
        NoteChange();
        ++m_recordRevision;
        return m_record;
    }
    void NotifyWearer() const;  // tells the wearer that the item's attributes have changed
    void LoadRequirements(const LoadTable&);
    void SetItemClassification(ItemClassification classification) { m_classification = classification; }
    void SetItemAnimation(const std::string& name) { m_animationName = name; }  // played while it isn't worn
    void ResetItemClassification(const LoadTable& record);                      // to that record's classification alone
    const std::vector<int>& GetItemCosts() const { return m_itemCosts; }
    float GetItemCostScale() const { return m_itemCostScalePercent; }
    unsigned GetCostWithPetBonuses(int cost, std::initializer_list<const PetBonus*>) const;  // skips null bonuses
    bool IsCraftedRandom() const { return m_isCraftedRandom; }
    bool ShowsHideTooltip() const { return m_showsHideTooltip; }

    unsigned m_strengthRequirement = 0, m_dexterityRequirement = 0, m_intelligenceRequirement = 0;
    unsigned m_levelRequirement = 0;

private:
    // Replicated data that hasn't been applied yet.
    struct Arrival {
        ItemReplicaInfo record;
        WorldVec3 altPickUpLocation;
    };

    void UpdateVisibility();
    void PlayItemAnimation();
    void PickSparkleTime();
    void Sparkle();
    void UpdateDissolve(int elapsedMs);

    static std::atomic<unsigned> s_changeCount;  // the loot worker makes items, too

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
    unsigned m_maxStackSize = 0;  // 0: the game's default

    bool m_isInitialized = false;
    bool m_cannotPickUp = true, m_cannotPickUpMultiple = false;
    bool m_isPickupOk = true, m_isOnItsWay = false;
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
    int m_dissolveTimeLeft = -1;  // ms, for a broken item
    bool m_isDestroyedWhenDissolved = false;
};

// The item with that id, for code that counts, takes, stacks, uses or saves it. Null if it doesn't exist, its removal
// is pending, or it is socketed in equipment.
Item* GetLiveItem(unsigned itemId);

}  // namespace GAME
