#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "game/character/controller/Controller.h"

namespace GAME {

class Character;
class CharacterAction;
class Footprint;
class Name;
enum class CharacterActionPermission;
struct CollisionData;
struct ProjectileInfo;

// The lowest layer that knows characters, and the only means of making them act: it decides whether an action may start
// at once, waits or is refused, and gives it to the character's action handler. The character updates it in every frame
// and tells it what happens.
class ControllerBaseCharacter : public Controller {
    GAME_CLASS(ControllerBaseCharacter)
public:
    ControllerBaseCharacter();
    ~ControllerBaseCharacter() override;
    void Load(const LoadTable&) override {}

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual void InitialUpdate();  // at the beginning of the first update
    virtual void Update(int elapsedMs);
    virtual void DebugRender();
    virtual void TriggerFired() {}
    virtual void HandleEvent(const Name& /*animationEvent*/) {}
    virtual void SetTarget(unsigned targetId) { m_targetId = targetId; }
    virtual unsigned GetTarget() const { return m_targetId; }
    virtual void RespawnMe();
    virtual void LowHealth() {}
    virtual void EndOfPathReached() {}
    virtual void PathFailed() {}
    virtual void LostSlot() {}
    virtual void PickupItem(unsigned /*itemId*/) {}
    virtual void Teleport(const WorldCoords&) {}
    virtual void ProjectileNotification(unsigned /*projectileId*/) {}
    virtual void ProjectileCollisionCallback(const ProjectileInfo&, const CollisionData&) {}
    virtual WorldVec3 GetClosestMovePoint(const WorldVec3& place) const { return place; }
    virtual void CharacterHandlerUpdate(int elapsedMs);  // starts the action that is due
    virtual CharacterActionPermission CheckAction(CharacterAction*);

    // Both take ownership. The second one doesn't tell other machines.
    void HandleAction(CharacterAction*);
    void LocalHandleAction(CharacterAction*);

    // The pending action waits for its character to arrive; the queued action waits for the running one. The setters
    // take ownership and destroy the previous action; the getters remove the action and pass ownership to the caller.
    void SetPendingAction(CharacterAction*);
    CharacterAction* GetPendingAction();
    void SetQueuedAction(CharacterAction*);
    CharacterAction* GetQueuedAction();
    CharacterAction* PeekQueuedAction() const { return m_queuedAction.get(); }
    void GetActionsAsStrings(std::vector<std::string>& out) const;

    virtual void AddToFootprint(Footprint&) const;
    bool WasUpdated() const { return m_wasUpdated; }
    static unsigned FindClosestActor(const WorldVec3& place, const std::vector<unsigned>& ids);  // 0: none

    void PushDebugRenderText(const std::string& line) { m_debugTexts.push_back(line); }  // drawn over the character
    void FlushDebugRender();

protected:
    Character* GetCharacter() const;  // null when it is gone
    void EnsureInitialUpdate();       // for code that needs it earlier in the first update
    // A player's new action is checked against its running action; for other characters only the life state is checked.
    CharacterActionPermission CheckPlayerAction(const Character&, CharacterAction&) const;
    static CharacterActionPermission CheckLifeState(const Character&, const CharacterAction&);

private:
    using OwnedAction = std::unique_ptr<CharacterAction>;

    void Tell(CharacterAction&);  // the other machines
    bool MayRunningActionEnd(Character&) const;
    bool TakesBackMove(const CharacterAction& refused) const;  // a move that waits in the queue
    void Start(Character&, OwnedAction);
    void StartAfterItsMove(Character&, OwnedAction);
    void StartDefaultAction(Character&);

    OwnedAction m_pendingAction, m_queuedAction;
    unsigned m_targetId = 0;
    bool m_isInitialized = false;
    bool m_wasUpdated = false;
    std::vector<std::string> m_debugTexts;
};

}  // namespace GAME
