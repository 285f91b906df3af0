/*
 * Runs a character as a state machine. Events and requests go to the executing state: the first
 * temporary state if there is one, else the current state. Update ends finished temporary states,
 * reports a move that stopped unnoticed, runs the state and then repeats stored quest commands.
 * OnEnd and OnBegin may call back into SetState or AddTemporaryState, so two counters show whether
 * that has happened. Enemies, allies and skills are looked up by id at each use, and slots held at
 * enemies and allies are given up as states change target.
 */
#include "game/character/controller/ControllerAI.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SavedFields.h"
#include "engine/objects/Name.h"
#include "engine/world/LevelState.h"
#include "engine/world/Region.h"
#include "game/character/Character.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/factions/FactionPack.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ControllerAI, ControllerCombat)

namespace {

// The state from construction until the first real state. It stores quest commands, which are repeated later.
class ControllerAIStatePreStart final : public ControllerAIStateT<ControllerAI, Character> {
public:
    using ControllerAIStateT::ControllerAIStateT;

    // Reached only if a temporary state ends before there is a first state. Nothing would ever drive the character, so
    // it dies.
    void OnBegin() override {
        const Character* character = GetCharacter();
        if (character && character->IsAlive()) Die(false);
    }
    void OnEnd() override {}
    void OnUpdate(int) override {}

    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place) override {
        Keep({.kind = Command::Kind::Move, .id = targetId, .position = place, .idTag = idTag});
    }
    void QuestCommandWalk(unsigned targetId, const WorldVec3& place) override {
        Keep({.kind = Command::Kind::Walk, .id = targetId, .position = place});
    }
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type, bool looping) override {
        Keep({.kind = Command::Kind::PlayAnimation, .looping = looping, .animation = type, .idTag = idTag});
    }
    void QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId) override {
        Keep({.kind = Command::Kind::UseSkill, .id = targetId, .skillId = skillId, .otherId = otherId});
    }
    void QuestCommandOrient(unsigned targetId, const WorldVec3& place) override {
        Keep({.kind = Command::Kind::Orient, .id = targetId, .position = place});
    }

private:
    using Command = ControllerAI::PreloadQuestAction;

    // QuestCommandMove and its siblings store the flag in the controller just before they call the
    // state. Kept with the command, it survives until the repetition.
    void Keep(Command command) {
        command.allowInterrupts = GetController()->GetAllowQuestInterruptions();
        GetController()->AddPreloadQuestAction(command);
    }
};

}  // namespace

ControllerAI::ControllerAI() : m_preStartState(std::make_unique<ControllerAIStatePreStart>(this)) {
    // Set directly, without SetState, so OnBegin doesn't run and the state's name stays empty.
    // HasStates compares against this pointer, so it answers false until a registered state
    // becomes current.
    m_currentState.state = m_preStartState.get();
}
ControllerAI::~ControllerAI() = default;

void ControllerAI::Load(const LoadTable& record) {
    m_viewDistance = record.GetFloat("ViewDistance", 15);
    m_pathingViewDistance = record.GetFloat("pathingViewDistance");
}

void ControllerAI::InitialUpdate() {
    ControllerCombat::InitialUpdate();
    // Has to precede InitializeStates, which sets the first state by name: SetState rejects a name
    // that isn't registered.
    RegisterStates();
    m_states.shrink_to_fit();
    RegisterTemporaryStates();
    InitializeStates();
}

void ControllerAI::Update(int elapsedMs) {
    ControllerCombat::Update(elapsedMs);
    if (IsDestroyed()) return;
    while (!m_temporaryStates.empty() && m_temporaryStates.front().state->Done()) EndTemporaryState();
    if (!m_replacedTemporaryStates.empty()) FreeReplacedStates();
    if (m_awaitsMove) NoticeStoppedMove();
    GetExecutingState()->OnUpdate(elapsedMs);
    if (m_conversationDisinterestMs > 0) m_conversationDisinterestMs -= elapsedMs;
    // Commands that are still too early are stored again by the call, so they are tried once per
    // update and not in an endless loop.
    if (!m_preloadQuestActions.empty()) RepeatQuestCommands();
}

