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
#include "game/combat/CombatManager.h"
#include "game/effects/PFxManager.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/SlotManager.h"
#include "game/items/RandomizerWeightModifiers.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/actions/CharacterActionHandler.h"
#include "game/quests/Conversation.h"
#include "game/quests/FactionPack.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/spawning/DeathSpawnPool.h"

namespace GAME {

// The sounds of a character's record; null where it names none. The character destroys them.
struct CharacterSounds {
    SoundPak* impact = nullptr;
    SoundPak* stun = nullptr;
    SoundPak* criticalHit = nullptr;
    SoundPak* unarmedHit = nullptr;
    SoundPak* swipe = nullptr;
    SoundPak* running = nullptr;
    SoundPak* lowHealth = nullptr;

    std::array<SoundPak*, 7> GetAll() const {
        return {impact, stun, criticalHit, unarmedHit, swipe, running, lowHealth};
    }
};

// Whom a character attacks, or where, and with what.
struct AimedAttack {
    unsigned targetId = 0;
    WorldVec3 position;
    unsigned skillId = 0;
};

// What a character was about when it was saved or sent, until it takes it up again.
struct InitialState {
    ActionState action = ActionState::Unknown;
    WorldVec3 destination;
    float speed = 1;
    AnimationSet_Type animation{};
    AimedAttack attack;
};

// The strongest blow of the running attack, whose effect shows.
struct HitEffect {
    bool isArmed = false;
    CombatAttributeType type{};
    float amount = 0;
};

// What a character consists of, in the order in which it is made. `Character` has references to the parts that others
// ask for; everything else only its own code knows.
struct CharacterParts {
    static constexpr int kNumHandStates = 9;

    explicit CharacterParts(Character& character)
        : movement(character),
          effects(character),
          deathHandlers(character),
          fxPaks(character),
          attackSlots(character),
          defenseSlots(character) {}

    Footprint footprint;  // of its turn
    CharacterActionHandler actionHandler;
    FactionPack factionPack;
    PlayStats playStats;
    CombatManager combatManager;
    SkillManager skillManager;
    CharacterBio bio;  // from here to the pens stand the small parts that every frame looks at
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
    std::vector<SoundPak*> netSounds;  // by the number that commands carry; others own them
    HitEffect hitEffect;

    unsigned autocastForOwner = 0;  // skill of a pet that casts itself because the owner chose so

    AimedAttack attackTarget;
    InitialState initialState;
    float moveShare = 0;      // speed of the present move, as a share of the run speed
    float moveClipSpeed = 0;  // run speed at which its clip was started
    PhysicsMotion ragdoll{.type = 0};

    RandomizerWeightModifiers lootWeightModifiers;
    bool hasNotableLoot = false;

    int punctuationMs = 0;  // until the icon overhead is looked at again
    Conversation::Punctuation punctuation = Conversation::Punctuation::None;
};

}  // namespace GAME
