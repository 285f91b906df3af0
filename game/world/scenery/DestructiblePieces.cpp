// The pieces of a broken destructible: which stay, how the others fly, and what they do where they land.
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/physics/PhysicsSystem2.h"
#include "engine/physics/PhysicsUtil.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/CharacterHookPack.h"
#include "game/combat/CombatTypes.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/PlayStats.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {
namespace {

// The transparency that marks a static bone. It is saved and replicated with the mesh instance.
constexpr float kNeverFades = std::numeric_limits<float>::infinity();

// The first hit box of the bone decides its size. A bone without one yields nothing, so
// PhysicsSetup makes no piece for it.
std::optional<Vec3> FindHitBoxSize(const GraphicsMesh& mesh, int bone) {
    for (unsigned i = 0; i < mesh.GetNumHitBoxes(); ++i)
        if (mesh.GetHitBoxBone(i) == bone) return mesh.GetHitBox(i, {}).halfExtents;
    return {};
}

Vec3 DrawTumble(float speed) {
    Vec3 spin;
    for (float* axis : {&spin.x, &spin.y, &spin.z}) *axis = RandomSignedShare() * speed * 0.025f;
    return spin;
}

// Scripts and peers may ask for any direction and force.
Vec3 LimitVelocity(const Vec3& velocity) {
    constexpr float kMostSpeed = 1000;
    const float speed = velocity.Length();
    // This check comes first because a comparison with NaN is false, which would let a NaN
    // velocity through below. A length that overflows to infinity ends here too.
    if (!std::isfinite(speed)) return {};
    // Scaling keeps the direction: a speed of 4000 is multiplied by 0.25.
    return speed > kMostSpeed ? velocity * (kMostSpeed / speed) : velocity;
}

}  // namespace

// --- Static bones ---------------------------------------------------------------------------------------------------

void Destructible::PickStatics(std::vector<Name>& bones) {
    bones.insert(bones.end(), m_fixedStatics.begin(), m_fixedStatics.end());
    const int numCandidates = static_cast<int>(m_randomStatics.size());
    // The range may ask for more bones than there are, so a draw of 5 from 3 candidates becomes 3.
    // The clamp also keeps begin() + count below within the vector.
    const int count = std::clamp(RandomInRange(m_minRandomStatics, m_maxRandomStatics), 0, numCandidates);
    // Shuffles the candidates so that the first count of them are a random choice. The member
    // itself is reordered, and the next call starts from that order. When all are taken the order
    // doesn't matter, and no random numbers are used.
    if (count < numCandidates)
        for (int i = 1; i < numCandidates; ++i) std::swap(m_randomStatics[i], m_randomStatics[GameRand() % (i + 1)]);
    bones.insert(bones.end(), m_randomStatics.begin(), m_randomStatics.begin() + count);
}

// Must run before the pieces are made: AddPiece and Throw learn from the marks set here which
// bones stay.
void Destructible::KeepStatics(float transparencyOfPieces) {
    std::vector<Name> statics;
    PickStatics(statics);
    m_areAllPiecesDynamic = statics.empty();
    if (m_areAllPiecesDynamic && m_rubbleLife > 0) SetCastsShadows(false);
    const GraphicsMesh* mesh = GetMeshInstance()->GetMesh();
    if (m_areAllPiecesDynamic || !mesh) return;

    mem::vector<float> transparencies(mesh->GetNumBones(), transparencyOfPieces);
    // FindBone gives a negative index for a name that the mesh lacks; such a name is skipped.
    for (const Name& name : statics)
        if (const int bone = mesh->FindBone(name); bone >= 0) transparencies[bone] = kNeverFades;
    GetMeshInstance()->SetBoneTransparancies(transparencies);
}

bool Destructible::IsStaticBone(int bone) const {
    const mem::vector<float>& transparencies = FindMeshInstance()->GetBoneTransparancies();
    // The mark is only stored and compared, so the exact test works: infinity equals itself. A
    // bone beyond the array, as when no marks were set, counts as moving, and so does a negative
    // index, which the cast makes huge.
    return static_cast<size_t>(bone) < transparencies.size() && transparencies[bone] == kNeverFades;
}

// Fades the moving pieces together and leaves the marks alone. Never pass kNeverFades, as every
// piece would then count as static from there on.
void Destructible::SetTransparencyOfPieces(float transparency) {
    mem::vector<float> transparencies = GetMeshInstance()->GetBoneTransparancies();
    std::ranges::replace_if(
        transparencies, [](float old) { return old != kNeverFades; }, transparency);
    GetMeshInstance()->SetBoneTransparancies(transparencies);
}

