// The statistics of the character window, and the limits and game-balance attributes of players.
#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/AttributePak.h"
#include "game/attributes/ConversionAttribute.h"
#include "game/attributes/character/CharAttributeAccumulator.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterBio.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipManager.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PlayerParts.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// --- Balance and limits ----------------------------------------------------------------------------------------------

namespace {

// Dereferences the engine's pointer without a test, so the attribute pak must exist before any of
// the functions below that use it is called.
const AttributePak& GetBalance() { return *gGameEngine->GetPlayerAttributePak(); }

// Raises a negative difficulty to 0 before the cast. Without that, -1 would turn into 4294967295
// as an unsigned level.
unsigned GetBalanceLevel() { return static_cast<unsigned>(std::max(gGameEngine->GetBalanceDifficulty(), 0)); }

// Goes by the difficulty in the game info, not by the balance difficulty that GetBalanceLevel
// uses, so the two can differ.
float GetLimit(const char* key) {
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    return gGameEngine->GetDatabase().GetFloat(std::string_view(key), difficulty, 0);
}

}  // namespace

// Marks the attributes as changed before updating, so that the new balance level is taken in at
// once instead of at some later update.
void Player::OnGameBalanceLevel(const GameEvent_GameBalanceLevel&) {
    GetBio().AttributesHaveChanged();
    GetBio().Update(*this, 0);
}

// This and the functions below it pass the caller's accumulator on to the balance pak at the
// current level. They store nothing in the player, so a change of level shows only when the caller
// gathers its attributes again.
void Player::ContributeGameBalanceCharAttributes(CharAttributeAccumulator& out) const {
    GetBalance().GetCharAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator& out) const {
    GetBalance().GetSkillAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetDefenseAttributes(out, GetBalanceLevel());
}
// The scale comes from the caller: CalculateHand passes the dual-wield factor for the hand itself,
// and 1 for the share of an offhand.
void Player::ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    GetBalance().GetOffensiveDamageAttributes(out, GetBalanceLevel(), scale);
}
void Player::ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetOffensiveModifierAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetRetaliationAttributes(out, GetBalanceLevel());
}

float Player::GetDefenseAttributeCap() const { return GetLimit("playerDefenseCap"); }

// The limits are percentages of the player's base speed. No cap applies unless both are set; if they cross, the maximum
// wins.
float Player::CapSpeed(float speed, CharAttributeType type, const char* minKey, const char* maxKey) const {
    const float min = GetLimit(minKey), max = GetLimit(maxKey);
    if (!(min > 0 && max > 0)) return speed;
    const float ownSpeed = GetBaseCharAttribute(type);
    // With an own speed of 4 and limits of 50 and 150, the range is 2 to 6: a speed of 7 becomes
    // 6, and 1 becomes 2. With crossed limits of 150 and 100, a speed of 1 is first raised to 6,
    // then cut to 4.
    return std::min(std::max(speed, min / 100 * ownSpeed), max / 100 * ownSpeed);
}
float Player::CapRunSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::RunSpeed, "playerRunSpeedCapMin", "playerRunSpeedCapMax");
}
float Player::CapSpellCastSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::SpellCastSpeed, "playerSpellCastSpeedCapMin",
                    "playerSpellCastSpeedCapMax");
}
float Player::CapAttackSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::AttackSpeed, "playerAttackSpeedCapMin", "playerAttackSpeedCapMax");
}

// --- Damage of the hands ---------------------------------------------------------------------------------------------

void Player::CalculateDamageValues(bool useChance) {
    // Both hands are cleared first because the conditions below may skip one of them. A skipped
    // hand then stays empty instead of keeping the damage of a weapon that was worn earlier.
    for (CombatDisplayAccumulator* hand : {&m_parts->leftHand, &m_parts->rightHand}) {
        hand->Clear();
        hand->SetModifyProcs(useChance);
    }
    const EquipManager& equipment = GetCombatManager().GetEquipManager();
    const auto* left = ObjectManager::GetObject<Weapon>(equipment.GetWeaponIdLeft());
    const auto* right = ObjectManager::GetObject<Weapon>(equipment.GetWeaponIdRight());
    const bool leftStrikes = left && left->CanStrike();
    const bool leftHelps = left && left->GetWeaponType() == Weapon_Type::Offhand;
    // The factor needs a left weapon that can strike and a right weapon as well. It then applies
    // to both hands; in every other case both count in full.
    const float scale = leftStrikes && right ? gGameEngine->GetDualWieldBonusFactor() : 1;
    if (left && !leftHelps) CalculateHand(m_parts->leftHand, left, nullptr, scale);
    // With nothing held, this works out the bare right hand. With just a striking weapon on the
    // left, the right hand stays empty, so no bare-hand damage shows beside it. An offhand gets no
    // hand of its own but is handed over here to add to the right one.
    if (right || !leftStrikes) CalculateHand(m_parts->rightHand, right, leftHelps ? left : nullptr, scale);
}

