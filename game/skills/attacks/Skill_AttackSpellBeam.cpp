/*
 * Channels a beam that grows out of the caster's hand until it meets an obstacle or its full
 * range, and strikes at intervals what lies along it. StartAction and EndAction lead the action
 * through its two animations, while ActivateNow creates the beam and makes it the current one.
 * From then on Update refreshes the aim, moves the beams in m_beams through their phases, draws
 * them and lets them attack. m_currentBeamId names the one that the caster still feeds; released
 * beams and cut-off pieces share the list until their tail reaches their head. StopSkill therefore
 * lets a beam run out, whereas EndRunningEffects destroys it at once.
 */
#include "game/skills/attacks/Skill_AttackSpellBeam.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/LineEffect2.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/projectiles/ProjectileBase.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackSpellBeam, SkillChanneled)

Skill_AttackSpellBeam::Skill_AttackSpellBeam() {
    m_classLabel = "^bBeam Spell Attack";
    m_isSecondary = true;
}

// --- Resources -------------------------------------------------------------------------------------------------------

void Skill_AttackSpellBeam::Load(const LoadTable& record) {
    SkillChanneled::Load(record);
    m_beamName = record.GetString("beamName");
    // At least 1 ms, because CalculateDPS divides by this value and GetAttackInterval returns it
    // unchanged when the cast speed isn't positive.
    m_timeBetweenAttacks = std::max(BoundMs(record.GetInt("timeBetweenAttacks", 100)), 1);
    m_maxRange = record.GetFloat("maxRange", 20);
    m_passThrough = record.GetBool("passThrough", true);
    m_emitPointName = Name::Create(record.GetString("emitPointName", "L Hand"));
    m_beamDelay = SecondsToMs(record.GetFloat("beamDelay"));
    m_travelSpeed = record.GetFloat("travelSpeed", 5);
    m_rotationSpeedMultiplier = record.GetFloat("rotationSpeedMultiplier", 1);
    m_startSound.SetRecord(record.GetString("startSound"));
    m_loopSound = record.GetString("loopSound");
    m_groundSound = record.GetString("groundSound");
    m_startEffect = record.GetString("startEffect");
    m_endEffect = record.GetString("endEffect");
    m_groundEffect = record.GetString("groundEffect");
    // The start sound isn't among these because PreLoad handles it through its own object.
    for (const std::string* name :
         {&m_beamName, &m_startEffect, &m_endEffect, &m_groundEffect, &m_loopSound, &m_groundSound})
        ObjectManager::CacheEx(*name);
}

// Tests both conditions because either can hold alone: during the first clip there is a phase but
// no beam yet, and if EndAction can't start the second clip, a beam remains without a phase.
void Skill_AttackSpellBeam::UnInstall(Character* caster) {
    if (caster && (IsRunning() || m_currentBeamId != 0)) StopSkill(*caster);
    SkillChanneled::UnInstall(caster);
}

// Leaves m_phase alone. The next Update resets it, since no beam is current then, unless the
// caster is still in his first clip.
void Skill_AttackSpellBeam::EndRunningEffects() {
    for (const BeamInfo& beam : m_beams) DestroyBeam(beam);
    m_beams.clear();
    m_currentBeamId = 0;
}

void Skill_AttackSpellBeam::PreLoad(bool wait) {
    SkillChanneled::PreLoad(wait);
    m_startSound.PreLoad();
}

// --- The channel -----------------------------------------------------------------------------------------------------

// The target's chest or, without a target, the aimed point raised to the height of the caster's chest.
WorldVec3 Skill_AttackSpellBeam::GetTargetPoint(const Character& caster, unsigned targetId,
                                                const WorldVec3& aim) const {
    const auto* target = DynamicCast<Actor>(ResolveValidateTarget(targetId));
    // A target that fails this test falls through to the aim, which FollowTarget has kept at the
    // target's last known place.
    if (target && GameEngine::IsAliveOrIntact(target)) return ProjectileBase::GetHitPoint(target);
    WorldVec3 point = aim;
    point.TranslateInRegion({0, caster.GetHeight() / 2, 0});
    return point;
}

