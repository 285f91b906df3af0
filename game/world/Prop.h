#pragma once

#include <string>

#include "engine/world/Actor.h"
#include "game/character/AnimationSet.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

// A purely visual object, such as what a character takes into its hand for a skill.
class Prop : public Actor {
    GAME_CLASS(Prop)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;

    virtual void AttachProp(Actor& holder);                              // starts its animation and its sound
    virtual void DetachProp(Actor& holder);                              // leaves animation and sound running
    const std::string& GetAttachPoint() const { return m_attachPoint; }  // on the holder

private:
    InterfaceSound m_sound;
    AnimationSingle m_animation;
    std::string m_attachPoint;
};

}  // namespace GAME
