#pragma once

#include "game/inventory/EquipmentTypes.h"
#include "game/inventory/hotslots/HotSlotOption.h"

namespace GAME {

class Skill;

// One of the player's skills, learned or granted by an item. With the id 0 it holds none, and stays on the bar.
class HotSlotOptionSkill : public HotSlotOption {
public:
    explicit HotSlotOptionSkill(unsigned skillId) : HotSlotOption(SLOT_TYPE::Skill) { SetSkillId(skillId); }
    explicit HotSlotOptionSkill(const HotSlotOption* source);  // from another class, copies only player and type

    void SetSkillId(unsigned skillId);
    unsigned GetSkillId() const override { return m_skillId; }
    std::string GetSkillRecord() const;  // empty when there is no such skill

    ValidationResult Validate() const override;
    void Activate(bool targetingOnly, bool preventMovement, bool& needsTarget, bool& activated) override;
    bool IsRepeatable() const override;

    HotSlotOptionStatus GetStatus() const override;
    float GetCooldownCompletion() const override;
    const char* GetBitmapNameUp() const override;
    const char* GetBitmapNameDown() const override;
    void GetRolloverText(std::vector<GameTextLine>&) const override;
    void GetDisplayName(std::wstring& out, bool withEquipLocation) const override;

    void StreamProperties(IOStream*) override;
    void ReadProperties(CheckedReader&) override;
    void WriteProperties(CheckedWriter&) const override;
    // Finds a saved skill among the player's skills; `skillId` is 0 if there is none.
    void ResolveSkillId(const std::string& skillName, unsigned& skillId, bool isItemSkill, const std::string& itemName,
                        EquipmentCtrlLocation, bool inAlternateSet) const;

private:
    struct SavedSkill;

    bool HasSameContent(const HotSlotOption& other) const override { return other.GetSkillId() == m_skillId; }
    Skill* GetSkill() const;
    bool UseOnSelf(ControllerPlayer&) const;
    bool UseAimed(ControllerPlayer&, const Skill&, bool preventMovement) const;
    SavedSkill Describe() const;
    void Restore(const SavedSkill&);

    unsigned m_skillId = 0;
    bool m_isItemSkill = false;
};

}  // namespace GAME
