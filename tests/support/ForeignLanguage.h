#pragma once

#include <locale>

namespace GAME {

// While one exists, the host has chosen a language for the whole program, as window libraries do: "i" isn't the small
// letter of "I", as in Turkish, and 12345.5 is written "12.345,5", as in German.
class ForeignLanguage {
public:
    ForeignLanguage();
    ~ForeignLanguage();
    ForeignLanguage(const ForeignLanguage&) = delete;
    ForeignLanguage& operator=(const ForeignLanguage&) = delete;

private:
    std::locale m_before;
};

}  // namespace GAME
