/*
 * Keeps a character's life, mana and constitution, and sums up the attributes that limit them.
 * Load takes the shared data of a record, LevelHasChanged turns its formulas into base values, and
 * Rebuild adds equipment, item sets and skills to get the totals. A changed attribute just marks
 * the totals as stale, and the next Update or RenewLimits rebuilds them. While m_isChanged is
 * false the character counts as full and the getters answer with the limits; SetChanged(true)
 * fills in the stored amounts, so it has to come before any change to them.
 */
#include "game/character/CharacterBio.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/core/Prefetch.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/attributes/character/CharAttributeStore.h"
#include "game/attributes/defense/DefenseAttributeStore.h"
#include "game/character/Character.h"
#include "game/character/CharacterKeys.h"
#include "game/combat/CombatManager.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/RecordShare.h"
#include "game/network/MessageDelay.h"
#include "game/player/PlayStats.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

using enum CharAttributeType;

// The arrays of slow and gained life are indexed by the number of a PlayStatsLifeType. A type
// added there without room here would be written past their end.
static_assert(CharacterBio::kNumLifeTypes == kNumPlayStatsLifeTypes);

// With a limit of 500 that is 50 per second, for all sources of slow healing together.
// Constitution is used up at the same rate.
constexpr float kSlowShare = 0.1f;  // share of the limit that slow healing restores per second

// The attributes that every character has, by their names in formulas.
constexpr std::pair<const char*, CharAttributeType> kBaseAttributes[] = {
    {"characterStrength", Strength},
    {"characterIntelligence", Intelligence},
    {"characterDexterity", Dexterity},
    {"characterLife", Life},
    {"characterLifeRegen", LifeRegen},
    {"characterConstitution", Constitution},
    {"characterMana", Mana},
    {"characterManaRegen", ManaRegen},
    {"characterOffensiveAbility", OffensiveAbility},
    {"characterDefensiveAbility", DefensiveAbility},
};

// In save order.
constexpr CharAttributeType kSavedAttributes[] = {Life, Mana, Strength, Dexterity, Intelligence, Constitution};

// The bio data that all characters of one record share.
struct BioRecord {
    // Loading happens once for a record. Characters read the result through a const pointer and
    // make their own store when a value has to differ.
    explicit BioRecord(const LoadTable& record) : record(record) {
        attributes.Load(record);
        defenses.Load(record);
    }

    // The table must outlive this object, because GetOwnStore loads from it again much later.
    const LoadTable& record;
    CharAttributeStore_Bio attributes;
    DefenseAttributeStore_Character defenses;
};

// The base attributes as formulas of the level and the players.
struct BioFormulas {
    explicit BioFormulas(const LoadTable& record) {
        for (const auto& [name, type] : kBaseAttributes) {
            const std::string text = record.GetString(name);
            if (text.empty()) gEngine->Log(kLogFailure, "-=- CharacterBio Equation load failure : %s not set ", name);
            EquationAlgebra formula =
                CompileFormula(text, name, "-=- CharacterBio Equation load failure : {name}, invalid equation {text} ");
            // A formula that is missing or can't be compiled gets no entry, so ApplyFormulas
            // leaves that attribute at the value from the character's record.
            if (!formula.IsEmpty()) formulas.emplace_back(type, std::move(formula));
        }
        if (formulas.size() < std::size(kBaseAttributes))
            ReportMistake(record.GetName(), "an attribute has no formula");  // the lines above don't name the record
    }

    std::vector<std::pair<CharAttributeType, EquationAlgebra>> formulas;
};

PlayerInfo GetPlayers() {
    PlayerInfo players;
    // Without a game engine the defaults of PlayerInfo stand in, so formulas can still be
    // evaluated.
    if (gGameEngine) gGameEngine->GetPlayerInfo(players);
    return players;
}

// The machine that controls a character decides about its death, and may have a little more of its life than this one.
// While the message of its death may be under way, the copy keeps its 0 life, so that no other blow kills it again.
bool HasSurvivedElsewhere(const Character& character) {
    const CombatManager& combat = character.GetCombatManager();
    // All three must hold: another machine is in control, no lasting damage is at work, and the
    // last attack is longer ago than a message can take. News of a death would have arrived by
    // then, so Update lets the copy regenerate from 0.
    return !GetConnections().IsControlledHere(character.GetObjectId()) && combat.GetDurationDamageMgr().IsQuiet() &&
           GetGameTimeSince(combat.GetLastAttackTime()) > kLongestMessageDelayMs;
}

