#include "game/monsters/Monster.h"

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterProfile.h"
#include "game/character/DeathHandlers.h"
#include "game/core/GameEngine.h"
#include "game/monsters/ControllerMonster.h"

namespace GAME {

REGISTER_CLASS(Monster, Character)
REGISTER_CLASS(Pet, Monster)
REGISTER_CLASS(PetPlayerScaling, Pet)

void Monster::Load(const LoadTable& record) {
    Character::Load(record);
    const std::string& bones = GetProfile().bones;
    if (!bones.empty()) GetDeathHandlers().Add(std::make_unique<SpawnMyBonesDeathHandler>(bones));
    m_classification = GameEngine::ResolveMonsterClassificationEnum(record.GetString("monsterClassification"));
}

// The body stays with a controller that decides nothing.
ControllerMonster* Monster::Lobotomize() {
    auto* mind = ObjectManager::GetObject<ControllerMonster>(GetControllerId());
    if (!mind) return nullptr;
    constexpr char kStub[] = "records/controllers/player/charactercontrollerstub.dbr";
    const auto* stub = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(kStub);
    SetControllerId(stub ? stub->GetObjectId() : 0);
    return mind;
}

}  // namespace GAME
