/*
 * Creates conditions by type number and implements those that ask for the current state of quests,
 * the main player, the game or a script. Create only constructs the object; its comparator and its
 * data from Read must be in place before Evaluate gives a meaningful answer. Quests, tasks and the
 * player are looked up again at each evaluation, so no pointer to them is kept. One group of
 * conditions matches a flag against m_expected, the other uses Compare, where the side on which
 * the threshold stands differs by class.
 */
#include "game/quests/ScriptableConditionKinds.h"

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/core/Singleton.h"
#include "engine/data/BinaryStream.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/quests/ScriptableActionKinds.h"

namespace GAME {

namespace {

// Gives all constructors one function signature, so that pointers to them fit in a single table.
template <class Condition>
std::unique_ptr<ScriptableCondition> Make(ScriptableConditionType type, int version) {
    return std::make_unique<Condition>(type, version);
}

// The position is the type number from the file, so the order must match ScriptableConditionType:
// type 9 picks the tenth entry, HasItem. A new type goes at the end of both; an entry put in the
// middle would make existing files create the wrong classes.
constexpr std::unique_ptr<ScriptableCondition> (*kMakers[])(ScriptableConditionType, int) = {
    Make<ScriptableCondition_OnQuest>,        Make<ScriptableCondition_QuestTaskComplete>,
    Make<ScriptableCondition_HasExperience>,  Make<ScriptableCondition_IsLevel>,
    Make<ScriptableCondition_IsDifficulty>,   Make<ScriptableCondition_IsHardcore>,
    Make<ScriptableCondition_HasFaction>,     Make<ScriptableCondition_HasToken>,
    Make<ScriptableCondition_HasMoney>,       Make<ScriptableCondition_HasItem>,
    Make<ScriptableCondition_HasKilled>,      Make<ScriptableCondition_HasQuestObjective>,
    Make<ScriptableCondition_LuaFunction>,    Make<ScriptableCondition_KnowsPlayer>,
    Make<ScriptableCondition_OnQuestTask>,    Make<ScriptableCondition_UsedQuestItem>,
    Make<ScriptableCondition_HasKilledProxy>, Make<ScriptableCondition_WaitForCompletion>,
    Make<ScriptableCondition_ServerHasToken>, Make<ScriptableCondition_QuestBlocked>,
    Make<ScriptableCondition_AnyoneHasToken>, Make<ScriptableCondition_CheckRandomValue>,
};

// Any nonzero byte becomes true, so the result can be compared directly with another bool.
bool ReadFlag(BinaryReader& reader) { return reader.ReadByte() != 0; }

Quest2Repository& GetQuests() { return *Singleton<Quest2Repository>::Get(); }

}  // namespace

std::unique_ptr<ScriptableCondition> ScriptableCondition::Create(Type type, int version) {
    // The unsigned index sends negative numbers out of range too: -1 and 22 both give null, while
    // 21 is the last valid type.
    const auto index = static_cast<unsigned>(type);
    return index < std::size(kMakers) ? kMakers[index](type, version) : nullptr;
}

// --- Quests ---------------------------------------------------------------------------------------------------------

void QuestCondition::Read(BinaryReader& reader) {
    reader.ReadStringChecked(m_quest);
    m_expected = ReadFlag(reader);
}

const Quest2* QuestCondition::FindQuest(const char* className) const {
    const Quest2* quest = GetQuests().GetQuest(m_quest);
    if (!quest) gEngine->Log(kLogInvalid, "%s evaluates unknown quest '%s'!", className, m_quest.c_str());
    return quest;
}

bool ScriptableCondition_OnQuest::Evaluate(Entity*) const {
    const Quest2* quest = FindQuest("ScriptableCondition_OnQuest");
    // An unknown quest gives false even if m_expected is false, so "not on this quest" doesn't
    // hold for a quest that can't be found.
    return quest && quest->InProgress(false) == m_expected;
}

bool ScriptableCondition_QuestBlocked::Evaluate(Entity*) const {
    const Quest2* quest = FindQuest("ScriptableCondition_QuestBlocked");
    return quest && quest->IsBlocked() == m_expected;
}

// Doesn't call QuestCondition::Read, since the task id stands between the quest name and the flag.
void QuestTaskCondition::Read(BinaryReader& reader) {
    reader.ReadStringChecked(m_quest);
    m_task = reader.ReadUInt32();
    m_expected = ReadFlag(reader);
}

const Quest2Task* QuestTaskCondition::FindTask(const char* className) const {
    const Quest2* quest = FindQuest(className);
    // FindQuest has already logged this case, so a failed lookup writes a single line.
    if (!quest) return nullptr;
    const Quest2Task* task = quest->GetTaskByUid(m_task);
    if (!task) gEngine->Log(kLogInvalid, "%s evaluates invalid task '%s' (%08X)", className, m_quest.c_str(), m_task);
    return task;
}

bool ScriptableCondition_QuestTaskComplete::Evaluate(Entity*) const {
    const Quest2Task* task = FindTask("ScriptableCondition_QuestTaskComplete");
    return task && task->IsComplete() == m_expected;
}

bool ScriptableCondition_OnQuestTask::Evaluate(Entity*) const {
    const Quest2Task* task = FindTask("ScriptableCondition_OnQuestTask");
    // Here a missing quest or task makes the condition true when m_expected is false.
    // QuestTaskComplete returns false in that case.
    return (task && task->InProgress(false)) == m_expected;
}

void ScriptableCondition_HasQuestObjective::Read(BinaryReader& reader) {
    reader.ReadStringChecked(m_quest);
    m_task = reader.ReadUInt32();
    // Only version 1 has this id, between the task and the flag. For other versions it stays 0,
    // and AskTask then tests the objectives as a whole.
    if (GetVersion() == 1) m_objective = reader.ReadUInt32();
    m_expected = ReadFlag(reader);
}

// The objectives being evaluated may refer back to this condition, which then returns false.
bool ScriptableCondition_HasQuestObjective::Evaluate(Entity*) const {
    if (m_isEvaluating) return false;
    m_isEvaluating = true;
    // AskTask holds all the early returns, so the flag is cleared on every normal way out. If it
    // stayed set, the condition would be false from then on.
    const bool holds = AskTask();
    m_isEvaluating = false;
    return holds;
}

bool ScriptableCondition_HasQuestObjective::AskTask() const {
    const Quest2Task* task = FindTask("ScriptableCondition_HasQuestObjective");
    // m_expected applies only to the objectives: if the task isn't in progress, the condition is
    // false whatever the flag says.
    if (!task || !task->InProgress(false)) return false;
    if (m_objective == 0) return task->AreObjectivesMet() == m_expected;
    if (const Quest2Objective* objective = task->GetObjectiveByUid(m_objective))
        return objective->Evaluate(false) == m_expected;
    gEngine->Log(kLogInvalid, "ScriptableCondition_HasQuestObjective evaluates invalid object '%s' (%08X)",
                 m_quest.c_str(), m_objective);
    return false;
}

// --- The main player and the game -----------------------------------------------------------------------------------

void NumberCondition::Read(BinaryReader& reader) { m_threshold = reader.ReadUInt32(); }

bool ScriptableCondition_HasExperience::Evaluate(Entity*) const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && Compare(m_threshold, player->GetExperiencePoints());
}

