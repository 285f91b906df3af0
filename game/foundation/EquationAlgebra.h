#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

#include "engine/objects/Name.h"

namespace GAME {

// Whoever has a formula evaluated supplies its variables.
class EquationAlgebraResolver {
public:
    // False for an unknown name, which leaves the value alone. Names are compared without regard to case.
    virtual bool ResolveEquationVariable(const char* name, float& value) const = 0;
    virtual void ReportUnknownVariable(const char* name) const;

protected:
    ~EquationAlgebraResolver() = default;
};

bool IsSameEquationVariable(const char* a, const char* b);

// A formula from a record, compiled once and evaluated often: + - * / ^, signs, parentheses, numbers and variables, in
// 32-bit fractions and in the written order. Owners log the texts that don't compile, in their own words.
class EquationAlgebra {
public:
    EquationAlgebra() = default;
    EquationAlgebra(EquationAlgebra&&) = default;
    EquationAlgebra& operator=(EquationAlgebra&&) = default;

    // False for null, blank or malformed text; then there is no formula any more.
    bool Compile(const char* text);
    bool IsEmpty() const { return m_steps.empty(); }

    // 0 without a formula. An unknown variable counts as 0 and is reported each time it is read.
    float Evaluate(const EquationAlgebraResolver& resolver) const;

private:
    friend class EquationCompiler;

    enum class Operation : uint8_t { Load, Add, Subtract, Multiply, Divide, Power, Negate };
    enum class Operand : uint8_t { None, Number, Variable, Stack };

    // One step applies an operation to the value at hand and an operand. Loading first puts the value at hand aside.
    struct Step {
        Operation operation;
        Operand operand = Operand::None;
        float number = 0;
        const char* variable = nullptr;
    };

    std::vector<Step> m_steps;
};

// The variables of one class of resolver, as the table that its ResolveEquationVariable looks them up in:
//   static const EquationVariables<Destructible> variables{
//       {"level", [](const Destructible& self) { return self.m_level; }},
//   };
//   return variables.Resolve(*this, name, value);
template <class Owner>
class EquationVariables {
public:
    struct Variable {
        Variable(const char* name, float (*get)(const Owner&)) : name(Name(name).GetText()), get(get) {}
        const char* name;
        float (*get)(const Owner&);
    };

    EquationVariables(std::initializer_list<Variable> variables) : m_variables(variables) {}

    bool Resolve(const Owner& owner, const char* name, float& value) const {
        const Variable* variable = Find([=](const char* known) { return known == name; });
        if (!variable) variable = Find([=](const char* known) { return IsSameEquationVariable(known, name); });
        if (variable) value = variable->get(owner);
        return variable != nullptr;
    }

private:
    // Formulas hand over interned names, so nearly always the pointers are equal.
    template <class Matches>
    const Variable* Find(Matches matches) const {
        for (const Variable& variable : m_variables) {
            if (matches(variable.name)) return &variable;
        }
        return nullptr;
    }

    std::vector<Variable> m_variables;
};

}  // namespace GAME
