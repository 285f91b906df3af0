/*
 * Watches a volume in the world and calls script hooks as entities enter it, stay in it and leave
 * it. In an update, the shape class collects candidates, AreaTrigger filters them by kind and
 * name, and Watch compares them with the ids of the last update to choose the hook for each. A
 * first entry can turn Armed into Triggered; once the volume is empty again, Rest removes the
 * trigger or starts its timer. That timer is saved with the level, so the wait goes on while the
 * level is away. Ids are kept instead of pointers, since a hook may destroy an entity.
 */
#include "game/quests/AreaTrigger.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Singleton.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordWords.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"

namespace GAME {

REGISTER_CLASS(AreaTrigger, Entity)
REGISTER_CLASS(BoxTrigger, AreaTrigger)
REGISTER_CLASS(PointTrigger, AreaTrigger)

namespace {

constexpr Color kDebugColor{0, 1, 0, 1};

bool Contains(const std::vector<unsigned>& ids, unsigned id) { return std::ranges::find(ids, id) != ids.end(); }

}  // namespace

void AreaTrigger::Load(const LoadTable& record) {
    Entity::Load(record);
    m_hooks.LoadFromTable(GetObjectId(), record);
    m_resetPeriod = SecondsToMs(record.GetFloat("resetPeriod"));
    record.GetStringArray("detectableNames", m_detectableNames);
    m_state = record.GetBool("enabled") ? AreaTriggerState::Armed : AreaTriggerState::Disabled;
    m_detects = ReadWord(record.GetString("detects"), {"AnyEntity", "Players"}, AreaTriggerTarget::LocalPlayer);
    m_isSingular = record.GetBool("singular");
    // Only a trigger that can be used up or has to wait has progress to keep. With a negative
    // period it has none.
    if (m_resetPeriod >= 0) SetSaveState(true);
}

// --- Reloading of its level, which everybody inside has left ---------------------------------------------------------

bool AreaTrigger::ShouldSaveState() const {
    const bool isUsedUp = m_state == AreaTriggerState::Triggered && m_resetPeriod == 0;
    return Entity::ShouldSaveState() && !isUsedUp;
}

void AreaTrigger::SaveState(BinaryWriter& writer) {
    Entity::SaveState(writer);
    // A triggered trigger is saved as if its full period began now. Armed and disabled ones write
    // 0, and RestoreState then leaves the state that Load has set.
    writer.WriteInt32(m_state == AreaTriggerState::Triggered   ? m_resetPeriod
                      : m_state == AreaTriggerState::Resetting ? m_timer
                                                               : 0);
    writer.WriteInt32(GetGameTime());
}

void AreaTrigger::RestoreState(BinaryReader& reader, Restoration restoration) {
    Entity::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    m_timer = reader.ReadInt32();
    // The time that has passed since saving counts as waiting. With 20000 ms left at game time
    // 100000, a restore at 115000 leaves 5000 ms and the trigger goes on resetting; at 125000 the
    // result is -5000 and it keeps the state from Load. The two values must be read in the order
    // in which SaveState writes them.
    m_timer -= GetGameTimeSince(reader.ReadInt32());
    if (m_timer > 0) m_state = AreaTriggerState::Resetting;
}

// --- Watching -------------------------------------------------------------------------------------------------------

void AreaTrigger::UpdateBoundingBox() { SetRegionBoundingBox({GetCoords().GetRegionPosition(), {1, 1, 1}}); }

void AreaTrigger::UpdateSelf(int elapsedMs) {
    Entity::UpdateSelf(elapsedMs);
    if (gEngine->IsEditor()) return RenderDebug();
    if (Singleton<Quest2Repository>::Get()->GetDebug()) RenderDebug();
    switch (m_state) {
        case AreaTriggerState::Disabled:
            break;
        case AreaTriggerState::Armed:
        case AreaTriggerState::Triggered:
            Watch();
            break;
        case AreaTriggerState::Resetting:
            m_timer -= elapsedMs;
            if (m_timer <= 0) m_state = AreaTriggerState::Armed;
            break;
    }
}

// Scripts may destroy the entities that they are told about, and the trigger too.
void AreaTrigger::Watch() {
    // The new list is built apart from m_inside, which must keep the ids of the last update for
    // the comparison below.
    std::vector<unsigned> inside;
    bool isOpen = true;
    for (const unsigned id : FindCandidates()) {
        // A hook called for an earlier id may have removed the trigger or this candidate, so both
        // are checked again for each id.
        if (IsDestroyed()) return;
        if (!ObjectManager::GetObject(id)) continue;
        // Whoever was inside already is not asked again; only newcomers go through LetIn.
        if (Contains(m_inside, id) || LetIn(id, isOpen)) inside.push_back(id);
    }
    // After the swap, inside holds the old ids and m_inside the new ones. If 1 and 2 were inside
    // and now 2 and 3 are, LetIn has dealt with 3, and the loop reports 1 as leaving and 2 as
    // inside; 3 gets kOnInside from the next update on. An entity that was destroyed is missing
    // from the new ids, so it is reported as leaving by an id that has no object any more.
    inside.swap(m_inside);
    for (const unsigned id : inside) {
        if (IsDestroyed()) return;
        m_hooks.ExecuteObjectHook(
            Contains(m_inside, id) ? AreaTriggerHookPack::kOnInside : AreaTriggerHookPack::kOnLeave, id);
    }
    if (m_state == AreaTriggerState::Triggered && m_inside.empty()) Rest();
}

// False if the newcomer doesn't count.
bool AreaTrigger::LetIn(unsigned id, bool& isOpen) {
    // The script behind ShouldTrigger can destroy the trigger, so IsDestroyed is asked after it
    // and not before.
    if (!isOpen || !ShouldTrigger(ObjectManager::GetObject(id)) || IsDestroyed()) return false;
    // The trigger has been set off already. The newcomer gets no kOnEnter but counts as inside, so
    // Rest waits for him too.
    if (m_state != AreaTriggerState::Armed) return true;
    // The state changes before the hook runs, so a script that looks at it sees Triggered.
    if (m_resetPeriod >= 0) m_state = AreaTriggerState::Triggered;
    m_hooks.ExecuteObjectHook(AreaTriggerHookPack::kOnEnter, id);
    // This closes the trigger for the current pass of Watch only. Others who came in the same
    // update stay out and are asked again in the next.
    isOpen = !m_isSingular;
    return true;
}

std::vector<unsigned> AreaTrigger::FindCandidates() {
    std::vector<Entity*> entities;
    CollectCandidates(m_detects, entities);
    std::vector<unsigned> ids;
    for (const Entity* entity : entities)
        if (IsDetectable(*entity)) ids.push_back(entity->GetObjectId());
    if (!m_isSingular) return ids;
    // Watch lets in the first candidate that qualifies. Drawing all ids puts them in random order;
    // otherwise the order in which they were collected would decide.
    std::vector<unsigned> shuffled(ids.size());
    PickRandomDistinct(static_cast<int>(ids.size()), shuffled.data(), ids.data(), ids.data() + ids.size());
    return shuffled;
}

// Static entities and other triggers never leave, so they are ignored.
bool AreaTrigger::IsDetectable(const Entity& entity) const {
    if (entity.IsStatic() || DynamicCast<AreaTrigger>(&entity)) return false;
    return m_detectableNames.empty() || std::ranges::any_of(m_detectableNames, [&](const std::string& name) {
               return PathStringEqualsNoCase(name, entity.GetObjectName());
           });
}

bool AreaTrigger::ShouldTrigger(Object* candidate) {
    // Without a script for this hook, everybody may set the trigger off.
    return !m_hooks.IsHooked(AreaTriggerHookPack::kShouldTrigger) ||
           m_hooks.ExecuteObjectHookBool(candidate ? candidate->GetObjectId() : 0);
}

// Watch calls this only in the state Triggered, which LetIn sets only for a period of 0 or more,
// so the else branch means exactly 0.
void AreaTrigger::Rest() {
    if (m_resetPeriod > 0) {
        m_timer = m_resetPeriod;
        m_state = AreaTriggerState::Resetting;
    } else {
        ObjectManager::DestroyObject(this);
    }
}

void AreaTrigger::CollectNear(AreaTriggerTarget target, float radius, std::vector<Entity*>& out) const {
    switch (target) {
        case AreaTriggerTarget::AnyEntity:
            GetEntitiesInSphere(out, GetRegion(), {GetCoords().GetRegionPosition(), radius});
            break;
        case AreaTriggerTarget::Players:
            for (const unsigned id : gGameEngine->GetPlayerManagerClient()->GetAllPlayersInGame())
                if (Player* player = ObjectManager::GetObject<Player>(id)) out.push_back(player);
            break;
        case AreaTriggerTarget::LocalPlayer:
            if (Player* player = gGameEngine->GetMainPlayer()) out.push_back(player);
            break;
    }
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

void BoxTrigger::Load(const LoadTable& record) {
    AreaTrigger::Load(record);
    m_extents = {record.GetFloat("extentsX"), record.GetFloat("extentsY"), record.GetFloat("extentsZ")};
}

void BoxTrigger::UpdateBoundingBox() { SetRegionBoundingBox({GetCoords().GetRegionPosition(), m_extents}); }

void BoxTrigger::CollectCandidates(AreaTriggerTarget target, std::vector<Entity*>& out) {
    // The length of the half diagonal is the radius of the sphere through the corners: half sizes
    // 3, 4 and 12 give 13. The sphere holds the whole box and more, and the test below cuts it
    // down.
    CollectNear(target, m_extents.Length(), out);
    const Coords toBox = GetCoords().GetRegionCoords().Inverse();
    std::erase_if(out, [&](const Entity* entity) {
        // The offset from the centre is turned into the box's own axes, so a rotated box needs
        // only three comparisons. Take half sizes of 2 along x and 1 along z, and a box turned by
        // 90 degrees in that plane: an entity 1.5 away along the region's z lies 1.5 along the
        // box's x and is inside. Only its position counts, not its size.
        const Vec3 place = toBox.TransformDirection(entity->GetCoords() - GetCoords());
        // The test is negated as a whole so that a coordinate that is not a number fails it and
        // the entity is dropped.
        return !(std::abs(place.x) <= m_extents.x && std::abs(place.y) <= m_extents.y &&
                 std::abs(place.z) <= m_extents.z);
    });
}

void BoxTrigger::RenderDebug() { gEngine->GetDebugRenderManager()->RenderBox(GetCoords(), m_extents, kDebugColor); }

void PointTrigger::Load(const LoadTable& record) {
    AreaTrigger::Load(record);
    m_radius = record.GetFloat("radius");
}

void PointTrigger::UpdateBoundingBox() {
    SetRegionBoundingBox({GetCoords().GetRegionPosition(), {m_radius, m_radius, m_radius}});
}

// Other entities count as soon as they touch the sphere, players only when they stand in it.
void PointTrigger::CollectCandidates(AreaTriggerTarget target, std::vector<Entity*>& out) {
    CollectNear(target, m_radius, out);
    // The query in CollectNear has used this very sphere. Measuring from centre to centre again
    // would drop entities that only touch it.
    if (target == AreaTriggerTarget::AnyEntity) return;
    std::erase_if(out,
                  [&](const Entity* player) { return !((player->GetCoords() - GetCoords()).Length() <= m_radius); });
}

void PointTrigger::RenderDebug() { gEngine->GetDebugRenderManager()->RenderSphere(GetCoords(), m_radius, kDebugColor); }

}  // namespace GAME
