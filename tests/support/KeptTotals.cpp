#include "tests/support/KeptTotals.h"

#include <cmath>
#include <sstream>

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CharAttributeAccumulator.h"
#include "game/combat/CombatManager.h"

namespace GAME {
namespace {

bool IsSame(float kept, float fresh) { return kept == fresh || (std::isnan(kept) && std::isnan(fresh)); }

class Comparison {
public:
    Comparison(const Character& character, std::ostream& out) : m_character(character), m_out(out) {}

    void CompareTotals() {
        const CharacterBio& bio = m_character.GetBio();
        CharAttributeAccumulator totals, base;
        bio.SumUpAttributes(m_character, totals);
        bio.GetBaseCharAttributes(base);
        Compare("total", bio.GetAttributes(), totals);
        Compare("base value", bio.GetBaseAttributes(), base);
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
        m_out << "  " << m_character.GetRTTIClassInfo()->GetName() << " \"" << m_character.GetObjectName()
              << "\" keeps " << kept << " as its " << what << ", which is " << fresh << " now\n";
    }

    const Character& m_character;
    std::ostream& m_out;
};

}  // namespace

std::string DescribeOutdatedTotals() {
    std::ostringstream out;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const Character* character = ObjectManager::GetObject<Character>(id);
        if (!character || character->GetBio().IsRebuildDue()) continue;
        Comparison comparison(*character, out);
        comparison.CompareTotals();
        if (!character->GetCombatManager().GetDurationDamageMgr().IsSpeedUpdateDue()) comparison.CompareSpeeds();
    }
    return out.str();
}

}  // namespace GAME
