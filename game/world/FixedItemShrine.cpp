/*
 * Takes a shrine round a cycle of stable states joined by animated transitions. The controller
 * keeps the time: a touch starts the active phase, Update sends the pulses and ends the phases,
 * and the states it asks for are just the three transitional ones. The shrine does the showing:
 * SetFixedItemState starts a transition, and the end of its animation brings in the stable state
 * that follows. The controller's phases don't wait for the animations, so a phase is already
 * running while the shrine is still in transition.
 */
#include "game/world/FixedItemShrine.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxMesh.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/player/Player.h"
#include "game/world/FixedItemController.h"

namespace GAME {

REGISTER_CLASS(FixedItemShrine, FixedItem)
REGISTER_CLASS(FixedItemWell, FixedItem)

namespace {

// Times the shrine's active and dormant phases, and finds the targets of each pulse.
class FixedItemShrineController final : public FixedItemController {
public:
    void LoadFromDatabase(const std::string& recordName) override {
        FixedItemController::LoadFromDatabase(recordName);
        const LoadTable& record = ObjectManager::GetLoadTable(recordName);
        m_oneTimeUse = record.GetBool("oneTimeUse");
        m_activeTime = SecondsToMs(record.GetFloat("shrineActiveTime"));
        m_dormantTime = SecondsToMs(record.GetFloat("shrineDormantTime"));
        m_sampleTime = SecondsToMs(record.GetFloat("shrineSampleTime"));
        m_radius = record.GetFloat("shrineRadius");
    }

    void InitialUpdate() override {
        // A shrine that starts out active or dormant has both countdowns at 0 and no pulse
        // pending, so the first Update ends that phase at once: Active goes on to a full dormant
        // time, Dormant returns to Idle unless the shrine is for one use.
        switch (GetItemState()) {
            case FixedItem_State::IdleToActive:
            case FixedItem_State::Active:
                m_phase = Phase::Active;
                break;
            case FixedItem_State::ActiveToDormant:
            case FixedItem_State::Dormant:
                m_phase = Phase::Dormant;
                break;
            default:
                m_phase = Phase::Idle;
        }
    }

    void TouchedByActor() override {
        // A touch outside Idle is ignored, so a second user can neither prolong the active phase
        // nor replace the activator.
        if (m_phase != Phase::Idle || GetParent().IsLocked()) return;
        m_phase = Phase::Active;
        m_hasMorePulses = true;
        // At 0 the first pulse is due in the next Update, not a whole sample time later.
        m_sampleCountdown = 0;
        m_phaseCountdown = m_activeTime;
        // The activator's id is kept for the whole active phase, because each pulse needs its
        // faction; the new user's id is used up by the first pulse that finds the activator.
        m_activatorId = m_newUserId = GetTouchedBy();
        ChangeState(FixedItem_State::IdleToActive, m_activatorId);
        LoadDropLoot();
        DropLoot();
        RunSkill();
    }

    void Update(int elapsedMs) override {
        FixedItemController::Update(elapsedMs);
        if (m_phase == Phase::Idle) return;
        // The countdowns stop once they have run out. A one-time shrine stays dormant for good,
        // and its countdown would otherwise go on falling without end.
        if (m_sampleCountdown > 0) m_sampleCountdown -= elapsedMs;
        if (m_phaseCountdown > 0) m_phaseCountdown -= elapsedMs;
        // The pulse comes before the end of the phase, because EndPhase leaves Active and clears
        // the activator. A pulse that falls due in the last update of the phase is thus still
        // sent, and even an active time of 0 gives one pulse.
        if (m_phase == Phase::Active && m_hasMorePulses && m_sampleCountdown <= 0) Pulse();
        if (m_phaseCountdown <= 0) EndPhase();
    }

private:
    enum class Phase { Idle, Active, Dormant };

    // Only the first pulse names the user, because the shrine was used only once.
    void Pulse() {
        // The countdown starts afresh at each pulse, so any overshoot is lost: with a sample time
        // of 3000 ms and updates of 16 ms, the next pulse comes after 188 updates, or 3008 ms.
        // Both values are set before the activator is looked up, so a pulse is spent even if the
        // activator is gone and nobody receives it.
        m_hasMorePulses = m_sampleTime > 0;
        m_sampleCountdown = m_sampleTime;
        const auto* activator = ObjectManager::GetObject<Character>(m_activatorId);
        if (!activator) return;
        std::vector<unsigned> targets;
        // The search is centred on the shrine, but the activator's faction decides who counts as a
        // friend.
        gGameEngine->GetTargetsInRadius(activator->GetFactionPack(), GetParent().GetCoords(), m_radius, targets, 0,
                                        /*friends=*/true, /*includeHiding=*/false);
        const unsigned userId = std::exchange(m_newUserId, 0);
        GetParent().Enqueue(new FixedItemTargetConfigCmd(GetParent().GetObjectId(), userId, targets));
    }

