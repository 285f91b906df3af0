/*
 * Compiles an arithmetic formula into a flat list of steps and evaluates it for the variable
 * values that a resolver supplies. Evaluation works on one row of floats: variables first, then
 * constants, then the result of each step in order. A step refers to its operands by their places
 * in that row, which lie before its own result, so a single pass over the steps suffices. Text
 * that doesn't compile leaves the equation empty, and an empty equation evaluates to 0.
 */
#include "game/foundation/EquationAlgebra.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/data/Text.h"

namespace GAME {

namespace {

constexpr int kMaxNesting = 200;  // depth of nested parentheses

constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }
constexpr bool IsNameStart(char c) { return c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

}  // namespace

// Compiles text into steps in one pass, with one function per precedence level. Each function outputs the index
// (`place`) of its result in the value array.
class EquationCompiler {
public:
    // The compiler appends straight to the equation's own lists and only views the text, so both
    // must outlive it.
    EquationCompiler(const char* text, EquationAlgebra& equation)
        : m_rest(text), m_variables(equation.m_variables), m_numbers(equation.m_numbers), m_steps(equation.m_steps) {}

    bool Compile() {
        SkipBlanks();
        int place;
        // A text shorter than kNumbers can't hold enough constants for their provisional places to
        // run into kResults. Anything left over, as in "2 3", is an error.
        if (m_rest.size() >= kNumbers || !CompileSum(place) || !m_rest.empty()) return false;
        for (EquationAlgebra::Step& step : m_steps) {
            MoveToRow(step.left);
            MoveToRow(step.right);
        }
        return true;
    }

private:
    using Operation = EquationAlgebra::Operation;

    // Provisional base indices of constants and results, used until the numbers of variables and constants are known.
    static constexpr int kNumbers = 1 << 24;
    static constexpr int kResults = 2 << 24;

    // In "a+2*b" the variables have places 0 and 1, the constant moves to 2 and the product to 3.
    // The steps become 2*1 and 0+3, in terms of places.
    void MoveToRow(int& place) const {
        // Results are tested first because their places exceed kNumbers as well.
        if (place >= kResults) {
            place += static_cast<int>(m_variables.size() + m_numbers.size()) - kResults;
        } else if (place >= kNumbers) {
            place += static_cast<int>(m_variables.size()) - kNumbers;
        }
    }

    bool CompileSum(int& place) {
        if (!CompileProduct(place)) return false;
        // The result so far becomes the left operand of the next step, so 8-3-2 is (8-3)-2 = 3.
        for (int right;;) {
            const bool isSum = Take('+');
            if (!isSum && !Take('-')) return true;
            if (!CompileProduct(right)) return false;
            place = AddStep(isSum ? Operation::Add : Operation::Subtract, place, right);
        }
    }

    bool CompileProduct(int& place) {
        if (!CompileSigned(place)) return false;
        for (int right;;) {
            const bool isProduct = Take('*');
            if (!isProduct && !Take('/')) return true;
            if (!CompileSigned(right)) return false;
            place = AddStep(isProduct ? Operation::Multiply : Operation::Divide, place, right);
        }
    }

    // A sign binds weaker than a power: -2^2 is -4.
    bool CompileSigned(int& place) {
        bool isNegative = false;
        // Each minus flips the sign and a plus leaves it, so "-+-3" is 3.
        for (bool isMinus; (isMinus = Take('-')) || Take('+');) isNegative ^= isMinus;
        // Parentheses and exponents both recurse through here, so this one counter bounds the
        // stack depth for both. The extra 1 is for the outermost level. A failure skips the
        // decrement, but it also ends the compilation.
        if (++m_nesting > kMaxNesting + 1 || !CompilePower(place)) return false;
        --m_nesting;
        // Negation needs one operand, but Evaluate reads two, so the second must be a valid place
        // too.
        if (isNegative) place = AddStep(Operation::Negate, place, place);
        return true;
    }

    bool CompilePower(int& place) {
        if (!CompileOperand(place)) return false;
        if (!Take('^')) return true;
        int right;
        // Compiling the exponent as a signed term allows 2^-1 and groups powers from the right:
        // 2^3^2 is 2^9 = 512.
        if (!CompileSigned(right)) return false;
        place = AddStep(Operation::Power, place, right);
        return true;
    }

    bool CompileOperand(int& place) {
        if (Take('(')) return CompileSum(place) && Take(')');
        if (m_rest.empty()) return false;
        return IsNameStart(m_rest.front()) ? CompileVariable(place) : CompileNumber(place);
    }

