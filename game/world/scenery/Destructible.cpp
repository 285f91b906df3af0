// Loading, breaking and saving a destructible. Its flying pieces are in DestructiblePieces.cpp.
#include "game/world/scenery/Destructible.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Formulas.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordWords.h"
#include "game/items/loot/LootDropPlace.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(Destructible, Decoration)

namespace {

constexpr const char* kInvalidFormula = "Destructible: {name} invalid! - {text}";

// Empty entries are dropped, so a name's index can differ from its place in the record, and a list
// of nothing but empty entries counts as empty.
std::vector<Name> ReadNames(const LoadTable& record, RecordKey key) {
    std::vector<Name> names;
    for (const std::string& text : record.GetStringArray(key))
        if (!text.empty()) names.push_back(Name::Create(text));
    return names;
}

}  // namespace

// The spare instance holds the broken mesh while the object is whole. Breaking swaps it with the
// live one, after which it holds the intact mesh.
Destructible::Destructible() : m_spareMesh(std::make_unique<GraphicsMeshInstance>()) {
    SetSaveState(true);
    SetShouldServerSpawn(true);
}

Destructible::~Destructible() = default;

// --- Loading --------------------------------------------------------------------------------------------------------

void Destructible::Load(const LoadTable& record) {
    // Comes first because LoadBreaking copies the textures and shadow bias of the intact mesh to
    // the broken one.
    Decoration::Load(record);
    LoadLife(record);
    LoadBreaking(record);
    LoadEffects(record);

    m_passability = ReadWord<Passability>(record, "passableWhen", {"Never", "Intact", "Broken", "Always"});
    m_isTargetable = record.GetBool("targetable");
    m_isDoor = record.GetBool("door");
    // Every word other than "Kick" means an ordinary attack.
    m_attackAnimation =
        record.GetString("attackAnimation") == "Kick" ? AnimationSet_Type::Kick : AnimationSet_Type::Attack;
    m_crushDamage = LoadFormula(record, "crushDamageEquation", kInvalidFormula, kLogInvalid);
    m_minCrushDamage = record.GetFloat("crushDamageMin");
    m_maxCrushDamage = record.GetFloat("crushDamageMax");

    // The chance is drawn once, at load. If it fails, the loot container isn't given this record,
    // and later calls to RollLoot and DropLoot work with what little it has.
    if (record.GetInt("lootChance") >= gGameEngine->GetRandomGen().IGenerate(0, 100))
        m_loot.Load(this, &record, /*preventEasyDrops=*/false);
    m_questMarker.Load(record);
    m_hooks.Load(GetObjectId(), record, "destructibleHooks");
}

void Destructible::LoadLife(const LoadTable& record) {
    const EquationAlgebra equation = LoadFormula(record, "maxLifeEquation", kInvalidFormula, kLogInvalid);
    // An equation takes precedence over the plain number. It is evaluated against this object, so
    // its variables go through ResolveEquationVariable.
    const float maxLife = equation.IsEmpty() ? static_cast<float>(record.GetInt("maxLife")) : equation.Evaluate(*this);
    // Keeps the maximum finite and at least 1, whatever the equation yields. CheckLife relies on
    // this when it falls back to the maximum.
    m_maxLife = std::isfinite(maxLife) ? std::max(maxLife, 1.0f) : 1;
    const int life = record.GetInt("life");
    // A life of 0 or less in the record means that the object starts with its full life.
    m_life = life > 0 ? static_cast<float>(life) : m_maxLife;
    m_isInvulnerable = record.GetBool("invulnerable");
    m_isForPlayersOnly = record.GetBool("playerDamageOnly") || record.GetBool("playerOnly");
}

