#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/core/Footprint.h"
#include "engine/physics/PhysicsUtil.h"
#include "game/character/AnimationSet.h"
#include "game/character/AuraManager.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterFxPaks.h"
#include "game/character/CharacterHookPack.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/DeathHandlers.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/character/GarmentManager.h"
#include "game/character/SpecialCharHandler.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/combat/CombatManager.h"
#include "game/effects/PFxManager.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/InterfaceSound.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/SlotManager.h"
#include "game/items/RandomizerWeightModifiers.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/quests/Conversation.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/spawning/DeathSpawnPool.h"

namespace GAME {

// The sounds of a character's record.
struct CharacterSounds {
    InterfaceSound impact, stun, criticalHit, unarmedHit, swipe, running, lowHealth;
};

// The target, or target point, and the skill of a character's attack.
struct AimedAttack {
    unsigned targetId = 0;
    WorldVec3 position;
    unsigned skillId = 0;
};

// The action that a character was performing when it was saved or replicated, kept until it is resumed.
struct InitialState {
    ActionState action = ActionState::Unknown;
    WorldVec3 destination;
    float speed = 1;
    AnimationSet_Type animation{};
    AimedAttack attack;
};

// The strongest damage of the running attack, which decides the hit effect shown.
struct HitEffect {
    bool isArmed = false;
    CombatAttributeType type{};
    float amount = 0;
};

// The parts of a character, in construction order. `Character` holds references to the parts that other classes ask
// for; the rest are private to its own code.
struct CharacterParts {
    static constexpr int kNumHandStates = 9;

    explicit CharacterParts(Character& character)
        : bio(character),
          movement(character),
          effects(character),
          deathHandlers(character),
          fxPaks(character),
          attackSlots(character),
          defenseSlots(character) {}

    Footprint footprint;  // the memory to prefetch for its update
    CharacterActionHandler actionHandler;
    FactionPack factionPack;
    PlayStats playStats;
    CombatManager combatManager;
    SkillManager skillManager;
    CharacterBio bio;  // from here to the pet pens: small parts that are read every frame
    ExperienceLevelControl experience;
    CharacterMovementManager movement;
    PFxManager effects;
    AuraManager auras;
    DeathHandlerList deathHandlers;
    PetPen petPen, questPetPen;
    CharacterFxPaks fxPaks;
    GarmentManager garments;
    AnimationSoundTable animationSounds;
    CharacterHookPack hooks;
    Inventory inventory;
    SlotManager attackSlots, defenseSlots;

    std::array<std::unique_ptr<AnimationSet>, kNumHandStates> animationSets;
    std::unique_ptr<Conversation> conversation;
    std::unique_ptr<DeathSpawnPool> deathSpawnPool;
    std::vector<std::unique_ptr<SpecialCharHandler>> specialHandlers;

    CharacterSounds sounds;
    std::vector<SoundPak*> netSounds;  // indexed by the number that commands carry; not owned
    HitEffect hitEffect;

    unsigned autocastForOwner = 0;  // a pet's skill that its owner has set to auto-cast

    AimedAttack attackTarget;
    InitialState initialState;
    float moveShare = 0;      // speed of the present move, as a share of the run speed
    float moveClipSpeed = 1;  // above 0: run speed at which the move's animation was started
    PhysicsMotion ragdoll{.type = 0};

    RandomizerWeightModifiers lootWeightModifiers;
    bool hasNotableLoot = false;

    int punctuationMs = 0;  // until the overhead icon is next refreshed
    Conversation::Punctuation punctuation = Conversation::Punctuation::None;
};

}  // namespace GAME
