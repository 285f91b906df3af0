/*
 * Takes each new action of a character and starts it, lets it wait or destroys it, then starts the
 * waiting ones from the frame update. HandleAction first tells the other machines, then
 * LocalHandleAction asks CheckAction and acts on the answer. Two owned slots hold what can't run
 * yet: the pending action waits until its move is over, the queued one until the running action
 * may end. CharacterHandlerUpdate empties the slots, pending before queued, and falls back to
 * spawning or idling when both are empty. Whatever starts goes through Start, which gives
 * ownership to the action handler.
 */
#include "game/character/controller/ControllerBaseCharacter.h"

#include <limits>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/network/NetworkShim.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ControllerBaseCharacter, Controller)

namespace {

bool IsOfType(const CharacterAction& action, CharacterActionType type) {
    return action.GetType() == static_cast<int>(type);
}
// Whether the character's latest action, running or ended, is of that type.
bool IsLastAction(const CharacterActionHandler& handler, CharacterActionType type) {
    return handler.GetActionType() == static_cast<int>(type);
}

}  // namespace

ControllerBaseCharacter::ControllerBaseCharacter() = default;
ControllerBaseCharacter::~ControllerBaseCharacter() = default;

Character* ControllerBaseCharacter::GetCharacter() const { return ObjectManager::GetObject<Character>(GetParentId()); }

// An override has to call this one: until the flag is set, CharacterHandlerUpdate starts no
// default action.
void ControllerBaseCharacter::InitialUpdate() { m_isInitialized = true; }

void ControllerBaseCharacter::EnsureInitialUpdate() {
    // Two flags guard the call: m_isInitialized catches an InitialUpdate that was called directly,
    // and m_wasUpdated keeps it to one attempt even if an override never sets the other flag.
    if (!m_wasUpdated && !m_isInitialized) InitialUpdate();
    m_wasUpdated = true;
}

void ControllerBaseCharacter::Update(int elapsedMs) {
    EnsureInitialUpdate();
    CharacterHandlerUpdate(elapsedMs);
    if (!gEngine->IsCharacterDataLogEnabled()) return;
    const Character* character = GetCharacter();
    if (!character || !character->DoDebugRender()) return;
    DebugRender();
    FlushDebugRender();
}

void ControllerBaseCharacter::AddToFootprint(Footprint& footprint) const { footprint.AddMembers(*this, m_wasUpdated); }

void ControllerBaseCharacter::RespawnMe() {
    Character* character = GetCharacter();
    if (!character) return;
    // Set before the action is handed over: in the state Dying, CheckLifeState refuses everything
    // but a death, so a respawn would be lost.
    character->SetLifeState(LifeState::Respawning);
    HandleAction(new RespawnAction(GetParentId(), character->GetCoords()));
}

// --- Permission to start ---------------------------------------------------------------------------------------------

CharacterActionPermission ControllerBaseCharacter::CheckAction(CharacterAction* action) {
    const Character* character = GetCharacter();
    if (!character) return CharacterActionPermission::Refuse;
    return DynamicCast<Player>(character) ? CheckPlayerAction(*character, *action)
                                          : CheckLifeState(*character, *action);
}

// An attack is checked against the last action even if that has ended, so that its skill can't restart in the same
// frame.
CharacterActionPermission ControllerBaseCharacter::CheckPlayerAction(const Character& player,
                                                                     CharacterAction& action) const {
    const CharacterActionHandler& handler = player.GetActionHandler();
    const bool isFree = !handler.IsActive() && !IsOfType(action, CharacterActionType::Attack);
    // An inactive handler lets anything but an attack start at once, and a running skill lets even
    // an attack through. All other cases depend first on the pair of new and last action type.
    if (isFree || player.GetSkillManager().IsRunningSkill()) return CharacterActionPermission::Allow;
    const auto permission = gGameEngine->CheckPlayerAction(action.GetType(), handler.GetActionType());
    if (permission != CharacterActionPermission::AskRunning) return permission;
    // Reached when the two types don't settle it. The handler then decides, and also sees what is
    // queued already, which may be null.
    return handler.QueryActionPermission(&action, m_queuedAction.get());
}

