// What the world must keep while nobody looks.
#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/events/EventManager.h"
#include "engine/network/EnginePackets.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/npc/Npc.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/world/FixedActor.h"
#include "game/world/places/StaticShrine.h"
#include "game/world/scenery/Destructible.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {

using namespace sample;

// Looks after the world around the player: that inhabitants and things outlast a journey, that
// monsters with a lifetime die, that strays go home and that guards walk their round. The free
// functions take stock of the loaded levels as text, and the checks compare such stocks or wait
// for a condition. A check returns an empty string if all is well or if it couldn't be carried
// out, otherwise what is wrong, with more in m_details for some. NoteMortals has to run before
// CheckMortalsDie, which knows only the deaths noted there.
std::string DescribeThing(const Entity& entity) {
    constexpr size_t kFirstBytes = 5;  // the state and the lock
    // The empty string stands for a thing without a state to compare, and callers leave such
    // things out.
    if (!DynamicCast<FixedActor>(&entity) && !DynamicCast<Destructible>(&entity)) return "";
    SpawnEntityPacket packet;
    // The state is read from what would be sent to another machine. The bytes 2, 0 and 1 become "2
    // 0 1 ", and the space at the end is what parts the state from the next word in the messages.
    NetPacketOutBuffer out(&packet);
    entity.WriteReplicationData(out);
    std::string state;
    for (size_t i = 0; i < std::min<size_t>(out.Done(), kFirstBytes); ++i)
        state += std::to_string(packet.GetOutBuffer()[i]) + ' ';
    // Only the server knows whether somebody stands before a shrine.
    const auto* shrine = DynamicCast<StaticShrine>(&entity);
    // The state is the first byte and has a single digit, so replacing one character is enough. An
    // engaged shrine then reads like a dormant one, on whichever machine it is described.
    if (shrine && shrine->GetState() == StaticShrine_State::Engaged)
        state[0] = static_cast<char>('0' + static_cast<int>(StaticShrine_State::Dormant));
    return state;
}

namespace {

// The two places lie a thousand apart, so that going to one leaves the levels of the other behind.
constexpr Vec3 kVillage{12, 0, 32}, kIsle{1012, 0, 14};

// Two steps are followed: a monster led by a player, and a monster led by such a monster. A leader
// that is 0 or no longer exists counts as none.
bool IsLedByPlayer(const Monster& monster) {
    const Character* leader = ObjectManager::GetObject<Character>(monster.GetLeader());
    return leader &&
           (DynamicCast<Player>(leader) || (DynamicCast<Monster>(leader) && leader->GetLeader() != 0 &&
                                            DynamicCast<Player>(ObjectManager::GetObject(leader->GetLeader()))));
}

// Whoever lives in the loaded levels. The player's friends count only before a journey: a charm may end on the way.
std::vector<const Monster*> GetInhabitants(bool withFriends) {
    std::vector<const Monster*> inhabitants;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const auto* monster = ObjectManager::GetObject<Monster>(id);
        if (monster && monster->IsInWorld() && monster->IsAlive() && (withFriends || !IsLedByPlayer(*monster)))
            inhabitants.push_back(monster);
    }
    return inhabitants;
}

// What comes and goes with skills and deaths.
bool IsSummoned(const std::string& record) {
    constexpr const char* kSummoned[] = {"play/ally.dbr", "play/fence.dbr", "play/hound.dbr", "play/prize.dbr", kBeast};
    return std::ranges::find(kSummoned, record) != std::end(kSummoned);
}

using Census = std::map<std::string, std::vector<std::string>>;  // where each came from and stands, by record
// The checks compare only how many there are of each record. The texts serve the message when the
// numbers don't fit.
Census CountInhabitants(bool withFriends) {
    Census census;
    for (const Monster* monster : GetInhabitants(withFriends)) {
        const Entity* leader = ObjectManager::GetObject<Entity>(monster->GetLeader());
        census[monster->GetObjectName()].push_back(
            "from " + (monster->GetProxyParentName().empty() ? "nowhere" : monster->GetProxyParentName()) + " led by " +
            (leader ? leader->GetObjectName() : "nobody") + " in " + DescribeState(*monster) + " in region " +
            std::to_string(monster->GetRegion()->GetId()) + " as " + std::to_string(monster->GetObjectId()));
    }
    return census;
}

