// Game balance, speed caps and crowd avoidance of monsters.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/attributes/AttributePak.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"

namespace GAME {

namespace {

unsigned GetDifficultyIndex() { return static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty()); }

// The key holds one value per difficulty, and the current difficulty is the index. Without a game
// engine the result is 0, which CapSpeed takes as no cap.
float GetOfDifficulty(RecordKey key) {
    return gGameEngine ? gGameEngine->GetDatabase().GetFloat(key, GetDifficultyIndex(), 0) : 0;
}

}  // namespace

// --- Balance ---------------------------------------------------------------------------------------------------------

void Monster::OnGameBalanceLevel(const GameEvent_GameBalanceLevel& event) {
    m_gameBalanceLevel = event.level;
    BalanceHasChanged();
}
void Monster::OnDifficultyRampLevel(const GameEvent_DifficultyRampLevel& event) {
    m_difficultyRampLevel = event.level;
    BalanceHasChanged();
}
// Both event handlers store their level before they call this, since the attributes are gathered
// from the stored levels. The update with a time of 0 brings the bio up to date at once, without
// letting time pass for it.
void Monster::BalanceHasChanged() {
    GetBio().BalanceHasChanged();
    GetBio().Update(*this, 0);
}

// Calls `contribute` with the monsters' balance attributes, and with those of the difficulty ramp once that has begun.
template <class Contribute>
void Monster::ContributeBalance(Contribute contribute) const {
    // Without a game engine there are no attributes to add, so the accumulators stay as they were.
    if (!gGameEngine) return;
    contribute(*gGameEngine->GetMonsterAttributePak(), static_cast<unsigned>(m_gameBalanceLevel), false);
    if (m_difficultyRampLevel <= 0) return;
    // The ramp has attributes for each game mode, while the balance attributes above are the same
    // for all modes. The last argument tells the callback which of the two it gets.
    const int mode = gEngine->GetGameInfo()->GetMode();
    contribute(*gGameEngine->GetRampAttributePak(mode), static_cast<unsigned>(m_difficultyRampLevel), true);
}

void Monster::ContributeGameBalanceCharAttributes(CharAttributeAccumulator& out) const {
    ContributeBalance([&](const AttributePak& pak, unsigned level, bool) { pak.GetCharAttributes(out, level); });
}
void Monster::ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator& out) const {
    ContributeBalance([&](const AttributePak& pak, unsigned level, bool) { pak.GetSkillAttributes(out, level); });
}
void Monster::ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator& out) const {
    ContributeBalance([&](const AttributePak& pak, unsigned level, bool) { pak.GetDefenseAttributes(out, level); });
}
void Monster::ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    ContributeBalance([&](const AttributePak& pak, unsigned level, bool isRamp) {
        // The scale applies to the balance attributes alone. With a scale of 0.5, these are added
        // at 0.5 and those of the ramp at 1.
        pak.GetOffensiveDamageAttributes(out, level, isRamp ? 1 : scale);
    });
}
void Monster::ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    ContributeBalance(
        [&](const AttributePak& pak, unsigned level, bool) { pak.GetOffensiveModifierAttributes(out, level); });
}
void Monster::ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator& out) const {
    ContributeBalance([&](const AttributePak& pak, unsigned level, bool) { pak.GetRetaliationAttributes(out, level); });
}

// --- Limits ----------------------------------------------------------------------------------------------------------

float Monster::GetDefenseAttributeCap() const { return GetOfDifficulty("monsterDefenseCap"); }
float Monster::GetSleepAggressionFalloffRate() const { return GetOfDifficulty("monsterSleepAggressionFalloffRate"); }

// The caps are relative to the speed with all modifiers, so they only limit slows and charges. No cap applies unless
// both limits are set.
float Monster::CapSpeed(float speed, CharAttributeType type, const SpeedCapKeys& keys) const {
    const float min = GetOfDifficulty(keys.min), max = GetOfDifficulty(keys.max);
    if (min <= 0 || max <= 0) return speed;
    const float own = GetTotalCharAttribute(type);
    // With caps of 50 and 150 and an own speed of 200, the limits are 100 and 300: 80 becomes 100,
    // 350 becomes 300 and 250 stays. The upper limit is applied last, so it wins if the two are
    // set the wrong way round.
    return std::min(std::max(speed, min / 100 * own), max / 100 * own);
}

