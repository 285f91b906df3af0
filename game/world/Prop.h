#pragma once

#include <string>

#include "engine/world/Actor.h"

namespace GAME {

// A thing that is only there to be seen, such as what a character takes into its hand for a skill.
class Prop : public Actor {
    GAME_CLASS(Prop)
public:
    void Load(const LoadTable&) override;

    virtual void AttachProp(Actor& holder);
    virtual void DetachProp(Actor& holder);
    const std::string& GetAttachPoint() const { return m_attachPoint; }  // of the holder

private:
    std::string m_attachPoint;
};

}  // namespace GAME
