// The smallest whole host: a player kills a monster, is saved and is loaded. docs/hosting.md explains it.
//
//     smallest_host DATA_FOLDER SAVE_FOLDER

#include <cstdio>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/SaveManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/core/saves/SavePaths.h"
#include "game/monsters/Monster.h"
#include "game/network/GameSession.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2Repository.h"

using namespace GAME;

namespace {

// Saving and loading share this path. The name is simply appended, so the folder must end in a
// separator.
std::string GetSavePath() { return GetSaveFolder() + "hero.character"; }

// The game engine calls this through the base class, so the override can stay private.
class Interface : public GameUIInterface {
    void SaveGame() override {
        const Player* player = gGameEngine->GetMainPlayer();
        // Without a main player nothing is written, and an earlier save stays as it is.
        if (!player) return;
        CheckedWriter writer;
        // The header goes first, because ReadSave reads the two parts in this order from one
        // stream.
        player->WriteNewFormatHeader(writer);
        player->SaveNewFormatData(writer);
        gEngine->GetSaveManager()->Write(GetSavePath(), writer.GetData());
    }
};

// Stops at the first part that can't be read. The player may then be half filled, so the caller
// must discard it, as BeginGame does.
bool ReadSave(Player& player) {
    CheckedReader reader;
    std::wstring name;
    std::string classTag;
    unsigned level = 0;
    bool isMale = false, isHardcore = false;
    if (!reader.Open(GetSavePath())) return false;
    if (!Player::ReadNewFormatHeader(reader, name, isMale, classTag, level, isHardcore)) return false;
    player.SetPlayerName(name);  // only the header has these two; quest progress is found by the name
    player.SetIsHardcore(isHardcore);
    return player.LoadNewFormatData(reader);
}

enum class Hero { New, Saved };

// Returns the player in a running game, or null if the world, the hero's record or the save can't
// be loaded.
Player* BeginGame(Hero hero) {
    World& world = *gEngine->GetWorld();
    if (!world.Load("worlds/vale.world")) return nullptr;
    Singleton<Quest2Repository>::Get()->Load();

    auto* player = ObjectManager::CreateObjectFromFile<Player>("records/creatures/hero.dbr");
    if (!player) return nullptr;
    player->SetIsControllingCharacter(true);  // gives it a ControllerPlayer, which holds the bags
    // New or saved, the hero is filled before it enters the world, so the session receives a
    // finished character.
    if (hero == Hero::New) {
        player->SetPlayerName(L"Anna");
        player->GiveInitialEquipment();
    } else if (!ReadSave(*player)) {
        ObjectManager::DestroyObject(player);
        return nullptr;
    }

    // The player needs its place in the world first: the levels to load are chosen by its region.
    world.AddEntity(player, world.GetPlayerSpawnPoint(0), /*preload=*/true);
    gGameEngine->GetSession()->EnterGame(*player);
    player->SetHasBeenInGame(true);  // or its save doesn't note the difficulty
    world.LoadLevelsAround(player->GetRegion());
    gGameEngine->EnableGameEngine();
    gEngine->StartGame();
    return player;
}

// Saves, then takes down what BeginGame set up, so that BeginGame can run again in the same
// process. Pointers to the player are dead afterwards.
void EndGame() {
    // Read before ExitPlayingMode, so that destroying the player doesn't depend on what the game
    // engine still knows by then.
    const unsigned playerId = gGameEngine->GetPlayerId();
    {
        // The inner block ends the batch before the player is destroyed.
        const SaveBatch batch(*gEngine->GetSaveManager());  // character and shared stash change together
        gGameEngine->AutoSave();                            // calls SaveGame
        gGameEngine->ExitPlayingMode();
    }
    ObjectManager::DestroyObject(playerId);
    gEngine->GetWorld()->Unload();
    Singleton<Quest2Repository>::Get()->Reset();
}

// Acts like a primary mouse click on the foe. The player must already have its ControllerPlayer,
// since the result is used unchecked.
void ClickOnFoe(Player& player, const Monster& foe) {
    auto& controller = *player.GetControllerAs<ControllerPlayer>();
    unsigned targetId = foe.GetObjectId();
    controller.SetCombatEnemy(targetId);
    controller.HandleActionFromMouse(/*moveOnly=*/false, /*primary=*/true, /*standStill=*/false, /*second=*/false,
                                     foe.GetCoords(), targetId);
}

// Reports no result: if the wolf can't be created or survives, Play notices by the missing
// experience.
void KillWolf(Player& player) {
    auto* wolf = ObjectManager::CreateObjectFromFile<Monster>("records/creatures/monsters/moorwolf.dbr");
    if (!wolf) return;
    const unsigned wolfId = wolf->GetObjectId();  // ids outlast frames, pointers may not
    WorldVec3 place = player.GetCoords();
    place.Translate({5, 0, 0});
    gEngine->GetWorld()->AddEntity(wolf, place, /*preload=*/true);

    // 2000 frames of 16 ms are 32 seconds of game time. The loop runs to its end even when the
    // wolf dies early.
    for (int frame = 0; frame < 2000; ++frame) {
        gEngine->Update(/*elapsedMs=*/16);
        // Looked up again after each update, which may have freed the wolf; the result is then
        // null.
        const auto* foe = ObjectManager::GetObject<Monster>(wolfId);
        // A new click waits until the last one has been carried out, so that walking or a swing
        // isn't started afresh every frame.
        const bool isFree = !player.IsMoving() && player.GetActionState() != ActionState::Attack;
        if (foe && foe->IsAlive() && isFree) ClickOnFoe(player, *foe);
    }
}

bool Play() {
    Player* player = BeginGame(Hero::New);
    if (!player) return false;
    KillWolf(*player);
    // Must be read before EndGame, which destroys the player.
    const unsigned earned = player->GetExperiencePoints();
    EndGame();

    player = BeginGame(Hero::Saved);
    if (!player) return false;
    const unsigned loaded = player->GetExperiencePoints();
    EndGame();

    std::printf("%u experience earned, %u loaded\n", earned, loaded);
    // Without the first test, a fight that earned nothing would pass as 0 == 0.
    return earned > 0 && loaded == earned;
}

// Prints only levels from kLogFailure to kLogScript. The text is copied because a string_view need
// not end in a zero, which %s requires.
void PrintFault(int level, std::string_view text) {
    if (level >= kLogFailure && level <= kLogScript) std::fprintf(stderr, "%s\n", std::string(text).c_str());
}

}  // namespace

