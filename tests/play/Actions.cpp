// What the random player does, with the mouse and the keys.
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/navigation/NavManager.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/GameText.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/inventory/cursors/CursorHandler.h"
#include "game/inventory/hotslots/HotSlotOptionScroll.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/inventory/trade/MarketTypes.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/items/ItemEnchantment.h"
#include "game/items/ItemRelic.h"
#include "game/items/ItemTransmuter.h"
#include "game/items/artifacts/ItemArtifactFormula.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedActor.h"
#include "game/world/Travel.h"
#include "game/world/scenery/Destructible.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "tests/play/DrawnQuests.h"
#include "tests/play/PlayData.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {

using namespace sample;

// Each row joins a phrase, a number and a method whose returned text completes the phrase, as in
// "walks" and "3, -4". The numbers add up to 391, so they are to be read against each other and
// not as percentages. An action that finds nothing to do returns an empty text.
const std::vector<RandomPlayer::Action> RandomPlayer::kActions = {
    {"walks", 25, &RandomPlayer::Walk},
    {"attacks", 25, &RandomPlayer::Attack},
    {"attacks on the spot", 6, &RandomPlayer::AttackWhereItStands},
    {"clicks the second button on", 8, &RandomPlayer::ClickSecondButton},
    {"steers with the stick", 4, &RandomPlayer::Steer},
    {"puts on the bar", 4, &RandomPlayer::FillBar},
    {"presses the key of", 10, &RandomPlayer::PressKey},
    {"breaks", 4, &RandomPlayer::Break},
    {"holds the button on", 10, &RandomPlayer::HoldButton},
    {"casts", 60, &RandomPlayer::Cast},
    {"uses", 25, &RandomPlayer::UseThing},
    {"turns a key in", 5, &RandomPlayer::TurnKey},
    {"waits for", 2, &RandomPlayer::WaitForHour},
    {"talks to", 10, &RandomPlayer::Talk},
    {"takes on", 6, &RandomPlayer::TakeOnErrand},
    {"has been served by", 5, &RandomPlayer::VisitServant},
    {"restores the shrine", 10, &RandomPlayer::RestoreShrine},
    {"opens a riftgate", 1, &RandomPlayer::OpenRiftgate},
    {"commands a pet", 5, &RandomPlayer::CommandPet},
    {"picks up", 15, &RandomPlayer::PickUpLoot},
    {"drops", 3, &RandomPlayer::Drop},
    {"takes onto the cursor", 6, &RandomPlayer::TakeOntoCursor},
    {"clicks with the cursor", 12, &RandomPlayer::PutFromCursor},
    {"wears", 5, &RandomPlayer::Wear},
    {"swaps the weapon sets", 5, &RandomPlayer::SwapWeaponSets},
    {"drinks", 4, &RandomPlayer::Drink},
    {"deals with the merchant", 20, &RandomPlayer::Trade},
    {"uses the stash for", 15, &RandomPlayer::Stash},
    {"sets into something", 6, &RandomPlayer::SetIntoEquipment},
    {"crafts", 15, &RandomPlayer::Craft},
    {"asks an enchanter", 2, &RandomPlayer::AskEnchanter},
    {"tidies the bags", 2, &RandomPlayer::TidyBags},
    {"reads the tooltip of", 3, &RandomPlayer::ReadTooltip},
    {"learns", 4, &RandomPlayer::Learn},
    {"unlearns", 2, &RandomPlayer::Unlearn},
    {"binds the devotion skill to", 2, &RandomPlayer::BindDevotionSkill},
    {"trains", 2, &RandomPlayer::Train},
    {"teleports", 4, &RandomPlayer::Teleport},
    {"meets", 10, &RandomPlayer::MeetFoes},
    {"finds", 6, &RandomPlayer::FindItem},
    {"dies", 1, &RandomPlayer::Die},
    {"saves", 2, &RandomPlayer::Save},
    {"invites", 3, &RandomPlayer::InviteToParty},
    {"leaves the party", 1, &RandomPlayer::LeaveParty},
    {"trades", 12, &RandomPlayer::TradeWithPlayer},
    {"closes the windows", 4, &RandomPlayer::CloseWindows},
};

// While a window is open, without a step that would close it.
const std::vector<RandomPlayer::Action> RandomPlayer::kWindowActions = {
    {"deals with the merchant", 30, &RandomPlayer::Trade},
    {"uses the stash for", 30, &RandomPlayer::Stash},
    {"crafts", 30, &RandomPlayer::Craft},
    {"takes onto the cursor", 5, &RandomPlayer::TakeOntoCursor},
    {"clicks with the cursor", 10, &RandomPlayer::PutFromCursor},
    {"sets into something", 6, &RandomPlayer::SetIntoEquipment},
    {"wears", 5, &RandomPlayer::Wear},
    {"finds", 5, &RandomPlayer::FindItem},
    {"reads the tooltip of", 5, &RandomPlayer::ReadTooltip},
    {"tidies the bags", 2, &RandomPlayer::TidyBags},
};

// TradeWithPlayer takes one step per call, so a trade needs many calls to get anywhere; here it
// has 9 of 12 parts.
const std::vector<RandomPlayer::Action> RandomPlayer::kDealings = {
    {"trades", 9, &RandomPlayer::TradeWithPlayer},
    {"drops", 1, &RandomPlayer::Drop},
    {"picks up", 1, &RandomPlayer::PickUpLoot},
    {"clicks with the cursor", 1, &RandomPlayer::PutFromCursor},
};

