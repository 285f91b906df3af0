/*
 * Prints printf-style text into a std::string under a fixed locale. Format packs its arguments for
 * FormatV, which changes the locale of the calling thread alone and puts the previous one back
 * before it returns.
 */
#include "engine/core/Format.h"

#include <locale.h>

#include <cstdio>

namespace GAME {

// Both print a decimal point. Wide letters beyond ASCII need the first, which some machines lack.
static locale_t MakeNoLanguage() {
    const locale_t unicode = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
    return unicode ? unicode : newlocale(LC_ALL_MASK, "C", nullptr);
}

std::string Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatV(format, arguments);
    va_end(arguments);
    return text;
}

std::string FormatV(const char* format, va_list arguments) {
    static const locale_t kNoLanguage = MakeNoLanguage();
    const locale_t before = uselocale(kNoLanguage);
    va_list again;
    // The first vsnprintf uses up arguments, so a second pass needs this copy.
    va_copy(again, arguments);
    char shortText[512];
    const int length = std::vsnprintf(shortText, sizeof shortText, format, arguments);
    std::string text;
    // The length leaves out the final zero: 511 characters fit, 512 need the second pass.
    if (length >= static_cast<int>(sizeof shortText)) {
        text.resize(static_cast<size_t>(length));
        std::vsnprintf(text.data(), text.size() + 1, format, again);
    } else if (length > 0) {
        text.assign(shortText, static_cast<size_t>(length));
    }
    va_end(again);
    uselocale(before);
    return text;
}

}  // namespace GAME
