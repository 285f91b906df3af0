/*
 * Implements an item that fires a skill its user already has. Loading keeps just the skill's
 * record name; the skill is looked up in the character's skill manager on each use and each
 * tooltip, so the result follows the character passed in. Whether a use costs the item is decided
 * by the infinite flag, which both AllowUse and DecrementStack consult.
 */
#include "game/items/ItemUsableSkill.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ItemUsableSkill, Item)

void ItemUsableSkill::Load(const LoadTable& record) {
    Item::Load(record);
    SetItemClassification(ItemClassification::Scroll);
    m_skillName = record.GetString("skillName");
    m_bitmap = record.GetString("bitmap");
    m_useSound.SetRecord(record.GetString("useSound"));
    m_isInfinite = record.GetBool("infiniteUse");
}

void ItemUsableSkill::OnDestroy() {
    m_useSound.Release();
    Item::OnDestroy();
}

const Skill* ItemUsableSkill::FindSkill(const Character* character) const {
    return character ? ObjectManager::GetObject<Skill>(character->GetSkillManager().FindSkillId(m_skillName.c_str()))
                     : nullptr;
}

void ItemUsableSkill::Use(Character* character) {
    // Without a character there is neither a position for the sound nor a skill manager to search.
    if (!character) return;
    m_useSound.Play(character->GetCoords());
    // The sound has already played by now, so a character that lacks the skill still hears it but
    // activates nothing.
    if (const Skill* skill = FindSkill(character))
        character->ActivateSkill(skill->GetReferenceNumber(), "End", character->GetObjectId(), character->GetCoords());
}

bool ItemUsableSkill::AllowUse(bool& consumed) const {
    // Called for what it writes to `consumed`; its return value is dropped, and the answer here is
    // true in every case.
    Item::AllowUse(consumed);
    consumed = consumed && !m_isInfinite;
    return true;
}

GraphicsTexture* ItemUsableSkill::GetBitmap() const { return gEngine->GetGraphicsEngine()->LoadTexture(m_bitmap); }

void ItemUsableSkill::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    if (const Skill* skill = FindSkill(character)) GameEngine::GenerateUIScrollSkillText(skill, lines);
    AppendBlankGameTextLine(lines);
    GetUIRequirementText(character, lines);
    AppendDirections(AreRequirementsMet(character) ? "tagItemUseDirections" : "tagComponentError", lines);
}

}  // namespace GAME
