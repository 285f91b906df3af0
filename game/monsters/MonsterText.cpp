// A monster's name and description texts.
#include "engine/data/LocalizationManager.h"
#include "engine/map/MinimapGameNugget.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/foundation/TextHelpers.h"
#include "game/monsters/Monster.h"
#include "game/monsters/PetSummary.h"
#include "game/player/Player.h"

namespace GAME {

// The text is put together in order: the colour text for the monster's classification, then the
// localized description. Line breaks are stripped before the braces are trimmed. Without a game
// engine the colour text is simply left out. Both flags are unnamed and ignored, so the values
// that AppendDetailMapData passes make no difference to the result.
std::wstring Monster::GetGameDescription(bool, bool) const {
    std::wstring text = gGameEngine ? gGameEngine->GetMonsterColorText(GetClassification()) : std::wstring();
    text += LocalizationManager::Instance().Localize("SimpleStringFormat", GetDescriptionTag());
    return TrimBracedText(StripTextLineBreaks(text));
}

// Appends to what the caller already has in the text. Mind control replaces the races altogether
// with a single label.
void Monster::GetRaceText(std::wstring& text) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    if (m_isMindControlled) {
        text += texts.Localize("tagMindcontrolledMonster");
        return;
    }
    const char* separator = "";
    for (const std::string& race : GetRace()) {
        // The separator is empty for the first race and " - " from then on, so two races read "A -
        // B", one race has no dash and an empty list adds nothing.
        text += texts.ToWChar(separator) + texts.Localize(gGameEngine->GetMonsterRaceTagSingular(race));
        separator = " - ";
    }
}

void Monster::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    if (!IsAlive()) return;
    // The quest marker gets the first try, and the ordinary map entry of a character is added only
    // if the marker returns false.
    if (!m_questMapMarker.AppendDetailMapData(GetCoords(), GetGameDescription(/*noColour=*/false, /*highlight=*/true),
                                              out)) {
        Character::AppendDetailMapData(out);
    }
}

// --- Summary of a summoned pet ---------------------------------------------------------------------------------------

// A player-scaling pet has no statistics of its own to show.
void Monster::CreatePetSummary(GameTextClass style, GameTextClass titleStyle, bool isNextLevel,
                               std::vector<GameTextLine>& lines) const {
    const bool scalesWithPlayer = DynamicCast<PetPlayerScaling>(this) != nullptr;
    // The summary writes straight into the caller's lines, so the order of the calls below is the
    // order on screen.
    PetSummary summary(*this, style, isNextLevel, lines);
    if (!scalesWithPlayer) {
        CharAttributeAccumulator bonuses;
        if (gGameEngine && gGameEngine->GetMainPlayer()) {
            const auto* pet = DynamicCast<Pet>(this);
            // The bonuses are those of the main player, not of GetLeader() as in Pet's own
            // methods. A monster that is no Pet passes an empty list of type names.
            gGameEngine->ContributePetBonusCharAttributes(
                gGameEngine->GetPlayerId(), pet ? pet->GetPetTypeNames() : std::vector<std::string>(), bonuses);
        }
        // The modifier is a percentage on top of the total: 200 life with a modifier of 100 gives
        // 200 * (1 + 1) = 400. It reads the accumulator, so the bonuses must be in it before the
        // first call.
        const auto getTotal = [&](CharAttributeType type) {
            return static_cast<double>(GetTotalCharAttribute(type) * (1 + bonuses.GetModifier(type) / 100));
        };
        summary.AddLine(style, "SkillPetDescriptionHealth", getTotal(CharAttributeType::Life));
        const double mana = getTotal(CharAttributeType::Mana);
        if (mana > 0) summary.AddLine(style, "SkillPetDescriptionMana", mana);
    }
    summary.AddTitle(titleStyle);
    // Damage is only a substitute for skills: once a skill has been listed, the range isn't even
    // asked for.
    if (summary.AddSkills(scalesWithPlayer)) return;
    float min = 0, max = 0;
    GetDamageRange(min, max);
    if (min > 0 || max > 0) summary.AddDamage(min, max);
}

void Monster::CreateUISummaryText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    // One style selects the title for an item's pet; any other style gets the normal pet title.
    const GameTextClass titleStyle = style == GameTextClass::ItemPetSkillStats
                                         ? GameTextClass::ItemSetComponentAvailable
                                         : GameTextClass::PetBonusTitle;
    CreatePetSummary(style, titleStyle, false, lines);
}

void Monster::CreateUINextSummaryText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    const GameTextClass titleStyle =
        style == GameTextClass::PetSkillStatsNext ? GameTextClass::PetBonusNextTitle : style;
    CreatePetSummary(style, titleStyle, true, lines);
}

}  // namespace GAME