// Once broken, only the static bones block sight.
bool Destructible::CheckLOS(const Ray& ray, float distance) const {
    if (!m_isBroken) return Decoration::CheckLOS(ray, distance);
    if (!IsVisible()) return true;
    for (unsigned i = 0; i < GetNumHitBoxes(); ++i) {
        const bool isStatic = IsStaticBone(FindMeshInstance()->GetMesh()->GetHitBoxBone(i));
        // A box that the ray meets beyond the distance doesn't block: with a distance of 10, a hit
        // at 12 is ignored.
        if (isStatic && IntersectRay(ray, GetHitBox(static_cast<int>(i))) <= distance) return false;
    }
    return true;
}

// --- Flight ---------------------------------------------------------------------------------------------------------

bool Destructible::PhysicsSetup(PhysicsSystem2* system) {
    StopAnimation(0);
    // The marks decide whether AddPiece makes a fixed or a moving body, so they are set before the
    // loop.
    KeepStatics(/*transparencyOfPieces=*/1);

    const GraphicsMesh* mesh = GetMeshInstance()->GetMesh();
    for (int bone = 0; mesh && bone < static_cast<int>(mesh->GetNumBones()); ++bone)
        if (const std::optional<Vec3> size = FindHitBoxSize(*mesh, bone)) AddPiece(*system, bone, *size);
    // Body i belongs to piece i, which holds only if both lists start empty and grow together in
    // AddPiece. PhysicsPost empties the pieces for the next run.
    for (unsigned i = 0; i < system->GetNumBodies(); ++i) Throw(*system->GetBody(i), IsStaticBone(m_pieces[i].bone));
    return true;
}

void Destructible::AddPiece(PhysicsSystem2& system, int bone, const Vec3& hitBoxSize) {
    const GraphicsMeshInstance& instance = *GetMeshInstance();
    Coords frame = instance.GetMesh()->GetBoneCoords(bone, instance.GetSkeletalPose());
    // The object's scale is applied to the bone's origin by hand, and PhysicsUpdate divides by it
    // again: at scale 1.5, an x of 2 becomes 3 here and 2 there.
    frame.origin = {frame.origin.x * GetScale().x, frame.origin.y * GetScale().y, frame.origin.z * GetScale().z};
    frame = GetCoords().GetRegionCoords() * frame;
    // The triple product is negative for a mirrored frame, as with right (-1, 0, 0), up (0, 1, 0)
    // and forward (0, 0, 1). Reversing one axis restores the handedness.
    if (frame.right.Cross(frame.up).Dot(frame.forward) < 0) frame.right = -frame.right;  // bodies are right-handed
    const WorldCoords coords(GetRegion(), frame);

    // Bodies are smaller than their hit boxes, but thin boards keep some thickness: 0.4 becomes
    // 0.3, while 0.12 would become 0.09 and is raised to 0.1.
    const auto shrink = [](float size) { return std::max(size * 0.75f, 0.1f); };
    constexpr uint32_t kAllButDebris = kPhysicsLevel | kPhysicsCharacter | kPhysicsProjectile;
    const bool isStatic = IsStaticBone(bone);
    // Pieces are debris themselves, so they pass through each other unless the mask includes
    // debris, which m_selfCollides decides.
    system.CreateBody({.kind = isStatic ? PhysicsBodyParams::kFixed : PhysicsBodyParams::kMoving,
                       .shape = GetCollisionShape(),
                       .halfExtents = {shrink(hitBoxSize.x), shrink(hitBoxSize.y), shrink(hitBoxSize.z)},
                       .coords = coords,
                       .mass = GetPhysicsMass(),
                       .friction = GetPhysicsFriction(),
                       .restitution = GetPhysicsRestitution(),
                       .restLinear = 1.6f,
                       .restAngular = 2.5f,
                       .linearDamping = 0.05f,
                       .angularDamping = 0.95f,
                       .category = kPhysicsDebris,
                       .mask = m_selfCollides ? kAllButDebris | kPhysicsDebris : kAllButDebris,
                       .scale = GetCurrentScale(),
                       .reportsCollisions = true});

    // One piece for each body, static ones included, because CollisionCallback uses the body's
    // number as an index into the pieces.
    Piece& piece = m_pieces.emplace_back(Piece{.bone = bone, .lastTrailReset = GetMachineTime()});
    if (EffectEntity* trail = isStatic ? nullptr : CreateEffectEntityFromFile(m_trailEffectName)) {
        piece.trailId = trail->GetObjectId();
        trail->AddToWorld(coords, /*removeWhenDone=*/false);
    }
}

