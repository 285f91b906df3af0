#include "game/player/PetBonus.h"

#include "engine/data/Text.h"
#include "game/character/Character.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"

namespace GAME {

void PetBonus::Load(const std::string& recordName, unsigned seed, float scale) {
    m_recordName = recordName;
    m_seed = seed;
    m_scale = scale;
}

bool PetBonus::IsFor(const std::vector<std::string>& petTypes) const {
    return m_petTypeNames.empty() || PathListsIntersect(m_petTypeNames, petTypes);
}

void PetBonus::Install(Character& master, unsigned level) const {
    if (master.IsControllingCharacter())
        gGameEngine->InstallPetBonus(master.GetObjectId(), m_recordName, m_seed, m_scale, level);
}

void PetBonus::Uninstall(Character& master, unsigned level) const {
    if (master.IsControllingCharacter())
        gGameEngine->UninstallPetBonus(master.GetObjectId(), m_recordName, m_seed, m_scale, level);
}

void PetBonus::GetUIDisplayText(GameTextClass, std::vector<GameTextLine>&, unsigned, bool, bool) const {}
void PetBonus::GetUINextDisplayText(std::vector<GameTextLine>&, unsigned, unsigned) const {}

}  // namespace GAME