// Attribute data counts difficulties from 1, the game info from 0.
unsigned GetDifficultyLevel() { return static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty()) + 1; }

float GetFinite(float value, float otherwise) { return std::isfinite(value) ? value : otherwise; }

}  // namespace

struct CharacterBio::Attributes {
    // Never null after the constructor, which sets an empty record until Load brings the real one.
    const BioRecord* record = nullptr;
    const BioFormulas* formulas = nullptr;        // null: none
    // Runs parallel to the formulas: the result at an index belongs to the formula at that index.
    std::vector<float> formulaResults;            // for the last level; empty until first evaluated
    std::unique_ptr<CharAttributeStore_Bio> own;  // the base values, once they differ from those of the record
    CharAttributeAccumulator all, base;
    bool isComplete = false;  // `all` has been filled; until then `base` is used instead

    const CharAttributeStore_Bio& GetStore() const { return own ? *own : record->attributes; }
    // Makes the character's own copy on the first write. It is loaded from the same record, so the
    // values that aren't written stay as they were.
    CharAttributeStore_Bio& GetOwnStore() {
        if (!own) {
            own = std::make_unique<CharAttributeStore_Bio>();
            own->Load(record->record);
        }
        return *own;
    }
};

CharacterBio::CharacterBio(Character& character)
    : m_character(character), m_attributes(std::make_unique<Attributes>()) {
    // Lets the getters work before Load. The table is declared first because the record below
    // keeps a reference to it.
    static const LoadTable emptyRecord;
    static const BioRecord nothing(emptyRecord);
    m_attributes->record = &nothing;
}

// Defined here because Attributes is complete only in this file, and unique_ptr needs the complete
// type to delete it.
CharacterBio::~CharacterBio() = default;

void CharacterBio::Load(const LoadTable& record, unsigned level) {
    m_attributes->record = &GetSharedFromRecord<BioRecord>(record);
    // Own values and last results belong to the old record. If they stayed, ApplyFormulas would
    // carry their surplus over into the new one.
    m_attributes->own.reset();
    m_attributes->formulaResults.clear();
    const std::string formulaFile = record.GetString(CharacterKeys::kAttributeFileName);
    // Without a file name there are no formulas, and the values in the record itself are the base
    // values at each level.
    const LoadTable* formulas = formulaFile.empty() ? nullptr : ObjectManager::LoadTableFile(formulaFile);
    m_attributes->formulas = formulas ? &GetSharedFromRecord<BioFormulas>(*formulas) : nullptr;
    // The old totals no longer apply, so the limits come from the base values until the next
    // Rebuild.
    m_attributes->isComplete = false;
    LevelHasChanged(level);
}

void CharacterBio::LevelHasChanged(unsigned level) {
    m_level = level;
    if (m_attributes->formulas) ApplyFormulas();
    ReloadBaseAttrAcc();
    m_isStale = true;
}

// The amount by which a base value exceeds its formula's last result, such as spent attribute points, is kept.
void CharacterBio::ApplyFormulas() {
    // Emptying the member lets the loop fill it anew in the order of the formulas, while the old
    // results are still at hand for comparison.
    const std::vector<float> lastResults = std::exchange(m_attributes->formulaResults, {});
    for (size_t i = 0; const auto& [type, formula] : m_attributes->formulas->formulas) {
        // With a last result of 100 and a base value of 120, 20 are kept; a new result of 110 then
        // gives 130. On the first evaluation there is nothing to compare with, so the formula
        // simply replaces the record's value.
        const float beyond = lastResults.empty() ? 0 : m_attributes->GetStore().GetBaseValue(type) - lastResults[i++];
        const float result = m_attributes->formulaResults.emplace_back(Evaluate(formula, type, m_bearer));
        // A result that was infinite or NaN would make the surplus so too and spoil the attribute
        // at every later level. Such a surplus is dropped.
        SetAttribute(type, result + GetFinite(beyond, 0));
    }
}

void CharacterBio::InitialUpdate(Character& character) {
    // Sums up at once, so that the limit checked below includes equipment and skills.
    Rebuild(character);
    if (GetLifeLimit() <= 0)
        ReportMistake(character.GetObjectName(), "without \"characterLife\" it can neither fight nor be killed");
}