bool ScriptableCondition_IsLevel::Evaluate(Entity*) const {
    const Player* player = gGameEngine->GetMainPlayer();
    // The player's value is the left operand, the reverse of HasExperience: with ">=" and a
    // threshold of 10, this holds from level 10 upwards.
    return player && Compare(player->GetCharLevel(), m_threshold);
}

bool ScriptableCondition_IsDifficulty::Evaluate(Entity*) const {
    // Compare takes two values of one type, hence the cast. No player is needed for this test.
    return Compare(static_cast<int>(m_threshold), gEngine->GetGameInfo()->GetDifficulty());
}

bool ScriptableCondition_HasMoney::Evaluate(Entity*) const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && Compare(player->GetCurrentMoney(), m_threshold);
}

void ScriptableCondition_IsHardcore::Read(BinaryReader& reader) { m_expected = ReadFlag(reader); }

bool ScriptableCondition_IsHardcore::Evaluate(Entity*) const {
    const Player* player = gGameEngine->GetMainPlayer();
    return player && player->IsHardcore() == m_expected;
}

void ScriptableCondition_HasFaction::Read(BinaryReader& reader) {
    reader.ReadString(m_faction);
    m_threshold = static_cast<float>(reader.ReadInt32());
    // The name is resolved once, at load; Evaluate uses only the result and keeps the name for its
    // message. This m_type is the faction, while GetType still returns the condition type held by
    // the base class.
    m_type = FactionPack::GetFactionFromString(m_faction, reader.GetFileName());
}

bool ScriptableCondition_HasFaction::Evaluate(Entity*) const {
    // Tested before the player is asked, so an unknown faction never reaches GetValue. The message
    // is repeated at each evaluation.
    if (m_type == FactionType::Unknown) {
        gEngine->Log(kLogInvalid, "Warning: Quest condition evaluates unknown faction %s!", m_faction.c_str());
        return false;
    }
    const Player* player = gGameEngine->GetMainPlayer();
    return player && Compare(player->GetFactionPack().GetValue(m_type), m_threshold);
}

