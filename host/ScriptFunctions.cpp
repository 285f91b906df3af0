#include "host/ScriptFunctions.h"

#include <lua.hpp>

#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/UniqueIdMap.h"
#include "game/core/GameEngine.h"
#include "game/world/FixedDoor.h"
#include "game/world/Travel.h"

namespace GAME::sample {
namespace {

// game.notify(tag) shows a text to the local player.
int Notify(lua_State* lua) {
    const char* tag = luaL_checkstring(lua, 1);
    gGameEngine->AddUINotification(UINotification::kNotice, LocalizationManager::Instance().Localize(tag),
                                   /*replace=*/false);
    return 0;
}

// game.openLinkedDoors(objectId) opens the doors that share a group of the world file with the object.
int OpenLinkedDoors(lua_State* lua) {
    const auto* object = ObjectManager::GetObject<Entity>(static_cast<unsigned>(luaL_checkinteger(lua, 1)));
    if (!object) return luaL_argerror(lua, 1, "no such object");
    for (const LinkedGroup& group : GetGroupsOf(*object)) {
        for (const UniqueId& member : group.members) {
            const auto* door = DynamicCast<FixedDoor>(UniqueIdMap::Get()->GetEntity(member));
            if (door && door->IsClosed()) gGameEngine->QuestCommandOpenDoor(door->GetObjectId(), /*open=*/true);
        }
    }
    return 0;
}

}  // namespace

void RegisterScriptFunctions(lua_State* lua) {
    constexpr luaL_Reg kFunctions[] = {{"notify", Notify}, {"openLinkedDoors", OpenLinkedDoors}, {}};
    luaL_register(lua, "game", kFunctions);
    lua_pop(lua, 1);
}

}  // namespace GAME::sample
