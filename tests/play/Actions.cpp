// What the random player does, with the mouse and the keys.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedActor.h"
#include "game/world/Travel.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {

using namespace sample;

const std::vector<RandomPlayer::Action> RandomPlayer::kActions = {
    {"walks", 25, &RandomPlayer::Walk},
    {"attacks", 25, &RandomPlayer::Attack},
    {"attacks on the spot", 6, &RandomPlayer::AttackWhereItStands},
    {"holds the button on", 10, &RandomPlayer::HoldButton},
    {"casts", 60, &RandomPlayer::Cast},
    {"uses", 15, &RandomPlayer::UseThing},
    {"talks to", 5, &RandomPlayer::Talk},
    {"picks up", 15, &RandomPlayer::PickUpLoot},
    {"drops", 3, &RandomPlayer::Drop},
    {"takes onto the cursor", 6, &RandomPlayer::TakeOntoCursor},
    {"clicks with the cursor", 12, &RandomPlayer::PutFromCursor},
    {"wears", 5, &RandomPlayer::Wear},
    {"swaps the weapon sets", 5, &RandomPlayer::SwapWeaponSets},
    {"drinks", 4, &RandomPlayer::Drink},
    {"deals with the merchant", 5, &RandomPlayer::Trade},
    {"crafts", 2, &RandomPlayer::Craft},
    {"learns", 4, &RandomPlayer::Learn},
    {"unlearns", 2, &RandomPlayer::Unlearn},
    {"teleports", 4, &RandomPlayer::Teleport},
    {"meets", 10, &RandomPlayer::MeetFoes},
    {"finds", 3, &RandomPlayer::FindItem},
    {"dies", 1, &RandomPlayer::Die},
    {"saves", 2, &RandomPlayer::Save},
    {"invites", 3, &RandomPlayer::InviteToParty},
    {"trades", 12, &RandomPlayer::TradeWithPlayer},
    {"closes the windows", 4, &RandomPlayer::CloseWindows},
};

const std::vector<RandomPlayer::Action> RandomPlayer::kDealings = {
    {"trades", 9, &RandomPlayer::TradeWithPlayer},
    {"drops", 1, &RandomPlayer::Drop},
    {"picks up", 1, &RandomPlayer::PickUpLoot},
    {"clicks with the cursor", 1, &RandomPlayer::PutFromCursor},
};

namespace {

constexpr char kDone[] = "-";

WorldVec3 GetPlaceAround(const Entity& entity, float east, float north) {
    WorldVec3 place = entity.GetCoords();
    place.Translate({east, 0, north});
    place = gEngine->GetWorld()->Resolve(place);
    if (place.GetRegion()) place.PutOnFloor();
    return place;
}

std::string Describe(const Entity& entity) {
    const float distance = World::GetDistance(GetPlayer().GetCoords(), entity.GetCoords());
    return entity.GetObjectName() + " at " + std::to_string(static_cast<int>(distance)) + " m";
}

bool IsInBag(const Item& item) { return GetController().GetInventoryCtrl().ContainsItem(item.GetObjectId()); }

// What the windows show. The second set of weapons isn't among it.
std::vector<Item*> GetShownItems() {
    const EquipmentCtrl& equipment = GetController().GetEquipmentCtrl();
    const auto isHidden = [&](const Item* item) {
        const unsigned id = item->GetObjectId();
        const bool isHeld = id == equipment.GetItem(EquipmentCtrlLocation::HandRight) ||
                            id == equipment.GetItem(EquipmentCtrlLocation::HandLeft);
        const auto holds = [&](bool alternate) {
            const WeaponSet& hands = equipment.GetWeaponSet(alternate);
            return id == hands.GetItem_HandRight() || id == hands.GetItem_HandLeft();
        };
        return !isHeld && (holds(false) || holds(true));
    };
    std::vector<Item*> items = GetBelongings();
    std::erase_if(items, isHidden);
    return items;
}

std::string Describe(const Skill& skill) { return skill.GetRTTIClassInfo()->GetName(); }

}  // namespace

// --- Moving and fighting ---------------------------------------------------------------------------------------------

std::string RandomPlayer::Walk() {
    const float east = m_chance.Between(-15, 15), north = m_chance.Between(-15, 15);
    const WorldVec3 place = GetPlaceAround(GetPlayer(), east, north);
    if (!place.GetRegion()) return "";
    Click(place);
    return std::to_string(static_cast<int>(east)) + ", " + std::to_string(static_cast<int>(north));
}