// A static body makes the same random draws as the others, but doesn't move.
void Destructible::Throw(PhysicsBody& body, bool isStatic) const {
    Vec3 velocity, spin;
    switch (m_breakMode) {
        case BreakMode::React:
            velocity = m_breakDirection * DrawSpeed(m_breakForce);
            spin = DrawTumble(DrawSpeed(m_breakForce));
            break;
        case BreakMode::Explode: {
            const float speed = DrawSpeed(1);
            // The fixed 1 sends every piece upwards: draws of 1 and -1 give a direction of about
            // (0.58, 0.58, -0.58), and draws of 0 go straight up.
            velocity = Vec3{RandomSignedShare(), 1, RandomSignedShare()}.Normalized() * speed;
            spin = velocity * 0.05f;
            break;
        }
        case BreakMode::Fall:
            velocity = DrawFallDirection();
            velocity *= DrawSpeed(1);
            spin = DrawTumble(DrawSpeed(1));
            break;
        case BreakMode::Drop:
            break;
    }
    // This return stands after the switch so that the draws are made first; moving it up would
    // shift the random sequence for the pieces that follow.
    if (isStatic) return;
    body.SetLinearVelocity(LimitVelocity(velocity));
    body.SetAngularVelocity(LimitVelocity(spin));
}

float Destructible::DrawSpeed(float force) const {
    // Goes from the least speed to the greatest, both scaled by the force: with 2 and 6, a force
    // of 1.5 and a share of 0.5, it is 3 + 3 = 6.
    return m_minSpeed * force + RandomShare() * (m_maxSpeed - m_minSpeed) * force;
}

// For a destructible that falls over, the break direction is given in its own frame.
Vec3 Destructible::DrawFallDirection() const {
    constexpr float kSpread = 0.3f, kUpright = 0.9999f;
    const Vec3 fall = GetCoords().GetRegionCoords().TransformDirection(m_breakDirection);
    // The cross product with the upright axis shrinks to nothing as the fall nears vertical and
    // couldn't be normalized, so the x axis takes over there.
    const Vec3 reference = std::fabs(fall.y) > kUpright ? Vec3{1, 0, 0} : Vec3{0, 1, 0};
    const Vec3 first = reference.Cross(fall).Normalized(), second = fall.Cross(first).Normalized();
    const float alongFirst = RandomSignedShare() * kSpread, alongSecond = RandomSignedShare() * kSpread;
    // Adds a sideways offset along two axes at right angles to the fall. A draw of 1 on one axis
    // and 0 on the other tilts it by about 17 degrees, as 0.3 is the tangent.
    return (fall + first * alongFirst + second * alongSecond).Normalized();
}

// Copies the bodies back into the mesh: each frame goes from the world into the object's space,
// loses the scale and becomes the bone's pose. The trails follow the bodies.
void Destructible::PhysicsUpdate(PhysicsSystem2* system) {
    constexpr int kMostSteps = 1000;
    const Coords toObject = GetCoords().GetRegionCoords().Inverse();
    SkeletalPose pose;
    for (unsigned i = 0; i < m_pieces.size() && i < system->GetNumBodies(); ++i) {
        const WorldCoords& body = system->GetBody(i)->GetCoords();
        Coords frame = body.GetRegionCoords();
        // A body's origin is relative to its own region, which may not be the object's, so it is
        // converted before toObject is applied.
        frame.origin = GetRegion()->GetRelativePosition(body);
        frame = toObject * frame;
        frame.origin = {frame.origin.x / GetScale().x, frame.origin.y / GetScale().y, frame.origin.z / GetScale().z};
        pose.SetBoneCoords(m_pieces[i].bone, frame);
        if (auto* trail = ObjectManager::GetObject<EffectEntity>(m_pieces[i].trailId)) trail->SetCoords(body);
    }
    GetMeshInstance()->SetPoseFromObjectSpace(pose);
    // Comes last so that the final pose is written before the simulation ends. The step limit
    // stops pieces that never come to rest.
    if (!IsVisible() || !system->IsActive() || system->GetNumSteps() > kMostSteps) SetPhysicsSimulation(0);
}

