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

// Life, mana and base attributes as they are sent to other machines.
struct CharacterBioReplicaInfo {
    unsigned life = 0, mana = 0;
    bool changed = false;
    unsigned baseLife = 0, baseMana = 0, strength = 0, dexterity = 0, intelligence = 0, constitution = 0;
};

// Life, mana, constitution and the statistics of one character, which owns it and updates it every frame. The totals
// are those of the last update: they sum up what the record, equipment, skills, buffs and the game's balance give.
//
// `AttributesHaveChanged` is the only way to mark the totals as stale; skills call it whenever they have changed. The
// next update recomputes the totals, and with them the base values, the limits and the character's speeds. Whatever
// takes or gives life or mana before that update recomputes them first: what a player did in several frames can reach
// his copy in one, and must leave it with the same life.
//
// Life and mana follow their limits until something reduces or sets them. From then on they are stored values, and
// `IsChanged` is true.
class CharacterBio final : public EquationAlgebraResolver {
public:
    static constexpr int kNumLifeTypes = 5;

    explicit CharacterBio(Character&);
    ~CharacterBio();

    void Load(const LoadTable& record, unsigned level);
    void InitialUpdate(Character&);  // also for characters that never enter the world
    void Update(Character&, int elapsedMs);
    void LevelHasChanged(unsigned level);
    // The formulas for base values can depend on the players of the game. Which players they see:
    enum class Bearer {
        Hero,  // only the hero himself, in the first difficulty: his saved values must not depend on who else plays
        Copy,  // a client's copy of a monster: for life and mana, one player of the monster's level
        Other  // all players
    };
    void SetBearer(Bearer bearer) { m_bearer = bearer; }  // takes effect when the level is next set
    int GetBaseBeyondCopy(CharAttributeType) const;       // what the server adds to the life or mana of a client's copy
    void BalanceHasChanged();                             // life and mana keep their shares of the limits
    void AttributesHaveChanged() { m_isStale = true; }    // call once a source of statistics has changed
    bool IsRebuildDue() const;                            // the totals are stale, or are for another difficulty

    void RenewLimits();  // if the totals are stale

    // After a load the bio is held: nothing regenerates and nothing is clamped to the limits, which the equipment
    // hasn't raised yet. The code that sets up the character calls ClearRestorationHold.
    bool IsHeld() const { return m_isHeld; }
    bool AwaitsItems(int elapsedMs);  // call each frame while it is held
    void ClearRestorationHold(Character&);

    float GetCurrentLife() const;                                        // never below 0
    float GetLifeBelowZero() const { return m_life < 0 ? -m_life : 0; }  // the overkill of the last hit
    float GetCurrentMana() const;  // less the cost that the next update charges; never below 0
    float GetCurrentConstitution() const;
    float GetLifeLimit() const { return m_figures.lifeLimit; }
    float GetManaLimit() const { return m_figures.manaLimit; }
    float GetManaReserve() const;  // the part of the mana limit that active skills reserve
    bool IsChanged() const { return m_isChanged; }
    void PrefetchLife() const;

    // For level state, saves and replication. NaN counts as 0. Setting the current value changes nothing, so that full
    // life goes on following its limit.
    void SetCurrentLife(float life);
    void SetCurrentMana(float mana);
    void SetChanged(bool changed);

    // The Add functions keep the value between 0 and its limit. Those with "Slow" pay the amount out over time, a tenth
    // of the limit each second. An amount of NaN is ignored.
    void SubtractLife(float amount);  // may go below 0
    void SubtractMana(float amount);  // at the next update
    void AddLife(float amount, PlayStatsLifeType);
    void AddMana(float amount);
    void AddConstitution(float amount);
    void AddLifeSlow(float amount, PlayStatsLifeType);
    void AddManaSlow(float amount);
    void SetAcceleratedLifeRegen(bool on) { m_regeneratesFast = on; }  // at the cost of constitution

    const CharAttributeAccumulator& GetAttributes() const;                           // totals from all sources
    const CharAttributeAccumulator& GetBaseAttributes() const;                       // the base values alone
    void SumUpAttributes(const Character&, CharAttributeAccumulator& totals) const;  // recomputes; makes no random draw
    void SetAttribute(CharAttributeType, float value);  // a base value; those of other difficulties move with it
    void IncrementBaseAttribute(CharAttributeType, float amount);
    void ReloadBaseAttrAcc();
    void GetBaseCharAttributes(CharAttributeAccumulator&) const;
    float GetOriginalCharAttribute(CharAttributeType) const;  // the record's value
    void GetDefenseAttributes(CombatAttributeAccumulator&) const;

    void GetCurrentBioStats(CharacterBioReplicaInfo& out) const;
    void RestoreCurrentBioStats(const CharacterBioReplicaInfo&, bool withBase);
    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&);

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    // The statistics, and what has added to them.
    struct Attributes;
    // Cached values from `GetAttributes` that every frame needs.
    struct Figures {
        float lifeRegen = 0, manaRegen = 0;  // per second
        float freeMana = 0;                  // the limit less the reserve
        float manaLimit = 0, constitutionLimit = 0, lifeLimit = 0;
    };

    float Evaluate(const EquationAlgebra&, CharAttributeType, Bearer) const;
    bool ResolveOwnVariable(const char* name, float& value) const;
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

    Character& m_character;
    std::unique_ptr<Attributes> m_attributes;

    unsigned m_level = 0;
    unsigned m_seenDifficulty = 0;  // the difficulty for which the totals were computed
    float m_pendingManaUse = 0;
    std::array<float, kNumLifeTypes> m_slowLife{};    // still to be paid out, by source
    std::array<float, kNumLifeTypes> m_gainedLife{};  // since the last update, by source
    float m_slowMana = 0;

    Figures m_figures;
    float m_life = 0, m_mana = 0, m_constitution = 0;  // valid only while IsChanged
    bool m_isChanged = false;
    bool m_isHeld = true;
    int m_heldMs = 0;
    bool m_isStale = true;
    bool m_keepsShares = false;
    bool m_regeneratesFast = false;
    Bearer m_bearer = Bearer::Other;
};

}  // namespace GAME