// Each use aims anew, on every machine, also while the beam runs.
bool Skill_AttackSpellBeam::StartAction(Character& caster, unsigned targetId, const WorldVec3& place, unsigned,
                                        const TargetLeadingData& leading) {
    m_targetId = targetId;
    m_aim = place;
    // The first use starts the clip and takes over the leading data. Further uses during the
    // channel change no more than the aim set above, and the time below. If the clip can't start,
    // the phase stays None, so that the next use tries again.
    if (m_phase == ActionPhase::None) {
        m_leading = leading;
        const float speed = GetManager().GetSpellCastSpeed();
        if (!StartNormalAnimation(caster, AnimationSet_Type::ChannelStart, Name::noName, speed, false, 0)) return false;
        m_phase = ActionPhase::Starting;
    } else if (DynamicCast<Player>(&caster) && &caster != gGameEngine->GetMainPlayer()) {
        // For a player other than the main one, each further use refills the time, so his channel
        // ends here once no use has come for the length of m_duration.
        m_timeLeft = m_duration;
    }
    return true;
}

// Has an effect only at the end of the first clip. If the second one can't start, the phase goes
// back to None and the caller learns of it by the result.
bool Skill_AttackSpellBeam::EndAction(Character& caster) {
    if (m_phase != ActionPhase::Starting) return true;
    const float speed = GetManager().GetSpellCastSpeed();
    const bool goesOn = StartNormalAnimation(caster, AnimationSet_Type::Channel, Name::noName, speed, true, 0);
    m_phase = goesOn ? ActionPhase::Channelling : ActionPhase::None;
    return goesOn;
}

// The channel stops if no beam can be created.
void Skill_AttackSpellBeam::ActivateNow(Character& caster, const Name& event, unsigned targetId,
                                        const WorldVec3& point) {
    // There is one current beam at a time. An event that arrives while it exists creates nothing
    // and costs nothing.
    if (m_currentBeamId == 0) {
        // Must be set before AddBeam, which copies m_emitPosition into the new beam as its source.
        m_emitPosition = KeepInSight(caster, caster.GetAttachedCoords(m_emitPointName));
        m_targetPoint = GetTargetPoint(caster, targetId, point);
        m_weaponEvent = event;
        if (!AddBeam(caster)) return StopSkill(caster);
        // The first payment, due as soon as the beam exists; Attack makes the later ones.
        SubtractManaCost();
    }
    if (GetManager().GetSkillServices()) caster.SetRotationSpeedMultiplier(m_rotationSpeedMultiplier);
}

void Skill_AttackSpellBeam::StopSkill(Character& caster) {
    // The animation may be cut short only if the caster's manager reports a running skill. The
    // rotation speed goes back to 1 in either case, even if there was no beam.
    StopEmitting(caster, !caster.GetSkillManager().IsRunningSkill());
    caster.SetRotationSpeedMultiplier(1);
}

// Ends the channel but not the beam. The cooldown starts only if a beam was current, so a first
// clip that is broken off causes none, and a second call doesn't start it again because
// m_currentBeamId is 0 by then.
void Skill_AttackSpellBeam::StopEmitting(Character& caster, bool keepAnimation) {
    constexpr int kFadeTime = 500;  // ms
    if (BeamInfo* beam = GetCurrentBeam()) {
        // From here on Advance lets the tail catch up with the head. A beam that still waited for
        // its delay was never put into the world, so Advance drops it instead.
        beam->phase = BeamPhase::Withdrawing;
        if (auto* effect = ObjectManager::GetObject<EffectEntity>(beam->startEffectId)) effect->StopEmitting(true);
        m_startSound.Fade(kFadeTime);
        StartCooldown();
    }
    m_currentBeamId = 0;
    // Update counts down only a positive value, so 0 stands for no time limit.
    m_timeLeft = 0;
    m_phase = ActionPhase::None;
    if (!keepAnimation && caster.IsAlive() && caster.GetActionState() == ActionState::Attack) caster.CharacterStop();
}

void Skill_AttackSpellBeam::OnMoved() {
    Character* caster = GetManager().GetParent();
    if (m_canUseWhileMoving || !caster) return;
    // Passes true so that CharacterStop isn't called on a caster who is just setting off.
    StopEmitting(*caster, true);
    caster->SetRotationSpeedMultiplier(1);
}