// A null weapon means the bare hand.
void Player::CalculateHand(CombatDisplayAccumulator& hand, const Weapon* weapon, const Weapon* offhand,
                           float scale) const {
    const SkillManager& skills = GetSkillManager();
    // Everything that adds damage goes into the accumulator before the first ModifyDamage below.
    // The same scale is used throughout, so that dual wielding affects the shared bonuses as well
    // as the weapon.
    GetEquipArmorDamageAttributes(hand, scale);
    ContributeMiscOffensiveDamageAttributes(hand, scale);
    ContributeGameBalanceOffensiveDamageAttributes(hand, scale);
    skills.GetOffensiveDamageAttributes(hand, scale);
    if (weapon) {
        weapon->GetOffensiveDamageAttributes(hand, scale);
    } else {
        // Takes the place of the weapon's damage, so a bare hand still gets all the shared
        // contributions above.
        GetCombatManager().GetHandHitDamage(hand, scale);
    }
    if (offhand) {
        // For an offhand, the miscellaneous and balance damage is contributed once more, at full
        // scale, along with the offhand's own damage. It all lands in the same accumulator as the
        // main weapon's.
        ContributeMiscOffensiveDamageAttributes(hand, 1);
        ContributeGameBalanceOffensiveDamageAttributes(hand, 1);
        offhand->GetOffensiveDamageAttributes(hand, 1);
    }
    hand.MergePhysicalDamage();
    hand.ModifyDamage();
    // These modifiers are gathered only after the first ModifyDamage, so that pass can't take them
    // into account.
    skills.CollectAvailableOffensiveModifierAttributes(hand, 0);
    ConversionAttributeAccumulator conversions;
    skills.GetConversionAttributes(conversions);
    GetEquipConversionAttributes(conversions);
    // Conversions from skills and from equipment are gathered in one accumulator and applied in a
    // single step, so neither source works on the other's result. The ModifyDamage that follows
    // then sees the converted damage.
    conversions.Apply(hand);
    hand.ModifyDamage();
    hand.ProcessDamage(*this, {}, 0, 0);
}

// Reads what CalculateDamageValues left in the two hands, so that must run first, and again after
// a change of equipment or skills. The zeroes give a defined result for a hand that was left
// empty.
void Player::CollectDamageValues(CombatAttributeType type, float duration, float& leftMin, float& leftMax,
                                 float& rightMin, float& rightMax) const {
    leftMin = leftMax = rightMin = rightMax = 0;
    m_parts->leftHand.GetMinMaxDamage(leftMin, leftMax, type, duration, CombatDamageType::None);
    m_parts->rightHand.GetMinMaxDamage(rightMin, rightMax, type, duration, CombatDamageType::None);
}

// Fills the accumulator that the two functions below read; they show old values until this has run
// again.
void Player::CalculateDamageModifiers() {
    m_parts->damageModifiers.Clear();
    GetSkillManager().CollectAvailableOffensiveModifierAttributes(m_parts->damageModifiers, 0);
}
void Player::CollectDamageModifiers(float& out, CombatAttributeType type, CombatDamageType kind) const {
    out = m_parts->damageModifiers.GetTotalDamageModifierType(this, type, kind);
}
void Player::CollectDamageDurationModifiers(float& out, CombatAttributeType type) const {
    out = m_parts->damageModifiers.GetTotalDurationModifierType(this, type);
}

// --- Retaliation -----------------------------------------------------------------------------------------------------

void Player::CalculateRetaliationValues() {
    // Both accumulators receive the same contributions, but only the first is processed further,
    // into damage numbers. The raw one stays as gathered, because CollectRetaliationModifiers
    // reads the modifiers from it.
    for (CombatDisplayAccumulator* retaliation : {&m_parts->retaliation, &m_parts->rawRetaliation}) {
        retaliation->Clear();
        GetEquipRetaliationAttributes(*retaliation);
        ContributeMiscRetaliationAttributes(*retaliation);
        ContributeGameBalanceRetaliationAttributes(*retaliation);
        GetSkillManager().GetRetaliationAttributes(*retaliation, 0);
    }
    m_parts->retaliation.ModifyDamage();
    m_parts->retaliation.ProcessDamage(*this, {}, 0, 0);
}
// Needs an earlier CalculateRetaliationValues. The amounts stay exact until this point and are
// rounded only for display, so 12.4 gives 12 and 12.5 gives 13.
void Player::CollectRetaliationValues(CombatAttributeType type, float duration, unsigned& min, unsigned& max) const {
    float exactMin = 0, exactMax = 0;
    m_parts->retaliation.GetMinMaxDamage(exactMin, exactMax, type, duration, CombatDamageType::None);
    min = ToUnsigned(RoundHalfUp(exactMin));
    max = ToUnsigned(RoundHalfUp(exactMax));
}
void Player::CollectRetaliationModifiers(float& out, CombatAttributeType type, CombatDamageType kind) const {
    out = m_parts->rawRetaliation.GetTotalDamageModifierType(this, type, kind);
}

