#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Random.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/InterfaceSound.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/quests/ScriptCall.h"
#include "game/quests/ScriptableAction.h"

namespace GAME {

class Character;
class Item;
class Quest2;
class Quest2Task;

// --- Quests ---------------------------------------------------------------------------------------------------------

// Begins or completes a task.
class QuestTaskAction : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;

    const Quest2* FindQuest() const;     // null: there is none
    const Quest2Task* FindTask() const;  // null: there is none
    bool IsDue() const;                  // the task can be begun, or is in progress and can be completed

protected:
    std::string m_quest;  // in lower case
    unsigned m_task = 0;  // 0: none
};

class ScriptableAction_BeginQuestTask final : public QuestTaskAction {
public:
    using QuestTaskAction::QuestTaskAction;
    void Execute(Entity*) override;
};

class ScriptableAction_CompleteQuestTask final : public QuestTaskAction {
public:
    using QuestTaskAction::QuestTaskAction;
    void Execute(Entity*) override;
};

class ScriptableAction_CompleteQuest final : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;

private:
    std::string m_quest;
};

// --- Amounts --------------------------------------------------------------------------------------------------------

class AmountAction : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;
    std::wstring Localize(const std::wstring& text) const override;

protected:
    int m_amount = 0;
};

class ScriptableAction_GiveMoney final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;  // an amount of 0 takes all
};

class ScriptableAction_GiveLevel final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;
};

class ScriptableAction_GiveExperience final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;
};

class ScriptableAction_GiveSkillPoint final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;
};

class ScriptableAction_GiveAttribPoint final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;
};

class ScriptableAction_GiveDevotion final : public AmountAction {
public:
    using AmountAction::AmountAction;
    void Execute(Entity*) override;  // never beyond the game's cap
};

// --- Factions -------------------------------------------------------------------------------------------------------

class FactionAction : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;

protected:
    FactionType GetFaction() const { return m_faction; }

private:
    FactionType m_faction = FactionType::Unknown;
};

class ScriptableAction_GiveFaction final : public FactionAction {
public:
    using FactionAction::FactionAction;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;
    std::wstring Localize(const std::wstring& text) const override;

    std::string GetFactionTag() const;
    int GetAmount() const;  // with the main player's boost of that faction

private:
    int m_amount = 0;
};

class ScriptableAction_UnlockFaction final : public FactionAction {
public:
    using FactionAction::FactionAction;
    void Execute(Entity*) override;
    std::wstring Localize(const std::wstring& text) const override;
};

class ScriptableAction_SetFaction final : public FactionAction {
public:
    using FactionAction::FactionAction;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;

private:
    int m_value = 0;
};

// --- Actions with a single name argument -----------------------------------------------------------------------------

class NameAction : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;

protected:
    std::string m_name;
};

class ScriptableAction_GiveToken final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity*) override;
};

class ScriptableAction_RemoveToken final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity*) override;
};

class ScriptableAction_LogMessage final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity*) override;
};

class ScriptableAction_UiNotify final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity*) override;
};

class ScriptableAction_ScriptEvent final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity*) override;
};

// --- What the speaker does ------------------------------------------------------------------------------------------

class ScriptableAction_PlaySound final : public NameAction {
public:
    using NameAction::NameAction;
    void Read(BinaryReader&) override;
    void Execute(Entity* speaker) override;

private:
    InterfaceSound m_sound;
};

class ScriptableAction_PlayAnimation final : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;
    void Execute(Entity* speaker) override;

private:
    int m_animation = 0;
};

// The skill is cast on the main player.
class ScriptableAction_CastSkill final : public NameAction {
public:
    using NameAction::NameAction;
    void Execute(Entity* speaker) override;

    // Other machines know the skill by its number. To give it the same number everywhere, the speaker learns all skills
    // of its conversation in their order when that is built.
    void TeachTo(Character& speaker) const;
};

// --- Items ----------------------------------------------------------------------------------------------------------

// A negative count takes items away. The items to give are created on activation, so that they can be shown beforehand;
// any not given are destroyed on deactivation.
class ScriptableAction_GiveItem : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    ~ScriptableAction_GiveItem() override;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;
    void OnActivate() override;
    void OnDeactivate() override;

    Item* GetItem(unsigned index);  // for display; null if none were created

protected:
    virtual Item* GenerateItem();

    std::string m_record;
    RandomUniform m_random;

private:
    struct Gift {
        ItemReplicaInfo record;
        unsigned shownId = 0;  // an identical item, for display once the gift itself has been destroyed or stacked
    };
    void DeleteUnusedItems();

    int m_count = 0;
    unsigned m_seed = 0;  // chosen once: every activation makes the same items
    bool m_areGiven = false;
    std::vector<Gift> m_gifts;
};

// Gives items picked from a loot table.
class ScriptableAction_GiveRandomItem final : public ScriptableAction_GiveItem {
public:
    using ScriptableAction_GiveItem::ScriptableAction_GiveItem;

protected:
    Item* GenerateItem() override;
};

// --- Others ---------------------------------------------------------------------------------------------------------

class ScriptableAction_LuaScript final : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;

private:
    ScriptCall m_call;
};

// Chooses the next number of a shuffled range, for conditions to test. All actions of the same name share one range,
// whatever their quest: that of the first one that is read. The chosen number is kept among the player's tokens, so
// that it is still there after a load.
class ScriptableAction_GenerateRandomValue final : public ScriptableAction {
public:
    using ScriptableAction::ScriptableAction;
    ~ScriptableAction_GenerateRandomValue() override;
    void Read(BinaryReader&) override;
    void Execute(Entity*) override;

    static bool GetRandomValue(const std::string& name, int& out);  // 0 before the first choice; false: no such name
    static void ClearAllRandomValues();

private:
    struct RandomValues {
        std::vector<int> values;
        int index = -1;
    };
    static std::unordered_map<std::string, RandomValues> randomMap;

    static std::vector<int> ShuffleRange(const std::string& name, int minimum, int maximum);
    void RememberChoice(int value) const;

    std::string m_name;
};

}  // namespace GAME
