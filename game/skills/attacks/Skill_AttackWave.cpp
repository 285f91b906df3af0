/*
 * Sends waves over the ground and strikes the enemies they pass. ActivateNow works out where a
 * wave starts and announces it with an empty target list, which TargetResult takes as the order to
 * launch. From then on Update advances each wave in m_waves, shows its front and searches the
 * ground it has covered, and enemies found there are announced in turn and struck through the
 * filled list. A wave keeps its own start, widths, factions and list of victims, so several can
 * run at once without affecting each other.
 */
#include "game/skills/attacks/Skill_AttackWave.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordWords.h"
#include "game/skills/SkillTextWriter.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/world/FixedItemDoor.h"

namespace GAME {

REGISTER_CLASS(Skill_AttackWave, SkillActivatedSpell)

constexpr float kLongestWave = 25;  // metres, in every direction

// --- Resources -------------------------------------------------------------------------------------------------------

int Skill_AttackWave::ResolveEnum_Source(const std::string& name) { return ReadWord<int>(name, {"Source", "Target"}); }

void Skill_AttackWave::Load(const LoadTable& record) {
    constexpr float kLongestTime = 25000;  // ms
    SpellAttack::Load(record);
    // The lower limit keeps some depth between the rear and the front of a wave, even if the
    // record gives none.
    m_waveDepth = std::clamp(record.GetFloat("waveDepth"), 0.01f, kLongestWave);
    // The record holds seconds, so 1.5 becomes 1500 ms. The minimum of 1 ms matters because
    // Advance divides by this time.
    m_waveTime = std::clamp(record.GetFloat("waveTime") * 1000, 1.0f, kLongestTime);
    // The position of a word in ResolveEnum_Source becomes the enum value, so its list and Source
    // must keep the same order.
    m_source = static_cast<Source>(ResolveEnum_Source(record.GetString("waveSource")));
    m_usesTargetDirection = record.GetBool("useTargetDir");
    m_records = {record.GetString("waveEffectName"), record.GetString("lineEffectName"),
                 record.GetString("waveLoopSound")};
    for (const std::string* name : {&m_records.trail, &m_records.entity, &m_records.sound})
        if (!name->empty()) ObjectManager::CacheEx(*name);
    m_startSound.SetRecord(record.GetString("waveStartSound"));
}

void Skill_AttackWave::PreLoad(bool wait) {
    SpellAttack::PreLoad(wait);
    // The start sound is loaded only for a skill that has at least one level.
    if (GetCurrentLevel() != 0) m_startSound.PreLoad();
}

// --- The launch ------------------------------------------------------------------------------------------------------

bool Skill_AttackWave::GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3& place,
                                      bool useOwnPosition, float radius) const {
    // Calls Skill directly, so that no target rule added by SpellAttack applies.
    return Skill::GetValidTarget(user, targetId, place, useOwnPosition, radius);
}

void Skill_AttackWave::ActivateNow(Character& caster, const Name& event, unsigned targetId, const WorldVec3& point) {
    constexpr Vec3 kAboveGround{0, 1.25f, 0};
    const Entity* target = ResolveValidateTarget(targetId);
    // A wave that starts at its target can't do without one. A wave that starts at the caster can
    // be aimed at the bare point instead.
    if (!GetManager().GetSkillServices() || (m_source == Source::Target && !target)) return;

    WorldVec3 from = caster.GetCoords(), aim = target ? target->GetCoords() : point;
    from.TranslateInRegion(kAboveGround);
    aim.TranslateInRegion(kAboveGround);
    WorldCoords frame = LookTowards(caster, from, aim);
    // Moves only the origin. The direction from caster to target stays, so the wave starts at the
    // target and runs on away from the caster.
    if (m_source == Source::Target) frame.Translation(aim);

    AttackInfo launch{.origin = frame};
    GetWeaponIdsForCallback(event, launch.weapon1, launch.weapon2);
    Announce({}, launch);
    PrimaryActivateSecondarySkills(caster, targetId, {}, frame);
}

// A result without targets is the launch.
void Skill_AttackWave::TargetResult(Character& caster, const std::vector<unsigned>& targets, const AttackInfo& info) {
    if (targets.empty()) {
        // An unaimed wave ignores the announced frame and leaves along the caster's own facing.
        const bool isAimed = m_source == Source::Target || m_usesTargetDirection;
        return Launch(caster, isAimed ? info.origin : caster.GetCoords(), info);
    }
    StrikeAudibly(caster, targets, info);
    ActivateSecondarySkills(caster, Name::noName, 0, targets, info.origin);
}

// Takes the level as a parameter, so that the texts can also ask for the level after the present
// one.
float Skill_AttackWave::GetDistance(int level) const {
    SkillProfile_Modifiers numbers;
    GetSkillModifierData(numbers, level, false);
    return std::clamp(numbers.waveDistance, 1.0f, kLongestWave);
}

