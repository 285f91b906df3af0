/*
 * Turns the outcome of an attack into floating texts, sounds and effects. The constructor settles
 * once, from the attacker and the options, whether this attack shows texts, and ShowWord and
 * ShowDamage return at once if it doesn't. Texts leave through SendText, which puts them at the
 * bearer's head. PlayImpact and PlayCriticalHit ignore that decision and have conditions of their
 * own. ShowDamageOverTime is static and repeats the checks it needs, because it runs without an
 * attack to describe.
 */
#include "game/combat/CombatFeedback.h"

#include "engine/core/Engine.h"
#include "engine/core/Options.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "game/combat/CombatRules.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/EquipManager.h"
#include "game/items/equipment/Armor.h"

namespace GAME {

namespace {

// Numbers by which the host tells texts apart.
constexpr int kCombatText = 70;
constexpr int kCriticalHitText = 133;
constexpr int kDamageOverTimeText = 6;

// Record keys of a text's look, for attacks of the player and of its pets.
struct StyleKeys {
    RecordKey player, pet;
};
constexpr StyleKeys kHitStyle{"hitStyle", "petHitStyle"};
constexpr StyleKeys kPartialBlockStyle{"partialBlockStyle", "petPartialBlockStyle"};

struct Word {
    const char* tag;
    StyleKeys style;
};
// Indexed by the value of CombatWord, so the order must match the enum: Deflect is 2 and finds
// "tagDeflect". A word added to the enum needs its entry at the same position.
constexpr Word kWords[] = {
    {"tagFumble", {"fumbleStyle", "petFumbleStyle"}},
    {"tagDodge", {"dodgeStyle", "petDodgeStyle"}},
    {"tagDeflect", {"deflectStyle", "petDeflectStyle"}},
    {"tagMiss", {"missStyle", "petMissStyle"}},
    {"tagInvulnerable", {"invulnerableStyle", "petInvulnerableStyle"}},
    {"tagBlock", {"blockStyle", "petBlockStyle"}},
};

bool IsOn(Options::BoolName option) { return gEngine->GetOptions()->GetBool(option); }

std::string GetStyle(RecordKey key) { return gGameEngine->GetDatabase().GetString(key); }

std::wstring FormatDamage(const char* tag, float damage, float modifier) {
    return LocalizationManager::Instance().Localize(tag, damage, modifier);
}

const char* GetCriticalHitFormat() {
    return IsOn(Options::CriticalMultiplierText) ? "CriticalHitFormatMult" : "CriticalHitFormat";
}

// Takes over a half-filled event and adds the position. An empty text is dropped before the
// bearer's coordinates are looked up.
void SendText(const Character& bearer, GameEvent_FloatingText&& text) {
    static const Name headEffect("HeadEffect");
    if (text.text.empty()) return;
    text.position = bearer.GetAttachedCoords(headEffect);
    EventManager::Send(text);
}

}  // namespace

// The test for a nonzero player id keeps an attack with attacker 0 from passing as the main
// player's while there is no main player. The player's own attack is known by id alone, so it
// still counts if the attacker object is gone.
CombatFeedback::CombatFeedback(Character& defender, const Character* attacker, unsigned attackerId)
    : m_defender(defender),
      m_mainPlayerId(gGameEngine->GetPlayerId()),
      m_isMainPlayers(m_mainPlayerId && attackerId == m_mainPlayerId) {
    // A pet is recognized through its leader, which needs the attacker object. With a null
    // attacker, a pet's attack shows no texts.
    const bool isMainPlayersPet = m_mainPlayerId && attacker && attacker->GetLeader() == m_mainPlayerId;
    m_showsTexts = (m_isMainPlayers || isMainPlayersPet) && IsOn(Options::FloatingCombatText);
}

void CombatFeedback::ShowWord(CombatWord word) const { ShowWord(word, m_defender); }

void CombatFeedback::ShowWord(CombatWord word, const Character& bearer) const {
    if (!m_showsTexts) return;
    const auto& [tag, style] = kWords[static_cast<int>(word)];
    // Past the check above, an attack that isn't the main player's own can only be a pet's.
    SendText(bearer, {.styleName = GetStyle(m_isMainPlayers ? style.player : style.pet),
                      .text = LocalizationManager::Instance().LocalizeWithoutParams(tag),
                      .kind = kCombatText});
}

void CombatFeedback::ShowDamage(const CombatHit& hit) const {
    if (!m_showsTexts) return;
    // A blocked hit shows its number however small, and the word only if nothing got through. A
    // damage of 0.4 is thus shown when blocked but skipped when not.
    if (hit.blocked && hit.damage <= 0) return ShowWord(CombatWord::Block);
    if (!hit.blocked && hit.damage < 1) return;

    const auto getStyle = [this](const StyleKeys& keys) { return GetStyle(m_isMainPlayers ? keys.player : keys.pet); };
    GameEvent_FloatingText text{.kind = kCombatText};
    if (hit.blocked) {
        text.styleName = getStyle(kPartialBlockStyle);
        text.text = FormatDamage("HitFormat", hit.damage, hit.modifier);
        // A partial block leaves here even if its modifier is above 1, so it gets no critical
        // style and keeps the default scale.
        return SendText(m_defender, std::move(text));
    }
    // The text's scale comes from the main player. For scaling, all hits of its pets count as critical.
    Character* player = ObjectManager::GetObject<Character>(m_mainPlayerId);
    const bool isCritical = hit.modifier > 1;
    // Without a player object the text is still sent, at its default scale.
    if (player) {
        text.scale = isCritical || !m_isMainPlayers ? player->RegisterCombatTextCrit(hit.damage)
                                                    : player->RegisterCombatTextHit(hit.damage);
    }
    if (isCritical) {
        text.objectId = m_defender.GetObjectId();
        text.kind = kCriticalHitText;
        // Bands are unsigned, so a critical hit must arrive with a band of at least 1. Band 1
        // picks style 0.
        text.styleName = m_isMainPlayers ? gGameEngine->GetCritTextStyle(hit.band - 1) : GetStyle("petCritStyle");
        text.text = FormatDamage(GetCriticalHitFormat(), hit.damage, hit.modifier);
    } else {
        text.styleName = getStyle(kHitStyle);
        text.text = FormatDamage("HitFormat", hit.damage, hit.modifier);
    }
    SendText(m_defender, std::move(text));
}

void CombatFeedback::PlayImpact() const {
    m_defender.PlayImpactSound();
    const unsigned armorId = m_defender.GetCombatManager().GetEquipManager().GetBodyArmor();
    if (const Armor* armor = ObjectManager::GetObject<Armor>(armorId)) armor->PlayImpactSound(m_defender.GetCoords());
}

void CombatFeedback::PlayCriticalHit(ParametersCombatStyle style, const CombatRules& rules) const {
    if (SoundPak* sound = m_defender.GetCriticalHitSound()) sound->Play(m_defender.GetCoords());
    // The sound above plays for anyone's critical hit, the effect only for the main player's own,
    // not for those of pets.
    if (!m_isMainPlayers) return;
    std::string effectName;
    if (style == ParametersCombatStyle::Melee) effectName = rules.criticalHitEffect;
    if (style == ParametersCombatStyle::Ranged) effectName = rules.projectileCriticalHitEffect;
    FxPak* effect = ObjectManager::CreateObjectFromFile<FxPak>(effectName);
    if (!effect) return;
    // Has to happen before the effect is placed.
    if (!IsOn(Options::CriticalCameraShake)) effect->DisableShake();
    const WorldVec3 place = m_defender.GetCoords();
    PlaceOrDestroy(effect, place);
}

// Pets are left out here: only the main player's id passes. The player object is required too,
// since it supplies the scale.
void CombatFeedback::ShowDamageOverTime(const Character& defender, unsigned attackerId, float damage, float modifier) {
    const unsigned mainPlayerId = gGameEngine->GetPlayerId();
    if (damage < 1 || attackerId != mainPlayerId || !IsOn(Options::FloatingCombatText)) return;
    Character* player = ObjectManager::GetObject<Character>(mainPlayerId);
    if (!player) return;
    const bool isCritical = modifier > 1;
    // A critical tick uses style 0, the same as band 1 of a direct hit. Other ticks are formatted
    // with modifier 1 whatever was passed in, and both kinds are registered as ordinary hits for
    // the scale.
    SendText(defender, {.styleName = isCritical ? gGameEngine->GetCritTextStyle(0) : GetStyle(kHitStyle.player),
                        .text = isCritical ? FormatDamage(GetCriticalHitFormat(), damage, modifier)
                                           : FormatDamage("HitFormat", damage, 1),
                        .kind = kDamageOverTimeText,
                        .scale = player->RegisterCombatTextHit(damage)});
}

}  // namespace GAME
