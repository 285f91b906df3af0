/*
 * Gives the character the skills of worn items and takes them away again. AddItemSkills takes each
 * skill from the cache or creates it from its record, then PutOnItemSkill installs it and sorts it
 * into m_itemSkills. RemoveItemSkills runs the way back: TakeOffItemSkill ends and uninstalls the
 * skill and moves it into m_itemSkillCache, where it waits for its item to be worn again.
 * Reference numbers follow the order of m_itemSkills, so each insertion or removal has to renumber
 * the list. The searches at the end identify a skill by record names and by the place where its
 * item is worn, and return 0 or null if there is none.
 */
#include <algorithm>
#include <string_view>

#include "game/character/Character.h"
#include "game/character/controller/ControllerCharacter.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/player/Player.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/manager/SkillManagerWalks.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

// --- Equipping -------------------------------------------------------------------------------------------------------

// Clears the item's flag to ignore the item skill cache. For a relic, returns and clears the flag of the item that
// holds it, which decides whether the relic's skills are recreated.
static bool TakeIgnoreFlag(Item* item) {
    if (!item) return false;
    item->SetIgnoreItemSkillCache(false);
    const auto* relic = DynamicCast<ItemRelic>(item);
    Item* host = relic ? ObjectManager::GetObject<Item>(relic->GetParentItem()) : nullptr;
    if (!host) return false;
    // Read before it is cleared, so the host's flag serves one call: the next relic in the same
    // host gets false unless the flag was set again.
    const bool ignores = host->IgnoreItemSkillCache();
    host->SetIgnoreItemSkillCache(false);
    return ignores;
}

// The item may be null, in which case the skills get no item id and count as those of an item set.
// The entry in m_itemSkillIds is what RemoveItemSkills needs later, so it is written under itemId
// even then.
void SkillManager::AddItemSkills(unsigned itemId, const std::vector<ItemSkillInfo>& infos, bool ownerless) {
    Item* item = ObjectManager::GetObject<Item>(itemId);
    // Equipping the same id twice would otherwise add its skills twice. Taken off first, they land
    // in the cache, where MakeItemSkill can pick them up again.
    RemoveItemSkills(itemId);
    DropLostItemSkills();
    // Asked once, ahead of the loop, because asking clears the flag. Inside the loop, only the
    // first skill of a relic would see it set.
    const bool ignoresCache = TakeIgnoreFlag(item);
    std::vector<unsigned> ids;
    for (const ItemSkillInfo& info : infos) {
        const auto* original = ObjectManager::GetObject<Skill>(info.skillId);
        // The skill named by the info is only a pattern that supplies the record name. If it is
        // gone, or no number is left, this one skill is left out and the others still go on.
        Skill* skill = original ? MakeItemSkill(*original, item, ignoresCache) : nullptr;
        if (!skill) continue;
        PutOnItemSkill(*skill, info.level, item);
        ids.push_back(skill->GetObjectId());
        // A skill without an automatic controller is listed in m_uiSkills. One with a controller
        // is set to be cast automatically instead, and its controller gets owner 0 if the skills
        // are ownerless.
        if (info.autoController.empty()) {
            m_uiSkills.push_back(skill->GetObjectId());
            continue;
        }
        skill->SetAsItemSkillAuto();
        if (skill->IsControllingSkill())
            m_services->AddAutoCastController(skill->GetObjectId(), info.autoController, ownerless ? 0 : itemId, false);
    }
    m_itemSkillIds[itemId] = std::move(ids);
    NoteChange();
}

Skill* SkillManager::MakeItemSkill(const Skill& original, const Item* item, bool ignoresCache) {
    // Item skills own the numbers from kItemReferences up to, but not including,
    // kAutoCastReferences. If these were 100 and 150, the 51st skill would be refused. One skill
    // is added at a time, so the size can't jump past the limit.
    if (m_itemSkills.size() == kAutoCastReferences - kItemReferences) return nullptr;  // no reference number is left
    Skill* kept = ignoresCache ? nullptr : TakeCachedItemSkill(original.GetObjectName(), item);
    return kept ? kept : ObjectManager::CreateObjectFromFile<Skill>(original.GetObjectName());
}

