// Applying damage to the character's life, and the character's retaliation and reflection.

#include <algorithm>

#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/combat/CombatFilter.h"
#include "game/combat/CombatLog.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/items/Bonus.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

namespace {

// The opponent's name for the play statistics: its description tag or, for a player without one, its name.
std::string GetOpponentName(const Character& opponent) {
    const std::string& tag = opponent.GetDescriptionTag();
    const PlayerManagerClient& players = *gGameEngine->GetPlayerManagerClient();
    // The tag wins even for an opponent in the player list. One with neither a tag nor an entry
    // there yields the empty tag.
    if (!tag.empty() || !players.IsPlayerInList(opponent.GetObjectId())) return tag;
    return LocalizationManager::Instance().ToChar(players.GetPlayerName(opponent.GetObjectId()));
}

// Sends a character's retaliation or reflection to its attacker, and counts it in a player's statistics. An attack that
// lands consumes its damages, so they are summed first.
void StrikeBack(Character& character, unsigned attackerId, ParametersCombat& answer, PlayStatsDamageType::Kind kind) {
    // The roles are swapped for the answer: the character that was hit becomes the attacker, and
    // the lookup below turns the original attacker into the target. If that object no longer
    // exists, nothing is sent or counted.
    answer.attackerId = character.GetObjectId();
    Character* attacker = ObjectManager::GetObject<Character>(attackerId);
    if (!attacker) return;
    float absolute = 0, overTime = 0;
    answer.GetDamage().GetTotalDamage(nullptr, absolute, overTime);
    const bool landed = character.AttackTarget(0, *attacker, answer, false, 0, 0);
    // Only the absolute total is counted, and only for a strike that landed; the over-time total
    // is filled in by the call above but doesn't enter the statistics.
    if (landed && DynamicCast<Player>(&character)) character.GetPlayStats().TallyDamageInflicted(absolute, {kind, {}});
}

}  // namespace

// Passes the amount through the racial pool and then the filters, and takes what is left from the
// defender's life. Returns false only when one of those two stages absorbed everything; an amount
// that was nothing from the start returns true.
bool CombatManager::ApplyDamage(float amount, const PlayStatsDamageType& statsType, CombatAttributeType type,
                                const std::vector<unsigned>& skillIds) {
    // Written as a negation so that NaN is turned away along with zero and negative amounts.
    if (!(amount > 0)) return true;
    Character& defender = *m_character;
    const unsigned attackerId = m_attack.attackerId;
    // Read before life is subtracted, so that the death notice below goes out only for the hit
    // that takes life from above zero to zero or less, not for later hits on a dead defender.
    const bool wasAlive = defender.GetCurrentLife() > 0;
    // Uses the amount before any absorption, so it runs even for damage that is then absorbed
    // completely. The strength is capped at 1: with a scaling of 0.01, 50 damage gives 0.5 and 200
    // gives 1.
    defender.PrimeAbsEffect(type, amount, std::min(amount * gGameEngine->GetAbsMaxDamageScaling(), 1.0f));

    // The pool belongs to the attack and shrinks with use, so later damage of the same attack
    // meets only the rest. A pool of 30 against 50 damage drops to 0 and lets 20 through; a pool
    // of 80 keeps 30 and absorbs it all.
    if (m_attack.racialDefensePool > 0) {
        const float absorbed = std::min(m_attack.racialDefensePool, amount);
        LOG_COMBAT("^y  Racial Bonus Defense (%f) filtered (%f) damage\n", m_attack.racialDefensePool, absorbed);
        m_attack.racialDefensePool -= absorbed;
        amount -= absorbed;
        if (amount <= 0) return false;
    }
    // The lambda changes the amount by reference, so each filter it is called with works on what
    // the previous one left.
    const bool isAbsorbed = AskFilters([&](CombatFilter& filter) {
        amount = filter.ModifyDamage(amount, type);
        return !(amount > 0);
    });
    if (isAbsorbed) return false;

    defender.SubtractLife(amount, statsType, /*force=*/false, /*mayGib=*/true);
    LOG_COMBAT("^y    Damage %f to Defender 0x%x (%s)\n", amount, defender.GetObjectId(),
               GetCombatAttributeTypeName(type));
    // Registers the reduced amount, the same one that was passed to SubtractLife.
    gGameEngine->RegisterDamage(defender.GetObjectId(), attackerId, amount);

    if (!wasAlive || defender.GetCurrentLife() > 0) return true;
    for (const unsigned skillId : skillIds) {
        // Looked up again for each skill, so no pointer to the attacker is kept across an
        // EnemyDeath call. Without an attacker the loop does nothing.
        const Character* attacker = ObjectManager::GetObject<Character>(attackerId);
        SkillServicesBase* services = attacker ? attacker->GetSkillManager().GetAutoCastServices() : nullptr;
        if (services) services->EnemyDeath(skillId, defender.GetObjectId());
    }
    return true;
}

