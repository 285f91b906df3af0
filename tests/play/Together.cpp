// How the random player plays with others: who comes and leaves when, and what the machines must agree on.
#include <algorithm>
#include <cstring>

#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/world/World.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/trade/TradeManager.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "host/hero/Input.h"
#include "tests/play/PlayData.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {

using namespace sample;

// --- Coming and leaving ----------------------------------------------------------------------------------------------

void RandomPlayer::PlayTogether() {
    // Seat 0 serves from the start, while the other seats begin without a player and get one only
    // when a round sends them on a visit. All seats go through the same rounds, and much below
    // rests on their frame counts agreeing.
    constexpr int kRounds = 5, kPatienceMs = 120'000;
    GetConnections().SetLockstep(true, kPatienceMs);
    StartInterface();
    if (m_seat == 0) {
        if (!m_machine.Serve({}, m_company->IsDedicated(), kWorldFile)) return Fail("the game is served", "no server");
        // A dedicated server begins its game without a player. That is why later steps ask for a
        // player or seat 0, and not for a player alone.
        if (m_company->IsDedicated()) {
            m_machine.LoadWorld(kWorldFile);
            m_machine.BeginGame(nullptr, 0);
        } else if (!Begin(kWorldFile)) {
            return Fail("the character loads", "no player");
        }
    }
    // The test asks about the round just played. Once the server has been killed there is nobody
    // left to visit, so the remaining rounds are dropped.
    for (int i = 0; i < kRounds && !HasLostServer(); ++i) PlayRound(m_company->DrawRound());
    // The last round ended with its deadline passed, so the farewell gets ten frames of its own.
    m_deadline = m_frame + 10;
    if (HasPlayer()) {
        End();
    } else if (m_seat == 0) {
        m_machine.EndGame();
    }
}

void RandomPlayer::PlayRound(const Company::Round& round) {
    // The round is stored before anything else because HasLostServer and ReceiveGuests read it,
    // and both count from m_roundStart.
    m_round = round;
    m_roundStart = m_frame;
    m_isCalm = m_isQuiet = m_hasFailed = false;
    // A view from the round before would otherwise be compared again if this machine has no player
    // now. CompareViews passes over whatever is not shown.
    m_company->GetView(m_seat).isShown = false;
    // Frames in a round count from its start, and a negative number means that the seat doesn't
    // come or leave. With a start at 5000, 1000 frames of play and comesAt 200, the guest calls at
    // 5200 and the round's play ends at 6000.
    const int end = m_frame + round.playFrames, comesAt = round.comesAt[m_seat], leavesAt = round.leavesAt[m_seat];
    if (comesAt >= 0) {
        PlayUntil(m_roundStart + comesAt);
        // PlayUntil has left the deadline at the moment of arrival, with which the waiting in
        // Visit would end at once.
        m_deadline = end;
        Visit();
    }
    if (leavesAt >= 0) {
        PlayUntil(m_roundStart + leavesAt);
        if (round.killedSeat == m_seat) std::_Exit(0);  // without a farewell or a save
        // The player can be gone already, since PlayUntil ends the game when the server is lost,
        // and a visit may have failed.
        if (HasPlayer()) End();
    }
    PlayUntil(end);
    // The rest needs the server, because seat 0 alone compares the views and judges the trades.
    if (!HasLostServer()) RestTogether();
}

// This holds for the whole round in which seat 0 is drawn to be killed, also before it happens.
// Ahead of the first round there is no m_round, and the answer is no.
bool RandomPlayer::HasLostServer() const { return m_round && m_round->killedSeat == 0; }

bool RandomPlayer::HasPlayer() const { return gGameEngine->GetMainPlayer() != nullptr; }

