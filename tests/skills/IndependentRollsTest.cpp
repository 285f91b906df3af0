// Two foes are struck thousands of times, to see whether any roll of a swing tells of another.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "game/combat/CombatAttributeAccumulator.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/skills/attacks/Skill_AttackChain.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/buffs/Skill_BuffAttackRadius.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {

// Each name completes two record keys, so that "Fire" gives offensiveFireMin and offensiveFireMax
// in LearnToStrike, while the type beside it reads the same damage back in TakeAttack.
constexpr std::pair<CombatAttributeType, const char*> kRolledDamages[] = {
    {CombatAttributeType::Pierce, "Pierce"}, {CombatAttributeType::Fire, "Fire"},
    {CombatAttributeType::Cold, "Cold"},     {CombatAttributeType::Lightning, "Lightning"},
    {CombatAttributeType::Poison, "Poison"}, {CombatAttributeType::Life, "Life"},
    {CombatAttributeType::Aether, "Aether"}, {CombatAttributeType::Chaos, "Chaos"}};

// Notes what each attack on it has rolled: its damages, and how well it hits.
class RollWitness : public Monster {
    GAME_CLASS(RollWitness)
public:
    // An attack leaves nine numbers: the eight damages as they stand before Monster::TakeAttack,
    // and damageModifier as that call leaves it. Their order must stay fixed, since the test
    // compares swings position by position.
    bool TakeAttack(ParametersCombat& attack) override {
        for (const auto& [type, name] : kRolledDamages) {
            float atOnce = 0, overTime = 0;
            attack.GetDamage().GetTotalDamageType(this, atOnce, overTime, type);
            rolls.push_back(atOnce);
        }
        const bool hasLanded = Monster::TakeAttack(attack);
        rolls.push_back(attack.damageModifier);
        return hasLanded;
    }

    std::vector<float> rolls;
};
REGISTER_CLASS(RollWitness, Monster)

namespace {

class IndependentRolls : public BuffFixture {
protected:
    IndependentRolls() {
        // The threshold at 50 splits a hit roll out of 100 into halves, with a damage modifier of
        // 1 below and 2 above. The four thresholds at 1000 are out of reach, so the modifier takes
        // just these two values.
        m_world.Record("luck", {{"probabilityToHitEquation", "100"},
                                {"pthThreshold1", 0},
                                {"pthDamageModifier1", 1},
                                {"pthThreshold2", 50},
                                {"pthDamageModifier2", 2},
                                {"pthThreshold3", 1000},
                                {"pthThreshold4", 1000},
                                {"pthThreshold5", 1000},
                                {"pthThreshold6", 1000}});
        // The life must outlast the whole test: eight damages of at most 200, doubled, are 3200 an
        // attack, and over 6000 swings about 19 million of the billion.
        m_world.Record(
            "witness",
            {{"Class", "RollWitness"}, {"characterLife", 1e9}, {"combatManagerRecord", "luck"}, {"actorRadius", 0.5}});
        for (Character*& witness : m_witnesses) {
            witness = &Place("witness", 0, 3);
            Learn<Skill_Passive>(*witness, {{"retaliationFireMin", 100}, {"retaliationFireMax", 200}});
        }
    }

    template <class T>
    T& LearnToStrike() {
        Entries record;
        for (const auto& [type, name] : kRolledDamages) {
            record.emplace_back(std::string("offensive") + name + "Min", 100);
            record.emplace_back(std::string("offensive") + name + "Max", 200);
        }
        // The first witness must own the skill, as Swing uses it as the striker.
        return Learn<T>(*m_witnesses[0], std::move(record));
    }

    // The rolls of one swing at the other two, and of how they retaliate.
    std::vector<float> Swing(Skill& skill) {
        constexpr int kUpdates = 6;  // until the last of them is struck
        Character& striker = *m_witnesses[0];
        // The targets are handed over directly, so no gesture or search decides who is struck. A
        // fresh seed for each swing keeps the swings from repeating one another.
        skill.TargetResult(striker, {m_witnesses[1]->GetObjectId(), m_witnesses[2]->GetObjectId()},
                           {.origin = striker.GetCoords(), .seed = gGameEngine->GetRandomGen().GenerateSeed()});
        for (int i = 0; i < kUpdates; ++i) skill.Update(striker, TestWorld::kFrameMs);
        std::vector<float> rolls;
        // The striker comes first, so what it suffers in retaliation precedes the nine numbers of
        // each target. A roll thus has the same index in each swing.
        for (Character* witness : m_witnesses) {
            std::vector<float>& noted = DynamicCast<RollWitness>(witness)->rolls;
            rolls.insert(rolls.end(), noted.begin(), noted.end());
            noted.clear();
        }
        return rolls;
    }

    Character* m_witnesses[3];
};

// Each roll is high in half of the swings, and so is any other in half of those.
TEST_F(IndependentRolls, NoRollOfASwingTellsOfAnother) {
    // Two independent even rolls agree in about 1000 of 2000 swings, with a standard deviation of
    // sqrt(2000 / 4), about 22. The margin is nearly six of those, enough for the 496 pairs of the
    // three skills.
    constexpr int kSwings = 2000, kByChance = 130;
    Skill* const skills[] = {&LearnToStrike<Skill_AttackInherent>(), &LearnToStrike<Skill_AttackChain>(),
                             &LearnToStrike<Skill_BuffAttackRadiusLightning>()};
    for (Skill* skill : skills) {
        SCOPED_TRACE(skill->GetRTTIClassInfo()->GetName());
        std::vector<std::vector<float>> swings;
        for (int i = 0; i < kSwings; ++i) swings.push_back(Swing(*skill));

        std::vector<std::vector<bool>> highs;
        for (size_t roll = 0; roll < swings[0].size(); ++roll) {
            std::vector<float> values;
            // at() throws if a swing has noted fewer numbers than the first one, as when a target
            // was not reached within kUpdates.
            for (const std::vector<float>& swing : swings) values.push_back(swing.at(roll));
            const auto [least, most] = std::ranges::minmax(values);
            if (least == most) continue;  // such as the damages that nobody retaliates with
            std::vector<bool>& high = highs.emplace_back();
            // Halfway between the extremes is 1.5 for the modifiers 1 and 2, and about 150 for a
            // damage from 100 to 200.
            for (const float value : values) high.push_back(value > (least + most) / 2);
        }
        const size_t numRetaliations = skill == skills[0] ? 2 : 0;  // only a blow is answered
        // Two targets with nine varying numbers each make 18. A blow adds the fire damage of two
        // retaliations, which makes 20.
        EXPECT_EQ(highs.size(), 18 + numRetaliations);
        for (size_t a = 0; a < highs.size(); ++a) {
            for (size_t b = 0; b < a; ++b) {
                int numAlike = 0;
                for (int i = 0; i < kSwings; ++i) numAlike += highs[a][i] == highs[b][i];
                // The check fails on both sides: rolls that go together agree 2000 times, opposite
                // ones not at all.
                EXPECT_NEAR(numAlike, kSwings / 2, kByChance) << "rolls " << b << " and " << a;
            }
        }
    }
}

}  // namespace
}  // namespace GAME