void Destructible::PhysicsPost(PhysicsSystem2*) {
    // The trail ids live in the pieces, so the trails must be stopped before the list is cleared.
    DestroyTrails();
    m_pieces.clear();
}

void Destructible::DestroyTrails() {
    for (Piece& piece : m_pieces)
        if (auto* trail = ObjectManager::GetObject<EffectEntity>(std::exchange(piece.trailId, 0)))
            trail->StopEmitting(/*removeWhenDone=*/true);
}

// --- Landing --------------------------------------------------------------------------------------------------------

void Destructible::CollisionCallback(const CollisionData& collision) {
    if (auto* character = DynamicCast<Character>(collision.other))
        Crush(*character, collision.point);
    else if (static_cast<size_t>(collision.body) < m_pieces.size())
        LeaveTraces(m_pieces[collision.body], collision);
}

void Destructible::LeaveTraces(Piece& piece, const CollisionData& collision) {
    constexpr unsigned kTrailPauseMs = 500;
    constexpr int kDisturbancePauseMs = 250, kDust = 0, kSplash = 2;
    const bool isInWater = collision.surface == kSurfaceWater;

    auto* trail = ObjectManager::GetObject<EffectEntity>(piece.trailId);
    // The creation time counts as the first reset, so a new trail runs undisturbed for half a
    // second. The unsigned difference stays right when the clock wraps round.
    if (trail && GetMachineTime() - piece.lastTrailReset >= kTrailPauseMs) {
        trail->Reset();
        piece.lastTrailReset = GetMachineTime();
    }
    // The first contact always disturbs, as there is no earlier time; a sliding piece then has to
    // wait more than 250 ms of game time.
    if (!piece.lastDisturbance || GetGameTimeSince(*piece.lastDisturbance) > kDisturbancePauseMs) {
        const float strength =
            std::sqrt(collision.linearVelocity.LengthSquared() + collision.angularVelocity.LengthSquared());
        gEngine->GetWorld()->CreatePointDisturbance(collision.point, /*size=*/1, strength, true,
                                                    isInWater ? kSplash : kDust);
        piece.lastDisturbance = GetGameTime();
    }
    bool& hasSounded = isInWater && !piece.hasSplashed ? piece.hasSplashed : piece.hasLanded;
    if (!std::exchange(hasSounded, true)) (isInWater ? m_splashSound : m_impactSound).Play(collision.point);
}

// Only the first piece that touches a character counts, and it hurts only above the centre of mass.
void Destructible::Crush(Character& character, const WorldVec3& contact) {
    const unsigned id = character.GetObjectId();
    if (gEngine->IsEditor() || m_crushDamage.IsEmpty() || std::ranges::count(m_crushedIds, id) > 0) return;
    // Recorded before the height test, so a first touch at the feet uses up the character's only
    // turn, and later pieces can't hurt it.
    m_crushedIds.push_back(id);
    if ((contact - character.GetCoords()).y < character.GetCenterOfMass().y) return;

    // Set before the evaluation, which gets this object as the resolver of its variables.
    m_crushLevel = static_cast<float>(character.GetCharLevel());
    // With limits of 10 and 50, a result of 80 becomes 50 and one of 3 becomes 10. The upper limit
    // wins if the two are crossed, and a NaN result becomes the lower one.
    const float damage = std::min(m_maxCrushDamage, std::max(m_minCrushDamage, m_crushDamage.Evaluate(*this)));
    const float life = character.GetPotentialLife();
    // Set before the damage, so it is in place if the blow kills. The strength is the share of
    // life taken, 0.25 for 50 of 200; without life it is 0, which avoids a division by zero.
    character.SetRagdollData(
        {.direction = World::GetDirection(contact, character.GetCoords()), .strength = life > 0 ? damage / life : 0},
        /*force=*/false);
    const bool isLeftToServer =
        gEngine->IsNetworkClient() && GetConnections().GetControllingHost(id) == ConnectionManager::kServerHost;
    // A client leaves the damage to the server if that controls the character; the ragdoll data
    // above is set all the same.
    if (damage <= 0 || isLeftToServer) return;
    constexpr CombatAttributeType kPhysical = CombatAttributeType::Physical;
    character.ApplyDamage(damage, {PlayStatsDamageType::kCombatAttribute, kPhysical}, kPhysical, {});
    character.GetHookPack().ExecuteTwoObjectHook(CharacterHookPack::kOnHit, id, GetObjectId());
}

}  // namespace GAME
