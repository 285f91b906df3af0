// What a player finds who holds something down and orders something else meanwhile.
#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/foundation/GameEvents.h"
#include "game/items/Item.h"
#include "game/monsters/npc/ServiceNpcs.h"
#include "tests/player/HandsFixture.h"

namespace GAME {
namespace {

// The tests give orders through Hold, Use or a table of steps, let time pass, and mostly compare
// the hunter's deeds as one line of text from Tell. Deeds pile up in m_deeds until somebody clears
// them, so a clear marks the moment from which a course counts.
class TwoHandsTest : public HandsFixture {
protected:
    // The order must match Bear, whose values index m_bears. The first two stand close enough to
    // be struck from the middle, one on either side, while the third makes him run first.
    TwoHandsTest() : HandsFixture({{1.5f, 0, 0}, {-1.5f, 0, 0}, {8, 0, 3}}) {}

    // Two buttons, the first with a blow; the left button or the stick, pointed at the ground; and a key.
    enum class By { First, Second, Walk, Key };
    // Nobody is no index. Give turns it into a null bear before anything looks it up, and a key
    // step must name a real bear because Use gets a reference.
    enum Bear { East, West, Far, Nobody = -1 };
    static constexpr int kClickMs = 70;  // a real click lasts several frames

    // Times count from the start of the scene, not from the step before, so steps must be listed
    // in rising order. A key ignores forMs; the scenes write 0 there just to get to the skill.
    struct Step {
        int atMs;
        By by;
        Bear bear = Nobody;
        int forMs = kHoldOn;
        const char* skill = nullptr;  // of the key
    };
    // The stick leaves both buttons free. Otherwise the left one walks, too.
    struct Hands {
        // The name appears only in failure messages. The frame length varies along with the rest,
        // so a rule that holds merely for short frames shows up.
        const char* name;
        int frameMs;
        bool hasStick, isSwapped, isReversed;  // the buttons, and the order in which the host sends what is held
    };

    // Carries out one step with the given hands. The scenes speak of a first and a second button,
    // and which physical button that means is settled here.
    void Give(const Step& step, const Hands& hands) {
        const Monster* bear = step.bear == Nobody ? nullptr : m_bears[step.bear];
        if (step.by == By::Key) {
            Use(step.skill, *bear);
        } else if (step.by == By::Walk && hands.hasStick) {
            Hold({.input = Input::Stick, .way = {0, 0, 4}, .leftMs = step.forMs});
        } else {
            // First is the left button unless the hands are swapped: true != false gives left,
            // true != true gives right. Second is the opposite. As the bindings are swapped too,
            // the first button has the blow either way. Walking without a stick takes the left
            // button, so no scene combines it with First.
            const bool isLeft = step.by == By::Walk || (step.by == By::First) != hands.isSwapped;
            const WorldVec3 place = m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z + 8);
            Hold({isLeft ? Input::LeftButton : Input::RightButton, bear, place, {}, step.forMs});
        }
        // The list is turned round after each step, a key step included. With two things held, the
        // newer may thus come before the older, and the hunter must not take the order in the list
        // for the order of pressing.
        if (hands.isReversed) std::ranges::reverse(m_held);
    }

