/*
 * Keeps the player's bar: fills, activates, checks and saves its slots. Options enter a slot
 * through SetHotSlot, which stores a copy or shares an equal option already on the bar, and which
 * first cancels the active option, a bare pointer into the slots. Activation marks an option as
 * active until it is used or cancelled. Update counts down to a periodic pass that drops invalid
 * options, refills the fixed slots and then moves skills of unequipped items to worn ones. The
 * player must be set before loading, since skill options search the player's skills as they are
 * read.
 */
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"

#include <algorithm>

#include "engine/data/CheckedStream.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/HotSlotOptionPotion.h"
#include "game/inventory/hotslots/HotSlotOptionScroll.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

constexpr int kActivationDelayMs = 500;
constexpr int kValidationIntervalMs = 250;
// No slot type may take this value: ReadProperties relies on MakeOption returning null for it.
constexpr uint32_t kEmptySlot = ~0u;  // saved in place of a type

// A slot that is filled for a new player. A skill in it is the weapon attack.
struct DefaultSlot {
    unsigned index;
    SLOT_TYPE type;
    bool isRefilled = false;  // whenever it is found empty
};
// IsInDefaultState compares the number of filled slots with the size of this table, so the indexes
// must be distinct and must not include the secondary button's slots, which it doesn't count.
constexpr DefaultSlot kDefaultSlots[] = {
    {8, SLOT_TYPE::HealthPotion},
    {9, SLOT_TYPE::ManaPotion},
    {PlayerHotSlotCtrl::kPrimarySlot, SLOT_TYPE::Skill, true},
    {PlayerHotSlotCtrl::kPrimarySlot + 1, SLOT_TYPE::Skill, true},
    {PlayerHotSlotCtrl::kHealthPotionSlot, SLOT_TYPE::HealthPotion, true},
    {PlayerHotSlotCtrl::kManaPotionSlot, SLOT_TYPE::ManaPotion, true},
    {26, SLOT_TYPE::Skill},
};

// The type that an option gets in that slot. Saves are read by this rule, so a potion slot must never hold anything
// else.
SLOT_TYPE GetTypeInSlot(unsigned index, SLOT_TYPE wanted) {
    if (index == PlayerHotSlotCtrl::kHealthPotionSlot) return SLOT_TYPE::HealthPotion;
    return index == PlayerHotSlotCtrl::kManaPotionSlot ? SLOT_TYPE::ManaPotion : wanted;
}

// Creates an option of the given type with the contents of `source`. Null for an unknown type.
std::shared_ptr<HotSlotOption> MakeOption(SLOT_TYPE type, const HotSlotOption* source = nullptr) {
    switch (type) {
        case SLOT_TYPE::Skill:
            return source ? std::make_shared<HotSlotOptionSkill>(source) : std::make_shared<HotSlotOptionSkill>(0u);
        case SLOT_TYPE::HealthPotion:
        case SLOT_TYPE::ManaPotion:
            return source ? std::make_shared<HotSlotOptionPotion>(source) : std::make_shared<HotSlotOptionPotion>(type);
        case SLOT_TYPE::Scroll:
            return source ? std::make_shared<HotSlotOptionScroll>(source) : std::make_shared<HotSlotOptionScroll>("");
        default:
            return nullptr;
    }
}

// Version 2 saves end with slot 22 and version 3 saves with slot 24. ReadProperties leaves the
// later slots empty, and the next validation refills the fixed ones among them.
unsigned GetNumSavedSlots(unsigned version) {
    return version == 2 ? 23 : version == 3 ? 25 : PlayerHotSlotCtrl::kNumSlots;
}

}  // namespace

PlayerHotSlotCtrl::PlayerHotSlotCtrl(const PlayerHotSlotCtrl& other)
    : m_player(other.m_player),
      m_preventsMovement(other.m_preventsMovement),
      m_isDisabled(other.m_isDisabled),
      m_validationCountdownMs(other.m_validationCountdownMs) {
    for (unsigned i = 0; i < kNumSlots; ++i) SetHotSlot(i, other.At(i));
    // A second pass is needed because SetHotSlot clears the active option on each call. The
    // pointer is translated to this bar's own object; keeping the other bar's pointer would tie
    // this bar to the other one's lifetime.
    for (unsigned i = 0; i < kNumSlots; ++i) {
        if (!At(i)) continue;
        At(i)->SetActiveDelay(other.At(i)->GetActiveDelay());
        if (other.At(i) == other.m_activeOption) m_activeOption = At(i);
    }
    m_isTargetingNeeded = other.m_isTargetingNeeded;
}

// --- Slots -----------------------------------------------------------------------------------------------------------

