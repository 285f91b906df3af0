#pragma once

#include <memory>
#include <string>
#include <vector>

namespace GAME {

class BinaryReader;
class Entity;

// These numbers stand in quest and conversation files.
enum class ScriptableActionType : int {
    BeginQuestTask = 1,
    CompleteQuest = 2,
    CompleteQuestTask = 3,
    GiveMoney = 4,
    GiveFaction = 5,
    GiveItem = 6,
    GiveLevel = 7,
    GiveExperience = 8,
    GiveToken = 9,
    RemoveToken = 10,
    LuaScript = 11,
    LogMessage = 12,
    PlaySound = 13,
    PlayAnimation = 14,
    GiveSkillPoint = 15,
    UiNotify = 17,
    GiveAttribPoint = 18,
    ScriptEvent = 19,
    GiveRandomItem = 20,
    GenerateRandomValue = 21,
    CastSkill = 22,
    UnlockFaction = 23,
    SetFaction = 24,
    GiveDevotion = 25,
};

// One action in a quest or conversation file. Most apply to the main player, and do nothing without one. The kinds are
// in ScriptableActionKinds.h.
class ScriptableAction {
public:
    using Type = ScriptableActionType;

    static std::unique_ptr<ScriptableAction> Create(Type type, int version);  // null for an unknown type

    explicit ScriptableAction(Type type) : m_type(type) {}

    virtual void Read(BinaryReader&) = 0;       // what follows type and version in the file
    virtual void Execute(Entity* speaker) = 0;  // `speaker` is null in quests
    virtual std::wstring Localize(const std::wstring& text) const { return text; }  // "*" becomes the reward in words
    virtual void OnActivate() {}                                                    // before it is shown or carried out
    virtual void OnDeactivate() {}
    virtual ~ScriptableAction() = default;

    Type GetType() const { return m_type; }
    bool IsReward() const;

private:
    Type m_type;
};

// The actions of one quest event, objective or conversation step, which owns them.
class ScriptableActionCollection {
public:
    void Read(unsigned count, BinaryReader&);

    void Execute(Entity* speaker) const;
    void ExecuteAllButRewards(Entity* speaker) const;
    void OnActivate();
    void OnDeactivate();
    bool HasRewardActions() const;
    const std::vector<std::unique_ptr<ScriptableAction>>& GetActions() const { return m_actions; }

private:
    static std::unique_ptr<ScriptableAction> SpawnAction(BinaryReader&);

    std::vector<std::unique_ptr<ScriptableAction>> m_actions;
};

}  // namespace GAME