void ControllerAI::AddToFootprint(Footprint& footprint) const {
    ControllerCombat::AddToFootprint(footprint);
    footprint.AddMembers(m_currentState, m_currentStateData);
    footprint.Add(m_temporaryStates.data(), m_temporaryStates.size() * sizeof(TemporaryState));
    footprint.Add(GetExecutingState(), sizeof(ControllerAIStateBase) + sizeof(void*));
    const auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy());
    const Character* character = GetCharacter();
    // The enemy, the character, its factions and the skill count only while the controller has
    // both an enemy and a character.
    if (!enemy || !character) return;
    enemy->AddToFootprintOfFoe(footprint);
    character->AddToFootprint(footprint);
    character->GetFactionPack().AddToFootprint(footprint);
    footprint.Add(ObjectManager::GetTableEntry(GetCurrentSkillID()), 1);
    footprint.Add(ObjectManager::GetObject(GetCurrentSkillID()), 2 * kCacheLine);  // up to the skill's range field
}

void ControllerAI::DebugRender() {
    ControllerCombat::DebugRender();
    if (const char* name = GetExecutingStateName()) PushDebugRenderText(name);
    GetExecutingState()->DebugRender();
}

// --- States ----------------------------------------------------------------------------------------------------------

std::unique_ptr<ControllerAIState> ControllerAI::Register(StateList& states, std::string_view name,
                                                          ControllerAIState* state) {
    std::unique_ptr<ControllerAIState> owned(state);
    const auto found = std::ranges::find(states, name, &RegisteredState::name);
    // A name is listed once. Registering it again swaps the state in its entry and hands the old
    // one to the caller, since it may be running.
    if (found != states.end()) return std::exchange(found->state, std::move(owned));
    // The list holds only a view of the name, so the text must be the interned one; the caller's
    // may not last.
    states.push_back({Name::Create(std::string(name)).GetText(), std::move(owned)});
    return nullptr;
}

ControllerAI::NamedState ControllerAI::Find(const StateList& states, std::string_view name) {
    const auto found = std::ranges::find(states, name, &RegisteredState::name);
    return found == states.end() ? NamedState() : NamedState{found->name, found->state.get()};
}

void ControllerAI::AddState(std::string_view name, ControllerAIState* state) {
    if (auto replaced = Register(m_states, name, state)) m_replacedStates.push_back(std::move(replaced));
}

void ControllerAI::AddTemporaryState(std::string_view name, ControllerAIState* state) {
    auto replaced = Register(m_temporaryStateKinds, name, state);
    if (!replaced) return;
    gEngine->Log(kLogInfo, "State %s is being overwritten.", std::string(name).c_str());
    m_replacedTemporaryStates.push_back(std::move(replaced));
}

void ControllerAI::FreeReplacedStates() {
    // Compares addresses, not names, because the new state has the same name. A queue entry that
    // still points to the old state keeps it alive.
    std::erase_if(m_replacedTemporaryStates, [this](const auto& replaced) {
        return std::ranges::find(m_temporaryStates, replaced.get(), &TemporaryState::state) == m_temporaryStates.end();
    });
}

ControllerAIState* ControllerAI::GetState(std::string_view name) const { return Find(m_states, name).state; }

