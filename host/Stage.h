#pragma once

#include "host/Machine.h"
#include "host/Script.h"
#include "host/hero/Hero.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"

namespace GAME::sample {

class Run;

// Everything that a scene needs, for the lifetime of one engine, and the loop that plays it.
class Stage {
public:
    explicit Stage(Run&);
    ~Stage();  // ends the game, which saves it

    // Runs frames until the script has ended. False: it ran out of time, which is a fault, or the run is out of frames.
    bool Play(const char* title, int seconds, Script);
    void PlayRemainingFrames();  // for a run with a fixed number of frames

    Machine machine;
    Narrator story;
    Interface ui{story};
    Hero hero{ui, story};

private:
    void Frame();

    Run& m_run;
};

}  // namespace GAME::sample
