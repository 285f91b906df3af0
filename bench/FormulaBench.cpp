#include <benchmark/benchmark.h>
#include <muParser.h>

#include <string>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {
namespace {

constexpr const char* kFormula =
    "damageDV * (1 - sumProtectionDV / 100) - sumAbsorptionDV + strengthDV * 0.25 * (characterLevelDV / 50 + 1)";

// A fighter with as many variables as combat has; the formula asks for five of them.
struct Fighter : EquationAlgebraResolver {
    float values[16] = {0, 0, 0, 12, 5, 0, 0, 0, 0, 0, 80, 40, 0, 0, 25, 0};

    template <int place>
    static float Get(const Fighter& fighter) {
        return fighter.values[place];
    }
    bool ResolveEquationVariable(const char* name, float& value) const override {
        static const EquationVariables<Fighter> variables{
            {"physicalDamageDV", Get<0>},    {"pierceDamageDV", Get<1>},      {"magicalDamageDV", Get<2>},
            {"sumProtectionDV", Get<3>},     {"sumAbsorptionDV", Get<4>},     {"bonusDV", Get<5>},
            {"offensiveAbilityDV", Get<6>},  {"defensiveAbilityDV", Get<7>},  {"probabilityToHitDV", Get<8>},
            {"blockChanceDV", Get<9>},       {"damageDV", Get<10>},           {"strengthDV", Get<11>},
            {"dexterityDV", Get<12>},        {"intelligenceDV", Get<13>},     {"characterLevelDV", Get<14>},
            {"maxLife", Get<15>},
        };
        return variables.Resolve(*this, name, value);
    }
};

void BindVariables(mu::Parser& parser, double (&values)[5]) {
    const char* names[] = {"damageDV", "sumProtectionDV", "sumAbsorptionDV", "strengthDV", "characterLevelDV"};
    for (int i = 0; i < 5; ++i) parser.DefineVar(names[i], &values[i]);
}

void EvaluateFormula(benchmark::State& state) {
    const Fighter fighter;
    EquationAlgebra formula;
    formula.Compile(kFormula);
    for (auto _ : state) benchmark::DoNotOptimize(formula.Evaluate(fighter));
}
BENCHMARK(EvaluateFormula);

// The yardstick: muParser with its variables bound by address. Ours is to be as fast.
void YardstickEvaluateFormula(benchmark::State& state) {
    double values[5] = {80, 12, 5, 40, 25};
    mu::Parser parser;
    BindVariables(parser, values);
    parser.SetExpr(kFormula);
    parser.Eval();
    for (auto _ : state) benchmark::DoNotOptimize(parser.Eval());
}
BENCHMARK(YardstickEvaluateFormula);

// A thousand different ones, as records hold them.
std::string NumberedFormula(int i) { return std::string(kFormula) + " + " + std::to_string(i); }

void Compile1000Formulas(benchmark::State& state) {
    std::string texts[1000];
    for (int i = 0; i < 1000; ++i) texts[i] = NumberedFormula(i);
    for (auto _ : state) {
        for (const std::string& text : texts) {
            EquationAlgebra formula;
            benchmark::DoNotOptimize(formula.Compile(text.c_str()));
        }
    }
}
BENCHMARK(Compile1000Formulas);

// The yardstick: muParser, which compiles at the first evaluation. Ours is to be 3 times as fast.
void YardstickCompile1000Formulas(benchmark::State& state) {
    std::string texts[1000];
    for (int i = 0; i < 1000; ++i) texts[i] = NumberedFormula(i);
    double values[5] = {80, 12, 5, 40, 25};
    mu::Parser parser;
    BindVariables(parser, values);
    for (auto _ : state) {
        for (const std::string& text : texts) {
            parser.SetExpr(text);
            benchmark::DoNotOptimize(parser.Eval());
        }
    }
}
BENCHMARK(YardstickCompile1000Formulas);

}  // namespace
}  // namespace GAME
