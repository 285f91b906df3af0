#pragma once

#include <string>
#include <vector>

#include "game/core/GameTypes.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

struct ItemReplicaInfo;

// Decides from a record's formulas how much gold drops, and splits it into piles. Lives for one roll of loot, on the
// loot worker.
class GoldGenerator final : public EquationAlgebraResolver {
public:
    GoldGenerator() = default;
    GoldGenerator(const GoldGenerator&) = delete;
    GoldGenerator& operator=(const GoldGenerator&) = delete;

    void LoadFromDatabase(const std::string& record);
    void SetChance(float percent) { m_chance = percent; }  // 0: always
    void SetGeneratorLevel(float level);
    void SetPlayerLevel(float level);
    // No formula reads these two.
    void SetMonsterExperience(float experience);
    void SetLootMode(LootMode mode) { m_lootMode = mode; }

    void RunGenerator(std::vector<ItemReplicaInfo>& piles, unsigned playerId);   // only that player sees them; 0: all
    void SplitGold(const unsigned& amount, std::vector<unsigned>& piles) const;  // appends their sizes
    std::string GetGoldActor() const;                                            // the record of a pile, or ""

    bool ResolveEquationVariable(const char* name, float& value) const override;

private:
    int EvaluateAmount(const EquationAlgebra&) const;

    float m_chance = 100;  // percent
    PlayerInfo m_players;
    unsigned m_playerLevel = 0, m_generatorLevel = 0;
    unsigned m_monsterExperience = 0;
    LootMode m_lootMode{};
    EquationAlgebra m_amount, m_otherAmount;  // gold lies between the two
    int m_minValue = 0, m_maxValue = 0;
    int m_minSplit = 0, m_maxSplit = 0;  // piles
    int m_minSplitSize = 0;
    std::vector<std::string> m_goldActors;
};

}  // namespace GAME
