#include <memory>
#include <type_traits>

#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/monsters/states/HiddenState.h"
#include "game/network/GameSession.h"
#include "game/network/PacketRules.h"
#include "game/network/PacketTable.h"
#include "game/network/packets/CharacterActionPackets.h"

// The action packets: a character that another machine controls has its actions replayed here.

namespace GAME {
namespace {

template <class Action, class Packet, class... Arguments>
CharacterAction* Make(const Packet& packet, const Arguments&... arguments) {
    return new Action(packet.m_character.GetId(), arguments...);
}

CharacterAction* MakeAction(const IdleActionPacket& p) { return Make<IdleAction>(p); }
CharacterAction* MakeAction(const LongIdleActionPacket& p) { return Make<LongIdleAction>(p); }
CharacterAction* MakeAction(const MoveToPacket& p) {
    return Make<MoveToAction>(p, p.m_start, p.m_destination, p.m_targetId, p.m_skillReference, p.m_speed,
                              AnimationSet_Type{p.m_animation});
}
CharacterAction* MakeAction(const WalkPacket& p) {
    return Make<WalkAction>(p, p.m_start, p.m_destination, p.m_targetId);
}
CharacterAction* MakeAction(const PickUpItemPacket& p) { return Make<PickUpAction>(p, p.m_itemId); }
CharacterAction* MakeAction(const UseItemPacket& p) { return Make<UseAction>(p, p.m_itemId); }
CharacterAction* MakeAction(const AttackPacket& p) {
    return Make<AttackAction>(p, p.m_targetId, p.m_target, p.m_skillReference, p.m_seed, TargetLeadingData());
}
CharacterAction* MakeAction(const TakeStunPacket& p) { return Make<TakeStunAction>(p); }
CharacterAction* MakeAction(const TakeKnockdownPacket& p) { return Make<TakeKnockdownAction>(p); }
CharacterAction* MakeAction(const TakeHitPacket& p) { return Make<TakeHitAction>(p); }
CharacterAction* MakeAction(const TakeSleepPacket& p) { return Make<TakeSleepAction>(p); }
CharacterAction* MakeAction(const ImmobilizePacket& p) { return Make<ImmobilizeAction>(p); }
CharacterAction* MakeAction(const TakeTrapPacket& p) { return Make<TakeTrapAction>(p); }
CharacterAction* MakeAction(const DiePacket& p) { return Make<DieAction>(p, p.m_handlerIds, p.m_overkilled); }
CharacterAction* MakeAction(const ChatActionPacket& p) { return Make<ChatAction>(p, p.m_targetId); }
CharacterAction* MakeAction(const LookAtActionPacket& p) { return Make<LookAtAction>(p, p.m_targetId); }
CharacterAction* MakeAction(const PlayAnimationActionPacket& p) {
    return Make<PlayAnimationAction>(p, AnimationSet_Type{p.m_animation}, p.m_name, p.m_speed, p.m_loop, p.m_iteration);
}
CharacterAction* MakeAction(const EngageNpcPacket& p) { return Make<EngageNpcAction>(p, p.m_targetId); }
CharacterAction* MakeAction(const SpawnActionPacket& p) { return Make<SpawnAction>(p); }
CharacterAction* MakeAction(const RespawnPacket& p) { return Make<RespawnAction>(p, p.m_coords); }

// What happens to the copy at once, although the action itself may have to wait until the copy is free.
void Prepare(Character&, const CharacterActionPacket&) {}
// A copy sets out later than its original, on a bad line by a second, and goes around others on its own side. Somebody
// who has just been teleported may send his old place once more.
template <class Packet>
requires requires(const Packet& p) { p.m_position; }
void Prepare(Character& copy, const Packet& p) {
    constexpr float kNear = 1, kFar = 10;  // metres
    const Region* region = p.m_position.GetRegion();
    const float distance = World::GetDistance(copy.GetCoords(), p.m_position);
    if (!region || !region->GetLevelPtr() || distance > kFar) return;
    if (gGameEngine->GetSession()->GetPositions().IsFromBeforeTeleport(copy.GetObjectId(), p.m_position)) return;
    if (!copy.GetMovementManager().CorrectCopy(p.m_position) && distance > kNear) copy.SetPathPosition(p.m_position);
}
// The sender has turned its character by itself, too.
void Prepare(Character& copy, const LookAtActionPacket& p) {
    LookAtAction(copy.GetObjectId(), p.m_targetId).FaceTarget(p.m_targetId);
}
void Prepare(Character& copy, const PlayAnimationActionPacket& p) {
    auto* monster = DynamicCast<Monster>(&copy);
    if (monster && AnimationSet_Type{p.m_animation} == AnimationSet_Type::Spawn) FadeInFromAmbush(*monster);
}

// Refused attacks aren't sent. So if the copy would refuse this one, it is late, and its original has ended the swing
// that still runs here. What waits for the end of that swing has begun there, too.
void CatchUp(Character& copy, ControllerBaseCharacter& controller, CharacterAction& next) {
    constexpr int kAttack = static_cast<int>(CharacterActionType::Attack);
    CharacterActionHandler& handler = copy.GetActionHandler();
    if (next.GetType() != kAttack || handler.GetActionType() != kAttack) return;
    const auto permission = handler.QueryActionPermission(&next, controller.PeekQueuedAction());
    if (permission != CharacterActionPermission::Refuse) return;
    handler.Stop();
    if (controller.PeekQueuedAction()) controller.CharacterHandlerUpdate(0);
}

template <class Packet>
void Replay(NetPacket& received, int) {
    const auto& packet = static_cast<const Packet&>(received);
    Character* character = ObjectManager::GetObject<Character>(packet.m_character.GetId());
    auto* controller = character ? character->GetControllerAs<ControllerBaseCharacter>() : nullptr;
    if (!controller) return;
    const ConnectionManager::Replay replay(character->GetObjectId());
    Prepare(*character, packet);
    std::unique_ptr<CharacterAction> action(MakeAction(packet));
    // A use takes no time. If it waited here until the character is free, a later action could replace it. The original
    // has ended its run, and stands.
    if (std::is_same_v<Packet, UseItemPacket>) {
        controller->LocalHandleAction(new IdleAction(character->GetObjectId()));
        return action->Execute();
    }
    if (packet.m_hasPreMove) {
        action->SetPreMoveData(packet.m_preMoveDestination, packet.m_preMoveTarget, packet.m_preMoveSkill,
                               packet.m_preMoveSpeed);
    }
    CatchUp(*character, *controller, *action);
    controller->LocalHandleAction(action.release());
}

bool IsPossible(const CharacterActionPacket&) { return true; }
bool IsPossible(const UseItemPacket& p) { return IsInReach(p.GetRegisteredId(0), p.m_itemId); }
bool IsPossible(const EngageNpcPacket& p) { return IsInReach(p.GetRegisteredId(0), p.m_targetId); }

template <class Packet>
bool MayClientDo(const NetPacket& received, int host) {
    const auto& packet = static_cast<const Packet&>(received);
    return IsPlayerOf(packet.GetRegisteredId(0), host) && IsPossible(packet);
}

template <class Packet>
PacketRule Rule(const char* name) {
    return {.type = GetTypeOf<Packet>(),
            .name = name,
            .create = MakePacket<Packet>,
            .route = PacketRoute::Action,
            .fromClient = MayClientDo<Packet>,
            .target = nullptr,
            .apply = Replay<Packet>};
}

#define ACTION(Class) Rule<Class>(#Class)

}  // namespace

void RegisterActionPackets() {
    const PacketRule rules[] = {
        ACTION(IdleActionPacket),    ACTION(LongIdleActionPacket),
        ACTION(MoveToPacket),        ACTION(WalkPacket),
        ACTION(PickUpItemPacket),    ACTION(UseItemPacket),
        ACTION(AttackPacket),        ACTION(TakeStunPacket),
        ACTION(TakeKnockdownPacket), ACTION(TakeHitPacket),
        ACTION(TakeSleepPacket),     ACTION(ImmobilizePacket),
        ACTION(TakeTrapPacket),      ACTION(DiePacket),
        ACTION(ChatActionPacket),    ACTION(LookAtActionPacket),
        ACTION(EngageNpcPacket),     ACTION(PlayAnimationActionPacket),
        ACTION(SpawnActionPacket),   ACTION(RespawnPacket),
    };
    RegisterPackets(rules);
}

}  // namespace GAME
