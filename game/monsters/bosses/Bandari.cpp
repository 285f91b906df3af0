/*
 * Moves a boss through a fixed sequence of teleport points and wakes the warriors that belong to
 * each. FindArena collects the points from the level's linked groups; after that, Update and
 * ClosestEnemyFoundOverride both lead to Hop, guarded by MayHop. A hop blocks the next one until
 * Teleported reports the arrival. Both triggers advance the same index, so each point is used at
 * most once.
 */
#include "game/monsters/bosses/Bandari.h"

#include <optional>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/UniqueIdMap.h"
#include "game/monsters/Monster.h"
#include "game/monsters/bosses/Terracotta.h"
#include "game/world/Travel.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(ControllerBandari, ControllerMonster)
REGISTER_CLASS(BandariTeleportPoint, Actor)
REGISTER_CLASS(ControllerAktaios, ControllerMonster)

namespace {

constexpr std::string_view kTeleportPointsGroup = "Bandari Teleport Points";
// Counted from 0.
constexpr unsigned kTeleportSlot = 4;  // of the special attacks

std::vector<LinkedGroup> GetGroupsOfType(const Entity& member, std::string_view type) {
    std::vector<LinkedGroup> groups = GetGroupsOf(member);
    std::erase_if(groups, [=](const LinkedGroup& group) { return group.type != type; });
    return groups;
}

std::optional<LinkedGroup> FindChildGroup(const LinkedGroup& group, std::string_view type) {
    for (const int id : group.children) {
        // If several children have the type, the first in the group's order wins.
        if (LinkedGroup child = GetLinkedGroup(id); child.type == type) return child;
    }
    return std::nullopt;
}

void WakeWarrior(const Monster* monster) {
    // Accepts null and ignores monsters with another kind of controller, so callers can pass
    // whatever they have found.
    auto* controller = monster ? monster->GetControllerAs<ControllerTerracotta>() : nullptr;
    if (controller) controller->Wake();
}

// Each id names a monster, or a proxy that has placed monsters.
void WakeWarriors(const std::vector<UniqueId>& warriors) {
    for (const UniqueId& id : warriors) {
        const Entity* entity = UniqueIdMap::Get()->GetEntity(id);
        WakeWarrior(DynamicCast<Monster>(entity));
        std::vector<unsigned> placed;
        if (const auto* proxy = DynamicCast<Proxy>(entity)) proxy->GetPlacedObjects(placed);
        for (const unsigned monsterId : placed) WakeWarrior(ObjectManager::GetObject<Monster>(monsterId));
    }
}

}  // namespace

void ControllerBandari::PostParentAttached() {
    ControllerMonster::PostParentAttached();
    FindArena();
}

// If the boss belongs to several arenas, a placed boss takes the first and a spawned one the last. The proxy of a boss
// that has left its level may be loaded later than the boss.
void ControllerBandari::FindArena() {
    const Monster* monster = GetMonster();
    if (!monster) return;
    const bool isPlaced = monster->HasUniqueID();
    const Entity* member =
        isPlaced ? static_cast<const Entity*>(monster) : ObjectManager::GetObject<Proxy>(monster->GetProxyParentId());
    // The search stays open only for a spawned boss whose proxy has an id but can't be found yet;
    // Update then repeats it. In all other cases it is final, even if no arena turns up.
    m_hasSoughtArena = isPlaced || member || monster->GetProxyParentId() == 0;
    if (!member) return;
    const std::vector<LinkedGroup> arenas = GetGroupsOfType(*member, "Bandari");
    if (arenas.empty()) return;
    const auto points = FindChildGroup(isPlaced ? arenas.front() : arenas.back(), kTeleportPointsGroup);
    // Without a group of points the list stays empty, and MayHop then refuses every hop.
    if (points) m_teleportPoints = points->members;
}

void ControllerBandari::InitialUpdate() {
    ControllerMonster::InitialUpdate();
    // The slices are measured against the life the boss has now, not against its maximum.
    if (const Monster* monster = GetMonster()) m_startingLife = monster->GetCurrentLife();
}

void ControllerBandari::Update(int elapsedMs) {
    ControllerMonster::Update(elapsedMs);
    if (!m_hasSoughtArena) FindArena();
    // MayHop has to come first, because it also makes sure that there is a monster to dereference.
    if (MayHop() && IsHopDueByLife(*GetMonster())) Hop();
}

// Here life plays no part: an enemy that is found is enough. The result tells whether a hop has
// begun.
bool ControllerBandari::ClosestEnemyFoundOverride(unsigned, float) { return MayHop() && Hop(); }

void ControllerBandari::Teleported(const WorldCoords& where) {
    m_isHopAllowed = true;
    // The spawn point moves along with the boss to the place of arrival.
    if (Monster* monster = GetMonster()) monster->SetSpawnPoint(where);
    ClearAnger();
}

// The skill ends the hop, so without it the boss could never hop again.
bool ControllerBandari::MayHop() const {
    if (!m_isHopAllowed || m_nextPoint >= m_teleportPoints.size()) return false;
    if (IsUnavailable(GetSpecialAttackSkillId(kTeleportSlot))) return false;
    const Monster* monster = GetMonster();
    return monster && monster->IsAlive();
}

// N teleport points divide the boss's life into N + 1 equal slices.
bool ControllerBandari::IsHopDueByLife(const Monster& monster) const {
    const auto numLeft = static_cast<float>(m_teleportPoints.size() - m_nextPoint);
    const auto numSlices = static_cast<float>(m_teleportPoints.size() + 1);
    // With 3 points and none used, 3 / 4 = 0.75, so the first hop is due below 75% of the starting
    // life, the next below 50% and the last below 25%. A hop caused by an enemy also uses up a
    // point and so lowers the next threshold. The check for a starting life above 0 keeps the
    // division valid.
    return m_startingLife > 0 && numLeft / numSlices > monster.GetCurrentLife() / m_startingLife;
}

bool ControllerBandari::Hop() {
    const Entity* point = UniqueIdMap::Get()->GetEntity(m_teleportPoints[m_nextPoint]);
    // Nothing has changed yet at this point, so the same teleport point is tried again next time.
    if (!point) return false;
    for (const LinkedGroup& group : GetGroupsOfType(*point, kTeleportPointsGroup)) {
        const auto warriors = FindChildGroup(group, "Terracotta Warriors");
        // A point may be in several groups of this type; the first one with warriors decides. Only
        // then does the index move on, so a point without warriors holds up the sequence.
        if (!warriors) continue;
        WakeWarriors(warriors->members);
        ++m_nextPoint;
        // Stays false until Teleported is called, which keeps Update from starting another hop
        // while the skill is still under way.
        m_isHopAllowed = false;
        AddTemporaryState("UseSkillOnPoint",
                          ControllerAIStateData::ForPoint(point->GetCoords(), GetSpecialAttackSkillId(kTeleportSlot)));
        return true;
    }
    return false;
}

// --- Its points ------------------------------------------------------------------------------------------------------

BandariTeleportPoint::BandariTeleportPoint() {
    if (!gEngine->IsEditor()) SetVisibility(false);
}

BandariTeleportPoint::~BandariTeleportPoint() {
    // Undoes the registration from InitialUpdate, which also takes place only in the editor.
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

void BandariTeleportPoint::InitialUpdate() {
    Actor::InitialUpdate();
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kBossTeleportPoint);
}

}  // namespace GAME
