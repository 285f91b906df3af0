#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "tests/player/HunterFixture.h"

namespace GAME {

// A hunter among bears. Whatever his player holds down asks again in every frame, as hosts are told to do it.
class HandsFixture : public HunterFixture {
protected:
    static constexpr int kHoldOn = 1'000'000;  // ms

    enum class Input { LeftButton, RightButton, Stick };
    struct Held {
        Input input = Input::LeftButton;
        const Monster* bear = nullptr;  // or else a place, or the stick's direction
        WorldVec3 place;
        Vec3 way;
        int leftMs = kHoldOn;
        int press = 0;  // the higher, the newer
        bool isRepeated = false;
        const Entity* thing = nullptr;  // or somebody to talk to
        bool standStill = false;
    };
    // What the hunter does: a skill for a bear, or else he runs.
    struct Deed {
        unsigned skillId = 0, targetId = 0;
        bool operator==(const Deed&) const = default;
    };

    explicit HandsFixture(std::initializer_list<Vec3> bears) {
        m_world.Record("bear", {{"Class", "Monster"},
                                {"characterLife", 1'000'000},
                                {"myFaction", "beasts"},
                                {"actorRadius", 0.3f},
                                {"controller", "mind"}});
        for (const Vec3& place : bears) m_bears.push_back(&m_world.Spawn<Monster>("bear", TestWorld::kMiddle + place));
        m_world.Frames(2);
    }

    void Hold(const Held& held) {
        LetGo(held.input);
        m_held.push_back(held);
        m_held.back().press = ++m_numPresses;
    }
    // What a button has chosen since the stick was pushed isn't stopped with the stick.
    void LetGo(Input input) {
        const auto held = std::ranges::find(m_held, input, &Held::input);
        if (held == m_held.end()) return;
        const bool isSteering = input == Input::Stick && held->press == m_numPresses && GetState() == "MoveTo";
        m_held.erase(held);
        if (isSteering) m_mind->ClearTarget();
    }
    void LetGoOfAll() {
        while (!m_held.empty()) LetGo(m_held.back().input);
    }
    void PassTime(int ms) {
        for (; ms > 0; ms -= m_frameMs) {
            for (Held& held : m_held) Send(held);
            m_mind->SetCommandRepeated(false);
            m_world.Frame(m_frameMs);
            Watch();
            for (const Input input : {Input::LeftButton, Input::RightButton, Input::Stick}) {
                const auto held = std::ranges::find(m_held, input, &Held::input);
                if (held != m_held.end() && held->leftMs <= 0) LetGo(input);
            }
        }
    }
    bool IsResting() const {
        return !m_running && !m_hunter->IsMoving() && (GetState() == "Idle" || GetState() == "LongIdle");
    }

    std::vector<const Monster*> m_bears;
    std::vector<Held> m_held;  // in the order in which the host sends them
    std::vector<Deed> m_deeds;
    std::optional<Deed> m_running;  // the strike

private:
    void Send(Held& held) {
        m_mind->SetCommandRepeated(std::exchange(held.isRepeated, true));
        held.leftMs -= m_frameMs;
        if (held.input == Input::Stick) {
            WorldVec3 ahead = m_hunter->GetCoords();
            ahead.Translate(held.way);
            m_mind->HandleActionFromJoystick(ahead, /*standStill=*/false);
            return;
        }
        const Entity* target = held.bear ? held.bear : held.thing;
        const WorldVec3 place = target ? WorldVec3(target->GetCoords()) : held.place;
        unsigned targetId = target ? target->GetObjectId() : 0;
        m_mind->SetCombatEnemy(held.bear ? targetId : 0);
        m_mind->HandleActionFromMouse(/*moveOnly=*/false, held.input == Input::LeftButton, held.standStill,
                                      /*second=*/false, place, targetId);
    }

    // A strike begins with its clip.
    void Watch() {
        const int leftMs = m_hunter->GetRemainingAnimationTime();
        std::optional<Deed> strike;
        if (m_hunter->GetActionState() == ActionState::Attack && m_hunter->GetActionHandler().IsActive()) {
            WorldVec3 place;
            strike.emplace();
            m_hunter->GetCurrentAttackTarget(strike->targetId, place, strike->skillId);
        }
        if (strike && (strike != m_running || leftMs > m_leftMs)) m_deeds.push_back(*strike);
        if (!strike && m_hunter->IsMoving() && (m_deeds.empty() || m_deeds.back() != Deed())) m_deeds.emplace_back();
        m_running = strike;
        m_leftMs = leftMs;
    }

    int m_numPresses = 0;
    int m_leftMs = 0;  // of the strike's clip
};

}  // namespace GAME
