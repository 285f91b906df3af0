#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class BinaryReader;
class CheckedReader;
class CheckedWriter;
class Entity;
class IOStream;

// These numbers stand in quest and conversation files.
enum class ScriptableConditionType : int {
    OnQuest = 0,
    QuestTaskComplete = 1,
    HasExperience = 2,
    IsLevel = 3,
    IsDifficulty = 4,
    IsHardcore = 5,
    HasFaction = 6,
    HasToken = 7,
    HasMoney = 8,
    HasItem = 9,
    HasKilled = 10,
    HasQuestObjective = 11,
    LuaFunction = 12,
    KnowsPlayer = 13,
    OnQuestTask = 14,
    UsedQuestItem = 15,
    HasKilledProxy = 16,
    WaitForCompletion = 17,
    ServerHasToken = 18,
    QuestBlocked = 19,
    AnyoneHasToken = 20,
    CheckRandomValue = 21,
};

enum class ScriptableConditionComparator : int {
    Less = 0,
    LessEqual = 1,
    Equal = 2,
    GreaterEqual = 3,
    Greater = 4,
    NotEqual = 5,
};

// One condition in a quest or conversation file, mostly about the main player. Conditions that count events do so
// between OnActivate and OnDeactivate. The kinds are in ScriptableConditionKinds.h.
class ScriptableCondition {
public:
    using Type = ScriptableConditionType;
    using Comparator = ScriptableConditionComparator;

    static std::unique_ptr<ScriptableCondition> Create(Type type, int version);  // null for an unknown type

    ScriptableCondition(Type type, int version) : m_version(version), m_type(type) {}
    virtual ~ScriptableCondition() = default;

    virtual void Read(BinaryReader&) = 0;  // what follows type, version and comparator in the file

    // These stream, write and read the progress. Each clears the dirty flag.
    virtual void StreamState(IOStream*) { m_isDirty = false; }
    virtual void ReadProperties(CheckedReader&) { m_isDirty = false; }
    virtual void WriteProperties(CheckedWriter&) const { m_isDirty = false; }

    virtual bool Evaluate(Entity* speaker) const = 0;  // `speaker` is null in quests
    virtual std::wstring Localize(const std::wstring& objective) const { return objective; }  // with its progress
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    virtual void Reset() {}                                       // called when the task is reset
    virtual void OnChanged(const std::wstring& /*objective*/) {}  // tells the player

    Type GetType() const { return m_type; }
    Comparator GetComparator() const { return m_comparator; }
    void SetComparator(Comparator comparator) { m_comparator = comparator; }
    bool IsDirty() const { return m_isDirty; }  // progress has changed since the last save or load
    bool HasChanged();                          // progress has changed since the last call

protected:
    int GetVersion() const { return m_version; }
    void MarkChanged() { m_hasChanged = m_isDirty = true; }
    void MarkDirty() { m_isDirty = true; }

    // An unknown comparator never holds.
    template <class T>
    bool Compare(const T& left, const T& right) const {
        switch (m_comparator) {
            case Comparator::Less:
                return left < right;
            case Comparator::LessEqual:
                return left <= right;
            case Comparator::Equal:
                return left == right;
            case Comparator::GreaterEqual:
                return left >= right;
            case Comparator::Greater:
                return left > right;
            case Comparator::NotEqual:
                return left != right;
        }
        return false;
    }
    std::string GetComparisonText() const;
    std::string AddStateDebugText(const std::string& text) const;

private:
    int m_version;
    Type m_type;
    Comparator m_comparator = Comparator::Equal;
    bool m_hasChanged = false;
    mutable bool m_isDirty = false;
};

// The conditions of one quest event, objective or conversation step, which owns them.
class ScriptableConditionCollection {
public:
    void Read(unsigned count, BinaryReader&);

    // True if all conditions hold, or any, as the file specifies. `skipWaits` ignores WaitForCompletion conditions.
    bool Evaluate(Entity* speaker, bool skipWaits) const;
    const std::vector<std::unique_ptr<ScriptableCondition>>& GetConditions() const { return m_conditions; }

private:
    enum class Mode : int { All = 0, Any = 1 };

    static std::unique_ptr<ScriptableCondition> SpawnCondition(BinaryReader&);

    std::vector<std::unique_ptr<ScriptableCondition>> m_conditions;
    Mode m_mode = Mode::All;
};

}  // namespace GAME