void PlayerHotSlotCtrl::SetHotSlot(unsigned index, const HotSlotOption* option) {
    // Must come before the slot changes, since emptying it may destroy the option that
    // m_activeOption points to. A call that is refused below therefore still cancels a waiting
    // option.
    DeactivateActiveSlot();
    if (index >= kNumSlots || option == At(index)) return;
    // A scroll offered to slot 24 is refused, because GetTypeInSlot answers HealthPotion there,
    // and the slot keeps what it had.
    if (option && GetTypeInSlot(index, option->GetType()) != option->GetType()) return;
    m_slots[index].reset();
    if (!option) return;
    // If slot 7 already holds an equal option, slot 3 gets the same object and not a second copy.
    // The activation delay and a later Rebind then take effect in both slots.
    const auto equal = std::ranges::find_if(m_slots, [option](const auto& held) { return held && *held == *option; });
    m_slots[index] = equal != m_slots.end() ? *equal : MakeOption(option->GetType(), option);
}

// The alternate set uses the slot after the button's first one: 10 becomes 11, and 12 becomes 13.
// Without a player or controller the first one is used.
unsigned PlayerHotSlotCtrl::ForWeaponSet(unsigned buttonSlot) const {
    auto* controller = m_player ? m_player->GetControllerAs<ControllerPlayer>() : nullptr;
    return controller && controller->GetEquipmentCtrl().GetIsAlternate() ? buttonSlot + 1 : buttonSlot;
}

HotSlotOptionStatus PlayerHotSlotCtrl::GetSlotStatus(unsigned index) const {
    return At(index) ? At(index)->GetStatus() : HotSlotOptionStatus::Unavailable;
}

bool PlayerHotSlotCtrl::HoldsSkill(unsigned skillId) const {
    return std::ranges::any_of(m_slots, [skillId](const auto& held) { return held && held->GetSkillId() == skillId; });
}

// --- Activation ------------------------------------------------------------------------------------------------------

void PlayerHotSlotCtrl::ActivateHotSlot(unsigned index, bool targetingOnly) {
    if (!m_player || index >= kNumSlots) return;
    Activate(index, targetingOnly);
    // An option that failed without needing a target doesn't stay active here. The mouse buttons
    // call Activate directly, so theirs does.
    if (!m_isTargetingNeeded) m_activeOption = nullptr;
}

// The option stays the active one unless it is used.
void PlayerHotSlotCtrl::Activate(unsigned index, bool targetingOnly) {
    if (!m_player) return;
    const std::shared_ptr<HotSlotOption> option = m_slots[index];  // a copy, since the activation may change the slot
    m_activeOption = option.get();
    if (!option) return;
    bool activated = false;
    option->Activate(targetingOnly, m_preventsMovement, m_isTargetingNeeded, activated);
    option->SetActiveDelay(activated ? kActivationDelayMs : 0);
    if (activated) m_activeOption = nullptr;
}

bool PlayerHotSlotCtrl::IsActiveOption(const HotSlotOption* option) const {
    return option && m_activeOption && *m_activeOption == *option;
}

bool PlayerHotSlotCtrl::IsHotSlotActive(unsigned index) const {
    const HotSlotOption* option = At(index);
    return option && (option->IsActiveDelay() || IsActiveOption(option));
}

HotSlotOption* PlayerHotSlotCtrl::GetActiveSlotOption(bool primary) {
    // Remembered before the next call, which clears the member.
    HotSlotOption* active = m_activeOption;
    if (DeactivateActiveSlot()) return active;
    return primary ? GetPrimarySlot() : GetSecondarySlot();
}

bool PlayerHotSlotCtrl::DeactivateActiveSlot() {
    const bool wasActive = IsAnySlotActive();
    m_activeOption = nullptr;
    m_isTargetingNeeded = false;
    return wasActive;
}

// --- Upkeep ----------------------------------------------------------------------------------------------------------

// The active delay of an option runs down once for each slot that holds it.
void PlayerHotSlotCtrl::Update(int elapsedMs) {
    for (const auto& option : m_slots) {
        if (option && elapsedMs > 0) option->Update(elapsedMs);
    }
    // With 100 ms per call the countdown goes 250, 150, 50, -50, so the third call validates and
    // starts again at 250; the overrun is not carried over. It starts at 0, so the first update of
    // a new bar validates at once.
    m_validationCountdownMs -= elapsedMs;
    if (m_validationCountdownMs > 0) return;
    m_validationCountdownMs = kValidationIntervalMs;
    Validate();
}

void PlayerHotSlotCtrl::Validate() {
    using Result = HotSlotOption::ValidationResult;
    // These plain pointers stay good until Rebind. An option that asks for it has a skill id other
    // than 0, while the refill in between replaces just empty slots and skill options with id 0.
    // An option shared by several slots is listed once.
    std::vector<HotSlotOptionSkill*> takenOff;
    for (unsigned i = 0; i < kNumSlots; ++i) {
        const Result result = At(i) ? At(i)->Validate() : Result::Valid;
        if (result == Result::Invalid) SetHotSlot(i, nullptr);
        auto* option = result == Result::Rebind ? dynamic_cast<HotSlotOptionSkill*>(At(i)) : nullptr;
        if (option && std::ranges::find(takenOff, option) == takenOff.end()) takenOff.push_back(option);
    }
    RefillFixedSlots();
    if (m_player && !takenOff.empty()) Rebind(takenOff);
}

