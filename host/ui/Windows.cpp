/*
 * Does the work of the game's windows without drawing them: trade, storage, crafting, shrines and
 * the spending of points. A Window remembers its owner by id and looks the object up when needed,
 * as the owner may vanish while the window is open. Actions check their conditions here and then
 * pass a request or command to the engine or the player's controller. For crafting and shrines,
 * true therefore means that the order has been sent, not that its result is there.
 */
#include "host/ui/Windows.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Engine.h"
#include "game/core/GameEngine.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/CraftingInfo.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedItemContainer.h"
#include "game/world/places/StaticShrine.h"
#include "host/hero/Input.h"

namespace GAME::sample {

// An owner that no longer exists reads as 0, although its id is still stored.
unsigned Window::GetOwnerId() const { return ObjectManager::GetObject(m_ownerId) ? m_ownerId : 0; }

void Window::Open(unsigned ownerId) {
    // Close releases the owner whose id is stored, so it has to run before the new id goes in.
    // Turning from owner 41 to 57 releases 41, while opening 41 again releases nobody.
    if (ownerId != m_ownerId) Close();
    m_ownerId = ownerId;
}

// A server keeps the owner engaged with this player until it is told otherwise.
void Window::Close() {
    // The id becomes 0 as it is read, so a second Close doesn't address the same owner again.
    Object* owner = ObjectManager::GetObject(std::exchange(m_ownerId, 0));
    const unsigned playerId = gGameEngine->GetPlayerId();
    // Only the id is known here, so the casts find out what the owner is. An owner of another kind
    // is simply forgotten.
    if (auto* npc = DynamicCast<Npc>(owner)) npc->DeleteSocialTarget(playerId);
    if (auto* chest = DynamicCast<FixedItemBlastContainer>(owner)) chest->DeleteSocialTarget(playerId);
    if (auto* shrine = DynamicCast<StaticShrine>(owner)) shrine->DeleteSocialTarget(playerId);
}

// --- The market ------------------------------------------------------------------------------------------------------

constexpr Market_TypeEnum kShelves[] = {Market_TypeEnum::Melee, Market_TypeEnum::Ranged, Market_TypeEnum::Armor,
                                        Market_TypeEnum::Misc, Market_TypeEnum::BuyBack};

void MarketWindow::Open(unsigned merchantId) {
    // Comes first, so that a previous merchant is released before the new market opens.
    Window::Open(merchantId);
    Market_TypeEnum shownShelf = Market_TypeEnum::Melee;
    gGameEngine->OpenMarket(merchantId, shownShelf, /*position=*/{});
    // Gives a place to wares that have none yet. A merchant may lack some of the shelves, and
    // those are passed over.
    for (const Market_TypeEnum type : kShelves) {
        if (InventorySack* shelf = gGameEngine->GetMarketInventorySack(merchantId, type))
            shelf->ArrangeUnpositionedItems();
    }
}

void MarketWindow::Close() {
    // Must precede Window::Close, which forgets the merchant's id that CloseMarket needs.
    if (IsOpen()) gGameEngine->CloseMarket(GetOwnerId());
    Window::Close();
}

// Shelves are searched in the order of kShelves, so a record that lies under both Melee and
// BuyBack is found under Melee. An id whose object is gone is skipped.
Item* MarketWindow::FindOffer(const std::string& record) const {
    for (const Market_TypeEnum type : kShelves) {
        const InventorySack* shelf = gGameEngine->GetMarketInventorySack(GetOwnerId(), type);
        if (!shelf) continue;
        for (const auto& [itemId, place] : shelf->GetInventory()) {
            Item* item = ObjectManager::GetObject<Item>(itemId);
            if (item && item->GetObjectName() == record) return item;
        }
    }
    return nullptr;
}

bool MarketWindow::Buy(const Item& offer) const {
    // The merchant is the window's owner, so the window must still be open: after Close the
    // request would name merchant 0.
    return gGameEngine->PlayerPurchaseRequest(GetOwnerId(), offer.GetObjectId());
}

// --- The stash -------------------------------------------------------------------------------------------------------

void StashWindow::Close() {
    // The farewell depends on IsOpen, so it has to come before the base class forgets the owner.
    if (IsOpen()) gGameEngine->CaravanGoodbye();
    Window::Close();
}

// --- Crafting --------------------------------------------------------------------------------------------------------

// The crafting command takes the base reagent from the stashes alone, while the formula counts it in the bags too.
static bool HasBaseInStashes(const ItemArtifactFormula& formula) {
    std::string record;
    formula.GetReagentBase(GetPlayer(), record);
    std::vector<unsigned> ids;
    // Both stashes count together: 2 in one and 1 in the other meet a need of 3. The ids are
    // collected because the calls ask for a list, and aren't used here.
    const int count = GetPlayer().GetPrivateStash().GetItemCount(record, {}, {}, ids, /*onlyComplete=*/true,
                                                                 /*ignoreAffixes=*/true) +
                      gGameEngine->GetTransferItemCount(record, {}, {}, ids, /*onlyComplete=*/true,
                                                        /*ignoreAffixes=*/true);
    return count >= formula.GetReagentBaseQuantityForFormula();
}

// The crafting command checks nothing, so the window checks reagents and gold. They are still there until the command
// has run, so there is one order in a frame.
bool CrafterWindow::Craft(const ItemArtifactFormula& formula) {
    using Formula = ItemArtifactFormula;
    // Each reagent has its own pair of getters. The table lets one loop fill the order, and a
    // row's index is also the reagent's index in the order, so the rows must keep their sequence.
    constexpr struct {
        void (Formula::*getRecord)(const Character&, std::string&) const;
        int (Formula::*getQuantity)() const;
    } kReagents[] = {
        {&Formula::GetReagent1, &Formula::GetReagent1QuantityForFormula},
        {&Formula::GetReagent2, &Formula::GetReagent2QuantityForFormula},
        {&Formula::GetReagent3, &Formula::GetReagent3QuantityForFormula},
        {&Formula::GetReagent4, &Formula::GetReagent4QuantityForFormula},
        {&Formula::GetReagent5, &Formula::GetReagent5QuantityForFormula},
        {&Formula::GetReagent6, &Formula::GetReagent6QuantityForFormula},
    };
    const Player& player = GetPlayer();
    const unsigned cost = formula.GetCreationCost(&player);
    if (!IsOpen() || formula.GetMaximumCraftable(&player) < 1 || player.GetCurrentMoney() < cost) return false;
    // The time is stored only when the other checks have passed, so a refused order doesn't use up
    // the frame. After an order at 5000, a second one at 5000 is refused, and one at 5016 goes
    // through.
    if (!HasBaseInStashes(formula) || std::exchange(m_lastOrder, gEngine->GetGameTime()) == gEngine->GetGameTime())
        return false;

    // The id and the seed are drawn only now, when nothing can refuse the order any more. The cost
    // is the same value that was compared with the player's gold.
    CreateArtifactConfigInfo order{.itemId = ObjectManager::CreateObjectID(),
                                   .itemQuantity = static_cast<unsigned>(formula.GetArtifactCreateQuantity()),
                                   .seed = gGameEngine->GetRandomGen().GenerateSeed(),
                                   .cost = cost,
                                   .completeRelic = formula.GetForceRelicComplete()};
    formula.GetArtifactDatabase(order.itemName);
    formula.GetReagentBase(player, order.baseReagent.name);
    order.baseReagent.quantity = static_cast<unsigned>(formula.GetReagentBaseQuantityForFormula());
    for (size_t i = 0; i < std::size(kReagents); ++i) {
        const auto [getRecord, getQuantity] = kReagents[i];
        (formula.*getRecord)(player, order.reagents[i].name);
        order.reagents[i].quantity = static_cast<unsigned>((formula.*getQuantity)());
    }
    // Nothing is taken from the player here: gold and reagents are left to the command.
    GetController().SendCreateArtifactCmd(order);
    return true;
}

// --- Shrines ---------------------------------------------------------------------------------------------------------

bool ShrineWindow::Restore() const {
    const auto* shrine = ObjectManager::GetObject<StaticShrine>(GetOwnerId());
    if (!shrine || shrine->IsCleansed() || shrine->IsLocked()) return false;  // it would take the offerings for nothing
    // A shrine with a proxy is started without any offering, so this comes before the items are
    // looked at.
    if (shrine->HasProxy()) {
        gGameEngine->StartShrineProxyToServer(gGameEngine->GetPlayerId(), GetOwnerId());
        return true;
    }
    CleanseShrineConfigInfo offering{.shrineId = GetOwnerId()};
    shrine->GetItems(offering.items[0], offering.items[1], offering.items[2]);
    // An empty record means that no offering is asked for in that place, so it can't be lacking. A
    // shrine that names one item and leaves two empty needs just that one.
    const auto isLacking = [](const std::string& record) { return !record.empty() && !GetPlayer().HasItem(record); };
    if (std::ranges::any_of(offering.items, isLacking)) return false;
    GetController().SendCleanseShrineCmd(offering);
    gGameEngine->CleanseShrineToServer(gGameEngine->GetPlayerId(), GetOwnerId());
    return true;
}

// --- Points ----------------------------------------------------------------------------------------------------------

// IncrementSkill neither checks for a skill point nor spends one.
bool SpendPointOn(Skill& skill) {
    Player& player = GetPlayer();
    // With a requirement of 10, a mastery level of 9 keeps the skill shut and 10 opens it. The
    // casts make both comparisons signed, like the levels.
    const bool isOpen = skill.GetMasteryLevel() >= static_cast<int>(skill.GetMasteryLevelRequirement());
    const bool canGrow = skill.GetSkillLevel() < static_cast<int>(skill.GetMaxLevel());
    // All the refusals come before the first change, so false leaves the points and the skill as
    // they were.
    if (player.GetSkillPoints() == 0 || !isOpen || !canGrow) return false;
    player.SetSkillPoints(player.GetSkillPoints() - 1);
    player.GetSkillManager().IncrementSkill(skill.GetObjectId(), 1);
    return true;
}

// IncrementCharacterStrength spends a point, but doesn't check that there is one.
bool SpendPointOnStrength() {
    if (GetPlayer().GetModifierPoints() == 0) return false;
    // Unlike SpendPointOn, this must not take the point itself, or the increase would cost two.
    GetController().IncrementCharacterStrength();
    return true;
}

}  // namespace GAME::sample