void CharacterBio::BalanceHasChanged() {
    m_isStale = true;
    // Life and mana should keep their share of the limit when the balance moves it. During a hold
    // they are saved amounts that must come back as they were, so they aren't scaled.
    m_keepsShares = !m_isHeld;
}

// A saved life beyond the limit isn't cut off until the skills that items cast by themselves can raise the limit. An
// aura gives its buff a second after the load.
bool CharacterBio::AwaitsItems(int elapsedMs) {
    constexpr int kLongestMs = 1500;
    m_heldMs += elapsedMs;
    // True while the hold should go on. It ends as soon as both amounts fit under their limits,
    // and after 1500 ms in any case.
    return m_heldMs < kLongestMs && (GetCurrentLife() > GetLifeLimit() || GetCurrentMana() > GetManaLimit());
}

void CharacterBio::ClearRestorationHold(Character& character) {
    // Must be cleared before the call, since Update leaves early during a hold. With 0 ms elapsed
    // it cuts the amounts to the limits without regenerating.
    m_isHeld = false;
    Update(character, 0);
}

// --- Every frame -----------------------------------------------------------------------------------------------------

void CharacterBio::Update(Character& character, int elapsedMs) {
    // Comes before the early return below, so that the limits stay current for held and for full
    // characters too.
    if (IsRebuildDue()) {
        // KeepShares needs the old limits, which Rebuild overwrites.
        const float lifeLimit = GetLifeLimit(), manaLimit = GetManaLimit();
        Rebuild(character);
        if (std::exchange(m_keepsShares, false)) KeepShares(lifeLimit, manaLimit);
    }
    if (m_isHeld || !m_isChanged) return;

    // The mana used since the last update is deducted before regeneration, and the result stops at
    // 0. Clearing the pending amount keeps it from being deducted twice.
    m_mana = std::max(m_mana - std::exchange(m_pendingManaUse, 0.0f), 0.0f);
    // A character at 0 life must not regenerate, even if its controller hasn't noticed the death yet.
    const bool isDying = m_life <= 0 && !character.IsInvincible() && !HasSurvivedElsewhere(character);
    // With 0 ms, as in RenewLimits, nothing regenerates and only the limits are applied.
    if (elapsedMs > 0 && !isDying && character.IsAlive()) Regenerate(static_cast<float>(elapsedMs) * 0.001f);
    m_life = std::min(m_life, GetLifeLimit());
    // Regeneration adds mana without a limit of its own, so this line is what stops it. Reserved
    // mana can't be filled.
    m_mana = std::min(m_mana, GetFreeMana());
    m_constitution = std::min(m_constitution, GetConstitutionLimit());

    for (int source = 0; source < kNumLifeTypes; ++source) {
        // The gains since the last update are reported as one sum for each source, then cleared so
        // that none is counted twice.
        if (const float gained = std::exchange(m_gainedLife[source], 0.0f); gained > 0) {
            character.GetPlayStats().GainLife(gained, static_cast<PlayStatsLifeType>(source));
        }
    }
}

void CharacterBio::RenewLimits() {
    // Before the first Rebuild the figures of the base values serve, and a sum isn't forced early.
    // The 0 keeps a mere question about limits from giving regeneration.
    if (m_attributes->isComplete && IsRebuildDue()) Update(m_character, 0);
}

// The difficulty is compared each time, so a change of it is noticed without anyone reporting it.
bool CharacterBio::IsRebuildDue() const { return m_isStale || m_seenDifficulty != GetDifficultyLevel(); }

void CharacterBio::Rebuild(Character& character) {
    character.GetSkillManager().NoteChange();  // whatever changed the statistics may affect skills too
    ReloadBaseAttrAcc();
    SumUpAttributes(character, m_attributes->all);
    // The defences were needed only to weaken the debuffs while summing up.
    m_attributes->all.ReleaseDefenses();
    // Must be set before RenewFigures, which would otherwise read the base values instead of the
    // new totals.
    m_attributes->isComplete = true;
    RenewFigures();
    m_isStale = false;
    m_seenDifficulty = GetDifficultyLevel();
    // The totals include the speeds, so the character has to take them over.
    character.ForceSpeedUpdate();
}

