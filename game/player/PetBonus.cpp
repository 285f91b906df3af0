#include "game/player/PetBonus.h"

#include "engine/data/Text.h"

namespace GAME {

void PetBonus::Load(const std::string& recordName, unsigned seed, float scale) {
    m_recordName = recordName;
    m_seed = seed;
    m_scale = scale;
}

bool PetBonus::IsFor(const std::vector<std::string>& petTypes) const {
    return m_petTypeNames.empty() || PathListsIntersect(m_petTypeNames, petTypes);
}

void PetBonus::Install(Character&, unsigned) {}
void PetBonus::GetUIDisplayText(GameTextClass, std::vector<GameTextLine>&, unsigned, bool, bool) const {}
void PetBonus::GetUINextDisplayText(std::vector<GameTextLine>&, unsigned, unsigned) const {}

}  // namespace GAME