// Builds a separate attack from the defender's own retaliation attributes and sends it through
// StrikeBack; the incoming attack supplies only the random source and the id of the target.
void CombatManager::Retaliation(const ParametersCombat& attack, SkillManager& defenderSkills) {
    RandomUniform generator = attack.randoms.MakeGenerator(AttackRandoms::kRetaliation);
    ParametersCombat answer(generator);
    CombatAttributeAccumulator& damage = answer.GetDamage();
    defenderSkills.CollectAvailableRetaliationAttributes(damage);
    damage.ModifyDamage();
    damage.ProcessDamage(*m_character, {}, 0, 0);
    // Checked after the attributes are collected and processed, so a character without retaliation
    // sends no empty attack.
    if (damage.IsEmpty()) return;

    answer.style = ParametersCombatStyle::Retaliation;
    answer.offensiveAbility = DesignerCalculateOffensiveAbility(0);
    StrikeBack(*m_character, attack.attackerId, answer, PlayStatsDamageType::kRetaliation);
}

// Unlike Retaliation, this takes damages the caller has already prepared and sets no offensive
// ability. The parameters are changed on the way: the style and attacker id are overwritten, and a
// strike that lands uses up the damages, so the caller can't send them twice.
void CombatManager::ReflectCombatDamage(ParametersCombat& reflected, unsigned attackerId) {
    if (reflected.GetDamage().IsEmpty()) return;
    reflected.style = ParametersCombatStyle::Reflection;
    StrikeBack(*m_character, attackerId, reflected, PlayStatsDamageType::kReflection);
}

void CombatManager::RecordHit(const Character* attacker, unsigned mainPlayerId, bool attackerIsMainPlayer,
                              float attackerOffensiveAbility) {
    const bool isMainPlayer = m_character->GetObjectId() == mainPlayerId;
    // Goes on only if exactly one side is the main player. Equal flags mean either a fight between
    // two others or the main player hitting itself.
    if (!attacker || attackerIsMainPlayer == isMainPlayer) return;
    if (attackerIsMainPlayer) {
        // The ability stored with the name is always the opponent's: its defensive ability when
        // the main player strikes, its offensive ability when the main player is struck.
        attacker->GetPlayStats().SetLastMonsterHitName(GetOpponentName(*m_character),
                                                       DesignerCalculateDefensiveAbility(0));
    } else {
        m_character->GetPlayStats().SetLastMonsterHitByName(GetOpponentName(*attacker), attackerOffensiveAbility);
    }
}

// A character without life counts as alive until its controller's next update; leeched life would bring it back.
void CombatManager::GiveBonus(const Bonus& bonus, unsigned characterId) {
    Character* character = ObjectManager::GetObject<Character>(characterId);
    // A bonus with life points is dropped whole for a character without life, including anything
    // else it carries. One without life points is still given.
    if (!character || (bonus.bonusLifePoints > 0 && character->GetCurrentLife() <= 0)) return;
    character->TakeBonus(bonus, false, PlayStatsLifeType::Unknown);
}

}  // namespace GAME