// Replaces the skill of an unequipped item by the same skill of a worn item, unless that one is already on the bar.
void PlayerHotSlotCtrl::Rebind(const std::vector<HotSlotOptionSkill*>& options) {
    // Skills already on the bar are left out, because rebinding to one of them would give two
    // separate objects with equal content, and equal options have to be one object.
    std::vector<const Skill*> candidates;
    for (const unsigned skillId : m_player->GetSkillManager().GetUIItemSkillList()) {
        const Skill* skill = ObjectManager::GetObject<Skill>(skillId);
        if (skill && !HoldsSkill(skillId)) candidates.push_back(skill);
    }
    for (HotSlotOptionSkill* option : options) {
        const Skill* former = ObjectManager::GetObject<Skill>(option->GetSkillId());
        for (size_t i = 0; former && i < candidates.size();) {
            if (candidates[i]->GetObjectNameHash() != former->GetObjectNameHash()) {
                ++i;
                continue;
            }
            option->SetSkillId(candidates[i]->GetObjectId());
            // The last candidate fills the gap, so i stays where it is and the moved one is
            // compared next.
            candidates[i] = candidates.back();
            candidates.pop_back();
        }
    }
}

// --- Defaults --------------------------------------------------------------------------------------------------------

unsigned PlayerHotSlotCtrl::GetDefaultSkillId() const {
    return m_player ? m_player->GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack) : 0;
}

void PlayerHotSlotCtrl::SetToDefault(unsigned index, SLOT_TYPE type) {
    const std::shared_ptr<HotSlotOption> option =
        type == SLOT_TYPE::Skill ? std::make_shared<HotSlotOptionSkill>(GetDefaultSkillId()) : MakeOption(type);
    // Set before the option is handed over, because SetHotSlot keeps its own copy and this one is
    // released at the end of the function.
    option->SetPlayer(m_player);
    SetHotSlot(index, option.get());
}

void PlayerHotSlotCtrl::SetToDefaults() {
    for (const DefaultSlot& slot : kDefaultSlots) {
        if (HotSlotOption* option = At(slot.index)) {
            option->SetPlayer(m_player);
        } else {
            SetToDefault(slot.index, slot.type);
        }
    }
}

// An option whose saved skill wasn't found counts as empty, too: the left mouse button wouldn't attack.
void PlayerHotSlotCtrl::RefillFixedSlots() {
    // Without a known attack skill, a refill would just replace one option with id 0 by another,
    // so such options are left alone until the skill exists.
    const bool canAttack = GetDefaultSkillId() != 0;
    const auto isEmpty = [=, this](const DefaultSlot& slot) {
        const HotSlotOption* option = At(slot.index);
        return !option || (canAttack && slot.type == SLOT_TYPE::Skill && option->GetSkillId() == 0);
    };
    for (const DefaultSlot& slot : kDefaultSlots) {
        if (slot.isRefilled && isEmpty(slot)) SetToDefault(slot.index, slot.type);
    }
}

// The secondary mouse button's slot is ignored.
bool PlayerHotSlotCtrl::IsInDefaultState() const {
    if (!gGameEngine->GetMainPlayer()) return true;
    const auto holdsDefault = [this](const DefaultSlot& slot) {
        const HotSlotOption* option = At(slot.index);
        if (!option) return false;
        return slot.type == SLOT_TYPE::Skill ? option->GetSkillId() == GetDefaultSkillId()
                                             : option->GetType() == slot.type;
    };
    size_t numFilled = 0;
    for (unsigned i = 0; i < kNumSlots; ++i) {
        if (At(i) && i != kSecondarySlot && i != kSecondarySlot + 1) ++numFilled;
    }
    // The defaults fill seven slots: 8 to 11 and 24 to 26. If the count is also seven, nothing
    // else is on the bar; a scroll added to slot 3 makes it eight and the answer false.
    return numFilled == std::size(kDefaultSlots) && std::ranges::all_of(kDefaultSlots, holdsDefault);
}

// --- Saves -----------------------------------------------------------------------------------------------------------

void PlayerHotSlotCtrl::WriteProperties(CheckedWriter& writer) const {
    // No index is saved, so the position in the stream is the slot number. A shared option is
    // written once for each of its slots, and SetHotSlot joins the copies again on loading.
    for (const auto& option : m_slots) {
        if (option) {
            option->WriteProperties(writer);
        } else {
            writer.WriteUInt32(kEmptySlot);
        }
    }
}

void PlayerHotSlotCtrl::ReadProperties(CheckedReader& reader, unsigned version) {
    DeactivateActiveSlot();
    m_slots = {};
    for (unsigned i = 0; i < GetNumSavedSlots(version); ++i) {
        const auto option = MakeOption(GetTypeInSlot(i, static_cast<SLOT_TYPE>(reader.ReadUInt32())));
        if (option) {
            // Reading a skill searches this player's skills, and without a player its id would end
            // up as 0.
            option->SetPlayer(m_player);
            option->ReadProperties(reader);
        }
        // Checked before the slot is filled, so a half-read option doesn't reach the bar. The
        // slots read so far are kept.
        if (reader.HasFailed()) return RefillFixedSlots();
        SetHotSlot(i, option.get());
    }
}

}  // namespace GAME
