#pragma once

#include <string>

#include "engine/objects/Name.h"

namespace GAME {

class Actor;
class EffectEntity;
class WorldCoords;

// One particle effect on an actor, which owns it. When the actor is removed, the effect may stay behind and fade out.
class SpecialFX {
public:
    virtual ~SpecialFX() = default;
    // Attaches the effect, switched off.
    virtual void LoadFX(const std::string& record, Actor* owner, const Name& attachPoint = Name::noName);
    virtual void StartFx();
    virtual void StopFx();
    // Hands the effect to the world at that position, unless it never started.
    virtual void ReleaseFx(const WorldCoords&);
    virtual void DeleteFx();

    void PreLoad(bool wait);
    void Reset();
    const std::string& GetName() const { return m_name; }
    EffectEntity* GetEffect() const;  // null: none

private:
    std::string m_name;
    Actor* m_owner = nullptr;
    unsigned m_effectId = 0;
    bool m_hasStarted = false;
};

}  // namespace GAME