CharacterActionPermission ControllerBaseCharacter::CheckLifeState(const Character& character,
                                                                  const CharacterAction& action) {
    const bool isDeath = IsOfType(action, CharacterActionType::Die);
    const bool isDyingAlready = IsLastAction(character.GetActionHandler(), CharacterActionType::Die);
    // The later tests override this one. Outside Dying and Dead, only a death that follows a death
    // is refused. In the state Dying only a death may start, and nothing at all once that death is
    // the last action. When Dead, only a respawn passes.
    bool isAllowed = !(isDeath && isDyingAlready);
    if (character.GetLifeState() == LifeState::Dying) isAllowed = isDeath && !isDyingAlready;
    if (character.GetLifeState() == LifeState::Dead) isAllowed = IsOfType(action, CharacterActionType::Respawn);
    return isAllowed ? CharacterActionPermission::Allow : CharacterActionPermission::Refuse;
}

// --- Starting --------------------------------------------------------------------------------------------------------

void ControllerBaseCharacter::HandleAction(CharacterAction* action) {
    // The order matters twice: LocalHandleAction may destroy the action, and it changes the queue
    // that Tell examines through TakesBackMove.
    if (action && gEngine->IsNetworkEnabled() && action->SupportsNetwork()) Tell(*action);
    LocalHandleAction(action);
}

// Copies begin each attack that they hear of. So they hear nothing of one that is refused, which comes in each frame
// while a player holds his button; if it takes back a move, an order to stand does the same there.
void ControllerBaseCharacter::Tell(CharacterAction& action) {
    NetworkShim& shim = *gEngine->GetNetworkShim();
    const bool isRefused =
        IsOfType(action, CharacterActionType::Attack) && CheckAction(&action) == CharacterActionPermission::Refuse;
    if (!isRefused) return shim.HandleAction(&action);
    IdleAction stand(GetParentId());
    if (TakesBackMove(action)) shim.HandleAction(&stand);
}

void ControllerBaseCharacter::LocalHandleAction(CharacterAction* newAction) {
    OwnedAction action(newAction);
    if (!action) return;
    Character* character = GetCharacter();
    if (!character) {
        gEngine->Log(kLogFailure, "ControllerBaseCharacter: Can't execute action because parent does not exist.");
        return;
    }
    switch (CheckAction(action.get())) {
        case CharacterActionPermission::Allow:
            break;
        case CharacterActionPermission::Interrupt:
            character->OnSkillInterrupted();
            break;
        case CharacterActionPermission::Wait:
            // Replaces and destroys an action that waited here before, so one at most is queued.
            // The pending action is left alone.
            m_queuedAction = std::move(action);
            return;
        default:
            if (TakesBackMove(*action)) m_queuedAction.reset();
            return;
    }
    // The move empties the slot before PendingActionAborted runs, so that call finds no pending
    // action, and the old one is destroyed when this statement ends.
    if (const OwnedAction aborted = std::move(m_pendingAction)) aborted->PendingActionAborted();
    m_queuedAction.reset();
    StartAfterItsMove(*character, std::move(action));
}

// A refused order to stand or to strike, because the character already does so, still cancels a queued move: the newest
// order counts.
bool ControllerBaseCharacter::TakesBackMove(const CharacterAction& refused) const {
    const bool isOrder = IsOfType(refused, CharacterActionType::Idle) || IsOfType(refused, CharacterActionType::Attack);
    return isOrder && m_queuedAction && IsOfType(*m_queuedAction, CharacterActionType::MoveTo);
}

void ControllerBaseCharacter::StartAfterItsMove(Character& character, OwnedAction action) {
    // A pre-action is the move that has to come first. It changes places with the action, which
    // becomes pending until the character stands still; without one the action starts now.
    if (OwnedAction move{action->GetPreAction()}) {
        m_pendingAction = std::move(action);
        action = std::move(move);
    }
    Start(character, std::move(action));
}

void ControllerBaseCharacter::Start(Character& character, OwnedAction action) {
    // An action that came from another machine may start long after its arrival, and still must not be reported back.
    const ConnectionManager::Replay replay(character.GetObjectId());
    int budget = CharacterActionHandler::kMaxStarts;
    character.GetActionHandler().Execute(action.release(), budget);
}

void ControllerBaseCharacter::CharacterHandlerUpdate(int) {
    Character* character = GetCharacter();
    if (!character) return;
    // Asked only if something waits, because MayRunningActionEnd can interrupt the running skill.
    const bool isDue = (m_pendingAction || m_queuedAction) && MayRunningActionEnd(*character);
    if (character->GetActionHandler().IsActive() && !isDue) return;

    if (m_pendingAction) {
        // Its move has been made, so it is not asked for a pre-action again. The slot is empty
        // before the action runs, and a queued action waits for a later update.
        Start(*character, std::move(m_pendingAction));
    } else if (m_queuedAction) {
        // A queued action has not been asked for its move yet; if it needs one, it turns into the
        // pending action here.
        StartAfterItsMove(*character, std::move(m_queuedAction));
    } else if (m_isInitialized && !character->IsMoving() && !character->GetSkillManager().IsRunningSkill()) {
        // With both slots empty, isDue is false, so an active handler has returned above: this
        // runs only for a character with nothing to do.
        StartDefaultAction(*character);
    }
}

