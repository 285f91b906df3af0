/*
 * Hands the command's pet, skill and controller data to the acting character; without that
 * character it does nothing.
 */
#include "game/network/SkillCommands.h"

#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"

namespace GAME {

void AttachPetAutocastConfigCmd::Execute() {
    if (Character* owner = ObjectManager::GetObject<Character>(GetActorId()))
        owner->AttachPetAutocast(m_petId, m_skillLevel, m_skillReference, m_controller);
}

}  // namespace GAME
