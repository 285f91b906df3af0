/*
 * Groups NPCs into herds by record name and swaps their controllers for herd controllers. The
 * registry finds or creates a herd by name; the herd stores only object ids and looks the NPCs up
 * when it needs them, so an id may outlive its NPC.
 */
#include "game/monsters/npc/Herds.h"

#include <algorithm>

#include "engine/graphics/AnimationEvents.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

REGISTER_CLASS(ControllerNpcHerdAnimal, ControllerAI)
REGISTER_CLASS(ControllerNpcHerder, ControllerAI)

// An NPC can enter the world more than once, and is then added again: it keeps its place in the list. When its level is
// loaded anew, it is a new NPC.
void NpcHerd::AddMember(unsigned npcId) {
    if (std::ranges::find(m_members, npcId) == m_members.end()) m_members.push_back(npcId);
    Npc* npc = ObjectManager::GetObject<Npc>(npcId);
    // If the members are A (destroyed), B and C, then B counts as the first: it keeps its
    // controller and C gets the herd one. When npc exists, its own id is in the list, so the
    // search can't end at end() and *first is valid.
    const auto first = std::ranges::find_if(m_members, [](unsigned id) { return ObjectManager::GetObject<Npc>(id); });
    if (npc && *first != npcId) npc->SetController("records/controllers/npc/npcherdanimalcontroller.dbr");
}

void NpcHerd::SetHerder(unsigned npcId) {
    Npc* npc = ObjectManager::GetObject<Npc>(npcId);
    if (!npc) return;
    npc->SetController("records/controllers/npc/npcherdercontroller.dbr");
    auto* controller = npc->GetControllerAs<ControllerNpcHerder>();
    // SetController does nothing in the editor, so the controller may be of another type.
    if (controller) controller->SetHerdName(m_name);
    m_herderId = npcId;
}

NpcHerdRegistry* NpcHerdRegistry::Get() {
    static NpcHerdRegistry s_registry;
    return &s_registry;
}

NpcHerd& NpcHerdRegistry::GetHerd(const std::string& name) {
    const auto found = std::ranges::find(m_herds, name, &NpcHerd::GetName);
    // A deque keeps references to its elements valid when it grows at the end, so a herd returned
    // earlier stays usable.
    return found != m_herds.end() ? *found : m_herds.emplace_back(name);
}

void ControllerNpcHerdAnimal::RegisterStates() { AddState("FollowHerd", new ControllerNpcAnimalStateFollowHerd(this)); }

void ControllerNpcHerdAnimal::RegisterTemporaryStates() {
    AddTemporaryState("Wiggle", new ControllerNpcAnimalStateWiggle(this));
}

void ControllerNpcHerder::RegisterStates() { AddState("DirectHerd", new ControllerNpcStateDirectHerd(this)); }

void ControllerNpcAnimalStateWiggle::HandleEvent(const Name& event) {
    if (event == kAnimationEnd) SetDone(true);
}

}  // namespace GAME
