/*
 * Ties an item's look to its lock, and renews its obstacles on each animation event, once the base
 * class has handled it.
 */
#include "game/world/LockableItem.h"

namespace GAME {

void LockableItem::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_closedLook.Load(record, "closed");
    m_openLook.Load(record, "open");
}

bool LockableItem::PreLoad(bool wait) {
    if (!FixedItem::PreLoad(wait)) return false;
    m_closedLook.PreLoad(wait);
    m_openLook.PreLoad(wait);
    return true;
}

void LockableItem::AnimationCallback(int channel, const Name& event) {
    FixedItem::AnimationCallback(channel, event);
    CreatePathObstacle();
}

void LockableItem::SetLock(bool locked) {
    // The lock must be set first, because SetOperation chooses the look by asking IsLocked.
    FixedItem::SetLock(locked);
    SetOperation(false);
}

void LockableItem::SetOperation(bool quiet) {
    StateLook& look = GetLook();
    look.PlayClip(*this);
    if (quiet) return;
    look.PlaySound(*this);
    look.ShowEffect(*this);
}

}  // namespace GAME
