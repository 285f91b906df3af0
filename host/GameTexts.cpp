/*
 * Turns game data into plain text for two readers: the story stream, which gets timed lines, and
 * the engine's log, which gets the texts of skills and items. Game texts are collected as
 * GameTextLine lists, and LogLines writes them indented below a heading. Strip takes the
 * formatting out of a text and makes it UTF-8 on the way. The functions keep no state of their own
 * but need a running engine, as they use its clock, log and databases.
 */
#include "host/GameTexts.h"

#include <cstdio>
#include <ostream>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/AttributePak.h"
#include "game/combat/AttributeRange.h"
#include "game/combat/CharAttribute.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"

namespace GAME {

static std::string Strip(const std::wstring& text) {
    return ToUtf8(LocalizationManager::Instance().LocalizerFormatStrip(text));
}

static void LogLines(const std::vector<GameTextLine>& lines) {
    for (const GameTextLine& line : lines) gEngine->Log(kLogInfo, "    %s", Strip(line.text).c_str());
}

// The time is padded to five places so that the lines align: 12345 ms becomes " 12.3 s  ". The
// flush makes each line visible at once, even if the program stops abruptly later.
void TellLine(std::ostream& story, const std::string& line) {
    char time[20];
    std::snprintf(time, sizeof time, "%5.1f s  ", gEngine->GetGameTime() * 0.001);
    story << time << line << '\n' << std::flush;
}

std::string GetSkillName(const Skill& skill) {
    return Strip(LocalizationManager::Instance().Localize(skill.GetDisplayNameTag()));
}

std::string DescribeCharacter(const Character& character) {
    const auto get = [&](CharAttributeType type) { return character.GetTotalCharAttribute(type); };
    char text[300];
    std::snprintf(text, sizeof text,
                  "%s, level %u: %.0f life, %.0f mana, strength %.0f, dexterity %.0f, intelligence %.0f; clips:",
                  Strip(character.GetGameDescription(true, false)).c_str(), character.GetCharLevel(),
                  character.GetCurrentLife(), character.GetCurrentMana(), get(CharAttributeType::Strength),
                  get(CharAttributeType::Dexterity), get(CharAttributeType::Intelligence));
    std::string line = text;
    // Kick is taken as the last type and value 0 is skipped. A type added behind Kick wouldn't be
    // listed until this bound is moved.
    constexpr int kNumTypes = static_cast<int>(AnimationSet_Type::Kick) + 1;
    for (int i = 1; i < kNumTypes; ++i) {
        const auto type = static_cast<AnimationSet_Type>(i);
        if (character.CanPlayAnimation(type)) line += std::string(" ") + AnimationSet::GetAnimTypeAsText(type);
    }
    // The clips are appended to the string, so the buffer's limit of 300 doesn't cut them. The
    // line break is included here; callers don't add one.
    return line + "\n";
}

void LogSkillTexts(const Character& character) {
    const SkillManager& skills = character.GetSkillManager();
    for (const Skill* skill : skills.GetSkillList()) {
        // Default skills are left out. For the others, the text of the next level follows in the
        // same list unless the skill is already at its maximum.
        if (skills.IsDefaultSkill(skill->GetObjectId())) continue;
        std::vector<GameTextLine> lines;
        GameEngine::GenerateUISkillText(skill, GameTextClass::SkillStatsCurrent, lines, true);
        if (skill->GetCurrentLevel() < skill->GetMaxLevel()) skill->CreateUINextParameterText(lines);
        gEngine->Log(kLogInfo, "%s can:", Strip(character.GetGameDescription(true, false)).c_str());
        LogLines(lines);
    }
}

void LogItemTexts() {
    constexpr char kWeapon[] = "records/items/huntingsword.dbr", kAffix[] = "records/items/affixes/ofembers.dbr";
    AttributePak weapon;
    weapon.LoadFromDatabase(kWeapon, 0, false, 0);
    std::vector<GameTextLine> lines;
    weapon.GetUIDisplayText(1, GameTextClass::ItemBaseStats, lines, false, false);
    gEngine->Log(kLogInfo, "A hunting sword gives:");
    LogLines(lines);

    AttributeRange affix;
    affix.LoadAffix(kAffix);
    std::vector<std::wstring> first, second;
    affix.CreateText(first, second, 1);
    // The list is used three times and has to be emptied before each reuse, or the texts of the
    // item before would be logged again.
    lines.clear();
    // CreateText gives two lists of bare strings; both are turned into lines, one after the other,
    // since LogLines takes nothing else.
    AppendGameTextLines(first, GameTextClass::ItemBonuses, lines);
    AppendGameTextLines(second, GameTextClass::ItemBonuses, lines);
    gEngine->Log(kLogInfo, "One of embers may also give:");
    LogLines(lines);

    Item* ring = Item::CreateItem({.baseName = "records/items/wanderersring.dbr", .seed = 7});
    if (!ring) return;
    lines.clear();
    ring->GetUIDisplayText(nullptr, lines);
    gEngine->Log(kLogInfo, "In the meadow lies, for %u gold:", ring->GetItemCost(false));
    LogLines(lines);
    // The ring was made only to be read, so it is destroyed once its price and texts are logged.
    ObjectManager::DestroyObject(ring);
}

}  // namespace GAME