// With a player each turn is an action, without one it is a bare frame, so time goes on either way
// until the deadline. A lost server ends the game here, and counts as a failure only if this round
// didn't plan it.
void RandomPlayer::PlayUntil(int frame) {
    m_deadline = frame;
    while (!IsLate()) {
        if (HasPlayer() && m_ui->GetServerLoss()) {
            if (!HasLostServer()) Fail("an honest guest stays", *m_ui->GetServerLoss());
            End();
        } else if (HasPlayer()) {
            Act();
        } else {
            // A server without a player doesn't act, so foes are brought in here by chance.
            if (m_seat == 0 && m_chance.Is(1)) MeetFoes();
            Frame(0);
        }
    }
}

// The server's side of each visit.
void RandomPlayer::ReceiveGuests() {
    // The frame must match exactly, so this has to be asked in each frame. A guest with comesAt
    // 200 in a round that started at 5000 is attached at 5200, the same frame in which its own
    // PlayRound goes on to Visit.
    if (m_seat != 0 || !m_round) return;
    for (int seat = 1; seat < m_company->GetNumSeats(); ++seat) {
        if (m_round->comesAt[seat] < 0 || m_frame != m_roundStart + m_round->comesAt[seat]) continue;
        m_journal.NoteAction("guest " + std::to_string(seat) + " calls");
        GetConnections().Attach(m_company->TakeServerEnd(seat), /*asServer=*/true);
    }
}

// The interface is started first, because the waiting below reads the server's answer from m_ui.
// The wait ends with a world, with a loss, or at the deadline that PlayRound has set to the end of
// the round.
void RandomPlayer::Visit() {
    StartInterface();
    m_journal.NoteAction("calls the server");
    GetConnections().Attach(m_company->TakeGuestEnd(m_seat), /*asServer=*/false);
    while (!IsLate() && !m_ui->GetServerWorld() && !m_ui->GetServerLoss()) Frame(0);
    // If this round kills the server, a guest without an answer is no failure.
    if (!m_ui->GetServerWorld() && HasLostServer()) return;
    if (!m_ui->GetServerWorld()) return Fail("an honest guest is let in", m_ui->GetServerLoss().value_or("no answer"));
    if (!Begin(*m_ui->GetServerWorld())) Fail("the character loads", "no player");
}

// --- What the machines agree on --------------------------------------------------------------------------------------

// All machines take the same time for it, whatever they find.
void RandomPlayer::RestTogether() {
    // Counted from the start of the rest, the looks come at 700, 729 and 758 after the fight, and
    // at 940, 969 and 998 in peace. The server compares 14 frames after each.
    constexpr int kFightFrames = 700, kPeaceFrames = 240, kCheckFrames = 1200;
    constexpr int kLooks = 3;        // some buffs come and go all the time
    constexpr int kLookFrames = 29;  // what is cast each second is cooling down at one look at most
    constexpr char kInvariant[] = "the machines agree";
    const int start = m_frame;
    m_isCalm = true;
    // Frames are counted from the common start and not from the present one, so a machine that was
    // quicker with its own work waits here for the others.
    const auto waitUntil = [&](int frame) {
        m_deadline = start + frame;
        while (!IsLate()) Frame(0);
    };
    // The deadline is set ahead of the check, so that the check and the waiting after it share the
    // same 700 frames.
    m_deadline = start + kFightFrames;
    if (HasPlayer() || m_seat == 0) Check(kInvariants.front());
    waitUntil(kFightFrames);
    // What is on its way between the machines makes a difference for a moment.
    const auto compare = [&](int firstLook, bool inPeace) {
        // Only what is found at all three looks is a failure. The first look fills the list and
        // the later ones can only take away: a difference seen at the first and third look, but
        // not at the second, is dropped. The details told are those of the first look.
        Differences lasting;
        for (int look = 0; look < kLooks; ++look) {
            waitUntil(firstLook + look * kLookFrames);
            ShowView();
            // A guest can be ahead by its latency, and mustn't show the next one yet.
            waitUntil(firstLook + look * kLookFrames + kLookFrames / 2);
            // Guests go through the same waiting and showing, but leave the comparing to the
            // server.
            if (m_seat != 0) continue;
            const Differences now = CompareViews(inPeace);
            if (look == 0) lasting = now;
            std::erase_if(lasting, [&](const auto& difference) { return !now.contains(difference.first); });
        }
        for (const auto& [difference, details] : lasting) Fail(kInvariant, difference.second, details);
    };
    compare(kFightFrames, /*inPeace=*/false);
    // Players are kept from fighting on each machine, and the server makes peace, before the
    // stricter comparison. The 240 frames between give the news time to arrive.
    LetPlayersFight(false);
    if (m_seat == 0) MakePeace();
    compare(kFightFrames + kPeaceFrames, /*inPeace=*/true);
    if (m_seat == 0) PlaceBeasts();  // after which pets run

    m_deadline = m_frame + kCheckFrames;
    if (HasPlayer()) m_isQuiet = CheckAllInPeace();
    // m_deadline is a frame number and waitUntil takes a distance from start, hence the
    // subtraction: with a start at 5000 and a deadline at 7200 it passes 2200. Machines without a
    // player wait here for as long as the others check.
    waitUntil(m_deadline - start);
    if (m_seat == 0) MakePeace();  // with the foes of further levels, whose loot would disturb the count
    TradeInPeace();
    GatherInParty();
    // The beasts go and the fighting between players comes back only at the end, since the trades
    // and the party need the peace.
    if (m_seat == 0) TakeBeastsAway();
    LetPlayersFight(true);
}

