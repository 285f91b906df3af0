#pragma once

#include <cstdio>
#include <functional>
#include <memory>
#include <optional>
#include <sstream>
#include <string>
#include <vector>

#include "engine/network/Connection.h"
#include "game/core/GameUIInterface.h"
#include "tests/TestWorld.h"

namespace GAME {

class ControllerPlayer;
class GameInfo;
class Machine;
class Player;

// A game on several machines, in the world of `tests/network/MarchesGame.h`.
struct NetworkGame {
    int numClients = 1;
    int numLateClients = 0;  // those of them that come only with Machine::Admit
    bool dedicated = false;
    int maxPlayers = 4;
    std::string placements = "";                                  // further lines of the world file
    std::vector<std::pair<std::string, std::string>> files = {};  // further files of the data folder
    std::vector<std::pair<std::string, LoadTable>> records = {};  // further records, or others of the same names
    std::function<void(GameInfo&)> setUpGame = {};                // on the server
    std::function<void(Machine&, Player&)> setUpPlayer = {};      // what a save would bring; before it enters the game
    bool isPlayedTwice = true;                                    // to see that it goes the same way
};

// One machine of such a game, with the host program that it needs. Seat 1 is the server and the clients follow, so
// seats are host ids as long as nobody has left.
class Machine : public TestWorld, public GameUIInterface {
public:
    Machine(const NetworkGame&, int seat);
    ~Machine() override;

    int GetSeat() const { return m_seat; }
    bool Is(int seat) const { return m_seat == seat; }
    bool IsServer() const { return m_seat == 1; }

    // The host program's part.
    void Serve();  // on the loopback address; loads the world and enters it
    void EnterWorld(const std::string& worldFile);
    void LeaveGame();
    void ServerJoined(const std::string& worldFile) override { EnterWorld(worldFile); }
    void ServerLost(const std::string& reason) override { lossReason = reason; }
    void SaveGame() override {
        if (whenSaving) whenSaving();
    }
    void ShowInspection(const InspectHelperPacket&) override;
    void OpenConversation(unsigned speakerId, unsigned, Conversation*) override { conversations.push_back(speakerId); }
    bool IsInGame() const { return m_isInGame; }

    std::function<void()> whenSaving;
    std::optional<std::string> lossReason;
    std::vector<unsigned> inspectedPlayers, conversations;

    // Who is where. What isn't there ends the test.
    Player& GetPlayer() const;  // this machine's own
    ControllerPlayer& GetController() const;
    Player& PlayerOfHost(int host) const;
    template <class T>
    std::vector<T*> FindAll(const std::string& record) const {  // in the world, by id
        std::vector<T*> found;
        for (Entity* entity : FindEntities(record)) found.push_back(DynamicCast<T>(entity));
        return found;
    }
    template <class T>
    T& Find(const std::string& record) const {  // the only one in the world
        return *DynamicCast<T>(&FindOnlyEntity(record));
    }
    static WorldVec3 At(unsigned regionId, float x, float z);

    // What a player does with the mouse.
    void Click(const WorldVec3&);
    void Click(const Entity&);
    void Cast(const std::string& skill, const Entity& target);

    void Seconds(float seconds) { Frames(static_cast<int>(seconds * 1000 / kFrameMs)); }

    // These work under RunMachines only. All machines call Admit in the same frame, also those that haven't joined.
    void Admit(int seat);
    template <class T>
    void Agree(const std::string& what, const T& value) {  // all machines that tell it must tell the same
        std::ostringstream text;
        text << value;
        Report(what, text.str());
    }
    [[noreturn]] void KillProcess();

private:
    friend class MachineProcesses;

    std::vector<Entity*> FindEntities(const std::string& record) const;
    Entity& FindOnlyEntity(const std::string& record) const;
    void Report(const std::string& what, const std::string& value);
    void ReportEnd();

    NetworkGame m_game;
    int m_seat;
    bool m_isInGame = false;
    std::vector<std::unique_ptr<Connection>> m_connections;  // by seat, until they are attached
    std::FILE* m_report = nullptr;
};

using MachineBody = std::function<void(Machine&)>;

// `gEngine` exists once in a process, so each machine is one. They go frame by frame in lockstep, and the bodies begin
// when the clients have joined. The test fails when a machine fails, logs a failure that the body doesn't clear, or
// disagrees with another. The game is played twice, and has to go the same way both times, unless
// it says otherwise.
//
//     RunMachines({.numClients = 2}, [](Machine& machine) {
//         if (machine.Is(2)) machine.Click(machine.Find<Monster>("boar"));
//         machine.Seconds(3);
//         machine.Agree("life", machine.Find<Monster>("boar").GetCurrentLife());
//     });
void RunMachines(const NetworkGame&, const MachineBody& bodyOfAll);
void RunMachines(const MachineBody& server, const MachineBody& client);

}  // namespace GAME
