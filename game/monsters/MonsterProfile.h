#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/data/LoadTable.h"

namespace GAME {

enum class MonsterClassification : int;

// Something that a monster leaves for every member of the party.
struct PerPlayerItemDrop {
    std::string itemName;
    int chance = 0;  // 0 to 100
};

// The lowest and the highest speed, in percent of a monster's own, as the game-engine record names them.
struct SpeedCapKeys {
    RecordKey min, max;
};

// The values that a record gives to all its monsters, in addition to `CharacterProfile`. Its monsters share them.
// Chances are percent, times milliseconds.
struct MonsterProfile {
    explicit MonsterProfile(const LoadTable&);
    static const MonsterProfile& Get(const LoadTable&);
    static const MonsterProfile& GetDefault();  // for a monster that wasn't loaded

    MonsterClassification classification;
    std::string icon;  // record of the overhead icon
    const SpeedCapKeys& runSpeedCap;
    const SpeedCapKeys& spellCastSpeedCap;
    const SpeedCapKeys& attackSpeedCap;

    unsigned alertSoundChance, alertAnimChance, rallySoundChance, rallyAnimChance;
    unsigned rampageSoundChance, fleeSoundChance, fleeAnimChance, waitingAnimChance;
    int rampageSoundDelay, waitingAnimDelay;
    float minAmbientMs, maxAmbientMs;  // between two ambient sounds; 0: none is heard
    std::string music;                 // record of the boss music
    float musicRadiusSquared;

    bool showStatusWidget;  // while it is a pet
    std::string statusIcon, statusIconRed;
    float deathFromEnemyRange, deathFromEnemyDelay;  // metres, seconds: an enemy that close kills it
    std::vector<std::string> meshes, baseTextures, bumpTextures;
    std::vector<PerPlayerItemDrop> perPlayerDrops;
    int lifetime;  // 0: unlimited
    std::string treasureProxy;
    int ambushDissolveTime;
    std::string ambushDissolveTexture;
    bool dropsItems, givesExperience;
    int healthGainOnKill;  // percent of its life
    unsigned healthGainOnKillDifficulty;
};

}  // namespace GAME
