#pragma once

#include <string>

#include "engine/world/Entity.h"

namespace GAME {

// An animated mesh that is worn or stands for a moment as an effect. Whoever made it attaches, starts and stops it.
class FxMesh : public Entity {
    GAME_CLASS(FxMesh)
public:
    void Load(const LoadTable&) override;
    void Start() { m_isActive = true; }
    void Stop() { m_isActive = false; }
    bool IsActive() const { return m_isActive; }
    const std::string& GetAttachPoint() const { return m_attachPoint; }

private:
    std::string m_attachPoint;
    bool m_isActive = false;
};

}  // namespace GAME
