/*
 * Lets visitors use the NPCs that offer a service. A visit goes through OnPlayerInteract, which
 * turns the NPC to the player and, for the local player, calls the subclass's DisplayWindow to ask
 * the game engine for the right window. The merchant takes another path: it sends an event instead
 * of opening a window, and it keeps a list of customers. Its market client in the game engine
 * follows its stay in a level, so the id has to be the same when the client is created and
 * destroyed.
 */
#include "game/monsters/npc/ServiceNpcs.h"

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/events/EventManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/RecordWords.h"
#include "game/network/ServicesModules.h"

namespace GAME {

REGISTER_CLASS(NpcMerchant, Npc)
REGISTER_CLASS(NpcCrafter, Npc)
REGISTER_CLASS(NpcEnchanter, Npc)
REGISTER_CLASS(NpcCaravan, Npc)
REGISTER_CLASS(NpcSkillReallocator, Npc)

void ServiceNpc::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    out.push_back(MakeMapEntry(m_mapKind, GetRolloverDescription()));
}

void ServiceNpc::OnPlayerInteract(unsigned playerId, bool, bool) {
    TurnToVisitor(playerId);
    // The order matters: the window is requested only for the local player, and the greeting
    // follows only if the window is really shown.
    if (playerId == gGameEngine->GetPlayerId() && DisplayWindow()) SayHello();
}

// --- The merchant ----------------------------------------------------------------------------------------------------

void NpcMerchant::Load(const LoadTable& record) {
    const auto difficulty = static_cast<unsigned>(gEngine->GetGameInfo()->GetDifficulty());
    // The difficulty is the index into the entry, so one merchant record can name a different
    // market for each difficulty.
    m_marketName = record.GetString("marketFileName", difficulty, "");
    m_merchantType = ReadWord<MarketMerchantType>(record, "merchantType", {"Generic", "Mage", "Melee", "Faction"});
    Npc::Load(record);
}

// When his level is loaded again, he has another id.
void NpcMerchant::OnDestroy() {
    if (gGameEngine) gGameEngine->GetServerServices()->MerchantIsGone(GetObjectId());
    Npc::OnDestroy();
}

void NpcMerchant::OnAddToLevel(Level* level) {
    Npc::OnAddToLevel(level);
    if (gGameEngine) gGameEngine->CreateMarketClient(GetObjectId());
}

void NpcMerchant::OnRemoveFromLevel(Level* level) {
    Npc::OnRemoveFromLevel(level);
    if (gGameEngine) gGameEngine->DestroyMarketClient(GetObjectId());
}

void NpcMerchant::CharacterIsDying() {
    Npc::CharacterIsDying();
    // The market closes at death, not only when the body leaves the level. OnRemoveFromLevel may
    // therefore ask a second time to destroy the client of the same id.
    if (gGameEngine) gGameEngine->DestroyMarketClient(GetObjectId());
}

// An available conversation comes before trading.
void NpcMerchant::Converse(unsigned playerId) {
    if (HasAvailableSpeech()) return Npc::Converse(playerId);
    TurnToVisitor(playerId);
    SayHello();
    EventManager::Send(GameEvent_Merchant{.merchantId = GetObjectId(), .playerId = playerId});
}

void NpcMerchant::DeleteSocialTarget(unsigned playerId) {
    ServiceNpc::DeleteSocialTarget(playerId);
    m_customers.Remove(playerId);
}

// UpdateSocialTargetList calls this just for the removal and ignores the result.
bool NpcMerchant::HasCustomers() {
    for (const unsigned playerId : m_customers.FindAbsent(*this)) m_customers.Remove(playerId);
    return !m_customers.IsEmpty();
}

// --- The others ------------------------------------------------------------------------------------------------------

void NpcCrafter::Load(const LoadTable& record) {
    Npc::Load(record);
    m_enhancementTableName = record.GetString("enhancementTable");
    m_crafterBitmapName = record.GetString("crafterBitmap");
    record.GetStringArray("enhancementTag", m_enhancementTags);
    record.GetStringArray("defaultRecipes", m_recipes);
}

bool NpcCrafter::DisplayWindow() { return gGameEngine->DisplayCrafterWindow(GetObjectId()); }
bool NpcEnchanter::DisplayWindow() { return gGameEngine->DisplayEnchanterWindow(GetObjectId()); }
bool NpcSkillReallocator::DisplayWindow() { return gGameEngine->DisplaySkillReallocationWindow(GetObjectId()); }

void NpcCaravan::Load(const LoadTable& record) {
    Npc::Load(record);
    // The icon is attached once here and stays, because this class overrides UpdatePunctuation
    // with an empty body.
    AttachPunctuation("records/fx/ui/npcsmugglericon01.dbr");
}

bool NpcCaravan::DisplayWindow() {
    // Must be set before the window is requested, so that the engine already holds this caravan's
    // tag at that moment.
    gGameEngine->GetCaravanDriverTag() = GetDescriptionTag();
    return gGameEngine->DisplayCaravanWindow(GetObjectId());
}

}  // namespace GAME