// A worn item has the same id on every machine. An item that is socketed in it doesn't, so it is named by its record.
SkillManager::Origin SkillManager::GetOrigin(const Skill& skill) {
    const Item* giver = ObjectManager::GetObject<Item>(skill.GetItemSkillItemId());
    if (!giver) return {.wornItemId = 0, .giver = "", .skillName = skill.GetObjectName()};
    const unsigned holderId = giver->GetParentItem();
    // A relic with id 70 in a sword with id 40 gives {40, relic's record, skill}, and the sword's
    // own skill gives {40, sword's record, skill}. Both sort under the worn item, and the id 70
    // never enters the order.
    return {.wornItemId = holderId != 0 ? holderId : giver->GetObjectId(),
            .giver = giver->GetObjectName(),
            .skillName = skill.GetObjectName()};
}

void SkillManager::NumberItemSkills() {
    // The skill at index i gets kItemReferences + i. An insertion at index 1 moves the skills
    // behind it up by one, so the whole list is numbered again.
    unsigned reference = kItemReferences;
    for (Skill* skill : m_itemSkills) skill->SetReferenceNumber(reference++);
}

// Takes a new skill or one from the cache. The item id has to be set before the insertion into
// m_itemSkills, since GetOrigin reads it to find the position.
void SkillManager::PutOnItemSkill(Skill& skill, unsigned level, const Item* item) {
    skill.SetAsTempSkill();
    skill.SetAsItemSkill();
    if (item) skill.SetItemSkillItemId(item->GetObjectId());
    skill.SetManager(this);
    skill.SetSkillLevel(level);
    skill.Install(m_parent);
    int remainingMs = 0, totalMs = 0;
    // Cooldowns are stored by the hash of the record name, not by object. A newly created skill
    // therefore takes over the cooldown that TakeOffItemSkill stored, and swapping an item out and
    // in doesn't reset it.
    if (RestoreSkillCooldown(skill.GetObjectNameHash(), remainingMs, totalMs))
        skill.ReplaceCooldownTime(static_cast<float>(remainingMs), static_cast<float>(totalMs));
    const auto getOrigin = [](const Skill* each) { return GetOrigin(*each); };
    // The list must stay sorted by origin for this search to work. Skills of equal origin keep the
    // order in which they were added.
    m_itemSkills.insert(std::ranges::upper_bound(m_itemSkills, GetOrigin(skill), {}, getOrigin), &skill);
    NumberItemSkills();
    m_uiItemSkills.push_back(skill.GetObjectId());
    AddToWeaponPool(skill);
}

// --- Unequipping -----------------------------------------------------------------------------------------------------

void SkillManager::RemoveItemSkills(unsigned itemId) {
    const auto entry = m_itemSkillIds.find(itemId);
    if (entry == m_itemSkillIds.end()) return;
    // The ids are moved out and the entry erased before any skill is taken off, so a further call
    // for the same item during the loop finds nothing to do.
    const std::vector<unsigned> ids = std::move(entry->second);
    m_itemSkillIds.erase(entry);
    for (const unsigned id : ids) {
        if (Skill* skill = ObjectManager::GetObject<Skill>(id)) TakeOffItemSkill(*skill);
    }
    NoteChange();
}