// Copies of the caster begin the beam a little later than he does. If he walked on during its first clip, they would do
// so before they have it.
bool Skill_AttackSpellBeam::GoesOnWhileMoving() const {
    const Character* caster = GetManager().GetParent();
    const bool isFirstClip =
        m_phase == ActionPhase::Starting && caster && caster->GetActionState() == ActionState::Attack;
    return SkillChanneled::GoesOnWhileMoving() && m_currentBeamId != 0 && !isFirstClip;
}

// While the beam runs, the caster doesn't walk into range.
float Skill_AttackSpellBeam::GetRange() const {
    constexpr float kAnywhere = 100;  // metres
    return IsRunning() ? kAnywhere : SkillChanneled::GetRange();
}

// --- Beams -----------------------------------------------------------------------------------------------------------

WorldVec3 Skill_AttackSpellBeam::BeamInfo::GetPoint(float distance) const {
    // Distances run from the source, not from the tail: a beam with tail 3 and head 8 covers the
    // stretch from 3 to 8 metres. They are metres only as long as direction has unit length, which
    // Grow sees to.
    WorldVec3 point = source;
    point.TranslateInRegion(direction * distance);
    return point;
}

// Pieces have line ids of their own, so they never match. The pointer stays valid while other
// beams come and go, because a std::list doesn't move its elements, but not once this beam is
// erased.
Skill_AttackSpellBeam::BeamInfo* Skill_AttackSpellBeam::GetCurrentBeam() {
    const auto beam = std::ranges::find(m_beams, m_currentBeamId, &BeamInfo::lineId);
    return m_currentBeamId == 0 || beam == m_beams.end() ? nullptr : &*beam;
}

// Returns 0 if the effect can't be created. Beams keep ids instead of pointers and look them up at
// each use, so an effect that has gone meanwhile is passed over.
static unsigned MakeBeamEffect(const std::string& record, const WorldVec3& place) {
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    if (!effect) return 0;
    effect->AddToWorld(WorldCoords(place), false);
    return effect->GetObjectId();
}

static void SetEmitting(unsigned effectId, bool on) {
    auto* effect = ObjectManager::GetObject<EffectEntity>(effectId);
    if (effect) on ? effect->StartEmitting() : effect->StopEmitting();
}

static unsigned MakeBeamSound(const std::string& record) {
    const SoundPak* sound = LoadSoundPak(record);
    return sound ? sound->GetObjectId() : 0;
}

// Serves new beams and cut-off pieces alike. Only the line is indispensable; a missing effect or
// sound leaves its id at 0 and the beam runs without it. The source, direction and head must be
// set before, as the effects are placed at the head. AddBeam adds the start effect and the loop
// sound, which pieces go without.
bool Skill_AttackSpellBeam::MakeBeam(BeamInfo& beam) const {
    const auto* line = ObjectManager::CreateObjectFromFile<LineEffect2>(m_beamName);
    if (!line) return false;
    beam.lineId = line->GetObjectId();
    beam.endEffectId = MakeBeamEffect(m_endEffect, beam.GetPoint(beam.head));
    beam.groundEffectId = MakeBeamEffect(m_groundEffect, beam.GetPoint(beam.head));
    beam.groundSoundId = MakeBeamSound(m_groundSound);
    return true;
}

void Skill_AttackSpellBeam::DestroyBeam(const BeamInfo& beam) {
    for (const unsigned id : {beam.startEffectId, beam.endEffectId, beam.groundEffectId}) {
        auto* effect = ObjectManager::GetObject<EffectEntity>(id);
        // Effects in the world are told to stop emitting instead of being destroyed; one that
        // never got there is destroyed directly. The sounds and the line below go at once.
        if (effect) effect->IsInWorld() ? effect->StopEmitting(true) : ObjectManager::DestroyObject(effect);
    }
    for (const unsigned id : {beam.loopSoundId, beam.groundSoundId, beam.lineId}) ObjectManager::DestroyObject(id);
}

// Modifier skills may replace the beam's effects.
void Skill_AttackSpellBeam::ReadEffectChanges() {
    std::vector<std::string> changes;
    AddModifierFXChanges(changes);
    // The names are expected in the order line, start effect, end effect; a shorter list changes
    // nothing. They overwrite the loaded members, so later beams use them too.
    if (changes.size() < 3) return;
    m_beamName = changes[0];
    m_startEffect = changes[1];
    m_endEffect = changes[2];
}

