-- Runs once when the game starts. Functions defined here can be named by records and quests.

local visits = 0

function greetAtGap()
    visits = visits + 1
    print("Somebody comes through the gap in the wall: visit " .. visits .. ".")
end
