#pragma once

#include <map>
#include <string>

#include "engine/core/Engine.h"
#include "host/HostSettings.h"

namespace GAME {
class Player;
}

namespace GAME::sample {

// The engine and the game library on this computer: starts them, runs their games frame by frame and shuts them down,
// all in the required order. Only one exists at a time.
class Machine {
public:
    explicit Machine(const EngineSettings&);
    ~Machine();

    // Call before the world is loaded, since the role decides what it is filled with. Without either call: single
    // player.
    bool Serve(const Endpoint&, bool dedicated, const std::string& worldFile);
    bool Join(const Endpoint&);  // asynchronous: ends in the interface's ServerJoined or ServerLost

    // A game begins with these two. The player is made between them; a dedicated server has none.
    bool LoadWorld(const std::string& worldFile);
    void BeginGame(Player*, int spawnPoint);

    void Frame(int elapsedMs);
    void EndGame();  // saves; harmless without a game

private:
    void UnloadForsakenLevels();

    Engine m_engine;
    std::map<unsigned, int> m_lastNeeded;  // game time at which a player was last near, by region
};

}  // namespace GAME::sample
