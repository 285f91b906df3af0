// The combat rules that are specific to players, and the player's combat sounds.
#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/effects/FxPak.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/commands/SkillCommands.h"
#include "game/player/PetPen.h"
#include "game/player/PlayStats.h"
#include "game/player/PlayerParts.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/scenery/Destructible.h"

namespace GAME {

// --- Dying -----------------------------------------------------------------------------------------------------------

// The death penalty never takes experience below the start of the current level.
unsigned Player::GetExperienceToLose() const {
    const unsigned experience = GetExperiencePoints();
    // The clamp keeps the subtraction below from wrapping round in unsigned arithmetic when the
    // points are under the start of the level. With 1200 points, a level that starts at 1000 and a
    // penalty of 500, the result is 200; with 900 points it is 0.
    const unsigned floor = std::min(GetExperienceControl().GetLastLevelExperience(), experience);
    return std::min(gGameEngine->GetPlayerDeathExperiencePenalty(this, GetAttackerId()), experience - floor);
}

// True only in the gap between the life running out and the announcement of the death.
// CharacterIsDying tests the same flag, so both agree on whether the penalty is still to come.
bool Player::IsAboutToDie() const {
    return GetCurrentLife() <= 0 && GetLifeState() != LifeState::Dead && !IsDyingAnnounced();
}

void Player::CharacterIsDying() {
    // Once the death is announced, a repeated call must neither take experience again nor count
    // another death.
    if (IsDyingAnnounced()) return;
    Character::CharacterIsDying();
    const unsigned penalty = gGameEngine->GetPlayerDeathExperiencePenalty(this, GetAttackerId());
    if (penalty != 0) {
        // Work this out before changing the points, because it reads the current experience. The
        // capped amount is what the game engine records as lost, so it matches what was really
        // taken.
        const unsigned lost = GetExperienceToLose();
        SetExperiencePoints(GetExperiencePoints() - lost);
        gGameEngine->SetLostExperience(GetObjectId(), lost);
        GetPlayStats().LoseExperience(penalty);
    }
    if (IsMainPlayer()) ++gGameEngine->GetTutorialProgress().mainPlayerDeaths;
}

// --- Killing ---------------------------------------------------------------------------------------------------------

// The event names the same killer on every machine, where several may each have struck this player last. Kills by the
// main player's pets count for the main player.
void Player::OnCreatureDeath(const GameEvent_CreatureDeath& event) {
    // This player's own death never counts as a kill here; it is only passed on to the killer, if
    // that character exists on this machine.
    if (event.deadId == GetObjectId()) {
        if (auto* killer = ObjectManager::GetObject<Character>(event.killerId)) killer->OnKilledPlayer(event.deadId);
        return;
    }
    const unsigned mainPlayer = gGameEngine->GetPlayerId();
    const Character* dead = ObjectManager::GetObject<Character>(event.deadId);
    if (!dead || event.deadId == mainPlayer) return;
    // Only the main player's object takes credit for pets. A remote player's replica is credited
    // just for kills that carry its own id, so one pet kill isn't counted for several players.
    const bool isPetKill =
        IsMainPlayer() && gGameEngine->GetFactionManager()->GetPlayerBehind(event.killerId) == mainPlayer;
    if (event.killerId != GetObjectId() && !isPetKill) return;

    // A dead character that isn't a monster adds no kill, but it can still become the greatest one
    // below.
    if (const auto* monster = DynamicCast<Monster>(dead)) {
        GetPlayStats().IncrementKills(monster->GetExperienceReward(GetObjectId(), monster->GetCoords()),
                                      monster->GetPlayStats().GetHitsReceived(), monster->GetClassification());
    }
    NoteGreatestMonster(*dead);
}

void Player::NoteGreatestMonster(const Character& dead) {
    PlayStats& stats = GetPlayStats();
    const float lifeAndMana = dead.GetLifeLimit() + dead.GetManaLimit();
    // Victims are ranked by level times the sum of life and mana limits: level 10 with 600 gives
    // 6000 and beats level 20 with 250, which gives 5000. The product is taken in 64 bits because
    // two unsigned factors could overflow 32. A tie keeps the earlier victim.
    const auto greatest = uint64_t{stats.GetGreatestMonsterKilledLevel()} * stats.GetGreatestMonsterKilledLifeAndMana();
    if (ToWhole<uint64_t>(lifeAndMana * static_cast<float>(dead.GetCharLevel())) <= greatest) return;
    stats.SetGreatestMonsterKilledName(dead.GetDescriptionTag());
    stats.SetGreatestMonsterKilledLevel(dead.GetCharLevel());
    stats.SetGreatestMonsterKilledLifeAndMana(ToUnsigned(lifeAndMana));
}

// --- Fighting --------------------------------------------------------------------------------------------------------

bool Player::AttackTarget(unsigned skillId, Entity& target, ParametersCombat& attack, bool notify, unsigned weapon1,
                          unsigned weapon2) {
    constexpr float kSuperDamage = 1000;
    // Scale before the base class carries out the attack. The parameters belong to the caller, who
    // gets them back changed.
    if (m_hasSuperDamage) attack.GetDamage().ScaleDamage(kSuperDamage);
    return Character::AttackTarget(skillId, target, attack, notify, weapon1, weapon2);
}

void Player::OnAttack(Entity* target) {
    // Breaking scenery doesn't count as fighting, so it leaves the regeneration alone. Any other
    // target takes the same path as damage over time, which marks the player as under attack for
    // the combat idle time.
    if (!DynamicCast<Destructible>(target)) OnDurationDamage();
}
void Player::OnDurationDamage() { CancelAcceleratedLifeRegen(static_cast<float>(gGameEngine->GetCombatIdleTime()), 0); }
void Player::CancelAcceleratedLifeRegen(float ms, unsigned) { SetUnderAttack(BoundMs(ms)); }

// A hit that takes a large enough share of the life stuns for about a second. Resistance and threshold are percentages.
float Player::CalculateStun(float damage, float maxLife, float resistance, float threshold) const {
    constexpr float kLeastPercent = 15;
    // Written as a negation so that a NaN is rejected along with zero and negative life, before
    // the division.
    if (!(maxLife > 0)) return 0;
    const float share = damage / maxLife;
    const float factor = 1 - resistance / 100;
    // For 300 damage to 1000 life at 20 percent resistance, the share is 0.3 and the factor 0.8,
    // which gives 24. With threshold 0 that exceeds 15 and the stun is 800.72 ms; with threshold
    // 10 it misses 25 and there is none.
    return share * factor * 100 > threshold + kLeastPercent ? (share * 3 + 1000) * factor : 0;
}

// Compares the hit with the running average, which already includes it, and returns a scale from
// 0.8 to 1.2. A first hit of 100 gives 1.0; a second of 300 is 1.5 times the average of 200 and
// gives 1.2. A zero sum counts as an average hit, to avoid dividing by zero.
float CombatTextTally::Register(float damage) {
    ++count;
    sum += damage;
    const float ratio = sum != 0 ? damage / (sum / count) : 1;
    return (std::clamp(ratio, 0.5f, 1.5f) - 0.5f) * 0.4f + 0.8f;
}
float Player::RegisterCombatTextHit(float damage) { return m_parts->hits.Register(damage); }
// Critical hits have their own tally, so they are measured against each other and don't raise the
// average of normal hits.
float Player::RegisterCombatTextCrit(float damage) { return m_parts->criticalHits.Register(damage); }

void Player::GetWeaponIdsForCallback(const Name& event, unsigned& weapon1, unsigned& weapon2) const {
    Skill::GetWeaponIdsForCallback(GetSkillManager(), event, weapon1, weapon2);
}

// --- Pets ------------------------------------------------------------------------------------------------------------

void Player::PostPetSpawn(const WorldVec3& position, unsigned petId, unsigned skillId, unsigned skillReference) {
    Character::PostPetSpawn(position, petId, skillId, skillReference);
    const SkillManager& skills = GetSkillManager();
    const auto* skill = ObjectManager::GetObject<Skill>(skills.GetSkillIdFromReference(skillReference));
    const Skill* autoCast = skill ? skill->GetAutoCastSkill() : nullptr;
    // A non-null autoCast implies a non-null skill, so skill needs no test of its own here.
    if (autoCast && !skill->HasAutocastInDbr()) {
        Enqueue(new AttachPetAutocastConfigCmd(GetObjectId(), petId, autoCast->GetCurrentLevel(),
                                               skills.GetSkillReferenceNumber(autoCast->GetObjectId()),
                                               skill->GetAutoCastControllerName()));
    }
    const auto& types = m_parts->petControllerTypes;
    // The map holds skill ids and single pet ids alike. An entry for this pet wins over the one
    // for its skill, and without either the pet's controller is left as it is.
    const auto type = types.contains(petId) ? types.find(petId) : types.find(skillId);
    if (type == types.end()) return;
    const bool isDecidedHere = gGameEngine->IsServerOrSingle();
    auto* receiver = isDecidedHere ? gGameEngine->GetInboundNetworkInterface() : gGameEngine->GetNetworkInterface();
    // The type travels as one byte, so the enum's values must fit into it.
    receiver->MonsterUseController(petId, static_cast<unsigned char>(type->second));
}

// Replaces an earlier choice for the same id. Pets already in the world aren't touched, as
// PostPetSpawn reads the map only when a pet appears.
void Player::SetPetControllerType(unsigned skillId, Monster::ControllerType type) {
    m_parts->petControllerTypes[skillId] = type;
}

Monster::ControllerType Player::GetPetControllerType(unsigned skillId) const {
    const auto type = m_parts->petControllerTypes.find(skillId);
    // Default also stands for "nothing chosen", a case in which PostPetSpawn sends no message.
    return type == m_parts->petControllerTypes.end() ? Monster::ControllerType::Default : type->second;
}

// --- Sounds and feedback ---------------------------------------------------------------------------------------------

void Player::PlayInventoryFullSound() { m_parts->voice.Play(PlayerSound::InventoryFull); }

void Player::PlayLocked(PlayerSound sound) {
    // Silent unless this machine controls the character, so nobody hears the warnings meant for
    // another player.
    if (IsControllingCharacter()) m_parts->voice.PlayLocked(sound);
}
void Player::PlayLockedChestVox() { PlayLocked(PlayerSound::LockedChest); }
void Player::PlayLockedShrineVox() { PlayLocked(PlayerSound::LockedShrine); }
void Player::PlayLockedDoorVox() { PlayLocked(PlayerSound::LockedDoor); }
void Player::PlayLockedQuestObjectVox() { PlayLocked(PlayerSound::LockedQuestObject); }

void Player::Warn(PlayerSound sound, unsigned id) {
    // The id goes along so that the pause between warnings applies to one skill or item and
    // doesn't silence the others.
    if (IsControllingCharacter()) m_parts->voice.Warn(sound, id);
}
void Player::PlayNotEnoughManaVox(unsigned skillId) { Warn(PlayerSound::NotEnoughMana, skillId); }
void Player::PlayInvalidEquipmentVox(unsigned itemId) { Warn(PlayerSound::InvalidEquipment, itemId); }
void Player::PlaySkillCooldownVox(unsigned skillId) { Warn(PlayerSound::SkillCooldown, skillId); }
void Player::PlayItemCooldownVox(unsigned itemId) { Warn(PlayerSound::ItemCooldown, itemId); }

void Player::SendCameraShakeEvent(int durationMs, float amplitude) {
    // The event carries the position and the player's id, so a receiver can tell where the shake
    // began and whom it concerns.
    EventManager::Send(GameEvent_CameraShake{.durationMs = static_cast<float>(durationMs),
                                             .amplitude = amplitude,
                                             .position = GetCoords(),
                                             .playerId = GetObjectId()});
}

void Player::CreateFxPak(const std::string& record) {
    // An empty record means no effect and isn't looked up; a record that yields no object is
    // ignored as well.
    auto* effect = record.empty() ? nullptr : ObjectManager::CreateObjectFromFile<FxPak>(record);
    if (!effect) return;
    // Set the player before the effect is placed in the world, and don't use the pointer
    // afterwards, since placing may destroy the effect.
    effect->SetPlayerId(GetObjectId());
    PlaceOrDestroy(effect, WorldVec3(GetCoords()));
}

}  // namespace GAME
