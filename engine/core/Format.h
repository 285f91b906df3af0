#pragma once

#include <cstdarg>
#include <string>

namespace GAME {

// What printf would print, with a decimal point whatever language the host has set.
std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatV(const char* format, va_list arguments);

}  // namespace GAME
