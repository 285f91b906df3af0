#pragma once

#include "host/Machine.h"
#include "host/Script.h"
#include "host/hero/Hero.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"

namespace GAME::sample {

class Run;

// All that a scene plays with, from the start of an engine to its end, and the loop that plays it.
class Stage {
public:
    explicit Stage(Run&);
    ~Stage();  // ends the game, which saves it

    // Runs frames until the script has ended. False: it ran out of time, which is a fault, or the run is out of frames.
    bool Play(const char* title, int seconds, Script);
    void PlayRemainingFrames();  // of a run that was told how many to play

    Machine machine;
    Narrator story;
    Interface ui{story};
    Hero hero{ui, story};

private:
    void Frame();

    Run& m_run;
};

}  // namespace GAME::sample