// The latest entry counts: a giver that was destroyed while worn may have had the same address.
void SkillManager::TakeBackAugment(const ItemSkillAugment& giver, unsigned level) {
    const auto given = std::find_if(m_givenAugments.rbegin(), m_givenAugments.rend(), [&](const GivenAugment& entry) {
        return entry.giver == &giver && entry.level == level;
    });
    if (given == m_givenAugments.rend()) return;
    // Moved out first, because erasing the entry would destroy the list that the loop needs.
    const auto gains = std::move(given->gains);
    // A reverse iterator's base() is one element further on. For the last of three entries base()
    // has index 3, and next(given).base() has index 2, the entry itself.
    m_givenAugments.erase(std::next(given).base());
    // Takes back the levels noted for each skill when they were given. A skill that has been
    // destroyed since is passed over.
    for (const auto& [skillId, levels] : gains) {
        if (Skill* skill = ObjectManager::GetObject<Skill>(skillId)) skill->DecrementAugmentedSkillLevel(levels);
    }
}

// The skill loses its reference number first; otherwise what it announces from then on would reach the next skill.
// Every machine unequips the item, so each ends the skill locally.
void SkillManager::TakeOffItemSkill(Skill& skill) {
    const unsigned id = skill.GetObjectId();
    std::erase(m_itemSkills, &skill);
    skill.SetReferenceNumber(kNoSkillReference);
    skill.CountTakingOff();
    NumberItemSkills();
    std::erase(m_uiItemSkills, id);
    std::erase(m_uiSkills, id);
    std::erase(m_weaponPoolSkills, &skill);

    if (skill.GetActiveState().active) skill.ReceiveActiveUpdate(*m_parent, {}, false);
    // PutOnItemSkill looks this up when the skill comes back. A cooldown that has run out isn't
    // stored.
    if (skill.GetCooldownRemaining() > 0)
        StoreSkillCooldown(skill.GetObjectNameHash(), skill.GetCooldownRemaining(), skill.GetCooldownTotal());
    skill.SetSkillLevel(0);
    skill.SetDisabled();
    skill.StopSkill(*m_parent);
    skill.UnInstall(m_parent);
    if (m_services) {
        m_services->RemoveAutoCastController(id);
        if (IsSkillBuffActive(skill.GetBuffSkillName())) m_services->RemoveSkillBuff(skill.GetBuffSkillName(), true);
    }
    // Last, when the skill is in none of the lists of worn skills any more. It keeps its item id,
    // by which the cache is searched, and PutOnItemSkill gives it a level again.
    StoreCachedItemSkill(&skill);
}

// --- Skills of unequipped items --------------------------------------------------------------------------------------

void SkillManager::StoreCachedItemSkill(Skill* skill) { m_itemSkillCache.push_back(skill); }

// The skill of a destroyed item can never be equipped again, so it is destroyed too. One on the hot-slot bar is kept:
// the bar uses it to find the skill of the item's copy, which may come back from a stash or from the ground. The skills
// of item sets have no item, and stay.
void SkillManager::DropLostItemSkills() {
    // Null for a character that isn't a player. It has no hot-slot bar, so nothing holds back its
    // lost skills.
    const auto* player = DynamicCast<Player>(m_parent);
    std::erase_if(m_itemSkillCache, [player](Skill* skill) {
        const unsigned itemId = skill->GetItemSkillItemId();
        if (itemId == 0 || ObjectManager::GetObject<Item>(itemId)) return false;
        if (player && player->GetPlayerHotSlotCtrl().HoldsSkill(skill->GetObjectId())) return false;
        // The returned true removes the pointer in the same pass, so the cache doesn't keep a
        // pointer to a destroyed skill.
        ObjectManager::DestroyObject(skill);
        return true;
    });
}

Skill* SkillManager::TakeCachedItemSkill(const std::string& skillName, const Item* item) {
    if (!item) return RetrieveCachedItemSkill(skillName, "", {}, /*alternate=*/false, /*take=*/true);
    // Without a ControllerCharacter there is no place to compare, so nothing is taken from the
    // cache and MakeItemSkill creates a new skill.
    const std::optional<ItemPlace> place = FindPlaceOfItem(item);
    return place ? RetrieveCachedItemSkill(skillName, item->GetObjectName(), place->location, place->alternate, true)
                 : nullptr;
}