void CharacterBio::SumUpAttributes(const Character& character, CharAttributeAccumulator& totals) const {
    // What follows only adds, so the totals of the last time have to go first.
    totals.Clear();
    // Debuffs are weakened by the defences, so these come first. The fixed seed keeps their chance rolls the same in
    // every frame and uses up no other generator's draws.
    totals.GetDefenseAttr().SetSeed(1);
    character.GetAllDefenseAttributes(totals.GetDefenseAttr());
    totals.GetDefenseAttr().ProcessDefense(character, {}, 0, 0);

    GetBaseCharAttributes(totals);
    character.GetEquipCharAttributes(totals);
    character.ContributeMiscCharAttributes(totals);
    character.ContributeGameBalanceCharAttributes(totals);
    character.GetSkillManager().GetCharAttributes(totals);
}

void CharacterBio::KeepShares(float oldLifeLimit, float oldManaLimit) {
    // At 250 of 500 life, a new limit of 600 gives 300. An old limit of 0 has no share to keep,
    // and dividing by it would spoil the amount.
    if (oldLifeLimit > 0) m_life *= GetLifeLimit() / oldLifeLimit;
    if (oldManaLimit > 0) m_mana *= GetManaLimit() / oldManaLimit;
}

void CharacterBio::Regenerate(float seconds) {
    const float life = m_figures.lifeRegen * seconds;
    if (life < 0) {
        // Stops at 1, or at the present life if that is lower already: 3 life and a loss of 5
        // leave 1, while 0.5 life stays 0.5.
        m_life = std::max(m_life + life, std::min(m_life, 1.0f));  // negative regeneration never kills
    } else {
        GainLife(life, PlayStatsLifeType::Regeneration);
    }
    m_mana = std::max(m_mana + m_figures.manaRegen * seconds, 0.0f);
    PayOutSlowHealing(kSlowShare * seconds);
    if (m_regeneratesFast) UseConstitution(kSlowShare * seconds);
}

void CharacterBio::PayOutSlowHealing(float shareOfLimit) {
    float life = shareOfLimit * GetLifeLimit();
    for (int source = 0; source < kNumLifeTypes; ++source) {
        // All sources share one allowance, in the order of their numbers. If 50 may be paid and
        // two sources hold 30 and 40, they pay 30 and 20, and 20 wait for later.
        const float paid = std::min(life, m_slowLife[source]);
        // Taken off whether or not GainLife can use it, so slow healing runs out at full life too.
        m_slowLife[source] -= paid;
        life -= paid;
        GainLife(paid, static_cast<PlayStatsLifeType>(source));
    }
    const float mana = std::min(shareOfLimit * GetManaLimit(), m_slowMana);
    m_slowMana -= mana;
    m_mana += mana;
}

void CharacterBio::UseConstitution(float shareOfLimit) {
    const float missing = std::max(GetLifeLimit() - m_life, 0.0f);
    // The smallest of rate, supply and need. With 50 allowed, 80 constitution and 20 life missing,
    // 20 are used, so none is wasted at full life.
    const float used = std::min({shareOfLimit * GetLifeLimit(), m_constitution, missing});
    GainLife(used, PlayStatsLifeType::Regeneration);
    m_constitution -= used;
}

// --- Life, mana, constitution ----------------------------------------------------------------------------------------

void CharacterBio::RenewFigures() {
    // The figures are copies for quick reading, taken from the totals or, before the first
    // Rebuild, from the base values. They have to be renewed whenever either has been summed up.
    const CharAttributeAccumulator& attributes = GetAttributes();
    m_figures = {.lifeRegen = attributes.GetValue(LifeRegen),
                 .manaRegen = attributes.GetValue(ManaRegen),
                 .freeMana = std::max(attributes.GetValue(Mana) - GetManaReserve(), 0.0f),
                 .manaLimit = attributes.GetValue(Mana),
                 .constitutionLimit = attributes.GetValue(Constitution),
                 .lifeLimit = attributes.GetValue(Life)};
}

float CharacterBio::GetManaReserve() const {
    // A reserve of 200 with a reduction of 25 leaves 150. Without the bound at 100, a greater
    // reduction would make the reserve negative and add free mana.
    const float reduction = std::min(GetAttributes().GetValue(ManaLimitReserveReduction), 100.0f);
    return GetAttributes().GetValue(ManaLimitReserve) * (1 - reduction / 100);
}

void CharacterBio::PrefetchLife() const { PrefetchMembers(m_figures.lifeLimit, m_isChanged); }

