/*
 * Lets a slot of the bar hold one skill, known during play by an object id and in saves by its
 * record name and the item that grants it. Showing or using the skill starts with a fresh lookup
 * of the id, and a failed lookup gives empty texts, an unavailable status or no activation.
 * Activation passes the skill to the player's controller and reports back through two flags.
 * Saving goes through Describe and loading through Restore, which needs the player to be set
 * beforehand because it searches that player's skills.
 */
#include "game/inventory/hotslots/HotSlotOptionSkill.h"

#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/data/SavedFields.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/TextHelpers.h"
#include "game/items/Item.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

HotSlotOptionSkill::HotSlotOptionSkill(const HotSlotOption* source) {
    DeepCopy(source);
    const auto* option = dynamic_cast<const HotSlotOptionSkill*>(source);
    if (!option) return;
    m_skillId = option->m_skillId;
    m_isItemSkill = option->m_isItemSkill;
}

void HotSlotOptionSkill::SetSkillId(unsigned skillId) {
    m_skillId = skillId;
    // The lookup reads m_skillId, so the id has to be stored first. The item flag is kept in the
    // option because Validate needs it even when the skill object is gone and can't be asked.
    const Skill* skill = GetSkill();
    m_isItemSkill = skill && skill->IsItemSkill();
}

Skill* HotSlotOptionSkill::GetSkill() const { return ObjectManager::GetObject<Skill>(m_skillId); }

std::string HotSlotOptionSkill::GetSkillRecord() const {
    const Skill* skill = GetSkill();
    return skill ? skill->GetObjectName() : "";
}

// Id 0 is a valid, empty option. An item skill is not removed here: at level 0 it asks the bar for
// the same skill from another item, and otherwise it stays, even with its object missing. A
// learned skill must be usable by the player; without a player it is invalid and the bar drops it.
HotSlotOption::ValidationResult HotSlotOptionSkill::Validate() const {
    if (m_skillId == 0) return ValidationResult::Valid;
    if (m_isItemSkill) {
        const Skill* skill = GetSkill();
        return skill && skill->GetCurrentLevel() == 0 ? ValidationResult::Rebind : ValidationResult::Valid;
    }
    const bool isKnown = GetPlayer() && GetPlayer()->GetSkillManager().IsSkillValidForUse(m_skillId, /*force=*/true);
    return isKnown ? ValidationResult::Valid : ValidationResult::Invalid;
}

// --- Using it --------------------------------------------------------------------------------------------------------

void HotSlotOptionSkill::Activate(bool targetingOnly, bool preventMovement, bool& needsTarget, bool& activated) {
    needsTarget = activated = false;
    const Skill* skill = GetSkill();
    if (!skill) return;
    ControllerPlayer* controller = GetController();
    // These two types need no aim, so they are used at once even when the caller wants targeting
    // only. For the other types such a call just reports that a target is needed, and using them
    // takes a call with targetingOnly false.
    if (skill->GetSkillType() == Skill_Type::Untargeted || skill->GetSkillType() == Skill_Type::Instant) {
        activated = controller && UseOnSelf(*controller);
    } else if (targetingOnly) {
        needsTarget = true;
    } else {
        activated = controller && UseAimed(*controller, *skill, preventMovement);
    }
}

bool HotSlotOptionSkill::UseOnSelf(ControllerPlayer& controller) const {
    const Player* player = GetPlayer();
    unsigned targetId = player->GetObjectId();
    controller.SetCommandRepeated(false);
    return controller.SendSkillAction(player, /*standStill=*/true, /*second=*/false, m_skillId, player->GetCoords(),
                                      targetId);
}