namespace {

// For actions that succeed with nothing to describe. It mustn't be empty, because an empty text
// says that nothing was done.
constexpr char kDone[] = "-";

// Resolve finds the region that the shifted point lies in. Beyond the world there is none, and the
// place comes back without a region and not put on the floor, so callers that need a real place
// must check GetRegion().
WorldVec3 GetPlaceAround(const Entity& entity, float east, float north) {
    WorldVec3 place = entity.GetCoords();
    place.Translate({east, 0, north});
    place = gEngine->GetWorld()->Resolve(place);
    if (place.GetRegion()) place.PutOnFloor();
    return place;
}

// The distance is cut, not rounded: 7.9 is told as 7 m.
std::string Describe(const Entity& entity) {
    const float distance = World::GetDistance(GetPlayer().GetCoords(), entity.GetCoords());
    return entity.GetObjectName() + " at " + std::to_string(static_cast<int>(distance)) + " m";
}

bool IsInBag(const Item& item) { return GetController().GetInventoryCtrl().ContainsItem(item.GetObjectId()); }

// What the windows show. The second set of weapons isn't among it.
std::vector<Item*> GetShownItems() {
    const EquipmentCtrl& equipment = GetController().GetEquipmentCtrl();
    // Hidden means in one of the two weapon sets but not in the hands now. A sword in the active
    // set is found in a set and also held, so it is shown; a bow that is only in the other set is
    // left out.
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

std::vector<Item*> GetUnwornEquipment() {
    std::vector<Item*> items = GetBelongings();
    // Belongings include what is worn, so being equipment isn't enough: the piece must also lie in
    // a bag.
    std::erase_if(items, [](const Item* item) { return !DynamicCast<ItemEquipment>(item) || !IsInBag(*item); });
    return items;
}

std::vector<Character*> FindTargets() {
    const std::vector<Monster*> foes = FindFoes();
    std::vector<Character*> targets(foes.begin(), foes.end());
    // Players count as targets too when the faction manager calls them foes, so the attacks below
    // can also be aimed at other players.
    for (Player* player : FindAll<Player>(kSightRange)) {
        if (gGameEngine->GetFactionManager()->IsFoe(&GetPlayer(), player, false)) targets.push_back(player);
    }
    return targets;
}

// Gives the name of the skill's class and not of its record, so the log tells which kind of skill
// ran.
std::string Describe(const Skill& skill) { return skill.GetRTTIClassInfo()->GetName(); }

void AddItems(const InventorySack& sack, std::vector<Item*>& items) {
    for (const auto& [id, place] : sack.GetInventory()) {
        // The sack holds ids, and an id without a living item is skipped.
        if (Item* item = ObjectManager::GetObject<Item>(id)) items.push_back(item);
    }
}

}  // namespace

// --- Moving and fighting ---------------------------------------------------------------------------------------------

std::string RandomPlayer::Walk() {
    const float east = m_chance.Between(-15, 15), north = m_chance.Between(-15, 15);
    const WorldVec3 place = GetPlaceAround(GetPlayer(), east, north);
    // Near the edge the drawn point may lie outside every region, and there is nothing to click
    // there.
    if (!place.GetRegion()) return "";
    Click(place);
    return std::to_string(static_cast<int>(east)) + ", " + std::to_string(static_cast<int>(north));
}

std::string RandomPlayer::Attack() {
    // With nobody in sight From has to return null, which the next line relies on. The same
    // pattern runs through the other actions.
    const Character* foe = m_chance.From(FindTargets());
    if (!foe) return "";
    Click(*foe);
    return Describe(*foe);
}

std::string RandomPlayer::AttackWhereItStands() {
    const Character* foe = m_chance.From(FindTargets());
    // Drawn even when there is a foe, whose place then replaces it. Without one the blow goes to a
    // spot at most 5 away on each axis.
    WorldVec3 place = GetPlaceAround(GetPlayer(), m_chance.Between(-5, 5), m_chance.Between(-5, 5));
    if (foe) place = foe->GetCoords();
    unsigned targetId = foe ? foe->GetObjectId() : 0;
    // Also set when it is 0, so that the enemy of an earlier action doesn't remain the combat
    // enemy.
    GetController().SetCombatEnemy(targetId);
    GetController().HandleActionFromMouse(/*moveOnly=*/false, /*primary=*/m_chance.Is(70), /*standStill=*/true,
                                          /*second=*/false, place, targetId);
    return foe ? Describe(*foe) : kDone;
}

std::string RandomPlayer::ClickSecondButton() {
    const Character* foe = m_chance.From(FindTargets());
    if (!foe) return "";
    unsigned targetId = foe->GetObjectId();
    GetController().SetCombatEnemy(targetId);
    // With primary false this is the second button. One click in five is made standing still; in
    // the others the character may walk up to the foe.
    GetController().HandleActionFromMouse(/*moveOnly=*/false, /*primary=*/false, /*standStill=*/m_chance.Is(20),
                                          /*second=*/false, foe->GetCoords(), targetId);
    return Describe(*foe);
}

std::string RandomPlayer::Steer() {
    const float east = m_chance.Between(-3, 3), north = m_chance.Between(-3, 3);
    // Stick input belongs to mode 1. The loop has no return inside it, so the mode is put back to
    // 0 below however the steering ends.
    gGameEngine->SetInputMode(1);
    // Counts down in whole frames: 50 ms with frames of 16 ms go 50, 34, 18, 2 and so make four
    // frames.
    for (int left = m_chance.Time(50, 3000); left > 0 && !IsLate(); left -= m_frameMs) {
        // Worked out anew in each frame from where the player now stands, so the goal keeps moving
        // ahead as it would with a stick held in one direction.
        const WorldVec3 ahead = GetPlaceAround(GetPlayer(), east, north);
        if (ahead.GetRegion()) GetController().HandleActionFromJoystick(ahead, /*standStill=*/false);
        Frame(m_frameMs);
    }
    gGameEngine->SetInputMode(0);
    return std::to_string(static_cast<int>(east)) + ", " + std::to_string(static_cast<int>(north));
}

std::string RandomPlayer::FillBar() {
    PlayerHotSlotCtrl& bar = GetPlayer().GetPlayerHotSlotCtrl();
    const unsigned slot = m_chance.Pick(PlayerHotSlotCtrl::kNumSlots);
    if (m_chance.Is(20)) {
        // The scroll lives only until the end of this block, so the bar mustn't hold on to this
        // pointer after SetHotSlot.
        HotSlotOptionScroll scroll("play/scroll.dbr");
        scroll.SetPlayer(&GetPlayer());
        bar.SetHotSlot(slot, &scroll);
        return "a scroll";
    }
    std::vector<Skill*> skills = GetSkills();
    // Skills granted by items are added to the learned ones, since both can be put on the bar.
    std::ranges::copy(GetPlayer().GetSkillManager().GetItemSkillList(), std::back_inserter(skills));
    // Only with an empty cursor, because the skill travels over the cursor and would get in the
    // way of an item carried there.
    const Skill* skill = m_ui->cursor.IsEmpty() ? m_chance.From(skills) : nullptr;
    if (!skill) return "";
    // The order matters: the cursor makes the option out of the skill it carries, the bar takes
    // it, and Cancel then frees the cursor for the next action.
    m_ui->cursor.PickUpSkill(skill->GetObjectId());
    bar.SetHotSlot(slot, m_ui->cursor->GetOption());
    m_ui->cursor->Cancel();
    return Describe(*skill);
}

std::string RandomPlayer::PressKey() {
    const unsigned slot = m_chance.Pick(PlayerHotSlotCtrl::kNumSlots);
    // An empty slot has no option, and pressing its key would test nothing.
    if (!GetPlayer().GetPlayerHotSlotCtrl().GetHotSlotOption(slot)) return "";
    const Entity* target = m_chance.Is(80) ? m_chance.From(FindTargets()) : nullptr;
    // Without a target, or in one press out of five, the key is pressed over the player's own
    // character.
    PressSlotKey(slot, target ? *target : GetPlayer());
    return "slot " + std::to_string(slot);
}

std::string RandomPlayer::Break() {
    const Destructible* thing = m_chance.From(FindAll<Destructible>(kSightRange));
    if (!thing) return "";
    Click(*thing);
    return Describe(*thing);
}

std::string RandomPlayer::HoldButton() {
    const Character* foe = m_chance.Is(70) ? m_chance.From(FindTargets()) : nullptr;
    // Walk makes its first click at once, while for a foe the first click comes from RepeatClick.
    const std::string done = foe ? Describe(*foe) : Walk();
    if (done.empty()) return "";
    m_holdMs = m_chance.Time(300, 5000);
    m_heldTarget = foe ? foe->GetObjectId() : 0;
    // Kept even when a foe is held: RepeatClick falls back to this place once the foe is gone.
    m_heldPlace = GetPlaceAround(GetPlayer(), m_chance.Between(-15, 15), m_chance.Between(-15, 15));
    return done;
}

// In every frame of a held button the host sends the click again.
void RandomPlayer::RepeatClick(int elapsedMs) {
    if (m_holdMs <= 0 || !HasPlayer()) return;
    m_holdMs -= elapsedMs;
    // Looked up by id in each frame, because the foe may have been destroyed since the button went
    // down. One that has left the world has no region and isn't clicked either.
    const auto* foe = ObjectManager::GetObject<Character>(m_heldTarget);
    if (foe && foe->GetRegion()) {
        Click(*foe);
    } else if (m_heldPlace.GetRegion()) {
        Click(m_heldPlace);
    }
    // The last click is sent with false, which ends the repetition: with 10 ms left and 16
    // elapsed, m_holdMs becomes -6 and the click still goes out.
    GetController().SetCommandRepeated(m_holdMs > 0);
}

std::vector<Skill*> RandomPlayer::GetSkills() const {
    std::vector<Skill*> skills = GetPlayer().GetSkillManager().GetSkillList();
    // Keeps the activated skills of the play records that have at least one level. Passive skills
    // can't be cast, and a skill at level 0 isn't learned yet; Unlearn also needs a level to take
    // away.
    std::erase_if(skills, [](const Skill* skill) {
        return !DynamicCast<SkillActivated>(skill) || !skill->GetObjectName().starts_with("play/skill") ||
               skill->GetSkillLevel() == 0;
    });
    return skills;
}

bool RandomPlayer::OrderSkill(const Skill& skill, const Entity* target) {
    ControllerPlayer& controller = GetController();
    // Without a target the skill is aimed at the spot where the player stands, with 0 as the
    // target's id.
    const WorldVec3 place = (target ? *target : GetPlayer()).GetCoords();
    unsigned targetId = target ? target->GetObjectId() : 0;
    const bool isSelf = target == &GetPlayer();
    // At most one of the two is set and the other is cleared, so no target of an earlier order
    // remains. Cast on itself, a player with id 7 gives enemy 0 and ally 7; a foe with id 9 gives
    // enemy 9 and ally 0.
    controller.SetCombatEnemy(isSelf ? 0 : targetId);
    controller.SetCombatAlly(isSelf ? targetId : 0);
    controller.SetMouseRepeatData(targetId, place);
    return controller.SendSkillAction(&GetPlayer(), /*standStill=*/false, /*second=*/false, skill.GetObjectId(), place,
                                      targetId);
}

std::string RandomPlayer::Cast() {
    const Skill* skill = m_chance.From(GetSkills());
    if (!skill) return "";
    const Entity* target = m_chance.Is(80) ? m_chance.From(FindTargets()) : nullptr;
    // With foes in sight this makes about 80% at a foe, 10% at the player and 10% at the ground.
    // With none in sight, the last two share the casts evenly.
    if (!target && m_chance.Is(50)) target = &GetPlayer();
    // The result isn't looked at, so the text tells what was ordered and not that the skill really
    // went off.
    OrderSkill(*skill, target);
    return Describe(*skill) + " on " + (target ? Describe(*target) : "the ground");
}

std::string RandomPlayer::Die() {
    // Taking life is left to the side that has authority, so a guest does nothing here.
    if (!IsAuthority()) return "";
    GetPlayer().SubtractLife(100'000, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false, /*mayGib=*/false);
    return kDone;
}

// --- The world -------------------------------------------------------------------------------------------------------

std::string RandomPlayer::UseThing() {
    std::vector<FixedActor*> things = FindAll<FixedActor>(kSightRange);
    // Most of the time only things of interest remain, but in three cases out of ten plain scenery
    // may be clicked as well.
    if (m_chance.Is(70)) std::erase_if(things, [](const FixedActor* thing) { return !thing->IsOfInterest(); });
    const FixedActor* thing = m_chance.From(things);
    if (!thing) return "";
    Click(*thing);
    return Describe(*thing);
}

// As the script of a lock would, for whoever has its key.
std::string RandomPlayer::TurnKey() {
    // Takes any fixed actor in sight, door or not, so the command also reaches things that have no
    // lock.
    const FixedActor* thing = m_chance.From(FindAll<FixedActor>(kSightRange));
    if (!thing) return "";
    gGameEngine->GetNetworkInterface()->QuestCommandLockDoor(thing->GetObjectId(), /*locked=*/m_chance.Is(30));
    return Describe(*thing);
}

std::string RandomPlayer::WaitForHour() {
    if (!IsAuthority()) return "";
    const unsigned hour = m_chance.Pick(24);
    // A day runs from 0 to 1, so 18 o'clock is 0.75. Dividing by 24.0 matters: with whole numbers
    // each hour would become 0.
    gEngine->GetAmbianceManager()->SetTime(hour / 24.0);
    m_hasHourChanged = true;
    return std::to_string(hour) + " o'clock";
}

std::string RandomPlayer::Talk() {
    // An open conversation is answered first, and nobody else is clicked meanwhile. This is also
    // what VisitServant relies on when it calls Talk in its loop.
    if (m_ui->conversation.IsOpen()) {
        constexpr ConversationStepType kAnswers[] = {ConversationStepType::Generic, ConversationStepType::Accept};
        return m_ui->conversation.Answer(m_chance.From(kAnswers)) ? "and answers" : "";
    }
    const Npc* npc = m_chance.From(FindAll<Npc>(kSightRange));
    if (!npc) return "";
    Click(*npc);
    const std::string name = Describe(*npc);
    // In the other cases the next action may come while the player is still on the way, and so
    // break the visit off.
    if (m_chance.Is(70)) WaitForService();
    return name;
}

// As a script or an item would give it.
std::string RandomPlayer::TakeOnErrand() {
    // Pick counts from 0 while the errand files count from 1, hence the added 1.
    const std::string errand = GetErrandFile(1 + static_cast<int>(m_chance.Pick(kNumErrands)));
    gGameEngine->QuestCommandBeginQuestTask(errand, 1);
    return errand;
}

// The click only sends the player on the way, so this runs frames until one of the servants'
// windows opens, for at most 6 s. It also gives up when the run is late or the player is gone. The
// shrine's window isn't waited for.
bool RandomPlayer::WaitForService() {
    constexpr int kPatienceMs = 6000;
    const auto isServed = [this] {
        return m_ui->conversation.IsOpen() || m_ui->market.IsOpen() || m_ui->crafter.IsOpen() || m_ui->stash.IsOpen();
    };
    for (int left = kPatienceMs; left > 0 && !IsLate() && HasPlayer() && !isServed(); left -= m_frameMs)
        Frame(m_frameMs);
    return isServed();
}

// Goes to the village, wherever it is, and deals with somebody there for a while.
std::string RandomPlayer::VisitServant() {
    constexpr const char* kServants[] = {"merchant", "smith", "carter", "hunter"};
    const std::string record = "records/creatures/village/" + std::string(m_chance.From(kServants)) + ".dbr";
    // The journey itself can use up the time, so lateness is checked again after arriving.
    if (!TravelTo({24, 0, 32}) || IsLate()) return "";
    const Npc* npc = Find<Npc>(record);
    if (!npc) return "";
    Click(*npc);
    // Told as a text of its own and not as nothing done, so the log shows a servant who was
    // clicked and didn't answer.
    if (!WaitForService()) return "nobody, though it clicked on " + record;
    // Makes 5 to 24 dealings, and checks before each that the player is still there and the time
    // isn't over.
    for (unsigned left = 5 + m_chance.Pick(20); left > 0 && HasPlayer() && !IsLate(); --left) {
        // DoOneOf returns nothing, so Talk's text is cast to void to give both branches the same
        // type.
        m_ui->conversation.IsOpen() ? void(Talk()) : DoOneOf(kWindowActions);
        Wait(m_chance.Time(1, 500));
    }
    return record;
}

std::string RandomPlayer::RestoreShrine() {
    constexpr char kOffering[] = "records/items/crafting/beastfang.dbr";
    if (!m_ui->shrine.IsOpen()) return "";
    // Works over two calls: the first one gets the offering, and a later one, with the window
    // still open, restores the shrine.
    if (!GetPlayer().HasItem(kOffering)) return Give(kOffering);
    return m_ui->shrine.Restore() ? kDone : "";
}

std::string RandomPlayer::OpenRiftgate() {
    gGameEngine->CreateFixedItemTeleport();
    return kDone;
}

std::string RandomPlayer::CommandPet() {
    const PetPen::Entry pet = m_chance.From(GetPlayer().GetPetPen().GetPets());
    // An entry with id 0 is what comes of an empty pen.
    if (pet.petId == 0) return "";
    if (m_chance.Is(10)) {
        GetController().ReleasePet(pet.petId);
        return "to go";
    }
    // Reached in 90% of the calls, so about 10% dismiss the pet, 18% change its mind and 72% give
    // it an order.
    if (m_chance.Is(20)) {
        using Mind = Monster::ControllerType;
        // The pen notes the pet's skill by reference, while the controller type is set by the
        // skill's id on this player.
        const unsigned skillId = GetPlayer().GetSkillManager().GetSkillIdFromReference(pet.skillReference);
        GetPlayer().SetPetControllerType(skillId, m_chance.Is(50) ? Mind::Aggressive : Mind::Default);
        return "to be another";
    }
    const Character* foe = m_chance.From(FindTargets());
    unsigned targetId = foe ? foe->GetObjectId() : 0;
    const Entity& goal = foe ? *static_cast<const Entity*>(foe) : GetPlayer();
    // The place is near the foe if there is one and otherwise near the player, up to 9 away on
    // each axis.
    const WorldVec3 place = GetPlaceAround(goal, m_chance.Between(-9, 9), m_chance.Between(-9, 9));
    if (!place.GetRegion()) return "";
    // Chooses the pet that the following action is meant for, so it has to come first.
    GetController().SetPet(pet.petId);
    GetController().HandlePetAction(&GetPlayer(), false, false, place, targetId);
    return foe ? "to attack " + Describe(*foe) : "to move";
}

std::string RandomPlayer::Teleport() {
    constexpr Vec3 kPlaces[] = {{20, 0, 30}, {74, 0, 32}, {140, 0, 40}, {40, 0, 100}, {70, 0, 120}, {1015, 0, 20}};
    const Vec3 place = m_chance.From(kPlaces);
    gGameEngine->InitiatePlayerTeleport(static_cast<int>(place.x), 0, static_cast<int>(place.z), TeleportEffect{},
                                        /*resetTargetLevel=*/m_chance.Is(20));
    return "to " + std::to_string(static_cast<int>(place.x)) + ", " + std::to_string(static_cast<int>(place.z));
}

// Finds the place before it creates the monster, so a failed search leaves no monster behind that
// belongs to no world. Returns null when there is no reachable point or the record makes no
// monster.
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
    // Holds back while more than six foes are near, or they would pile up over a long run. The
    // authority may have no player of its own, and then this limit doesn't apply.
    if (!player || (HasPlayer() && FindFoes().size() > 6)) return "";
    std::string names;
    if (m_chance.Is(30)) {
        constexpr char kWolf[] = "records/creatures/monsters/moorwolf.dbr";  // which a quest wants
        for (int i = 0; i < 2; ++i) Place(kWolf, *player, 12);
        return kWolf;
    }
    for (unsigned left = 1 + m_chance.Pick(3); left > 0; --left) {
        const Skill* skill = m_chance.From(player->GetSkillManager().GetSkillList());
        // A skill from elsewhere has no foe made for it. Skipping it still uses up one of the one
        // to three tries.
        if (!skill || !skill->GetObjectName().starts_with("play/skill")) continue;
        // Cuts off "play/", which is five characters: "play/skill7.dbr" leads to
        // "play/foe_skill7.dbr".
        const std::string record = "play/foe_" + skill->GetObjectName().substr(5);
        // Only those that found a place are named, so the text stays empty if none did.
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
    // Static, so the list of records is gathered once and not at each find.
    static const std::vector<std::string> kItems = GetItemRecords();
    const unsigned count = m_chance.Is(10) ? 40 : 1;  // many fill the bags
    std::string record;
    // Each item is drawn separately, so in the text of a find of 40 the record is only that of the
    // last one.
    for (unsigned i = 0; i < count; ++i) record = Give(m_chance.From(kItems));
    return std::to_string(count) + " of " + record;
}

std::string RandomPlayer::Give(const std::string& record) {
    // Seeds run from 1 to 1000, so 0 is never used. The record is returned below, which lets
    // RestoreShrine and Craft tell in one line what they fetched.
    GetPlayer().GiveItemToCharacter(Item::CreateItem({.baseName = record, .seed = 1 + m_chance.Pick(1000)}),
                                    /*quiet=*/false);
    return record;
}

std::string RandomPlayer::Drop() {
    const Item* item = m_chance.From(GetShownItems());
    if (!item) return "";
    GetController().SendDropItemRandom(item->GetObjectId());
    return item->GetObjectName();
}

std::string RandomPlayer::TakeOntoCursor() {
    std::vector<Item*> items = GetShownItems();
    if (m_ui->stash.IsOpen()) {
        // Half the time only the stashes are drawn from; otherwise their contents are added to
        // what the player has with it.
        if (m_chance.Is(50)) items.clear();
        for (const InventorySack* sack : {&GetPlayer().GetPrivateStash(), gGameEngine->GetCurrentTransferSack()})
            AddItems(*sack, items);
    }
    Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(items) : nullptr;
    if (!item) return "";
    // The condition covers both parts before the question mark: an item outside the bags is always
    // picked up, and one in a bag is used in 30% of the cases.
    m_chance.Is(70) || !IsInBag(*item) ? m_ui->cursor.PickUp(*item) : m_ui->cursor.Use(*item);
    return item->GetObjectName();
}

std::string RandomPlayer::PutFromCursor() {
    if (m_ui->cursor.IsEmpty()) return "";
    using Slot = EquipmentCtrlLocation;
    constexpr Slot kSlots[] = {Slot::Head, Slot::Neck, Slot::HandRight, Slot::HandLeft, Slot::Finger1, Slot::Finger2};
    constexpr float kBagWidth = 384, kBagHeight = 256;  // pixels
    // The member offers its own methods with a dot, while the arrow leads to the handler behind
    // it. The handler is taken once here because the cases below use it throughout.
    CursorHandler& cursor = *m_ui->cursor.operator->();
    const Vec2 point{m_chance.Between(0, kBagWidth), m_chance.Between(0, kBagHeight)};
    // Has to be set before the bag cases, whose calls take no point and go by this position.
    cursor.SetRelativePosition(point);
    // Without an open stash only 0 to 6 are drawn, so the stash cases must stay at 7 and above.
    // With it open, default stands for 9. Equipment and bag places have two numbers each and so
    // come up twice as often.
    switch (m_chance.Pick(m_ui->stash.IsOpen() ? 10 : 7)) {
        case 0:
            cursor.ActivateWorld();
            return "on the ground";
        case 1:
        case 2:
            cursor.PrimaryEquipActivate(m_chance.From(kSlots));
            return "on the equipment";
        case 3:
            cursor.Escape();
            return "and escapes";
        case 4:
        case 5:
            m_chance.Is(80) ? cursor.PrimaryInventoryActivate() : cursor.SecondaryInventoryActivate();
            return "on a place in the bag";
        case 6:
            cursor.QuickDropInInventory(/*sackIndex=*/0);
            return "on the bag";
        case 7:
            cursor.QuickDropInTransfer(/*sackIndex=*/0);
            return "on the stash";
        case 8:
            cursor.PrimaryTransferActivate(point);
            return "on a place in the stash";
        default:
            cursor.PrimaryStashActivate(point);
            return "on a place in the private stash";
    }
}

std::string RandomPlayer::Stash() {
    if (!m_ui->stash.IsOpen()) return "";
    // Nothing is taken when the cursor is already full, and then nothing is done. Otherwise the
    // item is put down by PutFromCursor's own choice, which may well be a place outside the stash.
    const std::string item = TakeOntoCursor();
    return item.empty() ? "" : item + ", " + PutFromCursor();
}

// Relics, enchantments and looks go into what is worn or lies in the bag that is shown.
std::string RandomPlayer::SetIntoEquipment() {
    std::vector<Item*> pieces = GetBelongings(), targets = GetShownItems();
    std::erase_if(pieces, [](const Item* item) {
        const bool isPiece =
            DynamicCast<ItemRelic>(item) || DynamicCast<ItemEnchantment>(item) || DynamicCast<ItemTransmuter>(item);
        return !isPiece || !IsInBag(*item);
    });
    std::erase_if(targets, [](const Item* item) { return !DynamicCast<ItemEquipment>(item); });
    Item* piece = m_ui->cursor.IsEmpty() ? m_chance.From(pieces) : nullptr;
    const Item* target = m_chance.From(targets);
    if (!piece || !target) return "";
    const std::string name = piece->GetObjectName() + " into " + target->GetObjectName();
    // Using a piece should leave it on the cursor, waiting for its target. If the cursor is still
    // empty, there is nothing to set and the action ends.
    m_ui->cursor.Use(*piece);
    if (m_ui->cursor.IsEmpty()) return "";
    bool inOtherHands = false;
    const EquipmentCtrlLocation slot =
        GetController().GetEquipmentCtrl().GetEquippedLocation(target->GetObjectId(), inOtherHands);
    // A worn target is reached by its slot, one in a bag by its position on the sack that has the
    // focus.
    if (slot != EquipmentCtrlLocation::None) {
        m_ui->cursor->PrimaryEquipActivate(slot);
    } else {
        PlayerInventoryCtrl& bags = GetController().GetInventoryCtrl();
        const InventorySack& shown = *bags.GetSack(static_cast<int>(bags.GetFocusSackNumber()));
        const Vec2 corner = shown.GetItemPosition(target->GetObjectId());
        // One pixel inwards from the corner, so that the point lies in the item and not on its
        // border: a corner at 64, 32 is clicked at 65, 33.
        m_ui->cursor->SetRelativePosition({corner.x + 1, corner.y + 1});
        m_ui->cursor->PrimaryInventoryActivate();
    }
    return name;
}

// As a right click does.
std::string RandomPlayer::Wear() {
    const Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(GetUnwornEquipment()) : nullptr;
    if (!item) return "";
    const unsigned itemId = item->GetObjectId();
    EquipmentCtrl& equipment = GetController().GetEquipmentCtrl();
    std::vector<unsigned> displaced, none;
    // Fills displaced with what had to make way. From here on those items are this method's to put
    // away, or they would be lost.
    if (!equipment.SmartAutoInsert(itemId, displaced)) return "";
    if (!equipment.ContainsItem(itemId)) {  // a two-handed weapon waits until both hands are free
        // With a sword and a shield in hand, both are taken off here, and the second insertion
        // then finds free hands and should displace nothing.
        for (const unsigned heldId : displaced) equipment.RemoveItem(heldId);
        equipment.SmartAutoInsert(itemId, none);
    }
    PlayerInventoryCtrl& bags = GetController().GetInventoryCtrl();
    // The new piece leaves the bag before the old ones go in, so its room can be used for them.
    bags.RemoveItem(itemId, /*wholeStack=*/true);
    for (const unsigned heldId : displaced) {
        // An id of 0 stands for no item. What fits into none of the sacks is kept until there is
        // room, so a full bag doesn't swallow it.
        if (heldId != 0 && !bags.AddItem(heldId, /*anySack=*/true)) bags.KeepUntilThereIsRoom(heldId);
    }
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
    // An item already on the cursor is sold in any case, and buying only happens with an empty
    // cursor.
    Item* own = m_chance.Is(50) && m_ui->cursor.IsEmpty() ? m_chance.From(GetShownItems()) : nullptr;
    if (own) m_ui->cursor.PickUp(*own);
    // Read before the deal, like the price text below, as CheckPrice compares the two with the
    // gold afterwards.
    const unsigned merchantId = m_ui->market.GetOwnerId(), gold = GetPlayer().GetCurrentMoney();
    std::vector<GameTextLine> text;
    if (!m_ui->cursor.IsEmpty()) {
        gGameEngine->CreateUIPlayerSellText(merchantId, m_ui->cursor->GetId(), text);
        m_ui->cursor->SetMarketId(merchantId);
        // If the merchant refuses, the item stays on the cursor for a later action to deal with.
        if (!m_ui->cursor->PrimaryMarketActivate()) return "";
        CheckPrice("a sale", text, gold);
        return "and sells";
    }
    using Shelf = Market_TypeEnum;
    constexpr Shelf kShelves[] = {Shelf::Melee, Shelf::Armor, Shelf::Misc, Shelf::BuyBack};
    std::vector<Item*> offers;
    // The merchant may have no such shelf, and then there are no offers.
    if (const InventorySack* shelf = gGameEngine->GetMarketInventorySack(merchantId, m_chance.From(kShelves)))
        AddItems(*shelf, offers);
    const Item* offer = m_chance.From(offers);
    if (!offer) return "";
    // Copied before the purchase, after which the offer may no longer be at hand.
    const std::string name = offer->GetObjectName();
    gGameEngine->CreateUIPlayerBuyText(merchantId, offer->GetObjectId(), text);
    if (!m_ui->market.Buy(*offer)) return "";
    CheckPrice("a purchase", text, gold);
    return "and buys " + name;
}

// A guest pays when the server has answered.
void RandomPlayer::CheckPrice(const std::string& deal, const std::vector<GameTextLine>& shown, unsigned goldBefore) {
    constexpr int kAnswerMs = 1000;
    const auto getGold = [] { return GetPlayer().GetCurrentMoney(); };
    // The wait also ends when the player is gone, so that is asked once more before the gold is
    // read. If the gold doesn't change within a second, nothing is compared.
    if (!WaitUntil(kAnswerMs, [&] { return !HasPlayer() || getGold() != goldBefore; }) || !HasPlayer()) return;
    const std::wstring& text = shown.front().text;
    // Reads the first number in the first line shown: "Price: 250" gives 250. Without a digit the
    // search returns npos, which min turns into the end of the text, and the price becomes 0.
    const unsigned long price =
        std::wcstoul(text.c_str() + std::min(text.find_first_of(L"0123456789"), text.size()), nullptr, 10);
    // The amounts are unsigned, so the smaller is taken from the larger: going from 100 to 130 in
    // a sale and from 100 to 70 in a purchase both give 30.
    const unsigned paid = std::max(getGold(), goldBefore) - std::min(getGold(), goldBefore);
    if (paid != price)
        Fail("what is paid is what was shown", deal, std::to_string(paid) + " for " + std::to_string(price));
}

// First it finds what the craft needs, and learns the formula.
std::string RandomPlayer::Craft() {
    constexpr char kFormula[] = "records/items/crafting/fenwardformula.dbr";
    constexpr const char* kNeeded[] = {"records/items/crafting/greypelt.dbr", "records/items/crafting/beastfang.dbr"};
    if (!m_ui->crafter.IsOpen()) return "";
    const auto* formula = ObjectManager::GetObject<ItemArtifactFormula>(gGameEngine->IsItemInFormulas(kFormula));
    // The formula is read only if it isn't known yet, and with a free cursor, since using an item
    // goes over the cursor.
    if (Item* unread = FindOwn(kFormula); unread && !formula && m_ui->cursor.IsEmpty()) {
        m_ui->cursor.Use(*unread);
        return "after learning";
    }
    if (!formula) return Give(kFormula);
    for (const char* record : kNeeded) {
        if (!GetPlayer().HasItem(record)) return Give(record);
    }
    return m_ui->crafter.Craft(*formula) ? formula->GetObjectName() : "";
}

// What an enchanter's window would offer.
std::string RandomPlayer::AskEnchanter() {
    const auto* item = DynamicCast<ItemEquipment>(m_chance.From(GetUnwornEquipment()));
    if (!item) return "";
    const unsigned id = item->GetObjectId();
    if (m_chance.Is(30)) {
        GetController().SendEnchanterDismantleCmd(id, 1, 0, 0);
        return "to dismantle " + item->GetObjectName();
    }
    // There is nothing to recover from a piece that carries neither a relic nor an enchantment.
    if (!item->HasRelic() && !item->HasEnchantment()) return "";
    // Whether to keep the relic is left to chance, but removing the enchantment is asked for only
    // when there is one.
    GetController().SendEnchanterRecoveryCmd(id, ObjectManager::CreateObjectID(), /*recoverRelic=*/m_chance.Is(50),
                                             /*removeEnchantment=*/item->HasEnchantment());
    return "about " + item->GetObjectName();
}

std::string RandomPlayer::TidyBags() {
    m_chance.Is(50) ? GetController().GetInventoryCtrl().SortPrimarySack(m_chance.Pick(4))
                    : GetController().GetInventoryCtrl().CompleteSackRelics();
    return kDone;
}

// Compared with what is worn, as the pointer moves over the item.
std::string RandomPlayer::ReadTooltip() {
    Player& player = GetPlayer();
    Item* item = m_chance.From(GetShownItems());
    if (!item) return "";
    // The comparison needs this second figure of the player. It is made at the first tooltip and
    // then kept.
    if (!player.GetDisplayPlayer()) player.CreateDisplayPlayer();
    // The worn items must be set before the text is made, as they are what it compares with. The
    // lines themselves aren't checked; making them is the test.
    item->SetEquippedItems(player.GetAttachedItems(), "tagItemCompare", /*flag=*/false);
    std::vector<GameTextLine> lines;
    item->GetUIDisplayText(&player, lines);
    return item->GetObjectName();
}

std::string RandomPlayer::CloseWindows() {
    m_ui->CloseWindows();
    return kDone;
}

// --- Other players ---------------------------------------------------------------------------------------------------

unsigned RandomPlayer::PickOtherPlayer() {
    std::vector<unsigned> ids = gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame();
    // Takes out the player itself, so nobody invites or trades with themselves. When playing alone
    // the list is then empty and the result is 0, which the callers take as nobody.
    std::erase(ids, gGameEngine->GetPlayerId());
    return m_chance.From(ids);
}

std::string RandomPlayer::InviteToParty() {
    const unsigned other = PickOtherPlayer();
    if (other == 0) return "";
    // The party goes by the inviter's own id.
    gGameEngine->InvitePlayerToParty(other, /*party=*/static_cast<int>(gGameEngine->GetPlayerId()));
    return std::to_string(other);
}

std::string RandomPlayer::LeaveParty() {
    const unsigned id = gGameEngine->GetPlayerId();
    if (gGameEngine->GetPartyManager()->IsNotInParty(id)) return "";
    // Joining party 0 is how a player leaves, as there is no separate command here.
    gGameEngine->GetNetworkInterface()->AddPlayerToParty(id, /*party=*/0);
    return kDone;
}

// Moves a trade on by one step per call. It starts one if none is running; otherwise, out of
// eight, one part cancels, two accept, one sets gold, one takes an item back and three offer
// something.
std::string RandomPlayer::TradeWithPlayer() {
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
        trade.HandleFinalizeTradeOutbound();
        return "and accepts";
    }
    if (choice == 3) {
        trade.HandleSetGoldAmountOutbound(m_chance.Pick(30));
        return "for gold";
    }
    Item* offered = GetLiveItem(trade.GetMyTradeState().GetInventorySack().GetFirstItem());
    // With nothing offered yet or a full cursor, this choice goes on to the offering below.
    if (choice == 4 && offered && m_ui->cursor.IsEmpty()) {
        m_ui->cursor.PickUp(*offered);
        return "and takes something back";
    }
    // An item that is already on the cursor is offered as it is, and a new one is picked only when
    // the cursor is empty.
    if (Item* item = m_ui->cursor.IsEmpty() ? m_chance.From(GetShownItems()) : nullptr) m_ui->cursor.PickUp(*item);
    if (m_ui->cursor.IsEmpty()) return "";
    m_ui->cursor->PrimaryTradeActivate();
    return "and offers something";
}

// --- Points ----------------------------------------------------------------------------------------------------------

std::string RandomPlayer::Learn() {
    // Draws from the whole skill list, also those at level 0, since a first point is what learns
    // them. SpendPointOn decides whether it can be spent.
    Skill* skill = m_chance.From(GetPlayer().GetSkillManager().GetSkillList());
    return skill && SpendPointOn(*skill) ? Describe(*skill) : "";
}

std::string RandomPlayer::Unlearn() {
    Skill* skill = m_chance.From(GetSkills());
    // The point is given back only after the level has really gone down, so the points spent and
    // unspent still add up.
    if (!skill || !skill->DecrementSkillLevel()) return "";
    GetPlayer().SetSkillPoints(GetPlayer().GetSkillPoints() + 1);
    return Describe(*skill);
}

std::string RandomPlayer::BindDevotionSkill() {
    auto* devotionSkill = ObjectManager::GetObject<Skill>(GetPlayer().GetSkillManager().FindSkillId("play/star.dbr"));
    Skill* skill = m_chance.From(GetSkills());
    // A skill whose record already has an autocast of its own can't take another.
    if (!skill || skill->HasAutocastInDbr()) return "";
    // The bond is kept on both sides: the skill knows what it sets off, and the devotion skill
    // knows its parent. Both calls belong together.
    skill->SetAutocastSkill(devotionSkill, devotionSkill->GetTemplateAutoCast(), /*quiet=*/false);
    devotionSkill->SetDevotionParent(skill->GetObjectId());
    return Describe(*skill);
}

std::string RandomPlayer::Train() {
    // Pointers to the controller's methods, one for each attribute, so that a drawn one can be
    // called below. The brackets around the pointer there are needed, as the call would otherwise
    // bind first.
    constexpr void (ControllerPlayer::*kSpend[])() = {
        &ControllerPlayer::IncrementCharacterStrength, &ControllerPlayer::IncrementCharacterDexterity,
        &ControllerPlayer::IncrementCharacterIntelligence, &ControllerPlayer::IncrementCharacterLife,
        &ControllerPlayer::IncrementCharacterMana};
    if (GetPlayer().GetModifierPoints() == 0) return "";
    (GetController().*m_chance.From(kSpend))();
    return kDone;
}

}  // namespace GAME::play
