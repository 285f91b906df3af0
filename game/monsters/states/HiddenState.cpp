/*
 * Each update of the ambush looks for the closest foe until one is near enough. Its id in
 * m_targetId then stops the search while the spawn animation plays, and the end of that clip
 * starts the pursuit. The popped-out flag is kept on the monster, not in the state, so a later
 * Begin sends it to Idle or Return instead of hiding it again.
 */
#include "game/monsters/states/HiddenState.h"

#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/monsters/MonsterControllers.h"

namespace GAME {

void ControllerMonsterStateHidden::Begin(Monster& monster) {
    if (monster.GetPoppedOut()) return SetState(HasStrayed(monster) ? "Return" : "Idle");
    m_targetId = 0;
    LongIdle();
}

// Enemies beyond the view distance from the monster's spawn point are ignored.
void ControllerMonsterStateHidden::Update(Monster& monster, int) {
    if (m_targetId != 0) return;
    const float appearDistance = GetController()->GetAppearDistance();
    std::vector<Character*> foes;
    GetEntitiesInSphere(foes, monster.GetRegion(), {monster.GetCoords().GetRegionPosition(), appearDistance});
    std::erase_if(foes, [&](const Character* character) {
        return World::GetDistance(monster.GetSpawnPoint(), character->GetCoords()) > GetViewDistance() ||
               !gGameEngine->GetFactionManager()->IsFoe(&monster, character, false);
    });
    const Character* closest = GetController()->FindClosest(foes);
    // The limit itself is excluded: with an appear distance of 10, a foe at 10 is ignored and one
    // at 9.9 springs the ambush.
    if (!closest || World::GetDistance(monster.GetCoords(), closest->GetCoords()) >= appearDistance) return;
    m_targetId = closest->GetObjectId();
    PopOut(monster);
}

void ControllerMonsterStateHidden::PopOut(Monster& monster) {
    Play(AnimationSet_Type::Spawn);
    monster.SetPoppedOut(true);
    FadeInFromAmbush(monster);
}

void FadeInFromAmbush(Monster& monster) {
    // A time of 0 means no fade; 1500 ms become 1.5 seconds below.
    if (monster.GetAmbushDissolveTime() == 0) return;
    const float seconds = static_cast<float>(monster.GetAmbushDissolveTime()) / 1000;
    const auto appear = [&](Actor& actor) {
        actor.GetMeshInstance()->BeginUnDissolve(0, 0, 0, seconds, monster.GetAmbushDissolveTexture(), true);
    };
    appear(monster);
    for (const unsigned itemId : monster.GetAttachedItems()) {
        if (auto* item = ObjectManager::GetObject<Actor>(itemId)) appear(*item);
    }
}

void ControllerMonsterStateHidden::ClipEnded(Monster&) {
    constexpr float kAnger = 100;
    // Without a target the clip that ended belongs to the waiting, not to the appearance.
    if (m_targetId == 0) return;
    GetController()->TauntMe(kAnger, m_targetId);
    Pursue(m_targetId);
}

// A monster that has left its ambush for any reason doesn't hide again when its level is next entered.
void ControllerMonsterStateHidden::End(Monster& monster) {
    // Being put aside doesn't count as leaving, so the flag then stays as it was.
    if (!m_controller.IsPuttingStateAside()) monster.SetPoppedOut(true);
}

}  // namespace GAME