// A guard walks away from his chest, and a shrine has rested.
bool ChangesByItself(const Entity& thing) {
    const LoadTable& record = ObjectManager::GetLoadTable(thing.GetObjectName());
    return record.GetFloat("LockedRadius") > 0 || record.GetFloat("shrineDormantTime") > 0;
}

std::map<std::string, std::string> DescribeThings() {  // the state of each, by its record and place
    std::map<std::string, std::string> states;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const auto* entity = ObjectManager::GetObject<Entity>(id);
        // Only things with an id of their own are taken, and none that changes without anybody's
        // doing.
        if (!entity || !entity->IsInWorld() || !entity->HasUniqueID() || ChangesByItself(*entity)) continue;
        const Vec3 place = entity->GetCoords().GetRegionPosition();
        // The key starts with the record and a space, because the callers cut it at the first
        // space to get the record back. The place in it finds the same thing again after the
        // levels were loaded anew.
        if (const std::string state = DescribeThing(*entity); !state.empty())
            states[entity->GetObjectName() + " in region " + std::to_string(entity->GetRegion()->GetId()) + " at " +
                   std::to_string(place.x) + ", " + std::to_string(place.z)] = state;
    }
    return states;
}

// One whelp before and none after gives "1 before: " with its text, then "0 after: ".
std::string Join(const std::vector<std::string>& before, const std::vector<std::string>& after) {
    std::string text = std::to_string(before.size()) + " before: ";
    for (const std::string& one : before) text += one + "; ";
    text += std::to_string(after.size()) + " after: ";
    for (const std::string& one : after) text += one + "; ";
    return text;
}

}  // namespace

bool RandomPlayer::TravelTo(const Vec3& place) {
    // There means within 10 in the world's x and z, with the region's offset added, and no longer
    // on the way.
    const auto isThere = [&] {
        const WorldVec3& now = GetPlayer().GetCoords();
        if (!now.GetRegion() || GetPlayer().IsTeleporting()) return false;
        const IntVec3 corner = now.GetRegion()->GetOffsetFromWorld();
        return std::hypot(now.GetRegionPosition().x + static_cast<float>(corner.x) - place.x,
                          now.GetRegionPosition().z + static_cast<float>(corner.z) - place.z) < 10;
    };
    // If the player is dead or already on a journey no new one begins, but the waiting is the
    // same.
    const auto go = [&] {
        if (GetPlayer().IsAlive() && !GetPlayer().IsTeleporting())
            gGameEngine->InitiatePlayerTeleport(static_cast<int>(place.x), 0, static_cast<int>(place.z),
                                                TeleportEffect{}, /*resetTargetLevel=*/false);
        return WaitUntil(5000, isThere);
    };
    // The second try helps when the first found the player still on another journey and could only
    // wait.
    return go() || go();
}