// A gamepad has no pointer: without a target it aims along the stick, as far as the skill reaches.
bool HotSlotOptionSkill::UseAimed(ControllerPlayer& controller, const Skill& skill, bool preventMovement) const {
    unsigned targetId = 0;
    WorldVec3 place;
    controller.GetMouseRepeatData(targetId, place);
    if (gGameEngine->GetInputMode() != 0 && targetId == 0) {
        place = GetPlayer()->GetCoords();
        place.Translate(controller.GetControllerDirection() * skill.GetRange());
    }
    // Without a region there is no place to aim at. Returning false sends no command, and the bar
    // then gives the option no activation delay.
    if (!place.GetRegion()) return false;
    controller.SetCommandRepeated(false);
    return controller.SendSkillAction(GetPlayer(), preventMovement, /*second=*/false, m_skillId, place, targetId);
}

bool HotSlotOptionSkill::IsRepeatable() const {
    const Skill* skill = GetSkill();
    return skill && skill->IsRepeatable();
}

// --- What the interface shows ----------------------------------------------------------------------------------------

HotSlotOptionStatus HotSlotOptionSkill::GetStatus() const {
    const Skill* skill = GetSkill();
    if (!skill) return HotSlotOptionStatus::Unavailable;
    switch (skill->GetReason()) {
        case Skill_UseQuery::Available:
            return HotSlotOptionStatus::Ready;
        case Skill_UseQuery::CoolingDown:
            return HotSlotOptionStatus::CoolingDown;
        case Skill_UseQuery::NotEnoughMana:
            return HotSlotOptionStatus::NotEnoughMana;
        case Skill_UseQuery::WrongWeapon:
            return HotSlotOptionStatus::WrongWeapon;
        default:
            return HotSlotOptionStatus::Unavailable;
    }
}

float HotSlotOptionSkill::GetCooldownCompletion() const {
    const Skill* skill = GetSkill();
    if (!skill) return 0;
    const int totalMs = skill->GetCooldownTotal();
    // A skill without a cooldown counts as fully recovered, 1, while a missing skill gives 0.
    return totalMs < 1 ? 1 : GetShareElapsed(skill->GetCooldownRemaining(), totalMs);
}

const char* HotSlotOptionSkill::GetBitmapNameUp() const {
    const Skill* skill = GetSkill();
    return skill ? gGameEngine->GetSkillResource(skill->GetResourceName())->GetUpBitmapName().c_str() : "";
}

const char* HotSlotOptionSkill::GetBitmapNameDown() const {
    const Skill* skill = GetSkill();
    return skill ? gGameEngine->GetSkillResource(skill->GetResourceName())->GetDownBitmapName().c_str() : "";
}

void HotSlotOptionSkill::GetRolloverText(std::vector<GameTextLine>& lines) const {
    Skill* skill = GetSkill();
    if (!skill) return;
    skill->SetHotBarView(true);
    GameEngine::GenerateUISkillInfo(skill, lines);
    skill->SetHotBarView(false);  // the skill window describes the same skill
}

void HotSlotOptionSkill::GetDisplayName(std::wstring& out, bool withEquipLocation) const {
    const Skill* skill = GetSkill();
    out = skill ? TrimBracedText(skill->CreateUISkillName(withEquipLocation)) : L"";
}

// --- Saves -----------------------------------------------------------------------------------------------------------

// Object ids don't outlast a session. Two worn items can grant the same skill, so the item and its slot are saved too.
struct HotSlotOptionSkill::SavedSkill {
    // The top bit marks the alternate set and the other bits hold the location, so location 5 in
    // the alternate set is saved as 0x80000005.
    static constexpr unsigned kInAlternateSet = 0x80000000;

    std::string skillName;
    bool isItemSkill = false;
    std::string itemName;            // empty: no item grants it
    unsigned itemEquipLocation = 0;  // an EquipmentCtrlLocation, with the bit of the alternate weapon set
};

