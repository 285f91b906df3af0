#include "host/Stage.h"

#include "engine/core/Clock.h"
#include "engine/data/LocalizationManager.h"
#include "host/Run.h"

namespace GAME::sample {

Stage::Stage(Run& run) : machine(run.GetEngineSettings()), story(run.GetOut()), m_run(run) {
    LocalizationManager::Instance().SetLogMissingTexts(true);
}

Stage::~Stage() {
    m_run.NoteEndOfGame();
    machine.EndGame();
}

bool Stage::Play(const char* title, int seconds, Script script) {
    const int end = GetGameTime() + seconds * 1000;
    story.BeginScene(title);
    while (!script.Advance()) {
        if (!m_run.HasFramesLeft()) return false;
        if (GetGameTime() >= end || ui.HasLostGame()) {
            const std::string why = ui.HasLostGame() ? "has lost its server: " + *ui.GetServerLoss()
                                                     : "has not ended within " + std::to_string(seconds) +
                                                           " s: it waits for " + script.GetGoal() + ".";
            m_run.Fail("The scene \"" + std::string(title) + "\" " + why);
            return false;
        }
        Frame();
    }
    story.Update();  // the results of the last click belong to this scene
    return true;
}

void Stage::PlayRemainingFrames() {
    while (m_run.GetSettings().frames != 0 && m_run.HasFramesLeft()) Frame();
}

// Called once the scene has given its input: advances the game by one step, then shows the results.
void Stage::Frame() {
    m_run.BeginFrame();
    machine.Frame(m_run.GetSettings().step);
    story.Update();
    ui.Update();
    m_run.EndFrame();
}

}  // namespace GAME::sample