// The stored life may lie below zero after a blow, which callers see as 0. For an unchanged
// character it is out of date, so the limit is the answer.
float CharacterBio::GetCurrentLife() const { return m_isChanged ? std::max(m_life, 0.0f) : GetLifeLimit(); }

float CharacterBio::GetCurrentMana() const {
    // Mana that is booked but not yet deducted is already missing here, so it can't be spent twice
    // within a frame.
    return m_isChanged ? std::max(m_mana - m_pendingManaUse, 0.0f) : GetFreeMana();
}

float CharacterBio::GetCurrentConstitution() const {
    return m_isChanged ? std::max(m_constitution, 0.0f) : GetConstitutionLimit();
}

void CharacterBio::SetChanged(bool changed) {
    // Comes before the amounts are filled in, or a full character would start from an outdated
    // limit.
    if (changed) RenewLimits();
    // Only the step from unchanged to changed fills the amounts. Further calls leave them alone.
    if (changed && !m_isChanged) {
        m_life = GetLifeLimit();
        m_mana = GetFreeMana();
        m_constitution = GetConstitutionLimit();
    } else if (!changed) {
        // An unchanged character is full, so healing and mana use still under way have no more
        // meaning.
        m_pendingManaUse = m_slowMana = 0;
        m_slowLife = {};
    }
    m_isChanged = changed;
}

void CharacterBio::SetCurrentLife(float life) {
    RenewLimits();
    // Setting a full character to full life leaves it unchanged, so it goes on following its
    // limit.
    if (life == GetCurrentLife()) return;
    SetChanged(true);
    // The limit isn't applied here but in Update, which allows a saved life above it during a
    // hold. NaN and infinity become 0.
    m_life = GetFinite(life, 0);
}

void CharacterBio::SetCurrentMana(float mana) {
    RenewLimits();
    if (mana == GetCurrentMana()) return;
    SetChanged(true);
    m_mana = GetFinite(mana, 0);
}

void CharacterBio::SubtractLife(float amount) {
    if (std::isnan(amount)) return;
    SetChanged(true);
    // May go below zero on purpose: Character::SubtractLife measures an overkill by it.
    m_life -= amount;
}

void CharacterBio::SubtractMana(float amount) {
    if (std::isnan(amount)) return;
    SetChanged(true);
    m_pendingManaUse += amount;
}

void CharacterBio::GainLife(float amount, PlayStatsLifeType source) {
    // Healing starts from 0 even after a blow that went below: at -20 life, a gain of 50 leads to
    // 50.
    const float before = std::max(m_life, 0.0f);
    const float after = std::min(before + amount, GetLifeLimit());
    // Life above the limit, as during a hold, isn't cut by a healing that can't add anything.
    if (after <= before) return;
    m_life = after;
    // Only what really arrived counts: 30 healed at 490 of 500 life are recorded as 10.
    m_gainedLife[static_cast<int>(source)] += after - before;
}

void CharacterBio::AddLife(float amount, PlayStatsLifeType source) {
    if (std::isnan(amount)) return;
    if (amount < 0) {
        SetChanged(true);
        // Stops at 0, unlike SubtractLife, so a negative bonus leaves nothing below zero to count
        // as overkill.
        m_life = std::max(m_life + amount, 0.0f);
    } else if (m_isChanged) {
        // Reached only by a changed character; an unchanged one is at its limit, so healing has
        // nothing to add.
        GainLife(amount, source);
    }
}

void CharacterBio::AddMana(float amount) { AddUpTo(m_mana, amount, GetFreeMana()); }
void CharacterBio::AddConstitution(float amount) { AddUpTo(m_constitution, amount, GetConstitutionLimit()); }

void CharacterBio::AddUpTo(float& value, float amount, float limit) {
    if (std::isnan(amount)) return;
    if (amount < 0) SetChanged(true);
    // A value already above the limit isn't lowered by a gain: at 120 with a limit of 100, adding
    // 10 leaves 120. At 90, adding 20 gives 100. A loss stops at 0.
    if (m_isChanged) value = std::max(std::min(value + amount, std::max(limit, value)), 0.0f);
}

// Accepted even at full life: the character may be hit while the healing is still being paid out.
void CharacterBio::AddLifeSlow(float amount, PlayStatsLifeType source) {
    // Written as a negation so that NaN is turned away as well.
    if (!(amount > 0)) return;
    SetChanged(true);
    m_slowLife[static_cast<int>(source)] += amount;
}

