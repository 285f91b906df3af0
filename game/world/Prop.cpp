#include "game/world/Prop.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/Name.h"

namespace GAME {

REGISTER_CLASS(Prop, Actor)

void Prop::Load(const LoadTable& record) {
    Actor::Load(record);
    m_attachPoint = record.GetString("propAttachPoint");
}

void Prop::AttachProp(Actor& holder) {
    holder.Attach(this, Coords::Identity(), Name::Create(m_attachPoint), false, false);
}
void Prop::DetachProp(Actor& holder) { holder.Detach(this); }

}  // namespace GAME
