#pragma once

#include <string>

namespace GAME {

class Actor;
class EffectEntity;

// The effect and the sound that an actor wears in one of its states. They fade away when it takes them off. Either may
// be missing.
class WornLook {
public:
    void PutOn(Actor&, const std::string& effectRecord, const std::string& soundRecord);
    void TakeOff();
    EffectEntity* GetEffect() const;  // null: none

private:
    unsigned m_effectId = 0, m_soundId = 0;
};

// Sounds once where the actor is, and goes with it. Nothing for an empty name.
void AttachSoundOnce(Actor&, const std::string& soundRecord);

}  // namespace GAME
