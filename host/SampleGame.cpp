/*
 * Plays the game in one of three ways, alone, as a server or as a guest, and turns the outcome
 * into an exit code. Each way sets up a Stage, loads a world through BeginGame and links its
 * scenes with &&, so that the first failure skips the rest. Faults are gathered in the Run, which
 * the stages share. Playing alone uses two stages in turn, and hands a Portrait of the player from
 * the first to the second.
 */
#include "host/SampleGame.h"

#include "engine/core/Clock.h"
#include "engine/network/ConnectionManager.h"
#include "host/CharacterFile.h"
#include "host/Run.h"
#include "host/Stage.h"
#include "host/scenes/Portrait.h"
#include "host/scenes/Scenes.h"

namespace GAME::sample {
namespace {

constexpr char kWorldFile[] = "worlds/vale.world";
constexpr const wchar_t* kHeroNames[] = {L"Anna", L"Britta", L"Cordula", L"Dagny"};  // the first is the server's
constexpr int kPatienceSeconds = 30;  // for other machines; --help tells it

// CreateCharacter or LoadCharacter; null on a machine without a hero.
using MakePlayer = Player* (*)(const std::wstring& name);

bool BeginGame(Run& run, Machine& machine, const std::string& worldFile, MakePlayer makePlayer) {
    if (!machine.LoadWorld(worldFile)) {
        run.Fail("The world \"" + worldFile + "\" can't be read.");
        return false;
    }
    // The server has seat 0 and the host ids after it count up from 1; lower ids are raised to 0,
    // which keeps the index below valid. Seat 5 gets name 5 % 4 = 1, Britta, and in a network game
    // spawn point 1 + 5 % 2 = 2.
    const int seat = std::max(GetConnections().GetLocalHostID() - ConnectionManager::kServerHost, 0);
    Player* player = makePlayer ? makePlayer(kHeroNames[seat % std::size(kHeroNames)]) : nullptr;
    // Without a makePlayer, a null player is what was asked for; it is a fault only if the
    // function was given and returned nothing.
    if (makePlayer && !player) {
        run.Fail("There is no hero to play with.");
        return false;
    }
    machine.BeginGame(player, /*spawnPoint=*/gEngine->IsNetworkEnabled() ? 1 + seat % 2 : 0);
    return true;
}

std::optional<Portrait> PlayFirstDay(Run& run) {
    Stage stage(run);
    const bool isPlayed = BeginGame(run, stage.machine, kWorldFile, CreateCharacter) &&
                          stage.Play("The village", 60, PlayVillage(stage)) &&
                          stage.Play("The way", 60, PlayWay(stage)) && stage.Play("The pack", 300, PlayPack(stage)) &&
                          stage.Play("The boss", 300, PlayBoss(stage)) && stage.Play("Home", 120, PlayHome(stage));
    // The portrait is made before the stage is destroyed, so the player still exists here.
    return isPlayed ? std::optional(Portrait(GetPlayer())) : std::nullopt;
}

void PlayAlone(Run& run) {
    SetMachineTime(0);  // machine time now advances with the frames, so that the seed decides everything
    // The stage of the first day is destroyed when the call returns, which ends and saves that
    // game before the next stage is set up.
    if (const std::optional<Portrait> lastNight = PlayFirstDay(run)) {
        Stage stage(run);
        if (BeginGame(run, stage.machine, kWorldFile, LoadCharacter) &&
            stage.Play("The next day", 30, PlayNextDay(stage, *lastNight)))
            stage.PlayRemainingFrames();
    }
    // Reached after a failed scene too, so machine time doesn't stay tied to the frames.
    UseRealMachineTime();
}

void PlayAsServer(Run& run, const Endpoint& endpoint, bool dedicated) {
    Stage stage(run);
    if (!stage.machine.Serve(endpoint, dedicated, kWorldFile)) return run.Fail("The game can't be served.");
    // A dedicated server has no hero of its own: it loads the world without a player, and
    // "dedicated ||" passes over the fight to the scene that sees the guests off.
    if (BeginGame(run, stage.machine, kWorldFile, dedicated ? nullptr : CreateCharacter) &&
        stage.Play("The meeting", kPatienceSeconds, AwaitGuest(stage, endpoint)) &&
        (dedicated || stage.Play("The pack", 120, PlayTogether(stage))))
        stage.Play(dedicated ? "The guests" : "The parting", 180, SeeGuestsOff(stage));
}

void PlayAsGuest(Run& run, const Endpoint& endpoint) {
    Stage stage(run);
    // The guest learns from the server which world to load, so the meeting is played before
    // BeginGame, the reverse of the server's order.
    if (stage.Play("The meeting", kPatienceSeconds, CallServer(stage, endpoint)) && stage.ui.GetServerWorld() &&
        BeginGame(run, stage.machine, *stage.ui.GetServerWorld(), CreateCharacter))
        stage.Play("The pack", 120, PlayTogether(stage));
}

}  // namespace

int PlaySampleGame(const HostSettings& settings, std::ostream& out, std::ostream& errors) {
    Run run(settings, out, errors);
    if (const std::string fault = Engine::CheckFolders(run.GetEngineSettings()); !fault.empty()) {
        run.Fail(fault);
        return 1;
    }
    // If both serve and join are set, serve wins.
    if (settings.serve) {
        PlayAsServer(run, *settings.serve, settings.dedicated);
    } else if (settings.join) {
        PlayAsGuest(run, *settings.join);
    } else {
        PlayAlone(run);
    }
    run.PrintSummary();
    return run.HasFailed() ? 1 : 0;
}

}  // namespace GAME::sample
