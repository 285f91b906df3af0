#include "game/monsters/Monster.h"

#include "engine/data/LoadTable.h"
#include "game/core/GameEngine.h"

namespace GAME {

REGISTER_CLASS(Monster, Character)
REGISTER_CLASS(Pet, Monster)

void Monster::Load(const LoadTable& record) {
    Character::Load(record);
    m_classification = GameEngine::ResolveMonsterClassificationEnum(record.GetString("monsterClassification"));
}

}  // namespace GAME