bool Skill_AttackSpellBeam::AddBeam(const Character& caster) {
    // Comes first because MakeBeam and the start effect read the names that it may replace.
    ReadEffectChanges();
    // Advance doesn't count timeToAttack down while the beam waits, so the first attack follows
    // about one interval after the beam shows: with a delay of 200 ms and an interval of 100 ms,
    // after some 300 ms.
    BeamInfo beam{.timeToAttack = GetAttackInterval(), .source = m_emitPosition};
    if (!MakeBeam(beam)) return false;
    for (const unsigned id : {beam.endEffectId, beam.groundEffectId}) SetEmitting(id, false);  // no contact yet
    beam.startEffectId = MakeBeamEffect(m_startEffect, m_emitPosition);
    beam.loopSoundId = MakeBeamSound(m_loopSound);
    // For any other caster the delay stays 0, and the beam shows at its first Advance.
    if (&caster == gGameEngine->GetMainPlayer()) beam.delay = m_beamDelay;
    m_startSound.Play(caster.GetCoords());
    m_currentBeamId = beam.lineId;
    m_beams.push_back(beam);
    return true;
}

// Whether the caster suffers something, or stands idle: his controller has given up the channel then, or the machine
// that decides about him has ended it.
bool Skill_AttackSpellBeam::IsInterrupted(const Character& caster) const {
    constexpr ActionState kHelpless[] = {ActionState::Stun, ActionState::Knockdown, ActionState::TakeHit,
                                         ActionState::Sleep, ActionState::Immobilize};
    const ActionState state = caster.GetActionState();
    // Whoever may walk with his beam keeps it where he stops, and a beam that casts itself needs no gesture.
    if (state == ActionState::Idle) return IsRunning() && !m_canUseWhileMoving;
    return std::ranges::find(kHelpless, state) != std::end(kHelpless);
}

void Skill_AttackSpellBeam::Update(Character& caster, int elapsedMs) {
    // No beam follows if the first animation has ended without a hit, or something else has cut it short.
    const bool mayStillHit = m_phase == ActionPhase::Starting && caster.GetActionState() == ActionState::Attack;
    if (m_currentBeamId == 0 && !mayStillHit) m_phase = ActionPhase::None;
    // With 30 ms left, a frame of 33 ms leaves -3 and the channel ends. The time is 0 until Show
    // sets it, so the delay can't use it up.
    const bool isTimeUp = m_timeLeft > 0 && (m_timeLeft -= elapsedMs) < 1;
    // Comes before UpdateBeams so that the beam already withdraws in this frame. For a dead caster
    // it runs again in each frame, but finds no current beam then and starts no further cooldown.
    if (!caster.IsAlive() || isTimeUp) StopSkill(caster);
    if (IsRunning()) FollowTarget(caster, elapsedMs);
    // Also runs for a dead caster and after the channel's end, because released beams and pieces
    // have yet to run out.
    UpdateBeams(caster, elapsedMs);
    // After the beam has struck, because on other machines it lags behind the end that its caster's machine tells.
    if (m_currentBeamId != 0 && IsInterrupted(caster)) StopSkill(caster);
    // Comes last, so that nobody takes a skill for available whose channel has just ended for want of mana or cools
    // down.
    if (caster.IsAlive()) Skill::Update(caster, elapsedMs);
}

// The action of a use turns the caster only until the end of its clip. From the first clip's end on the beam does it
// instead, so that it reaches its target whenever it was aimed. Whoever walks with his beam faces his way.
void Skill_AttackSpellBeam::FollowTarget(Character& caster, int elapsedMs) {
    if (const Entity* target = ResolveValidateTarget(m_targetId)) m_aim = target->GetCoords();
    m_targetPoint = GetTargetPoint(caster, m_targetId, m_aim);
    const bool turns = m_phase == ActionPhase::Channelling && caster.GetActionState() == ActionState::Attack;
    if (!turns || caster.GetNoRotation()) return;
    caster.SetRotateTowardsTarget(false);
    const WorldVec3 place = caster.GetCoords();
    caster.RotateTowards(elapsedMs, World::GetDirection(place, m_aim), place);
}

