#pragma once

#include <string>

#include "game/world/WornLook.h"
#include "game/world/places/BindingInteractable.h"

namespace GAME {

// A travel gate. It lights up when the local player first comes near, and a click on it has the host open its travel
// window. Only its lock is saved with the level: each player stores which gates they have lit.
class StaticTeleporter : public BindingInteractable {
    GAME_CLASS(StaticTeleporter)
public:
    void Load(const LoadTable&) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void OnDestroy() override;
    void UpdateBoundingBox() override;
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;
    void InitialUpdate() override;
    bool IsStatic() const override { return false; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return !m_isLocked; }
    void RequestToUse(unsigned playerId) override;
    WorldVec3 GetMoveToPoint(unsigned) const override { return GetPlaceOnFloor(); }
    bool BindToCharacter(Character*) override;
    bool IsBindingEnabled() const override;

    bool IsActiveForMainPlayer() const;
    void SetActive(bool active, bool force);  // `force` reapplies the look even if the state is unchanged
    void StopEffects() { m_wornLook.TakeOff(); }
    void SetLocked(bool);  // a locked gate keeps its state, but looks locked and can neither be lit nor used

private:
    enum class State { NotShown = 0, Dormant = 1, Active = 2 };
    struct Look {
        std::string effect, sound;
    };

    State m_state = State::NotShown;
    bool m_isLocked = false;
    float m_radius = 5;  // metres; half the side of the box that a click hits
    Look m_activeLook, m_dormantLook, m_lockedLook;
    WornLook m_wornLook;
};

}  // namespace GAME
