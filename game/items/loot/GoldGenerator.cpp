#include "game/items/loot/GoldGenerator.h"

#include <algorithm>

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

GoldGenerator::~GoldGenerator() {
    for (const std::string& record : m_goldActors) ObjectManager::Release(record);
}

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
    return variables.Resolve(*this, name, value) || m_players.ResolveEquationVariable(name, value);
}

int GoldGenerator::EvaluateAmount(const EquationAlgebra& formula) const {
    return formula.IsEmpty() ? 0 : ToInt(formula.Evaluate(*this) + 0.5f);
}

void GoldGenerator::RunGenerator(std::vector<ItemReplicaInfo>& piles, unsigned playerId) {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    if (m_chance > 0 && random.FGenerate(0, 100) > m_chance) return;
    gGameEngine->GetPlayerInfo(m_players);

    const auto limit = [this](int amount) { return std::min(std::max(amount, m_minValue), m_maxValue); };
    const int amount = limit(EvaluateAmount(m_amount));
    const int otherAmount = m_otherAmount.IsEmpty() ? amount : limit(EvaluateAmount(m_otherAmount));
    std::vector<int> sizes;
    SplitGold(random.IGenerate(std::min(amount, otherAmount), std::max(amount, otherAmount)), sizes);
    for (const int size : sizes) {
        const std::string actor = GetGoldActor();
        if (actor.empty()) {
            gEngine->Log(kLogFailure, "GoldGenerator:  Unable to resolve gold actor name");
            continue;
        }
        piles.push_back({.baseName = actor, .var1 = static_cast<unsigned>(size), .visiblePlayerId = playerId});
    }
}

std::string GoldGenerator::GetGoldActor() const {
    if (m_goldActors.empty()) return "";
    const int last = static_cast<int>(m_goldActors.size()) - 1;
    return m_goldActors[static_cast<size_t>(gGameEngine->GetRandomGen().IGenerate(0, last))];
}

// What can't be split into two piles of the least size falls as one.
void GoldGenerator::SplitGold(int amount, std::vector<int>& piles) const {
    RandomUniformLocked& random = gGameEngine->GetRandomGen();
    const int leastSize = std::max(m_minSplitSize, 1);  // a pile of nothing is no pile
    for (int splits = random.IGenerate(m_minSplit, m_maxSplit); amount > 0; --splits) {
        const bool isSplit = splits > 1 && amount / 2 >= leastSize && amount > 2 * leastSize;
        const int size = isSplit ? random.IGenerate(leastSize, amount - leastSize) : amount;
        piles.push_back(size);
        amount -= size;
    }
}

}  // namespace GAME
