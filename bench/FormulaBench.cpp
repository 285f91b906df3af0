/*
 * Times EquationAlgebra against muParser, first at evaluating a compiled formula and then at
 * compiling a thousand different ones. Both get the same texts and the same five values, so the
 * times can be compared. EquationAlgebra asks a resolver, the Fighter, for its variables by name,
 * while muParser reads them through addresses bound beforehand. Texts and variables are prepared
 * before the timed loops.
 */
#include <benchmark/benchmark.h>
#include <muParser.h>

#include <string>

#include "game/foundation/EquationAlgebra.h"

namespace GAME {
namespace {

// With damage 80, protection 12, absorption 5, strength 40 and level 25 this comes to 70.4 - 5 +
// 15 = 80.4.
constexpr const char* kFormula =
    "damageDV * (1 - sumProtectionDV / 100) - sumAbsorptionDV + strengthDV * 0.25 * (characterLevelDV / 50 + 1)";
constexpr const char* kFormulaWithPower =
    "damageDV * (1 - sumProtectionDV / 100) ^ 1.1 - sumAbsorptionDV + strengthDV * (characterLevelDV / 50 + 1)";

// A fighter with as many variables as combat has; the formulas ask for five of them.
struct Fighter : EquationAlgebraResolver {
    float physical = 0, pierce = 0, magical = 0, protection = 12, absorption = 5, bonus = 0, offense = 0, defense = 0;
    float toHit = 0, block = 0, damage = 80, strength = 40, dexterity = 0, intelligence = 0, level = 25, life = 0;

    static const EquationVariables<Fighter> s_variables;
    // Looks the name up in the table shared by all fighters, whose member pointers are then read
    // from this one.
    bool ResolveEquationVariable(const char* name, float& value) const override {
        return s_variables.Resolve(*this, name, value);
    }
};

const EquationVariables<Fighter> Fighter::s_variables{
    {"physicalDamageDV", &Fighter::physical},
    {"pierceDamageDV", &Fighter::pierce},
    {"magicalDamageDV", &Fighter::magical},
    {"sumProtectionDV", &Fighter::protection},
    {"sumAbsorptionDV", &Fighter::absorption},
    {"bonusDV", &Fighter::bonus},
    {"offensiveAbilityDV", &Fighter::offense},
    {"defensiveAbilityDV", &Fighter::defense},
    {"probabilityToHitDV", &Fighter::toHit},
    {"blockChanceDV", &Fighter::block},
    {"damageDV", &Fighter::damage},
    {"strengthDV", &Fighter::strength},
    {"dexterityDV", &Fighter::dexterity},
    {"intelligenceDV", &Fighter::intelligence},
    {"characterLevelDV", &Fighter::level},
    {"maxLife", &Fighter::life},
};

// The parser keeps the addresses, so the array has to outlive it. The values must come in the
// order of the names here; the callers' 80, 12, 5, 40 and 25 equal the Fighter's defaults.
void BindVariables(mu::Parser& parser, double (&values)[5]) {
    const char* names[] = {"damageDV", "sumProtectionDV", "sumAbsorptionDV", "strengthDV", "characterLevelDV"};
    for (int i = 0; i < 5; ++i) parser.DefineVar(names[i], &values[i]);
}

void EvaluateFormula(benchmark::State& state, const char* text) {
    const Fighter fighter;
    EquationAlgebra formula;
    formula.Compile(text);
    for (auto _ : state) benchmark::DoNotOptimize(formula.Evaluate(fighter));
}

// The yardstick: muParser with its variables bound by address. Ours is to be as fast.
void YardstickEvaluateFormula(benchmark::State& state, const char* text) {
    double values[5] = {80, 12, 5, 40, 25};
    mu::Parser parser;
    BindVariables(parser, values);
    parser.SetExpr(text);
    // Compiles the text before the loop, so that only evaluation is timed, as in EvaluateFormula.
    parser.Eval();
    for (auto _ : state) benchmark::DoNotOptimize(parser.Eval());
}

BENCHMARK_CAPTURE(EvaluateFormula, Plain, kFormula);
BENCHMARK_CAPTURE(YardstickEvaluateFormula, Plain, kFormula);
BENCHMARK_CAPTURE(EvaluateFormula, WithPower, kFormulaWithPower);
BENCHMARK_CAPTURE(YardstickEvaluateFormula, WithPower, kFormulaWithPower);

// A thousand different ones, as records hold them.
std::string NumberedFormula(int i) { return std::string(kFormula) + " + " + std::to_string(i); }

void Compile1000Formulas(benchmark::State& state) {
    std::string texts[1000];
    for (int i = 0; i < 1000; ++i) texts[i] = NumberedFormula(i);
    for (auto _ : state) {
        for (const std::string& text : texts) {
            // A new object for each text, so it holds nothing from the one before.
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
            // A new text makes the parser drop what it had compiled, so Eval compiles afresh. The
            // time therefore includes one evaluation of each formula.
            parser.SetExpr(text);
            benchmark::DoNotOptimize(parser.Eval());
        }
    }
}
BENCHMARK(YardstickCompile1000Formulas);

}  // namespace
}  // namespace GAME
