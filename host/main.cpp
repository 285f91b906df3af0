#include <csignal>
#include <iostream>
#include <string>

#include "host/Run.h"
#include "host/SampleGame.h"

namespace {

volatile std::sig_atomic_t s_signal = 0;

// The game ends after its frame, so that it leaves other machines and removes its temporary folder. A second signal
// ends the program at once.
void EndEarly(int signal) {
    s_signal = signal;
    GAME::sample::Run::Interrupt();
    std::signal(signal, SIG_DFL);
}

}  // namespace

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
    for (const int signal : {SIGHUP, SIGINT, SIGPIPE, SIGTERM}) {
        if (std::signal(signal, EndEarly) == SIG_IGN) std::signal(signal, SIG_IGN);  // as nohup wants it
    }
    const int exitCode = GAME::sample::PlaySampleGame(settings, std::cout, std::cerr);
    if (s_signal != 0) std::raise(s_signal);  // so that a calling shell learns of it
    return exitCode;
}
