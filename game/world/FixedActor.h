#pragma once

#include "engine/world/Actor.h"

namespace GAME {

// A placed object that characters walk up to and use.
class FixedActor : public Actor {
    GAME_CLASS(FixedActor)
public:
    static constexpr float kDefaultUsableRange = 1.0f;

    void Load(const LoadTable&) override;

    virtual bool IsOfInterest() const { return false; }  // true if it can be used now
    virtual void RequestToUse(unsigned /*characterId*/) {}
    virtual bool IsClosedByUse() const { return false; }  // true for an open door or lever
    // Where a character stands to use the actor.
    virtual WorldVec3 GetMoveToPoint(unsigned /*characterId*/) const { return GetCoords(); }

    float GetUsableRange(float extra) const { return GetRadius() + m_usableRange + extra; }
    // Whether the user is close enough to use the actor. A metre more is allowed, because something may have blocked
    // the user's last step.
    bool IsNearEnough(const Actor& user) const;

protected:
    WorldVec3 GetPlaceOnFloor() const;       // the floor point below or above it
    bool IsAtFront(const WorldVec3&) const;  // false for a position exactly beside it
    bool IsEntityAtFront(const Entity* entity) const { return IsAtFront(entity->GetCoords()); }
    // The localized name: coloured if `highlight` is set, otherwise followed by the text of `lockedTag`, if any.
    static std::wstring Describe(const std::string& nameTag, bool highlight, const wchar_t* separator,
                                 const std::string& lockedTag);

private:
    float m_usableRange = kDefaultUsableRange;
};

}  // namespace GAME
