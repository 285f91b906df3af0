// What a character does and suffers in combat.
#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/EntityReplicator.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/character/controller/ControllerAI.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/world/scenery/Destructible.h"
#include "game/world/scenery/PhysicsDecoration.h"

namespace GAME {

// --- Attacks ---------------------------------------------------------------------------------------------------------

// Players and their followers hurt other players and their pets only as foes in a PvP game and outside its peaceful
// areas. Each target is checked, because the result of an attack may name anybody. Standings don't count, because each
// player's come from that player's machine.
static bool IsSpared(const Character& attacker, const Entity& target) {
    // Scenery, monsters and other targets that are neither a player nor a pet are never spared.
    // The return also guards the cast below, which is unchecked and needs a Character.
    if (!DynamicCast<Player>(&target) && !DynamicCast<Pet>(&target)) return false;
    const auto& victim = static_cast<const Character&>(target);
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    const unsigned attackingPlayer = factions.GetPlayerBehind(attacker.GetObjectId());
    const unsigned player = factions.GetPlayerBehind(victim.GetObjectId());
    // An id of 0 means that no player stands behind that side, so the PvP rules don't apply. Equal
    // ids are one player's own group: if player 7's pet strikes player 7, the blow isn't spared
    // here.
    if (attackingPlayer == 0 || player == 0 || attackingPlayer == player) return false;
    // One reason is enough to spare the victim: the game isn't PvP, the two aren't foes, or the
    // victim stands in a peaceful area. The attacker's own position isn't tested.
    return !gEngine->GetGameInfo()->GetJoinedGameIsPvP() ||
           !factions.IsFoe(&attacker, &victim, /*useOriginal=*/false) || gGameEngine->IsCharacterInNonPvpArea(&victim);
}

// The result is false for a spared target, for a blow that didn't hit and for an entity of a kind
// that can't take attacks. A spared target returns before OnAttack, so the attempt triggers
// nothing.
bool Character::AttackTarget(unsigned skillId, Entity& target, ParametersCombat& attack, bool notify, unsigned weapon1,
                             unsigned weapon2) {
    if (IsSpared(*this, target)) return false;
    if (notify) OnAttack(&target);
    bool hit = false;
    if (auto* character = DynamicCast<Character>(&target)) {
        hit = character->TakeAttack(attack);
    } else if (auto* destructible = DynamicCast<Destructible>(&target)) {
        hit = destructible->TakeAttack(attack);
    } else if (auto* decoration = DynamicCast<PhysicsDecoration>(&target)) {
        hit = decoration->TakeAttack(attack);
    }
    // Asked after the blow, because the attacker may have been destroyed by then, and its skill
    // manager must not be used in that case.
    SkillServicesBase* services = IsDestroyed() ? nullptr : GetSkillManager().GetAutoCastServices();
    if (hit && notify && services) {
        services->AttackingEnemy(skillId, target.GetObjectId(), weapon1, weapon2, attack.damageModifier);
    }
    return hit;
}

bool Character::TakeAttack(ParametersCombat& attack) {
    // The dead take no blow and keep their last attacker, because nothing below runs for them.
    if (!IsAlive()) return false;
    // Must be set before the combat manager applies the attack: CombatExertInfluenceFear and
    // CombatExertInfluenceTaunt receive no attacker and read this id instead.
    m_lastAttackerId = attack.attackerId;
    m_playStats.ReceiveHit();
    m_hasBeenEngaged = true;
    if (!attack.auraName.empty()) AddAura(attack.auraName, false, attack.auraDuration);
    GetConnections().GetReplicator().NoteBlow(GetObjectId(), attack.attackerId);
    const bool hit = GetCombatManager().TakeAttack(attack, m_skillManager, m_bio);
    if (SkillServicesBase* services = GetSkillManager().GetAutoCastServices()) {
        // Called even if `hit` is false, so skills can also answer a blocked blow. It has to
        // follow the combat manager's TakeAttack, which gets the attack by non-const reference and
        // may change the values passed here.
        services->HitByEnemy(attack.attackerId, attack.style, attack.damageModifier, attack.blocked);
    }
    return hit;
}

void Character::UnderAttack(unsigned attackerId) {
    if (gGameEngine) SetUnderAttack(gGameEngine->GetCombatIdleTime());
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->UnderAttack(attackerId);
    // Doesn't depend on the controller: a character without a ControllerCombat can still call for
    // help.
    if (ShouldUseDistressCall()) DoDistressCall(attackerId);
}

float Character::DesignerCalculatePierceDamage(float damage) const {
    return GetCombatManager().DesignerCalculatePierceDamage(damage);
}
void Character::AddCombatFilter(CombatFilter* filter) { GetCombatManager().AddCombatFilter(filter); }
void Character::RemoveCombatFilter(CombatFilter* filter) { GetCombatManager().RemoveCombatFilter(filter); }
bool Character::ApplyDamage(float amount, const PlayStatsDamageType& type, CombatAttributeType combatType,
                            const std::vector<unsigned>& skillIds) {
    return GetCombatManager().ApplyDamage(amount, type, combatType, skillIds);
}
void Character::GetDamageRange(float& min, float& max) const { GetCombatManager().GetHandHitDamage(min, max); }

// --- Buffs and debuffs -----------------------------------------------------------------------------------------------

void Character::BuffTarget(Character& target, bool notify, const SkillBuffTransfer& buff,
                           const std::vector<Weapon_Type>& weapons, EquipmentHandTypes hands) {
    // Without services on the target nothing is created, and the caster's skills aren't told of a
    // cast either. DebufTarget differs: it tells them in both cases.
    SkillServicesBase* targetServices = target.GetSkillManager().GetSkillServices();
    if (!targetServices) return;
    targetServices->CreateUpdateSkillBuff(buff, weapons, hands);
    SkillServicesBase* services = notify ? GetSkillManager().GetAutoCastServices() : nullptr;
    if (services) services->CastingBuff(target.GetObjectId());
}

// The list names the weapons that the caster needs for the debuff. The victim needs none, so the list isn't passed on.
void Character::DebufTarget(Character& target, bool notify, const SkillBuffTransfer& buff,
                            const std::vector<Weapon_Type>&, EquipmentHandTypes) {
    if (IsSpared(*this, target)) return;
    if (SkillServicesBase* targetServices = target.GetSkillManager().GetSkillServices()) {
        targetServices->CreateUpdateSkillBuff(buff, {}, EquipmentHandTypes::None);
        // A debuff doesn't pass through TakeAttack, so the victim's reaction has to be started
        // here, and its sleep ended below.
        target.UnderAttack(GetObjectId());
        target.GetCombatManager().GetDurationDamageMgr().RemoveDamages(CombatAttributeType::Sleep);
        target.GetCombatManager().GetDurationDamageMgr().EndAttack();
    } else {
        // A target without services just has its copy of the buff renewed. It neither reacts nor
        // wakes here.
        target.GetSkillManager().RenewCopyOfBuff(buff);
    }
    SkillServicesBase* services = notify ? GetSkillManager().GetAutoCastServices() : nullptr;
    if (services) services->CastingDebuf(target.GetObjectId());
}

void Character::DispelSkillBuffs() { GetSkillManager().DispelSkillBuffs(); }
void Character::DispelSkillDeBuffs() { GetSkillManager().DispelSkillDeBuffs(); }
void Character::DispelDamageOverTime() { GetCombatManager().GetDurationDamageMgr().RemoveAllDamages(); }

// A new immunity never shortens the one that is running: with 3000 ms left, a call with 1000
// leaves 3000, and one with 5000 raises it to 5000. For the same reason a call with 0 can't end
// it.
void Character::SetImmuneToPlagueTime(int ms) { m_plagueImmunityMs = std::max(m_plagueImmunityMs, ms); }

// --- Effects of hits other than damage -------------------------------------------------------------------------------

float Character::CalculateStun(float, float, float, float) const { return 0; }

void Character::CombatCausedHitReaction(float fractionOfLife) {
    const float limit = GetLifeLimit();
    DurationDamageManager& effects = GetCombatManager().GetDurationDamageMgr();
    const float resistance = GetCombatManager().GetResistance(CombatAttributeType::Stun);
    // The fraction becomes an amount of life first: 0.25 of a limit of 800 gives 200. The
    // CalculateStun above returns 0, which leads to the flinch below instead of a stun.
    const float stunMs = CalculateStun(fractionOfLife * limit, limit, resistance, 0);
    if (stunMs > 0) {
        // Durations are in seconds here, so 1500 ms becomes 1.5.
        effects.AddFixedDamage(CombatAttributeType::Stun, 1, stunMs * 0.001f, 0, 0);
    } else if (CanPlayAnimation(AnimationSet_Type::TakeHit)) {
        // The effect lasts as long as the animation, so both end together. A stun takes
        // precedence, and the two are never added by the same hit.
        const float seconds = m_animationSet->GetDuration(AnimationSet_Type::TakeHit);
        effects.AddFixedDamage(CombatAttributeType::TakeHit, 1, seconds, 0, 0);
    }
}

void Character::CombatExertInfluenceFear(int ms) {
    auto* controller = GetControllerAs<ControllerCombat>();
    // ScareMe takes the attacker first and TauntMe, below, takes it last. Both use the attacker of
    // the last blow that TakeAttack accepted.
    if (controller) controller->ScareMe(m_lastAttackerId, static_cast<float>(ms));
}

void Character::CombatExertInfluenceTaunt(float value) {
    auto* controller = GetControllerAs<ControllerCombat>();
    if (controller) controller->TauntMe(value, m_lastAttackerId);
}

void Character::CombatAddCooldownDamage(int ms) { GetSkillManager().ApplyCooldownDamage(static_cast<float>(ms)); }
void Character::CombatAddLifeLeechDamage(float amount) { GetCombatManager().ApplyLifeLeech(amount); }

// --- Anger, factions, leaders ----------------------------------------------------------------------------------------

float Character::GetAngerMultiplier() const { return m_profile->angerMultiplier; }
// The reference points into the profile and must not outlive it.
const std::string& Character::GetDistressCallGroup() const { return m_profile->distressCallGroup; }

// Invisibility hides the faction without changing the stored one, which shows again once the flag
// is cleared.
FactionType Character::GetFaction() const { return m_invisible ? FactionType::Invisible : m_factionPack.GetFaction(); }
void Character::SetFaction(FactionType faction) {
    // Compares with the stored faction, not with GetFaction, so the faction of an invisible
    // character can be changed too. Setting the same one again doesn't disturb the controller.
    if (faction == m_factionPack.GetFaction()) return;
    m_factionPack.SetFaction(faction);
    auto* controller = GetControllerAs<ControllerAI>();
    // Comes after the change, so that the controller finds the new faction in place.
    if (controller) controller->FactionChanged();
}

// --- Slots around the character --------------------------------------------------------------------------------------

void Character::RequestAttackSlot(WorldVec3& out, unsigned requester, unsigned skillId) {
    // The distance is measured for the requester as the attacker and this character as the target,
    // so it can vary with the requester's skill.
    m_attackSlots.RequestSlot(out, requester, GetTargetDistance(requester, GetObjectId(), skillId), false);
}

void Character::RequestDefenseSlot(WorldVec3& out, unsigned requester, bool skipMoveTest) {
    constexpr float kGap = 0.5f;
    const Character* other = ObjectManager::GetObject<Character>(requester);
    // Radii of 0.6 and 0.4 give a distance of 1.5, which leaves the gap between the two bodies. If
    // the requester no longer exists, the distance is 0.
    m_defenseSlots.RequestSlot(out, requester, other ? GetRadius() + other->GetRadius() + kGap : 0, skipMoveTest);
}

// Attack and defense slots are kept apart: a requester that holds both must release both.
void Character::ReleaseAttackSlot(unsigned requester) { m_attackSlots.ReleaseSlot(requester); }
void Character::ReleaseDefenseSlot(unsigned requester) { m_defenseSlots.ReleaseSlot(requester); }

}  // namespace GAME
