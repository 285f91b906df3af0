#pragma once

#include <array>
#include <memory>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class CharAttributeAccumulator;
class Character;
class CheckedReader;
class CheckedWriter;
class CombatAttributeAccumulator;
class LoadTable;
enum class CharAttributeType : int;
enum class PlayStatsLifeType : int;

// Life, mana and base attributes as they travel to other machines.
struct CharacterBioReplicaInfo {
    unsigned life = 0, mana = 0;
    bool changed = false;
    unsigned baseLife = 0, baseMana = 0, strength = 0, dexterity = 0, intelligence = 0, constitution = 0;
};

// Life, mana, constitution and the statistics of one character, which owns it and updates it every frame. The totals
// are those of the last update: they sum up what the record, equipment, skills, buffs and the game's balance give.
//
// `AttributesHaveChanged` is the one mark that says that the totals are out of date; skills set it with every change of
// theirs. The next update makes the totals anew, and with them the base values, the limits and the character's speeds.
//
// Life and mana equal their limits, whatever those become, until something takes from them or sets them. From then on
// they are the character's own: `IsChanged`.
class CharacterBio final : public EquationAlgebraResolver {
public:
    static constexpr int kNumLifeTypes = 5;

    CharacterBio();
    ~CharacterBio();

    void Load(const LoadTable& record, unsigned level);
    void InitialUpdate(Character&);  // also for characters that never enter the world
    void Update(Character&, int elapsedMs);
    void LevelHasChanged(unsigned level);
    void BalanceHasChanged();                           // life and mana keep their shares of the limits
    void AttributesHaveChanged() { m_isStale = true; }  // of anything that adds to the statistics
    bool IsRebuildDue() const;                          // the totals are marked, or are those of another difficulty

    // After a load nothing regenerates and nothing is cut down to the limits, which the equipment hasn't raised yet.
    // Whoever sets up a character ends that.
    bool IsHeld() const { return m_isHeld; }
    void ClearRestorationHold(Character&);

    float GetCurrentLife() const;                                        // never below 0, like the next two
    float GetLifeBelowZero() const { return m_life < 0 ? -m_life : 0; }  // by how much the last blow was too strong
    float GetCurrentMana() const;                                        // less the use that the next update charges
    float GetCurrentConstitution() const;
    float GetLifeLimit() const { return m_figures.lifeLimit; }
    float GetManaLimit() const { return m_figures.manaLimit; }
    float GetManaReserve() const;  // the part of the mana limit that skills in effect keep
    bool IsChanged() const { return m_isChanged; }
    void PrefetchLife() const;

    // Of level state, saves and replication. What isn't a number counts as 0.
    void SetCurrentLife(float life);
    void SetCurrentMana(float mana);
    void SetChanged(bool changed);

    // An amount that isn't a number is ignored.
    void SubtractLife(float amount);                // may go below 0
    void SubtractMana(float amount);                // at the next update
    void AddLife(float amount, PlayStatsLifeType);  // at once, between 0 and the limit, like the next two
    void AddMana(float amount);
    void AddConstitution(float amount);
    void AddLifeSlow(float amount, PlayStatsLifeType);  // a tenth of the limit a second, like the next one
    void AddManaSlow(float amount);
    void SetAcceleratedLifeRegen(bool on) { m_regeneratesFast = on; }  // at the cost of constitution

    const CharAttributeAccumulator& GetAttributes() const;                           // everything
    const CharAttributeAccumulator& GetBaseAttributes() const;                       // the base values alone
    void SumUpAttributes(const Character&, CharAttributeAccumulator& totals) const;  // afresh; draws no random number
    void SetAttribute(CharAttributeType, float value);                               // a base value
    void IncrementBaseAttribute(CharAttributeType, float amount);
    void ReloadBaseAttrAcc();
    void GetBaseCharAttributes(CharAttributeAccumulator&) const;
    float GetOriginalCharAttribute(CharAttributeType) const;  // as it stands in the record
    void GetDefenseAttributes(CombatAttributeAccumulator&) const;

    void GetCurrentBioStats(CharacterBioReplicaInfo& out) const;
    void RestoreCurrentBioStats(const CharacterBioReplicaInfo&, bool withBase);
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&);

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    // The statistics, and what has added to them.
    struct Attributes;
    // What every frame needs of `GetAttributes`, near at hand.
    struct Figures {
        float lifeRegen = 0, manaRegen = 0;  // a second
        float freeMana = 0;                  // the limit less the reserve
        float manaLimit = 0, constitutionLimit = 0, lifeLimit = 0;
    };

    void ApplyFormulas();
    void Rebuild(Character&);
    void KeepShares(float oldLifeLimit, float oldManaLimit);
    void Regenerate(float seconds);
    void PayOutSlowHealing(float shareOfLimit);
    void UseConstitution(float shareOfLimit);
    void GainLife(float amount, PlayStatsLifeType);
    void AddUpTo(float& value, float amount, float limit);
    void RenewFigures();
    float GetFreeMana() const { return m_figures.freeMana; }
    float GetConstitutionLimit() const { return m_figures.constitutionLimit; }

    std::unique_ptr<Attributes> m_attributes;

    unsigned m_level = 0;
    unsigned m_seenDifficulty = 0;  // as of the totals
    float m_pendingManaUse = 0;
    std::array<float, kNumLifeTypes> m_slowLife{};    // still to be paid out, by its source
    std::array<float, kNumLifeTypes> m_gainedLife{};  // since the last update
    float m_slowMana = 0;

    Figures m_figures;
    float m_life = 0, m_mana = 0, m_constitution = 0;  // only count once they are changed
    bool m_isChanged = false;
    bool m_isHeld = true;
    bool m_isStale = true;
    bool m_keepsShares = false;
    bool m_regeneratesFast = false;
};

}  // namespace GAME