// Exit code 2 means wrong arguments, 1 an unusable folder or a failed run, 0 success. The count of
// 3 includes the program's own name.
int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("Usage: smallest_host DATA_FOLDER SAVE_FOLDER\n", stderr);
        return 2;
    }
    const std::string dataFolder = arguments[1], saveFolder = arguments[2];

    const EngineSettings settings{.dataFolder = dataFolder, .userFolder = saveFolder, .logListener = PrintFault};
    if (const std::string fault = Engine::CheckFolders(settings); !fault.empty()) {
        std::fprintf(stderr, "%s\n", fault.c_str());
        return 1;
    }
    // Declared before the game objects are made and destroyed at the end of main, after
    // ShutdownObjects.
    Engine engine(settings);
    InitializeObjects();  // makes gGameEngine
    // Reads gGameEngine at each call, so it must stay set while the engine is being updated.
    engine.SetGameUpdate([](int elapsedMs) { gGameEngine->Update(elapsedMs); });
    // Only its address is handed over, so it has to live as long as the game engine may call it.
    Interface ui;
    gGameEngine->SetUI(&ui);
    engine.RunScript("scripts/main.lua");
    gGameEngine->PostLuaInitialize();

    const bool hasWorked = Play();

    // Runs after a failed Play as well, and before ShutdownObjects takes the game engine away.
    gGameEngine->PreLuaShutdown();
    ShutdownObjects();
    return hasWorked ? 0 : 1;
}