// Only in some games they do.
void RandomPlayer::LetPlayersFight(bool on) {
    // Switching off works in every game, switching on only where the game's own table allows it.
    // The setting belongs to one machine, so each of them calls this.
    const bool isFighting = on && ObjectManager::GetLoadTable("play/game.dbr").GetBool("playersFight");
    gEngine->GetGameInfo()->SetJoinedGameIsPvP(isFighting);
}

// The host invites everybody who is alone, and all say yes.
void RandomPlayer::GatherInParty() {
    constexpr int kLeavingFrames = 20, kAnswerFrames = 80;
    const PartyManager& parties = *gGameEngine->GetPartyManager();
    if (m_seat == 0 && HasPlayer() && m_chance.Is(50)) LeaveParty();  // which can leave another alone
    // Everybody waits out these frames, also who has nobody to leave, so that the host picks the
    // lonely after the leaving has got around.
    for (m_deadline = m_frame + kLeavingFrames; !IsLate();) Frame(0);
    // An id of 0 means that this machine invites nobody; the list then stays empty, and so does
    // the check at the end.
    const unsigned hostId = m_seat == 0 ? gGameEngine->GetPlayerId() : 0;
    std::vector<unsigned> invited;
    if (hostId != 0) {
        for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame()) {
            // Alone is whoever is in no party, or in one that has no other member.
            if (id != hostId && parties.GetNumInPlayersParty(id) <= 1) invited.push_back(id);
        }
        // A host without a party gives his own id in place of the party's.
        const int party = parties.GetParty(hostId);
        for (const unsigned id : invited)
            gGameEngine->InvitePlayerToParty(id, party == 0 ? static_cast<int>(hostId) : party);
    }
    for (m_deadline = m_frame + kAnswerFrames; !IsLate(); Frame(0)) {
        // Whatever dialog is open gets a yes, on each machine with a player and in each frame, so
        // several in a row are answered too.
        if (HasPlayer() && gGameEngine->GetDialogManager()->GetCurrentDialog())
            gGameEngine->GetDialogManager()->Answer(true);
    }
    for (const unsigned id : invited) {
        // Whoever has left the game since the invitation has no object any more and is passed
        // over.
        if (ObjectManager::GetObject<Player>(id) && !parties.AreInPartyTogether(hostId, id))
            Fail("whoever is alone can be invited", "one stays alone",
                 "in party " + std::to_string(parties.GetParty(id)));
    }
}

