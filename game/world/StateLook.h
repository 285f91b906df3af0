#pragma once

#include <string>

#include "game/character/AnimationSet.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

// The animation, sound and effect with which a fixed actor enters one of its states. Any of them may be missing.
class StateLook {
public:
    // From the keys that begin with the state's name, such as "openAnimation", "openSound" and "openFxPakName".
    void Load(const LoadTable&, const std::string& state);
    void PreLoad(bool wait);

    bool HasClip() const { return m_clip.IsLoaded(); }
    bool HasEvent(const Name& event) const { return m_clip.HasEvent(event); }  // in its animation
    bool PlayClip(Actor&, bool loop = false);  // false: there is no animation
    void PoseAtEnd(Actor& actor) { m_clip.PoseAtEnd(actor); }
    void PlaySound(const Actor&);
    void ShowEffect(const Actor&) const;

private:
    AnimationSingle m_clip;
    InterfaceSound m_sound;
    std::string m_fxPakName;
};

}  // namespace GAME