void Skill_AttackSpellBeam::UpdateBeams(Character& caster, int elapsedMs) {
    if (m_beams.empty()) return;
    // Refreshed once for all beams, but Grow alone copies it into a beam. Withdrawing beams and
    // pieces keep the source and direction that they had when they were let go, wherever the
    // caster goes.
    m_emitPosition = KeepInSight(caster, caster.GetAttachedCoords(m_emitPointName));
    // Collects the pieces cut off during the loop. They join the list after it, so that a piece
    // isn't advanced before the next frame.
    std::list<BeamInfo> pieces;
    for (auto beam = m_beams.begin(); beam != m_beams.end();) {
        if (Advance(caster, *beam, elapsedMs, pieces)) {
            ++beam;
            continue;
        }
        DestroyBeam(*beam);
        beam = m_beams.erase(beam);
    }
    m_beams.splice(m_beams.end(), pieces);
}

// Takes one beam through one frame. A waiting beam does no more than appear; it grows, is drawn
// and attacks from the next frame on.
bool Skill_AttackSpellBeam::Advance(Character& caster, BeamInfo& beam, int elapsedMs, std::list<BeamInfo>& pieces) {
    if (beam.phase == BeamPhase::Waiting) {
        beam.delay -= elapsedMs;
        if (beam.delay < 1) Show(beam);
        return true;
    }
    auto* line = ObjectManager::GetObject<LineEffect2>(beam.lineId);
    if (!line || !line->IsInWorld()) return false;
    // At 5 metres a second, a frame of 40 ms gives 0.2 metres.
    const float way = m_travelSpeed * static_cast<float>(elapsedMs) * 0.001f;
    if (beam.phase == BeamPhase::Attached) {
        Grow(caster, beam, way, pieces);
    } else {
        // The head stays and the tail runs up to it: a piece from 6 to 10 metres lasts 0.8 seconds
        // at 5 metres a second.
        beam.tail += way;
        if (beam.tail >= beam.head) return false;
    }
    // Must precede Attack, since GetTargets reads the start, direction and length from the line
    // and not from the beam.
    Draw(caster, beam, *line);
    beam.timeToAttack -= elapsedMs;
    if (beam.timeToAttack < 1) Attack(caster, beam, *line);
    return true;
}

void Skill_AttackSpellBeam::Show(BeamInfo& beam) {
    // The channel's time begins when the beam shows, so the delay doesn't shorten it. A piece
    // mustn't touch it, or each one cut off would prolong the channel.
    if (!beam.isDetached) m_timeLeft = m_duration;
    beam.phase = beam.isDetached ? BeamPhase::Withdrawing : BeamPhase::Attached;
    if (auto* line = ObjectManager::GetObject<LineEffect2>(beam.lineId))
        gEngine->GetWorld()->AddEntity(line, beam.GetPoint(beam.tail), true);
    if (auto* sound = ObjectManager::GetObject<SoundPak>(beam.loopSoundId)) {
        sound->Play(beam.source, true);
        sound->Track(beam.lineId);
    }
}

// The beam turns with the caster and pitches towards the target. A long piece that an obstacle cuts off travels on as a
// detached beam.
void Skill_AttackSpellBeam::Grow(const Character& caster, BeamInfo& beam, float growth, std::list<BeamInfo>& pieces) {
    constexpr float kLongPiece = 2.5f;  // metres
    const Vec3& facing = caster.GetCoords().GetForward();
    beam.source = m_emitPosition;
    // The heading comes from the caster's facing and only the height from the target, so the beam
    // can't swing aside faster than he turns. Mixing the two changes the length, hence the
    // normalization that GetPoint and the ray need.
    beam.direction = Vec3{facing.x, World::GetDirection(m_emitPosition, m_targetPoint).y, facing.z}.Normalized();

    unsigned surface = kSurfaceNone;
    const float length = GetMaxBeamLength(caster, beam, surface);
    if (beam.head < length) beam.head += growth;
    // Reaching the full range counts as touching too, because the free length is the range itself
    // if nothing is in the way.
    const bool isTouching = beam.head >= length;
    if (isTouching) {
        // If an obstacle comes in at 5 metres while the head is at 9, the 4 metres behind it
        // become a piece and the beam ends at 5. A shorter rest, such as the overshoot of one
        // growth step, just disappears.
        if (beam.head - length >= kLongPiece) {
            BeamInfo piece{.isDetached = true,
                           .timeToAttack = m_timeBetweenAttacks,
                           .source = beam.source,
                           .direction = beam.direction,
                           .tail = length,
                           .head = beam.head};
            if (MakeBeam(piece)) pieces.push_back(piece);
        }
        beam.head = length;
    }

    const bool isOnGround = surface != kSurfaceNone;
    SetEmitting(beam.endEffectId, isTouching);
    SetEmitting(beam.groundEffectId, isOnGround);
    if (auto* sound = ObjectManager::GetObject<SoundPak>(beam.groundSoundId)) {
        // Grow runs in each frame, so the sound is started only if it isn't playing already.
        if (!isOnGround)
            sound->Stop();
        else if (!sound->IsPlaying())
            sound->Play(m_emitPosition, true);
    }
}

