// An item on the ground: falling, sparkling, sounds, and breaking apart.

#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/Resource.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/world/Level.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/network/GameSession.h"

namespace GAME {

// The animation is queued once the base reports success. A true result doesn't mean that the
// animation has been loaded, just that it was queued if there is one.
bool Item::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    if (m_animation) gEngine->GetResourceLoader()->EnqueueResource(m_animation, /*priority=*/0);
    return true;
}

void Item::InitialUpdate() {
    Actor::InitialUpdate();
    if (!m_animation && !m_animationName.empty())
        m_animation = gEngine->GetGraphicsEngine()->LoadAnimation(m_animationName);
    // An item that isn't in the world, such as one in a bag, is neither randomized nor animated
    // here. Its visibility check stays pending until UpdateSelf runs with the item in the world.
    if (IsInWorld()) {
        RandomizeItem();
        PlayItemAnimation();
    }
    m_isVisibilityUnchecked = true;
}

void Item::PlayItemAnimation() {
    if (m_animation) PlayAnimation(0, m_animation, true, 1, 250);
}

// Without a main player the item can't tell whether to show itself, so it hides and checks again later.
void Item::UpdateVisibility() {
    // Undo the temporary hiding of an earlier try before IsVisible is asked again below. Otherwise
    // a second try without a player would take the item for one that was hidden anyway, and it
    // would stay hidden. An item that was hidden for another reason has no flag set and isn't
    // shown here.
    if (std::exchange(m_isHiddenUntilChecked, false)) SetVisibility(true);
    m_isVisibilityUnchecked = false;
    if (CheckPlayerVisibility()) return;
    // A dedicated server is left out, so it hides the item once instead of repeating the check at
    // every update.
    if (gGameEngine && gGameEngine->GetPlayerId() == 0 && !gEngine->IsDedicatedServer()) {
        m_isVisibilityUnchecked = true;
        m_isHiddenUntilChecked = IsVisible();
    }
    SetVisibility(false);
}

void Item::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    if (!IsInWorld()) return;
    if (m_isVisibilityUnchecked) UpdateVisibility();
    m_sparkleTimeLeft -= elapsedMs;
    // While effects are suspended Sparkle picks no new time, so the time left stays below zero and
    // it is tried again at every update until effects are back.
    if (m_sparkleTimeLeft < 0) Sparkle();
    // This comes last because it can destroy the item.
    UpdateDissolve(elapsedMs);
}

void Item::OnDestroy() {
    NoteChange();
    // The sparkle is an object of its own that the item knows by id, so it has to be destroyed
    // along with the item.
    ObjectManager::DestroyObject(m_sparkleId);
    Actor::OnDestroy();
}

bool Item::IncludeInMinimap() const { return GetItemClassification() == ItemClassification::Quest; }

void Item::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    if (IsVisible())
        m_questMapMarker.AppendDetailMapData(GetCoords(), GetGameDescription(/*noColour=*/false, /*highlight=*/false),
                                             out);
}

// --- Breaking apart --------------------------------------------------------------------------------------------------

void Item::UpdateDissolve(int elapsedMs) {
    // A broken item first waits, then dissolves, then is destroyed. With 30 ms left and updates of
    // 16 ms the time goes to 14 and then to -2, which starts the dissolve; after that the time is
    // no longer positive, so it isn't started again. A time that is 0 from the start means no
    // countdown.
    if (GetItemClassification() == ItemClassification::Broken && m_dissolveTimeLeft > 0) {
        m_dissolveTimeLeft -= elapsedMs;
        if (m_dissolveTimeLeft < 1) Dissolve(true);
    }
    if (!m_isDestroyedWhenDissolved || !GetMeshInstance()->GetIsDissolved()) return;
    // Cleared first, so that another update can't ask for the destruction a second time.
    m_isDestroyedWhenDissolved = false;
    ObjectManager::DestroyObject(this);
}

// With destroyAfter false the mesh dissolves but the item itself stays.
void Item::Dissolve(bool destroyAfter) {
    GetMeshInstance()->BeginDissolve(255, 255, 255, 2, "System/Textures/Cloud.tex", true);
    m_isDestroyedWhenDissolved = destroyAfter;
}

// --- Sparkling -------------------------------------------------------------------------------------------------------

void Item::PickSparkleTime() {
    static const GameConstants kWithoutGame;
    const GameConstants& constants = gGameEngine ? gGameEngine->GetConstants() : kWithoutGame;
    const float min = constants.itemSparkleMinTime, max = constants.itemSparkleMaxTime;
    // A span of zero or less would break the remainder below, so the maximum is used then. With 2
    // to 5 seconds the span is 3000, and a random number of 7100 leaves 1100, which gives 3100 ms.
    // The remainder is less than the span, so the maximum itself isn't drawn.
    const int span = SecondsToMs(max - min);
    m_sparkleTimeLeft = span <= 0 ? SecondsToMs(max) : BoundMs(min * 1000 + static_cast<float>(GameRand() % span));
}

