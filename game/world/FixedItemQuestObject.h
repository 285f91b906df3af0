#pragma once

#include "game/world/LockableItem.h"

namespace GAME {

// An object that a quest makes usable for a while. It is usable as long as it is locked.
class FixedItemQuestObject : public LockableItem {
    GAME_CLASS(FixedItemQuestObject)
public:
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return IsLocked(); }
    void RequestToUse(unsigned characterId) override;

private:
    bool m_pathableWhenOpen = false;
    bool m_vanishesOnUse = false;
};

}  // namespace GAME
