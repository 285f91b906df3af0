/*
 * Finds characters whose stored values no longer match what a fresh calculation gives.
 * DescribeOutdatedTotals walks through the existing objects and lets a Comparison check each
 * character's tags, resting skills, totals and speeds. Every difference adds a line to one shared
 * stream, so an empty result means that none was found. Values that are already marked for an
 * update are left out, as they are expected to be old.
 */
#include "tests/support/KeptTotals.h"

#include <cmath>
#include <sstream>
#include <tuple>

#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatManager.h"
#include "game/factions/FactionPack.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {
namespace {

// Allows no tolerance. NaN never equals itself, so two of them need a case of their own to count
// as the same.
bool IsSame(float kept, float fresh) { return kept == fresh || (std::isnan(kept) && std::isnan(fresh)); }

class Comparison {
public:
    Comparison(Character& character, std::ostream& out) : m_character(character), m_out(out) {}

    void CompareTotals() {
        const CharacterBio& bio = m_character.GetBio();
        // The sums go into local accumulators, so the kept ones stay as they are for the
        // comparison.
        CharAttributeAccumulator totals, base;
        bio.SumUpAttributes(m_character, totals);
        bio.GetBaseCharAttributes(base);
        Compare("total", bio.GetAttributes(), totals);
        Compare("base value", bio.GetBaseAttributes(), base);
        Compare("life limit", bio.GetLifeLimit(), totals.GetValue(CharAttributeType::Life));
        Compare("mana limit", bio.GetManaLimit(), totals.GetValue(CharAttributeType::Mana));
    }

    void CompareTags() {
        if (m_character.GetQueryTags() != m_character.GetFactionPack().CalculateTags())
            Describe() << "has the query tags of a faction or of standings that it no longer has\n";
    }

    // A skill may rest only if an update would change nothing, so this really updates each one and
    // compares its state before and after. The check is therefore not a pure read: a skill that
    // rests wrongly is changed by it.
    void UpdateRestingSkills() {
        const SkillManager& skills = m_character.GetSkillManager();
        for (Skill* skill : skills.GetRestingSkills()) {
            const auto getState = [&] {
                // The tuple holds copies, so the update can't alter what was taken before it.
                return std::tuple(skill->GetReason(), skill->GetCooldownRemaining(), skill->GetRangeProfile(),
                                  skill->UseDefaultWhenUnavailable(), skills.GetChangeCount());
            };
            const auto before = getState();
            skill->Update(m_character, 1);
            if (getState() != before)
                Describe() << "lets \"" << skill->GetObjectName() << "\" rest, which an update changes\n";
        }
    }

    void CompareSpeeds() {
        const CharacterSpeeds fresh = m_character.CalculateSpeeds();
        Compare("run speed", m_character.GetRunSpeed(), fresh.run);
        Compare("attack speed", m_character.GetAttackSpeed(), fresh.attack);
        Compare("spell cast speed", m_character.GetSpellCastSpeed(), fresh.spellCast);
    }

private:
    void Compare(const char* kind, const CharAttributeAccumulator& kept, const CharAttributeAccumulator& fresh) {
        for (int number = 0; number < kNumCharAttributeTypes; ++number) {
            const auto type = static_cast<CharAttributeType>(number);
            // Skips equal entries before any text is built. Otherwise the calls below compare
            // value and percentage again, so only the one that differs gets a line. If type 0
            // keeps 10 where 12 is due, the line says that it keeps 10 as its total of
            // CharAttributeType 0, which is 12 now.
            if (IsSame(kept.GetValue(type), fresh.GetValue(type)) &&
                IsSame(kept.GetModifier(type), fresh.GetModifier(type))) {
                continue;
            }
            const std::string name = std::string(kind) + " of CharAttributeType " + std::to_string(number);
            Compare(name, kept.GetValue(type), fresh.GetValue(type));
            Compare(name + " (its percentage)", kept.GetModifier(type), fresh.GetModifier(type));
        }
    }

    void Compare(std::string_view what, float kept, float fresh) {
        if (IsSame(kept, fresh)) return;
        Describe() << "keeps " << kept << " as its " << what << ", which is " << fresh << " now\n";
    }

    // Begins a line with the character's class and record; the caller must finish it with a line
    // break.
    std::ostream& Describe() {
        return m_out << "  " << m_character.GetRTTIClassInfo()->GetName() << " \"" << m_character.GetObjectName()
                     << "\" ";
    }

    Character& m_character;
    std::ostream& m_out;
};

}  // namespace

std::string DescribeOutdatedTotals() {
    std::ostringstream out;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        Character* character = ObjectManager::GetObject<Character>(id);
        // The ids belong to objects of many kinds, and those that aren't characters give null.
        if (!character) continue;
        Comparison comparison(*character, out);
        comparison.CompareTags();
        if (character->IsAlive()) comparison.UpdateRestingSkills();
        // Read after the skills' update, so a rebuild that the update itself asks for is respected
        // too. It also skips the speeds.
        if (character->GetBio().IsRebuildDue()) continue;
        comparison.CompareTotals();
        // Speeds have a mark of their own and can be due when the totals are not.
        if (!character->GetCombatManager().GetDurationDamageMgr().IsSpeedUpdateDue()) comparison.CompareSpeeds();
    }
    return out.str();
}

}  // namespace GAME