void Destructible::LoadBreaking(const LoadTable& record) {
    constexpr float kSpeedPerForce = 0.02f, kNoDirectionSquared = 0.0001f;
    m_breakMode = ReadWord(record, "breakMode", {"React", "Drop", "Explode", "Fall"}, BreakMode::Drop);
    const Vec3 fall{record.GetFloat("fallDirectionX"), record.GetFloat("fallDirectionY"),
                    record.GetFloat("fallDirectionZ")};
    // A vector shorter than 0.01 has no usable direction and can't be normalized sensibly, so the
    // x axis stands in for it.
    m_breakDirection = fall.LengthSquared() < kNoDirectionSquared ? Vec3{1, 0, 0} : fall.Normalized();
    // A force of 500 in the record becomes a speed of 10.
    m_minSpeed = record.GetFloat("breakForceMin") * kSpeedPerForce;
    m_maxSpeed = record.GetFloat("breakForceMax") * kSpeedPerForce;
    m_selfCollides = record.GetBool("selfCollide");
    m_rubbleLife = SecondsToMs(record.GetFloat("rubbleLife"));
    m_rubbleFade = SecondsToMs(record.GetFloat("rubbleFade"));

    m_fixedStatics = ReadNames(record, "fixedStatics");
    m_randomStatics = ReadNames(record, "randomStatics");
    m_minRandomStatics = record.GetInt("minNumRandomStatics");
    m_maxRandomStatics = record.GetInt("maxNumRandomStatics");
    m_brokenMeshName = record.GetString("brokenMesh");
    MakeBrokenMesh();
}

// Copies from the live mesh instance, so that instance must be the intact one when this runs.
// Repair therefore puts the intact mesh back before it calls this.
void Destructible::MakeBrokenMesh() {
    const GraphicsMeshInstance& intact = *GetMeshInstance();
    m_spareMesh->SetMesh(m_brokenMeshName);
    m_spareMesh->SetShadowBias(intact.GetShadowBias());
    m_spareMesh->SetBaseTexture(intact.GetBaseTexture());
    m_spareMesh->SetBumpTexture(intact.GetBumpTexture());
    m_spareMesh->SetSpecularTexture(intact.GetSpecularTexture());
}

void Destructible::LoadEffects(const LoadTable& record) {
    m_breakSound.SetRecord(record.GetString("breakSound"));
    m_impactSound.SetRecord(record.GetString("impactSound"));
    m_splashSound.SetRecord(record.GetString("splashSound"));
    m_intactSound.SetRecord(record.GetString("intactSound"));
    m_intactEffect.LoadFX(record.GetString("intactEffect"), this);
    m_intactEffect.StartFx();

    m_trailEffectName = record.GetString("trailEffect");
    record.GetStringArray("breakEffects", m_breakEffectNames);
    m_breakEffectPoints = ReadNames(record, "breakEffectAttachpoints");
    // These effects are created only once the object breaks, so they are cached ahead of time.
    ObjectManager::CacheEx(m_trailEffectName);
    for (const std::string& effect : m_breakEffectNames) ObjectManager::CacheEx(effect);
}

bool Destructible::PreLoad(bool wait) {
    if (!Decoration::PreLoad(wait)) return false;
    for (InterfaceSound* sound : {&m_breakSound, &m_impactSound, &m_splashSound, &m_intactSound}) sound->PreLoad();
    // The broken mesh is loaded along with the intact one, ready for the swap in TurnBroken.
    m_spareMesh->PreLoad(wait);
    return true;
}

void Destructible::OnDestroy() {
    DestroyTrails();
    Decoration::OnDestroy();
}

bool Destructible::ResolveEquationVariable(const char* name, float& value) const {
    // Names that formulas evaluated against this object may use. "level" reads m_crushLevel, and
    // "charLevel" asks the game info at the time of evaluation.
    static const EquationVariables<Destructible> variables{
        {"level", &Destructible::m_crushLevel},
        {"charLevel", [](const Destructible&) { return static_cast<float>(gEngine->GetGameInfo()->GetPlayerLevel()); }},
    };
    return variables.Resolve(*this, name, value);
}

// --- In the level ---------------------------------------------------------------------------------------------------

