-- Runs once, before the world is loaded. Records, quests and conversations name the functions defined here.
-- The table `game` is the host's: see host/ScriptFunctions.cpp.

function pullGateLever(leverId, playerId)
    game.openLinkedDoors(leverId)
    return false  -- true would keep the lever from moving
end

function enterMoor(playerId)
    game.notify("tagMoorOmen")
end
