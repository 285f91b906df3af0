/*
 * Saves the character's skills and loads them again, in two forms: the player's binary file and a
 * stream of named values. The binary form has no names, so ReadProperties must read the fields in
 * the order in which WriteProperties writes them, leaving out what older versions lack. Both forms
 * name a skill by its record and apply the saved state to a skill that the character already has,
 * so the skills must exist before loading. Of item skills, only the link to the skill they cast
 * automatically is saved, together with the place of the item.
 */
#include <algorithm>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "game/character/Character.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/Item.h"
#include "game/skills/manager/SkillManagerWalks.h"

namespace GAME {
namespace {

// WriteProperties writes this layout. A higher version needs a size in both tables below, which
// are indexed by version, and a condition in the reading methods for each new field.
constexpr unsigned kNewestVersion = 5;
constexpr unsigned kAlternateSet = 0x80000000;  // flag combined with an item's equip location
// Levels and skill points are capped at the largest int, as SkillState holds its level in one.
constexpr unsigned kMostPoints = std::numeric_limits<int>::max();

// The minimum size of an entry in bytes, by version.
constexpr size_t kSkillSizes[kNewestVersion + 1] = {0, 15, 23, 31, 31, 31};
// An empty string counts as 4 bytes. Three strings make 12 from version 3 on, and version 5 adds a
// number and a fourth string, which makes 20. Versions 1 and 2 have no such entries.
constexpr size_t kItemAutoCastSizes[kNewestVersion + 1] = {0, 0, 0, 12, 12, 20};

void WriteAutoCast(CheckedWriter& writer, const Skill& skill) {
    const Skill* autoCast = skill.GetAutoCastSkill();
    // Both strings are written even if nothing is cast, so the entry has the same fields for every
    // skill.
    writer.WriteString(autoCast ? autoCast->GetObjectName() : std::string());
    writer.WriteString(skill.GetAutoCastControllerName());
}

// A devotion skill can be bound only to the kinds of skill that it was made for.
bool Fits(const Skill& devotionSkill, const Skill& skill, const std::string& controller) {
    return devotionSkill.IsSkillA(skill.GetRTTIClassInfo()) && devotionSkill.GetTemplateAutoCast() == controller &&
           !devotionSkill.IsSkillBlackListed(skill.GetObjectName());
}

bool IsDevotionSkill(const Skill& skill) { return skill.GetSkillOperation() == Skill_Operation::Effect; }

void LinkAutoCast(Skill& skill, Skill& autoCast, const std::string& controller) {
    // A link that comes from the skill's own record has precedence over a saved one.
    if (skill.HasAutocastInDbr()) return;
    skill.SetAutocastSkill(&autoCast, controller, false);
    // The devotion skill needs the way back to its parent: AddExperience passes over one whose
    // parent it can't find.
    if (IsDevotionSkill(autoCast)) autoCast.SetDevotionParent(skill.GetObjectId());
}

}  // namespace

// --- The player's file -----------------------------------------------------------------------------------------------

// A skill that the record gives is saved at level 0 too. Otherwise an unlearned one would be back after the load,
// though its points were refunded.
bool SkillManager::IsSaved(const Skill& skill) const {
    return !skill.IsStaticSkill() && (skill.GetSkillLevel() != 0 || std::ranges::count(m_givenSkills, &skill) != 0);
}

void SkillManager::WriteProperties(CheckedWriter& writer) const {
    const auto isSaved = [this](const Skill* skill) {
        // Wider than IsSaved: a devotion skill back at level 0 is written too if it has gained
        // devotion levels, which would otherwise be lost.
        return IsSaved(*skill) || (skill->GetDevotionLevel() != 0 && !skill->IsStaticSkill());
    };
    // The count and the loop below must use the same test. One entry more or less would shift
    // everything that is read after it.
    writer.WriteUInt32(static_cast<uint32_t>(std::ranges::count_if(m_skills, isSaved)));
    for (const Skill* skill : m_skills) {
        if (!isSaved(skill)) continue;
        const SkillState& state = skill->GetSkillState();
        const SkillActiveState& activeState = skill->GetActiveState();
        writer.WriteString(skill->GetObjectName());
        writer.WriteUInt32(static_cast<uint32_t>(state.level));
        writer.WriteBool(state.enabled);
        writer.WriteUInt32(state.devotionLevel);
        writer.WriteUInt32(state.devotionExperience);
        // ReadSkill skips these three values, but they belong to the layout and must stay.
        writer.WriteUInt32(static_cast<uint32_t>(activeState.subLevel));
        writer.WriteBool(activeState.active);
        writer.WriteBool(activeState.transition);
        WriteAutoCast(writer, *skill);
    }
    writer.WriteUInt32(m_masteriesAllowed);
    writer.WriteUInt32(m_skillReclamation.used);
    writer.WriteUInt32(m_devotionReclamation.used);

    const auto castsAnother = [](const Skill* skill) { return skill->HasAutocastSkill(); };
    // Skills of unequipped items are counted as well, so their links last while the item is off.
    // The loop below must go through the same two lists.
    writer.WriteUInt32(static_cast<uint32_t>(std::ranges::count_if(m_itemSkills, castsAnother) +
                                             std::ranges::count_if(m_itemSkillCache, castsAnother)));
    for (const auto* skills : {&m_itemSkills, &m_itemSkillCache}) {
        for (const Skill* skill : *skills) {
            if (castsAnother(skill)) WriteItemAutoCast(writer, *skill);
        }
    }
}

void SkillManager::WriteItemAutoCast(CheckedWriter& writer, const Skill& skill) const {
    // The skill of an item set has no item. It is written with place 0 and an empty item name,
    // which is how FindSkillOfItem recognizes the skills of sets.
    const Item* item = ObjectManager::GetObject<Item>(skill.GetItemSkillItemId());
    const std::optional<ItemPlace> place = FindPlaceOfItem(item);
    writer.WriteString(skill.GetObjectName());
    WriteAutoCast(writer, skill);
    // Location 3 in the alternate set is written as 0x80000003, and in the first set as 3.
    writer.WriteUInt32(place ? static_cast<uint32_t>(place->location) | (place->alternate ? kAlternateSet : 0) : 0);
    writer.WriteString(place ? item->GetObjectName() : std::string());
}

void SkillManager::ReadProperties(CheckedReader& reader, unsigned version) {
    // Must come before the size tables are used, as the version is their index.
    if (version == 0 || version > kNewestVersion) {
        reader.SetFailed();
        return;
    }
    uint64_t pointsBack = 0;
    const unsigned numSkills = reader.ReadCount(kSkillSizes[version]);
    for (unsigned i = 0; i < numSkills && !reader.HasFailed(); ++i) pointsBack += ReadSkill(reader, version);
    // The refunds are added up in 64 bits and credited once, so levels from a damaged file end at
    // kMostPoints instead of wrapping round to a small number.
    if (pointsBack > 0) {
        const uint64_t points = m_parent->GetSkillPoints() + pointsBack;
        m_parent->SetSkillPoints(static_cast<unsigned>(std::min<uint64_t>(points, kMostPoints)));
    }
    m_masteriesAllowed = reader.ReadUInt32();
    m_skillReclamation.used = reader.ReadUInt32();
    if (version >= 2) m_devotionReclamation.used = reader.ReadUInt32();
    // Files before version 3 end here, without links of item skills.
    if (version < 3) return;
    const unsigned numItemSkills = reader.ReadCount(kItemAutoCastSizes[version]);
    for (unsigned i = 0; i < numItemSkills && !reader.HasFailed(); ++i) ReadItemAutoCast(reader, version);
}

// Saved levels above the skill's current maximum are refunded as points.
unsigned SkillManager::ReadSkill(CheckedReader& reader, unsigned version) {
    // All fields are read before the skill is looked up. An entry whose skill no longer exists is
    // thus used up completely, and the next one starts at the right place.
    const std::string name = reader.ReadString();
    const unsigned level = reader.ReadUInt32();
    SkillState state;
    state.level = static_cast<int>(std::min(level, kMostPoints));
    state.enabled = reader.ReadBool();
    // In older files both values keep the defaults of a new SkillState.
    if (version >= 3) {
        state.devotionLevel = reader.ReadUInt32();
        state.devotionExperience = reader.ReadUInt32();
    }
    // The skill's saved active state is skipped, not restored.
    reader.ReadUInt32();
    reader.ReadBool();
    reader.ReadBool();
    const std::string autoCastName = version >= 2 ? reader.ReadString() : "";
    const std::string controller = version >= 2 ? reader.ReadString() : "";
    if (reader.HasFailed()) return 0;

    auto* skill = ObjectManager::GetObject<Skill>(FindSkillId(name.c_str()));
    if (!skill) {
        gEngine->Log(kLogFailure, "SkillManager: %s no longer has the skill %s", m_parent->GetObjectName().c_str(),
                     name.c_str());
        return 0;
    }
    skill->ReceiveStateUpdate(state, true);
    auto* autoCast = ObjectManager::GetObject<Skill>(FindSkillId(autoCastName.c_str()));
    // A devotion skill is linked only if it still fits, since the records may have changed after
    // the save. Other skills are linked without this test.
    if (autoCast && (!IsDevotionSkill(*autoCast) || Fits(*autoCast, *skill, controller)))
        LinkAutoCast(*skill, *autoCast, controller);

    const bool isLimited = skill->GetMasteryId() != 0 && !skill->IsDefaultSkill();
    // A saved level of 16 with a maximum of 12 sets the skill to 12 and returns 4 points. Default
    // skills and skills outside a mastery keep their saved level.
    if (!isLimited || level <= skill->GetMaxLevel()) return 0;
    skill->SetSkillLevel(skill->GetMaxLevel());
    return level - skill->GetMaxLevel();
}

void SkillManager::ReadItemAutoCast(CheckedReader& reader, unsigned version) {
    const std::string name = reader.ReadString();
    const std::string autoCastName = reader.ReadString();
    const std::string controller = reader.ReadString();
    // Before version 5 the item isn't named. The empty name makes ResolveItemSkillId fall back to
    // the skill's record name alone.
    const unsigned place = version >= 5 ? reader.ReadUInt32() : 0;
    const std::string itemName = version >= 5 ? reader.ReadString() : "";
    if (reader.HasFailed()) return;

    unsigned skillId = 0;
    // Splits the number again: 0x80000003 becomes location 3 and the alternate set.
    ResolveItemSkillId(name, skillId, itemName, static_cast<EquipmentCtrlLocation>(place & ~kAlternateSet),
                       (place & kAlternateSet) != 0);
    auto* skill = ObjectManager::GetObject<Skill>(skillId);
    auto* autoCast = ObjectManager::GetObject<Skill>(FindSkillId(autoCastName.c_str()));
    if (skill && autoCast) LinkAutoCast(*skill, *autoCast, controller);
}

// --- The stream of named values --------------------------------------------------------------------------------------

void SkillManager::StreamProperties(IOStream* stream) {
    // One pass serves both directions. The list is used only for writing; when reading, the stream
    // replaces the count, which then has nothing to do with the size of this list.
    std::vector<const Skill*> saved;
    std::ranges::copy_if(m_skills, std::back_inserter(saved), [this](const Skill* skill) { return IsSaved(*skill); });
    int count = static_cast<int>(saved.size());
    stream->Begin();
    stream->Stream("max", count);
    // When reading, the end of the stream also ends the loop, so a count that is too high doesn't
    // go on past the data.
    for (int i = 0; i < count && !(stream->IsReading() && stream->AtEnd()); ++i) {
        std::string name;
        SkillState state;
        SkillActiveState activeState;
        if (!stream->IsReading()) {
            name = saved[i]->GetObjectName();
            state = saved[i]->GetSkillState();
            activeState = saved[i]->GetActiveState();
        }
        stream->Begin();
        stream->Stream("skillName", name);
        state.StreamProperties(stream);
        // When reading, the active state is taken from the stream but not applied, as in
        // ReadSkill.
        activeState.StreamProperties(stream);
        stream->End();
        // Found by name, so the saved order doesn't matter, and an entry for a skill that the
        // character lacks is passed over.
        auto* skill = stream->IsReading() ? ObjectManager::GetObject<Skill>(FindSkillId(name.c_str())) : nullptr;
        if (skill) skill->ReceiveStateUpdate(state, true);
    }
    stream->Stream("masteriesAllowed", m_masteriesAllowed);
    stream->Stream("skillReclamationPointsUsed", m_skillReclamation.used);
    stream->End();
}

}  // namespace GAME
