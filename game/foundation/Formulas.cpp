/*
 * Turns formula texts into compiled formulas and logs the ones that don't compile. LoadFormula
 * takes the text from a record and passes it to CompileFormula, with the key as its name;
 * RequireFormula looks only at whether the text is there and compiles nothing.
 */
#include "game/foundation/Formulas.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"

namespace GAME {

static void FillIn(std::string& line, std::string_view mark, std::string_view value) {
    if (const size_t place = line.find(mark); place != std::string::npos) line.replace(place, mark.size(), value);
}

EquationAlgebra CompileFormula(const std::string& text, std::string_view name, std::string_view failure, int logLevel) {
    EquationAlgebra formula;
    // An absent formula is legitimate here, so an empty text skips Compile and is never logged.
    if (!text.empty() && !formula.Compile(text.c_str()) && !failure.empty()) {
        std::string line(failure);
        FillIn(line, "{name}", name);
        FillIn(line, "{text}", text);
        // The line goes in as an argument, since a formula's text may contain percent signs.
        gEngine->Log(logLevel, "%s", line.c_str());
    }
    return formula;
}

EquationAlgebra LoadFormula(const LoadTable& record, std::string_view key, std::string_view failure, int logLevel) {
    return CompileFormula(record.GetString(key), key, failure, logLevel);
}

void RequireFormula(const LoadTable& record, std::string_view key, std::string_view harm) {
    if (record.GetString(key).empty())
        ReportMistake(record.GetName(), "without \"" + std::string(key) + "\" " + std::string(harm));
}

}  // namespace GAME
