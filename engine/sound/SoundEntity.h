#pragma once

#include <string>

#include "engine/effects/UnattendedEntity.h"

namespace GAME {

// A sound that plays where this entity is attached. Made by class name; it needs no record.
class SoundEntity : public UnattendedEntity {
    GAME_CLASS(SoundEntity)

public:
    void SetSoundPak(const std::string& record) { m_record = record; }
    void StartPlaying(bool loop);  // from its next update on
    void StopPlaying(int fadeMs);
    void MakeSelfDeletingChild() { m_removesItself = true; }  // removes itself once silent; may be called before Attach

    void OnDestroy() override;
    void UpdateSelf(int elapsedMs) override;

private:
    std::string m_record;
    unsigned m_voice = 0;
    bool m_isWaiting = false;  // plays from the next update, when its position is known
    bool m_loops = false;
    bool m_removesItself = false;
};

}  // namespace GAME
