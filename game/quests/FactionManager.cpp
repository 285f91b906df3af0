/*
 * Answers whether two characters are friends or foes, and changes the main player's standing with
 * a faction. Both questions take the same path: ids become objects, GetPvpIds decides whether
 * parties count, and otherwise the faction packs are compared. GetPossibleFoes is a coarse search
 * beforehand, whose results still need IsFoe.
 */
#include "game/quests/FactionManager.h"

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/PartyManager.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

FactionType GetVisibleFaction(const Character& character) {
    // A character in hiding is judged as a member of the invisible faction, whatever its pack
    // says.
    return character.IsHiding() ? FactionManager::InvisibleFaction() : character.GetFactionPack().GetFaction();
}

// A monster that fights for a player, though its faction was another.
bool IsLedByOther(const Character& a, const Character& b) {
    // Applies only while the leader is someone other than b, so towards its own leader such a
    // monster is still judged by faction.
    return !a.IsHiding() && a.GetFactionPack().GetFaction() == FactionType::Player &&
           a.GetOriginalFaction() != FactionType::Player && a.GetLeader() != b.GetObjectId();
}

unsigned GetPvpId(const Character& character) {
    // A pet stands for its leader, so that the leader's party decides for it too.
    return DynamicCast<Pet>(&character) ? character.GetLeader() : character.GetObjectId();
}

// Calls `change` with the main player's pack and the faction of that name; nothing without either.
template <class Change>
void ChangeMainPlayer(const char* factionName, Change change) {
    Player* player = gGameEngine->GetMainPlayer();
    const FactionType faction = FactionPack::GetFactionFromString(factionName);
    if (player && HasStanding(faction)) change(player->GetFactionPack(), faction);
}

}  // namespace

bool FactionManager::IsFriend(unsigned idA, unsigned idB) const {
    // Settled before the lookup, so an id is its own friend even if no object has it.
    if (idA == idB) return true;
    return IsFriend(ObjectManager::GetObject<Character>(idA), ObjectManager::GetObject<Character>(idB));
}

bool FactionManager::IsFriend(const Character* a, const Character* b) const {
    // If either is missing, the two are neither friends nor foes, as IsFoe gives false as well.
    if (!a || !b) return false;
    unsigned idA, idB;
    // When parties decide, IsFriend and IsFoe are exact opposites: there is no neutral answer as
    // there can be between factions.
    if (GetPvpIds(a, b, idA, idB)) return gGameEngine->GetPartyManager()->AreInPartyTogether(idA, idB);
    return IsFriend(a->GetFactionPack(), GetVisibleFaction(*b), b->GetFactionPack());
}

bool FactionManager::IsFoe(unsigned idA, unsigned idB, bool useOriginal) const {
    if (idA == idB) return false;
    return IsFoe(ObjectManager::GetObject<Character>(idA), ObjectManager::GetObject<Character>(idB), useOriginal);
}

bool FactionManager::IsFoe(const Character* a, const Character* b, bool useOriginal) const {
    if (!a || !b) return false;
    unsigned idA, idB;
    if (GetPvpIds(a, b, idA, idB)) return !gGameEngine->GetPartyManager()->AreInPartyTogether(idA, idB);
    // Only b goes back to its original faction and pack; a keeps its current one. Hiding plays no
    // part here, unlike in the line below.
    if (useOriginal) return IsFoe(a->GetFactionPack(), b->GetOriginalFaction(), b->GetOriginalFactionPack());
    return IsFoe(a->GetFactionPack(), GetVisibleFaction(*b), b->GetFactionPack());
}

// Query tags don't reflect parties, so in a PvP game players and pets search without them.
void FactionManager::GetPossibleFoes(std::vector<Entity*>& out, const Character& character, Region* region,
                                     const Sphere& sphere) {
    const bool isOfPlayer = character.GetFactionPack().GetFaction() == FactionType::Player ||
                            DynamicCast<Pet>(&character) || DynamicCast<Player>(&character);
    // Without tags the search also returns friends and things that are no characters, so the
    // caller has to sort them out.
    if (isOfPlayer && gEngine->GetGameInfo()->GetJoinedGameIsPvP()) return GetEntitiesInSphere(out, region, sphere);
    gEngine->GetWorld()->GetTaggedEntitiesInSphere(out, region, sphere, character.GetFactionPack().GetFoeTags());
}

bool FactionManager::GetPvpIds(const Character* a, const Character* b, unsigned& idA, unsigned& idB) {
    // Cleared first, so that the ids are 0 rather than undefined whenever the result is false.
    idA = idB = 0;
    // Quest pets go by their factions even in a PvP game. Neither pointer may be null here;
    // IsFriend and IsFoe test them before the call.
    if (!gEngine->GetGameInfo()->GetJoinedGameIsPvP() || a->IsQuestPet() || b->IsQuestPet()) return false;
    const auto isPlayers = [](const Character* character) {
        return DynamicCast<Pet>(character) || DynamicCast<Player>(character);
    };
    // The two sides are not alike: b must be a player or a pet, while a may also be a monster that
    // another player leads. Swapping the arguments can change the result.
    if (!isPlayers(b) || !(isPlayers(a) || IsLedByOther(*a, *b))) return false;
    idA = GetPvpId(*a);
    idB = GetPvpId(*b);
    return true;
}

void FactionManager::SetFactionValue(const char* name, int value) {
    // Capturing by reference works because ChangeMainPlayer runs the lambda before it returns and
    // doesn't keep it.
    ChangeMainPlayer(
        name, [&](FactionPack& pack, FactionType faction) { pack.SetValue(faction, static_cast<float>(value)); });
}

void FactionManager::GiveFactionValue(const char* name, int amount) {
    ChangeMainPlayer(name, [&](FactionPack& pack, FactionType faction) {
        pack.AdjustValue(faction, static_cast<float>(amount), false);
    });
}

void FactionManager::UnlockFaction(const char* name) {
    ChangeMainPlayer(name, [](FactionPack& pack, FactionType faction) { pack.UnlockFaction(faction); });
}

}  // namespace GAME