    void EndPhase() {
        if (m_phase == Phase::Active) {
            m_phase = Phase::Dormant;
            m_phaseCountdown = m_dormantTime;
            m_activatorId = 0;
            ChangeState(FixedItem_State::ActiveToDormant, 0);
        } else if (!m_oneTimeUse) {
            // A one-time shrine takes neither branch: Update keeps calling this, and the phase
            // stays Dormant, which TouchedByActor refuses.
            m_phase = Phase::Idle;
            ChangeState(FixedItem_State::DormantToIdle, 0);
        }
    }

    Phase m_phase = Phase::Idle;
    bool m_oneTimeUse = false;
    bool m_hasMorePulses = false;
    int m_activeTime = 0, m_dormantTime = 0;  // these and the following are ms
    int m_sampleTime = 0;                     // between two pulses; 0: only one, at the activation
    int m_phaseCountdown = 0, m_sampleCountdown = 0;
    float m_radius = 0;
    unsigned m_activatorId = 0;
    unsigned m_newUserId = 0;  // 0 after the first pulse
};

}  // namespace

void FixedItemShrine::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_idleLooping.record = record.GetString("IdleLoopingEffect");
    m_idleLooping.attachPoint = record.GetString("IdleLoopingAttachment");
    m_dormantToIdle.record = record.GetString("DormantToIdleEffect");
    m_dormantToIdle.attachPoint = record.GetString("DormantToIdleAttachment");
    m_activeOneShot.record = record.GetString("ActiveOneShotEffect");
    m_activeOneShot.attachPoint = record.GetString("ActiveOneShotAttachment");
    m_activeMeshFx = record.GetString("ActiveMeshFX");
    // The names must stand in the order of the states, because GetLook uses the state's distance
    // from Idle as the index: Idle takes entry 0 and DormantToIdle entry 5.
    constexpr const char* kLooks[] = {"idle", "idleToActive", "active", "activeToDormant", "dormant", "dormantToIdle"};
    for (size_t i = 0; i < m_looks.size(); ++i) m_looks[i].Load(record, kLooks[i]);
}

bool FixedItemShrine::PreLoad(bool wait) {
    if (!FixedItem::PreLoad(wait)) return false;
    for (StateLook& look : m_looks) look.PreLoad(wait);
    return true;
}

void FixedItemShrine::InitialUpdate() {
    FixedItem::InitialUpdate();
    Begin(FixedItem_State::Idle, std::make_unique<FixedItemShrineController>());
}

// --- States ---------------------------------------------------------------------------------------------------------

void FixedItemShrine::SetFixedItemState(FixedItem_State state, unsigned userId, bool instant, bool) {
    // The user is noted even if the state turns out to be unchanged. GoActive needs the id later,
    // when the transition ends.
    m_activatorId = userId;
    if (state < FixedItem_State::Idle || state > FixedItem_State::DormantToIdle || state == GetFixedItemState()) return;
    // The state must be set before any of the Go methods runs, since GetLook picks the look by the
    // current state.
    SetCurrentState(state);
    switch (state) {
        case FixedItem_State::Idle:
            GoIdle(instant);
            return StartIdleEffect();
        case FixedItem_State::IdleToActive:
            // An instant transition runs through to Active within this call, so the effects below
            // are then started in the stable state.
            GoIdleToActive(instant);
            return StartActiveEffect();
        case FixedItem_State::Active:
            GoActive(instant);
            return StartActiveEffect();
        case FixedItem_State::ActiveToDormant:
            GoActiveToDormant(instant);
            return PlaceEffectsInWorld();
        case FixedItem_State::Dormant:
            GoDormant(instant);
            return PlaceEffectsInWorld();
        default:
            GoDormantToIdle(instant);
            return StartIdleEffect();
    }
}

bool FixedItemShrine::PlayAnimationAndFX(bool instant, StateLook& look, bool loop) {
    // A skipped one-shot clip leaves only its final pose. A loop is played even when instant, but
    // without sound and effect.
    if (instant && !loop) {
        look.PoseAtEnd(*this);
        return true;
    }
    if (!look.PlayClip(*this, loop)) return false;
    if (!instant) {
        look.PlaySound(*this);
        look.ShowEffect(*this);
    }
    return true;
}