void Destructible::InitialUpdate() {
    if (m_isBroken) {
        Actor::InitialUpdate();  // an idle animation would put the pieces together again
    } else {
        Decoration::InitialUpdate();
        m_intactSound.PlayAt(GetCoords(), /*loop=*/true);
        // Rolled in advance, so that the loot drops together with the pieces. In a network game it is rolled at the
        // drop, because it depends on who is playing by then.
        if (!gEngine->IsNetworkEnabled()) RollLoot();
    }
    // An object that is never passable blocks from the start, whole or broken, unless its rubble
    // is already gone. This case is handled only here, because UpdatePassability leaves it alone.
    if (m_passability == Passability::Never) SetBlocked(!HasVanished());
    UpdatePassability();
}

void Destructible::UpdateSelf(int elapsedMs) {
    Decoration::UpdateSelf(elapsedMs);
    m_loot.Update(elapsedMs);
    if (m_isBroken) UpdateRubble(elapsedMs);
}

bool Destructible::SetBlocked(bool blocked) {
    if (!gEngine->IsEditor()) SetDynamicObstacle(blocked);
    return true;
}

// "Broken" blocks while the object is whole and opens the way once it breaks. "Intact" is the
// reverse: the way is open until rubble lies there, and opens again if the rubble has vanished.
// "Always" never reaches SetBlocked.
void Destructible::UpdatePassability() {
    if (m_passability == Passability::Broken) SetBlocked(!m_isBroken);
    if (m_passability == Passability::Intact && m_isBroken) SetBlocked(!HasVanished());
}

// True for a broken object that was saved or replicated before its rubble had faded: nothing of it is visible, and no
// timer is left to remove it.
bool Destructible::HasVanished() const {
    // During an ordinary break either the timer is above 0 or the fade is on, so this stays false.
    // A restored object has neither.
    return m_isBroken && m_areAllPiecesDynamic && m_rubbleLife > 0 && m_rubbleTimer <= 0 && !m_isFading;
}

DynamicOccluderType Destructible::DynamicPathingOccluder() const {
    return m_fixedStatics.empty() ? kOccluderWholly : kOccluderPartly;
}

void Destructible::GetIntersection(const Ray& ray, Intersection& out, PhysicsSurface surface, bool flag) const {
    // Once all pieces are loose, nothing remains at the object's place to be hit, so the result is
    // cleared.
    if (m_isBroken && m_areAllPiecesDynamic)
        out = {};
    else
        Decoration::GetIntersection(ray, out, surface, flag);
}

void Destructible::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    if (m_isBroken) return;
    const std::wstring name = GetGameDescription(/*noColour=*/false, /*highlight=*/false);
    if (!m_questMarker.AppendDetailMapData(GetCoords(), name, out)) Decoration::AppendDetailMapData(out);
}

// Tries the character's own side first, then ever farther round the object. A door has only a front and a back.
WorldVec3 Destructible::GetMoveToPoint(unsigned characterId) const {
    const auto* character = ObjectManager::GetObject<Character>(characterId);
    if (!character) return GetCoords();
    const Vec3 toCharacter = World::GetDirection(GetCoords(), character->GetCoords());
    const Vec3& forward = GetCoords().GetForward();
    // For a door, the sign of the dot product tells whether the character is in front of it or
    // behind it.
    const Vec3 ownSide = !m_isDoor ? toCharacter : forward.Dot(toCharacter) >= 0 ? forward : -forward;

    std::optional<WorldVec3> best;
    float shortestPath = std::numeric_limits<float>::infinity();
    const auto consider = [&](const Vec3& side) {
        WorldVec3 point = GetCoords();
        point.Translate(side * (character->GetRadius() + GetRadius()));
        // Only a point that the character can reach counts, and of several the one with the
        // shortest path wins.
        if (float path = 0; character->CanMoveTo(point, 0, &path) && path < shortestPath) {
            best = point;
            shortestPath = path;
        }
    };

    consider(ownSide);
    // Tries 45, 90 and 135 degrees to both sides. Both turns of a step are compared before the
    // loop ends, so the shorter way round is taken. A door skips this and goes straight to its
    // opposite side.
    for (int eighths = 1; eighths <= 3 && !best && !m_isDoor; ++eighths) {
        for (const int turn : {eighths, -eighths}) {
            Coords axes;
            axes.Rotate({0, 1, 0}, static_cast<float>(turn) * std::numbers::pi_v<float> / 4);
            consider(axes.TransformDirection(ownSide));
        }
    }
    if (!best) consider(-ownSide);
    // If no side can be reached, the object's own place is the answer.
    return best.value_or(GetCoords());
}