// A wave ends at the first piece of level geometry in its path. If that can be broken, it is struck.
float Skill_AttackWave::GetFreeDistance(const Character& caster, const WorldCoords& frame, float distance) const {
    const WorldVec3 from = GetPlaceOfMass(caster);
    const Vec3 way = frame.GetForward() * distance;
    WorldVec3 to = frame;
    // Aims at the floor at the far end, so the line follows the general slope. If no floor is
    // found there, the end point is simply moved straight ahead.
    if (!to.TranslateToFloor(way)) to.TranslateInRegion(way);
    std::vector<WorldIntersection> inTheWay;
    gEngine->GetWorld()->GetAllIntersections(inTheWay, {from, World::GetDirection(from, to)}, distance, true);
    // Takes the first match as the nearest, which holds only while the intersections come ordered
    // by distance.
    const auto nearest = std::ranges::find_if(inTheWay, [](const WorldIntersection& hit) {
        return hit.entity && hit.entity->IsStatic() && hit.entity->GetIsPartOfLevel();
    });
    if (nearest == inTheWay.end()) return distance;
    // The radius lets the wave run into a breakable obstacle far enough to reach it. With a hit at
    // 7 m and a radius of 1.5 m, a 12 m wave gets 8.5 m; at an unbreakable wall it gets 7 m.
    const float depth = GameEngine::IsAttackableClass(nearest->entity) ? nearest->entity->GetRadius() : 0;
    return std::min(distance, nearest->distance + depth);
}

void Skill_AttackWave::Launch(const Character& caster, const WorldCoords& frame, const AttackInfo& info) {
    const auto clampWidth = [](float width) { return std::clamp(width, 0.1f, kLongestWave); };
    const SkillProfile_Modifiers numbers = GetModifierSum();
    WaveInfo& wave = m_waves.emplace_back();
    wave.frame = frame;
    wave.startWidth = clampWidth(numbers.waveStartWidth);
    wave.endWidth = clampWidth(numbers.waveEndWidth);
    // Keep a minimal length even right at an obstacle, so that the wave's width stays defined.
    constexpr float kShortest = 0.01f;
    wave.distance =
        std::max(GetFreeDistance(caster, frame, GetDistance(static_cast<int>(GetCurrentLevel()))), kShortest);
    // The factions are those at launch, and RunTargeting uses them for as long as the wave runs.
    wave.factions = caster.GetFactionPack();
    wave.weapon1 = info.weapon1;
    wave.weapon2 = info.weapon2;
    wave.effects.Start(m_records, frame);
    wave.ShowFront(0);
    m_startSound.Play(frame);
}

// --- Moving the waves ------------------------------------------------------------------------------------------------

void Skill_AttackWave::Update(Character& caster, int elapsedMs) {
    SpellAttack::Update(caster, elapsedMs);
    // Advance does the whole step for a wave, including its last search and the end of its
    // effects, before the wave is erased here.
    std::erase_if(m_waves, [&](WaveInfo& wave) { return !Advance(caster, wave, elapsedMs); });
}

// Walls, closed doors and steep ground block a wave only in underground regions. It is followed metre by metre, because
// a straight line would end at the next slope.
float Skill_AttackWave::GetFreeFront(const Character& caster, const WaveInfo& wave, float from, float front) {
    constexpr float kStride = 1, kAboveFloor = 1.25f;  // metres
    const Region* region = caster.GetCoords().GetRegion();
    if (!region || !region->IsUnderground()) return front;
    const World& world = *gEngine->GetWorld();
    const Vec3& forward = wave.frame.GetForward();
    const Vec3 direction = Vec3{forward.x, 0, forward.z}.Normalized();
    // Starts at the whole metre at or before the given position, so going from 2.4 to 4.5 tests
    // strides at 2, 3 and 4, the last only 0.5 m long. A wall 0.3 m beyond mark 3 gives 3.3.
    for (float mark = std::floor(from); mark < front; mark += kStride) {
        WorldVec3 start = wave.GetCoords(mark);
        // Each stride starts afresh above the floor and looks horizontally. Gentle slopes thus
        // pass beneath the line, while ground that rises more than 1.25 m within a stride stops
        // the wave.
        start.PutOnFloor();
        start.TranslateInRegion({0, kAboveFloor, 0});
        const float length = std::min(front - mark, kStride);
        float free = world.GetIntersection({start, direction}, kHitGround | kHitWalls).distance;
        std::vector<WorldIntersection> inTheWay;
        world.GetAllIntersections(inTheWay, {start, direction}, length, false);
        for (const WorldIntersection& hit : inTheWay) {
            const auto* door = DynamicCast<FixedItemDoor>(hit.entity);
            // The nearest closed door counts, whatever the order of the hits; an open one lets the
            // wave through.
            if (door && !door->IsOpen()) free = std::min(free, hit.distance);
        }
        if (free < length) return mark + free;
    }
    return front;
}

void Skill_AttackWave::WaveInfo::ShowFront(float ahead) const {
    const WorldCoords front = GetCoords(ahead);
    // Half the width goes to either side, so a front 4 m wide reaches 2 m left and right of the
    // centre line.
    const Vec3 toSide = frame.GetRight() * (GetWidth(ahead) / 2);
    WorldVec3 left = front, right = front;
    left.TranslateInRegion(-toSide);
    right.TranslateInRegion(toSide);
    effects.MoveTo(front);
    effects.Span(left, right);
    gEngine->GetWorld()->CreateLineDisturbance(left, right, 2, 0);
}