// --- Skills and pets -------------------------------------------------------------------------------------------------

void Player::CalculateSkillValues(float& out, SkillAttributeType type, bool withChance) const {
    // Gathers everything afresh in a local accumulator, so no earlier call is needed, but each
    // call repeats the whole collection for a single type.
    SkillAttributeAccumulator attributes;
    GetEquipSkillAttributes(attributes);
    ContributeMiscSkillAttributes(attributes);
    ContributeGameBalanceSkillAttributes(attributes);
    GetSkillManager().GetSkillAttributes(attributes);
    out = attributes.GetValue(type, withChance);
}

// Uses a local accumulator too, so the stored results for the hands stay untouched.
void Player::CalculatePetDamageBonus(float& out, bool useChance) const {
    CombatDisplayAccumulator bonuses(useChance);
    gGameEngine->ContributePetBonusOffensiveModifierAttributes(GetObjectId(), {}, bonuses);
    out =
        bonuses.GetTotalDamageModifierType(this, CombatAttributeType::TotalDamageModifier, CombatDamageType::Absolute);
}

// The two ability modifiers are stored as values; for every other statistic the percentage modifier is shown.
void Player::CalculatePetCharAttributeBonus(float& out, CharAttributeType type) const {
    CharAttributeAccumulator bonuses;
    gGameEngine->ContributePetBonusCharAttributes(GetObjectId(), {}, bonuses);
    const bool isValue =
        type == CharAttributeType::OffensiveAbilityModifier || type == CharAttributeType::DefensiveAbilityModifier;
    out = isValue ? bonuses.GetValue(type) : bonuses.GetModifier(type);
}

// --- Speed, levels and points ----------------------------------------------------------------------------------------

float Player::GetOwnAttribute(CharAttributeType type) const {
    // Counts just what GetBaseCharAttributes supplies. CalculateAttackSpeed takes this as its 100
    // percent.
    CharAttributeAccumulator attributes;
    GetBaseCharAttributes(attributes);
    return attributes.GetValue(type);
}

// Without an unarmed animation set the result is 1, which leaves the product in
// CalculateAttackSpeed unchanged.
float Player::GetUnarmedAnimSpeed() const {
    const AnimationSet* animations = GetAnimationSet(EquipManager_HandState::Unarmed);
    return animations ? animations->GetAnimSpeed(AnimationSet_Type::Attack) : 1;
}

// The attack animations of each weapon style have their own speed, which must not show in the result.
float Player::CalculateAttackSpeed() const {
    const float speed = GetAttackSpeed() / GetOwnAttribute(CharAttributeType::AttackSpeed) * 100;
    const AnimationSet* animations = GetAnimationSet();
    // Unarmed speed is itself the reference, so it needs no correction, and without an animation
    // set there is no speed to divide by.
    if (GetCombatManager().GetHandState() == EquipManager_HandState::Unarmed || !animations) return speed;
    // If the own speed is 1, the attack speed 0.8 and the weapon's animation speed 0.8, the first
    // step gives 80. With an unarmed speed of 1 this becomes 80 * 1 / 0.8 = 100, the same as for a
    // player without bonuses.
    return speed * GetUnarmedAnimSpeed() / animations->GetAnimSpeed(AnimationSet_Type::Attack);
}

unsigned Player::GetItemLevel() const {
    const std::vector<EquipManagerContainer>& worn = GetCombatManager().GetAttachedItems();
    // Avoids dividing 0 by 0 below, which would give a NaN to round.
    if (worn.empty()) return 0;
    float sum = 0;
    for (const EquipManagerContainer& each : worn) {
        const Item* item = ObjectManager::GetObject<Item>(each.itemId);
        if (item) sum += static_cast<float>(item->GetItemLevel());
    }
    // Divides by the number of attached entries, not of items found, so an entry whose item can't
    // be found counts as level 0. Levels 10 and 20 with one such entry give 30 / 3 = 10.
    return ToUnsigned(RoundHalfUp(sum / static_cast<float>(worn.size())));
}

unsigned Player::GetPointsSpent(CharAttributeType type) const {
    const ExperienceLevelControl& experience = GetExperienceControl();
    const unsigned increment = type == CharAttributeType::Strength       ? experience.GetStrengthIncrement()
                               : type == CharAttributeType::Dexterity    ? experience.GetDexterityIncrement()
                               : type == CharAttributeType::Intelligence ? experience.GetIntelligenceIncrement()
                                                                         : 0;
    // Covers the other attributes, on which no points are counted, and also keeps an increment of
    // 0 out of the division below.
    if (increment == 0) return 0;
    const float gained = GetBaseCharAttribute(type) - GetBio().GetOriginalCharAttribute(type);
    // With a base value of 74, an original value of 50 and an increment of 8, the gain of 24 means
    // 3 points.
    return ToUnsigned(gained / static_cast<float>(increment));
}

}  // namespace GAME
