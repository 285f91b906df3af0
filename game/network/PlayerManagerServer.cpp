/*
 * Keeps the server's list of players, reports it to the clients, and shares out the rewards for
 * kills, finds and shrines. Ids and summaries lie in two vectors in the same order, so an index in
 * one fits the other, and whatever adds or removes a player must change both. Update sends
 * heartbeats and, less often, full summaries. A bonus passes through FindRewarded, which picks the
 * recipients, and is then worked out for each of them and sent separately; the formulas read their
 * inputs from members that ShareBonus sets first.
 */
#include "game/network/PlayerManagerServer.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/Formulas.h"
#include "game/inventory/EquipManager.h"
#include "game/items/Bonus.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/ServicesModules.h"
#include "game/player/Player.h"
#include "game/world/places/StaticShrine.h"

namespace GAME {
namespace {

constexpr const char* kRewardRecord = "records/game/playerrewardsharing.dbr";
constexpr int kServerHeartbeatMs = 1100;
// The full update is itself counted, as the counter restarts at 1 after it: three heartbeats
// follow and then the next update, so each fourth turn is a full one.
constexpr int kHeartbeatsBetweenUpdates = 4;
constexpr float kRewardMetres = 25;

int Multiply(int amount, float factor) { return ToInt(static_cast<float>(amount) * factor); }

// What another machine's player gives to those around it may cost that player something, but nobody else.
void RemoveLosses(Bonus& bonus) {
    // Takes the fields by reference and sets what isn't positive to 0: a gold amount of -50
    // becomes 0 and one of 30 stays. A field added to Bonus is left alone until it is listed here.
    const auto clear = [](auto&... amounts) { ((amounts = amounts > 0 ? amounts : 0), ...); };
    clear(bonus.bonusLifePoints, bonus.bonusLifePercent, bonus.bonusLifePercentSlow, bonus.bonusManaPoints,
          bonus.bonusManaPercent, bonus.bonusConstitutionPoints, bonus.bonusConstitutionPercent, bonus.bonusGoldPoints,
          bonus.bonusSkillPoints, bonus.bonusAttributePoints, bonus.bonusDevotionPoints, bonus.bonusExperiencePoints);
}

}  // namespace

PlayerManagerServer::PlayerManagerServer() { LoadEquations(); }

void PlayerManagerServer::LoadEquations() {
    const LoadTable& record = ObjectManager::GetLoadTable(kRewardRecord);
    constexpr const char* kFailure = "-=- Equation Load Failure: {name}";
    RequireFormula(record, "ActiveExperience", "nobody gains experience by killing");
    m_activeExperienceEquation =
        CompileFormula(record.GetString("ActiveExperience"), "activeExperienceEquation", kFailure);
    // An equation that ends up empty doesn't stop the sharing later: Share then hands the amount
    // through unchanged.
    m_passiveExperienceEquation =
        CompileFormula(record.GetString("PassiveExperience"), "passiveExperienceEquation", kFailure);
    m_activeGoldEquation = CompileFormula(record.GetString("ActiveGold"), "activeGoldEquation", kFailure);
    m_passiveGoldEquation = CompileFormula(record.GetString("PassiveGold"), "passiveGoldEquation", kFailure);
}

bool PlayerManagerServer::ResolveEquationVariable(const char* name, float& value) const {
    // Evaluating an equation comes back here for its variables, so the names must be spelt as in
    // the record's formulas, and the members hold whatever ShareBonus last set. The table is built
    // once and serves all instances.
    static const EquationVariables<PlayerManagerServer> kVariables{
        {"amountOfGold", &PlayerManagerServer::m_amountOfGold},
        {"amountOfExperience", &PlayerManagerServer::m_amountOfExperience},
        {"evaluatingPartyMemberCount", &PlayerManagerServer::m_evaluatingPartyMemberCount},
    };
    return kVariables.Resolve(*this, name, value);
}

// Null until a services module is set. HandleBonus, HandleFaction and HandleShrineReward then do
// nothing, while the methods that send lists and messages need the module in place.
GameEngineNetworkInterface* PlayerManagerServer::GetInterface() const {
    return m_serverServicesModule ? m_serverServicesModule->GetNetworkInterface() : nullptr;
}

// --- The list of players ---------------------------------------------------------------------------------------------

void PlayerManagerServer::Clear() {
    m_playerIds.clear();
    m_playerList.clear();
}

void PlayerManagerServer::Update(int elapsedMs) {
    m_heartbeatTimer += elapsedMs;
    if (m_heartbeatTimer <= kServerHeartbeatMs) return;
    m_heartbeatTimer = 0;
    if (m_heartbeatCount >= kHeartbeatsBetweenUpdates) {
        HandlePlayerUpdateOutbound();
        m_heartbeatCount = 1;
    } else {
        HandlePlayerHeartbeatOutbound();
        ++m_heartbeatCount;
    }
}

void PlayerManagerServer::HandlePlayerHeartbeatOutbound() {
    std::vector<PlayerNetHeartbeatInfo> heartbeats;
    for (const PlayerNetBasicInfo& info : m_playerList) heartbeats.push_back(info.heartbeat);
    GetInterface()->StoC_AllPlayersHeartbeat(heartbeats);
    const int party = static_cast<int>(gGameEngine->GetPlayerId());  // 0 on a dedicated server: nobody leads
    if (!gEngine->GetGameInfo()->GetAutoParty() || party == 0) return;
    // The host's player id doubles as the party id: if it is 17, everyone listed is put in party
    // 17. This is repeated on each heartbeat turn, so players who join later are taken in too.
    for (const unsigned playerId : m_playerIds) GetInterface()->AddPlayerToParty(playerId, party);
}

void PlayerManagerServer::HandlePlayerUpdateOutbound() {
    for (PlayerNetBasicInfo& info : m_playerList) {
        const Player* player = ObjectManager::GetObject<Player>(info.heartbeat.playerId);
        // A player without an object keeps the equipment and item level of the last summary, while
        // the others' equipment is listed afresh.
        if (!player) continue;
        info.itemLevel = player->GetItemLevel();
        info.equipment.clear();
        for (const EquipManagerContainer& worn : player->GetCombatManager().GetEquipManager().GetAttachedItems()) {
            const Object* object = ObjectManager::GetObject(worn.itemId);
            if (!object) continue;
            GameInfoAttachedInventoryItem& item = info.equipment.emplace_back();
            item.itemId = worn.itemId;
            item.recordName = object->GetObjectName();
            item.equipLocation = static_cast<int>(worn.location);
        }
    }
    GetInterface()->StoC_AllPlayersUpdate(m_playerList);
}

unsigned PlayerManagerServer::GetPlayerIdFromHostId(int host) const {
    const auto found = std::ranges::find(m_playerIds, host, GetHostOfObject);
    return found != m_playerIds.end() ? *found : 0;
}

WorldVec3 PlayerManagerServer::GetPlayerLocation(unsigned playerId) const {
    const auto found = std::ranges::find(m_playerIds, playerId);
    // The index found among the ids serves for the summaries too. The position is the one last
    // stored, not the live one.
    return found != m_playerIds.end() ? m_playerList[found - m_playerIds.begin()].heartbeat.position : WorldVec3();
}

void PlayerManagerServer::HandleNewPlayer(const PlayerNetBasicInfo& info) {
    const unsigned newId = info.heartbeat.playerId;
    if (std::ranges::find(m_playerIds, newId) != m_playerIds.end()) return;
    m_playerIds.push_back(newId);
    m_playerList.push_back(info);
    // The full list is sent ahead of the join messages, so the clients are told who the newcomer
    // is before they are told that he came.
    HandlePlayerUpdateOutbound();
    gGameEngine->SendFixedItemTeleports(newId);
    gGameEngine->SendFixedItemGravestones();
    for (const unsigned playerId : m_playerIds) {
        if (playerId != newId) GetInterface()->DisplayMessageRemote(playerId, newId, true, "tagMPMessageGameJoin");
    }
}

void PlayerManagerServer::TellOthers(unsigned leavingId, const char* tag) {
    // The name is looked up while the player is still listed, so both ways of leaving call this
    // before they erase him. The text is put together in this machine's language and sent
    // finished.
    const std::wstring name = gGameEngine->GetPlayerName(leavingId);
    const std::wstring text = LocalizationManager::Instance().Localize(tag, name);
    for (const unsigned playerId : m_playerIds) {
        if (playerId != leavingId) GetInterface()->DisplayWMessageRemote(playerId, true, text);
    }
}

void PlayerManagerServer::Erase(unsigned playerId) {
    const auto found = std::ranges::find(m_playerIds, playerId);
    if (found == m_playerIds.end()) return;
    // The summary goes first, because erasing from the ids invalidates the iterator its index
    // comes from.
    m_playerList.erase(m_playerList.begin() + (found - m_playerIds.begin()));
    m_playerIds.erase(found);
}

void PlayerManagerServer::HandleRemovePlayer(unsigned playerId) {
    if (std::ranges::find(m_playerIds, playerId) == m_playerIds.end()) return;
    TellOthers(playerId, "tagMPMessageLeave");
    Erase(playerId);
}

void PlayerManagerServer::RemovePlayerFromGame(int host) {
    // The id is kept for the party's clean-up at the end, since after the loop the host's ids can
    // no longer be found.
    const unsigned leavingId = GetPlayerIdFromHostId(host);
    if (leavingId == 0) return;
    TellOthers(leavingId, "tagMPMessageGameLeave");
    while (const unsigned playerId = GetPlayerIdFromHostId(host)) Erase(playerId);
    gGameEngine->GetPartyManager()->CleanUpForPlayerLeave(leavingId);
}

void PlayerManagerServer::HandlePlayerHeartbeatInbound(const PlayerNetHeartbeatInfo& heartbeat) {
    for (PlayerNetBasicInfo& info : m_playerList) {
        if (info.heartbeat.playerId == heartbeat.playerId) info = heartbeat;
    }
}

void PlayerManagerServer::AddPlayerToParty(unsigned playerId, int party) {
    for (PlayerNetBasicInfo& info : m_playerList) {
        // The party lies in the heartbeat part of the summary, so the next turn of Update carries
        // it to the clients.
        if (info.heartbeat.playerId == playerId) info.heartbeat.partyId = party;
    }
}

// --- Rewards ---------------------------------------------------------------------------------------------------------

bool PlayerManagerServer::IsAlone() const { return m_playerIds.size() == 1 && !gEngine->IsDedicatedServer(); }

bool PlayerManagerServer::IsNear(unsigned playerId, const WorldVec3& position) const {
    return GetDistanceToPlayer(playerId, GetPlayerLocation(playerId), position) < kRewardMetres;
}

float PlayerManagerServer::GetExperienceMultiplier(unsigned playerId, unsigned sourceId) const {
    if (sourceId == 0) return 1;  // nobody had to be killed for it
    const float damage = gGameEngine->GetDamageByAttacker(playerId, sourceId);
    // 30 of 120 points of damage give 0.25. A player who did none gets 0 without the division,
    // which might otherwise be by 0.
    return damage > 0 ? damage / gGameEngine->GetTotalDamageDone(sourceId) : 0;
}

int PlayerManagerServer::Share(const EquationAlgebra& equation, int amount) const {
    return equation.IsEmpty() ? amount : ToInt(equation.Evaluate(*this));
}

// A bonus without a source goes to its finder wherever his last heartbeat has put him.
std::vector<unsigned> PlayerManagerServer::FindRewarded(unsigned killerId, unsigned sourceId, const WorldVec3& position,
                                                        bool useOriginal) const {
    std::vector<unsigned> rewarded = m_playerIds;
    std::erase_if(rewarded, [&](unsigned playerId) {
        // The predicate tells who is dropped. A lone player who is the killer stays wherever he
        // is. Among several, a find goes to its finder at any distance and to the others under 25
        // metres away; for a kill, the killer too must be near and the source must be a foe.
        if (playerId == killerId && (IsAlone() || sourceId == 0)) return false;
        return IsAlone() || !IsNear(playerId, position) || !IsEarned(playerId, sourceId, useOriginal);
    });
    return rewarded;
}

void PlayerManagerServer::HandleBonus(const Bonus& bonus, const WorldVec3& position, unsigned killerId) {
    GameEngineNetworkInterface* interface = GetInterface();
    if (!interface) return;
    const Monster* monster = ObjectManager::GetObject<Monster>(bonus.sourceId);
    const bool isAlone = IsAlone();
    for (const unsigned playerId : FindRewarded(killerId, bonus.sourceId, position, /*useOriginal=*/true)) {
        const Player* player = ObjectManager::GetObject<Player>(playerId);
        if (monster && player && !player->IsAlive()) continue;  // the dead earn nothing
        Bonus share = bonus;
        if (playerId != killerId && !GetConnections().IsControlledHere(killerId)) RemoveLosses(share);
        share.recipientId = playerId;
        const int experience =
            monster ? static_cast<int>(monster->GetExperienceReward(playerId, position)) : share.bonusExperiencePoints;
        if (isAlone) {
            // A lone player is paid by his part of the damage, without formulas or party: 200
            // points at a quarter of the damage give 50. His gold stays whole.
            share.bonusExperiencePoints = Multiply(experience, GetExperienceMultiplier(playerId, bonus.sourceId));
        } else {
            ShareBonus(share, experience, position, playerId == killerId);
        }
        interface->HandleBonusToClient(share, playerId);
        if (monster) AnnounceKill(*monster, playerId, share.bonusExperiencePoints);
    }
}

// Heroes and bosses are announced to whoever gets experience for them.
void PlayerManagerServer::AnnounceKill(const Monster& monster, unsigned playerId, int experience) {
    // Relies on the order of the classifications: below Hero nothing is announced, and what lies
    // above it counts as a boss.
    if (monster.GetClassification() < MonsterClassification::Hero) return;
    const bool isHero = monster.GetClassification() == MonsterClassification::Hero;
    SendExperienceNotification(playerId, isHero ? ExperienceNotificationType::Hero : ExperienceNotificationType::Boss,
                               experience);
}

void PlayerManagerServer::SendExperienceNotification(unsigned playerId, ExperienceNotificationType type, int amount) {
    const unsigned typeNumber = static_cast<unsigned>(type), experience = static_cast<unsigned>(amount);
    // This machine's own player is told by a direct call, the others over the network. A dedicated
    // server has no player of its own, so there everyone is reached over the network.
    if (playerId == gGameEngine->GetPlayerId()) {
        gGameEngine->HandleExperienceNotification(playerId, typeNumber, experience);
    } else {
        GetInterface()->HandleExperienceNotification(playerId, typeNumber, experience);
    }
}

// The player who caused the bonus gets a different share from those who were only nearby.
void PlayerManagerServer::ShareBonus(Bonus& share, int experience, const WorldVec3& position, bool isKiller) {
    const PartyManager& parties = *gGameEngine->GetPartyManager();
    const LootMode lootMode = gGameEngine->GetLootMode();
    const int party = parties.GetParty(share.recipientId);
    // Set before the first call of Share and again for each recipient, since the formulas see only
    // these members. The gold is read here before anything below changes it.
    m_amountOfGold = static_cast<float>(share.bonusGoldPoints);
    m_amountOfExperience = static_cast<float>(experience);
    // The finder of a bonus may not be known to be there yet, but formulas divide by the count.
    const int numNear = parties.GetNumPlayersInPartyNear(party, position, kRewardMetres);
    m_evaluatingPartyMemberCount = static_cast<float>(std::max(numNear, 1));
    // If the formula divided amountOfExperience by evaluatingPartyMemberCount, 300 points with
    // three members near would give 100, and a party multiplier of 0.5 would leave 50.
    const int part =
        Share(isKiller ? m_activeExperienceEquation : m_passiveExperienceEquation, share.bonusExperiencePoints);
    share.bonusExperiencePoints =
        Multiply(part, parties.GetPartyExperienceMultiplier(share.recipientId, share.sourceId));

    // With instanced loot the gold is the killer's alone, and the others keep only the rest of the
    // bonus.
    if (lootMode == LootMode::Instanced && !isKiller) {
        share.bonusGoldPoints = 0;
        return;
    }
    // Makes the killer's gold formula reckon with a single member. It has to come after the
    // experience, which still uses the real count.
    if (lootMode == LootMode::Instanced) m_evaluatingPartyMemberCount = 1;
    share.bonusGoldPoints = Share(isKiller ? m_activeGoldEquation : m_passiveGoldEquation, share.bonusGoldPoints);
}

// No player is rewarded for killing a friend or themselves. A bonus without a source is for everybody.
bool PlayerManagerServer::IsEarned(unsigned playerId, unsigned sourceId, bool useOriginal) const {
    if (sourceId == 0) return true;
    return playerId != sourceId && gGameEngine->GetFactionManager()->IsFoe(playerId, sourceId, useOriginal);
}

void PlayerManagerServer::HandleFaction(unsigned killerId, unsigned sourceId, const WorldVec3& position,
                                        FactionType faction, const FactionKillAdjustment& adjustment,
                                        MonsterClassification classification) {
    GameEngineNetworkInterface* interface = GetInterface();
    const Monster* monster = ObjectManager::GetObject<Monster>(sourceId);
    if (!interface || !monster) return;
    for (const unsigned playerId : FindRewarded(killerId, sourceId, position, /*useOriginal=*/false)) {
        // A monster that would give the player no experience doesn't change his standing either;
        // the amount itself isn't used.
        if (monster->GetExperienceReward(playerId, position) != 0)
            interface->HandleFactionToClient(playerId, sourceId, faction, adjustment, classification);
    }
}

// Each player gets the full reward.
void PlayerManagerServer::HandleShrineReward(unsigned shrineId, const std::vector<unsigned>& players) {
    const auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    if (!GetInterface() || !shrine) return;
    // One bonus serves for all, and only the recipient changes from call to call. Distance isn't
    // checked here, so the caller must choose the players.
    Bonus reward;
    reward.bonusExperiencePoints = shrine->GetXpReward();
    reward.bonusDevotionPoints = shrine->GetDevotionPoints();
    for (const unsigned playerId : players) {
        reward.recipientId = playerId;
        SendShrineReward(playerId, shrineId, reward);
    }
}

void PlayerManagerServer::SendShrineReward(unsigned playerId, unsigned shrineId, const Bonus& reward) {
    if (playerId == gGameEngine->GetPlayerId()) {
        gGameEngine->HandleShrineReward(playerId, shrineId, reward);
    } else {
        GetInterface()->HandleShrineReward(playerId, shrineId, reward);
    }
}

}  // namespace GAME
