/*
 * Plays a scripted scene in which a chained boss breaks loose, walks to a portal and dissolves.
 * Quest commands move the controller from state to state, while events in the boss's animations do
 * the visible work: they break the chains, unlock nearby teleporters and start the dissolve. The
 * boss saves the controller's state name and the portal, and the startup state uses them to take
 * the scene up again. The chains are a separate actor, known by its id, that exists only while the
 * scene still needs it or until the boss is destroyed.
 */
#include "game/monsters/bosses/TyphonChained.h"

#include <utility>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/LevelState.h"
#include "engine/world/Region.h"
#include "game/character/AnimationSet.h"
#include "game/effects/FxPak.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/packets/PetPackets.h"
#include "game/network/packets/SendPacket.h"
#include "game/world/FixedItemTeleport.h"

namespace GAME {

REGISTER_CLASS(TyphonChains, Actor)
REGISTER_CLASS(TyphonChained, Monster)
REGISTER_CLASS(ControllerTyphonChained, ControllerMonster)

namespace {

// The actor stays in the world, invisible.
void DissolveActor(Actor& actor, const DissolveSettings& dissolve) {
    actor.GetMeshInstance()->BeginDissolve(dissolve.red, dissolve.green, dissolve.blue, dissolve.time, dissolve.texture,
                                           true);
    // Without an effect entity the mesh still dissolves.
    if (EffectEntity* effect = CreateEffectEntityFromFile(dissolve.effect)) {
        actor.Attach(effect, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    }
}

}  // namespace

// --- The chains ------------------------------------------------------------------------------------------------------

void TyphonChains::Load(const LoadTable& record) {
    Actor::Load(record);
    m_dissolve = DissolveSettings::Read(record);
    m_burstEffect = record.GetString("burstFX");
}

void TyphonChains::Break() {
    DissolveActor(*this, m_dissolve);
    for (const char* end : {"Beam1", "Beam2", "Beam3"}) {
        WorldCoords place = GetAttachedCoordsInRegion(Name(end), true);
        // Only the position of the chain's end matters; its rotation would tilt the burst.
        place.ClearRotation();
        FxPak::Play(m_burstEffect, place);
    }
}

// --- The boss --------------------------------------------------------------------------------------------------------

TyphonChained::~TyphonChained() { ObjectManager::DestroyObject(m_chainsId); }

// The lookup by id gives null once the chains are destroyed, so callers must check the result.
TyphonChains* TyphonChained::GetChains() const { return ObjectManager::GetObject<TyphonChains>(m_chainsId); }

// The id is zeroed in the same step, so neither GetChains nor the destructor uses the old one
// again.
void TyphonChained::LoseChains() { ObjectManager::DestroyObject(std::exchange(m_chainsId, 0)); }

void TyphonChained::Load(const LoadTable& record) {
    Monster::Load(record);
    SetInvincible(true);  // at once on every machine: his controller's command comes before any client has him
    // The chains are created whatever the scene is; InitialUpdate decides whether they stay.
    const auto* chains = ObjectManager::CreateObjectFromFile<TyphonChains>(record.GetString("chains"));
    m_chainsId = chains ? chains->GetObjectId() : 0;
}

void TyphonChained::InitialUpdate() {
    Monster::InitialUpdate();
    // This needs the restored scene. A boss saved in "WaitToWalk" loses his new chains here, while
    // one without a saved scene has the default "Chained" and gets them attached.
    if (!IsHeldIn(m_scene)) {
        LoseChains();
    } else if (TyphonChains* chains = GetChains()) {
        Attach(chains, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/false);
    }
}

// Once he has dissolved he is hidden, because machines that join later don't know that he has.
void TyphonChained::UpdateSelf(int elapsedMs) {
    Monster::UpdateSelf(elapsedMs);
    // Clearing the flag makes the command go out once. From then on HasGone depends on the boss
    // being invisible.
    if (!m_isLeaving || gEngine->IsNetworkClient() || !GetMeshInstance()->GetIsDissolved()) return;
    m_isLeaving = false;
    Enqueue(new ShowCharacterConfigCmd(GetObjectId(), false));
}

// Until his controller has its first state, the saved scene holds.
TyphonChained::Scene TyphonChained::GetPresentScene() const {
    const ControllerMonster* mind = GetMonsterController();
    // The name may be null, which must not reach the std::string in Scene.
    if (!mind || !mind->GetExecutingStateName()) return m_scene;
    return {mind->GetExecutingStateName(), mind->GetCurrentPointOfInterest()};
}

bool TyphonChained::IsHeldIn(const Scene& scene) const {
    // "BreakingTheChains" still counts as held, because the chains break at an event during that
    // state's animation. A boss saved halfway through gets his chains back and plays the animation
    // from its start.
    return !HasGone() && (scene.state == "Chained" || scene.state == "BreakingTheChains");
}

bool TyphonChained::CompleteReplica(int host, bool isFirst) const {
    // A joining machine creates the boss with his chains, so it must be told if they are already
    // broken. The present scene is asked because m_scene changes only when a save is restored.
    if (isFirst && !IsHeldIn(GetPresentScene())) SendToHost<BrokenChainsPacket>(host, GetObjectId());
    return Monster::CompleteReplica(host, isFirst);
}

void TyphonChained::SaveState(BinaryWriter& writer) {
    Monster::SaveState(writer);
    // RestoreState must read these three values in the same order: state name, portal, gone. The
    // state names are therefore part of the save format.
    const Scene scene = GetPresentScene();
    writer.WriteString(scene.state);
    WritePlace(writer, scene.portal);
    writer.WriteBool(HasGone());
}

void TyphonChained::RestoreState(BinaryReader& reader, Restoration pass) {
    Monster::RestoreState(reader, pass);
    // The base class takes part in each pass, but this class's values are read in this one alone.
    if (pass != kAfterLoad) return;
    reader.ReadString(m_scene.state);
    m_scene.portal = ReadPlace(reader);
    // A boss saved in the middle of dissolving comes back hidden at once; the dissolve isn't
    // resumed.
    if (reader.ReadBool()) SetVisibility(false);
}

void TyphonChained::AnimationCallback(int channel, const Name& event) {
    static const Name kBreakTheChains("BreakTheChains"), kOpenPortal("OpenPortal"), kEnterPortal("EnterPortal");
    Monster::AnimationCallback(channel, event);
    if (event == kBreakTheChains) {
        // The chains may be gone already when the event comes.
        if (TyphonChains* chains = GetChains()) chains->Break();
    } else if (event == kOpenPortal) {
        UnlockTeleporters();
    } else if (event == kEnterPortal) {
        DissolveActor(*this, GetDissolveSettings());
        // UpdateSelf now waits for the dissolve to finish before it hides him.
        m_isLeaving = true;
    }
}

void TyphonChained::UnlockTeleporters() const {
    constexpr float kReach = 40;  // metres
    if (!GetRegion()) return;
    std::vector<FixedItemTeleport*> teleporters;
    // The sphere is centred on where he stands when the event fires, so a teleporter 50 m away
    // stays as it is.
    GetEntitiesInSphere(teleporters, GetRegion(), {GetCoords().GetRegionPosition(), kReach});
    for (FixedItemTeleport* teleporter : teleporters) teleporter->SetLock(false);
}

// --- The scene -------------------------------------------------------------------------------------------------------

void ControllerTyphonChained::RegisterStates() {
    // These names are also used by SetState, IsHeldIn and saved scenes, so a renamed state must
    // change in all of them.
    AddState("Startup", new ControllerTyphonChainedStateStartup(this));
    AddState("Chained", new ControllerTyphonChainedStateChained(this));
    AddState("BreakingTheChains", new ControllerTyphonChainedStateBreakingTheChains(this));
    AddState("WaitToWalk", new ControllerTyphonChainedStateWaitToWalk(this));
    AddState("WalkToPortal", new ControllerTyphonChainedStateWalkToPortal(this));
}

void ControllerTyphonChainedStateStartup::Begin(Monster& monster) {
    const auto* boss = DynamicCast<TyphonChained>(&monster);
    const TyphonChained::Scene scene = boss ? boss->GetScene() : TyphonChained::Scene();
    // The portal matters only to "WalkToPortal", which starts a new walk to it from where he now
    // stands. The other states ignore it.
    SetState(scene.state, ControllerAIStateData::ForPoint(scene.portal));
    m_controller.SetInvincible(true);
}

void ControllerTyphonChainedStateChained::QuestCommandPlayAnimation(const std::string&, AnimationSet_Type, bool) {
    // The arguments are ignored: whichever animation the quest asks for, the chains are broken.
    SetState("BreakingTheChains");
}

// The boss's record stores the chain-breaking animation as its chat animation.
void ControllerTyphonChainedStateBreakingTheChains::Begin(Monster&) { Play(AnimationSet_Type::Chat); }

void ControllerTyphonChainedStateBreakingTheChains::ClipEnded(Monster& monster) {
    // The state changes before the report is enqueued, so a quest that answers with an order to
    // walk finds the state that accepts it.
    SetState("WaitToWalk");
    monster.Enqueue(new QuestAnimationCompletedConfigCmd(m_controller.GetQuestAnimationIdTag(), monster.GetObjectId()));
}

void ControllerTyphonChainedStateWaitToWalk::QuestCommandMove(const std::string&, unsigned targetId,
                                                              const WorldVec3& portal) {
    QuestCommandWalk(targetId, portal);
}

void ControllerTyphonChainedStateWaitToWalk::QuestCommandWalk(unsigned, const WorldVec3& portal) {
    // The point becomes the state's point of interest, from which the walk takes its goal and
    // SaveState the portal.
    SetState("WalkToPortal", ControllerAIStateData::ForPoint(portal));
}

void ControllerTyphonChainedStateWalkToPortal::EndOfPathReached() {
    // No state follows. He stays in this one, and the event that makes him vanish comes from an
    // animation.
    Monster* monster = GetMonster();
    if (monster)
        monster->Enqueue(new QuestMoveCompletedConfigCmd(m_controller.GetQuestMoveIdTag(), monster->GetObjectId()));
}

}  // namespace GAME
