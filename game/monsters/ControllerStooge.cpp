/*
 * Turns three moments in the life of a simple character into actions: it plays a spawn clip at the
 * start, uses its own first skill on itself when hit, and drops items when it dies. Actions go
 * through `HandleAction`, while the items are rolled here and created through the network
 * interface.
 */
#include "game/monsters/ControllerStooge.h"

#include <vector>

#include "engine/graphics/AnimationEvents.h"
#include "game/character/AnimationSet.h"
#include "game/character/actions/CharacterActions.h"
#include "game/core/GameEngine.h"
#include "game/items/ItemReplicaInfo.h"
#include "game/items/loot/LootLoader.h"
#include "game/items/loot/MiscItems.h"
#include "game/monsters/AmbientCharacter.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(ControllerStooge, ControllerCombat)

void ControllerStooge::InitialUpdate() {
    ControllerCombat::InitialUpdate();
    const Character* character = GetCharacter();
    // A character without a spawn clip keeps whatever the base class has started.
    if (!character || !character->CanPlayAnimation(AnimationSet_Type::Spawn)) return;
    HandleAction(new PlayAnimationAction(GetParentId(), AnimationSet_Type::Spawn, Name::noName, 1, false, 0));
}

// The action that plays the spawn animation doesn't end by itself.
void ControllerStooge::HandleEvent(const Name& event) {
    ControllerCombat::HandleEvent(event);
    const Character* character = event == kAnimationEnd ? GetCharacter() : nullptr;
    // The action state is checked so that the end of another clip, such as that of an attack,
    // doesn't cut its action short.
    if (character && character->GetActionState() == ActionState::PlayAnimation)
        HandleAction(new IdleAction(GetParentId()));
}

void ControllerStooge::UnderAttack(unsigned) {
    const auto* character = DynamicCast<AmbientCharacter>(GetCharacter());
    if (!character) return;
    const unsigned id = character->GetObjectId();
    const unsigned reference = character->GetSkillManager().GetSkillReferenceNumber(character->GetSkillId1());
    const unsigned seed = gGameEngine->GetRandomGen().GenerateSeed();
    // The character is both the user and the target, so the attacker plays no part. The skill is
    // passed by its reference number, not by its object id.
    HandleAction(new AttackAction(id, id, character->GetCoords(), reference, seed, {}));
}

void ControllerStooge::CharacterIsDead() { CreateDropMiscItems(GetCharacter()); }

void ControllerStooge::CreateDropMiscItems(const Character* character) {
    if (!character) return;
    PlayerInfo players;
    gGameEngine->GetPlayerInfo(players);
    LootLoader loader;
    // The loot depends on the character's level and on the average level of the players, so the
    // player info is fetched first.
    loader.SetLevel(character->GetCharLevel(), players.averagePlayerLevel);
    std::vector<ItemReplicaInfo> items;
    RollMiscItems(character->GetObjectName(), loader, items);

    WorldCoords place = character->GetCoords();
    // Shifted by way of the centre of mass, once for all items, so that they appear at the same
    // place.
    place.Translation(place.TransformPoint(character->GetCenterOfMass()));
    for (const ItemReplicaInfo& item : items) gGameEngine->GetNetworkInterface()->CreateItem(0, place, item, nullptr);
}

}  // namespace GAME