// Both defaults go straight to Start, with no permission check and no word to the shim.
void ControllerBaseCharacter::StartDefaultAction(Character& character) {
    // After a short spawn animation the character still counts as just spawned, and must not spawn twice.
    const bool hasAppeared = IsLastAction(character.GetActionHandler(), CharacterActionType::Spawn);
    if (character.JustSpawnedWithAnimation() && !hasAppeared) {
        Start(character, std::make_unique<SpawnAction>(GetParentId()));
    } else {
        Start(character, std::make_unique<IdleAction>(GetParentId()));
    }
}

bool ControllerBaseCharacter::MayRunningActionEnd(Character& character) const {
    const CharacterActionHandler& handler = character.GetActionHandler();
    if (m_queuedAction) {
        const auto permission = handler.QueryActionPermission(m_queuedAction.get(), nullptr);
        // More than a question: the skill is interrupted here, just before the caller starts a
        // waiting action.
        if (permission == CharacterActionPermission::Interrupt) character.OnSkillInterrupted();
        if (permission == CharacterActionPermission::Allow || permission == CharacterActionPermission::Interrupt)
            return true;
    }
    // A move action doesn't end by itself, so the pending action starts once the character stands still.
    return m_pendingAction && IsLastAction(handler, CharacterActionType::MoveTo) && !character.IsMoving();
}

// --- Pending and queued actions --------------------------------------------------------------------------------------

void ControllerBaseCharacter::SetPendingAction(CharacterAction* action) { m_pendingAction.reset(action); }
CharacterAction* ControllerBaseCharacter::GetPendingAction() { return m_pendingAction.release(); }
void ControllerBaseCharacter::SetQueuedAction(CharacterAction* action) { m_queuedAction.reset(action); }
CharacterAction* ControllerBaseCharacter::GetQueuedAction() { return m_queuedAction.release(); }

void ControllerBaseCharacter::GetActionsAsStrings(std::vector<std::string>& out) const {
    const auto toString = [](const OwnedAction& action) { return action ? action->ToString() : "(none)"; };
    const Character* character = GetCharacter();
    out.push_back(character ? character->GetActionHandler().GetActionAsString() : "Current Action: (no text)");
    out.push_back("Pending Action: " + toString(m_pendingAction));
    out.push_back("Queued Action: " + toString(m_queuedAction));
}

unsigned ControllerBaseCharacter::FindClosestActor(const WorldVec3& place, const std::vector<unsigned>& ids) {
    unsigned closest = 0;
    float least = std::numeric_limits<float>::infinity();
    for (const unsigned id : ids) {
        const auto* actor = ObjectManager::GetObject<Actor>(id);
        // An id without an actor gets the least distance so far and so fails the strict test
        // below. Equal distances keep the earlier id: 9, 4, 4 gives the second. Comparing squares
        // gives the same order as comparing distances.
        const float distance = actor ? World::GetDistanceSquared(place, actor->GetCoords()) : least;
        if (distance < least) closest = id, least = distance;
    }
    return closest;
}

// --- Debug texts -----------------------------------------------------------------------------------------------------

void ControllerBaseCharacter::DebugRender() {
    const Character* character = GetCharacter();
    if (!character) return;
    PushDebugRenderText("[" + std::to_string(GetParentId()) + "] " + character->GetActionStateAsText());
}

void ControllerBaseCharacter::FlushDebugRender() {
    constexpr float kFirstHeight = 2.5f, kLineHeight = 0.3f;
    constexpr Color kGreen{0.2f, 1, 0, 0};
    // Takes the texts out even if there is no character, so a text is drawn at most once.
    const std::vector<std::string> lines = std::exchange(m_debugTexts, {});
    const Character* character = GetCharacter();
    if (!character) return;
    WorldVec3 place = character->GetCoords();
    // The first line stands 2.5 above the character and each next one 0.3 higher: 2.5, 2.8, 3.1.
    place.TranslateInRegion({0, kFirstHeight, 0});
    for (const std::string& line : lines) {
        gEngine->GetDebugRenderManager()->RenderText(place, line, kGreen);
        place.TranslateInRegion({0, kLineHeight, 0});
    }
}

}  // namespace GAME
