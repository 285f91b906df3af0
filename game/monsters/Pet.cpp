/*
 * Makes a summoned creature follow its leader and take part in that leader's bonuses. When
 * attributes are gathered, one group of methods adds the leader's pet bonuses, chosen by the pet's
 * type names, and a second group adds the game-wide balance values for pets at a given level.
 * Joining a leader happens in InitialUpdate for a pet that already has one, and in OnAddToWorld
 * for a hireling that still needs one.
 */
#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/AttributePak.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(Pet, Monster)
REGISTER_CLASS(PetPlayerScaling, Pet)
REGISTER_CLASS(PetNonScaling, Pet)
REGISTER_CLASS(Hireling, Pet)

void Pet::Load(const LoadTable& record) {
    Monster::Load(record);
    // These names go along with the leader's id in every request for pet bonuses below.
    record.GetStringArray("petTypeNames", m_petTypeNames);
}

void Pet::InitialUpdate() {
    Monster::InitialUpdate();
    // A client may receive the pet without its leader; the values that JoinMe would set came with the pet's data.
    const bool isLeaderElsewhere = gEngine->IsNetworkClient() && !ObjectManager::GetObject(GetLeader());
    // Leader id 0 means that there is nobody to join. Anywhere but on a network client the pet
    // joins even if the leader's object can't be found at this moment.
    if (GetLeader() != 0 && !isLeaderElsewhere) JoinMe(GetLeader(), kForGood, /*showBanner=*/false, IsQuestPet());
}

// --- Bonuses from the leader -----------------------------------------------------------------------------------------

void Pet::ContributeMiscCharAttributes(CharAttributeAccumulator& out) const {
    // This names Character, not the direct base Monster, so an override in Monster would not run
    // here. The other methods of this section do the same.
    Character::ContributeMiscCharAttributes(out);
    if (TakesPetBonuses()) gGameEngine->ContributePetBonusCharAttributes(GetLeader(), m_petTypeNames, out);
}
void Pet::ContributeMiscSkillAttributes(SkillAttributeAccumulator& out) const {
    Character::ContributeMiscSkillAttributes(out);
    if (TakesPetBonuses()) gGameEngine->ContributePetBonusSkillAttributes(GetLeader(), m_petTypeNames, out);
}
void Pet::ContributeMiscDefenseAttributes(CombatAttributeAccumulator& out) const {
    Character::ContributeMiscDefenseAttributes(out);
    if (TakesPetBonuses()) gGameEngine->ContributePetBonusDefenseAttributes(GetLeader(), m_petTypeNames, out);
}
void Pet::ContributeMiscOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    // The same scale goes to the character's own part and to the bonuses, so both shrink or grow
    // together.
    Character::ContributeMiscOffensiveDamageAttributes(out, scale);
    if (TakesPetBonuses())
        gGameEngine->ContributePetBonusOffensiveDamageAttributes(GetLeader(), m_petTypeNames, out, scale);
}
void Pet::ContributeMiscOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    Character::ContributeMiscOffensiveModifierAttributes(out);
    if (TakesPetBonuses()) gGameEngine->ContributePetBonusOffensiveModifierAttributes(GetLeader(), m_petTypeNames, out);
}
void Pet::ContributeMiscRetaliationAttributes(CombatAttributeAccumulator& out) const {
    Character::ContributeMiscRetaliationAttributes(out);
    if (TakesPetBonuses()) gGameEngine->ContributePetBonusRetaliationAttributes(GetLeader(), m_petTypeNames, out);
}
void Pet::GetEquipConversionAttributes(ConversionAttributeAccumulator& out) const {
    Character::GetEquipConversionAttributes(out);
    if (!TakesPetBonuses()) return;
    // Conversions are collected bonus by bonus, each at the level that ForEach hands over with it.
    // The accumulator is filled in place, so nothing that the character has put there is lost.
    gGameEngine->GetPetBonuses().ForEach(GetLeader(), m_petTypeNames, [&](const AttributePak& bonus, unsigned level) {
        bonus.GetConversionAttributes(out, level);
    });
}

// --- Game balance for all pets ---------------------------------------------------------------------------------------

void Pet::ContributeGameBalanceCharAttributes(CharAttributeAccumulator& out) const {
    // Unlike the bonus methods above, the balance methods call no base version: the pak for pets
    // stands in for whatever the base class would contribute. If TakesGameBalance() is false,
    // nothing is added at all.
    if (TakesGameBalance()) gGameEngine->GetPetAttributePak()->GetCharAttributes(out, GetGameBalanceLevel());
}
void Pet::ContributeGameBalanceSkillAttributes(SkillAttributeAccumulator& out) const {
    if (TakesGameBalance()) gGameEngine->GetPetAttributePak()->GetSkillAttributes(out, GetGameBalanceLevel());
}
void Pet::ContributeGameBalanceDefenseAttributes(CombatAttributeAccumulator& out) const {
    if (TakesGameBalance()) gGameEngine->GetPetAttributePak()->GetDefenseAttributes(out, GetGameBalanceLevel());
}
void Pet::ContributeGameBalanceOffensiveDamageAttributes(CombatAttributeAccumulator& out, float scale) const {
    // Damage is the one kind of balance attribute that also takes the caller's scale.
    if (TakesGameBalance())
        gGameEngine->GetPetAttributePak()->GetOffensiveDamageAttributes(out, GetGameBalanceLevel(), scale);
}
void Pet::ContributeGameBalanceOffensiveModifierAttributes(CombatAttributeAccumulator& out) const {
    if (TakesGameBalance())
        gGameEngine->GetPetAttributePak()->GetOffensiveModifierAttributes(out, GetGameBalanceLevel());
}
void Pet::ContributeGameBalanceRetaliationAttributes(CombatAttributeAccumulator& out) const {
    if (TakesGameBalance()) gGameEngine->GetPetAttributePak()->GetRetaliationAttributes(out, GetGameBalanceLevel());
}

// --- Hirelings -------------------------------------------------------------------------------------------------------

void Hireling::OnAddToWorld() {
    // A summoned hireling already has its leader, and so has the replica on a client. Only one that was released comes
    // back with its level; the others have gone along with the player.
    const bool isForHire = GetLeader() == 0 && !WasRestored() && !gEngine->IsNetworkClient();
    // The pointer doubles as the condition: it is null if the hireling isn't for hire, and also if
    // there is no main player yet. In both cases the hireling enters the world without joining
    // anybody here.
    if (Player* player = isForHire ? gGameEngine->GetMainPlayer() : nullptr) {
        const unsigned playerId = player->GetObjectId();
        // The hireling joins first and its spawn is posted afterwards, with the player as the
        // leader in both calls.
        JoinMe(playerId, kForGood, /*showBanner=*/false, /*suppressRegistration=*/false);
        player->PostPetSpawn(GetCoords(), GetObjectId(), playerId, 0);
    }
    // Runs for every hireling, hired just now or not, and comes last so that a new leader is
    // already set when the character enters the world.
    Character::OnAddToWorld();
}

}  // namespace GAME
