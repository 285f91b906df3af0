/*
 * Loads a clip, a sound and the name of an attachment point for an actor, hangs the actor on a
 * holder at that point, and starts both there.
 */
#include "game/world/Prop.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/Name.h"

namespace GAME {

REGISTER_CLASS(Prop, Actor)

void Prop::Load(const LoadTable& record) {
    Actor::Load(record);
    m_animation.Load(record.GetString("propAnimation"), record.GetFloat("propAnimationSpeed"));
    m_sound.SetRecord(record.GetString("animationSound"));
    m_attachPoint = record.GetString("propAttachPoint");
}

bool Prop::PreLoad(bool wait) {
    if (!Actor::PreLoad(wait)) return false;
    m_sound.PreLoad();
    // The result isn't looked at, so true says only that the Actor part is ready. AttachProp asks
    // the animation itself before it plays it.
    m_animation.PreLoad(wait);
    return true;
}

void Prop::AttachProp(Actor& holder) {
    holder.Attach(this, Coords::Identity(), Name::Create(m_attachPoint), /*keepScale=*/false, /*upright=*/false);
    if (m_animation.IsLoaded()) m_animation.Play(*this, Name::noName, 1, /*loop=*/true, 0);
    m_sound.Play(holder.GetCoords());
}

void Prop::DetachProp(Actor& holder) { holder.Detach(this); }

}  // namespace GAME