// This and the next two must pass the attribute and the caps of the same kind, because CapSpeed
// takes its percentages from that attribute's total.
float Monster::CapRunSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::RunSpeed, m_traits->runSpeedCap);
}
float Monster::CapSpellCastSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::SpellCastSpeed, m_traits->spellCastSpeedCap);
}
float Monster::CapAttackSpeed(float speed) const {
    return CapSpeed(speed, CharAttributeType::AttackSpeed, m_traits->attackSpeedCap);
}

// Only a hit that takes a large enough share of the life stuns.
float Monster::CalculateStun(float damage, float maxLife, float resistance, float threshold) const {
    // Keeps the divisions below from dividing by zero.
    if (maxLife <= 0) return 0;
    const float share = 1 - resistance / 100;
    // A hit for a tenth of the life counts as 100 before resistance. With 1000 life, no resistance
    // and a threshold of 20, 25 damage counts as 25 and doesn't stun, as it must exceed 20 + 5,
    // but 26 does. With 50 resistance it takes more than 50 damage.
    if (damage / (maxLife * 0.1f) * share * 100 <= threshold + 5) return 0;
    return (damage / maxLife * 3 + 1000) * share;
}

void Monster::StartDamageEffect(CombatAttributeType type) {
    Character::StartDamageEffect(type);
    // Confusion has an effect of its own on monsters, in addition to what the base class does.
    // StopDamageEffect has to switch off the same one.
    if (type == CombatAttributeType::Confusion) m_confusionEffect.Enable(true);
}
void Monster::StopDamageEffect(CombatAttributeType type) {
    Character::StopDamageEffect(type);
    if (type == CombatAttributeType::Confusion) m_confusionEffect.Enable(false);
}

// --- In a crowd: enemies of the players' side keep clear of everybody ------------------------------------------------

namespace {

// The group is one bit, and the mask holds the bits of the groups to keep clear of. A hostile
// monster is in group 2, and its mask 7 covers both groups; the others are in group 1, and their
// mask 2 covers only the hostile ones.
void SetAvoidance(CROWD::CrowdAgentParams& params, bool isHostile) {
    params.avoidGroup = isHostile ? 2 : 1;
    params.avoidMask = isHostile ? 7 : 2;
}

}  // namespace

void Monster::CrowdAgentCreated(const Vec3& position, const Vec3& velocity, CROWD::CrowdAgentParams& params) {
    // The base class comes first, as the lines below add to or replace values in the same
    // parameters.
    Character::CrowdAgentCreated(position, velocity, params);
    params.flags |= 0x100;
    params.weight = 1.1f;
    // Only the monster's own standing towards players counts here. CrowdAgentUpdate decides again
    // with the main player's standing once there is such a player.
    SetAvoidance(params, GetFaction() != FactionType::Player && GetFactionPack().GetValue(FactionType::Player) < 0);
}

// A monster that is neutral to players counts as an enemy if the main player's standing with its faction is negative.
void Monster::CrowdAgentUpdate(CROWD::CrowdAgentParams& params) {
    Character::CrowdAgentUpdate(params);
    const Player* player = gGameEngine ? gGameEngine->GetMainPlayer() : nullptr;
    // Without a main player, the avoidance that was set before stays in force.
    if (!player) return;
    const float standing = GetFactionPack().GetValue(FactionType::Player);
    const bool isDisliked = ToInt(player->GetFactionPack().GetValue(GetOriginalFaction())) < 0;
    // A negative standing makes it hostile at once and a positive one never does; only exactly 0
    // leaves it to isDisliked. A monster of the Player faction is never hostile here.
    SetAvoidance(params, GetFaction() != FactionType::Player && (standing < 0 || (standing == 0 && isDisliked)));
}

bool Monster::CrowdAgentDepenetrate(CROWD::CrowdAgentState own, int ownValue, CROWD::CrowdAgentState other,
                                    int otherValue) {
    if (GetSpawnAnimationEnabled()) {
        const AnimationSet* animations = GetAnimationSet();
        // The flag ends here, once the animation set is missing or no longer plays Spawn. This
        // call still returns true, and the rules below apply from the next one.
        if (!animations || animations->GetCurrentType() != AnimationSet_Type::Spawn) SetSpawnAnimationEnabled(false);
        return true;
    }
    // A moving agent gets true against any that isn't moving, and one that isn't moving gets false
    // against a moving one. Between equals the values decide: two moving agents with 3 and 3 both
    // get true, two others with 3 and 3 both get false, and with 2 and 5 only the one with 2 gets
    // true.
    if (own == CROWD::kMoving) return other != CROWD::kMoving || otherValue <= ownValue;
    return other != CROWD::kMoving && otherValue > ownValue;
}

}  // namespace GAME
