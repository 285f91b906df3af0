#pragma once

#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/player/controller/ControllerAI.h"

namespace GAME {

// Does what the one who plays asks for.
class ControllerPlayer : public ControllerAI {
    GAME_CLASS(ControllerPlayer)
public:
    ControllerPlayer();
    void PostParentAttached() override;
    void Update(int elapsedMs) override;

    virtual bool UseItem(unsigned itemId, ItemSource, bool destroy);  // as the present state allows

    PlayerInventoryCtrl& GetInventoryCtrl() { return m_inventory; }
    const PlayerInventoryCtrl& GetInventoryCtrl() const { return m_inventory; }

    // Each finds a place for an item that the player carries already. False: there is none.
    bool GiveItemToPlayer(unsigned itemId);
    bool GiveArtifactToPlayer(unsigned itemId);
    bool GiveRecoveredItemToPlayer(unsigned itemId);
    bool GiveDismantledItemToPlayer(unsigned itemId);
    bool GiveDismantledBonusItemToPlayer(unsigned itemId);
    bool GiveTinkeredItemToPlayer(unsigned itemId);

    void ClearTarget() { SetTarget(0); }

    // The next attack waits that long, because a move has cut the last one short.
    void SetAttackDelay(int ms) { m_attackDelayMs = ms; }
    int GetAttackDelay() const { return m_attackDelayMs; }

private:
    PlayerInventoryCtrl m_inventory;
    int m_attackDelayMs = 0;
};

}  // namespace GAME