std::string RandomPlayer::Attack() {
    const Monster* foe = m_chance.From(FindFoes());
    if (!foe) return "";
    Click(*foe);
    return Describe(*foe);
}

std::string RandomPlayer::AttackWhereItStands() {
    const Monster* foe = m_chance.From(FindFoes());
    WorldVec3 place = GetPlaceAround(GetPlayer(), m_chance.Between(-5, 5), m_chance.Between(-5, 5));
    if (foe) place = foe->GetCoords();
    unsigned targetId = foe ? foe->GetObjectId() : 0;
    GetController().SetCombatEnemy(targetId);
    GetController().HandleActionFromMouse(/*moveOnly=*/false, /*primary=*/m_chance.Is(70), /*standStill=*/true,
                                          /*second=*/false, place, targetId);
    return foe ? Describe(*foe) : kDone;
}

std::string RandomPlayer::HoldButton() {
    const Monster* foe = m_chance.Is(70) ? m_chance.From(FindFoes()) : nullptr;
    const std::string done = foe ? Describe(*foe) : Walk();
    if (done.empty()) return "";
    m_holdMs = m_chance.Time(300, 5000);
    m_heldTarget = foe ? foe->GetObjectId() : 0;
    m_heldPlace = GetPlaceAround(GetPlayer(), m_chance.Between(-15, 15), m_chance.Between(-15, 15));
    return done;
}

// In every frame of a held button the host sends the click again.
void RandomPlayer::RepeatClick(int elapsedMs) {
    if (m_holdMs <= 0 || !HasPlayer()) return;
    m_holdMs -= elapsedMs;
    const Monster* foe = ObjectManager::GetObject<Monster>(m_heldTarget);
    if (foe && foe->GetRegion()) {
        Click(*foe);
    } else if (m_heldPlace.GetRegion()) {
        Click(m_heldPlace);
    }
    GetController().SetCommandRepeated(m_holdMs > 0);
}

std::vector<Skill*> RandomPlayer::GetSkills() const {
    std::vector<Skill*> skills = GetPlayer().GetSkillManager().GetSkillList();
    std::erase_if(skills, [](const Skill* skill) {
        return !DynamicCast<SkillActivated>(skill) || !skill->GetObjectName().starts_with("play/skill") ||
               skill->GetSkillLevel() == 0;
    });
    return skills;
}

bool RandomPlayer::OrderSkill(const Skill& skill, const Entity& target) {
    ControllerPlayer& controller = GetController();
    unsigned targetId = target.GetObjectId();
    const bool isSelf = &target == &GetPlayer();
    controller.SetCombatEnemy(isSelf ? 0 : targetId);
    controller.SetCombatAlly(isSelf ? targetId : 0);
    controller.SetMouseRepeatData(targetId, target.GetCoords());
    return controller.SendSkillAction(&GetPlayer(), /*standStill=*/false, /*second=*/false, skill.GetObjectId(),
                                      target.GetCoords(), targetId);
}

std::string RandomPlayer::Cast() {
    const Skill* skill = m_chance.From(GetSkills());
    if (!skill) return "";
    const Entity* target = m_chance.Is(80) ? m_chance.From(FindFoes()) : nullptr;
    if (!target) target = &GetPlayer();
    OrderSkill(*skill, *target);
    return Describe(*skill) + " on " + Describe(*target);
}

