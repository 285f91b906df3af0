// Orders by chance, faster than anybody can carry them out, and then a last one.
#include <algorithm>
#include <optional>

#include "engine/world/World.h"
#include "game/items/Item.h"
#include "tests/play/Chance.h"
#include "tests/player/HunterFixture.h"

namespace GAME {
namespace {

using play::Chance;

// He stands among four bears whom he reaches and three whom he doesn't.
class ImpatientPlayerTest : public HunterFixture {
protected:
    struct Style {
        const char* name;
        const char *left, *right;
        std::vector<const char*> keys;
        bool hasBow = false, changesWeapons = false;
    };

    ImpatientPlayerTest() {
        m_world.Record("bear", {{"Class", "Monster"},
                                {"characterLife", 1'000'000},
                                {"myFaction", "beasts"},
                                {"actorRadius", 0.3f},
                                {"controller", "mind"}});
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1f},
                                 {"actorHeight", 0.1f},
                                 {"projectileVelocity", 20},
                                 {"projectileDistance", 25}});
        m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
        for (const Vec3& place :
             {Vec3{1.5f, 0, 0}, {-1.5f, 0, 0}, {0, 0, 1.5f}, {0, 0, -1.5f}, {8, 0, 3}, {-7, 0, 5}, {2, 0, -9}})
            m_bears.push_back(&m_world.Spawn<Monster>("bear", TestWorld::kMiddle + place));
        m_world.Frames(2);
    }

    // What he wants: a skill for a bear, or else a place to stand.
    struct Order {
        std::string text;
        const char* skill = nullptr;
        const Monster* bear = nullptr;
        WorldVec3 place;
    };
    struct Strike {
        unsigned skillId = 0, targetId = 0;
        bool operator==(const Strike&) const = default;
    };

    void PassTime(int ms) {
        for (; ms > 0; ms -= m_frameMs) {
            if (m_held) Repeat();
            m_world.Frame(m_frameMs);
            Watch();
        }
    }
    // A strike begins with its clip.
    void Watch() {
        const int leftMs = m_hunter->GetRemainingAnimationTime();
        std::optional<Strike> strike;
        if (m_hunter->GetActionState() == ActionState::Attack && m_hunter->GetActionHandler().IsActive()) {
            WorldVec3 place;
            strike.emplace();
            m_hunter->GetCurrentAttackTarget(strike->targetId, place, strike->skillId);
        }
        if (strike && (strike != m_running || leftMs > m_leftMs)) m_strikes.push_back(*strike);
        m_running = strike;
        m_leftMs = leftMs;
    }
    bool IsResting() const {
        return !m_running && !m_hunter->IsMoving() && (GetState() == "Idle" || GetState() == "LongIdle");
    }

    Strike GetStrike(const Order& order) const {
        return {GetSkill(order.skill).GetObjectId(), order.bear->GetObjectId()};
    }
    void ClickOn(const Order& order, bool isLeft) {
        if (order.bear) {
            Press(*order.bear, isLeft);
        } else {
            m_mind->SetCombatEnemy(0);
            Click(order.place);
        }
    }
    void Repeat() {
        m_mind->SetCommandRepeated(true);
        ClickOn(*m_held, m_isLeftHeld);
    }
    void LetGo() {
        m_held.reset();
        m_mind->SetCommandRepeated(false);
    }
    Order PickPlace() {  // clear of the bears, and more than a step away
        const Vec3 place = TestWorld::kMiddle + Vec3{m_chance.Between(-5, 5), 0, m_chance.Between(-5, 5)};
        std::vector<const Character*> others(m_bears.begin(), m_bears.end());
        others.push_back(m_hunter);
        const bool isClear = std::ranges::none_of(others, [&](const Character* other) {
            return (other->GetCoords().GetRegionPosition() - place).Length() < 1.5f;
        });
        return isClear ? Order{.text = "ground", .place = m_world.At(place.x, place.z)} : PickPlace();
    }

    Order GiveOrder(const Style& style) {
        const Monster* bear = m_chance.From(m_bears);
        const unsigned kind = m_chance.Pick(10);
        if (kind < 3) {
            const char* key = m_chance.From(style.keys);
            m_mind->SetCommandRepeated(false);
            Use(key, *bear);
            return {.text = "key", .skill = key, .bear = bear};
        }
        LetGo();
        const bool isLeft = kind != 3 && kind != 4;
        Order order = kind == 9 ? PickPlace() : Order{"", isLeft ? style.left : style.right, bear, {}};
        ClickOn(order, isLeft);
        if (order.bear) order.text = isLeft ? "left" : "right";
        if (m_chance.Is(30)) {
            order.text += " held";
            m_held = order;
            m_isLeftHeld = isLeft;
        }
        return order;
    }

    // For a moment, before he decides otherwise.
    void Steer() {
        const Vec3 way{m_chance.Between(-3, 3), 0, m_chance.Between(-3, 3)};
        for (int left = m_chance.Time(50, 500); left > 0; left -= m_frameMs) {
            WorldVec3 ahead = m_hunter->GetCoords();
            ahead.Translate(way);
            m_mind->HandleActionFromJoystick(ahead, /*standStill=*/false);
            PassTime(m_frameMs);
        }
        if (GetState() == "MoveTo") m_mind->ClearTarget();
    }

    void Begin(const Style& style) {
        BindButtons(style.left, style.right);
        if (style.hasBow) m_hunter->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        m_world.Frames(5);
    }

    // Empty: he got what he wanted last.
    std::string Play(const Style& style, unsigned seed, int framesPerSecond) {
        m_chance = Chance(seed);
        m_frameMs = 1000 / framesPerSecond;
        m_hunter->TeleportToLocation(WorldCoords(At(0)));
        m_story = "game " + std::to_string(seed) + ": ";
        for (unsigned left = 1 + m_chance.Pick(10); left > 0; --left) {
            Tell(GiveOrder(style));
            PassTime(100 + static_cast<int>(m_chance.Pick(400)));
            if (m_held && m_held->bear && m_chance.Is(50)) {
                m_held->bear = m_chance.From(m_bears);
                m_held->text = "points at";
                Tell(*m_held);
            }
            if (m_chance.Is(15)) Steer();
            if (style.changesWeapons && m_chance.Is(20))
                m_mind->SetAlternateEquipment(!m_mind->GetAlternateEquipment());
        }
        const Order last = GiveOrder(style);
        Tell(last);
        return Await(last);
    }

    // A button that was held before goes on once a key's skill has had its turn.
    std::string Await(const Order& last) {
        constexpr int kHoldMs = 5000, kPatienceMs = 15'000;
        const bool goesOnAfterKey = m_held && last.text == "key";
        m_strikes.clear();
        if (m_running) m_strikes.push_back(*m_running);
        const size_t mostBefore = m_strikes.size() + 1;
        for (int ms = 0; ms < kPatienceMs && (m_held || !IsResting()); ms += 100) {
            if (ms == kHoldMs) LetGo();
            PassTime(100);
        }
        if (!last.bear)
            return World::GetDistance(m_hunter->GetCoords(), last.place) < 1.2f ? "" : m_story + "not there";
        const auto found = std::ranges::find(m_strikes, GetStrike(last));
        if (found == m_strikes.end()) return m_story + "lost";
        if (static_cast<size_t>(found - m_strikes.begin()) > mostBefore) return m_story + "late";
        return goesOnAfterKey || m_strikes.back() == GetStrike(last) ? "" : m_story + "another strike comes last";
    }
    void Tell(const Order& order) {
        m_story += order.text + " ";
        if (order.bear) m_story += order.skill + (" " + std::to_string(order.bear->GetObjectId()));
        m_story += " in " + GetState() + ", ";
    }

    std::vector<const Monster*> m_bears;
    Chance m_chance{1};
    std::vector<Strike> m_strikes;
    std::optional<Strike> m_running;
    int m_leftMs = 0;
    std::optional<Order> m_held;
    bool m_isLeftHeld = false;
    std::string m_story;
};

TEST_F(ImpatientPlayerTest, TheLastOrderIsObeyed) {
    const Style styles[] = {
        {"blows and a charge", "blow", "blow", {"spell", "nova", "charge"}},
        {"spells", "blow", "spell", {"spell", "nova", "slash"}},
        {"a weapon pool", "pool", "slash", {"spell", "nova", "pool"}},
        {"a beam", "blow", "beam", {"spell", "beam", "nova"}},
        {"two weapon sets", "blow", "slash", {"spell", "nova", "charge"}, /*hasBow=*/false, /*changesWeapons=*/true},
        {"a bow", "blow", "slash", {"spell", "nova", "slash"}, /*hasBow=*/true},
        {"a bow and fists", "pool", "slash", {"spell", "nova", "slash"}, /*hasBow=*/true, /*changesWeapons=*/true},
    };
    constexpr unsigned kGames = 3;  // a hundred take two minutes
    for (const Style& style : styles) {
        Begin(style);
        for (const int framesPerSecond : {15, 60, 144}) {
            for (unsigned seed = 1; seed <= kGames; ++seed)
                EXPECT_EQ(Play(style, seed, framesPerSecond), "") << style.name << ", " << framesPerSecond;
        }
    }
}

}  // namespace
}  // namespace GAME