    bool CompileVariable(int& place) {
        size_t length = 1;
        while (length < m_rest.size() && (IsNameStart(m_rest[length]) || IsDigit(m_rest[length]))) ++length;
        // The search compares pointers, not letters, and so relies on Name giving equal names the
        // same text pointer. A variable used twice then has one place and is resolved once per
        // evaluation.
        const char* name = Name::Create(std::string(m_rest.substr(0, length))).GetText();
        Skip(length);
        place = static_cast<int>(std::ranges::find(m_variables, name) - m_variables.begin());
        if (place == std::ssize(m_variables)) m_variables.push_back(name);
        return true;
    }

    bool CompileNumber(int& place) {
        if (m_rest.front() == '-') return false;  // signs belong to CompileSigned
        float number = 0;
        // The fixed format takes no exponent: "2e3" stops after the 2, and the leftover "e3" makes
        // the compilation fail. A number outside the range of a float fails as well.
        const auto [end, error] = std::from_chars(m_rest.begin(), m_rest.end(), number, std::chars_format::fixed);
        if (error != std::errc()) return false;
        Skip(static_cast<size_t>(end - m_rest.begin()));
        place = kNumbers + static_cast<int>(m_numbers.size());
        m_numbers.push_back(number);
        return true;
    }

    int AddStep(Operation operation, int left, int right) {
        m_steps.push_back({operation, left, right});
        return kResults + static_cast<int>(m_steps.size()) - 1;
    }

    bool Take(char c) {
        if (m_rest.empty() || m_rest.front() != c) return false;
        Skip(1);
        return true;
    }

    // Blanks are skipped after each token, so the other functions can expect a token or the end at
    // the front.
    void Skip(size_t length) {
        m_rest.remove_prefix(length);
        SkipBlanks();
    }

    // If only blanks are left, the search gives npos, and the minimum limits it to the remaining
    // length.
    void SkipBlanks() { m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" \t\r\n"), m_rest.size())); }

    std::string_view m_rest;
    std::vector<const char*>& m_variables;
    std::vector<float>& m_numbers;
    std::vector<EquationAlgebra::Step>& m_steps;
    int m_nesting = 0;
};

void EquationAlgebraResolver::ReportUnknownVariable(const char* name) const {
    gEngine->Log(kLogInvalid, "EquationAlgebra: Unknown variable %s used in equation!", name);
}

// Not strcasecmp, which follows the host's language: in Turkish "i" isn't the small letter of "I".
bool IsSameEquationVariable(const char* a, const char* b) {
    while (*a && ToLowerAscii(*a) == ToLowerAscii(*b)) ++a, ++b;
    // The loop stops at the first difference or at the end of `a`, so the characters are equal
    // here only if both names have ended.
    return *a == *b;
}

bool EquationAlgebra::Compile(const char* text) {
    *this = EquationAlgebra();
    // A failed attempt may already have added variables and steps, so the equation is cleared
    // again.
    if (!text || !EquationCompiler(text, *this).Compile()) *this = EquationAlgebra();
    return !IsEmpty();
}

float EquationAlgebra::Evaluate(const EquationAlgebraResolver& resolver) const {
    constexpr size_t kUsualSize = 64;
    const size_t size = m_variables.size() + m_numbers.size() + m_steps.size();
    if (size == 0) return 0;
    // The temporary vector lives until the full expression ends, so its row stays valid during the
    // call.
    if (size > kUsualSize) return Evaluate(resolver, std::vector<float>(size).data());
    float row[kUsualSize];
    return Evaluate(resolver, row);
}

// The row needs room for all variables, constants and steps, but no initial values, since each
// place is written before it is read.
float EquationAlgebra::Evaluate(const EquationAlgebraResolver& resolver, float* row) const {
    float* place = row;
    for (const char* variable : m_variables) {
        if (!resolver.ResolveEquationVariable(variable, *place)) {
            resolver.ReportUnknownVariable(variable);
            *place = 0;
        }
        ++place;
    }
    for (const float number : m_numbers) *place++ = number;

    // Without steps the equation is a single variable or constant, which is then at place 0.
    float result = *row;
    // For "a+2*b" with a = 1 and b = 3 the row starts as 1, 3, 2; the steps append 6 and then 7.
    for (const Step& step : m_steps) {
        const float left = row[step.left];
        const float right = row[step.right];
        switch (step.operation) {
            case Operation::Add:
                result = left + right;
                break;
            case Operation::Subtract:
                result = left - right;
                break;
            case Operation::Multiply:
                result = left * right;
                break;
            case Operation::Divide:
                result = left / right;
                break;
            case Operation::Power:
                result = std::pow(left, right);
                break;
            case Operation::Negate:
                result = -left;
                break;
        }
        *place++ = result;
    }
    // The outermost operation is compiled last, so the last step holds the value of the whole
    // equation.
    return result;
}

}  // namespace GAME
