// What must hold after a quiet spell.
#include <algorithm>
#include <map>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatManager.h"
#include "game/combat/duration/DurationDamageManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/EquipmentCtrl.h"
#include "game/inventory/Inventory.h"
#include "game/inventory/InventorySack.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/items/consumables/OneShot.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/bosses/Terracotta.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedItemGravestone.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "tests/play/DrawnQuests.h"
#include "tests/play/RandomPlayer.h"
#include "tests/support/KeptTotals.h"

namespace GAME::play {

using namespace sample;

// Each check answers with an empty text when its rule holds or can't be judged here, and otherwise
// with what is wrong. Values that differ from case to case, such as distances and amounts, mostly
// go to m_details, so that the answer stays alike for the same cause.
const std::vector<RandomPlayer::Invariant> RandomPlayer::kInvariants = {
    {"a monster that can reach a player attacks", &RandomPlayer::CheckFoesAttack},
    {"nothing holds the player", &RandomPlayer::CheckPlayerIsFree},
    {"a timed buff ends", &RandomPlayer::CheckBuffsEnd},
    {"a blow deals what its text tells", &RandomPlayer::CheckBlowIsAsTold},
    {"a worn item casts with the blows", &RandomPlayer::CheckItemsCast},
    {"the player walks", &RandomPlayer::CheckPlayerWalks},
    {"the player casts", &RandomPlayer::CheckPlayerCasts},
    {"pets follow", &RandomPlayer::CheckPetsFollow},
    {"pets stay as good as new", &RandomPlayer::CheckPetsAreAsGoodAsNew},
    {"totals are up to date", &RandomPlayer::CheckTotals},
    {"equipment comes to rest", &RandomPlayer::CheckEquipmentRests},
    {"a quest pays once", &RandomPlayer::CheckQuestsPayOnce},
    {"a grave gives back half of what the death took", &RandomPlayer::CheckGraveGivesBack},
};

const std::vector<RandomPlayer::Invariant> RandomPlayer::kInvariantsAlone = {
    {"monsters go home", &RandomPlayer::CheckMonstersGoHome},
    {"the world comes back", &RandomPlayer::CheckWorldComesBack},
    {"guards make their rounds", &RandomPlayer::CheckGuardsMakeTheirRounds},
    {"what has a lifetime ends", &RandomPlayer::CheckMortalsDie},
};

// A character without an AI controller, or whose controller runs no state, is told as "no state";
// the action state follows in either case.
std::string DescribeState(const Character& character) {
    const auto* controller = character.GetControllerAs<ControllerAI>();
    const char* state = controller ? controller->GetExecutingStateName() : nullptr;
    return std::string(state ? state : "no state") + ", " + character.GetActionStateAsText();
}

// One of these grounds is enough. A character without an AI controller is judged by the first
// three alone.
bool IsHeld(const Character& character) {
    constexpr ActionState kHeld[] = {ActionState::Stun, ActionState::Knockdown, ActionState::Sleep};
    const auto* controller = character.GetControllerAs<ControllerAI>();
    return character.IsImmobilized() || character.DisallowsMovement() ||
           std::ranges::find(kHeld, character.GetActionState()) != std::end(kHeld) ||
           (controller && controller->IsInState("KnockedDown"));  // it is rising
}

// The path's length decides, not the straight distance: a place 4 m away behind a wall is refused
// if the way round it is longer than `longest`. A place outside all regions is refused before a
// path is searched.
bool CanWalkTo(const Character& walker, const WorldVec3& place, float longest) {
    float length = 0;
    return place.GetRegion() && NavManager::Get()->FindPath(walker.GetCoords(), place, &length) && length <= longest;
}

namespace {

float GetDistance(const Entity& a, const Entity& b) { return World::GetDistance(a.GetCoords(), b.GetCoords()); }

// The comparisons are strict, so rectangles that only touch don't overlap: one from 0 to 2 and one
// that begins at 2 may lie side by side.
bool Overlap(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// A stun or a sleep can outlast the fight in which it was dealt.
bool IsHeldDown(const Monster& monster) {
    // Being held is an excuse only while some duration damage is still at work. A monster that
    // stays held after that is not excused by this.
    const bool isHeldByBlow = IsHeld(monster) && !monster.GetCombatManager().GetDurationDamageMgr().IsQuiet();
    return isHeldByBlow || (monster.IsUnderAttack() && monster.GetActionState() != ActionState::Move);
}

// A beast from an earlier quiet spell may have come back with its level, and no monster pursues beyond its leash.
// The chained boss never fights; only that one is invincible. A sheep may have joined a pack, a nest only breeds, and a
// statue stands until somebody is right before it.
bool IsAttacker(const Monster& monster, const Player& player) {
    // Monsters with these minds don't start a fight, so their idleness says nothing. One without a
    // controller can't act at all and is left out as well.
    constexpr std::string_view kPeacefulMinds[] = {"records/controllers/grazing.dbr", "play/calm.dbr"};
    const ControllerMonster* mind = monster.GetMonsterController();
    if (!mind || std::ranges::count(kPeacefulMinds, mind->GetObjectName()) > 0) return false;
    if (DynamicCast<ControllerTerracotta>(mind) && mind->IsInState("Startup")) return false;
    // A monster with patrol points counts even when the player is outside its pursuit range,
    // because its round may bring it closer.
    return monster.IsAlive() && monster.GetObjectName() != kBeast && !monster.IsInvincible() &&
           gGameEngine->GetFactionManager()->IsFoe(&player, &monster, false) &&
           (mind->InPursuitRange(player.GetObjectId()) || !mind->GetPatrolPoints().empty());
}

// The foes that can come to the player.
std::vector<Monster*> FindAttackers(const Player& player, float range) {
    // A player who is dead or not in the world has no attackers, so callers needn't ask first.
    std::vector<Monster*> monsters;
    if (!player.IsAlive() || !player.IsInWorld()) return monsters;
    GetEntitiesInSphere(monsters, player.GetRegion(), {player.GetCoords().GetRegionPosition(), range});
    // The path search comes last, so it runs only for monsters that would attack. It allows a
    // detour of half the range: within 8 m, a way of up to 12 m still counts as reachable.
    std::erase_if(monsters, [&](const Monster* monster) {
        return !IsAttacker(*monster, player) || !CanWalkTo(*monster, player.GetCoords(), range * 1.5f);
    });
    return monsters;
}

}  // namespace

// Before there is a player the text is empty. Region -1 means that he stands in none, and the
// height is left out.
std::string RandomPlayer::DescribePlayer() const {
    if (!HasPlayer()) return "";
    const Player& player = GetPlayer();
    const WorldVec3& place = player.GetCoords();
    return DescribeState(player) + ", in region " +
           std::to_string(place.GetRegion() ? static_cast<int>(place.GetRegion()->GetId()) : -1) + " at " +
           std::to_string(place.GetRegionPosition().x) + ", " + std::to_string(place.GetRegionPosition().z);
}

// --- Monsters --------------------------------------------------------------------------------------------------------

// The players stand still. Whoever is near and can come has to attack within a while. The server knows, for its guests
// as well.
std::string RandomPlayer::CheckFoesAttack() {
    constexpr int kPatienceMs = 20'000;
    // The second range is wider because monsters shift about during the wait. One that was within
    // 8 m at first is blamed only if it is still within 14 m at the end.
    constexpr float kNear = 8, kStillNear = 14;
    constexpr size_t kMostAtOnce = 3;  // more may have no room around a player at a wall
    // This comes before the question of authority, so that a guest's player stands still too while
    // the server watches the monsters around him.
    if (HasPlayer() && !StandStill()) return "the player doesn't rise";
    if (!IsAuthority()) return "";

    // Ids are kept instead of pointers because a monster or a player may be gone after the wait. A
    // monster near two players is noted once, with the later of them.
    std::map<unsigned, unsigned> idle;  // the players whom they can reach, by monster
    for (const Player* player : GetPlayers()) {
        for (const Monster* monster : FindAttackers(*player, kNear))
            idle[monster->GetObjectId()] = player->GetObjectId();
    }
    // A destroyed monster counts as one that has reacted. The loop after the wait relies on this,
    // since it looks monsters up without a null test.
    const auto hasReacted = [](const auto& entry) {  // by an attack, by death, or by flight from an earlier skill
        const auto* monster = ObjectManager::GetObject<Monster>(entry.first);
        return !monster || !monster->IsAlive() || monster->GetActionState() == ActionState::Attack ||
               (monster->GetMonsterController() && monster->GetMonsterController()->IsInState("Scared"));
    };
    // The condition does work each time it is asked: it strikes out whoever has reacted by then.
    // So a single attack at some moment of the 20 seconds is enough, and a monster that rests
    // afterwards is not blamed.
    WaitUntil(kPatienceMs, [&] {
        // Without this the player, who doesn't defend himself, could die before the slower
        // monsters have had their turn.
        if (!m_company) GetPlayer().GetBio().SetCurrentLife(GetPlayer().GetLifeLimit());  // which no machine is told
        std::erase_if(idle, hasReacted);
        return idle.empty();
    });
    for (const auto& [id, playerId] : idle) {
        const auto* monster = ObjectManager::GetObject<Monster>(id);
        const auto* player = ObjectManager::GetObject<Player>(playerId);
        const bool isOnItsWay = monster->IsMoving() && monster->GetMonsterController()->IsInState("Pursue");
        if (!player || IsHeldDown(*monster) || isOnItsWay) continue;  // it may have to go round a wall
        // The situation is judged afresh, because the player may have died or the way may have
        // closed since the first look.
        const std::vector<Monster*> attackers = FindAttackers(*player, kStillNear);
        m_details = monster->GetObjectName() + " at " + std::to_string(GetDistance(*monster, *player)) + " m";
        // With three attackers or fewer around the player an idle one is reported; with a fourth
        // nobody is, since it may just lack room. The monster must itself be among them, or it has
        // lost its reason to attack.
        if (attackers.size() <= kMostAtOnce && std::ranges::find(attackers, monster) != attackers.end())
            return "it stays in " + DescribeState(*monster);
    }
    return "";
}

// First everything that could give new orders is stopped, then the player is given time to rise,
// and only then is his movement awaited. The result tells only whether he is alive again; one who
// still moves after 10 seconds is not reported.
bool RandomPlayer::StandStill() {
    m_ui->CloseWindows();
    m_holdMs = 0;
    GetController().SetCommandRepeated(false);
    m_ui->cursor.PutBack();
    const bool hasRisen = WaitUntil(30'000, [] { return GetPlayer().GetLifeState() == LifeState::Alive; });
    // Without this pause an order that is still on its way could start after the next wait has
    // already found him at rest.
    WaitCalmly(200);  // the last order begins
    WaitUntil(10'000, [] { return !GetPlayer().IsMoving() && !GetPlayer().IsTeleporting(); });
    return hasRisen;
}

// In a network game hosts without a player in the world are passed over. Without a network the
// main player is returned unasked, and FindAttackers looks by itself whether he is in the world.
std::vector<Player*> RandomPlayer::GetPlayers() {
    std::vector<Player*> players;
    if (!gEngine->IsNetworkEnabled()) return {gGameEngine->GetMainPlayer()};
    for (int host = 0; host < ConnectionManager::kNumHosts; ++host) {
        auto* player = ObjectManager::GetObject<Player>(GetConnections().GetHostPlayer(host));
        if (player && player->IsInWorld()) players.push_back(player);
    }
    return players;
}

// Removes every living monster that is a foe of some player, wherever it is in the world, so it
// also reaches those that no player could see.
void RandomPlayer::MakePeace() {
    const FactionManager& factions = *gGameEngine->GetFactionManager();
    const std::vector<Player*> players = GetPlayers();
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        auto* foe = ObjectManager::GetObject<Monster>(id);
        // Both directions are asked, because one side may count the other as a foe without being
        // one in return. The lambda reads `foe`, so it may be called only after the null test
        // below.
        const auto isFoe = [&](Player* player) {
            return factions.IsFoe(player, foe, false) || factions.IsFoe(foe, player, false);
        };
        if (!foe || !foe->IsInWorld() || !foe->IsAlive()) continue;
        const bool isCharmed = foe->GetFaction() != foe->GetOriginalFaction();  // and would soon be a foe again
        if (isCharmed || std::ranges::any_of(players, isFoe))
            foe->SubtractLife(1'000'000, {PlayStatsDamageType::kCombatAttribute}, /*force=*/false, /*mayGib=*/false);
    }
}

void RandomPlayer::PlaceBeasts() {
    for (const Player* player : GetPlayers()) {
        // Nothing is noted where no beast could be placed. The ids are what TakeBeastsAway needs
        // later.
        if (const Monster* beast = Place(kBeast, *player, 5)) m_beasts.push_back(beast->GetObjectId());
    }
}

void RandomPlayer::TakeBeastsAway() {
    // The list is emptied before the first beast is destroyed, so a second call finds nothing to
    // do.
    for (const unsigned id : std::exchange(m_beasts, {})) ObjectManager::DestroyObject(id);
}

// --- The player ------------------------------------------------------------------------------------------------------

std::string RandomPlayer::CheckPlayerIsFree() {
    // The conditions are asked again after the wait, one by one, to tell which of them has failed.
    // The player may also have died meanwhile, and then nothing is judged.
    const Player& player = GetPlayer();
    // What was on its way may still hold it for a while.
    WaitUntil(8000, [&] { return !IsHeld(player) && !player.SkillWarmUp() && player.IsVisible(); });
    if (!player.IsAlive()) return "";
    if (!player.IsVisible() || player.IsHiding()) return "it is invisible";
    if (IsHeld(player)) return "it is held in " + DescribeState(player);
    if (player.SkillWarmUp()) return "a skill stays warmed up";
    return "";
}

// Tries places around the player until he reaches one. A direction without a short path is
// skipped; only one that has a path but isn't reached counts as blocked.
std::string RandomPlayer::CheckPlayerWalks() {
    constexpr float kStep = 4, kNearEnough = 1.2f;  // a way may end a metre before its goal
    constexpr int kMostBlockedWays = 3;
    const Player& player = GetPlayer();
    WaitUntil(8000, [&] { return !IsHeld(player); });
    if (!player.IsAlive()) return "";
    const std::string before = DescribeState(player);
    int numBlockedWays = 0;  // by others who stand there
    for (int i = 0; i < 16; ++i) {
        // The step is 112.5 degrees, five sixteenths of a full turn: 0, 112.5, 225, 337.5, 90 and
        // so on. Five and sixteen share no divisor, so the 16 tries cover all directions 22.5
        // degrees apart, and successive ones lie far from each other.
        const float angle = static_cast<float>(i) * 1.9635f;
        WorldVec3 place = player.GetCoords();
        place.Translate({kStep * std::cos(angle), 0, kStep * std::sin(angle)});
        // The step may lead across a border, so the place needs its region determined anew before
        // it can be put on the floor.
        place = gEngine->GetWorld()->Resolve(place);
        if (place.GetRegion()) place.PutOnFloor();
        if (!CanWalkTo(player, place, kStep * 1.5f)) continue;
        // A late blow may stop it, so it gets several clicks.
        const auto isThere = [&] { return World::GetDistance(player.GetCoords(), place) <= kNearEnough; };
        // Arrival is asked before each click, so no click follows once he is there. A way gets at
        // most four clicks of 3 seconds each.
        for (int clicks = 0; clicks < 4 && !isThere(); ++clicks) {
            Click(place);
            WaitUntil(3000, isThere);
        }
        // The first and second blocked ways lead on to the next direction; the third makes the
        // count 3 and falls through to the failure. A dead player falls through as well, and the
        // next line lets him pass.
        if (!isThere() && player.IsAlive() && ++numBlockedWays < kMostBlockedWays) continue;
        if (!isThere()) return player.IsAlive() ? "it ignores clicks in " + before : "";
        WaitUntil(2000, [&] { return !player.IsMoving(); });
        return "";
    }
    // Also reached when one or two ways were blocked and no other direction had a path.
    return "no way leads from here";
}

std::string RandomPlayer::CheckEquipmentRests() {
    constexpr int kLookMs = 1000, kMostChanges = 4;
    int numChanges = 0;
    std::vector<unsigned> worn = GetPlayer().GetAttachedItems();
    // The condition never comes true, so the wait lasts the whole second and serves to compare the
    // worn items again and again.
    WaitUntil(kLookMs, [&] {
        const std::vector<unsigned> now = GetPlayer().GetAttachedItems();
        // The exchange stores the new list and hands back the former one for the comparison. Four
        // changes in the second are allowed, as the last action may still be settling; the fifth
        // is a failure.
        numChanges += std::exchange(worn, now) != now;
        return false;
    });
    return numChanges > kMostChanges ? "it is put on and off" : "";
}

// Each task that was begun is still in progress or has paid.
std::string RandomPlayer::CheckQuestsPayOnce() {
    // Standings serve as counters here, since each start, paid end and first objective of an
    // errand's task gives exactly 1. For errand 1 they are user8, user7 and user13.
    const auto count = [](const std::string& standing) {
        return static_cast<int>(GetPlayer().GetFactionPack().GetValue(FactionPack::GetFactionFromString(standing)));
    };
    for (int errand = 0; errand <= kNumErrands; ++errand) {
        const std::string file = GetErrandFile(errand);
        const Quest2* quest = Singleton<Quest2Repository>::Get()->GetQuest(file);
        const int begun = count(GetBegunStanding(errand)), paid = count(GetPaidStanding(errand));
        // A guest's task stays open, though blocked, where the server has done the quest before.
        const int open = static_cast<int>(std::ranges::count_if(
            quest->GetTasks(), [](const auto& task) { return task->InProgress(/*ignoreBlocked=*/true); }));
        m_details = std::to_string(begun) + " tasks begun, " + std::to_string(paid) + " paid, " + std::to_string(open) +
                    " in progress";
        // With 3 tasks begun, 2 paid and 1 open the sum fits. If 3 had paid while 1 is open, 4
        // would exceed the 3 begun: a reward came twice. A sum of 2 would mean that a task closed
        // without its reward.
        if (paid + open > begun) return file + " has paid too often";
        if (paid + open < begun) return file + " hasn't paid";
        // A task that was begun may pay its first objective once at most, and needn't have done so
        // yet, so only a surplus is wrong.
        if (errand != 0 && count(GetObjectiveStanding(errand)) > begun) return file + " has paid an objective again";
    }
    return "";
}

// Alone: only the server can let somebody die.
std::string RandomPlayer::CheckGraveGivesBack() {
    constexpr int kDeathMs = 1000, kRiseMs = 30'000, kUseMs = 4000;
    if (m_company || !GetPlayer().IsAlive()) return "";
    const auto getExperience = [] { return static_cast<int>(GetPlayer().GetExperiencePoints()); };
    const WorldVec3 place = GetPlayer().GetCoords();
    // Taken before the death, because the travel back needs a position in the world, while the
    // place itself only knows its position within the region.
    const IntVec3 corner = place.GetRegion()->GetOffsetFromWorld();
    const int before = getExperience();
    const auto isAlive = [] { return GetPlayer().GetLifeState() == LifeState::Alive; };
    Die();
    if (!WaitUntil(kDeathMs, [&] { return !isAlive(); })) return "";  // some skills turn a deadly blow away
    const DeathCounter deaths;                                        // a pet may win experience meanwhile
    if (!WaitUntil(kRiseMs, isAlive)) return "nobody rises";
    const int lost = before - getExperience();
    // Not getting back to the grave says nothing about what it gives, so it is no failure.
    if (!TravelTo(place.GetRegionPosition() + Vec3{static_cast<float>(corner.x), 0, static_cast<float>(corner.z)}))
        return "";
    WaitCalmly(1000);
    // Two rounds: the first click must give back half, and a second one nothing. With 101 lost the
    // first round expects 50 and accepts 49 to 51. In the second round it is also right that no
    // grave is left.
    for (const int expected : {lost / 2, 0}) {
        WaitUntil(kUseMs, [] { return !IsHeld(GetPlayer()); });  // by a late blow
        const std::vector<FixedItemGravestone*> graves = FindAll<FixedItemGravestone>(kSightRange);
        if (graves.empty()) return expected == 0 ? "" : "there is no grave";
        const int poor = getExperience();
        Click(*graves.front());
        // Where nothing is expected this runs for its full time, which gives a wrong second
        // payment the chance to show.
        WaitUntil(kUseMs, [&] { return getExperience() != poor; });
        m_details = std::to_string(lost) + " lost, " + std::to_string(getExperience() - poor) + " given back";
        // Experience from a kill can't be told apart from what the grave gave, so a death in the
        // meantime ends the check without a verdict.
        if (!deaths.counts.empty()) return "";
        if (std::abs(getExperience() - poor - expected) > 1) return "it gives something else";
    }
    return "";
}

std::string RandomPlayer::CheckTotals() { return DescribeOutdatedTotals(); }

// --- Pets ------------------------------------------------------------------------------------------------------------

std::string RandomPlayer::CheckPetsFollow() {
    constexpr int kPatienceMs = 15'000;
    constexpr float kFar = 27;  // its enemy may be as far away as its leash is long, and it stands behind him
    const Player& player = GetPlayer();
    if (!player.IsAlive()) return "";
    // The player moves away three times with pauses, so that a pet which doesn't follow falls
    // clearly behind before it is judged.
    for (int i = 0; i < 3; ++i) {
        Walk();
        WaitCalmly(2500);
    }
    // Only living allies of the one named kind that weren't released are judged; a pet that no
    // longer exists can't be left behind.
    const auto isLeftBehind = [&](const PetPen::Entry& entry) {
        const auto* pet = ObjectManager::GetObject<Monster>(entry.petId);
        return !entry.released && pet && pet->IsAlive() && pet->GetSpeed() >= 0 && GetDistance(*pet, player) > kFar &&
               pet->GetObjectName() == "play/ally.dbr";
    };
    // A reference, so that the wait sees pets that come or go meanwhile.
    const auto& pets = player.GetPetPen().GetPets();
    if (WaitUntil(kPatienceMs, [&] { return std::ranges::none_of(pets, isLeftBehind); })) return "";
    // The wait has just failed, so there is still a pet left behind to be found; the next line
    // uses the result without asking.
    const auto lost = std::ranges::find_if(pets, isLeftBehind);
    return "one stays in " + DescribeState(*ObjectManager::GetObject<Monster>(lost->petId));
}

// --- Items -----------------------------------------------------------------------------------------------------------

// Asked after every action.
std::string RandomPlayer::CheckItemsAreInOnePlace() {
    // Each place adds a text with exactly two spaces, such as " a bag" or " slot 5". More than two
    // spaces therefore mean at least two places, and a new kind of place must keep to that form.
    std::map<unsigned, std::string> places;  // by item
    PlayerInventoryCtrl& bags = GetController().GetInventoryCtrl();
    for (unsigned i = 0; i < bags.GetNumberOfSacks(); ++i) {
        const InventorySack& bag = *bags.GetSack(static_cast<int>(i));
        for (const auto& [id, place] : bag.GetInventory()) {
            places[id] += " a bag";
            const Item* item = ObjectManager::GetObject<Item>(id);
            if (!InventorySack::IsPlace(place)) return item->GetObjectName() + " has no place in its bag";
            for (const auto& [otherId, other] : bag.GetInventory()) {
                if (otherId != id && Overlap(place, other)) return item->GetObjectName() + " lies over another";
            }
        }
    }
    const EquipmentCtrl& equipment = GetController().GetEquipmentCtrl();
    for (int slot = 1; slot <= static_cast<int>(EquipmentCtrlLocation::Medal); ++slot) {
        const unsigned id = equipment.GetItem(EquipmentCtrlLocation{slot});
        // A weapon for both hands has the same id in either slot. It is noted for the right hand
        // only, or it would seem to be in two places.
        const bool fillsBothHands = slot == static_cast<int>(EquipmentCtrlLocation::HandLeft) &&
                                    id == equipment.GetItem(EquipmentCtrlLocation::HandRight);
        if (!fillsBothHands) places[id] += " slot " + std::to_string(slot);
    }
    // What the cursor holds without being fit for trade is not counted as a place, so it may be in
    // a bag at the same time.
    const bool isMoving = !m_ui->cursor.IsEmpty() && m_ui->cursor->IsTradeCapable();
    if (isMoving) places[m_ui->cursor->GetId()] += " the cursor";
    for (const auto& [id, place] : places) {
        const auto* item = ObjectManager::GetObject<Item>(id);
        // An id with no live item behind it is passed over, however many slots share it.
        if (item && std::ranges::count(place, ' ') > 2) return item->GetObjectName() + " is in" + place;
    }
    return "";
}

RandomPlayer::Belongings RandomPlayer::CountBelongings() const {
    const Player& player = GetPlayer();
    // A set, because the same item can turn up by several of these ways, and it must be counted
    // once.
    std::set<unsigned> ids;
    for (const Item* item : GetBelongings()) ids.insert(item->GetObjectId());
    if (!m_ui->cursor.IsEmpty()) ids.insert(m_ui->cursor->GetId());
    // Both weapon sets are asked, so that switching between them doesn't change the count.
    for (const bool alternate : {false, true}) {
        const WeaponSet& hands = GetController().GetEquipmentCtrl().GetWeaponSet(alternate);
        ids.insert({hands.GetItem_HandRight(), hands.GetItem_HandLeft()});
    }
    const auto addSack = [&](const InventorySack& sack) {
        for (const auto& [id, place] : sack.GetInventory()) ids.insert(id);
    };
    addSack(player.GetPrivateStash());
    TradeManager& trade = *gGameEngine->GetTradeManager();
    addSack(trade.GetMyTradeState().GetInventorySack());
    for (const auto& sack : gGameEngine->GetTransferSacks()) addSack(*sack);

    // Gold set aside for a trade is added to the purse; otherwise an open offer would look like a
    // loss.
    Belongings belongings{{"gold", static_cast<int>(player.GetCurrentMoney() + trade.GetGoldSetAside())}};
    for (const unsigned id : ids) {
        if (const Item* item = GetLiveItem(id)) Count(*item, belongings);
    }
    return belongings;
}

void RandomPlayer::Count(const Item& item, Belongings& belongings) {
    const bool isGold = DynamicCast<OneShot_Gold>(&item);  // on the ground, or being picked up
    // A pile of gold is worth its stack size times var1: a stack of 1 with var1 at 250 adds 250 to
    // "gold", the same entry as the purse, so picking it up leaves the sum alone. Five of another
    // item add 5 under its name.
    const unsigned amount = item.GetStackSize() * (isGold ? item.GetRecord().var1 : 1);
    belongings[isGold ? "gold" : item.GetObjectName()] += static_cast<int>(amount);
}

}  // namespace GAME::play