// The players trade, all at the same time, and afterwards have together what they had before.
void RandomPlayer::TradeInPeace() {
    constexpr int kTradeFrames = 600;
    std::set<int> seatsBefore, seatsAfter;
    Belongings before = CountTogether(seatsBefore);
    // The counter starts after the first count, so it holds the deaths that can have changed the
    // second one.
    const DeathCounter deaths;
    for (m_deadline = m_frame + kTradeFrames; !IsLate(); Frame(0)) {
        if (HasPlayer() && m_chance.Is(20)) DoOneOf(kDealings);
    }
    Belongings after = CountTogether(seatsAfter);
    // Two counts can be compared only if the same machines took part in both. A guest that came or
    // went between would look like lost or doubled goods.
    if (m_seat != 0 || seatsBefore != seatsAfter) return;
    // From here on, after holds the change. With 3 before and 2 now it is -1, which is told as
    // lost; an item that is gone altogether gets an entry of 0 first and ends below zero.
    for (const auto& [item, count] : before) after[item] -= count;
    // A late blow may break a barrel, a quest takes a pelt, and the other two are used up at once.
    for (const char* item : {"records/items/crafting/candle.dbr", "records/items/crafting/greypelt.dbr",
                             "play/bread.dbr", "play/reward.dbr"})
        after.erase(item);
    // Foes that come from an ambush may die meanwhile, and some wear a ring.
    const bool hasFoeDied =
        std::ranges::any_of(deaths.counts, [](const auto& entry) { return entry.first.starts_with("play/foe_"); });
    if (hasFoeDied) after.erase("play/band.dbr");
    for (const auto& [item, change] : after) {
        if (change != 0)
            Fail("a trade keeps everything", item + (change < 0 ? " is lost" : " is doubled"), std::to_string(change));
    }
}

// For the server, which learns on whose machines it was counted. All trades end before.
RandomPlayer::Belongings RandomPlayer::CountTogether(std::set<int>& seats) {
    constexpr int kSettlingFrames = 200, kLatencyFrames = 20;
    // Each machine works out this frame for itself, and the results match only if all call this in
    // the same frame.
    const int countsAt = m_frame + kSettlingFrames;
    if (HasPlayer()) {
        // The cursor and the trade are cleared first, so that the count 200 frames later finds
        // nobody in the middle of a dealing.
        m_ui->cursor.PutBack();
        TradeManager& trade = *gGameEngine->GetTradeManager();
        if (trade.GetIsTradeActive()) trade.HandleCancelTradeOutbound(trade.GetTradePartner());
    }
    for (m_deadline = countsAt; !IsLate();) Frame(0);
    ShowHoldings();
    for (m_deadline = countsAt + kLatencyFrames; !IsLate();) Frame(0);

    Belongings together;
    for (int seat = 0; seat < m_company->GetNumSeats(); ++seat) {
        const View& view = m_company->GetView(seat);
        // The frame tells a fresh count from an old one. If all count at 3000, a view that still
        // says 2400 belongs to a machine that had nothing to show this time, and its seat is left
        // out.
        if (view.countedAt != countsAt) continue;
        seats.insert(seat);
        for (int i = 0; i < view.numHoldings; ++i) together[view.holdings[i].record] += view.holdings[i].count;
    }
    return together;
}

void RandomPlayer::ShowHoldings() {
    // A server without a player still counts, for what lies on the ground.
    if (!HasPlayer() && m_seat != 0) return;
    Belongings belongings;
    if (HasPlayer()) belongings = CountBelongings();
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        // Items in the world are counted by the server alone, or each machine that sees one would
        // add it again.
        const Item* item = m_seat == 0 ? GetLiveItem(id) : nullptr;
        if (item && item->IsInWorld()) Count(*item, belongings);
    }
    View& view = m_company->GetView(m_seat);
    view.numHoldings = 0;
    for (const auto& [item, count] : belongings) {
        // What goes beyond the room in the view is left out.
        if (view.numHoldings == View::kMostHoldings) break;
        View::Holding& holding = view.holdings[view.numHoldings++];
        // The record is cleared and then filled up to its last byte but one, so it ends with a
        // zero even when a longer name is cut off.
        holding = {.record = {}, .count = count};
        std::strncpy(holding.record, item.c_str(), sizeof holding.record - 1);
    }
    // The frame is written last, when the holdings are complete, because CountTogether takes it as
    // their mark.
    view.countedAt = m_frame;
}