// A state may set another state in its OnEnd; that state then wins.
void ControllerAI::SetState(std::string_view name, const ControllerAIStateData& newData) {
    const NamedState next = Find(m_states, name);
    if (!next.state) {
        gEngine->Log(kLogInvalid, "State %s is trying to be set, but not found.", std::string(name).c_str());
        return;
    }
    const ControllerAIStateData data = newData;  // a copy: it may belong to the state that ends
    if (m_temporaryStates.empty()) {
        // Example: the counter is 4, and OnEnd sets another state, which raises it to 5 and
        // begins. The outer call sees the difference and returns.
        const unsigned numStateChanges = m_numStateChanges;
        m_currentState.state->OnEnd();
        if (m_numStateChanges != numStateChanges) return;
        const auto* skill = ObjectManager::GetObject<Skill>(data.GetSkillID());
        // GetCurrentEnemy still gives the old state's enemy here. With the same enemy the attack
        // slot is kept, unless the new state's skill needs none.
        const bool isSameEnemy = GetCurrentEnemy() == data.GetEnemyID();
        if (!isSameEnemy || (skill && !skill->NeedsAttackSlot())) LeaveEnemy();
        if (!isSameEnemy) LeaveAlly();
    } else {
        // The current state isn't running: it was ended when put aside, or set meanwhile and never
        // begun. So it gets no OnEnd here.
        m_currentState.state->OnReplacedWhileAside();
    }
    // Must come before the new data are stored, which would lose the id of the old skill.
    if (m_currentStateData.GetSkillID() != data.GetSkillID()) GiveUpSkill(m_currentStateData.GetSkillID());
    m_currentState = next;
    m_currentStateData = data;
    // Checked again, since OnEnd may have added a temporary state. The new state then waits until
    // EndTemporaryState begins it.
    if (!m_temporaryStates.empty()) return next.state->OnSetWhileAside();
    ++m_numStateChanges;
    BeginExecutingState();
}

// A skill with a warm-up has begun during the approach. If its strike is given up, nothing else would end it.
void ControllerAI::GiveUpSkill(unsigned skillId) {
    const auto* skill = ObjectManager::GetObject<Skill>(skillId);
    Character* character = skill && skill->GetWarmUpWasActive() ? GetCharacter() : nullptr;
    // In the Attack action state the strike is already under way, and the attack action itself
    // cancels the skill when it finishes.
    if (!character || character->GetActionState() == ActionState::Attack) return;
    character->CancelSkillAction(character->GetSkillManager().GetSkillReferenceNumber(skillId));
}

void ControllerAI::AddTemporaryState(std::string_view name, const ControllerAIStateData& newData) {
    const NamedState found = Find(m_temporaryStateKinds, name);
    if (!found.state) {
        gEngine->Log(kLogInfo, "Temporary State %s is trying to be set, but not found.", std::string(name).c_str());
        return;
    }
    const TemporaryState temporary{found, newData, ++m_numTemporaryStates};
    const bool isFirst = m_temporaryStates.empty();
    if (isFirst) {
        m_isPuttingStateAside = true;
        m_currentState.state->OnEnd();
        m_isPuttingStateAside = false;
        // Has to run before the push below: after it, GetCurrentEnemy would read the temporary
        // state's own data and find no difference.
        if (GetCurrentEnemy() != temporary.data.GetEnemyID()) LeaveEnemy();
    }
    m_temporaryStates.push_back(temporary);
    if (isFirst) BeginExecutingState();
}

// Clears the done flag of a temporary state; one that was cut off while done would otherwise end at once when it runs
// again.
void ControllerAI::BeginExecutingState() {
    ControllerAIState& state = *GetExecutingState();
    if (!m_temporaryStates.empty()) state.SetDone(false);
    // Cleared before OnBegin and not after, so that the last state's move is forgotten while one
    // that OnBegin orders still counts.
    m_awaitsMove = false;
    state.OnBegin();
}

void ControllerAI::EndTemporaryState() {
    // A copy, because OnEnd may clear or extend the queue, which would leave a reference dangling.
    const TemporaryState ended = m_temporaryStates.front();
    const unsigned numStateChanges = m_numStateChanges;
    ended.state->OnEnd();
    ended.state->SetDone(false);
    // OnEnd may clear the queue and add the same state again. Its address is then unchanged, but
    // the number has gone from, say, 3 to 4.
    const bool isStillFirst = !m_temporaryStates.empty() && m_temporaryStates.front().number == ended.number;
    // After the erase the next in the queue begins, or else the current state. The current state
    // also begins if OnEnd only cleared the queue; if it set a state too, SetState has already
    // begun that one.
    if (isStillFirst) m_temporaryStates.erase(m_temporaryStates.begin());
    // If OnEnd has changed the queue, the next state has already begun.
    if (isStillFirst || (m_temporaryStates.empty() && m_numStateChanges == numStateChanges)) BeginExecutingState();
}

