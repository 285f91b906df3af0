/*
 * Loads a bonus for pets from a record, hands it to the game engine for a master, and describes it
 * as text lines. Load rolls the attributes from a seed; Install and Uninstall then pass on the
 * record name, seed and scale instead of the attributes themselves. An empty list of pet types
 * stands for all pets, a rule that matching, merging and the headings share.
 */
#include "game/player/PetBonus.h"

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"

namespace GAME {

// The name, seed and scale are kept even if the record is missing; the attributes, types and cost
// then stay as they were.
void PetBonus::Load(const std::string& recordName, unsigned seed, float scale) {
    m_recordName = recordName;
    m_seed = seed;
    m_scale = scale;
    const LoadTable* record = ObjectManager::LoadTableFile(recordName);
    if (!record) return;
    RandomUniform generator(seed);
    m_attributes.SetRandomGen(&generator);
    m_attributes.LoadFromTable(*record, scale, 0);
    // The generator is local, so the attributes must let go of its address before it goes out of
    // scope.
    m_attributes.SetRandomGen(nullptr);
    record->GetStringArray("petTypeNames", m_petTypeNames);
    m_marketAdjustmentPercent = record->GetFloat("marketAdjustmentPercent");
    m_cost = record->GetInt("petBonusCost");
}

void PetBonus::Install(Character& master, unsigned level) const {
    if (!master.IsControllingCharacter()) return;
    gGameEngine->InstallPetBonus(master.GetObjectId(), m_recordName, m_seed, m_scale, level);
}

// Passes the same set of values as Install, so the name, seed and scale must not change between
// the two calls.
void PetBonus::Uninstall(Character& master, unsigned level) const {
    if (!master.IsControllingCharacter()) return;
    gGameEngine->UninstallPetBonus(master.GetObjectId(), m_recordName, m_seed, m_scale, level);
}

bool PetBonus::IsFor(const std::vector<std::string>& petTypes) const {
    return m_petTypeNames.empty() || PathListsIntersect(m_petTypeNames, petTypes);
}

// A bonus for wolves refuses one for bears, but takes one for wolves and bears or for all pets.
// This bonus keeps its own type names and cost; only attributes are merged.
bool PetBonus::Merge(PetBonus& other) {
    if (!other.m_petTypeNames.empty() && !IsFor(other.m_petTypeNames)) return false;
    m_attributes.Merge(other.m_attributes);
    return true;
}

void PetBonus::AppendHeading(GameTextClass style, std::vector<GameTextLine>& lines) const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const auto append = [&](const std::wstring& text) { lines.emplace_back(style, text); };
    // Up to two names fit into a single line. Three names give four lines: a general heading, then
    // one line for each name.
    switch (m_petTypeNames.size()) {
        case 0:
            return append(texts.Localize("SimpleStringFormat", "tagPetBonusNameAllPets"));
        case 1:
            return append(texts.Localize("tagPetBonusNameOnePet", m_petTypeNames[0]));
        case 2:
            return append(texts.Localize("tagPetBonusNameTwoPets", m_petTypeNames[0], m_petTypeNames[1]));
    }
    append(texts.Localize("SimpleStringFormat", "tagPetBonusNameManyPets"));
    for (const std::string& name : m_petTypeNames) append(texts.Localize("SimpleStringFormat", name));
}

void PetBonus::GetUIDisplayText(GameTextClass style, std::vector<GameTextLine>& lines, unsigned level, bool strip,
                                bool append) const {
    if (!append) AppendBlankGameTextLine(lines);
    if (style == GameTextClass::ItemSetBonusesNotAvailable) {
        AppendHeading(style, lines);
        // Unavailable set bonuses are always stripped, whatever the caller asked for.
        strip = true;
    } else {
        // Only the heading gets a title style; the attribute lines below keep the caller's style.
        AppendHeading(style == GameTextClass::ItemSetBonuses ? GameTextClass::ItemSetComponentTitle
                                                             : GameTextClass::PetBonusTitle,
                      lines);
    }
    m_attributes.GetUIDisplayText(level, style, lines, strip, false);
}

void PetBonus::GetUINextDisplayText(std::vector<GameTextLine>& lines, unsigned level, unsigned nextLevel) const {
    AppendBlankGameTextLine(lines);
    AppendHeading(GameTextClass::PetBonusNextTitle, lines);
    m_attributes.GetUIDisplayNextText(level, nextLevel, GameTextClass::PetBonusNext, lines);
}

}  // namespace GAME
