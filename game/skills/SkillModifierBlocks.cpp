/*
 * Loads, adds up and describes two blocks of per-level skill numbers. Tables tie record keys to
 * members, and loading, adding and counting run over the same tables, so a row added there takes
 * part in all three; the text functions name their members one by one. Numbers go from a record's
 * lists through `Load` into a block, `+=` adds other blocks to it, and `CreateText` or
 * `CreateNextText` turns the result into lines.
 */
#include "game/skills/SkillModifierBlocks.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillTextWriter.h"

namespace GAME {
namespace {

// One row of a table: the record key and the member it fills. The number's type is part of the
// row's type, so floats and ints need separate tables.
template <class Block, class Number>
struct Field {
    RecordKey key;
    Number Block::*member;
    const CountLimit* limit = nullptr;  // bounds a count on both sides: modifiers may be negative
};

using Numbers = SkillProfile_Modifiers;
constexpr Field<Numbers, float> kFractions[] = {
    {"skillManaCost", &Numbers::manaCost},
    {"skillActiveLifeCost", &Numbers::activeLifeCost},
    {"skillActiveManaCost", &Numbers::activeManaCost},
    {"skillActiveDuration", &Numbers::activeDuration},
    {"skillTargetInterval", &Numbers::targetInterval},
    {"skillTargetRadius", &Numbers::targetRadius},
    {"skillTargetAngle", &Numbers::targetAngle},
    {"skillCooldownTime", &Numbers::cooldownTime},
    {"skillSpeedAcceleration", &Numbers::speedAcceleration},
    {"explosionRadius", &Numbers::explosionRadius},
    {"projectileLaunchRotation", &Numbers::projectileLaunchRotation},
    {"projectileAngle", &Numbers::projectileAngle},
    {"projectilePiercing", &Numbers::projectilePiercing},
    {"waveStartWidth", &Numbers::waveStartWidth},
    {"waveEndWidth", &Numbers::waveEndWidth},
    {"waveDistance", &Numbers::waveDistance},
};
// Only the launch number has a limit; the target number is loaded and added without one.
constexpr Field<Numbers, int> kWholes[] = {
    {"skillTargetNumber", &Numbers::targetNumber},
    {"projectileLaunchNumber", &Numbers::projectileLaunchNumber, &kProjectileLimit},
};

using Projectile = SkillProfile_ProjectileModifiers;
constexpr Field<Projectile, float> kProjectileFractions[] = {
    {"projectileExplosionRadius", &Projectile::projectileExplosionRadius},
    {"projectilePiercingChance", &Projectile::piercingChance},
};
constexpr Field<Projectile, int> kProjectileWholes[] = {
    {"projectileFragmentsLaunchNumberMin", &Projectile::fragmentsLaunchNumberMin, &kProjectileLimit},
    {"projectileFragmentsLaunchNumberMax", &Projectile::fragmentsLaunchNumberMax, &kProjectileLimit},
};

// Fills each listed member from entry `index` of its key, with 0 as the default. Members outside
// the tables keep their values.
void LoadFields(auto& block, const LoadTable& record, unsigned index, const auto& fractions, const auto& wholes) {
    for (const auto& field : fractions) block.*field.member = record.GetFloat(field.key, index, 0);
    for (const auto& field : wholes) {
        // A reference to the member itself, so the bound below changes the block and not a copy.
        int& number = block.*field.member = record.GetInt(field.key, index, 0);
        // `max` sets the lower bound before `BoundCount` gets the number: with a `most` of 100,
        // -250 goes in as -100.
        if (field.limit) number = BoundCount(std::max(number, -field.limit->most), *field.limit, record.GetName());
    }
}

void AddFields(auto& block, const auto& other, const auto& fractions, const auto& wholes) {
    for (const auto& field : fractions) block.*field.member += other.*field.member;
    for (const auto& field : wholes) {
        int& number = block.*field.member;
        // The sum is formed in 64 bits, where two ints can't overflow: 2147483647 + 1 is
        // 2147483648 before `ToWhole` makes it an int.
        number = ToWhole<int>(int64_t{number} + other.*field.member);
        // Bounds only the top, so negative sums remain. The order of additions can therefore
        // matter: with a `most` of 100, 90 + 20 - 20 ends at 80, but 90 - 20 + 20 ends at 90.
        if (field.limit) number = std::min(number, field.limit->most);
    }
}

// Gives the length of the longest list among the fields' keys. Keys of whole numbers are read as
// floats too, since only the size is used.
unsigned CountFieldEntries(const LoadTable& record, const auto& fields) {
    std::vector<float> values;
    size_t count = 0;
    for (const auto& field : fields) {
        // `values` is reused for each key, so the count relies on this call replacing the old
        // contents.
        record.GetFloatArray(field.key, values);
        count = std::max(count, values.size());
    }
    return static_cast<unsigned>(count);
}

// These rows are constant; the two whose tag depends on the owner are built in `WriteText`.
constexpr SkillTextRow kManaCost{kNotZero, kNotZero, "SkillCostFormat", "ManaCost"};
constexpr SkillTextRow kManaCostPerSecond{kNotZero, kNotZero, "SkillCostFormat", "ManaCostPerSecond"};
constexpr SkillTextRow kActiveManaCost{kPositive, kPositive, "SkillCostFormat", "ActiveManaCost"};
constexpr SkillTextRow kActiveLifeCost{kPositive, kPositive, "SkillCostFormat", "ActiveLifeCost"};
constexpr SkillTextRow kCooldownTime{kNotZero, kNotZero, "SkillSecondFormat", "CooldownTime"};
constexpr SkillTextRow kActiveDuration{kNotZero, kPositive, "SkillSecondFormat", "ActiveDuration"};
constexpr SkillTextRow kTargetAngle{kPositive, kPositive, "TargetAngle"};
constexpr SkillTextRow kTargetNumber{kNotZero, kNotZero, "TargetNumber"};
constexpr SkillTextRow kLaunchNumberOfModifier{kNotZero, kNotZero, "ProjectileLaunchNumberMod"};
constexpr SkillTextRow kPiercingChance{kPositive, kPositive, "ProjectilePiercingChance"};
constexpr SkillTextRow kSpeedAcceleration{kPositive, kPositive, "SkillSecondFormat", "RunSpeedAcceleration"};
// Has the same tag as `kPiercingChance` but a different second condition, so the two rows aren't
// interchangeable.
constexpr SkillTextRow kPiercingChanceOfBlock{kPositive, kNotZero, "ProjectilePiercingChance"};
constexpr SkillTextRow kExplosionRadiusOfBlock{kPositive, kNotZero, "SkillDistanceFormat", "ExplosionRadius"};

// A single projectile gets no line, unless the next level reduces the number to 1.
void WriteLaunchNumber(SkillTextWriter& writer, const Skill& owner, int number, int present) {
    // A modifier skill has a row with its own conditions, so the rule for a single projectile
    // doesn't apply to it. For other skills the cast to unsigned makes a negative number very
    // large: in the present text 0 and 1 get no line, while 2 and -1 do. In the next level's text
    // 3 after 3 gets none, and 1 after 2 gets one.
    if (owner.IsSkillModifier())
        writer.AddRow(kLaunchNumberOfModifier, number, present);
    else if (writer.IsNext() ? number != present : static_cast<unsigned>(number) > 1)
        writer.Add("ProjectileLaunchNumber", number);
}

// `present` is used only for the next level's text.
void WriteText(SkillTextWriter writer, const Skill& owner, const Numbers& numbers, const Numbers& present,
               const std::vector<std::wstring>& extraLines) {
    const bool paysAgainAndAgain = numbers.costInterval != 0;
    // Turns the cost of one charge into a cost per second: 12 mana every 0.5 seconds is shown as
    // 24. The 1 leaves a single cost as it is and keeps the division away from zero.
    const float interval = paysAgainAndAgain ? numbers.costInterval : 1;
    // Both costs are divided by the interval of `numbers`, so they are compared on the same scale
    // and `present.costInterval` isn't used.
    writer.AddRow(paysAgainAndAgain ? kManaCostPerSecond : kManaCost, numbers.manaCost / interval,
                  present.manaCost / interval);
    writer.AddRow(kActiveManaCost, numbers.activeManaCost, present.activeManaCost);
    writer.AddRow(kActiveLifeCost, numbers.activeLifeCost, present.activeLifeCost);
    // There are no present lines to compare these with, so a caller of `CreateNextText` must pass
    // only the ones it wants in that text.
    for (const std::wstring& line : extraLines) writer.AddText(line);

    writer.AddRow(kCooldownTime, numbers.cooldownTime, present.cooldownTime);
    writer.AddRow(kActiveDuration, numbers.activeDuration, present.activeDuration);
    writer.AddRow(kTargetAngle, numbers.targetAngle, present.targetAngle);
    writer.AddRow(kTargetNumber, numbers.targetNumber, present.targetNumber);
    WriteLaunchNumber(writer, owner, numbers.projectileLaunchNumber, present.projectileLaunchNumber);
    writer.AddRow(kPiercingChance, numbers.projectilePiercing, present.projectilePiercing);
    // Built on each call because the owner supplies the tag; so is the explosion radius row below.
    writer.AddRow({kPositive, kPositive, "SkillDistanceFormat", owner.GetTargetRadiusTag()}, numbers.targetRadius,
                  present.targetRadius);
    writer.AddRow({kPositive, kNotZero, "SkillDistanceFormat", owner.GetExplosionRadiusTag()}, numbers.explosionRadius,
                  present.explosionRadius);
    writer.AddRow(kSpeedAcceleration, numbers.speedAcceleration, present.speedAcceleration);
}

void WriteText(SkillTextWriter writer, const Projectile& numbers, const Projectile& present) {
    const int min = numbers.fragmentsLaunchNumberMin;
    const int max = numbers.fragmentsLaunchNumberMax;
    // The present text goes by the minimum alone: 2 to 4 gets a line, 0 to 4 doesn't. The next
    // level's text has one when either end changes, as in 2 to 4 after 2 to 3.
    const bool hasFragments =
        writer.IsNext() ? min != present.fragmentsLaunchNumberMin || max != present.fragmentsLaunchNumberMax : min != 0;
    // Equal ends are written as one number: 3 and 3 gives 3, while 2 and 5 gives both.
    if (hasFragments && min == max)
        writer.Add("ProjectileFragmentsLaunchNumber", min);
    else if (hasFragments)
        writer.Add("ProjectileFragmentsLaunchNumberMinMax", min, max);
    writer.AddRow(kPiercingChanceOfBlock, numbers.piercingChance, present.piercingChance);
    writer.AddRow(kExplosionRadiusOfBlock, numbers.projectileExplosionRadius, present.projectileExplosionRadius);
}

}  // namespace

// Doesn't touch `costInterval`, so that may be set before or after loading.
void SkillProfile_Modifiers::Load(const LoadTable& record, unsigned index) {
    LoadFields(*this, record, index, kFractions, kWholes);
}

// Lists may differ in length: 16 mana costs and 3 target numbers give 16.
unsigned SkillProfile_Modifiers::CountEntries(const LoadTable& record) {
    return std::max(CountFieldEntries(record, kFractions), CountFieldEntries(record, kWholes));
}

// The sums of fractions have no bounds, so negative modifiers can take them below zero.
SkillProfile_Modifiers& SkillProfile_Modifiers::operator+=(const SkillProfile_Modifiers& other) {
    AddFields(*this, other, kFractions, kWholes);
    return *this;
}

void SkillProfile_Modifiers::CreateText(const Skill& owner, GameTextClass style,
                                        const std::vector<std::wstring>& extraLines,
                                        std::vector<GameTextLine>& lines) const {
    WriteText({SkillTextWriter::Text::Present, style, lines}, owner, *this, {}, extraLines);
}

void SkillProfile_Modifiers::CreateNextText(const Skill& owner, GameTextClass style,
                                            const SkillProfile_Modifiers& current,
                                            const std::vector<std::wstring>& extraLines,
                                            std::vector<GameTextLine>& lines) const {
    // `*this` holds the numbers to show and `current` those to compare with; swapped, the text
    // would show the old level.
    WriteText({SkillTextWriter::Text::Next, style, lines}, owner, *this, current, extraLines);
}

void SkillProfile_ProjectileModifiers::Load(const LoadTable& record, unsigned index) {
    // Both names are read without `index`, so each level of a record gets the same ones.
    projectileOverride = record.GetString("projectileOverride");
    fragmentsName = record.GetString("projectileFragmentsName");
    LoadFields(*this, record, index, kProjectileFractions, kProjectileWholes);
}

unsigned SkillProfile_ProjectileModifiers::CountEntries(const LoadTable& record) {
    // A record with only a name still counts as one entry, so a caller that loads by count doesn't
    // pass over it.
    const bool hasNames = record.HasKey("projectileOverride") || record.HasKey("projectileFragmentsName");
    return std::max({CountFieldEntries(record, kProjectileFractions), CountFieldEntries(record, kProjectileWholes),
                     hasNames ? 1u : 0u});
}

SkillProfile_ProjectileModifiers& SkillProfile_ProjectileModifiers::operator+=(
    const SkillProfile_ProjectileModifiers& other) {
    // An empty override must not erase an earlier one: "a", then empty, leaves "a", while "a",
    // then "b", gives "b". The order of additions therefore matters here too.
    if (!other.projectileOverride.empty()) projectileOverride = other.projectileOverride;
    AddFields(*this, other, kProjectileFractions, kProjectileWholes);
    return *this;
}

void SkillProfile_ProjectileModifiers::CreateText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    WriteText({SkillTextWriter::Text::Present, style, lines}, *this, {});
}

void SkillProfile_ProjectileModifiers::CreateNextText(GameTextClass style,
                                                      const SkillProfile_ProjectileModifiers& current,
                                                      std::vector<GameTextLine>& lines) const {
    // As with the other block, the numbers to show come first and the present ones second.
    WriteText({SkillTextWriter::Text::Next, style, lines}, *this, current);
}

}  // namespace GAME