static void Show(const Character& character, View::Thing& thing) {
    thing.isPlayer = DynamicCast<Player>(&character) != nullptr;
    thing.isAlive = character.IsAlive();
    thing.isVisible = character.IsVisible() && !character.IsHiding();
    thing.faction = static_cast<int>(character.GetFaction());
    thing.leader = character.GetLeader();
    // Life is a share of the limit, so 50 of 200 gives 0.25. The lower bound of 1 keeps a limit of
    // 0 from dividing.
    thing.life = character.GetCurrentLife() / std::max(character.GetLifeLimit(), 1.0f);
    thing.lifeLimit = static_cast<int>(character.GetLifeLimit());
    thing.strength = static_cast<int>(character.GetTotalCharAttribute(CharAttributeType::Strength));
    const SkillManager& skills = character.GetSkillManager();
    for (const auto* list : {&skills.GetSkillList(), &skills.GetItemSkillList()}) {
        for (const Skill* skill : *list) {
            // These are sums over both lists, which start at zero because ShowView has just set
            // the thing anew. A difference tells that some skill differs, but not which.
            thing.skillLevels += static_cast<int>(skill->GetCurrentLevel());
            thing.numReadyCasts += skill->IsItemSkillAuto() && skill->GetReason() == Skill_UseQuery::Available;
            thing.numRunningSkills += skill->GetActiveState().active;
        }
    }
}

void RandomPlayer::ShowView() {
    View& view = m_company->GetView(m_seat);
    const World& world = *gEngine->GetWorld();
    if (!HasPlayer() && m_seat != 0) return;
    if (HasPlayer()) m_ui->CloseWindows();  // an answer may have opened one after the fight
    view.playerId = gGameEngine->GetPlayerId();
    // The list is cleared first, so that regions of an earlier look don't count as loaded.
    std::ranges::fill(view.loadedRegions, 0u);
    for (size_t i = 0; i < std::min(world.GetLoadedRegions().size(), std::size(view.loadedRegions)); ++i)
        view.loadedRegions[i] = world.GetLoadedRegions()[i]->GetId();
    view.numThings = 0;
    for (const unsigned id : ObjectManager::GetObjectIds()) {
        const auto* entity = ObjectManager::GetObject<Entity>(id);
        if (!entity || !entity->IsInWorld() || view.numThings == View::kMostThings) continue;
        const auto* character = DynamicCast<Character>(entity);
        const std::string state = DescribeThing(*entity);
        // Characters are shown whatever they do, other things only if DescribeThing finds a state.
        if (!character && state.empty()) continue;
        const Vec3 place = entity->GetCoords().GetRegionPosition();
        // Adding the region's offset makes places in different regions comparable: 12 in a region
        // that begins at 1000 becomes 1012.
        const IntVec3 offset = entity->GetRegion()->GetOffsetFromWorld();
        View::Thing& thing = view.things[view.numThings++];
        thing = {.id = id,
                 .isAlive = true,
                 .x = place.x + static_cast<float>(offset.x),
                 .z = place.z + static_cast<float>(offset.z),
                 .regionId = entity->GetRegion()->GetId()};
        std::strncpy(thing.record, entity->GetObjectName().c_str(), sizeof thing.record - 1);
        std::strncpy(thing.state, state.c_str(), sizeof thing.state - 1);
        if (character) Show(*character, thing);
    }
    // Set last, when everything that CompareViews reads is in place.
    view.isShown = true;
}