// --- Breaking -------------------------------------------------------------------------------------------------------

bool Destructible::TakeAttack(ParametersCombat& attack) {
    // False means that the attack doesn't apply to this object at all. Attacks that are accepted
    // return true, whether or not they break it.
    if (m_isBroken || m_isInvulnerable || !AcceptsAttacker(attack.attackerId)) return false;
    float damage = 0, damageOverTime = 0;
    attack.GetDamage().GetTotalDamage(nullptr, damage, damageOverTime);
    // A comparison with NaN is false, so without this check such damage would fall through the
    // next test and break the object.
    if (std::isnan(damage)) return true;
    // Damage equal to the remaining life breaks the object: with 20 left, 19 leaves 1, and 20 goes
    // on below.
    if (damage < m_life) {
        m_life = CheckLife(m_life - damage);
        return true;
    }

    // The pieces fly away from the attacker, measured between the two centres of mass. If the
    // attacker can't be found, they fly straight up.
    const auto* attacker = ObjectManager::GetObject<Entity>(attack.attackerId);
    const Vec3 direction =
        attacker ? World::GetDirection(GetPlaceOfMass(*attacker), GetPlaceOfMass(*this)) : Vec3{0, 1, 0};
    // The server tells the clients, because one that lacks the attacker doesn't run the attack.
    if (gEngine->IsNetworkClient())
        BreakApart(direction, 1, /*dropLoot=*/true);
    else
        gGameEngine->GetNetworkInterface()->QuestCommandDestroyDestructible(GetObjectId(), direction, 1,
                                                                            /*dropLoot=*/true);
    GameEngine::AnnounceDeath({.objectName = GetObjectName(), .deadId = GetObjectId(), .killerId = attack.attackerId});
    m_hooks.ExecuteObjectHook(DestructibleHookPack::kOnBroken, GetObjectId());
    return true;
}

// Only a Pet can be turned away, and only if the object is for players only and the pet's leader
// isn't a Player.
bool Destructible::AcceptsAttacker(unsigned attackerId) const {
    const Pet* pet = m_isForPlayersOnly ? ObjectManager::GetObject<Pet>(attackerId) : nullptr;
    return !pet || ObjectManager::GetObject<Player>(pet->GetLeader());
}

float Destructible::CheckLife(float life) const { return std::isfinite(life) ? life : m_maxLife; }

// The order matters. The mesh must be swapped before the physics simulation starts, so that it
// moves the broken pieces. The timer must be set before UpdatePassability, because HasVanished
// takes a timer of 0 as a sign that the rubble is gone. A second call does nothing.
void Destructible::BreakApart(const Vec3& direction, float force, bool dropLoot) {
    if (m_isBroken) return;
    m_life = 0;
    m_breakDirection = direction;
    m_breakForce = force;
    TurnBroken();
    ShowBreakEffects();
    m_rubbleTimer = m_rubbleLife;
    m_breakSound.Play(GetCoords());
    UpdatePassability();
    if (dropLoot) DropLoot();
    SetPhysicsSimulation(kThrownSimulation);
}

// Brings the object straight to its broken state, without effects, break sound, loot or flying
// pieces. Life must end at 0 or below, because saving and replication take that as the sign that
// the state of the pieces follows.
void Destructible::ReplicateBreakApart() {
    if (m_isBroken) return;
    m_life = std::min(m_life, 0.0f);
    TurnBroken();
    KeepStatics(/*transparencyOfPieces=*/0);
    if (m_areAllPiecesDynamic) SetVisibility(false);
    UpdatePassability();
}

