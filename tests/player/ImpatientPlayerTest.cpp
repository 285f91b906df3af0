// Orders by chance, faster than anybody can carry them out, and then a last one.
#include <algorithm>
#include <optional>

#include "engine/world/World.h"
#include "game/items/Item.h"
#include "tests/play/Chance.h"
#include "tests/player/HandsFixture.h"

namespace GAME {
namespace {

using play::Chance;

// Begin sets the buttons and the bow for a style, and Play then runs one game: some orders by
// chance, a last one, and Await, which judges by the deeds that the fixture has noted. Chance is
// seeded anew for each game, but the hunter stays the same, so his weapon set carries over from
// one game to the next.
class ImpatientPlayerTest : public HandsFixture {
protected:
    struct Style {
        const char* name;
        const char *left, *right;
        std::vector<const char*> keys;
        bool hasBow = false, changesWeapons = false;
    };

    // He reaches four of them from where he stands.
    ImpatientPlayerTest()
        : HandsFixture({{1.5f, 0, 0}, {-1.5f, 0, 0}, {0, 0, 1.5f}, {0, 0, -1.5f}, {8, 0, 3}, {-7, 0, 5}, {2, 0, -9}}) {
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1f},
                                 {"actorHeight", 0.1f},
                                 {"projectileVelocity", 20},
                                 {"projectileDistance", 25}});
        m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    }

    // What he wants: a skill for a bear, a place to stand, or to run on.
    struct Order {
        std::string text;
        const char* skill = nullptr;
        const Monster* bear = nullptr;
        // Has a region only if a place was ordered, which is how Await and Is tell. An order with
        // neither bear nor place comes from the stick and means running.
        WorldVec3 place;
        bool isHeldOn = false;
    };

    // Tries again until a place fits. Each of the seven bears and the hunter rules out at most
    // about 7 of the 100 square units, so over 40 remain and a few tries will do. The 1.5 is more
    // than the 1.2 at which Await takes him to have arrived.
    WorldVec3 PickPlace() {  // clear of the bears, and more than a step away
        const Vec3 place = TestWorld::kMiddle + Vec3{m_chance.Between(-5, 5), 0, m_chance.Between(-5, 5)};
        std::vector<const Character*> others(m_bears.begin(), m_bears.end());
        others.push_back(m_hunter);
        const bool isClear = std::ranges::none_of(others, [&](const Character* other) {
            return (other->GetCoords().GetRegionPosition() - place).Length() < 1.5f;
        });
        return isClear ? m_world.At(place.x, place.z) : PickPlace();
    }

    Order GiveOrder(const Style& style, bool hasTwoHands) {
        const Monster* bear = m_chance.From(m_bears);
        // 0 to 2 are keys, 3 and 4 the right button, 5 to 7 the left one on a bear, 8 the stick
        // and 9 the left button on a place. A key returns early, so whatever is held stays held
        // even with one hand.
        const unsigned kind = m_chance.Pick(10);
        if (kind < 3) {
            const char* key = m_chance.From(style.keys);
            Use(key, *bear);
            return {.text = "key", .skill = key, .bear = bear};
        }
        if (!hasTwoHands) LetGoOfAll();
        // A short press lasts 1 to 130 ms and is sent at least once. At 66 ms a frame, 130 falls
        // to 64 and then to -2, so it is let go after two frames.
        Held held{.leftMs = m_chance.Is(30) ? kHoldOn : 1 + static_cast<int>(m_chance.Pick(130))};
        if (kind < 5) {
            held.input = Input::RightButton;
        } else if (kind == 8) {
            held.input = Input::Stick;
            held.way = Vec3{m_chance.Between(-1, 1), 0, m_chance.Between(-1, 1)}.Normalized() * 4;
        }
        if (kind == 9) held.place = PickPlace();
        if (kind != 9 && held.input != Input::Stick) held.bear = bear;
        Hold(held);
        // Changes the order in which the host sends what is held, but not which press is the
        // newest.
        if (m_chance.Is(50)) std::ranges::reverse(m_held);
        return Describe(held);
    }
    Order Describe(const Held& held) const {
        const char* skill = !held.bear ? nullptr : held.input == Input::LeftButton ? m_style->left : m_style->right;
        const char* input = held.input == Input::Stick ? "stick" : held.input == Input::LeftButton ? "left" : "right";
        return {input, skill, held.bear, held.place, held.leftMs == kHoldOn};
    }

    void Begin(const Style& style) {
        m_style = &style;
        BindButtons(style.left, style.right);
        if (style.hasBow) m_hunter->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        m_world.Frames(5);
    }

    // Empty: he got what he wanted last.
    std::string Play(const Style& style, unsigned seed, int frameMs, bool hasTwoHands) {
        m_chance = Chance(seed);
        m_frameMs = frameMs;
        m_hunter->TeleportToLocation(WorldCoords(At(0)));
        m_story = "game " + std::to_string(seed) + ": ";
        for (unsigned left = 1 + m_chance.Pick(10); left > 0; --left) {
            Tell(GiveOrder(style, hasTwoHands));
            PassTime(100 + static_cast<int>(m_chance.Pick(400)));
            for (Held& held : m_held) {
                // The button stays down and only its target changes, so this is sent as a repeated
                // command and not as a new press.
                if (!held.bear || !m_chance.Is(50)) continue;
                held.bear = m_chance.From(m_bears);
                m_story += "points at ";
                Tell(Describe(held));
            }
            if (style.changesWeapons && m_chance.Is(20))
                m_mind->SetAlternateEquipment(!m_mind->GetAlternateEquipment());
        }
        const Order last = GiveOrder(style, hasTwoHands);
        Tell(last);
        return Await(last);
    }

    // The last order comes first, and then goes on what was held before.
    std::string Await(const Order& last) {
        constexpr int kHoldMs = 14'000, kPatienceMs = 25'000;
        m_deeds.clear();
        // A strike that is under way was noted before the list was cleared, so it is put back. It
        // may end first, and one more strike may come before the last order: with it the index may
        // be 2 at most, without it 1.
        if (m_running) m_deeds.push_back(*m_running);
        const size_t mostBefore = m_deeds.size() + 1;
        Order lasting = last;
        float nearest = 1000;
        for (int ms = 0; ms < kPatienceMs && (!m_held.empty() || !IsResting()); ms += 100) {
            // By now even a press of 130 ms has been let go, so what is still held is held on. The
            // newest of these must be what he does after the last order; with nothing held, that
            // order itself remains the measure.
            if (ms == 200 && !m_held.empty()) lasting = Describe(*std::ranges::max_element(m_held, {}, &Held::press));
            if (ms == kHoldMs) {
                if (!lasting.text.empty() && !Is(lasting)) return m_story + "then doesn't " + lasting.text;
                LetGoOfAll();
            }
            PassTime(100);
            nearest = std::min(nearest, World::GetDistance(m_hunter->GetCoords(), last.place));
        }
        if (!IsResting()) return m_story + "no rest";
        // The nearest point counts and not the final one, since something held from before may
        // lead him away again.
        if (last.place.GetRegion() && nearest > 1.2f) return m_story + "not there";
        if (!last.bear) return "";
        // Runs are dropped only now, since Is needed them to judge the stick. From here on the
        // positions count strikes alone.
        std::erase(m_deeds, Deed());
        const auto found = std::ranges::find(m_deeds, GetStrike(last));
        if (found == m_deeds.end()) return m_story + "lost";
        if (static_cast<size_t>(found - m_deeds.begin()) > mostBefore) return m_story + "late";
        return !lasting.bear || m_deeds.back() == GetStrike(lasting) ? "" : m_story + "another strike comes last";
    }
    // Whether he does it still.
    bool Is(const Order& order) const {
        if (order.place.GetRegion()) return World::GetDistance(m_hunter->GetCoords(), order.place) < 1.2f;
        return !m_deeds.empty() && m_deeds.back() == (order.bear ? GetStrike(order) : Deed());
    }
    // Needs an order with a bear, since both the skill and the bear are used unchecked.
    Deed GetStrike(const Order& order) const {
        return {GetSkill(order.skill).GetObjectId(), order.bear->GetObjectId()};
    }
    void Tell(const Order& order) {
        m_story += order.text + (order.isHeldOn ? " held on " : " ");
        if (order.bear) m_story += order.skill + (" " + std::to_string(order.bear->GetObjectId()));
        m_story += " in " + GetState() + ", ";
    }

    const Style* m_style = nullptr;
    Chance m_chance{1};
    std::string m_story;
};

