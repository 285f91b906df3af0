/*
 * Carries out the skills of fixed items in two steps that are joined only by a list of object ids.
 * GetTargets fills the list without changing any target, and ProcessTargetResults then plays the
 * activation signal and applies the skill to the ids it is given. For a buff the ids are those of
 * existing characters; for a spawned monster the id is reserved first and the monster is created
 * under it later. AssignParent must come before either step, because the place of the signals and
 * the centre of the search are taken from the parent.
 */
#include "game/world/FixedItemSkill.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/world/FixedItem.h"

namespace GAME {

REGISTER_CLASS(FixedItemSkill, Object)
REGISTER_CLASS(FixedItemSkill_Buff, FixedItemSkill)
REGISTER_CLASS(FixedItemSkill_SpawnMonster, FixedItemSkill)

void FixedItemSkill::Load(const LoadTable& record) {
    Object::Load(record);
    m_warning.sound.SetRecord(record.GetString("skillWarningSound"));
    m_warning.fxPakName = record.GetString("skillWarningFxPak");
    m_activation.sound.SetRecord(record.GetString("skillActivateSound"));
    m_activation.fxPakName = record.GetString("skillActivateFxPak");
}

void FixedItemSkill::PreLoad() {
    m_warning.sound.PreLoad();
    m_activation.sound.PreLoad();
}

void FixedItemSkill::Show(Signal& signal) const {
    // The rotation is cleared on a copy, so a turned item doesn't turn its effect and keeps its
    // own orientation.
    WorldCoords place = m_parent->GetCoords();
    place.ClearRotation();
    FxPak::Play(signal.fxPakName, place);
    signal.sound.Play(place);
}

// The plain skill affects nobody, so its results are just the sound and the effect.
void FixedItemSkill::ProcessTargetResults(unsigned, const std::vector<unsigned>&) { PlayActiveFx(); }

// --- Buffs ----------------------------------------------------------------------------------------------------------

void FixedItemSkill_Buff::Load(const LoadTable& record) {
    FixedItemSkill::Load(record);
    m_buffSkillName = record.GetString("buffSkillName");
    m_targetRadius = record.GetFloat("targetRadius");
    m_activeDuration = SecondsToMs(record.GetFloat("skillActiveDuration"));
    // A duration of 0 is replaced by one second, while 8 seconds in the record simply become 8000
    // ms.
    if (m_activeDuration == 0) m_activeDuration = 1000;
}

void FixedItemSkill_Buff::GetTargets(unsigned userId, std::vector<unsigned>& out) const {
    // Without a radius the user's id is passed on unchecked; ProcessTargetResults skips it if no
    // such character is found. With a radius the search is centred on the item, not on the user,
    // whose faction only decides who is a friend. If the user no longer exists, nobody is added.
    if (m_targetRadius <= 0) {
        out.push_back(userId);
    } else if (const auto* user = ObjectManager::GetObject<Character>(userId)) {
        gGameEngine->GetTargetsInRadius(user->GetFactionPack(), GetParent().GetCoords(), m_targetRadius, out, 0,
                                        /*friends=*/true, /*includeHiding=*/false);
    }
}

void FixedItemSkill_Buff::ProcessTargetResults(unsigned, const std::vector<unsigned>& targets) {
    // The signal is played once for the whole use, even if the list of targets is empty.
    PlayActiveFx();
    for (const unsigned id : targets) {
        auto* target = ObjectManager::GetObject<Character>(id);
        SkillServicesBase* services = target ? target->GetSkillManager().GetSkillServices() : nullptr;
        if (!services) continue;  // another machine controls it
        const SkillBuffTransfer buff{.buffName = m_buffSkillName,
                                     .level = 1,
                                     .timeToLive = m_activeDuration,
                                     .casterId = GetParent().GetObjectId(),
                                     .aura = false,  // an aura wouldn't show its remaining time
                                     .seed = gGameEngine->GetRandomGen().GenerateSeed()};
        services->CreateUpdateSkillBuff(buff, {}, {});
    }
}

// --- Monsters -------------------------------------------------------------------------------------------------------

void FixedItemSkill_SpawnMonster::Load(const LoadTable& record) {
    FixedItemSkill::Load(record);
    m_monsterName = record.GetString("monsterName");
    m_timeToLive = SecondsToMs(record.GetFloat("timeToLive"));
}

void FixedItemSkill_SpawnMonster::GetTargets(unsigned, std::vector<unsigned>& out) const {
    // Only an id is drawn here; the monster is created under it in ProcessTargetResults. Without a
    // monster name the list stays empty, and the skill just plays its signal.
    if (!m_monsterName.empty()) out.push_back(ObjectManager::CreateObjectID());
}

void FixedItemSkill_SpawnMonster::ProcessTargetResults(unsigned userId, const std::vector<unsigned>& targets) {
    PlayActiveFx();
    // This check comes after the signal, so clients still see and hear the activation.
    if (gEngine->IsNetworkClient()) return;  // the server sends the monster, with its equipment
    for (const unsigned id : targets) {
        auto* monster = ObjectManager::CreateObjectFromFile<Monster>(m_monsterName, id);
        if (!monster) continue;
        // A monster that finds no place in the world is destroyed here, since nothing else holds
        // it.
        if (!gEngine->GetWorld()->AddEntity(monster, GetParent().GetCoords(), true)) {
            ObjectManager::DestroyObject(monster);
            continue;
        }
        auto* mind = monster->GetControllerAs<ControllerMonster>();
        // A monster without this kind of controller stays in the world, but gets neither a
        // lifetime nor the user as its enemy.
        if (!mind) continue;
        if (m_timeToLive > 0) mind->SetLifetime(m_timeToLive);
        mind->SetMostHatedEnemy(userId);
    }
}

}  // namespace GAME
