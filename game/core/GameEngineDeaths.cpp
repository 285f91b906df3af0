/*
 * Settles what follows from damage and deaths: who hurt whom, what a kill pays, and what a
 * player's own death costs and later gives back. A death goes to the clients as a packet and is
 * then raised as a local event; OnCreatureDeath, bound to that event in Parts, turns it into
 * experience, faction changes and possibly a won game. Lost experience waits per player in m_game
 * until a redemption takes it out. Rewards and shrine requests act only where this machine has the
 * server's role, so several methods begin by asking for the role or for the server's player
 * manager.
 */
#include "engine/core/Engine.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/items/Bonus.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/network/PlayerManagerServer.h"
#include "game/network/packets/NotificationPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/world/places/StaticShrine.h"

namespace GAME {

namespace {

constexpr const char* kExperienceStyle = "records/ui/styles/text/style_experiencebarpopup.dbr";

}  // namespace

// --- Damage ----------------------------------------------------------------------------------------------------------

void GameEngine::RegisterDamage(unsigned defenderId, unsigned attackerId, float amount) {
    // Clients drop the call, so the totals read below are fed by this method only on a server or
    // in a single-player game.
    if (IsServerOrSingle()) m_game->damage.Register(defenderId, attackerId, amount);
}

float GameEngine::GetTotalDamageDone(unsigned targetId) const { return m_game->damage.GetTotal(targetId); }

// Takes the attacker first, the reverse of RegisterDamage. Both ids are plain unsigned values, so
// a swapped call still compiles.
float GameEngine::GetDamageByAttacker(unsigned attackerId, unsigned targetId) const {
    return m_game->damage.GetByAttacker(attackerId, targetId);
}

// --- Rewards for kills and shrines -----------------------------------------------------------------------------------

void GameEngine::AnnounceDeath(const GameEvent_CreatureDeath& event) {
    // A network client raises no event here; the server tells it of the death with the packet
    // below.
    if (gEngine->IsNetworkClient()) return;
    if (gEngine->IsNetworkServer()) {
        // The dead object need not be a Monster. The packet then carries a default spawn group
        // instead.
        const auto* monster = ObjectManager::GetObject<Monster>(event.deadId);
        SendToClients<CreatureDeathPacket>(event.objectName, event.deadId, event.killerId,
                                           gGameEngine->GetFactionManager()->GetPlayerBehind(event.killerId),
                                           monster ? monster->GetSpawnGroup() : SpawnGroup{});
    }
    // Raised after the packet has been sent, so whatever a server's handlers send in response
    // follows the news of the death.
    EventManager::Send(event);
}

void GameEngine::OnCreatureDeath(const GameEvent_CreatureDeath& event) {
    PlayerManagerServer* players = GetPlayerManagerServer();
    if (!players) return;

    // The id in the event is the object that struck the blow. Bonus, faction change and victory
    // all go to the one held responsible for it, so this must be resolved before any of them.
    const unsigned killerId = m_parts->factionManager.GetResponsible(event.killerId);
    // Only a Monster that can still be found pays experience and reputation. For other deaths the
    // block is skipped, but the boss check and the cleanup below still run.
    if (const auto* dead = ObjectManager::GetObject<Monster>(event.deadId)) {
        Bonus bonus;
        bonus.sourceId = event.deadId;
        bonus.bonusExperiencePoints = static_cast<int>(dead->GetExperiencePoints());
        players->HandleBonus(bonus, dead->GetCoords(), killerId);
        players->HandleFaction(killerId, event.deadId, dead->GetCoords(), dead->GetOriginalFaction(),
                               dead->GetOriginalFactionPack().GetKillAdjustment(), dead->GetClassification());
    }
    const std::string& endBoss = m_constants.endBossRecord;
    // Needs only the name from the event, not the object. An empty setting turns the check off,
    // and the comparison ignores case, so differently written record paths still match.
    if (!endBoss.empty() && PathStringEqualsNoCase(event.objectName, endBoss))
        GetNetworkInterface()->GameWonMsg(killerId);
    // Comes last, when the rewards have been handed out. Without it the registry would keep
    // entries for dead creatures for the rest of the game.
    m_game->damage.Forget(event.deadId);
}

unsigned GameEngine::CalculateExperienceReward(unsigned monsterLevel, unsigned playerId, unsigned experiencePoints,
                                               const WorldVec3& position) {
    // The level that counts is the party's average around the given position, not the player's
    // own, so the same kill can pay differently depending on who is near.
    const unsigned level = GetPlayerManagerClient()->GetAveragePartyLevel(playerId, position);
    return m_parts->experience.GetKillReward(monsterLevel, level, experiencePoints);
}

// The first parameter is ignored. Type 1 gives the title for a hero; any other value gives the one
// for a boss.
void GameEngine::HandleExperienceNotification(unsigned, unsigned type, unsigned experience) {
    if (experience == 0) return;
    const LocalizationManager& texts = LocalizationManager::Instance();
    const std::wstring title = texts.Localize("SimpleStringFormat", type == 1 ? "tagHeroKilled" : "tagBossKilled");
    const std::wstring text = texts.Localize("tagXPAwarded", experience);
    gEngine->ShowCinematicText(title, text, CinematicTextType::Bonus, {1, 1, 1, 1});
    // The cinematic text above needs no player, but the floating text needs a position, so it is
    // skipped while there is no main player.
    if (const Player* player = GetMainPlayer())
        EventManager::Send(
            GameEvent_FloatingText{.position = player->GetCoords(), .styleName = kExperienceStyle, .text = text});
}

void GameEngine::HandleBonusToServerOutbound(const Bonus& bonus, const WorldVec3& position, unsigned activePlayerId) {
    GetNetworkInterface()->HandleBonusToServer(bonus, position, activePlayerId);
}

void GameEngine::HandleBonusToServerInbound(const Bonus& bonus, const WorldVec3& position, unsigned activePlayerId) {
    // Without a server player manager the bonus is dropped. Otherwise it takes the same path as
    // the experience from a kill in OnCreatureDeath.
    if (PlayerManagerServer* players = GetPlayerManagerServer()) players->HandleBonus(bonus, position, activePlayerId);
}

// Player id 0 comes from a dedicated server, reporting that the guardians are dead.
void GameEngine::HandleCleanseShrineToServerInbound(unsigned playerId, unsigned shrineId) {
    // Id 0 has no player to look up and passes straight on; any other id must belong to a player
    // in the game.
    if (playerId != 0 && !GetPlayerManagerClient()->IsPlayerInGame(playerId)) return;
    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    // The reach test runs for id 0 too, so a dedicated server's report takes effect only if
    // IsInReachOf accepts 0.
    if (shrine && IsServerOrSingle() && shrine->IsInReachOf(playerId)) shrine->CleanseShrine();
}

void GameEngine::HandleStartShrineProxyToServerInbound(unsigned playerId, unsigned shrineId) {
    auto* shrine = ObjectManager::GetObject<StaticShrine>(shrineId);
    if (shrine && IsServerOrSingle() && shrine->IsInReachOf(playerId)) shrine->RunProxy();
}

// --- Death penalty ---------------------------------------------------------------------------------------------------

unsigned GameEngine::GetPlayerDeathExperiencePenalty(const Player* player, unsigned attackerId) {
    const unsigned killerId = m_parts->factionManager.GetPlayerBehind(attackerId);
    // For player 7, a killer of 9 is murder and costs nothing. A killer of 0 (no player behind the
    // attacker) or 7 (the player's own doing) leads to the normal penalty.
    const bool isMurder = killerId != 0 && killerId != player->GetObjectId();
    if (isMurder) return 0;
    return m_parts->experience.GetDeathPenalty(player->GetCharLevel(), player->GetExperiencePoints());
}

// Replaces an earlier amount rather than adding to it: after losses of 500 and then 300, only 300
// can be redeemed.
void GameEngine::SetLostExperience(unsigned playerId, unsigned experience) {
    m_game->lostExperience[playerId] = experience;
}

void GameEngine::PlayerExperienceRedemption(unsigned playerId, bool send) {
    const auto lost = m_game->lostExperience.find(playerId);
    Player* player = ObjectManager::GetObject<Player>(playerId);
    // If the player object can't be found, the entry stays, so a later call can still redeem it.
    if (lost == m_game->lostExperience.end() || !player) return;
    Bonus bonus;
    bonus.recipientId = playerId;
    bonus.bonusExperiencePoints = static_cast<int>(m_parts->experience.GetRedemption(lost->second));
    bonus.experienceSource = ExperienceSource::Redemption;
    // The amount has to be read before this, since erasing invalidates the iterator. Erasing
    // before the zero check also means that a redemption worth nothing uses up the entry, without
    // a notice.
    m_game->lostExperience.erase(lost);  // a grave returns the experience only once
    if (bonus.bonusExperiencePoints == 0) return;

    if (playerId == GetPlayerId())
        AddUINotification(UINotification::kNotice, LocalizationManager::Instance().Localize("tagGrave03"), false);
    // What a client's own player has lost is known on that client alone: the server knows no experience from quests.
    if (!IsServerOrSingle()) {
        // A client applies the bonus to its own player object directly and ignores the send flag.
        player->TakeBonus(bonus, false, PlayStatsLifeType::Unknown);
    } else if (send) {
        // Reached on a server or in a single-player game. With send false, the entry is used up
        // and the notice shown, but no bonus is handed out from here.
        GetNetworkInterface()->HandleBonusToClient(bonus, playerId);
    }
}

void GameEngine::ResetPlayerDeaths() {
    if (const Player* player = GetMainPlayer()) player->GetPlayStats().ResetDeaths();
}

}  // namespace GAME
