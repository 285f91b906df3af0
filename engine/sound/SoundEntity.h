#pragma once

#include <string>

#include "engine/world/Entity.h"

namespace GAME {

// A sound that plays where this entity is attached. Made by class name; it needs no record.
class SoundEntity : public Entity {
    GAME_CLASS(SoundEntity)

public:
    void SetSoundPak(const std::string& record);
    void StartPlaying(bool loop);  // from its next update on
    void StopPlaying(int fadeMs);
    void MakeSelfDeletingChild() { m_removesItself = true; }  // removes itself once silent; also before Attach

    void OnAddToWorld() override;
    void OnRemoveFromLevel(Level*) override;
    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;

private:
    std::string m_record;
    unsigned m_voice = 0;
    bool m_startsPlaying = false, m_loops = false;
    bool m_removesItself = false;
};

}  // namespace GAME