void CharacterBio::AddManaSlow(float amount) {
    if (!(amount > 0)) return;
    SetChanged(true);
    m_slowMana += amount;
}

// --- Attributes ------------------------------------------------------------------------------------------------------

const CharAttributeAccumulator& CharacterBio::GetAttributes() const {
    // Before the first Rebuild the totals are empty, and reading them would give a limit of 0.
    return m_attributes->isComplete ? m_attributes->all : m_attributes->base;
}
const CharAttributeAccumulator& CharacterBio::GetBaseAttributes() const { return m_attributes->base; }

void CharacterBio::SetAttribute(CharAttributeType type, float value) {
    m_attributes->GetOwnStore().MoveBaseValue(type, value);
    // Leaves the base accumulator as it was. Callers run ReloadBaseAttrAcc once after their last
    // change instead of once for each attribute.
    m_isStale = true;
}

void CharacterBio::IncrementBaseAttribute(CharAttributeType type, float amount) {
    // Has to precede the change, so that the amounts are filled in from the old limits.
    SetChanged(true);
    SetAttribute(type, m_attributes->GetStore().GetBaseValue(type) + amount);
    ReloadBaseAttrAcc();
}

void CharacterBio::ReloadBaseAttrAcc() {
    m_attributes->base.Clear();
    GetBaseCharAttributes(m_attributes->base);
    // The figures may still come from the base values, so they are renewed along with them.
    RenewFigures();
}

void CharacterBio::GetBaseCharAttributes(CharAttributeAccumulator& accumulator) const {
    const CharAttributeStore_Bio& store = m_attributes->GetStore();
    store.AddToAccumulator(accumulator, GetDifficultyLevel());
    // Speeds are factors. A record leaves out those that are normal.
    for (const CharAttributeType speed : {RunSpeed, AttackSpeed, SpellCastSpeed}) {
        // Without this, a speed missing from the record would count as 0 and not as the normal 1.
        if (store.GetBaseValue(speed) == 0) accumulator.AddValue(speed, 1);
    }
}

float CharacterBio::GetOriginalCharAttribute(CharAttributeType type) const {
    // Reads the record even if the character has its own store, so spent points and formula
    // results don't show here.
    return m_attributes->record->attributes.GetBaseValue(type);
}

void CharacterBio::GetDefenseAttributes(CombatAttributeAccumulator& accumulator) const {
    m_attributes->record->defenses.AddToAccumulator(accumulator, GetDifficultyLevel());
}

// --- Replication and saves -------------------------------------------------------------------------------------------

void CharacterBio::GetCurrentBioStats(CharacterBioReplicaInfo& out) const {
    const auto getBase = [this](CharAttributeType type) {
        return ToUnsigned(m_attributes->GetStore().GetBaseValue(type));
    };
    out = {.life = ToUnsigned(GetCurrentLife()),
           .mana = ToUnsigned(GetCurrentMana()),
           .changed = m_isChanged,
           .baseLife = getBase(Life),
           .baseMana = getBase(Mana),
           .strength = getBase(Strength),
           .dexterity = getBase(Dexterity),
           .intelligence = getBase(Intelligence),
           .constitution = getBase(Constitution)};
}

void CharacterBio::RestoreCurrentBioStats(const CharacterBioReplicaInfo& info, bool withBase) {
    // Without the base values, just life, mana and the changed flag are taken over.
    if (withBase) {
        const std::pair<CharAttributeType, unsigned> values[] = {{Life, info.baseLife},
                                                                 {Mana, info.baseMana},
                                                                 {Strength, info.strength},
                                                                 {Dexterity, info.dexterity},
                                                                 {Intelligence, info.intelligence},
                                                                 {Constitution, info.constitution}};
        for (const auto& [type, value] : values) {
            // Only whole numbers are sent, so a value whose whole part matches keeps its fractional part.
            if (ToUnsigned(m_attributes->GetStore().GetBaseValue(type)) != value)
                SetAttribute(type, static_cast<float>(value));
        }
        ReloadBaseAttrAcc();
    }
    // The base values are in place by now, so the limits that SetCurrentLife renews are already
    // those of the sender.
    SetCurrentLife(static_cast<float>(info.life));
    SetCurrentMana(static_cast<float>(info.mana));
    // Comes last because the two calls above may have marked the character as changed. If the
    // sender was unchanged, the copy is full again and follows its own limits.
    SetChanged(info.changed);
}

