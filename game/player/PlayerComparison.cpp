// Damage per second: of the weapons, of each skill, and what another item would change.
#include <algorithm>
#include <utility>

#include "engine/core/Random.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/inventory/EquipManager.h"
#include "game/inventory/Inventory.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/Weapon.h"
#include "game/player/PlayerParts.h"
#include "game/skills/activated/SkillActivatedSpell.h"
#include "game/skills/activated/SkillActivatedWeapon.h"
#include "game/skills/activated/SkillActivatedWeaponPool.h"
#include "game/skills/attacks/Skill_AttackSpellBeam.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/Skill_BuffAttackRadius.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// --- Weapons ---------------------------------------------------------------------------------------------------------

// With two weapons the hands take turns.
void Player::CalculateDps(float& out) const {
    // With a weapon in each hand the two averages are added and three quarters of the sum kept.
    // Ranges of 10 to 20 on the left and 20 to 40 on the right average 15 and 30, so at one attack
    // per second the result is 45 * 0.75 = 33.75, against 30 for the right hand alone.
    constexpr float kDualWieldShare = 0.75f;
    // The numbers come from the display player, so whatever WeaponTrial puts on that copy counts
    // here. Without a copy `out` keeps the caller's value.
    Player* copy = GetDisplayPlayer();
    if (!copy) return;
    // Skills, attributes and damage values of the copy are refreshed before anything is read,
    // because its equipment may have changed since the last call.
    copy->GetSkillManager().Update(0);
    copy->GetBio().AttributesHaveChanged();
    copy->GetBio().Update(*copy, 0);
    copy->CalculateDamageValues(true);
    float leftMin = 0, leftMax = 0, rightMin = 0, rightMax = 0;
    copy->CollectDamageValues(CombatAttributeType::Unknown, 0, leftMin, leftMax, rightMin, rightMax);

    // The speed is a percentage: 120 with an unarmed animation speed of 1.5 gives 120 / 100 / 1.5
    // = 0.8 attacks per second.
    const float attacksPerSecond = copy->CalculateAttackSpeed() / 100 / copy->GetUnarmedAnimSpeed();
    const float right = (rightMin + rightMax) / 2, left = (leftMin + leftMax) / 2;
    out = copy->GetSkillManager().IsLeftHandWeapon() ? (left + right) * attacksPerSecond * kDualWieldShare
                                                     : right * attacksPerSecond;
}

// --- Skills ----------------------------------------------------------------------------------------------------------

namespace {

// How the player strikes with a skill: with which weapons, and in which clip.
struct SkillGesture {
    // For a skill that is not an activated one the event stays empty and both weapon ids stay 0,
    // which makes `strikesTogether` true.
    SkillGesture(const Player& player, const Skill& skill) {
        Name event;  // empty if it names no hand
        if (const auto* activated = DynamicCast<SkillActivated>(&skill)) {
            activated->GetHitCallbackPoint(player, event, clipLength, frameRate);
            // Without a clip the weapon ids are not asked for and keep their 0.
            if (clipLength > 0) skill.GetWeaponIdsForCallback(event, weapon1, weapon2);
        }
        leftWeapon = ObjectManager::GetObject<Weapon>(weapon2);
        // An off-hand item joins the right hand's strike even if the event names a hand. With an
        // empty left hand and a named hand this is false.
        strikesTogether = event.IsEmpty() || IsLeft(Weapon_Type::Offhand);
    }
    bool IsLeft(Weapon_Type type) const { return leftWeapon && leftWeapon->GetWeaponType() == type; }

    unsigned weapon1 = 0, weapon2 = 0, clipLength = 0, frameRate = 0;
    const Weapon* leftWeapon = nullptr;
    bool strikesTogether = false;  // with both hands at once
};

// What each hand deals in an attack with a skill.
class SkillStrikes {
public:
    SkillStrikes(const Player& player, Skill& skill) : m_player(player), m_skill(skill) {}