TEST_F(ImpatientPlayerTest, TheLastOrderIsObeyed) {
    // The same hunter plays all styles and nothing here takes a bow from him, so the styles
    // without one have to come first.
    const Style styles[] = {
        {"blows and a charge", "blow", "blow", {"spell", "nova", "charge"}},
        {"spells", "blow", "spell", {"spell", "nova", "slash"}},
        {"a weapon pool", "pool", "slash", {"spell", "nova", "pool"}},
        {"a beam", "blow", "beam", {"spell", "beam", "nova"}},
        {"two weapon sets", "blow", "slash", {"spell", "nova", "charge"}, /*hasBow=*/false, /*changesWeapons=*/true},
        {"a bow", "blow", "slash", {"spell", "nova", "slash"}, /*hasBow=*/true},
        {"a bow and fists", "pool", "slash", {"spell", "nova", "slash"}, /*hasBow=*/true, /*changesWeapons=*/true},
    };
    constexpr struct {
        bool hasTwoHands;
        int frameMs;
    } kKinds[] = {{false, 7}, {false, 17}, {false, 66}, {true, 17}, {true, 33}, {true, 66}};
    constexpr int kGames = 1;  // of each kind; a hundred take a minute in a release build
    // Goes on counting through all styles and kinds, 1 to 42 with one game each. Another kGames or
    // a new style therefore gives other seeds to the games that follow.
    unsigned seed = 0;
    for (const Style& style : styles) {
        Begin(style);
        for (const auto& [hasTwoHands, frameMs] : kKinds) {
            for (int left = kGames; left > 0; --left) {
                EXPECT_EQ(Play(style, ++seed, frameMs, hasTwoHands), "")
                    << style.name << ", " << frameMs << ", " << (hasTwoHands ? "two hands" : "one hand");
            }
        }
    }
}

}  // namespace
}  // namespace GAME