void CharacterBio::WriteProperties(CheckedWriter& writer) const {
    writer.WriteFloat(GetCurrentLife());
    writer.WriteFloat(GetCurrentMana());
    // Takes the values from the store in use, so spent points are saved with them. ReadProperties
    // relies on the same order.
    for (const CharAttributeType type : kSavedAttributes)
        writer.WriteFloat(m_attributes->GetStore().GetBaseValue(type));
}

void CharacterBio::ReadProperties(CheckedReader& reader) {
    // Read first because they come first in the stream, but applied last, when the base values
    // that set their limits are known.
    const float life = reader.ReadFloat(), mana = reader.ReadFloat();
    for (const CharAttributeType type : kSavedAttributes) {
        const float present = m_attributes->GetStore().GetBaseValue(type);
        // A value that isn't finite is read past, and the present one stays, so one damaged number
        // doesn't spoil the attribute.
        SetAttribute(type, GetFinite(reader.ReadFloat(), present));
    }
    ReloadBaseAttrAcc();
    SetCurrentLife(GetFinite(life, GetCurrentLife()));
    SetCurrentMana(GetFinite(mana, GetCurrentMana()));
}

// --- Formulas --------------------------------------------------------------------------------------------------------

float CharacterBio::Evaluate(const EquationAlgebra& formula, CharAttributeType type, Bearer bearer) const {
    struct Variables final : EquationAlgebraResolver {
        Variables(const CharacterBio& bio, bool isAlone, bool isHero) : bio(bio), isAlone(isAlone), isHero(isHero) {}
        bool ResolveEquationVariable(const char* name, float& value) const override {
            // The character's own names take precedence; the players are asked only about the
            // others.
            if (bio.ResolveOwnVariable(name, value)) return true;
            PlayerInfo players = GetPlayers();
            // Evaluates as if this character were the one player: at level 10, the three levels
            // are 10 and the count is 1. For a hero the difficulty is 0 as well, so neither
            // company nor difficulty changes the base values.
            if (isAlone) players = {bio.m_level, bio.m_level, bio.m_level, 1, isHero ? 0 : players.gameDifficulty};
            return players.ResolveEquationVariable(name, value);
        }
        const CharacterBio& bio;
        bool isAlone, isHero;
    };
    const bool isHero = bearer == Bearer::Hero;
    // Life and mana of a copy are worked out without the other players, its other attributes with
    // them.
    const bool isSentByServer = bearer == Bearer::Copy && (type == Life || type == Mana);
    return formula.Evaluate(Variables(*this, isHero || isSentByServer, isHero));
}

int CharacterBio::GetBaseBeyondCopy(CharAttributeType type) const {
    // Serves for attributes without a formula; otherwise the result of the formula replaces it.
    float ofCopy = GetOriginalCharAttribute(type);
    if (m_attributes->formulas) {
        for (const auto& [formulaType, formula] : m_attributes->formulas->formulas) {
            if (formulaType == type) ofCopy = Evaluate(formula, type, Bearer::Copy);
        }
    }
    // Tells how far the base value exceeds what a copy works out by itself. A base of 130.4
    // against 100 gives 30, and a lower base gives a negative number.
    return ToInt(std::round(m_attributes->GetStore().GetBaseValue(type) - ofCopy));
}

bool CharacterBio::ResolveEquationVariable(const char* name, float& value) const {
    // Unlike Evaluate, this always uses the real players, even for a hero.
    return ResolveOwnVariable(name, value) || GetPlayers().ResolveEquationVariable(name, value);
}

bool CharacterBio::ResolveOwnVariable(const char* name, float& value) const {
    for (const auto& [variable, type] : kBaseAttributes) {
        if (!IsSameEquationVariable(name, variable)) continue;
        // The value comes from the record and not from the character's own store. Otherwise a
        // formula that names its own attribute would build on its last result and grow with each
        // evaluation.
        value = GetOriginalCharAttribute(type);
        return true;
    }
    // On any other name `value` is left untouched, and the caller goes on to ask the players.
    if (!IsSameEquationVariable(name, "charLevel")) return false;
    value = static_cast<float>(m_level);
    return true;
}

}  // namespace GAME
