#include "game/player/Player.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LocalizationManager.h"
#include "engine/events/GameEvents.h"
#include "engine/navigation/NavManager.h"
#include "game/character/CharacterTypes.h"
#include "game/character/InventoryReplica.h"
#include "game/combat/AttributePak.h"
#include "game/core/GameEngine.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerNetInfo.h"
#include "game/quests/FactionPack.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Player, Character)

namespace {

const AttributePak& GetBalance() { return *gGameEngine->GetPlayerAttributePak(); }

unsigned GetBalanceLevel() { return static_cast<unsigned>(std::max(gGameEngine->GetBalanceDifficulty(), 0)); }

}  // namespace

std::string Player::GetPlayerNameInChar() const { return ToUtf8(m_name); }

std::string Player::GetClassTag() const {
    std::vector<unsigned> masteries;
    GetSkillManager().GetSkillMasteries(masteries);
    if (masteries.empty()) return {};
    return gGameEngine->GetClassTag(masteries.front(), masteries.size() > 1 ? masteries[1] : masteries.front());
}

// The first point is the player's own place, so the others are tried.
void Player::GetNearSpawnCoords(WorldCoords& out) const {
    out = GetCoords();
    std::vector<WorldVec3> points;
    if (!NavManager::Get()->FillPointSet(points, out, 16, std::vector<float>(5, 2), true, false)) return;
    for (size_t i = 1; i < points.size(); ++i)
        if (CanMoveTo(points[i])) {
            out = WorldCoords(points[i]);
            return;
        }
}

bool Player::HasToken(const std::string& name) const { return std::ranges::find(GetTokens(), TriggerToken(name)) != GetTokens().end(); }

void Player::BestowToken(const TriggerToken& token) {
    if (HasToken(token.GetName())) return;
    m_tokens[gEngine->GetGameInfo()->GetDifficulty()].push_back(token);
    gGameEngine->QuestCommandGiveToken(gGameEngine->GetPlayerId(), token.GetName());
    GameEvent_TokenReceived event;
    event.playerId = GetObjectId();
    event.tokenName = token.GetName();
    EventManager::Send(event);
}

void Player::RemoveToken(const TriggerToken& token) {
    std::erase(m_tokens[gEngine->GetGameInfo()->GetDifficulty()], token);
    gGameEngine->QuestCommandRemoveToken(gGameEngine->GetPlayerId(), token.GetName());
}

void Player::RestoreToken(const TriggerToken& token) {
    m_tokens[gEngine->GetGameInfo()->GetDifficulty()].push_back(token);
}

const std::vector<TriggerToken>& Player::GetTokens() const {
    return m_tokens[gEngine->GetGameInfo()->GetDifficulty()];
}

void Player::ContributeGameBalanceCharAttributes(CharAttributeAccumulator& out) const {
    GetBalance().GetCharAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator& out) const {
    GetBalance().GetSkillAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetDefenseAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    GetBalance().GetOffensiveDamageAttributes(out, GetBalanceLevel(), scale);
}
void Player::ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetOffensiveModifierAttributes(out, GetBalanceLevel());
}
void Player::ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator& out) const {
    GetBalance().GetRetaliationAttributes(out, GetBalanceLevel());
}

void Player::GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const {
    Skill::GetWeaponIdsForCallback(GetSkillManager(), event, weapon1, weapon2);
}

void Player::GetPlayerNetHeartbeatInfo(PlayerNetHeartbeatInfo& info) const {
    info.playerId = GetObjectId();
    info.health = std::max(GetCurrentLife(), 0.0f);
    info.maxHealth = GetLifeLimit();
    info.mana = std::max(GetCurrentMana(), 0.0f);
    info.maxMana = GetManaLimit();
    info.level = static_cast<int>(GetCharLevel());
    info.partyId = gGameEngine->GetPartyManager()->GetParty(GetObjectId());
    info.areaNameTag = gEngine->GetAreaNameTag();
    info.classTag = GetClassTag();
    info.position = GetCoords();
    info.statusSkills.clear();
    GetActiveStatusSkills(info.statusSkills);
}

void Player::GetPlayerNetBasicInfo(PlayerNetBasicInfo& info) const {
    GetPlayerNetHeartbeatInfo(info.heartbeat);
    info.heartbeat.level = static_cast<int>(gEngine->GetGameInfo()->GetPlayerLevel());
    info.name = m_name;
    info.factionData = GetFactionPack().SerializeToString();
    info.language = static_cast<int>(LocalizationManager::Instance().GetLanguage());
    info.isMale = GetGender() == Character_Gender::Male;

    std::vector<InventoryReplica> items;
    GetInventoryReplica(items);
    info.equipment.clear();
    for (const InventoryReplica& worn : items) {
        if (worn.location == -1) continue;
        GameInfoAttachedInventoryItem& item = info.equipment.emplace_back();
        item.itemId = worn.item.itemId;
        item.recordName = worn.item.baseName;
        item.equipLocation = worn.location;
    }
}

}  // namespace GAME