// The server compares what each guest sees with what there is.
RandomPlayer::Differences RandomPlayer::CompareViews(bool inPeace) {
    // Whom a crowd has held up on one machine alone meets its other selves at the end of its next way.
    constexpr float kNear = 5, kSameLife = 0.1f, kInSight = 30;
    Differences differences;
    const View& truth = m_company->GetView(0);
    for (int seat = 1; seat < m_company->GetNumSeats(); ++seat) {
        const View& view = m_company->GetView(seat);
        if (!view.isShown) continue;
        // Distances are measured from the guest's own player, so a view without it can't be
        // judged.
        const View::Thing* own = view.Find(view.playerId);
        if (!own) continue;
        // Differences are keyed by the thing and the text, without the guest. Two guests who find
        // the same wrong give one entry, with the details of the later one.
        const auto fail = [&](const View::Thing& thing, const std::string& what, const std::string& details) {
            const std::string who = thing.id == view.playerId ? "the guest " : thing.isPlayer ? "another player " : "";
            differences[{thing.id, who + (thing.isPlayer ? "" : thing.record + std::string(" ")) + what}] =
                "guest " + std::to_string(seat) + ", " + details;
        };
        // Here is the server and there is the guest, in this order in the arguments.
        const auto compare = [&](const View::Thing& thing, const char* what, auto here, auto there) {
            if (here != there) fail(thing, what, std::to_string(there) + " there, " + std::to_string(here) + " here");
        };
        const auto isInSight = [own](const View::Thing& thing) {
            return std::hypot(thing.x - own->x, thing.z - own->z) < kInSight;
        };
        for (int i = 0; i < view.numThings; ++i) {
            const View::Thing& thing = view.things[i];
            const View::Thing* real = truth.Find(thing.id);
            if (!real) {
                // A riftgate notices only near a player that its owner has gone.
                const bool isUpdated = thing.state[0] == '\0' || isInSight(thing);
                if (thing.isAlive && inPeace && isUpdated)
                    fail(thing, "is only there", "at " + std::to_string(thing.x));
                continue;
            }
            if (inPeace) compare(thing, "is alive on one machine", real->isAlive, thing.isAlive);
            // Of the dead nothing more is compared, as one machine may still be behind with the
            // death.
            if (!real->isAlive || !thing.isAlive) continue;
            compare(thing, "has another life limit", real->lifeLimit, thing.lifeLimit);
            // During the fight only the life limit is compared, because the values below keep
            // changing.
            if (!inPeace) continue;
            if (std::strcmp(real->state, thing.state) != 0)
                fail(thing, "has another state", thing.state + ("there, here " + std::string(real->state)));
            compare(thing, "is visible on one machine", real->isVisible, thing.isVisible);
            compare(thing, "has another faction", real->faction, thing.faction);
            compare(thing, "has another leader", real->leader, thing.leader);
            compare(thing, "has another strength", real->strength, thing.strength);
            compare(thing, "has other levels of skills", real->skillLevels, thing.skillLevels);
            // Ready casts are compared for the guest's own player alone, not for the others that
            // it sees.
            if (thing.id == view.playerId)
                compare(thing, "has other casts ready", real->numReadyCasts, thing.numReadyCasts);
            compare(thing, "runs other skills", real->numRunningSkills, thing.numRunningSkills);
            // Shares of life may differ by a tenth: 0.95 against 0.90 passes, 0.95 against 0.80 is
            // told.
            if (std::abs(real->life - thing.life) > kSameLife)
                compare(thing, "has another life", real->life, thing.life);
            const float distance = std::hypot(real->x - thing.x, real->z - thing.z);
            if (distance > kNear) fail(thing, "stands elsewhere", std::to_string(distance) + " m off");
        }
        for (int i = 0; i < truth.numThings && inPeace; ++i) {
            const View::Thing& thing = truth.things[i];
            // A guest can only miss what stands in a region that it has loaded and within 30 of
            // its own player.
            if (thing.isAlive && view.HasLoaded(thing.regionId) && !view.Find(thing.id) && isInSight(thing))
                fail(thing, "is only here", "at " + std::to_string(thing.x));
        }
    }
    return differences;
}

}  // namespace GAME::play
