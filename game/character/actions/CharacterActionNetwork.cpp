// The packets that tell other machines about each action.
#include "game/character/Character.h"
#include "game/character/actions/CharacterActions.h"
#include "game/network/packets/CharacterActionPackets.h"

namespace GAME {

namespace {

// Creates an action's packet, including the move that precedes the action.
template <class Packet>
Packet* MakePacket(CharacterActionBase& action) {
    // The caller gets a new packet that nothing here frees or remembers, so it takes over the
    // ownership.
    auto* packet = new Packet;
    packet->m_character = action.GetParentId();
    // This needs a packet type that derives from CharacterActionPacket. The base part is filled
    // first, and the callers then add their own fields.
    action.LoadPreMoveData(*packet);
    return packet;
}

// The character may be gone by the time its action is announced. The position is then a default
// one instead of a null access.
WorldVec3 GetPlace(const Character* character) { return character ? WorldVec3(character->GetCoords()) : WorldVec3(); }

template <class Packet>
NetPacket* MakeIdlePacket(CharacterActionBase& action, const Character* character) {
    auto* packet = MakePacket<Packet>(action);
    packet->m_position = GetPlace(character);
    return packet;
}

// The position is the character's at the time of sending, not the item's. The receiver has to find
// the item by its id.
template <class Packet>
NetPacket* MakeItemPacket(CharacterActionBase& action, const Character* character, unsigned itemId) {
    auto* packet = MakePacket<Packet>(action);
    packet->m_itemId = itemId;
    packet->m_position = GetPlace(character);
    return packet;
}

template <class Packet>
NetPacket* MakeTargetPacket(CharacterActionBase& action, unsigned targetId) {
    auto* packet = MakePacket<Packet>(action);
    packet->m_targetId = targetId;
    return packet;
}

}  // namespace

// Without a pre-move the packet keeps the values from its construction. The move's start isn't
// sent: GetPreAction takes it from where the character stands when it is called.
void CharacterActionBase::LoadPreMoveData(CharacterActionPacket& packet) {
    if (!m_preMove) return;
    packet.m_hasPreMove = true;
    packet.m_preMoveDestination = m_preMove->destination;
    packet.m_preMoveTarget = m_preMove->targetId;
    packet.m_preMoveSkill = m_preMove->skillReference;
    packet.m_preMoveSpeed = m_preMove->speed;
}

NetPacket* IdleAction::GetNetPacket() { return MakeIdlePacket<IdleActionPacket>(*this, GetCharacter()); }
NetPacket* LongIdleAction::GetNetPacket() { return MakeIdlePacket<LongIdleActionPacket>(*this, GetCharacter()); }

NetPacket* MoveToAction::GetNetPacket() {
    auto* packet = MakePacket<MoveToPacket>(*this);
    packet->m_targetId = m_targetId;
    packet->m_start = m_start;
    packet->m_destination = m_destination;
    // The number is resolved when the packet is made. If the skill was number 3 when the move was
    // ordered and is number 4 after a change of items, 4 is sent.
    packet->m_skillReference = m_skillReference.Get();
    packet->m_speed = m_speed;
    // Only one byte travels, so the animation types used for moves must stay within 0 to 255: 300
    // would arrive as 44.
    packet->m_animation = static_cast<uint8_t>(m_animation);
    return packet;
}

// A walk has no skill, speed or animation of its own, so it sends less than a run.
NetPacket* WalkAction::GetNetPacket() {
    auto* packet = MakePacket<WalkPacket>(*this);
    packet->m_targetId = m_targetId;
    packet->m_start = m_start;
    packet->m_destination = m_destination;
    return packet;
}

NetPacket* PickUpAction::GetNetPacket() { return MakeItemPacket<PickUpItemPacket>(*this, GetCharacter(), m_itemId); }
NetPacket* UseAction::GetNetPacket() { return MakeItemPacket<UseItemPacket>(*this, GetCharacter(), m_objectId); }

// Two places are sent: m_target is where the attack aims, m_position is where the attacker stands
// now. The target leading data stays on this machine.
NetPacket* AttackAction::GetNetPacket() {
    auto* packet = MakePacket<AttackPacket>(*this);
    packet->m_targetId = m_targetId;
    packet->m_target = m_position;
    packet->m_skillReference = m_skillReference.Get();
    packet->m_seed = m_seed;
    packet->m_position = GetPlace(GetCharacter());
    return packet;
}

// These are the two values that DieAction::Execute hands to the death handlers.
NetPacket* DieAction::GetNetPacket() {
    auto* packet = MakePacket<DiePacket>(*this);
    packet->m_handlerIds = m_handlerIds;
    packet->m_overkilled = m_overkilled;
    return packet;
}

NetPacket* ChatAction::GetNetPacket() { return MakeTargetPacket<ChatActionPacket>(*this, m_partnerId); }
NetPacket* LookAtAction::GetNetPacket() { return MakeTargetPacket<LookAtActionPacket>(*this, m_targetId); }
NetPacket* EngageNpcAction::GetNetPacket() { return MakeTargetPacket<EngageNpcPacket>(*this, m_npcId); }

// The animation's name isn't sent: peers pick it by type and iteration.
NetPacket* PlayAnimationAction::GetNetPacket() {
    auto* packet = MakePacket<PlayAnimationActionPacket>(*this);
    packet->m_animation = static_cast<int>(m_animation);
    packet->m_speed = m_speed;
    packet->m_loop = m_loop;
    packet->m_iteration = m_iteration;
    return packet;
}

// The character's id and the optional pre-move are all that a spawn needs.
NetPacket* SpawnAction::GetNetPacket() { return MakePacket<SpawnActionPacket>(*this); }

NetPacket* RespawnAction::GetNetPacket() {
    auto* packet = MakePacket<RespawnPacket>(*this);
    packet->m_coords = m_coords;
    return packet;
}

}  // namespace GAME
