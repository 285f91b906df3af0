#include "tests/support/ForeignLanguage.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <clocale>
#include <cstdio>
#include <filesystem>
#include <fstream>

namespace GAME {
namespace {

// The machine may have no such language installed, so this one is made for the test.
std::string DescribeLanguage() {
    std::string toUpper, toLower;
    for (char small = 'a'; small <= 'z'; ++small) {
        if (small == 'i') continue;
        char pair[20];
        std::snprintf(pair, sizeof pair, ";(<U%04X>,<U%04X>)", small, small - 'a' + 'A');
        toUpper += pair;
        std::snprintf(pair, sizeof pair, ";(<U%04X>,<U%04X>)", small - 'a' + 'A', small);
        toLower += pair;
    }
    return "comment_char %\nescape_char /\nLC_CTYPE\ntoupper " + toUpper.substr(1) + "\ntolower " + toLower.substr(1) +
           "\nEND LC_CTYPE\nLC_NUMERIC\ndecimal_point \",\"\nthousands_sep \".\"\ngrouping 3;3\nEND LC_NUMERIC\n";
}

std::string DescribeAscii() {
    std::string text = "<code_set_name> ASCII\n<comment_char> %\n<escape_char> /\nCHARMAP\n";
    for (int code = 0; code < 128; ++code) {
        char line[20];
        std::snprintf(line, sizeof line, "<U%04X> /x%02x\n", code, code);
        text += line;
    }
    return text + "END CHARMAP\n";
}

struct GermanNumbers : std::numpunct<char> {
    char do_decimal_point() const override { return ','; }
    char do_thousands_sep() const override { return '.'; }
    std::string do_grouping() const override { return "\3"; }
};

}  // namespace

ForeignLanguage::ForeignLanguage() {
    std::string folder = testing::TempDir() + "language-XXXXXX";
    EXPECT_NE(mkdtemp(folder.data()), nullptr);
    std::ofstream(folder + "/source") << DescribeLanguage();
    std::ofstream(folder + "/ascii") << DescribeAscii();
    // It warns of what the language lacks, and then reports a failure.
    (void)!std::system(("cd " + folder + " && localedef -c -f ./ascii -i ./source ./foreign 2>messages").c_str());
    setenv("LOCPATH", folder.c_str(), 1);
    EXPECT_NE(std::setlocale(LC_ALL, "foreign"), nullptr);
    unsetenv("LOCPATH");
    // Made here, since glibc loses memory when std::locale loads a language from such a folder.
    m_before = std::locale::global(std::locale(std::locale::classic(), new GermanNumbers));
    std::filesystem::remove_all(folder);
}

ForeignLanguage::~ForeignLanguage() { std::locale::global(m_before); }

}  // namespace GAME
