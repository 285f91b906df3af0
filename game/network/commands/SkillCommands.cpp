/*
 * Applies skill commands to the character named by the actor id, and does nothing if it isn't
 * here. The reference number must stay the first argument of a command that OfSkill wraps, because
 * OfSkill overwrites that element just before Execute reads it.
 */
#include "game/network/commands/SkillCommands.h"

#include <algorithm>

#include "engine/objects/Name.h"
#include "game/skills/attacks/Skill_WPAttack.h"

namespace GAME {

void PoolOfHitConfigCmd::Execute() {
    const auto [strikeReference, poolReference] = m_arguments;
    const auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    // The number means something only within this character's skill manager, so it is turned into
    // an object id there first.
    const unsigned strikeId = character->GetSkillManager().GetSkillIdFromReference(strikeReference);
    if (auto* strike = ObjectManager::GetObject<Skill_WPAttack>(strikeId)) strike->SetPoolOfNextHit(poolReference);
}

void SpawnObjectConfigCmd::Execute() {
    auto* character = ObjectManager::GetObject<Character>(GetActorId());
    if (!character) return;
    // Copied, not bound by reference, because the lists are cut below and the command's own
    // arguments must stay as they are.
    auto [reference, rightWeaponId, leftWeaponId, origin, targetId, places, ids, seed] = m_arguments;
    // Places and ids are paired by index, so the surplus of the longer list is dropped: 5 places
    // and 3 ids spawn 3 objects.
    const size_t numPairs = std::min(places.size(), ids.size());
    places.resize(numPairs);
    ids.resize(numPairs);
    character->SkillSpawnObject(reference, rightWeaponId, leftWeaponId, origin, targetId, places, ids, seed);
}

// The skill id is unused, so 0 is passed for it.
CreateRemoveSkillBuffConfigCmd::CreateRemoveSkillBuffConfigCmd(unsigned characterId, const SkillBuffTransfer& buff,
                                                               bool networked)
    : PackedCommand(characterId, 0, buff) {
    SetNetworked(networked);
}

// Gathers the loose values into one SkillBuffTransfer. The initializers have to follow the order
// of its fields, which is why aura comes after parentSkillName here but before it in the
// parameters.
CreateRemoveSkillBuffConfigCmd::CreateRemoveSkillBuffConfigCmd(
    unsigned characterId, unsigned skillId, const std::string& skillName, unsigned level, unsigned devotionLevel,
    const std::string& modifierName1, unsigned modifierLevel1, const std::string& modifierName2,
    unsigned modifierLevel2, const std::string& modifierName3, unsigned modifierLevel3, int timeToLive,
    unsigned casterId, bool aura, const std::string& parentSkillName, unsigned seed, bool networked)
    : PackedCommand(characterId, skillId,
                    {.buffName = skillName,
                     .level = level,
                     .devotionLevel = devotionLevel,
                     .modifiers = {{modifierName1, modifierLevel1},
                                   {modifierName2, modifierLevel2},
                                   {modifierName3, modifierLevel3}},
                     .timeToLive = timeToLive,
                     .casterId = casterId,
                     .parentSkillName = parentSkillName,
                     .aura = aura,
                     .seed = seed}) {
    SetNetworked(networked);
}

void CreateRemoveSkillBuffConfigCmd::Execute() {
    // Fetching by type works because the tuple holds just one SkillBuffTransfer.
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId()))
        character->CreateRemoveSkillBuff(std::get<SkillBuffTransfer>(m_arguments));
}

void ActivateSkillConfigCmd::Execute() {
    const auto& [reference, targetId, target, callbackPoint] = m_arguments;
    // The callback point travels as text and becomes a Name on the machine that runs the command.
    if (auto* character = ObjectManager::GetObject<Character>(GetActorId()))
        character->ActivateSkill(reference, Name::Create(callbackPoint), targetId, target);
}

}  // namespace GAME
