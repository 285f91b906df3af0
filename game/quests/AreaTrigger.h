#pragma once

#include <string>
#include <vector>

#include "engine/core/Containers.h"
#include "engine/world/Entity.h"
#include "game/quests/HookPacks.h"

namespace GAME {

enum class AreaTriggerState : int { Disabled = 0, Armed = 1, Triggered = 2, Resetting = 3 };
enum class AreaTriggerTarget : int { AnyEntity = 0, Players = 1, LocalPlayer = 2 };

// An invisible volume that tells scripts which entities enter, stay and leave. With a negative reset period every
// entity that enters counts. Otherwise only the first does, until all have left; then the trigger is removed (period
// 0), or waits for the period and starts again.
class AreaTrigger : public Entity {
    GAME_CLASS(AreaTrigger)
public:
    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;
    void UpdateSelf(int elapsedMs) override;
    bool ShouldSaveState() const override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;

    AreaTriggerState GetState() const { return m_state; }

protected:
    virtual void CollectCandidates(AreaTriggerTarget, std::vector<Entity*>& /*out*/) {}  // entities in its shape
    virtual bool ShouldTrigger(Object*);  // asks the script whether the object may trigger it
    virtual void RenderDebug() {}

    // The candidates for the shape: entities within the radius, and players wherever they are.
    void CollectNear(AreaTriggerTarget, float radius, std::vector<Entity*>& out) const;

private:
    void Watch();
    bool LetIn(unsigned id, bool& isOpen);  // a singular trigger closes behind the first who sets it off
    std::vector<unsigned> FindCandidates();
    bool IsDetectable(const Entity&) const;
    void Rest();  // called when all have left

    AreaTriggerState m_state = AreaTriggerState::Disabled;
    AreaTriggerTarget m_detects = AreaTriggerTarget::LocalPlayer;
    bool m_isSingular = false;                   // only one entity enters at a time, picked at random
    int m_resetPeriod = 0;                       // ms
    int m_timer = 0;                             // ms, while resetting
    mem::vector<std::string> m_detectableNames;  // records; none: all
    std::vector<unsigned> m_inside;              // ids, as of the last update
    AreaTriggerHookPack m_hooks;
};

class BoxTrigger final : public AreaTrigger {
    GAME_CLASS(BoxTrigger)
public:
    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;

protected:
    void CollectCandidates(AreaTriggerTarget, std::vector<Entity*>& out) override;
    void RenderDebug() override;

private:
    Vec3 m_extents;  // half sizes along its own axes
};

class PointTrigger final : public AreaTrigger {
    GAME_CLASS(PointTrigger)
public:
    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;

protected:
    void CollectCandidates(AreaTriggerTarget, std::vector<Entity*>& out) override;
    void RenderDebug() override;

private:
    float m_radius = 0;
};

}  // namespace GAME