    // Two dots stand for the same again.
    std::string Tell() const {
        // Equal neighbours are folded into one entry. Blow, blow, blow, slash at the eastern and
        // western bear becomes "blow east.., slash west". A deed without dots has therefore
        // happened exactly once in a row, which is how the scenes tell a click from a held button.
        std::string course;
        for (size_t i = 0; i < m_deeds.size(); ++i) {
            const std::string deed = Name(m_deeds[i]);
            if (i == 0 || m_deeds[i] != m_deeds[i - 1]) {
                course += (i == 0 ? "" : ", ") + deed;
            } else if (!course.ends_with("..")) {
                // The dots are added at the second equal deed and not again at the third, so the
                // text stays the same however long he goes on.
                course += "..";
            }
        }
        return course;
    }
    // A deed equal to a default one is a run. An unlisted skill becomes "?", and a target other
    // than the three bears adds nothing, so tests with a wolf compare its id instead.
    std::string Name(const Deed& deed) const {
        if (deed == Deed()) return "run";
        std::string name = "?";
        for (const char* skill : {"blow", "slash", "spell", "beam", "charge", "nova"}) {
            if (GetSkill(skill).GetObjectId() == deed.skillId) name = skill;
        }
        if (deed.targetId == m_bears[East]->GetObjectId()) name += " east";
        if (deed.targetId == m_bears[West]->GetObjectId()) name += " west";
        if (deed.targetId == m_bears[Far]->GetObjectId()) name += " far";
        return name;
    }
    bool IsFacing(Bear bear) const {
        const Vec3 direction = World::GetDirection(m_hunter->GetCoords(), m_bears[bear]->GetCoords());
        // A dot product of 0.99 allows about 8 degrees to either side.
        return direction.Dot(m_hunter->GetCoords().GetForward()) > 0.99f;
    }
};

// Plays every scene with every pair of hands. Whatever the hands, the course must come out the
// same.
TEST_F(TwoHandsTest, WhatIsOrderedLastComesFirstAndWhatIsHeldGoesOn) {
    const struct {
        const char* course;
        std::vector<Step> steps;
        const char* second = "slash";  // the other button's skill
    } scenes[] = {
        // Something else is held meanwhile.
        {"run, slash east.., run", {{0, By::Walk}, {500, By::Second, East, 2500}}},
        {"run, slash far.., run", {{0, By::Walk}, {500, By::Second, Far, 5000}}},
        {"blow east.., slash west.., blow east..", {{0, By::First, East}, {1500, By::Second, West, 2500}}},
        {"slash east.., run, slash east..", {{0, By::Second, East}, {1500, By::Walk, Nobody, 1000}}},
        {"blow east.., beam west.., blow east..", {{0, By::First, East}, {1500, By::Second, West, 3000}}, "beam"},
        {"beam west.., blow east.., beam west..", {{0, By::Second, West}, {3000, By::First, East, 2500}}, "beam"},
        {"blow east.., run, charge far.., run, blow east..",
         {{0, By::First, East}, {1500, By::Second, Far, 5000}},
         "charge"},
        // A click.
        {"blow east.., slash west, blow east..", {{0, By::First, East}, {1500, By::Second, West, kClickMs}}},
        {"blow east.., run, slash far, run, blow east..", {{0, By::First, East}, {1500, By::Second, Far, kClickMs}}},
        {"run, slash east, run", {{0, By::Walk}, {500, By::Second, East, kClickMs}}},
        // A key.
        {"blow east.., spell west, blow east..", {{0, By::First, East}, {1500, By::Key, West, 0, "spell"}}},
        {"run, spell east, run", {{0, By::Walk}, {500, By::Key, East, 0, "spell"}}},
        {"blow east.., beam west, blow east..", {{0, By::First, East}, {1500, By::Key, West, 0, "beam"}}},
        {"blow east, slash west.., beam east, slash west..",
         {{0, By::First, East}, {100, By::Second, West}, {2500, By::Key, East, 0, "beam"}}},
        {"blow east.., run, charge far, run, blow east..", {{0, By::First, East}, {1500, By::Key, Far, 0, "charge"}}},
        // A skill waits.
        {"spell east, nova west, blow east",
         {{0, By::Key, East, 0, "spell"}, {200, By::Key, West, 0, "nova"}, {400, By::First, East, kClickMs}}},
    };
    // Buttons are swapped just in rows with a stick. With the mouse alone, a swapped second button
    // and walking would both need the left one. Each frame length occurs twice, and even the
    // longest, 66 ms, is shorter than a click of 70.
    constexpr Hands kHands[] = {
        {"mouse", 17, false, false, false},
        {"mouse, reversed", 66, false, false, true},
        {"stick", 33, true, false, false},
        {"stick, reversed", 17, true, false, true},
        {"stick, other buttons", 66, true, true, false},
        {"stick, other buttons, reversed", 33, true, true, true},
    };
    for (const Hands& hands : kHands) {
        m_frameMs = hands.frameMs;
        for (const auto& scene : scenes) {
            hands.isSwapped ? BindButtons(scene.second, "blow") : BindButtons("blow", scene.second);
            // Earlier scenes may have left him far away. He is put back and given half a second,
            // and what he does in it is cleared before the first step.
            m_hunter->TeleportToLocation(WorldCoords(At(0)));
            PassTime(500);
            m_deeds.clear();
            int now = 0;
            for (const Step& step : scene.steps) {
                // The exchange returns the old time while storing the new one, so steps at 0, 200
                // and 400 ms let 0, 200 and 200 ms pass.
                PassTime(step.atMs - std::exchange(now, step.atMs));
                Give(step, hands);
            }
            // Waits up to ten seconds for the course, looking every 100 ms. A match may be a mere
            // beginning of what he does, hence the further wait before the comparison: a deed too
            // many would then spoil the text.
            for (int ms = 0; ms < 10'000 && Tell() != scene.course; ms += 100) PassTime(100);
            PassTime(1500);  // and nothing else comes
            EXPECT_EQ(Tell(), scene.course) << hands.name;
            // Things held without an end would run into the next scene. Afterwards he must be at
            // rest, so no order may have been left waiting.
            LetGoOfAll();
            PassTime(1500);
            EXPECT_TRUE(IsResting()) << scene.course << ", " << hands.name;
        }
    }
}

// The newer of two things that are held can't be done, or no longer.
TEST_F(TwoHandsTest, WhatLeadsNowhereKeepsNobodyFromTheRest) {
    const auto getPlace = [&] { return m_hunter->GetCoords().GetRegionPosition(); };
    BindButtons("blow", "slash");
    m_frameMs = 17;
    BuildWall(4);  // before the far bear
    Hold({.input = Input::Stick, .way = {0, 0, 4}});
    PassTime(1000);
    // The wall cuts him off from the bear, so the newer order can't be done and the older stick
    // must go on counting. Turning aside towards the bear at z = 3 would not bring him the 5
    // metres further along z that are asked for.
    Hold({.input = Input::LeftButton, .bear = m_bears[Far]});
    const float before = getPlace().z;
    PassTime(2000);
    EXPECT_GT(getPlace().z, before + 5) << "he runs on";
    LetGoOfAll();

    BuildWall(-3);  // behind the western bear
    for (const Bear bear : {West, East}) {
        // He starts between the western bear at -1.5 and the wall at -3. The stick then pushes him
        // against the wall, where the western bear is in reach and the eastern one is not.
        m_hunter->TeleportToLocation(WorldCoords(At(-2.2f)));
        Hold({.input = Input::LeftButton, .bear = m_bears[bear]});
        PassTime(500);
        Hold({.input = Input::Stick, .way = {-4, 0, 0}});
        PassTime(3000);
        // The way to the wall is left out. From here on the eastern bear must yield no deed at
        // all, neither a blow nor a run towards it.
        m_deeds.clear();
        PassTime(4000);
        EXPECT_EQ(Tell(), bear == West ? "blow west.." : "") << "he strikes whom he reaches from the wall";
        LetGoOfAll();
    }
}

TEST_F(TwoHandsTest, AStickStaysOlderThanAButtonThroughALongFrameAndAJourney) {
    BindButtons("blow", "slash");
    Hold({.input = Input::Stick, .way = {0, 0, 4}});
    PassTime(300);
    Hold({.input = Input::RightButton, .bear = m_bears[East]});
    PassTime(2000);
    m_deeds.clear();
    m_frameMs = 400;
    // Exactly one frame of 400 ms passes. The stick is held throughout and must not be taken for
    // newly pressed after it, or a run would appear among the slashes.
    PassTime(m_frameMs);
    m_frameMs = 17;
    PassTime(2000);
    EXPECT_EQ(Tell(), "slash east..");

    LetGo(Input::RightButton);
    PassTime(1000);
    // The stick stays held across the teleport as well. The button pressed right afterwards must
    // still count as the newer of the two.
    gGameEngine->InitiatePlayerTeleport(TestWorld::kMiddle.x, 0, TestWorld::kMiddle.z, TeleportEffect::None, false);
    Hold({.input = Input::RightButton, .bear = m_bears[East]});
    PassTime(5000);
    m_deeds.clear();
    PassTime(2000);
    EXPECT_EQ(Tell(), "slash east..");
}

TEST_F(TwoHandsTest, ABeamTurnsToTheFoeForWhomItWasUsedLastWheneverThatWas) {
    BindButtons("blow", "beam");
    const auto turnByKey = [&](int atMs) {
        Use("beam", *m_bears[East]);
        PassTime(atMs);
        Use("beam", *m_bears[West]);
    };
    const auto turnByButton = [&](int atMs) {
        Hold({.input = Input::RightButton, .bear = m_bears[East]});
        PassTime(atMs);
        // The same press now points at another bear. Nothing is let go or pressed anew, so the
        // beam has to notice the changed target by itself.
        m_held.back().bear = m_bears[West];
        PassTime(kClickMs);
        LetGoOfAll();
    };
    for (const int frameMs : {17, 33, 66}) {
        m_frameMs = frameMs;
        // Steps of 100 ms put the change at many points of a clip. Held by the button, the beam is
        // tried up to 2200 ms, which reaches into the third clip.
        for (int atMs = 100; atMs < 2300; atMs += 100) {  // the first clip lasts a second, as do those that follow
            for (const bool isKey : {true, false}) {
                if (isKey && atMs > 1300) continue;  // the beam has ended by itself
                isKey ? turnByKey(atMs) : turnByButton(atMs);
                PassTime(600);
                EXPECT_TRUE(GetSkill("beam").IsRunning() && IsFacing(West)) << atMs << ", " << frameMs << ", " << isKey;
                PassTime(3000);
                // Stops the test at once, since the next round would otherwise begin inside an old
                // beam and prove nothing.
                ASSERT_TRUE(IsResting());
            }
        }
    }
}

TEST_F(TwoHandsTest, ABeamFollowsAFoeWhoWalksOnToItsEnd) {
    Monster& prey = SpawnWolf(2);
    Use("beam", prey);
    // The first clip of a second is over by now, so the wolf is moved during a later one. No new
    // order follows; the beam must turn along z on its own.
    PassTime(1100);
    prey.SetCoords(WorldCoords(m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z + 2)));
    PassTime(300);
    const Vec3& facing = m_hunter->GetCoords().GetForward();
    EXPECT_TRUE(GetSkill("beam").IsRunning());
    EXPECT_GT(facing.z, 0.99f);
}

TEST_F(TwoHandsTest, WhatIsHeldGoesOnOnceTheOtherButtonsFoeHasDied) {
    BindButtons("blow", "slash");
    Monster& prey = SpawnWolf(1);
    Hold({.input = Input::LeftButton, .bear = m_bears[East]});
    PassTime(1500);
    Hold({.input = Input::RightButton, .bear = &prey});
    PassTime(2500);
    // Both buttons stay held, and the newer one wins as long as its foe lives. Once the wolf is
    // killed, the older button must take over without a new press.
    EXPECT_EQ(m_deeds.back().targetId, prey.GetObjectId());
    Kill(prey);
    PassTime(2500);
    EXPECT_EQ(Name(m_deeds.back()), "blow east");
}

TEST_F(TwoHandsTest, AThingIsPickedUpWhileTheOtherButtonIsHeld) {
    BindButtons("blow", "slash");
    m_world.Record("ring", {{"Class", "ArmorJewelry_Ring"}});
    for (const float z : {2.5f, 6.0f}) {
        Hold({.input = Input::RightButton, .bear = m_bears[East]});
        PassTime(1500);
        Item& ring = *Item::CreateItem({.baseName = "ring"});
        gEngine->GetWorld()->AddEntity(&ring, m_world.At(TestWorld::kMiddle.x, TestWorld::kMiddle.z + z), true);
        // The click is over after 70 ms, long before he could cover 6 metres, so the errand must
        // outlast the button. The ring is still read afterwards, so picking it up must not destroy
        // it.
        Hold({.input = Input::LeftButton, .leftMs = kClickMs, .thing = &ring});
        PassTime(6000);
        EXPECT_FALSE(ring.IsInWorld()) << z;
        EXPECT_EQ(Name(m_deeds.back()), "slash east") << z;
    }
}

TEST_F(TwoHandsTest, ATalkBeginsOnceWhileTheButtonStaysDown) {
    BindButtons("blow", "slash");
    m_world.Record("merchant", {{"Class", "NpcMerchant"}, {"characterLife", 10}});
    const auto& merchant = m_world.Spawn<NpcMerchant>("merchant", TestWorld::kMiddle + Vec3{2, 0, 2});
    // A reference to a list that grows with each event, so its size can be compared round after
    // round.
    const auto& markets = m_world.Capture<GameEvent_Merchant>();
    size_t numTalks = 0;
    for (const Held& older :
         {Held{.input = Input::RightButton, .bear = m_bears[East]}, Held{.input = Input::Stick, .way = {0, 0, 4}}}) {
        Hold(older);
        PassTime(1000);
        // The button stays down for four of the six seconds. Exactly one more event may arrive,
        // although he may reach the merchant long before it is let go.
        Hold({.input = Input::LeftButton, .leftMs = 4000, .thing = &merchant});
        PassTime(6000);
        EXPECT_EQ(markets.size(), ++numTalks);
        LetGo(older.input);
    }
}

TEST_F(TwoHandsTest, WhatIsHeldToStandStillDoesNotStopARunForSomethingNewer) {
    BindButtons("blow", "slash");
    // Standing still belongs to this button's order and not to the newer spell, for which he may
    // run. Away from the eastern bear he then stays, as the course ends with the spell.
    Hold({.input = Input::LeftButton, .bear = m_bears[East], .standStill = true});
    PassTime(1500);
    Use("spell", *m_bears[Far]);
    PassTime(5000);
    EXPECT_EQ(Tell(), "blow east.., run, spell far");
}

TEST_F(TwoHandsTest, WhoIsTrappedStrikesOnlyTheFoeThatWasChosenLast) {
    BindButtons("blow", "slash");
    Hold({.input = Input::LeftButton, .bear = m_bears[East]});
    PassTime(1500);
    // The spell and the click are ordered just before the trap begins. Neither may show up after
    // the clear, whereas the held button goes on with its blows.
    Use("spell", *m_bears[West]);
    Hold({.input = Input::RightButton, .bear = m_bears[West], .leftMs = kClickMs});
    PassTime(kClickMs);
    m_mind->BeginTrap();  // nothing that waits outlasts it
    m_deeds.clear();
    PassTime(2500);
    // This press comes during the trap and lasts 3.5 of the 7 seconds, which leaves time for the
    // blows to return.
    Hold({.input = Input::RightButton, .bear = m_bears[West], .leftMs = 3500});
    PassTime(7000);
    EXPECT_EQ(Tell(), "blow east.., slash west.., blow east..");
}

TEST_F(TwoHandsTest, AStickThatIsHeldWhileHeStandsStillLetsHimStrike) {
    // The stick is moved before the button is pressed and so is the older one. It is sent straight
    // to the mind in each frame, and its direction flips at frames 0 and 50. Neither flip may make
    // it count as new, or the blows would stop.
    m_mind->HandleActionFromJoystick(At(-10), /*standStill=*/true);
    BindButtons("blow", "slash");
    Hold({.input = Input::LeftButton, .bear = m_bears[East]});
    PassTime(100);
    for (int frame = 0; frame < 200; ++frame) {
        m_mind->HandleActionFromJoystick(At(frame < 50 ? 10 : -10), /*standStill=*/true);  // it is turned
        PassTime(m_frameMs);
    }
    EXPECT_GE(m_deeds.size(), 3u);
    EXPECT_EQ(m_hunter->GetActionState(), ActionState::Attack);
}

}  // namespace
}  // namespace GAME