// The beam leaves the hand beside the body and runs parallel to the caster's view, so it is as wide as that.
float Skill_AttackSpellBeam::GetHalfWidth(const Character& caster) const {
    // A hand 0.4 metres to the right, 1.2 up and 0.3 ahead gives 0.4: the projection onto the
    // right axis drops height and reach.
    return std::abs((m_emitPosition - caster.GetCoords()).Dot(caster.GetCoords().GetRight()));
}

// Begins with the full range and lets the level, then entities and, unless the beam passes
// through, foes shorten it. Surface is written only when something does, so the caller has to
// preset it.
float Skill_AttackSpellBeam::GetMaxBeamLength(const Character& caster, const BeamInfo& beam, unsigned& surface) const {
    const World& world = *gEngine->GetWorld();
    const WorldRay ray{beam.source, beam.direction};
    float free = m_maxRange;
    const auto endAt = [&](float distance, unsigned touched) {
        // The nearest obstacle wins whatever the order: distances of 12, 15 and 7 leave 7 and its
        // surface. At equal distances the earlier one stays.
        if (distance >= free) return;
        free = distance;
        surface = touched;
    };
    const WorldIntersection level = world.GetIntersection(ray, kHitGround | kHitWalls);
    endAt(level.distance, level.surface);

    const auto isInTheWay = [&](const WorldIntersection& hit) {
        const Entity& entity = *hit.entity;
        // A hit at distance 0 would leave the beam no length at all, so it doesn't count.
        if (hit.distance == 0 || !entity.OccludesPathing() || !entity.IsVisible()) return false;
        // A static entity blocks by the hit alone. Others must confirm it with their own
        // line-of-sight test, which gets the ray's origin relative to the region of the hit.
        return entity.IsStatic() ||
               !entity.CheckLOS({hit.region->GetRelativePosition(ray.origin), ray.direction}, free);
    };
    std::vector<WorldIntersection> hits;
    world.GetAllIntersections(hits, ray, free, true);
    for (const WorldIntersection& hit : hits) {
        if (isInTheWay(hit)) endAt(hit.distance, hit.surface);
    }
    if (m_passThrough) return free;

    std::vector<unsigned> foes;
    gGameEngine->GetTargetsAroundRay(caster.GetFactionPack(), ray, free, GetHalfWidth(caster), foes,
                                     caster.GetObjectId(), /*friends=*/false, /*includeHiding=*/false);
    ForEachCharacter(foes, [&](const Character& foe) {
        // Projects the foe's position onto the beam and stops at its near side: 6 metres along
        // with a radius of 0.5 gives 5.5. For a foe that overlaps the source the result can be
        // negative and is raised to 0.
        const float distance = (foe.GetCoords() - ray.origin).Dot(ray.direction) - foe.GetRadius();
        endAt(std::max(distance, 0.0f), foe.PhysicsGetSurfaceType());
    });
    return free;
}

void Skill_AttackSpellBeam::Draw(const Character& caster, const BeamInfo& beam, LineEffect2& line) const {
    World& world = *gEngine->GetWorld();
    const WorldVec3 start = beam.GetPoint(beam.tail), end = beam.GetPoint(beam.head);
    const auto place = [&](unsigned id, const WorldVec3& point) {
        // Keeps the caster's orientation and replaces only the position.
        WorldCoords coords = caster.GetCoords();
        coords.Translation(point);
        if (auto* entity = ObjectManager::GetObject<Entity>(id)) world.SetCoords(entity, coords);
    };
    place(beam.lineId, start);
    line.SetStart(start);
    line.SetEnd(end);
    line.Generate();
    // A released beam changes neither its source nor its head, so its effects can stay where they
    // were last placed.
    if (beam.phase != BeamPhase::Attached) return;
    place(beam.startEffectId, start);
    place(beam.endEffectId, end);
    place(beam.groundEffectId, end);
}

