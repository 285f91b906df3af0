#pragma once

#include <string>
#include <string_view>

#include "engine/core/Log.h"
#include "game/foundation/EquationAlgebra.h"

namespace GAME {

class LoadTable;

// An empty text gives an empty formula. So does one that doesn't compile, which is logged in the caller's words: in
// `failure`, "{name}" stands for the formula's name and "{text}" for its text. An empty `failure` logs nothing.
EquationAlgebra CompileFormula(const std::string& text, std::string_view name, std::string_view failure,
                               int logLevel = kLogFailure);

// The same for the text under a record's key, which is also its name.
EquationAlgebra LoadFormula(const LoadTable&, std::string_view key, std::string_view failure,
                            int logLevel = kLogFailure);

// Reports a mistake if the record lacks a formula that every game needs. `harm` tells what goes wrong without it.
void RequireFormula(const LoadTable&, std::string_view key, std::string_view harm);

}  // namespace GAME