void FixedItemShrine::GoIdle(bool instant) { PlayAnimationAndFX(instant, GetLook(), /*loop=*/true); }

void FixedItemShrine::GoActive(bool instant) {
    PlayAnimationAndFX(instant, GetLook(), /*loop=*/true);
    if (!instant) {
        GetActiveEffect().StartFx();
        // Allies are told only when the activation is really played, not when the shrine is merely
        // put into its active state.
        NotifyAllies(m_activatorId);
    }
    PlaySkillWarningFx();
}

void FixedItemShrine::GoDormant(bool instant) {
    PlayAnimationAndFX(instant, GetLook(), /*loop=*/true);
    if (!instant) GetActiveEffect().StopFx();
}

// The animation's "End" event finishes the transition. An animation that is only posed sends none.
void FixedItemShrine::StartTransition(bool instant) {
    // With no "End" event to come, the stable state has to be entered here, or the shrine would
    // stay in the transitional state.
    if (!PlayAnimationAndFX(instant, GetLook(), /*loop=*/false) || instant) FinishTransition(instant);
}

void FixedItemShrine::FinishTransition(bool instant) {
    // The next state is set directly and not through SetFixedItemState, so the ornaments put on
    // for the transition carry on undisturbed in the stable state.
    switch (GetFixedItemState()) {
        case FixedItem_State::IdleToActive:
            SetCurrentState(FixedItem_State::Active);
            return GoActive(instant);
        case FixedItem_State::ActiveToDormant:
            SetCurrentState(FixedItem_State::Dormant);
            return GoDormant(instant);
        case FixedItem_State::DormantToIdle:
            SetCurrentState(FixedItem_State::Idle);
            return GoIdle(instant);
        default:
            return;
    }
}

void FixedItemShrine::AnimationCallback(int channel, const Name& event) {
    FixedActor::AnimationCallback(channel, event);  // the shrine's animations have no sound events
    if (event == kAnimationEnd) FinishTransition(/*instant=*/false);
}

// --- Effects --------------------------------------------------------------------------------------------------------

void FixedItemShrine::StartIdleEffect() {
    // Each ornament holds a single effect, so the running ones are let go before new ones are
    // loaded into the same place.
    PlaceEffectsInWorld();
    PutOn(m_idleLooping);
    PutOn(m_dormantToIdle);
}

void FixedItemShrine::StartActiveEffect() {
    PlaceEffectsInWorld();
    PutOn(m_activeOneShot);
    StartActiveFXMesh();
}

void FixedItemShrine::PutOn(Ornament& ornament) {
    ornament.effect.LoadFX(ornament.record, this, Name::Create(ornament.attachPoint));
    ornament.effect.StartFx();
}

void FixedItemShrine::PlaceEffectsInWorld() {
    for (Ornament* ornament : {&m_idleLooping, &m_dormantToIdle, &m_activeOneShot}) {
        ornament->effect.StopFx();
        ornament->effect.ReleaseFx(GetCoords());
    }
}

void FixedItemShrine::StartActiveFXMesh() {
    auto* mesh = ObjectManager::CreateObjectFromFile<FxMesh>(m_activeMeshFx);
    if (!mesh) return;
    // A mesh that the world refuses has no other owner here and is destroyed.
    if (gEngine->GetWorld()->AddEntity(mesh, GetCoords(), true))
        mesh->Start();
    else
        ObjectManager::DestroyObject(mesh);
}

// --- Use ------------------------------------------------------------------------------------------------------------

bool FixedItemShrine::IsOfInterest() const {
    // A locked shrine still draws interest if it has a text to show about its lock.
    return GetFixedItemState() == FixedItem_State::Idle && (!IsLocked() || !GetLockedTextTag().empty());
}

void FixedItemShrine::RequestToUse(unsigned characterId) {
    FixedItem::RequestToUse(characterId);
    auto* player = ObjectManager::GetObject<Player>(characterId);
    if (player && player->IsControllingCharacter() && IsLocked()) player->PlayLockedShrineVox();
}

void FixedItemShrine::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    // Only the settled dormant state is left off the map: the marker remains during
    // ActiveToDormant and is back with DormantToIdle.
    if (GetFixedItemState() == FixedItem_State::Dormant) return;
    out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kShrine,
                                        GetGameDescription(/*noColour=*/false, /*highlight=*/false)));
}

}  // namespace GAME
