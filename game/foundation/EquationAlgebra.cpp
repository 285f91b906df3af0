#include "game/foundation/EquationAlgebra.h"

#include <strings.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include "engine/core/Engine.h"

namespace GAME {

namespace {

constexpr int kMaxNesting = 200;  // parentheses within each other

constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }
constexpr bool IsNameStart(char c) { return c == '_' || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

}  // namespace

// Turns text into steps in one pass, a function for each level of binding.
class EquationCompiler {
public:
    using Operation = EquationAlgebra::Operation;
    using Operand = EquationAlgebra::Operand;

    EquationCompiler(const char* text, std::vector<EquationAlgebra::Step>& steps) : m_rest(text), m_steps(steps) {}

    bool Compile() {
        SkipBlanks();
        return CompileSum() && m_rest.empty();
    }

private:
    bool CompileSum() {
        if (!CompileProduct()) return false;
        for (;;) {
            if (Take('+')) {
                if (!CompileRight(Operation::Add, &EquationCompiler::CompileProduct)) return false;
            } else if (Take('-')) {
                if (!CompileRight(Operation::Subtract, &EquationCompiler::CompileProduct)) return false;
            } else {
                return true;
            }
        }
    }

    bool CompileProduct() {
        if (!CompileSigned()) return false;
        for (;;) {
            if (Take('*')) {
                if (!CompileRight(Operation::Multiply, &EquationCompiler::CompileSigned)) return false;
            } else if (Take('/')) {
                if (!CompileRight(Operation::Divide, &EquationCompiler::CompileSigned)) return false;
            } else {
                return true;
            }
        }
    }

    // A sign binds weaker than a power: -2^2 is -4.
    bool CompileSigned() {
        bool isNegative = false;
        for (;;) {
            if (Take('-')) {
                isNegative = !isNegative;
            } else if (!Take('+')) {
                break;
            }
        }
        if (++m_nesting > kMaxNesting + 1 || !CompilePower()) return false;
        --m_nesting;
        if (isNegative) m_steps.push_back({Operation::Negate});
        return true;
    }

    bool CompilePower() {
        if (!CompileOperand()) return false;
        return !Take('^') || CompileRight(Operation::Power, &EquationCompiler::CompileSigned);
    }

    bool CompileOperand() {
        if (Take('(')) return CompileSum() && Take(')');
        if (m_rest.empty()) return false;
        return IsNameStart(m_rest.front()) ? CompileVariable() : CompileNumber();
    }

    bool CompileVariable() {
        size_t length = 1;
        while (length < m_rest.size() && (IsNameStart(m_rest[length]) || IsDigit(m_rest[length]))) ++length;
        const char* name = Name::Create(std::string(m_rest.substr(0, length))).GetText();
        m_steps.push_back({Operation::Load, Operand::Variable, 0, name});
        Skip(length);
        return true;
    }

    bool CompileNumber() {
        if (m_rest.front() == '-') return false;  // signs are dealt with
        float number = 0;
        const auto [end, error] = std::from_chars(m_rest.begin(), m_rest.end(), number, std::chars_format::fixed);
        if (error != std::errc()) return false;
        m_steps.push_back({Operation::Load, Operand::Number, number});
        Skip(static_cast<size_t>(end - m_rest.begin()));
        return true;
    }

    // The right side of an operation whose left side is the value at hand. A single number or variable is used as it is,
    // anything longer is worked out first.
    bool CompileRight(Operation operation, bool (EquationCompiler::*compile)()) {
        const size_t first = m_steps.size();
        if (!(this->*compile)()) return false;
        if (m_steps.size() == first + 1) {
            m_steps[first].operation = operation;
        } else {
            m_steps.push_back({operation, Operand::Stack});
        }
        return true;
    }

    bool Take(char c) {
        if (m_rest.empty() || m_rest.front() != c) return false;
        Skip(1);
        return true;
    }

    void Skip(size_t length) {
        m_rest.remove_prefix(length);
        SkipBlanks();
    }

    void SkipBlanks() { m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" \t\r\n"), m_rest.size())); }

    std::string_view m_rest;
    std::vector<EquationAlgebra::Step>& m_steps;
    int m_nesting = 0;
};

void EquationAlgebraResolver::ReportUnknownVariable(const char* name) const {
    gEngine->Log(2, "EquationAlgebra: Unknown variable %s used in equation!", name);
}

bool IsSameEquationVariable(const char* a, const char* b) { return strcasecmp(a, b) == 0; }

bool EquationAlgebra::Compile(const char* text) {
    m_steps.clear();
    if (!text || !EquationCompiler(text, m_steps).Compile()) m_steps.clear();
    return !m_steps.empty();
}

float EquationAlgebra::Evaluate(const EquationAlgebraResolver& resolver) const {
    float stack[2 * (kMaxNesting + 2)];  // in each pair of parentheses a sum and a product can wait
    float* top = stack;
    float value = 0;
    for (const Step& step : m_steps) {
        float operand = step.number;
        if (step.operand == Operand::Variable) {
            operand = 0;
            if (!resolver.ResolveEquationVariable(step.variable, operand)) {
                resolver.ReportUnknownVariable(step.variable);
                operand = 0;
            }
        } else if (step.operand == Operand::Stack) {
            operand = value;
            value = *--top;
        }
        switch (step.operation) {
            case Operation::Load: *top++ = value, value = operand; break;
            case Operation::Add: value += operand; break;
            case Operation::Subtract: value -= operand; break;
            case Operation::Multiply: value *= operand; break;
            case Operation::Divide: value /= operand; break;
            case Operation::Power: value = std::pow(value, operand); break;
            case Operation::Negate: value = -value; break;
        }
    }
    return value;
}

}  // namespace GAME
