// Makes a monster by its class name, which works only where the library's classes have registered themselves.

#include "engine/core/Engine.h"
#include "engine/objects/ObjectManager.h"
#include "game/monsters/Monster.h"

int main() {
    GAME::Engine engine({.dataFolder = ""});
    GAME::Monster* monster = GAME::ObjectManager::CreateObject<GAME::Monster>("Monster");
    GAME::ObjectManager::DestroyObject(monster);
    return monster ? 0 : 1;
}
