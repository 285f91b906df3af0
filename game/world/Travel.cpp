/*
 * Finds placed objects through the world's instance groups, and moves the main player to a
 * destination. The lookups copy what they need while a GroupReader holds the lock, so callers get
 * plain data. TeleportDialogHandler works over several updates: it asks, waits for the answer and
 * may then teleport.
 */
#include "game/world/Travel.h"

#include "engine/core/Engine.h"
#include "engine/sound/Jukebox.h"
#include "engine/world/Entity.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/World.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"

namespace GAME {

namespace {

// Holds the lock on the instance groups for its lifetime.
class GroupReader {
public:
    GroupReader() { groups.LockGroupList(); }
    ~GroupReader() { groups.UnlockGroupList(); }
    // A copy would unlock the list a second time.
    GroupReader(const GroupReader&) = delete;
    GroupReader& operator=(const GroupReader&) = delete;

    // Member initialisers run before the constructor's body, so the manager is known by the time
    // the list is locked.
    InstanceGroupManager& groups = *InstanceGroupManager::Get();
};

}  // namespace

std::vector<LinkedGroup> GetGroupsOf(const Entity& entity) {
    if (!entity.HasUniqueID()) return {};
    const GroupReader reader;
    std::vector<int> ids;
    reader.groups.GetGroupsThatContain(entity.GetUniqueID(), ids);
    std::vector<LinkedGroup> found;
    // GetLinkedGroup locks again while this reader still holds the lock, so the same thread must
    // be able to take it twice.
    for (const int id : ids) found.push_back(GetLinkedGroup(id));
    return found;
}

LinkedGroup GetLinkedGroup(int id) {
    const GroupReader reader;
    LinkedGroup linked;
    const InstanceGroup* group = reader.groups.GetGroup(id);
    if (!group) return linked;
    linked.type = group->GetType();
    group->FillIdList(linked.members);
    for (unsigned i = 0; i < group->GetNumChildren(); ++i) linked.children.push_back(group->GetChildId(i));
    return linked;
}

WorldVec3 GetRecordedPlace(const UniqueId& id) {
    const GroupReader reader;
    const EntityData* data = reader.groups.GetEntityData(id);
    // The data is found without its level, but the world must know the region's id, or the place
    // has no region.
    Region* region = data ? gEngine->GetWorld()->GetRegionById(data->regionId) : nullptr;
    return region ? WorldVec3(region, data->position) : WorldVec3();
}

void TeleportMainPlayer(const WorldVec3& destination, TeleportEffect effect, bool resetTargetLevel) {
    const Region* region = destination.GetRegion();
    if (!region) return;
    // A position is relative to its region, while the teleport takes world coordinates: an offset
    // of 512 and a position of 10.5 give 522.5.
    const IntVec3 offset = region->GetOffsetFromWorld();
    const Vec3& position = destination.GetRegionPosition();
    gGameEngine->InitiatePlayerTeleport(static_cast<float>(offset.x) + position.x,
                                        static_cast<float>(offset.y) + position.y,
                                        static_cast<float>(offset.z) + position.z, effect, resetTargetLevel);
}

void TeleportDialogHandler::Update(int) {
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    if (!m_isAsked) {
        // Answers are fetched by party and not by dialog, so there should be one question at a
        // time. The later handler finishes without having asked.
        m_isFinished = dialogs.CountWaiting(InterestedParty::Travel) > 0;  // an impatient player has clicked again
        if (m_isFinished) return;
        dialogs.AddDialog(DialogType::YesNo, /*wantsAnswer=*/true, InterestedParty::Travel, m_textTag, /*modal=*/true,
                          0, /*closable=*/true);
        m_isAsked = true;
    }
    // Until there is an answer, each update ends just below and the handler stays unfinished.
    const YesNoResponse response = dialogs.GetResponseFor(InterestedParty::Travel);
    if (!response.found) return;
    m_isFinished = true;
    if (response.answer != 1) return;
    gEngine->GetJukebox()->StopEventMusic();
    TeleportMainPlayer(m_destination, TeleportEffect::Passage, false);
}

}  // namespace GAME