void ControllerAI::LeaveEnemy() {
    if (auto* enemy = ObjectManager::GetObject<Character>(GetCurrentEnemy())) enemy->ReleaseAttackSlot(GetParentId());
}
void ControllerAI::LeaveAlly() {
    if (auto* ally = ObjectManager::GetObject<Character>(GetCurrentAlly())) ally->ReleaseDefenseSlot(GetParentId());
}

const char* ControllerAI::GetExecutingStateName() const {
    const std::string_view name = GetExecuting().name;
    return name.empty() ? nullptr : name.data();  // interned strings are null-terminated
}

bool ControllerAI::HasTemporaryState(std::string_view name) const {
    return std::ranges::any_of(m_temporaryStates,
                               [=](const TemporaryState& temporary) { return temporary.name == name; });
}

const ControllerAIStateData& ControllerAI::GetCurrentStateData() const {
    // Skips temporary states that are done. While a finished one runs its OnEnd, the data are
    // already those of the next unfinished one, or of the current state, so they may not belong to
    // the executing state.
    for (const TemporaryState& temporary : m_temporaryStates) {
        if (!temporary.state->Done()) return temporary.data;
    }
    return m_currentStateData;
}

// --- Forwarded to the state ------------------------------------------------------------------------------------------

void ControllerAI::HandleEvent(const Name& event) {
    ControllerCombat::HandleEvent(event);
    GetExecutingState()->HandleEvent(event);
}
void ControllerAI::LowHealth() { GetExecutingState()->LowHealth(); }
void ControllerAI::EndOfPathReached() {
    // Cleared first, because the state may order its next move from inside the call, and that one
    // must be awaited in turn.
    m_awaitsMove = false;
    GetExecutingState()->EndOfPathReached();
}
void ControllerAI::PathFailed() {
    m_awaitsMove = false;
    GetExecutingState()->PathFailed();
}
void ControllerAI::LostSlot() { GetExecutingState()->LostSlot(); }
void ControllerAI::ProjectileNotification(unsigned id) { GetExecutingState()->ProjectileNotification(id); }
void ControllerAI::ProjectileCollisionCallback(const ProjectileInfo& projectile, const CollisionData& collision) {
    GetExecutingState()->ProjectileCollisionCallback(projectile, collision);
}
void ControllerAI::StunMe(int ms) { GetExecutingState()->StunMe(ms); }
void ControllerAI::KnockMeDown() { GetExecutingState()->KnockMeDown(); }
void ControllerAI::Panic(unsigned attackerId) { GetExecutingState()->Panic(attackerId); }
void ControllerAI::WakeUp(unsigned attackerId) { GetExecutingState()->WakeUp(attackerId); }
void ControllerAI::UnderAttack(unsigned attackerId) { GetExecutingState()->Attacked(attackerId); }
void ControllerAI::AllyAttacked(unsigned allyId, unsigned attackerId) {
    GetExecutingState()->AllyAttacked(allyId, attackerId);
}
void ControllerAI::CharacterIsDying() { GetExecutingState()->CharacterIsDying(); }
void ControllerAI::CharacterIsDead() { GetExecutingState()->CharacterIsDead(); }

void ControllerAI::BeginDeath() {
    // Without this, SetState would only make Dying the current state, and it wouldn't begin until
    // the temporary states were over.
    ClearTemporaryStates();
    SetState("Dying");
}