// The player leaves after a fight, and comes back.
std::string RandomPlayer::CheckWorldComesBack() {
    constexpr int kSettlingMs = 8000, kUnloadingMs = 4000, kArrivalMs = 1000, kLifetimeMs = 10'000;
    // The flag is cleared even if the journey fails, so one change of the hour costs at most one
    // extra trip.
    if (std::exchange(m_hasHourChanged, false) && TravelTo(kIsle)) WaitCalmly(kUnloadingMs);  // who comes by night only
    // Here and below, a dead player or a failed journey ends the check without a failure, since
    // nothing can be compared then.
    if (!GetPlayer().IsAlive() || !TravelTo(kVillage)) return "";
    WaitCalmly(kSettlingMs);
    const Region* village = GetPlayer().GetRegion();
    // The two counts are bounds. Whoever is in the first must be back or have died, and afterwards
    // there may be no more than in the second, which therefore takes in friends, possible
    // hatchlings and companions.
    const Census before = CountInhabitants(/*withFriends=*/false);
    Census atMost = CountInhabitants(/*withFriends=*/true);
    // The reference outlasts the next line, which may add an entry for the nest, because a
    // std::map leaves its entries in place. With 4 whelps and 2 nests the list grows to 6.
    std::vector<std::string>& brood = atMost["play/whelp.dbr"];  // whose dead the nest replaces, up to three
    brood.resize(std::max(brood.size(), 3 * atMost["play/nest.dbr"].size()), "hatched meanwhile");
    std::map<std::string, std::string> things = DescribeThings();
    // Counting starts after the stock was taken, so each death explains one that is missing later.
    DeathCounter deaths;
    if (Monster* mortal = Place(kBeast, GetPlayer(), 5)) mortal->SetLifetime(kLifetimeMs);  // and stays behind
    // The beast just placed must be noted before the journey, or CheckMortalsDie wouldn't know
    // when it is due.
    NoteMortals();
    if (!GetPlayer().IsAlive() || !TravelTo(kIsle)) return "";
    WaitCalmly(kUnloadingMs);
    for (const Monster* monster : GetInhabitants(/*withFriends=*/true)) {  // whom the player has charmed comes along
        // Friends brought along may lose their leader later and then count as inhabitants, so they
        // raise the upper bound.
        if (IsLedByPlayer(*monster)) atMost[monster->GetObjectName()].push_back("came along");
    }
    if (!GetPlayer().IsAlive() || !TravelTo(kVillage)) return "";
    if (GetPlayer().GetRegion() != village) return "";  // a riftgate had led it elsewhere meanwhile
    WaitCalmly(kArrivalMs);
    Census after = CountInhabitants(/*withFriends=*/true);
    for (const auto& [record, all] : before) {
        // Of 5 before, 3 that are left and 2 that died are enough, while 3 and 1 are told as gone.
        // This is asked soon after the return, before the longer wait below.
        if (after[record].size() + deaths.counts[record] >= all.size() || IsSummoned(record)) continue;
        m_details = Join(all, after[record]);
        return record + " is gone";
    }
    WaitCalmly(kSettlingMs);
    // Doubles are looked for only after the settling time, so that those who appear late are
    // counted too.
    after = CountInhabitants(/*withFriends=*/false);
    for (const auto& [record, all] : after) {
        if (all.size() <= atMost[record].size() || IsSummoned(record)) continue;
        m_details = Join(atMost[record], all);
        return record + " is there once more";
    }
    std::erase_if(things, [&](const auto& thing) {  // a fight may have broken a barrel meanwhile
        // One death takes all things of that record out of the comparison, since deaths are known
        // by record and not by place.
        return deaths.counts.contains(thing.first.substr(0, thing.first.find(' ')));
    });
    return CompareThings(things);
}

std::string RandomPlayer::CompareThings(const std::map<std::string, std::string>& before) {
    std::map<std::string, std::string> after = DescribeThings();
    for (const auto& [thing, state] : before) {
        // A thing that has vanished gets an empty state here and so differs. Things that are new
        // are not looked at, and the first difference ends the search.
        if (after[thing] == state) continue;
        m_details = thing + ": " + state + "before, " + after[thing] + "after";
        return thing.substr(0, thing.find(' ')) + " has another state";
    }
    return "";
}

// After each action, because a journey may make a monster forget that it has a lifetime.
void RandomPlayer::NoteMortals() {
    for (const Monster* monster : GetInhabitants(/*withFriends=*/true)) {
        const ControllerMonster* mind = monster->GetMonsterController();
        // The first time noted stays, as try_emplace leaves an existing entry alone. A lifetime of
        // 10000 noted at 50000 makes 60000, and a later call doesn't put it off.
        if (mind && mind->GetLifeTime() > 0)
            m_deaths.try_emplace(monster->GetObjectId(), GetGameTime() + mind->GetLifeTime());
    }
}

