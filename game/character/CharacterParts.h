#pragma once

#include <array>
#include <memory>
#include <vector>

#include "game/character/AnimationSet.h"
#include "game/character/AuraManager.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterHookPack.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/DeathHandlers.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/character/GarmentManager.h"
#include "game/character/SpecialCharHandler.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/SlotManager.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/actions/CharacterActionHandler.h"
#include "game/quests/Conversation.h"
#include "game/quests/FactionPack.h"
#include "game/skills/SkillManager.h"
#include "game/skills/attacks/PFxManager.h"
#include "game/world/DeathSpawnPool.h"

namespace GAME {

// What a character consists of, in the order in which it is made.
struct CharacterParts {
    static constexpr int kNumHandStates = 9;

    explicit CharacterParts(Character& character)
        : movement(character),
          effects(character),
          deathHandlers(character),
          attackSlots(character),
          defenseSlots(character) {}

    CharacterActionHandler actionHandler;
    FactionPack factionPack;
    PlayStats playStats;
    CombatManager combatManager;
    SkillManager skillManager;
    CharacterBio bio;
    ExperienceLevelControl experience;
    CharacterMovementManager movement;
    PFxManager effects;
    AuraManager auras;
    GarmentManager garments;
    AnimationSoundTable animationSounds;
    CharacterHookPack hooks;
    DeathHandlerList deathHandlers;
    Inventory inventory;
    PetPen petPen, questPetPen;
    SlotManager attackSlots, defenseSlots;

    std::array<std::unique_ptr<AnimationSet>, kNumHandStates> animationSets;
    std::unique_ptr<Conversation> conversation;
    std::unique_ptr<DeathSpawnPool> deathSpawnPool;
    std::vector<std::unique_ptr<SpecialCharHandler>> specialHandlers;
};

}  // namespace GAME
