#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/quests/ScriptCall.h"
#include "game/quests/ScriptableCondition.h"

namespace GAME {

class Quest2;
class Quest2Task;

// --- Quests: whether one is in the expected state -------------------------------------------------------------------

class QuestCondition : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;

protected:
    const Quest2* FindQuest(const char* className) const;  // null, and a line in the log, when there is none

    std::string m_quest;  // in lower case
    bool m_expected = false;
};

class ScriptableCondition_OnQuest final : public QuestCondition {
public:
    using QuestCondition::QuestCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_QuestBlocked final : public QuestCondition {
public:
    using QuestCondition::QuestCondition;
    bool Evaluate(Entity*) const override;
};

class QuestTaskCondition : public QuestCondition {
public:
    using QuestCondition::QuestCondition;
    void Read(BinaryReader&) override;

protected:
    const Quest2Task* FindTask(const char* className) const;  // null, and a line in the log, when there is none

    unsigned m_task = 0;
};

class ScriptableCondition_QuestTaskComplete final : public QuestTaskCondition {
public:
    using QuestTaskCondition::QuestTaskCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_OnQuestTask final : public QuestTaskCondition {
public:
    using QuestTaskCondition::QuestTaskCondition;
    bool Evaluate(Entity*) const override;  // a task that doesn't exist isn't in progress
};

class ScriptableCondition_HasQuestObjective final : public QuestTaskCondition {
public:
    using QuestTaskCondition::QuestTaskCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;

private:
    bool AskTask() const;

    unsigned m_objective = 0;  // 0: all of the task's objectives
    mutable bool m_isEvaluating = false;
};

// --- The main player and the game -----------------------------------------------------------------------------------

class NumberCondition : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;

protected:
    unsigned m_threshold = 0;
};

// The threshold is the left operand: ">=" holds when the player has at most that much experience.
class ScriptableCondition_HasExperience final : public NumberCondition {
public:
    using NumberCondition::NumberCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_IsLevel final : public NumberCondition {
public:
    using NumberCondition::NumberCondition;
    bool Evaluate(Entity*) const override;
};

// The threshold is the left operand of the comparison.
class ScriptableCondition_IsDifficulty final : public NumberCondition {
public:
    using NumberCondition::NumberCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_HasMoney final : public NumberCondition {
public:
    using NumberCondition::NumberCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_IsHardcore final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;

private:
    bool m_expected = false;
};

class ScriptableCondition_HasFaction final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;

    int GetFactionRequirement() const;
    std::string GetDescription() const;

private:
    std::string m_faction;
    FactionType m_type = FactionType::Unknown;
    float m_threshold = 0;
};

class TokenCondition : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;

    const std::string& GetToken() const { return m_token; }

protected:
    std::string m_token;
    bool m_expected = false;
};

class ScriptableCondition_HasToken final : public TokenCondition {
public:
    using TokenCondition::TokenCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_ServerHasToken final : public TokenCondition {
public:
    using TokenCondition::TokenCondition;
    bool Evaluate(Entity*) const override;
};

class ScriptableCondition_AnyoneHasToken final : public TokenCondition {
public:
    using TokenCondition::TokenCondition;
    bool Evaluate(Entity*) const override;
};

// --- Others ---------------------------------------------------------------------------------------------------------

class ScriptableCondition_KnowsPlayer final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override { return false; }
};

// Keeps an event from running before its task is complete. Evaluation with `skipWaits` ignores it.
class ScriptableCondition_WaitForCompletion final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override {}
    bool Evaluate(Entity*) const override { return false; }
};

// Asks for the number that a ScriptableAction_GenerateRandomValue of the same name has chosen.
class ScriptableCondition_CheckRandomValue final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;

private:
    std::string m_value;
    int m_threshold = 0;
};

// Tests the result of a script. The values from the file are the left operand.
class ScriptableCondition_LuaFunction final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;

