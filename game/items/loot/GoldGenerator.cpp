/*
 * Rolls an amount of gold from one or two formulas and turns it into records of piles.
 * LoadFromDatabase and the setters come first, because the formulas read the levels through
 * ResolveEquationVariable. RunGenerator then fetches the player info, draws a total, lets
 * SplitGold cut it up and asks GetGoldActor for the record of each pile. The draws all come from
 * the game engine's shared generator.
 */
#include "game/items/loot/GoldGenerator.h"

#include <algorithm>
#include <cstdint>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/CountLimits.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Formulas.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/items/loot/LootRecord.h"

namespace GAME {

void GoldGenerator::LoadFromDatabase(const std::string& recordName) {
    constexpr const char* kFailure = "-=- GoldGenerator Equation load failure : {name} ";
    const LoadTable& record = ObjectManager::GetLoadTable(recordName);
    m_amount = LoadFormula(record, "goldAmountEquation", kFailure);
    m_otherAmount = LoadFormula(record, "goldAmountEquation2", kFailure);
    m_minValue = record.GetInt("goldValueMin");
    m_maxValue = record.GetInt("goldValueMax");
    m_minSplit = BoundCount(record.GetInt("goldSplitMin"), kItemLimit, record.GetName());
    m_maxSplit = BoundCount(record.GetInt("goldSplitMax"), kItemLimit, record.GetName());
    m_minSplitSize = record.GetInt("goldSplitSizeMin");
    record.GetStringArray("goldActors", m_goldActors);
    for (const std::string& actor : m_goldActors) ObjectManager::CacheEx(actor);
}

void GoldGenerator::SetGeneratorLevel(float level) { m_generatorLevel = ToUnsigned(level); }
void GoldGenerator::SetPlayerLevel(float level) { m_playerLevel = ToUnsigned(level); }
void GoldGenerator::SetMonsterExperience(float experience) { m_monsterExperience = ToUnsigned(experience); }

bool GoldGenerator::ResolveEquationVariable(const char* name, float& value) const {
    static const EquationVariables<GoldGenerator> variables{
        {"currentPlayerLevel", [](const GoldGenerator& gold) { return static_cast<float>(gold.m_playerLevel); }},
        {"generatorLevel", [](const GoldGenerator& gold) { return static_cast<float>(gold.m_generatorLevel); }},
    };
    // The generator's own variables go first, then those of the players; false means that neither
    // knows the name.
    return variables.Resolve(*this, name, value) || m_players.ResolveEquationVariable(name, value);
}

int GoldGenerator::EvaluateAmount(const EquationAlgebra& formula) const {
    // The added half is for rounding to the nearest whole: 7.6 becomes 8.1 before the conversion.
    return formula.IsEmpty() ? 0 : ToInt(formula.Evaluate(*this) + 0.5f);
}

void GoldGenerator::RunGenerator(std::vector<ItemReplicaInfo>& piles, unsigned playerId) {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    // With a chance of 30, a draw of 45 ends the roll without gold. A chance of 0 skips the draw,
    // so gold always drops.
    if (m_chance > 0 && random.FGenerate(0, 100) > m_chance) return;
    gGameEngine->GetPlayerInfo(m_players);

    // The maximum is applied last and wins over a larger minimum. With limits of 10 and 100, 3
    // becomes 10 and 250 becomes 100.
    const auto limit = [this](int amount) { return std::min(std::max(amount, m_minValue), m_maxValue); };
    const int amount = limit(EvaluateAmount(m_amount));
    const int otherAmount = m_otherAmount.IsEmpty() ? amount : limit(EvaluateAmount(m_otherAmount));
    // Either formula may give the larger amount, so the bounds are put in order first.
    const int total = random.IGenerate(std::min(amount, otherAmount), std::max(amount, otherAmount));
    std::vector<unsigned> sizes;
    // A negative total would wrap to a huge unsigned amount.
    SplitGold(static_cast<unsigned>(std::max(total, 0)), sizes);
    for (const unsigned size : sizes) {
        const std::string actor = GetGoldActor();
        if (actor.empty()) {
            gEngine->Log(kLogFailure, "GoldGenerator:  Unable to resolve gold actor name");
            continue;
        }
        piles.push_back({.baseName = actor, .var1 = size, .visiblePlayerId = playerId});
    }
}

std::string GoldGenerator::GetGoldActor() const {
    if (m_goldActors.empty()) return "";
    const int last = static_cast<int>(m_goldActors.size()) - 1;
    return m_goldActors[static_cast<size_t>(gGameEngine->GetRandomGen().IGenerate(0, last))];
}

// An amount too small for two piles of the minimum size drops as one pile.
void GoldGenerator::SplitGold(const unsigned& amount, std::vector<unsigned>& piles) const {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    int left = ToWhole<int>(int64_t{amount});
    for (int splits = random.IGenerate(m_minSplit, m_maxSplit); left > 0; --splits) {
        // For 100 gold, three splits and a least size of 20, the first pile is drawn from 20 to
        // 80. If it is 50, the next comes from 20 to 30, and the last takes the rest. Once splits
        // falls to 1, the whole remainder goes out, which ends the loop. The 64-bit product can't
        // overflow.
        const bool isSplit = splits > 1 && m_minSplitSize >= 0 && left > 2 * int64_t{m_minSplitSize};
        const int size = isSplit ? random.IGenerate(m_minSplitSize, left - m_minSplitSize) : left;
        if (size > 0) piles.push_back(static_cast<unsigned>(size));  // without a least size, 0 can be drawn
        left -= size;
    }
}

}  // namespace GAME
