#include <iostream>
#include <string>

#include "host/SampleGame.h"

int main(int count, char** arguments) {
    GAME::sample::HostSettings settings;
    std::string fault;
    if (!settings.Read({arguments + 1, arguments + count}, fault)) {
        std::cerr << fault << '\n';
        return 2;
    }
    if (settings.help) {
        std::cout << GAME::sample::HostSettings::GetHelp();
        return 0;
    }
    return GAME::sample::PlaySampleGame(settings, std::cout, std::cerr);
}