    // Separate strikes go to one accumulator per hand. Weapons (5, 7) fill both, (5, 0) only the
    // first and (0, 7) only the second, while (0, 0) still makes a first strike without a weapon.
    void StrikeWithWeapons(const SkillGesture& gesture) {
        const unsigned weapon1 = gesture.weapon1, weapon2 = gesture.weapon2;
        if (gesture.strikesTogether) return Strike(m_first, weapon1, weapon2);
        if (weapon1 != 0 || weapon2 == 0) Strike(m_first, weapon1, 0);
        if (weapon2 != 0) Strike(m_second, 0, weapon2, /*noHandHit=*/true);
    }
    // A spell is one strike, so `m_second` receives nothing. The left item is left out only if the
    // event names a hand, there is a right weapon and the left hand holds a weapon or a shield.
    void StrikeWithSpell(const SkillGesture& gesture) {
        const bool holdsLeft = m_player.GetSkillManager().IsLeftHandWeapon() || gesture.IsLeft(Weapon_Type::Shield);
        const bool onlyRight = !gesture.strikesTogether && gesture.weapon1 != 0 && holdsLeft;
        Strike(m_first, gesture.weapon1, onlyRight ? 0 : gesture.weapon2);
    }
    // Call after the strikes: what both hands have from the same source counts once.
    void CountSourcesOnce() {
        // Both hands are tagged with their skill before the filter runs, as it compares sources.
        // What they share is taken out of the second hand and stays in the first.
        for (ParametersCombatDisplay* attack : {&m_first, &m_second}) attack->GetDamage().SetSource(attack->skillId);
        m_second.GetDamage().FilterSameSource(m_first.GetDamage());
    }

    const CombatAttributeAccumulator& GetFirst() const { return m_first.GetDamage(); }
    const CombatAttributeAccumulator& GetSecond() const { return m_second.GetDamage(); }

private:
    void Strike(ParametersCombatDisplay& attack, unsigned weapon1, unsigned weapon2, bool noHandHit = false) {
        // The style follows from what the player holds, not from the skill.
        const bool isRanged = m_player.GetSkillManager().IsRangedWeapon();
        m_skill.CollectCombatParameters(m_player, nullptr,
                                        isRanged ? ParametersCombatStyle::Ranged : ParametersCombatStyle::Melee,
                                        weapon1, weapon2, attack, 0, noHandHit);
    }

    const Player& m_player;
    Skill& m_skill;
    // Must stay declared before the two displays: members are built in this order and destroyed in
    // reverse, so the generator outlives both users.
    RandomUniform m_generator;
    ParametersCombatDisplay m_first{m_generator}, m_second{m_generator};
};

void GetRange(const CombatAttributeAccumulator& damage, float& min, float& max) {
    damage.GetMinMaxDamage(min, max, CombatAttributeType::Unknown, 0, CombatDamageType::None);
}

// The strike that stands for those that a weapon pool draws.
Skill* FindDrawnStrike(const SkillManager& skills, unsigned poolId) {
    // The strike is a single shared object, and each call replaces its mock parent. Use the result
    // before asking for the strike of another pool.
    auto* strike = ObjectManager::GetObject<Skill_WPAttack>(skills.GetDefaultSkillId(DefaultSkill::WeaponPoolAttack));
    if (strike) strike->SetMockParentSkillId(poolId);  // the real parent belongs to a swing that may be running
    return strike;
}

// The skill that strikes when this one is used: its own, or one out of the weapon pool.
Skill* FindStriking(const SkillManager& skills, unsigned skillId) {
    auto* skill = ObjectManager::GetObject<Skill>(skillId);
    // Skill_WeaponPool_ChargedFinale is absent here because it strikes itself as well;
    // CalculateSkillDps adds its drawn strike separately.
    const bool isDrawn =
        DynamicCast<Skill_WeaponPool_ChargedLinear>(skill) || DynamicCast<Skill_WeaponPool_ChargedScaling>(skill);
    return isDrawn ? FindDrawnStrike(skills, skillId) : skill;
}

}  // namespace

