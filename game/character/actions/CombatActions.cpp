// The actions of characters in a fight, and those that are forced on them.
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/network/packets/CharacterActionPackets.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/attacks/Skill_PetAttack.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

constexpr float kAttackBlendMs = 100;

}  // namespace

AttackAction::AttackAction(unsigned ownerId, unsigned targetId, const WorldVec3& position, unsigned skillReference,
                           unsigned seed, const TargetLeadingData& leading)
    : CharacterActionBase(ownerId, CharacterActionType::Attack),
      m_targetId(targetId),
      m_position(position),
      m_skillReference(ownerId, skillReference),
      m_seed(seed),
      m_leading(leading),
      m_hadTarget(IsTargetValid()) {
    SetBlendTime(kAttackBlendMs);
}

std::string AttackAction::ToString() const { return "AttackAction [" + std::to_string(m_skillReference.Get()) + "]"; }

bool AttackAction::IsTargetValid() const {
    if (m_targetId == 0) return true;
    const Entity* target = ObjectManager::GetObject<Entity>(m_targetId);
    return target && target->IsInWorld() && !GameEngine::IsDeadOrBroken(target);
}

// Nobody attacks a target that has gone while the attack waited for its turn, unless the skill only needs the position.
// If it was gone before this machine heard of the attack, the machine that controls the character has still begun it,
// and the copy aims at the position.
void AttackAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    if (!IsTargetValid()) {
        const auto* skill = DynamicCast<SkillActivated>(FindSkill(m_skillReference.Get()));
        const bool mayAimAtPosition = m_hadTarget ? skill && skill->NeedsNobody(*character, m_targetId)
                                                  : !GetConnections().IsControlledHere(GetParentId());
        if (!mayAimAtPosition) return Finish();
        m_targetId = 0;
    }
    character->SetRotateTowardsTarget(!character->GetNoRotation());
    if (!character->StartSkill(m_skillReference.Get(), m_targetId, m_position, m_seed, m_leading)) {
        character->SetActionState(ActionState::Unknown);  // a missing animation also ended the previous one
        return Finish();
    }
    if (!m_active) return;  // the skill has already stopped this action
    character->SetActionState(ActionState::Attack);
    character->SetCurrentAttackTarget(m_targetId, m_position, m_skillReference.Get());
}

// An action that failed to start still receives the previous animation's events, and must ignore them.
void AttackAction::AnimationCallback(const Name& event) {
    static const Name kTurnStart("TurnStart"), kTurnEnd("TurnEnd"), kAllowInterrupt("AllowInterrupt");
    Character* character = m_active ? GetCharacter() : nullptr;
    if (!character) return;
    if (event == kTurnStart) {
        character->SetRotateTowardsTarget(!character->GetNoRotation());
    } else if (event == kTurnEnd) {
        character->SetRotateTowardsTarget(false);
    } else if (event == kAllowInterrupt) {
        m_allowsInterrupt = true;
    } else if (character->HandleSkillAnimationCallback(event, m_skillReference.Get(), m_targetId, m_position)) {
        Finish();
    }
}

void AttackAction::Finish() {
    CharacterActionBase::Finish();
    m_allowsInterrupt = true;
    Character* character = GetCharacter();
    if (!character) return;
    character->ClearCurrentAttackTarget();
    character->SetRotateTowardsTarget(false);
    character->CancelSkillAction(m_skillReference.Get());
}

void AttackAction::PendingActionAborted() {
    if (Character* character = GetCharacter()) character->CancelSkillAction(m_skillReference.Get());
}

const Skill* AttackAction::FindSkill(unsigned reference) const {
    const Character* character = GetCharacter();
    if (!character) return nullptr;
    return ObjectManager::GetObject<Skill>(character->GetSkillManager().GetSkillIdFromReference(reference));
}

// A new attack with the same skill is refused, so that the running one continues. Only one attack can be queued.
CharacterActionPermission AttackAction::QueryActionPermission(CharacterAction* newAction, CharacterAction* queued) {
    const auto* attack = dynamic_cast<const AttackAction*>(newAction);
    const Skill* skill = FindSkill(m_skillReference.Get());
    const Skill* newSkill = attack ? FindSkill(attack->m_skillReference.Get()) : nullptr;
    if (attack) {
        if (attack->m_skillReference.Get() == m_skillReference.Get()) return CharacterActionPermission::Refuse;
        const bool attackWaits = queued && queued->GetType() == GetType();
        if (attackWaits && newSkill && newSkill->GetSkillGroup() == Skill::kWeaponAttacks)
            return CharacterActionPermission::Refuse;
    }
    if (!m_allowsInterrupt) return CharacterActionPermission::Wait;

    const bool isMove = newAction->GetType() == static_cast<int>(CharacterActionType::MoveTo);
    if (!isMove) {
        if (!skill || !newSkill || newSkill->IsChanneled()) return CharacterActionPermission::Wait;
        const int group = newSkill->GetSkillGroup();
        if (group != 0 && group == skill->GetSkillGroup()) return CharacterActionPermission::Wait;
    }
    if (isMove || DynamicCast<Skill_PetAttack>(newSkill)) DelayPlayersAttack();
    return CharacterActionPermission::Interrupt;
}

// Delays the player's next attack by the rest of the swing, so that cancelling a swing saves no time.
void AttackAction::DelayPlayersAttack() const {
    const Character* character = GetCharacter();
    auto* controller = character ? character->GetControllerAs<ControllerPlayer>() : nullptr;
    if (controller) controller->SetAttackDelay(character->GetRemainingAnimationTime());
}

// --- Forced actions --------------------------------------------------------------------------------------------------

namespace {

struct Suffering {
    void (Character::*begin)();
    NetPacket* (*makePacket)(unsigned characterId);
    bool hurts = false;  // plays the character's stun sound, unless it suffers so already
    bool lasts = true;
};

template <class Packet>
NetPacket* MakePacket(unsigned characterId) {
    auto* packet = new Packet;
    packet->m_character = characterId;
    return packet;
}

// Indexed by action type, starting at the stun.
constexpr Suffering kSufferings[] = {
    {&Character::ExecuteStun, MakePacket<TakeStunPacket>, /*hurts=*/true},
    {&Character::ExecuteKnockdown, MakePacket<TakeKnockdownPacket>},
    {&Character::ExecuteTakeHit, MakePacket<TakeHitPacket>},
    {&Character::ExecuteSleep, MakePacket<TakeSleepPacket>, /*hurts=*/true},
    {&Character::ExecuteImmobilize, MakePacket<ImmobilizePacket>},
    {&Character::ExecuteTrap, MakePacket<TakeTrapPacket>, /*hurts=*/false, /*lasts=*/false},
};

const Suffering& GetSuffering(int actionType) {
    return kSufferings[actionType - static_cast<int>(CharacterActionType::TakeStun)];
}

}  // namespace

void SufferAction::Execute() {
    Character* character = GetLivingCharacter();
    if (!character) return Finish();
    const Suffering& suffering = GetSuffering(GetType());
    const ActionState before = character->GetActionState();
    (character->*suffering.begin)();
    if (suffering.hurts && character->GetActionState() != before) character->PlayStunSound();
    if (!suffering.lasts) Finish();
}

NetPacket* SufferAction::GetNetPacket() { return GetSuffering(GetType()).makePacket(m_ownerId); }

}  // namespace GAME