void Item::Sparkle() {
    if (gEngine->AreEffectsSuspended()) return;
    auto* effect = ObjectManager::GetObject<EffectEntity>(m_sparkleId);
    // One effect is made at the first sparkle and then moved about. It is looked up by id, so if
    // it has been destroyed in the meantime a new one is made.
    if (!effect && gGameEngine) {
        effect = CreateEffectEntityFromFile(gGameEngine->GetItemSparkleName(GetItemClassification()));
        if (effect) {
            m_sparkleId = effect->GetObjectId();
            Attach(effect, Coords::Identity(), Name::noName, /*keepScale=*/false, /*upright=*/true);
        }
    }
    // Without an effect the next time is still picked, or this would be tried again at every
    // update.
    if (!effect) return PickSparkleTime();

    const ABBox box = GetMeshInstance()->GetObjectSpaceBoundingBox();
    // Maps a random share to a place between the two faces of the box: with centre 1, half extent
    // 0.5 and share 0.25 the result is 1 + 0.25 - 0.5 = 0.75. The box is in object space because
    // the offset is relative to the item.
    const auto pick = [](float centre, float halfExtent) {
        return centre + RandomShare() * 2 * halfExtent - halfExtent;
    };
    Coords offset;
    offset.origin.z = pick(box.centre.z, box.halfExtents.z);
    offset.origin.y = pick(box.centre.y, box.halfExtents.y);
    offset.origin.x = pick(box.centre.x, box.halfExtents.x);
    effect->SetAttachOffset(offset);
    effect->Reset();
    PickSparkleTime();
}

// --- Falling ---------------------------------------------------------------------------------------------------------

// Clients are sent a drop while it falls, and their copies don't fall by themselves.
static void TellClientsItsPlace(const Item& item) {
    if (gEngine->IsNetworkServer() && item.IsInWorld())
        gGameEngine->GetSession()->GetPositions().NoteJump(item.GetObjectId());
}

void Item::CollisionCallback(const CollisionData& collision) {
    // The first contact uses up the flag, so later bounces neither make a sound nor tell the
    // clients again. An invisible item uses it up in silence.
    if (!m_hasDropSoundToPlay) return;
    TellClientsItsPlace(*this);
    if (IsVisible()) PlayDropSoundWorld(collision.surface);
    m_hasDropSoundToPlay = false;
}

// Stands in for a collision when the item is simply put down. It goes through CollisionCallback,
// so the drop sound isn't played twice if a contact was already noted. Water is chosen when the
// place is lower than the region's water level.
void Item::NoteLanding() {
    const WorldCoords& place = GetCoords();
    const bool isInWater = place.GetRegionPosition().y < place.GetRegion()->GetInfo().water;
    CollisionCallback({.surface = isInWater ? kSurfaceWater : kSurfaceDefault, .point = place});
}

void Item::PlayDropSoundWorld(unsigned surface) {
    (surface == kSurfaceWater ? m_dropSoundWater : m_dropSound3D).PlayAt(GetCoords());
}

bool Item::PhysicsSetup(PhysicsSystem2* system) {
    constexpr float kSpin = 20;  // radians per second
    if (!Actor::PhysicsSetup(system)) return false;
    if (PhysicsBody* body = system->GetBody(0)) {
        // The motion must be set before the physics are set up, since it is the starting velocity
        // of the fall. The spin is about the item's forward axis, a little over three turns per
        // second.
        body->SetLinearVelocity(GetMotion());
        body->SetAngularVelocity(GetCoords().GetForward() * kSpin);
    }
    return true;
}

// An item that flies off the path mesh is pulled back, so that none is lost behind a wall.
void Item::PhysicsUpdate(PhysicsSystem2* system) {
    constexpr float kReach = 3;
    Actor::PhysicsUpdate(system);
    const PhysicsBody* body = system->GetBody(0);
    WorldVec3 closest;
    if (!IsInWorld() || !body) return;
    // With no point of the path mesh within reach the item is left to fall where it is.
    if (!NavManager::Get()->FindClosestPointOnPathMesh(body->GetCoords(), closest, kReach)) return;
    Vec3 way = closest - body->GetCoords();
    // A negative y means that the mesh is still below the item, so it is pulled sideways and goes
    // on falling: a way of (1, -2, 0) becomes (1, 0, 0). Otherwise the item is level with the mesh
    // or beneath it, and the full way, including the lift, is applied after the simulation is
    // stopped.
    if (way.y < 0) {
        way.y = 0;
    } else {
        SetPhysicsSimulation(0);  // it has reached the ground
    }
    if (way == Vec3()) return;
    WorldCoords coords = GetCoords();
    coords.Translate(way);
    SetCoords(coords);
}

void Item::PhysicsPost(PhysicsSystem2* system) {
    constexpr float kFellThrough = -25;  // metres per second: at this speed it has fallen through the ground
    constexpr float kHeight = 5;
    Actor::PhysicsPost(system);
    const PhysicsBody* body = system->GetBody(0);
    const Region* region = GetRegion();
    const Level* level = region ? region->GetLevelPtr() : nullptr;
    // The item is set above the ground at its own place in the region and then moved to the floor.
    // Without a body or a level this rescue is skipped, but the steps after it still run.
    if (body && level && body->GetLinearVelocity().y < kFellThrough) {
        WorldCoords coords = GetCoords();
        Vec3 position = coords.GetRegionPosition();
        position.y = level->GetGroundHeight(position) + kHeight;
        coords.Translation(WorldVec3(coords.GetRegion(), position));
        coords.TranslateToFloor();
        SetCoords(coords);
    }
    // PhysicsSetup reads the motion, so without this a later setup would start with the speed of
    // the old throw.
    SetMotion({});
    TellClientsItsPlace(*this);
}

}  // namespace GAME