// Finds the skill that strikes, collects what each hand deals with it, and lets that skill turn
// the ranges and the attack rate in `info` into `dps`. It measures this player directly, not the
// display player. If `skillId` leads to no skill, all outputs keep their values.
void Player::CalculateSkillDps(unsigned skillId, std::string& nameTag, SkillAttackInfo& info, float& dps,
                               CombatAttributeAccumulator& first, CombatAttributeAccumulator& second) const {
    const SkillManager& skills = GetSkillManager();
    Skill* skill = FindStriking(skills, skillId);
    if (!skill) return;
    first.Clear();
    second.Clear();
    // A skill that cannot be used with the present weapons or has no level is measured as the
    // default weapon attack. `nameTag` is written only in this case, so the caller can tell the
    // replacement.
    if (!skill->QualifyingWeapon() || !skill->QualifyingHandState() || skill->GetCurrentLevel() == 0) {
        skill = ObjectManager::GetObject<Skill>(skills.GetDefaultSkillId(DefaultSkill::WeaponAttack));
        if (!skill) return;
        nameTag = "tagSkillDefaultAttackName01";
    }

    const SkillGesture gesture(*this, *skill);
    // Both conditions on the left hand matter: it has to strike in its own turn, and hold
    // something that can strike.
    info.dualWield = !gesture.strikesTogether && gesture.leftWeapon && gesture.leftWeapon->CanStrike();
    info.cooldownReduction = skill->GetTotalSkillAttribute(SkillAttributeType::CooldownReduction, false) / 100;
    // Stays 0 for a skill of neither kind below, and for a spell without a usable clip, which also
    // avoids dividing by a length of 0.
    info.attacksPerSecond = 0;

    SkillStrikes strikes(*this, *skill);
    if (DynamicCast<SkillActivatedWeapon>(skill) || DynamicCast<SkillActivatedWeaponPool>(skill)) {
        info.attacksPerSecond = CalculateAttackSpeed() / 100 / GetUnarmedAnimSpeed();
        strikes.StrikeWithWeapons(gesture);
    } else if (DynamicCast<SkillActivatedSpell>(skill) || DynamicCast<Skill_BuffAttackRadiusToggled>(skill)) {
        if (DynamicCast<Skill_AttackSpellBeam>(skill)) {  // strikes at intervals, however long its gesture takes
            info.attacksPerSecond = skills.GetSpellCastSpeed();
        } else if (gesture.clipLength > 0 && gesture.frameRate > 0) {
            // One pass of the clip takes length / rate seconds, and the ratio of total to own cast
            // speed shortens it. A ratio of 1.2 with 45 frames at 30 per second gives 1.2 * 30 /
            // 45 = 0.8 casts per second.
            info.attacksPerSecond = GetSpellCastSpeed() / GetOwnAttribute(CharAttributeType::SpellCastSpeed) *
                                    static_cast<float>(gesture.frameRate) / static_cast<float>(gesture.clipLength);
        }
        strikes.StrikeWithSpell(gesture);
    }
    // Has to precede GetRange below, or a source that both hands share would enter both ranges.
    strikes.CountSourcesOnce();

    if (DynamicCast<Skill_WeaponPool_ChargedFinale>(skill)) {
        const Skill* strike = FindDrawnStrike(skills, skillId);
        SkillAttackInfo drawn;
        std::string unusedTag;
        // The nested call writes to this call's `dps`, `first` and `second`. All three are written
        // again below, so it must stay ahead of those lines; only the ranges in `drawn` are kept.
        if (strike) CalculateSkillDps(strike->GetObjectId(), unusedTag, drawn, dps, first, second);
        info.pooledMin1 = drawn.min1;
        info.pooledMax1 = drawn.max1;
        info.pooledMin2 = drawn.min2;
        info.pooledMax2 = drawn.max2;
    }
    info.min1 = info.max1 = info.min2 = info.max2 = 0;
    GetRange(strikes.GetFirst(), info.min1, info.max1);
    GetRange(strikes.GetSecond(), info.min2, info.max2);
    // Comes after every field of `info` is filled, the pooled ranges included.
    dps = skill->CalculateDPS(info);
    first.CopyFrom(strikes.GetFirst());
    second.CopyFrom(strikes.GetSecond());
}

// --- Comparing items -------------------------------------------------------------------------------------------------

namespace {

// Null counts as no. The hand types are flags, and one of the three is enough.
bool NeedsTwoHands(const Item* item) {
    constexpr auto kTwoHanded = EquipmentHandTypes::Ranged2h | EquipmentHandTypes::Staff | EquipmentHandTypes::Melee2h;
    return item && (item->GetRightHandType() & kTwoHanded) != EquipmentHandTypes::None;
}

bool HoldsSomething(const Item* item) {
    const auto* equipment = DynamicCast<ItemEquipment>(item);
    return equipment && (equipment->HasRelic() || equipment->HasEnchantment());
}

// Destroys the relic and the enchantment it takes off, so use it on copies only, never on an item
// the player owns.
void Strip(Item* item) {
    auto* equipment = DynamicCast<ItemEquipment>(item);
    if (!equipment) return;
    ObjectManager::DestroyObject(equipment->RemoveRelic());
    ObjectManager::DestroyObject(equipment->RemoveEnchantment());
}

// Equips copies of items on the display player for a measurement, and restores its equipment afterwards.
class WeaponTrial {
public:
    // `m_held` is indexed by the enum value of the hand, so the order here has to match it.
    // GetItem reads `m_figure`, which therefore must be declared before `m_held`.
    WeaponTrial(const Player& player, Player& figure)
        : m_player(player),
          m_figure(figure),
          m_held{GetItem(EquipLocations::RightHand), GetItem(EquipLocations::LeftHand)} {}
    ~WeaponTrial() { End(); }