std::string RandomPlayer::Die() {
    if (!IsAuthority()) return "";
    GetPlayer().SubtractLife(100'000, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false, /*mayGib=*/false);
    return kDone;
}

// --- The world -------------------------------------------------------------------------------------------------------

std::string RandomPlayer::UseThing() {
    const FixedActor* thing = m_chance.From(FindAll<FixedActor>(kSightRange));
    if (!thing) return "";
    m_ui->NoteClickOn(*thing);
    Click(*thing);
    return Describe(*thing);
}

std::string RandomPlayer::Talk() {
    if (m_ui->conversation.IsOpen()) {
        constexpr ConversationStepType kAnswers[] = {ConversationStepType::Generic, ConversationStepType::Accept};
        return m_ui->conversation.Answer(m_chance.From(kAnswers)) ? "and answers" : "";
    }
    const Npc* npc = m_chance.From(FindAll<Npc>(kSightRange));
    if (!npc) return "";
    m_ui->NoteClickOn(*npc);
    Click(*npc);
    return Describe(*npc);
}

std::string RandomPlayer::Teleport() {
    constexpr Vec3 kPlaces[] = {{20, 0, 30}, {74, 0, 32}, {140, 0, 40}, {40, 0, 100}, {70, 0, 120}, {1015, 0, 20}};
    const Vec3 place = m_chance.From(kPlaces);
    gGameEngine->InitiatePlayerTeleport(static_cast<int>(place.x), 0, static_cast<int>(place.z), TeleportEffect{},
                                        /*resetTargetLevel=*/m_chance.Is(20));
    return "to " + std::to_string(static_cast<int>(place.x)) + ", " + std::to_string(static_cast<int>(place.z));
}

Monster* RandomPlayer::Place(const std::string& record, const Entity& near, float distance) {
    WorldVec3 place;
    if (!NavManager::Get()->FindRandomPointInRadius(near.GetCoords(), distance, place)) return nullptr;
    auto* monster = ObjectManager::CreateObjectFromFile<Monster>(record);
    if (monster) gEngine->GetWorld()->AddEntity(monster, place, /*preload=*/true);
    return monster;
}

// They come from the server, to any of the players.
std::string RandomPlayer::MeetFoes() {
    const Player* player = IsAuthority() ? m_chance.From(GetPlayers()) : nullptr;
    if (!player || (HasPlayer() && FindFoes().size() > 6)) return "";
    std::string names;
    for (unsigned left = 1 + m_chance.Pick(3); left > 0; --left) {
        const Skill* skill = m_chance.From(player->GetSkillManager().GetSkillList());
        if (!skill || !skill->GetObjectName().starts_with("play/skill")) continue;
        const std::string record = "play/foe_" + skill->GetObjectName().substr(5);
        if (Place(record, *player, 12)) names += record + ' ';
    }
    return names;
}

std::string RandomPlayer::Save() {
    gGameEngine->AutoSave();
    return kDone;
}

// --- Items -----------------------------------------------------------------------------------------------------------

std::string RandomPlayer::PickUpLoot() {
    const Item* item = FindLoot();
    if (!item) return "";
    Click(*item);
    return Describe(*item);
}

std::string RandomPlayer::FindItem() {
    constexpr const char* kItems[] = {"gear/moorsword",      "gear/roundshield",    "gear/leathercap",
                                      "gear/bonecharm",      "crafting/beastfang",  "crafting/greypelt",
                                      "crafting/emberstone", "potions/healthpotion"};
    const unsigned count = m_chance.Is(10) ? 40 : 1;  // many fill the bags
    std::string record;
    for (unsigned i = 0; i < count; ++i) {
        record = std::string("records/items/") + m_chance.From(kItems) + ".dbr";
        Item* item = Item::CreateItem({.baseName = record, .seed = 1 + m_chance.Pick(1000)});
        GetPlayer().GiveItemToCharacter(item, /*quiet=*/false);
    }
    return std::to_string(count) + " of " + record;
}

std::string RandomPlayer::Drop() {
    const Item* item = m_chance.From(GetShownItems());
    if (!item) return "";
    GetController().SendDropItemRandom(item->GetObjectId());
    return item->GetObjectName();
}

std::string RandomPlayer::TakeOntoCursor() {
    Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(GetShownItems()) : nullptr;
    if (!item) return "";
    m_chance.Is(70) || !IsInBag(*item) ? m_ui->cursor.PickUp(*item) : m_ui->cursor.Use(*item);
    return item->GetObjectName();
}

std::string RandomPlayer::PutFromCursor() {
    if (m_ui->cursor.IsEmpty()) return "";
    using Slot = EquipmentCtrlLocation;
    constexpr Slot kSlots[] = {Slot::Head, Slot::Neck, Slot::HandRight, Slot::HandLeft};
    switch (m_chance.Pick(6)) {
        case 0:
            m_ui->cursor->ActivateWorld();
            return "on the ground";
        case 1:
            m_ui->cursor->PrimaryEquipActivate(m_chance.From(kSlots));
            return "on the equipment";
        case 2:
            m_ui->cursor->Escape();
            return "and escapes";
        case 3:
            if (!m_ui->stash.IsOpen()) return "";
            m_ui->cursor->QuickDropInTransfer(/*sackIndex=*/0);
            return "on the stash";
        default:
            m_ui->cursor->QuickDropInInventory(/*sackIndex=*/0);
            return "on the bag";
    }
}

std::string RandomPlayer::Wear() {
    std::vector<Item*> items = GetBelongings();
    std::erase_if(items, [](const Item* item) { return !DynamicCast<ItemEquipment>(item) || !IsInBag(*item); });
    Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(items) : nullptr;
    if (!item) return "";
    m_ui->cursor.Use(*item);  // a right click puts equipment on
    return item->GetObjectName();
}

std::string RandomPlayer::SwapWeaponSets() {
    GetController().SetAlternateEquipment(!GetController().GetAlternateEquipment());
    return kDone;
}

std::string RandomPlayer::Drink() {
    GetPlayer().GetPlayerHotSlotCtrl().ActivateHealthPotionSlot();
    return kDone;
}

std::string RandomPlayer::Trade() {
    if (!m_ui->market.IsOpen()) return "";
    if (!m_ui->cursor.IsEmpty()) {
        m_ui->cursor->SetMarketId(m_ui->market.GetOwnerId());
        return m_ui->cursor->PrimaryMarketActivate() ? "and sells" : "";
    }
    const Item* offer = m_ui->market.FindOffer("records/items/potions/healthpotion.dbr");
    return offer && m_ui->market.Buy(*offer) ? "and buys a potion" : "";
}

std::string RandomPlayer::Craft() {
    const auto* formula = ObjectManager::GetObject<ItemArtifactFormula>(
        gGameEngine->IsItemInFormulas("records/items/crafting/fenwardformula.dbr"));
    return formula && m_ui->crafter.Craft(*formula) ? formula->GetObjectName() : "";
}

std::string RandomPlayer::CloseWindows() {
    m_ui->CloseWindows();
    return kDone;
}

// --- Other players ---------------------------------------------------------------------------------------------------

unsigned RandomPlayer::PickOtherPlayer() {
    std::vector<unsigned> ids = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame();
    std::erase(ids, gGameEngine->GetPlayerId());
    return m_chance.From(ids);
}

std::string RandomPlayer::InviteToParty() {
    const unsigned other = PickOtherPlayer();
    if (other == 0) return "";
    gGameEngine->InvitePlayerToParty(other, /*party=*/static_cast<int>(gGameEngine->GetPlayerId()));
    return std::to_string(other);
}

// One side of a trade exchanges alone if its acceptance crosses a change. So who has accepted leaves the offer alone,
// and who has changed it accepts only when the partner must have seen the change.
std::string RandomPlayer::TradeWithPlayer() {
    constexpr int kSeenFrames = 20;
    TradeManager& trade = *gGameEngine->GetTradeManager();
    const unsigned other = PickOtherPlayer();
    if (other == 0) return "";
    if (!trade.GetIsTradeActive()) {
        trade.HandleInitiateTradeOutbound(other, /*asInviter=*/true);
        return "with " + std::to_string(other);
    }
    const unsigned choice = m_chance.Pick(8);
    if (choice == 0) {
        trade.HandleCancelTradeOutbound(trade.GetTradePartner());
        return "no more";
    }
    if (choice <= 2) {
        if (m_frame < m_offerChangedAt + kSeenFrames) return "";
        trade.HandleFinalizeTradeOutbound();
        return "and accepts";
    }
    if (trade.GetMyTradeState().GetFinalized()) return "";
    m_offerChangedAt = m_frame;
    if (choice == 3) {
        trade.HandleSetGoldAmountOutbound(m_chance.Pick(30));
        return "for gold";
    }
    Item* offered = GetLiveItem(trade.GetMyTradeState().GetInventorySack().GetFirstItem());
    if (choice == 4 && offered && m_ui->cursor.IsEmpty()) {
        m_ui->cursor.PickUp(*offered);
        return "and takes something back";
    }
    if (Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(GetShownItems()) : nullptr) m_ui->cursor.PickUp(*item);
    if (m_ui->cursor.IsEmpty()) return "";
    m_ui->cursor->PrimaryTradeActivate();
    return "and offers something";
}

// --- Points ----------------------------------------------------------------------------------------------------------

std::string RandomPlayer::Learn() {
    Skill* skill = m_chance.From(GetPlayer().GetSkillManager().GetSkillList());
    return skill && SpendPointOn(*skill) ? Describe(*skill) : "";
}

std::string RandomPlayer::Unlearn() {
    Skill* skill = m_chance.From(GetSkills());
    if (!skill || !skill->DecrementSkillLevel()) return "";
    GetPlayer().SetSkillPoints(GetPlayer().GetSkillPoints() + 1);
    return Describe(*skill);
}

}  // namespace GAME::play
