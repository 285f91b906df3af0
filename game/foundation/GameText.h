#pragma once

#include <array>
#include <string>
#include <vector>

namespace GAME {

class GraphicsTexture;
class LoadTable;

// The styles of tooltip lines, 0 to 79. The game-engine record has a key of the same name for each.
// clang-format off
#define GAME_TEXT_CLASSES(STYLE)                                                                                       \
    STYLE(Default) STYLE(ItemBanner) STYLE(ItemNameCommon) STYLE(ItemNameMagical) STYLE(ItemNameRare)                  \
    STYLE(ItemNameEpic) STYLE(ItemNameLegendary) STYLE(ItemNameBroken) STYLE(ItemNamePotion)                           \
    STYLE(ItemNameGold) /* 10 */                                                                                       \
    STYLE(ItemNameRelic) STYLE(ItemNameQuest) STYLE(ItemNameArtifact) STYLE(ItemNameArtifactFormula)                   \
    STYLE(ItemNameScroll) STYLE(ItemNameLore) STYLE(ItemDescription) STYLE(ItemBaseStats) STYLE(ItemBonuses)           \
    STYLE(ItemRequirements) /* 20 */                                                                                   \
    STYLE(ItemSetName) STYLE(ItemSetDescription) STYLE(ItemSetComponentNotAvailable)                                   \
    STYLE(ItemSetComponentAvailable) STYLE(ItemSetComponentTitle) STYLE(ItemSetBonuses)                                \
    STYLE(ItemSetBonusesNotAvailable) STYLE(ItemRelicName) STYLE(ItemRelicNameDisabled)                                \
    STYLE(ItemRelicNumber) /* 30 */                                                                                    \
    STYLE(ItemRelicDescription) STYLE(ItemRelicBonus) STYLE(ItemRelicCompleteTitle) STYLE(ItemDirections)              \
    STYLE(ItemSkillTitle) STYLE(ItemSkillName) STYLE(ItemSkillNameSet) STYLE(ItemSkillDescription)                     \
    STYLE(ItemSkillDescriptionSet) STYLE(ItemSkillStats) /* 40 */                                                      \
    STYLE(ItemPetSkillStats) STYLE(ItemEnchantmentStats) STYLE(ItemEnchantmentStatsNotAvailable) STYLE(SkillName)      \
    STYLE(SkillDescription) STYLE(SkillLevelTitles) STYLE(SkillStatsCurrent) STYLE(SkillStatsNext)                     \
    STYLE(SkillRequirements) STYLE(SkillReclamationCost) /* 50 */                                                      \
    STYLE(PetSkillNameCurrent) STYLE(PetSkillNameNext) STYLE(PetSkillStatsCurrent) STYLE(PetSkillStatsNext)            \
    STYLE(ArtifactFormulaTitle) STYLE(ArtifactFormulaDescription) STYLE(ArtifactFormulaReagents)                       \
    STYLE(ArtifactFormulaReagentAvailable) STYLE(ArtifactFormulaReagentNotAvailable)                                   \
    STYLE(ArtifactFormulaCost) /* 60 */                                                                                \
    STYLE(ArtifactFormulaCostNotAvailable) STYLE(ArtifactTitle) STYLE(ArtifactDescription) STYLE(ArtifactClass)        \
    STYLE(ArtifactBonusTitle) STYLE(ArtifactBonus) STYLE(ArtifactCraft) STYLE(PetBonusTitle) STYLE(PetBonus)           \
    STYLE(PetBonusNextTitle) /* 70 */                                                                                  \
    STYLE(PetBonusNext) STYLE(EffectHeading) STYLE(EffectName) STYLE(EffectDescription) STYLE(EffectStatsCurrent)      \
    STYLE(EffectStatsNext) STYLE(EffectRequirements) STYLE(GrayStats1) STYLE(GrayStats2) STYLE(GrayStats3)
// clang-format on

enum class GameTextClass : int {
#define GAME_TEXT_ENUMERATOR(name) name,
    GAME_TEXT_CLASSES(GAME_TEXT_ENUMERATOR)
#undef GAME_TEXT_ENUMERATOR
};
constexpr int kNumGameTextClasses = static_cast<int>(GameTextClass::GrayStats3) + 1;
static_assert(kNumGameTextClasses == 80);

// One line of a tooltip.
struct GameTextLine {
    GameTextLine(GameTextClass style, std::wstring text, bool flag = false, GraphicsTexture* icon = nullptr)
        : style(style), text(std::move(text)), flag(flag), icon(icon) {}

    GameTextClass style;
    std::wstring text;
    bool flag;              // a long description, which the host may wrap
    GraphicsTexture* icon;  // null: none
};

// Appends a blank separator line, unless the list is empty or already ends with one.
void AppendBlankGameTextLine(std::vector<GameTextLine>& lines);

// A line with the text of a tag that takes no arguments; a paragraph has a separator before it. Both give the new line.
GameTextLine& AppendTagLine(GameTextClass style, const char* tag, std::vector<GameTextLine>& lines);
GameTextLine& AppendTagParagraph(GameTextClass style, const char* tag, std::vector<GameTextLine>& lines);

// Appends a line for each text and returns the number added. The second form removes colour codes.
unsigned AppendGameTextLines(const std::vector<std::wstring>& texts, GameTextClass style,
                             std::vector<GameTextLine>& lines);
unsigned AppendStrippedGameTextLines(const std::vector<std::wstring>& texts, GameTextClass style,
                                     std::vector<GameTextLine>& lines);

// How the host draws each style, from the game-engine record. A style without an entry looks like the default one.
class GameTextStyles {
public:
    void Load(const LoadTable& gameEngineRecord);

    const std::string& GetStyleName(GameTextClass style) const { return Get(style).name; }
    int GetIndent(GameTextClass style) const { return Get(style).indent; }

private:
    struct Style {
        std::string name;
        int indent = 0;
    };
    const Style& Get(GameTextClass style) const;

    std::array<Style, kNumGameTextClasses> m_styles;
};

}  // namespace GAME