void Destructible::TurnBroken() {
    m_isBroken = true;
    m_intactEffect.StopFx();
    m_intactSound.Release();
    StopSounds();
    GetMeshInstance();  // creates the instance if needed, so that the swap returns one
    // A second call would swap the intact mesh back in, so the callers check m_isBroken first.
    m_spareMesh = SetMeshInstance(std::move(m_spareMesh));
}

void Destructible::ShowBreakEffects() {
    for (size_t i = 0; i < m_breakEffectNames.size(); ++i) {
        EffectEntity* effect = CreateEffectEntityFromFile(m_breakEffectNames[i]);
        if (!effect) continue;
        // The attach points are reused in turn: with three effects and two points, the third
        // effect goes to the first point again.
        effect->AddToWorld(m_breakEffectPoints.empty()
                               ? GetCoords()
                               : GetAttachedCoords(m_breakEffectPoints[i % m_breakEffectPoints.size()]));
    }
}

// --- Rubble ---------------------------------------------------------------------------------------------------------

void Destructible::UpdateRubble(int elapsedMs) {
    // One timer serves two phases: it counts down the rubble's life, then BeginFading sets it to
    // the length of the fade. With a rubble life of 0 it never starts, so the rubble stays for
    // good.
    if (m_rubbleTimer > 0) {
        m_rubbleTimer -= elapsedMs;
        if (m_rubbleTimer <= 0 && !m_isFading) BeginFading();
    }
    if (!m_isFading) return;
    // If some bones are static, only the loose pieces fade, in step with the timer: 250 ms left of
    // 1000 gives 0.25. Otherwise BeginFading has already started a fade of the whole mesh.
    if (!m_areAllPiecesDynamic)
        SetTransparencyOfPieces(m_rubbleTimer > 0 ? static_cast<float>(m_rubbleTimer) / static_cast<float>(m_rubbleFade)
                                                  : 0);
    // Runs again in each update for as long as m_isFading stays set, which lets EndFading wait for
    // the loot.
    if (m_rubbleTimer <= 0) EndFading();
}

void Destructible::BeginFading() {
    constexpr int kUnseenMs = 250;  // before it is removed
    m_isFading = true;
    m_rubbleTimer = m_rubbleFade;
    // The visible fade ends a little before the timer does: a fade of 2000 ms is shown in 1.75
    // seconds. A fade shorter than the margin becomes 0 and not negative.
    if (m_areAllPiecesDynamic)
        GetMeshInstance()->BeginFade(255, 255, 255, static_cast<float>(std::max(m_rubbleFade - kUnseenMs, 0)) / 1000);
}

// Destroying the object would cut off a loot drop that is under way. In that case nothing changes
// here, and the next update tries again.
void Destructible::EndFading() {
    if (gEngine->IsEditor())
        Repair();
    else if (!m_areAllPiecesDynamic)
        m_isFading = false;  // the static bones stay
    else if (!m_loot.HasStarted() || m_loot.IsDone())
        ObjectManager::DestroyObject(this);
}

// In the editor the object becomes whole again, so that a designer can repeat the test.
void Destructible::Repair() {
    SetPhysicsSimulation(0);
    // The spare instance is the intact mesh at this point. It goes live again, and an empty
    // instance takes its place for MakeBrokenMesh to fill.
    SetMeshInstance(std::exchange(m_spareMesh, std::make_unique<GraphicsMeshInstance>()));
    MakeBrokenMesh();
    m_life = m_maxLife;
    // Must be cleared before UpdatePassability, which reads m_isBroken.
    m_isBroken = m_isFading = m_areAllPiecesDynamic = false;
    // UpdatePassability deals with this setting only while the object is broken, so the obstacle
    // left by the rubble has to be lifted here.
    if (m_passability == Passability::Intact) SetBlocked(false);
    UpdatePassability();
    SetCastsShadows(true);
}

// --- Loot -----------------------------------------------------------------------------------------------------------

void Destructible::RollLoot() {
    if (!gEngine->IsEditor()) m_loot.GenerateLoot();
}

