#pragma once

#include <string>

namespace GAME {

class Actor;
class EffectEntity;

// The effect and the sound attached to an actor in one of its states. They fade away when removed. Either may be
// missing.
class WornLook {
public:
    void PutOn(Actor&, const std::string& effectRecord, const std::string& soundRecord);
    void TakeOff();
    EffectEntity* GetEffect() const;  // null: none

private:
    unsigned m_effectId = 0, m_soundId = 0;
};

// Plays a sound once, attached to the actor. Does nothing for an empty name.
void AttachSoundOnce(Actor&, const std::string& soundRecord);

}  // namespace GAME
