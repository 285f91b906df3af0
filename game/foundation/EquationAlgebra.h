#pragma once

#include <bit>
#include <cstdint>
#include <initializer_list>
#include <utility>
#include <vector>

#include "engine/objects/Name.h"

namespace GAME {

// Supplies the values of a formula's variables; implemented by the object that evaluates the formula.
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
// 32-bit floats and in the written order. Owners log the texts that don't compile, in their own words.
class EquationAlgebra {
public:
    EquationAlgebra() = default;
    EquationAlgebra(EquationAlgebra&&) = default;
    EquationAlgebra& operator=(EquationAlgebra&&) = default;

    // False for null, blank or malformed text; the previous formula is dropped.
    bool Compile(const char* text);
    bool IsEmpty() const { return m_variables.empty() && m_numbers.empty(); }

    // 0 without a formula. Each variable is asked for once; an unknown one counts as 0 and is reported.
    float Evaluate(const EquationAlgebraResolver& resolver) const;

private:
    friend class EquationCompiler;

    // Evaluation fills one array of values: the variables, the constants, then the result of each step. A step refers
    // to its two operands by their indices in that array.
    enum class Operation : int { Add, Subtract, Multiply, Divide, Power, Negate };
    struct Step {
        Operation operation;
        int left, right;
    };

    float Evaluate(const EquationAlgebraResolver& resolver, float* row) const;

    std::vector<const char*> m_variables;  // interned names, each once
    std::vector<float> m_numbers;
    std::vector<Step> m_steps;
};

// The variables of one class of resolver, as a static member that its ResolveEquationVariable looks them up in:
//   const EquationVariables<Destructible> Destructible::s_variables{
//       {"level", &Destructible::m_level},  // a float, or a function for everything else
//       {"charLevel", [](const Destructible&) {
//            return static_cast<float>(gEngine->GetGameInfo()->GetPlayerLevel());
//        }},
//   };
//   return s_variables.Resolve(*this, name, value);
template <class Owner>
class EquationVariables {
public:
    struct Variable {
        Variable() = default;
        Variable(const char* name, float Owner::*field) : name(name), field(field) {}
        Variable(const char* name, float (*get)(const Owner&)) : name(name), get(get) {}

        const char* name = nullptr;
        float Owner::*field = nullptr;
        float (*get)(const Owner&) = nullptr;
    };

    EquationVariables(std::initializer_list<Variable> variables)
        : m_places(std::bit_ceil(4 * variables.size())), m_mask(m_places.size() - 1) {
        for (const Variable& variable : variables) {
            const char* name = Name(variable.name).GetText();
            Variable& place = m_places[FindPlace(name)];
            place = variable;
            place.name = name;
        }
    }

    bool Resolve(const Owner& owner, const char* name, float& value) const {
        const Variable& variable = m_places[FindPlace(name)];
        if (!variable.name) return ResolveOtherSpelling(owner, name, value);
        value = variable.get ? variable.get(owner) : owner.*variable.field;
        return true;
    }

private:
    // Formulas pass interned names, so a variable's slot is found from the address of its name.
    size_t FindPlace(const char* name) const {
        size_t place = (reinterpret_cast<uintptr_t>(name) * 0x9E3779B97F4A7C15u >> 32) & m_mask;
        while (m_places[place].name && m_places[place].name != name) place = (place + 1) & m_mask;
        return place;
    }

    [[gnu::noinline]] bool ResolveOtherSpelling(const Owner& owner, const char* name, float& value) const {
        for (const Variable& variable : m_places) {
            if (variable.name && IsSameEquationVariable(variable.name, name))
                return Resolve(owner, variable.name, value);
        }
        return false;
    }

    std::vector<Variable> m_places;  // hash table, at most a quarter full
    size_t m_mask;
};

}  // namespace GAME
