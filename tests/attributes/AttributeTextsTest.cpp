/*
 * Looks up, in the data folder of the sample game, a text for the tags that the attribute tables
 * name and for a fixed list of further tags. The tables are walked rather than their tags copied,
 * so a new row is checked without a change here. A lookup that fails doesn't stop the test, so one
 * run reports all the tags that it finds missing.
 */
#include <gtest/gtest.h>

#include "engine/data/LocalizationManager.h"
#include "game/attributes/character/CharAttributeRows.h"
#include "game/attributes/damage/DamageRows.h"
#include "game/attributes/defense/DefenseRows.h"
#include "game/attributes/defense/RetaliationRows.h"
#include "tests/TestWorld.h"

namespace GAME {

// An unknown tag stands for itself.
void ExpectText(const std::string& tag) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    // Compares in wide characters, as the texts are; when it fails, both sides print the tag that
    // has no text.
    EXPECT_NE(texts.LocalizeWithoutParams(tag), texts.ToWChar(tag));
}

TEST(AttributeTextsTest, TheSampleGameHasWordsForEveryAttribute) {
    TestWorld world({.dataFolder = "data"});
    for (const CharAttributeRow& row : GetCharAttributeRows()) {
        if (row.type == CharAttributeType::BaseAttackSpeed) continue;  // in the words of each weapon
        ExpectText(row.tag);
        // The tag with an R behind it holds the text of a range, with a least and a most value.
        ExpectText(row.tag + std::string("R"));
    }
    for (const DefenseAttributeRow& row : GetDefenseAttributeRows()) {
        // An empty tag means that the row has no text to ask for.
        if (!*row.tag) continue;
        ExpectText(row.tag);
        ExpectText(row.tag + std::string("R"));
    }
    // Damage and retaliation share one row type, so one loop serves both.
    for (const std::span<const DamageClassRow> rows : {GetDamageAttributeRows(), GetRetaliationAttributeRows()}) {
        for (const DamageClassRow& row : rows) {
            if (!*row.displayTag) continue;
            ExpectText(row.displayTag);
            // What acts over time has one text for both.
            const std::unique_ptr<DamageAttribute> attribute = row.create();
            // Whether a row acts over time is told by the class of the attribute that it makes.
            if (!dynamic_cast<DamageAttributeDur*>(attribute.get())) ExpectText(row.displayTag + std::string("R"));
        }
    }
    for (const char* tag : {"DamageBasePhysical",
                            "DamagePhysicalChance",
                            "DamageBasePierceRatio",
                            "DamageBasePierceRatioR",
                            "DamageManaBurnRatio",
                            "DamageThreat",
                            "IncreasedDuration",
                            "ImprovedTimeFormat",
                            "ImprovedTimeFormatR",
                            "tagChanceTo",
                            "tagChanceOf",
                            "tagIndent",
                            "tagPerSecond",
                            "GlobalPercentChanceOfAllTag",
                            "GlobalChanceOfAllTag",
                            "GlobalPercentChanceOfOneTag",
                            "GlobalChanceOfOneTag",
                            "CharacterAttackSpeedNotSet",
                            "DefenseStunNegative",
                            "DefenseKnockdownNegative",
                            "DefenseFreezeNegative",
                            "DefensePetrifyNegative",
                            "DefenseTrapNegative",
                            "DefenseAbsorptionProtection",
                            "DefenseAbsorptionProtectionR",
                            "DefenseAbsorptionProtectionPlus",
                            "DefenseAbsorptionProtectionPlusR"}) {
        ExpectText(tag);
    }
}

}  // namespace GAME