    Item* GetHeld(EquipLocations hand) const { return ObjectManager::GetObject<Item>(m_held[static_cast<int>(hand)]); }

    void Hold(EquipLocations hand, const Item& item, bool isBare) {
        // `item` must not be a trial copy in the same hand, since this destroys such a copy before
        // it could be duplicated. An item held from the start is only detached.
        Free(hand);
        Item* copy = item.CreateCopy();
        if (!copy) return;
        if (isBare) Strip(copy);
        m_figure.AttachItemAction(copy->GetObjectId(), hand);
    }
    void Free(EquipLocations hand) {
        const unsigned itemId = GetItem(hand);
        if (itemId == 0) return;
        m_figure.DetachItemAction(itemId);
        // The original item is kept alive for End to put back; only trial copies go on to be
        // destroyed.
        if (itemId == m_held[static_cast<int>(hand)]) return;
        m_figure.GetInventory().RemoveItemFromInventory(itemId);
        ObjectManager::DestroyObject(itemId);
    }
    float Measure() const {
        // Starts at 0 because CalculateDps may return without writing.
        float dps = 0;
        m_player.CalculateDps(dps);
        return dps;
    }
    float MeasureAndEnd() {
        const float dps = Measure();
        End();
        return dps;
    }

private:
    unsigned GetItem(EquipLocations hand) const {
        return m_figure.GetCombatManager().GetEquipManager().GetItemId(hand);
    }
    void End() {
        for (const EquipLocations hand : {EquipLocations::RightHand, EquipLocations::LeftHand}) {
            const unsigned itemId = m_held[static_cast<int>(hand)];
            // Hands that still hold their original are skipped, so a second End, as from the
            // destructor after MeasureAndEnd, does nothing.
            if (GetItem(hand) == itemId) continue;
            Free(hand);
            if (itemId != 0) m_figure.AttachItemAction(itemId, hand);
        }
    }

    const Player& m_player;
    Player& m_figure;
    unsigned m_held[2];
};

}  // namespace

// Each result is a difference from what the player deals now. With 100 now and 120 with the
// candidate, `right` is 20; with a bare baseline of 90 and a bare candidate at 105, `rightBare` is
// 15.
void Player::CompareItems(unsigned itemId, float& right, float& rightBare, float& left, float& leftBare,
                          bool& isLeftComparable) const {
    using enum EquipLocations;
    Player* figure = GetDisplayPlayer();
    const auto* candidate = ObjectManager::GetObject<ItemEquipment>(itemId);
    if (!figure || !candidate) return;
    // Comes before the trial is built, because the trial records at once what the figure holds.
    ResetDisplayPlayer();
    WeaponTrial trial(*this, *figure);
    const Item* heldRight = trial.GetHeld(RightHand);
    const Item* heldLeft = trial.GetHeld(LeftHand);
    const auto* leftWeapon = DynamicCast<Weapon>(heldLeft);
    const bool hasLeftWeapon = leftWeapon && leftWeapon->CanStrike() && !NeedsTwoHands(leftWeapon);
    // Only ever set to true here, so the caller has to start with false.
    if (hasLeftWeapon) isLeftComparable = true;
    const float now = trial.Measure();

    // The baseline for the bare results: the current weapons without relics and enchantments.
    const bool freesLeft = NeedsTwoHands(candidate) && heldLeft;
    if (HoldsSomething(heldRight)) trial.Hold(RightHand, *heldRight, true);
    // The left item is stripped only if the candidate would push it out. Otherwise it stays as it
    // is in both the baseline and the trial.
    if (freesLeft && !NeedsTwoHands(heldLeft) && HoldsSomething(heldLeft)) trial.Hold(LeftHand, *heldLeft, true);
    const float bareRight = trial.MeasureAndEnd();

    // Every call ends with the original equipment back on, so the order of the trials does not
    // affect their results.
    const auto tryOn = [&](EquipLocations hand, bool isBare) {
        if (hand == RightHand && freesLeft) trial.Free(LeftHand);
        trial.Hold(hand, *candidate, isBare);
        return trial.MeasureAndEnd();
    };
    right = tryOn(RightHand, false) - now;
    rightBare = tryOn(RightHand, true) - bareRight;
    left = leftBare = 0;
    if (hasLeftWeapon) {
        // Now the right hand keeps its relic and enchantment, and only the hand being compared is
        // bare.
        if (HoldsSomething(heldLeft)) trial.Hold(LeftHand, *heldLeft, true);
        const float bareLeft = trial.MeasureAndEnd();
        left = tryOn(LeftHand, false) - now;
        leftBare = tryOn(LeftHand, true) - bareLeft;
    }
}

}  // namespace GAME
