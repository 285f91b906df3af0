#include "game/monsters/Monster.h"

#include "engine/data/LoadTable.h"
#include "game/character/CharacterProfile.h"
#include "game/character/DeathHandlers.h"
#include "game/core/GameEngine.h"

namespace GAME {

REGISTER_CLASS(Monster, Character)
REGISTER_CLASS(Pet, Monster)

void Monster::Load(const LoadTable& record) {
    Character::Load(record);
    const std::string& bones = GetProfile().bones;
    if (!bones.empty()) GetDeathHandlers().Add(std::make_unique<SpawnMyBonesDeathHandler>(bones));
    m_classification = GameEngine::ResolveMonsterClassificationEnum(record.GetString("monsterClassification"));
}

}  // namespace GAME
