/*
 * Reports the use of a locked quest object and can remove it afterwards. RequestToUse sends the
 * event, and the record's useAction decides whether the object then vanishes. Once unlocked, it
 * ignores use, and UpdateSelf can free its path.
 */
#include "game/world/FixedItemQuestObject.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/GameEvents.h"

namespace GAME {

REGISTER_CLASS(FixedItemQuestObject, FixedItem)

void FixedItemQuestObject::Load(const LoadTable& record) {
    LockableItem::Load(record);
    m_pathableWhenOpen = record.GetBool("pathableWhenOpen");
    const std::string useAction = record.GetString("useAction");
    m_vanishesOnUse = useAction == "Fade" || useAction == "Dissolve";
}

void FixedItemQuestObject::InitialUpdate() {
    LockableItem::InitialUpdate();
    PoseOperation();
}

void FixedItemQuestObject::UpdateSelf(int elapsedMs) {
    LockableItem::UpdateSelf(elapsedMs);
    if (m_pathableWhenOpen && !IsLocked()) RemovePathObstacle();
}

void FixedItemQuestObject::RequestToUse(unsigned characterId) {
    if (!IsLocked()) return;
    EventManager::Send(
        GameEvent_FixedItemUse{.objectName = GetObjectName(), .userId = characterId, .objectId = GetObjectId()});
    // Comes last, because the event needs the object's name and id.
    if (m_vanishesOnUse) ObjectManager::DestroyObject(this);
}

}  // namespace GAME