// No time passes in a level that nobody visits, so whoever comes back from there gets as long again.
std::string RandomPlayer::CheckMortalsDie() {
    constexpr int kPatienceMs = 18'000;
    // Only those who were due before this moment are looked for. Who becomes due during the wait
    // is left to a later check.
    const int start = GetGameTime();
    const Monster* survivor = nullptr;
    WaitUntil(kPatienceMs, [&] {
        const std::vector<Monster*> monsters = FindAll<Monster>(kSightRange);
        const auto found = std::ranges::find_if(monsters, [&](const Monster* monster) {
            const auto death = m_deaths.find(monster->GetObjectId());
            return monster->IsAlive() && death != m_deaths.end() && death->second < start;
        });
        // Each look replaces the result of the one before, so after the wait it holds whoever was
        // overdue at the last look, or nobody.
        survivor = found == monsters.end() ? nullptr : *found;
        return !survivor;
    });
    if (!survivor) return "";
    m_details = DescribeState(*survivor);
    return survivor->GetObjectName() + " lives on";
}

std::string RandomPlayer::CheckMonstersGoHome() {
    constexpr int kPatienceMs = 40'000;  // some emote on the way, again and again
    constexpr float kBesideHome = 12;    // roaming, or beside its leader
    const Monster* stray = nullptr;
    // Only those count who can walk and have a home to return to: no patrols, no npcs, nobody with
    // an enemy, and none whose home level is unloaded. With a pursuit distance of 20, a stray is
    // farther than 32 from its spawn point.
    const auto isStray = [](const Monster* monster) {
        const ControllerMonster* mind = monster->GetMonsterController();
        return mind && mind->GetMaxPursuitDistance() > 0 && mind->GetPatrolPoints().empty() &&
               !DynamicCast<Npc>(monster) && mind->GetCurrentEnemy() == 0 && monster->GetSpeed() >= 0 &&
               monster->GetSpawnPoint().GetRegion() && monster->GetSpawnPoint().GetRegion()->IsLevelLoaded() &&
               World::GetDistance(monster->GetSpawnPoint(), monster->GetCoords()) >
                   mind->GetMaxPursuitDistance() + kBesideHome;
    };
    WaitUntil(kPatienceMs, [&] {
        const std::vector<const Monster*> inhabitants = GetInhabitants(/*withFriends=*/false);
        const auto found = std::ranges::find_if(inhabitants, isStray);
        // The wait ends at the first look that finds no stray at all. It need not be the same
        // monster from look to look.
        stray = found == inhabitants.end() ? nullptr : *found;
        return !stray;
    });
    return stray ? "one stays away in " + DescribeState(*stray) : "";
}

// Both points of the village's round, which nothing disturbs.
std::string RandomPlayer::CheckGuardsMakeTheirRounds() {
    constexpr int kPatienceMs = 60'000;
    constexpr float kThere = 4, kEnds[] = {26, 46};
    if (!TravelTo(kVillage)) return "";
    // Visits are gathered over all looks, since the guard can't be at both ends at once. With 4 to
    // either side, the ends reach from 22 to 30 and from 42 to 50.
    bool hasBeenAt[2] = {};
    const auto isRoundMade = [&] {
        const Monster* guard = Find<Monster>("play/guard.dbr");
        for (int i = 0; i < 2 && guard; ++i)
            hasBeenAt[i] |= std::abs(guard->GetCoords().GetRegionPosition().x - kEnds[i]) < kThere;
        const bool isLedAway = guard && guard->GetLeader() != 0;  // by a monster that takes its friends along
        const bool isFighting = guard && guard->GetMonsterController()->GetCurrentEnemy() != 0;
        // A guard who is gone, led away or fighting ends the wait as if the round were made,
        // because nothing can be said about it then.
        return !guard || isLedAway || isFighting || (hasBeenAt[0] && hasBeenAt[1]);
    };
    if (WaitUntil(kPatienceMs, isRoundMade)) return "";
    const Monster* guard = Find<Monster>("play/guard.dbr");
    // The guard is looked up again, as the one seen while waiting may no longer exist.
    return guard ? "one stays in " + DescribeState(*guard) : "";
}

}  // namespace GAME::play
