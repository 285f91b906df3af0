#pragma once

#include <string>

#include "engine/objects/Name.h"

namespace GAME {

class Actor;
class EffectEntity;
class WorldCoords;

// One particle effect that an actor wears. The actor owns it; when it goes, the effect may stay behind and fade out.
class SpecialFX {
public:
    virtual ~SpecialFX() = default;
    // Attached, switched off.
    virtual void LoadFX(const std::string& record, Actor* owner, const Name& attachPoint = Name::noName);
    virtual void StartFx();
    virtual void StopFx();
    virtual void ReleaseFx(const WorldCoords&);  // leaves it to the world there, unless it never started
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