void Destructible::DropLoot() {
    constexpr unsigned kAllAtOnce = 1000;
    RollLoot();  // if it hasn't been rolled yet
    m_loot.StartSharedDrop(kAllAtOnce);
}

void Destructible::SetParentLevel(unsigned level) {
    Decoration::SetParentLevel(level);
    // The loot takes its level from the parent level, so it has to follow each change.
    m_loot.SetLootLevel(level);
}

WorldCoords Destructible::GetLootDropCoords() const { return FindLootDropCoords(*this, GetMeshBoundingBox().centre); }
float Destructible::GetLootDropRadius() const { return FindLootDropRadius(*this); }

// --- Saving and replication: the life value and, once broken, the state of the pieces --------------------------------

void Destructible::SaveState(BinaryWriter& writer) {
    // RestoreState must read these fields in the same order. The life value decides whether the
    // state of the pieces follows: above 0 there is none.
    Decoration::SaveState(writer);
    writer.WriteFloat(m_life);
    writer.WriteBool(m_isInvulnerable);
    if (m_life > 0) return;
    GetMeshInstance()->SaveState(writer);
    writer.WriteBool(m_areAllPiecesDynamic);
}

void Destructible::RestoreState(BinaryReader& reader, Restoration restoration) {
    Decoration::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    m_life = CheckLife(reader.ReadFloat());
    m_isInvulnerable = reader.ReadBool();
    if (m_life > 0) return;
    // The saved mesh state belongs to the broken mesh, so the swap has to come before it is read.
    if (!m_isBroken) TurnBroken();
    GetMeshInstance()->RestoreState(reader);
    m_areAllPiecesDynamic = reader.ReadBool();
    SettleRestoredPieces();
}

// Neither the flight nor the rubble timer is saved, so pieces that were to fade are gone.
void Destructible::SettleRestoredPieces() {
    GraphicsMeshInstance& mesh = *GetMeshInstance();
    // No bone has a transparency and the pieces aren't marked as all loose, so the save was made
    // before the pieces were sorted into static and loose ones. KeepStatics does that now, and
    // m_areAllPiecesDynamic is read again after it.
    const bool wasSavedBeforeFlight = !m_areAllPiecesDynamic && mesh.GetBoneTransparancies().empty();
    if (wasSavedBeforeFlight) KeepStatics(/*transparencyOfPieces=*/1);
    // With no static bones the whole mesh is hidden. Otherwise only the loose pieces are, and only
    // if rubble fades at all: with a rubble life of 0 they stay visible.
    if (m_areAllPiecesDynamic)
        mesh.SetGlobalBlendAlphaMultiplier(0);
    else if (m_rubbleLife > 0)
        SetTransparencyOfPieces(0);
}

void Destructible::WriteReplicationData(NetPacketOutBuffer& out) const {
    Entity::WriteReplicationData(out);
    out.AddBytes4(&m_life);
    if (m_life > 0) return;
    FindMeshInstance()->WriteReplicationData(out);
    out.Add(&m_areAllPiecesDynamic);
}

void Destructible::ReadReplicationData(NetPacketInBuffer& in) {
    Entity::ReadReplicationData(in);
    // Kept apart from m_life until ApplyReplicationData, which compares the two states and breaks
    // the object if needed.
    m_replicatedLife = in.Take<float>();
    // The pieces' data belongs to the broken mesh. While the object is still whole that is the
    // spare instance, which the later swap makes live.
    if (m_replicatedLife > 0) return;
    (m_isBroken ? *GetMeshInstance() : *m_spareMesh).ReadReplicationData(in);
    in.Remove(&m_areAllPiecesDynamic);
}

void Destructible::ApplyReplicationData() {
    Entity::ApplyReplicationData();
    // An object that is already broken keeps its own life value and rubble, so a late update can't
    // restart anything.
    if (m_isBroken) return;
    m_life = m_replicatedLife;
    if (m_life > 0) return;
    ReplicateBreakApart();
    if (m_areAllPiecesDynamic) GetMeshInstance()->SetGlobalBlendAlphaMultiplier(0);
}

}  // namespace GAME
