#pragma once

#include <string>

#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/inventory/EquipmentCtrl.h"

namespace GAME {

class Item;
enum class EquipLocations : int;
struct CleanseShrineConfigInfo;
struct CreateArtifactConfigInfo;
struct EnchanterTinkerConfigInfo;

// Keeps a character's equipment in line with the requirements that it meets, and turns requests for the character into
// commands, which take effect on the authoritative machine.
class ControllerCharacter : public ControllerBaseCharacter {
    GAME_CLASS(ControllerCharacter)
public:
    void InitialUpdate() override;
    void AddToFootprint(Footprint&) const override;
    void Update(int elapsedMs) override;
    void PickupItem(unsigned itemId) override;
    void Teleport(const WorldCoords&) override;

    virtual void LoadLootFromActor(Character&, const LoadTable&) {}
    virtual Item* CreateItemInInventory(const std::string& record);  // null when the record makes no item

    // --- Equipment ---------------------------------------------------------------------------------------------------
    EquipmentCtrl& GetEquipmentCtrl() { return m_equipment; }
    void SetIgnoreEquipmentRequirements(bool ignore) { m_equipment.SetIgnoreRequirements(ignore); }
    void AllowDualWieldWeapons(bool allow);
    // The weapon sets are switched as soon as no attack is running.
    void SetAlternateEquipment(bool alternate) { m_wantsAlternate = alternate; }
    bool WantsOtherWeapons() const { return m_equipment.GetIsAlternate() != m_wantsAlternate; }
    void SwitchWeapons();                                                        // if that is wanted and possible now
    bool GetAlternateEquipment() const { return m_equipment.GetIsAlternate(); }  // the set in hand
    void SendEquipAttachAction(unsigned itemId, EquipLocations);
    void SendEquipDetachAction(unsigned itemId);
    bool IsChangingEquipment() const;  // the commands that these send still wait, and will end any attack

    // --- Inventory: item 0 is ignored --------------------------------------------------------------------------------
    void SendAddItemToInventory(unsigned itemId);
    void SendRemoveItemFromInventory(unsigned itemId);
    void SendDropItemRandom(unsigned itemId);  // somewhere around the character

    // --- Attributes: the first three pairs spend a modifier point and give it back -----------------------------------
    void IncrementCharacterStrength();
    void DecrementCharacterStrength();
    void IncrementCharacterDexterity();
    void DecrementCharacterDexterity();
    void IncrementCharacterIntelligence();
    void DecrementCharacterIntelligence();
    void IncrementCharacterLife() { IncrementCharacterLife(0); }  // by the step of its level record
    void IncrementCharacterLife(int amount);
    void DecrementCharacterLife();
    void IncrementCharacterMana() { IncrementCharacterMana(0); }
    void IncrementCharacterMana(int amount);
    void DecrementCharacterMana();

    // --- Town services -----------------------------------------------------------------------------------------------
    void SendCreateArtifactCmd(const CreateArtifactConfigInfo&);
    void SendEnchanterRecoveryCmd(unsigned itemId, unsigned recoveredId, bool recoverRelic, bool removeEnchantment);
    void SendEnchanterDismantleCmd(unsigned itemId, unsigned quantity, unsigned bonusItemId, unsigned cost);
    void SendEnchanterTinkerCmd(const EnchanterTinkerConfigInfo&);
    void SendEnchanterTinkerCmd(unsigned itemId, const std::string& bonusTable, unsigned cost);
    void SendCleanseShrineCmd(const CleanseShrineConfigInfo&);

    void SendPositionUpdate(int /*elapsedMs*/) {}  // each machine's navigation moves the character

private:
    void SpendModifierPoint();
    void ReturnModifierPoint();
    bool MayChangeWeapons() const;

    EquipmentCtrl m_equipment;
    static constexpr int kRefreshMs = 250;
    int m_refreshMs = kRefreshMs;  // until the equipment is next checked; skills count from the first update on
    bool m_wantsAlternate = false;
    int m_equippedAt = -1;  // game time
};

}  // namespace GAME
