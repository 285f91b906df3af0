/*
 * Carries a boss fight from one monster to the next through a static life value. The first stage's
 * update stores half its life limit once life falls below that, then kills its monster; the second
 * stage's first update cuts its own life down to the stored value.
 */
#include "game/monsters/bosses/Hades.h"

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/player/PlayStats.h"

namespace GAME {

REGISTER_CLASS(Hades, Monster)
REGISTER_CLASS(ControllerHades, ControllerMonster)

int ControllerHades::m_nPrevHealth = 0;

void ControllerHades::Load(const LoadTable& record) {
    ControllerMonster::Load(record);
    m_stage = static_cast<Stage>(record.GetInt("stageNum"));
}

void ControllerHades::InitialUpdate() {
    ControllerMonster::InitialUpdate();
    auto* hades = DynamicCast<Hades>(GetMonster());
    if (!hades || m_stage != Stage::Second || m_nPrevHealth == 0) return;
    // Life is only ever taken away: with 5000 stored, a monster with 8000 loses 3000, while one
    // with 4000 keeps what it has.
    const float surplus = hades->GetCurrentLife() - static_cast<float>(m_nPrevHealth);
    if (surplus > 0) hades->SubtractLife(surplus, {PlayStatsDamageType::kNone}, /*force=*/true, /*mayGib=*/false);
}

// However much damage the last hit did, even if it was deadly, the second stage starts with a full half.
void ControllerHades::Update(int elapsedMs) {
    constexpr float kHalf = 0.5f;
    ControllerMonster::Update(elapsedMs);
    const auto* hades = DynamicCast<Hades>(GetMonster());
    if (!hades || hades->GetLifeState() == LifeState::Dead || m_stage != Stage::First) return;
    const float limit = hades->GetLifeLimit();
    if (limit <= 0 || hades->GetCurrentLife() / limit >= kHalf) return;
    // Stored before the test for being alive, so that a deadly hit also leaves a value for the
    // second stage.
    m_nPrevHealth = ToInt(limit * kHalf);
    if (hades->IsAlive()) KillMe(/*overkilled=*/false);
}

}  // namespace GAME
