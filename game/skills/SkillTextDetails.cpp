/*
 * Turns a skill's profile numbers into display lines, once for its present level and once for what
 * the next level would change. Each public pair of functions picks the two levels and a writer
 * mode, then hands over to shared code such as WriteEffects, so both texts keep the same line
 * order. The writer's mode decides whether a number is tested against zero or against the present
 * level. Modifier numbers take another route: they are gathered into records that write their own
 * text. Everything is appended to the caller's list of lines, so the order of calls is the order
 * on screen.
 */
#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/skills/LinkedSkills.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/SkillTextWriter.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/secondaries/SkillSecondary.h"

namespace GAME {
namespace {

using Text = SkillTextWriter::Text;

constexpr auto kSeveral = NumberTest::Several;
constexpr SkillTextRow kChanceWeight{kNotZero, kNotZero, "SkillChanceWeight"};
constexpr SkillTextRow kLifeMonitor{kPositive, kPositive, "LifeMonitorPercent"};
constexpr SkillTextRow kActivationChance{kPositive, kPositive, "SkillPercentFormat", "SkillActivationChance"};
// The two tests differ on purpose of the mode: a single projectile gets no line in the present
// text, but a step from 0 to 1 shows in the next one. kPetLimit uses Several for both, so 0 to 1
// stays hidden and 1 to 2 shows.
constexpr SkillTextRow kNumberOfProjectiles{kSeveral, kNotZero, "ProjectileLaunchNumber"};
constexpr SkillTextRow kAbsorption{kPositive, kPositive, "SkillDamageAbsorption"};
constexpr SkillTextRow kAbsorptionPercent{kPositive, kPositive, "SkillDamageAbsorptionPercent"};
constexpr SkillTextRow kPetLimit{kSeveral, kSeveral, "SkillPetLimit"};
constexpr SkillTextRow kEnhancement{kNotZero, kNotZero, "SkillEnhancement"};

// A bonus with an absolute and a percentage part, shown in one line.
struct Bonus {
    float absolute, percent;
    bool operator==(const Bonus&) const = default;
};
struct BonusTexts {
    // Formats for the three cases of a Bonus; `both` takes the absolute part first, then the
    // percentage.
    const char *both, *absolute, *percent;
};
constexpr BonusTexts kLifeBonus{"SkillLifeBonusAndPercent", "SkillLifeBonus", "SkillLifePercent"};
constexpr BonusTexts kManaBonus{"SkillManaBonusAndPercent", "SkillManaBonus", "SkillManaPercent"};

// The next level's text shows new totals, not increases, and repeats an unchanged part if the
// other one changes: from 50 and 10% to 60 and 10%, the line holds 60 and 10. `present` has no
// influence on the present text, where two zero parts write nothing.
void WriteBonus(SkillTextWriter& writer, const BonusTexts& texts, const Bonus& bonus, const Bonus& present) {
    if (writer.IsNext() && bonus == present) return;
    if (bonus.absolute != 0 && bonus.percent != 0)
        writer.Add(texts.both, bonus.absolute, bonus.percent);
    else if (bonus.absolute != 0)
        writer.Add(texts.absolute, bonus.absolute);
    else if (bonus.percent != 0)
        writer.Add(texts.percent, bonus.percent);
}

struct ChargeTexts {
    const char *max, *first, *further;
};
constexpr ChargeTexts kCharges{"SkillChargeMax", "SkillChargeLevel", "SkillChargeLevel2"};
constexpr ChargeTexts kNextCharges{"SkillChargeMaxMod", "SkillChargeLevelMod", "SkillChargeLevelMod2"};

// How many charges there are, and what each of them is worth in percent.
void WriteCharges(SkillTextWriter& writer, const SkillProfile& profile, int charges, int present) {
    // The multipliers don't depend on the level, so a next level with the same number of charges
    // has nothing new to tell.
    if (charges == (writer.IsNext() ? present : 0)) return;
    const ChargeTexts& texts = writer.IsNext() ? kNextCharges : kCharges;
    const LocalizationManager& localization = LocalizationManager::Instance();
    std::wstring line = localization.Localize("SkillIntFormat", charges, texts.max);
    const std::vector<float>& multipliers = profile.GetChargeMultipliers();
    // Without multipliers a single entry of 100 percent is shown, whatever the number of charges.
    if (multipliers.empty()) line += localization.Localize(texts.first, 100);
    // Stops at the shorter of the two counts: 5 charges with 3 multipliers give one `first` and
    // two `further` entries, and no index runs past the vector.
    for (int i = 0; i < std::min(charges, static_cast<int>(multipliers.size())); ++i)
        line += localization.Localize(i == 0 ? texts.first : texts.further, ToInt(multipliers[i]));
    // AddText would strip the formatting from the next level's text; this call keeps it in both.
    writer.AddColoured(line);
}

}  // namespace

// --- The lines before and after the costs ----------------------------------------------------------------------------

void Skill::WriteChances(SkillTextWriter writer, unsigned level, unsigned presentLevel) const {
    const SkillProfile& profile = GetSkillProfile();
    writer.AddRow(kChanceWeight, profile.GetChanceWeight(level), profile.GetChanceWeight(presentLevel));
    writer.AddRow(kLifeMonitor, profile.GetLifeMonitorPercent(level), profile.GetLifeMonitorPercent(presentLevel));
    writer.AddRow(kActivationChance, profile.GetActivationChance(level), profile.GetActivationChance(presentLevel));
}

void Skill::WriteEffects(SkillTextWriter writer, unsigned level, unsigned presentLevel) const {
    const SkillProfile& profile = GetSkillProfile();
    WriteCharges(writer, profile, profile.GetMaxChargeLevel(level), profile.GetMaxChargeLevel(presentLevel));
    writer.AddRow(kNumberOfProjectiles, profile.GetNumberOfProjectiles(level),
                  profile.GetNumberOfProjectiles(presentLevel));
    // Not compared with the present level, so the next level's text has this line even if the
    // percentage stays the same.
    if (profile.GetUseDamageType() == SkillDamageType::Weapon) WriteWeaponDamage(writer, level);
    WriteBonus(writer, kLifeBonus, {profile.GetLifeBonusAbsolute(level), profile.GetLifeBonusPercentage(level)},
               {profile.GetLifeBonusAbsolute(presentLevel), profile.GetLifeBonusPercentage(presentLevel)});
    WriteBonus(writer, kManaBonus, {profile.GetManaBonusAbsolute(level), profile.GetManaBonusPercentage(level)},
               {profile.GetManaBonusAbsolute(presentLevel), profile.GetManaBonusPercentage(presentLevel)});
    writer.AddRow(kAbsorption, profile.GetDamageAbsorption(level), profile.GetDamageAbsorption(presentLevel));
    writer.AddRow(kAbsorptionPercent, profile.GetDamageAbsorptionPercent(level),
                  profile.GetDamageAbsorptionPercent(presentLevel));
    // The tags take no level, so they can't change with the next one and are listed in the present
    // text only.
    const std::vector<std::string>& qualifyingDamage = profile.GetQualifyingDamageTags();
    if (!writer.IsNext() && !qualifyingDamage.empty()) {
        writer.AddText(LocalizationManager::Instance().LocalizeWithoutParams("tagDamageAbsorptionTitle"));
        for (const std::string& tag : qualifyingDamage) writer.Add("formatQualifyingDamage", tag);
    }
    writer.AddRow(kPetLimit, profile.GetPetLimit(level), profile.GetPetLimit(presentLevel));
    // In the next level's text `level` is already the next level, which matches the pet chosen
    // here. A null pet simply adds no lines.
    if (Character* pet = writer.IsNext() ? GetNextLevelPreloadedPet() : GetPreloadedPet())
        WritePet(writer, *pet, level);
    writer.AddRow(kEnhancement, profile.GetSkillEnhancement(level), profile.GetSkillEnhancement(presentLevel));
}

// A line for each hand that the main player would strike with.
void Skill::WriteWeaponDamage(SkillTextWriter& writer, unsigned level) const {
    const float percent = GetSkillProfile().GetWeaponDamagePct(level);
    // A maximum above 0 is the sign that a hand has a range to show. The zeros therefore matter:
    // they remain if the percentage isn't positive and nothing is collected.
    float min1 = 0, max1 = 0, min2 = 0, max2 = 0;
    if (percent > 0) CollectWeaponDamage(min1, max1, min2, max2, level);
    if (max1 > 0) writer.Add("SkillWeaponDamageMainhandFormat", percent, min1, max1);
    if (max2 > 0) writer.Add("SkillWeaponDamageOffhandFormat", percent, min2, max2);
    // Exact opposite of the two tests above, so at least one line is written; without a range for
    // either hand it holds the percentage alone.
    if (!(max1 > 0) && !(max2 > 0)) writer.Add("SkillWeaponDamageFormat", percent);
}

// An unlearned skill, at level 0, gets no lines. The last argument only fills the place of a level
// to compare with: the profile is still asked for its numbers at level 0, but the present text
// ignores them.
void Skill::CreateUISpecializedText1(GameTextClass style, std::vector<GameTextLine>& lines) const {
    if (const unsigned level = GetCurrentLevel()) WriteChances({Text::Present, style, lines}, level, 0);
}

void Skill::CreateUISpecializedText2(GameTextClass style, std::vector<GameTextLine>& lines) const {
    if (const unsigned level = GetCurrentLevel()) WriteEffects({Text::Present, style, lines}, level, 0);
}

// --- What the next level changes -------------------------------------------------------------------------------------

GameTextClass Skill::GetNextTextStyle(GameTextClass style) const {
    // A style that the caller chose wins; only Default is replaced.
    if (style != GameTextClass::Default) return style;
    return m_isGrantedSkillAuto ? GameTextClass::EffectStatsNext : GameTextClass::SkillStatsNext;
}

// The higher of the two limits counts. With limits of 12 and 0, a skill at level 12 asks for 13
// and gets no next text.
bool Skill::HasLevelText(unsigned level) const { return level <= std::max(GetUltimateLevel(), GetDevotionMaxLevel()); }

// A negative `level` stands for the current one. With a current level of 3, -1 compares level 4
// with level 3. Level 0 is allowed here, so an unlearned skill can show what its first level
// brings.
void Skill::CreateUINextSpecializedText1(std::vector<GameTextLine>& lines, int level, GameTextClass style) const {
    const unsigned present = level < 0 ? GetCurrentLevel() : static_cast<unsigned>(level);
    if (HasLevelText(present + 1)) WriteChances({Text::Next, GetNextTextStyle(style), lines}, present + 1, present);
}

void Skill::CreateUINextSpecializedText2(std::vector<GameTextLine>& lines, int level, GameTextClass style) const {
    const unsigned present = level < 0 ? GetCurrentLevel() : static_cast<unsigned>(level);
    if (HasLevelText(present + 1)) WriteEffects({Text::Next, GetNextTextStyle(style), lines}, present + 1, present);
}

// --- Costs, times, targets, projectiles ------------------------------------------------------------------------------

// The skill's and its projectiles' explosion radius are summed into one line, as are their piercing chances. The text
// asks for the numbers of a level, because without one a strike of a weapon pool adds those of the pool that drew it.
void Skill::CreateUIModifierText(GameTextClass style, std::vector<GameTextLine>& lines,
                                 const std::vector<std::wstring>& extraLines) const {
    SkillProfile_Modifiers numbers;
    SkillProfile_ProjectileModifiers projectile;
    const int level = static_cast<int>(GetCurrentLevel());
    GetSkillModifierData(numbers, level, false);
    GetSkillProjectileModifierData(projectile, level, false);
    // Each exchange leaves 0 in `projectile` while adding its value to `numbers`: radii of 2 and
    // 1.5 become 3.5 and 0. Both must come before the CreateText calls, or the amount would be
    // told in two places.
    numbers.explosionRadius += std::exchange(projectile.projectileExplosionRadius, 0.0f);
    numbers.projectilePiercing += std::exchange(projectile.piercingChance, 0.0f);
    numbers.CreateText(*this, style, extraLines, lines);
    projectile.CreateText(style, lines);
}

void Skill::CreateUINextModifierText(std::vector<GameTextLine>& lines, const std::vector<std::wstring>& extraLines,
                                     int level, GameTextClass style) const {
    const int present = level < 0 ? static_cast<int>(GetCurrentLevel()) : level;
    if (!HasLevelText(static_cast<unsigned>(present) + 1)) return;
    style = GetNextTextStyle(style);
    // Both levels are gathered in full, each into its own record, because CreateNextText needs
    // them side by side.
    SkillProfile_Modifiers numbers, presentNumbers;
    GetSkillModifierData(numbers, present + 1, false);
    GetSkillModifierData(presentNumbers, present, false);
    numbers.CreateNextText(*this, style, presentNumbers, extraLines, lines);
    SkillProfile_ProjectileModifiers projectile, presentProjectile;
    GetSkillProjectileModifierData(projectile, present + 1, false);
    GetSkillProjectileModifierData(presentProjectile, present, false);
    projectile.CreateNextText(style, presentProjectile, lines);
}

// --- Pets ------------------------------------------------------------------------------------------------------------

// Gives the preview pet's skills the levels that the character's real pets would have.
void Skill::PreparePreview(Character& pet) const {
    // Changes the levels of the pet's own skill objects, although this method is const. A modifier
    // whose skill the pet doesn't have is passed over.
    ForEachSkill<SkillSecondary_PetModifier>(m_secondarySkills, [&](const SkillSecondary_PetModifier& modifier) {
        const unsigned skillId = pet.GetSkillManager().FindSkillId(modifier.GetPetSkillName().c_str());
        Skill* skill = ObjectManager::GetObject<Skill>(skillId);
        if (!skill) return;
        const unsigned learned = static_cast<unsigned>(modifier.GetSkillLevel());
        skill->SetSkillLevel(learned);
        // The augmented level is what the modifier's current level adds to the learned one: 5 over
        // 3 gives 2. The max keeps the unsigned subtraction from wrapping round when the current
        // level is lower: 2 against 3 gives 0.
        skill->SetAugmentedSkillLevel(std::max(modifier.GetCurrentLevel(), learned) - learned);
    });
}

// In an item's text, the pet's heading is left out unless the pet scales with the player or has a time to live.
void Skill::WritePet(SkillTextWriter& writer, Character& pet, unsigned level) const {
    // Must come before the summaries below, which describe the pet with the skill levels set here.
    PreparePreview(pet);
    writer.AddBlank();
    const SkillProfile& profile = GetSkillProfile();
    const bool hasHeading = writer.IsNext() || !IsInItemText() || profile.GetPetBonusScaling() ||
                            profile.GetSpawnObjectTimeToLive(level) != 0;
    if (hasHeading) {
        // A copy, so that the heading's style doesn't spread to the lines after it; the heading
        // still lands in the same list.
        SkillTextWriter heading = writer;
        if (!writer.IsNext())
            heading.SetStyle(IsInItemText() ? GameTextClass::ItemSetComponentAvailable : GameTextClass::PetBonusTitle);
        heading.Add("SkillPetDescriptionHeading", pet.GetDescriptionTag());
    }
    if (writer.IsNext())
        CreateUINextPetText(pet, level, writer.GetStyle(), writer.GetLines());
    else
        CreateUIPetText(pet, level, writer.GetStyle(), writer.GetLines());
}

void Skill::WriteTimeToLive(SkillTextWriter writer, unsigned level) const {
    const int ms = GetSkillProfile().GetSpawnObjectTimeToLive(level);
    // Milliseconds become seconds, so 20000 is shown as 20. The next level's text gives the new
    // duration without comparing it.
    if (ms > 0) writer.Add("tagSkillPetTimeToLive", static_cast<float>(ms) * 0.001f);
}

// `style` applies to the time to live only; the pet's summary gets a style of its own, which
// depends on whether this is an item's text.
void Skill::CreateUIPetText(Character& pet, unsigned level, GameTextClass style,
                            std::vector<GameTextLine>& lines) const {
    WriteTimeToLive({Text::Present, style, lines}, level);
    pet.CreateUISummaryText(IsInItemText() ? GameTextClass::ItemPetSkillStats : GameTextClass::PetSkillStatsCurrent,
                            lines);
}

void Skill::CreateUINextPetText(Character& pet, unsigned level, GameTextClass style,
                                std::vector<GameTextLine>& lines) const {
    WriteTimeToLive({Text::Next, style, lines}, level);
    pet.CreateUINextSummaryText(GameTextClass::PetSkillStatsNext, lines);
}

}  // namespace GAME
