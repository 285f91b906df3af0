/*
 * Loads a set of equipment, gives a character the bonuses for the number of pieces worn, and
 * writes the set's part of the tooltip. Everything depends on the number of pieces, which serves
 * as the level for attributes, augments and skills. When that number changes, what the old one
 * gave is taken off before the new is put on, so callers must report each change. The pet bonus
 * differs: it has one fixed level, and the pieces only decide whether it applies.
 */
#include "game/items/equipment/ItemSet.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/foundation/GameText.h"
#include "game/foundation/LevelList.h"
#include "game/items/equipment/AttributeTexts.h"
#include "game/player/PetBonus.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

// Must be the same for installing and uninstalling, or a bonus would be taken off at another level
// than it was given.
constexpr unsigned kPetBonusLevel = 1;

std::wstring LocalizeSetText(const std::string& tag) {
    return LocalizationManager::Instance().Localize("SimpleStringFormat", tag);
}

}  // namespace

ItemSet::ItemSet() = default;
// Defined here, where PetBonus is a complete type, because destroying m_petBonus needs that.
ItemSet::~ItemSet() = default;

// Members are appended, so a set is meant to be loaded once.
void ItemSet::LoadFromDatabase(const std::string& recordName) {
    AttributePak::LoadFromDatabase(recordName, 0, false, 0);
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    m_nameTag = record.GetString("setName");
    m_descriptionTag = record.GetString("setDescription");
    for (const std::string& memberName : record.GetStringArray("setMembers")) {
        Member& member = m_members.emplace_back();
        member.record = memberName;
        // The name is resolved now, so the tooltip needn't open the member's record each time.
        CreateMemberDisplayName(memberName, member.displayName);
    }
    m_skillAugment.Load(record, nullptr);
    m_skillAugment.CreateItemSkills();
    const std::string petBonus = record.GetString("petBonusName");
    if (!petBonus.empty()) {
        m_petBonus = std::make_unique<PetBonus>();
        m_petBonus->Load(petBonus, 0);
    }
    // Tells for each number of pieces whether the pet bonus applies. An empty list means from the
    // first piece on.
    record.GetIntArray("petBonusLevel", m_petBonusLevels);
}

void ItemSet::CreateMemberDisplayName(const std::string& record, std::wstring& name) const {
    name = LocalizeSetText(ObjectManager::GetLoadTable(record).GetString("itemNameTag"));
}

// --- On a character --------------------------------------------------------------------------------------------------

void ItemSet::SkillAugmentInstall(Character& character, int pieces) const {
    ChangeSkills(character, pieces - 1, pieces);
}

// Here too the number is the one after the change: going from three pieces to two passes 2, and 3
// is taken off.
void ItemSet::SkillAugmentRemove(Character& character, int pieces) const {
    ChangeSkills(character, pieces + 1, pieces);
}

void ItemSet::ChangeSkills(Character& character, int piecesBefore, int pieces) const {
    m_skillAugment.Remove(character, static_cast<unsigned>(piecesBefore));
    // Item skills are registered under the set's id, so the skills of other sets stay. With no
    // pieces before, there are none to remove.
    if (piecesBefore != 0) character.GetSkillManager().RemoveItemSkills(m_id);
    m_skillAugment.Install(character, static_cast<unsigned>(pieces));
    m_skillAugment.AddItemSkills(character, m_id, static_cast<unsigned>(pieces), true);
}

bool ItemSet::HasPetBonusAt(unsigned pieces) const {
    return pieces > 0 && (m_petBonusLevels.empty() || GetAtLevel(m_petBonusLevels, pieces, 0) > 0);
}

// Another set or a relic may give the same bonus, which stays.
void ItemSet::PetBonusInstall(Character& character, int pieces, int piecesBefore) const {
    if (!m_petBonus) return;
    // kAnyNumber stands for an unknown earlier number, and the bonus is then uninstalled in any
    // case. If it applies at three pieces but not at two, going from 3 to 2 only uninstalls it.
    if (piecesBefore == kAnyNumber || HasPetBonusAt(static_cast<unsigned>(piecesBefore)))
        m_petBonus->Uninstall(character, kPetBonusLevel);
    if (HasPetBonusAt(static_cast<unsigned>(pieces))) m_petBonus->Install(character, kPetBonusLevel);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

void ItemSet::GetUIDisplayText(const std::vector<std::string>& ownedItems, std::vector<GameTextLine>& lines) const {
    lines.emplace_back(GameTextClass::ItemSetName, LocalizeSetText(m_nameTag));
    if (!m_descriptionTag.empty())
        lines.emplace_back(GameTextClass::ItemSetDescription, LocalizeSetText(m_descriptionTag), true);
    for (const Member& member : m_members) {
        // Owned items are given as record paths, which are compared without regard to case.
        const bool isOwned = std::ranges::any_of(
            ownedItems, [&member](const std::string& item) { return PathStringEqualsNoCase(item, member.record); });
        lines.emplace_back(
            isOwned ? GameTextClass::ItemSetComponentAvailable : GameTextClass::ItemSetComponentNotAvailable,
            member.displayName);
    }
    AppendBlankGameTextLine(lines);
    for (unsigned pieces = 1; pieces <= m_members.size(); ++pieces) {
        // With two of four pieces owned, the bonuses for 1 and 2 appear as met and those for 3 and
        // 4 as unavailable.
        AppendBonusText(pieces, pieces <= ownedItems.size(), lines);
    }
    // A pet bonus without a list belongs to no particular number of pieces, so it is shown once at
    // the end.
    if (m_petBonus && m_petBonusLevels.empty())
        m_petBonus->GetUIDisplayText(GameTextClass::ItemSetBonuses, lines, kPetBonusLevel, /*strip=*/false,
                                     /*append=*/false);
}

// True only where the bonus begins or its value changes, so it isn't repeated for each further
// piece. With 0, 1, 1 for one to three pieces, it is listed at two.
bool ItemSet::IsPetBonusNewAt(unsigned pieces) const {
    return m_petBonus && GetAtLevel(m_petBonusLevels, pieces, 0) > 0 && ChangesAtLevel(m_petBonusLevels, pieces);
}

// Appends what this number of pieces adds, under a heading. If it adds nothing, the heading is left out too.
void ItemSet::AppendBonusText(unsigned pieces, bool isMet, std::vector<GameTextLine>& lines) const {
    const GameTextClass style = isMet ? GameTextClass::ItemSetBonuses : GameTextClass::ItemSetBonusesNotAvailable;
    lines.emplace_back(isMet ? GameTextClass::ItemSetComponentAvailable : GameTextClass::ItemSetComponentNotAvailable,
                       LocalizationManager::Instance().Localize("tagSetItems", pieces));
    // Marks the end of the heading, so the code below can tell whether anything was added under
    // it.
    const size_t first = lines.size();
    AttributePak::GetUIDisplayText(pieces, style, lines, !isMet, true);
    m_skillAugment.GetAugmentText(style, lines, pieces, !isMet, true);
    if (IsPetBonusNewAt(pieces))
        m_petBonus->GetUIDisplayText(style, lines, kPetBonusLevel, false, lines.size() == first);

    if (lines.size() > first) AppendBlankGameTextLine(lines);
    const size_t beforeSkills = lines.size();
    m_skillAugment.GetItemSkillText(style, lines, pieces, false);
    // Without skills the last line is one too many: the blank line if there were bonuses, or the
    // heading itself if there was nothing. Removing one line is right in both cases.
    if (lines.size() == beforeSkills) lines.pop_back();
}

}  // namespace GAME