int ScriptableCondition_HasFaction::GetFactionRequirement() const { return ToInt(m_threshold); }

std::string ScriptableCondition_HasFaction::GetDescription() const {
    // std::to_string writes a float with six decimals, so a threshold of 500 appears as
    // 500.000000.
    return AddStateDebugText("HasFaction '" + m_faction + "', '" + GetComparisonText() + " " +
                             std::to_string(m_threshold) + "'");
}

void TokenCondition::Read(BinaryReader& reader) {
    reader.ReadString(m_token);
    m_expected = ReadFlag(reader);
}

bool ScriptableCondition_HasToken::Evaluate(Entity*) const {
    const Player* player = gGameEngine->GetMainPlayer();
    // Without a main player this is false even when the token is expected to be absent. The server
    // and anyone variants ask the quest repository and need no player here.
    return player && player->HasToken(m_token) == m_expected;
}

bool ScriptableCondition_ServerHasToken::Evaluate(Entity*) const {
    return GetQuests().ServerHasToken(m_token) == m_expected;
}

bool ScriptableCondition_AnyoneHasToken::Evaluate(Entity*) const {
    return GetQuests().AnyoneHasToken(m_token) == m_expected;
}

// --- Others ---------------------------------------------------------------------------------------------------------

void ScriptableCondition_KnowsPlayer::Read(BinaryReader& reader) { reader.ReadByte(); }

void ScriptableCondition_CheckRandomValue::Read(BinaryReader& reader) {
    reader.ReadString(m_value);
    m_threshold = reader.ReadInt32();
}

bool ScriptableCondition_CheckRandomValue::Evaluate(Entity*) const {
    // An undefined name is logged, but the comparison still takes place. The initial 0 gives it a
    // definite number if GetRandomValue sets none.
    int value = 0;
    if (!ScriptableAction_GenerateRandomValue::GetRandomValue(m_value, value))
        gEngine->Log(kLogFailure, "ScriptableCondition_CheckRandomValue::Evaluate (undefined: %s)", m_value.c_str());
    return Compare(value, m_threshold);
}

void ScriptableCondition_LuaFunction::Read(BinaryReader& reader) {
    m_call.Read(reader, "ScriptableCondition", ScriptCall::FlagSize::Word);
    // Replaces the comparator that SpawnCondition has set from the common header. The flag, number
    // and text after it are read whatever the return type is, to keep the reader at the right
    // place for the next condition.
    SetComparator(static_cast<Comparator>(reader.ReadInt32()));
    m_returnType = static_cast<ReturnType>(reader.ReadInt32());
    m_flag = ReadFlag(reader);
    m_number = reader.ReadFloat();
    reader.ReadString(m_text);
}

// Quests evaluate this several times a second, so these calls aren't traced.
bool ScriptableCondition_LuaFunction::Evaluate(Entity*) const {
    if (!m_call.IsBound()) return false;
    LuaObject answer;
    // The trace level is shared by all script calls, so the old one is put back right after this
    // call, before the answer is judged.
    const unsigned trace = LuaGlue::GetTrace();
    LuaGlue::SetTrace(0);
    const bool hasAnswered = m_call.Ask(answer);
    LuaGlue::SetTrace(trace);
    // A call that gives no answer makes the condition false under every comparator, "<>" included.
    return hasAnswered && AcceptsAnswer(answer);
}

bool ScriptableCondition_LuaFunction::AcceptsAnswer(const LuaObject& answer) const {
    // With the file's value on the left, a number of 5 and ">" accept an answer of 3, but not 7.
    // Text is compared by character, so "10" is less than "9". For flags, false is less than true.
    switch (m_returnType) {
        case ReturnType::Boolean:
            return Compare(m_flag, answer.ToBoolean());
        case ReturnType::Number:
            return Compare(m_number, answer.ToNumber());
        case ReturnType::Text:
            return Compare(m_text, answer.ToString());
        case ReturnType::Nil:
            // Nil has no order: "=" asks for nil, and every other comparator, even "<" or an
            // unknown one, asks for anything but nil.
            return answer.IsNil() == (GetComparator() == Comparator::Equal);
    }
    // Reached when the file holds a return type outside 0 to 3, because Read casts the number
    // without checking it.
    gEngine->Log(kLogFailure, "ScriptableCondition: Attempt to evaluate invalid return type!");
    return false;
}

}  // namespace GAME
