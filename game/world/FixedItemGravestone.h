#pragma once

#include <string>

#include "game/world/FixedItem.h"
#include "game/world/StateLook.h"

namespace GAME {

// Marks where a player died. The game engine creates and lists it; it dissolves once it is no longer listed, or when
// its owner has recovered the lost experience.
class FixedItemGravestone : public FixedItem {
    GAME_CLASS(FixedItemGravestone)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return GetOwner() != 0; }
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    void RequestToUse(unsigned characterId) override;

protected:
    void CreatePathObstacle() override {}  // none: it may stand in a doorway

private:
    void PlayAnim(bool closing);
    void StartRemoving();

    StateLook m_closeLook, m_openLook;
    std::string m_graveEffect;
    int m_dissolveTime = 0;  // ms
    bool m_removing = false;
    int m_removeCountdown = 0;  // ms
};

}  // namespace GAME
