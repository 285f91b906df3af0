#pragma once

#include "engine/world/Entity.h"

namespace GAME {

// Base of the effects that play on or beside something.
class Fx : public Entity {
    GAME_CLASS(Fx)

public:
    void Load(const LoadTable&) override;
    void AnimationCallback(int channel, const Name& event) override;
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;  // in the editor
    void UpdateBoundingBox() override {}  // no extent; subclasses with one override this

    virtual void SetParent(Entity*);  // takes its position from that entity; null: none
    virtual void LoadResources() {}
    virtual void Start() {}
    virtual void Stop() {}
    virtual void AddToWorld(const Coords&) {}
    virtual Coords GetMyRegionCoords() const { return GetMyWorldCoords().GetRegionCoords(); }
    virtual WorldCoords GetMyWorldCoords() const;
    virtual bool IsComplete() const { return m_isComplete; }

protected:
    bool m_isComplete = false;

private:
    unsigned m_followedId = 0;
    float m_disturbanceRadius = 0;  // metres within which grass bends
};

}  // namespace GAME
