/*
 * Answers who is friend or foe of whom, first by players and then by factions. Questions about two
 * characters are led back to the players behind them by following their leaders; if the game is
 * PvP and both have one, the party decides, otherwise the faction packs do. The optional results
 * carry this choice: an empty one means that the factions are to be asked. CharacterIsLeaving must
 * be told of departing characters, since the search for the player falls back on what it has
 * recorded.
 */
#include "game/factions/FactionManager.h"

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"

namespace GAME {
namespace {

// A hiding character is judged by the Invisible faction, whatever its own pack says.
FactionType GetVisibleFaction(const Character& character) {
    return character.IsHiding() ? FactionManager::InvisibleFaction() : character.GetFactionPack().GetFaction();
}

// True if `a` is a converted monster and fights for another player than `b`.
bool IsConvertedByOther(const Character& a, const Character& b) {
    return !a.IsHiding() && a.GetFactionPack().GetFaction() == FactionType::Player &&
           a.GetOriginalFaction() != FactionType::Player && a.GetLeader() != b.GetObjectId();
}

bool IsPlayerOrPet(const Character& character) {
    return DynamicCast<Pet>(&character) || DynamicCast<Player>(&character);
}

// Calls `change` with the main player's pack and the faction of that name, if both exist.
void ChangeMainPlayer(const char* factionName, auto change) {
    Player* player = gGameEngine->GetMainPlayer();
    const FactionType faction = FactionPack::GetFactionFromString(factionName);
    if (player && HasStanding(faction)) change(player->GetFactionPack(), faction);
}

}  // namespace

bool FactionManager::IsFriend(unsigned idA, unsigned idB) const {
    // Equal ids are settled before any lookup, so this holds even for a character that no longer
    // exists.
    if (idA == idB) return true;
    return IsFriend(ObjectManager::GetObject<Character>(idA), ObjectManager::GetObject<Character>(idB));
}

bool FactionManager::IsFriend(const Character* a, const Character* b) const {
    // A missing character is neither friend nor foe: IsFoe returns false here too.
    if (!a || !b) return false;
    if (const std::optional<bool> areAllies = AreAllies(GetPvpPlayer(a->GetObjectId()), *b)) return *areAllies;
    return IsFriend(a->GetFactionPack(), GetVisibleFaction(*b), b->GetFactionPack());
}

bool FactionManager::IsFoe(unsigned idA, unsigned idB, bool useOriginal) const {
    if (idA == idB) return false;
    return IsFoe(ObjectManager::GetObject<Character>(idA), ObjectManager::GetObject<Character>(idB), useOriginal);
}

bool FactionManager::IsFoe(const Character* a, const Character* b, bool useOriginal) const {
    if (!a || !b) return false;
    if (const std::optional<bool> areAllies = AreAllies(*a, *b, useOriginal)) return !*areAllies;
    // The standing is then taken from b's original pack as well, so that faction and values belong
    // together.
    if (useOriginal) return IsFoe(a->GetFactionPack(), b->GetOriginalFaction(), b->GetOriginalFactionPack());
    return IsFoe(a->GetFactionPack(), GetVisibleFaction(*b), b->GetFactionPack());
}

// Query tags don't reflect parties, so in a PvP game players and pets search without them.
void FactionManager::GetPossibleFoes(std::vector<Entity*>& out, const Character& character, Region* region,
                                     const Sphere& sphere) {
    // The faction test also catches converted monsters, which are neither Pet nor Player.
    const bool isOfPlayer = character.GetFactionPack().GetFaction() == FactionType::Player ||
                            DynamicCast<Pet>(&character) || DynamicCast<Player>(&character);
    if (isOfPlayer && gEngine->GetGameInfo()->GetJoinedGameIsPvP()) return GetEntitiesInSphere(out, region, sphere);
    gEngine->GetWorld()->GetTaggedEntitiesInSphere(out, region, sphere, character.GetFactionPack().GetFoeTags());
}

// --- Players and who fights for them ---------------------------------------------------------------------------------

unsigned FactionManager::GetPlayerBehind(unsigned characterId) const {
    constexpr int kMaxLeaders = 8;  // ends the search when two characters lead each other
    // Eight characters are looked at, the first included. A pet led by a pet led by a player is
    // settled in the third round.
    for (int i = 0; i < kMaxLeaders && characterId != 0; ++i) {
        const auto* character = ObjectManager::GetObject<Character>(characterId);
        if (!character) {
            // A client may see a pet whose player is too far away to be seen.
            if (gGameEngine->GetPlayerManagerClient()->IsPlayerInList(characterId)) return characterId;
            const auto gone = m_gone.find(characterId);
            // The recorded value is already the player, so no further steps are needed.
            return gone != m_gone.end() ? gone->second : 0;
        }
        if (DynamicCast<Player>(character)) return characterId;
        characterId = character->GetLeader();
    }
    return 0;
}

unsigned FactionManager::GetResponsible(unsigned characterId) const {
    const unsigned playerId = GetPlayerBehind(characterId);
    return playerId != 0 ? playerId : characterId;
}

void FactionManager::CharacterIsLeaving(const Character& character) {
    constexpr size_t kMaxGone = 10'000;
    const unsigned id = character.GetObjectId();  // the object manager no longer finds it
    // The search therefore starts at the leader; a player is recorded as its own.
    const unsigned playerId = DynamicCast<Player>(&character) ? id : GetPlayerBehind(character.GetLeader());
    if (playerId == 0) {
        m_gone.erase(id);  // the entry is left from a time when it was charmed
        return;
    }
    if (m_gone.size() == kMaxGone) m_gone.clear();  // nearly all of them are out of date
    m_gone[id] = playerId;
}

unsigned FactionManager::GetPvpPlayer(unsigned characterId) const {
    if (!gEngine->GetGameInfo()->GetJoinedGameIsPvP()) return 0;
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    // A quest pet is left to the factions even if a player leads it. A character that does not
    // exist passes on, as GetPlayerBehind may still know its player.
    return character && character->IsQuestPet() ? 0 : GetPlayerBehind(characterId);
}

std::optional<bool> FactionManager::AreAllies(unsigned pvpPlayer, const Character& other) const {
    const unsigned otherPlayer = pvpPlayer != 0 ? GetPvpPlayer(other.GetObjectId()) : 0;
    if (otherPlayer == 0) return {};
    return gGameEngine->GetPartyManager()->AreInPartyTogether(pvpPlayer, otherPlayer);
}

std::optional<bool> FactionManager::AreAllies(const Character& a, const Character& b, bool useOriginal) const {
    // The party must not speak for a converted monster here, since the caller asks about its
    // faction before the conversion.
    const bool isConverted = !IsPlayerOrPet(b) && b.GetOriginalFaction() != FactionType::Player;
    if (useOriginal && isConverted) return {};
    return AreAllies(GetPvpPlayer(a.GetObjectId()), b);
}

// Both pointers must be valid. The ids come back either both set or both 0, so a caller never sees
// half a pair.
bool FactionManager::GetPvpIds(const Character* a, const Character* b, unsigned& idA, unsigned& idB) {
    const FactionManager& manager = *gGameEngine->GetFactionManager();
    // Only `a` may be a converted monster; `b` must be a player or a pet.
    const bool isAmongPlayers = IsPlayerOrPet(*b) && (IsPlayerOrPet(*a) || IsConvertedByOther(*a, *b));
    idA = isAmongPlayers ? manager.GetPvpPlayer(a->GetObjectId()) : 0;
    idB = idA != 0 ? manager.GetPvpPlayer(b->GetObjectId()) : 0;
    if (idB == 0) idA = 0;
    return idB != 0;
}

// --- For the host ----------------------------------------------------------------------------------------------------

void FactionManager::SetFactionValue(const char* name, int value) {
    ChangeMainPlayer(
        name, [&](FactionPack& pack, FactionType faction) { pack.SetValue(faction, static_cast<float>(value)); });
}

void FactionManager::GiveFactionValue(const char* name, int amount) {
    ChangeMainPlayer(name, [&](FactionPack& pack, FactionType faction) {
        // Unlike SetFactionValue, this goes through the pack's checks for gains and its boosts;
        // false leaves out the message.
        pack.AdjustValue(faction, static_cast<float>(amount), false);
    });
}

void FactionManager::UnlockFaction(const char* name) {
    ChangeMainPlayer(name, [](FactionPack& pack, FactionType faction) { pack.UnlockFaction(faction); });
}

}  // namespace GAME
