// How a monster is called and described.
#include "engine/data/LocalizationManager.h"
#include "engine/map/MinimapGameNugget.h"
#include "game/combat/CharAttributeAccumulator.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/foundation/TextHelpers.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"

namespace GAME {

std::wstring Monster::GetGameDescription(bool, bool) const {
    std::wstring text = gGameEngine ? gGameEngine->GetMonsterColorText(GetClassification()) : std::wstring();
    text += LocalizationManager::Instance().Localize("SimpleStringFormat", GetDescriptionTag());
    return TrimBracedText(StripTextLineBreaks(text));
}

void Monster::GetRaceText(std::wstring& text) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    if (m_isMindControlled) {
        text += texts.Localize("tagMindcontrolledMonster");
        return;
    }
    const char* separator = "";
    for (const std::string& race : GetRace()) {
        text += texts.ToWChar(separator) + texts.Localize(gGameEngine->GetMonsterRaceTagSingular(race));
        separator = " - ";
    }
}

void Monster::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    if (!IsAlive()) return;
    if (!m_questMapMarker.AppendDetailMapData(GetCoords(), GetGameDescription(false, true), out)) {
        Character::AppendDetailMapData(out);
    }
}

// --- The pet that a skill calls --------------------------------------------------------------------------------------

// A pet with its player's strength has no figures of its own.
template <class Localize>
void Monster::CreatePetSummary(GameTextClass style, GameTextClass titleStyle, bool next,
                               std::vector<GameTextLine>& lines, Localize localize) const {
    const bool scalesWithPlayer = DynamicCast<PetPlayerScaling>(this) != nullptr;
    const auto addLine = [&](GameTextClass lineStyle, const char* tag, const auto&... arguments) {
        lines.emplace_back(lineStyle, localize(tag, arguments...));
    };
    if (!scalesWithPlayer) {
        CharAttributeAccumulator bonuses;
        if (gGameEngine && gGameEngine->GetMainPlayer()) {
            gGameEngine->ContributePetBonusCharAttributes(gGameEngine->GetPlayerId(), {GetObjectName()}, bonuses);
        }
        const auto getTotal = [&](CharAttributeType type) {
            return static_cast<double>(GetBaseCharAttribute(type) * (1 + bonuses.GetModifier(type) / 100));
        };
        addLine(style, "SkillPetDescriptionHealth", getTotal(CharAttributeType::Life));
        const double mana = getTotal(CharAttributeType::Mana);
        if (mana > 0) addLine(style, "SkillPetDescriptionMana", mana);
    }
    AppendBlankGameTextLine(lines);
    addLine(titleStyle, "tagSkillPetAbilities", GetDescriptionTag());

    const size_t numLines = lines.size();
    for (const Skill* skill : GetSkillManager().GetSkillList()) {
        if (skill->GetCurrentLevel() == 0 || !skill->IsPetDisplayable()) continue;
        if (next) {
            skill->CreateUINextShortSummaryText(style, lines, scalesWithPlayer);
        } else {
            skill->CreateUIShortSummaryText(style, lines, scalesWithPlayer);
        }
        AppendBlankGameTextLine(lines);
    }
    if (lines.size() != numLines) return;
    float min = 0, max = 0;
    GetDamageRange(min, max);
    if (min <= 0 && max <= 0) return;
    if (min == max) {
        addLine(style, "SkillPetDescriptionDamageMinOnly", static_cast<double>(min));
    } else {
        addLine(style, "SkillPetDescriptionDamageMinMax", static_cast<double>(min), static_cast<double>(max));
    }
    AppendBlankGameTextLine(lines);
}

void Monster::CreateUISummaryText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    const GameTextClass titleStyle = style == GameTextClass::ItemPetSkillStats
                                         ? GameTextClass::ItemSetComponentAvailable
                                         : GameTextClass::PetBonusTitle;
    CreatePetSummary(style, titleStyle, false, lines, [](const char* tag, const auto&... arguments) {
        return LocalizationManager::Instance().Localize(tag, arguments...);
    });
}

void Monster::CreateUINextSummaryText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    const GameTextClass titleStyle =
        style == GameTextClass::PetSkillStatsNext ? GameTextClass::PetBonusNextTitle : style;
    CreatePetSummary(style, titleStyle, true, lines, [](const char* tag, const auto&... arguments) {
        return LocalizationManager::Instance().LocalizeStripColorTags(tag, arguments...);
    });
}

}  // namespace GAME