bool Skill_AttackWave::Advance(const Character& caster, WaveInfo& wave, int elapsedMs) {
    constexpr int kHitPeriod = 100, kFadeTime = 250;  // ms
    wave.elapsed += elapsedMs;
    // Position follows from the total time elapsed, not from added steps, so it doesn't depend on
    // the frame rate. The former value is kept as the start of the stretch to test for obstacles.
    const float formerlyTravelled = std::exchange(
        wave.travelled, wave.distance * std::clamp(static_cast<float>(wave.elapsed) / m_waveTime, 0.0f, 1.0f));
    // The front runs ahead of the travelled distance by the wave's depth. With 10 m, 1000 ms and a
    // depth of 2 m, 500 ms give 5 m travelled and a front at 7 m, and the front arrives after 800
    // ms.
    const float wanted = std::min(wave.travelled + m_waveDepth, wave.distance);
    const float front = GetFreeFront(caster, wave, formerlyTravelled, wanted);
    // A front short of the wanted place was blocked, which ends the wave just as reaching its full
    // distance does.
    const bool isOver = front < wanted || wave.distance <= front;
    wave.ShowFront(front);
    // The timer starts at zero, so the first update searches at once and later ones after 100 ms
    // or more. The last update searches in any case, or enemies in the final stretch would be
    // missed.
    if (GetManager().GetSkillServices() && ((wave.timeToCheck -= elapsedMs) < 1 || isOver)) {
        wave.timeToCheck = kHitPeriod;
        const std::vector<unsigned> reached = RunTargeting(wave, front);
        if (!reached.empty())
            Announce(reached, {.origin = wave.frame, .weapon1 = wave.weapon1, .weapon2 = wave.weapon2});
    }
    if (isOver) wave.effects.End(kFadeTime);
    return !isOver;
}

// Searches the whole stretch that the wave has covered since the last search.
std::vector<unsigned> Skill_AttackWave::RunTargeting(WaveInfo& wave, float front) const {
    constexpr float kHeight = 5;  // metres
    // Marks only the stretch up to the wave's rear as searched, so the next search covers its
    // depth again and finds enemies that step into it. After a search at 5 m travelled, one at 6 m
    // with a depth of 2 m covers 5 to 8 m.
    const float from = std::exchange(wave.targeted, wave.travelled);
    WorldCoords frame = wave.GetCoords(from);
    const WorldVec3 end = wave.GetCoords(front);
    frame.LookIn(frame, World::GetDirection(frame, end), {0, 1, 0});  // up or down the slope
    WorldFrustum swept{.region = frame.GetRegion()};
    // Widens from the width at the rear to that at the front, matching the shape that the wave has
    // over this stretch.
    swept.frustum.Build(frame.GetRegionCoords(), wave.GetWidth(from), kHeight, wave.GetWidth(front), kHeight,
                        World::GetDistance(frame, end));
    std::vector<unsigned> reached;
    gGameEngine->GetTargetsInFrustum(wave.factions, swept, reached, 0, /*friends=*/false, /*includeHiding=*/false);
    // Successive searches overlap, so without this an enemy would be struck again at each of them.
    std::erase_if(reached, [&](unsigned id) { return std::ranges::find(wave.hitIds, id) != wave.hitIds.end(); });
    wave.hitIds.insert(wave.hitIds.end(), reached.begin(), reached.end());
    return reached;
}

void Skill_AttackWave::EndRunningEffects() {
    // No fade here, unlike the normal end in Advance, since the waves are dropped at once.
    for (const WaveInfo& wave : m_waves) wave.effects.End(0);
    m_waves.clear();
}

// --- Texts -----------------------------------------------------------------------------------------------------------

static void WriteWaveDistance(SkillTextWriter writer, float distance) {
    writer.Add("SkillDistanceFormat", static_cast<double>(distance), "TargetRange");
}

void Skill_AttackWave::CreateUISpecializedText2(GameTextClass style, std::vector<GameTextLine>& lines) const {
    // A skill without a level has no present distance to show.
    if (const unsigned level = GetCurrentLevel())
        WriteWaveDistance({SkillTextWriter::Text::Present, style, lines}, GetDistance(static_cast<int>(level)));
    SpellAttack::CreateUISpecializedText2(style, lines);
}

void Skill_AttackWave::CreateUINextSpecializedText2(std::vector<GameTextLine>& lines, int level,
                                                    GameTextClass style) const {
    // A negative level stands for the current one.
    const int present = level < 0 ? static_cast<int>(GetCurrentLevel()) : level;
    const float distance = GetDistance(present + 1);
    // The line appears only if a further level exists and changes the distance. Two levels that
    // both exceed the limit of 25 m compare as equal and add nothing.
    if (present < static_cast<int>(GetMaxLevel()) && distance != GetDistance(present))
        WriteWaveDistance({SkillTextWriter::Text::Next, GetNextTextStyle(style), lines}, distance);
    SpellAttack::CreateUINextSpecializedText2(lines, level, style);
}

}  // namespace GAME
