#include "game/monsters/bosses/Bandari.h"

#include <optional>
#include <string_view>

#include "engine/core/Engine.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/UniqueIdMap.h"
#include "game/monsters/Monster.h"
#include "game/monsters/bosses/Terracotta.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(ControllerBandari, ControllerMonster)
REGISTER_CLASS(BandariTeleportPoint, Actor)
REGISTER_CLASS(ControllerAktaios, ControllerMonster)

namespace {

constexpr std::string_view kTeleportPointsGroup = "Bandari Teleport Points";

// For each group of that type that holds the member, in order: the members of its first child of the other type, if any.
std::vector<std::optional<std::vector<UniqueId>>> FindChildGroups(const UniqueId& member, std::string_view type,
                                                                  std::string_view childType) {
    std::vector<std::optional<std::vector<UniqueId>>> found;
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
    groups.LockGroupList();
    std::vector<int> ids;
    groups.GetGroupsThatContain(member, ids);
    for (const int id : ids) {
        const InstanceGroup* group = groups.GetGroup(id);
        if (!group || group->GetType() != type) continue;
        auto& members = found.emplace_back();
        for (unsigned i = 0; i < group->GetNumChildren() && !members; ++i) {
            const InstanceGroup* child = groups.GetGroup(group->GetChildId(i));
            if (child && child->GetType() == childType) child->FillIdList(members.emplace());
        }
    }
    groups.UnlockGroupList();
    return found;
}

void WakeWarrior(const Monster* monster) {
    auto* controller = monster ? ObjectManager::GetObject<ControllerTerracotta>(monster->GetControllerId()) : nullptr;
    if (controller) controller->Wake();
}

// Each is a monster, or a proxy that has placed some.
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

// Of several arenas a placed boss takes the first, a spawned one the last.
void ControllerBandari::PostParentAttached() {
    ControllerMonster::PostParentAttached();
    const Monster* monster = GetMonster();
    if (!monster) return;
    const bool isPlaced = monster->HasUniqueID();
    const Entity* member = isPlaced ? static_cast<const Entity*>(monster) : GetProxy();
    if (!member) return;
    const auto arenas = FindChildGroups(member->GetUniqueID(), "Bandari", kTeleportPointsGroup);
    if (arenas.empty()) return;
    if (const auto& points = isPlaced ? arenas.front() : arenas.back()) m_teleportPoints = *points;
}

void ControllerBandari::InitialUpdate() {
    ControllerMonster::InitialUpdate();
    if (const Monster* monster = GetMonster()) m_startingLife = monster->GetCurrentLife();
}

void ControllerBandari::Update(int elapsedMs) {
    ControllerMonster::Update(elapsedMs);
    if (MayHop() && IsHopDueByLife(*GetMonster())) Hop();
}

bool ControllerBandari::ClosestEnemyFoundOverride(unsigned, float) { return MayHop() && Hop(); }

void ControllerBandari::Teleported(const WorldCoords& where) {
    m_isHopAllowed = true;
    if (Monster* monster = GetMonster()) monster->SetSpawnPoint(where);
    ClearAnger();
}

bool ControllerBandari::MayHop() const {
    if (!m_isHopAllowed || m_nextPoint >= m_teleportPoints.size()) return false;
    const Monster* monster = GetMonster();
    return monster && monster->IsAlive();
}

// Three points cut its life into four slices.
bool ControllerBandari::IsHopDueByLife(const Monster& monster) const {
    const auto numLeft = static_cast<float>(m_teleportPoints.size() - m_nextPoint);
    const auto numSlices = static_cast<float>(m_teleportPoints.size() + 1);
    return m_startingLife > 0 && numLeft / numSlices > monster.GetCurrentLife() / m_startingLife;
}

bool ControllerBandari::Hop() {
    constexpr unsigned kTeleportSlot = 4;
    const Entity* point = UniqueIdMap::Get()->GetEntity(m_teleportPoints[m_nextPoint]);
    if (!point) return false;
    for (const auto& warriors : FindChildGroups(point->GetUniqueID(), kTeleportPointsGroup, "Terracotta Warriors")) {
        if (!warriors) continue;
        WakeWarriors(*warriors);
        ++m_nextPoint;
        m_isHopAllowed = false;
        AddTemporaryState("UseSkillOnPoint", {0, 0, GetSpecialAttackSkillId(kTeleportSlot), point->GetCoords()});
        return true;
    }
    return false;
}

// --- Its points ------------------------------------------------------------------------------------------------------

BandariTeleportPoint::BandariTeleportPoint() {
    if (!gEngine->IsEditor()) SetVisibility(false);
}

BandariTeleportPoint::~BandariTeleportPoint() {
    if (gEngine->IsEditor()) EditorFilter::Get()->RemoveFilterObject(GetObjectId());
}

void BandariTeleportPoint::InitialUpdate() {
    Actor::InitialUpdate();
    if (gEngine->IsEditor()) EditorFilter::Get()->AddFilterObject(GetObjectId(), EditorFilter::kBossTeleportPoint);
}

}  // namespace GAME