void ControllerAI::RequestAttack(unsigned requesterId, unsigned targetId) {
    GetExecutingState()->RequestAttack(requesterId, targetId);
}
void ControllerAI::RequestMove(unsigned requesterId, const WorldVec3& place) {
    GetExecutingState()->RequestMove(requesterId, place);
}
bool ControllerAI::RequestConversation(unsigned characterId) {
    return GetExecutingState()->RequestConversation(characterId);
}
bool ControllerAI::IsAvailableForSidelineConversations() {
    // Update counts the time down, and it may stop below zero: with 10 ms left, an update of 16 ms
    // gives -6.
    return m_conversationDisinterestMs <= 0 && GetExecutingState()->IsAvailableForSidelineConversations();
}
void ControllerAI::RequestSidelineConversation(const WorldVec3& place) {
    GetExecutingState()->RequestSidelineConversation(place);
}
void ControllerAI::NotifySidelineDialogThread() { GetExecutingState()->NotifySidelineDialogThread(); }
void ControllerAI::NotifySidelineConversationEnd() { GetExecutingState()->NotifySidelineConversationEnd(); }

// --- Moves that end behind the state's back --------------------------------------------------------------------------

// A move may still wait for the end of the running action, or until a held character is free.
void ControllerAI::NoticeStoppedMove() {
    const Character* character = GetCharacter();
    if (!m_awaitsMove || !character || character->IsImmobilized() || PeekQueuedAction()) return;
    if (character->GetMovementManager().IsUnderWay()) return;
    m_awaitsMove = false;
    MoveStopped();
}

void ControllerAI::StopMove() {
    // Does nothing if no move is awaited. Clearing the flag at once also keeps NoticeStoppedMove
    // from reporting the same move again in the next update.
    if (!std::exchange(m_awaitsMove, false)) return;
    if (Character* character = GetCharacter()) character->StopMoving();
    MoveStopped();
}

void ControllerAI::BeginStateAgain() {
    // The state's OnEnd sees the same flag as when a temporary state interrupts it. The executing
    // state may itself be temporary.
    m_isPuttingStateAside = true;
    GetExecutingState()->OnEnd();
    m_isPuttingStateAside = false;
    BeginExecutingState();
}

void ControllerAI::TakeOverState(ControllerAI& last) {
    // Done before the check below, because a controller without a first state may still hold
    // commands for its character.
    m_preloadQuestActions = std::exchange(last.m_preloadQuestActions, {});
    if (!last.HasStates()) return;
    const NamedState state = last.m_currentState;
    const ControllerAIStateData data = last.m_currentStateData;
    const bool goesOn = state.state->OutlastsController();
    // With temporary states left, GoToIdleState would only make Idle the current state behind them
    // and not begin it.
    last.ClearTemporaryStates();
    if (goesOn) {
        last.m_currentState = Find(last.m_states, "Idle");  // without ending the state, which would free the character
    } else {
        last.GoToIdleState();
    }
    EnsureInitialUpdate();
    GoToIdleState();
    // The state is looked up in this controller's own list. If it has none of that name, SetState
    // logs it and this controller stays in Idle.
    if (goesOn) SetState(state.name, data);
}

// --- Quest commands --------------------------------------------------------------------------------------------------

ControllerAIState* ControllerAI::GetQuestCommandReceiver() const {
    const Region* region = GetCharacter() ? GetCharacter()->GetRegion() : nullptr;
    const bool isLate = region && region->GetLevelState().IsClosing();
    // The pre-start state only stores a command, so each update tries it again until neither
    // reason holds. The current state is asked, not the executing one, because it may hold the
    // character even while a temporary state runs.
    return isLate || GetCurrentState()->HoldsCharacter() ? m_preStartState.get() : GetExecutingState();
}

