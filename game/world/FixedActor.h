#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A placed thing that characters walk up to and use.
class FixedActor : public Actor {
    GAME_CLASS(FixedActor)
public:
    static constexpr float kDefaultUsableRange = 1.0f;

    void Load(const LoadTable&) override;

    virtual bool IsOfInterest() const { return false; }  // whether it offers something now
    virtual void RequestToUse(unsigned /*characterId*/) {}
    virtual WorldVec3 GetMoveToPoint(unsigned /*characterId*/) const { return GetCoords(); }  // from which it is used

    float GetUsableRange(float extra) const { return GetRadius() + m_usableRange + extra; }

protected:
    WorldVec3 GetPlaceOnFloor() const;       // below or above it
    bool IsAtFront(const WorldVec3&) const;  // exactly beside it is not
    bool IsEntityAtFront(const Entity* entity) const { return IsAtFront(entity->GetCoords()); }
    // Its name; for whoever doesn't just point at it, also the reason why it is locked.
    static std::wstring Describe(const std::string& nameTag, bool highlight, const wchar_t* separator,
                                 const std::string& lockedTag);

private:
    float m_usableRange = kDefaultUsableRange;
};

}  // namespace GAME
