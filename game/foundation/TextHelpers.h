#pragma once

#include <string>

namespace GAME {

// Removes the line breaks of a text, "^n", "^N" and newline characters; other caret codes stay.
std::wstring StripTextLineBreaks(const std::wstring& text);

// Removes the spaces, but not the braces, from the run of both at either end: "  { { Old Axe } " gives "{{Old Axe}".
std::wstring TrimBracedText(const std::wstring& text);

std::string IntToString(int number);

}  // namespace GAME
