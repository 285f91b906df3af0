#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/data/CheckedStream.h"
#include "game/character/Character.h"
#include "game/quests/ConversationStore.h"
#include "game/quests/QuestStateFile.h"

namespace GAME {

struct PlayerNetBasicInfo;
struct PlayerNetHeartbeatInfo;

// The character of somebody who plays. The one who sits at this machine also owns the copies of itself that the
// interface shows.
class Player : public Character {
    GAME_CLASS(Player)
public:
    Player* GetDisplayPlayer() const { return nullptr; }  // the copy whose figures the character window shows
    Player* GetPaperDoll() const { return nullptr; }      // the copy that stands in it
    // The copies of worn items, by the id of the item.
    std::map<unsigned, unsigned> GetDisplayPlayerItemMap() const { return {}; }
    std::map<unsigned, unsigned> GetPaperDollItemMap() const { return {}; }
    // How the damage per second would change in each hand, also without relics and enchantments.
    void CompareItems(unsigned /*itemId*/, float& /*right*/, float& /*rightBare*/, float& /*left*/, float& /*leftBare*/,
                      bool& /*isLeftComparable*/) const {}
    void GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const;  // 0: none
    void ResetPlayerTexture() {}  // the one that was chosen for the bare body

    const std::wstring& GetPlayerName() const { return m_name; }
    std::string GetPlayerNameInChar() const;
    void SetPlayerName(const std::wstring& name) { m_name = name; }
    std::string GetClassTag() const;  // of the first two masteries; empty without any

    int GetGreatestDifficultyCompleted() const {  // 0 also before the first
        return m_greatestDifficultyCompleted == kNoDifficulty ? 0 : m_greatestDifficultyCompleted;
    }
    void SetGreatestDifficultyCompleted(int difficulty) { m_greatestDifficultyCompleted = difficulty; }
    bool IsHardcore() const { return m_isHardcore; }  // dies once
    void SetIsHardcore(bool hardcore) { m_isHardcore = hardcore; }

    void RegisterMonsterMusic(unsigned /*monsterId*/, const std::string& /*music*/) {}  // heard as long as it is told

    void GetNearSpawnCoords(WorldCoords& out) const;  // a free place beside it, for a riftgate
    // What quests have noted about it at the present difficulty.
    const std::vector<TriggerToken>& GetTokens() const;
    bool HasToken(const std::string& name) const;
    void BestowToken(const TriggerToken&);  // a second time: nothing
    void RemoveToken(const TriggerToken&);
    void RestoreToken(const TriggerToken&);  // from a save: nobody is told
    ConversationStore& GetConversationStore() { return m_conversations; }  // the speeches that it has heard
    const ConversationStore& GetConversationStore() const { return m_conversations; }
    QuestStateFile& GetQuestStateFile() { return m_questStates; }
    bool SaveQuestStatesToFile(const std::string& path) { return m_questStates.SaveToFile(path.c_str()); }
    bool LoadQuestStatesFromFile(const std::string& path) { return m_questStates.LoadFromFile(path.c_str()); }
    bool RemoveItemFromPrivateStash(unsigned /*itemId*/) { return false; }  // the item itself stays

    // What the game gives to every player, to keep the balance.
    void ContributeGameBalanceCharAttributes(CharAttributeAccumulator&) const override;
    void ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator&) const override;
    void ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator&, float scale) const override;
    void ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator&) const override;
    void ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator&) const override;

    // What every machine is told about it.
    void GetPlayerNetHeartbeatInfo(PlayerNetHeartbeatInfo&) const;
    void GetPlayerNetBasicInfo(PlayerNetBasicInfo&) const;

private:
    static constexpr int kNoDifficulty = 3;

    std::wstring m_name;
    std::array<std::vector<TriggerToken>, 3> m_tokens;  // by difficulty
    ConversationStore m_conversations;
    QuestStateFile m_questStates{*this};
    int m_greatestDifficultyCompleted = kNoDifficulty;
    bool m_isHardcore = false;
};

}  // namespace GAME