// --- Attacks ---------------------------------------------------------------------------------------------------------

int Skill_AttackSpellBeam::GetAttackInterval() const {
    const float speed = GetManager().GetSpellCastSpeed();
    // A cast speed of 1.25 turns 100 ms into 80. The lower bound keeps a very high speed from
    // bringing the interval down to 0.
    return speed > 0 ? std::max(BoundMs(static_cast<float>(m_timeBetweenAttacks) / speed), 1) : m_timeBetweenAttacks;
}

void Skill_AttackSpellBeam::GetTargets(const Character& caster, const LineEffect2& line,
                                       std::vector<unsigned>& targets) const {
    constexpr float kBeyondEnd = 1.5f;  // metres
    // The search goes past the line's end because a beam that doesn't pass through stops short of
    // the foe's centre. A line of 5.5 metres is searched up to 7.
    const WorldRay ray{line.GetStart(), line.GetDirection()};
    gGameEngine->GetTargetsAroundRay(caster.GetFactionPack(), ray, line.GetLength() + kBeyondEnd, GetHalfWidth(caster),
                                     targets, 0, /*friends=*/false, /*includeHiding=*/false);
    DropSheltered(targets, ray, line.GetLength());
}

// While the beam is attached, the caster pays mana for every attack, on every machine and whether or not it hits
// anything. The time by which a frame overshoots counts towards the next attack, at most one of which comes in a frame.
// Each attack strikes with the weapons that the caster holds by then.
void Skill_AttackSpellBeam::Attack(Character& caster, BeamInfo& beam, const LineEffect2& line) {
    // With an interval of 100 ms, a remainder of -20 gives 80. After a long frame that leaves -200
    // the sum is -100, which is raised to 1, so the next attack follows in the next frame.
    beam.timeToAttack = std::max(beam.timeToAttack + GetAttackInterval(), 1);
    const bool isDecidedHere = GetManager().GetSkillServices() != nullptr;
    if (isDecidedHere) {
        std::vector<unsigned> targets;
        GetTargets(caster, line, targets);
        AttackInfo info{.origin = WorldCoords(m_emitPosition)};
        GetWeaponIdsForCallback(m_weaponEvent, info.weapon1, info.weapon2);
        if (!targets.empty()) Announce(targets, info);
    }
    // Withdrawing beams and pieces still strike, but cost no mana.
    if (beam.phase != BeamPhase::Attached) return;
    SubtractManaCost();
    // Looks ahead after paying: if an attack costs 8 and 5 are left, the channel ends now. The
    // beam stays in the list and merely changes its phase, so Advance can go on with it.
    if (isDecidedHere && GetManaCost() > GetManager().GetCurrentMana()) StopSkill(caster);
}

void Skill_AttackSpellBeam::TargetResult(Character& caster, const std::vector<unsigned>& targets,
                                         const AttackInfo& info) {
    StrikeAudibly(caster, targets, info);
}

void Skill_AttackSpellBeam::GetSkillModifierData(SkillProfile_Modifiers& numbers, int level, bool onlyIfEnabled) const {
    SkillChanneled::GetSkillModifierData(numbers, level, onlyIfEnabled);
    // The interval depends on the manager's cast speed, so without a manager and a parent the
    // base's value stays. An interval of 80 ms is given as 0.08 seconds.
    if (HasManager() && GetManager().GetParent())
        numbers.costInterval = static_cast<float>(GetAttackInterval()) * 0.001f;
}

// Averages the damage and multiplies it by the loaded rate, with info.attacksPerSecond as a
// further factor. An interval of 100 ms makes 10 attacks a second; with damage from 8 to 12 and a
// factor of 1.5 the result is 150.
float Skill_AttackSpellBeam::CalculateDPS(SkillAttackInfo& info) const {
    info.shownMin = info.min1;
    info.shownMax = info.max1;
    const float attacksPerSecond = 1000 / static_cast<float>(m_timeBetweenAttacks);
    return RoundHalfUp(attacksPerSecond * (info.min1 + info.max1) / 2 * info.attacksPerSecond);
}

}  // namespace GAME