void ControllerAI::QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place,
                                    bool allowInterrupts) {
    // Set before the command is passed on, because a state that stores it reads the flag from
    // here.
    m_allowQuestInterruptions = allowInterrupts;
    GetQuestCommandReceiver()->QuestCommandMove(idTag, targetId, place);
}
void ControllerAI::QuestCommandWalk(unsigned targetId, const WorldVec3& place, bool allowInterrupts) {
    m_allowQuestInterruptions = allowInterrupts;
    GetQuestCommandReceiver()->QuestCommandWalk(targetId, place);
}
void ControllerAI::QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type, bool looping,
                                             bool allowInterrupts) {
    m_allowQuestInterruptions = allowInterrupts;
    GetQuestCommandReceiver()->QuestCommandPlayAnimation(idTag, type, looping);
}
void ControllerAI::QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool allowInterrupts) {
    m_allowQuestInterruptions = allowInterrupts;
    GetQuestCommandReceiver()->QuestCommandUseSkill(skillId, targetId, otherId);
}
void ControllerAI::QuestCommandOrient(unsigned targetId, const WorldVec3& place, bool allowInterrupts) {
    m_allowQuestInterruptions = allowInterrupts;
    GetQuestCommandReceiver()->QuestCommandOrient(targetId, place);
}
void ControllerAI::ChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool) {
    // With the temporary states gone, the command reaches the current state. Unlike quest
    // commands, it isn't diverted when the character is held or the level is closing.
    ClearTemporaryStates();
    GetExecutingState()->ChatCommandUseSkill(skillId, targetId, otherId);
}

template <class Command, class Visit>
static void VisitSaved(Command& command, Visit visit) {
    // Saving and loading both go through this list, so their order can't differ. Changing the
    // order or adding a field changes the saved format.
    visit(command.kind, command.id, command.position, command.allowInterrupts, command.looping, command.animation,
          command.skillId, command.otherId, command.idTag);
}

void ControllerAI::SavePreloadQuestActions(BinaryWriter& writer, unsigned controllerId) {
    const auto* controller = ObjectManager::GetObject<ControllerAI>(controllerId);
    const std::vector<PreloadQuestAction> commands =
        controller ? controller->m_preloadQuestActions : std::vector<PreloadQuestAction>();
    writer.WriteUInt32(static_cast<uint32_t>(commands.size()));
    for (const PreloadQuestAction& command : commands) VisitSaved(command, SaveTo(writer));
}

// The restored commands replace the one that was added when the character's animation was restored.
void ControllerAI::RestorePreloadQuestActions(BinaryReader& reader, unsigned controllerId) {
    auto* controller = ObjectManager::GetObject<ControllerAI>(controllerId);
    uint32_t left = reader.ReadUInt32();
    if (controller && left > 0) controller->m_preloadQuestActions.clear();
    // Commands are read even without a controller, to bring the reader to the data that follow.
    // HasFailed ends the loop early if the count is larger than the data.
    for (; left > 0 && !reader.HasFailed(); --left) {
        PreloadQuestAction command{};
        VisitSaved(command, LoadFrom(reader));
        if (controller) controller->AddPreloadQuestAction(command);
    }
}

// Only the last command of each kind is repeated. One that is still too early is kept for the next update.
void ControllerAI::RepeatQuestCommands() {
    // Taken out of the member first, because a command that is still too early is added to it
    // again during the loop, which could invalidate the iterators.
    const std::vector<PreloadQuestAction> commands = std::exchange(m_preloadQuestActions, {});
    for (auto command = commands.begin(); command != commands.end(); ++command) {
        // Example: of Move to A, Walk to B and Move to C, the first is dropped; the Walk and the
        // second Move follow in that order.
        const bool isLast =
            std::none_of(command + 1, commands.end(), [&](const auto& later) { return later.kind == command->kind; });
        if (isLast) RepeatQuestCommand(*command);
    }
}

// Goes through the virtual functions, so overrides apply again and the receiver is chosen anew.
// The command's own flag replaces whatever the controller holds by now.
void ControllerAI::RepeatQuestCommand(const PreloadQuestAction& command) {
    const bool allow = command.allowInterrupts;
    switch (command.kind) {
        using enum PreloadQuestAction::Kind;
        case Move:
            return QuestCommandMove(command.idTag, command.id, command.position, allow);
        case Walk:
            return QuestCommandWalk(command.id, command.position, allow);
        case PlayAnimation:
            return QuestCommandPlayAnimation(command.idTag, command.animation, command.looping, allow);
        case UseSkill:
            return QuestCommandUseSkill(command.skillId, command.id, command.otherId, allow);
        case Orient:
            return QuestCommandOrient(command.id, command.position, allow);
    }
}

}  // namespace GAME
