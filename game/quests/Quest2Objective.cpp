#include <algorithm>
#include <utility>

#include "engine/data/BinaryStream.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Task.h"
#include "game/quests/ScriptableAction.h"
#include "game/quests/ScriptableCondition.h"

namespace GAME {

// --- What events and objectives have in common ----------------------------------------------------------------------

Quest2Clause::Quest2Clause(const Quest2* quest) : m_quest(quest) {}
Quest2Clause::~Quest2Clause() = default;

void Quest2Clause::ReadContents(BinaryReader& reader, int& textCounter) {
    m_text = ++textCounter;
    reader.ReadUInt32();  // unused
    if (const int count = reader.ReadInt32(); count > 0) {
        m_conditions = std::make_unique<ScriptableConditionCollection>();
        m_conditions->Read(static_cast<unsigned>(count), reader);
    }
    if (const int count = reader.ReadInt32(); count > 0) {
        m_actions = std::make_unique<ScriptableActionCollection>();
        m_actions->Read(static_cast<unsigned>(count), reader);
    }
}

const std::wstring& Quest2Clause::GetPlainText() const { return m_quest->GetText(m_text); }

bool Quest2Clause::Evaluate(bool skipWaits) const {
    return !m_conditions || m_conditions->Evaluate(nullptr, skipWaits);
}

bool Quest2Clause::HasRewardActions() const { return m_actions && m_actions->HasRewardActions(); }

void Quest2Clause::Execute() {
    if (!m_actions) return;
    NoteNewReward();
    m_actions->OnActivate();
    m_actions->Execute(nullptr);
    m_actions->OnDeactivate();
}

const std::vector<std::unique_ptr<ScriptableCondition>>& Quest2Clause::GetConditions() const {
    static const std::vector<std::unique_ptr<ScriptableCondition>> kNone;
    return m_conditions ? m_conditions->GetConditions() : kNone;
}

const std::vector<std::unique_ptr<ScriptableAction>>& Quest2Clause::GetActions() const {
    static const std::vector<std::unique_ptr<ScriptableAction>> kNone;
    return m_actions ? m_actions->GetActions() : kNone;
}

// --- Events ---------------------------------------------------------------------------------------------------------

void Quest2Event::Read(BinaryReader& reader, int& textCounter) { ReadContents(reader, textCounter); }

std::wstring Quest2Event::GetText() const {
    return GetActions().empty() ? GetPlainText() : GetActions().front()->Localize(GetPlainText());
}

// --- Objectives -----------------------------------------------------------------------------------------------------

void Quest2Objective::Read(BinaryReader& reader, int& textCounter) {
    m_uid = reader.ReadUInt32();
    ReadContents(reader, textCounter);
}

std::wstring Quest2Objective::GetText() const {
    return GetConditions().empty() ? GetPlainText() : GetConditions().front()->Localize(GetPlainText());
}

void Quest2Objective::Activate() {
    for (const auto& condition : GetConditions()) condition->OnActivate();
}

void Quest2Objective::Deactivate() {
    for (const auto& condition : GetConditions()) condition->OnDeactivate();
}

void Quest2Objective::Reset() {
    m_state = State::Unknown;
    m_isPaid = false;
    NoteAnnouncement();  // of what it gave in the game or the round that is over
    for (const auto& condition : GetConditions()) condition->Reset();
}

void Quest2Objective::StreamState(IOStream* stream) {
    for (const auto& condition : GetConditions()) condition->StreamState(stream);
}

void Quest2Objective::ReadProperties(CheckedReader& reader) {
    for (const auto& condition : GetConditions()) condition->ReadProperties(reader);
}

void Quest2Objective::WriteProperties(CheckedWriter& writer) const {
    for (const auto& condition : GetConditions()) condition->WriteProperties(writer);
}

bool Quest2Objective::IsDirty() const {
    return std::ranges::any_of(GetConditions(), [](const auto& condition) { return condition->IsDirty(); });
}

bool Quest2Objective::HasChanged() {
    bool hasChanged = false;
    for (const auto& condition : GetConditions()) hasChanged |= condition->HasChanged();
    return hasChanged;
}

void Quest2Objective::OnChanged() {
    if (GetConditions().empty()) return;
    const std::wstring text = GetText();
    for (const auto& condition : GetConditions()) condition->OnChanged(text);
}

// An objective that is met from the beginning runs no actions: after a load, it has run them before.
void Quest2Objective::SetState(State state) {
    const State before = std::exchange(m_state, state);
    if (before == State::NotMet && state == State::Met) OnMet();
}

// An objective can be met several times, for example by dropping an item and picking it up again. All of its actions
// run each time, but its rewards come only once in a round of its quest.
void Quest2Objective::OnMet() {
    const bool wasPaid = std::exchange(m_isPaid, true);  // before the actions, which may begin the quest anew
    if (!wasPaid) return Execute();
    if (m_actions) m_actions->ExecuteAllButRewards(nullptr);
}

void Quest2Objective::RestorePayment() {
    m_isPaid = true;
    NoteNewReward();
}

}  // namespace GAME