// Fills in what can be found and leaves the rest at its defaults. The item flag comes from the
// skill itself, not from m_isItemSkill, so a missing skill is saved with an empty name and no item
// flag.
HotSlotOptionSkill::SavedSkill HotSlotOptionSkill::Describe() const {
    const Skill* skill = GetSkill();
    SavedSkill saved{.skillName = GetSkillRecord(), .isItemSkill = skill && skill->IsItemSkill()};
    const Item* item = saved.isItemSkill ? ObjectManager::GetObject<Item>(skill->GetItemSkillItemId()) : nullptr;
    if (!item) return saved;
    saved.itemName = item->GetObjectName();

    const Player* wearer = gGameEngine->GetMainPlayer();
    auto* controller = wearer ? wearer->GetControllerAs<ControllerPlayer>() : nullptr;
    if (!controller) return saved;
    bool inAlternateSet = false;
    // This call also sets inAlternateSet, so it has to be finished before the flag is tested.
    // Inside one expression the order of the two would be unspecified.
    const auto location = controller->GetEquipmentCtrl().GetEquippedLocation(item->GetObjectId(), inAlternateSet);
    saved.itemEquipLocation = static_cast<unsigned>(location) | (inAlternateSet ? SavedSkill::kInAlternateSet : 0);
    return saved;
}

// Splits the saved number again: 0x80000005 becomes location 5 with the alternate set true. The
// item flag is taken from the save and not from the skill found, so it holds even if the search
// leaves the id at 0. Validate then keeps the option as an empty one.
void HotSlotOptionSkill::Restore(const SavedSkill& saved) {
    const auto location = static_cast<EquipmentCtrlLocation>(saved.itemEquipLocation & ~SavedSkill::kInAlternateSet);
    const bool inAlternateSet = (saved.itemEquipLocation & SavedSkill::kInAlternateSet) != 0;
    m_isItemSkill = saved.isItemSkill;
    ResolveSkillId(saved.skillName, m_skillId, saved.isItemSkill, saved.itemName, location, inAlternateSet);
}

void HotSlotOptionSkill::ResolveSkillId(const std::string& skillName, unsigned& skillId, bool isItemSkill,
                                        const std::string& itemName, EquipmentCtrlLocation location,
                                        bool inAlternateSet) const {
    // Cleared first so that a call without a player doesn't leave the old id in place; Restore
    // passes m_skillId itself.
    skillId = 0;
    if (!GetPlayer()) return;
    const SkillManager& skills = GetPlayer()->GetSkillManager();
    if (!isItemSkill) {
        skillId = skills.FindSkillId(skillName.c_str());
    } else {
        skills.ResolveItemSkillId(skillName, skillId, itemName, location, inAlternateSet);
    }
}

void HotSlotOptionSkill::StreamProperties(IOStream* stream) {
    HotSlotOption::StreamProperties(stream);
    SavedSkill saved = Describe();
    stream->Stream("skillName", saved.skillName);
    stream->Stream("isItemSkill", saved.isItemSkill);
    stream->Stream("itemName", saved.itemName);
    stream->Stream("itemEquipLocation", saved.itemEquipLocation);
    if (stream->IsReading()) Restore(saved);
}

// Fixes the order of the saved fields for reading and writing alike, so the two can't drift apart.
// Changing the order or the set of fields changes the save format.
template <class Saved, class Visit>
static void VisitSaved(Saved&& saved, Visit visit) {
    visit(saved.skillName, saved.isItemSkill, saved.itemName, saved.itemEquipLocation);
}

// The base class is not read here, because the bar has already taken the type from the stream to
// choose the class to create. If the read fails, the bar discards this option, so no check is
// needed here.
void HotSlotOptionSkill::ReadProperties(CheckedReader& reader) {
    SavedSkill saved;
    VisitSaved(saved, LoadFrom(reader));
    Restore(saved);
}

void HotSlotOptionSkill::WriteProperties(CheckedWriter& writer) const {
    HotSlotOption::WriteProperties(writer);
    VisitSaved(Describe(), SaveTo(writer));
}

}  // namespace GAME
