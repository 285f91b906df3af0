/*
 * Keeps track of the local player's pets and of the bonuses that a leader gives to pets.
 * InstallPetBonus and UninstallPetBonus are the entry points: in an enabled game they go through
 * the network interface, before that they only edit a queue. SetPetBonus and RemovePetBonus change
 * the active bonuses in m_game->petBonuses. The Contribute methods walk the bonuses that fit a
 * leader and a list of pet types, and each adds one kind of attribute to the caller's accumulator.
 */
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"

namespace GAME {

// --- Coming and leaving ----------------------------------------------------------------------------------------------

const PetBonuses& GameEngine::GetPetBonuses() const { return m_game->petBonuses; }

void GameEngine::RegisterLocalPet(unsigned petId) { m_game->petBonuses.AddLocalPet(petId); }
bool GameEngine::IsLocalPet(unsigned petId) const { return m_game->petBonuses.IsLocalPet(petId); }
void GameEngine::UnregisterLocalPet(unsigned petId) { m_game->petBonuses.RemoveLocalPet(petId); }

void GameEngine::PostPetSpawn(unsigned ownerId, const WorldVec3& position, unsigned petId, unsigned skillId,
                              unsigned skillIndex) {
    GetNetworkInterface()->PostPetSpawn(ownerId, position, petId, skillId, skillIndex);
}

// Takes the route through the network interface, whereas UnJoinLeader acts on the objects of this
// machine.
void GameEngine::UnJoinLeader_Net(unsigned petId, bool revertTeam) {
    GetNetworkInterface()->UnJoinLeader_Net(petId, revertTeam);
}

void GameEngine::UnJoinLeader(unsigned petId, bool revertTeam) {
    // A pet that exists here handles its own leaving, and nothing below runs. The rest is for a
    // pet whose object can't be found and which is known by its id alone.
    if (Character* pet = ObjectManager::GetObject<Character>(petId)) return pet->UnJoinLeader(revertTeam);
    Player* player = GetMainPlayer();
    if (!player) return;
    // With no object left to do it, the registration and both pens are told by id. Nothing here
    // says which pen held the pet, so both hear of the loss.
    UnregisterLocalPet(petId);
    player->GetPetPen().NoteLoss(petId);
    player->GetQuestPetPen().NoteLoss(petId);
}

// --- Bonuses ---------------------------------------------------------------------------------------------------------

void GameEngine::InstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                 unsigned level) {
    // A new game starts with isEnabled false, so bonuses installed until it is set are queued
    // instead of being sent.
    if (m_game->isEnabled) {
        GetNetworkInterface()->SetPetBonus(owner, record, seed, jitter, level);
    } else {
        m_game->petBonuses.Queue({owner, record, seed, jitter, level});
    }
}

void GameEngine::UninstallPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                   unsigned level) {
    // The branch depends on the state now, not on how the bonus was installed. A bonus queued
    // earlier must therefore have left the queue for the active bonuses once the game is enabled,
    // or this removal would miss it.
    if (m_game->isEnabled) {
        GetNetworkInterface()->RemovePetBonus(owner, record, seed, jitter, level);
    } else {
        // Bonuses have no handle: the same five values given at installation describe the one to
        // take back, so callers must keep the seed, jitter and level.
        m_game->petBonuses.Unqueue({owner, record, seed, jitter, level});
    }
}

void GameEngine::SetPetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter, unsigned level) {
    // Works on the active bonuses at once, without the isEnabled check or the network interface;
    // InstallPetBonus is the call that chooses between them.
    m_game->petBonuses.Add({owner, record, seed, jitter, level});
}

void GameEngine::RemovePetBonus(unsigned owner, const std::string& record, unsigned seed, float jitter,
                                unsigned level) {
    m_game->petBonuses.Remove({owner, record, seed, jitter, level});
}

void GameEngine::ContributePetBonusCharAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                  CharAttributeAccumulator& accumulator) const {
    // The callback gets each fitting bonus's attributes together with the level at which to read
    // them. The accumulator is captured by reference, so contributions add to what the caller has
    // already gathered.
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        attributes.GetCharAttributes(accumulator, level);
    });
}

void GameEngine::ContributePetBonusSkillAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                   SkillAttributeAccumulator& accumulator) const {
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        attributes.GetSkillAttributes(accumulator, level);
    });
}

void GameEngine::ContributePetBonusDefenseAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                     CombatAttributeAccumulator& accumulator) const {
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        attributes.GetDefenseAttributes(accumulator, level);
    });
}

// Gathers the modifiers alone; the damage itself comes from
// ContributePetBonusOffensiveDamageAttributes, so a full offensive sum needs both.
void GameEngine::ContributePetBonusOffensiveModifierAttributes(unsigned leaderId,
                                                               const std::vector<std::string>& petTypes,
                                                               CombatAttributeAccumulator& accumulator) const {
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        attributes.GetOffensiveModifierAttributes(accumulator, level);
    });
}

void GameEngine::ContributePetBonusRetaliationAttributes(unsigned leaderId, const std::vector<std::string>& petTypes,
                                                         CombatAttributeAccumulator& accumulator) const {
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        attributes.GetRetaliationAttributes(accumulator, level);
    });
}

void GameEngine::ContributePetBonusOffensiveDamageAttributes(unsigned leaderId,
                                                             const std::vector<std::string>& petTypes,
                                                             CombatAttributeAccumulator& accumulator,
                                                             float scale) const {
    m_game->petBonuses.ForEach(leaderId, petTypes, [&](const AttributePak& attributes, unsigned level) {
        // The one kind that takes a scale: the caller's factor is handed on with each bonus, next
        // to that bonus's own level.
        attributes.GetOffensiveDamageAttributes(accumulator, level, scale);
    });
}

}  // namespace GAME