Skill* SkillManager::RetrieveCachedItemSkill(const std::string& skillName, const std::string& itemName,
                                             EquipmentCtrlLocation location, bool alternate, bool take) {
    Skill* skill = FindSkillOfItem(m_itemSkillCache, skillName, itemName, {location, alternate});
    // A skill that is taken must leave the cache, or it would be in the cache and in m_itemSkills
    // at once. With take false, this is only a look.
    if (skill && take) std::erase(m_itemSkillCache, skill);
    return skill;
}

// --- Finding item skills ---------------------------------------------------------------------------------------------

std::optional<SkillManager::ItemPlace> SkillManager::FindPlaceOfItem(const Item* item) const {
    auto* controller = m_parent->GetControllerAs<ControllerCharacter>();
    if (!item || !controller) return std::nullopt;
    ItemPlace place;
    // The equipment fills in place.alternate along with the returned location. An item that isn't
    // worn gets a place too, whatever location the equipment reports for it.
    place.location = controller->GetEquipmentCtrl().GetEquippedLocation(item->GetObjectId(), place.alternate);
    return place;
}

// Without an item name, this finds the skill of an item set.
Skill* SkillManager::FindSkillOfItem(const std::vector<Skill*>& skills, std::string_view skillName,
                                     std::string_view itemName, const ItemPlace& place) const {
    const auto found = std::ranges::find_if(skills, [&](const Skill* skill) {
        if (!PathStringEqualsNoCase(skill->GetObjectName(), skillName)) return false;
        if (itemName.empty()) return skill->GetItemSkillItemId() == 0;
        const Item* item = ObjectManager::GetObject<Item>(skill->GetItemSkillItemId());
        // The place is where the item is now, not where it was when the skill was cached. It tells
        // apart two rings of the same record on different fingers.
        return item && PathStringEqualsNoCase(item->GetObjectName(), itemName) && FindPlaceOfItem(item) == place;
    });
    return found == skills.end() ? nullptr : *found;
}

static unsigned GetIdOf(const Skill* skill) { return skill ? skill->GetObjectId() : 0; }

unsigned SkillManager::FindItemSkillIdByItem(const char* skillName, const char* itemName,
                                             EquipmentCtrlLocation location, bool alternate) const {
    return GetIdOf(FindSkillOfItem(m_itemSkills, skillName, itemName, {location, alternate}));
}

unsigned SkillManager::FindCachedItemSkillIdbyItem(const char* skillName, const char* itemName,
                                                   EquipmentCtrlLocation location, bool alternate) const {
    return GetIdOf(FindSkillOfItem(m_itemSkillCache, skillName, itemName, {location, alternate}));
}

// Looks among the worn skills first, then in the cache. The id passed in is overwritten in any
// case and is 0 if nothing fits.
void SkillManager::ResolveItemSkillId(const std::string& skillName, unsigned& id, const std::string& itemName,
                                      EquipmentCtrlLocation location, bool alternate) const {
    id = FindItemSkillIdByItem(skillName.c_str(), itemName.c_str(), location, alternate);
    if (id == 0) id = FindCachedItemSkillIdbyItem(skillName.c_str(), itemName.c_str(), location, alternate);
    if (id == 0 && itemName.empty()) id = FindItemSkillId(skillName.c_str());  // old saves don't name the item
}

unsigned SkillManager::FindItemSkillId(const char* recordName) const {
    // If several items give the same skill, the first in the order of origins is found.
    const auto skill = std::ranges::find_if(m_itemSkills, [recordName](const Skill* each) {
        return PathStringEqualsNoCase(each->GetObjectName(), recordName);
    });
    return skill == m_itemSkills.end() ? 0 : (*skill)->GetObjectId();
}

bool SkillManager::IsItemSkillActive(const std::string& recordName) const {
    // The name must match exactly here, including upper and lower case. Several items can give the
    // same skill, and one active copy is enough.
    return std::ranges::any_of(
        m_itemSkills, [&](const Skill* skill) { return skill->GetObjectName() == recordName && skill->IsActive(); });
}

}  // namespace GAME
