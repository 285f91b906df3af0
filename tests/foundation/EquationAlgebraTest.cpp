/*
 * Checks how formula text is compiled and then evaluated to a float. A small hero class answers
 * the lookups of variables through a table that maps names to members or to a function. The tests
 * compile a text, evaluate the result against a hero, and cover arithmetic, refusals, the matching
 * of names and the report of unknown ones.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "game/foundation/EquationAlgebra.h"
#include "tests/TestWorld.h"
#include "tests/support/ForeignLanguage.h"

using namespace GAME;

namespace {

class Hero : public EquationAlgebraResolver {
public:
    bool ResolveEquationVariable(const char* name, float& value) const override {
        return s_variables.Resolve(*this, name, value);
    }

private:
    static const EquationVariables<Hero> s_variables;
    int m_level = 10;
    float m_life = 30;
    float m_damage = 2.5f;
};

// One table serves every hero, so its entries are member pointers or functions that are given the
// hero. The level is an int and needs a function that casts it, because a lookup fills a float.
const EquationVariables<Hero> Hero::s_variables{
    {"damage", &Hero::m_damage},
    {"life", &Hero::m_life},
    {"charLevel", [](const Hero& hero) { return static_cast<float>(hero.m_level); }},
};

std::string Repeat(const std::string& text, int count) {
    std::string result;
    while (count-- > 0) result += text;
    return result;
}

std::string Nested(int levels) { return std::string(levels, '(') + "1" + std::string(levels, ')'); }

TEST(EquationAlgebra, WorksOutFormulas) {
    // Powers group from the right, so 2 ^ 3 ^ 2 is 2 ^ 9 = 512, and bind tighter than a sign, so
    // -2 ^ 2 is -4. The one with tabs gives 25 ^ 1.5 / 10 = 12.5. Nested(200) is the deepest that
    // compiles, as 201 is refused below. The last case opens 202 brackets but is at most 199 deep,
    // so closed brackets must not count.
    const struct {
        std::string text;
        float expected;
    } cases[] = {
        {"1 + 2 * 3 - 4 / 2", 5},
        {"10 - 4 - 3", 3},
        {"64 / 4 / 2", 8},
        {"2 ^ 3 ^ 2", 512},
        {"-2 ^ 2", -4},
        {"2 ^ -1 * 4", 2},
        {"(1 + 2) * -(3 - 5)", 6},
        {"2 * (3 + 4 * (5 - 1) ^ 2 / 8) - 1", 21},
        {"5--3", 8},
        {".5 + 2.", 2.5f},
        {"\t( charLevel*damage )^1.5 / CHARLEVEL\r\n", 12.5f},
        {"0.1 + 0.2", 0.1f + 0.2f},
        {"charLevel / 0", INFINITY},
        {Nested(200), 1},
        {"7", 7},
        {"damage", 2.5f},
        {"1" + Repeat(" + damage", 1000), 2501},
        {"1 - (2 * " + Nested(198) + " + (3 - 4 * (5 - 6 ^ (7 - 8))))", 1 - (2 + (3 - 4 * (5 - 1.0f / 6)))},
    };
    const Hero hero;
    for (const auto& [text, expected] : cases) {
        EquationAlgebra formula;
        EXPECT_TRUE(formula.Compile(text.c_str())) << text;
        EXPECT_FLOAT_EQ(formula.Evaluate(hero), expected) << text;
    }
}

TEST(EquationAlgebra, RefusesWhatIsNoFormula) {
    const std::string cases[] = {
        "",
        " \t",
        "1 +",
        "* 2",
        "(1",
        "1)",
        "()",
        "1 2",
        "a b",
        "2a",
        "1.2.3",
        ".",
        "1e5",
        "1,5",
        "max(1, 2)",
        "a = 1",
        "1 // 2",
        "%s",
        "2 ^",
        "- ",
        Nested(201),
        std::string(5000, '('),
        std::string(5000, '2') + "^",
        "1\xFF",
    };
    const Hero hero;
    for (const std::string& text : cases) {
        EquationAlgebra formula;
        // A good formula goes in first, so that the checks below show that a failed Compile clears
        // it instead of keeping it.
        ASSERT_TRUE(formula.Compile("1 + 1"));
        EXPECT_FALSE(formula.Compile(text.c_str())) << text;
        EXPECT_TRUE(formula.IsEmpty()) << "the old formula is gone after " << text;
        EXPECT_EQ(formula.Evaluate(hero), 0) << text;
    }
    EquationAlgebra formula;
    EXPECT_FALSE(formula.Compile(nullptr));

    EXPECT_FALSE(formula.Compile(("1" + Repeat("^1", 100000)).c_str())) << "powers nest as well";
}

TEST(EquationAlgebra, VariablesAreFoundInAnyCaseAndLanguage) {
    const ForeignLanguage language;
    TestWorld world;
    EXPECT_TRUE(IsSameEquationVariable("itemLevel", "ITEMLEVEL"));
    // The longer name stands once on each side, so a comparison that stops at the end of either
    // name would be noticed.
    EXPECT_FALSE(IsSameEquationVariable("itemLevel", "itemLevels"));
    EXPECT_FALSE(IsSameEquationVariable("itemLevels", "itemLevel"));
    EquationAlgebra formula;
    ASSERT_TRUE(formula.Compile("LIFE"));
    EXPECT_EQ(formula.Evaluate(Hero()), 30);
}

TEST(EquationAlgebra, AnUnknownVariableCountsAsZeroAndIsReported) {
    TestWorld world;
    EquationAlgebra formula;
    ASSERT_TRUE(formula.Compile("charLevel + fooLevel * 5 + fooLevel"));
    // The unknown name stands twice and the formula runs twice, which makes four uses but two
    // messages. The sum is 10 + 0 * 5 + 0.
    EXPECT_EQ(formula.Evaluate(Hero()), 10);
    EXPECT_EQ(formula.Evaluate(Hero()), 10);
    EXPECT_EQ(world.CountLogged("EquationAlgebra: Unknown variable fooLevel used in equation!"), 2);
}

}  // namespace