private:
    enum class ReturnType : int { Boolean = 0, Number = 1, Text = 2, Nil = 3 };

    bool AcceptsAnswer(const LuaObject& answer) const;

    ScriptCall m_call;
    ReturnType m_returnType{};
    bool m_flag = false;
    float m_number = 0;
    std::string m_text;
};

// --- Conditions that count while the task is in progress -------------------------------------------------------------

// Forwards one kind of event to a condition while the condition is active.
template <class Condition, class Event>
using ConditionEventHandler = EventHandler<Condition, Event>;

class ScriptableCondition_HasItem final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    bool Evaluate(Entity*) const override;
    std::wstring Localize(const std::wstring& objective) const override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnChanged(const std::wstring& objective) override;

private:
    int CountItems() const;  // of the main player, worn ones included
    void OnAdd(const GameEvent_ItemAdd& event) { OnItem(event.ownerId, event.itemId); }
    void OnRemove(const GameEvent_ItemRemove& event) { OnItem(event.ownerId, event.itemId); }
    void OnItem(unsigned ownerId, unsigned itemId);

    std::string m_item;
    int m_threshold = 0;
    bool m_onlyComplete = true;
    ConditionEventHandler<ScriptableCondition_HasItem, GameEvent_ItemAdd> m_added{this,
                                                                                  &ScriptableCondition_HasItem::OnAdd};
    ConditionEventHandler<ScriptableCondition_HasItem, GameEvent_ItemRemove> m_removed{
        this, &ScriptableCondition_HasItem::OnRemove};
};

// Counts kills made by players and their pets.
class ScriptableCondition_HasKilled : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    void StreamState(IOStream*) override;
    void ReadProperties(CheckedReader&) override;
    void WriteProperties(CheckedWriter&) const override;
    bool Evaluate(Entity*) const override;
    std::wstring Localize(const std::wstring& objective) const override;
    void OnActivate() override { m_deaths.Register(); }
    void OnDeactivate() override { m_deaths.UnRegister(); }
    void Reset() override;
    void OnChanged(const std::wstring& objective) override;

protected:
    virtual bool Counts(const GameEvent_CreatureDeath&);
    bool IsNamed(const std::string& record) const;

private:
    void OnDeath(const GameEvent_CreatureDeath&);

    std::vector<std::string> m_names;
    int m_needed = 0;
    int m_numKilled = 0;
    ConditionEventHandler<ScriptableCondition_HasKilled, GameEvent_CreatureDeath> m_deaths{
        this, &ScriptableCondition_HasKilled::OnDeath};
};

// Counts whole groups, by the spawn proxy that created them, no matter who killed them.
class ScriptableCondition_HasKilledProxy final : public ScriptableCondition_HasKilled {
public:
    using ScriptableCondition_HasKilled::ScriptableCondition_HasKilled;
    void Reset() override;

private:
    bool Counts(const GameEvent_CreatureDeath&) override;

    static constexpr unsigned kCounted = ~0u;

    // The number of dead monsters by their proxy's id; kCounted once the group has counted. Not saved.
    std::unordered_map<unsigned, unsigned> m_killedOfProxy;
};

// Saves keep how often the object has to be used, not how often it was.
class ScriptableCondition_UsedQuestItem final : public ScriptableCondition {
public:
    using ScriptableCondition::ScriptableCondition;
    void Read(BinaryReader&) override;
    void StreamState(IOStream*) override;
    void ReadProperties(CheckedReader&) override;
    void WriteProperties(CheckedWriter&) const override;
    bool Evaluate(Entity*) const override;
    void OnActivate() override { m_handler.Register(); }
    void OnDeactivate() override { m_handler.UnRegister(); }
    void Reset() override { m_uses = 0; }

    virtual std::string GetDescription() const;
    virtual std::wstring GetObjectiveText() const;

private:
    void OnUse(const GameEvent_FixedItemUse&);

    std::string m_object;
    int m_needed = 0;
    int m_uses = 0;
    ConditionEventHandler<ScriptableCondition_UsedQuestItem, GameEvent_FixedItemUse> m_handler{
        this, &ScriptableCondition_UsedQuestItem::OnUse};
};

}  // namespace GAME
